"""Draws what the shop sells: packs with riders or bikes, heaps of money, and offers that join several things."""
from pictures import bikes, parts, svg
from pictures.rarity import RARITIES
from pictures.svg import circle, line, path, rect

PACK = (240, 320)
GOODS = 256  # side of the picture of anything else
INK = "#11172A"
MASTER = 6


def crimped(top, bottom):
    """A foil bag, sealed above and below."""
    teeth, width = 15, 224
    upper = [(8 + width * step / (2 * teeth), top + (0 if step % 2 else 8)) for step in range(2 * teeth + 1)]
    lower = [(x, bottom - (0 if step % 2 else 8)) for step, (x, _) in enumerate(upper)]
    return "M" + " L".join(f"{x:.1f} {y:g}" for x, y in upper + lower[::-1]) + " Z"


def mystery_rider(kit, tier, top="helmet"):
    """Somebody, but who? Only the outline shows, with a glint on the glasses."""
    dark = svg.mix(tier.dark, INK, 0.45)
    layers = [kit.draw(f"portrait/{name}", dark) for name in ("bust", "face-a")]
    layers += [kit.draw("portrait/glasses"), kit.draw(f"portrait/{top}", tier.mid)]
    return "\n".join(layers)


def front(kit, kind, rarity, tier):
    """What the window of a pack shows."""
    if kind == "bikes":
        build = bikes.BUILDS[(2 * rarity) % len(bikes.BUILDS)]
        bike = "\n".join((svg.place(bikes.wheel("spokes", rarity, build), *bikes.REAR),
                          svg.place(bikes.wheel("spokes", rarity, build), *bikes.FRONT), bikes.frame(rarity, build)))
        return svg.place(bike, 24, 108, 192 / bikes.SIZE[0])
    return svg.place(mystery_rider(kit, tier), 26, 56, 188 / 312)


def pack(kit, rarity, kind, mark=None):
    """`mark` is an icon for packs with something special."""
    tier = RARITIES[rarity - 1]
    bag, name = crimped(4, 306), f"foil{rarity}"
    shapes = [
        path(crimped(14, 316), tier.dark),
        svg.shade(name, tier.light if rarity < MASTER else "#7A5FA8", tier.ground, (30, 0), (150, 300)), path(bag, f"url(#{name})"),
        path("M76 12 L134 12 L84 298 L26 298 Z M156 12 L178 12 L128 298 L106 298 Z", "#FFFFFF", 0.2),
        rect(20, 46, 200, 190, svg.mix(tier.dark, INK, 0.25), 24), rect(20, 50, 200, 186, tier.ground, 22),
        path("M42 50 L96 50 L64 236 L20 236 L20 72 Q20 50 42 50 Z", "#FFFFFF", 0.12),
        front(kit, kind, rarity, tier),
        # The bag closes over the shoulders.
        path("M8 236 L232 236 L232 298 L8 298 Z", tier.mid), rect(8, 236, 224, 5, tier.light),
        line("M18 22 L222 22 M18 30 L222 30", tier.dark, 3, 0.5), line("M18 290 L222 290", tier.dark, 3, 0.5),
    ]
    width = 20 * rarity + 26
    left = 120 - width / 2
    shapes.append(path(f"M{left + 8:g} 248 L{left + width + 4:g} 248 L{left + width - 4:g} 280 L{left - 4 + 4:g} 280 Z", tier.dark))
    for pip in range(rarity):
        x = 120 - 10 * rarity + 20 * pip + 3
        shapes.append(path(f"M{x + 3:g} 256 L{x + 17:g} 256 L{x + 14:g} 272 L{x:g} 272 Z", tier.light))
    if mark:
        shapes += [circle(190, 76, 36, tier.dark), circle(190, 73, 36, tier.light),
                   svg.place(kit.draw(mark, "#FFFFFF" if mark in OWN_COLOURS else INK), 163, 46, 54 / 128)]
    return svg.picture(*PACK, *shapes)


OWN_COLOURS = {"icons/coin", "icons/cash", "icons/stamina", "icons/star", "icons/level-star"}


def token(kit):
    """One turn of the wheel of fortune."""
    return "\n".join((circle(64, 68, 56, "#4A2AA8"), circle(64, 62, 56, "#B9A2F6"), circle(64, 64, 52, "#7C52E8"),
                      circle(64, 64, 40, "#6540CE"), svg.place(kit.draw("icons/wheel", "#FFCE4C"), 32, 29, 0.5)))


def bag(back):
    """A musette, as it is handed to riders on the road. `back` lies in its opening."""
    return [line("M66 120 Q60 24 128 22 Q196 24 190 120", "#2F3B62", 12), back,
            path("M38 116 Q128 140 218 116 L230 214 Q230 240 204 242 L52 242 Q26 240 26 214 Z", "#8E3411"),
            path("M38 110 Q128 134 218 110 L230 208 Q230 234 204 236 L52 236 Q26 234 26 208 Z", "#FF6A2B"),
            path("M170 124 Q196 118 218 110 L230 208 Q230 234 204 236 L176 236 Q184 180 170 124 Z", "#D9521B"),
            path("M84 124 L118 126 L92 236 L56 236 Z", "#FFFFFF", 0.9)]


def chest(back):
    return [back, rect(24, 128, 208, 112, "#4A2A18", 12), rect(24, 120, 208, 112, "#B5763F", 12),
            rect(176, 120, 56, 112, "#93582A", 12), rect(24, 150, 208, 8, "#7C431F"), rect(24, 190, 208, 8, "#7C431F"),
            rect(44, 120, 18, 112, "#AAB6CB"), rect(194, 120, 18, 112, "#8796B4"), rect(108, 138, 40, 44, "#FFCE4C", 8),
            circle(128, 158, 7, INK)]


def cup(back):
    return [line("M74 118 Q30 116 38 152 Q46 178 86 180 M182 118 Q226 116 218 152 Q210 178 170 180", "#D9941A", 14), back,
            path("M62 106 L194 106 Q196 194 128 202 Q60 194 62 106 Z", "#F2B52B"),
            path("M62 106 L100 106 Q96 178 122 201 Q60 192 62 106 Z", "#FFE9A6"),
            path("M164 106 L194 106 Q196 194 134 201.6 Q170 170 164 106 Z", "#D9941A"),
            rect(118, 196, 20, 22, "#D9941A"), rect(84, 216, 88, 26, "#7C431F", 8), rect(84, 214, 88, 20, "#B5763F", 8)]


def toolbox(back):
    return [back, line("M92 112 L92 88 L164 88 L164 112", "#43517F", 12), rect(22, 118, 212, 122, "#8E1233", 14),
            rect(22, 110, 212, 122, "#D42A55", 14), rect(176, 110, 58, 122, "#B01F45", 14), rect(22, 150, 212, 9, "#8E1233"),
            rect(62, 140, 26, 30, "#DDE4F4", 5), rect(168, 140, 26, 30, "#C9D1E5", 5)]


def trolley(back):
    return [line("M206 196 L218 40 L238 36", "#5A678F", 10), back, path("M20 100 L214 100 L202 196 L34 196 Z", "#1A56B8"),
            path("M20 94 L214 94 L202 188 L34 188 Z", "#3F63E0"), path("M160 94 L214 94 L202 188 L158 188 Z", "#3350BD"),
            line("M34 206 L206 206", "#5A678F", 10), circle(62, 224, 20, "#1B223C"), circle(62, 224, 8, "#C9D1E5"),
            circle(178, 224, 20, "#1B223C"), circle(178, 224, 8, "#C9D1E5")]


# Places of coins, notes and other small things in a heap, from the back: x, y of the middle, size.
FEW = ((92, 132, 104), (164, 122, 104), (128, 172, 120))
HEAP = ((128, 66, 84), (76, 104, 88), (180, 104, 88), (128, 112, 92), (52, 156, 92), (204, 156, 92), (104, 164, 96),
        (156, 164, 96), (76, 204, 92), (180, 204, 92), (128, 208, 96))
FULL = ((94, 84, 76), (162, 84, 76), (128, 72, 80), (72, 108, 76), (184, 108, 76), (110, 112, 80), (148, 112, 80))
HIGH = ((128, 42, 72), (94, 60, 72), (162, 60, 72), *FULL)


def scatter(shapes, places, side=128):
    return "\n".join(svg.place(shapes, x - size / 2, y - size / 2, size / side) for x, y, size in places)


def money(kit, icon):
    """Six sizes of a heap, each with more to carry it in."""
    piece = kit.draw(icon)
    yield [scatter(piece, FEW)]
    yield [scatter(piece, HEAP)]
    yield bag(scatter(piece, FULL))
    yield toolbox(scatter(piece, HIGH)) if icon.endswith("cash") else chest(scatter(piece, HIGH))
    yield cup(scatter(piece, [(x, y - 12, size) for x, y, size in HIGH]))
    yield [kit_rays(kit)] + [svg.place("\n".join(cup(scatter(piece, HIGH))), 46, 0, 0.64), scatter(piece, [
        (40, 178, 72), (216, 178, 72), (66, 206, 80), (190, 206, 80), (104, 218, 80), (152, 218, 80), (24, 222, 64),
        (232, 222, 64)])]


def kit_rays(kit):
    width, _ = kit.size("rays")
    return svg.place(kit.draw("rays"), 0, 0, GOODS / width)


def spare_parts(rarity, names, places):
    tier = RARITIES[rarity - 1]
    return "\n".join(scatter("\n".join(parts.KINDS[name](tier, 3)), [place]) for name, place in zip(names, places))


def offers(kit):
    """Each is a stack of drawings, the last one in front."""
    def icons(*arrangement):
        return [svg.place(kit.draw(f"icons/{name}"), x - size / 2, y - size / 2, size / 128)
                for name, x, y, size in arrangement]

    def rider(rarity, top="helmet"):
        tier = RARITIES[rarity - 1]
        return [kit_rays(kit), rect(48, 22, 160, 206, tier.dark, 24), rect(48, 16, 160, 206, tier.light, 24),
                rect(56, 24, 144, 190, tier.ground, 18), svg.place(mystery_rider(kit, tier, top), 56, 76, 144 / 312),
                rect(56, 196, 144, 18, tier.plate, 8)]

    def boosters(*colours):
        """Small bottles, one for each colour."""
        return [svg.place(kit.draw("icons/stamina", "#FFFFFF", (("#46B1FF", colour), ("#1F7FD6", svg.mix(colour, INK, 0.2)))),
                          64 * number, 28 - 20 * (number % 2), 1) for number, colour in enumerate(colours)]

    notes = scatter(kit.draw("icons/cash"), ((70, 196, 100), (186, 196, 100), (128, 206, 116)))
    coins = scatter(kit.draw("icons/coin"), ((64, 196, 84), (192, 196, 84), (106, 208, 88), (152, 208, 88)))
    return {
        "offer_starter": rider(3) + [coins],
        "offer_rider": rider(5, "helmet-aero") + icons(("star", 70, 196, 92), ("star", 186, 196, 92), ("star", 128, 208, 108)),
        "offer_climb": rider(4, "cap") + [circle(186, 184, 50, "#4A2AA8"), circle(186, 178, 50, "#7C52E8")] + icons(("climber", 186, 176, 72)),
        "offer_parts": [kit_rays(kit)] + toolbox(spare_parts(4, ("wheel", "frame", "shifter"), ((76, 78, 104), (182, 74, 104), (128, 70, 92)))),
        "offer_coins": [kit_rays(kit)] + bag(scatter(kit.draw("icons/coin"), FULL)),
        "offer_thanks": [kit_rays(kit), svg.place(kit.draw("icons/gift", "#8E3411"), 32, 22, 1.5), svg.place(kit.draw("icons/gift", "#FF6A2B"), 32, 18, 1.5), coins],
        "bundle_bottles": [svg.place("\n".join(boosters("#46B1FF", "#2FBF71", "#FF6A2B")), 0, 4), notes],
        "bundle_sprint": [circle(128, 112, 92, "#0B857A"), circle(128, 104, 92, "#12B5A6")] + icons(("sprint", 128, 100, 132)) + [notes],
        "bundle_captain": [kit_rays(kit), svg.place(kit.draw("icons/trophy", "#FFCE4C"), 48, 10, 1.25), coins, svg.place(notes, 38, 60, 0.7)],
        "bundle_cobbles": [circle(128, 112, 92, "#64718C"), circle(128, 104, 92, "#AAB6CB")] + icons(("kind-cobbles", 128, 92, 132)) + [coins],
        "bundle_summit": [circle(128, 112, 92, "#4A2AA8"), circle(128, 104, 92, "#7C52E8")] + icons(("mountain", 128, 92, 140)) + [coins],
        "bundle_season": [kit_rays(kit)] + cup(scatter(kit.draw("icons/coin"), HIGH)) + [scatter(token(kit), ((54, 204, 84), (202, 204, 84))), svg.place(notes, 51, 90, 0.6)],
        "spin_tokens_1": [scatter(token(kit), ((128, 128, 216),))],
        "spin_tokens_5": [scatter(token(kit), ((128, 66, 112), (62, 112, 112), (194, 112, 112), (92, 184, 120), (166, 184, 120)))],
        "parts_pack_toolbag": bag(spare_parts(1, ("shifter", "pedal"), ((94, 92, 92), (168, 92, 84)))),
        "parts_pack_toolbox": toolbox(spare_parts(2, ("pedal", "handlebar", "shifter"), ((70, 82, 80), (182, 86, 92), (126, 72, 88)))),
        "parts_pack_crate": chest(spare_parts(3, ("wheel", "handlebar", "shifter"), ((76, 92, 100), (184, 94, 92), (130, 72, 92)))),
        "parts_pack_trolley": trolley(spare_parts(4, ("wheel", "frame", "wheel"), ((56, 72, 88), (118, 62, 108), (172, 74, 84)))),
        "parts_pack_van": [kit_rays(kit), svg.place(kit.draw("scene/camp-bus"), 8, 130, 240 / 620), spare_parts(
            5, ("wheel", "frame", "wheel"), ((58, 98, 78), (122, 88, 96), (184, 98, 78)))],
    }


def make(kit, rows):
    """`rows` are the catalogue's packs. Some screens look a pack up by its picture, others by its name."""
    marks = {"riders_starter": "icons/star", "riders_mountains": "icons/climber", "bikes_workshop": "icons/upgrade"}
    for row in rows:
        image, properties = row["properties"]["Image"], row["properties"]
        drawing = pack(kit, int(properties["Pack_Type"]), "bikes" if properties["IsBike"] == "True" else "riders",
                       "icons/gift" if image.startswith("reward") else marks.get(image))
        yield image, drawing
        yield row["content"]["name"], drawing
    yield "pack_starter", pack(kit, 3, "riders", "icons/star")
    yield "pack_mountains", pack(kit, 4, "riders", "icons/climber")
    yield "pack_workshop", pack(kit, 4, "bikes", "icons/upgrade")
    yield "ID_DELAYED_PACK", pack(kit, 3, "riders", "icons/clock")
    for icon in ("coin", "cash"):
        for number, shapes in enumerate(money(kit, f"icons/{icon}"), 1):
            yield f"{icon}s_{number}" if icon == "coin" else f"cash_{number}", svg.picture(GOODS, GOODS, *shapes)
    for name, shapes in offers(kit).items():
        yield name, svg.picture(GOODS, GOODS, *shapes)


def make_heaps(kit):
    """Small heaps of coins for rewards, and what lies behind a reward. Yields (bundle, name, drawing)."""
    coin = kit.draw("icons/coin")
    small = [scatter(coin, [(64, 64, 104)]), scatter(coin, [(40, 76, 72), (88, 76, 72), (64, 52, 76)]),
             scatter(coin, [(64, 34, 60), (36, 60, 62), (92, 60, 62), (64, 70, 64), (28, 94, 60), (100, 94, 60), (64, 98, 64)])]
    for number, shapes in enumerate(small, 1):
        yield "small-icons-gfx", f"daily_reward_soft_{number}", svg.picture(128, 128, shapes)
    yield "career-level2-assets", "res_coins_alot", svg.picture(128, 128, small[2])
    width, _ = kit.size("rays")
    yield "iap-packs-gfx", "pack_default_glow", svg.picture(GOODS, GOODS, svg.place(kit.draw("rays"), 0, 0, GOODS / width))
    yield "iap-packs-gfx", "bike_part_background", svg.picture(120, 72, kit.draw("plate", "#43517F"))
