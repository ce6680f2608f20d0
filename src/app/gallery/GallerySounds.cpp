#include "base/Clock.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "ui/AbstractScreen.h"

#include <fmt/format.h>

#include <iterator>
#include <string>

namespace Kwy {

// A button for each clip of a list, a line for each function that formats numbers and dates, and
// the jerseys of all rule sets.
class GallerySounds : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(sounds, jerseys, lines, listLabel, soundLabel, musicLabel, soundButton, jersey);
        w.Action("NextList", &GallerySounds::NextList);
        w.Action("SwitchSound", &GallerySounds::SwitchSound);
        w.Action("SwitchMusic", &GallerySounds::SwitchMusic);
    }

    void OnCreate() override {
        for (const auto land : {CompetitionType::VELMARRE_RULES_COMPETITION,
                                CompetitionType::OSTRANA_RULES_COMPETITION,
                                CompetitionType::BRENZIA_RULES_COMPETITION})
            for (const auto type :
                 {JerseyType::TIME_RANKING_JERSEY, JerseyType::SPRINT_RANKING_JERSEY,
                  JerseyType::MOUNTAIN_RANKING_JERSEY})
                Helpers::SetCorrectIngameJersey(*jersey.Make(*jerseys).Get<Image>(), land, type,
                                                true, false);
        ShowList();
        ShowSwitches();
    }

    void OnUpdate() override {
        const DateTime end = ServerTime::Now().Date() + TimeSpan::FromDays(2);
        lines->text = "Rank: " + Helpers::GetRankText(1) + ", " + Helpers::GetRankText(22) + ", " +
                      Helpers::GetRankText(113) + "\nFile: " + Helpers::FormatFileSize(3'500'000) +
                      "\nUntil midnight: " + Helpers::GetTimeLeftString(end - ServerTime::Now()) +
                      "\n" + Helpers::DateTimeToString(end, false) + "\n" +
                      Helpers::DateTimeToString(end, true);
    }

private:
    void NextList() {
        SoundManager& manager = SoundManager::Instance();
        manager.LoadSounds(manager.LoadedSceneName() == "MainMenu" ? "Gameplay" : "MainMenu");
        ShowList();
    }

    void ShowList() {
        while (!sounds->Children().empty())
            sounds->Children().back()->DestroyNow();
        const SoundManager& manager = SoundManager::Instance();
        listLabel->text = manager.LoadedSceneName();
        for (const auto& [name, clip] : manager.Sounds()) {
            Object& button = soundButton.Make(*sounds);
            button.ById("name")->Get<Text>()->text = name;
            button.Get<Button>()->clicked = Bind([name = name] { Play(name); });
        }
    }

    // Music plays until it is tapped again.
    static void Play(const std::string& name) {
        SoundManager& manager = SoundManager::Instance();
        const bool isMusic = name.ends_with("MUSIC") || name == "CHEERING";
        if (manager.PlayingMusics().contains(name))
            manager.StopMusic(name);
        else if (isMusic)
            manager.PlayMusic(name, true);
        else
            manager.PlaySound(name);
    }

    void SwitchSound() {
        SoundManager::Instance().SetSoundOn(!SoundManager::Instance().SoundOn());
        ShowSwitches();
    }
    void SwitchMusic() {
        SoundManager::Instance().SetMusicOn(!SoundManager::Instance().MusicOn());
        ShowSwitches();
    }
    void ShowSwitches() {
        soundLabel->text = SoundManager::Instance().SoundOn() ? "SOUND ON" : "SOUND OFF";
        musicLabel->text = SoundManager::Instance().MusicOn() ? "MUSIC ON" : "MUSIC OFF";
    }

    Ref<Object> sounds, jerseys;
    Ref<Text> lines, listLabel, soundLabel, musicLabel;
    Template soundButton, jersey;
};

REGISTER_COMPONENT(GallerySounds);

} // namespace Kwy
