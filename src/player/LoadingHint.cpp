#include "base/Random.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "player/PlayerStateData.h"

#include <algorithm>

namespace Kwy {

constexpr int HINTS_A_LEVEL = 5;

// A random hint while the game loads. The table begins with what helps in a first race, and each
// level adds more hints. There are none before the tables have been read.
class LoadingHint : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(titleLabel, label); }
    void OnCreate() override {
        GameDataManager& data = GameDataManager::Instance();
        const std::vector<std::string>& hints = data.LoadingHintsList;
        const int level = data.isDynamicDataLoaded ? PlayerState().Level() : 1;
        const int known = std::min(int(hints.size()), HINTS_A_LEVEL * level);
        titleLabel->object->SetActive(!hints.empty());
        label->object->SetActive(!hints.empty());
        if (!hints.empty())
            label->text = Localized(hints[Random().Between(0, known - 1)]);
    }

private:
    Ref<Text> titleLabel, label;
};

REGISTER_COMPONENT(LoadingHint);

} // namespace Kwy
