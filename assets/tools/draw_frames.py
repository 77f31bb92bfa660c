#!/usr/bin/python3
"""Draws what windows, buttons and lists are made of.

    assets/tools/draw_frames.py [name ...]

These pictures are stretched: their border, `slice` in the templates, keeps its size, and the middle grows. So whatever
changes from above to below changes within the middle, and all that is sharp lies in the border. The light comes from
above: a bright edge there, a dark lip below. Those in grey take their colour from the template, which colours the
brightest tone.
"""

import pathlib
import sys

SPRITES = pathlib.Path(__file__).parent.parent / "sprites/Basic"
RIM = "#2b2338"


def block(x, y, w, h, r, fill, open_below=False):
    if open_below:
        return f'<path d="M{x} {y + h}V{y + r}a{r} {r} 0 0 1 {r} {-r}h{w - 2 * r}a{r} {r} 0 0 1 {r} {r}V{y + h}Z" fill="{fill}"/>'
    return f'<rect x="{x}" y="{y}" width="{w}" height="{h}" rx="{r}" fill="{fill}"/>'


def frame(size, border, shades, *blocks):
    """`shades` are the colours above and below, which the blocks name as their fill."""
    out = f'<svg xmlns="http://www.w3.org/2000/svg" width="{size}" height="{size}">\n'
    for name, (above, below) in shades.items():
        out += f'  <linearGradient id="{name}" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="{border}" y2="{size - border}">'
        out += f'<stop stop-color="{above}"/><stop offset="1" stop-color="{below}"/></linearGradient>\n'
    return out + "".join(f"  {each}\n" for each in blocks) + "</svg>\n"


def face(above, below):
    return dict(face=(above, below))


FACE = "url(#face)"
FRAMES = {
    "Button": lambda: frame(
        96, 32, face("#f2f2f2", "#dedede"),
        block(0, 0, 96, 96, 30, RIM), block(6, 6, 84, 84, 24, "#9c9c9c"),
        block(6, 6, 84, 75, 24, "#ffffff"), block(9, 10, 78, 71, 21, FACE),
        '<path d="M18 23Q20 16 28 16H68Q76 16 78 23Q74 21 68 21H28Q22 21 18 23Z" fill="#ffffff"/>',
    ),
    "Tab": lambda: frame(
        96, 32, face("#f2f2f2", "#e0e0e0"),
        block(0, 0, 96, 96, 30, RIM, True), block(6, 6, 84, 90, 24, "#ffffff", True), block(9, 11, 78, 85, 21, FACE, True),
    ),
    "Panel": lambda: frame(
        96, 34, face("#574b94", "#423879"),
        block(0, 0, 96, 96, 32, RIM), block(5, 5, 86, 86, 27, "#2f2759"),
        block(5, 5, 86, 80, 27, "#9286d6"), block(10, 10, 76, 75, 22, FACE),
    ),
    "Header": lambda: frame(
        96, 34, face("#9a72f2", "#7d57dc"),
        block(0, 0, 96, 96, 32, RIM, True), block(6, 6, 84, 84, 26, "#d0b8ff", True), block(6, 12, 84, 78, 25, FACE, True),
        '<path d="M6 78H90V84H6Z" fill="#5f3fb4"/><path d="M6 84H90V90H6Z" fill="#ffcf4d"/>',
    ),
    "Row": lambda: frame(
        64, 20, face("#7768c0", "#6759ab"),
        block(0, 0, 64, 64, 20, "#352c66"), block(0, 0, 64, 59, 20, "#9486dc"), block(0, 3, 64, 56, 18, FACE),
    ),
    "Inset": lambda: frame(
        64, 20, face("#30284f", "#362d5c"),
        block(0, 0, 64, 64, 20, "#6a5fae"), block(0, 0, 64, 61, 20, "#211a38"), block(3, 7, 58, 54, 17, FACE),
    ),
    "Fill": lambda: frame(  # of a gauge
        32, 15, face("#e2e2e2", "#dcdcdc"),
        block(0, 0, 32, 32, 15, "#b8b8b8"), block(0, 0, 32, 28, 14, FACE),
        '<path d="M8 9.500Q8 5 13 5H19Q24 5 24 9.500Q22 8.500 19 8.500H13Q10 8.500 8 9.500Z" fill="#ffffff"/>',
    ),
    "Plate": lambda: frame(  # lets an icon stand out from a landscape
        80, 30, face("#6a5bb4", "#4a3e8a"),
        block(0, 0, 80, 80, 28, RIM), block(4, 4, 72, 72, 24, "#a99ae8"), block(4, 8, 72, 68, 23, FACE),
    ),
    "Shelf": lambda: frame(  # the bars at the ends of the screen; the upper one stands on its head
        64, 20, face("#4d4287", "#382f68"),
        block(0, 0, 64, 64, 0, RIM), block(0, 5, 64, 59, 0, "#7c6dc6"), block(0, 9, 64, 55, 0, FACE),
    ),
    "Notice": lambda: frame(
        96, 34, dict(face=("#3d3268", "#2a2248"), gold=("#ffe07a", "#f5ae2c")),
        block(0, 0, 96, 96, 32, RIM), block(5, 5, 86, 86, 27, "url(#gold)"), block(11, 11, 74, 74, 21, RIM),
        block(11, 14, 74, 71, 20, FACE),
    ),
}  # fmt: skip


def ribbon():  # behind a headline; its border is 100 at the sides, 40 above and below
    tail = "M4 36H84V144H4L34 90Z"
    return (
        '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="150">\n'
        '  <linearGradient id="face" x2="0" y2="1"><stop stop-color="#fafafa"/><stop offset="1" stop-color="#e2e2e2"/></linearGradient>\n'
        f'  <g id="tail"><path d="{tail}" fill="#a8a8a8" stroke="{RIM}" stroke-width="7" stroke-linejoin="round"/>'
        '<path d="M14 42H60V48H14Z" fill="#cccccc"/></g>\n'
        '  <use href="#tail" transform="matrix(-1 0 0 1 300 0)"/>\n'
        f'  <path d="M48 118H84V144ZM252 118H216V144Z" fill="#6a6a6a" stroke="{RIM}" stroke-width="7" stroke-linejoin="round"/>\n'
        f'  {block(44, 0, 212, 124, 18, RIM)}{block(51, 7, 198, 110, 12, "#9c9c9c")}{block(51, 7, 198, 104, 12, "#ffffff")}'
        f'{block(51, 12, 198, 99, 11, FACE)}\n'
        '  <path d="M51 22H249V26H51ZM51 98H249V102H51Z" fill="#c2c2c2"/>\n</svg>\n'
    )


def edge(width, height, end):  # of the field while it warns; dark at the rim, to be seen on red ground
    tones = (0, "#6c6c6c", 0.95), (0.16, "#c4c4c4", 0.72), (0.36, "#fff", 0.42), (0.7, "#fff", 0.1), (1, "#fff", 0)
    stops = "".join(f'<stop offset="{at}" stop-color="{tone}" stop-opacity="{alpha}"/>' for at, tone, alpha in tones)
    return (
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">\n'
        f'  <linearGradient id="g" {end}>{stops}</linearGradient>\n'
        f'  <path d="M0 0H{width}V{height}H0Z" fill="url(#g)"/>\n</svg>\n'
    )


def backdrop():  # behind the pages, as large as the room between the bars
    width, height, step = 1080, 1560, 120
    lozenge = f"l{step / 2 - 6:.0f} {step / 2 - 6:.0f}l{6 - step / 2:.0f} {step / 2 - 6:.0f}l{6 - step / 2:.0f} {6 - step / 2:.0f}z"
    places = [(x, y) for y in range(-step // 2, height, step) for x in range(0, width + step, step)]
    pattern = "".join(f"M{x} {y + 6}{lozenge}" for x, y in places)
    return (
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">\n'
        '  <linearGradient id="face" x2="0" y2="1"><stop stop-color="#5b4ea2"/><stop offset="1" stop-color="#3a3070"/></linearGradient>\n'
        '  <radialGradient id="light" cy="0.2" r="0.8"><stop stop-color="#8d7ff0" stop-opacity="0.5"/>'
        '<stop offset="1" stop-color="#8d7ff0" stop-opacity="0"/></radialGradient>\n'
        f'  <path d="M0 0H{width}V{height}H0Z" fill="url(#face)"/>\n'
        f'  <path d="{pattern}" fill="#cdbfff" fill-opacity="0.06"/>\n'
        f'  <path d="M0 0H{width}V{height}H0Z" fill="url(#light)"/>\n</svg>\n'
    )


PICTURES = {
    **FRAMES, "Backdrop": backdrop, "Ribbon": ribbon,
    "Edge_Top": lambda: edge(8, 256, 'x2="0" y2="1"'), "Edge_Left": lambda: edge(256, 8, 'x2="1"'),
}  # fmt: skip


def main():
    for name, make in PICTURES.items():
        if not sys.argv[1:] or name in sys.argv[1:]:
            (SPRITES / f"{name}.svg").write_text(make())


main()
