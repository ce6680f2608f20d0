#include "integration/SpriteLoader.h"

#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"

namespace Kwy::ResourcesManagement::Loading {

void SpriteLoader::LoadSprite(Callback<void(PicturePtr)> callback, const std::string& bundleName,
                              const std::string& spriteName) {
    Bundle::Find(bundleName); // opens the one that the game was shipped with
    const std::string inBundle = bundleName + "/" + spriteName;
    callback(Picture::Named(Picture::Exists(inBundle) ? inBundle : spriteName));
}

void SpriteLoader::LoadSprite(Ref<Image> target, const std::string& bundleName,
                              const std::string& spriteName, bool setNativeSize,
                              bool preserveAspect) {
    LoadSprite(App::Current().Runner().Bind([=](PicturePtr sprite) {
        if (!target)
            return;
        target->sprite = sprite;
        if (setNativeSize)
            target->SetNativeSize();
        if (preserveAspect)
            target->keepsAspect = true;
    }),
               bundleName, spriteName);
}

} // namespace Kwy::ResourcesManagement::Loading
