#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class CardsScroller;
class TeamController;

// A nationality to choose.
class FlagCardView : public Component {
public:
    void BuildCard(const std::string& nationality, const std::string& playerSelectedNationality,
                   Callback<void(std::string)> clickDelegate);
    void UpdateState(const std::string& playerSelectedNationality);
    const std::string& Nationality() const { return nationality; }

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Button> actionButton;
    Ref<Image> flagImage;
    Ref<Text> labelName;
    Ref<Object> alreadySelectedParent;
    std::string nationality;
    Callback<void(std::string)> clickDelegate;
};

// The flags under which the player's team can ride, by name. A tap chooses one at once.
class FlagSelectionScreen : public Component {
public:
    void CardSelected(const std::string& nationality);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Build();
    void updateCardPage();
    void updateCards();

    Ref<CardsScroller> scroller;
    Ref<TeamController> teamController;
    std::vector<std::string> nationalityData;
    std::vector<Ref<FlagCardView>> cardList; // filled column by column
    int currentPage = 0;
    bool firstEntry = true;
};

} // namespace Kwy
