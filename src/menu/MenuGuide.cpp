#include "menu/MenuGuide.h"

#include "base/PerRun.h"
#include "engine/App.h"

namespace Kwy {

// Asked for in each frame of a lesson, and a scene is large.
static const PerRun<Ref<MenuGuide>> ofScene;

Ref<MenuGuide> MenuGuide::InMenu() {
    if (!*ofScene)
        *ofScene = App::Current().Find<MenuGuide>(true);
    return *ofScene;
}

} // namespace Kwy
