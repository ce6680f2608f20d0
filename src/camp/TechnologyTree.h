#pragma once

#include "camp/CampDataHandler.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// Opens the popup of a technology, above any screen.
void ShowTechnology(const CampDataHandler::HandlerPtr& technology);

// One technology in a tree: its level, and what the player can do with it now.
class TechnologyMaster : public Component {
public:
    void Setup(CampDataHandler::HandlerPtr technology);
    void RefreshView_UpgradeOnly();
    const CampDataHandler::HandlerPtr& GetDataHandler() const { return dataHandler; }

protected:
    void Wire(Wiring& w) override;

private:
    void Tapped();

    Ref<Text> tierLabel, label, levelLabel, upgradeProgressLabel;
    Ref<Image> icon, mark, markDisc;
    Ref<Image> levelProgressBar;
    Ref<Object> openBackground, closedBackground, levelParent, upgradeProgressParent,
        upgradeProgressBar;
    Color doneColor, possibleColor, closedColor, runningColor; // of the mark in the node's corner
    Color fullBarColor;

    CampDataHandler::HandlerPtr dataHandler;
};

// The trees of technologies, one at a time. Lines lead from each technology to later ones, which
// are further to the right. A tree that is wider than the view can be dragged. It first shows the
// technologies that the player can still improve.
class TechnologyTreeMaster : public Component {
public:
    void ShowTree(const std::string& category);
    void RefreshView();

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    using Handlers = ICampHandlerService::Handlers;
    void ToAcademy();
    void Build();
    void PlaceNodes(const std::vector<Handlers>& columns);
    void RepositionToFirstNotMaxedTech();
    float FindFirstNotMaxedTech() const; // from the left; beyond the last if all are complete
    void SetupBranchingVisuals();
    void CreateLine(const TechnologyMaster& parent, const TechnologyMaster& child);

    std::vector<std::string> categories; // one for each button, from the top
    std::vector<Ref<Button>> categoryButtons;
    Ref<Object> technologyTreeMainParent, view, tree, nodes, lineCanvas, academyParent;
    Ref<Image> academyImage;
    Template technologyTreeTemplate, lineTemplate;
    Color branchLinesColorActive, branchLinesColorDone, branchLinesColorLocked;

    std::string shownCategory, builtCategory;
    std::vector<Ref<TechnologyMaster>> treeElementsList;
    std::vector<Ref<Object>> lines;
    float updateTimer = 0;
};

// The columns of a tree. The first one has the technologies without a parent.
std::vector<ICampHandlerService::Handlers>
SetupTreeElements(const ICampHandlerService::Handlers& technologies);

} // namespace Kwy::CampBuilder
