#pragma once

#include "ui/AbstractModalController.h"

#include <vector>

namespace Larkvane::Orbitune::Entities {
struct Profile;
}

namespace Kwy {

// Two teams, one player: which one does he want to go on with? Confirming takes the one that he
// has found again, the other button keeps this phone's.
class MergeModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "MergeModal";

    using AbstractModalController::Open;
    using Profiles = std::vector<Larkvane::Orbitune::Entities::Profile>; // of an account
    void Open(const Profiles& local, const Profiles& remote);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> localTeam, remoteTeam;
};

} // namespace Kwy
