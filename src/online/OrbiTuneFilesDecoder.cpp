#include "online/OrbiTuneFilesDecoder.h"

#include "base/Formats.h"
#include "base/Texts.h"

#include <algorithm>

namespace Kwy::ResourcesManagement::Loading {

namespace {

constexpr std::size_t SAMPLE_BYTES = 1000;
constexpr const char* DEFAULT_ENCODING = "utf-8";
constexpr double MANY_ZEROS = 0.1; // of all bytes; in UTF-16 each Latin letter has one

constexpr std::pair<std::string_view, const char*> MARKS[] = {
    {std::string_view("\0\0\xFE\xFF", 4), "utf-32be"},
    {std::string_view("\xFF\xFE\0\0", 4), "utf-32le"},
    {"\xFE\xFF", "utf-16be"},
    {"\xFF\xFE", "utf-16le"},
    {"\xEF\xBB\xBF", "utf-8"},
    {"+/v", "utf-7"}};

// How many bytes the letter at this place takes; 0 when it is no UTF-8.
std::size_t LetterLength(std::string_view bytes, std::size_t at) {
    const auto isBetween = [&](std::size_t place, int low, int high) {
        const int byte = place < bytes.size() ? (unsigned char)bytes[place] : -1;
        return byte >= low && byte <= high;
    };
    const auto continues = [&](std::size_t count) {
        for (std::size_t i = 1; i <= count; ++i)
            if (!isBetween(at + i, 0x80, 0xBF))
                return false;
        return true;
    };
    if (isBetween(at, 0, 0x7F))
        return 1;
    if (isBetween(at, 0xC2, 0xDF) && continues(1))
        return 2;
    if (isBetween(at, 0xE0, 0xEF) && continues(2))
        return 3;
    return isBetween(at, 0xF0, 0xF4) && continues(3) ? 4 : 0;
}

bool HasLongLetters(std::string_view bytes, std::size_t sample) {
    bool found = false;
    for (std::size_t at = 0; at + 4 < sample;) {
        const std::size_t length = LetterLength(bytes, at);
        if (length == 0)
            return false;
        found |= length > 1;
        at += length;
    }
    return found;
}

bool HasZerosAt(std::size_t first, std::string_view sample) {
    std::size_t zeros = 0;
    for (std::size_t at = first; at < sample.size(); at += 2)
        zeros += sample[at] == '\0';
    return double(zeros) / double(std::max<std::size_t>(1, sample.size())) > MANY_ZEROS;
}

// The name in charset="..." or encoding='...'.
std::string DeclaredEncoding(std::string_view sample) {
    const std::string lower = LowerCase(std::string(sample));
    const std::size_t at = std::min(lower.find("charset="), lower.find("encoding="));
    if (at == std::string::npos || at + 9 >= sample.size())
        return "";
    std::size_t begin = lower.find('=', at) + 1;
    begin += begin < lower.size() && (lower[begin] == '"' || lower[begin] == '\'');
    const std::size_t end = std::min(
        lower.size(), lower.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_-", begin));
    return lower.substr(std::min(begin, end), end - std::min(begin, end));
}

} // namespace

std::string OrbiTuneFilesDecoder::ContentToText(std::string_view bytes) {
    return DetectTextEncoding(bytes, SAMPLE_BYTES).second;
}

std::pair<std::string, std::string>
OrbiTuneFilesDecoder::DetectTextEncoding(std::string_view bytes, std::size_t sampleLength) {
    for (const auto& [mark, encoding] : MARKS)
        if (bytes.starts_with(mark))
            return {encoding, DecodeText(bytes.substr(mark.size()), encoding)};
    const std::size_t size =
        sampleLength == 0 ? bytes.size() : std::min(sampleLength, bytes.size());
    const std::string_view sample = bytes.substr(0, size);
    std::string encoding = HasLongLetters(bytes, size) ? "utf-8"
                           : HasZerosAt(0, sample)     ? "utf-16be"
                           : HasZerosAt(1, sample)     ? "utf-16le"
                                                       : DeclaredEncoding(sample);
    if (encoding.empty())
        encoding = DEFAULT_ENCODING;
    return {encoding, DecodeText(bytes, encoding)};
}

} // namespace Kwy::ResourcesManagement::Loading
