#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Kwy {

class Random;

// Nonsense that can be pronounced.
namespace RandomStrings {

constexpr std::string_view VOCALS = "aeiou", CONSONANTS = "bcdfghjklmnpqrstvwxyz";

char GetRandomChar(Random& random, std::string_view group);
// At least so many characters, and at most nine more; with blanks it ends with one.
std::string RandomText(Random& random, std::size_t maxCharacters, bool withSpaces);
std::string RandomName(Random& random); // one to three words, each with a blank behind it

} // namespace RandomStrings

} // namespace Kwy
