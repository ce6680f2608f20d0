#include "menu/MenuGuide.h"

#include "base/PerRun.h"
#include "engine/App.h"

namespace Kwy {

// Kept, since lessons ask for it in each frame and searching a scene takes long.
static const PerRun<Ref<MenuGuide>> ofScene;

Ref<MenuGuide> MenuGuide::InMenu() {
    if (!*ofScene)
        *ofScene = App::Current().Find<MenuGuide>(true);
    return *ofScene;
}

} // namespace Kwy
