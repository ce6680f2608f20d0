#include "multiplayer/DuelsOverModal.h"

#include "base/Numbers.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/PaidGames.h"
#include "multiplayer/TeamView.h"

namespace Kwy {

REGISTER_COMPONENT(DuelOverRow);
REGISTER_COMPONENT(DuelsOverModal);

static int AllCoins(const HeadToHeadMatchResultsData& results) {
    return results.RewardSoftCurrency + PaidGames::BonusCoins(results.RewardSoftCurrency);
}

void DuelOverRow::Wire(Wiring& w) {
    WIRE(rivalTeam, resultLabel, coinsLabel, fansLabel, coins);
}

void DuelOverRow::Show(const HeadToHeadMatchResultsData& results) {
    const bool won = results.MatchResults.PlayerWon;
    const int amount = AllCoins(results);
    rivalTeam->ShowRival(*results.RivalReference);
    resultLabel->text =
        Localized(won ? "ID_HEAD_TO_HEAD_RESULT_POPUP_WIN" : "ID_HEAD_TO_HEAD_RESULT_POPUP_LOSE");
    coinsLabel->text = "+" + GroupedText(amount);
    coins->SetActive(amount > 0);
    fansLabel->text = (results.RewardFans > 0 ? "+" : "") + GroupedText(results.RewardFans);
}

void DuelsOverModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(content, rowTemplate);
}

void DuelsOverModal::Setup(std::vector<HeadToHeadMatchResultsData> newResults) {
    results = std::move(newResults);
    while (rows.size() < results.size())
        rows.push_back(rowTemplate.Make(*content).Get<DuelOverRow>());
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->object->SetActive(i < results.size());
        if (i < results.size())
            rows[i]->Show(results[i]);
    }
    Open();
}

void DuelsOverModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        onConfirm();
}

// The rewards arrive by themselves.
void DuelsOverModal::onConfirm() {
    for (const HeadToHeadMatchResultsData& each : std::exchange(results, {}))
        Player::Owe(PaidGames::Settle(each, AllCoins(each)), Bind([](Player::Payment) {
                        if (const auto menu = KWYScreenManager::Instance())
                            menu->refreshUI();
                    }));
    AbstractModalController::onConfirm();
}

} // namespace Kwy
