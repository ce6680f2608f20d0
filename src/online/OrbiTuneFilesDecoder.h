#pragma once

#include <string>
#include <string_view>
#include <utility>

namespace Kwy::ResourcesManagement::Loading {

// Turns downloaded bytes into text. Their encoding is not given. It is found by a mark at their
// beginning, by the pattern of the first bytes, or by a declaration inside the text.
class OrbiTuneFilesDecoder {
public:
    static std::string ContentToText(std::string_view bytes);
    // The name of the encoding, and the text. Only so many bytes at the beginning are looked at; 0
    // means all.
    static std::pair<std::string, std::string> DetectTextEncoding(std::string_view bytes,
                                                                  std::size_t sampleLength);
};

} // namespace Kwy::ResourcesManagement::Loading

namespace Kwy {
using ResourcesManagement::Loading::OrbiTuneFilesDecoder;
}
