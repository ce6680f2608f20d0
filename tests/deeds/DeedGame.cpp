#include "deeds/DeedGame.h"

#include "backend/TestClient.h"
#include "camp/CampDataHandler.h"
#include "career/CareerStateData.h"
#include "career/PaidResultPopup.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/market/MarketCollection.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/phone/PhoneSheet.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/PackEventData.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "online/OrbituneManager.h"
#include "player/LevelUpModalController.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/ReadyAds.h"
#include "rewards/Wheel.h"
#include "shop/packs/PackOpenModalController.h"
#include "shop/ui/IAPGrantedClaimModal.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TeamFreshness.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <iterator>
#include <map>
#include <vector>

namespace Kwy {

using LocalBackend::FaultKind;

constexpr double FRAME = 0.25; // seconds: nobody looks at the pictures
constexpr double QUIET = 6;    // what was set has been pushed by then
constexpr double LONGEST = 60;
constexpr int FIRST_DRAWN_BIKE = 1'000'000; // smaller numbers are those of the first riders' bikes

std::string Differences(const Belongings& is, const Belongings& shouldBe) {
    std::vector<std::string> more, less;
    std::ranges::set_difference(is, shouldBe, std::back_inserter(more));
    std::ranges::set_difference(shouldBe, is, std::back_inserter(less));
    return fmt::format("{} instead of {}", fmt::join(more, ", "), fmt::join(less, ", "));
}

DeedGame::DeedGame() {
    Log::SetPlace([](LogLevel, const std::string&) {}); // troubles cause many warnings
    Step(3);
}

void DeedGame::TapInTurn(std::initializer_list<std::string_view> ids) {
    for (const std::string_view id : ids) {
        Step(1);
        Tap(id);
    }
}

void DeedGame::Play(double seconds) {
    for (const double end = TheApp().RealTime() + seconds; TheApp().RealTime() < end;) {
        Frame(FRAME);
        TakeWhatIsOffered();
    }
}

void DeedGame::TakeWhatIsOffered() {
    for (AbstractModalController* popup : TheApp().FindAll<AbstractModalController>()) {
        // The deeds take a race's pay themselves.
        if (!popup->IsStillOpen() || dynamic_cast<VideoRewardPopup*>(popup))
            continue;
        if (dynamic_cast<PackOpenModalController*>(popup))
            ClaimPacks();
        else if (dynamic_cast<IAPGrantedClaimModal*>(popup))
            Tap("claimButton");
        else if (auto* level = dynamic_cast<LevelUpModalController*>(popup))
            level->ClaimedClicked();
        else
            popup->Close();
        return; // closing it may have opened others
    }
}

// As the screens of contests do: the backend counts what he has won there.
static void LookAtPlaces() {
    MultiplayerStateData& all = MultiplayerState();
    for (const std::string_view contest :
         {MultiplayerStateData::DAILY_CHALLENGE, MultiplayerStateData::WEEKLY_EVENT})
        if (const auto record = all.Record<ContestRecord>(contest); record && record->MayHaveWon())
            record->FetchLeaderboardsAndRanks(record->IsOver(), {}, {});
}

void DeedGame::Settle() {
    Belongings before;
    for (const double end = TheApp().RealTime() + LONGEST; TheApp().RealTime() < end;) {
        if (IAPManager::Instance().IsInitialized())
            Shop::OfferWhatWaits(); // as the hub does
        LookAtPlaces();
        Play(QUIET);
        Belongings now = Owned();
        if (now == before && PlayerState().Owed.entries.empty())
            break;
        before = std::move(now);
    }
}

// Which rider or part it is depends on a draw, so only their number counts.
static std::string KindOf(const std::string& label) {
    constexpr std::pair<const char*, const char*> KINDS[] = {
        {"I_Cyclist_", "riders"}, {"I_ShopPack_", "packs"}, {"Booster_", "boosters"},
        {"I_PEDAL_", "parts"},    {"I_WHEEL_", "parts"},    {"I_HANDLEBAR_", "parts"},
        {"I_FRAME_", "parts"},    {"I_SHIFTER_", "parts"}};
    const auto* found = std::ranges::find_if(
        KINDS, [&](const auto& kind) { return label.starts_with(kind.first); });
    return found == std::end(KINDS) ? label : found->second;
}

static int PointsInEvents() {
    int points = 0;
    MultiplayerStateData& all = MultiplayerState();
    if (const auto hunt = all.Record<PackEventData>(MultiplayerStateData::PACK_EVENT))
        points += hunt->CurrentScore;
    if (const auto workshop =
            all.Record<BikePartsEventData>(MultiplayerStateData::BIKE_PARTS_EVENT))
        points += workshop->CurrentScore;
    // It is removed when looked at after its end and its claim.
    if (const auto star = all.Record<CyclistEventData>(MultiplayerStateData::CYCLIST_EVENT);
        star && (star->IsThereAnythingToClaim() || all.CyclistEventTimeLeft().TotalSeconds() > 0))
        if (const auto* last = star->GetLastPassedStage())
            points += last->Number;
    for (const bool second : {false, true})
        if (const auto cup = all.CurrentCompetitionEventData<CompetitionEventData>(second))
            points += cup->StageVictoriesForDailyGoal;
    for (const ClanEventData& event : ClanEventHistoryData::Current().History)
        points += event.PointsAcquiredThisEvent;
    if (const auto day = all.CurrentDailyChallengeData()) // races and victories
        points += day->Participations + std::max(0, day->Score());
    if (const auto week = all.GetMultiEventData(TournamentType::STANDARD)) {
        points += week->StageParticipations;
        for (const JerseyType jersey : CONTEST_JERSEYS)
            points += std::max(0, week->BoardOf(jersey).Value());
    }
    return points;
}

Belongings DeedGame::Owned() {
    std::map<std::string, int> all;
    for (const auto& [label, amount] : *PlayerInventory::Instance().GetInventory())
        all[KindOf(label)] += int(amount);
    TrainingManager& trainings = TrainingManager::Instance();
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds()) {
        all["riders' levels"] += trainings.GetCurrentBenefitsForCyclist(id)->CardLevel;
        all["in training"] += trainings.IsCyclistInTraining(id);
    }
    Belongings owned;
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList()) {
        ++all["bikes"];
        if (bike->GeneratedBikeId < FIRST_DRAWN_BIKE)
            owned.insert(
                fmt::format("bike {} of rider {}", bike->GeneratedBikeId, bike->PairedCyclistId));
        for (const int level : bike->UpgradeData.Levels)
            all["bikes' levels"] += level;
        all["in the workshop"] += bike->UpgradeData.IsCurrentlyBeingUpgraded;
    }
    for (const ActionLevelingData& action :
         ActionsLevelingManager::Instance().ActionLevelingDataList) {
        all["actions' levels"] += action.Level;
        all["actions in training"] += action.IsUpgrading();
    }
    const auto& camp = *CampBuilder::TheCamp();
    for (const auto& house : camp.GetBuildings())
        all["open houses"] += camp.IsBuildingUnlocked(house->GetType());
    all["houses at work"] = int(camp.GetOngoingBuildingsUpgrades().size());
    all["technologies at work"] = int(camp.GetOngoingTechUpgrades().size());
    const Player::PlayerStateData& state = PlayerState();
    all["experience"] = state.XP();
    all["stamina"] = state.TourTickets();
    all["jerseys"] = int(PlayerProfile::Instance().GetBoughtJerseysIds().size());
    all["stars"] = Career().GetStarsAmount();
    all["prizes of the wheel"] = Wheel::PendingPrize().has_value();
    // The free spin of a day counts once its prize has been taken.
    all["free spins"] = !Wheel::PendingPrize() && Wheel::IsFree(*Wheel::Current());
    all["points in events"] = PointsInEvents();
    all["parts asked for"] = int(OwnRequests().requests.size());
    all["parts given"] = int(OwnDonations().donations.size());
    const ClanEventDataPlayer& rides = ClanEventDataPlayer::Current();
    all["riders lent"] = int(rides.AssignedCyclistsIds.size());
    all["riders tired from a clan's race"] = int(rides.UsedCyclistsIds.size());
    all["results for a clan"] = rides.Result.has_value();
    all["duels"] = int(OrbituneHeadToHeadManager::Current().HeadToHeadRivals.size());
    all["payments"] = Payments();
    all["payments counted twice"] = std::max(0, state.InAppPurchasesMade() - Payments());
    if (sheetSeconds > 0) // else the phone may die just as a video ends, and its pay is lost
        all["videos watched"] = videos;
    all["things owed"] = int(state.Owed.entries.size());
    for (const auto& [what, amount] : all)
        if (amount != 0)
            owned.insert(fmt::format("{} {}", amount, what));
    owned.insert(fmt::format("{} leads the team", state.TeamDataList[0]->GetCyclistIdsArray()[0]));
    if (const std::string sponsor = PlayerProfile::Instance().GetSignedSponsor(); !sponsor.empty())
        owned.insert("sponsor " + sponsor);
    return owned;
}

void DeedGame::TakeAnotherPhone() {
    SilentPhone other;
    Phone().saves = other.saves;
    Phone().cache = other.cache;
    KillAndStart();
}

void DeedGame::Disturb(LocalBackend::Fault given, int requestsBefore) {
    fault = std::move(given);
    requestsBeforeFault = requestsBefore;
}

static Task BeWithoutNetwork(std::shared_ptr<Http> http, double seconds) {
    auto& network = static_cast<DirectHttp&>(*http);
    network.isOut = true;
    co_await RealSeconds(seconds);
    network.isOut = false;
}

void DeedGame::LoseNetwork(double seconds) {
    TheApp().Runner().Start(BeWithoutNetwork(Phone().http, seconds));
}

void DeedGame::LookAgain(int answersBefore, double secondsLate) {
    TheApp().Runner().Start(TeamFreshness::Instance().LookAgain());
    CampBuilder::TheCamp()->ReloadCamp({});
    Disturb({.kind = FaultKind::DELAY, .seconds = secondsLate}, answersBefore);
}

void DeedGame::BeginAnew() {
    OrbituneManager::Instance().OnSessionExpiredException();
    Frame();
    WaitForScene("MainMenu");
}

static Task TapSheet(double seconds) {
    co_await Until([] { return App::Current().Find<PhoneSheet>() != nullptr; });
    co_await RealSeconds(seconds);
    if (PhoneSheet* sheet = App::Current().Find<PhoneSheet>())
        sheet->object->Find<Button>()->clicked.Raise();
}

void DeedGame::SayYes() {
    if (sheetSeconds > 0)
        TheApp().Runner().Start(TapSheet(sheetSeconds));
    else
        PhoneSheet::AnswerNext({0});
}

bool DeedGame::HasSheet() {
    return TheApp().Find<PhoneSheet>() != nullptr;
}

// Each video ends when its sheet closes, and was watched to its end.
struct AdsInSheets : ReadyAds {
    AdsInSheets(const Ads& before, int& watched) : ReadyAds(before), watched(watched) {}
    void ShowVideo(const std::string&) override {
        PhoneSheet::Ask("", "", {"ID_PHONE_VIDEO_WATCH"}, App::Current().Runner().Bind([this](int) {
            ++watched;
            rewarded.Raise();
        }));
    }
    int& watched;
};

void DeedGame::GiveVideos() {
    Phone().ads = std::make_shared<AdsInSheets>(*Phone().ads, videos);
}

const std::vector<std::string>& DeedGame::Sent() {
    return static_cast<DirectHttp&>(*Phone().http).sent;
}

LocalBackend::Response DeedGame::Answer(const LocalBackend::Request& request) {
    ++answers;
    changes += request.method != "GET" && !request.target.starts_with("/sessions");
    if (requestsBeforeFault-- == 0)
        Backend()->AddFault(fault);
    return StartedGame::Answer(request);
}

} // namespace Kwy
