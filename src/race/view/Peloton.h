#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "race/view/Scenery.h"

namespace Kwy {

// A field of 110 riders on a rolling road, to look at: every region and every weather at a tap.
class Peloton : public Component {
public:
    void NextRegion();
    void NextWeather();
    void SetLand(Region region, WeatherType weather);

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    struct Place {
        Ref<Rider> rider;
        float ahead; // of the middle of the field, in units
        int lane;
        float drift; // how its place in the field wavers
    };
    Ref<Scenery> scenery;
    Ref<Camera> camera;
    Ref<Object> field;
    Ref<Image> weatherSign;
    std::vector<PicturePtr> weatherSigns; // in the order of WeatherType
    int riderCount = 110;
    float speed = 6; // units a second
    std::vector<Place> places;
    float ridden = 0;
};

} // namespace Kwy
