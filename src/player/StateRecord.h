#pragma once

#include "base/Value.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Kwy::Player {

// What one feature remembers about the player: a property of his profile, under a fixed tag. A
// record writes itself in two forms, with the records inside it as objects or as texts, and reads
// both. A feature adds its record by one line in its own source:
//
//     PLAYER_RECORD(PromotionHistory, PlayerProfile::PROMOTION_HISTORY_STATE_SAVE_TAG);
class StateRecord {
public:
    virtual ~StateRecord() = default;

    std::string SaveToJSON() const { return WriteJson(Save(false)); }
    Value SaveToJSONObject() const { return Save(true); }
    // A text that is not such a record changes nothing.
    void LoadFromJSON(std::string_view text);
    void LoadFromJSONObject(const Value& object);

    // For the records that the phone keeps too: when this one was saved, as text, and whether it
    // has changed since.
    std::optional<std::string> Timestamp;
    bool ShouldBeSaved = false;

    // Of two copies only the later one is loaded. This gets the other one, to rescue what must not
    // be lost with it.
    virtual void TakeOver(const Value&) {}
    virtual void Loaded() {} // once a load has found the copy that counts

protected:
    virtual Value Save(bool nested) const = 0;
    virtual void Load(const Value& object) = 0; // may throw after it has read a part
};

// A record inside a record is kept as an object, or as the text of one.
inline Value InnerRecord(Value object, bool nested) {
    return nested ? std::move(object) : Value(WriteJson(object));
}
// Reads either form; none for a text that is empty or broken.
Value ReadInnerRecord(const Value& textOrObject);

bool IsMirrored(std::string_view tag); // whether the phone keeps a copy

using RecordMaker = std::unique_ptr<StateRecord> (*)();
bool RegisterRecord(std::string_view tag, RecordMaker make);

#define PLAYER_RECORD(Class, tag)                                                                  \
    static const bool recordOf##Class =                                                            \
        ::Kwy::Player::RegisterRecord(tag, []() -> std::unique_ptr<::Kwy::Player::StateRecord> {   \
            return std::make_unique<Class>();                                                      \
        })

} // namespace Kwy::Player
