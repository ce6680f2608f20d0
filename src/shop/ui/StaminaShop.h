#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The page that offers stamina: a little for a video, and two sizes for cash.
class StaminaShop : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    Template itemTemplate;
    Ref<Object> contentParent;
};

// Buys only once the player's record is sure to be up to date: another phone may have filled up his
// stamina a moment ago.
void BuyAfterALook(Callback<> buy);

class StaminaShopItem : public Component {
public:
    void Setup(int id);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Tapped();
    void Buy();
    bool IsForVideo() const { return id == 1; }

    Ref<Text> titleLabel, descriptionLabel, freeLabel, costLabel;
    Ref<Image> picture;
    Ref<Object> costIcon, freeUnactiveButtonState;
    Ref<Button> buttonComponent;
    int id = 0;
    float updateTimer = 0.5f; // seconds until it next checks whether there is a video
};

} // namespace Kwy
