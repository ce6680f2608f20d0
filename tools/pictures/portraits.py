"""Draws the riders' faces from the layers in content/sprites/portrait.

A face follows from the rider's id, so it stays the same whatever happens to the others; country, age,
speciality and team lead the choice. Riders whom people know by their looks are fixed in looks.csv.
"""
import csv
import random

from pictures import svg

SKINS = {"pale": "#F7D3B5", "fair": "#F2C29B", "tan": "#D99A6C", "brown": "#B87A50", "dark": "#8A5638"}
HAIRS = {"black": "#14161F", "brown": "#3A2A22", "chestnut": "#6B4528", "red": "#8C3B1E", "blond": "#C98F45",
         "grey": "#B0BBDA"}

# How often each of the skins and of the hairs is met among the riders of a country.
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

WOMEN = set("Alba Ana Anna Carla Clara Ebba Elena Emma Eva Fenna Freya Greta Hanna Ida Ines Ingrid Julia Laura Lea"
            " Lena Lina Lotta Maja Marta Mia Mila Mirjam Nadia Nina Nora Olga Paula Petra Rosa Sara Selin Seline"
            " Sienna Signe Sofia Tessa Thandi Vera Yara Zoe".split())

# Colours of lenses from left to right, in place of those in the file.
LENS = ("#5C80F5", "#7C52E8", "#FF6A2B")
LENSES = (LENS, ("#FFCE4C", "#FF6A2B", "#D42A55"), ("#12B5A6", "#2FBF71", "#FFCE4C"),
          ("#7C52E8", "#D42A55", "#FFCE4C"), ("#43517F", "#2F3B62", "#5C80F5"))
GOLDEN_LENS = ("#FFF3B0", "#FFE861", "#D9A62E")

TIME_TRIALIST = 6
DIAMOND, MASTER = 5, 6


def read_looks(content):
    """A cell with nothing in it leaves the trait to the dice; "none" is for a chin without a beard."""
    with open(content / "sprites" / "portrait" / "looks.csv", encoding="utf-8", newline="") as file:
        return {row["name"]: {trait: "" if value == "none" else value for trait, value in row.items() if value}
                for row in csv.DictReader(file)}


def choose(dice, chances):
    """`chances` maps what can be chosen to how often it is."""
    return dice.choices(list(chances), list(chances.values()))[0]


def invent(rider):
    """The traits of a rider, from a dice that only the id has loaded."""
    dice = random.Random(int(rider["cyclist_id"]) * 7919)
    woman = rider["name"].split()[0] in WOMEN
    skins, hairs = COUNTRIES.get(rider["nationality"], OF_ALL_ROOTS)
    age, speciality, rarity = int(rider["age"]), int(rider["speciality"]), int(rider["league"])
    look = {"skin": choose(dice, dict(zip(SKINS, skins)))}
    dark = look["skin"] in ("brown", "dark")
    look["hair"] = choose(dice, {"black": 5, "brown": 1} if dark else dict(zip(HAIRS, hairs)))
    if age >= 34 and not woman and dice.random() < 0.5:
        look["hair"] = "grey"
    look["face"] = choose(dice, {"a": 1, "b": 2, "e": 1} if woman else {"a": 2, "b": 2, "c": 2, "d": 2, "e": 2})
    look["style"] = choose(dice, (
        {"long": 2, "bob": 2, "bun": 3, "tail": 3, "plait": 3, "curtain": 2, "afro": 3 if dark else 0.3} if woman else
        {"crop": 4, "curls": 3, "afro": 3, "locs": 3, "crest": 2, "bald": 1.5} if dark else
        {"short": 3, "crop": 2, "quiff": 3, "part": 3, "curls": 2.5, "fringe": 2, "curtain": 1.5, "crest": 1.5,
         "bun": 1, "bald": 2.5 if age >= 30 else 0}))
    look["beard"] = "" if woman else choose(dice, (
        {"": 7, "stubble": 3, "moustache": 1} if age < 25 else
        {"": 6, "beard": 2, "beard-short": 2.5, "beard-long": 1, "beard-chin": 2, "moustache": 2, "stubble": 3}))
    look["top"] = choose(dice, {"": 11, "helmet": 5, "helmet-aero": 2, "cap": 2.5, "cap-up": 2, "headband": 1.5,
                                "beanie": 1, "helmet-trial": 8 if speciality == TIME_TRIALIST else 0})
    helmet = look["top"].startswith("helmet")
    look["glasses"] = choose(dice, {"": 3, "on": 4, "up": 3} if helmet else {"": 6, "on": 2})
    look["lens"] = dice.randrange(len(LENSES))
    look["eyes"] = choose(dice, {"eyes-gentle": 4, "eyes-laugh": 1} if woman else
                          {"eyes": 3, "eyes-keen": 3, "eyes-laugh": 1})
    look["mouth"] = choose(dice, {"": 2, "lips": 5, "grin": 2} if woman else {"": 5, "grin": 2})
    look["mark"] = choose(dice, {"": 10, "plaster": 1.2, "zinc": 1.2, "studs": 3 if woman else 1,
                                 "freckles": 4 if look["hair"] in ("red", "blond") and not dark else 0})
    look["creases"] = age >= 33
    look["medal"] = rarity == MASTER or rarity == DIAMOND and dice.random() < 0.3
    if rarity == MASTER:
        look["lens"] = -1
    return look


def draw(kit, look, jersey):
    def layer(name, tint="#FFFFFF", colours=()):
        return kit.draw(f"portrait/{name}", tint, colours)

    skin, hair, style, top = SKINS[look["skin"]], HAIRS[look["hair"]], look["style"], look["top"]
    lens = GOLDEN_LENS if look["lens"] < 0 else LENSES[look["lens"]]
    lenses = () if lens == LENS else tuple(zip(LENS, lens))
    shapes = []
    if style in ("long", "bob", "tail"):
        shapes.append(layer(f"hair-{style}", hair))
    shapes += [layer("bust", jersey.first), layer("bust-second", jersey.second),
               layer(f"bust-{jersey.pattern}", jersey.second), layer("bust-collar", jersey.third)]
    if look["medal"]:
        shapes.append(layer("medal"))
    shapes.append(layer(f"face-{look['face']}", skin))
    if look["creases"]:
        shapes.append(layer("creases"))
    if look["mark"]:
        shapes.append(layer(look["mark"]))
    if look["mouth"]:
        shapes.append(layer(look["mouth"]))
    if look["beard"]:
        shapes.append(layer(look["beard"], hair))
    if look["glasses"] != "on" and top != "helmet-trial":
        shapes.append(layer(look["eyes"]))
    if style in ("plait",):
        shapes.append(layer("hair-plait", hair))

    bare = top in ("", "headband")
    if bare and style not in ("long", "bob", "tail", "plait"):
        shapes.append(layer(f"hair-{style}", hair))
    elif bare:
        shapes.append(layer("hair-crop" if style in ("tail", "plait") else "hair-short", hair))
    if look["glasses"] == "on" and top != "helmet-trial":
        shapes.append(layer("glasses", "#FFFFFF", lenses))
    if top:
        shapes.append(layer(top, jersey.second if top == "headband" else jersey.first))
    if top == "helmet-trial":
        shapes += [layer("helmet-trial-fin", jersey.second), layer("visor", "#FFFFFF", lenses)]
    elif top.startswith("helmet"):
        shapes.append(layer("helmet-rim", jersey.second))
        if look["glasses"] == "up":
            shapes.append(svg.place(layer("glasses", "#FFFFFF", lenses), 0, -48))
    elif top == "cap":
        shapes.append(layer("cap-stripe", jersey.second))
    return svg.picture(312, 300, *shapes)


def make(kit, looks, riders, teams, jerseys):
    """Every portrait that the riders' table names."""
    by_number = {jersey.number: jersey for jersey in jerseys}
    worn = {rider: by_number[team["jersey_id"]] for team in teams for column, rider in team.items()
            if column.startswith("rider")}
    for rider in riders:
        look = invent(rider) | looks.get(rider["name"], {})
        number = rider["cyclist_id"]
        yield rider["portrait"], draw(kit, look, worn.get(number, jerseys[int(number) % len(jerseys)]))
