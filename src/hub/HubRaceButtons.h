#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

// Buttons of the hub for races outside the career. They unfold below the career's card.
namespace Kwy {

// The button of a way to race that needs a level. Until then it is grey, with a lock and the level;
// afterwards a badge counts what waits there.
class LevelLockedButton : public Component {
public:
    int WaitingNow() const; // 0 while it is locked, and during the first lessons

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override { updateTimer = 0; }
    void OnUpdate() override;

    virtual bool IsUnlocked() const = 0;
    virtual int RequiredLevel() const = 0;
    virtual int Waiting() const = 0;
    virtual std::string Detail() const { return ""; } // a text below its name, once it is unlocked

private:
    Ref<Image> bg;
    Ref<Object> icon, lock, badge;
    Ref<Text> lockLabel, badgeLabel;
    float updateTimer = 0; // seconds until the next update
};

class MainHubMultiplayerButton : public LevelLockedButton {
protected:
    bool IsUnlocked() const override;
    int RequiredLevel() const override;
    int Waiting() const override;
};

class MainHubLeaguesButton : public LevelLockedButton {
protected:
    bool IsUnlocked() const override;
    int RequiredLevel() const override;
    int Waiting() const override;
    std::string Detail() const override; // the player's league and his place in it
};

// Shows the name of today's challenge. An unclaimed reward of yesterday's is on the events screen.
class MainHubDailyChallengeButton : public LevelLockedButton {
protected:
    void Wire(Wiring& w) override;
    bool IsUnlocked() const override;
    int RequiredLevel() const override;
    int Waiting() const override;
    std::string Detail() const override;

private:
    void Open();
};

} // namespace Kwy
