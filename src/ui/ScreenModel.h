#pragma once

#include <memory>
#include <string>

namespace Kwy {

// Parameters for one particular screen, which derives its own class.
struct AbstractScreenModel {
    virtual ~AbstractScreenModel() = default;
};

// What a screen is told when it becomes the current one.
struct ScreenModel {
    enum class ScreenEventType { STATIC, REDIRECT };

    ScreenEventType screenEventType = ScreenEventType::REDIRECT;
    std::string origin, target; // where the change comes from and where it goes
    int type = 0;               // free for the receiving screen
    std::shared_ptr<const AbstractScreenModel> abstractModel;
};
using ScreenModelPtr = std::shared_ptr<const ScreenModel>;

} // namespace Kwy
