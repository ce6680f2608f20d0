"""Draws what the shop sells: packs with riders or bikes, heaps of money, and offers that join things."""
from pictures import bikes, parts, svg
from pictures.rarity import RARITIES
from pictures.svg import circle, line, path, rect

PACK = (240, 320)
GOODS = 256  # side of the picture of anything else
INK = "#11172A"

# What makes a pack of the catalogue special, shown on a disc in its corner.
MARKS = {"riders_starter": "icons/star", "riders_mountains": "icons/climber", "bikes_workshop": "icons/upgrade",
         "delayed": "icons/clock"}
REWARD = "icons/gift"
HUNTS = {"hunt_sprint": "icons/sprinter", "hunt_climb": "icons/climber", "hunt_stones": "icons/kind-cobbles"}


def find_mark(image):
    if image.startswith("reward"):
        return REWARD
    return MARKS.get(image) or HUNTS.get(image.rpartition("_")[0])


def foil(top, bottom):
    """The outline of a bag that is sealed above and below."""
    points = []
    for edge, lift in ((top, 8), (bottom, -8)):
        row = [(round(8 + 112 * step / 15, 1), edge + (0 if step % 2 else lift)) for step in range(31)]
        points += row if edge == top else row[::-1]
    return "M" + " L".join(f"{x:g} {y:g}" for x, y in points) + " Z"


def mystery_rider(kit, tier):
    """The outline of an unknown rider, with what his glasses reflect."""
    dark = svg.mix(tier.dark, INK, 0.45)
    return "\n".join((kit.draw("portrait/bust", dark), kit.draw("portrait/face-a", dark),
                      kit.draw("portrait/glasses"), kit.draw("portrait/helmet", tier.mid)))


def mystery_bike(rarity):
    """The outline of a bike: only the shine of its rims shows how good it is."""
    dark, shine = svg.mix(RARITIES[rarity - 1].dark, INK, 0.45), bikes.FINISHES[rarity - 1].mark
    outline = svg.COLOUR.sub(lambda found: shine if found[0] == shine else dark, bikes.whole(rarity, 3))
    return svg.place(outline, 18, 58, 276 / bikes.SIZE[0])


def window(kit, is_bike, rarity):
    """What can be seen through the front of a pack."""
    if is_bike:
        speciality = 2 * rarity % len(bikes.BUILDS) + 1
        return svg.place(bikes.whole(rarity, speciality), 24, 108, 192 / bikes.SIZE[0])
    return svg.place(mystery_rider(kit, RARITIES[rarity - 1]), 26, 56, 188 / 312)


def pips(rarity, tier):
    """The marks of the rarity, as many as on the cards inside."""
    left, right = 107 - 10 * rarity, 133 + 10 * rarity
    shapes = [path(f"M{left + 8} 248 L{right + 4} 248 L{right - 4} 280 L{left} 280 Z", tier.dark)]
    for pip in range(rarity):
        x = 123 - 10 * rarity + 20 * pip
        shapes.append(path(f"M{x + 3} 256 L{x + 17} 256 L{x + 14} 272 L{x} 272 Z", tier.light))
    return shapes


def pack(kit, rarity, is_bike, mark=None):
    tier = RARITIES[rarity - 1]
    shine = tier.light if tier.name != "Master" else "#7A5FA8"
    shapes = [
        path(foil(14, 316), tier.dark),
        svg.shade("foil", shine, tier.ground, (30, 0), (150, 300)), path(foil(4, 306), "url(#foil)"),
        path("M76 12 L134 12 L84 298 L26 298 Z M156 12 L178 12 L128 298 L106 298 Z", "#FFFFFF", 0.2),
        rect(20, 46, 200, 190, svg.mix(tier.dark, INK, 0.25), 24), rect(20, 50, 200, 186, tier.ground, 22),
        path("M42 50 L96 50 L64 236 L20 236 L20 72 Q20 50 42 50 Z", "#FFFFFF", 0.12),
        window(kit, is_bike, rarity),
        rect(8, 236, 224, 62, tier.mid), rect(8, 236, 224, 5, tier.light),
        line("M18 22 L222 22 M18 30 L222 30 M18 290 L222 290", tier.dark, 3, 0.5), *pips(rarity, tier)]
    if mark:
        tint = "#FFFFFF" if mark == "icons/star" else INK
        shapes += [circle(190, 76, 36, tier.dark), circle(190, 73, 36, tier.light),
                   svg.place(kit.draw(mark, tint), 163, 46, 54 / 128)]
    return svg.picture(*PACK, *shapes)


# Places of coins, notes and other small things, from the back: x and y of the middle, width.
FEW = ((92, 132, 104), (164, 122, 104), (128, 172, 120))
HEAP = ((128, 66, 84), (76, 104, 88), (180, 104, 88), (128, 112, 92), (52, 156, 92), (204, 156, 92),
        (104, 164, 96), (156, 164, 96), (76, 204, 92), (180, 204, 92), (128, 208, 96))
FULL = ((94, 84, 76), (162, 84, 76), (128, 72, 80), (72, 108, 76), (184, 108, 76), (110, 112, 80),
        (148, 112, 80))
OVERFLOWING = ((128, 42, 72), (94, 60, 72), (162, 60, 72), *FULL)
AROUND = ((40, 178, 72), (216, 178, 72), (66, 206, 80), (190, 206, 80), (104, 218, 80), (152, 218, 80),
          (24, 222, 64), (232, 222, 64))


class Shelf:
    """Stacks goods on a picture, the last one in front."""

    def __init__(self, kit):
        self.kit = kit

    def put(self, name, *places, tint="#FFFFFF"):
        """A drawing of the kit at each of the places."""
        width, height = self.kit.size(name)
        return "\n".join(svg.place(self.kit.draw(name, tint), x, y, size / width, pivot=(width / 2, height / 2))
                         for x, y, size in places)

    def glory(self):
        return self.put("rays", (128, 128, GOODS))

    def box(self, name):
        return self.put(f"goods/{name}", (128, 128, GOODS))

    def parts(self, rarity, *arrangement):
        """The best spare parts of a rarity, each as (kind, x, y, size)."""
        return "\n".join(svg.place(parts.draw(self.kit, kind, rarity, 3), x, y, size / 128, pivot=(64, 64))
                         for kind, x, y, size in arrangement)

    def rider(self, rarity):
        """A card that is still face down."""
        tier = RARITIES[rarity - 1]
        return "\n".join((self.glory(), rect(48, 22, 160, 206, tier.dark, 24),
                          rect(48, 16, 160, 206, tier.light, 24), rect(56, 24, 144, 190, tier.ground, 18),
                          svg.place(mystery_rider(self.kit, tier), 56, 76, 144 / 312),
                          rect(56, 196, 144, 18, tier.plate, 8)))


def money(shelf, icon, chest):
    """Six sizes of a heap, the larger ones in something to carry them in."""
    return ([shelf.put(icon, *((x, y + 32, size) for x, y, size in FEW))],  # on the ground, like the others
            [shelf.put(icon, *HEAP)],
            [shelf.put(icon, *FULL), shelf.box("bag")],
            [shelf.put(icon, *OVERFLOWING), shelf.box(chest)],
            [shelf.put(icon, *((x, y - 12, size) for x, y, size in OVERFLOWING)), shelf.box("cup")],
            [shelf.glory(), svg.place(shelf.put(icon, *OVERFLOWING) + "\n" + shelf.box("cup"), 33, 22, 0.74),
             shelf.put(icon, *AROUND)])


def stamina(shelf):
    """Bottles: one for a video, a few, and a box of them."""
    bottle = "icons/stamina"
    return ([shelf.put(bottle, (116, 124, 216)), shelf.put("icons/video", (196, 196, 96), tint="#3F63E0")],
            [shelf.put(bottle, (76, 128, 150), (180, 128, 150), (128, 146, 176))],
            [shelf.put(bottle, *((x, y - 8, size + 20) for x, y, size in OVERFLOWING)), shelf.box("toolbox")])


def offers(shelf):
    """Their pictures show what they give."""
    notes = shelf.put("icons/cash", (70, 196, 100), (186, 196, 100), (128, 206, 116))
    token, bottle = "goods/spin-token", "generic-booster-card-assets"
    return {
        "offer_starter": [shelf.rider(3), notes],
        "offer_thanks": [shelf.glory(), rect(56, 106, 144, 90, "#FFCE4C", 10),
                         shelf.put("icons/gift", (128, 112, 192), tint="#FF6A2B"), notes],
        "bundle_bottles": [shelf.put(f"{bottle}/2", (100, 62, 108), (64, 96, 128)),
                           shelf.put(f"{bottle}/6", (156, 62, 108), (192, 96, 128)), notes],
        "bundle_captain": [shelf.put(f"{bottle}/3", (128, 56, 108), (70, 74, 112), (186, 74, 112)),
                           shelf.box("chest"), notes],
        "bundle_season": [shelf.glory(), shelf.put("icons/cash", *OVERFLOWING), shelf.box("cup"),
                          shelf.put(token, (54, 204, 84), (202, 204, 84))],
        "spin_tokens_1": [shelf.put(token, (128, 128, 216))],
        "spin_tokens_5": [shelf.put(token, (128, 66, 112), (62, 112, 112), (194, 112, 112), (92, 184, 120),
                                    (166, 184, 120))],
        "parts_pack_toolbag": [shelf.parts(1, ("shifter", 94, 92, 92), ("pedal", 168, 92, 84)), shelf.box("bag")],
        "parts_pack_toolbox": [
            shelf.parts(2, ("pedal", 70, 82, 80), ("handlebar", 182, 86, 92), ("shifter", 126, 72, 88)),
            shelf.box("toolbox")],
        "parts_pack_crate": [
            shelf.parts(3, ("wheel", 76, 92, 100), ("handlebar", 184, 94, 92), ("shifter", 130, 72, 92)),
            shelf.box("chest")],
        "parts_pack_trolley": [
            shelf.parts(4, ("wheel", 56, 72, 88), ("frame", 118, 62, 108), ("wheel", 172, 74, 84)),
            shelf.box("trolley")],
        "parts_pack_van": [
            shelf.glory(), shelf.put("scene/camp-bus", (128, 178, 240)),
            shelf.parts(5, ("wheel", 58, 98, 78), ("frame", 122, 88, 96), ("wheel", 184, 98, 78))],
        "pack_default_glow": [shelf.glory()],
    }


def make(kit, rows):
    """`rows` are the catalogue's packs. Some screens look a pack up by its picture, others by its name."""
    for row in rows:
        properties = row["properties"]
        image = properties["Image"]
        drawing = pack(kit, int(properties["Pack_Type"]), properties["IsBike"] == "True", find_mark(image))
        yield image, drawing
        yield row["content"]["name"], drawing
    yield "pack_starter", pack(kit, 3, False, "icons/star")
    yield "pack_mountains", pack(kit, 4, False, "icons/climber")
    yield "pack_workshop", pack(kit, 4, True, "icons/upgrade")
    for rarity, tier in enumerate(RARITIES, 1):  # on a card that is still face down
        yield f"stranger_{rarity}", svg.picture(312, 300, mystery_rider(kit, tier))
        yield f"stranger_bike_{rarity}", svg.picture(312, 300, mystery_bike(rarity))

    shelf = Shelf(kit)
    goods = offers(shelf)
    goods |= {f"stamina_{size}": heap for size, heap in enumerate(stamina(shelf), 1)}
    goods |= {f"coins_{size}": heap for size, heap in enumerate(money(shelf, "icons/coin", "chest"), 1)}
    goods |= {f"cash_{size}": heap for size, heap in enumerate(money(shelf, "icons/cash", "toolbox"), 1)}
    for name, shapes in goods.items():
        yield name, svg.picture(GOODS, GOODS, *shapes)


def make_heaps(kit):
    """Coins in three sizes, for rewards in lists."""
    shelf, icon = Shelf(kit), "icons/coin"
    for size, places in enumerate(([(128, 128, 208)], FEW, HEAP), 1):
        yield f"daily_reward_soft_{size}", svg.picture(GOODS, GOODS, shelf.put(icon, *places))
