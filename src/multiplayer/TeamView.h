#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <optional>
#include <string>

namespace Kwy {

class TeamData;
struct HeadToHeadRivalData;

// A team in races against others: its leader's face, its name, strength, flag and jersey. A scene
// may leave out parts that it has no room for.
class TeamView : public Component {
public:
    struct Team {
        std::string name;
        std::optional<int> strength;
        std::string nationality;
        int jersey = 23; // the plain jersey
        std::shared_ptr<TeamData> riders;
        std::string facebookId = ""; // his picture there replaces the leader's face
    };
    void Show(const Team& team);
    void ShowPlayer(); // shows the team that he has chosen for races against others
    void ShowRival(const HeadToHeadRivalData& rival);

    static Team PlayerTeam();

    Ref<Text> paramsLabel; // the strength

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> portrait, flagIcon, jerseyIcon;
    Ref<Text> nameLabel;
    std::string shownFacebookId;
};

} // namespace Kwy
