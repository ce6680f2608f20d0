"""Draws the buildings of the camp. With each level a building grows, and something new stands beside it."""
import re

from pictures import svg
from pictures.svg import circle, line, path, rect

SIZE, GROUND = (600, 480), 462
LEVELS = 5
FLAG = 108  # its top above the roof, so that it flies over the sign on it

# A building's name in the catalogue, its drawing, the colour of its flags and flowers, its emblem, and
# the trees at its left and right.
BUILDINGS = {
    "hall": ("camp-hall", "#3F63E0", "bike", "tree", "tree"),
    "barracks": ("camp-academy", "#7C52E8", "tech", "pine", "pine"),
    "garage": ("camp-strategy", "#12B5A6", "sprint", "tree", "pine"),
    "training_ground": ("camp-training", "#12B5A6", "training", "tree", "tree"),
    "march_shop": ("camp-shop", "#FF6A2B", "jersey", "pine", "tree"),
    "hangar": ("camp-workshop", "#3F63E0", "settings", "pine", "tree"),
    "utilities": ("camp-scouts", "#2F7D4F", "search", "tree", "pine"),
    "club_lounge": ("camp-clubhouse", "#D42A55", "clan", "tree", "pine"),
}

# Where the highest roof of a drawing is, if not in its middle.
PEAKS = {"camp-scouts": 156}


def stand(kit, name, x, size, tint="#FFFFFF"):
    """Puts a drawing on the ground, its middle at x."""
    width, height = kit.size(f"scene/{name}")
    return svg.place(kit.draw(f"scene/{name}", tint), x, GROUND, size, pivot=(width / 2, height))


def flag(kit, x, top, size, colour):
    """Its pole stands on the roof, so its lower end lies behind the building."""
    return svg.place(kit.draw("scene/banner", colour), x, top, size, pivot=(14, 0))


def flower_bed(kit, x, colour):
    """A hedge with flowers in it."""
    flowers = [circle(x + across, GROUND - up, 5, tint)
               for across, up, tint in ((-44, 15, colour), (-30, 27, "#F8F9FD"), (-12, 17, "#FFCE4C"),
                                        (4, 30, colour), (19, 14, "#F8F9FD"), (36, 22, colour))]
    return "\n".join([stand(kit, "hedge", x, 0.5), *flowers])


def monument(kit, x, emblem):
    """The building's emblem, in gold on a stone."""
    stone = (rect(-38, -34, 76, 34, "#8796B4", 4), rect(-38, -34, 50, 34, "#C9D1E8", 4),
             rect(-28, -46, 56, 14, "#E3E8F4", 3))
    solid = re.sub(r' (?:fill-|stroke-)?opacity="[^"]*"', "", kit.draw(f"icons/{emblem}", "#D9941A"))
    gold = [svg.place(shapes, across, -44, 0.66, pivot=(64, 120))
            for across, shapes in ((4, solid), (0, kit.draw(f"icons/{emblem}", "#FFCE4C")))]
    return svg.place("\n".join([*gold, *stone]), x, GROUND)


def bunting(mast, top, colour):
    """Little flags on strings, from the top of the pole down to the trees."""
    shapes = []
    for end in (60, 540):
        middle, low = (mast + end) / 2, top / 2 + 186  # the string sags a little
        shapes.append(line(f"M{mast:.0f} {top:.0f} Q{middle:.0f} {low:.0f} {end} 330", "#F8F9FD", 4))
        for number in range(1, 9):
            share = number / 9
            x = mast + (end - mast) * share
            y = top * (1 - share) ** 2 + 2 * low * share * (1 - share) + 330 * share ** 2
            shapes.append(path(f"M{x - 11:.0f} {y:.0f} L{x + 11:.0f} {y:.0f} L{x:.0f} {y + 24:.0f} Z",
                               (colour, "#FFCE4C", "#F8F9FD")[number % 3]))
    return shapes


def draw(kit, building, level):
    name, colour, emblem, *trees = BUILDINGS[building]
    width, height = kit.size(f"scene/{name}")
    size = (0.65 + 0.07 * level) * min(430 / width, 350 / height)
    roof, mast = GROUND - height * size, 300 + size * (PEAKS.get(name, width / 2) - width / 2)
    shapes = [path("M20 462 Q300 436 580 462 Q300 488 20 462 Z", "#11172A", 0.18)]
    if level >= LEVELS:
        shapes += bunting(mast, roof - FLAG + 4, colour)
    if level >= 4:
        shapes.append(flag(kit, mast, roof - FLAG, 0.62, colour))
    if level >= 2:
        shapes += [stand(kit, trees[0], 70, 1.05), stand(kit, trees[1], 520, 0.95)]
    shapes.append(stand(kit, name, 300, size))
    if level >= 3:
        shapes += [flower_bed(kit, x, colour) for x in (84, 506)]
    if level >= LEVELS:
        shapes.append(monument(kit, 92, emblem))
    # Without empty sky: the picture ends at the roof or at the top of the flag.
    top = round(roof - (FLAG if level >= 4 else 0))
    return svg.picture(SIZE[0], SIZE[1] - top, svg.place("\n".join(shapes), 0, -top))


def worker(kit, number):
    """A builder with a yellow helmet."""
    skin, hair, face, beard = (("#F2C29B", "#8C3B1E", "face-e", "moustache"),
                               ("#8A5638", "#14161F", "face-c", "beard-short"))[number - 1]
    layers = (("bust", "#FF6A2B"), ("bust-band", "#FFE861"), ("bust-collar", "#43517F"), (face, skin),
              ("grin", "#FFFFFF"), (beard, hair), ("eyes", "#FFFFFF"), ("cap", "#FFCE4C"))
    return svg.picture(312, 300, *(kit.draw(f"portrait/{name}", tint) for name, tint in layers))


def make(kit):
    for building in BUILDINGS:
        for level in range(1, LEVELS + 1):
            yield f"{building}_{level}", draw(kit, building, level)
    for number in (1, 2):
        yield f"worker_{number}", worker(kit, number)
