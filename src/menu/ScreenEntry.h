#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// A button that leads to a screen of the menu. It is hidden while the game has no such screen, and
// appears by itself once that screen's file exists.
class ScreenEntry : public Component {
public:
    bool LeadsSomewhere() const;
    void ShowBadge(); // the number of things that wait there

    std::string screen;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    Ref<Object> badge;
    Ref<Text> badgeLabel;
};

} // namespace Kwy
