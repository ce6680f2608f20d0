"""The six rarities and their colours, as everything that can be collected wears them."""
from typing import NamedTuple


class Rarity(NamedTuple):
    name: str
    light: str
    mid: str
    dark: str
    ground: str
    plate: str
    text: str


RARITIES = (
    Rarity("Bronze", "#F6C6A0", "#C47A45", "#7C431F", "#B56A38", "#F8DCC6", "#11172A"),
    Rarity("Silver", "#FFFFFF", "#AAB6CB", "#64718C", "#93A1BA", "#EDF1F8", "#11172A"),
    Rarity("Gold", "#FFF0B8", "#F2B52B", "#9C6400", "#E9A51E", "#FFF0C4", "#11172A"),
    Rarity("Platinum", "#F0FFFB", "#7FCDBE", "#2F7467", "#59B3A2", "#DDF6F0", "#11172A"),
    Rarity("Diamond", "#E4F5FF", "#4FB0FF", "#1A56B8", "#3E96F0", "#DCEFFF", "#11172A"),
    Rarity("Master", "#FFF3B0", "#D9A62E", "#6B4700", "#453263", "#2A1F42", "#FFE861"),
)
