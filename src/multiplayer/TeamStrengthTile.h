#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Which of his teams the player sends against others, and how strong it is. A tap opens the drawer
// with all of them; the tile follows what he does there.
class TeamStrengthTile : public Component {
public:
    static void ChooseTeamAgain(); // its riders or their strength may have changed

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
