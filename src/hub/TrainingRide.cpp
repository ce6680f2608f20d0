#include "hub/TrainingRide.h"

#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/RiderPicture.h"
#include "engine/Wiring.h"
#include "player/PlayerStateData.h"
#include "team/RiderLook.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TrainingRide);

constexpr float UNSEEN = 200; // so far beyond the edge a rider is out of sight

void TrainingRide::Wire(Wiring& w) {
    WIRE(riders);
    WIRE_OPTIONAL(speed);
}

// The group begins just outside the visible part.
void TrainingRide::OnStart() {
    float front = riders.front()->object->Position().x;
    for (const Ref<RiderPicture>& rider : riders)
        front = std::max(front, rider->object->Position().x);
    const float way = -object->Area().width / 2 - UNSEEN - front;
    for (const Ref<RiderPicture>& rider : riders)
        rider->object->SetPosition(rider->object->Position() + Vector2{way, 0});
}

void TrainingRide::OnEnable() {
    isDressed = false; // the player may have chosen another jersey meanwhile
}

// The player's data may still be on its way when the hub opens.
void TrainingRide::Dress() {
    if (isDressed || !GameDataManager::Instance().isDynamicDataLoaded)
        return;
    isDressed = true;
    const RiderColors team = DressedIn(PlayerState().PlayerDefinedTeamJersey());
    for (const Ref<RiderPicture>& rider : riders) {
        RiderColors& colors = rider->pose.colors;
        const Color skin = colors.skin, bike = colors.bike;
        colors = team;
        colors.skin = skin;
        colors.bike = bike;
    }
}

void TrainingRide::OnUpdate() {
    Dress();
    const float width = object->Area().width, way = speed * FrameSeconds();
    for (const Ref<RiderPicture>& rider : riders) {
        Vector2 place = rider->object->Position();
        place.x += way;
        if (place.x > width / 2 + UNSEEN)
            place.x -= width + 2 * UNSEEN;
        rider->object->SetPosition(place);
    }
}

} // namespace Kwy
