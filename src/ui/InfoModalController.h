#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The lines of the credits: who has made the game, and what they say about it.
class InfoModalController : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    Template PrefabLine, PrefabTitleLine;
    Ref<Object> ListContainer;
};

} // namespace Kwy
