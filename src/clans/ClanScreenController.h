#pragma once

#include "clans/ClanSystem.h"
#include "ui/AbstractScreen.h"

namespace Kwy {

// The screen of the clans in the menu: tabs at the top, and panels that lie over them.
class ClanScreenController : public AbstractScreen {
public:
    void SetClanScreen(ClanView view) {}
    void CloseClanScreen(ClanView view) {}
};

} // namespace Kwy
