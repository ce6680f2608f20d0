#include "data/LocalizationManager.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/TableRow.h"
#include "engine/Bundle.h"
#include "engine/Phone.h"

namespace Kwy::Localization {

namespace {

constexpr const char* NAMES[] = {"UNDEFINED",  "DANISH",  "ENGLISH",   "FRENCH",
                                 "GERMAN",     "ITALIAN", "NORWEGIAN", "POLISH",
                                 "PORTUGUESE", "SPANISH", "DUTCH"};
static_assert(std::size(NAMES) == std::size_t(Language::COUNT));

Value ParseRows(std::string_view bytes) {
    return ParseJson(DecodeText(bytes));
}

} // namespace

void LocalizationManager::OnCreate() {
    App::Current().lookUpText = [self =
                                     Ref<const LocalizationManager>(this)](const std::string& id) {
        return self ? self->GetLocalizedString(id) : id;
    };
}

std::string LocalizationManager::GetLocalizedString(const std::string& key) const {
    if (const auto found = translations.find(key); found != translations.end())
        return found->second;
    Log::Warning("[LocalizationManager] Translations dont contains key: " + key +
                 ", translations count: " + std::to_string(translations.size()));
    return key;
}

std::string LocalizationManager::CurrentLanguageAsString() const {
    return NAMES[int(currentLanguage)];
}

std::vector<std::string> LocalizationManager::Languages() {
    return {std::begin(NAMES) + int(Language::DANISH), std::end(NAMES)};
}

// By the English name that phones report; the game speaks English where it does not know the
// language.
Language LocalizationManager::DeviceLanguage() {
    const std::string device = UpperCase(Phone::Current().device->Language());
    for (int i = int(Language::DANISH); i < int(Language::COUNT); ++i)
        if (device == NAMES[i])
            return Language(i);
    return Language::ENGLISH;
}

// The freshest table there is: just downloaded, kept from an earlier download, or built in.
Value LocalizationManager::FindRows() {
    if (DownloadedSpreadsheetData::SpreadsheetsLoaded()) {
        if (Value rows = DownloadedSpreadsheetData::LoadSpreadsheet(LOCALIZATION_SPREADSHEET_NAME);
            !rows.IsNone())
            return rows;
        if (const auto bytes = Phone::Current().cache->Read(LOCALIZATION_SPREADSHEET_NAME))
            return ParseRows(*bytes);
        Log::Error(
            "LocalizationManager::FindRows - the downloaded texts are gone, only a few are left");
    }
    return ParseRows(
        BuiltIn::Read("texts/" + std::string(MINIMAL_LOCALIZATION_SPREADSHEET_NAME) + ".json"));
}

void LocalizationManager::LoadTranslations() {
    const std::string column = CurrentLanguageAsString();
    const Value rows = FindRows();
    std::unordered_map<std::string, std::string> loaded;
    loaded.reserve(rows.Size());
    std::size_t number = 0;
    for (const Value& cells : rows.Items()) {
        const TableRow row(LOCALIZATION_SPREADSHEET_NAME, ++number, cells);
        const std::string id = row.Get<std::string>("id");
        std::string text = row.Get<std::string>(column);
        if (text.find("\\n") != std::string::npos)
            text = ReplaceAll(std::move(text), "\\n", "\n");
        if (!loaded.emplace(id, std::move(text)).second)
            row.Fail("id", "the text " + id + " is there twice");
    }
    translations = std::move(loaded);
}

void LocalizationManager::LoadLocalLanguages() {
    if (localLanguagesLoaded)
        return;
    localLanguagesLoaded = true;
    currentLanguage = DeviceLanguage();
    LoadTranslations();
}

// The store holds the table only after a download, so a second call without one does nothing.
void LocalizationManager::LoadLanguages() {
    if (!DownloadedSpreadsheetData::SpreadsheetsLoaded() ||
        DownloadedSpreadsheetData::LoadSpreadsheet(LOCALIZATION_SPREADSHEET_NAME).IsNone())
        return;
    currentLanguage = DeviceLanguage();
    LoadTranslations();
    DownloadedSpreadsheetData::RemoveSpreadsheet(LOCALIZATION_SPREADSHEET_NAME);
}

void LocalizationManager::ChangeLanguage(Language newLanguage, bool force) {
    if (newLanguage == currentLanguage && !force)
        return;
    currentLanguage = newLanguage;
    LoadTranslations();
    OnLanguageChanged.Raise();
}

void LocalizationManager::UpdateLanguage() {
    ChangeLanguage(DeviceLanguage(), true);
}

} // namespace Kwy::Localization

namespace Kwy {

std::string Localized(const std::string& id) {
    return LocalizationManager::Instance().GetLocalizedString(id);
}

std::string Localized(const std::string& id, const std::vector<std::string>& values) {
    std::vector<std::string> fromOne{""};
    fromOne.insert(fromOne.end(), values.begin(), values.end());
    return Format(Localized(id), fromOne);
}

} // namespace Kwy
