"""The figures that several tables are made from, in one file: content/tables/balance.json."""
import json


def read(content):
    return json.loads((content / "tables" / "balance.json").read_text(encoding="utf-8"))
