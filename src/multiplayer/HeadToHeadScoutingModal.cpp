#include "multiplayer/HeadToHeadScoutingModal.h"

#include "base/Find.h"
#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerProfile.h"
#include "team/CyclistCardView.h"
#include "team/TeamData.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(HeadToHeadScoutingModal);

void HeadToHeadScoutingModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, myTeamName, theirTeamName, myTeamValueLabel, theirTeamValueLabel,
         myTeamCardsParent, theirTeamCardsParent, cardTemplate, comparisonBetter, comparisonWorse);
}

std::vector<CyclistDataPtr> HeadToHeadScoutingModal::PairRiders(const TeamData& team,
                                                                const TeamData& other) {
    const auto of = [](const TeamData& riders, CyclistType type) {
        std::vector<CyclistDataPtr> found;
        std::ranges::copy_if(riders.Cyclists, std::back_inserter(found),
                             [type](const CyclistDataPtr& rider) {
                                 return rider->StaticData && rider->StaticData->Type == type;
                             });
        std::ranges::stable_sort(found, [](const auto& a, const auto& b) {
            return a->GetOverallValue() > b->GetOverallValue();
        });
        return found;
    };
    std::vector<CyclistDataPtr> ordered;
    for (int type = 0; type < int(CYCLIST_TYPES); ++type) {
        std::vector<CyclistDataPtr> own = of(team, CyclistType(type));
        own.resize(std::min(own.size(), of(other, CyclistType(type)).size()));
        ordered.insert(ordered.end(), own.begin(), own.end());
    }
    for (const CyclistDataPtr& rider : team.Cyclists)
        if (!Contains(ordered, rider))
            ordered.push_back(rider);
    return ordered;
}

void HeadToHeadScoutingModal::Setup(const TeamDataPtr& playerTeam,
                                    const HeadToHeadRivalData& rival) {
    if (!playerTeam || !rival.Team) {
        Log::Error(std::string("HeadToHeadScoutingModal::Setup - PlayerTeam is: ") +
                   (playerTeam ? "ok" : "null") +
                   ", Rival team is: " + (rival.Team ? "ok" : "null"));
        return;
    }
    const std::string name = EscapeMarkup(rival.Name);
    titleLabel->text = Localized("ID_HEAD_TO_HEAD_SCOUTING_POPUP_TITLE", {name});
    myTeamName->text = EscapeMarkup(PlayerProfile::Instance().UniqueTeamName());
    theirTeamName->text = name;
    const int own = playerTeam->GetValueAsInteger(), others = rival.Team->GetValueAsInteger();
    myTeamValueLabel->text = std::to_string(own);
    theirTeamValueLabel->text = std::to_string(others);

    const auto show = [this](std::vector<Ref<CyclistCardView>>& cards, Object& parent,
                             const std::vector<CyclistDataPtr>& riders, bool isPlayers) {
        for (std::size_t i = 0; i < riders.size(); ++i) {
            if (i == cards.size())
                cards.push_back(cardTemplate.Make(parent).Find<CyclistCardView>());
            cards[i]->BlockAnyActions = true;
            cards[i]->buildCard(riders[i], isPlayers);
            cards[i]->HideAllStates();
            cards[i]->updateState();
        }
    };
    const std::vector<CyclistDataPtr> mine = PairRiders(*playerTeam, *rival.Team),
                                      theirs = PairRiders(*rival.Team, *playerTeam);
    show(playerCards, *myTeamCardsParent, mine, true);
    show(rivalCards, *theirTeamCardsParent, theirs, false);
    for (std::size_t i = 0; i < comparisonBetter.size() && i < mine.size() && i < theirs.size();
         ++i) {
        const int ahead = mine[i]->GetOverallValueAsInt() - theirs[i]->GetOverallValueAsInt();
        comparisonBetter[i]->SetActive(ahead > 0);
        comparisonWorse[i]->SetActive(ahead < 0);
    }
    Open();
}

} // namespace Kwy
