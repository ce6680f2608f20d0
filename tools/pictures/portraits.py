"""Draws the riders' faces from the layers in content/sprites/portrait.

Each face is random, with the rider's id as its seed; country, age and other facts guide the choice. A rider who
would look like another gets a new face. Riders who are known by their looks are fixed in looks.csv.
"""
import random

import cells
from pictures import svg

SKINS = {"pale": "#F7D3B5", "fair": "#F2C29B", "tan": "#D99A6C", "brown": "#B87A50", "dark": "#8A5638"}
HAIRS = {"black": "#14161F", "brown": "#3A2A22", "chestnut": "#6B4528", "red": "#8C3B1E", "blond": "#C98F45",
         "grey": "#B0BBDA"}

# How frequent each colour of skin and hair is among the riders of a country.
NORTHERN = (5, 5, 1, 0.5, 0.5), (1, 3, 3, 2, 4)
SOUTHERN = (2, 5, 4, 0.7, 0.5), (4, 5, 3, 0.7, 0.8)
AMERICAN = (0.5, 2, 5, 3, 1.5), (6, 4, 1, 0, 0)
ASIAN = (3, 5, 2, 0, 0), (8, 2, 0.5, 0, 0)
AFRICAN = (0.7, 0.5, 1, 3, 4), (7, 2, 0.5, 0.2, 0.5)
OF_ALL_ROOTS = (3.5, 3, 2, 2, 2.5), (4, 4, 3, 1.5, 2.5)
COUNTRIES = {
    country: people for people, countries in (
        (NORTHERN, "SWEDEN NORWAY DENMARK FINLAND ESTONIA LATVIA LITHUANIA POLAND GERMANY AUSTRIA"
                   " CZECH_REPUBLIC SLOVAKIA UKRAINE RUSSIA BELARUS"),
        (SOUTHERN, "ITALY SPAIN PORTUGAL CROATIA SLOVENIA TURKEY GREECE ROMANIA BULGARIA HUNGARY ANDORRA"
                   " GEORGIA AZERBAIJAN CYPRUS MACEDONIA MOLDOVA"),
        (AMERICAN, "COLOMBIA ECUADOR VENEZUELA PERU MEXICO CUBA DOMINICAN_REPUBLIC CHILE INDIA EGYPT OMAN"
                   " QUATAR UNITED_ARAB_EMIRATES PHILIPPINES"),
        (ASIAN, "JAPAN KAZAKHSTAN CHINA SOUTH_KOREA NORTH_KOREA THAILAND SINGAPORE"),
        (AFRICAN, "SOUTH_AFRICA MOZAMBIQUE"),
    ) for country in countries.split()
}

# Colours of lenses from left to right, in place of those in the file.
LENS = ("#5C80F5", "#7C52E8", "#FF6A2B")
LENSES = (LENS, ("#FFCE4C", "#FF6A2B", "#D42A55"), ("#12B5A6", "#2FBF71", "#FFCE4C"),
          ("#7C52E8", "#D42A55", "#FFCE4C"), ("#43517F", "#2F3B62", "#5C80F5"))
GOLDEN_LENS = ("#FFF3B0", "#FFE861", "#D9A62E")

# Long hair lies behind the shoulders, and needs something on the head as well.
BEHIND = ("long", "bob", "tail")
ABOVE = {"long": "short", "bob": "short", "tail": "crop", "plait": "crop"}
# What a hat has in the second colour of the team.
TRIMS = {"helmet": "helmet-rim", "helmet-aero": "helmet-rim", "helmet-trial": "helmet-trial-fin",
         "cap": "cap-stripe"}

# How much a face must differ from each of the others.
ENOUGH = 4

TIME_TRIALIST = 6
DIAMOND, MASTER = 5, 6


def read_looks(content):
    """An empty cell leaves the trait to chance; "none" means no beard."""
    return {row["name"]: {trait: value.replace("none", "") for trait, value in row.items()}
            for row in cells.read(content / "sprites" / "portrait" / "looks.csv")}


def choose(dice, chances):
    """`chances` maps what can be chosen to how often it is."""
    return dice.choices(list(chances), list(chances.values()))[0]


# How often each of them is chosen. None of a kind is "".
FACES = {True: {"a": 1, "b": 2, "e": 1}, False: {"a": 2, "b": 2, "c": 2, "d": 2, "e": 2}}
STYLES_OF_WOMEN = {"long": 2, "bob": 2, "bun": 3, "tail": 3, "plait": 3, "curtain": 2, "afro": 0.3}
STYLES_OF_MEN = {"short": 3, "crop": 2, "quiff": 3, "part": 3, "curls": 2.5, "fringe": 2, "curtain": 1.5,
                 "crest": 1.5, "bun": 1, "bald": 1}
STYLES_OF_DARK_MEN = {"crop": 4, "curls": 3, "afro": 3, "locs": 3, "crest": 2, "bald": 1.5}
BEARDS = {"": 6, "beard": 2, "beard-short": 2.5, "beard-long": 1, "beard-chin": 2, "moustache": 2, "stubble": 3}
YOUNG_BEARDS = {"": 7, "stubble": 3, "moustache": 1}
TOPS = {"": 11, "helmet": 5, "helmet-aero": 2, "cap": 2.5, "cap-up": 2, "headband": 1.5, "beanie": 1}
GLASSES = {True: {"": 3, "on": 4, "up": 3}, False: {"": 6, "on": 2}}  # with a helmet, without
EYES = {True: {"eyes-gentle": 4, "eyes-laugh": 1}, False: {"eyes": 3, "eyes-keen": 3, "eyes-laugh": 1}}
MOUTHS = {True: {"": 2, "lips": 5, "grin": 2}, False: {"": 5, "grin": 2}}
MARKS = {"": 10, "plaster": 1.2, "zinc": 1.2, "studs": 1}


def choose_style(dice, woman, dark):
    if woman:
        return choose(dice, STYLES_OF_WOMEN | ({"afro": 3} if dark else {}))
    return choose(dice, STYLES_OF_DARK_MEN if dark else STYLES_OF_MEN)


def invent(rider, throw):
    dice = random.Random(int(rider["cyclist_id"]) * 7919 + throw)
    woman = rider["gender"] == "f"
    skins, hairs = COUNTRIES.get(rider["nationality"], OF_ALL_ROOTS)
    age, rarity = int(rider["age"]), int(rider["league"])
    skin = choose(dice, dict(zip(SKINS, skins)))
    dark = skin in ("brown", "dark")
    hair = choose(dice, {"black": 5, "brown": 1} if dark else dict(zip(HAIRS, hairs)))
    if age >= 34 and not woman and dice.random() < 0.5:
        hair = "grey"
    on_trial = int(rider["speciality"]) == TIME_TRIALIST and dice.random() < 0.35
    top = "helmet-trial" if on_trial else choose(dice, TOPS)
    freckles = {"freckles": 4} if hair in ("red", "blond") and not dark else {}
    return {
        "skin": skin, "hair": hair, "top": top,
        "face": choose(dice, FACES[woman]),
        "style": choose_style(dice, woman, dark),
        "beard": "" if woman else choose(dice, YOUNG_BEARDS if age < 25 else BEARDS),
        "glasses": choose(dice, GLASSES[top.startswith("helmet")]),
        "lens": GOLDEN_LENS if rarity == MASTER else dice.choice(LENSES),
        "eyes": choose(dice, EYES[woman]),
        "mouth": choose(dice, MOUTHS[woman]),
        "mark": choose(dice, MARKS | freckles),
        "creases": age >= 33,
        "medal": rarity == MASTER or rarity == DIAMOND and dice.random() < 0.3,
    }


def traits(look):
    """The visible traits of a face, and how much each helps to recognise it."""
    is_covered = look["top"] not in ("", "headband")
    return ((look["top"] if is_covered else look["style"], 3),
            (look["style"] if look["style"] in BEHIND else "", 2),
            ("" if is_covered and not look["beard"] else look["hair"], 2),
            (look["beard"].replace("stubble", ""), 2), (look["glasses"], 2), (look["skin"], 1), (look["mouth"], 1),
            (look["top"] == "headband", 1))


def difference(look, other):
    return sum(weight for (one, weight), (another, _) in zip(traits(look), traits(other)) if one != another)


def find_look(rider, others):
    """The first random look that differs enough from all others, or the one that differs most."""
    best = -1
    for throw in range(40):
        look = invent(rider, throw)
        nearest = min(difference(look, other) for other in others)
        if nearest > best:
            best, chosen = nearest, look
        if best >= ENOUGH:
            break
    return chosen


def find_looks(riders, fixed):
    """The traits of every rider."""
    seen = list(fixed.values())
    for rider in riders:
        if rider["name"] in fixed:
            yield invent(rider, 0) | fixed[rider["name"]]
        else:
            seen.append(find_look(rider, seen))
            yield seen[-1]


def draw(kit, look, jersey):
    """Puts the layers on each other, from the back."""
    def layer(name, tint="#FFFFFF", colours=()):
        return kit.draw(f"portrait/{name}", tint, colours)

    skin, hair, style, top = SKINS[look["skin"]], HAIRS[look["hair"]], look["style"], look["top"]
    lenses = tuple(zip(LENS, look["lens"])) if look["lens"] != LENS else ()
    visor = top == "helmet-trial"
    shapes = [layer(f"hair-{style}", hair)] if style in BEHIND else []
    shapes += [layer("bust", jersey.first), layer("bust-second", jersey.second),
               layer(f"bust-{jersey.pattern}", jersey.second), layer("bust-collar", jersey.third)]
    shapes += [layer("medal")] if look["medal"] else []
    shapes.append(layer(f"face-{look['face']}", skin))
    shapes += [layer("creases")] if look["creases"] else []
    shapes += [layer(look[trait]) for trait in ("mark", "mouth") if look[trait]]
    shapes += [layer(look["beard"], hair)] if look["beard"] else []
    if look["glasses"] != "on" and not visor:
        shapes.append(layer(look["eyes"]))
    if style == "plait":
        shapes.append(layer("hair-plait", hair))
    if top in ("", "headband"):
        shapes.append(layer(f"hair-{ABOVE.get(style, style)}", hair))
    if look["glasses"] == "on" and not visor:
        shapes.append(layer("glasses", "#FFFFFF", lenses))
    if top:
        shapes.append(layer(top, jersey.second if top == "headband" else jersey.first))
    if top in TRIMS:
        shapes.append(layer(TRIMS[top], jersey.second))
    if visor:
        shapes.append(layer("visor", "#FFFFFF", lenses))
    elif top.startswith("helmet") and look["glasses"] == "up":
        shapes.append(svg.place(layer("glasses", "#FFFFFF", lenses), 0, -48))
    return svg.picture(312, 300, *shapes)


def make(kit, looks, riders, teams, jerseys):
    """Every portrait that the riders' table names."""
    by_number = {jersey.number: jersey for jersey in jerseys}
    worn = {rider: by_number[team["jersey_id"]] for team in teams for column, rider in team.items()
            if column.startswith("rider")}
    for rider, look in zip(riders, find_looks(riders, looks)):
        number = rider["cyclist_id"]
        yield rider["portrait"], draw(kit, look, worn.get(number, jerseys[int(number) % len(jerseys)]))
