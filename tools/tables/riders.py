"""Completes the riders of content/tables/cyclists.csv with skills, prices and portraits, and makes the
skills of the computer's riders.

A new rider is one line: who it is, its speciality and its rarity. Skills follow from these two. Within a
rarity riders get a little better with their ids, so that there is always a better one to hope for. A rider
with a 0 in the column "for sale" cannot be bought: he is won in races, or a present for faithful
players.
"""
import cells

from pictures import portraits

SKILLS = 6
PACELINE, SLIPSTREAM, ESCAPE, SPRINT, CATCH, SUPPLIES = range(SKILLS)

# speciality: how much of the mean counts on flat roads, how much in the mountains, the best skill
SPECIALITIES = {
    1: (1.3, 0.7, SPRINT),
    2: (1.02, 0.98, ESCAPE),
    3: (1.2, 0.8, PACELINE),
    4: (0.7, 1.3, CATCH),
    5: (0.95, 1.05, SPRINT),
    6: (1.2, 0.8, CATCH),
    7: (0.98, 1.02, SUPPLIES),
    8: (1.05, 0.95, SLIPSTREAM),
}
BEST, OTHERS = 1.25, 0.95  # times the mean; together they keep it

FIRST_TEAM = 6  # the riders that everybody begins with


def skills(mean, speciality):
    flat, mountain, best = SPECIALITIES[speciality]
    cells = {}
    for skill in range(SKILLS):
        amount = mean * (BEST if skill == best else OTHERS)
        cells[f"a{skill + 1}f"] = round(amount * flat, 2)
        cells[f"a{skill + 1}m"] = round(amount * mountain, 2)
    return cells


def read(content):
    return cells.read(content / "tables" / "cyclists.csv")


def complete(riders, figures):
    """A rider's place among those of the same rarity changes his skills and price a little."""
    by_rarity = {}
    for rider in riders:
        by_rarity.setdefault(int(rider["league"]), []).append(rider)
    for rarity, group in by_rarity.items():
        for place, rider in enumerate(group):
            factor = 1 + figures["spread"] * (2 * place / max(1, len(group) - 1) - 1)
            rider["value"] = round(figures["coins"][rarity - 1] * factor / 10) * 10
            rider["value_hc"] = round(figures["cash"][rarity - 1] * factor)
            rider["portrait"] = f"rider_{int(rider['cyclist_id']):03}"
            rider["shop_visible"] = int(rider.get("shop_visible", 1))
            rider |= skills(figures["skill"][rarity - 1] * factor, int(rider["speciality"]))


def make(content, balance):
    riders = read(content)
    complete(riders, balance["riders"])
    # The first rider of a team leads it, so the strongest come first, after those that fill up short teams.
    riders = riders[:FIRST_TEAM] + riders[:FIRST_TEAM - 1:-1]
    for rider, look in zip(riders, portraits.find_looks(riders, portraits.read_looks(content))):
        rider["skin"] = portraits.SKINS[look["skin"]]
    computer = [{"league": rarity, "speciality": speciality} | skills(mean, speciality)
                for rarity, mean in enumerate(balance["riders"]["computer_skill"], 1)
                for speciality in SPECIALITIES]
    return {"cyclists": riders, "basic_cyclists": computer}
