#pragma once

#include "data/Kinds.h"
#include "data/RaceTables.h"
#include "engine/Ref.h"
#include "player/StateRecord.h"
#include "runtime/Singleton.h"

#include <map>
#include <memory>
#include <optional>
#include <string_view>

// What the game explains once, when the player first meets it: duels, clan events, the riders that
// a stage wants. The table of tutorials holds the sentences; the feature says when one begins and
// when it goes on.
namespace Kwy {

// One such lesson of the player. Only whether it is over is saved, so after a restart of the game
// it begins anew, unless its feature moves it on.
class TutorialData {
public:
    explicit TutorialData(Callback<> tutorialFinishedCallback,
                          std::optional<TutorialStaticData> staticData = {});

    std::optional<TutorialStaticData> StaticData; // none where the table has no such lesson
    int currentTutorialStep = 0;                  // an index into its steps

    Kwy::TutorialType TutorialType() const;
    const TutorialStepStaticData* CurrentStep() const; // none before the first and after the last
    bool IsFinished() const;
    bool IsNeededNowForScreen(std::string_view screenName) const;

    void NextStep(); // after the last one the lesson is over for good
    void PreviousStep();
    void BoxTapped(); // goes on, unless the step waits for an action of the player
    void Reset();     // and saves that the player has not had it yet

    Value SaveToJSONObject() const;
    void LoadFromJSONObject(const Value& saved);

private:
    void Finalize();
    Callback<> tutorialFinishedCallback;
};

namespace Tutorial {

class TutorialStateData : public Player::StateRecord, public Tracked {
public:
    TutorialStateData();
    static TutorialStateData& Instance(); // that of the current player

    // None for an unknown lesson.
    TutorialData* GetTutorialOfType(TutorialType type);
    TutorialData* GetTutorialOfTypeIfNotFinished(TutorialType type);
    void Reset();

protected:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

private:
    void InitIfNeeded();
    std::map<TutorialType, std::unique_ptr<TutorialData>> tutorials;
};

// Holds the lesson that runs now.
class TutorialController : public Singleton<TutorialController> {
public:
    TutorialData* CurrentTutorialData() const;
    void SetCurrentTutorial(TutorialData* tutorial); // none: nothing runs
    TutorialType CurrentTutorialType() const;

private:
    // By its kind: the record is replaced when the player changes.
    TutorialType current = TutorialType::NONE;
};

} // namespace Tutorial

} // namespace Kwy
