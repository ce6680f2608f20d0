"""Draws the pictures that tables and catalogue name, from our kit: OUT/made/sprites/BUNDLE/NAME.svg."""
import json
from pathlib import Path

from pictures import bikes, flags, jerseys, packs, parts, portraits, scenery, svg
from steps import tables


def read_table(out, name):
    path = out / "tables" / f"{tables.label(name)}.json"
    return json.loads(path.read_text(encoding="utf-8")) if path.exists() else []


def read_packs(out):
    path = out / "pack" / "items.json"
    items = json.loads(path.read_text(encoding="utf-8")) if path.exists() else []
    return [item for item in items if item["label"].startswith("I_ShopPack")]


def make_pictures(content, out):
    """Yields (bundle, name, drawing)."""
    kit = svg.Kit(content)
    worn = [jerseys.Jersey(row) for row in read_table(out, "jerseys")]
    riders = scenery.Riders(kit)
    families = {
        "portraits-gfx": portraits.make(kit, portraits.read_looks(content), read_table(out, "cyclists"),
                                        read_table(out, "teams"), worn),
        "teamjerseys-gfx": jerseys.make(kit, worn),
        "bikes-gfx": bikes.make(),
        "bike-parts-gfx": parts.make(kit),
        "iap-packs-gfx": packs.make(kit, read_packs(out)),
        "careersteps-gfx": scenery.make_boxes(kit, riders),
        "maps-default-gfx": scenery.make_covers(kit, riders),
        "flagssmall-gfx": flags.make(read_table(out, "flags")),
    }
    for bundle, drawings in families.items():
        for name, drawing in drawings:
            yield bundle, name, drawing


def make(content: Path, out: Path):
    folder = out / "made" / "sprites"
    made = {folder / bundle / f"{name}.svg": drawing for bundle, name, drawing in make_pictures(content, out)}
    for path in sorted(folder.rglob("*.svg")):
        if path not in made:
            path.unlink()
    for parent in {path.parent for path in made}:
        parent.mkdir(parents=True, exist_ok=True)
    for path, drawing in made.items():
        path.write_text(drawing, encoding="utf-8")
