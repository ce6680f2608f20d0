#include "rewards/DailyRewards.h"

#include "base/Clock.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/RewardTables.h"
#include "engine/Phone.h"
#include "player/GainReports.h"
#include "player/ItemSums.h"
#include "player/Neighbours.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/packs/PacksController.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

namespace Kwy {

PLAYER_RECORD(ExtraRewards, PlayerProfile::DAILY_REWARD_SAVE_TAG);

namespace {

constexpr const char* DAILY_REWARD = "DailyReward";
constexpr int DAYS_KEPT = 7, MOST_SAVED = 21, PARTS_OF_DAY = 5;

// The day that the player has claimed in this run. Only then are its bike parts shown when they
// arrive.
const PerRun<int> dayShownWhenPaid;

void ReportDay(const std::string& what, std::optional<double> value = {}) {
    Phone::Current().analytics->Design("DailyReward:" + what, value);
}

} // namespace

// --- Days

// A wrong clock may have saved a last day in the far future, which then counts as yesterday. No day
// is paid twice, since each payment has the day in its name.
static int DayOfLastClaim(int today) {
    const int last = PlayerProfile::Instance().GetDayOfLastDailyReward();
    return last > today + 1 ? today - 1 : last;
}

int DailyRewards::GetCurrentDay() {
    PlayerProfile& profile = PlayerProfile::Instance();
    int hours = profile.GetTimeZoneModifier();
    TimeSpan offset = TimeSpan::FromMinutes(hours * 60.0);
    if (hours == std::numeric_limits<int>::min()) {
        offset = DeviceClock::ZoneOffset(DeviceClock::UtcNow());
        profile.SetTimeZoneModifier(int(offset.TotalHours()));
    }
    return int((ServerTime::Now() + offset).ticks / TimeSpan::FromDays(1).ticks);
}

int DailyRewards::GetClampedDayInRow(int dayInRow) {
    return dayInRow <= DAYS_IN_ROW ? dayInRow : (dayInRow - 1) % DAYS_IN_ROW + 1;
}

bool DailyRewards::AnythingToClaim() {
    if (!ServerTime::IsUpdated())
        return false; // the device's own clock must not decide about payments
    const int today = GetCurrentDay(), gap = today - DayOfLastClaim(today);
    PlayerProfile& profile = PlayerProfile::Instance();
    if (gap > 1 && profile.GetDaysInRow_DailyReward() != 1)
        profile.SetDaysInRow_DailyReward(1, false);
    return gap > 0;
}

int DailyRewards::DayShown() {
    const bool isDue = AnythingToClaim(); // which may restart the row
    const int next = PlayerProfile::Instance().GetDaysInRow_DailyReward();
    const int shown = GetClampedDayInRow(isDue ? next : next - 1);
    return shown > 0 ? shown : DAYS_IN_ROW;
}

const DailyRewardData* DailyRewards::RewardOf(int dayInRow) {
    const int xp = PlayerProfile::Instance().GetXP();
    const DailyRewardData* found = nullptr;
    for (const DailyRewardData& row : GameDataManager::Instance().DailyRewardsList)
        if (row.DayInRow == dayInRow && row.XpRequired <= xp &&
            (!found || row.XpRequired < found->XpRequired))
            found = &row;
    return found;
}

const DailyRewardData* DailyRewards::GetCurrencyDailyReward() {
    return RewardOf(GetClampedDayInRow(PlayerProfile::Instance().GetDaysInRow_DailyReward()));
}

// --- Extra rewards

int ExtraReward::AmountOf(const DailyRewardData& day, int id) {
    const int amounts[] = {day.ExtraHardCurrencyToSelect,  day.ExtraSoftCurrencyToSelect,
                           day.ExtraBikeFramesToSelect,    day.ExtraBikeHandlebarsToSelect,
                           day.ExtraBikeCranksetsToSelect, day.ExtraBikeDerailleursToSelect,
                           day.ExtraBikeWheelsToSelect,    day.ExtraBooster1ToSelect,
                           day.ExtraBooster2ToSelect,      day.ExtraBooster3ToSelect};
    return id >= CASH && id <= LAST ? amounts[id] : 0;
}

BikePartType ExtraReward::PartOf(int id) {
    using enum BikePartType;
    constexpr BikePartType PARTS[] = {BikePartType::FRAME, HANDLEBAR, PEDAL, SHIFTER,
                                      BikePartType::WHEEL};
    return IsBikePart(id) ? PARTS[id - ExtraReward::FRAME] : BikePartType::FRAME;
}

BoosterType ExtraReward::BoosterOf(int id) {
    using enum BoosterType;
    constexpr BoosterType BOOSTERS[] = {BOOSTER_TYPE_4_DANCER, BOOSTER_TYPE_5_SHARK,
                                        BOOSTER_TYPE_7_FLAT_TIRE};
    return id >= BOOSTER && id <= LAST ? BOOSTERS[id - BOOSTER] : BoosterType::NONE;
}

static std::string LabelOf(int id) {
    if (id == ExtraReward::CASH)
        return Globals::HARD_KEY;
    if (id == ExtraReward::COINS)
        return Globals::SOFT_KEY;
    if (ExtraReward::IsBikePart(id)) {
        const auto drawn = BikeManager::RandomizeBikePartRewards({1, 1, ExtraReward::PartOf(id)});
        return drawn.empty() || !drawn.front().Item ? "" : drawn.front().Item->Label();
    }
    for (const auto& booster : ItemDatabase::Instance().GetBoosterItemsList())
        if (id >= ExtraReward::BOOSTER && booster->BoosterType == ExtraReward::BoosterOf(id))
            return booster->Label();
    return "";
}

ExtraRewards& ExtraRewards::Current() {
    return static_cast<ExtraRewards&>(
        *PlayerProfile::Instance().Record(PlayerProfile::DAILY_REWARD_SAVE_TAG));
}

const DailyExtraRewardData& ExtraRewards::Of(int day) {
    if (const auto* known =
            FindBy(selectedRewardsForDay, &DailyExtraRewardData::SelectedForDay, day))
        return *known;
    DailyExtraRewardData made;
    made.SelectedForDay = day;
    if (const DailyRewardData* row = DailyRewards::GetCurrencyDailyReward()) {
        Random random;
        const auto draw = [&random](const std::vector<int>& ids) {
            return ids.empty() ? 0 : ids[std::size_t(random.Between(0, int(ids.size()) - 1))];
        };
        made.Slots[0] = draw(row->Slot1Probabilities);
        made.Slots[1] = draw(row->Slot2Probabilities);
        made.Slots[2] = draw(row->Slot3Probabilities);
    }
    const auto place =
        std::ranges::find_if(selectedRewardsForDay, [day](const DailyExtraRewardData& data) {
            return data.SelectedForDay < day;
        });
    const auto added = selectedRewardsForDay.insert(place, made);
    PlayerProfile::Instance().SaveDailyRewardData(true);
    return *added;
}

void ExtraRewards::Pick(int day, int slotId) {
    Of(day); // creates the entry if it is missing
    FindBy(selectedRewardsForDay, &DailyExtraRewardData::SelectedForDay, day)->SelectedSlotId =
        slotId;
    PlayerProfile::Instance().SaveDailyRewardData(true);
}

Value ExtraRewards::Save(bool nested) const {
    Value saved = Value::Object();
    for (int i = 0; i < std::min(int(selectedRewardsForDay.size()), DAYS_KEPT); ++i) {
        const DailyExtraRewardData& data = selectedRewardsForDay[std::size_t(i)];
        saved.Set(fmt::format("DER_{}", i),
                  Player::InnerRecord(Value::Object({{"D", data.SelectedForDay},
                                                     {"S1", data.Slots[0]},
                                                     {"S2", data.Slots[1]},
                                                     {"S3", data.Slots[2]},
                                                     {"SS", data.SelectedSlotId}}),
                                      nested));
    }
    return saved;
}

// Entries beyond tomorrow come from a wrong clock. They would crowd out all new ones.
void ExtraRewards::Load(const Value& object) {
    selectedRewardsForDay.clear();
    const int tomorrow = int(ServerTime::Now().ticks / TimeSpan::FromDays(1).ticks) + 1;
    for (int i = 0; i < MOST_SAVED && object.Has(fmt::format("DER_{}", i)); ++i) {
        const Value entry = Player::ReadInnerRecord(object[fmt::format("DER_{}", i)]);
        const int day = entry["D"].IntOr(0);
        if (day > 0 && (day <= tomorrow + 1 || !ServerTime::IsUpdated()))
            selectedRewardsForDay.push_back(
                {day,
                 {entry["S1"].IntOr(0), entry["S2"].IntOr(0), entry["S3"].IntOr(0)},
                 entry["SS"].IntOr(0)});
    }
    std::ranges::stable_sort(selectedRewardsForDay, [](const auto& a, const auto& b) {
        return a.SelectedForDay > b.SelectedForDay;
    });
}

// --- The claim

// The main present of this day: bike parts, a pack, or money.
static ItemsCollection MainItems(const DailyRewardData& row) {
    ItemsCollection items;
    if (row.isBikeParts)
        return BikeManager::ParseBikeRewardsToItemsCollection(
            BikeManager::RandomizeBikePartRewards({row.bikePartsAmount, PARTS_OF_DAY}));
    if (row.isPack) {
        if (const auto pack = ItemDatabase::Instance().FindShopPack(row.packName))
            items[pack->Label()] = 1;
        return items;
    }
    if (row.softCurrency > 0)
        items[Globals::SOFT_KEY] = std::uint32_t(row.softCurrency);
    if (row.hardCurrency > 0)
        items[Globals::HARD_KEY] = std::uint32_t(row.hardCurrency);
    return items;
}

static ItemsCollection ExtraItems(const DailyRewardData& row, int today) {
    const int id = ExtraRewards::Current().Of(today - 1).Picked();
    const int amount = ExtraReward::AmountOf(row, id);
    const std::string label = amount > 0 ? LabelOf(id) : "";
    if (label.empty()) {
        ReportDay("Extra:NotUsed");
        return {};
    }
    constexpr const char* NAMES[] = {"CHARD",        "CSOFT",          "FRAMES", "HANDLEBARS",
                                     "CRANKSETS",    "DERAILLEURS",    "WHEELS", "BOOSTERDANCER",
                                     "BOOSTERSHARK", "BOOSTERFLATTIRE"};
    ReportDay("Extra:Used");
    ReportDay(std::string("ExtraType:") + NAMES[id]);
    ReportDay(std::string("ExtraCount:") + NAMES[id], amount);
    return {{label, std::uint32_t(amount)}};
}

void DailyRewards::Claim(Callback<void(Player::Payment)> done) {
    if (!AnythingToClaim())
        return;
    const int today = GetCurrentDay();
    const int inRow = PlayerProfile::Instance().GetDaysInRow_DailyReward();
    const std::string name = fmt::format("DailyReward_{}", today);
    const DailyRewardData* row = RewardOf(GetClampedDayInRow(inRow));
    if (!row) {
        Log::Error(fmt::format("DailyRewards::Claim - there is no reward for day {}", inRow));
        done(Player::Payment::REFUSED);
        return;
    }
    *dayShownWhenPaid = today;
    Player::OwedReward reward{name, {}, {}, DAILY_REWARD, {}};
    // An earlier tap may have drawn the random items already. They stay the same.
    if (!PlayerState().Owed.Knows(name)) {
        reward.items = MainItems(*row);
        const ItemsCollection extra = ExtraItems(*row, today);
        reward.note =
            Value::Object({{"day", today}, {"row", inRow}, {"extra", extra.ToDictionary()}});
        ReportGained(reward.items, DAILY_REWARD);
        ReportGained(extra, "DailyRewardExtra");
        IRewardsService& service = *ServiceLocator::Instance().Rewards;
        service.SendSourceBikePartsAnalytics(GetBikePartsFromItemCollection(reward.items),
                                             DAILY_REWARD, false);
        service.SendSourceBikePartsAnalytics(GetBikePartsFromItemCollection(extra),
                                             "ExtraDailyReward", false);
    }
    Player::Owe(std::move(reward), PlayerProfile::Instance().Bind([=](Player::Payment payment) {
        // Another phone has claimed it. Nothing will be paid here, so the day is over at once.
        if (payment == Player::Payment::CAME_BEFORE && !PlayerState().Owed.Find(name)) {
            PlayerProfile::Instance().SetDayOfLastDailyReward(today, false);
            PlayerProfile::Instance().SetDaysInRow_DailyReward(inRow + 1, true);
        }
        done(payment);
    }));
}

WHEN_PAID(DAILY_REWARD) {
    PlayerProfile& profile = PlayerProfile::Instance();
    const int day = reward.note["day"].IntOr(0);
    profile.SetDayOfLastDailyReward(day, false);
    profile.SetDaysInRow_DailyReward(reward.note["row"].IntOr(0) + 1, true);
    const ItemsCollection extra = ItemsCollection::FromDictionary(reward.note["extra"]);
    if (!extra.Empty())
        Player::Owe({fmt::format("DailyExtra_{}", day), extra, {}, {}, {}}, profile.Bind([] {
            Neighbours::RefreshTopBar();
            BoostersManager::Instance().OnBoosterChanged();
        }));
    if (std::exchange(*dayShownWhenPaid, 0) == day) {
        ItemsCollection all = reward.items;
        for (const auto& [label, amount] : extra)
            all[label] += amount;
        if (payment == Player::Payment::ARRIVED) // otherwise another phone has drawn the parts
            ShowNewParts(GetBikePartsFromItemCollection(all));
        if (const DailyRewardData* row = DailyRewards::RewardOf(
                DailyRewards::GetClampedDayInRow(reward.note["row"].IntOr(0)));
            row && row->isPack)
            PacksController::OpenWaitingPacks(DAILY_REWARD);
    }
    Neighbours::RefreshTopBar();
    co_return;
}

} // namespace Kwy
