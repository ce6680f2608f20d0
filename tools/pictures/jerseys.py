"""Draws the jerseys that teams wear."""
import cells
from pictures import svg

PATTERNS = {number: name for name, number in cells.WORDS["pattern"].items()}


class Jersey:
    """Three colours and a pattern, as a row of the table of jerseys has them."""

    def __init__(self, row):
        self.number = row["id"]
        self.first, self.second, self.third = (f"#{row[f'color{number}'].upper()}" for number in (1, 2, 3))
        self.pattern = PATTERNS[row["pattern_id"]]


def draw(kit, pattern, first, second, third):
    return svg.picture(128, 128, kit.draw("jersey/body", first), kit.draw(f"jersey/{pattern}", second),
                       kit.draw("jersey/trim", third), kit.draw("jersey/shade"))


def make(kit, jerseys):
    for jersey in jerseys:
        yield jersey.number, draw(kit, jersey.pattern, jersey.first, jersey.second, jersey.third)
