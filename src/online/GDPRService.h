#pragma once

#include "base/OrderedMap.h"

#include <string>

namespace Kwy {

// The outside services that learn something about the player.
enum class GDPRDependantServices {
    ADS_NETWORK,
    FACEBOOK,
    ANALYTICS,
    ENGINE_ANALYTICS,
    ATTRIBUTION
};
constexpr int GDPR_SERVICES = 5;
const char* NameOf(GDPRDependantServices service); // "ADS_NETWORK"; "" beyond the last

// What the player allows each of them. Reached through the ServiceLocator.
class IGDPRService {
public:
    virtual ~IGDPRService() = default;
    virtual bool IsGDPRQuestionAsked() const = 0;
    virtual void SetAllAccepted() = 0;
    virtual void SetAllDeclined() = 0;
    virtual void InitAfterFlagsSet() = 0; // tells the services, then starts the analytics
    virtual void SetAccepted(GDPRDependantServices service) = 0;
    virtual void SetDeclined(GDPRDependantServices service) = 0;
    virtual bool IsAccepted(GDPRDependantServices service) const = 0;
    // Carry the answers over a reset of all preferences.
    virtual void LoadSavedValues_TemporaryCache() = 0;
    virtual void SavedLoaded_TemporaryCache() = 0;
    virtual void AskForTrackingIfNeeded() = 0;
};

class GDPRService : public IGDPRService {
public:
    // The preference that says that the question has been answered.
    static constexpr const char* HANDLED_KEY = "KWY_GDPR_MAIN_HANDLED_KEY_V9";

    bool IsGDPRQuestionAsked() const override;
    void SetAllAccepted() override;
    void SetAllDeclined() override;
    void InitAfterFlagsSet() override;
    void SetAccepted(GDPRDependantServices service) override { Set(service, true); }
    void SetDeclined(GDPRDependantServices service) override { Set(service, false); }
    bool IsAccepted(GDPRDependantServices service) const override;
    void LoadSavedValues_TemporaryCache() override;
    void SavedLoaded_TemporaryCache() override;
    void AskForTrackingIfNeeded() override {} // this platform has no such question

private:
    void Set(GDPRDependantServices service, bool isAccepted);
    void SetAll(bool isAccepted);

    OrderedMap<int> cache; // preferences by key
};

} // namespace Kwy
