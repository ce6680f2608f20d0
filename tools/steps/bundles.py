"""Puts the finished content where the game and its backend read it.

- OUT/game holds what is built into the game, found by name: theme, scenes, clips, drawings, fonts.
- A folder whose name has a hyphen ("menu-scene", "portraits-gfx") becomes a bundle of that name: a zip
  with an index, in the variants "hd" and "sd", which hold the same drawings.
- OUT/files.json lists every file that the backend serves, with what a client compares to know whether
  its copy is still current.
- OUT/first-start holds two packs laid out like the game's cache, so that a new player downloads little.
"""
import hashlib
import io
import json
import shutil
import zipfile
from pathlib import Path

import cells

# The day on which files without a date of their own appeared. Their version follows from their content.
RELEASED = "2026-01-05T00:00:00.0000000+00:00"
RELEASED_TICKS = 639031680000000000
KINDS = {"sprites": "sprite", "textures": "texture", "scenes": "scene", "templates": "template",
         "sounds": "sound", "texts": "text"}
# One picture holds all signs that clans can choose, in rows and columns.
CLAN_LOGOS, CLAN_LOGO_GRID = "ClanLogosAtlas", {"capacity_square_root": 6, "element_count": 36}
FONTS = {"RobotoCondensed-BoldItalic.ttf": "", "RobotoCondensed-Bold.ttf": "",
         "RobotoCondensed-Medium.ttf": "", "Roboto-Medium.ttf": "RobotoTTF/"}
FONT_FOLDER = Path("/usr/share/fonts/truetype/roboto/unhinted")


def pack(entries, level=zipfile.ZIP_DEFLATED):
    """A zip whose bytes depend on the entries (name: bytes) alone."""
    memory = io.BytesIO()
    with zipfile.ZipFile(memory, "w", level) as file:
        for name in sorted(entries):
            info = zipfile.ZipInfo(name, (1980, 1, 1, 0, 0, 0))
            info.compress_type = level
            file.writestr(info, entries[name])
    return memory.getvalue()


def write(path, data):
    path.parent.mkdir(parents=True, exist_ok=True)
    if not path.exists() or path.read_bytes() != data:
        path.write_bytes(data)


def find_content(content, out):
    """All source files as (kind folder, path below it, bytes). Made files add to authored ones."""
    for root in (content, out / "made"):
        for kind in KINDS:
            folder = root / kind
            for path in sorted(folder.rglob("*")) if folder.exists() else ():
                if path.is_file() and path.suffix not in (".csv", ".json", ".txt", ".py") or \
                        path.name == "rider.json":
                    yield kind, path.relative_to(folder), path.read_bytes()


def split(content, out):
    """What is built in (name: bytes), and the bundles (name: list of (kind, asset, file, bytes))."""
    game, bundles, named = {}, {}, {}
    for kind, path, data in find_content(content, out):
        if kind == "texts":
            continue  # tables of texts have a step of their own
        if kind in ("scenes", "templates"):  # found by name alone, in any folder
            other = named.setdefault((kind, path.stem), path)
            if other != path:
                raise cells.Slip(f"{kind}/{other} and {kind}/{path} have one name")
        if len(path.parts) > 1 and "-" in path.parts[0]:
            asset = path.relative_to(path.parts[0]).with_suffix("").as_posix()
            bundles.setdefault(path.parts[0], []).append((KINDS[kind], asset, f"{kind}/{path}", data))
        else:
            game[f"{kind}/{path.as_posix()}"] = data
    for path in [content / "theme.xml", content / "settings.json",
                 *sorted(content.glob("clips/*.xml")), *sorted(content.glob("pieces/*.xml"))]:
        game[path.relative_to(content).as_posix()] = path.read_bytes()
    for path in sorted((out / "maps").glob("*.xml")):
        game[f"maps/{path.name}"] = path.read_bytes()
    for path in sorted((out / "texts").glob("*minimal*")):
        game[f"texts/{path.name}"] = path.read_bytes()
    game["store.json"] = make_wares(out)
    for font, folder in FONTS.items():
        game[f"fonts/{font}"] = (FONT_FOLDER / folder / font).read_bytes()
    return game, bundles


def make_wares(out):
    """What the stand-in for the platform's store sells: each product with its price, and the ids of its texts."""
    wares = {}
    for package in json.loads((out / "pack/iap_packages.json").read_text()):
        properties = package["properties"]
        wares[package["content"]["store_id"]] = {"price": properties["Proposed_Prize"],
                                                 "title": properties["Title"], "text": properties["Text"]}
    return json.dumps(wares, indent=1, sort_keys=True).encode()


def read_needs(content):
    path = content / "bundles.json"
    return json.loads(path.read_text()) if path.exists() else {}


def make_bundles(bundles, needs):
    """Every bundle in both variants: (name, variant): bytes."""
    made = {}
    for name, assets in sorted(bundles.items()):
        for variant in ("hd", "sd"):
            index = {"assets": [{"name": asset, "kind": kind, "file": file}
                                for kind, asset, file, _ in assets],
                     "needs": needs.get(name, []), "halfSize": variant == "sd"}
            entries = {file: data for _, _, file, data in assets}
            entries["index.json"] = json.dumps(index, indent=1).encode()
            made[name, variant] = pack(entries)
    return made


def describe(label, path, data, mime=""):
    digest = hashlib.md5(data).hexdigest()
    return {"label": label, "path": path, "version": int(digest[:7], 16), "size": len(data),
            "checksum": digest, "updated": RELEASED, "mime": mime}


def make(content, out):
    game, bundles = split(content, out)
    folder = out / "game"
    for path in sorted(folder.rglob("*")) if folder.exists() else ():
        if path.is_file() and path.relative_to(folder).as_posix() not in game:
            path.unlink()
    for name, data in game.items():
        write(folder / name, data)

    shutil.rmtree(out / "bundles", ignore_errors=True)
    needs = read_needs(content)
    files, cache = [], {}
    manifest = {}
    for (name, variant), data in make_bundles(bundles, needs).items():
        path = f"bundles/{name}.{variant}"
        write(out / path, data)
        files.append(describe(f"{name}-Android_{variant}", path, data, variant))
        manifest[name] = manifest[f"{name}.{variant}"] = needs.get(name, [])
        if variant == "hd":
            cache[f"{name}.{variant}"] = (data, files[-1])
    data = json.dumps({"bundles": manifest}, indent=1, sort_keys=True).encode()
    write(out / "bundles/Android", data)
    files.append(describe("Android", "bundles/Android", data))
    cache["Android"] = (data, files[-1])
    for path in sorted([*(out / "tables").glob("*.json"), *(out / "texts").glob("*"),
                        *(out / "networks").glob("*")]):
        if path.is_file() and "minimal" not in path.name:
            files.append(describe(path.stem, path.relative_to(out).as_posix(), path.read_bytes()))
            cache[path.stem] = (path.read_bytes(), files[-1])
    # Other games to advertise: the game asks for them in the menu.
    for path in sorted((content / "promotions").glob("*")):
        write(out / "promotions" / path.name, path.read_bytes())
        files.append(describe(path.stem, f"promotions/{path.name}", path.read_bytes()))
    logos = out / "pictures" / f"{CLAN_LOGOS}.png"
    files.append(describe(CLAN_LOGOS, f"pictures/{logos.name}", logos.read_bytes(), "image/png") |
                 {"properties": CLAN_LOGO_GRID})
    write(out / "files.json", json.dumps(files, indent=1).encode())
    write_first_start(out, cache)


def write_first_start(out, cache):
    """What is in the packs counts as downloaded, so their history must have the backend's versions."""
    packs = {"files": {}, "environments": {}}
    history = {}
    for name, (data, file) in sorted(cache.items()):
        environment = name.startswith("environment-")
        packs["environments" if environment else "files"][name] = data
        if not environment:
            history[name] = {"date": RELEASED_TICKS, "size": len(data), "version": file["version"],
                             "checksum": file["checksum"]}
    packs["files"]["FilesHistory.dat"] = json.dumps(history, indent=1).encode()
    for name, entries in packs.items():
        write(out / f"first-start/{name}.zip", pack(entries))
