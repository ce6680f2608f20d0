#include "shop/boosters/BoostersManager.h"

#include "base/Find.h"
#include "base/Ids.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "online/SpriteLoader.h"
#include "player/AmountLeft.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "team/Spending.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy {

namespace {

constexpr const char* BOUGHT = "Boosters";

std::shared_ptr<const BoosterItem> FindItem(BoosterType type) {
    return FindBy(ItemDatabase::Instance().GetBoosterItemsList(), &BoosterItem::BoosterType, type);
}

} // namespace

Value BoosterRewardData::SaveToJsonObject() const {
    return Value::Object({{"T", int(BoosterType)}, {"Q", Quantity}});
}

void BoosterRewardData::LoadFromJsonObject(const Value& json) {
    if (const Value* type = json.Find("T"))
        BoosterType = Kwy::BoosterType(type->ToInt());
    if (const Value* quantity = json.Find("Q"))
        Quantity = quantity->ToInt();
}

void BoosterRewardData::LoadFromJson(std::string_view text) {
    LoadFromJsonObject(Player::ReadInnerRecord(text));
}

const BoosterStaticData* FindBoosterStaticData(BoosterType type) {
    return FindBy(GameDataManager::Instance().BoostersDataList, &BoosterStaticData::Type, type);
}

void LoadCorrectIcon(Ref<Image> image, BoosterType type) {
    if (type != BoosterType::NONE)
        SpriteLoader::LoadSprite(image, "generic-booster-card-assets", std::to_string(int(type)));
}

const char* NameOf(BoosterType type) {
    constexpr const char* NAMES[] = {
        "NONE",
        "BOOSTER_TYPE_1_CANNONBALL",
        "BOOSTER_TYPE_2_TEAM_MORALE",
        "BOOSTER_TYPE_3_TEAM_TRIAL",
        "BOOSTER_TYPE_4_DANCER",
        "BOOSTER_TYPE_5_SHARK",
        "BOOSTER_TYPE_6_TESSARO_SPIN",
        "BOOSTER_TYPE_7_FLAT_TIRE",
        "BOOSTER_TYPE_8_POLICEMAN",
        "BOOSTER_TYPE_9_ALLIES",
    };
    static_assert(std::size(NAMES) == std::size_t(BoosterType::COUNT));
    return std::size_t(type) < std::size(NAMES) ? NAMES[std::size_t(type)] : NAMES[0];
}

// The marshal's modifier divides: 1.25 leaves 80 % of a speed.
std::string DescriptionOf(const BoosterStaticData& booster) {
    const float modifier = booster.Type == BoosterType::BOOSTER_TYPE_8_POLICEMAN
                               ? 1 / booster.GameEffectModifier
                               : booster.GameEffectModifier;
    const std::string text = Localized(booster.DescriptionId);
    return ReplaceAll(
        ReplaceAll(text, "{0}", std::to_string(std::lround(std::abs(modifier - 1) * 100))), "{1}",
        std::to_string(std::lround(booster.GameEffectTime)));
}

bool BoostersManager::IsForSale(BoosterType type) {
    return FindItem(type) != nullptr;
}

int BoostersManager::HowMany(BoosterType type) const {
    const auto item = FindItem(type);
    return item ? Player::AmountLeft(item->Label()) : 0;
}

int BoostersManager::GetTotalAmountOfBoosters() const {
    int total = 0;
    for (const auto& booster : PlayerInventory::Instance().OwnedBoosters())
        total += Player::AmountLeft(booster->Label());
    return total;
}

bool BoostersManager::IsSelected(BoosterType type) const {
    for (int slot = 1; slot <= SLOTS; ++slot)
        if (PlayerProfile::Instance().GetSelectedBooster(slot) == type)
            return true;
    return false;
}

void BoostersManager::UnsellectBooster(BoosterType type) {
    PlayerProfile& profile = PlayerProfile::Instance();
    for (int slot = 1; slot <= SLOTS; ++slot)
        if (profile.GetSelectedBooster(slot) == type)
            profile.SetSelectedBooster(slot, BoosterType::NONE);
}

void BoostersManager::GiveBoosters(BoosterType type, int amount, int hardCurrencyPriceToPay,
                                   Callback<> callback, ErrorCallback errorCallback) {
    if (PlayerInventory::Instance().HardCurrencyAmount() < hardCurrencyPriceToPay) {
        Helpers::ShowWaitingPopup(false);
        errorCallback(nullptr); // first, since it closes the popup below the next one
        Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
        return;
    }
    const auto item = FindItem(type);
    if (!item) {
        Helpers::ShowWaitingPopup(false);
        errorCallback(std::make_shared<Error>(std::string("No such booster: ") + NameOf(type)));
        return;
    }
    const ItemsCollection items{{item->Label(), std::uint32_t(amount)}};
    ItemsCollection price;
    if (hardCurrencyPriceToPay > 0)
        price[Globals::HARD_KEY] = std::uint32_t(hardCurrencyPriceToPay);
    Player::Owe({"", items, price, BOUGHT, int(type)},
                Bind([callback, errorCallback](Player::Payment payment) {
                    Helpers::ShowWaitingPopup(false);
                    if (payment == Player::Payment::ARRIVED ||
                        payment == Player::Payment::CAME_BEFORE)
                        callback();
                    else
                        errorCallback(std::make_shared<Error>("The boosters were not paid yet"));
                }));
}

WHEN_PAID(BOUGHT) {
    const std::string kind = NameOf(BoosterType(reward.note.IntOr(0)));
    const std::uint32_t price = reward.price.ValueOr(Globals::HARD_KEY, 0);
    const std::string promo = price < 1 ? "PROMO" : "";
    std::uint32_t amount = 0;
    for (const auto& [label, quantity] : reward.items)
        amount += quantity;
    Phone::Current().analytics->Design("Boosters:Bought" + promo + ":" + kind);
    ReportSpending(Globals::HARD_KEY, price, "Boosters",
                   fmt::format("Bought{}_{}_{}", promo, amount, kind));
    Neighbours::RefreshTopBar();
    BoostersManager::Instance().OnBoosterChanged();
    co_return;
}

// The race does not wait for the backend. If the connection is lost, the booster is used up all the
// same.
void BoostersManager::RemoveBoosterItem(BoosterType type) {
    const auto item = FindItem(type);
    if (!item)
        return;
    if (PlayerInventory::Instance().GetAmountOfItems(item->Label()) > 0)
        Player::Owe({.name = NewId(), .price = {{item->Label(), 1}}});
    if (HowMany(type) == 0)
        UnsellectBooster(type);
    Phone::Current().analytics->Design(std::string("Gameplay:Boosters:Used-") + NameOf(type));
    PlayerProfile::Instance().SetBoostersUsedCount();
}

std::vector<BoosterRewardData> BoostersManager::SelectNeededBoosters(int amountToSelect) {
    std::vector<BoosterRewardData> selected;
    for (const BoosterStaticData& booster : GameDataManager::Instance().BoostersDataList)
        if (booster.Active && int(selected.size()) < amountToSelect)
            selected.push_back({booster.Type, 1});
    const int kinds = int(selected.size());
    for (int i = kinds; kinds > 0 && i < amountToSelect; ++i)
        ++selected[std::size_t(i % kinds)].Quantity;
    return selected;
}

ItemsCollection
BoostersManager::GiveBoosters_AddToCollection(const std::vector<BoosterRewardData>& boosters,
                                              ItemsCollection collection) {
    for (const BoosterRewardData& booster : boosters)
        if (const auto item = FindItem(booster.BoosterType))
            collection[item->Label()] += std::uint32_t(booster.Quantity);
    return collection;
}

} // namespace Kwy
