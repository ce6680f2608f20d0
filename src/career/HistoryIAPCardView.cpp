#include "career/HistoryIAPCardView.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"

namespace Kwy {

REGISTER_COMPONENT(HistoryIAPCardView);

constexpr std::size_t SHORTEST_PRICE = 2; // letters; a shorter text is no price

void HistoryIAPCardView::Wire(Wiring& w) {
    WIRE(imageCompetition, logo, nameLabel, priceLabel, comingSoonParent, lockedParent, playButton,
         buyButton);
    w.Action("Tapped", &HistoryIAPCardView::Tapped);
}

void HistoryIAPCardView::BuildCard(const CompetitionStatePtr& competition, TapCallback tapped,
                                   bool bought, const std::string& priceText) {
    stateData = competition;
    tapCallback = std::move(tapped);
    if (stateData) {
        const CompetitionStaticData& race = *stateData->StaticData;
        SpriteLoader::LoadSprite(imageCompetition, "careersteps-gfx", race.BoxImageName);
        logo->object->SetActive(!race.LogoImageName.empty());
        if (!race.LogoImageName.empty())
            SpriteLoader::LoadSprite(logo, race.LogoImageAssetBundle, race.LogoImageName);
        nameLabel->text = race.Name;
    }
    RefreshState(bought, priceText);
}

void HistoryIAPCardView::RefreshState(bool bought, const std::string& priceText) {
    if (!stateData)
        return;
    comingSoon = !bought && (priceText.size() < SHORTEST_PRICE || !stateData->StaticData->IsActive);
    isLocked = !bought && !comingSoon;
    comingSoonParent->SetActive(comingSoon);
    lockedParent->SetActive(isLocked);
    buyButton->SetActive(isLocked);
    playButton->SetActive(bought);
    priceLabel->text = priceText;
}

void HistoryIAPCardView::Tapped() {
    if (stateData && !comingSoon)
        tapCallback(stateData->StaticData->CompetitionId, isLocked);
}

} // namespace Kwy
