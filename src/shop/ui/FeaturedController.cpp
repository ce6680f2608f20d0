#include "base/Texts.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "runtime/Globals.h"
#include "shop/purchases/IAPManager.h"
#include "shop/purchases/ShopManager.h"
#include "shop/ui/ShopScreen.h"
#include "ui/AmountText.h"
#include "ui/widgets/CardsScroller.h"

#include <algorithm>

// The shop's featured page: a carousel that shows one package, and below it a card for each.
namespace Kwy {

namespace {

// A package with its texts from the store.
struct FeaturedOffer {
    Shop::IAPPackagePtr package;
    std::string price, title, bundle, image;
    int coins = 0, cash = 0;
    bool isNonConsumable = false;
};

// Only packages with contents: those of offers are empty themselves.
std::vector<FeaturedOffer> FeaturedOffers() {
    const ItemDatabase& catalogue = ItemDatabase::Instance();
    std::vector<Shop::IAPPackagePtr> packages;
    const auto add = [&](IAPShopViewEnum view, std::size_t fromEnd) {
        const auto* list = catalogue.GetIAPShopList(view);
        if (list && list->size() >= fromEnd)
            packages.push_back((*list)[list->size() - fromEnd]);
    };
    if (const auto* featured = catalogue.GetIAPShopList(IAPShopViewEnum::Feature))
        packages = *featured;
    add(IAPShopViewEnum::SoftCurrency, 2);
    add(IAPShopViewEnum::HardCurrency, 2);
    if (const auto* packs = catalogue.GetIAPShopList(IAPShopViewEnum::Packs);
        packs && !packs->empty())
        packages.push_back(packs->front());

    std::vector<FeaturedOffer> offers;
    for (const Shop::IAPPackagePtr& package : packages) {
        if (!package->Content || !package->Content->AddedValue ||
            package->Content->AddedValue->empty())
            continue;
        const StoreProduct* product =
            IAPManager::Instance().GetStoreProduct(package->Content->StoreId.value_or(""));
        if (!product)
            continue;
        FeaturedOffer offer{package, product->priceText, product->title};
        offer.isNonConsumable = !product->consumable;
        const std::string picture = package->GetValueFromProperties("Image").TextOr("");
        if (const std::size_t colon = picture.find(':'); colon != std::string::npos) {
            offer.bundle = picture.substr(0, colon);
            offer.image = picture.substr(colon + 1);
        }
        for (const auto& added : *package->Content->AddedValue) {
            offer.coins += added.ItemLabel == Globals::SOFT_KEY ? int(added.Quantity) : 0;
            offer.cash += added.ItemLabel == Globals::HARD_KEY ? int(added.Quantity) : 0;
        }
        offers.push_back(std::move(offer));
    }
    return offers;
}

void ShowPicture(const Ref<Image>& image, const FeaturedOffer& offer) {
    if (!offer.image.empty())
        SpriteLoader::LoadSprite(image, offer.bundle, offer.image);
}

// A package with both coins and cash gives twice as much as its price would buy.
void ShowReduction(const Ref<Text>& label, const FeaturedOffer& offer) {
    label->object->Parent()->SetActive(offer.coins > 0 && offer.cash > 0);
    label->text = ReplaceAll(Localized("ID_PRICE_REDUCTION"), "{0}", "100");
}

// Some packages can be bought only once.
bool IsOwned(const FeaturedOffer& offer) {
    return offer.isNonConsumable &&
           Shop::ShopManager::Instance().IsIAPProductOwned(offer.package->Label.value_or(""));
}

} // namespace

// A package as a small card. A tap turns the carousel to it.
class FeaturedCardView : public Component {
public:
    void buildCard(const FeaturedOffer& offer, bool isSelected) {
        labelPrice->text = offer.price;
        labelDescription->text = offer.title;
        labelDescription->color = labelPrice->color = isSelected ? selectedColor : Color();
        SelectedImage->SetActive(isSelected);
        AquiredButton->SetActive(IsOwned(offer));
        ShowPicture(IAPImage, offer);
        ShowReduction(labelPriceReduction, offer);
    }
    Ref<Button> contentButton;

protected:
    void Wire(Wiring& w) override {
        WIRE(contentButton, labelPrice, labelDescription, IAPImage, SelectedImage, AquiredButton,
             labelPriceReduction, selectedColor);
    }

private:
    Ref<Text> labelPrice, labelDescription, labelPriceReduction;
    Ref<Image> IAPImage;
    Ref<Object> SelectedImage, AquiredButton;
    Color selectedColor;
};
REGISTER_COMPONENT(FeaturedCardView);

// The same package as a large card with its button.
class FeaturedContentView : public Component {
public:
    void buildCard(const FeaturedOffer& offer) {
        labelDescription->text = offer.title;
        labelPrice->text = offer.price;
        ShowAmount(*labelGold, offer.coins);
        ShowAmount(*labelCash, offer.cash);
        ShowPicture(IAPImage, offer);
        ShowReduction(labelPriceReduction, offer);
    }
    void setAquired(bool isOwned) {
        AquiredButton->SetActive(isOwned);
        confirmButton->interactable = !isOwned;
    }
    Ref<Button> confirmButton;

protected:
    void Wire(Wiring& w) override {
        WIRE(labelDescription, labelPrice, labelGold, labelCash, IAPImage, confirmButton,
             AquiredButton, labelPriceReduction);
    }

private:
    Ref<Text> labelDescription, labelPrice, labelGold, labelCash, labelPriceReduction;
    Ref<Image> IAPImage;
    Ref<Object> AquiredButton;
};
REGISTER_COMPONENT(FeaturedContentView);

class FeaturedController : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(featuredScroller, featuredCards, ShopNotInitializedCorrectlyInfoParent);
    }

    void OnCreate() override {
        for (std::size_t i = 0; i < featuredCards.size(); ++i)
            featuredCards[i]->contentButton->clicked = Bind([this, i] { goTo(int(i)); });
        IAPManager::Instance().Initialized.Add(Bind([this] { FindOffers(); }));
    }

    void OnEnable() override { FindOffers(); }

    void OnUpdate() override {
        if (isFilled || offers.empty() || featuredScroller->cardObjects.empty())
            return;
        isFilled = true;
        for (std::size_t i = 0; i < featuredScroller->cardObjects.size() && i < offers.size();
             ++i) {
            auto& view = *featuredScroller->cardObjects[i]->Find<FeaturedContentView>();
            view.buildCard(offers[i]);
            view.confirmButton->clicked = Bind([this, i] { openModal(i); });
            featuredContents.push_back(&view);
        }
        featuredScroller->changePageCallback = Bind([this] { updatePage(); });
        updatePage();
    }

private:
    // Before the store has started there are no packages.
    void FindOffers() {
        if (offers.empty())
            offers = FeaturedOffers();
        offers.resize(std::min(offers.size(), featuredCards.size()));
        ShopNotInitializedCorrectlyInfoParent->SetActive(offers.empty());
        featuredScroller->object->SetActive(!offers.empty());
        updatePage();
    }

    void updatePage() {
        for (std::size_t i = 0; i < featuredCards.size(); ++i) {
            featuredCards[i]->object->SetActive(i < offers.size());
            if (i < offers.size())
                featuredCards[i]->buildCard(offers[i], int(i) == featuredScroller->page);
        }
        for (std::size_t i = 0; i < featuredContents.size(); ++i)
            featuredContents[i]->setAquired(IsOwned(offers[i]));
    }

    // Turns the carousel of three pages to this one, by the shorter way.
    void goTo(int page) {
        const int now = featuredScroller->page;
        if (page == now || featuredScroller->snapping)
            return;
        featuredScroller->snapPage((now + page == 2) != (page < now));
        updatePage();
    }

    void openModal(std::size_t offer) {
        object->FindAbove<ShopScreen>()->BuyForMoney(offers[offer].package);
    }

    Ref<InfinityScroller> featuredScroller;
    std::vector<Ref<FeaturedCardView>> featuredCards;
    std::vector<Ref<FeaturedContentView>> featuredContents;
    Ref<Object> ShopNotInitializedCorrectlyInfoParent;
    std::vector<FeaturedOffer> offers;
    bool isFilled = false;
};
REGISTER_COMPONENT(FeaturedController);

} // namespace Kwy
