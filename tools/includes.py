"""Says which sources include what lies below them in the house: `python3 tools/includes.py`.

CMakeLists.txt lists the folders from the ground up. A folder may include those above it in that list, never
those below, but for the light headers that are open to all: declarations without anything behind them.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
OPEN_TO_ALL = {
    "app/hub/KWYScreenManager.h", "app/hub/MainHUD.h", "app/hub/MainScreen.h",
    "race/engine/StageResults.h", "rewards/GrantRewards.h", "tutorial/TutorialController.h",
}
# Rules of the player, the team and the career ask each other, and meet in plain records.
RECORDS = {"data", "player", "team", "career", "integration"}


def folders():
    """Every folder with its place in the house."""
    listed = re.findall(r"kwy_library\((\w[\w/]*)|foreach\(folder(.*?)\)", (ROOT / "CMakeLists.txt").read_text(), re.S)
    return {name: place for place, name in enumerate(" ".join(one or many for one, many in listed).split())}


def folder_of(path, known):
    while path and path not in known:
        path = path.rpartition("/")[0]
    return path


def mistakes():
    known = folders()
    for source in sorted((ROOT / "src").rglob("*.[hc]*")):
        name = source.relative_to(ROOT / "src").as_posix()
        own = folder_of(name, known)
        for number, line in enumerate(source.read_text().splitlines(), 1):
            header = re.match(r'#include "([^"]+)"', line)
            other = header and folder_of(header[1], known)
            if (other and known[other] > known[own] and header[1] not in OPEN_TO_ALL
                    and not {own, other} <= RECORDS):
                yield f"src/{name}:{number}: {own} may not include {header[1]}, which stands below it"


if __name__ == "__main__":
    found = list(mistakes())
    print("\n".join(found), end="\n" if found else "")
    sys.exit(bool(found))
