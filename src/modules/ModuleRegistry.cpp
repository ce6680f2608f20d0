#include "modules/ModuleRegistry.h"

#include "base/Texts.h"
#include "base/TypeNames.h"

#include <algorithm>

namespace Kwy::Modules {

std::string PrintedName(TypeKey key) {
    return ReplaceAll(ReadableName(key), "::", ".");
}

bool Registry::Exists(TypeKey key) const {
    const auto found = entries.find(key);
    return found != entries.end() && !found->second.empty();
}

std::shared_ptr<void> Registry::Find(TypeKey key, const std::vector<TypeKey>& interfaces) const {
    const auto found = entries.find(key);
    if (found == entries.end()) {
        Log::Error("There're no entries for type '" + PrintedName(key) + "'");
    } else if (found->second.empty()) {
        Log::Error("Entry not found, type: " + PrintedName(key));
    } else {
        if (found->second.size() > 1)
            Log::Warning("There's more than one entry of type '" + PrintedName(key) +
                         "', first one will be returned");
        if (found->second.front())
            return found->second.front();
        Log::Error("Cannot cast entry '' to type '" + PrintedName(key) + "'");
    }
    for (const TypeKey other : interfaces)
        if (Exists(other))
            Log::Warning("... but there's an entry for interface '" + PrintedName(other) +
                         "'. Are you sure you are requesting the right type?");
    return nullptr;
}

void Registry::Remove(TypeKey key, const void* entry) {
    const auto found = entries.find(key);
    if (found == entries.end())
        return Log::Error("There're no entries for type: " + PrintedName(key));
    const auto place = std::ranges::find_if(
        found->second, [entry](const std::shared_ptr<void>& one) { return one.get() == entry; });
    if (place == found->second.end())
        return Log::Error("Entry not found: " + PrintedName(key));
    found->second.erase(place);
}

} // namespace Kwy::Modules
