#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <cstdint>

namespace Kwy {

class CountingText;

// Makes a sample of the showcase work: each tap on the plus of the counter earns some coins.
class Showcase : public Component {
public:
    void Earn();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<CountingText> coins;
    std::int64_t earned = 0;
};

} // namespace Kwy
