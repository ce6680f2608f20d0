#include "online/MergeModal.h"

#include "backend/model/Profile.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/Globals.h"

namespace Kwy {

REGISTER_COMPONENT(MergeModal);

void MergeModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(localTeam, remoteTeam);
}

static std::string TeamOf(const MergeModal::Profiles& profiles) {
    const std::string name =
        profiles.empty()
            ? ""
            : profiles.front()
                  .Properties.value_or(Value())[Globals::TEAM_NAME_PROFILE_PROPERTY_NAME]
                  .TextOr("");
    return name.empty() ? App::Current().TextOf("ID_MERGE_NAMELESS") : name;
}

void MergeModal::Open(const Profiles& local, const Profiles& remote) {
    localTeam->text = TeamOf(local);
    remoteTeam->text = TeamOf(remote);
    Open();
}

} // namespace Kwy
