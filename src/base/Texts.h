#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// Texts are UTF-8. Lengths and limits count characters, not bytes.
std::size_t Length(std::string_view text);
std::string FirstCharacters(std::string_view text, std::size_t count);
std::vector<char32_t> Characters(std::string_view text); // broken bytes read as U+FFFD
std::string FromCharacter(char32_t character);
bool IsUtf8(std::string_view text);
std::string RepairUtf8(std::string_view text); // broken bytes become U+FFFD

// For all alphabets, whatever the device's language.
std::string UpperCase(std::string_view text);
std::string LowerCase(std::string_view text);
bool EqualsIgnoringCase(std::string_view a,
                        std::string_view b); // ASCII letters only: keys, headers

// The order in which a reader of that language expects names. The language is an English name such
// as "German"; one that is unknown sorts like English. Below, at or above 0.
int CompareForReaders(std::string_view a, std::string_view b, std::string_view language);

std::vector<std::string> Split(std::string_view text, char separator); // empty pieces kept
std::vector<std::string> SplitNonEmpty(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& pieces, std::string_view separator);
std::string Trim(std::string_view text); // blanks of all alphabets
std::string ReplaceAll(std::string text, std::string_view from, std::string_view to);

// Fills {0}, {1} ... by position. Other braces and placeholders without an argument stay as they
// are, so a text from outside can never do harm here.
std::string Format(std::string_view pattern, const std::vector<std::string>& arguments);

} // namespace Kwy
