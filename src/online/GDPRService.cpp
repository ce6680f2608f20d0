#include "online/GDPRService.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/Phone.h"

#include <utility>

namespace Kwy {

namespace {

constexpr int ALL_ACCEPTED = 1, ALL_DECLINED = 2;
constexpr const char* NAMES[] = {"ADS_NETWORK", "FACEBOOK", "ANALYTICS", "ENGINE_ANALYTICS",
                                 "ATTRIBUTION"};

const PerRun<bool> isAnalyticsStarted{false};

std::string KeyOf(GDPRDependantServices service) {
    return std::string("KWY_GDPR_V9_ENABLED_") + NameOf(service);
}

Preferences& Saved() {
    return *Phone::Current().preferences;
}

void Tell(GDPRDependantServices service, bool isAccepted) {
    Phone& phone = Phone::Current();
    switch (service) {
    case GDPRDependantServices::ADS_NETWORK:
        phone.ads->SetConsent(isAccepted);
        phone.ads->SetDoNotSell(!isAccepted);
        break;
    case GDPRDependantServices::FACEBOOK:
        phone.social->SetAutomaticEvents(isAccepted);
        phone.social->SetAdvertiserId(isAccepted);
        break;
    case GDPRDependantServices::ANALYTICS:
        phone.analytics->SetSubmission(isAccepted);
        break;
    case GDPRDependantServices::ENGINE_ANALYTICS:
        phone.analytics->SetEngineAnalytics(isAccepted);
        break;
    case GDPRDependantServices::ATTRIBUTION:
        break;
    }
}

} // namespace

const char* NameOf(GDPRDependantServices service) {
    return int(service) < GDPR_SERVICES ? NAMES[int(service)] : "";
}

bool GDPRService::IsGDPRQuestionAsked() const {
    return Saved().Has(HANDLED_KEY);
}

void GDPRService::SetAllAccepted() {
    SetAll(true);
}

void GDPRService::SetAllDeclined() {
    SetAll(false);
}

void GDPRService::SetAll(bool isAccepted) {
    for (int i = 0; i < GDPR_SERVICES; ++i)
        Set(GDPRDependantServices(i), isAccepted);
    Saved().SetNumber(HANDLED_KEY, isAccepted ? ALL_ACCEPTED : ALL_DECLINED);
    Saved().Save();
}

// The switches come before the start, which sends what was held back.
void GDPRService::InitAfterFlagsSet() {
    for (int i = 0; i < GDPR_SERVICES; ++i)
        Set(GDPRDependantServices(i), IsAccepted(GDPRDependantServices(i)));
    if (!std::exchange(*isAnalyticsStarted, true))
        Phone::Current().analytics->Start();
}

void GDPRService::Set(GDPRDependantServices service, bool isAccepted) {
    Saved().SetNumber(KeyOf(service), isAccepted);
    Saved().Save();
    try {
        Tell(service, isAccepted);
    } catch (const std::exception& error) { // the answer is kept even if the service fails
        Log::Error(std::string("GDPRService::Set - ") + NameOf(service) + ": " + error.what());
    }
}

bool GDPRService::IsAccepted(GDPRDependantServices service) const {
    return Saved().Number(KeyOf(service)) == 1;
}

void GDPRService::LoadSavedValues_TemporaryCache() {
    cache = {};
    for (int i = 0; i < GDPR_SERVICES; ++i)
        cache[KeyOf(GDPRDependantServices(i))] = IsAccepted(GDPRDependantServices(i));
    cache[HANDLED_KEY] = Saved().Number(HANDLED_KEY);
}

void GDPRService::SavedLoaded_TemporaryCache() {
    for (const auto& [key, value] : cache)
        Saved().SetNumber(key, value);
    Saved().Save();
}

} // namespace Kwy
