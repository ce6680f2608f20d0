#pragma once

#include "data/BikeTables.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "player/OwedRewards.h"
#include "shop/market/MarketBuilding.h"
#include "ui/AbstractScreen.h"

#include <string>
#include <vector>

namespace Kwy {

class CyclistCardView;

// A place on a market with its present offer.
class MarketCard : public Component {
public:
    static constexpr int ALREADY_BOUGHT_VALUE = -1, NOTHING_TO_PROPOSE_VALUE = -2;

    struct Price {
        int amount = 0;
        bool isCoins = false;
    };
    Callback<void(int id, Price price)> buyTappedCallback;

    void Setup(int slotNumber, MarketType market, int proposedId, bool isUnlocked);
    void ShowTimeLeft(const std::string& time);
    void AnimateNewContent();

protected:
    void Wire(Wiring& w) override;

private:
    bool ShowOffer(MarketType market); // false: there is no offer
    void BuyTapped();
    void GoToHouse(); // opens the camp at the building that opens this place

    Ref<Text> slotTitleLabel, buyButtonCostLabel, alreadyBoughtResetTimer, nothingLabel,
        unlockRequirement;
    Ref<Object> defaultStateParent, alreadyBoughtParent, lockedStateParent, nothingToProposeParent,
        buyButtonCoinsIcon, buyButtonCashIcon, tooHigh;
    Ref<CyclistCardView> cardView;
    int selectedId = 0;
    Price price;
    std::string houseThatOpens;
};

// The transfer market. Each day it offers new riders, or new bikes, one for each place. They are
// saved in the player's profile, so all his phones show the same.
class MarketScreen : public AbstractScreen {
public:
    void TransitionIn() override;

    std::vector<int> GetProposedIds(); // makes new ones if day or building level have changed
    bool IsResetNowEnabled();
    void ForceResetOffers(); // without a price

    static constexpr const char* NEW_OFFERS = "MarketOffers"; // the source of paid new offers

protected:
    explicit MarketScreen(MarketType type) : marketType(type) {}
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

    // The differences between the two markets.
    virtual bool ResetNowWillGiveNewContent(const std::vector<int>& current) = 0;
    virtual int DrawOne(const std::vector<int>& others) const = 0;
    virtual std::vector<CyclistType> PlayerSpecialities() const = 0; // of each rider or bike
    virtual bool IsBought(int id) const = 0;                         // also while the payment waits
    virtual void Buy(int id, const ItemsCollection& price,
                     Callback<void(Player::Payment)> done) = 0;

    std::vector<int> GetEntitiesThatCanBeProposed() const;
    LeagueCategory DrawRarity() const;
    CyclistType DrawSpeciality() const;

    const MarketType marketType;
    int boughtBike = -1; // the number of the bike that was bought last

private:
    void Refresh();
    void SetupDetailsInfo();
    void SetupResetNowPrice();
    void RefreshProposedEntities();
    std::vector<int> ProposeNewIds();
    bool IsNewDay() const;
    bool AreOffersOld() const;
    void Present(int id, MarketCard::Price price); // shows the rider or bike that was just bought
    void BuyTapped(int id, MarketCard::Price price);
    Task BuySurely(int id, MarketCard::Price price);
    void ResetNowTapped();
    MarketCard::Price ResetPrice() const;
    void SendMarketAnalytics(LeagueCategory rarity, CyclistType speciality,
                             MarketCard::Price price) const;
    std::string TypeName() const { return marketType == MarketType::BIKE ? "BIKE" : "RIDER"; }

    Ref<Object> marketCardsParent, resetNowButtonParent, resetCostCoinsIcon, resetCostCashIcon;
    Template marketCardTemplate;
    Ref<Text> detailsLabel, timerLabel, resetLabel, resetCostLabel;
    Ref<Image> house;
    std::vector<Ref<MarketCard>> cardsList;
    std::vector<int> shownIds;
    float resetTimer = 0;   // seconds until timer and offers are updated
    double resetEnded = -1; // seconds since the start
    bool shouldAnimate = false;
};

class MarketScreenRiders : public MarketScreen {
public:
    MarketScreenRiders() : MarketScreen(MarketType::RIDER) {}

protected:
    bool ResetNowWillGiveNewContent(const std::vector<int>& current) override;
    int DrawOne(const std::vector<int>& others) const override;
    std::vector<CyclistType> PlayerSpecialities() const override;
    bool IsBought(int id) const override;
    void Buy(int id, const ItemsCollection& price, Callback<void(Player::Payment)> done) override;
};

class MarketScreenBikes : public MarketScreen {
public:
    MarketScreenBikes() : MarketScreen(MarketType::BIKE) {}

protected:
    bool ResetNowWillGiveNewContent(const std::vector<int>&) override { return true; }
    int DrawOne(const std::vector<int>& others) const override;
    std::vector<CyclistType> PlayerSpecialities() const override;
    bool IsBought(int id) const override;
    void Buy(int id, const ItemsCollection& price, Callback<void(Player::Payment)> done) override;
};

} // namespace Kwy
