#include "menu/ContextTutorials.h"

#include "StartedGame.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerProfile.h"
#include "tutorial/TutorialTextBox.h"

namespace Kwy {
namespace {

using Player::PlayerProfile;
using Tutorial::TutorialStateData;

TutorialData& Lesson(TutorialType type) {
    return *TutorialStateData::Instance().GetTutorialOfType(type);
}

void Finish(TutorialData& lesson) {
    while (!lesson.IsFinished())
        lesson.NextStep();
}

TEST(ContextTutorials, KeepOnlyWhetherALessonIsOverInBothForms) {
    StartedGame game;
    Finish(Lesson(TutorialType::ONE_ON_ONE));
    Lesson(TutorialType::CLAN_EVENT_WIN).NextStep();
    const TutorialStateData& state = TutorialStateData::Instance();
    const Value object = state.SaveToJSONObject();
    EXPECT_EQ(object.Size(), 5u);
    EXPECT_EQ(object["T_1"]["F"], Value("1"));
    EXPECT_EQ(object["T_3"]["F"], Value("0"));
    const Value text = ParseJson(state.SaveToJSON());
    EXPECT_EQ(ParseJson(text["T_1"].Text())["F"], Value("1"));

    for (const bool fromText : {false, true}) {
        SCOPED_TRACE(fromText);
        TutorialStateData other;
        fromText ? other.LoadFromJSON(state.SaveToJSON()) : other.LoadFromJSONObject(object);
        EXPECT_FALSE(other.GetTutorialOfTypeIfNotFinished(TutorialType::ONE_ON_ONE));
        ASSERT_TRUE(other.GetTutorialOfTypeIfNotFinished(TutorialType::CLAN_EVENT_WIN));
        EXPECT_EQ(other.GetTutorialOfType(TutorialType::CLAN_EVENT_WIN)->currentTutorialStep, 0);
    }
    TutorialStateData odd;
    odd.LoadFromJSONObject(ParseJson(R"({"T_1": {"F": "yes"}, "T_3": 5, "T_4": {"F": 1}})"));
    EXPECT_TRUE(odd.GetTutorialOfTypeIfNotFinished(TutorialType::ONE_ON_ONE));
    EXPECT_TRUE(odd.GetTutorialOfTypeIfNotFinished(TutorialType::CLAN_EVENT_WIN));
    EXPECT_FALSE(odd.GetTutorialOfTypeIfNotFinished(TutorialType::CLAN_EVENT_FAIL));
}

TEST(ContextTutorials, AreOverForGoodAlsoAfterAKill) {
    StartedGame game;
    Finish(Lesson(TutorialType::CAREER_RECOMMENDATIONS));
    EXPECT_EQ(Tutorial::TutorialController::Instance().CurrentTutorialData(), nullptr);
    game.Step(3.0 / 64);
    game.KillAndStart();
    EXPECT_TRUE(Lesson(TutorialType::CAREER_RECOMMENDATIONS).IsFinished());
    EXPECT_FALSE(Lesson(TutorialType::ONE_ON_ONE).IsFinished());
}

TEST(ContextTutorials, HaveNothingToSayWithoutTheirRows) {
    StartedGame game;
    std::erase_if(GameDataManager::Instance().TutorialsStaticDataList,
                  [](const TutorialStaticData& lesson) {
                      return lesson.TutorialType() == TutorialType::ONE_ON_ONE;
                  });
    TutorialStateData state;
    EXPECT_FALSE(state.GetTutorialOfTypeIfNotFinished(TutorialType::ONE_ON_ONE));
    EXPECT_EQ(state.SaveToJSONObject()["T_1"], Value::Object());
}

TEST(TutorialTextBox, FollowsItsLessonOverTheScreenItBelongsTo) {
    StartedGame game;
    Object& scene = game.Build(R"(<Panel at="stretch"><CoachBox/></Panel>)");
    TutorialTextBox& box = *scene.Find<TutorialTextBox>();
    TutorialData& lesson = Lesson(TutorialType::CLAN_EVENT_WIN);
    Tutorial::TutorialController::Instance().SetCurrentTutorial(&lesson);
    box.Setup(lesson);
    game.Step(2);
    const auto text = [&] { return scene.ById("textLabel")->Get<Text>()->text; };
    const auto tap = [&] {
        const auto corners = scene.ById("textLabel")->Corners();
        game.TapAt((corners[0] + corners[2]) / 2);
    };
    const auto isArrowShown = [&] { return scene.ById("elementsToActivate")->IsActive(); };
    EXPECT_EQ(text(), game.TheApp().TextOf("ID_TUTORIAL_CLAN_WELCOME"));
    EXPECT_TRUE(isArrowShown());
    tap();
    game.Step(2);
    EXPECT_EQ(text(), game.TheApp().TextOf("ID_TUTORIAL_CLAN_ASSIGN"));
    EXPECT_FALSE(isArrowShown()) << "it waits for an action";
    tap();
    EXPECT_EQ(lesson.currentTutorialStep, 1);
    while (lesson.CurrentStep() && lesson.IsNeededNowForScreen("clan_event"))
        lesson.NextStep();
    game.Step(0.1);
    EXPECT_FALSE(box.object->IsActive()) << "the rest is said in the race";
}

} // namespace
} // namespace Kwy
