"""Writes the rules of the tables whose rows follow the calendar: OUT/dated/NAME.json.

The local backend makes the rows for a day from them:

    {"table": "kwy2016_static_weekly_events",
     "first": "2018-08-13",  midnight (UTC) at which period 0 began
     "days": 7,              length of a period
     "before": 1,            past periods that the table still holds, for rewards not yet claimed
     "after": 1,             coming periods that it already holds
     "dates": ["date_begin", "date_end"],
     "turns": [[{"event_id": "{n}", "date_begin": "0", "date_end": "7", ...}, ...], ...]}

Period n holds the rows of turn n modulo the number of turns. In every cell "{n}" becomes the
period's number and "{address}" the backend's own address. A cell of a "dates" column counts days
from the period's start. So ids and dates follow from the day alone, grow, and survive a restart.

content/tables/dated/calendar.csv has a line for each such table, NAME.csv the rows. Its column
"turn" counts from 0; a row of turn "all" gives what the other rows leave empty. Without such a file
the module tools/tables/NAME.py makes them: its `turns(balance)`.
"""
import importlib
import json
from pathlib import Path

import cells
from steps import tables
from tables import balance


def read_turns(path):
    shared, turns = {}, []
    for row in cells.read(path):
        turn = row.pop("turn")
        if turn == "all":
            shared = row
            continue
        while len(turns) <= int(turn):
            turns.append([])
        turns[int(turn)].append(shared | row)
    return turns


def find_turns(source, name, figures):
    path = source / f"{name}.csv"
    return read_turns(path) if path.exists() else importlib.import_module(f"tables.{name}").turns(figures)


def make(content: Path, out: Path):
    figures = balance.read(content)
    source, target = content / "tables" / "dated", out / "dated"
    target.mkdir(parents=True, exist_ok=True)
    for line in cells.read(source / "calendar.csv"):
        name = line["table"]
        rule = {
            "table": tables.label(name),
            "first": line["first"],
            "days": int(line["days"]),
            "before": int(line["before"]),
            "after": int(line["after"]),
            "dates": line["dates"].split() if "dates" in line else [],
            "turns": find_turns(source, name, figures),
        }
        text = json.dumps(rule, ensure_ascii=False, indent=1)
        (target / f"{name}.json").write_text(text, encoding="utf-8")
