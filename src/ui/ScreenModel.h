#pragma once

#include <memory>
#include <string>

namespace Kwy {

// What only one screen understands; each derives its own.
struct AbstractScreenModel {
    virtual ~AbstractScreenModel() = default;
};

// What a change hands to the screen that it leads to.
struct ScreenModel {
    enum class ScreenEventType { STATIC, REDIRECT };

    ScreenEventType screenEventType = ScreenEventType::REDIRECT;
    std::string origin, target; // where the change comes from and where it goes
    int type = 0;               // free for the receiving screen
    std::shared_ptr<const AbstractScreenModel> abstractModel;
};
using ScreenModelPtr = std::shared_ptr<const ScreenModel>;

} // namespace Kwy
