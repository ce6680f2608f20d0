"""Draws landscapes with riders in them, from the layers that the races use."""
import json
import math
import re

from pictures import svg
from pictures.svg import circle, path, rect

WHITE = "#FFFFFF"
NUMBER = re.compile(r"-?[\d.]+")


class Riders:
    """Puts riders on bikes together as the races do, standing still at some angle of the crank."""

    def __init__(self, kit):
        self.kit = kit
        self.rig = json.loads((kit.folder / "rider" / "rider.json").read_text(encoding="utf-8"))

    def find(self, name, pose, angles):
        """Where a part's pivot lies, and how far the part is turned."""
        node = self.rig["nodes"][name]
        turn = angles.get(node["angle"], pose.get(node["angle"], 0))
        if node["on"] == "hip":
            return pose["hip"], turn
        if node["parent"] == "bike":
            return node["on"], turn
        (x, y), parent_turn = self.find(node["parent"], pose, angles)
        pivot = self.rig["parts"][self.rig["nodes"][node["parent"]]["part"]]["pivot"]
        right, down = node["on"][0] - pivot[0], node["on"][1] - pivot[1]
        cosine, sine = math.cos(math.radians(parent_turn)), math.sin(math.radians(parent_turn))
        return (x + right * cosine - down * sine, y + right * sine + down * cosine), turn

    def draw(self, x, ground, scale, jersey, crank=0, skin="#F2C29B", clip="common_biker"):
        """`jersey` is (first colour, second colour, pattern); x is the middle of the bike."""
        pose = self.rig["clips"][clip]
        angles = dict(zip(self.rig["frameAngles"], pose["frames"][crank]))
        angles["crankFar"] = angles["crankNear"] + 180
        first, second, pattern = jersey
        tints = {"jersey": first, "helmet": first, "second": second, "skin": skin, "frame": WHITE, "none": WHITE}
        shapes = []
        for name in self.rig["order"]:
            node = self.rig["nodes"][name]
            part = f"torso-{pattern}" if name == "pattern" else node["part"]
            tint = tints[node["tint"]]
            if node.get("far"):
                tint = svg.multiply(tint, self.rig["rig"]["farTint"])
            (left, top), turn = self.find(name, pose, angles)
            shapes.append(svg.place(self.kit.draw(f"rider/{part}", tint), round(left, 1), round(top, 1),
                                    turn=round(turn, 1), pivot=tuple(self.rig["parts"][part]["pivot"])))
        return svg.place("\n".join(shapes), x, ground, scale, pivot=tuple(self.rig["rig"]["ground"]))


def reach(shape):
    """The left and the right end of a shape, or None for what has no place, such as a gradient."""
    if found := re.search(r' d="([^"]+)"', shape):
        across = [float(number) for number in NUMBER.findall(found[1])][::2]
        return min(across), max(across)
    if found := re.search(r' cx="([\d.-]+)".*? rx?="([\d.]+)"', shape):
        middle, radius = float(found[1]), float(found[2])
        return middle - radius, middle + radius
    if found := re.search(r'^<rect.*? x="([\d.-]+)".*? width="([\d.]+)"', shape):
        return float(found[1]), float(found[1]) + float(found[2])
    return None


def cut(shapes, left, right):
    """Leaves out what lies outside a strip of a wide drawing."""
    kept = []
    for shape in shapes.split("\n"):
        ends = reach(shape)
        if ends is None or ends[0] <= right and ends[1] >= left:
            kept.append(shape)
    return "\n".join(kept)


class View:
    """A window on a land. Heights are those of the races' picture, which is 1536 high."""

    def __init__(self, kit, width, height, top, scale, tints=(WHITE, WHITE, WHITE, WHITE), sky=WHITE):
        self.kit, self.size, self.top, self.scale = kit, (width, height), top, scale
        self.mountains, self.hills, self.near, self.road = tints
        self.shapes = []
        sky_width, sky_height = kit.size("scene/sky")
        self.add(svg.place(kit.draw("scene/sky", sky), 0, 0, (width / scale / sky_width, 760 / sky_height)))

    def add(self, *shapes):
        self.shapes += shapes
        return self

    def put(self, name, x, y, size=1, tint=WHITE):
        return self.add(svg.place(self.kit.draw(f"scene/{name}", tint), x, y, size))

    def layer(self, name, y, tint=WHITE, start=0):
        """A strip of a layer, seen from `start` on."""
        width = self.size[0] / self.scale
        own = self.kit.size(f"scene/{name}")[0]
        tile = start // own * own
        while tile < start + width:
            shapes = cut(self.kit.draw(f"scene/{name}", tint), start - tile, start - tile + width)
            # Tiles begin on whole pixels and overlap a little, or one would see where they meet.
            left = round((tile - start) * self.scale) / self.scale
            self.add(svg.place(shapes, left, y, (1 + 2 / own, 1)))
            tile += own
        return self

    def land(self, start=0):
        return (self.layer("mountains", 290, self.mountains, start).layer("hills", 500, self.hills, start)
                .layer("near", 690, self.near, start))

    def ground(self):
        """The road's long bands are drawn in one piece: where tiles meet, the grass under them would show."""
        own, width = self.kit.size("scene/road")[0], self.size[0] / self.scale
        shapes = self.kit.draw("scene/road", self.road).split("\n")
        bands = [shape for shape in shapes if reach(shape) in (None, (0, own))]
        marks = "\n".join(shape for shape in shapes if reach(shape) not in (None, (0, own)))
        self.add(svg.place("\n".join(bands), 0, 794, (width / own, 1)))
        for tile in range(0, math.ceil(width), int(own)):
            self.add(svg.place(cut(marks, 0, width - tile), tile, 794))
        return self

    def draw(self):
        content = svg.place("\n".join(self.shapes), 0, -self.top * self.scale, self.scale)
        return svg.picture(*self.size, content)


VELMARRE = (WHITE, WHITE, WHITE, WHITE)
OSTRANA = ("#FFE3C2", "#FFD79A", "#FFDD8A", "#FFF0DC")
BRENZIA = ("#D9F2FF", "#C2F0E6", "#B4E3D2", "#E6F4FF")

# Jerseys of the riders in the pictures: first colour, second colour, pattern.
YELLOW, RED, PINK = ("#FFD90F", WHITE, "band"), ("#E5121C", WHITE, "band"), ("#F07599", WHITE, "band")
OWN, GREEN = ("#3F63E0", "#FFCE4C", "band"), ("#12B5A6", WHITE, "slash")
ORANGE = ("#FF6A2B", "#11172A", "ridge")
DOTTED = (WHITE, "#E5121C", "dots")
VIOLET, DARK = ("#7C52E8", WHITE, "ridge"), ("#2F3B62", "#12B5A6", "slash")
PALE, TAN, BROWN, DARK_SKIN = "#F7D3B5", "#D99A6C", "#B87A50", "#8A5638"

BOX, COVER = (640, 440), (1280, 800)


def coast(kit, riders):
    """The opener: a road by the sea."""
    view = View(kit, *BOX, 210, 0.56, VELMARRE)
    view.put("cloud", 180, 270).put("cloud", 800, 330, 0.8).put("sea", 0, 560)
    view.put("boat", 130, 480).put("boat", 420, 540, 0.7)
    view.add(path("M720 600 Q800 540 900 520 Q1010 470 1160 470 L1160 820 L760 820 Z", "#5DAF54"),
             path("M900 520 Q1010 470 1160 470 L1160 820 L960 820 Z", "#4F9F45"))
    view.put("lighthouse", 954, 294).ground()
    return view.add(riders.draw(250, 910, 0.95, GREEN, 2, BROWN), riders.draw(500, 960, 1, OWN, 6),
                    riders.draw(850, 930, 0.96, ORANGE, 9, PALE)).draw()


def velmarre(kit, riders):
    """Vineyards below white peaks."""
    view = View(kit, *BOX, 210, 0.56, VELMARRE).land(300).put("cloud", 60, 240, 0.9).ground()
    return view.add(riders.draw(240, 905, 0.94, VIOLET, 4, DARK_SKIN), riders.draw(900, 905, 0.94, GREEN, 8),
                    riders.draw(570, 965, 1.06, YELLOW, 1)).draw()


def ostrana(kit, riders):
    """Table mountains of red clay."""
    view = View(kit, *BOX, 210, 0.56, OSTRANA, "#FFE9CF").add(circle(880, 380, 60, "#FFF3D6"))
    view.put("mesa", -60, 430, 0.9).put("mesa", 420, 500, 0.65).put("mesa", 760, 390)
    view.layer("hills", 540, OSTRANA[1], 900).layer("near", 690, OSTRANA[2], 500).ground()
    return view.add(riders.draw(880, 905, 0.94, DARK, 3, TAN), riders.draw(240, 900, 0.93, ORANGE, 10),
                    riders.draw(560, 965, 1.06, RED, 7, BROWN)).draw()


def brenzia(kit, riders):
    """A cold lake between dark firs."""
    view = View(kit, *BOX, 210, 0.56, BRENZIA).layer("mountains", 250, BRENZIA[0], 900)
    view.put("sea", 0, 640, tint="#9FCBC4")
    for x, size in ((30, 1.3), (130, 1), (960, 1.1), (1060, 1.4), (880, 0.8)):
        view.put("pine", x, 800 - 180 * size, size, BRENZIA[2])
    view.layer("near", 730, BRENZIA[2], 900).ground()
    return view.add(riders.draw(880, 905, 0.94, OWN, 5), riders.draw(240, 905, 0.94, VIOLET, 11, DARK_SKIN),
                    riders.draw(560, 965, 1.06, PINK, 2, PALE)).draw()


def flat(kit, riders):
    """Fills the screen while a race is loaded, or lies behind an event."""
    view = View(kit, *COVER, 200, 0.9, VELMARRE).land(700).put("cloud", 200, 250).put("cloud", 980, 300, 0.8)
    view.layer("crowd", 600).layer("barrier", 696).ground()
    return view.add(riders.draw(200, 890, 1.05, GREEN, 2, DARK_SKIN, "faster_biker"),
                    riders.draw(1180, 890, 1.05, RED, 6, clip="faster_biker"),
                    riders.draw(520, 920, 1.05, VIOLET, 8, TAN, "faster_biker"),
                    riders.draw(900, 970, 1.1, OWN, 4, clip="fastest_biker")).draw()


def shore(kit, riders):
    """The same for stages by the sea."""
    view = View(kit, *COVER, 200, 0.9, VELMARRE)
    view.put("cloud", 160, 260).put("cloud", 860, 320, 0.8).put("sea", 0, 560, (1.25, 1))
    view.put("boat", 330, 480).put("boat", 660, 540, 0.7)
    view.add(path("M960 600 Q1040 540 1140 520 Q1250 470 1430 470 L1430 820 L1000 820 Z", "#5DAF54"),
             path("M1140 520 Q1250 470 1430 470 L1430 820 L1200 820 Z", "#4F9F45"))
    view.put("lighthouse", 1194, 294).ground()
    return view.add(riders.draw(200, 890, 1.05, RED, 2, DARK_SKIN, "faster_biker"),
                    riders.draw(1180, 890, 1.05, GREEN, 6, clip="faster_biker"),
                    riders.draw(520, 920, 1.05, ORANGE, 8, TAN, "faster_biker"),
                    riders.draw(900, 970, 1.1, OWN, 4, clip="fastest_biker")).draw()


def mountain(kit, riders):
    """The same for stages that climb: the road is sheared, as in the races, and the riders lean back."""
    road = View(kit, *COVER, 200, 0.9)
    road.shapes.clear()
    road.layer("near", 690, start=700).ground()
    view = View(kit, *COVER, 200, 0.9, VELMARRE)
    view.put("mountains", -500, 40, 1.7).put("cloud", 560, 260).layer("hills", 540, start=400)
    view.add('<g transform="translate(0 80) skewY(-7)">', *road.shapes, "</g>")
    for x, ground, size, jersey, crank, skin, clip in (
            (260, 880, 1.05, VIOLET, 3, DARK_SKIN, "uphill_biker"), (1160, 880, 1.05, DOTTED, 9, PALE, "uphill_biker"),
            (720, 950, 1.1, OWN, 0, TAN, "acceleration_biker_02")):
        rider = riders.draw(0, 0, size, jersey, crank, skin, clip)
        view.add(svg.place(rider, x, round(ground + 80 - x * math.tan(math.radians(7))), turn=-7))
    return view.draw()


FLAME = ("#FF6A2B", "#11172A", "slash")
EVENING = ("#D9A6E8", "#E8A9A0", "#E0A890", "#E8C6D0")
# Where two clans meet, in the order of dated/clan_events.csv: land, the sky above and at the horizon, the tint
# of what stands at the road, and both jerseys.
MEETINGS = (
    (EVENING, "#5B3FA8", "#FFB067", "#F0C8C8", VIOLET, FLAME),
    (BRENZIA, "#2E7FA0", "#C9F0E0", WHITE, GREEN, PINK),
    (OSTRANA, "#F2994A", "#FFE9B0", "#FFE9CF", RED, DARK),
    (VELMARRE, "#1E90D8", "#BFE9FF", WHITE, OWN, ORANGE),
    (VELMARRE, "#3A5BB8", "#FFD9C0", "#F4DCD8", YELLOW, VIOLET),
    (BRENZIA, "#4A5F78", "#A9BCC4", "#C4D0D8", ORANGE, GREEN),
    (OSTRANA, "#7A3560", "#FF9A6B", "#F0C0A8", FLAME, OWN),
    (EVENING, "#16245C", "#8A6BC8", "#A8A0D8", PINK, YELLOW),
)


def duel(kit, riders, meeting, size, top, scale, sun, places):
    """Two clans race each other. `places` holds x, ground, clan, crank and skin of each rider."""
    land, above, horizon, light, *clans = meeting
    view = View(kit, *size, top, scale, land)
    width = size[0] / scale
    view.add(svg.shade("sky", above, horizon, (0, top), (0, 760)), rect(0, 0, width, 800, "url(#sky)"),
             circle(sun, 570, 100, "#FFE2A0")).land(300)
    view.put("banner", width * 0.07, 490, tint=clans[0][0]).put("banner", width * 0.84, 490, tint=clans[1][0])
    view.layer("crowd", 600, light).layer("barrier", 696, light).ground()
    for x, ground, clan, crank, skin in places:
        view.add(riders.draw(x, ground, 1 + (ground - 890) / 1000, clans[clan], crank, skin, "faster_biker"))
    return view.draw()


def make_clan_events(kit, riders):
    """For the hub, and for the page of the event."""
    for number, meeting in enumerate(MEETINGS):
        yield f"clan_event_hub_{number}", duel(kit, riders, meeting, (640, 360), 300, 0.52, 690, (
            (210, 890, 0, 2, DARK_SKIN), (780, 890, 1, 4, TAN), (470, 960, 0, 7, PALE), (1050, 960, 1, 9, BROWN)))
        yield f"clan_event_tab_{number}", duel(kit, riders, meeting, (1280, 560), 330, 0.78, 905, (
            (190, 890, 0, 2, DARK_SKIN), (700, 890, 0, 7, PALE), (1210, 890, 1, 4, TAN), (440, 970, 0, 0, TAN),
            (950, 970, 1, 5, PALE), (1460, 970, 1, 9, BROWN)))


LANDS = {"velmarre": VELMARRE, "ostrana": OSTRANA, "brenzia": BRENZIA, "coast": VELMARRE}
STRIP = (1284, 300)  # for the windows of events, which show at least three quarters of it


def star(kit, riders, land, number, skin):
    """The star of a rider event on the roads of a land, ahead of three others."""
    view = View(kit, *STRIP, 395, 0.5, LANDS[land], "#FFE9CF" if land == "ostrana" else WHITE)
    if land == "coast":
        view.put("cloud", 300 + 60 * number, 420, 0.8).layer("sea", 620)
        view.put("boat", 260, 560).put("boat", 1500, 550, 0.8)
    elif land == "ostrana":
        view.put("mesa", 80 * (number % 5), 420, 0.8).put("mesa", 900, 500, 0.65).put("mesa", 1900, 450, 0.7)
        view.layer("hills", 540, OSTRANA[1], 90 * number).layer("near", 690, OSTRANA[2], 90 * number)
    else:
        view.land(110 * number)
    view.ground()
    rivals = (GREEN, RED, VIOLET, DARK, ORANGE, PINK)
    for place, (x, ground, crank, tone) in enumerate(((420, 880, 3, TAN), (760, 890, 8, PALE),
                                                      (1130, 885, 5, DARK_SKIN))):
        view.add(riders.draw(x, ground, 0.96, rivals[(number + 2 * place) % 6], crank, tone, "faster_biker"))
    return view.add(riders.draw(1800, 900, 1.05, OWN, number % 12, skin, "fastest_biker")).draw()


# The road goes on below, so that no picture ends in the middle of its edge.
ASPHALT = rect(0, 1090, STRIP[0] / 0.4, 200, "#4D5675")
HUNTERS = ((700, 880, GREEN, 2, DARK_SKIN), (1030, 890, VIOLET, 8, TAN), (1360, 885, RED, 6, PALE),
           (1700, 900, ORANGE, 5, BROWN), (2180, 905, OWN, 4, TAN))


def hunt(kit, riders):
    """A hunt for packs on a flat road, with room below it for the window's texts."""
    view = View(kit, *STRIP, 420, 0.4, VELMARRE).land(700).put("cloud", 2300, 440, 0.8)
    view.layer("crowd", 600).layer("barrier", 696).ground().add(ASPHALT)
    for x, ground, jersey, crank, skin in HUNTERS:
        view.add(riders.draw(x, ground, 1.05, jersey, crank, skin, "faster_biker"))
    return view.draw()


def climb(kit, riders):
    """The same uphill."""
    slope = 3  # degrees
    road = View(kit, *STRIP, 420, 0.4)
    road.shapes.clear()
    road.layer("near", 690, start=700).ground().add(ASPHALT)
    view = View(kit, *STRIP, 420, 0.4, VELMARRE)
    view.put("mountains", -700, 270, 1.3).put("mountains", 1900, 270, 1.3).layer("hills", 560, start=400)
    view.add(f'<g transform="translate(0 90) skewY({-slope})">', *road.shapes, "</g>")
    for x, ground, jersey, crank, skin in HUNTERS:
        rider = riders.draw(0, 0, 1.05, jersey, crank, skin, "uphill_biker")
        view.add(svg.place(rider, x, round(ground + 90 - x * math.tan(math.radians(slope))), turn=-slope))
    return view.draw()


def bumpy(kit, riders):
    """The same up and down: each tile of the road is sheared to the next step, as in the races."""
    view = View(kit, *STRIP, 420, 0.4, VELMARRE).layer("mountains", 270, start=900).layer("hills", 500, start=400)
    view.put("cloud", 500, 440, 0.8).layer("near", 670, start=200)
    tile = int(kit.size("scene/road")[0])

    def height(x):
        return 60 * math.sin(x / 300)

    def slope(x):
        start = x // tile * tile
        return math.degrees(math.atan((height(start + tile) - height(start)) / tile))

    for left in range(0, int(STRIP[0] / 0.4), tile):
        road = svg.place(kit.draw("scene/road"), 0, 794, (1 + 6 / tile, 1))
        pixel = round(left * view.scale) / view.scale  # else one would see where they meet
        view.add(f'<g transform="translate({pixel:g} {height(left) + 40:.1f}) skewY({slope(left):.2f})">', road,
                 rect(0, 1090, tile + 6, 300, "#4D5675"), "</g>")
    for x, ground, jersey, crank, skin in HUNTERS:
        left = x // tile * tile
        rider = riders.draw(0, 0, 1.05, jersey, crank, skin, "faster_biker")
        risen = height(left) + (x - left) * math.tan(math.radians(slope(x)))
        view.add(svg.place(rider, x, round(ground + 40 + risen), turn=round(slope(x), 1)))
    return view.draw()


def make_stars(kit, riders, stars, skins):
    for row in stars:
        yield f"star_{row['event']}", star(kit, riders, row["land"], int(row["event"]), skins[row["rider"]])


def make_boxes(kit, riders):
    for land in (coast, velmarre, ostrana, brenzia):
        yield f"box_{land.__name__}", land(kit, riders)


def make_covers(kit, riders):
    for kind in (flat, shore, mountain, hunt, bumpy, climb):
        yield f"img_{kind.__name__}", kind(kit, riders)
