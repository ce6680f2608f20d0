#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Template.h"

#include <memory>
#include <string>

namespace Kwy {
class Picture;
}

namespace Kwy::ResourcesManagement::Loading {

// Opens a cached bundle with all that it needs and takes one thing out of it. Afterwards it removes
// itself if SetAutoDestroy says so.
class OrbituneBundleBaseLoader : public Component {
public:
    // Does nothing, and never calls back, if the platform's manifest is not there yet.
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

// Puts an instance of a template into the scene.
class OrbituneBundleAssetLoader : public OrbituneBundleBaseLoader {
public:
    std::string AssetBundleName, AssetName;

protected:
    void Wire(Wiring& w) override;
    bool Load() override;
    virtual void Take(); // the bundle is open, unless it is missing
};

class OrbituneBundleSpriteLoader : public OrbituneBundleAssetLoader {
public:
    std::shared_ptr<const Picture> LoadedSprite; // none when the bundle lacks it

protected:
    void Take() override;
};

class OrbituneBundleImageLoader : public OrbituneBundleAssetLoader {
public:
    std::shared_ptr<const Picture> LoadedTexture;

protected:
    void Take() override;
};

class OrbituneBundleXMLLoader : public OrbituneBundleAssetLoader {
public:
    std::string LoadedXML;

protected:
    void Take() override;
};

class OrbituneBundleSceneLoader : public OrbituneBundleBaseLoader {
public:
    void LoadSceneFromBundle(const std::string& sceneName, const std::string& bundleName,
                             Callback<> success);
    std::string SceneAssetBundleName, SceneName;
    bool IsAdditive = false;

protected:
    void Wire(Wiring& w) override;
    bool Load() override;
};

// A scene that needs no bundle.
class OrbituneBuildInSceneLoader : public OrbituneBundleBaseLoader {
public:
    void StartLoading(Callback<> success = {}) override;
    std::string SceneName;
    bool IsAdditive = false;

protected:
    void Wire(Wiring& w) override;
    bool Load() override;
};

// Takes bundles from the cache, or else from the application's own folder, and says in the log how
// long that took. Each does its work once and removes itself.
class LoadBase : public Component {
public:
    void StartDownload();

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    virtual Task Work(); // the manifest is loaded, if there is one

private:
    Task Initialize();
    bool downloadAtStart = false;
};

class LoadAsset : public LoadBase {
protected:
    void Wire(Wiring& w) override;
    Task Work() override;

private:
    std::string assetBundleName, assetName;
};

class LoadScene : public LoadBase {
protected:
    void Wire(Wiring& w) override;
    Task Work() override;

private:
    std::string sceneAssetBundle, levelName;
    bool isAdditive = false;
};

} // namespace Kwy::ResourcesManagement::Loading

namespace Kwy {
using ResourcesManagement::Loading::OrbituneBuildInSceneLoader;
using ResourcesManagement::Loading::OrbituneBundleAssetLoader;
using ResourcesManagement::Loading::OrbituneBundleSceneLoader;
using ResourcesManagement::Loading::OrbituneBundleSpriteLoader;
} // namespace Kwy
