"""Writes the table of all texts in all languages, and the small one that is built into the game.

English.csv and parts/ hold every text. A translation stands in the file of its language or, in a file
of parts/, in the column with its name. The other languages may lack some, which then stay English.
Placeholders like {1} and capitals must be the same in every language.
"""
import json
import re
from pathlib import Path

import cells

LANGUAGES = ("Danish", "French", "German", "Italian", "Norwegian", "Polish", "Portuguese", "Spanish", "Dutch")
PLACEHOLDER = re.compile(r"{\d}")


def read_texts(path, column="text"):
    texts = {}
    for row in cells.read(path):
        if row["id"] in texts:
            raise cells.Slip(f"{row.where}: {row['id']} is there twice")
        if column == "text" or column in row:
            texts[row["id"]] = row[column]
    return texts


def read_greetings(content, column="text"):
    """What is said when a rider joins: the lines of the speciality, in turn."""
    lines = cells.read(content / "texts" / "greetings.csv")
    for rider in cells.read(content / "tables" / "cyclists.csv"):
        fitting = [line[column] for line in lines if line["speciality"] == rider["speciality"]]
        yield f"ID_PACK_REWARD_CYCLIST_{rider['cyclist_id']}", fitting[int(rider["cyclist_id"]) % len(fitting)]


def read_english(content):
    texts = read_texts(content / "texts" / "English.csv")
    for path in sorted((content / "texts" / "parts").glob("*.csv")):
        part = read_texts(path)
        assert not texts.keys() & part.keys(), f"{path.name} repeats {sorted(texts.keys() & part.keys())}"
        texts |= part
    return texts | dict(read_greetings(content))


def read_translation(content, language, english):
    path = content / "texts" / f"{language}.csv"
    texts = read_texts(path) if path.exists() else {}
    for part in sorted((content / "texts" / "parts").glob("*.csv")):
        texts |= read_texts(part, language)
    texts |= dict(read_greetings(content, language))
    for text_id, text in texts.items():
        assert text_id in english, f"{path.name}: {text_id} has no English text"
        assert sorted(PLACEHOLDER.findall(text)) == sorted(PLACEHOLDER.findall(english[text_id])), \
            f"{path.name}: {text_id} has other placeholders than the English text"
        # Buttons and headings get their capitals here and nowhere else. A letter alone is neither.
        assert len(text) == 1 or text.isupper() == english[text_id].isupper(), \
            f"{path.name}: {text_id} is not written in capitals like the English text"
    return texts


def write(path, rows):
    path.write_text(json.dumps(rows, ensure_ascii=False, separators=(",", ":")), encoding="utf-8")


def make(content: Path, out: Path):
    english = read_english(content)
    translations = {language.upper(): read_translation(content, language, english) for language in LANGUAGES}
    rows = {text_id: {"id": text_id, "ENGLISH": text}
            | {language: texts.get(text_id, text) for language, texts in translations.items()}
            for text_id, text in sorted(english.items())}
    minimal = (content / "texts" / "minimal.txt").read_text(encoding="utf-8").split()
    target = out / "texts"
    target.mkdir(parents=True, exist_ok=True)
    write(target / "kwy2016_localization.json", list(rows.values()))
    write(target / "kwy2016_minimal_localization.json", [rows[text_id] for text_id in minimal])
