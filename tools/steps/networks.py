"""Writes the networks by which computer leaders choose their actions: OUT/networks, one file a plan.

content/networks/leaders.csv has a row for each action and a column for each plan. A cell holds how much
the leader likes the action in general, then what each fact of the race adds when it is fully true:

    3, group -8, distance 1.5       gladly in the peloton, not in a breakaway, more so far from the gate

The file is laid out as the tool for training networks writes it; the game reads four of its lines.
"""
from pathlib import Path

import cells

# In the order of the game's inputs and outputs.
FACTS = ("stage", "energy", "group", "all slipstream", "gap to first", "gap to next", "gap to peloton",
         "helpers", "in range", "finish", "distance", "interest", "rival attacks", "rival distance",
         "rival action", "rival tradeoff")
ACTIONS = ("try to finish", "await next group", "match pace", "reach front", "share effort", "slipstream",
           "create train", "attack with train", "sprint behind someone", "follow escape",
           "follow with team", "try escape", "give all")
LABEL = "kwy2016_static_cyclist_strategy_{}"


def read_cell(cell):
    bias, *links = cell.split(",")
    weights = {}
    for link in links:
        fact, weight = link.rsplit(maxsplit=1)
        weights[FACTS.index(fact.strip())] = float(weight)
    return float(bias), weights


def write_network(wishes):
    neurons = [read_cell(cell) for cell in wishes]
    used = sorted(set().union(*(weights for _, weights in neurons)))
    numbers = [number for bias, weights in neurons
               for number in (*(weights.get(fact, 0) for fact in used), bias)]
    lines = [""] * 28
    lines[12] = f"layers={len(ACTIONS)},{len(used)}"
    lines[18] = "weights=" + ",".join(f"{number:g}" for number in numbers)
    lines[26] = "exampleInput v1"
    lines[27] = ",".join(str(fact) if fact in used else "-1" for fact in range(len(FACTS)))
    return "\n".join(lines) + "\n"


def make(content: Path, out: Path):
    rows = cells.read(content / "networks" / "leaders.csv")
    if tuple(row["action"] for row in rows) != ACTIONS:
        raise ValueError(f"leaders.csv: the actions must be {', '.join(ACTIONS)}")
    folder = out / "networks"
    folder.mkdir(parents=True, exist_ok=True)
    for plan in rows[0]:
        if plan != "action":
            text = write_network([row[plan] for row in rows])
            (folder / f"{LABEL.format(plan)}.eg").write_text(text, encoding="ascii")
