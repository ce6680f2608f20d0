"""Draws the spare parts of bikes: five kinds in six rarities and three qualities.

The large picture is the part alone; the icon shows it on a leaning plate in the colour of its rarity. Better
parts have more to show: quality 2 brings a second tone, quality 3 the lightest and a bolder shape.
"""
import math

from pictures import bikes, names, svg
from pictures.rarity import RARITIES
from pictures.svg import circle, line, path, rect

STEEL, STEEL_DARK, INK = "#DDE4F4", "#8B98BF", "#1B223C"


def gear(x, y, radius, teeth, colour):
    points = []
    for tooth in range(teeth):
        for share, reach in ((0, 1), (0.28, 1), (0.42, 0.8), (0.86, 0.8)):
            angle = math.tau * (tooth + share) / teeth
            points.append((round(x + radius * reach * math.cos(angle), 1), round(y + radius * reach * math.sin(angle), 1)))
    return svg.polygon(points, colour)


def pedal(tier, quality):
    shapes = [line("M14 88 L52 76", STEEL_DARK, 13), line("M14 86 L52 74", STEEL, 6)]
    if quality == 1:
        shapes += [path("M46 40 L104 28 Q112 27 113 35 L118 76 Q119 84 111 86 L56 98 Q48 99 47 91 L39 50 Q38 42 46 40 Z", tier.dark),
                   path("M46 36 L104 24 Q112 23 113 31 L118 72 Q119 80 111 82 L56 94 Q48 95 47 87 L39 46 Q38 38 46 36 Z", tier.mid),
                   path("M56 48 L97 39 L103 68 L62 78 Z", INK), line("M74 44 L80 73", tier.mid, 8)]
    else:
        shapes += [path("M40 52 Q60 20 106 26 Q120 30 119 46 L114 74 Q110 90 92 92 L58 100 Q42 100 40 84 Z", tier.dark),
                   path("M40 48 Q60 16 106 22 Q120 26 119 42 L114 70 Q110 86 92 88 L58 96 Q42 96 40 80 Z", tier.mid),
                   path("M40 48 Q60 16 106 22 Q112 24 115 28 Q70 28 52 60 L48 92 Q40 88 40 80 Z", tier.light),
                   path("M66 52 Q80 42 98 44 L94 68 Q82 74 68 74 Z", INK)]
        if quality == 3:
            shapes += [path("M84 46 L74 60 L81 60 L76 71 L90 56 L83 56 L88 46 Z", tier.light),
                       line("M24 83 L38 79", tier.mid, 14, cap="butt")]
    return shapes


def wheel(tier, quality):
    rarity = RARITIES.index(tier) + 1
    build = bikes.BUILDS[0]._replace(rim=(-2, 4, 8)[quality - 1], front="blades" if quality == 3 else "spokes")
    return [svg.place(bikes.wheel(build.front, rarity, build), 64, 64, 56 / 66)]


def handlebar(tier, quality):
    drops = "M36 34 Q14 34 14 56 Q14 70 24 76 M92 34 Q114 34 114 56 Q114 70 104 76"
    shapes = [line("M36 40 L92 40", STEEL_DARK, 13), line(drops.replace("34", "40"), tier.dark, 15),
              line("M36 36 L92 36", STEEL, 13), line(drops, tier.mid, 15),
              line("M24 34 Q14 40 14 56", tier.light, 6),
              rect(52, 30, 24, 30, INK, 6), path("M56 56 L72 56 L74 92 Q74 100 64 100 Q54 100 54 92 Z", STEEL_DARK),
              path("M56 56 L64 56 L63 100 Q54 99 54 92 Z", STEEL)]
    if quality > 1:
        shapes += [path("M16 24 Q26 18 32 26 L30 48 Q22 54 14 48 Z M112 24 Q102 18 96 26 L98 48 Q106 54 114 48 Z", INK),
                   line("M22 50 Q16 74 28 90 M106 50 Q112 74 100 90", STEEL, 5)]
    if quality == 3:
        shapes += [path("M34 26 L94 26 L88 42 L40 42 Z", tier.dark), path("M34 24 L94 24 L90 34 L38 34 Z", tier.light),
                   rect(52, 28, 24, 22, INK, 5), circle(64, 39, 6, tier.light)]
    return shapes


def frame(tier, quality):
    seat, crank, head, neck, hub, axle = (38, 36), (52, 88), (94, 32), (98, 46), (14, 84), (112, 86)
    width = (8, 10, 13)[quality - 1]
    accent = tier.light if quality > 1 else tier.mid
    shapes = [bikes.tube(hub, crank, tier.mid, 5), bikes.tube(hub, seat, tier.mid, 4.5),
              line("M36 32 L33 16", INK, 6), path("M18 12 Q26 8 50 13 Q38 20 18 17 Z", INK),
              bikes.tube(seat, crank, accent, width * 0.8), bikes.tube(seat, head, tier.mid, width * 0.75),
              bikes.tube(neck, crank, tier.mid, width), line("M94 32 L98 46", accent, 9),
              line("M98 47 Q104 68 112 86", accent, 6), circle(*crank, 8, INK), circle(*crank, 4, STEEL),
              circle(*hub, 5, INK), circle(*axle, 5, INK)]
    if quality == 3:
        shapes += [line("M64 77.5 L84 59.5", tier.light, 5, cap="butt"), line("M48 35.2 L84 32.6", tier.dark, 3)]
    return shapes


def shifter(tier, quality):
    shapes = [gear(44, 46, 38, 16, STEEL_DARK), gear(44, 43, 38, 16, STEEL), circle(44, 43, 24, tier.mid),
              path("M44 19 C57 19 68 30 68 43 C68 56 57 67 44 67 Q56 44 44 19 Z", tier.dark), circle(44, 43, 9, INK)]
    cage = "M70 52 L92 70 L80 106"
    shapes += [line("M70 56 L92 74 L80 110", tier.dark, 15), line(cage, tier.mid, 15)]
    if quality > 1:
        shapes += [line("M72 51 L90 66", tier.light, 6)]
    for x, y in ((92, 70), (80, 106)):
        shapes += [gear(x, y, 14, 9, INK), circle(x, y, 5, tier.light if quality > 1 else STEEL)]
    if quality == 3:
        shapes += [circle(44, 43, 5, tier.light)] + [
            circle(44 + 16.5 * math.cos(angle), 43 + 16.5 * math.sin(angle), 3, tier.light)
            for angle in (math.tau * hole / 6 for hole in range(6))]
    return shapes


KINDS = {"pedal": pedal, "wheel": wheel, "handlebar": handlebar, "frame": frame, "shifter": shifter}


def make(kit):
    for name, draw in KINDS.items():
        for rarity, tier in enumerate(RARITIES, 1):
            for quality in (1, 2, 3):
                shapes = draw(tier, quality)
                yield f"{name}_{rarity}_{quality}", svg.picture(128, 128, *shapes)
                yield f"{name}_{rarity}_{quality}_icon", svg.picture(128, 128, *names.on_plate(kit, tier.dark if rarity < 6 else tier.ground, "\n".join(shapes)))
    any_part = shifter(RARITIES[1], 2)
    yield "genericBikePart", svg.picture(128, 128, *any_part)
