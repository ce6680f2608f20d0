#include "app/Deeds.h"
#include "GiveItems.h"

#include "app/startup/DaysAhead.h"
#include "base/Clock.h"
#include "camp/CampDataHandler.h"
#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "data/ItemDatabase.h"
#include "engine/phone/PhoneSheet.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/ui/IAPGrantedClaimModal.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "shop/ui/PurchasePageController.h"
#include "shop/ui/ShopScreen.h"
#include "team/BikeManager.h"
#include "team/CyclistDetailScreen.h"
#include "team/TrainingManager.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

namespace Kwy {

namespace {

CompetitionStateData& SpringTour() {
    return *Career().GetCompetition(1, 1002);
}

void TakeRacesReward(HomePlayer& player) {
    SpringTour().StaticData->PackReward.front().clear(); // only some contain coins
    player.Tap("careerButton");
    player.Tap("rewardsButton");
    player.TapForGood("claimButton");
}

void WinARace(HomePlayer&) {
    ReachStage(1, 1003, 1, 3);
    SpringTour().RewardsClaimed = false;
    SpringTour().SaveDynamicData();
}

void TakeDaysReward(HomePlayer& player) {
    KWYScreenManager::Instance()->OpenInteractiveElement("ClaimDailyRewardModal");
    player.TapForGood("confirmButton");
}

void GiveMoney(HomePlayer& player) {
    GiveItems({{"C_SOFT", 20'000}, {"C_HARD", 200}}, {});
    player.WaitUntil([] { return PlayerInventory::Instance().SoftCurrencyAmount() >= 20'000; },
                     "the money");
}

void BuyABike(HomePlayer& player) {
    ShopScreen::Open(ShopScreen::BIKE_PACKS);
    player.Tap("button");
    player.TapForGood("confirmButton");
}

void PayMoney(HomePlayer& player) {
    player.WaitUntil([] { return IAPManager::Instance().IsInitialized(); }, "the phone's store");
    ShopScreen::Open(ShopScreen::COINS);
    player.WaitUntil([] { return !App::Current().FindAll<PurchaseCardView>().empty(); },
                     "something to buy");
    PhoneSheet::AnswerNext({0}); // the player pays
    player.BeginToDie();
    App::Current().FindAll<PurchaseCardView>().front()->onConfirm();
}

void ShowRider(CyclistDetailScreen::Content content) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const auto screen = screens->Screen<CyclistDetailScreen>("CyclistDetailScreen");
    screen->Setup(std::make_shared<CyclistData>(FindCyclistStaticData(1)), nullptr, nullptr,
                  content);
    screens->Change(screen);
}

void TrainARider(HomePlayer& player) {
    ShowRider(CyclistDetailScreen::Content::Training_General);
    player.TapForGood("buttonParent");
}

void GiveParts(HomePlayer& player) {
    const BikeManager& bikes = BikeManager::Instance();
    const BikeUpgradeStaticData& pedals =
        *bikes.GetNextUpgrade(bikes.GetBikeData(1), BikePartType::PEDAL);
    GiveItems(GetUpgradePriceItemsCollection(pedals), {});
    player.WaitUntil([&] { return bikes.HaveEnoughPartsForUpgrade(&pedals); }, "the pedals");
}

void ImproveABike(HomePlayer& player) {
    ShowRider(CyclistDetailScreen::Content::Bike);
    player.Play(1);       // until the screen has stopped moving
    player.Tap("button"); // opens the pedals, the first part
    player.TapForGood("purchaseUpgradeButton");
}

void OpenAHouse(HomePlayer& player) {
    const std::string house = "training_ground";
    player.WaitUntil([&] { return App::Current().ById(house) != nullptr; }, "the street");
    Neighbours::GoToCamp(house);
    player.Play(1); // until the popup has stopped moving
}

void BuildAHouse(HomePlayer& player) {
    OpenAHouse(player);
    player.TapForGood("startUpgradeButton");
}

void AwaitBuilders(HomePlayer& player) {
    player.WaitUntil([] { return CampBuilder::TheCamp()->GetOngoingBuildingUpgrade() != nullptr; },
                     "the builders");
}

void OrderAHouse(HomePlayer& player) {
    GiveMoney(player);
    BuildAHouse(player);
    AwaitBuilders(player);
}

// A day later, since the price of an early end falls with each minute.
void ThankTheBuilders(HomePlayer& player) {
    AwaitBuilders(player);
    DaysAhead::Set(1);
    ServerTime::SetTime(DaysAhead::UtcNow());
    OpenAHouse(player);
    player.TapForGood("claimUpgradeButton");
}

void BuyBoosters(HomePlayer& player) {
    ScreenManager::Instance()->BuyBoosterPopup()->Setup(
        *FindBoosterStaticData(BoosterType::BOOSTER_TYPE_1_CANNONBALL));
    player.Tap("packButton");
    player.TapForGood("confirmButton");
}

void BuyStamina(HomePlayer& player) {
    NotEnoughStaminaModalController::Show();
    player.TapForGood("confirmButton");
}

void Offer(int id) {
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(id);
    PlayerState().CurrentPlayerPromotions = {offer};
    Player::PlayerProfile::Instance().SavePlayerStateData();
}

void OfferARider(HomePlayer& player) {
    GiveMoney(player);
    Offer(301);
}

void OfferTheStarter(HomePlayer&) {
    Offer(Globals::STARTER_PROMOTION_ID);
}

void TakeTheOffer(HomePlayer& player) {
    player.WaitUntil([] { return IAPManager::Instance().IsInitialized(); }, "the phone's store");
    KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(
        PlayerState().CurrentPlayerPromotions.front(), true, false);
    PhoneSheet::AnswerNext({0}); // the player pays, if it costs money
    player.TapForGood("confirmButton");
}

constexpr Deed DEEDS[] = {
    {"race's reward", WinARace, TakeRacesReward},
    {"day's reward", GiveMoney, TakeDaysReward},
    {"pack for coins", GiveMoney, BuyABike},
    {"coins for money", GiveMoney, PayMoney},
    {"training", GiveMoney, TrainARider},
    {"bike's part", GiveParts, ImproveABike},
    {"house", GiveMoney, BuildAHouse},
    {"house that is done", OrderAHouse, ThankTheBuilders},
    {"boosters", GiveMoney, BuyBoosters},
    {"stamina", GiveMoney, BuyStamina},
    {"offer for cash", OfferARider, TakeTheOffer},
    {"offer for money", OfferTheStarter, TakeTheOffer},
};

} // namespace

std::span<const Deed> AllDeeds() {
    return DEEDS;
}

// Packs draw different riders each time, so riders are only counted, and unopened packs with them.
std::string Belongings() {
    const PlayerInventory& inventory = PlayerInventory::Instance();
    const Player::PlayerStateData& state = PlayerState();
    const auto riders = inventory.BoughtCyclistsIds();
    std::size_t packs = 0;
    for (const auto& [label, amount] : *inventory.GetInventory())
        if (label.starts_with("I_ShopPack"))
            packs += amount;
    int levels = 0, training = 0;
    for (const int id : riders) {
        levels += TrainingManager::Instance().GetCurrentBenefitsForCyclist(id)->CardLevel;
        training += TrainingManager::Instance().IsCyclistInTraining(id);
    }
    int houses = 0;
    for (const auto& house : CampBuilder::TheCamp()->GetBuildings())
        houses += house->GetLevel();
    const std::size_t atWork = CampBuilder::TheCamp()->GetOngoingBuildingsUpgrades().size() +
                               BikeManager::Instance().GetOngoingUpgrades().size();
    return fmt::format(
        "{} coins, {} cash, {} stamina, {} experience, {} stars, {} riders and packs, {} levels, "
        "{} in training, {} bikes, {} parts, {} boosters, "
        "{} levels of houses, {} at work",
        inventory.SoftCurrencyAmount(), inventory.HardCurrencyAmount(), state.TourTickets(),
        state.XP(), Career().GetStarsAmount(), riders.size() + packs, levels - int(riders.size()),
        training, BikeManager::Instance().BikesDataList().size(),
        BikeManager::Instance().GetTotalAmountOfBikeParts(),
        BoostersManager::Instance().GetTotalAmountOfBoosters(), houses, atWork);
}

void TakeWhatWaits(HomePlayer& player) {
    player.WaitUntil([] { return IAPManager::Instance().IsInitialized(); }, "the phone's store");
    player.Play(0.5);
    Shop::OfferWhatWaits();
    player.Play(0.5);
    const auto popups = App::Current().FindAll<IAPGrantedClaimModal>();
    if (popups.empty() || !popups.front()->IsStillOpen())
        return;
    player.Tap("claimButton");
    player.WaitUntil([&] { return !popups.front()->IsStillOpen(); }, "the end of a purchase");
}

static std::string ActAndSettle(HomePlayer& player, const Deed& deed, const std::string& before) {
    deed.act(player);
    player.WaitUntil([&] { return Belongings() != before; }, deed.name);
    player.Settle();
    return Belongings();
}

KilledDeed::KilledDeed(const Deed& played) : deed(played) {
    before = machine.Run([this](HomePlayer& player) {
        deed.prepare(player);
        player.Settle();
        return Belongings();
    });
    const PlayersMachine undisturbed(machine);
    const std::string end = undisturbed.Run([this](HomePlayer& player) {
        const double begin = MeasuredSeconds();
        const std::string owned = ActAndSettle(player, deed, before);
        return fmt::format("{}\n{}", MeasuredSeconds() - begin, owned);
    });
    const std::size_t line = end.find('\n');
    seconds = std::stod(end.substr(0, line));
    after = end.substr(line + 1);
}

std::string KilledDeed::Kill(double secondsAfterTap) const {
    const PlayersMachine mortal(machine);
    mortal.Run([&](HomePlayer& player) {
        player.secondsToLive = secondsAfterTap;
        deed.act(player);
        player.WaitUntil([] { return false; }, "his death");
        return std::string();
    });
    const std::string owned = mortal.Run([&](HomePlayer& player) {
        player.Settle();
        TakeWhatWaits(player);
        player.Settle();
        const std::string now = Belongings();
        return now == before ? ActAndSettle(player, deed, before) : now;
    });
    return owned == after ? "" : owned;
}

} // namespace Kwy
