#include "camp/TechnologyTree.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "camp/UpgradePopup.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/Neighbours.h"
#include "team/UpgradeSlot.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(TechnologyMaster);
REGISTER_COMPONENT(TechnologyTreeMaster);

constexpr Vector2 NODE{356, 396};
constexpr float COLUMN = 430, ROW = 444; // from node to node
constexpr float CLOSED_OPACITY = 0.6f;   // of the icon and the name of a locked technology
constexpr int POINTS_OF_A_LINE = 24;
constexpr std::size_t MOST_IN_A_COLUMN = 4;
constexpr float BEYOND_ALL = 50000, REPOSITION_SECONDS = 1;

void ShowTechnology(const CampDataHandler::HandlerPtr& technology) {
    if (!technology || technology->IsWaitingForServerResponse())
        return;
    const UpgradableEntityConfigPtr next = technology->GetNextConfig();
    const bool isStart = !technology->IsCurrentlyUpgrading() && next && AreRequirementsMet(*next);
    if (isStart && Bridge().CheckIfNotEnoughUpgradeSlotsToShow())
        return;
    for (TechnologyTreeMaster* tree : App::Current().FindAll<TechnologyTreeMaster>(true))
        tree->ShowTree(technology->GetConfig()->Category);
    ShowUpgradePopup({technology, App::Current().Runner().Bind([technology] {
                          if (technology->IsCurrentlyUpgrading())
                              technology->SpeedupUpgrade();
                          else
                              technology->StartUpgrade();
                      }),
                      UpgradePopupRequestMessage::Form::UPGRADE});
}

// Running technologies use slots on the team's screen, as trainings, bikes and actions do.
static const bool hasRunningTechnologies = ProvideRunningUpgrades(UpgradeSlotType::TECH, [] {
    std::vector<RunningUpgrade> running;
    if (!TheCamp())
        return running;
    for (const auto& technology : TheCamp()->GetOngoingTechUpgrades()) {
        RunningUpgrade upgrade;
        upgrade.title = Bridge().GetLocalizedString(technology->GetConfig()->NameLocId);
        upgrade.showIcon = [technology](Ref<Image> icon) {
            Bridge().LoadSprite(icon, technology->GetConfig()->Visual);
        };
        upgrade.secondsLeft = [technology] {
            return int(technology->GetTimeLeft().TotalSeconds());
        };
        upgrade.speedUpPrice = [technology] {
            const Price cost = technology->GetSpeedupCost();
            return cost.Empty() ? 0 : int(cost.begin()->second);
        };
        upgrade.open = [technology] { ShowTechnology(technology); };
        running.push_back(std::move(upgrade));
    }
    return running;
});

// --- One technology

void TechnologyMaster::Wire(Wiring& w) {
    WIRE(openBackground, closedBackground, tierLabel, icon, label, levelParent, levelLabel,
         levelProgressBar, upgradeProgressParent, upgradeProgressLabel, upgradeProgressBar,
         markDisc, mark, doneColor, fullBarColor, possibleColor, closedColor, runningColor);
    w.Action("Tapped", &TechnologyMaster::Tapped);
}

void TechnologyMaster::Setup(CampDataHandler::HandlerPtr technology) {
    dataHandler = std::move(technology);
    const UpgradableEntityConfigPtr next = dataHandler->GetNextConfig();
    const UpgradableEntityConfig& config = next ? *next : *dataHandler->GetConfig();
    const int level = dataHandler->GetLevel(), maximum = dataHandler->GetMaxLevel();
    const bool isWork = dataHandler->IsCurrentlyUpgrading();
    const bool isPossible = next && AreRequirementsMet(*next);
    const bool isOpen = isPossible || isWork || level > 0;
    openBackground->SetActive(isOpen);
    closedBackground->SetActive(!isOpen);
    tierLabel->text =
        ReplaceAll(Bridge().GetLocalizedString("ID_TECH_TREE_TIER_NAME"), "{1}", config.TierId);
    label->text = Bridge().GetLocalizedString(config.NameLocId);
    Bridge().LoadSprite(icon, config.Visual);
    icon->look = isOpen ? Tint::PLAIN : Tint::GREY;
    icon->object->opacity = label->object->opacity = isOpen ? 1 : CLOSED_OPACITY;
    levelLabel->text = fmt::format("{}/{}", level, maximum);
    levelProgressBar->object->SetAnchors({0, 0}, {float(level) / float(maximum), 1});
    levelProgressBar->object->SetActive(level > 0);
    levelProgressBar->color = next ? possibleColor : fullBarColor;
    mark->sprite = Picture::Named(isWork       ? "icons/clock"
                                  : !next      ? "icons/check"
                                  : isPossible ? "icons/upgrade"
                                               : "icons/lock");
    markDisc->color = !next && !isWork        ? doneColor
                      : isPossible && !isWork ? possibleColor
                                              : closedColor;
    mark->color = isWork ? runningColor : Color{1, 1, 1, 1};
    RefreshView_UpgradeOnly();
}

void TechnologyMaster::RefreshView_UpgradeOnly() {
    const bool isWork = dataHandler->IsCurrentlyUpgrading();
    levelParent->SetActive(!isWork);
    upgradeProgressParent->SetActive(isWork);
    if (!isWork)
        return;
    upgradeProgressLabel->text = dataHandler->IsWaitingForClaim()
                                     ? Bridge().GetLocalizedString("ID_CLAIM")
                                     : Helpers::GetTimeLeftString(dataHandler->GetTimeLeft());
    upgradeProgressBar->SetAnchors({0, 0}, {dataHandler->GetProgress(), 1});
}

void TechnologyMaster::Tapped() {
    ShowTechnology(dataHandler);
}

// --- Layout

static bool IsChildOf(const CampDataHandler::HandlerPtr& child,
                      const CampDataHandler::HandlerPtr& parent) {
    const auto& above = child->GetConfig()->BranchUnder;
    return Contains(above, parent->GetType());
}

std::vector<ICampHandlerService::Handlers>
SetupTreeElements(const ICampHandlerService::Handlers& technologies) {
    std::vector<ICampHandlerService::Handlers> columns(1);
    ICampHandlerService::Handlers left;
    for (const auto& technology : technologies)
        (technology->GetConfig()->BranchUnder.empty() ? columns.front() : left)
            .push_back(technology);
    // A technology is one column to the right of the leftmost of those before it.
    for (bool isAnyPlaced = true; isAnyPlaced && !left.empty();) {
        isAnyPlaced = false;
        for (auto each = left.begin(); each != left.end();) {
            const auto column = std::ranges::find_if(columns, [&](const auto& one) {
                return std::ranges::any_of(
                    one, [&](const auto& parent) { return IsChildOf(*each, parent); });
            });
            if (column == columns.end()) {
                ++each;
                continue;
            }
            const std::size_t place = std::size_t(column - columns.begin()) + 1;
            if (place == columns.size())
                columns.emplace_back();
            columns[place].push_back(*each);
            each = left.erase(each);
            isAnyPlaced = true;
        }
    }
    if (!left.empty())
        Log::Error("Parenting definition of tech tree is wrong - blockage detected!");
    for (std::size_t i = 0; i < columns.size(); ++i)
        if (columns[i].size() > MOST_IN_A_COLUMN)
            Log::Error("Too much tree elements vertically on node " + std::to_string(i));
    // Children are sorted by the heights of their parents, so that few lines cross.
    for (std::size_t i = 0; i + 1 < columns.size(); ++i) {
        const auto height = [&above = columns[i]](const auto& child) { // the mean of its parents'
            float sum = 0, parents = 0;
            for (std::size_t place = 0; place < above.size(); ++place)
                if (IsChildOf(child, above[place])) {
                    sum += float(place);
                    ++parents;
                }
            return sum / std::max(parents, 1.0f);
        };
        std::stable_sort(columns[i + 1].begin(), columns[i + 1].end(),
                         [&](const auto& a, const auto& b) { return height(a) < height(b); });
    }
    return columns;
}

// --- The trees

void TechnologyTreeMaster::Wire(Wiring& w) {
    WIRE(categories, categoryButtons, technologyTreeMainParent, view, tree, nodes, lineCanvas,
         academyParent, academyImage, technologyTreeTemplate, lineTemplate, branchLinesColorActive,
         branchLinesColorDone, branchLinesColorLocked);
    w.Action("ShowTree", &TechnologyTreeMaster::ShowTree);
    w.Action("ToAcademy", &TechnologyTreeMaster::ToAcademy);
}

void TechnologyTreeMaster::OnStart() {
    if (TheCamp())
        TheCamp()->StateChanged.Add(Bind([this] {
            if (IsActive())
                RefreshView();
            Bridge().RefreshUpgradesScreen();
        }));
}

void TechnologyTreeMaster::OnEnable() {
    if (shownCategory.empty())
        shownCategory = categories.front();
    if (TheCamp())
        RefreshView();
}

void TechnologyTreeMaster::OnUpdate() {
    if (!TimeIsUp(updateTimer, 1))
        return;
    for (const Ref<TechnologyMaster>& node : treeElementsList)
        node->RefreshView_UpgradeOnly();
}

void TechnologyTreeMaster::ToAcademy() {
    Neighbours::GoToCamp(CAMP_ACADEMY_TYPE);
}

void TechnologyTreeMaster::ShowTree(const std::string& category) {
    shownCategory = category;
    if (IsActive())
        RefreshView();
}

void TechnologyTreeMaster::RefreshView() {
    const bool isOpen = Bridge().IsBuildingUnlocked(CAMP_ACADEMY_TYPE);
    academyParent->SetActive(!isOpen);
    technologyTreeMainParent->SetActive(isOpen);
    if (!isOpen)
        return TheCamp()->LoadImage(academyImage, CAMP_ACADEMY_TYPE, false);
    for (std::size_t i = 0; i < categoryButtons.size(); ++i) {
        const bool isChosen = categories[i] == shownCategory;
        categoryButtons[i]->object->ById("chosen")->SetActive(isChosen);
        categoryButtons[i]->object->ById("other")->SetActive(!isChosen);
    }
    if (builtCategory != shownCategory)
        Build();
    else
        for (const Ref<TechnologyMaster>& node : treeElementsList)
            node->Setup(node->GetDataHandler());
    SetupBranchingVisuals();
}

void TechnologyTreeMaster::Build() {
    builtCategory = shownCategory;
    Handlers own = TheCamp()->GetTechnologies();
    std::erase_if(own,
                  [this](const auto& one) { return one->GetConfig()->Category != shownCategory; });
    const std::vector<Handlers> columns = SetupTreeElements(own);
    PlaceNodes(columns);
    const float whole = float(columns.size()) * COLUMN - (COLUMN - NODE.x), seen = view->Size().x;
    view->clips = whole > seen;
    tree->SetSize({std::max(whole, seen), tree->Size().y});
    tree->SetPosition({0, tree->Position().y});
    RepositionToFirstNotMaxedTech();
}

float TechnologyTreeMaster::FindFirstNotMaxedTech() const {
    float first = BEYOND_ALL;
    for (const Ref<TechnologyMaster>& node : treeElementsList)
        if (node->GetDataHandler()->GetNextConfig())
            first = std::min(first, node->object->Position().x);
    return first;
}

void TechnologyTreeMaster::RepositionToFirstNotMaxedTech() {
    const float hidden = tree->Size().x - view->Size().x;
    Tween::Position(*tree, {-std::min(FindFirstNotMaxedTech(), hidden), tree->Position().y},
                    REPOSITION_SECONDS);
}

// Nodes are reused. A technology that is alone in its column is in the middle.
void TechnologyTreeMaster::PlaceNodes(const std::vector<Handlers>& columns) {
    std::size_t used = 0;
    for (std::size_t x = 0; x < columns.size(); ++x)
        for (std::size_t y = 0; y < columns[x].size(); ++y, ++used) {
            if (used == treeElementsList.size())
                treeElementsList.push_back(
                    technologyTreeTemplate.Make(*nodes).Get<TechnologyMaster>());
            const Ref<TechnologyMaster>& node = treeElementsList[used];
            const float down = columns[x].size() == 1 ? ROW / 2 : float(y) * ROW;
            node->object->SetActive(true);
            node->object->SetPosition({float(x) * COLUMN, -down});
            node->Setup(columns[x][y]);
        }
    while (treeElementsList.size() > used) {
        treeElementsList.back()->object->DestroyNow();
        treeElementsList.pop_back();
    }
}

void TechnologyTreeMaster::SetupBranchingVisuals() {
    for (const Ref<Object>& line : std::exchange(lines, {}))
        line->DestroyNow();
    for (const Ref<TechnologyMaster>& child : treeElementsList)
        for (const Ref<TechnologyMaster>& parent : treeElementsList)
            if (IsChildOf(child->GetDataHandler(), parent->GetDataHandler()))
                CreateLine(*parent, *child);
}

// The line is an S that begins and ends horizontally.
void TechnologyTreeMaster::CreateLine(const TechnologyMaster& parent,
                                      const TechnologyMaster& child) {
    const auto isDone = [](const TechnologyMaster& node) {
        return !node.GetDataHandler()->GetNextConfig();
    };
    const bool isOpen = parent.GetDataHandler()->GetLevel() > 0;
    Object& made = lineTemplate.Make(*lineCanvas);
    lines.push_back(&made);
    Line& line = *made.Get<Line>();
    line.color = isDone(parent) && isDone(child) ? branchLinesColorDone
                 : isOpen                        ? branchLinesColorActive
                                                 : branchLinesColorLocked;
    const Vector2 from = parent.object->Position() + Vector2{NODE.x, -NODE.y / 2},
                  to = child.object->Position() + Vector2{0, -NODE.y / 2};
    line.points.clear();
    for (int i = 0; i <= POINTS_OF_A_LINE; ++i) {
        const float share = float(i) / POINTS_OF_A_LINE, rise = share * share * (3 - 2 * share);
        line.points.push_back({from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * rise});
    }
}

} // namespace Kwy::CampBuilder
