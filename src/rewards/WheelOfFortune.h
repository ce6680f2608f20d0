#pragma once

#include "base/Dates.h"
#include "data/RewardTables.h"
#include "engine/Motion.h"
#include "engine/Ref.h"

#include <optional>
#include <vector>

namespace Kwy {

// The functions that a wheel needs from its host. Of two callbacks exactly one is called.
class ISpinTokenHandler {
public:
    virtual ~ISpinTokenHandler() = default;
    virtual void ConsumeSpinTokens(int consumedTokens, Callback<> onSaveSuccess,
                                   Callback<> onSaveFailure) = 0;
    virtual void SetNumberOfSpinsPerformedToday(int numberOfSpins, Callback<> onFinished) = 0;
    virtual int GetNumberOfSpinTokens() const = 0;
    virtual int GetNumberOfBlueSpinTokens() const = 0; // each is worth a free spin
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

// Keeps the prize until it has been claimed, even if the game ends meanwhile.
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

// The wheel's rules. It chooses the wheel that applies and the prize, then has the prize saved, the
// tokens taken and the spin counted, and only then turns. It pays nothing: its host does that and
// then calls CleanAndRefreshRewards().
class WheelOfFortune : public Tracked {
public:
    Curve spinAnimationPace = Curve::EaseInOut();
    float spinAnimationLength = 5; // seconds
    int minNumberOfTurnsAfterSpin = 3, maxNumberOfTurnsAfterSpin = 10;
    float probabilityRange = 100;

    // The wheel keeps references, so all arguments must live longer. Init() may be called again.
    void Init(std::vector<WoFConfiguration>& configurations, ISpinTokenHandler& tokens,
              IDateProvider& dates, IRewardKeeper& keeper, ISpinEventsHandler& events);

    void SpinTheWheel();
    bool CanSpinTheWheel();
    bool CanSpin(const WoFConfiguration* wheel) const;
    bool RestorePendingReward(); // true if a prize waits: the wheel then shows it
    void CleanAndRefreshRewards();
    void AnimateTheWheel(float seconds); // called in each frame

    // The free wheel for the first spin of a day and for each blue token, otherwise the golden one.
    // None if there is no such wheel.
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

    // The segment that belongs to a number from 0 to `probabilityRange`.
    static std::size_t SelectTheReward(const WoFConfiguration& wheel, float drawn);
    // The rotation in degrees after which the wheel stops in the middle of that segment.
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
    std::optional<WoFConfiguration> lastConfiguration; // of the last spin, or of the saved prize
    bool spinTriggered = false, rotationStarted = false, rotationFinished = false;
    float rotationProgress = 0, targetRotation = 0; // 0 to 1, degrees
    float animationTimer = 0;                       // seconds
};

} // namespace Kwy
