"""Draws what lies behind the icon of an action: the higher its level, the warmer the ground."""
from pictures import svg
from pictures.svg import path, rect

# Two levels share a colour, and the second one of them is lighter.
COLOURS = ("#3F63E0", "#0B857A", "#7C52E8", "#B01F45", "#D9941A")


def ground(level):
    colour = svg.mix(COLOURS[(level - 1) // 2], "#FFFFFF", 0.12 * ((level - 1) % 2))
    dark, light = svg.mix(colour, "#11172A", 0.3), svg.mix(colour, "#FFFFFF", 0.25)
    return svg.picture(112, 166, svg.shade("g", light, dark, (0, 0), (0, 166)), rect(0, 0, 112, 166, "url(#g)"),
                       path("M62 0 L90 0 L62 166 L34 166 Z", "#FFFFFF", 0.1))


def make_grounds():
    for level in range(1, 2 * len(COLOURS) + 1):
        yield str(level), ground(level)
