#include "team/BikePartRewards.h"

#include "base/Find.h"
#include "base/Texts.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/TellInTurn.h"
#include "online/SpriteLoader.h"
#include "runtime/Helpers.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(BikePartRewardViewWithLevel);
REGISTER_COMPONENT(BikePartRewardUI);
REGISTER_COMPONENT(BikePartsReceivedInfoPopup);

constexpr const char* ANY_PART = "genericBikePart";
constexpr const char* PARTS_BUNDLE = "bike-parts-gfx";
constexpr std::size_t GIVERS_SHOWN = 3;
constexpr int PARTS_IN_A_LINE = 3;
constexpr float BOX_WIDTH = 1000, BOX_HEIGHT = 430, ROW_HEIGHT = 128;

void BikePartRewardViewWithLevel::Wire(Wiring& w) {
    WIRE(icon);
    WIRE_OPTIONAL(parent, nameLabel, amountLabel, startsList);
}

void BikePartRewardViewWithLevel::SetActive(bool active) {
    (parent ? *parent : *object).SetActive(active);
}

void BikePartRewardViewWithLevel::Show(const BikePartItemReward& part) {
    SetData(part.Item->Label(), part.Item->Type, part.Item->Quality, part.Quantity, true, false);
}

void BikePartRewardViewWithLevel::SetData(const std::string& label, BikePartType partType,
                                          int quality, int quantity, bool addX,
                                          bool useGenericBikePartIcon) {
    SetActive(true);
    if (nameLabel)
        nameLabel->text = label.empty() ? "" : Localized(label);
    if (amountLabel)
        amountLabel->text = fmt::format("{}{}", addX ? "x" : "", quantity);
    Helpers::EnableElements(startsList, quality);
    if (useGenericBikePartIcon) {
        SpriteLoader::LoadSprite(icon, PARTS_BUNDLE, ANY_PART);
        return;
    }
    const auto* parts = ItemDatabase::Instance().GetBikePartList(partType);
    if (!parts)
        return;
    const auto part =
        FindWhere(*parts, [&label](const auto& one) { return one->Label() == label; });
    if (part)
        SpriteLoader::LoadSprite(icon, part->ImageBundle, part->ImageName);
}

void BikePartRewardUI::Wire(Wiring& w) {
    WIRE(imageReference, quantityLabel);
    WIRE_OPTIONAL(backgroundReference, plainColor, rarityColors);
}

void BikePartRewardUI::Setup(const BikePartItemReward& reward, bool setShader) {
    if (!reward.Item)
        return;
    SpriteLoader::LoadSprite(imageReference, reward.Item->ImageBundle,
                             reward.IsGeneric ? ANY_PART : reward.Item->ImageName);
    quantityLabel->text = std::to_string(reward.Quantity);
    SetBGShader(setShader, reward.Item->Rarity);
}

void BikePartRewardUI::SetBGShader(bool setShader, LeagueCategory rarity) {
    if (!backgroundReference)
        return;
    const int place = int(rarity) - 1;
    if (!setShader)
        backgroundReference->color = plainColor;
    else if (place >= 0 && place < int(rarityColors.size()))
        backgroundReference->color = rarityColors[std::size_t(place)];
}

void BikePartsReceivedInfoPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(bikePartElements, giversNamesLabel);
    w("Window", window);
}

void BikePartsReceivedInfoPopup::Setup(const std::vector<BikePartItemReward>& rewards,
                                       const std::vector<std::string>& giversTeamNames) {
    if (rewards.empty())
        return;
    for (std::size_t i = 0; i < bikePartElements.size(); ++i) {
        const bool isShown = i < rewards.size() && rewards[i].Item;
        bikePartElements[i]->SetActive(isShown);
        if (isShown)
            bikePartElements[i]->Show(rewards[i]);
    }
    const float rows = float(std::min(rewards.size(), bikePartElements.size()));
    window->SetSize({BOX_WIDTH, BOX_HEIGHT + rows * ROW_HEIGHT});
    const std::size_t givers = std::min(giversTeamNames.size(), GIVERS_SHOWN);
    const std::vector<std::string> names(giversTeamNames.begin(),
                                         giversTeamNames.begin() + std::ptrdiff_t(givers));
    giversNamesLabel->object->SetActive(!names.empty());
    giversNamesLabel->text = Localized("ID_RECEIVED_FROM") + " " + Join(names, ", ");
    Open();
}

static bool AreFew(const std::vector<BikePartItemReward>& parts) {
    int count = 0;
    for (const BikePartItemReward& part : parts)
        count += part.Quantity;
    return count <= PARTS_IN_A_LINE;
}

static std::string NamesOf(const std::vector<BikePartItemReward>& parts) {
    std::vector<std::string> names;
    for (const BikePartItemReward& part : parts)
        if (part.Item)
            names.push_back((part.Quantity > 1 ? std::to_string(part.Quantity) + "x " : "") +
                            Localized(part.Item->Label()));
    return Join(names, ", ");
}

void ShowNewParts(std::vector<BikePartItemReward> parts, std::vector<std::string> givers) {
    if (parts.empty())
        return;
    const auto tell = [parts = std::move(parts), givers = std::move(givers)] {
        const auto menu = KWYScreenManager::Instance();
        if (const auto line = menu->DisappearingMessageModal();
            line && givers.empty() && AreFew(parts))
            line->Setup(Localized("ID_TEAM_NEW_PARTS") + "\n" + NamesOf(parts));
        else if (const auto popup = menu->BikePartsReceivedInfoPopup())
            popup->Setup(parts, givers);
    };
    TellInTurn(tell, KWYScreenManager::Turn::NEW_PARTS);
}

} // namespace Kwy
