"""Makes the levels of what riders can do in a race.

An action has up to five effects. Each level adds its share of an effect's total; at the highest level the
effect is complete. Effects without a name are not shown.

For most of them the race only asks how much of the total the player has. What that gives him there is in
src/race/setup/PlayerRaceEffects.cpp, and what his card says of it in src/team/UpgradePopup.cpp.
"""
METRES, PERCENT, NO_UNIT = 2, 3, 0

NAME = "ID_ACTION_UPGRADE_EFFECT_"


def effect(name, at_first, per_level, unit):
    return NAME + name, at_first, per_level, unit


def percent(name, total=50):
    return effect(name, total // 10, total // 10, PERCENT)


UNUSED = ("0", 1, 1, NO_UNIT)

ACTIONS = {
    1: [percent("SUCCESSFULNESS", 100), percent("ESCAPE_SPEED"), effect("LONGER_ATTACK", 8, 8, PERCENT),
        percent("ENERGY_COST"), effect("ACCELERATION_SPEED", 1, 1, PERCENT)],
    2: [percent("FORMATION_FASTER"), percent("ACTION_SPEED"), percent("ENERGY_COST"), UNUSED, UNUSED],
    3: [percent("FORMATION_FASTER"), percent("RIDE_SPEED"), percent("ENERGY_COST"), UNUSED, UNUSED],
    # The third effect is the share of a stage before the first bottles: less with each level.
    4: [percent("CARAVAN_CLOSER", 100), percent("ACTION_SPEED"), effect("ACTION_IS_FASTER", 60, -4, PERCENT),
        percent("MORE_SUPPLIES", 100), UNUSED],
    # The fourth effect is a number of riders.
    5: [percent("LEADER_COVERED", 100), UNUSED, percent("ENERGY_COST"), effect("RIDERS_SLOWED", 3, 2, NO_UNIT),
        percent("SLOW_EFFECT")],
    6: [UNUSED, UNUSED, percent("LEADER_COVERED", 100), percent("SHELTER_DOWNHILL", 100),
        percent("SHIFTS_ENERGY")],
    # A sprint that was never improved costs nothing extra.
    7: [effect("ACCELERATION_DISTANCE", 8, 8, METRES), percent("SPRINT_SPEED"), percent("ENERGY_COST"),
        effect("LONG_SPRINT_COST", 0, 5, PERCENT), UNUSED],
    8: [percent("IDLE_SPEED"), percent("RESTORING_ENERGY"), percent("CATCH_UP_TO", 100), UNUSED, UNUSED],
}


def make_level(action, level, figures):
    row = {
        "id": action, "level": level,
        # Each level of the garage opens two levels of the actions.
        "build_or_tech": f"camp_b_garage_lvl{(level + 1) // 2}",
        "price_soft": figures["coins"] * level ** 2, "speed_up_price_hard": 1,
        "time": round(figures["seconds"] * level ** 2 / 10) * 10,
    }
    for place, (name, at_first, per_level, unit) in enumerate(ACTIONS[action], 1):
        row[f"param{place}"] = at_first if level == 1 else per_level
        row[f"loc_param{place}"] = name
        row[f"param{place}_m"] = unit
    return row


def make(content, balance):
    figures = balance["actions"]
    return {"actions_leveling": [make_level(action, level, figures) for action in ACTIONS
                                 for level in range(1, figures["levels"] + 1)]}
