#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The lines of the credits: who has made the game, and a few words about each of them.
class InfoModalController : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    Template PrefabLine, PrefabTitleLine;
    Ref<Object> ListContainer;
};

} // namespace Kwy
