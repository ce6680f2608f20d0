#include "menu/ContextTutorials.h"

#include "base/Find.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "player/PlayerProfile.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

namespace Kwy {

using Player::PlayerProfile;

namespace {

constexpr const char* FINISHED = "F";

struct NamedType {
    TutorialType type;
    const char* name; // for analytics
};
constexpr std::array TYPES{
    NamedType{TutorialType::ONE_ON_ONE, "ONE_ON_ONE"},
    NamedType{TutorialType::CLAN_EVENT_WIN, "CLAN_EVENT_WIN"},
    NamedType{TutorialType::CLAN_EVENT_FAIL, "CLAN_EVENT_FAIL"},
    NamedType{TutorialType::CAREER_RECOMMENDATIONS, "CAREER_RECOMMENDATIONS"}};

std::string NameOf(TutorialType type) {
    for (const NamedType& known : TYPES)
        if (known.type == type)
            return known.name;
    return "NONE";
}

std::string KeyOf(TutorialType type) {
    return "T_" + std::to_string(int(type));
}

} // namespace

// --- One lesson

TutorialData::TutorialData(Callback<> tutorialFinishedCallback,
                           std::optional<TutorialStaticData> staticData)
    : StaticData(std::move(staticData)),
      tutorialFinishedCallback(std::move(tutorialFinishedCallback)) {}

TutorialType TutorialData::TutorialType() const {
    return StaticData ? StaticData->TutorialType() : Kwy::TutorialType::NONE;
}

const TutorialStepStaticData* TutorialData::CurrentStep() const {
    const bool isThere = StaticData && currentTutorialStep >= 0 &&
                         currentTutorialStep < int(StaticData->StepsList.size());
    return isThere ? &StaticData->StepsList[std::size_t(currentTutorialStep)] : nullptr;
}

bool TutorialData::IsFinished() const {
    return !StaticData || currentTutorialStep >= int(StaticData->StepsList.size());
}

bool TutorialData::IsNeededNowForScreen(std::string_view screenName) const {
    const TutorialStepStaticData* step = CurrentStep();
    return step && step->ScreenToTriggerOn == screenName;
}

void TutorialData::NextStep() {
    ++currentTutorialStep;
    Phone::Current().analytics->Design("Tut:" + NameOf(TutorialType()) + ":" +
                                       std::to_string(currentTutorialStep));
    if (IsFinished())
        Finalize();
}

void TutorialData::PreviousStep() {
    currentTutorialStep = std::max(0, currentTutorialStep - 1);
}

void TutorialData::BoxTapped() {
    const TutorialStepStaticData* step = CurrentStep();
    if (step && !step->IsSpecialActionNeeded)
        NextStep();
}

void TutorialData::Reset() {
    currentTutorialStep = 0;
    Finalize();
}

void TutorialData::Finalize() {
    tutorialFinishedCallback();
    Tutorial::TutorialController::Instance().SetCurrentTutorial(nullptr);
    PlayerProfile::Instance().SaveRecord(PlayerProfile::TUTORIAL_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NOW);
}

Value TutorialData::SaveToJSONObject() const {
    Value saved = Value::Object();
    if (StaticData)
        saved.Set(FINISHED, IsFinished() ? "1" : "0");
    return saved;
}

void TutorialData::LoadFromJSONObject(const Value& saved) {
    if (StaticData && saved.Has(FINISHED))
        currentTutorialStep = saved[FINISHED].IntOr(0) == 1 ? int(StaticData->StepsList.size()) : 0;
}

namespace Tutorial {

// --- All of them

PLAYER_RECORD(TutorialStateData, PlayerProfile::TUTORIAL_STATE_SAVE_TAG);

TutorialStateData::TutorialStateData() {
    InitIfNeeded();
}

TutorialStateData& TutorialStateData::Instance() {
    return static_cast<TutorialStateData&>(
        *PlayerProfile::Instance().Record(PlayerProfile::TUTORIAL_STATE_SAVE_TAG));
}

void TutorialStateData::Reset() {
    tutorials.clear();
    InitIfNeeded();
}

void TutorialStateData::InitIfNeeded() {
    const auto& known = GameDataManager::Instance().TutorialsStaticDataList;
    for (const auto& [type, name] : TYPES) {
        std::unique_ptr<TutorialData>& tutorial = tutorials[type];
        if (tutorial)
            continue;
        const auto* found = FindBy(known, &TutorialStaticData::TutorialType, type);
        tutorial = std::make_unique<TutorialData>(Bind([this] { ShouldBeSaved = true; }),
                                                  found ? std::optional(*found) : std::nullopt);
    }
}

TutorialData* TutorialStateData::GetTutorialOfType(TutorialType type) {
    const auto found = tutorials.find(type);
    return found == tutorials.end() ? nullptr : found->second.get();
}

TutorialData* TutorialStateData::GetTutorialOfTypeIfNotFinished(TutorialType type) {
    TutorialData* tutorial = GetTutorialOfType(type);
    return tutorial && !tutorial->IsFinished() ? tutorial : nullptr;
}

Value TutorialStateData::Save(bool nested) const {
    Value saved = Value::Object();
    saved.Set("Timestamp", Timestamp.value_or(""));
    for (const auto& [type, tutorial] : tutorials)
        saved.Set(KeyOf(type), Player::InnerRecord(tutorial->SaveToJSONObject(), nested));
    return saved;
}

void TutorialStateData::Load(const Value& object) {
    if (object.Has("Timestamp"))
        Timestamp = object["Timestamp"].TextOr("");
    InitIfNeeded();
    for (const auto& [type, tutorial] : tutorials)
        tutorial->LoadFromJSONObject(Player::ReadInnerRecord(object[KeyOf(type)]));
}

// --- The one that runs

TutorialData* TutorialController::CurrentTutorialData() const {
    return TutorialStateData::Instance().GetTutorialOfType(current);
}

void TutorialController::SetCurrentTutorial(TutorialData* tutorial) {
    current = tutorial ? tutorial->TutorialType() : TutorialType::NONE;
}

TutorialType TutorialController::CurrentTutorialType() const {
    return current;
}

} // namespace Tutorial

} // namespace Kwy
