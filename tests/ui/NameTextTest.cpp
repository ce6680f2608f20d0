#include "ui/NameText.h"

#include "HeadlessGame.h"
#include "base/Formats.h"
#include "base/Value.h"
#include "engine/Bundle.h"
#include "engine/Widgets.h"
#include "ui/ScreenManager.h"

namespace Kwy {
namespace {

TEST(NameText, FitsCardsAndBubblesForAllRiders) {
    HeadlessGame game("Gallery");
    game.Step(1);
    ScreenManager::Instance()->GoTo("GalleryRiders");
    game.Step(1);
    Text& onCard = game.Find<Text>("nameLabel");
    Text& inBubble = *game.Build(R"(<Text style="label left" size="202 56"/>)").Get<Text>();
    int riders = 0;
    const Value table =
        ParseJson(ReadFile(BuiltIn::Folder() + "/../tables/kwy2016_static_cyclists.json"));
    for (const Value& row : table.Items()) {
        const std::string& name = row["name"].Text();
        ShowName(onCard, name);
        inBubble.text = ShortSurname(name);
        EXPECT_FALSE(onCard.Layout().IsCut()) << name;
        EXPECT_FALSE(inBubble.Layout().IsCut()) << name;
        ++riders;
    }
    EXPECT_GE(riders, 200);
}

} // namespace
} // namespace Kwy
