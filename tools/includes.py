"""Says which sources include what lies above them in the house: `python3 tools/includes.py`.

CMakeLists.txt lists the folders from the ground up. A folder may include those that lie below it, never
those above, but for the light headers that say so in their first line: declarations and plain records,
which make nobody include a screen, a widget or another feature's inner life.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
OPEN_TO_ALL = "#pragma once // open to all folders"


def folders():
    """Every folder with its place in the house."""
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
                yield f"src/{name}:{number}: {own} may not include {header[1]}, which lies above it"


if __name__ == "__main__":
    found = list(mistakes())
    print("\n".join(found), end="\n" if found else "")
    sys.exit(bool(found))
