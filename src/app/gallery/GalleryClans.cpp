#include "app/gallery/ClanDoubles.h"
#include "clans/ClanChatMessages.h"
#include "clans/ClanSystem.h"
#include "data/LocalizationManager.h"
#include "engine/Wiring.h"
#include "ui/AbstractScreen.h"
#include "ui/ScreenManager.h"

// Two views of the clans on clans that are made up.
namespace Kwy {
namespace {

class GalleryClans : public AbstractScreen {
protected:
    void OnCreate() override {
        Localization::LocalizationManager::Instance().LoadLocalLanguages();
        UseClanDoubles();
    }
    // Whichever clan he taps, this is how it talks.
    void OnUpdate() override {
        if (ClanSystem::CurrentView() == ClanView::Detail)
            screenManager->GoTo("GalleryChat");
        ClanSystem::ClearCurrentView();
    }
};
REGISTER_COMPONENT(GalleryClans);

class GalleryChat : public AbstractScreen {
public:
    void TransitionIn() override {
        AbstractScreen::TransitionIn();
        messages->Read(true);
    }

protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        w("messages", messages);
    }

private:
    Ref<ClanChatMessages> messages;
};
REGISTER_COMPONENT(GalleryChat);

} // namespace
} // namespace Kwy
