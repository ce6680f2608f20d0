#include "modules/GameBridge.h"

#include "data/ItemDatabase.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/HudCounters.h"
#include "online/SceneRedirector.h"
#include "online/SpriteLoader.h"
#include "runtime/ServerTime.h"

namespace Kwy::Modules {

DateTime GameBridge::GetCurrentTime() const {
    return ServerTime::Now();
}

void GameBridge::LoadScene(const std::string& scene, const std::string& bundle) {
    SceneRedirector::LoadSceneAdditively(scene, bundle, {});
}

void GameBridge::UnloadScene(const std::string& scene) {
    App::Current().RemoveScene(scene);
}

std::vector<InventoryItemPtr>
GameBridge::GetDatabaseItemsWithPrefix(std::string_view prefix) const {
    std::vector<InventoryItemPtr> items;
    for (const auto& item : ItemDatabase::Instance().GetOtherItemsList())
        if (item->Label().starts_with(prefix))
            items.push_back(std::make_shared<InventoryItem>(item->orbituneItem));
    return items;
}

InventoryItemPtr GameBridge::GetDatabaseItemByName(const std::string& label) const {
    const ItemDatabase& items = ItemDatabase::Instance();
    return items.IsItemExists(label)
               ? std::make_shared<InventoryItem>(items.GetItem(label)->orbituneItem)
               : nullptr;
}

void GameBridge::LoadSprite(Ref<Image> image, const BundledDataConfig& visual, bool setNativeSize) {
    if (visual)
        SpriteLoader::LoadSprite(image, visual.BundleName, visual.ResourceName, setNativeSize,
                                 true);
}

std::string GameBridge::GetStringValueWithShortcut(int value) const {
    return CurrencyController::GetStringValueWithShortcut(value);
}

void GameBridge::SendAnalytics(const std::string& eventName, int value) {
    Phone::Current().analytics->Design(eventName,
                                       value < 0 ? std::nullopt : std::optional<double>(value));
}

} // namespace Kwy::Modules
