#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// A star that is won or still to win.
class StarView : public Component {
public:
    void fill() { Show(true); }
    void unfill() { Show(false); }
    void Show(bool full);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> filled, unfilled;
};

// Something that is shown in one state only.
class StandardStateContentView : public Component {
public:
    void Show();
    void Hide();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> container;
};

} // namespace Kwy
