#pragma once

#include "ui/AbstractModalController.h"

namespace Kwy {

// Opens at the end of the career, when its last stage is passed.
class SeasonOverModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "SeasonOverModal";
    void Setup(Callback<> callback); // runs when the player confirms

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    Ref<Text> DescriptionLabel;
    Ref<Image> raceImage;
};

} // namespace Kwy
