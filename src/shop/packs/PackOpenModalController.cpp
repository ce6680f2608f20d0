#include "shop/packs/PackOpenModalController.h"

#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/RiderPicture.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/SocialManager.h"
#include "player/PlayerStateData.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "shop/packs/OpenedPack.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "shop/packs/ShopPackRewardCardView.h"
#include "team/RiderLook.h"
#include "team/TeamData.h"

#include <algorithm>
#include <deque>

namespace Kwy {

REGISTER_COMPONENT(PackOpenModalController);

constexpr float BALLOON_RISE = 1700, BALLOON_SECONDS = 2.2f, BALLOON_DELAY = 0.12f;

void PackOpenModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(Title, Content, titlePlate, message, balloons, rewardCards, riders, plateColors,
         titleColors);
}

void PackOpenModalController::OnEnable() {
    AbstractModalController::OnEnable();
    const TeamDataPtr team = PlayerState().GetBestPlayerTeam();
    for (std::size_t i = 0; i < riders.size(); ++i)
        if (team && i < team->Cyclists.size() && team->Cyclists[i]->StaticData)
            riders[i]->pose.colors = ColorsOfOwnRider(*team->Cyclists[i]->StaticData);
}

template <typename Cards, typename RarityOf>
static LeagueCategory LowestOf(const Cards& cards, RarityOf rarityOf) {
    LeagueCategory lowest = LeagueCategory::MASTER;
    for (const auto& card : cards)
        lowest = std::min(lowest, rarityOf(card));
    return lowest;
}

void PackOpenModalController::setData(const std::string& name, LeagueCategory rarityId,
                                      ShopPackReward reward, bool buy10, int rewardIndex) {
    packReward = std::move(reward);
    const auto& [newRiders, parts, coins, otherCoins, bikes, cash] = packReward;
    Title->text = Localized(name);
    ShowLine("");
    confirmButton->object->SetActive(false);
    if (!newRiders.empty())
        rarityId = LowestOf(newRiders, [](const CyclistPtr& rider) { return rider->LeagueLevel; });
    else if (!bikes.empty())
        rarityId = LowestOf(bikes, [](const NewBike& bike) { return bike.row->Rarity; });
    const std::size_t rarity = std::clamp<std::size_t>(int(rarityId), 1, plateColors.size()) - 1;
    titlePlate->color = plateColors[rarity];
    Title->color = titleColors[rarity];

    const int many = int(std::max(newRiders.size(), bikes.size()));
    const bool isInPages = buy10 && many > 1;
    // The last of ten riders is shown between the coins and the bike parts of the whole pack.
    const bool isLast = rewardIndex == many - 1;
    for (int card = 0; card < int(rewardCards.size()); ++card) {
        ShopPackRewardCardView& view = *rewardCards[std::size_t(card)];
        const bool isOneOfTen = isInPages && (isLast ? card == 1 : rewardIndex < many - 1);
        const std::size_t next = std::size_t(rewardIndex);
        const CyclistPtr rider = isOneOfTen && next < newRiders.size() ? newRiders[next] : nullptr;
        const BikePtr bike = isOneOfTen && next < bikes.size() ? bikes[next].row : nullptr;
        rewardIndex += isOneOfTen;
        if (isInPages && !isOneOfTen && !isLast)
            view.object->SetActive(false);
        else
            view.Init(packReward, card, rarityId, Bind([this] { OnRewardCardClick(); }), rider,
                      bike);
    }
    confirmCallbackAdditional = {};
    if (isInPages && rewardIndex < many)
        confirmCallbackAdditional =
            Bind([=, this] { setData(name, rarityId, packReward, true, rewardIndex); });
}

void PackOpenModalController::Open() {
    AbstractModalController::Open();
    confirmButton->object->SetActive(false);
    confirmCallback = {};
    leagueCyclistReceived = LeagueCategory::BRONZE;
    for (const Ref<Object>& balloon : balloons)
        balloon->SetActive(false);
}

// Types the line letter by letter.
void PackOpenModalController::ShowLine(std::string line) {
    message->SetActive(!Trim(line).empty());
    visibleContent = std::move(line);
    Content->text.clear();
    typed = 0;
}

void PackOpenModalController::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (typed < Length(visibleContent))
        Content->text = FirstCharacters(visibleContent, ++typed);
    if (HeardBack() && IsStillOpen() && confirmButton->object->IsActive())
        onConfirm();
}

void PackOpenModalController::OnRewardCardClick() {
    SoundManager::Instance().PlaySound("REPLACE_CYCLIST");
    const auto isDone = [](const Ref<ShopPackRewardCardView>& card) {
        return card->IsPressed() || !card->object->IsSwitchedOn();
    };
    confirmButton->object->SetActive(std::ranges::all_of(rewardCards, isDone));
    if (rewardCards[1]->IsPressed() && visibleContent.empty())
        Present();
}

void PackOpenModalController::Present() {
    const std::vector<CyclistPtr>& newRiders = packReward.cyclistData;
    if (newRiders.size() == 1)
        ShowLine(Format(
            Localized("ID_PACK_REWARD_CYCLIST_" + std::to_string(newRiders.front()->CyclistId)),
            {newRiders.front()->Name}));
    else if (newRiders.empty() && packReward.bikeData.empty())
        ShowLine(Localized("ID_NO_CYCLIST_IN_PACK"));
    else
        ShowLine(" ");
    constexpr ChallengeType CHALLENGES[] = {
        ChallengeType::SILVER_RIDER_RECEIVED, ChallengeType::GOLD_RIDER_RECEIVED,
        ChallengeType::PLATINUM_RIDER_RECEIVED, ChallengeType::DIAMOND_RIDER_RECEIVED,
        ChallengeType::MASTER_RIDER_RECEIVED};
    for (const CyclistPtr& rider : newRiders) {
        leagueCyclistReceived = rider->LeagueLevel;
        if (rider->LeagueLevel >= LeagueCategory::SILVER)
            SocialManager::Instance().ReportAchievement(
                CHALLENGES[int(rider->LeagueLevel) - int(LeagueCategory::SILVER)]);
    }
    if (newRiders.empty())
        return;
    float delay = 0;
    for (const Ref<Object>& balloon : balloons) {
        const Vector2 place = balloon->Position();
        balloon->SetActive(true);
        Tween::Position(*balloon, place, BALLOON_SECONDS)
            .From(place - Vector2{0, BALLOON_RISE})
            .Delay(delay += BALLOON_DELAY);
    }
}

void PackOpenModalController::Close() {
    if (const Callback<> next = confirmCallbackAdditional) {
        next();
        return;
    }
    AbstractModalController::Close();
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    if (const auto& info = ServiceLocator::Instance().Info)
        info->BikePartsInfo_DisplayInfoPopupIfNeeded(leagueCyclistReceived);
}

// One pack after the other. If the scene is left, the popup opens again in the next scene.
static Task TurnInMenu(OpenedPack pack) {
    static const PerRun<std::deque<int>> queue;
    static const PerRun<int> tickets;
    const int ticket = ++*tickets;
    queue->push_back(ticket);
    const auto mayOpen = [&pack, ticket] {
        return queue->front() == ticket && KWYScreenManager::Instance() &&
               GameDataManager::Instance().isDynamicDataLoaded &&
               (!pack.waitsForOtherPopups ||
                (KWYScreenManager::ArePopupsAllowed() && !ModalManager::WasAnyShown()));
    };
    Ref<PackOpenModalController> popup;
    while (!popup) {
        co_await Until(mayOpen);
        popup = KWYScreenManager::Instance()->PackOpenModal();
        ASSERT(popup, "the menu has no popup for packs");
        // Creating the popup takes most of a frame, and filling it most of another.
        co_await NextFrame();
        if (!popup || !mayOpen()) {
            popup = {};
            continue;
        }
        popup->Open(); // before setData(), since cards that turn by themselves must be active
        popup->setData(pack.nameLocId, pack.rarity, pack.reward, pack.buy10);
        co_await Until([&popup] { return !popup || !popup->IsStillOpen(); });
    }
    queue->pop_front();
}

const PerRun<std::function<Task(OpenedPack)>> TurnCards{TurnInMenu};

} // namespace Kwy
