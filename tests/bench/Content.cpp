#include "Figure.h"
#include "base/Formats.h"
#include "content/CareerWalk.h"
#include "content/ShippedGame.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "online/OrbituneManager.h"

#include <fmt/format.h>

#include <malloc.h>

namespace Kwy {

namespace {

constexpr const char* TODAY = "2026-06-15 12:00:00Z";
constexpr int ROUNDS = 15;

double HeapMegabytes() {
    const auto heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd) / (1 << 20);
}

struct Cost {
    double milliseconds, megabytes; // of one core, and kept afterwards
};

// What each start of the game does once everything is in memory: from the bytes of the tables and
// the parsed items of the catalogue to the lists that the game reads.
Cost ReadContent(const ShippedGame& shipped,
                 std::shared_ptr<Larkvane::Resources::ResourcesInitializer> catalogue) {
    App app;
    const RunScope scope(app.OwnRun());
    *OrbituneManager::ResourcesInitializer = std::move(catalogue);
    const double heapBefore = HeapMegabytes(), begin = CpuMilliseconds();
    for (const auto& [label, bytes] : shipped.files)
        DownloadedSpreadsheetData::SaveSpreadsheet(label, ParseJson(DecodeText(bytes)));
    DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
    GameDataManager::Instance().Load();
    Component& runner = app.Runner();
    ItemDatabase::Instance().LoadItemDatabase(runner.Bind([] {}), runner.Bind([](ErrorPtr) {}));
    return {CpuMilliseconds() - begin, HeapMegabytes() - heapBefore};
}

double MedianCost(double Cost::* which) {
    const ShippedGame shipped(TODAY);
    std::vector<double> costs;
    for (int i = 0; i < ROUNDS; ++i)
        costs.push_back(ReadContent(shipped, *OrbituneManager::ResourcesInitializer).*which);
    return Median(std::move(costs));
}

} // namespace

FIGURE("tables, texts and catalogue, from bytes to lists", "ms") {
    return MedianCost(&Cost::milliseconds);
}

FIGURE("tables, texts and catalogue, kept in memory", "MB") {
    return MedianCost(&Cost::megabytes);
}

// `./bench career` also prints the whole curve, for tuning content/tables/balance.json.
FIGURE("career tightest stage", "% of money earned") {
    ShippedGame game(TODAY);
    game.Load();
    const std::vector<CareerStep> steps = WalkCareer();
    if (FigureWord() == "career")
        fmt::print("{}", CareerTable(steps));
    return std::max_element(
               steps.begin(), steps.end(),
               [](const CareerStep& a, const CareerStep& b) { return a.Share() < b.Share(); })
               ->Share() *
           100;
}

} // namespace Kwy
