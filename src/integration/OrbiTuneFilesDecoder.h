#pragma once

#include <string>
#include <string_view>
#include <utility>

namespace Kwy::ResourcesManagement::Loading {

// Turns downloaded bytes into text. Nobody says how they are encoded, so a mark at their beginning
// tells it, the shape of the first bytes, or a declaration inside the text.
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
