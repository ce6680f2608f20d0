#pragma once

#include "career/Standings.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <vector>

namespace Kwy {

class RankingDetailContainer;
class SliderButton;

// The rankings of a race, a tab for each: by time, mountain points and sprint points, the
// additional one, the teams, and the result of a single stage. The template "Rankings" fills what
// it is put into; its button for the own team stands above the upper right corner.
//
//     Template::Named("Rankings").Make(panel).Find<RankingController>()->Show(race);
class RankingController : public Component {
public:
    void Show(std::shared_ptr<const Standings> race);
    void Build(); // if nothing is shown yet: the career's race before the selected stage
    void Reload(JerseyType ranking);
    void ResetFilterButtons(); // to the first tab

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnLateUpdate() override;

private:
    void BindTabs();
    void applyFilter(std::size_t tab);
    void SwitchTeams();
    void ShowHeads(JerseyType ranking, bool isTime);
    Task ReloadSoon();
    Task FillRows(std::vector<RankingRow> rows, bool isTime);
    void FillRowWithData(std::size_t index, const RankingRow& row, bool isTime);
    void HideRows();

    Ref<Text> LabelTitle, TimePointsLabel, nameLabel, emptyLabel;
    Template RowTemplate;
    Ref<Object> DetailList, LoaderLoop, emptyMessage;
    Ref<ScrollView> scroll;
    std::vector<Ref<SliderButton>> FiltersButtonList;
    std::vector<Ref<Image>> tabIcons; // two for each tab: chosen and not chosen
    std::vector<Ref<Text>> tabCaptions;
    Ref<SliderButton> TeamButton;

    std::vector<Ref<RankingDetailContainer>> rankingList; // the rows that were created so far
    std::size_t rowsShown = 0;
    std::shared_ptr<const Standings> standings;
    JerseyType currentRankingType = JerseyType::TIME_RANKING_JERSEY;
    bool shouldDisplayEverything = true;
    bool isWaiting = false; // the rows of the current ranking are not filled yet
    TaskHandle loading;
};

} // namespace Kwy
