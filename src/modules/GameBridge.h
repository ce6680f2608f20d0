#pragma once

#include "base/Dates.h"
#include "engine/Ref.h"
#include "modules/ModuleItem.h"

#include <string>
#include <vector>

namespace Kwy {
class Image;
}

namespace Kwy::Modules {

// What every module needs from the game. Each module derives its own bridge from this one.
class GameBridge {
public:
    virtual ~GameBridge() = default;

    DateTime GetCurrentTime() const;

    // Scenes of popups, which are loaded above the menu.
    void LoadScene(const std::string& scene, const std::string& bundle);
    void UnloadScene(const std::string& scene);

    std::vector<InventoryItemPtr> GetDatabaseItemsWithPrefix(std::string_view prefix) const;
    InventoryItemPtr GetDatabaseItemByName(const std::string& label) const; // none if unknown

    void LoadSprite(Ref<Image> image, const BundledDataConfig& visual, bool setNativeSize = false);
    std::string GetStringValueWithShortcut(int value) const; // "12.3 K"
    // A value below 0 is not sent.
    void SendAnalytics(const std::string& eventName, int value = -1);
};

} // namespace Kwy::Modules
