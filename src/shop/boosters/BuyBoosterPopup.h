#pragma once

#include "ui/AbstractModalController.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

struct BoosterStaticData;

// Three packs of one kind of booster. During the first lessons the smallest is free.
class BuyBoosterPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "BuyBoosterPopupModal";
    void Setup(const BoosterStaticData& booster); // also opens the popup
    void BuyTapped(std::string pack);             // "1" to "3"

protected:
    void Wire(Wiring& w) override;

private:
    void Buy(std::size_t index);

    Ref<Text> topLabel, descriptionLabel;
    std::vector<Ref<Image>> boosterIcons;
    std::vector<Ref<Text>> bonusQuantityLabels, quantityLabels, costLabels; // of the three packs
    std::vector<Ref<Object>> costIcons;
    Color bonusColor, defaultColor;
    Ref<Object> tutorialGlow;
    const BoosterStaticData* data = nullptr; // a row of the tables
};

} // namespace Kwy
