#include "base/Texts.h"
#include "clans/ClanSearch.h"
#include "clans/ClanServices.h"
#include "clans/ClanWidgets.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "ui/widgets/Carousels.h"
#include "ui/widgets/SwitchButton.h"

#include <algorithm>

namespace Kwy {

std::string ChosenLocation() {
    if (chosenLocation->empty())
        *chosenLocation = OwnLocation().id;
    return *chosenLocation;
}

namespace {

using Larkvane::UI::TwoButtonsRangeCarousel;

class ClanAdvancedSearchController : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(nameExtractInput, flag, countryLabel, membersFromCarousel, membersToCarousel,
             requiredTrophiesCarousel, onlyClansICanJoinButton);
        w.Action("Search", &ClanAdvancedSearchController::Search);
    }

    void OnCreate() override {
        constexpr int MOST = ClanConstants::MAX_MEMBER_COUNT;
        membersFromCarousel->SetLimits(0, MOST, 1);
        membersToCarousel->SetLimits(0, MOST, 1);
        membersToCarousel->SetCurrentElement(MOST);
        requiredTrophiesCarousel->SetLimits(0, ClanConstants::CLAN_REQUIRED_TROPHIES_MAX,
                                            ClanConstants::CLAN_REQUIRED_TROPHIES_INCREMENT);
        membersFromCarousel->onElementChange = Bind([this](int from) {
            if (membersToCarousel->CurrentElement() < from)
                membersToCarousel->SetCurrentElement(from);
            SwitchOffForFullClans();
        });
        membersToCarousel->onElementChange = Bind([this](int to) {
            if (membersFromCarousel->CurrentElement() > to)
                membersFromCarousel->SetCurrentElement(to);
            SwitchOffForFullClans();
        });
        onlyClansICanJoinButton->changed.Add(Bind([this](bool on) {
            for (const auto& carousel : {membersFromCarousel, membersToCarousel})
                if (on && carousel->CurrentElement() == MOST)
                    carousel->SetCurrentElement(MOST - 1);
        }));
    }

    // The player may have chosen another country in the list of countries.
    void OnUpdate() override {
        if (shown == ChosenLocation())
            return;
        shown = ChosenLocation();
        const Location& location = FindLocation(shown);
        ShowFlag(flag, location.name);
        countryLabel->text = Helpers::GetLocalizedNationality(location.name);
    }

private:
    // A filter for full clans only can't be combined with clans that the player can join.
    void SwitchOffForFullClans() {
        constexpr int MOST = ClanConstants::MAX_MEMBER_COUNT;
        if (membersFromCarousel->CurrentElement() == MOST &&
            membersToCarousel->CurrentElement() == MOST)
            onlyClansICanJoinButton->on = false;
    }

    void Search() {
        using enum FilterComparer;
        ClanBriefFilter filter;
        if (const std::string name = Trim(nameExtractInput->text); !name.empty())
            filter.push_back({FilterParameter::Name, Contains, name});
        filter.push_back({FilterParameter::Location, Equal, ChosenLocation()});
        filter.push_back({FilterParameter::MemberCount, Between,
                          std::to_string(std::max(1, membersFromCarousel->CurrentElement())),
                          std::to_string(membersToCarousel->CurrentElement())});
        if (onlyClansICanJoinButton->on)
            filter.push_back(
                {FilterParameter::TrophyCount, LessOrEqualThan,
                 std::to_string(
                     ClanContext::Current().PlayerInfoGetter->GetCurrentPlayerTrophyCount())});
        if (const int fans = requiredTrophiesCarousel->CurrentElement(); fans > 0)
            filter.push_back({FilterParameter::TrophyCount, MoreOrEqualThan, std::to_string(fans)});
        *clanFilter = std::move(filter);
        ClanSystem::LoadView(ClanView::List);
    }

    Ref<InputField> nameExtractInput;
    Ref<Image> flag;
    Ref<Text> countryLabel;
    Ref<TwoButtonsRangeCarousel> membersFromCarousel, membersToCarousel, requiredTrophiesCarousel;
    Ref<Toggle> onlyClansICanJoinButton;
    std::string shown;
};
REGISTER_COMPONENT(ClanAdvancedSearchController);

// A list of countries with their flags.
class ClanLocationSelection : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(buttons, buttonTemplate); }
    void OnCreate() override {
        for (const Location& location : AllLocations())
            byName.emplace_back(Helpers::GetLocalizedNationality(location.name), location);
        std::ranges::stable_sort(byName, [](const auto& a, const auto& b) {
            return CompareForReaders(a.first, b.first,
                                     LocalizationManager::Instance().CurrentLanguageAsString()) < 0;
        });
    }
    void OnEnable() override { Start(MakeButtons()); }

private:
    // Creating all flags at once would take more than a frame.
    Task MakeButtons() {
        while (buttons->Children().size() < byName.size()) {
            co_await NextFrame();
            for (int i = 0; i < BUTTONS_A_FRAME && buttons->Children().size() < byName.size(); ++i)
                MakeButton(byName[buttons->Children().size()]);
        }
    }

    void MakeButton(const std::pair<std::string, Location>& country) {
        const auto& [name, location] = country;
        Object& button = buttonTemplate.Make(*buttons);
        Part<Text>(button, "name").text = name;
        ShowFlag(&Part<Image>(button, "flag"), location.name);
        button.Get<Button>()->clicked = Bind([id = location.id] {
            *chosenLocation = id;
            ClanSystem::CloseView(ClanView::LocationSelection);
        });
    }

    static constexpr int BUTTONS_A_FRAME = 10;
    Ref<Object> buttons;
    Template buttonTemplate;
    std::vector<std::pair<std::string, Location>> byName;
};
REGISTER_COMPONENT(ClanLocationSelection);

} // namespace

} // namespace Kwy
