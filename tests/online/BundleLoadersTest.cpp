#include "online/BundleLoaders.h"

#include "HeadlessGame.h"
#include "base/Formats.h"
#include "engine/Object.h"
#include "online/AssetBundleManager.h"

namespace Kwy::ResourcesManagement::Loading {

// A loader can remove itself when it is done; what it has loaded lives as long as the scene.
TEST(BundleLoaders, PutThingsIntoTheScene) {
    for (const std::string loader :
         {"OrbituneBundleAssetLoader runAtStart", "LoadAsset downloadAtStart"}) {
        SCOPED_TRACE(loader);
        HeadlessGame game("Gallery");
        AssetBundleManager& manager = AssetBundleManager::Instance();
        manager.LoadAssetBundleManifest(Utility::GetPlatformName(), R"({"bundles": {"toys": []}})");
        manager.LoadAssetBundle(
            "toys", MakeZip({{"index.json", R"({"assets": [{"name": "ball", "kind": "template",
                                                            "file": "ball.xml"}]})"},
                             {"ball.xml", R"(<Panel id="ball"/>)"}}));
        game.Build("<" + loader +
                   R"(="true" id="loader" assetBundleName="toys" assetName="ball"/>)");
        if (auto* asked = game.TheApp().Find<OrbituneBundleBaseLoader>())
            asked->SetAutoDestroy(true);
        game.Step(0.1);
        EXPECT_FALSE(game.TheApp().ById("loader"));
        EXPECT_TRUE(game.TheApp().ById("ball"));
        game.TheApp().LoadScene("Gallery");
        game.Step(0.1);
        EXPECT_FALSE(game.TheApp().ById("ball"));
    }
}

TEST(BundleLoaders, KeepTextsAndPictures) {
    HeadlessGame game("Gallery");
    AssetBundleManager& manager = AssetBundleManager::Instance();
    manager.LoadAssetBundleManifest(Utility::GetPlatformName(), R"({"bundles": {"toys": []}})");
    manager.LoadAssetBundle(
        "toys", MakeZip({{"index.json", R"({"assets": [
                     {"name": "rules", "kind": "text", "file": "rules.xml"},
                     {"name": "ball", "kind": "sprite", "file": "ball.svg"}]})"},
                         {"rules.xml", "<Rules/>"},
                         {"ball.svg", BuiltIn::Read(BuiltIn::Names("sprites/").front())}}));
    game.Build(R"(<Panel>
        <OrbituneBundleXMLLoader runAtStart="true" assetBundleName="toys" assetName="rules"/>
        <OrbituneBundleSpriteLoader runAtStart="true" assetBundleName="toys" assetName="ball"/>
        <OrbituneBundleImageLoader runAtStart="true" assetBundleName="toys" assetName="bat"/>
      </Panel>)");
    game.Step(0.1);
    EXPECT_EQ(game.TheApp().Find<OrbituneBundleXMLLoader>()->LoadedXML, "<Rules/>");
    EXPECT_TRUE(game.TheApp().Find<OrbituneBundleSpriteLoader>()->LoadedSprite);
    EXPECT_FALSE(game.TheApp().Find<OrbituneBundleImageLoader>()->LoadedTexture);
}

} // namespace Kwy::ResourcesManagement::Loading
