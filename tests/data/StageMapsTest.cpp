#include "data/StageMaps.h"
#include "base/Errors.h"
#include "base/Texts.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

std::string Map(const std::string& road, const std::string& gates,
                const std::string& objects = "") {
    return "<map><layer width=\"6\"><data>\n" + road + "\n" + gates +
           "\n</data></layer><objectgroup>" + objects + "</objectgroup></map>";
}

EtapePtr Read(const std::string& map) {
    auto stage = std::make_shared<EtapeStaticData>();
    stage->StartCity = "Start Town";
    stage->EndCity = "Finish Town";
    SaveHelper::LoadStaticEtapeGatesAndMessages(stage, map);
    return stage;
}

TEST(StageMaps, PlaceTheFinishByTheEndOfTheRow) {
    struct Case {
        const char* gates;
        int finish;
        EtapeGateType type;
        std::size_t count;
    };
    const Case cases[] = {
        {"0,0,0,0,0,0", 4, EtapeGateType::GATE_TYPE_FINISH_LINE, 2},
        {"0,0,0,0,0,0,", 5, EtapeGateType::GATE_TYPE_FINISH_LINE, 2},
        {"0,0,20,0,0,35,", 5, EtapeGateType::GATE_TYPE_MOUNTAIN_2, 3}, // a summit is the finish
        {"0,22,0,0,38,0,", 5, EtapeGateType::GATE_TYPE_FINISH_LINE,
         2}, // other numbers make nothing
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.gates);
        const EtapePtr stage = Read(Map("2,2,2,2,2,2", c.gates));
        EXPECT_EQ(stage->EtapeGatesStaticData.size(), c.count);
        ASSERT_TRUE(stage->LastGateStaticData);
        EXPECT_EQ(stage->LastGateStaticData->TilePosition, c.finish);
        EXPECT_EQ(stage->LastGateStaticData->Type, c.type);
        EXPECT_TRUE(stage->LastGateStaticData->IsFinishLine);
        EXPECT_EQ(stage->LastGateStaticData->EtapeStaticDataReference.lock(), stage);
        EXPECT_EQ(stage->EtapeGatesStaticData.front()->Name, "Start Town");
    }
    EXPECT_THROW(Read(Map("2,2", "0,x,0")), FormatError);
}

TEST(StageMaps, NameGatesAndMessagesByTheirTile) {
    const auto object = [](const char* x, const char* properties) {
        return "<object x=\"" + std::string(x) + "\"><properties>" + properties +
               "</properties></object>";
    };
    const EtapePtr stage = Read(Map(
        "2,4,4,14,9,2", "0,0,34,0,0,0,",
        object(
            "70",
            R"(<property name="name" value="Alto Merin"/><property name="summitlength" value="2,5"/>
                       <property name="summitpercent" value="7.5"/>)") +
            object("-16", R"(<property name="name" value="Port Amaro"/>)") +
            object("100", R"(<property name="speech" value="ID_HELLO"/>)")));
    EXPECT_EQ(stage->EtapeGatesStaticData[1]->Name, "Alto Merin");
    EXPECT_EQ(stage->EtapeGatesStaticData[1]->SummitLength, 2.5f);
    EXPECT_EQ(stage->EtapeGatesStaticData[1]->SummitPercentage, 7.5f);
    EXPECT_EQ(stage->EtapeGatesStaticData[0]->Name, "Port Amaro");
    ASSERT_EQ(stage->EtapeMessagesStaticData.size(), 1u);
    EXPECT_EQ(stage->EtapeMessagesStaticData[0].TilePosition, 3);
    EXPECT_EQ(stage->RawData, (std::vector{0, 0, 1, 2, 0, 0}));
}

TEST(StageMaps, KeepDifferentSlopesApart) {
    const std::pair<const char*, const char*> cases[] = {{"2,4,12,2", "2,2,12,2"},
                                                         {"4,4,6,6", "4,2,6,6"},
                                                         {"6,2,14", "6,2,14"},
                                                         {"4,40,12", "4,40,12"},
                                                         {"14,4,14", "2,2,14"}};
    for (const auto& [road, mended] : cases)
        EXPECT_EQ(Join(RemoveRoadPeaks(Split(road, ',')), ","), mended) << road;
}

} // namespace
} // namespace Kwy
