#include "engine/App.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "ui/AbstractScreen.h"
#include "ui/NameText.h"
#include "ui/widgets/CardsScroller.h"
#include "ui/widgets/InfiniteScroll.h"
#include "ui/widgets/PagedList.h"
#include "ui/widgets/StarView.h"

#include <fmt/format.h>

#include <algorithm>

// The gallery's pages of cards and lists. What they show is in their files, since the gallery needs
// no table.
namespace Kwy {
namespace {

template <typename T>
T& Part(const Object& of, std::string_view id) {
    return *of.ById(id)->Get<T>();
}

class GalleryRiders : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(names, nationalities, specialities, scroller, pageLabel);
    }

    void OnStart() override {
        scroller->changePageCallback = Bind([this] { TurnPage(scroller->currentSideScroll); });
        scroller->ForceStart();
        ShowPage();
    }

private:
    int CardsOnPage() const { return int(scroller->cardObjects.size()); }
    int Pages() const { return (int(names.size()) + CardsOnPage() - 1) / CardsOnPage(); }

    void TurnPage(int step) {
        page = (page + step + Pages()) % Pages();
        ShowPage();
    }

    void ShowPage() {
        pageLabel->text = std::to_string(page + 1) + " / " + std::to_string(Pages());
        for (int card = 0; card < CardsOnPage(); ++card) {
            const std::size_t rider = std::size_t(page * CardsOnPage() + card);
            scroller->cardObjects[card]->SetActive(rider < names.size());
            if (rider < names.size())
                Show(rider, *scroller->cardObjects[card]);
        }
    }

    void Show(std::size_t rider, const Object& card) {
        constexpr const char* FRAMES[] = {"card-1-bronze", "card-2-silver", "card-3-gold",
                                          "card-4-platinum", "card-5-diamond"};
        const std::size_t rarity = rider % std::size(FRAMES);
        Part<Button>(card, "tapButton").sprite = Picture::Named(FRAMES[rarity]);
        ShowName(Part<Text>(card, "nameLabel"), names[rider]);
        Part<Text>(card, "valueLabel").text = std::to_string(40 + 9 * rarity + rider);
        Part<Text>(card, "levelLabel").text = "LV " + std::to_string(rider + 1);
        card.ById("bonusGroup")->SetActive(false);
        Part<Image>(card, "specialityIcon").sprite = Picture::Named("icons/" + specialities[rider]);
        SpriteLoader::LoadSprite(&Part<Image>(card, "flag"), "flagssmall-gfx",
                                 nationalities[rider]);
        SpriteLoader::LoadSprite(&Part<Image>(card, "portrait"), "portraits-gfx",
                                 fmt::format("rider_{:03}", rider + 1));
        std::size_t won = rider / 5;
        for (StarView* star : card.FindAll<StarView>())
            won-- > 0 && won < 5 ? star->fill() : star->unfill();
    }

    std::vector<std::string> names, nationalities, specialities;
    Ref<CardsScroller> scroller;
    Ref<Text> pageLabel;
    int page = 0;
};
REGISTER_COMPONENT(GalleryRiders);

class GalleryOffers : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(pictures, prices, offers);
        w.Action("Next", &GalleryOffers::Next);
        w.Action("Previous", &GalleryOffers::Previous);
    }

    // The ring creates its cards in its own first frame, so they are filled here.
    void OnUpdate() override {
        if (isFilled || offers->cardObjects.empty())
            return;
        isFilled = true;
        for (std::size_t i = 0; i < offers->cardObjects.size(); ++i) {
            const Object& card = *offers->cardObjects[i];
            SpriteLoader::LoadSprite(&Part<Image>(card, "picture"), "iap-packs-gfx",
                                     pictures[i % pictures.size()]);
            Part<Text>(card, "price").text = prices[i % prices.size()];
        }
    }

private:
    void Next() { Turn(false); }
    void Previous() { Turn(true); }
    void Turn(bool back) {
        if (!offers->snapping)
            offers->snapPage(back);
    }

    std::vector<std::string> pictures, prices;
    Ref<InfinityScroller> offers;
    bool isFilled = false;
};
REGISTER_COMPONENT(GalleryOffers);

// --- The ranking

struct RankedClan : Larkvane::UI::IGetNumber {
    RankedClan(int place, std::string name) : place(place), name(std::move(name)) {}
    int GetNumber() const override { return place; }
    int place; // counted from 0
    std::string name;
};

class GalleryClan : public Larkvane::UI::BScrollElementView {
public:
    void SetData(const Larkvane::UI::IGetNumber& element) override {
        const auto& clan = static_cast<const RankedClan&>(element);
        Part<Text>(*object, "place").text = std::to_string(clan.place + 1);
        Part<Text>(*object, "name").text = clan.name;
        Part<Text>(*object, "trophies").text = std::to_string(48200 - 390 * clan.place);
    }
};
REGISTER_COMPONENT(GalleryClan);

// Answers slowly, as a backend does.
class SlowClans : public Larkvane::UI::IServiceListDataProvider {
public:
    explicit SlowClans(std::vector<std::string> names) : names(std::move(names)) {}

    void GetElementCount(Callback<void(int)> received) override { received(count); }
    void GetSomeElements(int wanted, int first,
                         Larkvane::UI::OnReceivedListCallback received) override {
        Component& runner = App::Current().Runner();
        runner.AfterReal(ANSWER_SECONDS,
                         runner.Bind([page = Page(wanted, first), received] { received(page); }));
    }
    void GetSomeElements(int wanted, int offset, int first,
                         Larkvane::UI::OnReceivedListCallback received) override {
        GetSomeElements(wanted, first + offset, received);
    }

    int count = 120;
    bool fails = false;

private:
    static constexpr double ANSWER_SECONDS = 0.4;

    Larkvane::UI::ListPage Page(int wanted, int first) const {
        if (fails)
            return std::nullopt;
        std::vector<Larkvane::UI::ListElement> page;
        for (int place = first; place < std::min(count, first + wanted); ++place) {
            const int again = place / int(names.size());
            page.push_back(std::make_shared<RankedClan>(
                place,
                names[place % names.size()] + (again > 0 ? " " + std::to_string(again + 1) : "")));
        }
        return page;
    }
    std::vector<std::string> names;
};

class GalleryRanking : public AbstractScreen {
public:
    void TransitionIn() override {
        AbstractScreen::TransitionIn();
        Answer("clans");
    }

protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(names, list, message, sentence, waiting);
        w.Action("Answer", &GalleryRanking::Answer);
    }

    void OnDisable() override {
        AbstractScreen::OnDisable();
        if (list)
            list->Reset();
    }

private:
    void Answer(std::string what) {
        const auto clans = std::make_shared<SlowClans>(names);
        clans->fails = what == "error";
        clans->count = what == "nothing" ? 0 : clans->count;
        list->Reset();
        message->SetActive(false);
        waiting->SetActive(true);
        list->Init(clans, false, 0, Bind([this](int size) {
                       waiting->SetActive(false);
                       if (size == 0)
                           Say("No clan rides here yet.");
                   }));
        // The list does not show failures, so the page does.
        if (clans->fails)
            AfterReal(0.5, Bind([this] {
                          waiting->SetActive(false);
                          Say("The ranking could not be loaded.");
                      }));
    }

    void Say(const std::string& text) {
        sentence->text = text;
        message->SetActive(true);
    }

    std::vector<std::string> names;
    Ref<Larkvane::UI::DynamicScrollerController> list;
    Ref<Object> message, waiting;
    Ref<Text> sentence;
};
REGISTER_COMPONENT(GalleryRanking);

// --- Rows

class GalleryRows : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(names, stages, rows);
        Ref<InfiniteScroll> sideways;
        w("stagesList", sideways);
        if (rows)
            rows->onCreateCallback =
                Bind([this](Object& row, int number) { ShowRow(row, number); });
        if (sideways)
            sideways->onCreateCallback = Bind([this](Object& card, int number) {
                Part<Text>(card, "number").text = std::to_string(number);
                Part<Text>(card, "name").text = stages[std::size_t(number - 1) % stages.size()];
            });
    }

private:
    void ShowRow(const Object& row, int number) {
        constexpr int JERSEYS = 28;
        Part<Text>(row, "place").text = std::to_string(number);
        Part<Text>(row, "name").text = names[std::size_t(number - 1) % names.size()];
        Part<Text>(row, "value").text = fmt::format("+{}'{:02}\"", number / 12, number * 5 % 60);
        SpriteLoader::LoadSprite(&Part<Image>(row, "jersey"), "teamjerseys-gfx",
                                 std::to_string(number % JERSEYS + 1));
    }

    std::vector<std::string> names, stages;
    Ref<InfiniteScroll> rows;
};
REGISTER_COMPONENT(GalleryRows);

} // namespace
} // namespace Kwy
