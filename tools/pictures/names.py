"""Gives drawings of the kit the names under which the game's screens ask for them.

content/sprites/names.csv has a line for each: the bundle and the name, the drawing, and if it needs them a
tint and the colour of a leaning plate behind it. Without a bundle the picture is built into the game.
"""
import cells
from pictures import svg


def draw(kit, row):
    shapes, (width, height) = kit.draw(row["drawing"], row.get("tint", "#FFFFFF")), kit.size(row["drawing"])
    if "plate" not in row:
        return svg.picture(width, height, shapes)
    return svg.picture(width, height, *on_plate(kit, row["plate"], shapes))


def on_plate(kit, colour, shapes, top=18):
    """A leaning plate behind a drawing of 128 by 128."""
    width, height = kit.size("plate")
    return [svg.place(kit.draw("plate", colour), 0, 0, (128 / width, 128 / height)),
            svg.place(shapes, 18, top, 92 / 128)]


def make(kit):
    """Yields (bundle, name, drawing)."""
    for row in cells.read(kit.folder / "names.csv"):
        yield row.get("bundle", ""), row["name"], draw(kit, row)
