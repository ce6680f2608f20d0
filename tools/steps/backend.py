"""Writes what only the local backend reads: OUT/backend.

- profiles.json: how new profiles begin, by the label of their template. Everybody owns the first upgrade
  slot of each kind, whatever the catalogue calls it.
- boards.json: the leaderboards that are always there.
"""
import json
from pathlib import Path


def read_first_slots(out):
    path = out / "pack" / "items.json"
    items = json.loads(path.read_text(encoding="utf-8")) if path.exists() else []
    return [item["label"] for item in items
            if item["label"].startswith("Slot_") and int(item["properties"]["slot"]) == 1]


def make(content: Path, out: Path):
    source, target = content / "backend", out / "backend"
    target.mkdir(parents=True, exist_ok=True)
    templates = json.loads((source / "profiles.json").read_text(encoding="utf-8"))
    for template in templates.values():
        template["items"].update({label: 1 for label in read_first_slots(out)})
    (target / "profiles.json").write_text(json.dumps(templates, indent=1), encoding="utf-8")
    (target / "boards.json").write_bytes((source / "boards.json").read_bytes())
