#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "multiplayer/MultiplayerMode.h"

#include <memory>
#include <string>
#include <string_view>

namespace Kwy {

class PackEventPacksView;
class PackEventPackView;

// The window of an event in which points win packs: a hunt or a workshop. While it runs, the window
// shows the packs and the start button; afterwards it shows the pack that was won.
class PointsEventWindow : public Component {
protected:
    struct Event {
        std::string name;
        int staminaCost = 1;
    };
    // The part that differs between events. All but the first are only called while there is a
    // record.
    virtual std::string_view Section() const = 0;
    virtual Event ShownEvent() const = 0;
    virtual void ShowPacks(PackEventPacksView& packs) = 0;
    virtual void ShowWon(PackEventPackView& pack) = 0;
    virtual void Claim(EventRecord& record, Callback<void(bool)> callback) = 0;

    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;
    virtual void Setup(); // shows the record's present state

    template <typename T>
    std::shared_ptr<T> Record() const {
        return std::dynamic_pointer_cast<T>(FindRecord());
    }
    std::shared_ptr<EventRecord> FindRecord() const;

    Ref<PackEventPacksView> packsView;

private:
    void LetsButtonTapped();
    void ClaimRewards();
    void ClaimEnded(bool isPaid);

    Ref<Object> startScreen, rewardsScreen, claimButton;
    Ref<Text> eventNameLabel, timeLeftLabel, staminaCostLabel, textLabel;
    Ref<PackEventPackView> wonPack;
    // The record whose reward is on its way. The player's state no longer has it.
    std::shared_ptr<EventRecord> claimed;
    float updateTimer = 0; // seconds until the remaining time is updated
};

} // namespace Kwy
