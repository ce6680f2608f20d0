#include "data/CyclistActions.h"
#include "race/engine/Race.h"
#include <algorithm>
namespace Kwy {
CyclistState::CyclistState(Cyclist& c, CyclistActionType a)
    : action(a), cyclist(&c), wantedVelocity(c.ForwardVelocity()) {}
void CyclistState::Callback(CallbackType t) {
    cyclist->SetState(GetFallbackStateInCaseOfFailure());
}
void CyclistState::UpdateState(float) {
    if (IsCompleted())
        Callback(CallbackType::ACTION_FINISHED);
    else if (IsFailed())
        Callback(CallbackType::ACTION_FAILED);
}
float CyclistState::NeededForce(float o) {
    wantedVelocity = std::max(wantedVelocity, 0.f);
    float t = o > 0 ? o : wantedVelocity;
    if (o <= 0 && !wantedVelocityNotDependantOnSlopes)
        t += t * cyclist->RoadSine() * -0.3f;
    return (t - cyclist->ForwardVelocity()) * cyclist->StaticData().Weight / (o > 0 ? 1.5f : 4.f);
}
struct MatchPace : CyclistState {
    float timer = 0;
    int place = 0;
    MatchPace(Cyclist& c) : CyclistState(c, CyclistActionType::GROUP_MATCH_PACE) {}
    bool IsPossible() override {
        return cyclist->Group()->Type == GroupType::PELOTON && cyclist->VirtualEnergy() > 100;
    }
    bool IsFailed() override { return !IsPossible(); }
    void UpdateState(float dt) override {
        timer -= dt;
        if (timer <= 0) {
            timer = 2;
            place = 0;
            for (auto* c : cyclist->Group()->Cyclists) {
                if (c == cyclist)
                    break;
                if (c->Action() == action)
                    ++place;
            }
        }
        float w = cyclist->Race.Map.RoadElementWidthInSceneValues;
        float x = cyclist->Group()->GroupBegining() - w * place * 1.45f * 0.14f;
        wantedVelocity = std::clamp(1 + dt * 5 * (x - cyclist->Position().x) / w, 0.8f, 1.2f) *
                         cyclist->Group()->Velocity;
        CyclistState::UpdateState(dt);
    }
};
struct Finish : CyclistState {
    Finish(Cyclist& c) : CyclistState(c, CyclistActionType::RECOVER_TRY_TO_FINISH_THE_STAGE) {}
    void UpdateState(float dt) override { wantedVelocity = 50; }
};
void CyclistStateHandler::Reset() {
    SetState(std::make_shared<MatchPace>(cyclist));
}
void CyclistStateHandler::SetState(std::shared_ptr<CyclistState> s) {
    if (!s || !s->IsPossible())
        s = std::make_shared<Finish>(cyclist);
    if (state)
        state->OnExitState();
    state = s;
    action = s->GetActionType();
    s->OnEnterState();
}
void CyclistStateHandler::Update(float dt) {
    state->UpdateState(dt);
    if (!(cyclist.Group()->Type == GroupType::PELOTON &&
          action == CyclistActionType::GROUP_MATCH_PACE))
        JustReturnedToPelotonTimer = 10;
    JustReturnedToPelotonTimer -= dt;
}
bool CyclistStateHandler::ShouldEasilyRepositionInPeloton() const {
    return true;
}
bool CyclistStateHandler::IsOffensive() const {
    return cyclist.Finished;
}
bool CyclistStateHandler::IsInTeamAction() const {
    return false;
}
bool CyclistStateHandler::IsInEscapeCreatingAction() const {
    return false;
}
bool CyclistStateHandler::ShouldBeCountedAsPelotonBegining() const {
    return action == CyclistActionType::GROUP_MATCH_PACE && JustReturnedToPelotonTimer <= 0;
}
void CyclistState::MakeAction(Cyclist&, CyclistActionType, Request) {}
CyclistStrategyHandler::CyclistStrategyHandler(Cyclist& c, StrategyAims a) : Aims(a), cyclist(c) {}
void CyclistStrategyHandler::Reset(Gate*, Cyclist*) {}
bool CyclistStrategyHandler::ShouldBeInterestedByMountainGates() const {
    return false;
}
std::unique_ptr<CyclistStrategyHandler> MakeStrategyHandler(StrategyType, Cyclist& c,
                                                            StrategyAims a) {
    return std::make_unique<CyclistStrategyHandler>(c, a);
}
namespace AIManager {
const CyclistAIObjectiveStaticData* SelectObjectiveForTeam(const Race&, const Team&) {
    return nullptr;
}
CyclistAIObjectiveType TypeOf(const CyclistAIObjectiveStaticData&) {
    return {};
}
Gate* GetPointOfInterest(const CyclistAIObjectiveStaticData*, Cyclist&) {
    return nullptr;
}
Cyclist* GetRival(const CyclistAIObjectiveStaticData*, const Cyclist&) {
    return nullptr;
}
} // namespace AIManager
} // namespace Kwy
