#pragma once

#include "base/Dates.h"
#include "data/RewardTables.h"
#include "engine/Motion.h"
#include "engine/Ref.h"

#include <optional>
#include <vector>

namespace Kwy {

// What a wheel asks of its host. Of two callbacks exactly one follows.
class ISpinTokenHandler {
public:
    virtual ~ISpinTokenHandler() = default;
    virtual void ConsumeSpinTokens(int consumedTokens, Callback<> onSaveSuccess,
                                   Callback<> onSaveFailure) = 0;
    virtual void SetNumberOfSpinsPerformedToday(int numberOfSpins, Callback<> onFinished) = 0;
    virtual int GetNumberOfSpinTokens() const = 0;
    virtual int GetNumberOfBlueSpinTokens() const = 0; // each a free spin
    virtual void GiveTokens(bool blue, int amount, Callback<> callback) = 0;
    virtual int GetNumberOfSpinsPerformedToday() const = 0;
};

class IDateProvider {
public:
    virtual ~IDateProvider() = default;
    virtual void SetDateOfLastSpinUTC(DateTime currentTime, Callback<> onFinished) = 0;
    virtual DateTime GetDateOfLastSpinUTC() const = 0;
    virtual DateTime GetCurrentDateUTC() const = 0;
};

// Keeps what was won until it has been claimed, whatever happens to the game meanwhile.
class IRewardKeeper {
public:
    virtual ~IRewardKeeper() = default;
    virtual void SavePendingReward(const WoFRewardKwy& reward,
                                   const WoFConfiguration& configuration, Callback<> onSaveSuccess,
                                   Callback<> onSaveFailure) = 0;
    virtual void ClearPendingReward(Callback<> onSaveSuccess, Callback<> onSaveFailure) = 0;
    virtual std::optional<WoFRewardKwy> GetPendingReward() const = 0;
    virtual std::optional<WoFConfiguration> GetPendingConfiguration() const = 0;
};

class ISpinEventsHandler {
public:
    virtual ~ISpinEventsHandler() = default;
    virtual void OnSpinStarted() = 0;
    virtual void OnSpinFailure() = 0;
    virtual void OnSpinFinished() = 0;
};

// A wheel by itself: which one applies, what it stops on, and the order in which a prize is saved,
// tokens are taken and the spin is counted before it turns. It pays nothing: its host does so, and
// then calls CleanAndRefreshRewards().
class WheelOfFortune : public Tracked {
public:
    Curve spinAnimationPace = Curve::EaseInOut();
    float spinAnimationLength = 5; // seconds
    int minNumberOfTurnsAfterSpin = 3, maxNumberOfTurnsAfterSpin = 10;
    float probabilityRange = 100;

    // All of it is only lent, and lives longer than the wheel. It may be called again.
    void Init(std::vector<WoFConfiguration>& configurations, ISpinTokenHandler& tokens,
              IDateProvider& dates, IRewardKeeper& keeper, ISpinEventsHandler& events);

    void SpinTheWheel();
    bool CanSpinTheWheel();
    bool CanSpin(const WoFConfiguration* wheel) const;
    bool RestorePendingReward(); // and shows the wheel as it stopped; false: nothing was won
    void CleanAndRefreshRewards();
    void AnimateTheWheel(float seconds); // in each frame

    // The free wheel for the first spin of a day and for each blue token, else the golden one. None
    // where there is no such wheel.
    const WoFConfiguration* GetCurrentConfiguration() const;
    const std::optional<WoFRewardKwy>& GetWonReward() const { return wonReward; }
    const std::optional<WoFConfiguration>& GetLastConfiguration() const {
        return lastConfiguration;
    }
    bool IsSpinTriggered() const { return spinTriggered; }
    bool IsRotationStarted() const { return rotationStarted; }
    bool IsRotationFinished() const { return rotationFinished; }
    float GetRotationProgress() const { return rotationProgress; }
    float GetRotationInDegrees() const { return rotationProgress * targetRotation; }

    // The segment that a number from 0 to `probabilityRange` falls on.
    static std::size_t SelectTheReward(const WoFConfiguration& wheel, float drawn);
    // Degrees until the wheel rests in the middle of that segment.
    static float CalculateTargetRotation(const WoFConfiguration& wheel, int order, int turns);

private:
    void OnSelectedRewardSaved();
    void OnConsumeSpinTokensSuccess();
    void OnConsumeSpinTokensFailure();
    void OnStartSpinSuccess();
    void OnStartSpinFailure();
    int DrawTurns() const;

    std::vector<WoFConfiguration>* rewardsConfigurations = nullptr;
    ISpinTokenHandler* tokenHandler = nullptr;
    IDateProvider* dateProvider = nullptr;
    IRewardKeeper* rewardKeeper = nullptr;
    ISpinEventsHandler* spinHandler = nullptr;

    std::optional<WoFRewardKwy> wonReward;
    std::optional<WoFConfiguration> lastConfiguration; // of the spin or the prize
    bool spinTriggered = false, rotationStarted = false, rotationFinished = false;
    float rotationProgress = 0, targetRotation = 0; // 0 to 1, degrees
    float animationTimer = 0;                       // seconds
};

} // namespace Kwy
