#include "clans/market/ClanMarketController.h"

#include "base/Find.h"
#include "base/Ids.h"
#include "base/Texts.h"
#include "clans/ClanMembership.h"
#include "clans/ClanScreenController.h"
#include "clans/ClanServices.h"
#include "clans/ClanWidgets.h"
#include "clans/MemberCopies.h"
#include "clans/market/MarketCollection.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "online/PlayerSide.h"
#include "online/SpriteLoader.h"
#include "player/AmountLeft.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

#include <algorithm>

// The clan's market: members ask each other for bike parts, and give them.
namespace Kwy {

namespace {

using BikePartPtr = std::shared_ptr<const BikePartItem>;

constexpr double SECONDS_BETWEEN_LOOKS = 15;
constexpr int LEVELS_OF_A_RARITY = 3; // parts of each rarity have one to three stars
// Counting all donations takes a while, so it gets a frame of its own after the view was created.
constexpr double SECONDS_BEFORE_REQUESTS = 0.03;
// In the order of the tabs.
constexpr BikePartType TABS[] = {BikePartType::FRAME, BikePartType::HANDLEBAR, BikePartType::PEDAL,
                                 BikePartType::SHIFTER, BikePartType::WHEEL};

// None for an unknown label: it comes from other players' profiles.
BikePartPtr FindPart(const std::string& label) {
    return ItemDatabase::Instance().FindBikePartItemFromLabel(label);
}

const BikePartMarketData* FindOffer(const std::string& label) {
    const auto& rows = GameDataManager::Instance().BikePartsMarketDataList;
    return FindBy(rows, &BikePartMarketData::bikePart_orbituneLabel, label);
}

// A clan mate's record may hold anything, so it must not decide who asks, when, or what a part is
// worth.
std::vector<BikePartRequest> RequestsOf(const Entities::Profile& member) {
    ClanMembersBikePartRequests found =
        IsPlayer(member) ? OwnRequests()
                         : ClanMembersBikePartRequests::Load(
                               (*member.Properties)[Globals::CLANS_MARKET_BIKE_PART_REQUEST]);
    found.FilterOutOld();
    if (IsPlayer(member))
        return found.requests;
    std::erase_if(found.requests, [](const BikePartRequest& request) {
        return request.timeRequested > ServerTime::Now();
    });
    for (BikePartRequest& request : found.requests) {
        const BikePartMarketData* offer = FindOffer(request.bikePartName);
        request.askerID = member.Id.value_or("");
        request.askerName = TeamNameOf(member);
        request.costInSoftCurrency = offer ? offer->costOfRequest : 0;
        request.ammountOfElementsRequested = offer ? offer->ammountOfElementsInRequest : 0;
    }
    return found.requests;
}

std::string Plain(const std::string& label) {
    return ReplaceAll(label, "_", "");
}

constexpr const char* REQUEST = "ClanRequest"; // the source of its orders

ClanMembersBikePartRequests RequestOf(const Player::OwedReward& paid) {
    return ClanMembersBikePartRequests::Load(Value::Object({{"rr_0", paid.note["request"]}}));
}

void ShowStars(Object& of, int quality) {
    for (int star = 1; star <= 3; ++star)
        of.ById("star" + std::to_string(star))->SetActive(star <= quality);
}

// One request. Each tap gives one part.
class ClanMarketElementView : public Component {
public:
    void SetData(const BikePartRequest& newRequest, int newReceived) {
        request = newRequest;
        received = newReceived;
        Refresh();
    }

protected:
    void Wire(Wiring& w) override {
        WIRE(ownLook, bikePartImage, membersName, timer, donatedAndRequestedPartsCount,
             donateButton, statusText, price, ownColor, plainColor);
    }
    void OnCreate() override {
        donateButton->clicked = Bind([this] { Give(); });
    }
    void OnUpdate() override {
        if (request.EndTime() > ServerTime::Now())
            timer->text = Helpers::GetTimeLeftString(request.EndTime() - ServerTime::Now());
        else if (!timer->text.empty())
            Refresh();
        if (shownOwned != Owned()) // he has given such a part for another request
            Refresh();
    }

private:
    bool IsOwn() const { return request.askerID == PlayerSide::ProfileId(); }
    int Owned() const { return Player::AmountLeft(request.bikePartName); }

    void Refresh() {
        const BikePartPtr part = FindPart(request.bikePartName);
        const int asked = request.ammountOfElementsRequested;
        const bool isOver = request.EndTime() <= ServerTime::Now(), isFull = received >= asked;
        shownOwned = Owned();
        const bool mayGive = !IsOwn() && !isOver && !isFull && part && shownOwned > 0 &&
                             OwnDonations().donations.size() < ClanMembersBikePartDonations::MOST;
        if (part && shownPart != part)
            SpriteLoader::LoadSprite(bikePartImage, part->ImageBundle, part->ImageName);
        shownPart = part;
        ShowStars(*object, part ? part->Quality : 0);
        membersName->text = request.askerName;
        donatedAndRequestedPartsCount->text =
            fmt::format("{}/{}", std::min(received, asked), asked);
        timer->text = isOver ? "" : timer->text;
        ownLook->SetActive(IsOwn());
        for (const Ref<Text>& text : {membersName, donatedAndRequestedPartsCount, timer})
            text->color = IsOwn() ? ownColor : plainColor;
        donateButton->object->SetActive(mayGive);
        price->text = std::to_string(request.CostOfOne());
        statusText->object->SetActive(!mayGive);
        statusText->color = IsOwn() ? ownColor : plainColor;
        statusText->text = Localized(isFull    ? "ID_CLAN_MARKET_FULLFILLED"
                                     : isOver  ? "ID_CLAN_MARKET_REQUEST_ENDED"
                                     : IsOwn() ? "ID_CLANS_MARKET_MY_REQUEST"
                                               : "ID_CLANS_MARKET_CANT_DONATE");
    }

    // The order takes the part as the price of the coins, so neither comes without the other.
    void Give() {
        const std::string label = request.bikePartName;
        Player::OwedReward reward{NewId(),
                                  {},
                                  {{label, 1}},
                                  "ClanMarketGift",
                                  Value::Object({{"to", request.askerID}, {"part", label}})};
        if (request.CostOfOne() > 0)
            reward.items[Globals::SOFT_KEY] = std::uint32_t(request.CostOfOne());
        Player::Owe(std::move(reward));
        ++received; // the next look counts again, without a gift that was refused
        Refresh();
    }

    Ref<Object> ownLook;
    Ref<Image> bikePartImage;
    Ref<Text> membersName, timer, donatedAndRequestedPartsCount, statusText, price;
    Ref<Button> donateButton;
    Color ownColor, plainColor;
    BikePartRequest request;
    BikePartPtr shownPart;
    int received = 0, shownOwned = 0;
};
REGISTER_COMPONENT(ClanMarketElementView);

class ClanMarketController : public Component, public ClanBackTaker {
public:
    bool TakeBack() override {
        const bool wasOpen = requestConfirmationPopup->IsActive();
        requestConfirmationPopup->SetActive(false);
        return wasOpen;
    }

protected:
    void Wire(Wiring& w) override {
        WIRE(requestsRoom, requestTemplate, emptyLabel, partsRoom, partTemplate, sideTabs,
             waitPanel, waitLabel, status, requestConfirmationPopup, confirmImage, confirmAmount,
             confirmPrice);
        WIRE_OPTIONAL(tooDearColor);
        w.Action("Ask", &ClanMarketController::Ask);
        w.Action("Cancel", &ClanMarketController::Cancel);
    }

    void OnCreate() override {
        for (std::size_t i = 0; i < sideTabs.size(); ++i)
            sideTabs[i]->clicked = Bind([this, i] { SelectTab(int(i)); });
    }

    void OnEnable() override {
        requestConfirmationPopup->SetActive(false);
        // The best bike that the player has, or has had, decides which parts he may ask for.
        LeagueCategory ridden = LeagueCategory::BRONZE;
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            if (bike && bike->StaticData)
                ridden = std::max(ridden, bike->StaticData->Rarity);
        for (const BikePartType type : TABS)
            PlayerProfile::Instance().SetClubMarketMaxBikePartLevel(type, int(ridden) *
                                                                              LEVELS_OF_A_RARITY);
        if (const auto wanted = std::exchange(*highlightedClanPart, std::nullopt)) {
            highlighted = wanted;
            selected = int(std::find(std::begin(TABS), std::end(TABS), wanted->type) - TABS);
        }
        SelectTab(selected);
        emptyLabel->SetActive(false);
        if (ClanMembership::LastSeen().info)
            AfterReal(SECONDS_BEFORE_REQUESTS, Bind([this] { Show(); }));
        else
            status->Wait(Bind([this] { Look(); }));
        if (!ClanMembership::WasSeenLately())
            Look();
        Every(SECONDS_BETWEEN_LOOKS, Bind([this] {
                  // The list is not updated while the player touches it or a question is open.
                  if (!requestConfirmationPopup->IsActive() && !App::Current().Input().IsPressed())
                      Look();
              }));
    }

    void OnUpdate() override {
        if (const auto next = NextRequest())
            waitLabel->text = Helpers::GetTimeLeftString(*next - ServerTime::Now());
        else if (waitPanel->IsActive())
            SelectTab(selected);
        if (shownCoins != PlayerInventory::Instance().SoftCurrencyAmount()) // he earns coins here
            SelectTab(selected);
    }

private:
    void Look() {
        status->LookUpClan(Bind([this] { Show(); }), Bind([this] { Look(); }));
    }

    void Show() {
        status->Clear();
        const MemberProfiles& members = ClanMembership::LastSeen().members;
        const std::vector<BikePartDonation> donations = AllDonations(members);
        TellWhatCame(CollectEndedRequests(donations, ClanMembership::LastSeen().asked));
        std::vector<BikePartRequest> requests;
        for (const auto& member : members) {
            const std::vector<BikePartRequest> theirs = RequestsOf(member);
            // The player's own are on top.
            requests.insert(IsPlayer(member) ? requests.begin() : requests.end(), theirs.begin(),
                            theirs.end());
        }
        for (std::size_t i = 0; i < requests.size(); ++i) {
            if (i >= rows.size())
                rows.push_back(requestTemplate.Make(*requestsRoom).Get<ClanMarketElementView>());
            rows[i]->object->SetActive(true);
            rows[i]->SetData(requests[i], CountDonations(donations, requests[i]));
        }
        for (std::size_t i = requests.size(); i < rows.size(); ++i)
            rows[i]->object->SetActive(false);
        emptyLabel->SetActive(requests.empty());
    }

    void TellWhatCame(const CollectedParts& collected) {
        std::vector<BikePartItemReward> rewards;
        for (const auto& [label, amount] : collected.parts)
            if (const BikePartPtr part = FindPart(label))
                rewards.push_back({part, int(amount)});
        ShowNewParts(std::move(rewards), collected.givers);
    }

    // --- Asking

    // When the player may ask again; none: now. A request that still waits for its payment counts.
    static std::optional<DateTime> NextRequest() {
        std::optional<DateTime> last;
        for (const BikePartRequest& request : OwnRequests().requests)
            last = std::max(last, std::optional(request.timeRequested));
        for (const Player::OwedReward& owed : PlayerState().Owed.entries)
            if (owed.source == REQUEST)
                for (const BikePartRequest& request : RequestOf(owed).requests)
                    last = std::max(last, std::optional(request.timeRequested));
        if (!last)
            return std::nullopt;
        const int minutes =
            GameDataManager::Instance()
                .ClanMarketTimeLimitations.minutesAfterNextRequestCanBeMadeAfterPrev;
        const DateTime next = *last + TimeSpan::FromMinutes(minutes);
        return next > ServerTime::Now() ? std::optional(next) : std::nullopt;
    }

    void SelectTab(int tab) {
        selected = std::clamp(tab, 0, int(std::size(TABS)) - 1);
        shownCoins = PlayerInventory::Instance().SoftCurrencyAmount();
        for (std::size_t i = 0; i < sideTabs.size(); ++i)
            sideTabs[i]->object->ById("chosen")->SetActive(int(i) == selected);
        best =
            LeagueCategory(PlayerProfile::Instance().GetClubMarketMaxBikePartLevel(TABS[selected]) /
                           LEVELS_OF_A_RARITY);
        const bool mayAsk = !NextRequest();
        waitPanel->SetActive(!mayAsk);
        std::vector<BikePartPtr> parts;
        if (const auto* all = ItemDatabase::Instance().GetBikePartList(TABS[selected]))
            for (const BikePartPtr& part : *all)
                // Parts that are one rarity too good are shown as well, to tell what comes next.
                if (FindOffer(part->Label()) && int(part->Rarity) <= int(best) + 1)
                    parts.push_back(part);
        std::ranges::stable_sort(parts, [](const auto& a, const auto& b) {
            return a->Rarity != b->Rarity ? a->Rarity > b->Rarity : a->Quality < b->Quality;
        });
        std::stable_partition(parts.begin(), parts.end(),
                              [this](const auto& part) { return part->Rarity <= best; });
        for (std::size_t i = 0; i < parts.size(); ++i) {
            if (i >= tiles.size())
                tiles.push_back(&partTemplate.Make(*partsRoom));
            ShowTile(*tiles[i], parts[i], mayAsk);
        }
        for (std::size_t i = parts.size(); i < tiles.size(); ++i)
            tiles[i]->SetActive(false);
    }

    void ShowTile(Object& tile, const BikePartPtr& part, bool mayAsk) {
        const BikePartMarketData& offer = *FindOffer(part->Label());
        const bool isLocked = part->Rarity > best;
        const bool isDear = shownCoins < offer.costOfRequest;
        tile.SetActive(true);
        SpriteLoader::LoadSprite(&Part<Image>(tile, "image"), part->ImageBundle, part->ImageName);
        ShowStars(tile, part->Quality);
        Part<Text>(tile, "amount").text = "x" + std::to_string(offer.ammountOfElementsInRequest);
        Part<Text>(tile, "price").text = std::to_string(offer.costOfRequest);
        Part<Text>(tile, "price").color = isDear ? tooDearColor : Color();
        tile.ById("lock")->SetActive(isLocked);
        tile.ById("offer")->SetActive(!isLocked);
        tile.ById("glow")->SetActive(highlighted && highlighted->type == part->Type &&
                                     highlighted->rarity == part->Rarity &&
                                     highlighted->stars == part->Quality);
        tile.opacity = mayAsk ? 1 : 0.6f;
        Button& button = *tile.Get<Button>();
        button.interactable = mayAsk && !isLocked;
        button.clicked = Bind([this, part, isDear] {
            if (isDear)
                Helpers::ShowNotEnoughFundsPopup(Globals::SOFT_KEY);
            else
                AskWhether(part);
        });
    }

    void AskWhether(const BikePartPtr& part) {
        const BikePartMarketData& offer = *FindOffer(part->Label());
        wanted = part;
        SpriteLoader::LoadSprite(confirmImage, part->ImageBundle, part->ImageName);
        confirmAmount->text = "x" + std::to_string(offer.ammountOfElementsInRequest);
        confirmPrice->text = std::to_string(offer.costOfRequest);
        requestConfirmationPopup->SetActive(true);
    }
    void Cancel() { requestConfirmationPopup->SetActive(false); }

    // A request is saved only once it is paid. Otherwise its end would pay coins for nothing.
    void Ask() {
        requestConfirmationPopup->SetActive(false);
        const BikePartMarketData* offer = wanted ? FindOffer(wanted->Label()) : nullptr;
        if (!offer || NextRequest() || isAsking)
            return;
        isAsking = true;
        const DateTime now = ServerTime::Now();
        const BikePartRequest request = BikePartRequest::Make(
            PlayerSide::ProfileId(), PlayerProfile::Instance().UniqueTeamName(),
            *ClanSystem::myClansID, *offer, now);
        Helpers::ShowWaitingPopup(true);
        Player::Owe({"ClanRequest_" + std::to_string(now.ticks),
                     {},
                     {{Globals::SOFT_KEY, std::uint32_t(offer->costOfRequest)}},
                     REQUEST,
                     Value::Object({{"request", request.ToJson()}})},
                    PlayerInventory::Instance().Bind(
                        [view = Ref<ClanMarketController>(this)](Player::Payment payment) {
                            Helpers::ShowWaitingPopup(false);
                            if (payment == Player::Payment::REFUSED)
                                Helpers::ShowNotEnoughFundsPopup(Globals::SOFT_KEY);
                            if (!view)
                                return;
                            view->isAsking = false;
                            view->After(0.1, view->Bind([view] {
                                view->SelectTab(view->selected);
                                view->Show();
                            }));
                        }));
    }

    Ref<Object> requestsRoom, emptyLabel, partsRoom, waitPanel, requestConfirmationPopup;
    Template requestTemplate, partTemplate;
    std::vector<Ref<Button>> sideTabs;
    Ref<Text> waitLabel, confirmAmount, confirmPrice;
    Ref<Image> confirmImage;
    Ref<ClanStatus> status;
    Color tooDearColor;
    std::vector<Ref<ClanMarketElementView>> rows;
    std::vector<Ref<Object>> tiles;
    BikePartPtr wanted;
    std::optional<HighlightedPart> highlighted;
    LeagueCategory best = LeagueCategory::BRONZE; // the highest rarity that he may ask for
    int selected = 0, shownCoins = 0;
    bool isAsking = false;
};
REGISTER_COMPONENT(ClanMarketController);

} // namespace

WHEN_PAID("ClanMarketGift") {
    ClanMembersBikePartDonations own = OwnDonations();
    const std::string label = reward.note["part"].TextOr("");
    own.donations.push_back({ServerTime::Now(), reward.note["to"].TextOr(""), label});
    SaveOwnDonations(std::move(own));
    Neighbours::RefreshTopBar();
    Analytics& analytics = *Phone::Current().analytics;
    if (const std::uint32_t coins = reward.items.ValueOr(Globals::SOFT_KEY, 0); coins > 0)
        analytics.Resource(Analytics::Flow::SOURCE, Globals::SOFT_KEY, coins, "Market", "Donation");
    analytics.Design("Club:MarketDonations:" + Plain(label), 1);
    ServiceLocator::Instance().Rewards->SendSimpleSinkBikePartAnalytics(label, "MarketDonation",
                                                                        false, 1);
    co_return;
}

WHEN_PAID(REQUEST) {
    ClanMembersBikePartRequests own = OwnRequests();
    const auto asked = RequestOf(reward);
    if (asked.requests.empty())
        co_return;
    const BikePartRequest& request = asked.requests.front();
    const bool isKnown = std::ranges::any_of(
        own.requests, [&](const auto& r) { return r.timeRequested == request.timeRequested; });
    if (!isKnown)
        own.requests.insert(own.requests.begin(), request);
    SaveOwnRequests(std::move(own));
    Neighbours::RefreshTopBar();
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Resource(Analytics::Flow::SINK, Globals::SOFT_KEY, request.costInSoftCurrency,
                       "Market", "Request");
    analytics.Design("Club:MarketRequests:" + Plain(request.bikePartName),
                     request.ammountOfElementsRequested);
}

} // namespace Kwy
