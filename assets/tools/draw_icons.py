#!/usr/bin/python3
"""Draws the small pictures of the interface: icons of goods, offers, effects and pages, grades, dice and flags.

    assets/tools/draw_icons.py [name ...]

An icon is a line of ICONS: its name and the parts it is made of, from back to front. A part is a shape from below or a
sprite from another atlas, with what is told of it:

    name:colour@degrees*size+right,down         "Unit/Sword@45", "up:g*.5+30,30"
    =name:colour                                a ground that the parts after it sit on, smaller
    ^name:colour                                a small mark in the lower right corner

Everything has the same dark rim and two tones, as the fighters have.
"""

import pathlib
import re
import sys
import xml.etree.ElementTree as xml

SPRITES = pathlib.Path(__file__).parent.parent / "sprites"
RIM = "#2b2338"
COLOURS = dict(
    r="#ff5a60", o="#ff9440", y="#ffcf4d", g="#5fcf55", t="#3fd0b4", b="#4fabf7", p="#9a7cf0", k="#ff86b8",
    w="#ffffff", s="#c3ccdd", n="#a86b3c", d="#544a6d", c="#f6e2bd", l="#a9e27a", m="#7f8ba6",
)  # fmt: skip
xml.register_namespace("", "http://www.w3.org/2000/svg")

# ---- Shapes, in a square of 100


def tone(colour, factor):
    parts = (int(colour[i : i + 2], 16) for i in (1, 3, 5))
    return "#" + "".join(f"{min(round(part * factor), 255):02x}" for part in parts)


clips = 0


def s(path, colour, rim=6):
    """A filled shape: dark at its lower right, where the light does not reach."""
    global clips
    clips += 1
    return (
        f'<clipPath id="c{clips}"><path d="{path}"/></clipPath><path d="{path}" fill="{tone(colour, 0.74)}"/>'
        f'<g clip-path="url(#c{clips})"><path d="{path}" fill="{colour}" transform="translate(-6 -8)"/></g>'
        f'<path d="{path}" fill="none" stroke="{RIM}" stroke-width="{rim}" stroke-linejoin="round"/>'
    )


def l(path, colour, width=9):
    """A line with a rim."""
    ends = 'fill="none" stroke-linecap="round" stroke-linejoin="round"'
    return (
        f'<path d="{path}" {ends} stroke="{RIM}" stroke-width="{width + 11}"/>'
        f'<path d="{path}" {ends} stroke="{colour}" stroke-width="{width}"/>'
    )


def ink(path, width=6):
    return (
        f'<path d="{path}" fill="none" stroke="{RIM}" stroke-width="{width}" '
        'stroke-linecap="round" stroke-linejoin="round"/>'
    )


def circle(x, y, r):
    return f"M{x - r} {y}a{r} {r} 0 1 0 {2 * r} 0a{r} {r} 0 1 0 {-2 * r} 0Z"


def box(x, y, w, h, r=8):
    across, up = w - 2 * r, h - 2 * r
    right = f"M{x + r} {y}h{across}q{r} 0 {r} {r}v{up}q0 {r} {-r} {r}"
    return right + f"h{-across}q{-r} 0 {-r} {-r}v{-up}q0 {-r} {r} {-r}Z"


def dots(points, r, colour=RIM):
    return "".join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="{colour}"/>' for x, y in points)


def dice(number, c):
    a, m, z = 32, 50, 68
    places = {1: [(m, m)], 2: [(a, a), (z, z)], 3: [(a, a), (m, m), (z, z)], 4: [(a, a), (z, z), (a, z), (z, a)]}
    places[5] = places[4] + [(m, m)]
    places[6] = places[4] + [(a, m), (z, m)]
    return s(box(10, 10, 80, 80, 18), c) + dots(places[number], 9, "#ff5a60" if number == 1 else RIM)


def animal(c, ears, muzzle="#fff4e0", nose=RIM):
    kinds = {
        "round": s(circle(22, 26, 14), c) + s(circle(78, 26, 14), c),
        "long": s("M28 40C14 12 24 0 32 4C42 10 42 28 42 38Z", c) + s("M72 40C86 12 76 0 68 4C58 10 58 28 58 38Z", c),
        "point": s("M14 46L14 8L44 26Z", c) + s("M86 46L86 8L56 26Z", c),
        "horn": l("M30 32C20 26 16 14 18 6M24 18L10 16M70 32C80 26 84 14 82 6M76 18L90 16", "#c99a5f", 5),
        "none": "",
    }
    return (
        kinds[ears]
        + s("M50 20C78 20 90 40 88 60C86 84 70 92 50 92C30 92 14 84 12 60C10 40 22 20 50 20Z", c)
        + f'<ellipse cx="50" cy="72" rx="20" ry="14" fill="{muzzle}"/>'
        + f'<ellipse cx="50" cy="64" rx="7" ry="5" fill="{nose}"/>'
        + dots([(32, 52), (68, 52)], 6)
        + dots([(34, 50), (70, 50)], 2, "#fff")
    )


STAR = "M50 8L62 37L93 39L69 59L77 90L50 73L23 90L31 59L7 39L38 37Z"
HEART = "M50 88C18 64 8 48 10 32C13 10 42 8 50 30C58 8 87 10 90 32C92 48 82 64 50 88Z"
SHAPES = {
    # Grounds
    "disc": lambda c: s(circle(50, 50, 45), c),
    "hex": lambda c: s("M50 4L90 27V73L50 96L10 73V27Z", c),
    "tile": lambda c: s(box(5, 5, 90, 90, 20), c),
    "card": lambda c: s(box(16, 5, 68, 90, 10), c),
    # Signs
    "up": lambda c: s("M50 8L88 48H66V90H34V48H12Z", c),
    "down": lambda c: s("M50 92L12 52H34V10H66V52H88Z", c),
    "next": lambda c: s("M22 12L84 50L22 88Z", c),
    "plus": lambda c: s("M36 10H64V36H90V64H64V90H36V64H10V36H36Z", c),
    "cross": lambda c: l("M24 24L76 76M76 24L24 76", c, 15),
    "check": lambda c: l("M18 54L42 76L82 26", c, 15),
    "ask": lambda c: l("M30 34C30 8 72 10 70 34C69 50 50 48 50 64", c, 14) + l("M50 86V86.1", c, 16),
    "pick": lambda c: "".join(
        f'<g transform="rotate({turn} 50 130)">{s(box(30, 18, 40, 62, 8), hue, 8)}</g>'
        for turn, hue in ((-16, "#ffffff"), (16, "#ffffff"), (0, c))
    ),
    "star": lambda c: s(STAR, c),
    "heart": lambda c: s(HEART, c),
    "drop": lambda c: s("M50 6C66 30 82 46 82 64C82 82 68 94 50 94C32 94 18 82 18 64C18 46 34 30 50 6Z", c),
    "bolt": lambda c: s("M58 4L18 54H44L36 96L82 40H54Z", c),
    "sun": lambda c: "".join(f'<g transform="rotate({i * 45} 50 50)">{l("M50 10V16", c, 8)}</g>' for i in range(8))
    + s(circle(50, 50, 25), c),
    "moon": lambda c: s("M62 8C34 26 36 74 70 88C38 102 8 80 10 48C12 22 36 4 62 8Z", c),
    "target": lambda c: s(circle(50, 50, 42), c) + s(circle(50, 50, 26), "#ffffff") + s(circle(50, 50, 10), c),
    "clock": lambda c: s(circle(50, 50, 42), c) + s(circle(50, 50, 30), "#ffffff", 4) + ink("M50 34V50L61 58", 11),
    "wave": lambda c: l("M10 38C24 22 36 54 50 38S76 22 90 38M10 66C24 50 36 82 50 66S76 50 90 66", c, 8),
    "quake": lambda c: s("M6 70L30 58L42 74L58 52L72 68L94 56V92H6Z", c)
    + l("M30 36L24 16M50 32V8M70 36L76 16", "#ffffff", 6),
    "hole": lambda c: s(circle(50, 50, 42), c)
    + l("M50 50C58 42 68 54 56 64C40 74 24 54 36 38C52 20 82 34 76 60", "#d9c8ff", 4),
    # Arms
    "gun": lambda c: s("M8 30H92V50H58L54 62H40L34 88H12L20 52H8Z", c) + ink("M68 40H82", 7),
    "cannon": lambda c: s("M12 44L74 12L92 46L30 80Q14 72 12 44Z", c)
    + s(circle(36, 74, 18), "#a86b3c")
    + dots([(36, 74)], 5),
    "boot": lambda c: s("M26 8H60V50C74 56 92 60 92 80H22C20 60 30 40 26 8Z", c)
    + s("M20 78H94V92H20Z", tone(c, 0.6))
    + ink("M30 22H56", 8),
    "slipper": lambda c: s("M8 70C8 40 30 30 46 44C60 56 92 56 92 74V84H8Z", c) + s(circle(34, 48, 12), "#ffffff"),
    "ring": lambda c: l("M50 36A28 28 0 1 1 49.9 36", c, 10) + s("M34 20L42 8H58L66 20L50 38Z", "#7fe0ff", 5),
    "clover": lambda c: l("M52 56C54 74 58 84 68 92", c, 5)
    + "".join(s(circle(x, y, 17), c, 5) for x, y in ((34, 34), (66, 34), (34, 62), (66, 62)))
    + f'<circle cx="50" cy="48" r="14" fill="{c}"/>',
    "drum": lambda c: s("M12 30V70C12 94 88 94 88 70V30Z", c)
    + s("M12 30C12 10 88 10 88 30S12 50 12 30Z", "#fff4e0")
    + ink("M24 48L36 80L50 52L64 80L76 48", 6),
    "tooth": lambda c: l("M14 12C30 34 70 34 86 12", "#a86b3c", 5)
    + s("M32 28H68C72 56 60 82 42 94C48 70 34 52 32 28Z", c),
    "medal": lambda c: s("M26 4H46L56 44H38Z", "#4fabf7")
    + s("M74 4H54L44 44H62Z", "#ff5a60")
    + s(circle(50, 66, 28), c)
    + f'<g transform="translate(32 48) scale(.36)">{s(STAR, "#fff4c4", 9)}</g>',
    "hourglass": lambda c: s(
        "M24 14H76C76 40 58 44 58 50C58 56 76 60 76 86H24C24 60 42 56 42 50C42 44 24 40 24 14Z", "#dff3ff"
    )
    + f'<path d="M36 80C38 68 50 66 50 58C50 66 62 68 64 80ZM38 32H62L50 46Z" fill="#ffcf4d"/>'
    + l("M20 12H80M20 88H80", c, 7),
    "seal": lambda c: s("M30 4H70L62 52H38Z", "#a86b3c")
    + s(box(16, 50, 68, 24), c)
    + s(box(10, 74, 80, 18, 5), "#ff5a60"),
    "lantern": lambda c: l("M34 24C34 4 66 4 66 24", "#7f8ba6", 5)
    + s(box(24, 24, 52, 62, 12), "#fff0a8")
    + s("M50 40C58 52 62 58 60 66C58 76 42 76 40 66C38 58 44 52 50 40Z", "#ff9440", 4)
    + s("M18 22H82V34H18ZM18 80H82V94H18Z", c),
    "horn": lambda c: s("M6 30C20 22 34 50 58 42C72 38 78 22 80 8L96 62C74 84 20 84 6 30Z", c)
    + s("M78 6C90 14 100 40 96 64C84 62 74 28 78 6Z", "#6b4426"),
    "bag": lambda c: l("M34 26C34 6 66 6 66 26", "#a86b3c", 6)
    + s(box(10, 26, 80, 62, 14), c)
    + s("M42 40H58V50H68V66H58V76H42V66H32V50H42Z", "#ff5a60", 4),
    "flag": lambda c: l("M22 8V94", "#a86b3c", 5) + s("M26 12C46 2 60 26 90 14L82 36L90 58C60 70 46 46 26 56Z", c),
    "crown": lambda c: s("M10 28L32 48L50 14L68 48L90 28L82 84H18Z", c)
    + dots([(32, 70), (68, 70)], 5, "#ff5a60")
    + dots([(50, 70)], 6, "#4fabf7"),
    "podium": lambda c: s(box(5, 60, 32, 34, 5), "#c3ccdd")
    + s(box(63, 68, 32, 26, 5), "#ff9440")
    + s(box(33, 46, 34, 48, 5), c)
    + s("M50 4L56 17L70 18L59 27L63 41L50 33L37 41L41 27L30 18L44 17Z", "#fff0cf", 5),
    "laurel": lambda c: "".join(
        s(f"M{50 + d * 40} {y}q{-d * 20} -4 {-d * 16} -22q{d * 18} 2 {d * 16} 22Z", c, 5)
        for d in (-1, 1)
        for y in (40, 62, 82)
    )
    + s("M24 76Q50 100 76 76L72 90Q50 104 28 90Z", "#ffcf4d", 5),
    "chef": lambda c: s("M26 56C-4 50 8 12 34 22C42 2 64 4 68 22C94 12 104 50 74 56V90H26Z", c) + ink("M28 74H72", 3),
    "cape": lambda c: s("M32 10H68L92 88C74 80 66 96 50 88C34 96 26 80 8 88Z", c) + s(box(28, 6, 44, 16), "#ffcf4d", 5),
    "wing": lambda c: s(
        "M10 20C50 4 94 16 92 34C90 44 80 46 74 46C80 58 66 66 58 64C58 78 40 80 34 70C14 70 6 44 10 20Z", c
    ),
    "foot": lambda c: s("M30 50C30 26 70 26 70 50C70 66 64 92 50 92S30 66 30 50Z", c)
    + "".join(s(circle(x, y, 8), c, 5) for x, y in ((24, 26), (42, 14), (60, 14), (78, 26))),
    "door": lambda c: s("M18 94V20C18 0 82 0 82 20V94Z", c) + s(circle(66, 54, 6), "#ffcf4d", 5),
    "bell": lambda c: s(circle(50, 82, 11), c)
    + s("M50 8C30 8 24 26 24 44C24 62 12 66 12 78H88C88 66 76 62 76 44C76 26 70 8 50 8Z", c),
    # Goods
    "coin": lambda c: s(circle(50, 50, 43), c) + s(circle(50, 50, 29), tone(c, 1.15), 4),
    "gem": lambda c: s("M26 14H74L94 42L50 92L6 42Z", c) + ink("M8 42H92M34 42L50 88L66 42L58 16M34 42L42 16", 4),
    "ticket": lambda c: s("M6 26H94V42A9 9 0 0 0 94 60V76H6V60A9 9 0 0 0 6 42Z", c)
    + f'<path d="M68 30V72" stroke="{RIM}" stroke-width="4" stroke-dasharray="6 6"/>',
    "key": lambda c: l("M46 46L88 88M74 74L84 64M62 62L70 54", c, 9) + l("M28 14A16 16 0 1 1 27.9 14", c, 9),
    "scroll": lambda c: s("M22 14H84V80H22Z", "#fff0cf")
    + s(box(10, 6, 80, 18, 9), c)
    + s(box(10, 76, 80, 18, 9), c)
    + ink("M34 40H72M34 54H62", 5),
    "book": lambda c: s("M50 26C38 16 20 14 4 18V86C20 82 38 84 50 94C62 84 80 82 96 86V18C80 14 62 16 50 26Z", c)
    + s("M50 20C40 10 26 8 12 10V74C26 72 40 74 50 84C60 74 74 72 88 74V10C74 8 60 10 50 20Z", "#fff0cf", 5)
    + ink("M50 22V82M24 28L38 32M24 46L38 50M76 28L62 32M76 46L62 50", 5),
    "puzzle": lambda c: s("M12 28H36C26 6 66 6 58 28H82V52C104 44 104 82 82 74V92H12Z", c),
    "chest": lambda c: s("M8 44C8 10 92 10 92 44V88H8Z", c)
    + s("M4 42H96V54H4Z", "#ffcf4d", 5)
    + s(box(40, 38, 20, 26, 5), "#ffcf4d", 5),
    "lid": lambda c: s("M6 46C2 -2 98 -2 94 46Z", c) + s("M4 36H96V48H4Z", "#ffcf4d", 5),
    "trunk": lambda c: s(box(6, 44, 88, 48, 8), c)
    + s("M2 42H98V56H2Z", "#ffcf4d", 5)
    + s(box(40, 46, 20, 24, 5), "#ffcf4d", 5),
    "sack": lambda c: s("M28 8C40 18 60 18 72 8L66 30C92 44 98 92 74 92H26C2 92 8 44 34 30Z", c)
    + l("M33 30H67", "#ffcf4d", 5),
    "gift": lambda c: s(box(12, 40, 76, 52, 6), c)
    + s(box(6, 26, 88, 20, 6), c)
    + s("M42 26H58V92H42Z", "#ffffff", 4)
    + l("M50 24C30 24 26 4 40 6C50 8 50 24 50 24C50 24 50 8 60 6C74 4 70 24 50 24", "#ffffff", 4),
    "cube": lambda c: s("M50 4L92 26V74L50 96L8 74V26Z", c)
    + f'<path d="M50 4L92 26L50 48L8 26Z" fill="{tone(c, 1.25)}"/>'
    + ink("M50 48V94M8 26L50 48L92 26", 5),
    "film": lambda c: s(box(6, 18, 88, 64, 10), c) + s("M40 32L68 50L40 68Z", "#ffffff", 5),
    "flower": lambda c: "".join(
        f'<g transform="rotate({i * 72} 50 50)">{s(circle(50, 24, 17), c, 5)}</g>' for i in range(5)
    )
    + s(circle(50, 50, 15), "#ffcf4d", 5),
    "picture": lambda c: s(box(8, 8, 84, 84, 10), "#c98a4b") + s(box(22, 22, 56, 56, 4), c, 5),
    "person": lambda c: s("M12 92C12 60 30 56 50 56S88 60 88 92Z", c) + s(circle(50, 32, 24), c),
    "shirt": lambda c: s("M30 10C40 22 60 22 70 10L96 32L82 52L74 46V90H26V46L18 52L4 32Z", c),
    "statue": lambda c: s("M18 78H82V94H18Z", "#7f8ba6") + s("M26 66H74V80H26Z", c),
    "island": lambda c: s("M6 54C20 40 80 40 94 54C84 84 62 94 50 94S16 84 6 54Z", "#b98552")
    + s("M6 54C20 36 80 36 94 54C70 66 30 66 6 54Z", c),
    "cloud": lambda c: s("M20 78C0 76 2 48 22 48C22 22 58 16 66 38C90 34 102 74 78 78Z", c),
    "pipe": lambda c: l("M18 18H44V82H82", c, 18) + s("M8 6H24V30H8Z", c, 5) + s("M78 70H94V94H78Z", c, 5),
    "mill": lambda c: "".join(
        f'<g transform="rotate({i * 90 + 45} 50 50)">{s("M46 48V6H68V36Z", c, 5)}</g>' for i in range(4)
    )
    + s(circle(50, 50, 9), "#ffcf4d", 5),
    "robot": lambda c: l("M50 18V8", "#ffcf4d", 6)
    + s(box(14, 22, 72, 62, 16), c)
    + s(box(24, 38, 52, 22, 11), RIM, 0)
    + dots([(38, 49), (62, 49)], 6, "#7fe0ff"),
    "arms": lambda c: l(
        "M50 62C36 92 12 80 16 62M50 62C44 96 34 94 30 94M50 62C64 92 88 80 84 62M50 62C56 96 66 94 70 94", c, 8
    )
    + s(circle(50, 38, 30), c)
    + dots([(40, 40), (60, 40)], 5),
    "bottle": lambda c: s("M38 6H62V30C84 40 88 58 88 68C88 88 70 94 50 94S12 88 12 68C12 58 16 40 38 30Z", c)
    + s(box(34, 2, 32, 14, 5), "#a86b3c", 5),
    # Beasts
    "bird": lambda c: s("M14 54C14 26 36 12 56 18C74 24 78 40 74 52C88 60 92 78 96 84C70 92 14 96 14 54Z", c)
    + s("M20 40L2 50L20 58Z", "#ffb03a", 5)
    + dots([(36, 38)], 6),
    "owl": lambda c: animal(c, "point", nose="#ffb03a").replace('r="6"', 'r="11"').replace('r="2"', 'r="4"'),
    "dragon": lambda c: l("M30 28L22 6M70 28L78 6", "#ffcf4d", 7) + animal(c, "none", tone(c, 1.3)),
    **{
        name: lambda c, look=look: animal(c, *look)
        for name, look in {
            "bear": ("round",),
            "hare": ("long",),
            "fox": ("point",),
            "deer": ("horn",),
            "mole": ("none", "#ffc2c9", "#ff6f91"),
            "boar": ("point", "#ffb9a8"),
            "badger": ("round", "#ffffff"),
        }.items()
    },
    **{f"dice{n}": lambda c, n=n: dice(n, c) for n in range(1, 7)},
}


def content(name):
    """Another sprite's root and what is in it, whose names are its own."""
    root = xml.parse(SPRITES / f"{name}.svg").getroot()
    text = "".join(xml.tostring(child, "unicode") for child in root)
    text = re.sub(r' xmlns="[^"]*"', "", text)
    global clips
    clips += 1
    return root, re.sub(r'( id="|href="#|url\(#)(\w+)', rf"\1\2_{clips}", text)


def sprite(name, colour):
    """Another sprite, fitted into the square; its light parts take the colour."""
    root, text = content(name)
    if colour:
        light = [int(colour[i : i + 2], 16) / 255 for i in (1, 3, 5)]

        def tint(match):
            digits = match[1] if len(match[1]) == 6 else "".join(2 * digit for digit in match[1])
            parts = [int(digits[i : i + 2], 16) for i in (0, 2, 4)]
            return match[0] if max(parts) < 90 else "#" + "".join(f"{round(p * k):02x}" for p, k in zip(parts, light))

        text = re.sub(r"#([0-9a-f]{6}|[0-9a-f]{3})\b", tint, text)
    width, height = float(root.get("width")), float(root.get("height"))
    view = [float(part) for part in root.get("viewBox", f"0 0 {width} {height}").split()]
    scale = 100 / max(view[2:])
    x, y = (50 - scale * (view[i] + view[i + 2] / 2) for i in (0, 1))
    return f'<g transform="translate({x:.1f} {y:.1f}) scale({scale:.3f})">{text}</g>'


PART = re.compile(r"([=^]?)([\w/]+)(?::(\w+))?(?:@(-?\d+))?(?:\*([\d.]+))?(?:([+-]\d+),([+-]?\d+))?$")


def draw(parts):
    out, inner = "", 0.9
    for part in parts.split():
        kind, name, colour, turn, size, x, y = PART.match(part).groups()
        colour = COLOURS.get(colour, f"#{colour}" if colour else None)
        inside = sprite(name, colour) if "/" in name else SHAPES[name](colour or "#ffffff")
        scale, x, y = float(size or 1), float(x or 0), float(y or 0)
        if turn and "/" in name:  # what is long has more room along the diagonal
            scale *= 1.28
        if kind == "=":
            scale *= 0.96
        elif kind == "^":
            scale, x, y = scale * 0.46, x + 26, y + 26
        else:
            scale *= inner
        place = f"translate({50 + x:g} {50 + y:g}) rotate({turn or 0}) scale({scale:.3f}) translate(-50 -50)"
        out += f'<g transform="{place}">{inside}</g>'
        if kind == "=":
            inner = 0.6
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 100 100">{out}</svg>\n'


# ---- Icons, by atlas

ICONS = {
    "InGameUI": """
        Buff_107 clock:b ^person:w
        Buff_108 person:w*.6-20,-6 person:c*.6+20,-6 ^plus:g | Buff_109 flag:g ^plus:y
        Buff_110 card:b star:w*.5 ^up:g | Buff_111 card:p star:w*.5 ^up:g | Buff_112 card:y star:w*.5 ^up:g
        Buff_113 card:g@-10*.85-10,0 card:l@8*.85+10,0 ^plus:y | Buff_126 person:w ^heart:k
        Buff_127 person:w ^Unit/Sword@45 | Buff_129 Unit/Head_Skull ^heart:k | Buff_130 Unit/Head_Skull ^Unit/Sword@45
        Buff_131 Unit/Head_Skull ^down:b | Buff_132 Unit/Head_Skull:r ^down:b | Buff_133 Effect/Dizzy*1.1 ^clock:b
        Buff_134 Map/OakBarrel ^plus:g | Buff_135 card:w person:b*.6 ^plus:g | Buff_137 Unit/Head_Skull:l ^up:g
        Buff_138 card:w person:g*.6 ^heart:k | Buff_201 crown:y ^Unit/Sword@45 | Buff_202 crown:y ^heart:k
        Buff_203 target:r ^plus:g | Buff_204 bottle:k ^plus:w | Buff_205 bottle:r ^heart:w | Buff_207 crown:y ^bolt:b
        Buff_401 Map/Mana ^plus:g | Buff_402 Map/Mana ^up:g | Buff_501 card:c ^plus:g | Buff_502 gift:p
        Buff_503 coin:y ^plus:g | Buff_505 dragon:g ^plus:y

        Ability_501 =disc:r Unit/Sword@45 | Ability_502 =disc:r heart:w | Ability_504 =disc:r target:o
        Ability_505 =disc:r Effect/Burst:y | Ability_506 =disc:r boot:n | Ability_507 =disc:r Unit/Head_Skull
        Ability_508 =disc:r bolt:y | Ability_601 =disc:p Unit/Sword@45 | Ability_602 =disc:p heart:w
        Ability_603 =disc:p target:o | Ability_604 =disc:p Effect/Burst:y | Ability_651 =disc:g Unit/Sword@45
        Ability_652 =disc:g heart:w | Ability_653 =disc:y Unit/Sword@45 | Ability_654 =disc:y heart:k
        Ability_1041 =disc:b Unit/Sword@45 | Ability_1042 =disc:b heart:w | Ability_1043 =disc:b bolt:y
        Ability_1045 =disc:b Effect/Burst:y | Ability_1048 =disc:b clock:o | Ability_1009 =disc:t boot:n
        Ability_1014 =disc:t Effect/Shield | Ability_138 =disc:n coin:y | Ability_116 =disc:n Map/Exp
        Ability_206 =disc:n bottle:k

        Synergy_1 =hex:r Unit/Sword@45 | Synergy_2 =hex:b Effect/Shield:w | Synergy_3 =hex:k heart:w
        Synergy_4 =hex:p arms:k | Synergy_5 =hex:n Map/OakBarrel | Synergy_6 =hex:w plus:r | Synergy_7 =hex:g foot:c
        Synergy_8 =hex:y sun:w | Synergy_9 =hex:d hole:p | Synergy_10 =hex:o Effect/Arrow@-45
        Synergy_11 =hex:r tooth:w | Synergy_12 =hex:b drop:w | Synergy_13 =hex:g flag:w
        Synergy_14 =hex:o Effect/Shield:y | Synergy_18 =hex:m robot:s | Synergy_19 =hex:t mole:n
        Synergy_20 =hex:r target:w | Synergy_21 =hex:p ask:w | Synergy_22 =hex:b wing:w | Synergy_23 =hex:l bird:b

        MapIcon_0 =tile:m check:w | MapIcon_1 =tile:r crown:y ^down:b | MapIcon_2 =tile:r person:w ^down:b
        LifePoint_On heart:r*1.1 | LifePoint_Off heart:d*1.1 | Icon_Speed_1 next:w
        Icon_Speed_2 next:w*.7-18,0 next:w*.7+18,0 | Icon_Speed_3 next:y*.6-28,0 next:y*.6+0,0 next:y*.6+28,0
        DebuffIcon_Earthquake =tile:n quake:c | Icon_BuffImage_Unit1_2 =tile:g plus:w
        Icon_BuffImage_ExpPer =tile:d hole:p

        RedRoomDebuff_1_1 =tile:b Map/OakBarrel | RedRoomDebuff_1_2 =tile:b chest:n | RedRoomDebuff_1_3 =tile:b gift:p
        RedRoomDebuff_1_4 =tile:b person:y | RedRoomDebuff_1_5 =tile:b heart:r | RedRoomDebuff_1_6 =tile:b hex:o
        RedRoomDebuff_1_7 =tile:b person:w ^up:g | RedRoomDebuff_1_8 =tile:b Unit/Sword@45 ^up:g
        RedRoomDebuff_2_1 =tile:r Effect/Ghost | RedRoomDebuff_2_2 =tile:r Effect/Bomb
        RedRoomDebuff_2_3 =tile:r Unit/Sword@45 ^down:b | RedRoomDebuff_2_4 =tile:r Unit/Head_Skull ^plus:y
        RedRoomDebuff_2_5 =tile:r target:w | RedRoomDebuff_2_6 =tile:r ask:w
        RedRoomDebuff_2_8 =tile:r Unit/Head_Skull ^up:y | RedRoomDebuff_2_11 =tile:r crown:y ^down:b
        RedRoomDebuff_2_12 =tile:r person:w ^down:b | RedRoomDebuff_1_Hero301 =tile:p Unit/Head_Skull ^up:g
        RedRoomDebuff_1_Hero303 =tile:p Effect/Fist ^up:g | RedRoomDebuff_1_Hero305 =tile:p Effect/Jelly:l ^up:g
        RedRoomDebuff_1_Hero310_1 =tile:p sun:y | RedRoomDebuff_1_Hero310_2 =tile:p moon:y
        RedRoomDebuff_1_Hero311_1 =tile:p Effect/Fire | RedRoomDebuff_1_Hero311_2 =tile:p Effect/Flake
        RedRoomDebuff_1_Hero311_3 =tile:p bolt:y | RedRoomDebuff_1_Hero313 =tile:p tooth:w ^up:g
        RedRoomDebuff_1_Hero313_2 =tile:p Unit/Bone@45 ^up:g | RedRoomDebuff_1_Synergy_23 =hex:l bird:b ^up:g
        RedRoomDebuff_MultiHeroUp1 =tile:t Unit/Sword@45 ^up:g | RedRoomDebuff_MultiHeroUp2 =tile:t heart:k ^up:g
    """,
    "OutGameUI": """
        Item_111 Effect/Knife:c@-45 | Item_112 Effect/Knife@-45*1.15 | Item_113 Effect/Knife@-45 ^wing:n
        Item_114 Effect/Knife@-45 Effect/Knife@-135 | Item_115 Effect/Knife@-45 ^wave:t
        Item_116 Effect/Knife@-45 ^moon:y | Item_117 Effect/Knife:l@-45 ^Effect/Leaf
        Item_118 Effect/Knife@-20*.88 Effect/Knife@-55*.88 Effect/Knife@-90*.88 | Item_119 Effect/Knife@-45 ^flower:k
        Item_1111 Effect/Knife:b@-45 ^Effect/Flake | Item_1112 Effect/Knife:k@-45 ^wing:w | Item_121 Effect/Axe*.8
        Item_122 Effect/Axe | Item_123 Effect/Axe:b*1.1 | Item_124 Effect/Axe ^Effect/Rock:s
        Item_125 Effect/Axe:y ^drop:o | Item_126 Effect/Axe ^Unit/Bone@45 | Item_127 Effect/Axe:r ^crown:y
        Item_128 Effect/Axe ^flag:r | Item_131 Unit/Staff@45 | Item_132 Unit/Staff@45 ^bolt:y
        Item_133 Unit/Staff@45 ^Effect/Flake | Item_134 Unit/Staff@45 ^Effect/Burst:o | Item_135 Unit/Staff@45 ^star:y
        Item_136 Unit/Staff@45 ^Effect/Fireball@135 | Item_141 Unit/Bow | Item_142 Unit/Bow ^Effect/Flake
        Item_143 Unit/Bow ^heart:r | Item_144 Unit/Bow ^drop:b | Item_145 Unit/Bow*1.15 Effect/Arrow
        Item_151 Effect/Hammer:n | Item_152 Effect/Hammer | Item_153 Effect/Hammer ^quake:c
        Item_154 Effect/Hammer ^plus:g | Item_155 Effect/Hammer ^drum:r | Item_156 Effect/Hammer:y ^drop:y
        Item_157 Effect/Hammer:b ^bolt:y | Item_158 Effect/Hammer ^Effect/Mushroom | Item_161 Unit/Spear:n@45
        Item_162 Unit/Spear@45 ^bird:b | Item_163 Unit/Spear@45-12,0 Unit/Spear@45 Unit/Spear@45+12,0
        Item_164 Unit/Spear@45 ^Effect/Shield | Item_165 Unit/Spear@45 ^moon:s | Item_166 Unit/Spear:r@45 ^dragon:g
        Item_171 gun:g | Item_172 gun:m ^target:r | Item_173 gun:b ^Effect/Orb:k | Item_174 gun:o ^drop:l
        Item_175 gun:y ^sun:w | Item_181 cannon:m | Item_182 cannon:o | Item_183 cannon:b ^Effect/Cog
        Item_184 cannon:k ^star:y | Item_185 cannon:y ^sun:o | Item_201 Effect/Shield:c | Item_202 lantern:m
        Item_203 Effect/Shield:l ^star:r | Item_204 horn:c | Item_205 bag:w | Item_206 Effect/Hook
        Item_207 Effect/Fist:l | Item_208 Effect/Shield:y | Item_209 flag:r | Item_210 Effect/Orb:p ^star:y
        Item_211 clock:o | Item_301 boot:n | Item_302 boot:b ^wing:w | Item_303 boot:g ^up:y
        Item_304 boot:w ^Effect/Ghost | Item_305 slipper:k | Item_306 boot:m ^flag:r | Item_307 boot:r ^bolt:y
        Item_308 boot:o ^quake:c | Item_401 Unit/Hat_Cap:n | Item_402 Unit/Hat_Helmet:s
        Item_403 Unit/Hat_Cap:g ^Effect/Feather:r | Item_404 laurel:g | Item_405 Unit/Hat_Helmet:y ^sun:w
        Item_406 Unit/Hat_Hood:p ^Effect/Ghost | Item_407 chef:w | Item_408 Unit/Hat_Wizard:b | Item_501 ring:o
        Item_502 clover:g | Item_503 drum:r | Item_504 medal:k ^heart:r | Item_505 tooth:w | Item_506 medal:y
        Item_507 hourglass:n | Item_508 seal:r | Item_601 shirt:c | Item_602 shirt:n | Item_603 shirt:m ^Effect/Shield
        Item_604 Unit/Body_Armor:s | Item_605 cape:g ^Effect/Leaf | Item_606 cape:r ^flag:y
        Item_607 Unit/Body_Armor:o ^Effect/Fire | Item_608 Unit/Body_Tunic:b ^wing:w
        Head_18 Unit/Hat_Hood:p ^Effect/Ghost | Grade_Union_1 =hex:m star:w | Grade_Union_2 =hex:b star:w
        Grade_Union_3 =hex:p star:y | Grade_Union_4 =hex:o crown:y | Dice_Result_1 dice1:w*1.1
        Dice_Result_2 dice2:w*1.1 | Dice_Result_3 dice3:w*1.1 | Dice_Result_4 dice4:w*1.1 | Dice_Result_5 dice5:w*1.1
        Dice_Result_6 dice6:w*1.1 | Icon_Close cross:w | Icon_Check check:w | Icon_Ask ask:w | Icon_Plus plus:w
        Icon_Next next:w | Icon_Previous next:w@180 | Icon_Time clock:b | Icon_Ad film:p | Icon_Home island:g
        Icon_Shop coin:y | Icon_Option Effect/Cog:w | Icon_Friend person:b | Icon_Post scroll:r
        Icon_Guild flag:b | Icon_Rank podium:y | Icon_Chat Effect/Bubble | Icon_Quest scroll:g | Icon_Book book:b
        Icon_Attack Unit/Sword@45 | Icon_Health heart:r | Icon_Speed bolt:y | Icon_Range target:r
        Icon_Shield Effect/Shield | Icon_Account person:y ^Effect/Cog:w | Icon_Notice bell:y | Icon_Exit door:n ^next:y
        Icon_Copy card:s*.8-12,-10 card:w*.8+12,10
    """,
    "Reward": """
        Reward_MiniIcon gift:b | Reward_Exp Map/Exp | Reward_PassPoint =disc:y up:w | Reward_Gold Map/Gold | Reward_Dia Map/Dia
        Reward_Ticket ticket:r | Reward_Sotang ticket:b ^next:w | Reward_Apple Map/Apple | Reward_Money coin:g
        Reward_AD film:p | Reward_InApp gift:y | Reward_RandScroll scroll:b ^ask:w | Reward_ItemScroll scroll:b
        Reward_RandItem Unit/Sword@45 ^ask:w | Reward_RandHero crown:y ^ask:w | Reward_RandUnit person:w ^ask:w
        Reward_RandPuzzle puzzle:b ^ask:w | Reward_RandKelmir island:g ^ask:w | Reward_RandCreature bear:n ^ask:w
        Reward_RandPipe pipe:o ^ask:w | Reward_RandKelmirCreaturePipe island:p ^ask:w | Reward_Item Unit/Sword@45
        Reward_ItemBox_Part chest:n | Reward_ItemBox_All chest:p | Reward_SelectItem Unit/Sword@45 ^pick:g
        Reward_SelectItemAll chest:y ^pick:g | Reward_Unit person:w | Reward_SelectUnit person:w ^pick:g
        Reward_Hero crown:y | Reward_SelectHero crown:y ^pick:g | Reward_Skin shirt:k | Reward_RandSkin shirt:k ^ask:w
        Reward_RandSkinAll gift:k ^shirt:y | Reward_Kelmir island:g | Reward_SelectKelmir island:g ^pick:g
        Reward_SelectCreature bear:n ^pick:g | Reward_SelectKelmirAll island:p ^pick:g
        Reward_ItemCubeSelect cube:b ^pick:g | Reward_ItemCubeRandom cube:b ^ask:w
        Reward_KelmirCubeSelect cube:g ^pick:g | Reward_KelmirCubeRandom cube:g ^ask:w
        Reward_GuildExp Map/GuildPoint ^up:g | Reward_GuildQuestPoint Map/GuildPoint ^check:w
        Reward_GuildShopCoin coin:b ^flag:r | Reward_GuildPoint Map/GuildPoint | Reward_Box_Item chest:n ^Unit/Sword@45
        Reward_ItemKeyA key:o | Reward_Box_Tower chest:b ^person:w | Reward_HeroUnitKeyA key:b
        Reward_InviteFriend person:g ^plus:w | Reward_BingoTicket ticket:y ^flower:k | Reward_BingoFlower flower:k
        Reward_BoardDice dice5:w | Reward_BoardStar star:y | Reward_WeeklyRankCoin coin:o ^crown:y
        Reward_Title medal:y | Reward_Kelmir_LvUp gem:k ^up:y | Reward_GuildBox_1 gift:g*.75
        Reward_GuildBox_2 gift:b*.85 | Reward_GuildBox_3 gift:p | Reward_GuildBox_4 gift:y*1.08
        Reward_GuildCollection statue:y star:y*.5+0,-20 | Reward_GuildProfileBox_1 picture:l
        Reward_GuildProfileBox_2 picture:b ^star:y | Reward_GuildProfileBox_3 picture:p ^crown:y
        Reward_GuildStatueBox_1 chest:s ^bear:n | Reward_GuildStatueBox_2 chest:b ^bear:n
        Reward_GuildStatueBox_3 chest:p ^bear:y | Reward_GuildAzitBox_1 chest:s ^island:g
        Reward_GuildAzitBox_2 chest:b ^island:g | Reward_GuildAzitBox_3 chest:p ^island:y
        Puzzle_Hero_Random puzzle:s crown:y*.5+0,12 | Puzzle_Hero_Random_2 puzzle:b crown:y*.5+0,12
        Puzzle_Hero_Random_3 puzzle:o crown:y*.5+0,12 | Puzzle_Unit_Random puzzle:s person:w*.5+0,12
        Puzzle_Unit_Random_2 puzzle:o person:w*.5+0,12 | Puzzle_Unit_Random_3 puzzle:r person:w*.5+0,12
        Box_Item_Pack_1 chest:n ^Unit/Sword@45 | Box_Item_Pack_2 chest:n ^Effect/Shield
        Box_Item_Pack_3 chest:n ^boot:b | Box_Item_Pack_4 chest:n ^Unit/Hat_Helmet:s | Box_Item_Pack_5 chest:n ^ring:y
        Box_Item_Pack_6 chest:n ^shirt:r | Box_Item_Pack_R chest:p ^star:y | UpgradeScroll_1 scroll:r ^Unit/Sword@45
        UpgradeScroll_2 scroll:b ^Effect/Shield | UpgradeScroll_3 scroll:g ^boot:n
        UpgradeScroll_4 scroll:y ^Unit/Hat_Helmet:s | UpgradeScroll_5 scroll:p ^ring:y
        UpgradeScroll_6 scroll:o ^shirt:b | Random_Kelmir_Select island:y ^pick:g
        Dia_Pack_1 Map/Dia*.6-20,-10 Map/Dia*.6+20,-10 Map/Dia*.7+0,14
        Dia_Pack_2 Map/Dia*.46-15,-25 Map/Dia*.46+15,-25 Map/Dia*.5-27,-1 Map/Dia*.5+27,-1 Map/Dia*.56+0,-4 Map/Dia*.56-15,22 Map/Dia*.56+15,22
        Dia_Pack_3 sack:n*.9+0,-4 Map/Dia*.5+0,6 Map/Dia*.4-30,30 Map/Dia*.4+30,30
        Dia_Pack_4 Map/Dia*.4-13,-32 Map/Dia*.4+13,-32 sack:p*.98+0,6 Map/Dia*.6+0,14 Map/Dia*.4-31,32 Map/Dia*.4+31,32
        Dia_Pack_5 lid:n*.96+0,-10 Map/Dia*.5-22,-8 Map/Dia*.5+22,-8 Map/Dia*.55+0,-14 trunk:n*.96+0,6
        Dia_Pack_6 lid:p+0,-10 Map/Dia*.5-24,-10 Map/Dia*.5+24,-10 Map/Dia*.55-11,-22 Map/Dia*.55+12,-17 trunk:p+0,4 Map/Dia*.4-31,31 Map/Dia*.4+31,31 Map/Dia*.36+12,34
        Kelmir_Icon_101 Effect/Puff ^star:y | Kelmir_Icon_102 Effect/Snail
        Kelmir_Icon_104 mole:d | Kelmir_Icon_105 bear:n ^drop:b | Kelmir_Icon_106 bird:n
        Kelmir_Icon_107 Effect/Burst:n*1.15 mole:c*.72 | Kelmir_Icon_108 fox:o | Kelmir_Icon_109 owl:n
        Kelmir_Icon_110 badger:m | Kelmir_Icon_111 deer:c | Kelmir_Icon_112 badger:s ^moon:y
        Kelmir_Icon_113 hare:w ^star:k | Kelmir_Icon_114 bird:o ^Effect/Fire | Kelmir_Icon_115 dragon:g ^moon:y
        Kelmir_Icon_301 pipe:o | Kelmir_Icon_302 pipe:b | Kelmir_Icon_303 pipe:y
    """,
    "Guild": """
        Guild_1001 statue:s hare:s*.7+0,-18 | Guild_1002 statue:s boar:s*.7+0,-18 | Guild_1003 statue:s owl:s*.7+0,-18
        Guild_1004 statue:s fox:m*.7+0,-18 | Guild_1005 statue:s bear:s*.7+0,-18
        Guild_1006 statue:s Effect/Shield:s*.65+0,-18 | Guild_1007 statue:y dragon:y*.7+0,-18
        Guild_1008 statue:y crown:y*.6+0,-18 | Guild_2001 picture:b Effect/Shield:w*.5
        Guild_2002 picture:l Effect/Leaf*.5 | Guild_2003 picture:b sun:y*.5 | Guild_2004 picture:d moon:y*.5
        Guild_2005 picture:r crown:y*.5 | Guild_3001 island:g flower:k*.26-27,-14 flower:k*.2+29,-14
        Guild_3002 island:c sun:y*.3-27,-18
        Guild_3003 cloud:w island:l*.5+0,-14
    """,
    "Kelmir": "Kelmir_Empty_1 island:d ask:w*.5+0,-10",
}

# Parts that come in several colours or with several marks.
GRADES = "mbpoyr"
for kind, picture in dict(Kelmir="island:g", Creature="bear:n", Pipe="pipe:o").items():
    ICONS["Reward"] += f" | Random_{kind}_All chest:y ^{picture}"
    for number in range(1, 6):
        ICONS["Reward"] += f" | Random_{kind}_{number} chest:{GRADES[number - 1]} ^{picture}"
for number in range(6):
    ICONS["Reward"] += f" | Random_KelmirAll_{number} chest:{GRADES[number]} ^star:w"
for number, island in enumerate(
    ("g flower:k", "b drop:8fe0ff", "m gem:p", "c mill:w", "s Effect/Flake:b", "r Effect/Fire", "w cloud:b")
):
    ground, mark = island.split()
    parts = f"island:{ground} {mark}*.5+0,-20"
    ICONS["Reward"] += f" | Kelmir_Icon_{201 + number} {parts}"
    ICONS["Kelmir"] += f" | Kelmir_{201 + number} {parts}"

# ---- Grounds of other sizes

GRADE_COLOURS = "#8d88a0 #5da85a #3f8fe0 #9a5fe0 #f0803c #1fc9ab #f5bd2f #f2505e #ff9ed8".split()


def grade(colour):  # to be stretched: its border is 24 wide
    return (
        '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="120">'
        f'<rect width="120" height="120" rx="24" fill="{RIM}"/>'
        f'<rect x="5" y="5" width="110" height="110" rx="19" fill="{tone(colour, 0.7)}"/>'
        f'<rect x="5" y="5" width="110" height="101" rx="19" fill="{tone(colour, 1.2)}"/>'
        f'<rect x="13" y="13" width="94" height="86" rx="13" fill="{tone(colour, 0.85)}"/></svg>\n'
    )


def banner(colour, sign=""):  # behind a short text, or with a sign
    shape = s("M8 10H172L156 50L172 90H8L24 50Z", colour)
    if sign:
        shape += f'<g transform="translate(56 16) scale(.68)">{sprite(sign, None)}</g>'
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="180" height="100">{shape}</svg>\n'


def film():  # stands for a video, whatever its language: a gift in the lobby's landscape
    layers = "".join(content(f"Lobby/{name}")[1] for name in ("Sky", "Far", "Woods"))
    hill = '<path d="M-640 20Q0-70 640 20V200H-640Z" fill="#8ed65f"/>'
    picture = (
        sprite("Map/Object_Box_Normal", None)
        + f'<g transform="translate(30 36) scale(.4)">{SHAPES["next"]("#ffffff")}</g>'
    )
    return (
        '<svg xmlns="http://www.w3.org/2000/svg" width="640" height="360" viewBox="-480 -420 960 540">'
        f'{layers}{hill}{content("Lobby/Disc")[1]}<g transform="translate(-180 -350) scale(3.6)">{picture}</g></svg>\n'
    )


# ---- Flags: a ground of stripes (across or down), then what lies on it. Simplified to what is told apart when small.

FLAGS = """
    za across:#e03c31,#fff,#001489 band:#007749 tri:#000 | sa across:#00843d bar:#fff
    es across:#c60b1e,#ffc400,#ffc400,#c60b1e | by across:#c8313e,#c8313e,#4aa657 | bg across:#fff,#00966e,#d62612
    cn across:#de2910 star:#ffde00,20,23,14 stars:#ffde00,5,40,9,49,18,49,30,40,39 | cz across:#fff,#d7141a tri:#11457e | dk across:#c8102e cross:#fff
    nl across:#ae1c28,#fff,#21468b
    us across:#b22234,#fff,#b22234,#fff,#b22234,#fff,#b22234 corner:#3c3b6e stars:#fff,5,8,7,20,7,32,7,14,17,26,17,8,27,20,27,32,27
    ee across:#0072ce,#000,#fff | fo across:#fff cross:#0065bd cross:#ed2939,6 | fi across:#fff cross:#003580
    fr down:#0055a4,#fff,#ef4135 | de across:#000,#dd0000,#ffce00
    gr across:#0d5eaf,#fff,#0d5eaf,#fff,#0d5eaf corner:#0d5eaf plus:#fff,20,18,14
    il across:#fff,#0038b8,#fff,#fff,#fff,#0038b8,#fff star:#0038b8,48,32,11 | hu across:#cd2a3e,#fff,#436f4d
    is across:#02529c cross:#fff cross:#dc1e35,6 | id across:#ce1126,#fff | it down:#009246,#fff,#ce2b37
    jp across:#fff disc:#bc002d,48,32,17 | kr across:#fff disc:#cd2e3a,48,32,15 half:#0047a0 marks:#000
    lv across:#9e3039,#9e3039,#fff,#9e3039,#9e3039 | lt across:#fdb913,#006a44,#c1272d
    no across:#ba0c2f cross:#fff cross:#00205b,6 | pl across:#fff,#dc143c
    br across:#009b3a diamond:#fedf00 disc:#002776,48,32,12 | ro down:#002b7f,#fcd116,#ce1126
    ru across:#fff,#0039a6,#d52b1e | rs across:#c6363c,#0c4076,#fff disc:#ffd34d,34,32,8
    sk across:#fff,#0b4ea2,#ee1c25 disc:#ee1c25,32,32,12 plus:#fff,32,32,9
    si across:#fff,#005da4,#ed1c24 disc:#005da4,26,20,9 | se across:#006aa7 cross:#fecc00
    th across:#a51931,#fff,#2d2a4a,#2d2a4a,#fff,#a51931
    tr across:#e30a17 disc:#fff,38,32,15 disc:#e30a17,43,32,12 star:#fff,60,32,9 | ua across:#0057b7,#ffd700
    vn across:#da251d star:#ff0,48,32,19 | tw across:#fe0000 corner:#000095 disc:#fff,20,17,9
    in across:#ff9933,#fff,#138808 disc:#000080,48,32,8
    gb across:#012169 saltire:#fff saltire:#c8102e,5 cross:#fff,18,48 cross:#c8102e,10,48
    ke across:#000,#bb0000,#006600 disc:#bb0000,48,32,12
    pk across:#01411c edge:#fff disc:#fff,60,32,14 disc:#01411c,65,28,12 star:#fff,70,24,7
    bd across:#006a4e disc:#f42a41,44,32,17 | ie down:#169b62,#fff,#ff883e
    my across:#cc0001,#fff,#cc0001,#fff,#cc0001,#fff corner:#010066 disc:#fc0,20,17,10 disc:#010066,24,17,8
    ph across:#0038a8,#ce1126 tri:#fff star:#fcd116,13,32,9 | ir across:#239f40,#fff,#da0000 disc:#da0000,48,32,7
    pt down:#060,#f00,#f00 disc:#ff0,32,32,11 | ca down:#f00,#fff,#fff,#f00 leaf:#f00
    au across:#012169 star:#fff,22,44,12 star:#fff,70,20,9 star:#fff,76,46,9 plus:#fff,20,17,12
    DefaultFlag across:#8d88a0 disc:#fff,48,32,18 plus:#8d88a0,48,32,18
"""


def flag(parts):
    out = ""
    for part in parts.split():
        name, values = part.split(":")
        colour, *numbers = values.split(",")
        n = [float(number) for number in numbers if number[0] != "#"]
        if name in ("across", "down"):
            stripes = values.split(",")
            for i, stripe in enumerate(stripes):
                size = (96 if name == "down" else 64) / len(stripes)
                place = (
                    f'x="{i * size:.2f}" width="{size + 0.5:.2f}" height="64"'
                    if name == "down"
                    else f'y="{i * size:.2f}" width="96" height="{size + 0.5:.2f}"'
                )
                out += f'<rect {place} fill="{stripe}"/>'
        elif name == "disc":
            out += f'<circle cx="{n[0]}" cy="{n[1]}" r="{n[2]}" fill="{colour}"/>'
        elif name in ("star", "stars"):  # x, y, r; many: r, x, y, x, y …
            x, y, r = (n[:1], n[1:2], n[2]) if name == "star" else (n[1::2], n[2::2], n[0])
            for place in (f"translate({a - r} {b - r}) scale({r / 50})" for a, b in zip(x, y)):
                out += f'<path d="{STAR}" fill="{colour}" transform="{place}"/>'
        elif name in ("cross", "saltire", "plus"):
            width = n[0] if n and name != "plus" else 14
            paths = dict(cross=f"M0 32H96M{n[1] if len(n) > 1 else 34} 0V64", saltire="M0 0L96 64M96 0L0 64")
            if name == "plus":
                x, y, r = n
                paths[name], width = f"M{x - r} {y}H{x + r}M{x} {y - r}V{y + r}", r / 2
            out += f'<path d="{paths[name]}" stroke="{colour}" stroke-width="{width}"/>'
        else:
            path = dict(
                tri="M0 0L44 32L0 64Z",
                band="M0 25H96V39H0Z",
                bar="M24 40H72V44H24Z",
                corner="M0 0H40V34H0Z",
                edge="M0 0H22V64H0Z",
                diamond="M48 7L86 32L48 57L10 32Z",
                half="M33 32A15 15 0 0 0 63 32A7.5 7.5 0 0 0 48 32A7.5 7.5 0 0 1 33 32Z",
                marks="M14 12L24 6L28 12L18 18ZM68 12L72 6L82 12L78 18Z"
                "M14 52L18 46L28 52L24 58ZM68 52L78 46L82 52L72 58Z",
                leaf="M48 12L53 22L60 18L58 32L66 28L64 38L52 46H49V54H47V46H44L32 38L30 28L38 32L36 18L43 22Z",
            )[name]
            out += f'<path d="{path}" fill="{colour}"/>'
    return (
        '<svg xmlns="http://www.w3.org/2000/svg" width="104" height="72">'
        '<clipPath id="c"><rect width="96" height="64" rx="9"/></clipPath>'
        f'<g transform="translate(4 4)"><g clip-path="url(#c)">{out}</g>'
        f'<rect width="96" height="64" rx="9" fill="none" stroke="{RIM}" stroke-width="5"/></g></svg>\n'
    )


def entries(text):
    for entry in re.split(r"\||\n", text):
        if entry.strip():
            yield entry.split(maxsplit=1)


def main():
    pictures = [
        (atlas, name, lambda parts=parts: draw(parts)) for atlas, text in ICONS.items() for name, parts in entries(text)
    ]
    pictures += [("OutGameUI", name, lambda parts=parts: flag(parts)) for name, parts in entries(FLAGS)]
    pictures += [
        ("OutGameUI", f"Grade_{i + 1:02}", lambda colour=colour: grade(colour))
        for i, colour in enumerate(GRADE_COLOURS)
    ]
    for name, colour in dict(Value_Bg="#4fabf7", Value_Bg2="#ff5a60", Value_Bg3="#ff9440").items():
        pictures.append(("OutGameUI", name, lambda colour=colour: banner(colour)))
    pictures.append(("OutGameUI", "Edge_Hot", lambda: banner("#ff5a60", "Effect/Fire")))
    for language in ("JA", "KO", "ES", "VI", "ZH-TW", "EN"):
        pictures.append(("Textures", f"NoticeVideo/Quarrow_Update_1.6.7_{language}_thumb", film))
    global clips
    for atlas, name, make in pictures:
        if not sys.argv[1:] or name in sys.argv[1:]:
            clips = 0  # a picture is the same again, whichever others are drawn
            file = SPRITES / atlas / f"{name}.svg"
            file.parent.mkdir(parents=True, exist_ok=True)
            file.write_text(make())


main()
