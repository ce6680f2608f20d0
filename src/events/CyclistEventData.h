#pragma once

#include "career/EtapeData.h"
#include "data/ClanTables.h"
#include "multiplayer/EventRecordOf.h"

#include <set>
#include <vector>

namespace Kwy {

// The player's part in a rider event: a row of stages in which a star rider is a guest in his team.
// Each stage has one objective and pays once. A player who gets far enough keeps the rider.
class CyclistEventData : public EventRecordOf<CyclistEventStaticData> {
public:
    static constexpr int REQUIRED_CYCLISTS_TO_PLAY = 4; // with the stage's rarity or better

    static std::shared_ptr<CyclistEventData> Current(); // none if there is no rider event

    std::vector<EtapeObjectivesPtr> StagesObjectiveData; // his best results, one for each stage

    void Init(const CyclistEventStaticData* row) override;
    void Reset();
    EtapeObjectivesPtr GetStageObjective(int index) const; // none if there is no such stage
    void AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints);

    using Stage = CyclistEventEtapeStaticData;
    // The first stage that is not passed, or the first one if all are; none if the event is
    // unknown.
    const Stage* GetNextStageToPlay() const;
    const Stage* GetLastPassedStage() const; // none if he has passed no stage
    bool IsPassed(std::size_t index) const;
    bool AreAllStagesPassed() const;

    // Whether the player owns the stage's rider with its training. He may have got him without this
    // event.
    bool DidPlayerClaimAlready(const Stage* stage) const;
    bool IsThereAnythingToClaim() const; // the rider of the last passed stage, or other rewards
    bool HasUnpaidGoods() const { return FirstUnpaid() != nullptr; }
    bool IsUnpaid(const Stage& stage) const;
    Stage UnpaidGoods() const; // the other rewards of all unpaid stages together
    // Stages whose rider a claim would bring, or improve: the latest first, each rider once.
    std::vector<const Stage*> StagesWithRiderDue() const;
    bool AllDoneAndClaimed() const; // the player owns the last stage's rider with its training
    bool IsFinished() const {       // and nothing is left to ride or to claim
        return AllDoneAndClaimed() && AreAllStagesPassed() && !HasUnpaidGoods();
    }

    // Owes the unpaid rewards of all passed stages, and the rider of the last one. The callback
    // gets true once they are owed: they may arrive later.
    void Claim(Callback<void(bool)> callback);
    void Finish(); // owes what is left and removes the record

    bool MayHaveWon() const override { return IsThereAnythingToClaim(); }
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
