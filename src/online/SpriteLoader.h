#pragma once

#include "engine/Ref.h"

#include <memory>
#include <string>

namespace Kwy {
class Image;
class Picture;
} // namespace Kwy

namespace Kwy::ResourcesManagement::Loading {

// How screens show a picture of a downloadable bundle: the bundle is fetched and opened first where
// that is needed, so the picture may arrive in a later frame.
class SpriteLoader {
public:
    static void LoadSprite(Callback<void(std::shared_ptr<const Picture>)> callback,
                           const std::string& bundleName, const std::string& spriteName);
    // Nothing happens to an image that is gone by then.
    static void LoadSprite(Ref<Image> target, const std::string& bundleName,
                           const std::string& spriteName, bool setNativeSize = false,
                           bool preserveAspect = false);
};

} // namespace Kwy::ResourcesManagement::Loading

namespace Kwy {
using ResourcesManagement::Loading::SpriteLoader;
}
