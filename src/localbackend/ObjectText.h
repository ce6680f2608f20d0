#pragma once

#include "base/Dates.h"
#include "base/Value.h"

#include <string>
#include <string_view>

namespace Kwy::LocalBackend {

// "2026-03-01T10:00:00.1234567+00:00". All seven digits count: a client that compares the start of
// a training with its own note of it must not find the start earlier.
std::string WireDate(DateTime date);

bool IsJson(const std::string& text);

// The JSON text of an object, written member by member. What is stored as JSON goes in as it is, so
// that a profile of a hundred properties is never parsed to be read.
class ObjectText {
public:
    ObjectText& Add(std::string_view key, const Value& value) {
        return AddJson(key, WriteJson(value));
    }
    ObjectText& AddJson(std::string_view key, std::string_view json);
    // For texts from the disk. A damaged one becomes an empty object, so that the rest can be read.
    ObjectText& AddStored(std::string_view key, const std::string& json) {
        return AddJson(key, IsJson(json) ? json : "{}");
    }
    ObjectText& AddDate(std::string_view key, DateTime date) { return Add(key, WireDate(date)); }

    std::string Text() const { return text + '}'; }

private:
    std::string text = "{";
};

// The only element of a list.
inline std::string ElementOf(const std::string& list) {
    return list.substr(1, list.size() - 2);
}

class ListText {
public:
    void Add(std::string_view json) {
        text += text.size() > 1 ? "," : "";
        text += json;
    }
    std::string Text() const { return text + ']'; }

private:
    std::string text = "[";
};

} // namespace Kwy::LocalBackend
