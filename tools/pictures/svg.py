"""Puts pictures together from the kit: the drawings in content/sprites, tinted, moved and stacked.

The game's reader of drawings is a simple one, so a picture is made only of what the kit's own files use:
paths and basic shapes, gradients in user space, opacity on shapes, and groups that move what is in them.
"""
import functools
import re
from pathlib import Path

COLOUR = re.compile(r"#([0-9A-F]{6})")
SIZE = re.compile(r'<svg [^>]*?width="([\d.]+)" height="([\d.]+)"')
CONTENT = re.compile(r"<svg [^>]*>\s*(.*?)\s*</svg>", re.DOTALL)


def multiply(colour, tint):
    """A tint darkens as the game's own does: white takes it whole, grey keeps the shading."""
    channels = zip(bytes.fromhex(colour.lstrip("#")), bytes.fromhex(tint.lstrip("#")))
    return "#" + "".join(f"{(a * b + 127) // 255:02X}" for a, b in channels)


def mix(colour, other, share):
    """The colour, moved by a share from 0 to 1 towards the other one."""
    channels = zip(bytes.fromhex(colour.lstrip("#")), bytes.fromhex(other.lstrip("#")))
    return "#" + "".join(f"{round(a + (b - a) * share):02X}" for a, b in channels)


class Kit:
    """The drawings of content/sprites by name, such as "icons/gift"."""

    def __init__(self, content: Path):
        self.folder = content / "sprites"

    @functools.cache
    def _read(self, name):
        return (self.folder / f"{name}.svg").read_text(encoding="utf-8")

    @functools.cache
    def size(self, name):
        return tuple(float(side) for side in SIZE.match(self._read(name)).groups())

    @functools.cache
    def _content(self, name):
        content = CONTENT.match(self._read(name))[1]
        # Ids of gradients must differ between the drawings of one picture.
        for gradient in re.findall(r'Gradient id="(\w+)"', content):
            own = f"{name.replace('/', '-')}-{gradient}"
            content = content.replace(f'id="{gradient}"', f'id="{own}"')
            content = content.replace(f"url(#{gradient})", f"url(#{own})")
        return content

    @functools.cache
    def draw(self, name, tint="#FFFFFF", colours=()):
        """A drawing's shapes, tinted. `colours` holds pairs (colour in the file, colour wanted instead)."""
        content = self._content(name)
        if colours:
            wanted = dict(colours)
            content = COLOUR.sub(lambda found: wanted.get(found[0], found[0]), content)
        if tint != "#FFFFFF":
            content = COLOUR.sub(lambda found: multiply(found[0], tint), content)
        if (colours or tint != "#FFFFFF") and "url(#" in content:
            mark = f"-{tint[1:]}" + "".join(new[1:] for _, new in colours)
            content = re.sub(r'( id="|url\(#)([\w-]+)', lambda found: found[0] + mark, content)
        return content


def place(shapes, x=0, y=0, scale=1, turn=0, pivot=(0, 0)):
    """Moves shapes so that their pivot comes to (x, y), scaled (as a whole, or by two factors) and turned."""
    across, down = scale if isinstance(scale, tuple) else (scale, scale)
    steps = [f"translate({x:g} {y:g})"] if x or y else []
    if turn:
        steps.append(f"rotate({turn:g})")
    if (across, down) != (1, 1):
        steps.append(f"scale({across:g} {down:g})")
    if pivot != (0, 0):
        steps.append(f"translate({-pivot[0]:g} {-pivot[1]:g})")
    return f'<g transform="{" ".join(steps)}">\n{shapes}\n</g>'


def path(data, fill, opacity=1):
    return f'<path d="{data}" fill="{fill}"{_opacity("fill", opacity)}/>'


def line(data, colour, width, opacity=1, cap="round"):
    return (f'<path d="{data}" fill="none" stroke="{colour}" stroke-width="{width:g}" stroke-linecap="{cap}"'
            f' stroke-linejoin="round"{_opacity("stroke", opacity)}/>')


def rect(x, y, width, height, fill, radius=0, opacity=1):
    corners = f' rx="{radius:g}"' if radius else ""
    return (f'<rect x="{x:g}" y="{y:g}" width="{width:g}" height="{height:g}"{corners}'
            f' fill="{fill}"{_opacity("fill", opacity)}/>')


def circle(x, y, radius, fill, opacity=1):
    return f'<circle cx="{x:g}" cy="{y:g}" r="{radius:g}" fill="{fill}"{_opacity("fill", opacity)}/>'


def ring(x, y, radius, colour, width):
    return (f'<circle cx="{x:g}" cy="{y:g}" r="{radius:g}" fill="none" stroke="{colour}"'
            f' stroke-width="{width:g}"/>')


def polygon(points, fill, opacity=1):
    return path("M" + " L".join(f"{x:g} {y:g}" for x, y in points) + " Z", fill, opacity)


def shade(name, start, end, line_from, line_to):
    """A gradient; use it as the fill "url(#name)"."""
    (x1, y1), (x2, y2) = line_from, line_to
    return (f'<defs>\n<linearGradient id="{name}" gradientUnits="userSpaceOnUse" x1="{x1:g}" y1="{y1:g}"'
            f' x2="{x2:g}" y2="{y2:g}"><stop offset="0" stop-color="{start}"/>'
            f'<stop offset="1" stop-color="{end}"/></linearGradient>\n</defs>')


def _opacity(kind, opacity):
    return f' {kind}-opacity="{opacity:g}"' if opacity != 1 else ""


def picture(width, height, *shapes):
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width:g}" height="{height:g}"'
            f' viewBox="0 0 {width:g} {height:g}">\n' + "\n".join(shapes) + "\n</svg>\n")
