#pragma once

#include <memory>
#include <string>

namespace Kwy {

class Picture;

// Pictures that the game has downloaded by itself, such as those of clan events. Each call decodes
// anew, so keep what it gives.
class PNGHandler {
public:
    // None when there is no such file, or when it holds no picture.
    static std::shared_ptr<const Picture> LoadPNG(const std::string& filePath);
};

} // namespace Kwy
