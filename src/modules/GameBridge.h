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

// What every module asks of the game. Its own bridge derives from this one and adds the rest.
class GameBridge {
public:
    virtual ~GameBridge() = default;

    DateTime GetCurrentTime() const;

    // Scenes of popups, which lie over the menu.
    void LoadScene(const std::string& scene, const std::string& bundle);
    void UnloadScene(const std::string& scene);

    std::vector<InventoryItemPtr> GetDatabaseItemsWithPrefix(std::string_view prefix) const;
    InventoryItemPtr GetDatabaseItemByName(const std::string& label) const; // or none

    void LoadSprite(Ref<Image> image, const BundledDataConfig& visual, bool setNativeSize = false);
    std::string GetStringValueWithShortcut(int value) const; // "12.3 K"
    // With the value where it is 0 or more.
    void SendAnalytics(const std::string& eventName, int value = -1);
};

} // namespace Kwy::Modules
