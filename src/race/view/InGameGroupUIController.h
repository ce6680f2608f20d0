#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Input.h"
#include "engine/Names.h"

#include <array>

namespace Kwy {

class Group;
class InGameCamera;

// A group on the stage's profile: how many ride in it, who wears what, and what they have left.
// Held down it shows the group itself.
class InGameGroupUIController : public Component, public TouchTarget {
public:
    void SetGroup(Group& group);
    // Both in shares of the strip: how far the group's front has come, how high the road lies
    // there.
    void SetPosition(float posX, float minimapYPos, bool isPeloton);
    void Hide();

    void OnPointerDown(const Touch& touch) override;
    void OnPointerUp(const Touch& touch) override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void LetGo();
    void UpdateGroupJerseys();

    Ref<Image> ImageJersey1, ImageJersey2, strengthBar;
    Ref<Text> LabelID;
    Ref<Object> positionIndicator, pointer, playerArrow, warning;
    Color highColor, middleColor, lowColor, pressedColor;

    Group* groupReference = nullptr;
    Ref<InGameCamera> showsIt; // while it is held
    std::array<JerseyType, 2> shownJerseys{JerseyType::UNKNOWN_JERSEY, JerseyType::UNKNOWN_JERSEY};
    bool isNew = true; // appears where it belongs at once
    float interpolatedPosition = 0;
};

} // namespace Kwy
