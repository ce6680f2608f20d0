#include "shop/ui/ShopScreen.h"

#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(ShopScreen);

void ShopScreen::Open(Page page, bool direct) {
    *OverrideStarterContentId = page;
    *directEnter = direct;
    if (const auto screens = ScreenManager::Instance())
        screens->GoTo("ShopScreen");
}

} // namespace Kwy
