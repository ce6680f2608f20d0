"""Draws the pictures that tables, catalogue and screens name: OUT/made/sprites/BUNDLE/NAME.svg.

Pictures that the backend serves one by one become PNG files here, since the game accepts no drawings from
outside: OUT/pictures/NAME.png.
"""
import json
import shutil
from pathlib import Path

from pictures import bikes, camp, emblems, flags, jerseys, names, packs, paint, parts, portraits, scenery, svg
from steps import tables
from tables import rider_events


def read_table(out, name):
    return json.loads((out / "tables" / f"{tables.label(name)}.json").read_text(encoding="utf-8"))


def read_packs(out):
    items = json.loads((out / "pack" / "items.json").read_text(encoding="utf-8"))
    return [item for item in items if item["label"].startswith("I_ShopPack")]


def draw(content, out):
    """Yields (bundle, name, drawing)."""
    kit = svg.Kit(content)
    worn = [jerseys.Jersey(row) for row in read_table(out, "jerseys")]
    riders = scenery.Riders(kit)
    coins = list(packs.make_heaps(kit))
    families = {
        "portraits-gfx": portraits.make(kit, portraits.read_looks(content), read_table(out, "cyclists"),
                                        read_table(out, "teams"), worn),
        "teamjerseys-gfx": jerseys.make(kit, worn),
        "bikes-gfx": bikes.make(),
        "bike-parts-gfx": parts.make(kit),
        "iap-packs-gfx": packs.make(kit, read_packs(out)),
        "careersteps-gfx": scenery.make_boxes(kit, riders),
        "maps-default-gfx": scenery.make_covers(kit, riders),
        "stars-gfx": scenery.make_stars(kit, riders, rider_events.read(content),
                                        {row["cyclist_id"]: row["skin"] for row in read_table(out, "cyclists")}),
        "weekly-event-bg-gfx": [("weeklyEvent_bg", scenery.flat(kit, riders))],
        "leagues-badges-gfx": emblems.make(kit, read_table(out, "leaguesLevelUpRewards")),
        "flagssmall-gfx": flags.make(read_table(out, "flags")),
        "small-icons-gfx": coins,
        "career-level2-assets": [("res_coins_alot", coins[-1][1])],
        "campbuilder-gfx": camp.make(kit),
    }
    for bundle, drawings in families.items():
        for name, drawing in drawings:
            yield bundle, name, drawing
    yield from names.make(kit)


def draw_served(content):
    for path in sorted((content / "pictures").glob("*.svg")):
        yield path.stem, path.read_text(encoding="utf-8")
    kit = svg.Kit(content)
    yield from scenery.make_clan_events(kit, scenery.Riders(kit))


def make(content: Path, out: Path):
    folder = out / "made" / "sprites"
    shutil.rmtree(folder, ignore_errors=True)
    for bundle, name, drawing in draw(content, out):
        path = folder / bundle / f"{name}.svg"
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(drawing, encoding="utf-8")
    served = out / "pictures"
    served.mkdir(exist_ok=True)
    for name, drawing in draw_served(content):
        paint.save(drawing, served / f"{name}.png")
