#include "events/SpecialEventRankingRow.h"

#include "base/Find.h"
#include "data/GameDataManager.h"
#include "data/TableRow.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "online/PlayerSide.h"
#include "online/SpriteLoader.h"
#include "player/PlayerStateData.h"
#include "rewards/SpecialEventCyclistRewardInfoModal.h"
#include "runtime/Globals.h"
#include "team/Wording.h"
#include "ui/AmountText.h"
#include "ui/ScreenManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(SpecialEventRankingRow);

void SpecialEventRankingRow::Wire(Wiring& w) {
    WIRE(container, ownBackground, otherBackground, rankLabel, flagImage, teamNameLabel,
         pointsLabel, riderEmblem, hardLabel, softLabel, partsLabel);
    w.Action("ClickedRewards", &SpecialEventRankingRow::ClickedRewards);
}

// Other players publish their flag themselves, so it may be one that the game does not know.
static void ShowFlag(const Ref<Image>& image, const std::string& nationality) {
    const auto& flags = GameDataManager::Instance().FlagsStaticDataList;
    const bool isKnown = Contains(flags, nationality);
    image->object->SetActive(isKnown);
    if (isKnown)
        SpriteLoader::LoadSprite(image, "flagssmall-gfx", nationality);
}

void SpecialEventRankingRow::Setup(const EventBoard::Score* score, const Reward& reward) {
    container->SetActive(score && score->Profile && score->Profile->Properties);
    if (!container->IsActive())
        return;
    const auto property = [score](std::string_view name) {
        return (*score->Profile->Properties)[name].TextOr("");
    };
    const bool isOwn = score->ProfileId == PlayerSide::ProfileId();
    ownBackground->SetActive(isOwn);
    otherBackground->SetActive(!isOwn);
    rankLabel->text = std::to_string(score->Rank.value_or(0));
    teamNameLabel->text = EscapeMarkup(property("UniqueTeamName"));
    pointsLabel->text = std::to_string(score->Value.value_or(0));
    ShowFlag(flagImage,
             isOwn ? PlayerState().PlayerDefinedTeamNationality() : property("Nationality"));

    rider = reward.rider;
    riderEmblem->object->SetActive(rider != nullptr);
    if (rider)
        riderEmblem->sprite = Picture::Named(RarityIcon(rider->LeagueLevel));
    const auto amount = [&reward](const char* label) {
        return reward.prize ? ShownAmount(reward.prize->reward.ValueOr(label, 0)) : 0;
    };
    ShowAmount(*hardLabel, amount(Globals::HARD_KEY));
    ShowAmount(*softLabel, amount(Globals::SOFT_KEY));
    ShowAmount(*partsLabel, reward.prize ? reward.prize->bikeRewardsCountOverride : 0);
}

void SpecialEventRankingRow::ClickedRewards() {
    const auto screens = ScreenManager::Instance();
    if (const auto popup = screens ? screens->SpecialEventCyclistRewardInfoModal() : nullptr; popup)
        popup->Setup(rider, false);
}

} // namespace Kwy
