"""Writes what only the local backend reads: OUT/backend.

- profiles.json: how new profiles begin, by the label of their template. Everybody owns the first upgrade
  slot of each kind and the first level of each house, by their labels in the catalogue.
- OUT/pack/other.json: when the game is closed for maintenance, and its oldest version that may play.
- boards.json: the leaderboards that are always there.
- clans.json: the clans that computer players found, and what they say in their chats.
- talk.json: translations of these texts.
- gifts.json: the riders that join a player after so many days.
- weekly_points.json: how many sprint and mountain points the best computer player wins in a race of each
  weekly event, by the id of its stage: a share of those that the first five riders get together.
- players.json: the computer players that others race against, from the weakest team to the strongest,
  each as the properties of a profile.
"""
import json
import random
from pathlib import Path

import cells
from steps import dated, stages
from tables import career


def read_first_things(out):
    items = json.loads((out / "pack" / "items.json").read_text(encoding="utf-8"))
    return [item["label"] for item in items
            if item["label"].startswith("Slot_") and int(item["properties"]["slot"]) == 1
            or item["label"].startswith("camp_b_") and item["properties"]["level"] == 1]


def read_leagues(out):
    """Those that players can be in: everybody begins with 200 fans and never has fewer."""
    path = out / "pack" / "leagues_config.json"
    leagues = json.loads(path.read_text(encoding="utf-8"))[0]["content"]["leagues"]
    return [league for league in leagues if league["min_rating"] >= 200]


def make_players(rules, leagues):
    draw = random.Random(1)
    names = [f"{first} {second}".upper() for first in rules["first"] for second in rules["second"]]
    draw.shuffle(names)
    count, riders = rules["count"], rules["riders"]
    for place, name in enumerate(names[:count]):
        share = place / (count - 1)  # 0 is the weakest
        rating = rules["weakest_team"] * (rules["strongest_team"] / rules["weakest_team"]) ** share
        # Riders get better with their ids. Each team has five that are close together in the list.
        middle = 4 + round(share * (riders - 8))
        team = draw.sample(range(middle - 3, middle + 5), 5)
        country, jersey = draw.choice(rules["countries"]), draw.randint(1, rules["jerseys"])
        league = leagues[int(share * len(leagues) * 0.999)]
        yield {
            "UniqueTeamName": name,
            "TeamRating": round(rating),
            "BikeLevel": 1,
            "MultiTeam": {"IsMulti": "True", "MultiName": name, "MultiNationality": country,
                          "MultiJersey": str(jersey)}
            | {f"C_{i}": {"D": rider} | ({"IsL": 1} if i == 0 else {}) for i, rider in enumerate(team)},
            "Jersey": jersey,
            "Nationality": country,
            "Matches": draw.randint(0, 11),
            "LeagueInternalName": league["name"],
            "LeagueLevel": draw.randint(league["min_rating"],
                                        min(league["max_rating"], 2 * league["min_rating"])),
        }


def count_points(stage, rules):
    """Sprint and mountain points of the first five."""
    def won(column):
        return sum(int(points) for points in rules[column].split(",")[:5])

    sprint = won(("sprint_finish_flat", "sprint_finish_medium", "sprint_finish_hard")[career.finish(stage)])
    mountain = 0
    points = stages.read_profile(stage)
    for point in points:
        if point.kind == "sprint":
            sprint += won("sprint_intermediate")
        elif point.kind == "climb":
            is_double = point is points[-1] and int(rules["mountain_finish_double"])
            mountain += won(f"mountain_{point.words[1].lower()}") * (2 if is_double else 1)
    return {"GREEN": sprint, "POLKA": mountain}


def read_weekly_points(content, shares):
    all_stages = {stage["id"]: stage for stage in stages.read_stages(content)}
    rules = {line["type"]: line for line in cells.read(content / "tables" / "etape_gate_types.csv")}
    turns = dated.read_turns(content / "tables" / "dated" / "weekly_events.csv")
    won = {}
    for event in (event for turn in turns for event in turn):
        stage = event["stage_etapeId"]
        points = count_points(all_stages[stage], rules[event["type"]])
        won[stage] = {jersey: round(shares[jersey] * points[jersey], 1) for jersey in shares}
    return won


def make(content: Path, out: Path):
    source, target = content / "backend", out / "backend"
    target.mkdir(parents=True, exist_ok=True)
    templates = json.loads((source / "profiles.json").read_text(encoding="utf-8"))
    for template in templates.values():
        template["items"].update({label: 1 for label in read_first_things(out)})
    (target / "profiles.json").write_text(json.dumps(templates, indent=1), encoding="utf-8")
    rules = json.loads((source / "players.json").read_text(encoding="utf-8"))
    players = list(make_players(rules, read_leagues(out)))
    (target / "players.json").write_text(json.dumps(players, indent=1), encoding="utf-8")
    points = read_weekly_points(content, rules["share_of_weekly_points"])
    (target / "weekly_points.json").write_text(json.dumps(points, indent=1), encoding="utf-8")
    (out / "pack" / "other.json").write_bytes((source / "other.json").read_bytes())
    for name in ("boards.json", "clans.json", "gifts.json", "talk.json"):
        (target / name).write_bytes((source / name).read_bytes())
