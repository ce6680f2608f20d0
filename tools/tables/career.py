"""Makes the tables "competitions" and "etapes" from the lines of content/stages and the balance.

A new stage is one line in stages.csv: its id begins with its competition's, and its towns are its name.
"stars" holds what each of the three stars asks for: a place ("top 10"), or points from
one run ("sprint 20", "climb 14").
"""
from pathlib import Path

import cells
from steps import stages

SEASONS = range(1, 6)
TIERS = (1, 2, 3)
ROAD_STAGE, TIME_TRIAL, TEAM_TIME_TRIAL = 1, 2, 3
FLAT_FINISH, MEDIUM_FINISH, HARD_FINISH = 0, 1, 2

MODES = {"trial": TIME_TRIAL, "team trial": TEAM_TIME_TRIAL}
SUB_TYPES = {"flat": 1, "hilly": 2, "mountain": 3, "cobbles": 6}
OBJECTIVES = {"top": "p", "sprint": "s", "climb": "m"}
# What a race pays, by the last letter of columns such as "f3_r_s" and "r_s2_h".
GOODS = {"coins": "s", "cash": "h", "experience": "x", "parts": "b", "pack": "p"}

SPRINTER, BAROUDEUR, ROULEUR, CLIMBER, PUNCHER, TIME_TRIALIST, DOMESTIQUE, LEAD_OUT = range(1, 9)
RIDERS = {
    "flat": (SPRINTER, LEAD_OUT, ROULEUR, BAROUDEUR, DOMESTIQUE),
    "hilly": (PUNCHER, BAROUDEUR, SPRINTER, ROULEUR, DOMESTIQUE),
    "mountain": (CLIMBER, CLIMBER, PUNCHER, BAROUDEUR, DOMESTIQUE),
    "cobbles": (ROULEUR, ROULEUR, DOMESTIQUE, BAROUDEUR, LEAD_OUT),
    "trial": (TIME_TRIALIST, ROULEUR, TIME_TRIALIST, BAROUDEUR, DOMESTIQUE),
    "team trial": (TIME_TRIALIST, TIME_TRIALIST, ROULEUR, ROULEUR, DOMESTIQUE),
}

SECONDS_PER_KM = {"trial": 72, "team trial": 68}  # of the best
SLOWEST_IN_TRIAL = 1.12  # times the time of the best


def finish(stage):
    """How hard the last kilometres are, which decides the points at the line."""
    last = stages.read_profile(stage)[-1]
    if last.kind == "climb":
        return HARD_FINISH if last.words[1] in ("HC", "1", "2") else MEDIUM_FINISH
    return MEDIUM_FINISH if stage["kind"] in ("hilly", "mountain") else FLAT_FINISH


def objectives(stage):
    """A star for points needs the place 0, or any finish would win it."""
    row = {}
    for tier, text in zip(TIERS, stage["stars"].split(";")):
        what, amount = text.split()
        row[f"s{tier}_o_p"] = 0
        row[f"s{tier}_o_{what.choose(OBJECTIVES)}"] = amount
    return row


def rewards(figures, opener):
    """What a run pays for each star: the first time, when won again, and for a finish without any."""
    row = {}
    share = {"f": figures["opener_share"] if opener else 1, "r": figures["repeat_share"]}
    for tier, coins, experience, parts, parts_again in zip(
            TIERS, figures["coins"], figures["experience"], figures["parts"], figures["parts_again"]):
        for run, bonus in (("f", parts), ("r", parts_again)):
            row[f"{run}{tier}_r_s"] = round(coins * share[run])
            row[f"{run}{tier}_r_x"] = experience if run == "f" else max(1, round(experience * share[run]))
            row[f"{run}{tier}_r_b"] = bonus
    row |= {"l_r_s": figures["coins_without_star"], "l_r_x": 1, "l_r_b": 0}
    for season, factor in zip(SEASONS, figures["coin_factors"]):
        if season > 1:
            row[f"f3_r_s_s{season}"] = round(row["f3_r_s"] * factor)
    return row


def etape(stage, competition, number, count, figures):
    place = int(competition["order"]) - 1
    rise = 1 + figures["rise_to_last_stage"] * (number - 1) / (count - 1)
    kind = stage["kind"]
    riders = kind.choose(RIDERS)
    row = {
        "c_id": competition["id"], "id": stage["id"], "num": number, "name": "ID_STAGE_NAME",
        "s_city": stage["start"], "e_city": stage["finish"], "playpass_cost": figures["stamina"],
        "dist": stages.kilometres(stage), "mode": MODES.get(kind, ROAD_STAGE), "finish": finish(stage),
        "map": stages.map_name(stage), "env": stage["environment"], "weather": stage["weather"],
        # From which harmony with the stage, in percent, a team gets the second and the third boost of speed (csb) and
        # energy (ceb). A new player's team fits the first race as it is.
        "cbr1": 30 if place == 0 else 40, "cbr2": 70, "csb1": 1, "csb2": 1.05, "csb3": 1.18, "ceb1": 1, "ceb2": 1.05, "ceb3": 1.1,
    }
    if kind in MODES:
        best = stages.kilometres(stage) * SECONDS_PER_KM[kind]
        row |= {"b_tt": round(best), "w_tt": round(best * SLOWEST_IN_TRIAL)}
    else:
        row["sub_t"] = SUB_TYPES[kind]
    for slot, rider in enumerate(riders, 1):
        row[f"rs{slot}"] = rider
    for season in SEASONS:
        row[f"rps{season}"] = round(figures["rider_values"][season - 1][place] * rise, 1)
        row[f"bprs{season}"] = figures["part_rarities"][season - 1][place]
    return row | objectives(stage) | rewards(figures, place == 0)


def competition_row(competition, figures):
    first, last = (int(team) for team in competition["teams"].split(" to "))
    row = {column: cell for column, cell in competition.items() if column != "teams"}
    # Without a picture of its own the race shows its kind of stage.
    row |= {"active": 1, "lo_bu": "logos-default-gfx", "image": "", "i_bundle": "maps-default-gfx"}
    # On the whole teams get stronger with their ids. Until somebody wears a jersey they start about as in
    # this row, the strongest behind the middle: in front they would always get away, at the end never.
    teams = list(range(first, last + 1))
    weakest = len(teams) * 6 // 20
    for slot, team in enumerate(teams[weakest:] + teams[:weakest], 1):
        row[f"t{slot}"] = team
    for season, factor in zip(SEASONS, figures["coin_factors"]):
        for goods, amounts in figures["finish"].items():
            row[f"r_s{season}_{GOODS[goods]}"] = amounts[season - 1]
        row[f"r_s{season}_s"] = round(figures["finish_coins"] * factor)
    return row


def make(content: Path, balance):
    """The rows of each table, in order. Columns with an empty value are empty texts."""
    figures = balance["career"]
    competitions = cells.read(content / "stages" / "competitions.csv")
    lines = stages.read_stages(content)
    etapes = []
    for competition in competitions:
        # Stage 100203 is the third of competition 1002.
        own = [line for line in lines if line["id"].startswith(competition["id"])]
        etapes += [etape(line, competition, number, len(own), figures)
                   for number, line in enumerate(own, 1)]
    return {"competitions": [competition_row(line, figures) for line in competitions], "etapes": etapes}
