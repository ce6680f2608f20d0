#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Shows the team that the player sends into races against others, and its strength. A tap opens the
// drawer with all teams; the tile follows changes there.
class TeamStrengthTile : public Component {
public:
    static void ChooseTeamAgain(); // call it when the riders or their strength may have changed

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void Refresh();
    void OpenDrawer();

    Ref<Text> numberLabel, strengthLabel;
    bool wasDrawerOpen = false;
};

} // namespace Kwy
