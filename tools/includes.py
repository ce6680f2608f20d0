"""Lists the sources that include a folder which they may not: `python3 tools/includes.py`.

A folder may include those that CMakeLists.txt lists before it. Of the later ones it may include only the
headers that say so in their first line: declarations and plain records, which don't include any screen,
widget or inner part of a feature.

A race asks nothing but its setup. So of other folders its engine may include only what RACE_KNOWS lists.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
OPEN_TO_ALL = "#pragma once // open to all folders"
RACE_KNOWS = """
    base/Errors.h base/Find.h base/Log.h base/Random.h base/Sorting.h
    data/CareerTables.h data/CyclistActions.h data/EventTables.h data/Kinds.h data/RaceTables.h
    data/RankingRules.h data/RiderTables.h data/SkillRules.h data/StageMaps.h
    engine/Geometry.h runtime/Globals.h
""".split()


def folders():
    """Every folder with its place in the list."""
    listed = re.findall(r"kwy_library\((\w[\w/]*)|foreach\(folder(.*?)\)", (ROOT / "CMakeLists.txt").read_text(), re.S)
    return {name: place for place, name in enumerate(" ".join(one or many for one, many in listed).split())}


def folder_of(path, known):
    while path and path not in known:
        path = path.rpartition("/")[0]
    return path


def open_to_all(header):
    file = ROOT / "src" / header
    return file.exists() and file.read_text().startswith(OPEN_TO_ALL)


def mistakes():
    known = folders()
    for source in sorted((ROOT / "src").rglob("*.[hc]*")):
        name = source.relative_to(ROOT / "src").as_posix()
        own = folder_of(name, known)
        for number, line in enumerate(source.read_text().splitlines(), 1):
            header = re.match(r'#include "([^"]+)"', line)
            other = header and folder_of(header[1], known)
            if other and known[other] > known[own] and not open_to_all(header[1]):
                yield f"src/{name}:{number}: {own} may not include {header[1]}, whose folder is listed later"
            elif own == "race/engine" and other not in (None, own) and header[1] not in RACE_KNOWS:
                yield f"src/{name}:{number}: {own} may not include {header[1]}: a race asks nothing but its setup"


if __name__ == "__main__":
    found = list(mistakes())
    print("\n".join(found), end="\n" if found else "")
    sys.exit(bool(found))
