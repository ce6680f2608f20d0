#include "online/ObjectTemplateDatabase.h"

#include "HeadlessGame.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

namespace Kwy {

TEST(ObjectTemplateDatabase, ReusesInstancesUpToItsLimit) {
    HeadlessGame game;
    game.Build(R"(
        <Panel>
          <Panel component="AssetBundleTemplates" names="Tree, Gate" templateList="tree, gate"
                 stackSize="1">
            <Template id="tree"><Image/></Template>
            <Template id="gate"><Panel/></Template>
          </Panel>
        </Panel>)");
    ObjectTemplateDatabase& templates = ObjectTemplateDatabase::Instance();
    const Ref<Object> first = templates.Spawn("Tree"), second = templates.Spawn("Tree");
    ASSERT_TRUE(first && second);
    templates.Despawn(first);
    templates.Despawn(second);
    game.Frame();
    EXPECT_FALSE(second);
    EXPECT_EQ(templates.Spawn("Tree"), first);
    EXPECT_TRUE(first->IsActive());

    game.Expect("Gate has no such component");
    EXPECT_FALSE(templates.Spawn<Image>("Gate"));
    templates.RemoveTemplate("Tree");
    game.Expect("there is no template Tree");
    EXPECT_FALSE(templates.Spawn("Tree"));
    EXPECT_TRUE(first); // still in the scene
}

} // namespace Kwy
