#include "integration/SceneRedirector.h"

#include "engine/App.h"
#include "engine/Bundle.h"

namespace Kwy {

void SceneRedirector::LoadScene(const std::string& sceneName, const std::string& bundleName) {
    if (!bundleName.empty())
        Bundle::Find(bundleName); // opens the one that the game was shipped with
    App::Current().LoadScene(sceneName);
}

void SceneRedirector::LoadSceneAdditively(const std::string& sceneName,
                                          const std::string& bundleName, Callback<> onLoaded) {
    if (!bundleName.empty())
        Bundle::Find(bundleName);
    App& app = App::Current();
    app.AddScene(sceneName);
    app.Runner().Start([](std::string scene, Callback<> loaded) -> Task {
        co_await NextFrame();
        if (App::Current().FindScene(scene))
            loaded();
    }(sceneName, onLoaded));
}

} // namespace Kwy
