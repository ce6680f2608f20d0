#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "shop/packs/PacksController.h"

#include <cmath>
#include <utility>

namespace Kwy {

HUB_PART(FRONT, HubDelayedPack);

constexpr const char* DELAYED_PACK = "ID_DELAYED_PACK";

// A pack as a present, some time after the player has begun. Its button pulses until he takes it.
class DelayedPackController : public Component {
public:
    void Setup() {
        const PlayerProfile& profile = PlayerProfile::Instance();
        const bool isDue =
            !profile.WasDelayedPackReceived() &&
            !profile.GetPropertyAsString(Globals::DELAYED_PACK_START_TIME_PROPERTY_NAME)
                 .value_or("")
                 .empty();
        if (isDue) {
            SpriteLoader::LoadSprite(packImage, ShopPackItem::PACK_BUNDLE_NAME, DELAYED_PACK);
            panel->SetActive(true);
        }
        if (isDue && !RunningLesson::IsMandatoryTutorialInProgress())
            SetState_Available();
        else
            SetState_Unavailable();
    }

protected:
    void Wire(Wiring& w) override {
        WIRE(panel, packButton, packImage);
        w.Action("OnPackPressed", &DelayedPackController::OnPackPressed);
    }
    void OnStart() override { Setup(); }
    void OnUpdate() override {
        constexpr float BEATS = 2, LEAST = 0.9f, MOST = 1.1f;
        if (isAvailable)
            packButton->object->SetScale(
                Mix(LEAST, MOST, std::abs(std::sin(float(SecondsSinceStart()) * BEATS))));
        else if (!RunningLesson::IsMandatoryTutorialInProgress())
            SetState_Available();
    }

private:
    void SetState_Available() {
        isAvailable = isClickable = packButton->interactable = true;
        packImage->look = Tint::PLAIN;
    }
    void SetState_Unavailable() {
        isAvailable = packButton->interactable = false;
        isClickable = true;
        packImage->look = Tint::GREY;
        panel->SetActive(!PlayerProfile::Instance().WasDelayedPackReceived());
    }

    void OnPackPressed() {
        if (!isAvailable || !std::exchange(isClickable, false))
            return;
        SetDelayedPackReceived(true); // in the same frame as the order, so that it comes once
        PacksController::GiveCyclistPack(DELAYED_PACK, true, "", Bind([this](bool isGiven) {
                                             SetDelayedPackReceived(isGiven);
                                             isClickable = !isGiven;
                                             if (isGiven)
                                                 Setup();
                                         }),
                                         {.rewardSourceAnalyticEvent = "DelayedPack"});
    }
    static void SetDelayedPackReceived(bool isReceived) {
        PlayerProfile& profile = PlayerProfile::Instance();
        profile.SetProperty(Globals::IS_DELAYED_PACK_TAKEN, isReceived);
        profile.UpdateProfile(PlayerProfile::Push::NOW);
    }

    Ref<Object> panel;
    Ref<Button> packButton;
    Ref<Image> packImage;
    bool isAvailable = false, isClickable = false;
};
REGISTER_COMPONENT(DelayedPackController);

} // namespace Kwy
