#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class AbstractModalController;

// Finds the popups of a scene by name. Each is a file of content/templates, made when it is first
// asked for; one that is in the scene itself is listed with its name. It only finds them: a popup
// opens itself, or the screen manager opens it.
class ModalManager : public Component {
public:
    static Ref<ModalManager> Instance(); // of the current scene; may be none
    static std::string GetCorrectPopupName(std::string_view name); // all end with "Modal"

    // None when there is no such popup or when it is none of this class.
    template <typename T>
    Ref<T> GetModal(std::string_view name) {
        return dynamic_cast<T*>(FindOrMake(GetCorrectPopupName(name)).Get());
    }
    template <typename T>
    static Ref<T> Find(std::string_view name = T::FILE) {
        const Ref<ModalManager> scene = Instance();
        return scene ? scene->GetModal<T>(name) : nullptr;
    }

    // Whether any popup was there when this frame began. "Back" then belongs to the popup and must
    // not lead away behind it.
    static bool WasAnyShown();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<AbstractModalController> FindOrMake(const std::string& name);

    std::vector<std::string> modalNames;
    std::vector<Ref<AbstractModalController>> modals; // at the places of their names
};

} // namespace Kwy
