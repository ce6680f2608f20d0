"""Makes the table "cyclist_events_stages" from the lines of content/stages/stars.csv.

A star is one line: who rides along, in which land his picture shows him, and on which five stages of the
career, each with its objective. He gets better from stage to stage. Each stage brings the player a rider who suits
it, a better one each time, and the last stage the star himself. In the first stage any rider may help him; later ones
may require a better rarity, up to two below his.
"""
import cells
from tables import career

COLUMNS = {"top": "op", "sprint": "os", "climb": "om"}
TRAINING, KEPT = (5, 10, 15, 20, 25), (1, 5, 10, 15, 20)  # levels, by stage

# What the five stages pay for a gold star; those that are rarer pay more coins and cash.
GOODS = ({"r_sc": 400, "r_xp": 5, "r_bp": 2}, {"r_sc": 600, "r_xp": 6, "r_boost": 2},
         {"r_sc": 800, "r_hc": 5, "r_xp": 7, "r_bp": 4}, {"r_hc": 8, "r_xp": 8, "r_spin": 1},
         {"r_xp": 10, "r_bp": 10, "r_stamina": 10})
FACTORS = {3: 1, 4: 2, 5: 3}
LAST_PACK = {3: "ID_PACK_REWARD_SILVER", 4: "ID_PACK_REWARD_GOLD", 5: "ID_PACK_REWARD_PLATINUM"}


def read(content):
    return cells.read(content / "stages" / "stars.csv")


def objective(text):
    what, amount = text.split()
    return {"op": 0, "os": 0, "om": 0} | {what.choose(COLUMNS): amount}


def helpers(riders, star, rarity, kinds):
    """The riders that the stages bring: of the wanted kind, less rare than the star, none twice; then the star."""
    kept = []
    for number, kind in enumerate(kinds[:-1], 1):
        fitting = [row["cyclist_id"] for row in riders
                   if int(row["league"]) == min(number, rarity - 1) and row.get("shop_visible") != "0"
                   and int(row["speciality"]) == career.RIDERS[kind][0] and row["cyclist_id"] not in kept]
        kept.append(fitting[int(star["event"]) % len(fitting)])
    return kept + [star["rider"]]


def make(content, balance):
    riders = cells.read(content / "tables" / "cyclists.csv")
    rarities = {row["cyclist_id"]: int(row["league"]) for row in riders}
    kinds = {row["id"]: row["kind"] for row in cells.read(content / "stages" / "stages.csv")}
    rows = []
    for star in read(content):
        rider, rarity = star["rider"], rarities[star["rider"]]
        kept = helpers(riders, star, rarity, [kinds[stage] for stage in star["stages"].split()])
        for number, (stage, wish) in enumerate(zip(star["stages"].split(), star["objectives"].split(";")), 1):
            goods = {name: amount * FACTORS[rarity] if name in ("r_sc", "r_hc") else amount
                     for name, amount in GOODS[number - 1].items()}
            row = {"id": star["event"], "num": number, "s_id": stage, "cyclist": rider,
                   "training": TRAINING[number - 1], "bike": number + 1, "r_cyclist": kept[number - 1],
                   "r_training": KEPT[number - 1], "r_bike": number, "req_rarity": min(number, rarity - 2),
                   "req_rarity_count": 4, "playpass_cost": 4, "cbr1": 40, "cbr2": 70,
                   "csb1": 1, "csb2": 1.05, "csb3": 1.1, "ceb1": 1, "ceb2": 1.05, "ceb3": 1.1}
            row |= {f"rs{slot}": kind for slot, kind in enumerate(career.RIDERS[kinds[stage]], 1)}
            if number == len(GOODS):
                goods["r_pack"] = LAST_PACK[rarity]
            rows.append(row | objective(wish) | goods)
    return {"cyclist_events_stages": rows}
