"""Draws what people wear with pride: badges of the leagues, signs of the races, logos of the sponsors."""
from pictures import svg
from pictures.rarity import RARITIES
from pictures.svg import circle, line, path, rect

INK = "#11172A"
SIDE = 192

SHIELD = "M{left} {top} Q96 {dip} {right} {top} L{right} {waist} Q{right} {low} 96 {tip} Q{left} {low} {left} {waist} Z"


def shield(inset, drop, fill):
    return path(SHIELD.format(left=24 + inset, right=168 - inset, top=22 + inset + drop, dip=4 + inset + drop,
                              waist=104 + drop, low=150 - inset + drop, tip=178 - inset + drop), fill)


class League:
    def __init__(self, tier, step, symbol):
        self.tier, self.step, self.symbol = tier, step, symbol


# Before the metals come the colours of the road.
TRAINEE = RARITIES[1]._replace(light="#C9D1E8", mid="#5A678F", dark="#222B4A", ground="#43517F")


def pips(count, tier):
    shapes, width = [], 20
    for number in range(count):
        x = 96 - width * count / 2 + width * number + 2
        shapes.append(path(f"M{x + 3:g} 138 L{x + 18:g} 138 L{x + 14:g} 154 L{x - 1:g} 154 Z", tier.light))
    return shapes


def wings(tier, feathers):
    """One feather more on each side for each step."""
    shapes = []
    for feather in range(feathers):
        y, reach = 62 + 22 * feather, 24 - 5 * feather
        for side in (1, -1):
            tip, root = 96 + side * (66 + reach), 96 + side * 62
            shapes.append(path(f"M{root:g} {y} L{tip:g} {y - 14} L{tip - side * 6:g} {y + 6} L{root:g} {y + 18} Z",
                               tier.light if side < 0 else tier.mid))
    return shapes


def crown(tier):
    return [path("M54 34 L50 2 L74 18 L96 -6 L118 18 L142 2 L138 34 Z", tier.dark),
            path("M54 30 L50 -2 L74 14 L96 -10 L118 14 L142 -2 L138 30 Z", "#FFCE4C"),
            path("M96 -10 L118 14 L142 -2 L138 30 L108 30 Z", "#E9A51E"), circle(96, 18, 5, "#D42A55")]


def badge(kit, tier, step, symbol, crowned=False):
    shapes = wings(tier, step) + [
        shield(0, 8, tier.dark), shield(0, 0, tier.light), shield(5, 2, tier.mid), shield(15, 2, tier.dark),
        shield(18, 5, tier.ground), path("M76 30 L104 29 L70 150 Q52 140 46 128 Z", "#FFFFFF", 0.14),
        svg.place(kit.draw(f"icons/{symbol}", "#FFFFFF" if tier.name != "Master" else "#FFE861"), 56, 44, 80 / 128)]
    shapes += pips(step, tier)
    if crowned:
        shapes += crown(tier)
    return svg.picture(SIDE, SIDE, svg.place("\n".join(shapes), 8, 12, 0.915))


def make_badges(kit, leagues):
    """A league is called after its metal and its step, as in "Gold-II"."""
    metals = {tier.name: tier for tier in RARITIES}
    symbols = {"Bronze": "bike", "Silver": "sprint", "Gold": "trophy"}
    for row in leagues:
        metal, _, step = row["league"].partition("-")
        if metal in metals:
            yield row["league"], badge(kit, metals[metal], len(step), symbols.get(metal, "trophy"))
        elif metal == "Crown":
            yield row["league"], badge(kit, metals["Master"], 3, "trophy", crowned=True)
        else:
            yield row["league"], badge(kit, TRAINEE, 0, "helmet")


def medallion(colour, symbol):
    """A chainring around the sign of a race."""
    light, dark = svg.mix(colour, "#FFFFFF", 0.35), svg.mix(colour, INK, 0.45)
    teeth = "\n".join(svg.place(rect(-7, -92, 14, 20, "#FFFFFF", 3), 96, 92, turn=18 * tooth) for tooth in range(20))
    low = teeth.replace("#FFFFFF", "#8796B4")
    return [svg.place(low, 0, 6), circle(96, 98, 84, "#8796B4"), teeth, circle(96, 92, 84, "#F8F9FD"), circle(96, 92, 74, dark),
            circle(96, 94, 72, colour), path("M40 46 Q56 28 78 24 L52 150 Q28 130 24 100 Z", light, 0.35), *symbol]


COAST = [circle(112, 72, 22, "#FFCE4C"), path("M25 104 L167 104 Q162 142 124 160 L68 160 Q30 142 25 104 Z", "#F8F9FD"),
         line("M36 118 Q48 108 60 118 T84 118 T108 118 T132 118 T156 118", "#3F63E0", 7),
         line("M50 138 Q62 128 74 138 T98 138 T122 138 T142 138", "#3F63E0", 7),
         path("M60 98 L60 42 L26 92 Z", "#F8F9FD"), path("M66 98 L66 54 L92 94 Z", "#C9D1E8")]
VELMARRE = [path("M30 124 L78 52 L104 90 L120 70 L162 124 Q146 158 96 164 Q46 158 30 124 Z", "#F8F9FD"),
            path("M78 52 L104 90 L92 124 L108 163 Q150 156 162 124 L120 70 L104 90 Z", "#C9D1E8"),
            *(circle(x, y, 9.5, "#7C52E8") for x, y in ((78, 112), (97, 112), (116, 112), (87.5, 128), (106.5, 128), (97, 144))),
            path("M96 102 Q100 84 122 86 Q120 102 96 102 Z", "#2FBF71")]
OSTRANA = [circle(126, 62, 20, "#FFE9A6"), path("M26 126 L44 78 L98 78 L116 126 Z", "#F8F9FD"), path("M82 78 L98 78 L116 126 L90 126 Z", "#E3C3A6"),
           path("M96 126 L108 96 L140 96 L154 126 Z", "#F6D9BE"), rect(24, 126, 144, 7, "#FFD79A"),
           path("M38 142 L154 142 Q142 158 120 163 L72 163 Q50 158 38 142 Z", "#FFD79A", 0.7)]
BRENZIA = [path("M32 100 L74 42 L98 74 L116 54 L160 100 Z", "#F8F9FD"), path("M74 42 L98 74 L90 100 L160 100 L116 54 L98 74 Z", "#C9E4F2"),
           path("M36 108 L156 108 L116 146 L98 128 L76 152 Z", "#FFFFFF", 0.4), line("M46 124 L146 124 M62 142 L130 142", "#F8F9FD", 6)]

RACES = {"coast": ("#3F63E0", COAST), "velmarre": ("#2F7D4F", VELMARRE), "ostrana": ("#B4512E", OSTRANA),
         "brenzia": ("#1B769D", BRENZIA)}


def race(name):
    return svg.picture(SIDE, SIDE, *medallion(*RACES[name]))


def sign(colour, *symbol):
    """The logo of a sponsor: a leaning sign, as they stand along the road."""
    dark, light = svg.mix(colour, INK, 0.35), svg.mix(colour, "#FFFFFF", 0.3)
    outline = "M{0} {1} L{2} {1} Q{3} {1} {4} {5} L{6} {7} Q{8} {9} {10} {9} L{11} {9} Q{12} {9} {13} {7} L{14} {5} Q{15} {1} {0} {1} Z"

    def board(top, bottom, fill, inset=0):
        lean = 18
        return path(outline.format(44 + inset, top + inset, 172 - inset, 190 - inset, 187 - inset, top + 18 + inset, 187 - lean - inset,
                                   bottom - 18 - inset, 166 - inset, bottom - inset, 150 - inset, 20 + inset, 2 + inset, 5 + inset,
                                   5 + lean + inset, 26 + inset), fill)
    return svg.picture(SIDE, SIDE, board(24, 176, dark), board(16, 168, light), board(20, 168, colour), *symbol)


def clock(x, y):
    return [circle(x, y, 48, "#F8F9FD"), path(f"M{x} {y - 48} C{x + 26.5} {y - 48} {x + 48} {y - 26.5} {x + 48} {y} C{x + 48} {y + 26.5}"
                                              f" {x + 26.5} {y + 48} {x} {y + 48} Z", "#C9D1E8"),
            line(f"M{x} {y - 26} L{x} {y} L{x + 18} {y + 12}", INK, 9), rect(x - 9, y - 66, 18, 14, "#F8F9FD", 4)]


SPONSORS = (
    # Breadbasket Bakery
    sign("#C47A45", path("M42 110 Q40 60 96 58 Q152 60 150 110 Q150 126 134 126 L58 126 Q42 126 42 110 Z", "#FFF0C4"),
         path("M112 60 Q152 66 150 110 Q150 126 134 126 L108 126 Q126 90 112 60 Z", "#F2C97A"),
         line("M70 74 L62 96 M96 70 L90 96 M122 76 L118 98", "#B5763F", 8)),
    # Tick & Tock
    sign("#D42A55", *clock(96, 98)),
    # Halvora Ferries
    sign("#3F63E0", path("M36 98 L156 98 L140 128 L54 128 Z", "#F8F9FD"), path("M104 98 L156 98 L140 128 L100 128 Z", "#C9D1E8"),
         rect(62, 76, 62, 20, "#F8F9FD", 4), rect(88, 50, 18, 24, "#FF6A2B", 3), rect(70, 82, 10, 8, "#3F63E0", 2),
         rect(88, 82, 10, 8, "#3F63E0", 2), rect(106, 82, 10, 8, "#3F63E0", 2),
         line("M34 142 Q44 134 54 142 T74 142 T94 142 T114 142 T134 142 T150 142", "#9FB4F5", 7)),
    # Umber Coffee
    sign("#6B4528", path("M50 84 L128 84 L122 124 Q118 142 100 142 L78 142 Q60 142 56 124 Z", "#F8F9FD"),
         path("M102 84 L128 84 L122 124 Q118 142 100 142 L92 142 Q106 116 102 84 Z", "#D9CDBF"),
         line("M126 94 Q150 92 146 110 Q142 124 122 122", "#F8F9FD", 8),
         line("M74 72 Q66 62 74 52 Q82 42 74 34 M102 72 Q94 62 102 52 Q110 42 102 34", "#FFCE4C", 7)),
    # Northwall Insurance
    sign("#0B857A", path("M96 44 Q150 48 156 98 Q142 86 128 98 Q112 86 96 98 Q80 86 64 98 Q50 86 36 98 Q42 48 96 44 Z", "#F8F9FD"),
         path("M96 44 Q150 48 156 98 Q142 86 128 98 Q122 60 96 44 Z", "#BFE3DE"), line("M96 98 L96 134 Q96 146 84 146 Q74 146 74 136", "#F8F9FD", 8),
         line("M96 44 L96 36", "#F8F9FD", 7)),
    # Astrola Telescopes
    sign("#4A2AA8", svg.place("\n".join((rect(-46, -16, 54, 32, "#F8F9FD", 5), rect(6, -21, 36, 42, "#C9D1E8", 5), rect(-62, -10, 18, 20, "#FFCE4C", 4))), 86, 100, turn=-32),
         line("M88 112 L70 150 M92 112 L110 150", "#F8F9FD", 7),
         path("M146 34 L151 47 L165 48 L154 57 L158 70 L146 62.6 L134 70 L138 57 L127 48 L141 47 Z", "#FFCE4C"), circle(112, 44, 4, "#FFCE4C"), circle(60, 56, 4, "#FFCE4C")),
)


def make_logos():
    for name in RACES:
        yield f"logo_{name}", race(name)
    yield "LOGO_VELMARRE_2016", race("velmarre")
    for number, drawing in enumerate(SPONSORS, 1):
        yield f"sponsor_{number:02}", drawing


def make_large_logos():
    yield "ostrana_big_logo", race("ostrana")
    yield "Velmarre_logo.svg", race("velmarre")
