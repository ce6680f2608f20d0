"""Draws the badges of the leagues: a shield of the league's metal, with one more feather for each step."""
from pictures import svg
from pictures.rarity import RARITIES
from pictures.svg import circle, path

SIDE = 192

METALS = {tier.name: tier for tier in RARITIES}
# The first league, before the metals, has the colour of the road.
ROAD = RARITIES[1]._replace(light="#C9D1E8", mid="#5A678F", dark="#222B4A", ground="#43517F")
# Leagues without steps: metal, feathers, symbol.
OTHERS = {"Trainee": (ROAD, 0, "helmet"), "Crown": (METALS["Master"], 3, "trophy")}
SYMBOLS = {"Bronze": "bike", "Silver": "sprint", "Gold": "trophy"}


def shield(inset, drop, fill):
    left, right, top, tip = 24 + inset, 168 - inset, 22 + inset + drop, 178 - inset + drop
    waist, low = 104 + drop, 150 - inset + drop
    return path(f"M{left} {top} Q96 {top - 18} {right} {top} L{right} {waist} Q{right} {low} 96 {tip}"
                f" Q{left} {low} {left} {waist} Z", fill)


def wings(tier, feathers):
    for feather in range(feathers):
        y, reach = 62 + 22 * feather, 24 - 5 * feather
        for side, colour in ((1, tier.mid), (-1, tier.light)):
            root, tip = 96 + side * 62, 96 + side * (66 + reach)
            yield path(f"M{root} {y} L{tip} {y - 14} L{tip - side * 6} {y + 6} L{root} {y + 18} Z", colour)


def pips(count, colour):
    for number in range(count):
        x = 98 - 10 * count + 20 * number
        yield path(f"M{x + 3} 138 L{x + 18} 138 L{x + 14} 154 L{x - 1} 154 Z", colour)


def crown(tier):
    return (path("M54 34 L50 2 L74 18 L96 -6 L118 18 L142 2 L138 34 Z", tier.dark),
            path("M54 30 L50 -2 L74 14 L96 -10 L118 14 L142 -2 L138 30 Z", "#FFCE4C"),
            path("M96 -10 L118 14 L142 -2 L138 30 L108 30 Z", "#E9A51E"), circle(96, 18, 5, "#D42A55"))


def badge(kit, league):
    metal, _, step = league.partition("-")
    tier, steps, symbol = OTHERS.get(league) or (METALS[metal], len(step), SYMBOLS[metal])
    colour = "#FFE861" if league == "Crown" else "#FFFFFF"
    shapes = [*wings(tier, steps), shield(0, 8, tier.dark), shield(0, 0, tier.light), shield(5, 2, tier.mid),
              shield(15, 2, tier.dark), shield(18, 5, tier.ground),
              path("M76 30 L104 29 L70 150 Q52 140 46 128 Z", "#FFFFFF", 0.14),
              svg.place(kit.draw(f"icons/{symbol}", colour), 56, 44, 80 / 128),
              *pips(steps, tier.light)]
    if league == "Crown":
        shapes += crown(tier)
    return svg.picture(SIDE, SIDE, svg.place("\n".join(shapes), 8, 12, 0.915))


def make(kit, leagues):
    """A league is called after its metal and its step, as in "Gold-II"."""
    for row in leagues:
        yield row["league"], badge(kit, row["league"])
