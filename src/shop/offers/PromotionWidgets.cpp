#include "shop/offers/PromotionWidgets.h"

#include "base/Random.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "shop/boosters/BoosterViewWithQuantity.h"
#include "shop/offers/CombinedPromotionInShop.h"
#include "shop/offers/PromotionData.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "team/CyclistCardView.h"
#include "team/CyclistData.h"

#include <algorithm>
#include <numeric>

namespace Kwy {

REGISTER_COMPONENT(CombinedPromotionPopupCyclist);
REGISTER_COMPONENT(CombinedPromotionPopupCyclistSimple);
REGISTER_COMPONENT(CombinedPromotionPopupPack);
REGISTER_COMPONENT(CombinedPromotionPopupBikeSingle);
REGISTER_COMPONENT(CombinedPromotionPopupBoostersSingle);
REGISTER_COMPONENT(CombinedPromotionPopupBike);
REGISTER_COMPONENT(CombinedPromotionPopupBoosters);
REGISTER_COMPONENT(CombinedPromotionPopupSmallItem);

namespace {

constexpr std::size_t TEAMS_THAT_SELL = 22, MANY_TEAMS = 25;
constexpr float SECONDS_OF_A_KIND = 2;

// The team that the rider comes from: the same one as long as the offer runs.
std::string OldTeamOf(int id, DateTime promotionEnd) {
    const auto& teams = GameDataManager::Instance().TeamsStaticDataList;
    const std::size_t range = teams.size() > MANY_TEAMS ? TEAMS_THAT_SELL : teams.size();
    if (range == 0)
        return "";
    Random random(std::uint64_t(id + promotionEnd.Fields().day));
    return teams[random.Index(range)]->Name;
}

} // namespace

void CombinedPromotionPopupCyclist::Wire(Wiring& w) {
    WIRE(cardParent, cyclistCardTemplate);
}

void CombinedPromotionPopupCyclist::Setup(const PromotionData& promotion,
                                          const DescriptionParam& description, bool isBike) {
    if (cyclistCardView)
        cyclistCardView->object->DestroyNow();
    std::string name;
    int id = 0;
    if (isBike) {
        const BikePtr bike = FindBikeStaticData(promotion.BikeIdDataToGive);
        if (!bike)
            return;
        name = Localized(bike->BikeNameLocId);
        cyclistCardView =
            CombinedPromotionInShop::SetupBikeCard(cyclistCardTemplate, *cardParent, bike);
    } else {
        const CyclistPtr rider = FindCyclistStaticData(promotion.CyclistIdDataToGive);
        if (!rider)
            return;
        name = rider->Name;
        id = rider->CyclistId;
        cyclistCardView = CombinedPromotionInShop::SetupCyclistCardWithSpecificTrainingLevel(
            cyclistCardTemplate, *cardParent, std::make_shared<CyclistData>(rider),
            promotion.CyclistTrainingData);
    }
    description(1, name);
    description(2, OldTeamOf(id, promotion.PromotionEndTime));
}

void CombinedPromotionPopupCyclistSimple::Wire(Wiring& w) {
    WIRE(cyclistRarityImageLeft, cyclistRarityImageRight, cyclistPortraitImage, rarityMaterials);
    if (rarityMaterials.size() != LEAGUE_CATEGORIES - 1)
        w.Mistake("rarityMaterials", "each rarity has a colour");
}

void CombinedPromotionPopupCyclistSimple::Setup(const PromotionData& promotion, bool isBike) {
    LeagueCategory rarity = LeagueCategory::ANY;
    cyclistPortraitImage->color = Color();
    if (isBike) {
        if (const BikePtr bike = FindBikeStaticData(promotion.BikeIdDataToGive))
            rarity = bike->Rarity;
        SpriteLoader::LoadSprite(cyclistPortraitImage, "bike-screen-assets", "bike");
    } else if (const CyclistPtr rider = FindCyclistStaticData(promotion.CyclistIdDataToGive)) {
        rarity = rider->LeagueLevel;
        SpriteLoader::LoadSprite(cyclistPortraitImage, "portraits-gfx", rider->Portrait);
    }
    if (rarity != LeagueCategory::ANY)
        cyclistRarityImageLeft->color = cyclistRarityImageRight->color =
            rarityMaterials[std::size_t(rarity) - 1];
}

void CombinedPromotionPopupPack::Wire(Wiring& w) {
    WIRE(icon);
}

void CombinedPromotionPopupPack::SetupPack(const std::string& packName) {
    const auto pack = ItemDatabase::Instance().FindShopPack(packName);
    SpriteLoader::LoadSprite(icon, ShopPackItem::PACK_BUNDLE_NAME,
                             pack ? pack->PackImageName : packName);
}

void CombinedPromotionPopupBikeSingle::Wire(Wiring& w) {
    WIRE(quantityLabel);
}

void CombinedPromotionPopupBikeSingle::Setup(const PromotionData& promotion, bool additional) {
    const auto& parts =
        additional ? promotion.AdditionalBikePartsSpecialData : promotion.BikePartsSpecialData;
    SetupCount(
        std::accumulate(parts.begin(), parts.end(), 0, [](int sum, const BikePartItemReward& part) {
            return sum + part.Quantity;
        }));
}

void CombinedPromotionPopupBikeSingle::SetupCount(int total) {
    quantityLabel->text = "x" + std::to_string(total);
}

void CombinedPromotionPopupBoostersSingle::Wire(Wiring& w) {
    WIRE(quantityLabel, icons);
}

void CombinedPromotionPopupBoostersSingle::Setup(const std::vector<BoosterRewardData>& boosters) {
    types.clear();
    int total = 0;
    for (const BoosterRewardData& booster : boosters) {
        types.push_back(booster.BoosterType);
        total += booster.Quantity;
    }
    ShowTotal(total, "x" + std::to_string(total));
}

void CombinedPromotionPopupBoostersSingle::SetupCount(int total) {
    using enum BoosterType;
    types = {BOOSTER_TYPE_1_CANNONBALL, BOOSTER_TYPE_2_TEAM_MORALE, BOOSTER_TYPE_4_DANCER,
             BOOSTER_TYPE_7_FLAT_TIRE, BOOSTER_TYPE_8_POLICEMAN};
    ShowTotal(total, std::to_string(total));
}

void CombinedPromotionPopupBoostersSingle::ShowTotal(int total, const std::string& text) {
    object->SetActive(total > 0 && !types.empty());
    quantityLabel->text = text;
    ShowKinds();
}

void CombinedPromotionPopupBoostersSingle::ShowKinds() {
    changeTimer = SECONDS_OF_A_KIND;
    for (std::size_t i = 0; i < icons.size(); ++i) {
        icons[i]->object->SetActive(i < types.size());
        if (i < types.size())
            LoadCorrectIcon(icons[i], types[i]);
    }
}

void CombinedPromotionPopupBoostersSingle::OnUpdate() {
    changeTimer -= RealFrameSeconds();
    if (changeTimer > 0 || types.size() <= icons.size())
        return;
    std::rotate(types.begin(), types.begin() + 1, types.end());
    ShowKinds();
}

void CombinedPromotionPopupBike::Wire(Wiring& w) {
    WIRE(bikePartRewardTemplate, lines);
}

void CombinedPromotionPopupBike::Setup(const PromotionData& promotion, bool additional) {
    constexpr std::size_t PARTS_IN_LINE = 2;
    while (bikePartElements.size() < lines.size() * PARTS_IN_LINE) {
        Object& line = *lines[bikePartElements.size() % lines.size()];
        bikePartElements.push_back(
            bikePartRewardTemplate.Make(line).Get<BikePartRewardViewWithLevel>());
    }
    const auto& parts =
        additional ? promotion.AdditionalBikePartsSpecialData : promotion.BikePartsSpecialData;
    for (std::size_t i = 0; i < lines.size(); ++i)
        lines[i]->SetActive(i < parts.size());
    for (std::size_t i = 0; i < bikePartElements.size(); ++i)
        if (i < parts.size())
            bikePartElements[i]->Show(parts[i]);
        else
            bikePartElements[i]->SetActive(false);
}

void CombinedPromotionPopupBoosters::Wire(Wiring& w) {
    WIRE(boosterElements, lines);
}

void CombinedPromotionPopupBoosters::Setup(const std::vector<BoosterRewardData>& boosters) {
    for (const Ref<Object>& line : lines)
        line->SetActive(false);
    for (std::size_t i = 0; i < boosterElements.size(); ++i) {
        BoosterViewWithQuantity& view = *boosterElements[i];
        view.object->SetActive(false);
        if (i >= boosters.size())
            continue;
        view.Setup(boosters[i].Quantity, boosters[i].BoosterType);
        view.object->Parent()->SetActive(true);
    }
}

void CombinedPromotionPopupSmallItem::Wire(Wiring& w) {
    WIRE(quantityLabel);
}

void CombinedPromotionPopupSmallItem::Setup(int amount) {
    quantityLabel->text = std::to_string(amount);
}

} // namespace Kwy
