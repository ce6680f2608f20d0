#include "player/LevelUpModalController.h"

#include "base/Ids.h"
#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "player/GainReports.h"
#include "player/ICampHandlerService.h"
#include "player/ItemSums.h"
#include "player/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"
#include "ui/widgets/GenericParticleFillEffect.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(LevelUpModalController);

constexpr double SECONDS_FOR_THE_REWARDS_TO_FLY = 1;

void LevelUpModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(levelReachedLabel, opensLabel, softReward, hardReward, staminaReward, teamSlot,
         softRewardLabel, hardRewardLabel, staminaRewardLabel, coinsParticleEffect,
         cashParticleEffect, staminaParticleEffect, coinsParticleEffectTarget,
         cashParticleEffectTarget, staminaParticleEffectTarget, claimButtonReference,
         closeAfterFailure);
    w.Action("Claim", &LevelUpModalController::ClaimedClicked);
    w.Action("GiveUp", &LevelUpModalController::Finish);
}

// The features and buildings that open between two levels, by the names that the hub shows. The
// clubhouse is left out: it opens together with the clans.
static std::string WhatOpens(int before, int reached) {
    const PlayerInventory& inventory = PlayerInventory::Instance();
    std::vector<std::pair<int, std::string>> features = {
        {inventory.RequiredXPLevelForEvents(), "ID_HUB_EVENTS"},
        {inventory.RequiredXPLevelForOneOnOne(), "ID_HUB_LEAGUES"},
        {inventory.RequiredXPLevelForClubs(), "ID_HUB_CLAN"}};
    if (const auto& camp = ServiceLocator::Instance().Camp)
        for (const std::string type : {"utilities", "march_shop", "barracks", "hall"})
            features.emplace_back(camp->GetBuildingRequiredXPLevel(type),
                                  camp->GetNameLocId("camp_b_" + type + "_lvl1"));
    std::vector<std::string> opened;
    for (const auto& [level, name] : features)
        if (level > before && level <= reached)
            opened.push_back(UpperCase(Localized(name)));
    return Join(opened, ", ");
}

void LevelUpModalController::PrepareToShow(int levelReached, const ItemsCollection& more,
                                           Callback<> callback, int stamina) {
    const int toClaim = PlayerState().LevelsToClaim();
    const bool isJoined = !callbacks.empty() && owed.empty() && toClaim < 1;
    if (!isJoined) {
        rewards.Clear();
        staminaToGive = 0;
        levelBefore = levelReached - std::max(1, toClaim);
    }
    AddItemsToItemCollection(rewards, more);
    staminaToGive += stamina;
    callbacks.push_back(std::move(callback));
    levelReachedLabel->text = std::to_string(levelReached);
    const std::string opened = WhatOpens(levelBefore, levelReached);
    opensLabel->text =
        opened.empty() ? Localized("ID_LEVEL_UP_TEXT") : Localized("ID_LEVEL_UP_OPENS", {opened});
    closing.Stop();
    ++claim; // answers to the earlier taps no longer count here
    owed.clear();
    claimingStarted = hasFailed = false;
    claimButtonReference->SetActive(true);
    closeAfterFailure->SetActive(false);
    ShowRewards();
    Phone::Current().analytics->Design(
        fmt::format("Player:XPLevelReached:Level_{:02}", levelReached));
}

void LevelUpModalController::ShowRewards() {
    const auto show = [](const Ref<Object>& part, const Ref<Text>& label, std::uint32_t amount,
                         const char* form) {
        part->SetActive(amount > 0);
        if (label)
            label->text = fmt::format(fmt::runtime(form), amount);
    };
    show(softReward, softRewardLabel, rewards.ValueOr(Globals::SOFT_KEY, 0), "{}");
    show(hardReward, hardRewardLabel, rewards.ValueOr(Globals::HARD_KEY, 0), "{}");
    show(staminaReward, staminaRewardLabel, std::uint32_t(std::max(0, staminaToGive)), "+{}");
    teamSlot->SetActive(PlayerInventory::Instance().BringsTeam(rewards));
}

void LevelUpModalController::OnUpdate() {
    AbstractModalController::OnUpdate();
    // The popup may stay open for hours, in which his stamina comes back.
    const Player::PlayerStateData& state = PlayerState();
    if (state.LevelsToClaim() > 0) {
        staminaToGive = state.GetLevelRewardsToClaim().stamina;
        ShowRewards();
    }
    if (HeardBack())
        ClaimedClicked();
}

void LevelUpModalController::ClaimedClicked() {
    if (std::exchange(claimingStarted, true))
        return;
    claimButtonReference->SetActive(false);
    closeAfterFailure->SetActive(false);
    hasFailed = false;
    if (owed.empty())
        OweRewards();
    answersMissing = int(owed.size());
    const auto ended = [this, ofClaim = ++claim](Player::Payment payment) {
        PaymentEnded(ofClaim, payment);
    };
    for (const std::string& name : std::vector(owed))
        Player::Owe({name}, Bind(ended));
    if (owed.empty())
        ended(Player::Payment::ARRIVED);
}

void LevelUpModalController::OweRewards() {
    Player::PlayerStateData& state = PlayerState();
    if (state.LevelsToClaim() > 0) {
        owed = state.ClaimLevelRewards();
    } else {
        if (!rewards.Empty())
            Player::Owe({owed.emplace_back(NewId()), rewards});
        if (staminaToGive > 0)
            state.RefillTourTickets(staminaToGive, false);
    }
    ReportGained(rewards, "LevelUpReward");
    const auto fly = [](const Ref<GenericParticleFillEffect>& effect, const Ref<Object>& target,
                        std::uint32_t amount) {
        if (amount > 0)
            effect->StartAnimation(target, int(amount));
    };
    fly(coinsParticleEffect, coinsParticleEffectTarget, rewards.ValueOr(Globals::SOFT_KEY, 0));
    fly(cashParticleEffect, cashParticleEffectTarget, rewards.ValueOr(Globals::HARD_KEY, 0));
    fly(staminaParticleEffect, staminaParticleEffectTarget,
        std::uint32_t(std::max(0, staminaToGive)));
}

// Several levels may pay an order each; the player hears of them together.
void LevelUpModalController::PaymentEnded(int ofClaim, Player::Payment payment) {
    if (ofClaim != claim)
        return;
    hasFailed |= payment == Player::Payment::WAITS;
    if (--answersMissing > 0)
        return;
    if (!hasFailed) {
        closing = After(SECONDS_FOR_THE_REWARDS_TO_FLY, Bind([this] { Finish(); }));
        return;
    }
    claimingStarted = false;
    claimButtonReference->SetActive(true);
    closeAfterFailure->SetActive(true); // the rewards are owed and arrive by themselves later
    const LocalizationManager& texts = LocalizationManager::Instance();
    if (const auto message = ModalManager::Find<DisappearingMessageModal>())
        message->Setup(texts.GetLocalizedString("ID_SERVER_ERROR_POPUP_HEADER") + ", " +
                       texts.GetLocalizedString("ID_TRY_AGAIN"));
}

void LevelUpModalController::Finish() {
    Close();
    for (const Callback<>& callback : std::exchange(callbacks, {}))
        callback();
    PlayerState().CheckForPromotions("", PromotionWhenToStart::ON_XP_LEVEL_UP, false);
}

void LevelUpModalController::Close() {
    AbstractModalController::Close();
    Neighbours::RefreshTopBar();
}

} // namespace Kwy
