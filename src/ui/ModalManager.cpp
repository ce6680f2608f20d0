#include "ui/ModalManager.h"

#include "engine/App.h"
#include "engine/Wiring.h"
#include "ui/AbstractModalController.h"
#include "ui/ScreenManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ModalManager);

static const PerRun<Ref<ModalManager>> popupsOfScene;

void ModalManager::Wire(Wiring& w) {
    WIRE_OPTIONAL(modalNames, modals);
}

Ref<ModalManager> ModalManager::Instance() {
    if (!*popupsOfScene)
        *popupsOfScene = App::Current().Find<ModalManager>();
    return *popupsOfScene;
}

std::string ModalManager::GetCorrectPopupName(std::string_view name) {
    return std::string(name) + (name.ends_with("Modal") ? "" : "Modal");
}

Ref<AbstractModalController> ModalManager::FindOrMake(const std::string& name) {
    const auto known = std::ranges::find(modalNames, name);
    const std::size_t place = known - modalNames.begin();
    if (known != modalNames.end())
        return place < modals.size() ? modals[place] : nullptr;
    AbstractModalController* made = nullptr;
    if (const Ref<ScreenManager> screens = ScreenManager::Instance()) {
        made = dynamic_cast<AbstractModalController*>(screens->getElement(name).Get());
    } else if (Template::Exists(name)) {
        made = Template::Named(name).Make(*object).Get<AbstractModalController>();
        if (made) {
            made->Build();
            made->Disable();
        }
    }
    if (made) {
        modalNames.push_back(name);
        modals.push_back(made);
    }
    return made;
}

bool ModalManager::WasAnyShown() {
    const auto all = App::Current().FindAll<AbstractModalController>(true);
    return std::ranges::any_of(all, [](const AbstractModalController* popup) {
        return popup->HoldsBack() && popup->WasShown();
    });
}

} // namespace Kwy
