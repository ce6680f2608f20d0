#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/InventoryItem.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "shop/packs/ShopPackReward.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class NextPackView;
class ShopPackCardView;

// Options for giving a pack.
struct PackGift {
    bool callCallbackOnlyAfterFinishingOpening = false; // otherwise once the pack is his
    std::string rewardSourceAnalyticEvent = {};         // "WoF"; empty for a purchase
    bool packOpeningPopupWillBeOpenedLater = false;     // once no other popup is open
    bool packFromIAP = false, isPremiumWheelSpin = false;
    bool isPurchase = false; // for game money; some packs can be bought again only after some hours
    bool buy10 = false;
    ItemsCollection price = {}; // taken by the order that pays the contents
};

// Packs of riders and bikes. The contents are drawn here and saved before the payment. So the
// player gets them once and sees his cards, even if the game ends in between. The shop's page and
// its mark are defined in shop/ui/PacksPage.cpp.
class PacksController : public Component {
public:
    // Draws a pack, known by the id of its name, and shows its cards when their turn has come:
    //
    //     PacksController::GiveCyclistPack("ID_GOLD_PACK", true, "", done,
    //                                      {.rewardSourceAnalyticEvent = "WoF"});
    //
    // The callback hears false only when the player will never get it. `multiplayerModeName` is for
    // the reports of a kind of race.
    static void GiveCyclistPack(const std::string& packNameId, bool sendDefaultAnalytics,
                                const std::string& multiplayerModeName,
                                Callback<void(bool)> callback, PackGift gift = {});

    // Rewards and packages of the store put packs into the inventory. This opens some of them, one
    // after the other. `source` names the feature that has just paid one.
    static void OpenWaitingPacks(const std::string& source, bool isPremiumWheelSpin = false);

    // The draw alone: the caller pays it.
    static ShopPackReward GetRandomRewardForSelectedCard(const ShopPackItem& pack,
                                                         bool buy10 = false);

    // Whether the player has enough riders or bikes of at least the required league; the first pack
    // of riders asks for none. A pack of riders also needs a rider whom he does not have yet.
    static bool RarityConditionsMet(LeagueCategory requiredLeague, int requiredAmount,
                                    bool isBikePack, LeagueCategory highestProbableRarity,
                                    bool isPreviousPackAvailable, bool isLastPack);

    // Counts the packs of riders that the player may buy, and marks the shop if there are more than
    // before. The shop need not exist yet.
    static void UpdateNotificationIconState();

    // The shop's page that sells packs: one lists packs of riders, another one packs of bikes.
    void Refresh();
    void ShopRefreshed() { ShowNotificationIfNeeded(false); }
    void ShowNotificationIfNeeded(bool enteringScreen);
    // The position of a pack's card on the screen. If it is out of view on the left, the page first
    // scrolls to it.
    Vector2 GetPositionOfCardAndCenterIfNecessary(const std::string& packLocalizationID,
                                                  float& widthOfRectangle);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    using PackPtr = std::shared_ptr<const ShopPackItem>;
    void openModal(const PackPtr& pack, bool buy10);
    void Buy(const PackPtr& pack, bool buy10);
    void BuyForMoney(const PackPtr& pack);
    void EndPurchase();

    bool ShowBikePacks = false;
    Ref<Object> noItemsInfoParent, cardsContainer, notificationIcon;
    Template cardTemplate;
    Ref<NextPackView> nextPack;
    std::vector<Ref<ShopPackCardView>> cardsList;
    std::size_t shownFor = 0; // the number of riders or bikes when it was last filled
    bool isBuyingPackInProgress = false;
};

} // namespace Kwy
