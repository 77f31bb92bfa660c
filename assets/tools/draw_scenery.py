#!/usr/bin/env python3
"""Draws the country around the lobby for other lands: Lobby/Far, Woods and Hill are the meadow's, and what is green in them
takes a land's own tones and grows its own plants. Run it after a change of those three.

A plant stands on 0,0, up to 156 high; its colour comes from where it is used, so it only adds light and shade."""

import colorsys
import pathlib
import re

LOBBY = pathlib.Path(__file__).resolve().parent.parent / "sprites" / "Lobby"
SHADE, LIGHT = 'fill="#0d3b66" fill-opacity=".2"', 'fill="#fffbd0" fill-opacity=".3"'
SNOW = 'fill="#ffffff" fill-opacity=".92"'

CACTUS = f"""<path d="M-15 0V-112C-15-142 15-142 15-112V-62C26-60 30-66 30-76V-92C30-110 52-110 52-92V-70C52-46 36-36 15-36V0ZM-15-48C-36-48-50-58-50-80V-100C-50-116-30-116-30-100V-84C-30-76-26-72-15-72Z"/>
    <path d="M4 0V-130C12-126 15-120 15-112V-62C26-60 30-66 30-76V-92C30-98 33-102 37-104V-76C37-58 28-48 15-48V0Z" {SHADE}/>"""
MESA = f"""<path d="M-66 0L-52-58L-40-62L-34-104L-20-112L26-110L36-102L40-66L54-60L70 0Z"/>
    <path d="M70 0L54-60L40-66L36-102L26-110L12-108L18-60L6-40L14 0Z" {SHADE}/>
    <path d="M-34-104L-20-112L26-110L36-102L-8-98Z" {LIGHT}/>"""
BOULDER = f"""<path d="M-60 2L-56-18L-34-38L-6-42L30-38L54-18L60 2Z"/>
    <path d="M60 2L54-18L30-38L16-20L24 2Z" {SHADE}/><path d="M-34-38L-6-42L30-38L-4-28Z" {LIGHT}/>"""
SNOWY_PINE = f"""{{pine}}
    <path d="M0-156C8-136 17-120 28-106C18-110 12-104 6-110C0-102-8-106-14-104C-20-102-24-104-28-106C-17-120-8-136 0-156Z" {SNOW}/>
    <path d="M24-88C30-78 36-70 44-62C34-66 26-58 16-66C6-56-4-64-14-60C-26-56-34-64-44-62C-35-71-28-79-23-88C-8-80 10-80 24-88Z" {SNOW}/>"""
SNOWY_BUSH = f"""{{bush}}
    <path d="M-46-36C-44-40-40-41-36-40C-32-66 8-70 18-50C30-60 46-56 53-44C44-48 38-40 28-44C18-34 6-46-6-42C-20-38-30-34-46-36Z" {SNOW}/>"""

# Tones are a hue, what becomes of the strength, and the least brightness. Those of the far woods lie on the way to the sky.
LANDS = {
    "Sand": {"Far": (0.1, 0.75, 0.66), "Woods": (0.05, 0.95, 0.5), "Hill": (0.115, 0.9, 0.66), "plants": {"pine": CACTUS, "round": MESA, "bush": BOULDER}},
    "Autumn": {"Far": (0.07, 0.9, 0.6), "Woods": (0.05, 1.25, 0.52), "Hill": (0.175, 0.9, 0.36), "plants": {}},
    "Snow": {"Far": (0.58, 0.4, 0.6), "Woods": (0.53, 0.7, 0.3), "Hill": (0.6, 0.22, 0.74), "path": (0.62, 0.5, 0.3),
             "plants": {"pine": SNOWY_PINE, "round": SNOWY_PINE, "bush": SNOWY_BUSH}},
}
GREEN, EARTH = (0.17, 0.52), (0.06, 0.17)


def tinted(colour, tones):
    if len(colour) == 4:
        colour = "#" + "".join(2 * digit for digit in colour[1:])
    h, s, v = colorsys.rgb_to_hsv(*(int(colour[i:i + 2], 16) / 255 for i in (1, 3, 5)))
    for (low, high), tone in tones:
        if tone and low < h < high and s > 0.1:
            hue, strength, least = tone
            hue += (h - (low + high) / 2) * 0.18 # tones that differ go on doing so
            parts = colorsys.hsv_to_rgb(hue % 1, min(1, s * strength), least + (1 - least) * v)
            return "#" + "".join(f"{round(255 * part):02x}" for part in parts)
    return colour


def symbol(name):
    return re.compile(rf'<g id="{name}">(.*?)</g>', re.S)


for layer in ("Far", "Woods", "Hill"):
    meadow = (LOBBY / f"{layer}.svg").read_text()
    grown = {name: found[1] for name in ("pine", "round", "bush") if (found := symbol(name).search(meadow))}
    for land, look in LANDS.items():
        picture = meadow
        for name in grown.keys() & look["plants"].keys():
            plant = look["plants"][name].format(**{"pine": "", "bush": ""} | grown)
            picture = symbol(name).sub(lambda _: f'<g id="{name}">{plant}</g>', picture)
        earth = ((GREEN, look["Hill"]), (EARTH, look.get("path")))
        plants = ((GREEN, look[layer]),)

        def tint(found): # below the near woods lies the hill's ground
            return found[1] + tinted(found[2], earth if layer == "Hill" or found[1] != '"' and layer == "Woods" else plants)

        picture = re.sub(r'(stop-color="|")(#(?:[0-9a-f]{6}|[0-9a-f]{3}))(?=")', tint, picture)
        (LOBBY / f"{layer}_{land}.svg").write_text(picture)
