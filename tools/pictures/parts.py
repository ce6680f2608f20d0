"""Draws the spare parts of bikes: five kinds in six rarities and three qualities.

content/sprites/parts holds a drawing for each kind and quality, in bronze; the other rarities repaint it.
Wheels are drawn like those of the bikes.
The large picture is the part alone, the icon shows it on a leaning plate with a pip for each quality.
"""
from pictures import bikes, names, svg
from pictures.rarity import RARITIES
from pictures.svg import path

KINDS = ("pedal", "wheel", "handlebar", "frame", "shifter")
QUALITIES = (1, 2, 3)
SIDE = 128

# How much deeper the rims are with each quality.
RIMS = {1: -2, 2: 4, 3: 8}


def shades(tier):
    """The colours of a rarity as they are used in the drawings, each also as the shadow side of a tube."""
    return tier.light, tier.mid, tier.dark, *(svg.mix(colour, "#11172A", 0.18) for colour in (tier.light, tier.mid))


def draw(kit, kind, rarity, quality):
    if kind == "wheel":
        build = bikes.BUILDS[0]._replace(rim=RIMS[quality])
        wheel = bikes.wheel("blades" if quality == 3 else "spokes", rarity, build)
        return svg.place(wheel, SIDE / 2, SIDE / 2, 56 / bikes.RADIUS)
    paint = tuple(zip(shades(RARITIES[0]), shades(RARITIES[rarity - 1]))) if rarity > 1 else ()
    return kit.draw(f"parts/{kind}-{quality}", "#FFFFFF", paint)


def pips(quality):
    for pip in range(quality):
        x = 61 - 9 * quality + 18 * pip
        yield path(f"M{x + 3} 104 L{x + 16} 104 L{x + 13} 117 L{x} 117 Z", "#FFFFFF")


def make(kit):
    for kind in KINDS:
        for rarity, tier in enumerate(RARITIES, 1):
            plate = tier.ground if tier.name == "Master" else tier.dark
            for quality in QUALITIES:
                part, name = draw(kit, kind, rarity, quality), f"{kind}_{rarity}_{quality}"
                yield name, svg.picture(SIDE, SIDE, part)
                yield f"{name}_icon", svg.picture(SIDE, SIDE, *names.on_plate(kit, plate, part, 10), *pips(quality))
    yield "genericBikePart", svg.picture(SIDE, SIDE, draw(kit, "shifter", 2, 2))
