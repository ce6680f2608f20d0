#include "race/view/InGameGroupUIController.h"

#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameCamera.h"
#include "race/view/InGameCyclistNameBubble.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(InGameGroupUIController);

void InGameGroupUIController::Wire(Wiring& w) {
    WIRE(ImageJersey1, ImageJersey2, strengthBar, LabelID, positionIndicator, pointer, playerArrow,
         warning, highColor, middleColor, lowColor, pressedColor);
}

void InGameGroupUIController::SetGroup(Group& group) {
    isNew = !groupReference;
    groupReference = &group;
    object->SetActive(true);
    LabelID->text = group.Type == GroupType::PELOTON ? "P" : std::to_string(group.CyclistsCount());
    UpdateGroupJerseys();
}

void InGameGroupUIController::UpdateGroupJerseys() {
    const Race& race = *GameplayController::Instance()->TheRace();
    float energy = 0;
    bool time = false, sprint = false, mountain = false, additional = false, player = false;
    for (const Cyclist* rider : groupReference->Cyclists) {
        const StartingRider& start = rider->Start;
        time |= start.IsTimeRankingJerseyWearer;
        sprint |= start.IsSprintRankingJerseyWearer;
        mountain |= start.IsMountainRankingJerseyWearer;
        additional |= start.IsAdditionalRankingJerseyWearer;
        player |= rider->IsPlayerCyclist;
        energy += rider->VirtualEnergy();
    }
    playerArrow->SetActive(player);
    const float most = float(groupReference->CyclistsCount()) * Globals::CYCLIST_MAX_ENERGY;
    const float share = std::clamp(energy / most, 0.0f, 1.0f);
    strengthBar->object->SetAnchors({0, 0}, {share, 1});
    strengthBar->color = EnergyColor(share, highColor, middleColor, lowColor);
    warning->SetActive(share <= 0.4f);

    const bool isMountain = race.Map.StaticData->SubType == EtapeSubType::NORMAL_MOUNTAIN;
    std::array<JerseyType, 2> worn{JerseyType::UNKNOWN_JERSEY, JerseyType::UNKNOWN_JERSEY};
    std::size_t slots = 0;
    const auto assign = [&](bool isWorn, JerseyType type) {
        if (isWorn && slots < worn.size())
            worn[slots++] = type;
    };
    assign(time, JerseyType::TIME_RANKING_JERSEY);
    assign(isMountain && mountain, JerseyType::MOUNTAIN_RANKING_JERSEY);
    assign(sprint, JerseyType::SPRINT_RANKING_JERSEY);
    assign(!isMountain && mountain, JerseyType::MOUNTAIN_RANKING_JERSEY);
    assign(additional, JerseyType::ADDITIONAL_RANKING_JERSEY);
    const Ref<Image> images[] = {ImageJersey1, ImageJersey2};
    for (std::size_t slot = 0; slot < worn.size(); ++slot) {
        images[slot]->object->SetActive(slot < slots);
        if (slot < slots && shownJerseys[slot] != worn[slot])
            Helpers::SetCorrectIngameJersey(*images[slot], race.Setup.CompetitionType, worn[slot],
                                            true);
    }
    shownJerseys = worn;
}

// The box stands beside the group's place, the peloton's behind it and any other before it, and a
// pointer leads from there to the road.
void InGameGroupUIController::SetPosition(float posX, float minimapYPos, bool isPeloton) {
    const Rect strip = object->Parent()->Area();
    const float box = object->Area().width / strip.width;
    const float share = isNew ? 1 : std::min(1.0f, RealFrameSeconds() * 5);
    interpolatedPosition = Mix(interpolatedPosition, posX, share);
    const float place = interpolatedPosition;
    const float side = isPeloton ? -1 : 1;
    // At both ends of the strip there is room for the other group's box.
    const float other = 1.04f * box;
    const float middle = std::clamp(place + side * box, box / 2 + (isPeloton ? 0 : other),
                                    1 - box / 2 - (isPeloton ? other : 0));
    object->SetAnchors({middle, 0.5f}, {middle, 0.5f});

    const Vector2 tip{(place - middle) * strip.width, (minimapYPos - 0.5f) * strip.height};
    positionIndicator->SetPosition(tip);
    const Vector2 foot{-side * object->Area().width / 2, 0};
    const Vector2 way = tip - foot;
    const bool pointsOutwards = way.x * side < 0;
    pointer->SetActive(pointsOutwards && !*RunningLesson::INGAME_TUTORIAL_II &&
                       !*RunningLesson::INGAME_TUTORIAL_III);
    pointer->SetPosition(foot);
    pointer->SetAngle(std::atan2(way.y, way.x) * 57.29578f);
    pointer->SetSize({std::hypot(way.x, way.y), pointer->Size().y});
}

void InGameGroupUIController::Hide() {
    groupReference = nullptr;
    object->SetActive(false);
}

void InGameGroupUIController::OnUpdate() {
    if (groupReference && groupReference->AllCyclistsFinished())
        Hide();
}

void InGameGroupUIController::OnPointerDown(const Touch&) {
    if (!groupReference || groupReference->CyclistsCount() == 0)
        return;
    object->Get<Image>()->color = pressedColor;
    showsIt = &GameplayController::Instance()->GameCamera();
    showsIt->TemporaryFollowedGroup = groupReference;
}

void InGameGroupUIController::OnPointerUp(const Touch&) {
    LetGo();
}

// A group may finish or join another one while the player holds its marker. The release is not
// reported then, so it counts as released now.
void InGameGroupUIController::OnDisable() {
    LetGo();
}

void InGameGroupUIController::LetGo() {
    if (const Ref<InGameCamera> view = std::exchange(showsIt, nullptr)) {
        object->Get<Image>()->color = {};
        view->TemporaryFollowedGroup = nullptr;
    }
}

} // namespace Kwy
