#include "engine/phone/PhoneSheet.h"

#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(PhoneSheet);

namespace {

constexpr float HEIGHT_WITHOUT_BUTTONS = 322;
constexpr float BUTTON_HEIGHT = 136, BUTTON_GAP = 16;

PerRun<std::vector<int>> script;

std::string Translated(const std::string& text) {
    return text.starts_with("ID_") ? App::Current().TextOf(text) : text;
}

} // namespace

void PhoneSheet::Wire(Wiring& w) {
    WIRE(title, description, buttonsParent);
    w("Window", window);
    WIRE(button);
}

void PhoneSheet::AnswerNext(std::vector<int> buttons) {
    *script = std::move(buttons);
}

void PhoneSheet::Ask(std::string title, std::string description, std::vector<std::string> buttons,
                     Callback<void(int)> answer) {
    if (!script->empty()) {
        const int button = script->front();
        script->erase(script->begin());
        Phone::Current().Later([answer, button] { answer(button); });
        return;
    }
    Object& sheet = Template::Named("PhoneSheet").Make(App::Current().Scenes().front()->Root());
    sheet.Get<PhoneSheet>()->Show(title, description, buttons, answer);
}

void PhoneSheet::Show(const std::string& titleText, const std::string& descriptionText,
                      const std::vector<std::string>& buttons, Callback<void(int)> answer) {
    title->text = Translated(titleText);
    description->text = Translated(descriptionText);
    const float height = float(buttons.size()) * (BUTTON_HEIGHT + BUTTON_GAP) - BUTTON_GAP;
    buttonsParent->SetSize({0, height});
    window->SetSize({window->Size().x, HEIGHT_WITHOUT_BUTTONS + height});
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        Object& made = button.Make(*buttonsParent);
        made.Find<Text>()->text = Translated(buttons[i]);
        made.Get<Button>()->clicked = Bind([this, i, answer] {
            Phone::Current().Later([answer, i] { answer(int(i)); });
            object->DestroyNow();
        });
    }
}

} // namespace Kwy
