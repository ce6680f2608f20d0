#include "deeds/Deeds.h"

#include "camp/CampDataHandler.h"
#include "camp/UpgradePopup.h"
#include "sponsors/SponsorsHandler.h"

namespace Kwy {
namespace {

using CampBuilder::TheCamp;
using Sponsors::TheSponsors;

constexpr const char *HOUSE = "training_ground", *STORE = "march_shop";

void Build(DeedGame&) {
    TheCamp()->GetBuilding(HOUSE)->StartUpgrade();
}
void Study(DeedGame&) {
    TheCamp()->GetTechnologies().front()->StartUpgrade();
}
void Sign(DeedGame&) {
    TheSponsors()->Sign(*TheSponsors()->GetSponsorsConfigs().front());
}

const DeedRows CAMP{
    {"house", GiveMoney, Build},
    {"house for cash", After<GiveMoney, Build>,
     [](DeedGame&) { TheCamp()->GetBuilding(HOUSE)->SpeedupUpgrade(); }, Comes::CHEAPER_LATER},
    {"house that is done", After<GiveMoney, Build, 5>,
     [](DeedGame&) { TheCamp()->GetBuilding(HOUSE)->SpeedupUpgrade(); }},
    {"technology", GiveMoney, Study},
    {"technology that is done", After<GiveMoney, Study, 5>,
     [](DeedGame&) { TheCamp()->GetTechnologies().front()->SpeedupUpgrade(); }},
    {"full house", [](DeedGame& game) { game.Wait(5.5 * 3600); },
     [](DeedGame&) { TheCamp()->GetBuilding(STORE)->ClaimProducedItems(); }},
    {"opened house", GiveMoney,
     [](DeedGame&) { CampBuilder::UnlockForPrice(*TheCamp()->GetBuilding(STORE)->GetConfig()); }},
    {"sponsor", GiveMoney, Sign},
    {"sponsor who goes", After<GiveMoney, Sign>, [](DeedGame&) { TheSponsors()->Cancel(); }},
};

} // namespace
} // namespace Kwy
