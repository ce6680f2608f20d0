#pragma once

#include "base/Dates.h"
#include "clans/ClanSystem.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "ui/widgets/Carousels.h"
#include "ui/widgets/ListService.h"

#include <string>

// Small widgets for the views of the clans.
namespace Kwy {

struct ClanInfo;

template <>
struct EnumNames<ClanView> {
    static constexpr std::pair<std::string_view, ClanView> ALL[] = {
        {"List", ClanView::List},
        {"Chat", ClanView::Chat},
        {"AdvancedSearch", ClanView::AdvancedSearch},
        {"Detail", ClanView::Detail},
        {"MemberProfile", ClanView::MemberProfile},
        {"Create", ClanView::Create},
        {"Progress", ClanView::Progress},
        {"LogoSelection", ClanView::LogoSelection},
        {"LocationSelection", ClanView::LocationSelection},
        {"VsClanLeaderboard", ClanView::VsClanLeaderboard},
        {"Market", ClanView::Market},
        {"Event", ClanView::Event}};
};

// Opens a view: put it beside a Button, with `view="Market"`. Its badge shows how many things wait
// there.
class ClanLoadSceneButton : public Component {
public:
    ClanView view = ClanView::None;
    bool additive = false;
    void SetChosen(bool chosen); // for tabs, which look different when chosen

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;

private:
    void ShowBadge();
    Ref<Object> chosenLook, otherLook, badge;
    Ref<Text> badgeLabel;
};

// The number of things in a view that the player can claim or begin.
int WaitingBehind(ClanView view);

// Closes the view on top.
class ClanCloseSceneButton : public Component {
protected:
    void OnCreate() override;
};

// Shows a clan's badge on the image beside it, as soon as the badges are loaded.
class ClanBadge : public Component {
public:
    void Show(int logo);

protected:
    void OnEnable() override;

private:
    int shown = -1;
};

// Shown while a view has no data: a waiting wheel, or a sentence with a button.
class ClanStatus : public Component {
public:
    // The wheel shows after a moment, so that it doesn't flash before quick answers. After half a
    // minute a sentence offers another try.
    void Wait(Callback<> again);
    void Say(const char* localizationId, Callback<> button = {}, const char* caption = "ID_RETRY");
    void Clear();
    // Reads the player's clan again, for a view that shows it.
    void LookUpClan(Callback<> show, Callback<> again);

protected:
    void Wire(Wiring& w) override;

private:
    Task Turn(Callback<> again);
    Ref<Object> wheel;
    Ref<Text> sentence, caption;
    Ref<Button> button;
    TaskHandle turning;
    bool isWaiting = false;
};

// Countries as the clans use them: the backend's two letters, and the name of the flag.
struct Location {
    const char *id, *name;
};
const Location& FindLocation(std::string_view id); // France for an unknown one
const std::vector<Location>& AllLocations();       // mostly in the order of their English names
const Location& OwnLocation();                     // the country of the phone
inline std::string TextOfElement(const Location& location) {
    return location.name;
}
void ShowFlag(const Ref<Image>& image, const std::string& nationality); // France for an unknown one

// Calls on ENTER, or "done" on a phone, but not when the player only taps elsewhere.
void WhenEntered(InputField& field, Callback<> act);

// The time until then by the device's clock, in its largest unit: "23 h".
namespace FormatUtils {
std::string GetRemainingTime(DateTime time);
}

// "Ends in 23 h" on a label, which hides when the clan has no such goal.
void ShowChestEnd(const Ref<Text>& label, const ClanInfo& clan);

// A list's row for a clan. A tap opens the clan.
class ClanRow : public Larkvane::UI::BScrollElementView {
protected:
    void OnCreate() override;
    std::string id;
};

// The part of a scene with this id, which must exist.
template <typename T>
T& Part(const Object& of, std::string_view id) {
    return *of.ById(id)->Get<T>();
}

} // namespace Kwy

namespace Larkvane::Social {

// Buttons to step through all countries that a clan can have.
class LocationCarousel : public UI::TwoButtonsTextCarousel<Kwy::Location> {
protected:
    void OnCreate() override { SetElements(Kwy::AllLocations()); }
};

} // namespace Larkvane::Social
