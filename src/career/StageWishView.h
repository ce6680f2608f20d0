#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// What the stage wants on one place, below its rider's card. If the rider does not meet it, a
// button finds a better one, or leads to what may help.
class StageWishView : public Component {
public:
    void ShowSpeciality(CyclistType wanted, bool isMet);
    void ShowSpecialityThatWinsNothing(CyclistType wanted); // neither tick nor warning
    void ShowPower(int wanted, bool isMet);
    void ShowAutofind(bool isNeeded, bool hasFound);
    // Replaces that button by a text with a button of its own. Without a text it stays.
    void ShowHelp(const std::string& text, Callback<> way);

    Ref<Button> autofindButton, specialityButton;

protected:
    void Wire(Wiring& w) override;

private:
    struct Plate {
        Ref<Image> background;
        Ref<Object> met, missing; // the tick and the warning at its end
    };
    void Mark(const Plate& plate, bool isMet);

    Plate speciality, power;
    Ref<Image> specialityImage;
    Ref<Text> specialityLabel, powerLabel, autofindLabel, helpLabel;
    Ref<Button> helpButton;
    Color findColor, noneColor, correctColor, warningColor;
};

} // namespace Kwy
