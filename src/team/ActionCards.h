#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "team/ActionsLevelingManager.h"

namespace Kwy {

// The card of a race action: its level, and the state of its upgrade.
class ActionCardView : public Component {
public:
    // A popup can show the action at another level; there the card takes no taps.
    void BuildCard(const ActionLevelingData& data, const ActionLevelStaticData* level = nullptr,
                   bool forPopup = false);
    void Refresh(); // shows the current state
    CyclistActionType Action() const { return action; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void CardTapped();
    void Glow(bool canBeClaimed);
    void ShowBand(const char* sign, const std::string& text, int cash = 0);

    Ref<Image> icon, leftGround, rightGround, bandIcon;
    Ref<Text> nameLabel, bandLabel, priceLabel;
    Ref<Object> alone, price, glow, thinkingIcon;
    CyclistActionType action{};
    bool showingForPopup = false;
    float timer = 0; // seconds until the next look
};

// The page of race actions in team management: a card for each, in two rows.
class ActionsLevelingController : public Component {
public:
    void Refresh();
    Vector2 GetPositionOfAction(CyclistActionType action, float& widthOfRectangle) const;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    void Build();
    Template cardTemplate;
    Ref<Object> topCardParent, bottomCardParent;
    std::vector<Ref<ActionCardView>> cardList;
};

} // namespace Kwy
