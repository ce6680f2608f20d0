#include "runtime/Globals.h"

#include "engine/Phone.h"

namespace Kwy {

namespace Globals {

std::string ORBITUNE_ADDRESS_PRODUCTION() {
    return Setting("BackendAddress");
}
std::string ORBITUNE_APP_ID_PRODUCTION() {
    return Setting("ApplicationKey");
}
std::string FACEBOOK_APPLICATION_ID() {
    return Setting("SocialNetworkAppId");
}
std::string ADS_ANDROID_APP_KEY() {
    return Setting("AdsKeyAndroid");
}
std::string LARKVANE_CONTACT_MAIL() {
    return Setting("SupportMail");
}
std::string ANDROID_GOOGLE_RATE_APP_LINK() {
    return Setting("StorePageAndroid");
}
std::string RATE_APP_LINK() {
    return ANDROID_GOOGLE_RATE_APP_LINK();
}
std::string FACEBOOK_LIKE_LINK() {
    return Setting("NewsPage");
}

} // namespace Globals

static const PerRun<bool> raceIsRunning{false};

bool RaceIsRunning() {
    return *raceIsRunning;
}

void SetRaceIsRunning(bool isRunning) {
    *raceIsRunning = isRunning;
}

} // namespace Kwy
