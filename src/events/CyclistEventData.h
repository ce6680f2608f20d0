#pragma once

#include "career/EtapeData.h"
#include "data/ClanTables.h"
#include "multiplayer/EventRecordOf.h"

#include <set>
#include <vector>

namespace Kwy {

// The player's part in a rider event: a chain of stages on which a star rides along in his team.
// Each has one objective and pays once, and a player who gets far enough keeps the star.
class CyclistEventData : public EventRecordOf<CyclistEventStaticData> {
public:
    static constexpr int REQUIRED_CYCLISTS_TO_PLAY = 4; // riders of the stage's rarity or better

    static std::shared_ptr<CyclistEventData> Current(); // none while no star has an event

    std::vector<EtapeObjectivesPtr> StagesObjectiveData; // his best results, a stage each

    void Init(const CyclistEventStaticData* row) override;
    void Reset();
    EtapeObjectivesPtr GetStageObjective(int index) const; // none where there is no stage
    void AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints);

    using Stage = CyclistEventEtapeStaticData;
    // The first that is not passed, or the first of all; none without its event.
    const Stage* GetNextStageToPlay() const;
    const Stage* GetLastPassedStage() const; // none before the first success
    bool IsPassed(std::size_t index) const;
    bool AreAllStagesPassed() const;

    // Whether the player owns the stage's star at its level. It may be his without this event.
    bool DidPlayerClaimAlready(const Stage* stage) const;
    bool IsThereAnythingToClaim() const; // the star of the last passed stage, or goods
    bool HasUnpaidGoods() const { return FirstUnpaid() != nullptr; }
    bool IsUnpaid(const Stage& stage) const;
    Stage UnpaidGoods() const; // all of them together
    // Stages whose rider a claim would bring, or improve: the latest first, each rider once.
    std::vector<const Stage*> StagesWithRiderDue() const;
    // The star is his at his last level, and there is nothing more to ride or to claim.
    bool AllDoneAndClaimed() const;
    bool IsFinished() const {
        return AllDoneAndClaimed() && AreAllStagesPassed() && !HasUnpaidGoods();
    }

    // Owes all passed stages that are not paid yet, and the star of the last of them. The callback
    // hears when all of it is there, or that it waits for the backend.
    void Claim(Callback<void(bool)> callback);
    void Finish(); // owes what is still due, and gives up the record

    bool EndsUnclaimed() override { return !IsThereAnythingToClaim(); }
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<CyclistEventStaticData>& Rows() const override;

private:
    const Stage* FirstUnpaid() const;
    std::size_t CountStages() const;

    std::set<int> paidStages; // by number
};

} // namespace Kwy
