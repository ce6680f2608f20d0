"""Draws the flags of the world from stripes, crosses and stars, simple enough to be read at 40 units."""
import math

from pictures import svg
from pictures.svg import circle, line, path, polygon, rect, ring

WIDTH, HEIGHT = 90, 60  # in which the flags are drawn
SIZE, EDGE = (124, 84), 4

WHITE, BLACK, RED, MAROON = "#F8F9FD", "#11172A", "#D7303E", "#8E1233"
BLUE, NAVY, SKY = "#2C50B4", "#1D2F6F", "#4FA3E3"
GREEN, DARK_GREEN, YELLOW, ORANGE = "#23954F", "#0F6E3F", "#FFCE4C", "#FF8A2B"


def split(colours, shares, length):
    """Stripes of a flag as (start, length, colour)."""
    shares = shares or [1] * len(colours)
    start = 0
    for colour, share in zip(colours, shares):
        size = length * share / sum(shares)
        yield start, size, colour
        start += size


def across(*colours, shares=None):
    return "\n".join(rect(0, start, WIDTH, size, colour) for start, size, colour in split(colours, shares, HEIGHT))


def upright(*colours, shares=None):
    return "\n".join(rect(start, 0, size, HEIGHT, colour) for start, size, colour in split(colours, shares, WIDTH))


def cross(field, colour, inner=None):
    """The cross of the north stands left of the middle."""
    shapes = [across(field)]
    for tone, width in ((colour, 14), (inner, 7)):
        if tone:
            shapes += [rect(32 - width / 2, 0, width, HEIGHT, tone), rect(0, 30 - width / 2, WIDTH, width, tone)]
    return "\n".join(shapes)


def plus(x, y, size, width, colour):
    return "\n".join((rect(x - size / 2, y - width / 2, size, width, colour),
                      rect(x - width / 2, y - size / 2, width, size, colour)))


def star(x, y, radius, colour, points=5, inner=0.4, turn=0):
    corners = []
    for corner in range(2 * points):
        angle = math.radians(turn - 90 + 180 * corner / points)
        reach = radius if corner % 2 == 0 else radius * inner
        corners.append((round(x + reach * math.cos(angle), 2), round(y + reach * math.sin(angle), 2)))
    return polygon(corners, colour)


def crescent(x, y, radius, colour, back):
    return circle(x, y, radius, colour) + "\n" + circle(x + radius * 0.32, y, radius * 0.78, back)


def wedge(colour, reach=45):
    return path(f"M0 0 L{reach} 30 L0 60 Z", colour)


def shield(x, y, size, colour, edge=WHITE):
    """A coat of arms at the size of a fingernail."""
    def outline(half):
        return (f"M{x - half:g} {y - half:g} L{x + half:g} {y - half:g} L{x + half:g} {y + half * 0.2:g}"
                f" Q{x + half:g} {y + half:g} {x:g} {y + half * 1.4:g}"
                f" Q{x - half:g} {y + half:g} {x - half:g} {y + half * 0.2:g} Z")
    return path(outline(size), edge) + "\n" + path(outline(size - 2), colour)


def diagonals(width, height, thickness, colour):
    """From corner to corner; `thickness` is a share of the height."""
    x, y = width * thickness, height * thickness
    return path(f"M0 0 L{x:g} 0 L{width:g} {height - y:g} L{width:g} {height:g} L{width - x:g} {height:g} L0 {y:g} Z"
                f" M{width:g} 0 L{width:g} {y:g} L{x:g} {height:g} L0 {height:g} L0 {height - y:g} L{width - x:g} 0 Z",
                colour)


def union(width, height, back=NAVY):
    """The British crosses, as a whole flag or in the corner of others."""
    x, y, unit = width / 2, height / 2, height / 60
    return "\n".join((
        rect(0, 0, width, height, back),
        diagonals(width, height, 0.11, WHITE), diagonals(width, height, 0.045, RED),
        rect(0, y - unit * 10, width, unit * 20, WHITE), rect(x - unit * 10, 0, unit * 20, height, WHITE),
        rect(0, y - unit * 6, width, unit * 12, RED), rect(x - unit * 6, 0, unit * 12, height, RED)))


def southern_cross(colour, edge=None):
    places = ((68, 12, 5), (79, 25, 5), (68, 48, 6), (57, 28, 5), (73, 33, 3))
    return "\n".join(shape for x, y, size in places for shape in
                     ([star(x, y, size + 2, edge)] if edge else []) + [star(x, y, size, colour)])


def wheel(x, y, radius, colour, spokes):
    lines = " ".join(f"M{x} {y} L{x + radius * math.cos(math.tau * spoke / spokes):.2f}"
                     f" {y + radius * math.sin(math.tau * spoke / spokes):.2f}" for spoke in range(spokes))
    return ring(x, y, radius, colour, 1.8) + "\n" + line(lines, colour, 1)


def checks(x, y, size, colour, other):
    return rect(x, y, 4 * size, 4 * size, other) + "\n" + "\n".join(
        rect(x + column * size, y + row * size, size, size, colour)
        for row in range(4) for column in range(4) if (row + column) % 2 == 0)


def teeth(colour):
    points = [(0, 0), (24, 0)]
    for tooth in range(9):
        points += [(33, 60 * (tooth + 0.5) / 9), (24, 60 * (tooth + 1) / 9)]
    return polygon(points + [(0, 60)], colour)


def ring_of_stars(x, y, radius, size, colour, first, last, count):
    angles = (math.radians(first + (last - first) * number / (count - 1)) for number in range(count))
    return "\n".join(star(x + radius * math.cos(angle), y + radius * math.sin(angle), size, colour)
                     for angle in angles)


def bars(x, y, turn, broken):
    """Three short bars as in the corners of the flag of South Korea."""
    shapes = []
    for number in range(3):
        for start, size in ((-6, 5.4), (0.6, 5.4)) if number in broken else ((-6, 12),):
            shapes.append(rect(start, -4.5 + 3.5 * number, size, 2.3, BLACK))
    return svg.place("\n".join(shapes), x, y, turn=turn)


MAPLE = ("M45 10 L49 18 L54 15.5 L52 26 L58 20.5 L60 24 L66 23 L64 29 L67 31 L57 39 L58 43 L46.2 41.4"
         " L46.6 50 L43.4 50 L43.8 41.4 L32 43 L33 39 L23 31 L26 29 L24 23 L30 24 L32 20.5 L38 26 L36 15.5 L41 18 Z")
EAGLE = "M45 22 L48 25 L54 22 L53 35 L49 33 L48 39 L42 39 L41 33 L37 35 L36 22 L42 25 Z"

FLAGS = {
    "ANDORRA": (upright(BLUE, YELLOW, RED), shield(45, 28, 9, RED, ORANGE)),
    "AUSTRALIA": (across(NAVY), union(45, 30), star(22, 46, 8, WHITE, 7, 0.5), southern_cross(WHITE)),
    "AUSTRIA": (across(RED, WHITE, RED),),
    "AZERBAIJAN": (across(SKY, RED, GREEN), crescent(42, 30, 8, WHITE, RED), star(52, 30, 5, WHITE, 8, 0.5)),
    "BELARUS": (across(RED, GREEN, shares=(2, 1)), rect(0, 0, 13, 60, WHITE),
                *(polygon([(6.5, y), (11, y + 6), (6.5, y + 12), (2, y + 6)], RED) for y in (0, 12, 24, 36, 48))),
    "BELGIUM": (upright(BLACK, YELLOW, RED),),
    "BRAZIL": (across(GREEN), path("M45 6 L82 30 L45 54 L8 30 Z", YELLOW), circle(45, 30, 13, NAVY),
               line("M33 27 Q46 24 57 34", WHITE, 3, cap="butt")),
    "BULGARIA": (across(WHITE, GREEN, RED),),
    "CANADA": (upright(RED, WHITE, RED, shares=(1, 2, 1)), path(MAPLE, RED)),
    "CHILE": (across(WHITE, RED), rect(0, 0, 30, 30, BLUE), star(15, 15, 9, WHITE)),
    "CHINA": (across(RED), star(17, 18, 11, YELLOW), star(34, 7, 4, YELLOW, turn=20), star(41, 15, 4, YELLOW),
              star(41, 26, 4, YELLOW, turn=20), star(34, 34, 4, YELLOW)),
    "COLOMBIA": (across(YELLOW, BLUE, RED, shares=(2, 1, 1)),),
    "CROATIA": (across(RED, WHITE, BLUE), shield(45, 30, 12, WHITE, RED), checks(36, 21, 4.5, RED, WHITE)),
    "CUBA": (across(BLUE, WHITE, BLUE, WHITE, BLUE), wedge(RED), star(15, 30, 9, WHITE)),
    "CYPRUS": (across(WHITE), path("M28 28 L46 20 L66 14 L56 26 L46 33 L34 32 Z", ORANGE),
               line("M34 40 Q42 48 45 48 Q48 48 56 40", GREEN, 4)),
    "CZECH_REPUBLIC": (across(WHITE, RED), wedge(BLUE)),
    "NORTH_KOREA": (across(BLUE, WHITE, RED, WHITE, BLUE, shares=(3, 1, 10, 1, 3)), circle(32, 30, 13, WHITE),
                    star(32, 30, 12, RED)),
    "DENMARK": (cross(RED, WHITE),),
    "DOMINICAN_REPUBLIC": (across(BLUE, RED), rect(45, 0, 45, 30, RED), rect(45, 30, 45, 30, BLUE),
                           rect(38, 0, 14, 60, WHITE), rect(0, 23, 90, 14, WHITE), shield(45, 29, 5, GREEN, BLUE)),
    "ECUADOR": (across(YELLOW, BLUE, RED, shares=(2, 1, 1)), circle(45, 28, 10, ORANGE), circle(45, 28, 7, SKY),
                path("M39 31 L45 23 L51 31 Z", WHITE)),
    "EGYPT": (across(RED, WHITE, BLACK), path(EAGLE, "#D9A62E")),
    "ESTONIA": (across(BLUE, BLACK, WHITE),),
    "FINLAND": (cross(WHITE, BLUE),),
    "FRANCE": (upright(BLUE, WHITE, RED),),
    "GEORGIA": (across(WHITE), rect(39, 0, 12, 60, RED), rect(0, 24, 90, 12, RED),
                *(plus(x, y, 11, 4, RED) for x in (20, 70) for y in (12, 48))),
    "GERMANY": (across(BLACK, RED, YELLOW),),
    "GREECE": (across(*[BLUE, WHITE] * 4, BLUE), rect(0, 0, 33.4, 33.4, BLUE), rect(13.4, 0, 6.6, 33.4, WHITE),
               rect(0, 13.4, 33.4, 6.6, WHITE)),
    "HUNGARY": (across(RED, WHITE, GREEN),),
    "INDIA": (across(ORANGE, WHITE, GREEN), wheel(45, 30, 8, NAVY, 12)),
    "ITALY": (upright(GREEN, WHITE, RED),),
    "JAPAN": (across(WHITE), circle(45, 30, 17, RED)),
    "KAZAKHSTAN": (across(SKY), star(50, 26, 15, YELLOW, 16, 0.72), line("M9 6 L9 54", YELLOW, 4),
                   path("M30 36 Q50 56 70 36 Q60 42 50 42 Q40 42 30 36 Z", YELLOW)),
    "LATVIA": (across(MAROON, WHITE, MAROON, shares=(2, 1, 2)),),
    "LIECHTENSTEIN": (across(BLUE, RED), path("M14 20 L14 10 L19 14 L24 7 L29 14 L34 10 L34 20 Z", YELLOW)),
    "LITHUANIA": (across(YELLOW, GREEN, RED),),
    "LUXEMBOURG": (across(RED, WHITE, SKY),),
    "MEXICO": (upright(DARK_GREEN, WHITE, RED), line("M37 35 Q45 43 53 35", GREEN, 3.5), path(EAGLE, "#9C6400")),
    "MOLDOVA": (upright(BLUE, YELLOW, RED), path(EAGLE, "#9C6400"), shield(45, 29, 4.5, BLUE, RED)),
    "MOZAMBIQUE": (across(GREEN, WHITE, BLACK, WHITE, YELLOW, shares=(8, 1, 8, 1, 8)), wedge(RED, 40),
                   star(14, 30, 11, YELLOW), rect(9, 28, 10, 6, WHITE)),
    "NETHERLANDS": (across(RED, WHITE, BLUE),),
    "NEW_ZELAND": (across(NAVY), union(45, 30), southern_cross(RED, WHITE)),
    "NORWAY": (cross(RED, WHITE, BLUE),),
    "OMAN": (across(WHITE, RED, GREEN), rect(0, 0, 25, 60, RED), line("M7 6 L18 16 M18 6 L7 16", WHITE, 3)),
    "PERU": (upright(RED, WHITE, RED),),
    "PHILIPPINES": (across(BLUE, RED), wedge(WHITE, 50), star(17, 30, 9, YELLOW, 8, 0.6), star(5, 8, 3.5, YELLOW),
                    star(5, 52, 3.5, YELLOW), star(43, 30, 3.5, YELLOW)),
    "POLAND": (across(WHITE, RED),),
    "PORTUGAL": (upright(GREEN, RED, shares=(2, 3)), circle(36, 30, 12, YELLOW), shield(36, 29, 7, BLUE, WHITE)),
    "QUATAR": (across(MAROON), teeth(WHITE)),
    "SOUTH_KOREA": (across(WHITE), circle(45, 30, 14, BLUE),
                    path("M31 30 C31 11.4 59 11.4 59 30 C59 20.6 45 20.6 45 30 C45 39.4 31 39.4 31 30 Z", RED),
                    bars(18, 13, -56, ()), bars(72, 47, -56, (0, 1, 2)), bars(72, 13, 56, (0, 2)),
                    bars(18, 47, 56, (1,))),
    "ROMANIA": (upright(BLUE, YELLOW, RED),),
    "RUSSIA": (across(WHITE, BLUE, RED),),
    "SINGAPORE": (across(RED, WHITE), crescent(16, 15, 9, WHITE, RED),
                  *(star(30 + 6 * math.cos(angle), 15 + 6 * math.sin(angle), 2.4, WHITE)
                    for angle in (math.radians(-90 + 72 * number) for number in range(5)))),
    "SLOVAKIA": (across(WHITE, BLUE, RED), shield(30, 28, 13, RED), rect(28.4, 18, 3.2, 20, WHITE),
                 rect(24, 22, 12, 3, WHITE), rect(22, 28, 16, 3, WHITE),
                 path("M22 38 Q30 30 38 38 Q34 42 30 44 Q26 42 22 38 Z", BLUE)),
    "SLOVENIA": (across(WHITE, BLUE, RED), shield(24, 20, 10, BLUE, RED),
                 path("M17 26 L21 19 L24 15 L27 19 L31 26 Z", WHITE)),
    "SOUTH_AFRICA": (across(RED, BLUE), path("M0 0 L13 0 L47 21 L90 21 L90 39 L47 39 L13 60 L0 60 Z", WHITE),
                     path("M0 0 L7 0 L45 25 L90 25 L90 35 L45 35 L7 60 L0 60 Z", GREEN),
                     path("M0 8 L32 30 L0 52 Z", YELLOW), path("M0 15 L23 30 L0 45 Z", BLACK)),
    "SPAIN": (across(RED, YELLOW, RED, shares=(1, 2, 1)), shield(28, 28, 7, RED, ORANGE)),
    "SWEDEN": (cross(BLUE, YELLOW),),
    "SWITZERLAND": (across(RED), plus(45, 30, 36, 12, WHITE)),
    "MACEDONIA": (across(RED), path("M0 0 L14 0 L76 60 L90 60 Z M76 0 L90 0 L14 60 L0 60 Z", YELLOW),
                  path("M38 0 L52 0 L45 30 L52 60 L38 60 L45 30 Z M0 22 L45 30 L90 22 L90 38 L45 30 L0 38 Z", YELLOW),
                  circle(45, 30, 12, RED), circle(45, 30, 9.5, YELLOW)),
    "TURKEY": (across(RED), crescent(36, 30, 16, WHITE, RED), star(58, 30, 7.5, WHITE, turn=18)),
    "UKRAINE": (across(BLUE, YELLOW),),
    "UNITED_ARAB_EMIRATES": (across(GREEN, WHITE, BLACK), rect(0, 0, 24, 60, RED)),
    "GREAT_BRITAIN": (union(WIDTH, HEIGHT),),
    "USA": (across(*[RED, WHITE] * 4, RED), rect(0, 0, 40, 33.4, NAVY),
            *(star(x, y, 3.4, WHITE) for x in (7, 20, 33) for y in (7, 17, 27))),
    "VENEZUELA": (across(YELLOW, BLUE, RED), ring_of_stars(45, 41, 15, 3.2, WHITE, 200, 340, 7)),
    "THAILAND": (across(RED, WHITE, NAVY, WHITE, RED, shares=(1, 1, 2, 1, 1)),),
}


def draw(flag):
    """A thin dark edge keeps white flags apart from white lists."""
    width, height = SIZE
    return svg.picture(width, height, rect(0, 0, width, height, "#11172A", 9, 0.6),
                       svg.place("\n".join(FLAGS[flag]), EDGE, EDGE,
                                 ((width - 2 * EDGE) / WIDTH, (height - 2 * EDGE) / HEIGHT)))


def make(rows):
    for row in rows:
        yield row["flag"], draw(row["flag"])
