#include "clans/ClanChatMessages.h"
#include "clans/ClanMembership.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "runtime/Helpers.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

namespace Kwy {

namespace {

// The player's clan: its name and badge, its chat, and the button to leave it.
class ClanChatController : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(ClanLogoView, ClanName, ClanDescription, TrophiesCount, NextChestEnds, flag,
             ClanLocation, messages, status, header);
        w.Action("Leave", &ClanChatController::AskWhetherToLeave);
    }

    void OnEnable() override {
        if (std::exchange(clanShown, *ClanSystem::myClansID) != *ClanSystem::myClansID)
            messages->Forget();
        Load();
    }

private:
    void Load() {
        if (ClanMembership::LastSeen().info) {
            Show();
            return;
        }
        header->SetActive(false);
        status->Wait(Bind([this] { Load(); }));
        status->LookUpClan(Bind([this] { Show(); }), Bind([this] { Load(); }));
    }

    void Show() {
        const ClanInfo& clan = *ClanMembership::LastSeen().info;
        header->SetActive(true);
        ClanLogoView->Show(clan.Info.LogoID);
        ClanName->text = clan.Info.ClanName;
        ClanDescription->text = clan.Info.Description;
        TrophiesCount->text = std::to_string(clan.Info.RequiredTrophies);
        const Location& location = FindLocation(clan.Info.LocationID);
        ShowFlag(flag, location.name);
        ClanLocation->text = Helpers::GetLocalizedNationality(location.name);
        ShowChestEnd(NextChestEnds, clan);
        messages->Read(true);
    }

    void AskWhetherToLeave() {
        const Ref<ScreenManager> screens = ScreenManager::Instance();
        if (const auto popup = screens ? screens->ConfirmModal() : nullptr)
            popup->Setup(Localized("ID_CLAN_LEAVE_TITLE"), Localized("ID_CLAN_LEAVE_QUESTION"),
                         Localized("ID_CLANS_DETAIL_LEAVE"), Localized("ID_CLAN_STAY"),
                         Bind([this](bool leaves) {
                             if (leaves)
                                 Leave();
                         }));
    }

    void Leave() {
        Helpers::ShowWaitingPopup(true);
        ClanContext::Current().PlayerInfoGetter->CurrentPlayerLeavesClan(Bind([](bool success) {
            Helpers::ShowWaitingPopup(false);
            if (!success)
                return;
            ClanSystem::LoadView(ClanView::List);
        }));
    }

    Ref<ClanBadge> ClanLogoView;
    Ref<Text> ClanName, ClanDescription, TrophiesCount, NextChestEnds, ClanLocation;
    Ref<Image> flag;
    Ref<Object> header;
    Ref<ClanChatMessages> messages;
    Ref<ClanStatus> status;
    std::string clanShown; // the id of the shown clan
};
REGISTER_COMPONENT(ClanChatController);

} // namespace

} // namespace Kwy
