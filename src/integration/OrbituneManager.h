#pragma once

#include "backend/model/Resources.h"
#include "base/Errors.h"
#include "engine/Task.h"
#include "runtime/Singleton.h"

#include <memory>
#include <vector>

namespace Larkvane::Resources {
class ResourcesInitializer;
}

namespace Kwy {

using Larkvane::Orbitune::Entities::IAPPackage;

// The game's one way to its backend: features ask here and hear of the outcome by a callback.
class OrbituneManager : public Singleton<OrbituneManager> {
public:
    // The catalogue of the start-up pack; none before it has been read.
    inline static const PerRun<std::shared_ptr<Larkvane::Resources::ResourcesInitializer>>
        ResourcesInitializer;

    // What the platform's store sells: from the pack, or else from the backend.
    void GetIAPPackages(Callback<void(std::vector<IAPPackage>)> onSuccess,
                        Callback<void(ErrorPtr)> onFail);

    // Every failure of the backend passes here before its feature hears of it.
    void HandleErrors(const ErrorPtr& exception, const Callback<void(ErrorPtr)>& errorCallback);

private:
    Task AskForPackages(Callback<void(std::vector<IAPPackage>)> onSuccess,
                        Callback<void(ErrorPtr)> onFail);
};

} // namespace Kwy
