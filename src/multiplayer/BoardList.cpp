#include "multiplayer/BoardList.h"

#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "multiplayer/OpponentTeam.h"
#include "online/PlayerSide.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(BoardList);

constexpr int ROWS_A_FRAME = 10;

void BoardList::Wire(Wiring& w) {
    WIRE(scroll, rowsParent, rowTemplate);
    WIRE_OPTIONAL(emptyMessage, nobodyText);
}

BoardEntry BoardList::EntryOf(const Score& score, int place) {
    static const Value NOTHING;
    const Value& team =
        score.Profile && score.Profile->Properties ? *score.Profile->Properties : NOTHING;
    BoardEntry entry;
    entry.place = score.Rank.value_or(place);
    entry.team = team["UniqueTeamName"].TextOr("NoName");
    entry.value = score.Value ? GroupedText(*score.Value) : "-";
    if (const JerseyPtr jersey = FindJersey(team["Jersey"].IntOr(-1)))
        entry.jersey = jersey->JerseyDataId;
    entry.nationality = KnownNationality(team["Nationality"].TextOr(""));
    entry.isOwn = score.ProfileId == PlayerSide::ProfileId();
    return entry;
}

void BoardList::Show(std::vector<BoardEntry> entries) {
    for (std::size_t i = entries.size(); i < rows.size(); ++i)
        rows[i]->object->SetActive(false);
    if (emptyMessage) {
        emptyMessage->text = Localized(nobodyText);
        emptyMessage->object->SetActive(entries.empty());
    }
    shown = std::min(shown, entries.size());
    const auto player = std::ranges::find_if(entries, [](const auto& each) { return each.isOwn; });
    own = std::size_t(player - entries.begin());
    filling.Stop();
    waiting = std::move(entries);
    if (IsActive())
        OnEnable();
}

void BoardList::Wait() {
    if (!emptyMessage || shown > 0 || waiting)
        return;
    emptyMessage->text = Localized("ID_LOADING");
    emptyMessage->object->SetActive(true);
}

bool BoardList::ShowsOwn() const {
    if (own >= shown)
        return false;
    const auto row = rows[own]->object->Corners(), view = scroll->object->Corners();
    const float middle = (row[0].y + row[2].y) / 2;
    return view[0].y < middle && middle < view[2].y;
}

// The rows are created when the list is first visible.
void BoardList::OnEnable() {
    if (waiting)
        Start(filling, FillRows(*std::exchange(waiting, {})));
}

Task BoardList::FillRows(std::vector<BoardEntry> entries) {
    for (std::size_t i = 0; i < entries.size(); ++i) {
        if (i > 0 && i % ROWS_A_FRAME == 0)
            co_await NextFrame();
        if (i == rows.size())
            rows.push_back(rowTemplate.Make(*rowsParent).Get<RankingDetailContainer>());
        rows[i]->Build(entries[i], int(i));
        rows[i]->object->SetActive(true);
        shown = std::max(shown, i + 1);
    }
}

void BoardList::OnLateUpdate() {
    RankingDetailContainer::ShowNearView(rows, shown, *scroll);
}

std::vector<BoardEntry> FirstAndNeighbours(const std::vector<BoardList::Score>& first,
                                           const std::vector<BoardList::Score>& neighbours) {
    std::vector<BoardEntry> entries;
    for (const BoardList::Score& score : first)
        entries.push_back(BoardList::EntryOf(score, int(entries.size()) + 1));
    const bool reachesFurther =
        !neighbours.empty() && neighbours.back().Rank.value_or(0) > Globals::SCORES_TO_SHOW;
    if (reachesFurther && neighbours.front().Rank.value_or(0) > Globals::SCORES_TO_SHOW + 1)
        entries.push_back({.team = "···"});
    if (reachesFurther)
        for (const BoardList::Score& score : neighbours)
            if (score.Rank.value_or(0) > Globals::SCORES_TO_SHOW)
                entries.push_back(BoardList::EntryOf(score, 0));
    return entries;
}

} // namespace Kwy
