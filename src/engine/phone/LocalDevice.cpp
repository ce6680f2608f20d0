#include "engine/phone/LocalDevice.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Window.h"
#include "engine/phone/LocalFolders.h"
#include "engine/phone/PhoneSheet.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>

extern char** environ;

namespace Kwy {

namespace {

constexpr std::pair<std::string_view, const char*> LANGUAGES[] = {
    {"da", "Danish"},        {"en", "English"},
    {"fr", "French"},        {"de", "German"},
    {"it", "Italian"},       {"nb", "Norwegian"},
    {"nn", "Norwegian"},     {"no", "Norwegian"},
    {"pl", "Polish"},        {"pt", "Portuguese"},
    {"es", "Spanish"},       {"nl", "Dutch"},
    {"sv", "Swedish"},       {"cs", "Czech"},
    {"sk", "Slovak"},        {"sl", "Slovenian"},
    {"ro", "Romanian"},      {"et", "Estonian"},
    {"lv", "Latvian"},       {"lt", "Lithuanian"},
    {"ru", "Russian"},       {"uk", "Ukrainian"},
    {"be", "Belarusian"},    {"tr", "Turkish"},
    {"th", "Thai"},          {"ja", "Japanese"},
    {"ko", "Korean"},        {"zh", "ChineseSimplified"},
    {"hr", "SerboCroatian"}, {"sr", "SerboCroatian"}};

// The locale of texts, as the system's tools read it.
std::string SystemLocale() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(variable); value && *value)
            return value;
    return "";
}

// Hands an address to the desktop, as an argument and never through a shell.
void OpenOnDesktop(const std::string& address) {
    std::string program = "xdg-open", argument = address;
    char* arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0)
        Log::Warning("Device - this machine cannot open addresses");
}

class LocalDevice : public Device {
public:
    explicit LocalDevice(Window* window) : window(window) {}

    float DotsPerInch() override {
        float diagonal = 0;
        return SDL_GetDisplayDPI(0, &diagonal, nullptr, nullptr) == 0 ? diagonal : 0;
    }
    int MemoryMegabytes() override { return SDL_GetSystemRAM(); }
    std::string Language() override { return LanguageOfLocale(SystemLocale()); }
    std::string Region() override { return RegionOfLocale(SystemLocale()); }
    std::optional<std::int64_t> FreeBytes() override {
        std::error_code error;
        const auto space = std::filesystem::space(CacheFolder(), error);
        return error ? std::nullopt : std::optional(std::int64_t(space.available));
    }
    void SetFrameRate(int framesPerSecond) override {
        if (window)
            window->SetFrameRate(framesPerSecond);
    }
    void SetRunInBackground(bool on) override {
        if (window)
            window->SetRunsInBackground(on);
    }
    void SetNeverSleep(bool on) override {
        on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }

    void OpenAddress(const std::string& address) override {
        try {
            OpenOnDesktop(WebAddress::Parse(address).Text());
        } catch (const Error& error) {
            Log::Warning("Device - does not open \"" + address.substr(0, 100) +
                         "\": " + error.Message());
        }
    }
    void WriteMail(const std::string& to, const std::string& subject,
                   const std::string& text) override {
        OpenOnDesktop("mailto:" + PercentEncode(to) + "?subject=" + PercentEncode(subject) +
                      "&body=" + PercentEncode(text));
    }
    void OpenStorePage(const std::string& appId) override {
        const bool plain = !appId.empty() && std::ranges::all_of(appId, [](unsigned char c) {
            return std::isalnum(c) || c == '.' || c == '_';
        });
        const std::string pattern = Setting("StorePagePattern");
        if (!plain)
            Log::Warning("Device - \"" + appId.substr(0, 100) + "\" is no app's id");
        else if (!pattern.empty())
            OpenAddress(Format(pattern, {appId}));
    }
    void AskForTracking(Callback<void(bool)> answer) override {
        PhoneSheet::Ask("ID_PHONE_TRACKING_TITLE", "ID_PHONE_TRACKING_TEXT",
                        {"ID_PHONE_ALLOW", "ID_PHONE_REFUSE"},
                        answer.Then([](int button) { return button == 0; }));
    }

private:
    Window* window; // lives as long as the program
};

} // namespace

std::string LanguageOfLocale(std::string_view locale) {
    const std::string_view code = locale.substr(0, locale.find_first_of("_.@-"));
    for (const auto& [known, name] : LANGUAGES)
        if (code == known)
            return name;
    return "English";
}

std::string RegionOfLocale(std::string_view locale) {
    const std::size_t begin = locale.find('_');
    if (begin == std::string_view::npos)
        return "";
    const std::string_view rest = locale.substr(begin + 1);
    return std::string(rest.substr(0, rest.find_first_of(".@")));
}

std::shared_ptr<Device> MakeLocalDevice(Window* window) {
    return std::make_shared<LocalDevice>(window);
}

} // namespace Kwy
