#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "team/CyclistData.h"

#include <array>
#include <functional>

namespace Kwy {

class CardsScroller;
class CyclistCardView;
class TwoStatesButton;

// Pages of cards. There are only as many cards as fit on one page, and they are filled again for
// each page.
class AbstractCardPageView : public Component {
public:
    // Fills a card with an entry of the list; false if there is no such entry.
    using BuildCardDelegate = std::function<bool(int cardID, int dataID)>;

    void UpdateCardsPage(int elementCount, const std::vector<Ref<CyclistCardView>>& cards,
                         CardsScroller& scroller, const BuildCardDelegate& buildCard);
    void ResetCurrentPage() { currentPage = 0; }
    int GetCurrentPage() const { return currentPage; }

protected:
    int currentPage = 0;
};

enum class ShopFilteringType {
    ALL,
    MASTER,
    DIAMOND,
    PLATINUM,
    GOLD,
    SILVER,
    BRONZE,
    AVALIABLE,
    OWNED,
    NONE
};

// The player's riders, or his bikes, as pages of cards: the rarest first, then the strongest, with
// a filter for each rarity. Special lists derive from it.
class RiderSelectionFilters : public AbstractCardPageView {
public:
    bool showForTraining = false;  // the cards count down trainings
    bool showBikeCards = false;    // bikes instead of riders
    bool showMoreInfoIcon = false; // a tap on a card shows details
    bool noActionPossible = false;
    bool disableFilters = false;

    Ref<CardsScroller> scroller;
    std::vector<CyclistDataPtr> allCyclistsData, currentCyclistsData;
    std::vector<BikeDataPtr> currentBikesData;
    std::vector<Ref<CyclistCardView>> cardList; // column by column
    CyclistDataPtr currentCyclist;
    ShopFilteringType currentFilter = ShopFilteringType::ALL;
    bool initialized = false;

    void UpdateFilter(ShopFilteringType type, bool force = false);
    void UpdateRarityFilter(ShopFilteringType type);
    void ChangeFiltering(ShopFilteringType filtering);
    void ShowRaritiesFrom(LeagueCategory least); // hides lower rarities when the list opens next
    void InvalidateCyclistsList();
    bool AreThereEntitiesOnListWithRarity(LeagueCategory rarity) const;
    Vector2 GetPositionOfCyclist(const CyclistStaticData& cyclist, float& widthOfRectangle) const;

    virtual void ResetData();
    virtual void Refresh();
    virtual void updateCardPage();
    virtual bool buildCard(int cardID, int dataID);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    static constexpr int RARITIES = 6;
    using Marks = std::array<bool, RARITIES>; // from BRONZE to MASTER

    int ListSize() const;
    int Columns() const;
    void Start();
    void TakeCards();
    void SetCorrectFilters(ShopFilteringType type);
    Marks& filtersMarked() const;

    std::vector<Ref<TwoStatesButton>> filterButtons; // from BRONZE to MASTER
    std::string listName;                            // lists with the same name share their filters
};

} // namespace Kwy
