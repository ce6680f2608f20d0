#pragma once

#include "data/BikePartItemReward.h"
#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "ui/AbstractModalController.h"

#include <string>
#include <vector>

namespace Kwy {

// A bike part with its name, its stars and its amount.
class BikePartRewardViewWithLevel : public Component {
public:
    void SetActive(bool active);
    void Show(const BikePartItemReward& part);
    void SetData(const std::string& label, BikePartType partType, int quality, int quantity,
                 bool addX, bool useGenericBikePartIcon);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> parent; // shown and hidden as a whole
    Ref<Image> icon;
    Ref<Text> nameLabel, amountLabel;
    std::vector<Ref<Object>> startsList;
};

// A bike part and its amount, on a background in the colour of its rarity.
class BikePartRewardUI : public Component {
public:
    void Setup(const BikePartItemReward& reward, bool setShader);
    void SetBGShader(bool setShader, LeagueCategory rarity);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> imageReference, backgroundReference;
    Ref<Text> quantityLabel;
    Color plainColor;
    std::vector<Color> rarityColors; // from bronze to master
};

// Bike parts that the player has just got, and who gave them.
class BikePartsReceivedInfoPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "BikePartsReceivedInfoPopupModal";
    void Setup(const std::vector<BikePartItemReward>& rewards,
               const std::vector<std::string>& giversTeamNames = {});

protected:
    void Wire(Wiring& w) override;

private:
    std::vector<Ref<BikePartRewardViewWithLevel>> bikePartElements;
    Ref<Text> giversNamesLabel;
    Ref<Object> window; // as high as its rows
};

// Tells the player of parts that have arrived, as soon as no other popup is open. Without givers,
// up to three parts are only a short message that disappears by itself.
void ShowNewParts(std::vector<BikePartItemReward> parts,
                  std::vector<std::string> giversTeamNames = {});

} // namespace Kwy
