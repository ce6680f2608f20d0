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

// The player of the deeds. He takes whatever the game offers him, and his network has moods.
class DeedGame : public ShopGame {
public:
    DeedGame();

    // Each is there a second after the last one.
    void TapInTurn(std::initializer_list<std::string_view> ids);
    // Some seconds of the game. What opens meanwhile he takes or closes.
    void Play(double seconds);
    // Until nothing is on its way any more, or a minute is over.
    void Settle();
    Belongings Owned();

    // Only some packs hold coins: from now on none does in this run of the game.
    static void DrawNoCoins();

    // The same player on another phone, which knows only who he is.
    void TakeAnotherPhone();

    // Strikes one request: the next one to arrive, or one behind it.
    void Disturb(LocalBackend::Fault fault, int requestsBefore);
    void LoseNetwork(double seconds);
    // By itself, as after a failure, at all that the team owns. One of the answers is late.
    void LookAgain(int answersBefore, double secondsLate);
    // In the same run, as when his session has ended or another phone has played on.
    void BeginAnew();

    // He says yes when the phone next asks: for money, or whether he watches a video. Its sheet
    // stays open for so long.
    void SayYes();
    double sheetSeconds = 0;
    bool HasSheet();
    void GiveVideos(); // each opens such a sheet

    const std::vector<std::string>& Sent(); // "POST /inventory/modify", by this run of the game
    int Answers() const { return answers; } // that the backend has given
    int Changes() const { return changes; } // of what he owns, among them

private:
    LocalBackend::Response Answer(const LocalBackend::Request& request) override;
    void TakeWhatIsOffered();

    LocalBackend::Fault fault;
    int requestsBeforeFault = -1, answers = 0, changes = 0, videos = 0;
};

} // namespace Kwy
