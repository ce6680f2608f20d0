#include "runtime/Controller.h"

#include "engine/Phone.h"

#include <cmath>
#include <string_view>

namespace Kwy {

constexpr int MEMORY_FOR_HD = 2800;     // MB
constexpr float DIAGONAL_FOR_HD = 6.5f; // inches
constexpr float HEIGHT_FOR_HD = 810, DENSITY_FOR_HD = 250;
constexpr int FRAME_RATE = 60, OPTIMISED_FRAME_RATE = 30;

// A device that does not tell its density counts as large and dense.
void Controller::SetupQuality() {
    Device& device = *Phone::Current().device;
    const Vector2 screen = App::Current().PictureSize();
    const float density = device.DotsPerInch();
    const bool isDense = density <= 0 || density > DENSITY_FOR_HD;
    const bool isLarge =
        density <= 0 || std::hypot(screen.x / density, screen.y / density) > DIAGONAL_FOR_HD;
    qualityHD = device.MemoryMegabytes() >= MEMORY_FOR_HD ||
                (isLarge && screen.y > HEIGHT_FOR_HD && isDense);
    shouldOptimizePerformance = std::string_view(Device::PLATFORM) == "Android" && !qualityHD;
    SetFrameRate();
}

void Controller::SetFrameRate() const {
    Phone::Current().device->SetFrameRate(shouldOptimizePerformance ? OPTIMISED_FRAME_RATE
                                                                    : FRAME_RATE);
}

} // namespace Kwy
