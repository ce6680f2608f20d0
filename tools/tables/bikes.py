"""Makes the bikes, one for each speciality in each rarity, and what their parts cost and add."""
from tables import riders

RARITIES = ("Bronze", "Silver", "Gold", "Platinum", "Diamond", "Master")
PARTS = ("PEDAL", "WHEEL", "HANDLEBAR", "FRAME", "SHIFTER")
LEVELS = 10
# level of a part: which quality of spare parts it takes, and how many
SPARE_PARTS = {2: (1, 1), 3: (1, 2), 4: (1, 2), 5: (1, 2), 6: (1, 2), 7: (2, 1), 8: (2, 1), 9: (2, 1),
               10: (3, 1)}


def bike_label(rarity, speciality):
    return f"I_Bike_{rarity * 100 + speciality}"


def part_label(part, rarity, quality):
    return f"I_{part}_{rarity}_{quality}"


def make_bikes(balance):
    figures, prices = balance["bikes"], balance["riders"]
    for rarity, name in enumerate(RARITIES, 1):
        for speciality in riders.SPECIALITIES:
            number = rarity * 100 + speciality
            yield {
                "label": bike_label(rarity, speciality), "id": number, "rarity": rarity,
                "speciality": speciality, "name_id": f"ID_BIKE_NAME_{number}",
                "cost_sc": round(prices["coins"][rarity - 1] * figures["share_of_rider_price"]),
                "cost_hc": round(prices["cash"][rarity - 1] * figures["share_of_rider_price"]),
                "shop_visible": 1,
                "image": f"Bike_{name}{speciality}", "image_b": "bikes-gfx",
                "icon": f"Bike_{name}{speciality}", "icon_b": "bikes-gfx",
                "weight": figures["weight"][rarity - 1],
            } | riders.skills(figures["skill"][rarity - 1], speciality)


def make_upgrades(figures):
    """The five parts at their highest level add as much as the bike itself has."""
    for part in PARTS:
        for rarity, mean in enumerate(figures["skill"], 1):
            for level, (quality, amount) in SPARE_PARTS.items():
                bonus = round(mean / len(PARTS) * (level - 1) / (LEVELS - 1), 3)
                yield {
                    "type": part, "rarity": rarity, "level": level,
                    "time": round(figures["part_seconds"] * level ** 1.5 * rarity / 10) * 10,
                    "p_part": part_label(part, rarity, quality), "p_part_amount": amount,
                    "p_soft": figures["part_coins"][rarity - 1] * level, "p_speed_up_hard": 1,
                } | {f"a{skill}{road}": bonus for skill in range(1, 7) for road in "fm"}


BEST_PAID = 3  # rarity; better parts pay no more, or the cheapest pack would cost less than its parts bring


def make_exchange(season_factors):
    """What clan mates give each other. A request holds fewer parts of the better qualities."""
    for rarity in range(1, len(RARITIES) + 1):
        coins = 15 * season_factors[min(rarity, BEST_PAID) - 1]
        for quality, (amount, worth) in enumerate(((6, 1), (2, 3), (1, 9)), 1):
            for part in PARTS:
                yield {"label": part_label(part, rarity, quality), "elements_in_request": amount,
                       "cost_of_request": coins * worth * amount}


def make(content, balance):
    return {"bikes_definition": list(make_bikes(balance)),
            "bike_upgrades_definition": list(make_upgrades(balance["bikes"])),
            "bike_exchange_config": list(make_exchange(balance["career"]["coin_factors"]))}
