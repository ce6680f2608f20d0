#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "online/FacebookManager.h"
#include "runtime/Controller.h"

#include <utility>

namespace Kwy {

void Controller::InitCheck() {
    if (std::exchange(isInitialized, true))
        return;
    Phone::Current().device->SetRunInBackground(false);
    SetupQuality();
    LocalizationManager::Instance().LoadLocalLanguages();
    FacebookManager::Instance().Init();
    GameDataManager::Instance().Load();
}

} // namespace Kwy
