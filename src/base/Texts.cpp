#include "base/Texts.h"

#include "base/Errors.h"

#include <fmt/format.h>
#include <unicode/casemap.h>
#include <unicode/coll.h>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <map>
#include <memory>
#include <mutex>

namespace Kwy {

namespace {

constexpr char32_t REPLACEMENT = 0xFFFD; // what broken bytes read as

// The character at `at`, which moves behind it; below 0 for broken bytes.
UChar32 Next(std::string_view text, std::size_t& at) {
    UChar32 character = 0;
    U8_NEXT(text.data(), at, text.size(), character);
    return character;
}

char LowerAscii(char character) {
    return character >= 'A' && character <= 'Z' ? char(character + 32) : character;
}

template <typename Map>
std::string MapCase(std::string_view text, const Map& map) {
    std::string result;
    icu::StringByteSink<std::string> sink(&result, int(text.size()));
    UErrorCode status = U_ZERO_ERROR;
    map(icu::StringPiece(text.data(), int(text.size())), sink, status);
    return U_SUCCESS(status) ? result : std::string(text);
}

const char* LocaleOf(std::string_view language) {
    static const std::map<std::string_view, const char*> locales = {
        {"Belarusian", "be"},    {"ChineseSimplified", "zh_Hans"},
        {"Czech", "cs"},         {"ChineseTraditional", "zh_Hant"},
        {"Danish", "da"},        {"Dutch", "nl"},
        {"Estonian", "et"},      {"Finnish", "fi"},
        {"French", "fr"},        {"German", "de"},
        {"Greek", "el"},         {"Hungarian", "hu"},
        {"Italian", "it"},       {"Japanese", "ja"},
        {"Korean", "ko"},        {"Latvian", "lv"},
        {"Lithuanian", "lt"},    {"Norwegian", "nb"},
        {"Polish", "pl"},        {"Portuguese", "pt"},
        {"Romanian", "ro"},      {"Russian", "ru"},
        {"SerboCroatian", "hr"}, {"Slovak", "sk"},
        {"Slovenian", "sl"},     {"Spanish", "es"},
        {"Swedish", "sv"},       {"Thai", "th"},
        {"Turkish", "tr"},       {"Ukrainian", "uk"},
    };
    const auto found = locales.find(language);
    return found == locales.end() ? "en" : found->second;
}

// Making a collator reads tables, so each language keeps its own.
const icu::Collator& CollatorOf(std::string_view language) {
    static std::mutex mutex;
    static std::map<std::string, std::unique_ptr<icu::Collator>> collators;
    const char* const locale = LocaleOf(language);
    const std::lock_guard lock(mutex);
    std::unique_ptr<icu::Collator>& collator = collators[locale];
    if (!collator) {
        UErrorCode status = U_ZERO_ERROR;
        collator.reset(icu::Collator::createInstance(icu::Locale(locale), status));
        if (U_FAILURE(status))
            throw Error(fmt::format("CompareForReaders - no order for \"{}\"", locale));
    }
    return *collator;
}

} // namespace

std::size_t Length(std::string_view text) {
    std::size_t count = 0;
    for (std::size_t at = 0; at < text.size(); ++count)
        Next(text, at);
    return count;
}

std::string FirstCharacters(std::string_view text, std::size_t count) {
    std::size_t at = 0;
    for (; count > 0 && at < text.size(); --count)
        Next(text, at);
    return std::string(text.substr(0, at));
}

std::vector<char32_t> Characters(std::string_view text) {
    std::vector<char32_t> characters;
    characters.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        const UChar32 character = Next(text, at);
        characters.push_back(character < 0 ? REPLACEMENT : char32_t(character));
    }
    return characters;
}

std::string FromCharacter(char32_t character) {
    if (character > 0x10FFFF || U_IS_SURROGATE(character))
        character = REPLACEMENT;
    char bytes[U8_MAX_LENGTH] = {};
    std::size_t size = 0;
    U8_APPEND_UNSAFE(bytes, size, character);
    return {bytes, size};
}

bool IsUtf8(std::string_view text) {
    constexpr std::uint64_t HIGH_BITS = 0x8080808080808080;
    for (std::size_t at = 0; at < text.size();) {
        // Most texts are ASCII, so eight bytes are checked at once.
        std::uint64_t eight = HIGH_BITS;
        if (text.size() - at >= sizeof eight)
            std::memcpy(&eight, text.data() + at, sizeof eight);
        if ((eight & HIGH_BITS) == 0)
            at += sizeof eight;
        else if (Next(text, at) < 0)
            return false;
    }
    return true;
}

std::string RepairUtf8(std::string_view text) {
    if (IsUtf8(text))
        return std::string(text);
    std::string repaired;
    repaired.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t begin = at;
        if (Next(text, at) < 0)
            repaired += FromCharacter(REPLACEMENT);
        else
            repaired += text.substr(begin, at - begin);
    }
    return repaired;
}

std::string UpperCase(std::string_view text) {
    return MapCase(text, [](icu::StringPiece from, icu::ByteSink& to, UErrorCode& status) {
        icu::CaseMap::utf8ToUpper("", 0, from, to, nullptr, status);
    });
}

std::string LowerCase(std::string_view text) {
    return MapCase(text, [](icu::StringPiece from, icu::ByteSink& to, UErrorCode& status) {
        icu::CaseMap::utf8ToLower("", 0, from, to, nullptr, status);
    });
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return LowerAscii(x) == LowerAscii(y); });
}

int CompareForReaders(std::string_view a, std::string_view b, std::string_view language) {
    UErrorCode status = U_ZERO_ERROR;
    return CollatorOf(language).compareUTF8(icu::StringPiece(a.data(), int(a.size())),
                                            icu::StringPiece(b.data(), int(b.size())), status);
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (std::size_t begin = 0;;) {
        const std::size_t end = text.find(separator, begin);
        pieces.emplace_back(text.substr(begin, end - begin));
        if (end == std::string_view::npos)
            return pieces;
        begin = end + 1;
    }
}

std::vector<std::string> SplitNonEmpty(std::string_view text, char separator) {
    std::vector<std::string> pieces = Split(text, separator);
    std::erase(pieces, "");
    return pieces;
}

std::string Join(const std::vector<std::string>& pieces, std::string_view separator) {
    return fmt::to_string(fmt::join(pieces, separator));
}

std::string Trim(std::string_view text) {
    std::size_t begin = 0, end = 0; // of what is no blank
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t before = at;
        if (u_isUWhiteSpace(Next(text, at)))
            continue;
        if (end == 0)
            begin = before;
        end = at;
    }
    return std::string(text.substr(begin, end - begin));
}

std::string ReplaceAll(std::string text, std::string_view from, std::string_view to) {
    if (from.empty() || text.find(from) == std::string::npos)
        return text;
    std::string result;
    std::size_t begin = 0;
    for (std::size_t at; (at = text.find(from, begin)) != std::string::npos;
         begin = at + from.size())
        result.append(text, begin, at - begin).append(to);
    return result.append(text, begin);
}

std::string Format(std::string_view pattern, const std::vector<std::string>& arguments) {
    std::string result;
    for (std::size_t at = 0; at < pattern.size();) {
        // A placeholder is a brace, digits and a brace; what else begins with a brace is text.
        if (pattern[at] == '{') {
            const std::size_t end = pattern.find_first_not_of("0123456789", at + 1);
            if (end != std::string_view::npos && end > at + 1 && end < at + 6 &&
                pattern[end] == '}') {
                const std::size_t index = std::stoul(std::string(pattern.substr(at + 1, end - at)));
                if (index < arguments.size()) {
                    result += arguments[index];
                    at = end + 1;
                    continue;
                }
            }
        }
        result += pattern[at++];
    }
    return result;
}

} // namespace Kwy
