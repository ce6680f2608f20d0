#pragma once

#include "localbackend/Backend.h"
#include "shop/ShopGame.h"

#include <set>
#include <string>
#include <vector>

namespace Kwy {

// All that a player owns, has earned and has paid, a line each: "120 C_SOFT", "7 bikes".
using Belongings = std::set<std::string>;
std::string Differences(const Belongings& is, const Belongings& shouldBe);

// The player who does the deeds. He takes whatever the game offers him; tests disturb his network.
class DeedGame : public ShopGame {
public:
    DeedGame();

    // Taps one after the other, each after a second.
    void TapInTurn(std::initializer_list<std::string_view> ids);
    // Plays some seconds, and takes or closes whatever opens.
    void Play(double seconds);
    // Plays until nothing is on its way any more, or a minute is over.
    void Settle();
    Belongings Owned();

    // The same player on another phone, which knows only who he is.
    void TakeAnotherPhone();

    // Applies the fault to one request: the next one that arrives, or one after it.
    void Disturb(LocalBackend::Fault fault, int requestsBefore);
    void LoseNetwork(double seconds);
    // Lets the game read again all that the team owns, as after a failure. One of the answers is
    // late.
    void LookAgain(int answersBefore, double secondsLate);
    // Restarts the game in the same process, as when his session has ended or another phone has
    // played on.
    void BeginAnew();

    // He says yes when the phone next asks whether he pays or watches a video. Its sheet stays open
    // for `sheetSeconds`.
    void SayYes();
    double sheetSeconds = 0;
    bool HasSheet();
    void GiveVideos(); // each opens such a sheet

    const std::vector<std::string>& Sent(); // "POST /inventory/modify", by this run of the game
    int Answers() const { return answers; } // that the backend has given
    int Changes() const { return changes; } // answers to requests that may change something

private:
    LocalBackend::Response Answer(const LocalBackend::Request& request) override;
    void TakeWhatIsOffered();

    LocalBackend::Fault fault;
    int requestsBeforeFault = -1, answers = 0, changes = 0, videos = 0;
};

} // namespace Kwy
