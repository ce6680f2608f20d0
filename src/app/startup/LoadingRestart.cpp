#include "base/Log.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "online/FileManager.h"
#include "online/Neighbours.h"
#include "online/SceneRedirector.h"
#include "runtime/Globals.h"

namespace Kwy::Neighbours {

void RestartLoadingWithoughSkippingCachedFiles() {
    GameDataManager& data = GameDataManager::Instance();
    data.StaticDataLoadedCorrectly = data.DynamicDataLoadedCorrectly =
        true; // so that the game restarts only once
    Preferences& preferences = *Phone::Current().preferences;
    preferences.SetText(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY, "0");
    preferences.Save();
    *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA = true;
    SceneRedirector::LoadScene(Globals::START_SCENE_NAME);
}

void RestartLoadingWithClearedCachedFiles() {
    for (const std::string& name : DownloadedSpreadsheetData::AllSpreadsheetsNames()) {
        Log::Warning("deleting: " + name);
        FileManager::Instance().DeleteFile(name);
    }
    RestartLoadingWithoughSkippingCachedFiles();
}

} // namespace Kwy::Neighbours
