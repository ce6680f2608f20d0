#include "clans/ClanMembership.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Helpers.h"

namespace Kwy {

namespace {

// The player's clan on his own page, with a button that opens it.
class PlayerClanFact : public Component {
protected:
    void Wire(Wiring& w) override {
        w("clanBadge", badge);
        w("clanLabel", name);
        w("sinceLabel", since);
        w.Action("OpenClans", &PlayerClanFact::OpenClans);
    }

    void OnEnable() override {
        const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
        if (!menu || !menu->HasScreen(KWYScreenManager::ClanScreen)) {
            object->SetActive(false);
            return;
        }
        Show();
        if (ClanMembership::IsMember() && !ClanMembership::LastSeen().info)
            ClanMembership::LookUp(Bind([this](const ClanMembership::Clan&, bool) { Show(); }));
    }

private:
    void Show() {
        const bool isMember = ClanMembership::IsMember();
        const ClanInfoPtr clan = isMember ? ClanMembership::LastSeen().info : nullptr;
        badge->object->SetActive(clan != nullptr);
        since->object->SetActive(clan != nullptr);
        name->text = clan ? clan->Info.ClanName : isMember ? "" : Localized("ID_PLAYER_FIND_CLAN");
        if (!clan)
            return;
        badge->Show(clan->Info.LogoID);
        since->text = Helpers::DateTimeToString(PlayerProfile::Instance().GetClanJoinDate(), true);
    }

    void OpenClans() {
        if (ClanMembership::IsMember())
            ClanSystem::LoadView(ClanView::Chat);
        KWYScreenManager::Instance()->topUI->ClubButtonTapped();
    }

    Ref<ClanBadge> badge;
    Ref<Text> name, since;
};
REGISTER_COMPONENT(PlayerClanFact);

} // namespace

} // namespace Kwy
