#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

struct BoosterStaticData;

// A kind of booster on the panel: what it does, and how many the player has. If he has one, its
// picture can be dragged away; a tap anywhere else offers more for sale.
class BoosterCardView : public Component {
public:
    void BuildCard(const BoosterStaticData& booster);
    void Refresh();
    Ref<Image> Icon() const { return icon; }
    const BoosterStaticData* Data() const { return data; }

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    void BuyTapped();

    Ref<Image> icon, selectedIndicator;
    Ref<Text> nameLabel, descriptionLabel, quantityLabel;
    Ref<Object> lockIcon;
    Color defaultColorIcon, lockedColorIcon;
    const BoosterStaticData* data = nullptr; // a row of the tables
};

} // namespace Kwy
