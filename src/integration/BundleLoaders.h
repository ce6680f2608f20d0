#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy::ResourcesManagement::Loading {

// Opens a cached bundle with all that it needs and takes one thing out of it. Works once, and then
// usually removes itself.
class OrbituneBundleBaseLoader : public Component {
public:
    // Nothing happens, and nobody is called, before the platform's manifest is there.
    virtual void StartLoading(Callback<> success = {});
    void SetAutoDestroy(bool on) { autoDestroy = on; }

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    virtual bool Load() { return true; } // false: the success callback stays silent
    void RunLoadingProcess();

    Callback<> onLoadingSuccess;

private:
    Task LoadingCoroutine();

    bool runAtStart = false, autoDestroy = false;
};

class OrbituneBundleSceneLoader : public OrbituneBundleBaseLoader {
public:
    std::string SceneAssetBundleName, SceneName;
    bool IsAdditive = false;

protected:
    void Wire(Wiring& w) override;
    bool Load() override;
};

} // namespace Kwy::ResourcesManagement::Loading

namespace Kwy {
using ResourcesManagement::Loading::OrbituneBundleSceneLoader;
} // namespace Kwy
