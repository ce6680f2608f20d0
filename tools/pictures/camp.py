"""Draws the buildings of the camp. With each level a building grows, and something new stands beside it."""
from pictures import svg
from pictures.svg import line, path

SIZE, GROUND = (600, 480), 462
LEVELS = 5

# What the catalogue calls a building, its drawing, and the colour of its flags.
BUILDINGS = {
    "hall": ("camp-hall", "#3F63E0"),
    "barracks": ("camp-academy", "#7C52E8"),
    "garage": ("camp-strategy", "#12B5A6"),
    "training_ground": ("camp-training", "#12B5A6"),
    "march_shop": ("camp-shop", "#FF6A2B"),
    "hangar": ("camp-workshop", "#3F63E0"),
    "utilities": ("camp-scouts", "#2F7D4F"),
    "club_lounge": ("camp-clubhouse", "#D42A55"),
}


def stand(kit, name, x, size, tint="#FFFFFF"):
    """Puts a drawing on the ground, its middle at x."""
    width, height = kit.size(f"scene/{name}")
    return svg.place(kit.draw(f"scene/{name}", tint), x, GROUND, size, pivot=(width / 2, height))


def bunting(colour):
    """Little flags on a string, from one pole to the other."""
    shapes = [line("M64 292 Q300 372 536 292", "#F8F9FD", 4)]
    for number in range(12):
        share = (number + 0.5) / 12
        x, y = 64 + 472 * share, 292 + 160 * share * (1 - share)
        shapes.append(path(f"M{x - 13:.0f} {y:.0f} L{x + 13:.0f} {y:.0f} L{x:.0f} {y + 26:.0f} Z",
                           (colour, "#FFCE4C", "#F8F9FD")[number % 3]))
    return shapes


def draw(kit, building, level):
    name, colour = BUILDINGS[building]
    width, height = kit.size(f"scene/{name}")
    size = (0.66 + 0.085 * level) * min(520 / width, 430 / height)
    shapes = [path("M20 462 Q300 436 580 462 Q300 488 20 462 Z", "#11172A", 0.18)]
    if level >= 2:
        shapes += [stand(kit, "tree", 62, 1.05), stand(kit, "pine", 548, 1)]
    if level >= 4:
        shapes += [stand(kit, "banner", 60, 1.15, colour), stand(kit, "banner", 560, 1.15, "#FFCE4C")]
    shapes.append(stand(kit, name, 300, size))
    if level >= 3:
        shapes += [stand(kit, "hedge", 78, 0.55), stand(kit, "hedge", 522, 0.55)]
    if level >= LEVELS:
        shapes += bunting(colour) + [stand(kit, "statue", 142, 1.1)]
    return svg.picture(*SIZE, *shapes)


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
