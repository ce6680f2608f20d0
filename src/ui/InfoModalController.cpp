#include "ui/InfoModalController.h"

#include "engine/App.h"
#include "engine/Widgets.h"
#include "runtime/Globals.h"

#include <string_view>

namespace Kwy {

REGISTER_COMPONENT(InfoModalController);

constexpr std::string_view LINES[] = {"ID_CREDITS_BIG_TITLE",
                                      "ID_CREDITS_BIG_LABEL",
                                      "",
                                      "",
                                      "ID_CREDITS_CONTACT_TITLE",
                                      "ID_CREDITS_CONTACT_LABEL",
                                      "",
                                      "",
                                      "ID_CREDITS_START_TITLE",
                                      "",
                                      "",
                                      "ID_CREDITS_TITLE_1",
                                      "ID_CREDITS_LABEL_1",
                                      "ID_CREDITS_TEXT_1",
                                      "ID_CREDITS_LABEL_2",
                                      "ID_CREDITS_TEXT_2",
                                      "",
                                      "ID_CREDITS_TITLE_2",
                                      "ID_CREDITS_LABEL_5",
                                      "ID_CREDITS_TEXT_5",
                                      "ID_CREDITS_LABEL_6",
                                      "ID_CREDITS_TEXT_6",
                                      "ID_CREDITS_LABEL_8",
                                      "ID_CREDITS_TEXT_8",
                                      "ID_CREDITS_TEXT_9",
                                      "ID_CREDITS_LABEL_11",
                                      "ID_CREDITS_TEXT_11",
                                      "ID_CREDITS_TEXT_12",
                                      "ID_CREDITS_LABEL_13",
                                      "ID_CREDITS_TEXT_13",
                                      "ID_CREDITS_LABEL_14",
                                      "ID_CREDITS_TEXT_14",
                                      "ID_CREDITS_LABEL_15",
                                      "ID_CREDITS_TEXT_15"};

void InfoModalController::Wire(Wiring& w) {
    WIRE(PrefabLine, PrefabTitleLine, ListContainer);
}

void InfoModalController::OnStart() {
    const bool canWrite = !Globals::LARKVANE_CONTACT_MAIL().empty();
    bool isLeftOut = false; // with the space below
    for (const std::string_view id : LINES) {
        if (!id.empty())
            isLeftOut = !canWrite && id.find("CONTACT") != std::string_view::npos;
        if (isLeftOut)
            continue;
        const bool isText = id.find("TEXT") != std::string_view::npos;
        Object& line = (isText ? PrefabTitleLine : PrefabLine).Make(*ListContainer);
        line.Find<Text>()->text = id.empty() ? "" : App::Current().TextOf(std::string(id));
    }
}

} // namespace Kwy
