#!/usr/bin/env python3
"""Makes all content that the game and its local backend read: tables, texts, pictures, bundles.

    pack.py CONTENT OUT

The same content gives the same bytes, so that players download again only what has changed.
"""
import importlib
import sys
import traceback
from pathlib import Path

import cells

# Later steps read what earlier ones have written.
STEPS = ("tables", "items", "stages", "dated", "texts", "pictures", "sounds", "networks", "backend",
         "bundles")


def main():
    content, out = Path(sys.argv[1]), Path(sys.argv[2])
    out.mkdir(parents=True, exist_ok=True)
    for step in STEPS:
        try:
            importlib.import_module(f"steps.{step}").make(content, out)
        except cells.Slip as slip:
            sys.exit(f"{step}: {slip}")
        except Exception as error:
            traceback.print_exc()
            sys.exit(f"{step}: {cells.explain(error)}")


if __name__ == "__main__":
    main()
