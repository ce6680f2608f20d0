"""Draws the bikes: the speciality gives the shape and the paint, the rarity the wheels and the trim.

A bike's picture has no wheels: screens put them behind it, at REAR and FRONT.
"""
import cmath
import math
from typing import NamedTuple

from pictures import svg
from pictures.rarity import RARITIES
from pictures.svg import circle, line, path, rect, ring

SIZE = (340, 216)
REAR, FRONT = (74, 142), (266, 142)
RADIUS = 66
CHALK = "#F8F9FD"


class Build(NamedTuple):
    """How a speciality's bikes are built."""
    paint: str
    tube: float            # thickness of the down tube
    slope: float           # how much lower the top tube meets the seat tube
    rim: float             # added to the depth of the rims
    wheels: str = "spokes"
    extras: tuple = ()


BUILDS = (
    Build("#D42A55", 20, 0, 6, extras=("deep seat",)),                   # sprinter
    Build("#F8F9FD", 14, 8, 0, extras=("bag", "bottle")),                # baroudeur
    Build("#3F63E0", 16, 6, 3, extras=("bottle",)),                      # rouleur
    Build("#FF6A2B", 10, 14, -3),                                        # climber
    Build("#7C52E8", 13, 10, 0, extras=("flash",)),                      # puncheur
    Build("#12B5A6", 22, -4, 8, "blades", ("deep seat", "long bars")),   # time trialist
    Build("#2FBF71", 14, 8, 0, extras=("bottle", "second bottle", "seat bag")),  # domestique
    Build("#F0C738", 18, 2, 4, extras=("deep seat", "flash")),           # lead-out rider
)


def bottle(x, y, turn, colour):
    return svg.place("\n".join((rect(-6, -16, 12, 28, colour, 3), rect(-4, -22, 8, 7, "#1B223C", 2),
                                rect(-6, -6, 12, 7, CHALK))), x, y, turn=turn)


# What hangs on some bikes, or is painted on them.
EXTRAS = {
    "bottle": bottle(163, 98, 50, "#FFCE4C"),
    "second bottle": bottle(116, 92, -15, "#4FA3E3"),
    "bag": path("M112 54 L186 50 L182 64 Q150 76 122 78 Z", "#43517F"),
    "seat bag": path("M52 22 L82 24 L84 40 Q66 46 56 36 Z", "#43517F"),
    "flash": path("M196 74 L168 92 L176 94 L152 114 L186 96 L178 94 Z", CHALK),
}


class Finish(NamedTuple):
    """What a rarity adds. Better wheels are deeper, and the best bikes are golden where others are black."""
    rim: float
    mark: str
    trim: str
    tyre: str = "#151B30"
    wall: str = "#3A4568"
    black: str = "#1B223C"


FINISHES = (
    Finish(5, "#8B98BF", "#F6C6A0"),
    Finish(7, "#E8EDF9", "#FFFFFF"),
    Finish(9, "#F2B52B", "#FFF0B8"),
    Finish(12, "#7FCDBE", "#F0FFFB"),
    Finish(14, "#4FB0FF", "#E4F5FF"),
    Finish(16, "#FFE861", "#FFE861", "#D9A62E", "#57408A", "#FFF3B0"),
)


def arc(radius, start, end):
    """A part of a circle as one curve, from and to an angle in degrees."""
    first, last = (cmath.rect(radius, math.radians(angle)) for angle in (start, end))
    reach = 4j / 3 * math.tan(math.radians(end - start) / 4)
    points = [f"{point.real:.1f} {point.imag:.1f}" for point in
              (first, first * (1 + reach), last * (1 - reach), last)]
    return f"M{points[0]} C" + " ".join(points[1:])


def wheel(kind, rarity, build):
    """A wheel around (0, 0)."""
    finish = FINISHES[rarity - 1]
    mark, depth = finish.mark, max(4, finish.rim + build.rim)
    shapes = [ring(0, 0, 62, finish.tyre, 8)]
    inner = 58 - depth
    if kind == "blades":
        for angle in (90, 210, 330):
            shapes.append(svg.place(path("M-8 0 L8 0 L13 -58 L-13 -58 Z", finish.wall), turn=angle))
    else:
        spokes = 20 if rarity < 3 else 16 if rarity < 5 else 12
        tips = [cmath.rect(56, math.tau * spoke / spokes) for spoke in range(spokes)]
        shapes.append(line(" ".join(f"M0 0 L{tip.real:.1f} {tip.imag:.1f}" for tip in tips),
                           "#9AA6C8", 1.6))
    shapes += [ring(0, 0, 58 - depth / 2, finish.wall, depth),
               line(f"{arc(inner + depth / 2, 200, 245)} {arc(inner + depth / 2, 20, 65)}", mark,
                    max(3, depth - 4), cap="butt"), circle(0, 0, 7, "#C9D1E5")]
    return "\n".join(shapes)


def edge(data, colour, width):
    """A darker rim, without which white tubes would be lost on white cards."""
    is_light = min(bytes.fromhex(colour[1:])) > 0xE0
    return line(data, svg.mix(colour, "#43517F", 0.6), width + 3) + "\n" if is_light else ""


def tube(start, end, colour, width):
    """Lit from above: a lighter line lies on the upper edge."""
    (x1, y1), (x2, y2) = start, end
    lift = width * 0.2
    whole = f"M{x1:g} {y1:g} L{x2:g} {y2:g}"
    shapes = edge(whole, colour, width) + line(whole, svg.mix(colour, "#11172A", 0.18), width)
    return shapes + "\n" + line(f"M{x1:g} {y1 - lift:g} L{x2:g} {y2 - lift:g}", colour, width * 0.6)


def frame(rarity, build):
    """Frame, fork, saddle and bars. The points are those of the bike that rides in the races."""
    x, y = REAR[0] - 40, REAR[1] - 136
    finish = FINISHES[rarity - 1]
    paint, trim, black = build.paint, finish.trim, finish.black
    hub, crank, head, neck, axle = (40, 136), (120, 148), (202, 42), (210, 70), (232, 136)
    seat = (92 + build.slope * 0.3, 44 + build.slope)
    fork = f"M210 74 Q220 110 {axle[0]} {axle[1]}"
    aero = "deep seat" in build.extras
    shapes = [
        line("M44 130 L118 134 M44 143 L118 162", "#5A678F", 2.5),
        tube(hub, crank, paint, 6.5), tube(hub, (seat[0] + 4, seat[1] + 12), paint, 5),
        line(f"M{seat[0]:g} {seat[1]:g} L84 18", black, 9 if aero else 6),
        tube(seat, crank, paint, build.tube * (0.9 if aero else 0.75)),
        tube(seat, head, paint, build.tube * 0.65), tube(neck, crank, paint, build.tube),
        line("M150 121 L180 95.5", trim, build.tube * 0.42, cap="butt"),
        line(f"M{head[0]} {head[1]} L{neck[0]} {neck[1]}", trim, 12),
        edge(fork, trim, 8) + line(fork, trim, 8), line("M212.5 84 Q221 112 231 133", paint, 4),
        path("M54 10 Q68 5 116 12 Q92 24 54 18 Z", black), circle(*hub, 8, black), circle(*axle, 6, black),
    ]
    if "long bars" in build.extras:
        shapes += [line("M203 36 L226 30 L262 27 L270 16", black, 8), line("M216 40 L246 46", black, 7),
                   rect(212, 17, 26, 9, "#43517F", 4)]
    else:
        shapes += [line("M202 38 L226 29 M222 29 L240 28 Q258 32 252 50 Q244 62 228 58", black, 8),
                   line("M246 28 L254 14", black, 9), line("M224 29 L238 28.4", trim, 3)]
    shapes += [EXTRAS[extra] for extra in build.extras if extra in EXTRAS]
    if rarity >= 5:
        shapes.append(line(f"M{seat[0] + 14:g} {seat[1] - 0.4:g} L{head[0] - 14} {head[1]}", trim, 3))
    shapes += [ring(*crank, 18, "#8B98BF", 5), circle(*crank, 8, black),
               line("M120 148 L146 166", "#DDE4F4", 7), rect(138, 163, 22, 7, black, 3)]
    return svg.place("\n".join(shapes), x, y)


def whole(rarity, speciality):
    """A bike ready to ride."""
    build = BUILDS[speciality - 1]
    rim = wheel(build.wheels, rarity, build)
    return "\n".join((svg.place(rim, *REAR), svg.place(rim, *FRONT), frame(rarity, build)))


def make():
    for rarity, tier in enumerate(RARITIES, 1):
        for speciality, build in enumerate(BUILDS, 1):
            yield f"Bike_{tier.name}{speciality}", svg.picture(*SIZE, frame(rarity, build))
            rim = svg.place(wheel(build.wheels, rarity, build), RADIUS, RADIUS)
            yield f"Wheel_{tier.name}{speciality}", svg.picture(2 * RADIUS, 2 * RADIUS, rim)
