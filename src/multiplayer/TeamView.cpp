#include "multiplayer/TeamView.h"

#include "base/Find.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "online/FacebookManager.h"
#include "online/SpriteLoader.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/TeamData.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TeamView);

void TeamView::Wire(Wiring& w) {
    WIRE_OPTIONAL(portrait, nameLabel, paramsLabel, flagIcon, jerseyIcon);
}

static CyclistPtr LeaderOf(const TeamDataPtr& team) {
    if (!team || team->Cyclists.empty())
        return nullptr;
    const auto leader = FindWhere(
        team->Cyclists, [](const CyclistDataPtr& rider) { return rider->IsPlayerSelectedLeader; });
    return (leader ? leader : team->Cyclists.front())->StaticData;
}

void TeamView::Show(const Team& team) {
    if (nameLabel)
        nameLabel->text = EscapeMarkup(team.name);
    if (paramsLabel)
        paramsLabel->text = team.strength ? std::to_string(*team.strength) : "";
    const CyclistPtr leader = LeaderOf(team.riders);
    if (portrait)
        portrait->object->SetActive(leader != nullptr);
    if (portrait && leader)
        SpriteLoader::LoadSprite(portrait, "portraits-gfx", leader->Portrait);
    shownFacebookId = team.facebookId;
    if (portrait && !team.facebookId.empty())
        FacebookManager::Instance().LoadProfilePictureWithoutFacebookAPI(
            team.facebookId, Bind([this, id = team.facebookId](PicturePtr picture) {
                if (!picture || shownFacebookId != id)
                    return; // the tile shows another team by now
                portrait->sprite = picture;
                portrait->object->SetActive(true);
            }));
    if (flagIcon)
        flagIcon->object->SetActive(!team.nationality.empty());
    if (flagIcon && !team.nationality.empty())
        SpriteLoader::LoadSprite(flagIcon, "flagssmall-gfx", team.nationality);
    if (jerseyIcon)
        jerseyIcon->object->SetActive(team.jersey > 0);
    if (jerseyIcon && team.jersey > 0)
        SpriteLoader::LoadSprite(jerseyIcon, "teamjerseys-gfx", std::to_string(team.jersey));
}

TeamView::Team TeamView::PlayerTeam() {
    const Player::PlayerStateData& player = PlayerState();
    const TeamDataPtr& riders = MultiplayerState().SelectedTeam;
    const JerseyPtr jersey = player.PlayerDefinedTeamJersey();
    return {player.PlayerDefinedTeamName(),
            riders ? std::optional(riders->GetValueAsInteger()) : std::nullopt,
            player.PlayerDefinedTeamNationality(),
            jersey ? jersey->JerseyDataId : PlayerProfile::PLAYER_DEFAULT_JERSEY_ID,
            riders,
            FacebookManager::Instance().GetUserId()};
}

void TeamView::ShowPlayer() {
    Show(PlayerTeam());
}

void TeamView::ShowRival(const HeadToHeadRivalData& rival) {
    Show({rival.Name, rival.Team->GetValueAsInteger(), rival.Nationality,
          rival.Jersey > 0 ? rival.Jersey : PlayerProfile::PLAYER_DEFAULT_JERSEY_ID, rival.Team,
          rival.FacebookId});
}

} // namespace Kwy
