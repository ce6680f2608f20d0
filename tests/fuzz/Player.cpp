// Reads what phone and backend keep of a player, however damaged. The first byte says what the
// others are.
#include "base/Errors.h"
#include "base/Log.h"
#include "engine/App.h"
#include "player/CyclistStatisticData.h"
#include "player/PlayerStateData.h"
#include "player/ProfileProperties.h"

using namespace Kwy;

// What was read of a record must stay the same when written and read again.
static void ReadRecord(std::string_view text) {
    Player::PlayerStateData record, again;
    record.LoadFromJSON(text);
    const std::string written = record.SaveToJSON();
    again.LoadFromJSON(written);
    ASSERT(again.SaveToJSON() == written, "read differently");
    record.TakeOver(ParseJson(written));
    for (const Player::OwedReward& reward : again.Owed.entries)
        ASSERT(record.Owed.Knows(reward.name), "a reward was lost");
    record.Level();
    record.GetLevelRewardsToClaim();
    record.GetTimeLeftForNextTourTicket();
    record.LastPlayedMultiEventLocId();
}

struct Properties : Player::ProfileProperties {
    explicit Properties(Value all) : all(std::move(all)) {}
    const Value& GetProperty(std::string_view name) const override { return all[name]; }
    void SetProperty(std::string_view name, Value value) override { all.Set(name, value); }
    void UpdateProfile(Push, Callback<>, ErrorCallback) override {}
    std::optional<DateTime> CreationDate() const override { return {}; }
    Value all;
};

static void ReadProperties(std::string_view text) {
    const Value all = ParseJson(text);
    if (!all.IsObject())
        return;
    Properties profile(all);
    for (const auto& [name, value] : all.Pairs()) {
        profile.GetPropertyAsInt(name);
        profile.GetPropertyAsString(name);
        profile.GetPropertyAsBool(name);
    }
    profile.GetJersey();
    profile.GetClanJoinDate();
    profile.GetSignedSponsor();
    profile.GetProductionCollectionTime("garage", TimeSpan::FromHours(1));
    profile.SetMarketProposedIds(MarketType::RIDER, profile.GetMarketProposedIds(MarketType::RIDER),
                                 false);
    profile.SetBoughtJerseysIds(profile.GetBoughtJerseysIds(), false);
    const auto messages = profile.GetSeenCustomMessages();
    profile.SetCustomMessagesSeen(messages);
    if (messages.size() <= 50 && (messages.empty() || messages.begin()->first >= 0))
        ASSERT(profile.GetSeenCustomMessages().size() == messages.size(), "messages were lost");
    profile.SetBoostersUsedCount();
    profile.SetCareerStageTriesCount(false);
}

static void ReadMap(std::string_view text) {
    const std::map<int, int> numbers = ReadMapText(std::string(text));
    ASSERT(ReadMapText(MapText(numbers)) == numbers, "read differently");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0)
        return 0;
    [[maybe_unused]] static const auto before = Log::SetPlace([](LogLevel, const std::string&) {});
    static App app{{.seed = 1}};
    const RunScope scope(app.OwnRun());
    const std::string_view bytes(reinterpret_cast<const char*>(data) + 1, size - 1);
    try {
        switch (data[0]) {
        case 'r':
            ReadRecord(bytes);
            break;
        case 'p':
            ReadProperties(bytes);
            break;
        case 'm':
            ReadMap(bytes);
            break;
        }
    } catch (const FormatError&) { // the only error that a reader may throw for texts from outside
    }
    return 0;
}
