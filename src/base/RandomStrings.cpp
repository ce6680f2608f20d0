#include "base/RandomStrings.h"

#include "base/Random.h"

namespace Kwy::RandomStrings {

static void AddWord(Random& random, std::string& text) {
    int pairs = random.Between(1, 4);
    if (random.Chance(0.5))
        text += GetRandomChar(random, CONSONANTS);
    for (; pairs > 0; --pairs) {
        text += GetRandomChar(random, VOCALS);
        text += GetRandomChar(random, CONSONANTS);
    }
}

char GetRandomChar(Random& random, std::string_view group) {
    return group[random.Index(group.size())];
}

std::string RandomText(Random& random, std::size_t maxCharacters, bool withSpaces) {
    std::string text;
    while (text.size() < maxCharacters) {
        AddWord(random, text);
        if (withSpaces)
            text += ' ';
    }
    return text;
}

std::string RandomName(Random& random) {
    std::string name;
    for (int words = random.Between(1, 3); words > 0; --words) {
        AddWord(random, name);
        name += ' ';
    }
    return name;
}

} // namespace Kwy::RandomStrings
