#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// A way to a screen of the menu. While the game has no such screen it is switched off and takes no
// room; it appears by itself with the file of that screen.
class ScreenEntry : public Component {
public:
    bool LeadsSomewhere() const;
    void ShowBadge(); // counts what waits there

    std::string screen;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    Ref<Object> badge;
    Ref<Text> badgeLabel;
};

} // namespace Kwy
