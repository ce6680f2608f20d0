#include "base/Random.h"
#include "base/Texts.h"
#include "clans/ClanMembership.h"
#include "clans/ClanSearch.h"
#include "clans/ClanServices.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "ui/widgets/Carousels.h"

// The view in which a player founds a clan.
namespace Kwy {

namespace {

using namespace ClanConstants;

constexpr double SECONDS_UNTIL_NEXT_TRY = 2;

// The badge that he has chosen, or a random one.
const PerRun<int> chosenLogo{-1};

class CreateClan : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(clanNameInput, clanDescriptionInput, clanLogo, flag, countryLabel,
             requiredTrophiesCarousel, clanCreationButton, clanCreationPrice, readyColor,
             restingColor);
        w.Action("Create", &CreateClan::Create);
    }

    void OnCreate() override {
        clanNameInput->limit = 24;
        clanDescriptionInput->limit = 120;
        clanCreationPrice->text = std::to_string(CLAN_CREATION_PRICE);
        requiredTrophiesCarousel->SetLimits(0, CLAN_REQUIRED_TROPHIES_MAX,
                                            CLAN_REQUIRED_TROPHIES_INCREMENT);
    }

    void OnUpdate() override {
        const auto logos = ClanContext::Current().LogoGetter;
        if (*chosenLogo < 0 && logos->GetLogoCount() > 0)
            *chosenLogo = Random().Between(0, logos->GetLogoCount() - 1);
        if (shownLogo != *chosenLogo || *chosenLogo < 0)
            clanLogo->Show(shownLogo = std::max(0, *chosenLogo));
        if (shownLocation == ChosenLocation())
            return;
        shownLocation = ChosenLocation();
        const Location& location = FindLocation(shownLocation);
        ShowFlag(flag, location.name);
        countryLabel->text = Helpers::GetLocalizedNationality(location.name);
    }

    void OnDisable() override { LetTry(true); }

private:
    void LetTry(bool mayTry) {
        clanCreationButton->interactable = mayTry;
        for (Text* text : clanCreationButton->object->FindAll<Text>())
            text->color = mayTry ? readyColor : restingColor;
    }

    void Create() {
        const std::string name = UpperCase(Trim(clanNameInput->text));
        const std::string description = Trim(clanDescriptionInput->text);
        // Everything that is missing is reported before the clan is founded, also the coins.
        const char* missing =
            name.empty()          ? "ID_CLANS_CREATION_NO_NAME_WARNING"
            : description.empty() ? "ID_CLANS_CREATION_NO_DESCRIPTION_WARNING"
            : ClanContext::Current().PlayerInfoGetter->GetCurrentPlayerCurrency() <
                    CLAN_CREATION_PRICE
                ? "ID_CLANS_CREATION_FAIL_NOT_ENOUGH_CURRENCY"
                : nullptr;
        if (missing) {
            ShowClanMessage(missing);
            return;
        }
        LetTry(false);
        AfterReal(SECONDS_UNTIL_NEXT_TRY, Bind([this] { LetTry(true); }));
        Helpers::ShowWaitingPopup(true);
        ClanContext::Current().CreateService->TryToCreateAClan(
            {name, std::max(0, *chosenLogo), description,
             requiredTrophiesCarousel->CurrentElement(), ChosenLocation()},
            Bind([](std::string clanId) {
                if (clanId.empty())
                    Helpers::ShowWaitingPopup(false);
                else
                    Pay(clanId);
            }));
    }

    // The clan exists now, so its price is owed from this frame on.
    static void Pay(const std::string& clanId) {
        const PlayerInventory& owner = PlayerInventory::Instance();
        Player::Owe({"ClanCreation_" + clanId,
                     {},
                     {{CLAN_COST_CURRENCY_KEY, CLAN_CREATION_PRICE}},
                     "ClanCreation",
                     clanId},
                    owner.Bind([clanId](Player::Payment payment) {
                        Helpers::ShowWaitingPopup(false);
                        if (payment != Player::Payment::REFUSED)
                            return;
                        // The coins have been spent on another phone meanwhile.
                        *ClanSystem::myClansID = clanId;
                        ClanContext::Current().PlayerInfoGetter->CurrentPlayerLeavesClan({});
                        ShowClanMessage("ID_CLANS_ERROR_SERVER_SETTING_CURRENCY");
                    }));
    }

    Ref<InputField> clanNameInput, clanDescriptionInput;
    Ref<ClanBadge> clanLogo;
    Ref<Image> flag;
    Ref<Text> countryLabel, clanCreationPrice;
    Ref<Larkvane::UI::TwoButtonsRangeCarousel> requiredTrophiesCarousel;
    Ref<Button> clanCreationButton;
    Color readyColor, restingColor; // of what is on the button
    std::string shownLocation;
    int shownLogo = -1;
};
REGISTER_COMPONENT(CreateClan);

// All badges, to choose one for a new clan.
class ClanLogoSelection : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(buttons, buttonTemplate, status); }
    void OnEnable() override { Load(); }

private:
    void Load() {
        status->Wait(Bind([this] { Load(); }));
        ClanContext::Current().LogoGetter->LoadLogos(Bind([this](bool success) {
            if (success)
                Show();
            else
                status->Say("ID_CLANS_ERROR_SERVER_LOADING_LOGOS", Bind([this] { Load(); }));
        }));
    }

    void Show() {
        status->Clear();
        const int count = ClanContext::Current().LogoGetter->GetLogoCount();
        for (int logo = made; logo < count; ++logo) {
            Object& button = buttonTemplate.Make(*buttons);
            Part<ClanBadge>(button, "badge").Show(logo);
            button.Get<Button>()->clicked = Bind([logo] {
                *chosenLogo = logo;
                ClanSystem::CloseView(ClanView::LogoSelection);
            });
        }
        made = std::max(made, count);
    }

    Ref<Object> buttons;
    Template buttonTemplate;
    Ref<ClanStatus> status;
    int made = 0;
};
REGISTER_COMPONENT(ClanLogoSelection);

} // namespace

WHEN_PAID("ClanCreation") {
    const std::string clanId = reward.note.TextOr("");
    // A look at the clan may have shown already that he belongs to it.
    if (!PlayerProfile::Instance().IsPlayerInClan())
        ClanMembership::Joined(clanId, true);
    *ClanSystem::myClansID = clanId; // after a start it is unknown until the first look
    Neighbours::RefreshTopBar();
    Phone::Current().analytics->Resource(Analytics::Flow::SINK, Globals::SOFT_KEY,
                                         CLAN_CREATION_PRICE, "Club", "Creation");
    // The founder's first message, so that the chat is not empty.
    ClanContext::Current().ChatService->SetNewMessage(Localized("ID_CLANS_CHAT_WELCOME_MESSAGE"),
                                                      {});
    if (ClanSystem::CurrentView() == ClanView::Create)
        ClanSystem::LoadView(ClanView::Chat);
    co_return;
}

} // namespace Kwy
