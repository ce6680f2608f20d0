#pragma once

#include "engine/Task.h"
#include "multiplayer/HeadToHeadRivalData.h"

#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Kwy {

class KWYScreenManager;

// The player's duels. No backend referees them: the state of each travels between the inboxes of
// both sides, and both put their list together from what they find there. So each change of ours is
// sent first and the list read again; what was read last stays in view meanwhile.
class OrbituneHeadToHeadManager : public Tracked {
public:
    static OrbituneHeadToHeadManager& Current();

    bool AllInitialized = false;            // nothing of ours is on its way
    std::vector<RivalPtr> HeadToHeadRivals; // one for each duel
    RivalPtr CurrentHeadToHeadRival;        // of the race that is launched or ridden

    void Reset();  // for another player
    void Setup();  // reads the list
    void Update(); // each frame while it is shown: looks now and then whether somebody has ridden

    // Finds a rival who plays right now, of this league if there is one, with a new duel.
    Task SelectNewRival(Callback<void(RivalPtr)> callback, std::string leagueInternalName,
                        bool shouldSelectFakePlayerAndMoreSideOpponents,
                        bool shouldSelectShortStage);
    void PlayRivalStarted(const RivalPtr& rival);
    void PlayRivalTakenBack(const std::string& duel, const std::string& state); // as it was before
    void PlayRivalFinished(const RivalPtr& rival, bool playerWon);

    std::vector<RivalPtr> GetCurrentRivalsData() const; // whose duels are not complete
    int GetHeadToHeadMatchesAwaiting() const;           // at the player's turn
    bool ShouldBlockNewHeadToHeadRivals() const;
    static int StaminaCost(); // of a race

    // Shows the results that the player has not seen, one after the other; each frame of the
    // leagues screen.
    void SetupResultPopupIfNeeded();
    RivalPtr NextToShow() const; // none: he has seen them all
    // With so many fans; none: as many as he has now.
    HeadToHeadMatchResultsData ResultsOf(const RivalPtr& rival, std::optional<int> fans = {}) const;
    // A rival who has ridden since the player last heard of him; each game is told of once a run.
    RivalPtr NextAnswer();

private:
    void StartLoading();
    Task Load(int number);
    Task LoadOnce(bool& isComplete);
    bool IsKnown(const std::vector<HeadToHeadMatchData>& matches) const;
    void CloseAbandonedRaces();
    RivalPtr FindRival(const HeadToHeadMatchData& match) const; // none if the duel is over
    void Put(const RivalPtr& rival);
    void Tell(const RivalPtr& rival, bool alsoRival);
    bool HasRunOut(const HeadToHeadMatchData& match) const; // before its last race
    std::vector<RivalPtr> RunOut() const;
    void ShowResult();
    void ResultClosed(const RivalPtr& seen);

    int loads = 0;
    int changes = 0; // of our own: a list that was asked for before one is out of date
    bool isLoading = false;
    double looksAgainAt = 0;             // seconds since the start
    std::set<std::string> toldAnswers;   // games, by name
    std::vector<RivalPtr> unseenResults; // of games before the latest one, the oldest first
    std::vector<RivalPtr> showing;       // whose results are open
    Ref<KWYScreenManager> waitsIn;       // where a result waits for its turn
};

} // namespace Kwy
