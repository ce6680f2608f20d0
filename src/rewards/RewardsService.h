#pragma once // open to all folders

#include "backend/model/ItemsCollection.h"
#include "data/BikePartItemReward.h"
#include "data/Kinds.h"
#include "engine/Ref.h"

#include <string>
#include <vector>

namespace Kwy {

// Rewards of several kinds that a player gets together. All members may be left out.
struct MixedReward {
    int softCurrency = 0, hardCurrency = 0, premiumSpinTokens = 0;
    std::vector<BikePartItemReward> bikeParts;
    bool showsBikeParts = false; // whether the player is told of them once they have come
    ItemsCollection boosters;    // by their labels
    std::string packName;        // the text id of its name, as in the tables
    int cyclistId = 0, cyclistTrainingLevel = 1;
    int bikeId = 0; // a row of the table of bikes; the rider above gets it
    int stamina = 0;
    std::string analyticEventType;  // the reason, for reports: "Promotion"
    std::string bikePartsEventType; // the reason for its bike parts, if reports call it otherwise
    bool isPremiumWheelSpin = false;
};

// Gives mixed rewards, and reports the bike parts that come and go. It is
// `ServiceLocator::Rewards`.
//
// All rewards are owed from the call on, so they arrive even if the game ends before. One name
// is paid once, for ever: with it a call may be repeated, without it each call is a gift of its
// own. The callback comes when all is there. The other one comes when the payment has to wait, or
// is refused: then do not call again without a name. A pack opens by itself.
class IRewardsService {
public:
    virtual ~IRewardsService() = default;

    // Adds this many random bike parts, as good as the career has reached, and boosters. Returns
    // the parts at once, before they have arrived.
    virtual std::vector<BikePartItemReward>
    GrantRewards(MixedReward reward, int bikeParts, int randomBoosters, Callback<> callback = {},
                 ErrorCallback errorCallback = {}, std::string name = {}) = 0;
    virtual void GrantSpecificRewards(MixedReward reward, Callback<> callback = {},
                                      ErrorCallback errorCallback = {}, std::string name = {}) = 0;

    // For analytics: parts that the player has gained or spent, and the reason ("DailyTask").
    virtual void SendSourceBikePartsAnalytics(const std::vector<BikePartItemReward>& givenParts,
                                              const std::string& category,
                                              bool isPremiumSource) = 0;
    virtual void SendSinkBikePartsAnalytics(const std::vector<BikePartItemReward>& spentParts,
                                            const std::string& category, bool isPremiumSource) = 0;
    virtual void SendSimpleSourceBikePartAnalytics(BikePartType type, int level,
                                                   const std::string& category,
                                                   bool isPremiumSource, int amount) = 0;
    virtual void SendSimpleSinkBikePartAnalytics(BikePartType type, int level,
                                                 const std::string& category, bool isPremiumSource,
                                                 int amount) = 0;
    // Does the same for one part by its label. An unknown label sends nothing.
    virtual void SendSimpleSourceBikePartAnalytics(const std::string& partName,
                                                   const std::string& category,
                                                   bool isPremiumSource, int amount) = 0;
    virtual void SendSimpleSinkBikePartAnalytics(const std::string& partName,
                                                 const std::string& category, bool isPremiumSource,
                                                 int amount) = 0;
};

std::shared_ptr<IRewardsService> MakeRewardsService();

} // namespace Kwy
