#include "career/RankingDetailContainer.h"

#include "career/Standings.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(RankingDetailContainer);

constexpr int NO_JERSEY = 23; // the plain one, for a team without a jersey

void RankingDetailContainer::Wire(Wiring& w) {
    WIRE(content, black, grey, blue, jerseyImage, flagImage, labelRanking, labelRider, labelTime);
    WIRE_OPTIONAL(labelGap, scoutButton);
    w.Action("Scout", &RankingDetailContainer::ScoutButtonTapped);
}

static int JerseyOf(const TeamDataPtr& team) {
    if (team)
        if (const JerseyPtr jersey = team->Jersey())
            return jersey->JerseyDataId;
    return NO_JERSEY;
}

void RankingDetailContainer::Build(const RankingRow& row, int index, bool isTime) {
    ShowGround(row.team && row.team->IsPlayerTeam, index);
    labelRanking->text = std::to_string(row.place);
    labelRider->text = row.name;
    labelTime->text = ValueText(row.value, isTime);
    if (labelGap)
        labelGap->text = GapText(row.gap, isTime);
    SpriteLoader::LoadSprite(jerseyImage, "teamjerseys-gfx", std::to_string(JerseyOf(row.team)));
    ShowFlag(row.nationality);
}

void RankingDetailContainer::Build(const BoardEntry& entry, int index) {
    ShowGround(entry.isOwn, index);
    labelRanking->text = entry.place > 0 ? std::to_string(entry.place) : "-";
    labelRider->text = EscapeMarkup(entry.team);
    labelTime->text = entry.value;
    SpriteLoader::LoadSprite(jerseyImage, "teamjerseys-gfx",
                             std::to_string(entry.jersey > 0 ? entry.jersey : NO_JERSEY));
    ShowFlag(entry.nationality);
    scout = entry.scout;
    if (scoutButton)
        scoutButton->SetActive(bool(scout));
}

void RankingDetailContainer::ShowGround(bool isOwn, int index) {
    blue->SetActive(isOwn);
    black->SetActive(!isOwn && index % 2 == 1);
    grey->SetActive(!isOwn && index % 2 == 0);
}

void RankingDetailContainer::ShowFlag(const std::string& nationality) {
    flagImage->object->SetActive(!nationality.empty());
    if (!nationality.empty())
        SpriteLoader::LoadSprite(flagImage, "flagssmall-gfx", nationality);
}

void RankingDetailContainer::ShowNearView(const std::vector<Ref<RankingDetailContainer>>& rows,
                                          std::size_t shown, const ScrollView& scroll) {
    if (shown == 0)
        return;
    constexpr float AROUND_VIEW = 256; // units above and below the view with rows, too
    const float whole = rows.front()->object->Parent()->Area().height;
    const float view = scroll.object->Area().height;
    const float top = (1 - scroll.NormalisedPosition().y) * std::max(0.0f, whole - view);
    const float rowHeight = whole / float(shown);
    for (std::size_t i = 0; i < shown; ++i) {
        const float y = float(i) * rowHeight - top;
        rows[i]->content->SetActive(y > -AROUND_VIEW && y < view + AROUND_VIEW);
    }
}

std::string RankingDetailContainer::ValueText(float value, bool isTime) {
    if (!isTime)
        return fmt::format("{:.0f}", value);
    const int whole = int(value);
    return fmt::format("{}h{:02}m{:02}s", whole / 3600, whole / 60 % 60, whole % 60);
}

std::string RankingDetailContainer::GapText(float gap, bool isTime) {
    if (gap == 0)
        return "-";
    if (!isTime)
        return fmt::format("{:.0f}", gap);
    const int whole = int(gap);
    return whole < 3600 ? fmt::format("+{:02}'{:02}''", whole / 60, whole % 60)
                        : fmt::format("+{}h{:02}m", whole / 3600, whole / 60 % 60);
}

} // namespace Kwy
