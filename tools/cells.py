"""Reads the CSV files that people write by hand, for all steps.

A heading says what its column holds, and in brackets how the game calls the column if it has another name:
"rarity (league)". Kinds of things are words there, and numbers in the game: see WORDS.

A mistake is reported with its place, whatever it breaks later on:

    content/tables/cyclists.csv, line 15, column age, "old": is no whole number
"""
import csv

EMPTY = '""'  # a text that is empty on purpose


def numbered(words, first=1):
    return {word: str(number) for number, word in enumerate(words.split(", "), first)}


# The words of a column and the game's number for each. The last word of the heading chooses them: "rider rarity" has
# those of "rarity". A cell may hold several, with commas.
WORDS = {
    "speciality": numbered("sprinter, baroudeur, rouleur, climber, puncheur, time trialist, domestique, lead-out"),
    "rarity": numbered("bronze, silver, gold, platinum, diamond, master"),
    "weather": numbered("sun, fog, rain, snow"),
    "rules": numbered("velmarre, ostrana, brenzia", 0),  # of each land: what a place counts
    "road": numbered("any, mountain, flat", 0),
    "pattern": numbered("band, slash, ridge"),
    "wheel": numbered("free, golden"),
    "extra": numbered("cash, coins, frame, handlebar, pedal, shifter, wheel, dancer, shark, flat tire", 0),
    "bonus": numbered("coins, cash, bike parts", 0),
    "weekday": numbered("Monday, Tuesday, Wednesday, Thursday, Friday, Saturday, Sunday", 0),
    "moment": numbered("screen left, start, race, start or race, purchase, lesson, level", 0),
    "lesson": numbered("duel") | numbered("clan, clan lost, career", 3),
    "side": {"left": "0", "right": "4"},
}


class Slip(Exception):
    """A mistake in a file, with its place."""


class Cell(str):
    """A text that remembers its place, and so do its pieces."""

    def __new__(cls, text, place):
        cell = super().__new__(cls, text)
        cell.place = place
        return cell

    def __int__(self):
        return self._read(int, "is no whole number")

    def __float__(self):
        return self._read(float, "is no number")

    def _read(self, kind, complaint):
        try:
            return kind(str(self))
        except ValueError:
            raise Slip(f'{self.place}, "{self}": {complaint}') from None

    def split(self, *arguments, **named):
        return [Cell(piece, self.place) for piece in super().split(*arguments, **named)]

    def rsplit(self, *arguments, **named):
        return [Cell(piece, self.place) for piece in super().rsplit(*arguments, **named)]

    def choose(self, choices):
        """What the word stands for among the choices."""
        if self not in choices:
            raise Slip(f'{self.place}, "{self}": must be one of {", ".join(choices)}')
        return choices[self]


class Column:
    def __init__(self, heading):
        meaning, _, name = heading.partition(" (")
        self.heading, self.name = heading, name.removesuffix(")") or meaning
        self.words = WORDS.get(meaning.split(" ")[-1])

    def read(self, text, where):
        cell = Cell("" if text == EMPTY else text, f"{where}, column {self.heading}")
        if cell and self.words:
            return Cell(",".join(word.choose(self.words) for word in cell.split(",")), cell.place)
        return cell


class Row(dict):
    """The cells of one line by the game's names of their columns, without the empty ones."""

    last = None  # the cell that was read last, in any file: the likely cause of an error

    def __init__(self, where, columns, cells):
        super().__init__({column.name: column.read(cell, where) for column, cell in zip(columns, cells) if cell})
        self.where = where

    def __getitem__(self, column):
        if column not in self:
            raise Slip(f"{self.where}: the column {column} is empty")
        Row.last = super().__getitem__(column)
        return Row.last

    def get(self, column, absent=None):
        return self[column] if column in self else absent

    def pop(self, column):
        cell = self[column]
        del self[column]
        return cell


def read(path):
    with open(path, encoding="utf-8", newline="") as file:
        lines = csv.reader(file, strict=True)
        columns = [Column(heading) for heading in next(lines)]
        rows = []
        begin = lines.line_num + 1
        for cells in lines:
            if len(cells) > len(columns):
                raise Slip(f"{path}, line {begin}: {len(cells)} cells for {len(columns)} columns. "
                           "A text with a comma needs quotation marks")
            if cells:
                rows.append(Row(f"{path}, line {begin}", columns, cells))
            begin = lines.line_num + 1
    return rows


def explain(error):
    """For all other errors: the cell that was read last is the likely cause."""
    what = f"there is no {error}" if isinstance(error, KeyError) else f"{type(error).__name__}: {error}"
    return f"{Row.last.place}?: {what}" if Row.last is not None else what
