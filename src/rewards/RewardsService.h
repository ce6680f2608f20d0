#pragma once // open to all folders

#include "backend/model/ItemsCollection.h"
#include "data/BikePartItemReward.h"
#include "data/Kinds.h"
#include "engine/Ref.h"

#include <string>
#include <vector>

namespace Kwy {

// What a player may be given at once. What is left out is not given.
struct MixedReward {
    int softCurrency = 0, hardCurrency = 0, premiumSpinTokens = 0;
    std::vector<BikePartItemReward> bikeParts;
    ItemsCollection boosters; // by their labels
    std::string packName;     // the id of its name, as the tables have it
    int cyclistId = 0, cyclistTrainingLevel = 1;
    int bikeId = 0; // a row of the table of bikes; it goes to the rider above
    int stamina = 0;
    std::string analyticEventType;  // what it is for: "Promotion"
    std::string bikePartsEventType; // the same for its parts, where reports call it otherwise
    bool isPremiumWheelSpin = false;
};

// Gives mixed rewards, and reports the bike parts that come and go. It is
// `ServiceLocator::Rewards`.
//
// What it gives is owed from the call on, so it arrives although the game may end before. One name
// is paid once, for ever: with it a call may be repeated, without it each call is a gift of its
// own. The callback comes when all is there. The other one comes when some of it has to wait, or
// never can be given: then do not call again without a name. A pack opens by itself.
class IRewardsService {
public:
    virtual ~IRewardsService() = default;

    // Draws so many bike parts by what the career has reached, and chooses boosters. Gives the
    // parts at once, before they have arrived.
    virtual std::vector<BikePartItemReward>
    GrantRewards(MixedReward reward, int bikeParts, int randomBoosters, Callback<> callback = {},
                 ErrorCallback errorCallback = {}, std::string name = {}) = 0;
    virtual void GrantSpecificRewards(MixedReward reward, Callback<> callback = {},
                                      ErrorCallback errorCallback = {}, std::string name = {}) = 0;

    // For analytics: parts gained and spent, and what for ("DailyTask").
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
    // The same by the label of a part. An unknown one sends nothing.
    virtual void SendSimpleSourceBikePartAnalytics(const std::string& partName,
                                                   const std::string& category,
                                                   bool isPremiumSource, int amount) = 0;
    virtual void SendSimpleSinkBikePartAnalytics(const std::string& partName,
                                                 const std::string& category, bool isPremiumSource,
                                                 int amount) = 0;
};

std::shared_ptr<IRewardsService> MakeRewardsService();

} // namespace Kwy
