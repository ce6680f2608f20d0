#include "engine/Phone.h"

#include "base/Formats.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Bundle.h"

#include <map>
#include <set>

namespace Kwy {

Phone& Phone::Current() {
    return App::Current().Phone();
}

void Phone::RunFrame() {
    for (const auto& answer : std::exchange(answers, {}))
        try {
            answer();
        } catch (...) {
            App::LogCaught("an answer of the phone", nullptr);
        }
    preferences->RunFrame();
    saves->RunFrame();
    sound->RunFrame();
    http->RunFrame();
}

const std::string* HttpExchange::Header(std::string_view name) const {
    for (const auto& [key, value] : headers)
        if (EqualsIgnoringCase(key, name))
            return &value;
    return nullptr;
}

bool CacheFiles::IsAllowed(std::string_view name) {
    const bool allowed = IsPlainFileName(name);
    if (!allowed)
        Log::Error("CacheFiles - refused the name \"" + std::string(name.substr(0, 100)) + "\"");
    return allowed;
}

// A clip is loaded once for all who play it, and freed with the last of them.
SoundPtr Sound::Named(std::string_view name) {
    struct Known {
        std::weak_ptr<const Sound> sound;
        bool isMissing = false;
    };
    static PerRun<std::map<std::string, Known, std::less<>>> all;
    Known& known = (*all)[std::string(name)];
    if (const SoundPtr sound = known.sound.lock(); sound || known.isMissing)
        return sound;
    std::function<std::string()> read;
    for (const char* ending : {".wav", ".ogg"})
        if (const std::string path = "sounds/" + std::string(name) + ending; BuiltIn::Has(path))
            read = [path] { return BuiltIn::Read(path); };
    for (const auto& bundle : Bundle::AllOpen())
        if (!read && bundle->Has(AssetKind::SOUND, name))
            read = [bytes = bundle->Read(AssetKind::SOUND, name)] { return bytes; };
    if (!read)
        Log::Error("Sound - there is no clip " + std::string(name));
    const SoundPtr sound =
        read ? Phone::Current().sound->Load(std::string(name), std::move(read)) : nullptr;
    known = {sound, !sound};
    return sound;
}

// --- Analytics

namespace {

// Holds events back until it is started. Then it records them, unless submission is off.
class HeldAnalytics : public Analytics {
public:
    explicit HeldAnalytics(std::shared_ptr<std::vector<std::string>> record)
        : record(std::move(record)) {}

    void Start() override {
        started = true;
        for (std::string& event : std::exchange(held, {}))
            Send(std::move(event));
    }
    void SetSubmission(bool on) override { submits = on; }
    void SetEngineAnalytics(bool) override {}
    void Design(const std::string& name, std::optional<double> value) override {
        Send("Analytics.Design " + name + (value ? " " + NumberText(*value) : ""));
    }
    void Resource(Flow flow, const std::string& currency, double amount, const std::string& type,
                  const std::string& id) override {
        Send(std::string("Analytics.Resource ") + (flow == Flow::SOURCE ? "source " : "sink ") +
             ReplaceAll(currency, "_", "") + " " + NumberText(amount) + " " + type + " " + id);
    }
    void Progression(Step step, const std::string& first, const std::string& second,
                     const std::string& third, std::optional<int> score) override {
        const char* const steps[] = {"start ", "complete ", "fail "};
        Send(std::string("Analytics.Progression ") + steps[int(step)] + first + ":" + second + ":" +
             third + (score ? " " + std::to_string(*score) : ""));
    }
    void Business(const std::string& currency, int cents, const std::string& type,
                  const std::string& id, const std::string& cart, const std::string&) override {
        Send("Analytics.Business " + currency + " " + std::to_string(cents) + " " + type + " " +
             id + " " + cart);
    }
    void Error(Severity severity, const std::string& text) override {
        Send("Analytics.Error " + std::to_string(int(severity)) + " " + text);
    }
    void SetDimension(const std::string& value) override {
        Send("Analytics.SetDimension " + value);
    }

private:
    void Send(std::string event) {
        if (!started)
            held.push_back(std::move(event));
        else if (submits)
            record->push_back(std::move(event));
    }
    std::shared_ptr<std::vector<std::string>> record;
    std::vector<std::string> held;
    bool started = false, submits = true;
};

} // namespace

std::shared_ptr<Analytics>
MakeRecordingAnalytics(std::shared_ptr<std::vector<std::string>> record) {
    return std::make_shared<HeldAnalytics>(std::move(record));
}

// --- Settings

std::string Setting(std::string_view key) {
    static const Value settings = [] {
        try {
            return ParseJson(BuiltIn::Read("settings.json"));
        } catch (const Error& error) {
            Log::Error("Settings - the game has none: " + error.FullText());
            return Value::Object();
        }
    }();
    static std::set<std::string, std::less<>> missing;
    const Value* value = settings.Find(key);
    if (!value && missing.insert(std::string(key)).second)
        Log::Warning("Settings - there is no " + std::string(key));
    return value ? value->TextOr("") : "";
}

} // namespace Kwy
