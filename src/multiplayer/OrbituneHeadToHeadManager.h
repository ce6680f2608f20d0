#pragma once

#include "engine/Task.h"
#include "multiplayer/HeadToHeadRivalData.h"

#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Kwy {

class KWYScreenManager;

// The player's duels. The backend does not know their rules: the state of each duel is sent between
// the inboxes of both players, and both games build their lists from it. So each change is sent
// first, and then the list is read again. The last list stays visible meanwhile.
class OrbituneHeadToHeadManager : public Tracked {
public:
    static OrbituneHeadToHeadManager& Current();

    bool AllInitialized = false;            // the list is loaded, and no change is being sent
    std::vector<RivalPtr> HeadToHeadRivals; // one for each duel
    RivalPtr CurrentHeadToHeadRival;        // for the race that is launched or ridden

    void Reset();  // when another player logs in
    void Setup();  // reads the list
    void Update(); // in each frame of hub and leagues: checks at times if a rival has ridden

    // Finds a rival who is playing right now, in this league if possible, or else an invented one,
    // and prepares a duel.
    Task SelectNewRival(Callback<void(RivalPtr)> callback, std::string leagueInternalName,
                        bool shouldSelectFakePlayerAndMoreSideOpponents,
                        bool shouldSelectShortStage);
    void PlayRivalStarted(const RivalPtr& rival);
    void PlayRivalTakenBack(const std::string& duel, const std::string& state); // back to `state`
    void PlayRivalFinished(const RivalPtr& rival, bool playerWon);

    std::vector<RivalPtr> GetCurrentRivalsData() const; // with unfinished duels
    int GetHeadToHeadMatchesAwaiting() const;           // in which it is the player's turn
    bool ShouldBlockNewHeadToHeadRivals() const;
    static int StaminaCost(); // for each race

    // Shows the results that the player has not seen, one after the other. Called in each frame of
    // the leagues screen.
    void SetupResultPopupIfNeeded();
    RivalPtr NextToShow() const; // none: he has seen all of them
    // The result if the player had this many fans; none: with his present number.
    HeadToHeadMatchResultsData ResultsOf(const RivalPtr& rival, std::optional<int> fans = {}) const;
    // A rival who has ridden and whom the player has not been told of. Each race is told only once
    // in a run.
    RivalPtr NextAnswer();

private:
    void StartLoading();
    Task Load();
    TaskOf<bool> LoadOnce(); // whether it is complete
    bool IsKnown(const std::vector<HeadToHeadMatchData>& matches) const;
    void CloseAbandonedRaces();
    RivalPtr FindRival(const HeadToHeadMatchData& match) const; // none if it is not in the list
    void Put(const RivalPtr& rival);
    void Tell(const RivalPtr& rival, bool alsoRival);
    bool HasRunOut(const HeadToHeadMatchData& match) const; // it has ended before its last race
    std::vector<RivalPtr> RunOut() const;
    void ShowResult();
    void ResultClosed(const RivalPtr& seen);

    TaskHandle loading;
    int changes = 0; // by the player: a list that was requested before the last one is outdated
    double looksAgainAt = 0;             // seconds since the start
    std::set<std::string> toldAnswers;   // names of races
    std::vector<RivalPtr> unseenResults; // of races before the latest one, the oldest first
    std::vector<RivalPtr> showing;       // the rivals whose results are open
    Ref<KWYScreenManager> waitsIn;       // the menu in which a result waits for its turn
};

} // namespace Kwy
