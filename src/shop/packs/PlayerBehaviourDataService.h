#pragma once

#include "base/Dates.h"
#include "data/Kinds.h"

#include <optional>
#include <string>

namespace Kwy {

// When the player has bought each pack, by the text id of its name, and how much stamina he spends
// in a session.
class IPlayerBehaviourDataService {
public:
    virtual ~IPlayerBehaviourDataService() = default;
    virtual void GameLaunched() = 0;
    virtual void StaminaSpent(int amount) = 0;
    // Called once the pack is paid. Without a date it was bought now.
    virtual void PackPurchased(const std::string& packNameId,
                               std::optional<DateTime> date = {}) = 0;
    // Both count a pack whose payment still waits, too. The first one gives the first day of the
    // year 2000 if he has never bought it.
    virtual DateTime GetLastDatePackPurchased(const std::string& packNameId) const = 0;
    virtual bool WasPackPurchasedEver(const std::string& packNameId) const = 0;
};

class PlayerBehaviourDataService : public IPlayerBehaviourDataService {
public:
    void GameLaunched() override;
    void StaminaSpent(int amount) override;
    void PackPurchased(const std::string& packNameId, std::optional<DateTime> date) override;
    DateTime GetLastDatePackPurchased(const std::string& packNameId) const override;
    bool WasPackPurchasedEver(const std::string& packNameId) const override;
};

// Whether the shop has packs that the player has not seen yet.
class IInfoService {
public:
    virtual ~IInfoService() = default;
    virtual bool BikePartsInfo_ShouldDisplay(LeagueCategory league) const = 0;
    virtual void BikePartsInfo_DisplayInfoPopupIfNeeded(LeagueCategory league) = 0;
    virtual bool AnyCyclistPackUnseen() const = 0;
    virtual void SetAllCyclistPacksSeen() = 0;
    virtual void SetCyclistPackUnseen() = 0;
};

class InfoService : public IInfoService {
public:
    // Bike parts need no explanation.
    bool BikePartsInfo_ShouldDisplay(LeagueCategory) const override { return false; }
    void BikePartsInfo_DisplayInfoPopupIfNeeded(LeagueCategory) override {}
    bool AnyCyclistPackUnseen() const override;
    void SetAllCyclistPacksSeen() override;
    void SetCyclistPackUnseen() override;
};

} // namespace Kwy
