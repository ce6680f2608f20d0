#include "runtime/PngPicture.h"

#include "base/Formats.h"
#include "engine/Painter.h"

#include <filesystem>

namespace Kwy {

std::shared_ptr<const Picture> PNGHandler::LoadPNG(const std::string& filePath) {
    std::error_code missing;
    return std::filesystem::is_regular_file(filePath, missing) ? Picture::Decode(ReadFile(filePath))
                                                               : nullptr;
}

} // namespace Kwy
