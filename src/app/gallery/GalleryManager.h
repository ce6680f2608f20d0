#pragma once

#include "ui/ScreenManager.h"

namespace Kwy {

// Steps through the gallery, whose pages show the parts that screens are made of. It needs neither
// an account nor tables.
class GalleryManager : public ScreenManager {
public:
    using ScreenManager::Change;
    void Change(Ref<AbstractScreen> screen, const Callbacks& callbacks) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
};

} // namespace Kwy
