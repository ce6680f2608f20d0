"""Writes the table of all texts in all languages, and the small one that is built into the game.

A text is one line in one of the files of content/texts, with all its translations. Where one is missing,
the text stays English. Placeholders like {1} and capitals must be the same in every language.
"""
import json
import re
from pathlib import Path

import cells

LANGUAGES = ("Danish", "French", "German", "Italian", "Norwegian", "Polish", "Portuguese", "Spanish", "Dutch")
PLACEHOLDER = re.compile(r"{\d}")


def read_greetings(content):
    """The messages when a rider joins: those of his speciality, in turn."""
    lines = cells.read(content / "texts" / "greetings.csv")
    for rider in cells.read(content / "tables" / "cyclists.csv"):
        fitting = [line for line in lines if line["speciality"] == rider["speciality"]]
        yield f"ID_PACK_REWARD_CYCLIST_{rider['cyclist_id']}", fitting[int(rider["cyclist_id"]) % len(fitting)]


def read_texts(content):
    texts = {}
    for path in sorted((content / "texts").glob("*.csv")):
        for row in cells.read(path) if path.stem != "greetings" else ():
            if row["id"] in texts:
                raise cells.Slip(f"{row.where}: {row['id']} is there twice")
            texts[row["id"]] = row
    return texts | dict(read_greetings(content))


def translated(text_id, row, language):
    english, text = row["English"], row.get(language, row["English"])
    if sorted(PLACEHOLDER.findall(text)) != sorted(PLACEHOLDER.findall(english)):
        raise cells.Slip(f"{text.place}: {text_id} has other placeholders than the English text")
    # Most buttons and headings have capitals only if their texts do. A single letter doesn't count.
    if len(text) != 1 and text.isupper() != english.isupper():
        raise cells.Slip(f"{text.place}: {text_id} is not written in capitals like the English text")
    return text


def write(path, rows):
    path.write_text(json.dumps(rows, ensure_ascii=False, separators=(",", ":")), encoding="utf-8")


def make(content: Path, out: Path):
    rows = {text_id: {"id": text_id, "ENGLISH": row["English"]}
            | {language.upper(): translated(text_id, row, language) for language in LANGUAGES}
            for text_id, row in sorted(read_texts(content).items())}
    minimal = (content / "texts" / "minimal.txt").read_text(encoding="utf-8").split()
    target = out / "texts"
    target.mkdir(parents=True, exist_ok=True)
    write(target / "kwy2016_localization.json", list(rows.values()))
    write(target / "kwy2016_minimal_localization.json", [rows[text_id] for text_id in minimal])
