#include "base/Numbers.h"
#include "clans/ClanMembership.h"
#include "clans/ClanPacks.h"
#include "clans/ClanScreenController.h"
#include "clans/ClanWidgets.h"
#include "clans/MemberCopies.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPacks.h"
#include "clans/events/ClanEventPicture.h"
#include "clans/events/ClanEventRace.h"
#include "clans/events/ClanEventRiders.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "online/FacebookManager.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"
#include "team/OverdueClaims.h"

#include <algorithm>

// The clan's event: the player lends riders to his clan, picks five of them for a team, and rides
// one stage after the other until he loses.
namespace Kwy {

std::string ClanEventName(const ClanEventStaticData& event) {
    return event.EventName.starts_with("ID_") ? Localized(event.EventName) : event.EventName;
}

namespace {

struct Hero {
    std::string name, nationality, facebookId;
    int points = 0;
    bool isOwn = false;
};

std::vector<Hero> Heroes(const ClanEventData& event, const MemberProfiles& members) {
    std::vector<Hero> heroes;
    for (const auto& member : members) {
        const Value& properties = *member.Properties;
        Hero hero{TeamNameOf(member), properties["Nationality"].TextOr(""),
                  properties["FacebookId"].TextOr(""), event.PointsAcquiredThisEvent,
                  IsPlayer(member)};
        if (!hero.isOwn) {
            ClanEventHistoryData theirs;
            theirs.LoadFromJSONObject(
                Player::ReadInnerRecord(properties[PlayerProfile::CLAN_EVENT_STATE_SAVE_TAG]));
            const ClanEventData* same = theirs.Find(event.EventID);
            hero.points = same ? same->PointsAcquiredThisEvent : 0;
        }
        heroes.push_back(std::move(hero));
    }
    std::ranges::stable_sort(heroes,
                             [](const Hero& a, const Hero& b) { return a.points > b.points; });
    return heroes;
}

} // namespace

class ClanEventContributorsListRow : public Component {
public:
    void Setup(int place, const Hero& hero) {
        object->opacity = hero.points > 0 ? 1 : 0.5f;
        ownLook->SetActive(hero.isOwn);
        const auto write = [&](const Ref<Text>& label, const std::string& text) {
            label->text = text;
            label->color = hero.isOwn ? ownColor : plainColor;
        };
        write(rank, std::to_string(place));
        write(name, hero.name);
        write(points, std::to_string(hero.points));
        if (flag)
            ShowFlag(flag, hero.nationality);
        if (picture && std::exchange(shownId, hero.facebookId) != hero.facebookId)
            ShowPicture(hero.facebookId);
    }

protected:
    void Wire(Wiring& w) override {
        WIRE(ownLook, rank, name, points);
        WIRE_OPTIONAL(flag, picture);
        WIRE(ownColor, plainColor);
    }
    void OnCreate() override {
        if (picture)
            nobody = picture->sprite;
    }

private:
    // The one from the social network, if the member has linked it.
    void ShowPicture(const std::string& id) {
        picture->sprite = nobody;
        FacebookManager::Instance().LoadProfilePictureWithoutFacebookAPI(
            id, Bind([this, id](PicturePtr found) {
                if (id == shownId)
                    picture->sprite = found;
            }));
    }

    Ref<Object> ownLook;
    Ref<Text> rank, name, points;
    Ref<Image> flag, picture;
    Color ownColor, plainColor;
    PicturePtr nobody; // for players without one
    std::string shownId;
};
REGISTER_COMPONENT(ClanEventContributorsListRow);

// The members with the most points for the clan.
class ClanEventContributorsList : public Component {
public:
    void Setup(const std::vector<Hero>& heroes) {
        const std::size_t count =
            most > 0 ? std::min(heroes.size(), std::size_t(most)) : heroes.size();
        for (std::size_t i = 0; i < count; ++i) {
            if (i >= made.size())
                made.push_back(rowTemplate.Make(*rows).Get<ClanEventContributorsListRow>());
            made[i]->object->SetActive(true);
            made[i]->Setup(int(i) + 1, heroes[i]);
        }
        for (std::size_t i = count; i < made.size(); ++i)
            made[i]->object->SetActive(false);
    }

protected:
    void Wire(Wiring& w) override {
        WIRE(rows, rowTemplate);
        WIRE_OPTIONAL(most);
    }

private:
    Ref<Object> rows;
    Template rowTemplate;
    int most = 0; // how many are shown; 0: all
    std::vector<Ref<ClanEventContributorsListRow>> made;
};
REGISTER_COMPONENT(ClanEventContributorsList);

class ClanEventController : public Component, public ClanBackTaker {
public:
    bool TakeBack() override {
        const Object* shown = current.Get();
        if (stagePopup->IsActive()) {
            CloseStage();
            return true;
        }
        if (shown == beforeView.Get() && !ClanEventDataPlayer::Current().LastRaceWon) {
            ClanEventDataPlayer::Current().CurrentlySelectedTeamCyclistsIds.clear();
            ShowPicker();
            return true;
        }
        const bool isOpen = shown == assignView.Get() || shown == pickView.Get() ||
                            shown == beforeView.Get() || shown == heroesView.Get();
        if (isOpen)
            SetView(eventView);
        return isOpen;
    }

protected:
    void Wire(Wiring& w) override {
        WIRE(status, eventView, noEventView, lockedView, assignView, pickView, beforeView,
             claimView, heroesView, picture, eventNameLabel, timeLabels, dayLeftLabel, packs,
             noEventLabel, nextEventTimer, topHeroes, badges, heroesLabels, allHeroes,
             attemptsLabel, attempts, attemptsRoom, noRidersLabel, lendHint, assignButton,
             playButton, playIcon, readyColor, restingColor, staminaCostLabels, assignRoom,
             assignTemplate, pickRoom, pickTemplate, beforeRoom, stageRoom, stageTemplate,
             totalPower, places, stagePopup, beforeRiders, claimPack, claimPackName);
        w.Action("OpenAssign", &ClanEventController::OpenAssign);
        w.Action("AssignAll", &ClanEventController::AssignAll);
        w.Action("Play", &ClanEventController::Play);
        w.Action("OpenStage", &ClanEventController::OpenStage);
        w.Action("CloseStage", &ClanEventController::CloseStage);
        w.Action("Start", &ClanEventController::Launch);
        w.Action("OpenHeroes", &ClanEventController::OpenHeroes);
        w.Action("ClaimReward", &ClanEventController::ClaimReward);
    }

    void OnEnable() override {
        isEntered = false;
        SetView(nullptr);
        today = ServerTime::Now().Date();
        ClaimWhatIsDone({}); // claims finished trainings, which make the riders stronger
        if (ClanMembership::LastSeen().info)
            Show();
        else
            status->Wait(Bind([this] { Look(); }));
        if (!ClanMembership::WasSeenLately())
            Look();
    }

    void OnUpdate() override {
        ShowTimes();
        const ClanEventStaticData* data = event.StaticData();
        const DateTime now = ServerTime::Now();
        if (!data) {
            if (nextEventStartDate <= now && std::exchange(nextEventStartDate, {}) != DateTime())
                Look(); // the event has begun meanwhile
            return;
        }
        // The event has ended, or a new day with new attempts has begun, while the view was open.
        const bool isNewDay = std::exchange(today, now.Date()) != now.Date();
        if ((data->EndTime < now && current != claimView && !wasEndSeen) || isNewDay) {
            wasEndSeen = true;
            ClanEventDataPlayer::Current().ResetDaily();
            Look();
        }
        if (ridersList && ridersList->object->IsActive())
            totalPower->text = std::to_string(ridersList->GetTotalPower());
    }

private:
    void Look() {
        status->LookUpClan(Bind([this] {
                               Show();
                               ShowTimes(); // the answer comes after this frame's update
                           }),
                           Bind([this] { Look(); }));
    }

    void ShowTimes() {
        const ClanEventStaticData* data = event.StaticData();
        const DateTime now = ServerTime::Now();
        if (!data) {
            nextEventTimer->object->SetActive(nextEventStartDate > now);
            nextEventTimer->text = Helpers::GetTimeLeftString(nextEventStartDate - now);
            return;
        }
        for (const Ref<Text>& label : timeLabels)
            label->text = Helpers::GetTimeLeftString(std::max(TimeSpan(), data->EndTime - now));
        const DateTime midnight = now.Date() + TimeSpan::FromDays(1);
        dayLeftLabel->text = Helpers::GetTimeLeftString(std::min(midnight, data->EndTime) - now);
    }

    void SetView(const Ref<Object>& view) {
        current = view;
        CloseStage();
        for (const auto& each : {eventView, noEventView, lockedView, assignView, pickView,
                                 beforeView, claimView, heroesView})
            each->SetActive(each == view);
    }

    void Show() {
        status->Clear();
        const ClanMembership::Clan& clan = ClanMembership::LastSeen();
        ClanEventHistoryData& events = ClanEventHistoryData::Current();
        CloseLostEvents();
        const ClanEventData* claimable = events.GetClanEventWhereThereIsSomethingToClaim();
        const ClanEventData* shown = claimable ? claimable : events.RunningEvent();
        if (!shown) {
            event = {};
            ShowNoEvent();
            return;
        }
        const bool isAnother = event.EventID != shown->EventID;
        event = *shown;
        wasEndSeen = false;
        const ClanEventStaticData& data = *event.StaticData();
        eventNameLabel->text = clan.info->Info.ClanName + " - " + ClanEventName(data);
        ShowClanEventPicture(picture, data.TabBGLink, ClanEventPictureSlot::TAB);
        for (const Ref<ClanBadge>& badge : badges)
            badge->Show(clan.info->Info.LogoID);
        for (const Ref<Text>& label : heroesLabels)
            label->text = Localized("ID_CLAN_EVENT_CONTRIBUTORS", {clan.info->Info.ClanName});
        const std::vector<Hero> heroes = Heroes(event, clan.members);
        topHeroes->Setup(heroes);
        for (const Ref<ClanEventContributorsList>& list : allHeroes)
            list->Setup(heroes);
        if (claimable) {
            ShowPack(claimPack, event.GetReachedPackName());
            claimPackName->text = PackName(event.GetReachedPackName());
            SetView(claimView);
            return;
        }
        if (event.JoinedClanAfterEventStarted) {
            SetView(lockedView);
            return;
        }
        if (!std::exchange(isEntered, true))
            Phone::Current().analytics->Design("Club:ClubEvent:Enter");
        packs->Setup(event);
        ShowAttempts();
        // A player who is busy with his riders keeps that view, unless another event has begun.
        if (!current || isAnother || current == noEventView || current == lockedView ||
            current == claimView)
            SetView(eventView);
    }

    void ShowNoEvent() {
        nextEventStartDate = {};
        for (const auto& next : GameDataManager::Instance().ClanEventsStaticDataList)
            if (next.StartTime > ServerTime::Now()) {
                nextEventStartDate = next.StartTime;
                break;
            }
        noEventLabel->text = Localized(nextEventStartDate > ServerTime::Now()
                                           ? "ID_CLAN_EVENT_NO_EVENT_AT_THE_MOMENT_TIMER"
                                           : "ID_CLAN_EVENT_NO_EVENT_AT_THE_MOMENT");
        SetView(noEventView);
    }

    void ShowAttempts() {
        const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
        const int most = ClanEventDataPlayer::GetMaxAttemptsCount();
        const int left = std::max(0, most - player.Attempts);
        const bool isAssigned = !player.AssignedCyclistsIds.empty();
        // A team that has won may ride the next stage without a new attempt.
        const bool rideOn = player.HasTeam() && player.LastRaceWon;
        const bool mayPlay = rideOn || (player.IsPlayPossible() && player.AreCyclistsAvailable());
        lendHint->SetActive(!isAssigned);
        attemptsRoom->SetActive(isAssigned);
        attemptsLabel->text = std::to_string(left) + " / " + std::to_string(most);
        for (std::size_t i = 0; i < attempts.size(); ++i) {
            attempts[i]->SetActive(int(i) < most);
            attempts[i]->ById("left")->SetActive(int(i) < left);
        }
        noRidersLabel->object->SetActive(isAssigned && !mayPlay);
        noRidersLabel->text =
            Localized(player.IsPlayPossible() ? "ID_CLAN_EVENT_NO_CYCLISTS_AVAILABLE"
                                              : "ID_CLAN_EVENT_ALL_ATTEMPTS_USED");
        assignButton->object->SetActive(!isAssigned);
        playButton->object->SetActive(isAssigned);
        playButton->interactable = mayPlay;
        playIcon->color = mayPlay ? readyColor : restingColor;
        for (Text* text : playButton->object->FindAll<Text>())
            text->color = playIcon->color;
        for (const Ref<Text>& label : staminaCostLabels)
            label->text = std::to_string(ClanEventRace::StaminaCost());
    }

    // --- Lending riders, once in each event

    void OpenAssign() {
        SetView(assignView);
        if (!ridersList)
            ridersList = assignTemplate.Make(*assignRoom).Get<ClanEventRidersList>();
        ridersList->BeginAnew();
    }

    void AssignAll() {
        ClanEventHistoryData& events = ClanEventHistoryData::Current();
        ClanEventData* running = events.Find(event.EventID);
        ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
        const int power = ridersList->GetTotalPower();
        if (!running || power <= 0 || !player.AssignedCyclistsIds.empty())
            return;
        std::vector<int> ids;
        for (const CyclistDataPtr& rider : ridersList->currentCyclistsData)
            ids.push_back(rider->CyclistId());
        running->AddPoints(power);
        player.SetCyclistsAssigned(ids);
        events.SaveAll(true);
        Analytics& analytics = *Phone::Current().analytics;
        analytics.Design("Club:ClubEvent:AssignedPoints", power);
        analytics.Design("Club:ClubEvent:AssignedPossibleTeams",
                         double(ids.size() / ClanEventDataPlayer::RIDERS_IN_A_TEAM));
        SetView(eventView);
        Show();
    }

    // --- The team of five

    void Play() {
        if (ClanEventDataPlayer::Current().HasTeam())
            ShowBefore();
        else
            ShowPicker();
    }

    void ShowPicker() {
        SetView(pickView);
        if (!picker) {
            picker = pickTemplate.Make(*pickRoom).Get<ClanEventSelectRidersForGameplay>();
            picker->Changed = Bind([this] { PickChanged(); });
        }
        picker->ResetData();
        picker->updateCardPage();
        ShowPlaces(places);
    }

    void OpenStage() {
        stagePopup->SetActive(true);
        MakeStage(*stageRoom);
    }
    void CloseStage() { stagePopup->SetActive(false); }

    void PickChanged() {
        ShowPlaces(places);
        if (ClanEventDataPlayer::Current().HasTeam())
            ShowBefore();
    }

    void ShowPlaces(const std::vector<Ref<ClanEventSelectedCyclistView>>& shown) {
        const std::vector<int>& team =
            ClanEventDataPlayer::Current().CurrentlySelectedTeamCyclistsIds;
        const auto sendHome = Bind([this](int id) {
            ClanEventSelectRidersForGameplay::Pick(id);
            picker->updateCardPage();
            PickChanged();
        });
        for (std::size_t i = 0; i < shown.size(); ++i)
            shown[i]->Setup(i < team.size() ? FindCyclistStaticData(team[i]) : nullptr,
                            current == pickView ? sendHome : Callback<void(int)>());
    }

    // Rarely shown parts are created when they are needed. Creating all at once would take more
    // than a frame.
    void MakeStage(Object& room) {
        if (room.Children().empty())
            stageTemplate.Make(room);
    }

    void ShowBefore() {
        SetView(beforeView);
        MakeStage(*beforeRoom);
        ShowPlaces(beforeRiders);
    }

    void Launch() { ClanEventRace::Launch(); }
    void OpenHeroes() { SetView(heroesView); }

    static void CloseEvent(ClanEventData& ended) {
        ended.RewardClaimed = true;
        Analytics& analytics = *Phone::Current().analytics;
        analytics.Design("Club:ClubEvent:Points", ended.PointsAcquiredThisEvent);
        analytics.Design("Club:ClubEvent:Attempts", ClanEventDataPlayer::Current().Attempts);
    }

    // Closes events in which the clan has won no pack.
    static void CloseLostEvents() {
        ClanEventHistoryData& events = ClanEventHistoryData::Current();
        bool isAnyClosed = false;
        for (ClanEventData& one : events.History) {
            const bool isLost = one.StaticData() && one.GetReachedPackIndex() == 0 &&
                                one.EndTime() < ClanMembership::LastSeen().asked;
            if (!isLost || one.RewardClaimed || one.JoinedClanAfterEventStarted)
                continue;
            CloseEvent(one);
            isAnyClosed = true;
        }
        if (isAnyClosed)
            events.SaveAll(true);
    }

    void ClaimReward() {
        ClanEventHistoryData& events = ClanEventHistoryData::Current();
        ClanEventData* claimable = events.GetClanEventWhereThereIsSomethingToClaim();
        if (!claimable)
            return;
        const int tier = claimable->GetReachedPackIndex();
        // In the same frame, so that both are saved together.
        CloseEvent(*claimable);
        GiveClanPack(claimable->GetReachedPackName(), "ClanEvent_" + claimable->EventID,
                     "ClubEvent");
        events.SaveAll(true);
        Analytics& analytics = *Phone::Current().analytics;
        analytics.Design("Club:ClubEvent:Claimed");
        analytics.Design("Club:ClubEvent:ClaimedPackIndex", tier);
        analytics.Design("Club:ClubEvent:ClaimedPack_" + std::to_string(tier));
        SetView(nullptr);
        Look();
    }

    Ref<ClanStatus> status;
    Ref<Object> current, eventView, noEventView, lockedView, assignView, pickView, beforeView,
        claimView, heroesView, attemptsRoom, lendHint, stagePopup, assignRoom, pickRoom, beforeRoom,
        stageRoom;
    Template assignTemplate, pickTemplate, stageTemplate;
    Color readyColor, restingColor; // of what is on the button
    Ref<Image> playIcon, picture, claimPack;
    Ref<Text> eventNameLabel, dayLeftLabel, attemptsLabel, noRidersLabel, totalPower, claimPackName,
        noEventLabel, nextEventTimer;
    Ref<ClanEventPacks> packs;
    std::vector<Ref<Text>> timeLabels, heroesLabels, staminaCostLabels;
    std::vector<Ref<Object>> attempts;
    std::vector<Ref<ClanEventSelectedCyclistView>> places, beforeRiders;
    std::vector<Ref<ClanBadge>> badges;
    Ref<ClanEventContributorsList> topHeroes;
    std::vector<Ref<ClanEventContributorsList>> allHeroes;
    Ref<Button> assignButton, playButton;
    Ref<ClanEventRidersList> ridersList;
    Ref<ClanEventSelectRidersForGameplay> picker;
    ClanEventData event;
    DateTime today, nextEventStartDate;
    bool wasEndSeen = false, isEntered = false;
};
REGISTER_COMPONENT(ClanEventController);

} // namespace Kwy
