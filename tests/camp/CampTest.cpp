#include "GiveItems.h"
#include "camp/CampDataHandler.h"

#include "NothingCut.h"
#include "camp/BuildingMaster.h"
#include "camp/CampMaster.h"
#include "camp/PurchasePopup.h"
#include "camp/TechnologyTree.h"
#include "camp/UpgradePopup.h"
#include "camp/UpgradeViewData.h"
#include "data/CyclistActions.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/PaidGames.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/setup/SetupParts.h"
#include "rewards/PlayerDailyTasks.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/LabelOfMissing.h"
#include "team/TeamData.h"
#include "team/TeamGame.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "ui/AbstractModalController.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {
namespace {

using CampBuilder::TheCamp;

struct CampGame : TeamGame {
    void Settle() { Step(20); }
    void Build(const char* type) { WorkAt(*TheCamp()->GetBuilding(type)); }
    void Study(const char* type) { WorkAt(*TheCamp()->GetTechnology(type)); }

private:
    void WorkAt(CampBuilder::UpgradableEntityHandler& one) {
        EXPECT_TRUE(one.StartUpgrade());
        Settle();
        Wait(one.GetTimeLeft().TotalSeconds() + 1);
        EXPECT_TRUE(one.SpeedupUpgrade());
        Settle();
    }
};

TEST(Camp, GivesHousesToTeamsThatAreOlder) {
    CampGame game;
    ItemsCollection houses;
    for (const auto& house : TheCamp()->GetBuildings())
        houses[house->GetConfig()->IdLabel] = 1;
    ASSERT_EQ(houses.Size(), 8u);
    game.Do([&](const Callback<>& done, const ErrorCallback&) { GiveItems({}, done, houses); });
    game.KillAndStart();
    game.Settle();
    for (const auto& house : TheCamp()->GetBuildings())
        EXPECT_EQ(house->GetLevel(), 1) << house->GetType();
}

// A player with all buildings. Those that produce something have goods to collect.
struct RichCamp : CampGame {
    RichCamp() {
        PlayerState().GrantXP(5000);
        ItemsCollection houses;
        for (const auto& house : TheCamp()->GetBuildings()) {
            houses[house->GetConfig()->IdLabel] = 1;
            TheCamp()->UnlockBuilding(house->GetType(), {}, {});
        }
        Do([&](const Callback<>& done, const ErrorCallback&) { GiveItems({}, done, houses); });
        for (const double pause : {0.0, 24 * 3600.0}) { // they produce once he has seen them
            Wait(pause);
            KillAndStart();
            Settle();
        }
        for (int next = 0; next < 4; ++next) { // popups open one after the other
            for (AbstractModalController* popup : TheApp().FindAll<AbstractModalController>())
                if (popup->object->IsActive() && popup->HoldsBack())
                    popup->onConfirm();
            Step(1);
        }
        Back(); // closes the news of an event
        Step(1);
    }
    std::vector<CampBuilder::BuildingMaster*> Houses() {
        return TheApp().FindAll<CampBuilder::BuildingMaster>();
    }
    CampBuilder::BuildingMaster* WithGoodsInView() {
        for (CampBuilder::BuildingMaster* house : Houses())
            if (house->ShowsGoods())
                return house;
        return nullptr;
    }
    void Collect(const CampBuilder::BuildingMaster& house) {
        const auto corners = house.object->ById("claimProductionParent")->Corners();
        TapAt((corners[0] + corners[2]) / 2);
    }
};

// These goods go straight into the inventory.
TEST(Camp, CountsWhatItsHousesMakeForTheGoalsOfTheDay) {
    CampGame game;
    game.Wait(24 * 3600);
    std::vector<DailyTaskData>& goals = PlayerDailyTasks::Current().CurrentDailyTasks;
    goals = {{DailyTaskType::COLLECT_X_SOFT, 1, 1000}, {DailyTaskType::COLLECT_X_BIKE, 1, 1000}};
    const auto coins = [] { return PlayerInventory::Instance().SoftCurrencyAmount(); };
    const int before = coins();
    for (const char* type : {"march_shop", "hangar"})
        EXPECT_TRUE(TheCamp()->GetBuilding(type)->ClaimProducedItems());
    game.Settle();
    EXPECT_GT(coins(), before);
    EXPECT_EQ(goals[0].CurrentAmount, coins() - before);
    EXPECT_GT(goals[1].CurrentAmount, 0);
    game.Wait(3600);
    EXPECT_TRUE(TheCamp()->GetBuilding("march_shop")->ClaimProducedItems()) << "more each hour";
}

// In 32 bits 1.1 is 1.10000002, but 100 times that must not give another coin.
TEST(Camp, AddsTheShareOfItsFanShopToRewards) {
    CampGame game;
    PlayerState().GrantXP(5000);
    TheCamp()->UnlockBuilding("march_shop", {}, {});
    for (const auto& [level, more] : {std::pair(3, 10), {5, 20}}) {
        game.Give({{fmt::format("camp_b_march_shop_lvl{}", level), 1}});
        TheCamp()->ReloadCamp({});
        game.Settle();
        EXPECT_EQ(PaidGames::BonusCoins(100), more);
        EXPECT_EQ(WithCampBonus({{"C_SOFT", 100}}, "").ValueOr("C_SOFT", 0), 100 + more);
    }
}

// It leads from one building to the next, also to those out of view.
TEST(Camp, LeadsToAllGoodsThatWait) {
    RichCamp game;
    const auto count = [&] {
        const auto all = game.Houses();
        return std::count_if(all.begin(), all.end(), [](auto* house) { return house->HasGoods(); });
    };
    EXPECT_GT(count(), 1);
    for (auto left = count(); left > 0; --left) {
        ASSERT_EQ(count(), left);
        ASSERT_TRUE(game.WithGoodsInView());
        game.Collect(*game.WithGoodsInView());
        game.Step(3);
    }
}

// Both buildings are out of view. He may gain the level by a race or by a task of the day.
TEST(Camp, LeadsToTheHouseThatALevelHasOpened) {
    CampGame game;
    game.Give({{"C_SOFT", 1000}});
    const auto isInView = [&game](const char* type) {
        game.Step(5);
        const Ref<Object> badge =
            game.TheApp().Find<CampBuilder::CampMaster>()->Find(type)->object->ById("canOpenBadge");
        const float x = badge->ScreenPosition().x;
        return badge->IsActive() && x > 0 && x < HeadlessGame::Options().picture.x;
    };
    const std::pair<int, const char*> levels[] = {{2, "utilities"}, {3, "march_shop"}};
    for (const auto& [level, type] : levels) {
        SCOPED_TRACE(type);
        EXPECT_FALSE(isInView(type));
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
        game.Step(1);
        while (PlayerState().Level() < level)
            PlayerState().GrantXP(10);
        KWYScreenManager::Instance()->ToMainHub();
        EXPECT_TRUE(isInView(type));
    }
    game.TheApp().LoadScene("MainMenu"); // the menu opens as after a race
    EXPECT_TRUE(isInView("march_shop"));
    game.Wait(24 * 3600);
    game.TheApp().LoadScene("MainMenu");
    EXPECT_FALSE(isInView("march_shop")) << "goods wait elsewhere";
}

// The view does not move on to goods in other buildings, and a building can't be improved while its
// goods are on their way.
TEST(Camp, StaysAtTheHouseThatHeHasOpened) {
    RichCamp game;
    CampBuilder::BuildingMaster* house = game.WithGoodsInView();
    ASSERT_TRUE(house);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "", 2});
    game.Collect(*house);
    const auto corners = house->object->ById("mainImage")->Corners();
    game.TapAt((corners[0] + corners[2]) / 2);
    ASSERT_TRUE(game.Find("buildingInfo").IsActive());
    EXPECT_FALSE(game.Find<Button>("upgradeButton").interactable);
    game.Step(10);
    EXPECT_TRUE(game.Find("buildingInfo").IsActive());
    EXPECT_TRUE(game.Find<Button>("upgradeButton").interactable);
}

// The level of a building limits riders, parts and actions.
TEST(Camp, AsksForLargerHousesAndOnlyThen) {
    CampGame game;
    game.Give({{"C_SOFT", 100000}});
    const float worth = TheCamp()->GetCustomInfluenceOfCurrentBuildingLevel("training_ground", 1);
    EXPECT_EQ(LabelOfMissing(RequirementsOfTraining(worth - 1)), "");
    EXPECT_EQ(LabelOfMissing(RequirementsOfTraining(worth + 1)), "camp_b_training_ground_lvl2");
    game.Build("training_ground");
    EXPECT_EQ(LabelOfMissing(RequirementsOfTraining(worth + 1)), "");
    EXPECT_EQ(LabelOfMissing(RequirementsOfTraining(100000)), "") << "no hall is enough for him";

    const BikeDataPtr bike = BikeManager::Instance().GetBikeData(1);
    EXPECT_EQ(LabelOfMissing(RequirementsOfPart(bike, BikePartType::PEDAL)), "");
    bike->UpgradeData.Levels[0] =
        int(TheCamp()->GetCustomInfluenceOfCurrentBuildingLevel("hangar", 1));
    EXPECT_EQ(LabelOfMissing(RequirementsOfPart(bike, BikePartType::PEDAL)), "camp_b_hangar_lvl2");

    const ActionLevelingData& action = *ActionsLevelingManager::Instance().GetActionData_AllowNull(
        CyclistActionType::GROUP_SLIPSTREAM);
    EXPECT_EQ(LabelOfMissing(RequirementsOfAction(*action.GetLevelStaticDataAllowNull(2))), "");
    EXPECT_EQ(LabelOfMissing(RequirementsOfAction(*action.GetLevelStaticDataAllowNull(3))),
              "camp_b_garage_lvl2");
}

// The building's red number counts free slots.
TEST(Camp, CountsNoFreeSlotsIfNothingCanBeImproved) {
    CampGame game;
    const auto calls = [&game] {
        game.Step(1);
        std::vector<int> counts;
        for (const char* type : {"training_ground", "hangar", "garage", "barracks"})
            counts.push_back(game.TheApp()
                                 .Find<CampBuilder::CampMaster>()
                                 ->Find(type)
                                 ->GetAmountOfNotificationsOnBuildingUnusedSlots());
        return counts;
    };
    EXPECT_EQ(calls(), std::vector(4, 1));
    for (TrainingManager::LevelList& levels : TrainingManager::Instance().TrainingStaticDataList)
        levels.resize(1); // a level that every player has
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
        for (int part = 0; part < BIKE_PARTS; ++part)
            bike->UpgradeData.Levels[std::size_t(part)] =
                GetMaxUpgradeForPart(BikePartType(part), bike->StaticData->Rarity);
    for (ActionLevelingData& action : ActionsLevelingManager::Instance().ActionLevelingDataList)
        action.Level = action.TargetLevel = int(action.StaticData.LevelsList.size());
    ItemsCollection learnt;
    for (const auto& technology : TheCamp()->GetTechnologies())
        learnt[fmt::format("camp_t_{}_lvl{}", technology->GetType(), technology->GetMaxLevel())] =
            1;
    game.Give(std::move(learnt));
    TheCamp()->ReloadCamp({});
    game.Settle();
    EXPECT_EQ(calls(), std::vector(4, 0));
}

// However the player gets to a technology, it needs a free slot.
TEST(Camp, ResearchesOneThingInOneSlot) {
    CampGame game;
    game.Give({{"C_SOFT", 100000}});
    PlayerProfile::Instance().SetProperty("Lock_barracks", 1);
    std::vector<CampBuilder::CampDataHandler::HandlerPtr> possible;
    for (const auto& technology : TheCamp()->GetTechnologies())
        if (const auto next = technology->GetNextConfig();
            next && CampBuilder::AreRequirementsMet(*next))
            possible.push_back(technology);
    ASSERT_GE(possible.size(), 2u);
    const auto isOffered = [&](const auto& technology) {
        Neighbours::GoToCamp(technology->GetNextConfig()->IdLabel);
        game.Step(2);
        const bool isOpen = game.TheApp().Find<CampBuilder::UpgradePopupMaster>() != nullptr;
        CampBuilder::CloseUpgradePopup();
        game.Step(1);
        return isOpen;
    };
    EXPECT_TRUE(isOffered(possible[1]));
    ASSERT_TRUE(possible[0]->StartUpgrade());
    game.Settle();
    EXPECT_FALSE(isOffered(possible[1]));
}

// On a narrow phone the academy is below the hub's card.
TEST(Camp, KeepsANameApartFromTheHubsCard) {
    CampGame game;
    game.TheApp().LoadScene("MainMenu");
    game.Step(3);
    CampBuilder::CampMaster& street = *game.TheApp().Find<CampBuilder::CampMaster>();
    const Ref<Object> sign = street.Find(CampBuilder::CAMP_ACADEMY_TYPE)->object->ById("sign");
    ASSERT_TRUE(sign->IsActive());
    const auto name = sign->Corners(), card = game.Find("bgSmall").Corners();
    const float unit = (name[2].y - name[0].y) / sign->Size().y;
    ASSERT_GT(name[2].x, card[0].x);
    EXPECT_GE(card[0].y - name[2].y, 16 * unit);
}

// The tiles pass the name of the building beside them.
TEST(Camp, KeepsItsNamesWhileTheHubsTilesSlideIn) {
    CampGame game;
    game.TheApp().LoadScene("MainMenu");
    game.Step(3);
    CampBuilder::CampMaster& camp = *game.TheApp().Find<CampBuilder::CampMaster>();
    const Object& name = *camp.Find("training_ground")->object->ById("buildingNameParent");
    Object& street = game.Find("buildingsParent");
    const float gap = name.Corners()[0].x - game.Find("tasksButton").Corners()[2].x;
    street.SetPosition(street.Position() - Vector2{gap / game.TheApp().PixelsPerUnit() - 20, 0});
    game.Frame();
    ASSERT_TRUE(name.IsActive());
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SettingsScreen);
    game.Step(1);
    ASSERT_FALSE(name.IsActive());
    KWYScreenManager::Instance()->ToMainHub();
    game.WaitUntil([&] { return name.IsActive(); });
    for (int frame = 0; frame < 64; ++frame) {
        game.Frame();
        ASSERT_TRUE(name.IsActive()) << frame;
    }
    // Between the tiles and the edge of the picture only its end would be visible.
    const float end = name.ById("sign")->Corners()[2].x / game.TheApp().PixelsPerUnit();
    street.SetPosition(street.Position() - Vector2{end - 12, 0});
    game.Frame();
    EXPECT_FALSE(name.IsActive());
}

// On a slow phone he may come back before the last building is there.
TEST(Camp, HasEachHouseWhenItIsAskedFor) {
    CampGame game;
    game.TheApp().LoadScene("MainMenu");
    game.WaitUntil(
        [&game] { return game.TheApp().FindAll<CampBuilder::BuildingMaster>().size() > 0; });
    CampBuilder::CampMaster& street = *game.TheApp().Find<CampBuilder::CampMaster>();
    ASSERT_LT(game.TheApp().FindAll<CampBuilder::BuildingMaster>().size(), 8u);
    for (const auto& house : TheCamp()->GetBuildings())
        EXPECT_TRUE(street.Find(house->GetType())) << house->GetType();
}

TEST(Camp, MakesTheTeamStrongerAsSoonAsItHasStudied) {
    CampGame game;
    game.Give({{"C_SOFT", 100000}});
    const TeamDataPtr team = PlayerState().TeamDataList[0];
    const float before = team->GetValue();
    game.Study("flat_school"); // he has one rider of that speciality
    EXPECT_GT(team->GetValue(), before);
}

// Riders of each kind, with the effects of cards, bikes and camp in a race.
struct TeamOnTheRoad {
    PlayerRaceEffects effects = CurrentPlayerEffects();
    std::vector<float> skills;

    explicit TeamOnTheRoad(const TeamDataPtr& team) {
        for (int kind = 1; kind < CYCLIST_TYPES; ++kind) {
            for (const CyclistDataPtr& rider : team->Cyclists)
                rider->StaticData->Type = CyclistType(kind);
            for (StartingRider& rider : EnterTeam(team).Riders) {
                skills.push_back(rider.BikeWeight);
                for (const CyclistSkillsSetStaticData* skill : rider.Skills.All())
                    skills.insert(skills.end(), {skill->FlatMainEffect, skill->MountainMainEffect});
            }
        }
    }
    bool operator==(const TeamOnTheRoad&) const = default;
};

// A technology must change more than a number on a card. Fans and coins come only after the race.
TEST(Camp, ChangesTheRaceWithEachTechnology) {
    CampGame game;
    const TeamDataPtr team = PlayerState().TeamDataList[0];
    // The staff make parts better, so these need some levels first.
    for (const CyclistDataPtr& rider : team->Cyclists)
        rider->BikeData()->UpgradeData.Levels.fill(2);
    for (const auto& technology : TheCamp()->GetTechnologies())
        for (const auto& [benefit, amount] : technology->GetNextConfig()->AllRewards()) {
            if (benefit.starts_with("benefit_s_staff_manager_") || benefit == "benefit_s_fans_mul")
                continue;
            const TeamOnTheRoad before(team);
            game.Give({{benefit, amount}});
            EXPECT_FALSE(TeamOnTheRoad(team) == before)
                << benefit << " of " << technology->GetType();
        }
}

// He had the level, but his phone died before the game had given him its benefits.
TEST(Camp, BringsBackTheBenefitsOfATechnology) {
    CampGame game;
    const auto school = TheCamp()->GetTechnology("flat_school");
    const auto benefits = [&school] {
        std::vector<int> amounts;
        for (const auto& [label, amount] : school->GetConfig()->AllRewards())
            amounts.push_back(PlayerInventory::Instance().GetAmountOfItems(label));
        return amounts;
    };
    game.Give({{"C_SOFT", 100000}, {"camp_t_flat_school_lvl1", 1}});
    for (int look = 0; look < 2; ++look) { // the second time changes nothing
        TheCamp()->ReloadCamp({});
        game.Settle();
        EXPECT_EQ(benefits(), std::vector(2, 1));
    }
    game.Study("flat_school");
    EXPECT_EQ(benefits(), std::vector(2, 2));
}

// Events, challenges and duels each have their own benefit.
TEST(Camp, PaysMoreForRacesAgainstOthersWithARaceOffice) {
    CampGame game;
    game.Give({{"camp_t_race_office_lvl1", 1}});
    TheCamp()->ReloadCamp({});
    game.Settle();
    const auto pays = [](const char* benefit) {
        return int(WithCampBonus({{"C_SOFT", 100}}, benefit).ValueOr("C_SOFT", 0));
    };
    EXPECT_EQ(pays(MultiEventData::EXTRA_TECH_REWARD_KEY), 103);
    EXPECT_EQ(pays(DailyChallengeData::STAFF_BENEFIT), 103);
    EXPECT_EQ(PaidGames::BonusCoins(100), 3);
}

// The order was carried out, but the network broke before the camp was read again.
TEST(Camp, ShowsTheBuilderOnceTheNetworkIsBack) {
    CampGame game;
    game.Give({{"C_SOFT", 100000}});
    const auto hall = TheCamp()->GetBuilding("training_ground");
    game.BreakNetwork(1, LocalBackend::FaultKind::HTML_PAGE);
    ASSERT_TRUE(hall->StartUpgrade());
    game.Step(60);
    EXPECT_FALSE(hall->IsCurrentlyUpgrading());
    game.MendNetwork();
    game.Step(60);
    EXPECT_TRUE(hall->IsCurrentlyUpgrading());
}

// A requirement leads to its building's popup, and that one to the building's own requirements.
TEST(Camp, LeadsToWhatIsMissing) {
    CampGame game;
    KWYScreenManager::Instance()->ToTeam(0);
    game.Step(2);
    Neighbours::GoToCamp("camp_b_hangar_lvl2");
    game.Step(2);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen));
    ASSERT_TRUE(game.TheApp().Find<CampBuilder::UpgradePopupMaster>());
    game.Back();
    game.Step(2);
    EXPECT_FALSE(game.TheApp().Find<CampBuilder::UpgradePopupMaster>());
}

// It asks whether he wants to leave the game only when nothing is open.
TEST(Camp, BackClosesAHouseFirst) {
    CampGame game;
    game.Settle();
    game.Tap("training_ground");
    game.Tap("raceButton");
    game.Step(1);
    const auto isOpen = [&game](const char* id) { return game.Find(id).IsActive(); };
    ASSERT_TRUE(isOpen("buildingInfo"));
    ASSERT_TRUE(isOpen("bgBig"));
    game.Back();
    game.Step(1);
    EXPECT_FALSE(isOpen("buildingInfo"));
    EXPECT_FALSE(isOpen("bgBig"));
    EXPECT_FALSE(game.TheApp().Find<GenericConfirmationPopup>());
    game.Back();
    game.Step(1);
    EXPECT_TRUE(game.TheApp().Find<GenericConfirmationPopup>());
}

// The last levels take two days to build.
TEST(Camp, TellsTheWholeTimeOfLongWork) {
    CampGame game;
    PlayerProfile::Instance().SetProperty("Lock_barracks", 1);
    game.Give(
        {{"camp_b_training_ground_lvl4", 1}, {"camp_t_helper_school_lvl2", 1}, {"C_SOFT", 200000}});
    TheCamp()->ReloadCamp({});
    game.Settle();
    const auto hall = TheCamp()->GetBuilding("training_ground");
    ASSERT_TRUE(hall->StartUpgrade());
    game.Settle();
    ASSERT_GT(hall->GetTimeLeft().TotalDays(), 1);
    ExpectNothingCut(game, "while builders work");
    const auto school = TheCamp()->GetTechnology("helper_school");
    ASSERT_TRUE(school->StartUpgrade());
    KWYScreenManager::Instance()->ToTeam(3);
    game.Settle();
    EXPECT_FALSE(TheCamp()->HasTechnologyLevelOrHigher("camp_t_helper_school_lvl2"))
        << "what comes after it waits";
    ASSERT_GT(school->GetTimeLeft().TotalDays(), 1);
    ExpectNothingCut(game, "in the technologies");
}

// On a narrow screen he first sees what he can still improve, and all of a small tree.
TEST(Camp, ShowsWhereATreeGoesOn) {
    CampGame game;
    PlayerProfile::Instance().SetProperty("Lock_barracks", 1);
    const auto& technologies = TheCamp()->GetTechnologies();
    ItemsCollection highest;
    for (const auto& technology : technologies)
        if (technology->GetConfig()->BranchUnder.empty())
            highest[fmt::format("camp_t_{}_lvl{}", technology->GetType(),
                                technology->GetMaxLevel())] = 1;
    game.Give(highest);
    TheCamp()->ReloadCamp({});
    game.Settle();
    KWYScreenManager::Instance()->ToTeam(3);
    game.Step(2);
    game.Find("view").SetSize({800, 844});
    CampBuilder::TechnologyTreeMaster& tree =
        *game.TheApp().Find<CampBuilder::TechnologyTreeMaster>();
    const Object& shown = game.Find("tree");
    tree.ShowTree("workshop");
    game.Step(2);
    EXPECT_LT(shown.Position().x, -100);
    tree.ShowTree("riders");
    game.Step(0.2);
    game.Find("view").SetSize({1720, 844});
    tree.ShowTree("tactics");
    game.Step(2);
    EXPECT_EQ(shown.Position().x, 0);
}

// The price is paid and the builder comes only after he has confirmed.
TEST(Camp, SellsABuilder) {
    CampGame game;
    const auto builders = [] { return PlayerInventory::Instance().GetAmountOfItems("camp_w_1"); };
    const auto cash = [] { return PlayerInventory::Instance().HardCurrencyAmount(); };
    game.Give({{"C_HARD", 100}});
    const int before = cash();
    const auto open = [&game] {
        Neighbours::GoToCamp("camp_w_1");
        game.Step(1);
        return game.TheApp().Find<CampBuilder::PurchasePopupMaster>() != nullptr;
    };
    ASSERT_TRUE(open());
    game.Back();
    game.Step(1);
    EXPECT_FALSE(game.TheApp().Find<CampBuilder::PurchasePopupMaster>());
    EXPECT_EQ(builders(), 0);
    ASSERT_TRUE(open());
    game.Tap("confirmButton");
    game.Settle();
    EXPECT_EQ(builders(), 1);
    EXPECT_EQ(cash(), before - 100);
}

// By the catalogue a level may bring coins, which have no effect that grows.
TEST(Camp, SaysWhatComesOnceWithALevel) {
    CampGame game;
    auto& hall = *TheCamp()->GetBuilding("training_ground");
    const auto next =
        std::const_pointer_cast<CampBuilder::UpgradableEntityConfig>(hall.GetNextConfig());
    next->RewardForUpgrading = {{"C_SOFT", 500}};
    const auto row = CampBuilder::UpgradeViewData(hall).Benefits.front();
    EXPECT_EQ(row.Name, "REWARDS");
    EXPECT_EQ(row.NormalBenefit + row.ExtraBenefit, "+500");
    EXPECT_EQ(row.VisualData.ResourceName, "icons/coin");
}

// A better rarity replaces the old one; if it stays the same, its chance grows.
TEST(Camp, SaysWhatAHouseFindsForItsMarket) {
    CampGame game;
    const auto second = [] {
        return CampBuilder::UpgradeViewData(*TheCamp()->GetBuilding("utilities")).Benefits.at(1);
    };
    EXPECT_EQ(second().NormalBenefit, "Gold");
    EXPECT_EQ(second().ExtraBenefit, "Platinum");
    EXPECT_TRUE(second().ExtraReplacesNormal);
    game.Give({{"camp_b_utilities_lvl4", 1}});
    TheCamp()->ReloadCamp({});
    game.Settle();
    EXPECT_EQ(second().NormalBenefit, "2%");
    EXPECT_EQ(second().ExtraBenefit, "+6%");
}

// A level that costs something brings something new.
TEST(Camp, EachLevelBringsSomething) {
    CampGame game;
    const auto& actions = ActionsLevelingManager::Instance().ActionLevelingDataList;
    const auto isNamed = [&](const std::string& label) {
        for (const ActionLevelingData& action : actions)
            for (const ActionLevelStaticData& level : action.StaticData.LevelsList)
                if (level.RequirementBuildingOrTech == label)
                    return true;
        return !TheCamp()->UnlocksTechTierId(label).empty();
    };
    for (const auto& house : TheCamp()->GetBuildings())
        for (int level = 2; level <= house->GetMaxLevel(); ++level) {
            const auto label = [&](int number) {
                return fmt::format("camp_b_{}_lvl{}", house->GetType(), number);
            };
            const auto before = TheCamp()->GetBuildingConfig(label(level - 1)),
                       after = TheCamp()->GetBuildingConfig(label(level));
            const auto *had = before->item->GetProducerConfig(),
                       *has = after->item->GetProducerConfig();
            const bool makesMore =
                has && (!had || has->ValueGained > had->ValueGained || has->Max > had->Max ||
                        has->ProducedItemLabel != had->ProducedItemLabel);
            EXPECT_TRUE(after->CustomInfluenceParam > before->CustomInfluenceParam || makesMore ||
                        isNamed(label(level)))
                << label(level) << " brings nothing";
        }
}

// A mistake in the catalogue affects only one level, not the whole camp.
TEST(Camp, LeavesOutWhatDoesNotRead) {
    const auto item = [](const char* label, const char* level) {
        auto made = std::make_shared<Larkvane::Orbitune::Entities::Item>();
        made->Label = label;
        made->Properties = Value::Object({{"level", level}, {"parentType", "hall"}});
        return std::make_shared<Modules::InventoryItem>(made);
    };
    const Log::Place strict = Log::SetPlace([](LogLevel, const std::string&) {});
    const auto read =
        CampBuilder::ReadConfigs({item("camp_b_hall_lvl2", "2"), item("camp_b_hall_lvl3", "three"),
                                  item("camp_b_hall_lvl1", "1")});
    Log::SetPlace(strict);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read.front()->Level, 1);
    EXPECT_EQ(read.back()->Level, 2);
}

} // namespace
} // namespace Kwy
