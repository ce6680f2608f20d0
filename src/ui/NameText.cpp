#include "ui/NameText.h"

#include "base/Texts.h"
#include "engine/Widgets.h"

namespace Kwy {

void ShowName(Text& label, const std::string& name) {
    label.text = name;
    const std::size_t blank = name.find(' ');
    if (blank != std::string::npos && label.Layout().IsCut())
        label.text = FirstCharacters(name, 1) + "." + name.substr(blank);
}

std::string ShortSurname(const std::string& name) {
    const std::string surname = name.substr(name.rfind(' ') + 1);
    return surname.substr(0, surname.find('-'));
}

} // namespace Kwy
