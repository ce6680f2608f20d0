"""Reads the CSV files that people write by hand, for all steps.

A mistake in one of them is reported with its place, whatever it breaks later on:

    content/tables/cyclists.csv, line 15, column speciality, "9": no such key
"""
import csv

EMPTY = '""'  # a text that is empty on purpose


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


class Row(dict):
    """The cells of one line by column, without the empty ones."""

    last = None  # the cell that was read last, in any file: the likely cause of an error

    def __init__(self, path, line, cells):
        super().__init__({column: Cell("" if cell == EMPTY else cell, f"{path}, line {line}, column {column}")
                          for column, cell in cells.items() if cell})
        self.where = f"{path}, line {line}"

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
        columns = next(lines)
        rows = []
        begin = lines.line_num + 1
        for cells in lines:
            if len(cells) > len(columns):
                raise Slip(f"{path}, line {begin}: {len(cells)} cells for {len(columns)} columns. "
                           "A text with a comma needs quotation marks")
            if cells:
                rows.append(Row(path, begin, dict(zip(columns, cells))))
            begin = lines.line_num + 1
    return rows


def explain(error):
    """For all other errors: the cell that was read last is the likely cause."""
    what = f"there is no {error}" if isinstance(error, KeyError) else f"{type(error).__name__}: {error}"
    return f'{Row.last.place}, "{Row.last}"?: {what}' if Row.last is not None else what
