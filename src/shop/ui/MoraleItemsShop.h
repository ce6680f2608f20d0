#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class CombinedPromotionInShop;

// The shop's page of special items: the offers that run for this player, each on its card.
class MoraleItemsShop : public Component {
public:
    void ShopRefreshed() { ShowNotificationIfNeeded(false); }

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void AddCards(bool entering);
    void ShowNotificationIfNeeded(bool entering);

    Template combinedPromotionTemplate;
    Ref<Object> contentParent, noItemsLabel, notificationIcon;
    std::vector<Ref<CombinedPromotionInShop>> combinedPromotionsAdded;
};

} // namespace Kwy
