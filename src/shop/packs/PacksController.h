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

// What else may be said of a pack that is given.
struct PackGift {
    bool callCallbackOnlyAfterFinishingOpening = false; // else as soon as it is his
    std::string rewardSourceAnalyticEvent = {};         // "WoF"; empty for one that he has bought
    bool packOpeningPopupWillBeOpenedLater = false;     // once no other popup is open
    bool packFromIAP = false, isPremiumWheelSpin = false;
    bool buy10 = false;
    ItemsCollection price = {}; // taken by the same order that brings what is in it
};

// Packs of riders and bikes. Whatever is in one is drawn here and remembered before it is paid for,
// so a player gets it once, and sees his cards, whatever becomes of the game in between. The page
// of the shop and its mark are defined in shop/ui/PacksPage.cpp.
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

    // Rewards and packages of the store bring packs as items, which wait in the inventory. This
    // opens some of them, one after the other. `source` says which feature has just paid one.
    static void OpenWaitingPacks(const std::string& source, bool isPremiumWheelSpin = false);

    // The draw alone: the caller pays it.
    static ShopPackReward GetRandomRewardForSelectedCard(const ShopPackItem& pack,
                                                         bool buy10 = false);

    // Whether the player's riders or bikes are good enough for something, and whether there is
    // still a rider of that rarity to win.
    static bool RarityConditionsMet(LeagueCategory requiredLeague, int requiredAmount,
                                    bool isBikePack, LeagueCategory highestProbableRarity,
                                    bool isPreviousPackAvailable, bool isLastPack);

    // Counts the packs that the player may buy, and marks the shop when there are more than before.
    // Works whether the shop has been made or not.
    static void UpdateNotificationIconState();

    // The page of the shop that sells them: one lists riders' packs, another one those of bikes.
    void Refresh();
    void ShopRefreshed() { ShowNotificationIfNeeded(false); }
    void ShowNotificationIfNeeded(bool enteringScreen);
    // Where the card of a pack is on the screen, which it slides onto first.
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
    std::size_t shownFor = 0; // so many riders or bikes
    bool isBuyingPackInProgress = false;
};

} // namespace Kwy
