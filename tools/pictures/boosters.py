"""Draws what riders can drink for a little help: a bottle for each kind of booster."""
from pictures import svg
from pictures.svg import circle, line, path, rect

INK, CHALK = "#11172A", "#F8F9FD"

# Colour of the bottle, and what is printed on it, around (0, 0).
KINDS = (
    # Cannonball
    ("#D42A55", (circle(6, 4, 21, INK), circle(-1, -3, 6, "#8796B4"), line("M-34 -8 L-22 -5 M-36 8 L-24 8 M-32 22 L-20 19", CHALK, 6))),
    # Team spirit
    ("#FF6A2B", (path("M0 26 Q-32 4 -28 -12 Q-22 -28 -6 -20 L0 -14 L6 -20 Q22 -28 28 -12 Q32 4 0 26 Z", CHALK),)),
    # Full formation
    ("#43517F", (circle(0, 4, 24, CHALK), rect(-5, -30, 10, 9, CHALK, 2), line("M0 -10 L0 4 L10 10", INK, 6))),
    # Mountain dancer
    ("#7C52E8", (path("M-32 24 L-6 -24 L8 0 L14 -8 L34 24 Z", CHALK), path("M-6 -24 L8 0 L2 4 L-8 -4 L-16 -6 Z", "#B9A2F6"))),
    # Downhill shark
    ("#12B5A6", (path("M-26 18 Q-20 -22 26 -28 Q10 -8 18 18 Z", INK), line("M-34 24 Q-24 14 -14 24 T6 24 T26 24 L34 22", CHALK, 6))),
    # Light gear
    ("#3F63E0", (*(svg.place(rect(-5, -30, 10, 14, CHALK, 2), turn=45 * tooth) for tooth in range(8)), circle(0, 0, 22, CHALK),
                 circle(0, 0, 9, "#3F63E0"))),
    # Bad luck
    ("#222B4A", ('<circle cx="0" cy="-2" r="22" fill="none" stroke="#F8F9FD" stroke-width="8"/>',
                 path("M-30 22 Q0 12 30 22 L30 28 L-30 28 Z", CHALK), line("M-8 -10 L8 6 M8 -10 L-8 6", "#FFCE4C", 6))),
    # Marshal
    ("#F0C738", (path("M-34 -14 L10 -14 Q30 -14 30 6 Q30 24 12 24 Q-4 24 -6 6 L-34 2 Z", INK), circle(12, 5, 7, "#F0C738"),
                 line("M-20 -24 L-24 -32 M-6 -24 L-6 -34 M8 -24 L12 -32", INK, 5))),
    # Allies
    ("#2FBF71", (circle(-15, -10, 10, CHALK), circle(15, -10, 10, CHALK), path("M-32 24 Q-32 4 -15 4 Q-4 4 0 12 Q4 4 15 4 Q32 4 32 24 Z", CHALK))),
)


def draw(colour, symbol):
    dark = svg.mix(colour, INK, 0.3)
    return svg.picture(128, 128, rect(50, 2, 28, 16, "#E8EDF9", 6), path("M38 18 L90 18 Q94 18 94 24 L94 32 L34 32 L34 24 Q34 18 38 18 Z", CHALK),
                       path("M26 34 L102 34 Q108 34 108 42 L108 112 Q108 124 96 124 L32 124 Q20 124 20 112 L20 42 Q20 34 26 34 Z", dark),
                       path("M26 34 L84 34 L84 124 L32 124 Q20 124 20 112 L20 42 Q20 34 26 34 Z", colour),
                       path("M30 42 L38 42 L38 114 Q30 114 30 106 Z", "#FFFFFF", 0.3), svg.place("\n".join(symbol), 64, 80))


def make():
    for number, (colour, symbol) in enumerate(KINDS, 1):
        yield str(number), draw(colour, symbol)
