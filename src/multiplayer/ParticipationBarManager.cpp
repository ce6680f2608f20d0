#include "multiplayer/ParticipationBarManager.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(ParticipationBarManager);

void ParticipationBarManager::Wire(Wiring& w) {
    WIRE_OPTIONAL(FirstFillAmount, SecondFillAmount, UseAnchors);
}

void ParticipationBarManager::SetObjectives(int first, int second, int third) {
    objectives = {first, second, third};
}

void ParticipationBarManager::SetParticipationCount(int newParticipationCount) {
    participationCount = newParticipationCount;
    if (UseAnchors) {
        object->SetAnchors({0, 0}, {Fill(), 1});
        object->SetSize({});
    } else if (Image* bar = object->Get<Image>()) {
        bar->fill = Fill();
    }
}

float ParticipationBarManager::Fill() const {
    const auto [first, second, third] = objectives;
    const float count = float(participationCount);
    const auto between = [&](float from, float to, int begin, int end) {
        return from + (to - from) * (count - float(begin)) / float(end - begin);
    };
    if (participationCount <= 0)
        return 0;
    if (participationCount > third)
        return 1;
    if (participationCount > second)
        return between(SecondFillAmount, 1, second, third);
    if (participationCount > first)
        return between(FirstFillAmount, SecondFillAmount, first, second);
    return FirstFillAmount * count / float(first);
}

} // namespace Kwy
