#pragma once

#include "base/Value.h"
#include "runtime/Singleton.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Kwy::Localization {

// A member's name is also that of its column in the texts, which tools/steps/texts.py writes.
enum class Language {
    UNDEFINED,
    DANISH,
    ENGLISH,
    FRENCH,
    GERMAN,
    ITALIAN,
    NORWEGIAN,
    POLISH,
    PORTUGUESE,
    SPANISH,
    DUTCH,
    COUNT
};

// All texts that a player reads, by id, in one language at a time. A small table that is built into
// the game serves until the full one has been downloaded.
class LocalizationManager : public Singleton<LocalizationManager> {
public:
    static constexpr const char* LOCALIZATION_SPREADSHEET_NAME = "kwy2016_localization";
    static constexpr const char* MINIMAL_LOCALIZATION_SPREADSHEET_NAME =
        "kwy2016_minimal_localization";

    Event<> OnLanguageChanged;

    // The id itself, and a warning, for one that the table lacks.
    std::string GetLocalizedString(const std::string& key) const;

    void GetLocalizationForClan(const std::string& toTranslate,
                                Callback<void(std::string)> callback) const {
        callback(GetLocalizedString(toTranslate));
    }

    Language CurrentLanguage() const { return currentLanguage; }
    std::string CurrentLanguageAsString() const;
    static std::vector<std::string> Languages(); // the names of all

    void LoadLocalLanguages(); // once a run: whatever table there is
    void LoadLanguages();      // once a download: the full table, whose errors pass to the caller
    void ChangeLanguage(Language newLanguage, bool force);
    void UpdateLanguage(); // to the device's

protected:
    void OnCreate() override; // texts of scenes are looked up here from now on

private:
    static Language DeviceLanguage();
    static Value FindRows();
    void LoadTranslations();

    std::unordered_map<std::string, std::string> translations;
    Language currentLanguage = Language::UNDEFINED;
    bool localLanguagesLoaded = false;
};

} // namespace Kwy::Localization

namespace Kwy {
using Localization::Language;
using Localization::LocalizationManager;
// Short for LocalizationManager::Instance().GetLocalizedString(id).
std::string Localized(const std::string& id);
// The same with its places {1}, {2} ... filled, once: a "{2}" in a player's name stays there.
std::string Localized(const std::string& id, const std::vector<std::string>& values);
} // namespace Kwy
