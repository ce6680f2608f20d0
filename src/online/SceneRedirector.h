#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// The way from one full scene to the next: the small scene "Load" is shown between them while
// memory is freed. Scenes without a bundle are built into the game.
class SceneRedirector : public Component {
public:
    // The scene that is there works on until the frame ends. Of two calls the later one wins.
    static void LoadScene(const std::string& sceneName, const std::string& bundleName = "");
    static void LoadSceneAdditively(const std::string& sceneName, const std::string& bundleName,
                                    Callback<> onLoaded);

protected:
    void OnUpdate() override;

private:
    void LeadOn();

    bool initialized = false;
    float initializeTimer = 0.5f; // real seconds until the next scene
};

} // namespace Kwy
