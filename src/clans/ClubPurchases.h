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

// An offer that also gives something to each member of the buyer's clan.
struct ClanIAPPromotionStaticData : PromotionStaticData {
    bool AppearOnEntry = false; // it opens soon after the start of the game
    int AppearCountPerSession = 0, AppearOnceEachXMinutes = 0;
    std::string ClubmatePackNameToGive;
    int ClubmateBikePartsAmountToGive = 0, ClubmateBoostersAmountToGive = 0,
        ClubmateSpinTokensAmountToGive = 0, ClubmateSoftCurrencyToGive = 0,
        ClubmateHardCurrencyToGive = 0, ClubmateStaminaToGive = 0;

    bool ShouldGiveClubmatePack() const { return ClubmatePackNameToGive.size() > 1; }
};

// The gift that the player gets for a clan mate's purchase.
struct ClanIAPData {
    int ClanIAPPromotionId = 0;
    DateTime PurchaseData;
    std::string SenderPlayerId, ClanId;
    std::string MessageId; // the message with this gift

    std::string GetJson() const;
    static ClanIAPData Read(const Larkvane::Orbitune::Entities::Message& message);
};

class IClubIAPRewardInfoService {
public:
    virtual ~IClubIAPRewardInfoService() = default;
    // If it returns true, the offer counts as shown.
    virtual bool ShouldClubIAPPromotionBeShown(const ClanIAPPromotionStaticData& promotion) = 0;
    using Profiles = std::vector<Larkvane::Orbitune::Entities::Profile>;
    virtual void SendInfoToClubmates(const Profiles& members, int promotionId) = 0;
    virtual void Refresh(Callback<> done = {}) = 0; // reads the waiting gifts
    virtual bool AnyInfoPending() const = 0;
    virtual const ClanIAPData* GetNext() const = 0; // the newest gift, or none
    virtual void ConfirmClaim(const ClanIAPData& gift, Callback<> done = {}) = 0;
    virtual void Clear(bool removeMessages) = 0;
};

std::shared_ptr<IClubIAPRewardInfoService> MakeClubPurchases();

} // namespace Kwy
