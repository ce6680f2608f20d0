#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy {

// The phone's own dialog: purchases, videos, logins and permissions come as a title, a text and up
// to four buttons, above everything that the game shows.
class PhoneSheet : public Component {
public:
    // The answer is the number of the button, in a later frame. What begins with "ID_" is shown in
    // the player's language.
    static void Ask(std::string title, std::string description, std::vector<std::string> buttons,
                    Callback<void(int)> answer);
    // For tests: the next sheets are answered without being shown.
    static void AnswerNext(std::vector<int> buttons);

protected:
    void Wire(Wiring& w) override;

private:
    void Show(const std::string& title, const std::string& description,
              const std::vector<std::string>& buttons, Callback<void(int)> answer);
    Ref<Text> title, description;
    Ref<Object> buttonsParent, window;
    Template button;
};

} // namespace Kwy
