#!/usr/bin/python3
"""Draws the lands in which battles are fought.

    assets/tools/draw_lands.py [name ...]

A land has two pictures, 100 pixels a unit: Ground_ is the field with the hedge around it, Wood_ what rises behind its
upper edge. Both are 14.4 units wide and go on at their own other end. Nothing in them has an outline, which belongs to
those who fight, and whatever catches the eye lies near the rim: the middle is theirs.

The light comes from above on the left. Shapes of one colour are one path, as each path costs time when a battle begins.
"""

import math
import pathlib
import random
import re
import sys

SPRITES = pathlib.Path(__file__).parent.parent / "sprites/Map"
WIDTH = 1440

# ---- Shapes


def smooth(points):
    """A closed line through the points."""
    n = len(points)
    path = f"M{points[0][0]:.0f} {points[0][1]:.0f}"
    for i in range(n):
        (ax, ay), (bx, by), (cx, cy), (dx, dy) = (points[(i + k) % n] for k in (-1, 0, 1, 2))
        path += f"C{bx + (cx - ax) / 6:.0f} {by + (cy - ay) / 6:.0f} "
        path += f"{cx - (dx - bx) / 6:.0f} {cy - (dy - by) / 6:.0f} {cx:.0f} {cy:.0f}"
    return path + "z"


def poly(*points):
    return "M" + "L".join(f"{x:.0f} {y:.0f}" for x, y in points) + "z"


def stamp(x, y, size, shape):
    """A small shape, written with relative commands in hundredths of its size."""
    return f"M{x:.0f} {y:.0f}" + re.sub(r"-?\d+", lambda number: f"{int(number[0]) * size / 100:.0f}", shape)


def oval(x, y, rx, ry=None):
    ry = ry or rx
    return f"M{x - rx:.0f} {y:.0f}a{rx:.0f} {ry:.0f} 0 1 1 {2 * rx:.0f} 0a{rx:.0f} {ry:.0f} 0 1 1 {-2 * rx:.0f} 0z"


def bumpy(points, plump=0.6, flat=False):
    """A closed line of arcs that bulge outwards, clockwise. One such line is drawn faster than ovals that overlap."""
    path, (x, y) = f"M{points[0][0]:.0f} {points[0][1]:.0f}", points[0]
    for bx, by in points[1:] + ([] if flat else points[:1]):
        far = math.hypot(bx - x, by - y) * plump
        path += f"A{far:.0f} {far:.0f} 0 0 1 {bx:.0f} {by:.0f}"
        x, y = bx, by
    return path + "z"


def blossom(x, y, size):
    turns = [i * math.tau / 5 for i in range(5)]
    return bumpy([(x + math.sin(a) * size, y - math.cos(a) * size) for a in turns], 0.66)


def ring(r, x, y, rx, ry, corners=16, wobble=0.1):
    """Points around a spot of ground."""
    sizes = [1 + r.uniform(-wobble, wobble) for _ in range(corners)]
    turns = [i * math.tau / corners for i in range(corners)]
    return [(x + math.cos(a) * rx * s, y + math.sin(a) * ry * s) for a, s in zip(turns, sizes)]


def inner(x, y, line, part):
    """The same line around (x, y), smaller, and flatter as what lies in a hollow."""
    return [(x + (a - x) * part, y + (b - y) * (part - 0.1) + 8) for a, b in line]


def grassy(r, line, height):
    """A closed line whose blades rise over what is behind them; a smooth one where none grow."""
    if not height:
        return smooth(line)
    path, (x, y), blade = "", (0, 0), False
    for (ax, ay), (bx, by) in zip(line, line[1:] + line[:1]):
        count = max(1, round(math.dist((ax, ay), (bx, by)) / 11))
        for i in range(count):
            to = [ax + (bx - ax) * i / count, ay + (by - ay) * i / count]
            if blade := not blade:
                to = to[0] + r.uniform(-6, 6), to[1] - height * r.uniform(0.5, 1.3)
            to = round(to[0]), round(to[1])
            path += f"{'l' if path else 'M'}{to[0] - x} {to[1] - y}"
            x, y = to
    return path + "z"


def tuft(r, x, y, size):
    path = f"M{x - size * 0.5:.0f} {y:.0f}"
    for lean, high in ((-0.5, 0.6), (-0.15, 1), (0.2, 0.9), (0.5, 0.55)):
        high *= size * r.uniform(0.85, 1.15)
        path += f"l{lean * size:.0f} {-high:.0f} {size * 0.25 - lean * size:.0f} {high:.0f}"
    return path + "z"


def leaf(x, y, length, angle):
    c, s = math.cos(angle) * length / 2, math.sin(angle) * length / 2
    path = f"M{x - c:.0f} {y - s:.0f}Q{x - s * 0.72:.0f} {y + c * 0.72:.0f} {x + c:.0f} {y + s:.0f}"
    return path + f"Q{x + s * 0.72:.0f} {y - c * 0.72:.0f} {x - c:.0f} {y - s:.0f}z"


def mix(one, other, part):
    a, b = ([int(colour[i : i + 2], 16) for i in (1, 3, 5)] for colour in (one, other))
    return "#" + "".join(f"{round(p + (q - p) * part):02x}" for p, q in zip(a, b))


class Picture:
    def __init__(self, width, height):
        self.width, self.height, self.parts = width, height, []

    def fill(self, colour, *paths, down=0):
        if d := "".join(paths):
            moved = f' transform="translate(0 {down})"' if down else ""
            self.parts.append(f'<path fill="{colour}" d="{d}"{moved}/>')

    def line(self, colour, width, *paths, down=0):
        self.fill(f'none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round', *paths, down=down)

    def stand(self, r, draw, places, size, colours):
        """Things at one depth. Their shapes are sorted by tone, dark ones behind light ones."""
        tones = [[] for _ in colours]
        for x, y in places:
            seed, tall = r.random(), r.uniform(*size)
            for way in (-self.width, 0, self.width):  # what sticks out at one end comes in at the other
                if -160 < x + way < self.width + 160:
                    for tone, shape in draw(random.Random(seed), x + way, y, tall):
                        tones[tone].append(shape)
        for colour, shapes in zip(colours, tones):
            self.fill(colour, *shapes)

    def save(self, name):
        head = f'<svg xmlns="http://www.w3.org/2000/svg" width="{self.width}" height="{self.height}"'
        body = "\n  ".join(self.parts)
        (SPRITES / f"{name}.svg").write_text(f'{head} viewBox="0 0 {self.width} {self.height}">\n  {body}\n</svg>\n')


# ---- Plants and rocks that stand on (x, y): the tone and line of each of their shapes. Tone 0 is the shadow on the
# ground, 1 the trunk, those after it go from dark to light.


def crown(r, x, y, w, h, hull, middle, plump=0.56, flat=False):
    """Leaves: all of them, and those towards the light."""
    hull = [(x + (dx + r.uniform(-0.05, 0.05)) * w, y - (dy + r.uniform(-0.02, 0.02)) * h) for dx, dy in hull]
    cx, cy = x - w * 0.1, y - h * middle
    yield 2, bumpy(hull, plump, flat)
    yield 3, bumpy([(cx + (px - cx) * 0.82, cy + (py - cy) * 0.76) for px, py in hull], plump, flat)


def leafy(r, x, y, h):
    w = h * 0.42
    yield 0, oval(x + w * 0.2, y, w, h * 0.07)
    yield 1, poly((x - h * 0.05, y), (x - h * 0.03, y - h * 0.4), (x + h * 0.03, y - h * 0.4), (x + h * 0.06, y))
    left = (-0.46, 0.34), (-0.92, 0.46), (-0.74, 0.72), (-0.42, 0.92)
    right = (0.16, 0.98), (0.64, 0.84), (0.86, 0.64), (0.88, 0.42), (0.36, 0.32)
    yield from crown(r, x, y, w, h, left + right, 0.7)
    for dx, dy, size in ((-0.4, 0.87, 0.25), (0.14, 0.93, 0.2), (-0.66, 0.62, 0.15)):
        yield 4, oval(x + dx * w, y - dy * h, w * size, w * size * 0.5)


def bush(r, x, y, h):
    yield 0, oval(x + h * 0.06, y, h, h * 0.15)
    hull = ((-0.8, 0), (-0.96, 0.44), (-0.52, 0.84), (0.12, 0.98), (0.68, 0.8), (0.96, 0.4), (0.8, 0))
    yield from crown(r, x, y, h, h, hull, 0.46, 0.56, True)
    yield 4, oval(x - h * 0.24, y - h * 0.96, h * 0.24, h * 0.12)
    yield 4, oval(x - h * 0.74, y - h * 0.64, h * 0.13, h * 0.09)


def pine(r, x, y, h):
    """Three tiers of branches, the lowest the widest, with the lightest tone on top of them."""
    w = h * r.uniform(0.27, 0.33)
    yield 0, oval(x + w * 0.2, y, w * 1.15, h * 0.06)
    yield 1, poly((x - h * 0.04, y), (x - h * 0.04, y - h * 0.2), (x + h * 0.04, y - h * 0.2), (x + h * 0.04, y))
    for foot, top, wide in ((0.1, 0.56, 1), (0.34, 0.78, 0.8), (0.58, 1, 0.56)):
        a, b, half = y - foot * h, y - top * h, w * wide
        edge = (x + half, a), (x + half * 0.4, a + h * 0.06), (x - half * 0.4, a + h * 0.06), (x - half, a)
        yield 2, poly((x, b), *edge)
        yield 3, poly((x, b), (x + half * 0.16, a + h * 0.06), *edge[2:])
        cap = ((0, 0), (0.34, 0.42), (0.06, 0.36), (-0.14, 0.56), (-0.44, 0.46))
        yield 4, poly(*((x + half * dx, b + (a - b) * dy) for dx, dy in cap))


def mesa(r, x, y, h):
    """A rock with a flat top: the shaded side, the sunny one, the top, and layers of stone."""
    w, cut = h * r.uniform(0.42, 0.7), r.uniform(0.1, 0.35)

    def at(*points):
        return poly(*((x + dx * w, y - dy * h) for dx, dy in points))

    left = ((-1, 0), (-0.9, 0.4), (-0.78, 0.45), (-0.7, 0.94), (-0.5, 1))
    yield 0, oval(x + w * 0.25, y, w * 1.15, h * 0.09)
    yield 2, at(*left, (0.5, 1), (0.66, 0.95), (0.74, 0.55), (0.9, 0.5), (1, 0))
    yield 3, at(*left, (cut, 1), (cut + 0.1, 0.5), (cut, 0))
    yield 2, at((-0.74, 0.7), (cut * 0.6, 0.7), (cut * 0.4, 0.65), (-0.75, 0.66))
    yield 4, at((-0.7, 0.94), (-0.5, 1), (0.5, 1), (0.66, 0.95), (0.6, 0.89), (-0.66, 0.87))
    yield 5, at((-0.75, 0.68), (cut * 0.8, 0.7), (cut * 0.6, 0.64), (-0.76, 0.63))
    yield 5, at((-0.93, 0.3), (cut * 0.2, 0.31), (cut * 0.4, 0.25), (-0.94, 0.24))


def boulder(r, x, y, h):
    w = h * r.uniform(0.8, 1.2)

    def at(*points):
        return smooth([(x + dx * w, y - dy * h) for dx, dy in points])

    yield 0, oval(x + w * 0.15, y, w * 1.2, h * 0.2)
    yield 2, at((-1, 0), (-0.85, 0.6), (-0.2, 1), (0.6, 0.8), (1, 0.2), (0.9, 0))
    yield 3, at((-0.95, 0.1), (-0.8, 0.6), (-0.2, 0.97), (0.3, 0.8), (0.1, 0.3), (-0.2, 0.05))
    yield 4, at((-0.7, 0.6), (-0.2, 0.95), (0.2, 0.8), (-0.25, 0.62))


# ---- Grounds

FIELD = WIDTH, 1680
SIDE, TOP, BOTTOM = 64, 20, 140  # from the picture's border to the rim


class Ground(Picture):
    """The bare field. Its tones go from the rim to the middle and end in blades where grass grows."""

    def __init__(self, r, size, around, bank, light, tones, blades=0):
        super().__init__(*size)
        self.r, self.waves = r, [r.uniform(-1, 1) for _ in range(44)]
        self.share = self.width * self.height / (FIELD[0] * FIELD[1])
        self.fill(around, f"M0 0H{self.width}V{self.height}H0z")
        self.fill(bank[1], smooth(self.rim(-4)), down=42)
        self.fill(bank[0], smooth(self.rim(-2)), down=20)
        self.fill(light, grassy(r, self.rim(0), blades))
        self.fill(tones[0], smooth(self.rim(9)))
        self.fill(tones[1], grassy(r, self.rim(70, 22), blades))
        self.fill(tones[2], grassy(r, self.rim(180, 46), blades))

    def rim(self, inset, wobble=5):
        """The line so far inside the field's rim."""
        left, top, right, bottom = SIDE + inset, TOP + inset, self.width - SIDE - inset, self.height - BOTTOM - inset
        corner, points = 150 - inset * 0.25, []
        for cx, cy, begin in ((right - corner, top + corner, -90), (right - corner, bottom - corner, 0),
                              (left + corner, bottom - corner, 90), (left + corner, top + corner, 180)):  # fmt: skip
            for turn in (0, 22, 45, 68, 90):
                a = math.radians(begin + turn)
                points.append((cx + corner * math.cos(a), cy + corner * math.sin(a), a))
            x, y, a = points[-1]
            length = (right - left if begin in (0, 180) else bottom - top) - 2 * corner
            points += [(x - math.sin(a) * length * i / 7, y + math.cos(a) * length * i / 7, a) for i in range(1, 7)]
        waves = [wave * wobble for wave in self.waves]
        return [(x + math.cos(a) * w, y + math.sin(a) * w) for (x, y, a), w in zip(points, waves)]

    def places(self, count, apart, depth=330, margin=55):
        """Not too near to each other, and the more the nearer to the rim."""
        found, wanted = [], round(count * self.share)
        for _ in range(4000):
            if len(found) == wanted:
                break
            x, y = self.r.uniform(0, self.width), self.r.uniform(0, self.height)
            inside = min(x - SIDE, self.width - SIDE - x, y - TOP, self.height - BOTTOM - y) - margin
            if inside > 0 and self.r.random() < max(0.0, 1 - inside / depth) ** 1.3:
                if all(math.dist((x, y), p) > apart for p in found):
                    found.append((x, y))
        return sorted(found, key=lambda p: p[1])

    def patches(self, colour, count, size, blades=0):
        for _ in range(round(count * self.share)):
            x, y = self.r.uniform(300, self.width - 300), self.r.uniform(260, self.height - 380)
            s = self.r.uniform(*size)
            self.fill(colour, grassy(self.r, ring(self.r, x, y, s * 1.7, s * 0.85), blades))

    def stones(self, count, shade, side, light):
        placed = [(x, y, self.r.uniform(9, 18)) for x, y in self.places(count, 150)]
        self.fill(shade, *(oval(x + 4, y + s * 0.5, s * 1.3, s * 0.6) for x, y, s in placed))
        self.fill(side, *(oval(x, y, s, s * 0.74) for x, y, s in placed))
        self.fill(light, *(oval(x - s * 0.2, y - s * 0.22, s * 0.62, s * 0.36) for x, y, s in placed))

    def hedge(self, draw, size, colours):
        """Beside the field and below it."""
        r, low = self.r, self.height - BOTTOM + 112
        high, wide = round((low - 60) / 92), round(self.width / 100)
        side = [(r.uniform(-12, 12), 60 + (i + r.uniform(-0.2, 0.2)) * (low - 60) / high) for i in range(high)]
        below = [((i + r.uniform(-0.25, 0.25)) * self.width / wide, low + r.uniform(-10, 14)) for i in range(wide)]
        self.stand(r, draw, side, size, colours)
        self.stand(r, draw, below, size, colours)


RIPPLE = "m-50 0q30 -14 55 -2t45 -3"
RIB = "q-13 -38 15 -46"
TWIG = "l100 20m-45 -9l25 30"
DRIFT = "m-100 0c20 -50 100 -62 140 -20q50 -8 60 20q-100 16 -200 0z"


def meadow(r, size=FIELD):
    p = Ground(r, size, "#5d9150", ("#5f8f4d", "#46713f"), "#b5dd8d", ("#84b969", "#95c77a", "#a5d28a"), 18)
    p.patches("#9ccb81", 6, (50, 100), 16)
    p.patches("#afd996", 6, (50, 90), 16)
    places = p.places(60, 66)
    p.fill("#7db163", *(tuft(r, x, y, r.uniform(20, 32)) for x, y in places[::2]))
    p.fill("#b3dc9a", *(tuft(r, x, y, r.uniform(14, 20)) for x, y in places[1::3]))
    flowers = []
    for x, y in p.places(14, 190, 240):
        flowers += [(x + r.uniform(-42, 42), y + r.uniform(-24, 24), r.uniform(5, 7)) for _ in range(r.randint(3, 6))]
    p.fill("#79ae5d", *(oval(x + 1, y + s * 1.3, s * 1.9, s) for x, y, s in flowers))
    for part, colour in enumerate(("#f3f4e0", "#f2e2a4", "#ecc4c2")):
        p.fill(colour, *(blossom(x, y, s * 1.25) for x, y, s in flowers[part::3]))
    p.fill("#f2b544", *(oval(x, y, s * 0.6) for x, y, s in flowers))
    p.stones(11, "#6fa457", "#b4bfa9", "#d5dec9")
    p.hedge(bush, (42, 62), MEADOW_HEDGE)
    return p


def court(r):
    """A large meadow. Paved ways lead from its sides to the ring in its middle, and flowers grow between them."""
    p = meadow(r, (2350, 2380))
    x, y = 1175, 1130  # of the ring
    stones, flowers = [], []
    for dx, dy in ((0, -1), (1, 0), (0, 1), (-1, 0)):
        for i in range(9):
            for side in (-1, 1):
                if r.random() < 0.9 - i / 40:
                    far = 470 + i * 64 + side * 12
                    size = (84, 56) if dy else (56, 84)
                    stones.append(slab(r, x + dx * far + dy * side * 48, y + dy * far + dx * side * 48, *size))
    for dx, dy in ((-1, -1), (1, -1), (1, 1), (-1, 1)):
        for _ in range(13):
            far, aside = r.uniform(400, 560), r.gauss(0, 130)
            flowers.append((x + dx * far + dy * aside, y + dy * far - dx * aside, r.uniform(10, 16)))
    p.fill('#2b1d3a" fill-opacity="0.14', *stones, down=8)
    p.fill('#f4efe2" fill-opacity="0.42', *stones)
    p.fill('#3f8f4c" fill-opacity="0.35', *(leaf(a + s, b + s, s * 2.6, r.uniform(-1, 1)) for a, b, s in flowers))
    for part, colour in enumerate(("#fff8f0", "#ffd0de", "#ffeeb4")):
        p.fill(colour + '" fill-opacity="0.85', *(blossom(a, b, s) for a, b, s in flowers[part::3]))
    p.fill("#f2b544", *(oval(a, b, s * 0.45) for a, b, s in flowers))
    return p


def sand(r, size=FIELD):
    p = Ground(r, size, "#c69b64", ("#b58a57", "#946b47"), "#f5e2b5", ("#d8b97e", "#e2c890", "#ebd6a6"))
    p.patches("#e4cb97", 5, (60, 110))
    p.patches("#f1dfb4", 6, (50, 100))
    ripples = [stamp(x + i * 14, y + i * 22, r.uniform(110, 170) * (1 - abs(i - 1.4) * 0.16), RIPPLE)
               for x, y in p.places(13, 250, 560, 110) for i in range(r.randint(3, 4))]  # fmt: skip
    p.line("#f0dcae", 5, *ripples, down=5)
    p.line("#dcc088", 5, *ripples)
    p.stones(16, "#c7a56c", "#c99a6a", "#e4bd8c")
    bones = p.places(5, 320, 180, 80)
    p.fill("#cdac72", *(oval(x + 30, y + 3, 48, 9) for x, y in bones))
    p.line("#f8edd3", 8, *(stamp(x + i * 19, y, 100 - i * 12, RIB) for x, y in bones for i in range(4)))
    p.hedge(boulder, (34, 56), SAND_HEDGE)
    return p


def autumn(r, size=FIELD):
    p = Ground(r, size, "#8f7042", ("#84653f", "#664a35"), "#e8e2a6", ("#9fa063", "#b1b272", "#c0c182"), 9)
    p.patches("#b8b878", 7, (50, 110), 12)
    p.patches("#cdce95", 5, (50, 90), 8)
    p.fill("#8f9153", *(tuft(r, x, y, r.uniform(18, 28)) for x, y in p.places(26, 100)))
    p.line("#918055", 6, *(stamp(x, y, r.choice((-1, 1)) * r.uniform(40, 62), TWIG) for x, y in p.places(9, 240)))
    heaps = []
    for x, y in p.places(26, 120, 420, 80):
        heaps += [(x + r.gauss(0, 44), y + r.gauss(0, 20)) for _ in range(r.randint(3, 9))]
    leaves = [leaf(x, y, r.uniform(17, 25), r.uniform(-1.3, 1.3)) for x, y in heaps]
    p.fill("#9c9c60", *leaves[::2], down=5)
    for part, colour in enumerate(("#cb8a56", "#d9a761", "#bb7657", "#ddbd74")):
        p.fill(colour, *leaves[part::4])
    caps = [(x + dx, y + dx * 0.3, s) for x, y in p.places(6, 300, 140, 60) for dx, s in ((0, 17), (27, 11))]
    p.fill("#8e8d50", *(oval(x + 3, y + s, s * 1.2, s * 0.4) for x, y, s in caps))
    p.fill("#f3e6cf", *(stamp(x, y, s, "m-30 0v100h60v-100z") for x, y, s in caps))
    p.fill("#c56a55", *(stamp(x, y, s, "m-100 0c0 -130 200 -130 200 0q-100 40 -200 0z") for x, y, s in caps))
    p.fill("#f6dfc8", *(oval(x + dx * s, y + dy * s, s * 0.17)
                        for x, y, s in caps for dx, dy in ((-0.45, -0.3), (0.1, -0.62), (0.48, -0.2))))  # fmt: skip
    p.hedge(bush, (40, 60), AUTUMN_HEDGE)
    return p


def snow(r, size=FIELD):
    p = Ground(r, size, "#a3bdd6", ("#8ba8c6", "#6f8eb1"), "#f6fbff", ("#b9cde1", "#cbdbe9", "#dae6f0"))
    p.patches("#d0deeb", 6, (60, 110))
    drifts = [stamp(x, y, r.uniform(50, 95), DRIFT) for x, y in p.places(14, 230, 460, 90)]
    p.fill("#b9cde1", *drifts, down=9)
    p.fill("#e8f1f8", *drifts)
    ponds = [(x, y, s, ring(r, x, y, s * 1.5, s * 0.62, 8)) for x, y, s in
             ((270, 350, 95), (p.width - 270, 990, 110), (390, p.height - 370, 80))]  # fmt: skip
    p.fill("#adc3da", *(smooth(line) for *_, line in ponds), down=-7)
    p.fill("#a9d3e6", *(smooth(line) for *_, line in ponds))
    p.fill("#bcdfee", *(smooth(inner(x, y, line, 0.8)) for x, y, _, line in ponds))
    p.line("#e6f6fd", 6, *(stamp(x, y, s, "m-70 10l50 -30m10 34l70 -42") for x, y, s, _ in ponds))
    walk = [(1160 - 12 * i + 130 * math.sin(i / 5) + (17 if i % 2 else -17), 130 + i * 23) for i in range(26)]
    p.fill("#bccfe2", *(oval(x, y, 8, 11) for x, y in walk))  # somebody crossed the field
    p.fill("#9fb3c6", *(tuft(r, x, y, r.uniform(18, 28)) for x, y in p.places(16, 150)))
    p.stones(8, "#a9bfd6", "#93a7bd", "#eef5fb")
    p.hedge(bush, (36, 58), SNOW_HEDGE)
    return p


def stone(r, size=FIELD):
    """The floor of a ruin, grey enough for any light."""
    p = Ground(r, size, "#8d8a9e", ("#7d7a90", "#646178"), "#e3e1ec", ("#a9a7b9", "#b4b2c3", "#bfbdcd"))
    p.patches("#b5b3c4", 6, (60, 110))
    slabs = []
    for x, y in p.places(17, 210, 460, 110):  # what is left of the paving
        for dx, dy in r.sample([(-1, 0), (0, 0), (1, 0), (-0.5, 1), (0.5, 1), (0, -1)], r.randint(2, 5)):
            slabs.append((x + dx * 74 + r.uniform(-3, 3), y + dy * 50, r.uniform(30, 34), r.uniform(19, 22)))
    corners = ((-1, -0.7), (-0.8, -1), (0.8, -1), (1, -0.75), (1, 0.8), (0.85, 1), (-0.85, 1), (-1, 0.75))

    def tiles(part):
        return [poly(*((x + dx * w * part, y + dy * h * part) for dx, dy in corners)) for x, y, w, h in slabs]

    p.fill("#a3a0b4", *tiles(1), down=5)
    p.fill("#c9c7d6", *tiles(1))
    p.fill("#d3d1de", *tiles(0.8)[::3])
    p.line("#a19eb2", 5, *(stamp(x, y, r.uniform(70, 130), "l20 14l-6 16l24 10") for x, y in p.places(9, 250)))
    p.fill("#98a89b", *(tuft(r, x, y, r.uniform(16, 26)) for x, y in p.places(16, 140)))
    p.stones(14, "#9592a8", "#9b98ae", "#d8d6e2")
    p.hedge(boulder, (34, 58), STONE_HEDGE)
    return p


# ---- Woods


def wood(r, deep, floor, rows):
    """Rows from the farthest: what stands there, how far apart and how high up, how large, in which colours, and how
    much of them the depth swallows."""
    p = Picture(WIDTH, 500)
    p.fill(deep, f"M0 0H{WIDTH}V440H0z")
    for i, (draw, apart, base, size, colours, lost) in enumerate(rows):
        if i > 0:
            top = [(x, base - 70 + r.uniform(-14, 14)) for x in range(-240, WIDTH + 480, 240)]
            top[-2:] = [(x + WIDTH, y) for x, y in top[1:3]]
            foot = min(base + 30, 470)
            p.fill(mix(floor, deep, lost), smooth([*top, (WIDTH + 400, foot), (-400, foot)]))
        count = round(WIDTH / apart)
        places = [((k + r.uniform(-0.25, 0.25)) * WIDTH / count, base + r.uniform(-12, 12)) for k in range(count)]
        p.stand(r, draw, places, size, [mix(colour, deep, lost) for colour in colours])
    return p


MEADOW_HEDGE = ["#3f7043", "#3f7043", "#589850", "#74b15d", "#93cb75"]
SAND_HEDGE = ["#a57a4c", "#a57a4c", "#b98450", "#d6a268", "#efcb8f"]
AUTUMN_HEDGE = ["#75582f", "#75582f", "#ab6231", "#c67d40", "#e0a25a"]
SNOW_HEDGE = ["#8facc9", "#8facc9", "#b3cbe0", "#d4e3f0", "#f6fbff"]

STONE_HEDGE = ["#757288", "#757288", "#85829a", "#a9a6bb", "#cdcbd9"]


def meadow_wood(r):
    leaves = ["#3d6b40", "#7a5a44", "#4a8a48", "#60a455", "#83bf68"]
    return wood(r, "#26494c", "#5d9150", (
        (leafy, 130, 250, (200, 270), leaves, 0.66),
        (leafy, 160, 350, (200, 260), leaves, 0.38),
        (leafy, 205, 430, (170, 230), leaves, 0.1),
        (bush, 100, 478, (42, 68), MEADOW_HEDGE, 0),
    ))  # fmt: skip


def sand_wood(r):
    rock = ["#a8784f", "#a8784f", "#a9633f", "#c98452", "#f0c083", "#b8734a"]
    return wood(r, "#6b4a52", "#c69b64", (
        (mesa, 230, 250, (190, 270), rock, 0.6),
        (mesa, 300, 360, (150, 240), rock, 0.3),
        (boulder, 150, 432, (50, 110), rock, 0.08),
        (boulder, 110, 480, (28, 56), SAND_HEDGE, 0),
    ))  # fmt: skip


def autumn_wood(r):
    def leaves(*tones):
        return ["#75582f", "#6b4738", *tones]

    return wood(r, "#4a3340", "#8f7042", (
        (pine, 100, 250, (200, 290), leaves("#a8542f", "#c46a35", "#c46a35"), 0.62),
        (leafy, 170, 350, (200, 250), leaves("#b8502c", "#d26a32", "#e88a45"), 0.36),
        (leafy, 215, 430, (170, 230), leaves("#c8772c", "#de943d", "#f0b55a"), 0.1),
        (bush, 105, 478, (40, 64), AUTUMN_HEDGE, 0),
    ))  # fmt: skip


def snow_wood(r):
    firs = ["#8facc9", "#6b5a66", "#3f6f86", "#568ba0", "#f2f8fc"]
    return wood(r, "#3d5878", "#a3bdd6", (
        (pine, 95, 250, (200, 290), firs, 0.62),
        (pine, 130, 350, (200, 270), firs, 0.34),
        (pine, 170, 434, (160, 240), firs, 0.06),
        (bush, 110, 478, (36, 58), SNOW_HEDGE, 0),
    ))  # fmt: skip


def blossom_wood(r):
    pink = ["#5d8a5a", "#7a5a54", "#d9789f", "#f09abb", "#ffc6d8"]
    return wood(r, "#6a4a74", "#7fae6c", (
        (leafy, 130, 250, (200, 270), pink, 0.6),
        (leafy, 160, 350, (200, 260), pink, 0.34),
        (leafy, 205, 430, (170, 230), pink, 0.06),
        (bush, 100, 478, (42, 68), MEADOW_HEDGE, 0),
    ))  # fmt: skip


def stone_wood(r):
    rock = ["#6d6a80", "#6d6a80", "#706d86", "#9390a8", "#c3c1d0", "#807d95"]
    return wood(r, "#35324a", "#8d8a9e", (
        (mesa, 190, 250, (200, 280), rock, 0.62),
        (mesa, 250, 360, (150, 250), rock, 0.34),
        (mesa, 330, 436, (90, 190), rock, 0.08),
        (boulder, 110, 480, (28, 58), STONE_HEDGE, 0),
    ))  # fmt: skip


def arena_wood(r):
    """No wood at all: people who watch."""
    p = Picture(WIDTH, 500)
    p.fill("#3c2b46", f"M0 0H{WIDTH}V470H0z")
    for top, lost in ((40, 0.6), (130, 0.42), (220, 0.26), (310, 0.1)):
        bodies, heads = {}, {}
        for i in range(24):
            x, y = 30 + i * 60 + r.uniform(-9, 9) + top % 40, top + r.uniform(-9, 9)
            colour = r.choice(("#7f5a9a", "#4f79a6", "#b0604f", "#5f9468", "#b98b48"))
            bodies.setdefault(colour, []).append(stamp(x, y + 84, 100, "m-24 0v-34q0 -22 24 -22t24 22v34z"))
            heads.setdefault(r.choice(("#f0c49a", "#c98d66", "#e3ad82")), []).append(oval(x, y + 16, 17, 18))
        for colour, shapes in (*bodies.items(), *heads.items()):
            p.fill(mix(colour, "#3c2b46", lost), *shapes)
        p.fill(mix("#a98262", "#3c2b46", lost), f"M0 {top + 66}H{WIDTH}v36H0z")
        p.fill(mix("#cda37a", "#3c2b46", lost), f"M0 {top + 62}H{WIDTH}v12H0z")
    p.fill("#9a7356", f"M0 400H{WIDTH}V486H0z")
    for row in range(3):
        top = 406 + row * 27
        p.line("#a98062", 4, f"M0 {top + 26}H{WIDTH}", *(f"M{x + row % 2 * 36} {top}v25" for x in range(0, WIDTH, 72)))
    p.fill("#dcb48a", f"M0 392H{WIDTH}v13H0z")
    p.fill("#7d5a47", f"M0 486H{WIDTH}v8H0z")
    return p


# ---- What lies on the floors of rooms. It hides the ground, so it is drawn on grey earth, which the land then tints.

EARTH, DARK, LIGHT = "#cccccc", "#2b1d3a", "#ffffff"


class Floor(Picture):
    def __init__(self):
        super().__init__(1200, 1400)

    def tint(self, colour, part, *paths, down=0):
        """So much of the colour on the earth."""
        self.fill(mix(EARTH, colour, part), *paths, down=down)

    def shade(self, strength, *paths, down=0):
        self.tint(DARK if strength < 0 else LIGHT, abs(strength) * (1 if strength < 0 else 1.8), *paths, down=down)

    def tiles(self, *paths):
        """Flat stones, a little worn."""
        self.shade(-0.13, *paths, down=7)
        self.shade(0.24, *paths)


def slab(r, x, y, w, h):
    corners = ((-1, -0.7), (-0.8, -1), (0.8, -1), (1, -0.75), (1, 0.8), (0.85, 1), (-0.85, 1), (-1, 0.75))
    return poly(*((x + dx * w / 2 + r.uniform(-3, 3), y + dy * h / 2 + r.uniform(-3, 3)) for dx, dy in corners))


def floor_ring(r):
    def around(turn, far):
        return 600 + far * math.cos(turn * math.tau), 700 + far * math.sin(turn * math.tau)

    p = Floor()
    p.shade(0.1, oval(600, 700, 330))
    corners = (-0.019, 346), (-0.018, 408), (0, 415), (0.018, 408), (0.019, 346)
    p.tiles(*(poly(*(around(i / 22 + turn, far + r.uniform(-6, 6)) for turn, far in corners)) for i in range(22)))
    p.shade(-0.1, poly(*(around(i / 16, (270, 84, 176, 84)[i % 4]) for i in range(16))))
    p.shade(0.16, oval(600, 700, 52))
    return p


def floor_puddles(r):
    """Shallow, so that nobody takes them for a pool that plays."""
    p = Floor()
    ponds = [(x, y, s, ring(r, x, y, s * 1.5, s * 0.7, 10, 0.07)) for x, y, s in
             ((300, 290, 92), (880, 420, 84), (560, 760, 120), (250, 1120, 84), (900, 1090, 104))]  # fmt: skip
    p.shade(-0.07, *(smooth([(x + (a - x) * 1.12, y + (b - y) * 1.18) for a, b in line]) for x, y, _, line in ponds))
    p.tint("#6fb6d2", 0.6, *(smooth(line) for *_, line in ponds))
    p.tint("#b4e0ee", 0.7, *(smooth(inner(x, y, line, 0.8)) for x, y, _, line in ponds))
    p.line("#f0f4f6", 8, *(stamp(x, y, s, "m-80 -10q40 -30 90 -20") for x, y, s, _ in ponds))
    return p


def floor_flowers(r):
    """A wreath."""
    p = Floor()
    p.shade(0.07, oval(600, 700, 380, 400))
    places = [(600 + far * math.cos(a), 700 + far * math.sin(a) * 1.06, r.uniform(9, 14)) for i in range(54)
              for a, far in [(i * math.tau / 54 + r.uniform(-0.04, 0.04), 410 + r.gauss(0, 30))]]  # fmt: skip
    p.shade(-0.1, *(oval(x + 2, y + s * 1.2, s * 1.9, s) for x, y, s in places))
    leaves = [leaf(x + s * 1.5, y + s * 0.5, s * 3, r.uniform(-1, 1)) for x, y, s in places]
    p.tint("#5d9a55", 0.6, *leaves)
    for part, colour in enumerate(("#fff8f0", "#ffd9e4", "#ffeeb4")):
        p.tint(colour, 0.9, *(blossom(x, y, s * 1.25) for x, y, s in places[part::3]))
    p.tint("#f2b544", 0.7, *(oval(x, y, s * 0.6) for x, y, s in places))
    return p


def floor_slabs(r):
    """Paving that is worn away in the middle."""
    p = Floor()
    places = [(i, k) for k in range(12) for i in range(7 + (k + 1) % 2)]
    left = [(i, k) for i, k in places if r.random() < 0.3 + (abs(i - 3) + abs(k - 5.5)) / 18]
    p.tiles(*(slab(r, 130 + i * 134 + k % 2 * 60, 150 + k * 100, 124, 90) for i, k in left))
    return p


def floor_cracks(r):
    p = Floor()
    rifts = []
    for x, y, a in ((130, 240, 0.5), (1060, 330, 2.5), (190, 1180, -0.6), (1040, 1120, 3.6), (620, 120, 1.4)):
        line, width = [(x, y)], [0]
        for i in range(9):
            a += r.uniform(-0.55, 0.55)
            x, y = x + math.cos(a) * 44, y + math.sin(a) * 44
            line.append((x, y))
            width.append((9 - i) * 1.9 if i else 9)
        side = [(x - w * math.sin(a), y + w * math.cos(a)) for (x, y), w in zip(line, width)]
        rifts.append(poly(*line, *side[::-1]))
    p.shade(0.3, *rifts, down=6)
    p.shade(-0.34, *rifts)
    return p


def floor_planks(r):
    p = Floor()
    boards, nails = [], []
    for k in range(11):
        x, y, end = 190 + r.uniform(-14, 14), 190 + k * 96, 1010 + r.uniform(-14, 14)
        cut = r.uniform(430, 770)
        boards += [slab(r, (x + cut - 5) / 2, y, cut - 5 - x, 84), slab(r, (cut + 5 + end) / 2, y, end - cut - 5, 84)]
        nails += [oval(at, y + dy, 5) for at in (x + 22, cut - 26, cut + 26, end - 22) for dy in (-20, 20)]
    p.shade(-0.11, *boards, down=8)
    p.shade(0.15, *boards[::2])
    p.shade(0.21, *boards[1::2])
    p.shade(-0.2, *nails)
    return p


def floor_carpet(_):
    def frame(inset):
        return f"M{230 + inset} {260 + inset}H{970 - inset}V{1140 - inset}H{230 + inset}z"

    def gem(x, y, w, h):
        return poly((x, y - h), (x + w, y), (x, y + h), (x - w, y))

    p = Floor()
    p.shade(-0.18, frame(0), down=10)
    p.line(mix(EARTH, "#ffe9c0", 0.7), 7, *(f"M{x} 240v18m0 884v18" for x in range(242, 970, 26)))
    small = [gem(x, y, 40, 40) for x in (350, 850) for y in (380, 1020)]
    layers = frame(0), frame(26), frame(40), gem(600, 700, 190, 270), gem(600, 700, 150, 215), gem(600, 700, 64, 92)
    for i, layer in enumerate((*layers, "", "".join(small))):
        p.tint("#ffd78a" if i % 2 else "#5a4a9a", 0.4 if i % 2 else 0.2, layer)
    return p


PICTURES = dict(
    Ground_Meadow=meadow, Ground_Sand=sand, Ground_Autumn=autumn, Ground_Snow=snow, Ground_Stone=stone,
    Ground_Court=court,
    Wood_Meadow=meadow_wood, Wood_Sand=sand_wood, Wood_Autumn=autumn_wood, Wood_Snow=snow_wood,
    Wood_Blossom=blossom_wood, Wood_Stone=stone_wood, Wood_Arena=arena_wood,
    Floor_Ring=floor_ring, Floor_Puddles=floor_puddles, Floor_Flowers=floor_flowers, Floor_Slabs=floor_slabs,
    Floor_Cracks=floor_cracks, Floor_Planks=floor_planks, Floor_Carpet=floor_carpet,
)  # fmt: skip

if __name__ == "__main__":
    for name in sys.argv[1:] or PICTURES:
        PICTURES[name](random.Random(name)).save(name)
