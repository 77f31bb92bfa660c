#!/usr/bin/python3
"""Draws the game's name for the title and the logo.

    assets/tools/draw_logo.py

A letter is the line of a fat pen: its way, how far it moves on, and how it is turned. All letters lie in layers, so that
the dark rim of one never covers its neighbour.
"""

import pathlib

FILE = pathlib.Path(__file__).parent.parent / "sprites/Lobby/Logo.svg"
LETTERS = (
    ("M0 -104V122M112 -104L18 4L124 122", 204, -7, 16),
    ("M12 62H108C108 16 84 -2 58 -2C22 -2 4 24 4 60C4 98 28 122 62 122C82 122 96 116 106 106", 182, -4, 2),
    ("M0 -110V122", 86, -2, -5),
    ("M0 122V2M0 56C0 16 20 0 42 0C68 0 78 18 78 46V122M78 56C78 16 98 0 120 0C146 0 156 18 156 46V122", 236, 0, -7),
    ("M0 122V14", 84, 3, -3),
    ("M0 122V2M0 60C2 20 26 2 62 8", 0, 6, 6),
)
DOT = 5  # the letter on which the slime sits
SLIME = (
    '<g transform="translate(0 -56) scale(1.3)"><path d="M-44 22C-46 -14 -22 -40 0 -40C22 -40 46 -14 44 22C44 36 28 38 18 34C8 40 -8 40 -18 34'
    'C-28 38 -44 36 -44 22Z" fill="#62d368" stroke="#2b1d3a" stroke-width="12"/>'
    '<path d="M-28 -4C-24 -18 -14 -26 -4 -28" fill="none" stroke="#e4ffe0" stroke-width="7" stroke-linecap="round"/>'
    '<path d="M-14 2V8M14 2V8M-6 19Q0 24 6 19" fill="none" stroke="#2b1d3a" stroke-width="9" stroke-linecap="round"/></g>'
)


def main():
    x, letters, dot = 110, [], ""
    for number, (way, width, turn, down) in enumerate(LETTERS, 1):
        place = f'transform="translate({x} {190 + down}) rotate({turn})"'
        letters.append(f'<path d="{way}" {place}/>')
        if number == DOT:
            dot = f"<g {place}>{SLIME}</g>"
        x += width
    layers = ("#2b1d3a", 96, 10), ("#2b1d3a", 92, 0), ("#8a3f10", 60, 7), ("#fff6cf", 60, 0), ("url(#gold)", 46, 2)
    body = "".join(
        f'  <g stroke="{colour}" stroke-width="{width}" transform="translate(0 {down})">{"".join(letters)}</g>\n'
        for colour, width, down in layers
    )
    FILE.write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{x + 130}" height="390">\n'
        '  <linearGradient id="gold" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="-110" y2="130">'
        '<stop stop-color="#fff09a"/><stop offset="0.5" stop-color="#ffd137"/><stop offset="0.54" stop-color="#ffb92a"/>'
        '<stop offset="1" stop-color="#ff8a2b"/></linearGradient>\n'
        f'  <g fill="none" stroke-linecap="round" stroke-linejoin="round">\n{body}  </g>\n  {dot}\n</svg>\n'
    )


main()
