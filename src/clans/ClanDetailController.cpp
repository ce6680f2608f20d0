#include "base/Find.h"
#include "clans/ClanMemberList.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanWidgets.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "runtime/Helpers.h"
#include "ui/widgets/PagedList.h"

#include <algorithm>

// One clan and its members.
namespace Kwy {

REGISTER_COMPONENT(ClanMemberListController);

// The member whose profile is open, and his clan.
static const PerRun<ClanMemberInfo> shownMember;
static const PerRun<ClanInfoPtr> clanOfMember;

void ClanMemberListController::Wire(Wiring& w) {
    WIRE(rows, rowTemplate, ownColor, plainColor);
}

Object& ClanMemberListController::Row(std::size_t number) {
    if (number >= made.size())
        made.push_back(&rowTemplate.Make(*rows));
    return *made[number];
}

void ClanMemberListController::SetData(ClanInfoPtr clan) {
    const ClanMembers& members = *clan->Members;
    for (std::size_t i = 0; i < members.size(); ++i) {
        const ClanMemberInfo& member = members[i];
        Object& row = Row(i);
        row.SetActive(true);
        const bool isOwn = member.MemberID == *ClanSystem::myID;
        row.ById("ownLook")->SetActive(isOwn);
        row.ById("firstPlate")->SetActive(i == 0);
        Part<Text>(row, "memberRank").text = std::to_string(i + 1);
        Part<Text>(row, "memberRank").color = isOwn || i == 0 ? ownColor : plainColor;
        Part<Text>(row, "memberName").text = member.MemberName;
        Part<Text>(row, "memberName").color = isOwn ? ownColor : plainColor;
        Part<Text>(row, "memberTrophyCount").text = std::to_string(member.TrophyCount);
        Part<Text>(row, "memberTrophyCount").color = isOwn ? ownColor : plainColor;
        row.Get<Button>()->clicked = Bind([member, clan] {
            *shownMember = member;
            *clanOfMember = clan;
            ClanSystem::LoadMemberAndClanView(ClanView::MemberProfile, true, member.MemberID,
                                              member.ClanID);
        });
        if (Object* remove = row.ById("kickOutButton")) {
            remove->SetActive(KickOut && !isOwn);
            remove->Get<Button>()->clicked = Bind([this, member] { KickOut(member); });
        }
    }
    for (std::size_t i = members.size(); i < made.size(); ++i)
        if (made[i])
            made[i]->SetActive(false);
}

namespace {

class ClanDetailController : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(ClanLogo, ClanName, ClanDescription, ClanMembersCount, fansToJoin, JoinButton, details,
             status, memberList, kickOutPanel, playersName, playersFans);
        w.Action("Join", &ClanDetailController::Join);
        w.Action("Remove", &ClanDetailController::Remove);
        w.Action("Keep", &ClanDetailController::Keep);
    }

    void OnEnable() override {
        CloseKickOutPopup();
        Load();
    }
    void OnDisable() override { CloseKickOutPopup(); }

private:
    void Load() {
        clan = nullptr;
        details->SetActive(false);
        status->Wait(Bind([this] { Load(); }));
        const std::string id = ClanSystem::CurrentClanID();
        ClanContext::Current().ClanInfoGetter->GetClanInfo(
            id, Bind([this, id](ClanInfoPtr found) {
                if (id != ClanSystem::CurrentClanID())
                    return; // the player has opened another clan meanwhile
                if (found)
                    Show(std::move(found));
                else
                    status->Say("ID_CLANS_ERROR_SERVER_GETTING_CLAN_INFO",
                                Bind([this] { Load(); }));
            }));
    }

    void Show(ClanInfoPtr found) {
        clan = std::move(found);
        status->Clear();
        details->SetActive(true);
        ClanLogo->Show(clan->Info.LogoID);
        ClanName->text = clan->Info.ClanName;
        ClanDescription->text = clan->Info.Description;
        ClanMembersCount->text = std::to_string(clan->Members->size()) + "/" +
                                 std::to_string(ClanConstants::MAX_MEMBER_COUNT);
        fansToJoin->text = std::to_string(clan->Info.RequiredTrophies);
        JoinButton->SetActive(!ClanSystem::IsInClan());
        const bool isOwner = *ClanSystem::clanOwner && clan->ClanID == *ClanSystem::myClansID &&
                             ClanSystem::PreviousView() == ClanView::Chat;
        memberList->KickOut = nullptr;
        if (isOwner)
            memberList->KickOut =
                Bind([this](const ClanMemberInfo& member) { AskWhetherToRemove(member); });
        memberList->SetData(clan);
    }

    void Join() {
        const auto player = ClanContext::Current().PlayerInfoGetter;
        if (!clan) {
            ShowClanMessage("ID_CLANS_DETAIL_JOIN_FAIL_WAIT_FOR_MEMBERS_TO_BE_LOADED");
        } else if (int(clan->Members->size()) >= ClanConstants::MAX_MEMBER_COUNT) {
            ShowClanMessage("ID_CLANS_DETAIL_JOIN_FAIL_MAX_MEMBERS_ALLOWED");
        } else if (player->GetCurrentPlayerTrophyCount() < clan->Info.RequiredTrophies) {
            ShowClanMessage("ID_CLANS_DETAIL_JOIN_FAIL_NOT_ENOUGH_TROPHIES");
        } else {
            Helpers::ShowWaitingPopup(true);
            player->SetCurrentPlayerClanID(clan->ClanID, Bind([id = clan->ClanID](bool success) {
                                               Helpers::ShowWaitingPopup(false);
                                               if (success)
                                                   ClanSystem::LoadClanView(ClanView::Chat, false,
                                                                            id);
                                           }));
        }
    }

    // --- The owner removes a member

    void AskWhetherToRemove(const ClanMemberInfo& member) {
        memberToKick = member;
        playersName->text = member.MemberName;
        playersFans->text = std::to_string(member.TrophyCount);
        kickOutPanel->SetActive(true);
        *ClanSystem::CloseAdditionalPopup = Bind([this] { CloseKickOutPopup(); });
    }
    void CloseKickOutPopup() {
        if (kickOutPanel->IsActive())
            *ClanSystem::CloseAdditionalPopup = {};
        kickOutPanel->SetActive(false);
    }
    void Keep() { CloseKickOutPopup(); }
    void Remove() {
        CloseKickOutPopup();
        Helpers::ShowWaitingPopup(true);
        ClanContext::Current().PlayerInfoGetter->KickPlayer(memberToKick.MemberID,
                                                            Bind([this](bool) {
                                                                Helpers::ShowWaitingPopup(false);
                                                                Load();
                                                            }));
    }

    Ref<ClanBadge> ClanLogo;
    Ref<Text> ClanName, ClanDescription, ClanMembersCount, fansToJoin, playersName, playersFans;
    Ref<Object> JoinButton, details, kickOutPanel;
    Ref<ClanStatus> status;
    Ref<ClanMemberListController> memberList;
    ClanInfoPtr clan;
    ClanMemberInfo memberToKick;
};
REGISTER_COMPONENT(ClanDetailController);

class ClanMemberProfileController : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(clanLogo, clanName, memberName, trophyCount, place); }
    void OnEnable() override {
        if (const ClanInfoPtr& clan = *clanOfMember) {
            clanLogo->Show(clan->Info.LogoID);
            clanName->text = clan->Info.ClanName;
        }
        memberName->text = shownMember->MemberName;
        trophyCount->text = std::to_string(shownMember->TrophyCount);
        place->text = std::to_string(shownMember->MemberRank + 1);
    }

private:
    Ref<ClanBadge> clanLogo;
    Ref<Text> clanName, memberName, trophyCount, place;
};
REGISTER_COMPONENT(ClanMemberProfileController);

// The ranking of all clans by their fans.
class ClanScoreListElementView : public ClanRow {
public:
    void SetData(const Larkvane::UI::IGetNumber& element) override {
        const auto& clan = static_cast<const ClanScoreListElementData&>(element);
        id = clan.ClanID;
        const bool isOwn = id == *ClanSystem::myClansID;
        object->ById("ownLook")->SetActive(isOwn);
        Part<ClanBadge>(*object, "ClanLogoView").Show(clan.LogoID);
        Part<Text>(*object, "ClanRankView").text = std::to_string(clan.Number + 1);
        Part<Text>(*object, "ClanNameView").text = clan.ClanName;
        Part<Text>(*object, "ClanTrophyCountView").text = std::to_string(clan.TrophyCount);
    }
};
REGISTER_COMPONENT(ClanScoreListElementView);

class ClanVsClanLeaderboardController : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(LeaderboardEndsIn, ownClan, roomBelowOwn, list, status); }
    void OnCreate() override { wholeRoom = list->object->GetPlace(); }
    void OnEnable() override { Load(); }

private:
    void Load() {
        if (const ClanInfoPtr& clan = ClanMembership::LastSeen().info)
            ShowChestEnd(LeaderboardEndsIn, *clan);
        status->Wait(Bind([this] { Load(); }));
        const auto ranking = ClanContext::Current().LeaderboardService;
        ranking->GetSomeElements(
            ClanConstants::CLAN_LIST_COUNT_PER_SERVICE_REQUEST, 0,
            Bind([this, ranking](Larkvane::UI::ListPage best) {
                ShowOwnClan(best.value_or(std::vector<Larkvane::UI::ListElement>()));
                list->Init(ranking, false, 0, Bind([this](int count) {
                               if (count > 0)
                                   status->Clear();
                               else
                                   status->Say("ID_CLANS_ERROR_SERVER_GETTING_CLANS_SCORES",
                                               Bind([this] { Load(); }));
                           }));
            }));
    }

    // If the player's own clan is in the first part of the ranking, it is also above the list.
    void ShowOwnClan(const std::vector<Larkvane::UI::ListElement>& clans) {
        const auto own = FindWhere(clans, [](const auto& clan) {
            return static_cast<const ClanScoreListElementData&>(*clan).ClanID ==
                   *ClanSystem::myClansID;
        });
        const bool isThere = ClanSystem::IsInClan() && own;
        ownClan->object->SetActive(isThere);
        list->object->SetPlace(isThere ? roomBelowOwn->GetPlace() : wholeRoom);
        if (isThere)
            ownClan->SetData(*own);
    }

    Ref<Text> LeaderboardEndsIn;
    Ref<ClanScoreListElementView> ownClan;
    Ref<Object> roomBelowOwn;
    Place wholeRoom;
    Ref<Larkvane::UI::DynamicScrollerController> list;
    Ref<ClanStatus> status;
};
REGISTER_COMPONENT(ClanVsClanLeaderboardController);

} // namespace

} // namespace Kwy
