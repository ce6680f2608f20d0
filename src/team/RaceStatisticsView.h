#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

struct CompetitionStaticData;
struct CyclistStatisticData;

// One race of the career, and how well the rider has done in it.
class CyclistDetailsStatistisTableCell : public Component {
public:
    // A rank below 1 means that he has none. Rows alternate between two background colours of each
    // kind.
    void Setup(bool backgroundColor, int bestRank, int participationCount,
               const CompetitionStaticData& competition);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> competitionNameLabel, participationCountLabel, bestRankLabel;
    Ref<Image> background, logo;
    Color defaultBackgroundColor1, defaultBackgroundColor2, specialBackgroundColor1,
        specialBackgroundColor2; // special: for races that he has won
};

// A rider's wins and podiums, and the races of the career that he has finished.
class RaceStatisticsView : public Component {
public:
    void SetStatisticsData(const CyclistStatisticData* data); // none: he has not raced yet

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> victoriesLabel, podiumsLabel, statisticsNoDataLabel;
    Ref<Object> table;
    Template cell;
    std::vector<Ref<Object>> cells;
};

} // namespace Kwy
