#include "NothingCut.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "shop/market/MarketHouses.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "shop/ui/ShopScreen.h"

#include <fmt/format.h>

namespace Kwy {
namespace {

TEST(ShopTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        KWYScreenManager& menu = *KWYScreenManager::Instance();
        for (int page = ShopScreen::CASH; page <= ShopScreen::FEATURED; ++page) {
            ShopScreen::Open(ShopScreen::Page(page));
            game.Step(1);
            game.Look(fmt::format("on page {} of the shop", page));
        }
        for (const auto& pack : ItemDatabase::Instance().GetShopPacksList()) {
            menu.BuyShopPackModal()->setData(pack, false, true);
            menu.BuyShopPackModal()->Open();
            game.LookAndClose(*menu.BuyShopPackModal(), "before " + pack->NameLocId);
        }
        using enum NotEnoughCashModalController::CashModalType;
        for (const auto missing : {COIN, BIKE_PARTS}) {
            NotEnoughCashModalController::Show(missing);
            game.LookAndClose(*menu.NotEnoughCashModal(), "where coins or parts are missing");
        }
        NotEnoughStaminaModalController::Show();
        game.LookAndClose(*menu.NotEnoughStaminaModal(), "where stamina is missing");
    }
}

TEST(MarketTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        game.TheApp().Runner().Start(BuildMarketHouses());
        game.Step(1);
        for (const auto market : {KWYScreenManager::RiderMarket, KWYScreenManager::BikeMarket}) {
            KWYScreenManager::Instance()->GoTo(market);
            game.Look("on a market");
        }
    }
}

TEST(JerseyTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        game.Tap("teamButton");
        game.Step(1);
        game.Tap("jerseyButton");
        game.Step(1);
        game.Look("among the jerseys");
    }
}

TEST(OfferTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        KWYScreenManager& menu = *KWYScreenManager::Instance();
        auto& running = PlayerState().CurrentPlayerPromotions;
        for (const PromotionStaticData& row :
             GameDataManager::Instance().PromotionsStaticDataList) {
            const auto offer = std::make_shared<PromotionData>();
            offer->StartPromotion(row.Id);
            running = {offer};
            menu.CombinedPromotionPopup()->Setup(offer, false, true);
            game.LookAndClose(*menu.CombinedPromotionPopup(), fmt::format("in offer {}", row.Id));
            ShopScreen::Open(ShopScreen::SPECIAL_ITEMS);
            game.Step(1);
            game.Look(fmt::format("on the card of offer {}", row.Id));
        }
    }
}

TEST(BoosterTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        Visitor game(language);
        BoosterSelectionWidget::InScene()->OpenClicked();
        game.Step(2.5);
        game.Look("among the boosters");
        const auto popup = ScreenManager::Instance()->BuyBoosterPopup();
        for (const BoosterStaticData& booster : GameDataManager::Instance().BoostersDataList) {
            popup->Setup(booster);
            game.LookAndClose(*popup, "before a booster is bought");
        }
    }
}

} // namespace
} // namespace Kwy
