"""Turns the lines of content/stages/stages.csv into the tile maps that the race and the profiles read.

The column "profile" describes a stage's road: points along it, each with its kilometre, its height and
what is there.

    0 5 | 7 8 | 12.5 60 climb 2 Alto Merin | 18 12 sprint Fonteverra | 26 14 cobbles 2.5 | 40 6

    sprint NAME      intermediate sprint
    feed NAME        zone where supplies are handed out
    climb C NAME     summit of category C: 1 to 4, or HC; on the last point it is the finish
    cobbles K        cobbled road for the next K kilometres

A kilometre has ten tiles. A light climb rises one step a tile, a hard one two. The first gate stands
at kilometre 8 or later, and gates keep 6.6 kilometres apart, the finish included.

For the other columns see tools/tables/career.py.
"""
import random
from pathlib import Path
from xml.sax.saxutils import quoteattr

import cells

TILES_PER_KM = 10
PERCENT_PER_STEP = 4.5  # the gradient shown for a rise of one step a tile
CLIMB_BEGINS = 0.3  # steps a tile; what is gentler belongs to the approach

ROAD_CODES = {0: "2", 1: "4", -1: "12", 2: "6", -2: "14"}
COBBLES_BEGIN, COBBLES_END = "40", "41"
GATE_CODES = {"sprint": 20, "feed": 21, "climb": {"HC": 33, "1": 34, "2": 35, "3": 36, "4": 37}, "cobbles": 0}

SHORTEST_RUN, LONGEST_RUN = 6, 11  # tiles of one slope, so that the road looks built, not ploughed


class Point:
    """A point of a profile: its tile, its height and the words that say what is there."""

    def __init__(self, text):
        km, height, *self.words = text.split()
        self.tile = round(float(km) * TILES_PER_KM)
        self.height = float(height)
        self.kind = self.words[0] if self.words else ""

    def gate(self):
        """The code of the gate that stands here, or 0."""
        if not self.kind:
            return 0
        code = self.kind.choose(GATE_CODES)
        return self.words[1].choose(code) if self.kind == "climb" else code

    def name(self):
        return " ".join(self.words[2 if self.kind == "climb" else 1:])


def read_stages(content):
    return cells.read(content / "stages" / "stages.csv")


def read_profile(stage):
    points = [Point(text) for text in stage["profile"].split("|")]
    points[-1].tile -= 1  # tiles count from 0: the last one is the finish
    return points


def kilometres(stage):
    return (read_profile(stage)[-1].tile + 1) / TILES_PER_KM


def roughen(points, dice):
    """Adds small bumps, since a real road is never as even as its line in the table."""
    if points[-1].tile - points[0].tile < 2 * LONGEST_RUN:
        return points
    if len(points) > 2:
        halves = [roughen(list(leg), dice) for leg in zip(points, points[1:])]
        return [points[0]] + [point for half in halves for point in half[1:]]
    start, end = points
    part = dice.uniform(0.35, 0.65)
    rise = end.height - start.height
    middle = Point("0 0")
    middle.tile = round(start.tile + part * (end.tile - start.tile))
    middle.height = start.height + part * rise + dice.uniform(-1, 1) * (7 + 0.12 * abs(rise))
    return roughen([start, middle, end], dice)


def lay_road(points, dice):
    """The slope of each tile, -2 to 2, in runs that follow the points closely enough."""
    slopes = []
    height = points[0].height
    for start, end in zip(points, points[1:]):
        while len(slopes) < end.tile:
            run = dice.randint(SHORTEST_RUN, LONGEST_RUN)
            left = end.tile - len(slopes)
            if left - run < SHORTEST_RUN:
                run = left
            part = (len(slopes) + run - start.tile) / (end.tile - start.tile)
            rise = start.height + part * (end.height - start.height) - height
            slope = max(-2, min(2, round(rise / run)))
            if run == left and end.kind == "climb":
                slope = max(1, slope)  # an arch on a summit is at the end of a climb
            elif run == left and end.kind == "sprint":
                slope = 0
            last = slopes[-1] if slopes else 0
            tiles = [slope] * run
            if slope and last and slope != last:
                tiles[0] = 0  # two slopes never touch
            slopes += tiles
            height += sum(tiles)
    slopes.append(0)  # the tile of the finish
    return slopes


def lay_cobbles(points, slopes):
    """The road codes, with the marks where cobbles begin and end on level ground."""
    codes = [ROAD_CODES[slope] for slope in slopes]
    for point in points:
        if point.kind == "cobbles":
            begin = point.tile + 1
            end = begin + round(float(point.words[1]) * TILES_PER_KM)
            for tile, code in ((begin, COBBLES_BEGIN), (end, COBBLES_END)):
                codes[tile - 1:tile + 2] = [ROAD_CODES[0], code, ROAD_CODES[0]]
    return codes


def steepness(start, end):
    return (end.height - start.height) / (end.tile - start.tile)


def climb_to(points, summit):
    """Length in kilometres and steepness in percent of the climb that ends on a summit."""
    foot = summit - 1
    while foot > 0 and steepness(points[foot - 1], points[foot]) > CLIMB_BEGINS:
        foot -= 1
    length = (points[summit].tile - points[foot].tile) / TILES_PER_KM
    return length, PERCENT_PER_STEP * steepness(points[foot], points[summit])


def map_object(number, name, tile, properties):
    rows = "".join(f"    <property name={quoteattr(key)} value={quoteattr(str(value))}/>\n"
                   for key, value in properties.items())
    return (f'  <object id="{number}" name={quoteattr(name)} x="{tile * 32}" y="64" width="32"'
            f' height="32">\n   <properties>\n{rows}   </properties>\n  </object>\n')


def tile_map(stage):
    points = read_profile(stage)
    dice = random.Random(stage["id"])
    codes = lay_cobbles(points, lay_road(roughen(points, dice), dice))
    gates = [0] * len(codes)
    objects = [map_object(1, "MAPINFO", 0, {"RealKilometersLength": kilometres(stage)})]
    for index, point in enumerate(points):
        if not point.gate():
            continue
        gates[point.tile] = point.gate()
        properties = {"name": point.name()}
        if point.kind == "climb":
            length, percent = climb_to(points, index)
            properties |= {"summitlength": f"{length:.1f}", "summitpercent": f"{percent:.1f}"}
        objects.append(map_object(len(objects) + 1, point.name(), point.tile, properties))

    width = len(codes)
    # Each row but the last ends with a comma, so also that of the gates: the finish is then on the
    # last tile.
    rows = [codes, [str(gate) for gate in gates], ["0"] * width]
    data = ",\n".join(",".join(row) for row in rows)
    return (f'<?xml version="1.0" encoding="UTF-8"?>\n'
            f'<map version="1.0" orientation="orthogonal" renderorder="right-down" width="{width}"'
            f' height="3" tilewidth="32" tileheight="32" nextobjectid="{len(objects) + 1}">\n'
            f' <tileset firstgid="1" name="road_tiles" tilewidth="32" tileheight="32">\n'
            f'  <image source="road_tiles.bmp" width="256" height="256"/>\n'
            f' </tileset>\n'
            f' <layer name="Tile Layer 1" width="{width}" height="3">\n'
            f'  <data encoding="csv">\n{data}\n</data>\n'
            f' </layer>\n'
            f' <objectgroup name="Object Layer 1">\n{"".join(objects)} </objectgroup>\n'
            f'</map>\n')


def map_name(stage):
    return f"stage_{stage['id']}"


def make(content: Path, out: Path):
    maps = out / "maps"
    maps.mkdir(parents=True, exist_ok=True)
    for stage in read_stages(content):
        (maps / f"{map_name(stage)}.xml").write_text(tile_map(stage), encoding="utf-8")
