#include "backend/client/Protocol.h"

#include "backend/client/Masking.h"
#include "backend/model/Errors.h"

namespace Larkvane::Orbitune::Protocol {

using namespace ::Kwy;

namespace {

Value Parse(const std::string& text) {
    if (text.empty())
        throw ProtocolBrokenException("Invalid JSON received: empty or null string received");
    try {
        return ParseJson(text);
    } catch (const Error&) {
        throw ProtocolBrokenException("Invalid JSON received: see inner exception", CaughtError());
    }
}

} // namespace

std::string JSONProtocolSerializer::SerializeSingle(const Value& dictionary) const {
    return WriteJson(dictionary);
}

Value JSONProtocolSerializer::DeserializeSingle(const std::string& text) const {
    Value value = Parse(text);
    if (!value.IsObject() && !value.IsNone())
        throw ProtocolBrokenException(
            "Unexpected JSON list received. Expected single JSON object got: " + Masked(text));
    return value;
}

Value JSONProtocolSerializer::DeserializeMany(const std::string& text) const {
    Value value = Parse(text);
    if (!value.IsList() && !value.IsNone())
        throw ProtocolBrokenException(
            "Unexpected single JSON object received. Expected JSON list got: " + Masked(text));
    return value;
}

} // namespace Larkvane::Orbitune::Protocol
