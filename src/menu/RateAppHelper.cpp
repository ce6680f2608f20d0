#include "menu/RateAppHelper.h"

#include "base/Find.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "menu/RateAppConditions.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

PLAYER_RECORD(RateAppConditions, PlayerProfile::RATE_APP_SAVE_TAG);

namespace {

using enum RateAppConditionType;
using Rule = RateAppConditionStaticData;

constexpr std::size_t MOST_SAVED = 21;
constexpr int MOST_LATERS = 2;

const PerRun<bool> dontShowThisSession;
const PerRun<bool> canShowNextTimeInOutgame{true}; // the last race was won

const Rule* RuleOf(RateAppConditionType type) {
    const auto& rules = GameDataManager::Instance().RateAppConditions;
    return FindBy(rules, &Rule::ConditionType, type);
}

// A time in the future comes from a clock that was wrong: it counts as long ago.
bool IsPast(DateTime last, int minutes) {
    const DateTime now = ServerTime::Now();
    return last > now || last < now - TimeSpan::FromMinutes(minutes);
}

void Save(bool now = false) {
    PlayerProfile::Instance().SaveRateAppData(now);
}

bool IsReady() {
    return GameDataManager::Instance().isDynamicDataLoaded;
}

} // namespace

// --- The record

RateAppConditions& RateAppConditions::Current() {
    return static_cast<RateAppConditions&>(
        *PlayerProfile::Instance().Record(PlayerProfile::RATE_APP_SAVE_TAG));
}

RateAppConditions::Condition& RateAppConditions::Of(RateAppConditionType type) {
    auto* found = FindBy(ConditionsData, &Condition::type, type);
    return found ? *found : ConditionsData.emplace_back(Condition{type});
}

bool RateAppConditions::TakeDue(std::initializer_list<RateAppConditionType> types) {
    const Player::PlayerStateData& player = PlayerState();
    const DateTime now = ServerTime::Now();
    DateTime latest = DateTime::From({2000, 1, 1});
    for (const Condition& condition : ConditionsData)
        if (condition.LastTriggerTime <= now)
            latest = std::max(latest, condition.LastTriggerTime);
    bool isAnyDue = false;
    for (Condition& condition : ConditionsData) {
        const Rule* rule = RuleOf(condition.type);
        if (!Contains(types, condition.type) || !rule || rule->ConditionValue < 1 ||
            condition.CurrentConditionValue < rule->ConditionValue ||
            !IsPast(condition.LastTriggerTime, rule->TimeInMinutesToNotShowAgain) ||
            !IsPast(latest, rule->TimeInMinutesToNotShowAgainAnything) ||
            player.SessionNumber < rule->ShowRateAppAfterThisAmountOfSessions ||
            player.SessionNumberFromNotLiked < rule->BlockForAmountOfSessionIfNotLiked)
            continue;
        condition = {condition.type, now, 0};
        isAnyDue = true;
    }
    return isAnyDue;
}

Value RateAppConditions::Save(bool nested) const {
    Value saved =
        Value::Object({{"Done", AppRatedDontShowAnymore ? 1 : 0}, {"Later", TappedLaterCount}});
    for (std::size_t i = 0; i < std::min(ConditionsData.size(), MOST_SAVED); ++i)
        saved.Set(
            fmt::format("RA_{}", i),
            Player::InnerRecord(Value::Object({{"T", int(ConditionsData[i].type)},
                                               {"D", DateText(ConditionsData[i].LastTriggerTime)},
                                               {"V", ConditionsData[i].CurrentConditionValue}}),
                                nested));
    return saved;
}

void RateAppConditions::Load(const Value& object) {
    AppRatedDontShowAnymore = object["Done"].IntOr(0) == 1;
    TappedLaterCount = object["Later"].IntOr(0);
    ConditionsData.clear();
    for (std::size_t i = 0; i < MOST_SAVED; ++i) {
        const Value entry = Player::ReadInnerRecord(object[fmt::format("RA_{}", i)]);
        const auto type = RateAppConditionType(entry["T"].IntOr(0));
        if (entry.IsObject() && RuleOf(type)) // rules that the table no longer has are dropped
            Of(type) = {type,
                        TryParseDate(entry["D"].TextOr("")).value_or(DateTime::From({2000, 1, 1})),
                        entry["V"].IntOr(0)};
    }
}

// --- The question

class RateAppModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "RateAppModal";

protected:
    void Wire(Wiring& w) override {
        AbstractModalController::Wire(w);
        w.Action("Later", &RateAppModalController::LaterTapped);
        w.Action("ThreeStars", &RateAppModalController::Tapped13);
        w.Action("FiveStars", &RateAppModalController::Tapped45);
    }
    void OnUpdate() override {
        AbstractModalController::OnUpdate();
        if (HeardBack())
            LaterTapped();
    }

private:
    void LaterTapped() {
        *dontShowThisSession = true;
        ++RateAppConditions::Current().TappedLaterCount;
        End();
    }
    void Tapped13() {
        RateAppConditions::Current().AppRatedDontShowAnymore = true;
        End();
    }
    void Tapped45() {
        Phone::Current().device->OpenAddress(Globals::RATE_APP_LINK());
        Tapped13();
    }
    void End() {
        Close();
        Save(true);
    }
};
REGISTER_COMPONENT(RateAppModalController);

static bool MayAsk(bool isAfterRace) {
    const RateAppConditions& conditions = RateAppConditions::Current();
    return !*dontShowThisSession && conditions.TappedLaterCount <= MOST_LATERS &&
           !conditions.AppRatedDontShowAnymore && (!isAfterRace || *canShowNextTimeInOutgame) &&
           !RunningLesson::IsMandatoryTutorialInProgress();
}

static bool ShowRateAppPopupIfNeeded(std::initializer_list<RateAppConditionType> types,
                                     bool isAfterRace) {
    const auto menu = KWYScreenManager::Instance();
    const auto popup = menu ? menu->RateAppModal() : nullptr;
    if (!popup || !IsReady() || !MayAsk(isAfterRace) ||
        !RateAppConditions::Current().TakeDue(types))
        return false;
    Save();
    popup->Open();
    return true;
}

OPENS_BY_ITSELF(RATING) {
    if (!ShowRateAppPopupIfNeeded({GAMEPLAY_WIN_SUM, GAMEPLAY_WIN_IN_ROW}, true))
        ShowRateAppPopupIfNeeded({COMPETITION_FINISHED}, true);
}

// The popup about the thing that has pleased him is still open.
static void AskInTurn(RateAppConditionType type) {
    if (const auto menu = KWYScreenManager::Instance())
        menu->InTurn(menu->Bind([type] { ShowRateAppPopupIfNeeded({type}, false); }));
}

// --- What pleases the player

namespace RateAppHelper {

void HandleGameplay(bool playerWon) {
    *canShowNextTimeInOutgame = playerWon;
    if (!IsReady())
        return;
    RateAppConditions& conditions = RateAppConditions::Current();
    int& inARow = conditions.Of(GAMEPLAY_WIN_IN_ROW).CurrentConditionValue;
    inARow = playerWon ? inARow + 1 : 0;
    if (playerWon)
        ++conditions.Of(GAMEPLAY_WIN_SUM).CurrentConditionValue;
    Save();
}

void HandleCompetition() {
    if (!IsReady())
        return;
    ++RateAppConditions::Current().Of(COMPETITION_FINISHED).CurrentConditionValue;
    Save();
}

void HandleCyclist(LeagueCategory league) {
    if (league < LeagueCategory::GOLD || !IsReady())
        return;
    ++RateAppConditions::Current().Of(GOLD_CYCLIST_RECEIVED).CurrentConditionValue;
    Save();
    AskInTurn(GOLD_CYCLIST_RECEIVED);
}

void HandleWheelOfFortune(bool hardCurrencyReceived) {
    if (!hardCurrencyReceived || !IsReady())
        return;
    ++RateAppConditions::Current().Of(HARD_CURRENCY_RECEIVED).CurrentConditionValue;
    Save();
    AskInTurn(HARD_CURRENCY_RECEIVED);
}

} // namespace RateAppHelper

} // namespace Kwy
