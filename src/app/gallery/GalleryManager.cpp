#include "app/gallery/GalleryManager.h"

#include "engine/Input.h"
#include "runtime/SoundManager.h"

namespace Kwy {

REGISTER_COMPONENT(GalleryManager);

void GalleryManager::OnCreate() {
    ScreenManager::OnCreate();
    SoundManager::Instance().LoadSounds("MainMenu");
}

void GalleryManager::Change(Ref<AbstractScreen> screen, const Callbacks& callbacks) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ScreenManager::Change(screen, callbacks);
}

void GalleryManager::OnUpdate() {
    if (BackPressed() && !ModalManager::WasAnyShown())
        CustomPrevScreen();
}

} // namespace Kwy
