#pragma once

#include "camp/CampDataHandler.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// Its popup, over whichever tree it hangs in. Taps and slots lead here.
void ShowTechnology(const CampDataHandler::HandlerPtr& technology);

// One technology in a tree: how far it is, and what can be done with it now.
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
    Color doneColor, possibleColor, closedColor, runningColor; // of the disc on the corner
    Color fullBarColor;

    CampDataHandler::HandlerPtr dataHandler;
};

// The trees of technologies, one at a time. What comes after another one is a column further to the
// right, with a line between them. A tree that is too wide to be seen whole can be dragged, and
// first shows what the player has not ended yet.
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
    float FindFirstNotMaxedTech() const; // from the left; beyond all where each is at its highest
    void SetupBranchingVisuals();
    void CreateLine(const TechnologyMaster& parent, const TechnologyMaster& child);

    std::vector<std::string> categories; // of the buttons, from above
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

// The columns of a tree, from those that hang below nothing on.
std::vector<ICampHandlerService::Handlers>
SetupTreeElements(const ICampHandlerService::Handlers& technologies);

} // namespace Kwy::CampBuilder
