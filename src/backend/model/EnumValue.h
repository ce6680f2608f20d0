#pragma once

#include <string>

namespace Larkvane::Orbitune {

// A constant that travels as text, passed by the address of its one instance. Null means none.
class EnumValue {
public:
    constexpr explicit EnumValue(const char* value) : value(value) {}
    std::string ToString() const { return value; }
    constexpr const char* Value() const { return value; }

private:
    const char* value;
};

// A key of an entity, and what queries may do with it.
class EntityField : public EnumValue {
public:
    enum Use { NOTHING = 0, FILTER = 1, SEARCH = 2, ORDER = 4, ALL = 7 };

    constexpr EntityField(const char* key, int uses) : EnumValue(key), uses(uses) {}
    constexpr bool IsFilterable() const { return uses & FILTER; }
    constexpr bool IsSearchable() const { return uses & SEARCH; }
    constexpr bool IsOrderable() const { return uses & ORDER; }

private:
    int uses;
};

} // namespace Larkvane::Orbitune
