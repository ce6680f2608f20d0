#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

// The player's team after one of the first races: five riders at the finish, each with his card.
class TeamPodium : public Component {
public:
    void HideCards();
    void ShowCards(); // one after the other

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    Template cardTemplate;
    Ref<Object> cards;
    std::vector<Ref<Object>> cardList;
};

} // namespace Kwy
