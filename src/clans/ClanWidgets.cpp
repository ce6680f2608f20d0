#include "clans/ClanWidgets.h"

#include "base/Clock.h"
#include "base/Find.h"
#include "base/Texts.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ClanLoadSceneButton);
REGISTER_COMPONENT(ClanCloseSceneButton);
REGISTER_COMPONENT(ClanBadge);
REGISTER_COMPONENT(ClanStatus);

// --- Buttons

void ClanLoadSceneButton::Wire(Wiring& w) {
    WIRE(view);
    WIRE_OPTIONAL(additive, chosenLook, otherLook, badge, badgeLabel);
}

void ClanLoadSceneButton::OnCreate() {
    object->Get<Button>()->clicked = Bind([this] {
        if (additive)
            ClanSystem::LoadClanView(view, true, *ClanSystem::myClansID);
        else if (ClanSystem::CurrentView() != view)
            ClanSystem::LoadView(view);
    });
}

void ClanLoadSceneButton::OnEnable() {
    if (!badge)
        return;
    ShowBadge();
    Every(1, Bind([this] { ShowBadge(); }));
}

void ClanLoadSceneButton::ShowBadge() {
    const int waiting = WaitingBehind(view);
    badge->SetActive(waiting > 0);
    badgeLabel->text = std::to_string(waiting);
}

void ClanLoadSceneButton::SetChosen(bool chosen) {
    chosenLook->SetActive(chosen);
    otherLook->SetActive(!chosen);
}

void ClanCloseSceneButton::OnCreate() {
    object->Get<Button>()->clicked = Bind([] { ClanSystem::CloseView(ClanSystem::CurrentView()); });
}

void WhenEntered(InputField& field, Callback<> act) {
    field.ended.Add(field.Bind([act](std::string) {
        if (!App::Current().Input().IsPressed())
            act();
    }));
}

// --- Badges

void ClanBadge::Show(int logo) {
    shown = logo;
    Image& image = *object->Get<Image>();
    const auto logos = ClanContext::Current().LogoGetter;
    image.sprite = logos->GetLogo(logo);
    image.visible = image.sprite != nullptr;
    if (logos->GetLogoCount() == 0)
        logos->LoadLogos(Bind([this](bool success) {
            if (success)
                Show(shown);
        }));
}

void ClanBadge::OnEnable() {
    if (shown >= 0)
        Show(shown);
}

// --- The waiting wheel

constexpr double SECONDS_UNTIL_WHEEL = 0.3, LONGEST_WAIT = 30;

void ClanStatus::Wire(Wiring& w) {
    WIRE(wheel, sentence, caption, button);
}

void ClanStatus::Wait(Callback<> again) {
    Clear();
    object->SetActive(true);
    isWaiting = true;
    Start(turning, Turn(std::move(again)));
}

Task ClanStatus::Turn(Callback<> again) {
    co_await RealSeconds(SECONDS_UNTIL_WHEEL);
    wheel->SetActive(isWaiting);
    co_await RealSeconds(LONGEST_WAIT - SECONDS_UNTIL_WHEEL);
    if (isWaiting)
        Say("ID_CLAN_NO_ANSWER", again);
}

void ClanStatus::Say(const char* localizationId, Callback<> action, const char* captionId) {
    isWaiting = false;
    wheel->SetActive(false);
    object->SetActive(true);
    sentence->text = Localized(localizationId);
    sentence->object->SetActive(true);
    button->object->SetActive(bool(action));
    caption->text = Localized(captionId);
    button->clicked = Bind([action] { action(); });
}

void ClanStatus::LookUpClan(Callback<> show, Callback<> again) {
    ClanMembership::LookUp(
        Bind([this, show, again](const ClanMembership::Clan& clan, bool isAnswered) {
            if (clan.info)
                show();
            else if (isAnswered)
                ClanSystem::LoadView(ClanView::List); // the player was removed
            else
                Say("ID_CLANS_ERROR_SERVER_GETTING_CLAN_INFO", again);
        }));
}

void ClanStatus::Clear() {
    turning.Stop();
    wheel->SetActive(false);
    sentence->object->SetActive(false);
    button->object->SetActive(false);
    object->SetActive(false);
}

// --- Countries

const std::vector<Location>& AllLocations() {
    static const std::vector<Location> locations = {{"ad", "ANDORRA"},
                                                    {"au", "AUSTRALIA"},
                                                    {"at", "AUSTRIA"},
                                                    {"az", "AZERBAIJAN"},
                                                    {"by", "BELARUS"},
                                                    {"be", "BELGIUM"},
                                                    {"br", "BRAZIL"},
                                                    {"bg", "BULGARIA"},
                                                    {"ca", "CANADA"},
                                                    {"cl", "CHILE"},
                                                    {"cn", "CHINA"},
                                                    {"co", "COLOMBIA"},
                                                    {"hr", "CROATIA"},
                                                    {"cu", "CUBA"},
                                                    {"cy", "CYPRUS"},
                                                    {"cz", "CZECH_REPUBLIC"},
                                                    {"kp", "NORTH_KOREA"},
                                                    {"dk", "DENMARK"},
                                                    {"do", "DOMINICAN_REPUBLIC"},
                                                    {"ec", "ECUADOR"},
                                                    {"eg", "EGYPT"},
                                                    {"ee", "ESTONIA"},
                                                    {"fi", "FINLAND"},
                                                    {"fr", "FRANCE"},
                                                    {"ge", "GEORGIA"},
                                                    {"de", "GERMANY"},
                                                    {"gr", "GREECE"},
                                                    {"hu", "HUNGARY"},
                                                    {"in", "INDIA"},
                                                    {"it", "ITALY"},
                                                    {"jp", "JAPAN"},
                                                    {"kz", "KAZAKHSTAN"},
                                                    {"lv", "LATVIA"},
                                                    {"li", "LIECHTENSTEIN"},
                                                    {"lt", "LITHUANIA"},
                                                    {"lu", "LUXEMBOURG"},
                                                    {"mx", "MEXICO"},
                                                    {"md", "MOLDOVA"},
                                                    {"mz", "MOZAMBIQUE"},
                                                    {"nl", "NETHERLANDS"},
                                                    {"nz", "NEW_ZELAND"},
                                                    {"no", "NORWAY"},
                                                    {"om", "OMAN"},
                                                    {"pe", "PERU"},
                                                    {"ph", "PHILIPPINES"},
                                                    {"pl", "POLAND"},
                                                    {"pt", "PORTUGAL"},
                                                    {"qa", "QUATAR"},
                                                    {"kr", "SOUTH_KOREA"},
                                                    {"ro", "ROMANIA"},
                                                    {"ru", "RUSSIA"},
                                                    {"sg", "SINGAPORE"},
                                                    {"sk", "SLOVAKIA"},
                                                    {"si", "SLOVENIA"},
                                                    {"za", "SOUTH_AFRICA"},
                                                    {"es", "SPAIN"},
                                                    {"se", "SWEDEN"},
                                                    {"ch", "SWITZERLAND"},
                                                    {"mk", "MACEDONIA"},
                                                    {"tr", "TURKEY"},
                                                    {"ua", "UKRAINE"},
                                                    {"ae", "UNITED_ARAB_EMIRATES"},
                                                    {"en", "GREAT_BRITAIN"},
                                                    {"us", "USA"},
                                                    {"ve", "VENEZUELA"}};
    return locations;
}

const Location& FindLocation(std::string_view id) {
    const auto find = [](std::string_view wanted) {
        return std::ranges::find_if(
            AllLocations(), [wanted](const Location& location) { return location.id == wanted; });
    };
    const auto found = find(id == "gb" || id == "uk" ? "en" : id);
    return found == AllLocations().end() ? *find("fr") : *found;
}

const Location& OwnLocation() {
    return FindLocation(LowerCase(Phone::Current().device->Region()));
}

std::string FormatUtils::GetRemainingTime(DateTime time) {
    const TimeSpan left = time - DeviceClock::LocalNow();
    const double hours = left.TotalSeconds() / 3600;
    const auto [number, unit] = hours < 1    ? std::pair(hours * 60, "ID_CLANS_MINUTES")
                                : hours < 24 ? std::pair(hours, "ID_CLANS_HOURS")
                                             : std::pair(hours / 24, "ID_CLANS_DAYS");
    return std::to_string(int(number)) + " " + Localized(unit);
}

void ShowChestEnd(const Ref<Text>& label, const ClanInfo& clan) {
    label->object->SetActive(clan.NextChestInfo.has_value());
    if (clan.NextChestInfo)
        label->text = Localized("ID_CLANS_ENDS_IN") + " " +
                      FormatUtils::GetRemainingTime(clan.NextChestInfo->TimeLimit);
}

void ClanRow::OnCreate() {
    object->Get<Button>()->clicked =
        Bind([this] { ClanSystem::LoadClanView(ClanView::Detail, true, id); });
}

// Other players write into their own profiles, and this text becomes the name of a picture. So only
// known flags are shown.
void ShowFlag(const Ref<Image>& image, const std::string& nationality) {
    const auto& flags = GameDataManager::Instance().FlagsStaticDataList;
    const bool isKnown = Contains(flags, nationality);
    SpriteLoader::LoadSprite(image, "flagssmall-gfx", isKnown ? nationality : "FRANCE");
}

} // namespace Kwy

namespace Larkvane::Social {
REGISTER_COMPONENT(LocationCarousel);
}
