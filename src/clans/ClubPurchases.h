#pragma once

#include "base/Dates.h"
#include "data/PromotionTables.h"
#include "engine/Ref.h"

#include <memory>
#include <string>
#include <vector>

namespace Larkvane::Orbitune::Entities {
struct Message;
struct Profile;
} // namespace Larkvane::Orbitune::Entities

namespace Kwy {

// An offer of which each clan mate of the buyer gets something, too.
struct ClanIAPPromotionStaticData : PromotionStaticData {
    bool AppearOnEntry = false; // at the first chance after the game has started
    int AppearCountPerSession = 0, AppearOnceEachXMinutes = 0;
    std::string ClubmatePackNameToGive;
    int ClubmateBikePartsAmountToGive = 0, ClubmateBoostersAmountToGive = 0,
        ClubmateSpinTokensAmountToGive = 0, ClubmateSoftCurrencyToGive = 0,
        ClubmateHardCurrencyToGive = 0, ClubmateStaminaToGive = 0;

    bool ShouldGiveClubmatePack() const { return ClubmatePackNameToGive.size() > 1; }
};

// What a purchase of a clan mate brings the player.
struct ClanIAPData {
    int ClanIAPPromotionId = 0;
    DateTime PurchaseData;
    std::string SenderPlayerId, ClanId;
    std::string MessageId; // that carried it

    std::string GetJson() const;
    static ClanIAPData Read(const Larkvane::Orbitune::Entities::Message& message);
};

class IClubIAPRewardInfoService {
public:
    virtual ~IClubIAPRewardInfoService() = default;
    // True also counts it as shown.
    virtual bool ShouldClubIAPPromotionBeShown(const ClanIAPPromotionStaticData& promotion) = 0;
    using Profiles = std::vector<Larkvane::Orbitune::Entities::Profile>;
    virtual void SendInfoToClubmates(const Profiles& members, int promotionId) = 0;
    virtual void Refresh(Callback<> done = {}) = 0; // asks for the gifts that wait
    virtual bool AnyInfoPending() const = 0;
    virtual const ClanIAPData* GetNext() const = 0; // the newest; none without one
    virtual void ConfirmClaim(const ClanIAPData& gift, Callback<> done = {}) = 0;
    virtual void Clear(bool removeMessages) = 0;
};

std::shared_ptr<IClubIAPRewardInfoService> MakeClubPurchases();

} // namespace Kwy
