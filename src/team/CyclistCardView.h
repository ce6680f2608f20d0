#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"
#include "team/BikeData.h"

#include <optional>

namespace Kwy {

class BikePicture;
class StarView;

// The card of a rider or of a bike. Set the flags for its purpose, then build it; it finds out by
// itself whether he trains and for how long.
//
//     card->IsInTeamset = true;
//     card->buildCard(rider);
//     card->tapButton->clicked = Bind([this] { PickAnother(); });
class CyclistCardView : public Component {
public:
    CyclistDataPtr cyclistModel; // at most one of the two
    Kwy::BikeDataPtr BikeData;

    bool Shown = false;                // it shows a rider or a bike
    bool BlockAnyActions = false;      // it takes no taps
    bool ShowAssignState = false;      // marks riders who are not in the team as available
    bool IsInCurrentTeam = false;      // he is in the team that is being changed
    bool IsInTeamset = false;          // he is one of the team's five riders: a tap replaces him
    bool IsForTraining = false;        // shows the remaining time of his training
    bool IsForShowingMoreInfo = false; // a tap shows him in detail
    bool IsForShowingMoreInfoOnFront = false; // a tap anywhere on it does so, in a list
    bool IsForClan = false, IsClanEventAlreadyUsed = false, IsClanEventSelected = false;
    Kwy::BikeCardState BikeCardState{}; // what a tap on the bike's card would do for `bikeIsFor`
    int bikeIsFor = 0;                  // the rider who is to get a bike; 0 if there is none

    Ref<Button> tapButton;

    void buildCard(CyclistDataPtr rider, bool isPlayerCyclist = true);
    void buildCard(Kwy::BikeDataPtr bike, bool isPlayerBike = true);
    void update();
    void updateState();
    void HideAllStates();
    void ResetCardView();

    void show() { Shown = true; }
    void hide() { Shown = false; }
    void forceShow();
    void forceHide();
    void notAllowedState();
    void removeNotAllowedState();
    void setSelectedState();
    void removeSelectedState();
    void SetAsSelected();
    void GlowCard(bool glow);
    void ShowMatchingSpeciality(bool show);

    void ShowMissingBike();
    void ShowEnergy();
    void UpdateEnergy(float value, float time, float delay);
    void ShowBottomLevelValue();
    void OverrideBottomLevelLabel(int level);

    void finalizeWork();
    void clear() { finalizeWork(); }
    void reset();

    // The card's middle on the screen, and its width as a share of the screen's, to point at it.
    Vector2 GetCardPosition(float& widthOfRectangle) const;
    void CardTapped();
    void ShowCyclistDetailScreen();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;
    bool TakesPartInLayout() const override { return true; }
    void OnLayout() override; // scales the whole card

private:
    void SetProperVisuals(LeagueCategory rarity);
    void SetProperBikeLabelColor();
    void ShowBikeParts();
    void ShowBikeState();
    void ShowStars(int count);
    // Each state is shown in one band over the picture: an icon, and a word or the remaining time.
    void ShowBand(const char* icon, const std::string& text);
    void ShowWork(); // also the price of ending it now
    void CountDown();
    bool IsWorkRequested() const;
    std::optional<int> SecondsOfWork() const; // none if no upgrade runs
    int PriceOfWork() const;
    void finishTraining();

    Ref<Object> art;
    Borders free;                   // room around the art
    std::vector<PicturePtr> frames; // by rarity
    Ref<Image> portrait, flag, specialityIcon, specialityPlate, valuePlate, bikeIcon, bandIcon;
    Ref<BikePicture> bikePicture;
    Ref<Text> nameLabel, valueLabel, levelLabel, bonusLabel, bandLabel, priceLabel;
    Ref<Object> riderGroup, bonusGroup, partsGroup, levelGroup, band, price, priceIcon, checkIcon,
        overlay, glowOutline, spinner, energyContainer, energyBar, matchingSpeciality;
    Ref<Button> infoButton;
    std::vector<Ref<StarView>> stars;
    std::vector<Ref<Image>> parts;            // by their order on the card
    std::vector<Color> specialityMatchColors; // from a perfect match to none
    Color noBikeColor;
    Color inkColor, plateColor;          // of most cards
    Color masterColor, masterPlateColor; // of the rarest ones

    bool isWaitingForServer = false, isTrainingFinished = false;
    bool training = false, trainingComplete = false;
    float updateStateTimer = 1; // seconds until the next look
    std::string timeLeft;
    int speedUpPrice = 0; // cash
};

} // namespace Kwy
