"""Draws landscapes with riders in them, from the layers that the races use."""
import json
import math
import re

from pictures import svg
from pictures.svg import circle, line, path, rect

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

    def draw(self, x, ground, scale, jersey, crank=0, skin="#F2C29B", frame=WHITE, clip="common_biker"):
        """`jersey` is (first colour, second colour, pattern); x is the middle of the bike."""
        pose = self.rig["clips"][clip]
        angles = dict(zip(self.rig["frameAngles"], pose["frames"][crank]))
        angles["crankFar"] = angles["crankNear"] + 180
        first, second, pattern = jersey
        tints = {"jersey": first, "helmet": first, "second": second, "skin": skin, "frame": frame, "none": WHITE}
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

    def layer(self, name, y, tint=WHITE, start=0):
        """A strip of a layer, seen from `start` on."""
        width = self.size[0] / self.scale
        own = self.kit.size(f"scene/{name}")[0]
        tile = start // own * own
        while tile < start + width:
            shapes = cut(self.kit.draw(f"scene/{name}", tint), start - tile, start - tile + width)
            # Tiles overlap a little, or the background shines through where they meet.
            self.add(svg.place(shapes, tile - start, y, (1 + 2 / own, 1)))
            tile += own
        return self

    def land(self, start=0):
        return (self.layer("mountains", 290, self.mountains, start).layer("hills", 500, self.hills, start)
                .layer("near", 690, self.near, start))

    def ground(self):
        return self.layer("road", 794, self.road)

    def draw(self):
        content = svg.place("\n".join(self.shapes), 0, -self.top * self.scale, self.scale)
        return svg.picture(*self.size, content)


VELMARRE = (WHITE, WHITE, WHITE, WHITE)
OSTRANA = ("#FFE3C2", "#FFD79A", "#FFDD8A", "#FFF0DC")
BRENZIA = ("#D9F2FF", "#C2F0E6", "#B4E3D2", "#E6F4FF")

# (first colour, second colour, pattern) of some riders for the pictures.
YELLOW, RED, PINK = ("#FFD90F", WHITE, "band"), ("#E5121C", WHITE, "band"), ("#F07599", WHITE, "band")
OWN, GREEN, ORANGE = ("#3F63E0", "#FFCE4C", "band"), ("#12B5A6", WHITE, "slash"), ("#FF6A2B", "#11172A", "ridge")
VIOLET, DARK = ("#7C52E8", WHITE, "ridge"), ("#2F3B62", "#12B5A6", "slash")

BOX, COVER = (640, 440), (1280, 800)


def coast(kit, riders):
    """The opener: a road by the sea."""
    view = View(kit, *BOX, 210, 0.56, VELMARRE)
    view.add(svg.place(kit.draw("scene/cloud"), 180, 270), svg.place(kit.draw("scene/cloud"), 800, 330, 0.8))
    view.add(rect(0, 560, 1200, 260, "#2F8FD6"), rect(0, 560, 1200, 60, "#5CB3EA"),
             line("M90 650 L210 650 M420 690 L600 690 M760 640 L860 640 M250 730 L390 730", "#9AD5F5", 8),
             path("M720 600 Q800 540 900 520 Q1010 470 1160 470 L1160 820 L760 820 Z", "#5DAF54"),
             path("M900 520 Q1010 470 1160 470 L1160 820 L960 820 Z", "#4F9F45"))
    for x, y, size in ((150, 560, 1), (430, 590, 0.7)):
        view.add(svg.place("\n".join((path("M0 0 L52 -6 L44 18 L8 18 Z", "#D42A55"), path("M24 -10 L24 -96 L-14 -12 Z", "#F8F9FD"),
                                      path("M29 -10 L29 -84 L62 -14 Z", "#C9D1E8"))), x, y + 20, size))
    lighthouse = (path("M-24 0 L-16 -150 L16 -150 L24 0 Z", "#F8F9FD"), path("M4 -150 L16 -150 L24 0 L8 0 Z", "#C9D1E8"),
                  path("M-20 -60 L20 -60 L22 -30 L-22 -30 Z M-17 -120 L17 -120 L19 -90 L-19 -90 Z", "#D42A55"),
                  rect(-14, -182, 28, 32, "#FFCE4C"), path("M-22 -180 L0 -204 L22 -180 Z", "#8E1233"), rect(-24, -152, 48, 8, "#2F3B62"))
    view.add(svg.place("\n".join(lighthouse), 980, 500)).ground()
    return view.add(riders.draw(250, 910, 0.95, GREEN, 2, "#B87A50"), riders.draw(500, 960, 1, OWN, 6),
                    riders.draw(850, 930, 0.96, ORANGE, 9, "#F7D3B5")).draw()


def velmarre(kit, riders):
    view = View(kit, *BOX, 210, 0.56, VELMARRE).land(300)
    view.add(svg.place(kit.draw("scene/cloud"), 60, 240, 0.9)).ground()
    return view.add(riders.draw(240, 905, 0.94, VIOLET, 4, "#8A5638"), riders.draw(900, 905, 0.94, GREEN, 8),
                    riders.draw(570, 965, 1.06, YELLOW, 1)).draw()


def mesa(x, y, width, height):
    """A table mountain of clay, in layers."""
    shapes = [path(f"M{x} {y} L{x + width * 0.14:g} {y - height} L{x + width * 0.8:g} {y - height} L{x + width} {y} Z", "#E08A4E"),
              path(f"M{x + width * 0.56:g} {y - height} L{x + width * 0.8:g} {y - height} L{x + width} {y} L{x + width * 0.62:g} {y} Z", "#B4512E")]
    for share in (0.3, 0.62):
        top = y - height * (1 - share)
        left, right = x + width * 0.14 * (1 - share), x + width * (0.8 + 0.2 * share)
        shapes.append(path(f"M{left:g} {top:g} L{right:g} {top:g} L{right + 4:g} {top + 12:g} L{left - 2:g} {top + 12:g} Z", "#FFD79A", 0.5))
    return "\n".join(shapes)


def ostrana(kit, riders):
    view = View(kit, *BOX, 210, 0.56, OSTRANA, "#FFE9CF")
    view.add(circle(880, 380, 60, "#FFF3D6"), mesa(-60, 690, 420, 260), mesa(420, 690, 300, 190), mesa(760, 690, 460, 300))
    view.layer("hills", 540, OSTRANA[1], 900).layer("near", 690, OSTRANA[2], 500).ground()
    return view.add(riders.draw(880, 905, 0.94, DARK, 3, "#D99A6C"), riders.draw(240, 900, 0.93, ORANGE, 10),
                    riders.draw(560, 965, 1.06, RED, 7, "#B87A50")).draw()


def brenzia(kit, riders):
    view = View(kit, *BOX, 210, 0.56, BRENZIA).layer("mountains", 250, BRENZIA[0], 900)
    view.add(rect(0, 640, 1200, 200, "#1B769D"), rect(0, 640, 1200, 40, "#5CB3D6"),
             line("M120 710 L300 710 M480 690 L560 690 M700 725 L900 725", "#8FD0E6", 7))
    for x, size in ((30, 1.3), (130, 1), (960, 1.1), (1060, 1.4), (880, 0.8)):
        view.add(svg.place(kit.draw("scene/pine", BRENZIA[2]), x, 800 - 180 * size, size))
    view.layer("near", 730, BRENZIA[2], 900).ground()
    return view.add(riders.draw(880, 905, 0.94, OWN, 5), riders.draw(240, 905, 0.94, VIOLET, 11, "#8A5638"),
                    riders.draw(560, 965, 1.06, PINK, 2, "#F7D3B5")).draw()


def flat(kit, riders):
    """Fills the screen while a race is loaded, or lies behind an event."""
    view = View(kit, *COVER, 200, 0.9, VELMARRE).land(700)
    view.add(svg.place(kit.draw("scene/cloud"), 200, 250), svg.place(kit.draw("scene/cloud"), 980, 300, 0.8))
    view.layer("crowd", 600).layer("barrier", 696).ground()
    return view.add(riders.draw(200, 890, 1.05, GREEN, 2, "#8A5638", clip="faster_biker"),
                    riders.draw(1180, 890, 1.05, RED, 6, clip="faster_biker"),
                    riders.draw(520, 920, 1.05, VIOLET, 8, "#D99A6C", clip="faster_biker"),
                    riders.draw(900, 970, 1.1, OWN, 4, clip="fastest_biker")).draw()


def mountain(kit, riders):
    """The same for stages that climb: the road rises, and so do the riders."""
    climb = View(kit, 1800, 1200, 0, 1)
    climb.shapes = []
    climb.layer("near", 680, start=700).ground()
    climb.add(riders.draw(480, 880, 1.05, VIOLET, 3, "#8A5638", clip="uphill_biker"),
              riders.draw(1290, 880, 1.05, DARK, 9, "#F7D3B5", clip="uphill_biker"),
              riders.draw(900, 950, 1.1, OWN, 0, clip="acceleration_biker_02"))
    view = View(kit, *COVER, 200, 0.9, VELMARRE)
    view.add(svg.place(kit.draw("scene/mountains"), -500, 40, 1.7), svg.place(kit.draw("scene/cloud"), 560, 260))
    view.layer("hills", 540, start=400)
    view.add(svg.place("\n".join(climb.shapes), 711, 860, turn=-7, pivot=(900, 860)))
    return view.draw()


def make_boxes(kit, riders):
    for name, draw in (("coast", coast), ("velmarre", velmarre), ("ostrana", ostrana), ("brenzia", brenzia)):
        yield f"box_{name}", draw(kit, riders)


def make_covers(kit, riders):
    yield "img_flat", flat(kit, riders)
    yield "img_mountain", mountain(kit, riders)
