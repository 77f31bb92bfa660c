#!/usr/bin/python3
"""Draws what windows, buttons and lists are made of.

    assets/tools/draw_frames.py [name ...]

Most of these pictures are stretched: their border, `slice` in the templates, keeps its size, and the middle grows. So
whatever changes from above to below changes within the middle, and all that is sharp lies in the border. Light comes
from above: a bright edge there, a dark lip below. Grey ones take their colour from the template, which is that of their
brightest tone.
"""

import math
import pathlib
import sys

SPRITES = pathlib.Path(__file__).parent.parent / "sprites/Basic"
RIM = "#2b2338"
DOWN = 'x2="0" y2="1"'


def picture(width, height, *parts):
    lines = "".join(f"  {part}\n" for part in parts)
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">\n{lines}</svg>\n'


def fade(name, *stops, way=DOWN, kind="linear"):
    """Colours to fill with, as `url(#name)`. A stop is a colour, or a colour, its place and how solid it is."""
    out = f'<{kind}Gradient id="{name}" {way}>'
    for number, stop in enumerate(stops):
        colour, at, solid = (*stop, 1)[:3] if isinstance(stop, tuple) else (stop, number / (len(stops) - 1), 1)
        out += f'<stop offset="{at:g}" stop-color="{colour}" stop-opacity="{solid}"/>'
    return out + f"</{kind}Gradient>"


def block(x, y, w, h, r, fill):
    return f'<rect x="{x}" y="{y}" width="{w}" height="{h}" rx="{r}" fill="{fill}"/>'


def head(x, y, w, h, r, fill):
    """A block that is open below."""
    arcs = f"a{r} {r} 0 0 1 {r} {-r}h{w - 2 * r}a{r} {r} 0 0 1 {r} {r}"
    return f'<path d="M{x} {y + h}V{y + r}{arcs}V{y + h}Z" fill="{fill}"/>'


def path(line, fill):
    return f'<path d="{line}" fill="{fill}"/>'


# ---- Frames: a square of `size` with a border, the tones of its face above and below, and what lies on each other

FACE = "url(#face)"


def frame(size, border, above, below, *parts):
    middle = f'gradientUnits="userSpaceOnUse" x2="0" y1="{border}" y2="{size - border}"'
    return picture(size, size, fade("face", above, below, way=middle), *parts)


def button():
    return frame(
        96, 32, "#f2f2f2", "#dedede",
        block(0, 0, 96, 96, 30, RIM), block(6, 6, 84, 84, 24, "#9c9c9c"),
        block(6, 6, 84, 75, 24, "#ffffff"), block(9, 10, 78, 71, 21, FACE),
        path("M18 23Q20 16 28 16H68Q76 16 78 23Q74 21 68 21H28Q22 21 18 23Z", "#ffffff"),
    )  # fmt: skip


def tab():
    return frame(
        96, 32, "#f2f2f2", "#e0e0e0",
        head(0, 0, 96, 96, 30, RIM), head(6, 6, 84, 90, 24, "#ffffff"), head(9, 11, 78, 85, 21, FACE),
    )  # fmt: skip


def panel():
    return frame(
        96, 34, "#574b94", "#423879",
        block(0, 0, 96, 96, 32, RIM), block(5, 5, 86, 86, 27, "#2f2759"),
        block(5, 5, 86, 80, 27, "#9286d6"), block(10, 10, 76, 75, 22, FACE),
    )  # fmt: skip


def header():
    return frame(
        96, 34, "#9a72f2", "#7d57dc",
        head(0, 0, 96, 96, 32, RIM), head(6, 6, 84, 84, 26, "#d0b8ff"), head(6, 12, 84, 78, 25, FACE),
        path("M6 78H90V84H6Z", "#5f3fb4"), path("M6 84H90V90H6Z", "#ffcf4d"),
    )  # fmt: skip


def row():
    return frame(
        64, 20, "#7768c0", "#6759ab",
        block(0, 0, 64, 64, 20, "#352c66"), block(0, 0, 64, 59, 20, "#9486dc"), block(0, 3, 64, 56, 18, FACE),
    )  # fmt: skip


def inset():
    return frame(
        64, 20, "#30284f", "#362d5c",
        block(0, 0, 64, 64, 20, "#6a5fae"), block(0, 0, 64, 61, 20, "#211a38"), block(3, 7, 58, 54, 17, FACE),
    )  # fmt: skip


def fill():
    """Of a gauge."""
    return frame(
        32, 15, "#e2e2e2", "#dcdcdc",
        block(0, 0, 32, 32, 15, "#b8b8b8"), block(0, 0, 32, 28, 14, FACE),
        path("M8 9.500Q8 5 13 5H19Q24 5 24 9.500Q22 8.500 19 8.500H13Q10 8.500 8 9.500Z", "#ffffff"),
    )  # fmt: skip


def plate():
    """Lets an icon stand out from a landscape."""
    return frame(
        80, 30, "#6a5bb4", "#4a3e8a",
        block(0, 0, 80, 80, 28, RIM), block(4, 4, 72, 72, 24, "#a99ae8"), block(4, 8, 72, 68, 23, FACE),
    )  # fmt: skip


def shelf():
    """The bars at the ends of the screen; the upper one stands on its head."""
    return frame(
        64, 20, "#4d4287", "#382f68",
        block(0, 0, 64, 64, 0, RIM), block(0, 5, 64, 59, 0, "#7c6dc6"), block(0, 9, 64, 55, 0, FACE),
    )  # fmt: skip


def notice():
    return frame(
        96, 34, "#3d3268", "#2a2248",
        fade("gold", "#ffe07a", "#f5ae2c"), block(0, 0, 96, 96, 32, RIM), block(5, 5, 86, 86, 27, "url(#gold)"),
        block(11, 11, 74, 74, 21, RIM), block(11, 14, 74, 71, 20, FACE),
    )  # fmt: skip


def card():
    """Takes one tint: the rim shows it bright, the face dark enough for white letters."""
    return frame(
        96, 34, "#5f568a", "#47406b",
        block(0, 0, 96, 96, 32, RIM), block(5, 5, 86, 86, 27, "#a5a5a5"), block(5, 5, 86, 82, 27, "#ffffff"),
        block(11, 11, 74, 73, 21, "#332d4e"), block(11, 14, 74, 70, 20, FACE),
    )  # fmt: skip


def stage():
    """The bright box of `Stage`."""
    return frame(
        64, 24, "#e9e9e9", "#c6c6c6",
        block(0, 0, 64, 64, 20, RIM), block(4, 4, 56, 56, 16, "#b4b4b4"), block(4, 4, 56, 53, 16, "#ffffff"),
        block(8, 8, 48, 46, 12, FACE),
    )  # fmt: skip


# ---- Others


def stage_light():
    """Rays behind whoever stands on a stage, and the floor below him."""
    size, x, y = 200, 100, 120
    rays = ""
    for turn in range(0, 360, 30):
        ends = (math.radians(turn + half) for half in (-7, 7))
        rays += f"M{x} {y}" + "".join(f"L{x + 170 * math.sin(a):.1f} {y - 170 * math.cos(a):.1f}" for a in ends) + "Z"
    return picture(
        size, size,
        fade("glow", ("#fffdf2", 0, 0.95), ("#fff3cf", 0.5, 0.6), ("#fff3cf", 1, 0), way="", kind="radial"),
        fade("floor", ("#1b1a38", 0, 0.3), ("#1b1a38", 1, 0.08)),
        fade("spot", ("#fff", 0, 0.8), ("#fff", 0.6, 0.5), ("#fff", 1, 0), way="", kind="radial"),
        '<clipPath id="wall"><path d="M0 11Q0 0 11 0H189Q200 0 200 11V164Q100 140 0 164Z"/></clipPath>',
        f'<g clip-path="url(#wall)"><path d="{rays}" fill="#fff" fill-opacity="0.38"/>',
        f'<ellipse cx="{x}" cy="104" rx="104" ry="96" fill="url(#glow)"/></g>',
        path("M0 164Q100 140 200 164V189Q200 200 189 200H11Q0 200 0 189Z", "url(#floor)"),
        f'<ellipse cx="{x}" cy="175" rx="94" ry="20" fill="url(#spot)"/>',
    )  # fmt: skip


def fan():
    """Rays that rise behind a headline. Each fades along a straight line: round ones take long to draw."""
    x, y, length, parts = 500, 560, 550, []
    for turn in range(-72, 73, 18):
        tips = [math.radians(turn + side) for side in (-4.5, 0, 4.5)]
        left, tip, right = (f"{x + length * math.sin(a):.1f} {y - length * math.cos(a):.1f}" for a in tips)
        to_x, to_y = tip.split()
        way = f'gradientUnits="userSpaceOnUse" x1="{x}" y1="{y}" x2="{to_x}" y2="{to_y}"'
        parts.append(fade(f"ray{turn}", ("#fff", 0, 0.9), ("#fff", 0.5, 0.45), ("#fff", 1, 0), way=way))
        parts.append(path(f"M{x} {y}L{left}L{right}Z", f"url(#ray{turn})"))
    return picture(2 * x, y, *parts)


def ribbon():
    """Behind a headline. Its border is 100 at the sides, 40 above and below."""
    rim = f'stroke="{RIM}" stroke-width="7" stroke-linejoin="round"'
    tail = f'<path d="M4 36H84V144H4L34 90Z" fill="#a8a8a8" {rim}/><path d="M14 42H60V48H14Z" fill="#cccccc"/>'
    return picture(
        300, 150,
        fade("face", "#fafafa", "#e2e2e2"),
        f'<g id="tail">{tail}</g> <use href="#tail" transform="matrix(-1 0 0 1 300 0)"/>',
        f'<path d="M48 118H84V144ZM252 118H216V144Z" fill="#6a6a6a" {rim}/>',
        block(44, 0, 212, 124, 18, RIM), block(51, 7, 198, 110, 12, "#9c9c9c"),
        block(51, 7, 198, 104, 12, "#ffffff"), block(51, 12, 198, 99, 11, FACE),
        path("M51 22H249V26H51ZM51 98H249V102H51Z", "#c2c2c2"),
    )  # fmt: skip


def backdrop():
    """Behind the pages, as large as the room between the bars."""
    width, height, step = 1080, 1560, 120
    half = step // 2 - 6
    lozenge = f"l{half} {half}l{-half} {half}l{-half} {-half}z"
    places = [(x, y + 6) for y in range(-step // 2, height, step) for x in range(0, width + step, step)]
    whole = f"M0 0H{width}V{height}H0Z"
    return picture(
        width, height,
        fade("face", "#5b4ea2", "#3a3070"),
        fade("light", ("#8d7ff0", 0, 0.5), ("#8d7ff0", 1, 0), way='cy="0.2" r="0.8"', kind="radial"),
        path(whole, FACE),
        path("".join(f"M{x} {y}{lozenge}" for x, y in places), '#cdbfff" fill-opacity="0.06'),
        path(whole, "url(#light)"),
    )  # fmt: skip


def edge(width, height, way):
    """Of the field while it warns: dark at the rim, to be seen on red ground, too."""
    tones = ("#6c6c6c", 0, 0.95), ("#c4c4c4", 0.16, 0.72), ("#fff", 0.36, 0.42), ("#fff", 0.7, 0.1), ("#fff", 1, 0)
    return picture(width, height, fade("face", *tones, way=way), path(f"M0 0H{width}V{height}H0Z", FACE))


PICTURES = dict(
    Button=button, Tab=tab, Panel=panel, Header=header, Row=row, Inset=inset, Fill=fill, Plate=plate, Shelf=shelf,
    Notice=notice, Card=card, Stage=stage, Stage_Light=stage_light, Fan=fan, Ribbon=ribbon, Backdrop=backdrop,
    Edge_Top=lambda: edge(8, 256, DOWN), Edge_Left=lambda: edge(256, 8, 'x2="1"'),
)  # fmt: skip

if __name__ == "__main__":
    for name in sys.argv[1:] or PICTURES:
        (SPRITES / f"{name}.svg").write_text(PICTURES[name]())
