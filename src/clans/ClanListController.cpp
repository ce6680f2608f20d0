#include "base/Texts.h"
#include "clans/ClanSearch.h"
#include "clans/ClanServices.h"
#include "clans/ClanWidgets.h"
#include "engine/Widgets.h"
#include "ui/widgets/PagedList.h"

#include <algorithm>
#include <iterator>
#include <set>

// The list of clans, with a search.
namespace Kwy {

namespace {

using Larkvane::UI::IGetNumber;
using Larkvane::UI::ListElement;

constexpr int FEW_CLANS = 20;
constexpr const char* ENGLISH_SPEAKING[] = {"en", "us"};

struct FoundClan : IGetNumber {
    FoundClan(ClanBriefData clan, int number) : clan(std::move(clan)), number(number) {}
    int GetNumber() const override { return number; }
    ClanBriefData clan;
    int number;
};

class ClanBriefView : public ClanRow {
public:
    void SetData(const IGetNumber& element) override {
        const ClanBriefData& clan = static_cast<const FoundClan&>(element).clan;
        id = clan.ClanID;
        Part<ClanBadge>(*object, "ClanLogoView").Show(clan.LogoId);
        Part<Text>(*object, "ClanNameView").text = clan.ClanName;
        Part<Text>(*object, "ClanDescriptionView").text = clan.ClanDescription;
        Part<Text>(*object, "ClanMemberCountView").text =
            std::to_string(clan.MemberCount) + "/" +
            std::to_string(ClanConstants::MAX_MEMBER_COUNT);
        Part<Text>(*object, "ClanTrophyCountView").text = std::to_string(clan.TrophyCount);
    }
};
REGISTER_COMPONENT(ClanBriefView);

// The whole list is loaded; only its rows are created and removed.
class FoundClans : public Larkvane::UI::IServiceListDataProvider {
public:
    explicit FoundClans(const std::vector<ClanBriefData>& clans) {
        for (const ClanBriefData& clan : clans)
            rows.push_back(std::make_shared<FoundClan>(clan, int(rows.size())));
    }
    void GetElementCount(Callback<void(int)> received) override { received(int(rows.size())); }
    void GetSomeElements(int count, int first,
                         Larkvane::UI::OnReceivedListCallback received) override {
        const int size = int(rows.size()), from = std::clamp(first, 0, size);
        const int to = std::clamp(first + count, from, size);
        received(std::vector<ListElement>(rows.begin() + from, rows.begin() + to));
    }
    void GetSomeElements(int count, int offset, int first,
                         Larkvane::UI::OnReceivedListCallback received) override {
        GetSomeElements(count, first + offset, std::move(received));
    }

private:
    std::vector<ListElement> rows;
};

class ClanListController : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(SearchBox, list, status);
        w.Action("Search", &ClanListController::Search);
        w.Action("MoreFilters", &ClanListController::MoreFilters);
    }
    void OnCreate() override {
        WhenEntered(*SearchBox, Bind([this] { Search(); }));
    }
    void OnEnable() override {
        SearchBox->text.clear(); // its old results are gone
        if (clanFilter->empty())
            *clanFilter = {{FilterParameter::MemberCount, FilterComparer::Between, "1",
                            std::to_string(ClanConstants::MAX_MEMBER_COUNT - 1)}};
        Find();
    }
    void OnDisable() override {
        ++question; // a late answer is ignored
        clanFilter->clear();
    }

private:
    void MoreFilters() { ClanSystem::LoadView(ClanView::AdvancedSearch); }

    void Search() {
        const std::string name = Trim(SearchBox->text);
        *clanFilter = {{FilterParameter::MemberCount, FilterComparer::Between, "1",
                        std::to_string(ClanConstants::MAX_MEMBER_COUNT)}};
        if (!name.empty())
            clanFilter->push_back({FilterParameter::Name, FilterComparer::Contains, name});
        Find();
    }

    void Find() {
        found.clear();
        list->object->SetActive(false);
        status->Wait(Bind([this] { Find(); }));
        Ask(*clanFilter, true);
    }

    // If a country has only a few clans, the list also shows those of English-speaking countries.
    void Ask(ClanBriefFilter filter, bool mayWiden) {
        const int asked = ++question;
        ClanContext::Current().ListService->GetData(
            filter,
            Bind([this, asked, filter, mayWiden](std::optional<std::vector<ClanBriefData>> clans) {
                if (asked != question)
                    return;
                if (!clans && found.empty()) {
                    status->Say("ID_CLANS_ERROR_SERVER_GETTING_CLANS", Bind([this] { Find(); }));
                    return;
                }
                if (clans)
                    std::move(clans->begin(), clans->end(), std::back_inserter(found));
                const auto isCountry = [](const ClanFilter& one) {
                    return one.parameter == FilterParameter::Location;
                };
                const bool hasCountry = std::ranges::any_of(filter, isCountry);
                if (!mayWiden || !hasCountry || found.empty() || found.size() >= FEW_CLANS) {
                    Show();
                    return;
                }
                ClanBriefFilter wider = filter;
                std::erase_if(wider, isCountry);
                for (const char* id : ENGLISH_SPEAKING)
                    wider.push_back({FilterParameter::Location, FilterComparer::Equal, id});
                Ask(std::move(wider), false);
            }));
    }

    void Show() {
        std::set<std::string> seen;
        std::erase_if(found,
                      [&](const ClanBriefData& clan) { return !seen.insert(clan.ClanID).second; });
        if (found.empty()) {
            status->Say("ID_CLAN_NONE_FOUND", Bind([this] { MoreFilters(); }),
                        "ID_CLANS_LIST_ADVANCED_SEARCH");
            return;
        }
        status->Clear();
        list->object->SetActive(true);
        list->Init(std::make_shared<FoundClans>(found), false, 0, {});
    }

    Ref<InputField> SearchBox;
    Ref<Larkvane::UI::DynamicScrollerController> list;
    Ref<ClanStatus> status;
    std::vector<ClanBriefData> found;
    int question = 0;
};
REGISTER_COMPONENT(ClanListController);

} // namespace

} // namespace Kwy
