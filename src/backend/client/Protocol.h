#pragma once

#include "base/Value.h"

#include <string>

namespace Larkvane::Orbitune {

enum class TextProtocols { JSON };

// Turns bodies into texts and answers back into values.
class ITextProtocolSerializer {
public:
    virtual ~ITextProtocolSerializer() = default;
    virtual std::string SerializeSingle(const ::Kwy::Value& dictionary) const = 0;
    // One object, or one list; none for null. Anything else is a ProtocolBrokenException.
    virtual ::Kwy::Value DeserializeSingle(const std::string& text) const = 0;
    virtual ::Kwy::Value DeserializeMany(const std::string& text) const = 0;
    virtual std::string ContentType() const = 0;
    virtual TextProtocols ProtocolType() const = 0;
};

namespace Protocol {

class JSONProtocolSerializer : public ITextProtocolSerializer {
public:
    std::string SerializeSingle(const ::Kwy::Value& dictionary) const override;
    ::Kwy::Value DeserializeSingle(const std::string& text) const override;
    ::Kwy::Value DeserializeMany(const std::string& text) const override;
    std::string ContentType() const override { return "application/json"; }
    TextProtocols ProtocolType() const override { return TextProtocols::JSON; }
};

} // namespace Protocol

} // namespace Larkvane::Orbitune
