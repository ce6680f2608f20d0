#include "player/StateRecord.h"

#include "base/Errors.h"
#include "base/Log.h"

namespace Kwy::Player {

void StateRecord::LoadFromJSON(std::string_view text) {
    if (text.empty())
        return;
    LoadFromJSONObject(ReadInnerRecord(Value(text)));
}

void StateRecord::LoadFromJSONObject(const Value& object) {
    if (object.IsObject())
        Load(object);
}

Value ReadInnerRecord(const Value& textOrObject) {
    if (!textOrObject.IsText())
        return textOrObject;
    if (textOrObject.Text().empty())
        return {};
    try {
        return ParseJson(textOrObject.Text());
    } catch (const Error& error) {
        Log::Warning("StateRecord::ReadInnerRecord - " + error.FullText());
        return {};
    }
}

} // namespace Kwy::Player
