#include "base/Ids.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"

namespace Kwy {

// Something to learn while the game loads. The first start has no hints yet.
class LoadingHint : public Component {
protected:
    void Wire(Wiring& w) override {
        w("titleLabel", titleLabel);
        w("label", label);
    }
    void OnCreate() override {
        const std::vector<std::string>& hints = GameDataManager::Instance().LoadingHintsList;
        titleLabel->object->SetActive(!hints.empty());
        label->object->SetActive(!hints.empty());
        if (!hints.empty())
            label->text = Localized(hints[Random(NewSeed()).Between(0, int(hints.size()) - 1)]);
    }

private:
    Ref<Text> titleLabel, label;
};

REGISTER_COMPONENT(LoadingHint);

} // namespace Kwy
