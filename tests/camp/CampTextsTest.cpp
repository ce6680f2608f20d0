#include "NothingCut.h"
#include "camp/BuildingMaster.h"
#include "camp/PurchasePopup.h"
#include "camp/TechnologyTree.h"
#include "camp/UpgradePopup.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "player/PlayerProfile.h"
#include "sponsors/SponsorsHandler.h"
#include "sponsors/SponsorsScreen.h"

namespace Kwy::CampBuilder {
namespace {

using Form = UpgradePopupRequestMessage::Form;

void LookAtPopups(Visitor& game, const CampDataHandler::HandlerPtr& entity) {
    for (const Form form : {Form::UPGRADE, Form::DETAILS, Form::UNLOCK}) {
        if (form == Form::UNLOCK && entity->IsTechnology())
            continue;
        ShowUpgradePopup({entity, {}, form});
        game.Look("before " + entity->GetType());
        CloseUpgradePopup();
    }
}

TEST(CampTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        for (const auto& house : TheCamp()->GetBuildings())
            PlayerProfile::Instance().SetProperty("Lock_" + house->GetType(), 1);
        for (const auto& house : TheCamp()->GetBuildings()) {
            game.Find(house->GetType()).Get<BuildingMaster>()->Tutorial_ShowSelectedState();
            game.Look("on the street at " + house->GetType());
            LookAtPopups(game, house);
        }
        ShowUpgradePopup({TheCamp()->GetBuilding("hangar"), {}, Form::UPGRADE, true});
        game.Look("while the builders are busy");
        CloseUpgradePopup();
        BuyUpgradeWorker("camp_w_1");
        game.Look("before a builder comes");
        PurchasePopupMaster::Unload();
    }
}

TEST(TechnologyTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        PlayerProfile::Instance().SetProperty("Lock_barracks", 1);
        KWYScreenManager::Instance()->ToTeam(3);
        game.Step(1);
        for (const char* tree : {"riders", "workshop", "tactics"}) {
            game.TheApp().Find<TechnologyTreeMaster>()->ShowTree(tree);
            game.Look(fmt::format("in the tree {}", tree));
        }
        for (const auto& technology : TheCamp()->GetTechnologies())
            LookAtPopups(game, technology);
    }
}

TEST(SponsorTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::SponsorsScreen);
        game.Look("among the sponsors");
        for (const Sponsors::SponsorMaster* card : game.TheApp().FindAll<Sponsors::SponsorMaster>())
            card->object->ById("detailsContainer")->SetActive(true);
        game.Look("in what a sponsor pays");
        Sponsors::TheSponsors()->Sign(*Sponsors::TheSponsors()->GetSponsorsConfigs().front());
        game.Look("after a signature");
    }
}

} // namespace
} // namespace Kwy::CampBuilder
