#include "app/gallery/ClanDoubles.h"
#include "clans/ClanChatMessages.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "ui/AbstractScreen.h"
#include "ui/ScreenManager.h"

// The views of the clans with invented clans.
namespace Kwy {
namespace {

// Buttons to step through all views, as the clan screen would show them.
class NavigationTesting : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(previousButton, nextButton, viewLabel); }
    void OnCreate() override {
        previousButton->clicked = Bind([this] { Step(VIEWS - 1); });
        nextButton->clicked = Bind([this] { Step(1); });
        viewLabel->text = ClanSystem::SceneOf(ClanView(view));
    }

private:
    static constexpr int VIEWS = int(ClanView::Event); // beginning with the first one

    void Step(int by) {
        view = 1 + (view - 1 + by) % VIEWS;
        viewLabel->text = ClanSystem::SceneOf(ClanView(view));
        ClanSystem::LoadView(ClanView(view));
    }

    Ref<Button> previousButton, nextButton;
    Ref<Text> viewLabel;
    int view = int(ClanView::List);
};
REGISTER_COMPONENT(NavigationTesting);

class GalleryClans : public AbstractScreen {
public:
    void TransitionIn() override {
        ClanSystem::ClearCurrentView();
        AbstractScreen::TransitionIn();
    }

protected:
    void OnCreate() override {
        Localization::LocalizationManager::Instance().LoadLocalLanguages();
        live = ClanContext::Current();
        UseClanDoubles();
    }
    void OnDestroy() override { // the game needs the real clans again
        ClanContext::Current() = live;
        ClanSystem::myClansID->clear();
    }
    void OnUpdate() override {
        if (ClanSystem::CurrentView() == ClanView::Detail)
            screenManager->GoTo("GalleryClanPeople");
        else if (ClanSystem::CurrentView() == ClanView::Chat)
            screenManager->GoTo("GalleryChat");
    }

private:
    ClanContext live;
};
REGISTER_COMPONENT(GalleryClans);

class GalleryClanPeople : public AbstractScreen {
protected:
    void OnUpdate() override {
        const ClanView view = ClanSystem::CurrentView();
        if (view == ClanView::MemberProfile) // only the menu has this view
            ClanSystem::CloseView(view);
        else if (view == ClanView::Chat) // the player has joined the clan
            screenManager->GoTo("GalleryChat");
        else if (view != ClanView::Detail)
            screenManager->GoTo("GalleryClans");
    }
};
REGISTER_COMPONENT(GalleryClanPeople);

class GalleryChat : public AbstractScreen {
public:
    void TransitionIn() override {
        AbstractScreen::TransitionIn();
        messages->Read(true);
    }

protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(messages);
        w.Action("TellOfPurchase", &GalleryChat::TellOfPurchase);
    }

private:
    void TellOfPurchase() { messages->PostIAPMadeMessage(); }
    Ref<ClanChatMessages> messages;
};
REGISTER_COMPONENT(GalleryChat);

} // namespace
} // namespace Kwy
