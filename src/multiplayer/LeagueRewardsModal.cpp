#include "multiplayer/LeagueRewardsModal.h"

#include "base/Numbers.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "runtime/Globals.h"

namespace Kwy {

REGISTER_COMPONENT(LeagueRewardsModal);

void LeagueRewardsModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, descriptionLabel, softCurrencyLabel, hardCurrencyLabel, softReward, hardReward,
         laurels, confetti, badge);
}

void LeagueRewardsModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        onConfirm();
}

static std::string TextOf(const OrbituneLeagueReward& reward,
                          const LeagueRewardsModal::Occasion& occasion) {
    if (occasion.wasDemoted)
        return "ID_LEAGUE_DEMOTED_POPUP_";
    if (!occasion.isBetterReward)
        return "ID_LEAGUE_REWARDS_POPUP_";
    const bool isNew = reward.SoftCurrencyReward > 0 || reward.HardCurrencyReward > 0;
    return isNew || occasion.hadNoLeague ? "ID_LEAGUE_REWARDS_NEW_LEAGUE_POPUP_"
                                         : "ID_LEAGUE_PROMOTED_BACK_NEW_LEAGUE_POPUP_";
}

void LeagueRewardsModal::Setup(Callback<> clicked, const std::shared_ptr<League>& league,
                               const OrbituneLeagueReward& reward, Occasion occasion) {
    confirmCallback = std::move(clicked);
    const std::string text = TextOf(reward, occasion);
    const std::string name = league ? league->Name.value_or("") : "";
    titleLabel->text = Localized(text + "TITLE");
    descriptionLabel->text = Localized(
        text + "DESCRIPTION",
        {league ? OrbituneLeaguesManager::GetLeagueLocalizedName(name) : "[ERROR]",
         std::to_string(
             league ? OrbituneLeaguesManager::GetFansAtStakeInHeadToHeadMatchInLeague(name) : 0)});
    SpriteLoader::LoadSprite(badge, "leagues-badges-gfx",
                             league ? name : Globals::DEFAULT_LEAGUE_INTERNAL_NAME);
    softCurrencyLabel->text = std::to_string(reward.SoftCurrencyReward);
    hardCurrencyLabel->text = std::to_string(reward.HardCurrencyReward);
    softReward->SetActive(reward.SoftCurrencyReward > 0);
    hardReward->SetActive(reward.HardCurrencyReward > 0);
    const bool isRise = occasion.isBetterReward && !occasion.wasDemoted;
    laurels->SetActive(isRise);
    confetti->SetActive(isRise);
    Open();
}

} // namespace Kwy
