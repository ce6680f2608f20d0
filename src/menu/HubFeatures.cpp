#include "menu/HubFeatures.h"

#include "base/Errors.h"

#include <map>

namespace Kwy::Hub {

namespace {

// Filled before main() begins, in any order, so each list is made at its first use.
template <typename Key, typename Function>
std::map<Key, Function, std::less<>>& All() {
    static std::map<Key, Function, std::less<>> all;
    return all;
}

template <typename Key, typename Function>
bool Take(Key key, Function function) {
    ASSERT((All<Key, Function>().emplace(std::move(key), function).second),
           "two features want the same place on the hub");
    return true;
}

template <typename Function, typename Key, typename Asked>
Function Find(const Asked& key) {
    const auto found = All<Key, Function>().find(key);
    return found == All<Key, Function>().end() ? nullptr : found->second;
}

std::vector<Part>& AllParts() {
    static std::vector<Part> parts;
    return parts;
}

} // namespace

bool TakeFirstScreen(KWYScreenManager::ScreenToRedirectType from, FirstScreen choose) {
    return Take(from, choose);
}

FirstScreen FindFirstScreen(KWYScreenManager::ScreenToRedirectType from) {
    return Find<FirstScreen, KWYScreenManager::ScreenToRedirectType>(from);
}

bool AddBadge(std::string_view screen, Count count) {
    return Take(std::string(screen), count);
}

int CountBehind(std::string_view screen) {
    const Count count = Find<Count, std::string>(screen);
    return count ? count() : 0;
}

bool AddPart(Layer layer, std::string_view file) {
    AllParts().push_back({layer, std::string(file)});
    return true;
}

const std::vector<Part>& Parts() {
    return AllParts();
}

bool AddOpening(KWYScreenManager::Turn turn, Opening open) {
    return Take(turn, open);
}

Opening FindOpening(KWYScreenManager::Turn turn) {
    return Find<Opening, KWYScreenManager::Turn>(turn);
}

} // namespace Kwy::Hub
