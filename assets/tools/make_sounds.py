#!/usr/bin/python3
"""Makes every file of assets/sounds/: effects from a few layers each, music from written tunes.

    assets/tools/make_sounds.py [name ...]        needs the packages python3-numpy and vorbis-tools

Change a line of EFFECTS or MUSIC and run it with that name. Effects of one kind should be about as loud as each other.
It prints the peak of what it wrote: one near 0 dB sounds crushed, and needs less of what phones don't play.
"""

import pathlib
import re
import subprocess
import sys
import tempfile
import wave

import numpy as np

RATE = 24000
SOUNDS = pathlib.Path(__file__).parent.parent / "sounds"
random = np.random.default_rng(7)
START = random.bit_generator.state  # each file is the same again, whichever others are made

# ---- Voices: partials as (times the pitch, strength, seconds until it has died down to a third). No partial is rough
# or very high, so nothing gets shrill. A voice that is `held` keeps its strength for as long as the note lasts.

VOICES = {
    "marimba": dict(partials=[(1, 1, 0.28), (3.9, 0.22, 0.07), (9.2, 0.05, 0.03)]),
    "pluck": dict(partials=[(n, n**-1.5, 0.5 / n**0.7) for n in range(1, 8)]),
    "bell": dict(partials=[(1, 1, 0.7), (2.0, 0.35, 0.45), (3.01, 0.18, 0.25), (5.2, 0.06, 0.12)]),
    "flute": dict(partials=[(1, 1, 1), (2, 0.25, 1), (3, 0.08, 1)], attack=0.05, held=True, vibrato=0.004),
    "horn": dict(partials=[(n, n**-1.2, 1) for n in range(1, 9)], attack=0.04, held=True, vibrato=0.003),
    "pad": dict(partials=[(1, 1, 1), (1.004, 0.8, 1), (2.003, 0.3, 1), (3, 0.1, 1)], attack=0.18, held=True),
    "bass": dict(partials=[(1, 1, 0.5), (2, 0.5, 0.3), (3, 0.2, 0.15)]),
}


def voice(name, pitch, seconds, to=None):
    """A note; its pitch in Hz glides to another one when `to` is given."""
    kind = VOICES[name]
    release = 0.08 if kind.get("held") else 0.0
    t = np.arange(int((seconds + release) * RATE)) / RATE
    path = pitch * ((to or pitch) / pitch) ** np.minimum(t / seconds, 1)
    path *= 1 + kind.get("vibrato", 0) * np.sin(2 * np.pi * 5.2 * t) * np.minimum(t / 0.3, 1)
    phase = 2 * np.pi * np.cumsum(path) / RATE
    sound = np.zeros_like(t)
    for times, strength, dies in kind["partials"]:
        if pitch * times < 7000:
            fade = 1 if kind.get("held") else np.exp(-t / dies)
            sound += strength * fade * np.sin(times * phase)
    sound *= np.minimum(t / kind.get("attack", 0.003), 1)
    return sound * np.clip((seconds + release - t) / (release or 0.01), 0, 1)


def noise(seconds, low, high, dies=None):
    """Noise between two frequencies that dies down."""
    n = int(seconds * RATE)
    spectrum = np.fft.rfft(random.standard_normal(n))
    f = np.fft.rfftfreq(n, 1 / RATE)
    spectrum *= 1 / (1 + (low / np.maximum(f, 1)) ** 4) / (1 + (f / high) ** 4)
    t = np.arange(n) / RATE
    sound = np.fft.irfft(spectrum, n)
    sound *= np.exp(-t / (dies or seconds / 4)) * np.minimum(t / 0.002, 1) * np.minimum((seconds - t) / 0.01, 1)
    return sound / np.abs(sound).max()


def mix(*layers):
    """Layers are (second at which it begins, strength, sound)."""
    out = np.zeros(max(int(at * RATE) + len(sound) for at, _, sound in layers))
    for at, strength, sound in layers:
        begin = int(at * RATE)
        out[begin : begin + len(sound)] += strength * sound
    return out


def run(name, notes, step, seconds=0.5):
    """Notes one after another, as "C5 E5 G5"."""
    return mix(*((i * step, 1, voice(name, hertz(note), seconds)) for i, note in enumerate(notes.split())))


def hertz(note):
    """Of "A4"."""
    return 440 * 2 ** (int(note[-1]) - 4 + ("C C# D D# E F F# G G# A A# B".split().index(note[:-1]) - 9) / 12)


def crack(seconds=0.06, low=900, high=6000):
    """Begins each blow: a phone's speaker plays little else of it."""
    return noise(seconds, low, high)


def boom(seconds=0.6, pitch=110):
    fall = voice("bass", pitch, seconds, to=pitch / 3)
    return mix((0, 0.6, fall), (0, 0.5, noise(seconds, 60, 900)), (0, 0.9, crack(0.12, 600, 4000)))


def alarm():
    horns = (voice("horn", hertz(note), 0.3) for note in ("B3", "F4"))
    return mix((0, 0.6, boom(0.4, 90)), *((0, 0.6, horn) for horn in horns))


def whoosh(seconds=0.18, low=500, high=2200):
    swell = np.sin(np.pi * np.arange(int(seconds * RATE)) / (seconds * RATE)) ** 2
    return noise(seconds, low, high, 9) * swell


# ---- Effects: how loud, in dB as a phone's speaker plays it, and what. What is heard all the time has takes, which run
# at these speeds and take turns in the game.

TAKES = (1, 1.06, 0.94)

EFFECTS = {
    # Buttons
    "Okay": (-20, lambda: run("marimba", "E5 A5", 0.045, 0.25)),
    "No": (-21, lambda: run("marimba", "A5 E5", 0.055, 0.25)),
    # What the player gets
    "Exp": (-26, lambda: run("bell", "G5 C6", 0.04, 0.2), (1, 9 / 8, 3 / 4)),  # in the keys of the tunes
    "LvUp": (-18, lambda: run("bell", "C5 E5 G5 C6", 0.07, 0.6)),
    "UnitUpgrade": (-18, lambda: run("marimba", "G4 C5 E5 G5", 0.06, 0.4)),
    "UnitUpgrade_Legend": (
        -17,
        lambda: mix(
            (0, 0.7, run("bell", "C5 E5 G5 A5 D6", 0.08, 1)),
            (0.1, 0.35, voice("horn", hertz("C4"), 0.8)),
            (0.1, 0.35, voice("horn", hertz("G4"), 0.8)),
        ),
    ),
    "UpgradeSuccess": (-18, lambda: run("bell", "E5 G5 C6", 0.09, 0.8)),
    "Ability_Learn": (-18, lambda: run("bell", "A4 C5 E5 A5", 0.08, 0.9)),
    "GoldBox": (-18, lambda: mix((0, 0.5, noise(0.12, 200, 1500)), (0.08, 1, run("bell", "E5 A5 C6 E6", 0.05, 0.5)))),
    "Popup_AcquiredItem": (-18, lambda: run("marimba", "C5 G5 E5 C6", 0.08, 0.5)),
    "Popup_Ef_BoxOpen": (
        -18,
        lambda: mix(
            (0, 0.6, voice("pluck", 180, 0.3, to=420)),
            (0.25, 0.5, noise(0.3, 300, 2500)),
            (0.28, 1, run("bell", "G5 C6 E6", 0.05, 0.8)),
        ),
    ),
    "Popup_BuffSelect": (-18, lambda: run("bell", "D5 G5 D6", 0.06, 0.7)),
    "Buff_Select": (-18, lambda: run("marimba", "G5 D6", 0.07, 0.4)),
    "Unit_Put": (-22, lambda: mix((0, 1, voice("marimba", 600, 0.2, to=760)), (0, 0.3, noise(0.08, 100, 900)))),
    "Unit_Put_Legend": (-18, lambda: mix((0, 0.8, boom(0.35, 160)), (0.03, 0.8, run("bell", "C5 G5 C6", 0.05, 0.7)))),
    "Revive": (-19, lambda: run("flute", "C5 E5 G5 C6", 0.1, 0.25)),
    "ReSet": (-21, lambda: run("marimba", "C5 A4 G4 A4 C5", 0.045, 0.25)),
    # A battle's turns
    "FirstBattle_Horn": (
        -20,
        lambda: mix(
            (0, 1, voice("horn", hertz("G3"), 0.35)),
            (0.4, 1, voice("horn", hertz("C4"), 0.9)),
            (0.4, 0.5, voice("horn", hertz("G4"), 0.9)),
        ),
    ),
    "BossTime": (-19, lambda: mix(*((i * 0.45, 1, alarm()) for i in range(3)))),
    "Win": (
        -16,
        lambda: mix(
            (0, 1, run("horn", "G4 G4 G4", 0.13, 0.1)),
            (0.39, 1, voice("horn", hertz("C5"), 0.9)),
            (0.39, 0.7, voice("horn", hertz("E4"), 0.9)),
            (0.45, 0.7, run("bell", "C5 E5 G5 C6", 0.09, 0.9)),
        ),
    ),
    "Defeat": (
        -20,
        lambda: mix(
            (0, 1, run("flute", "E5 D5 C5", 0.28, 0.26)),
            (0.84, 1, voice("flute", hertz("A4"), 0.8)),
            (0.84, 0.4, voice("pad", hertz("C4"), 0.8)),
        ),
    ),
    # Blows and shots
    "Atk_Melee": (
        -25,
        lambda: mix((0, 0.4, whoosh(0.1)), (0.05, 0.7, voice("marimba", 520, 0.12, to=300)), (0.05, 0.8, crack())),
        TAKES,
    ),
    "Atk_Shoot": (-25, lambda: mix((0, 1, voice("pluck", 520, 0.12, to=260)), (0, 0.4, crack())), TAKES),
    "Atk_Magic": (
        -25,
        lambda: mix((0, 1, voice("flute", 480, 0.18, to=900)), (0.05, 0.4, voice("bell", 960, 0.3))),
        TAKES,
    ),
    "Atk_Fire": (
        -24,
        lambda: mix((0, 1, noise(0.35, 200, 2400, 0.12)), (0, 0.5, voice("bass", 140, 0.3, to=70))),
        TAKES,
    ),
    "Atk_Bell": (-23, lambda: mix((0, 1, voice("bell", hertz("D5"), 0.9)), (0, 0.4, voice("bell", hertz("A5"), 0.7)))),
    "Weapon_Throw": (-24, lambda: whoosh(0.2), TAKES),
    "Weapon_Magic": (-24, lambda: mix((0, 1, voice("flute", 700, 0.16, to=440)), (0, 0.4, voice("bell", 880, 0.25)))),
    "Weapon_Bow": (-24, lambda: mix((0, 1, voice("pluck", 440, 0.15, to=330)), (0.02, 0.6, whoosh(0.14, 800, 3000)))),
    "Weapon_Hammer": (-23, lambda: mix((0, 1, boom(0.25, 130)), (0, 0.4, voice("bell", 620, 0.3)))),
    "Gun": (-23, lambda: mix((0, 1, noise(0.18, 300, 5000, 0.03)), (0, 0.4, voice("bass", 170, 0.12, to=70)))),
    "Cannon": (-22, lambda: boom(0.6, 130)),
    "Mine": (-22, lambda: mix((0, 0.4, run("marimba", "A5 A5", 0.07, 0.06)), (0.15, 1, boom(0.5, 150)))),
    "Explosion": (-21, lambda: mix((0, 1, boom(0.7, 100)), (0, 0.8, noise(0.7, 200, 2400, 0.16))), TAKES),
    "ChainLightning": (
        -23,
        lambda: mix(
            *((i * 0.045, 1 - i * 0.15, noise(0.08, 900, 4200, 0.02)) for i in range(5)),
            (0, 0.4, voice("pluck", 900, 0.25, to=240)),
        ),
    ),
    "Bounce": (-24, lambda: voice("marimba", 520, 0.2, to=1040)),
    "Skill": (-21, lambda: mix((0, 0.7, whoosh(0.25)), (0.08, 1, run("bell", "D5 A5", 0.07, 0.5)))),
    "Boss_Skill": (-21, lambda: mix((0, 0.8, voice("horn", 220, 0.5, to=330)), (0.35, 1, boom(0.6, 110)))),
    "Ef_Blackhole": (-25, lambda: mix((0, 1, voice("pad", 780, 1.2, to=390)), (0, 0.5, noise(1.2, 200, 1400, 0.6)))),
    # What falls, breaks and walks
    "MonsterDead": (
        -24,
        lambda: mix((0, 1, voice("marimba", 680, 0.16, to=300)), (0, 0.5, crack(0.1, 500, 3000))),
        TAKES,
    ),
    "BossDead": (
        -19,
        lambda: mix(
            (0, 1, boom(0.9, 150)), (0.25, 0.9, boom(0.8, 110)), (0.5, 0.5, run("bell", "C5 G4 C4", 0.12, 0.8))
        ),
    ),
    "MonJumpDown": (-22, lambda: mix((0, 0.4, whoosh(0.15)), (0.12, 1, boom(0.25, 120)))),
    "BreakObsturction": (
        -23,
        lambda: mix((0, 1, noise(0.2, 300, 3500, 0.04)), (0.03, 0.7, run("marimba", "D5 A4 G4", 0.04, 0.15))),
    ),
    "FootSteps": (
        -38,
        lambda: mix((0, 1, noise(0.07, 200, 1600, 0.02)), (0, 0.5, voice("bass", 95, 0.07, to=60))),
        TAKES,
    ),
}

# ---- Music: sixteen bars of 4/4 in four phrases, then the last two once more by the other voice.
#
# A phrase names the step of the scale on which each bar's chord stands, then the tune, a character for each eighth: 1
# to 7 are the steps, a to g those an octave higher; - holds the note, . is silence. What is long or begins a bar is of
# the chord. The jingles above keep to C D E G A, which are in each tune's scale: so they fit wherever they sound.

MAJOR, MINOR = (0, 2, 4, 5, 7, 9, 11), (0, 2, 3, 5, 7, 8, 10)
DORIAN, PHRYGIAN = (0, 2, 3, 5, 7, 9, 10), (0, 1, 3, 5, 7, 8, 10)

# Sixteen places a bar: kick, snare, shaker; eight for the steps of the chord that the bass and the plucked voice play.
CALM = dict(
    kick="x.........x.....", snare="................", shaker="..x...x...x...x.", bass="1...5...", pluck="13531353"
)
WALK = dict(
    kick="x.......x.......", snare="....x.......x...", shaker="x.x.x.x.x.x.x.x.", bass="1..15..1", pluck="1.353.53"
)
MARCH = dict(
    kick="x...x...x...x...", snare="....x.......x.x.", shaker="..x...x...x...x.", bass="1.1.5.1.", pluck="1355.355"
)
DRIVE = dict(
    kick="x..x..x.x..x..x.", snare="....x.......x...", shaker="x.xxx.xxx.xxx.xx", bass="11115511", pluck="13151315"
)
DREAD = dict(
    kick="x..x............", snare="................", shaker="........x.......", bass="1.......", pluck="1...3..."
)

MUSIC = {
    "Title": (
        *(92, "F4", MAJOR, WALK, "horn flute"),
        "1564 1---5--- 5--67--- a---c-a- 6-----..",
        "1541 1---5--- 5--67-b- a--ba-6- 5-----..",
        "6545 c---a-c- b---7-b- a---6-a- 7---5---",
        "1651 1---5--- 6--ac--- b-c-b-7- a-----..",
    ),
    "Lobby": (
        *(104, "C5", MAJOR, WALK, "marimba flute"),
        "1625 3..5..a- c..a..6- 4..6..b- 7-----..",
        "1651 3..5..a- c..a..6- 5..7..b- a-----..",
        "4325 a-a-6-4- 7-7-5-3- 6-6-4-2- 5-6-7-b-",
        "1651 3..5..a- c..a..c- d..b..7- a-----..",
    ),
    "Etc": (
        *(100, "G4", MAJOR, CALM, "bell marimba"),
        "1425 3-5---3- 4-6---4- 2-4---6- 5-----..",
        "1451 3-5---3- 4-6---a- 7-5---b- a-----..",
        "6415 c---b-a- a---6--- 5-6-5-3- 2-----..",
        "1451 3-5---a- a-6---4- 5-7---b- a-----..",
    ),
    "Loading_Pvp": (
        *(132, "A4", MINOR, DRIVE, "pluck horn"),
        "1167 1.1.3-1- 5-4-3--- 6.6.a-6- 7-b-7---",
        "1671 1.1.3-1- 6-a-3--- 4-7-b-7- a-----..",
        "4145 a.a.6-4- 5-3-1--- 6.6.a-6- 7-5-2---",
        "1671 a.a.c-a- c-a-6--- b-7-4-7- a-----..",
    ),
    "Tuto_1": (
        *(112, "C5", MAJOR, WALK, "marimba flute"),
        "1515 1-2-3-5- 5-4-2--- 3-4-5-3- 2-----..",
        "1551 1-2-3-5- 5-4-2--- 2-4-5-7- a-----..",
        "4125 6-a-6-4- 5-a-5-3- 4-6-4-2- 5---7-b-",
        "1451 1-2-3-5- a---6-4- 5-6-7-b- a-----..",
    ),
    "Tuto_2": (
        *(116, "G4", MAJOR, WALK, "flute marimba"),
        "1341 5--3--5- 7--5--3- a--6--4- 5-----..",
        "1351 5--3--5- 7--5--3- b--7--5- a-----..",
        "6251 6-a-c--- b-a-6--- 7-b-d--- c-b-a---",
        "1451 5--3--5- a--6--a- b--7--b- a-----..",
    ),
    "Tuto_3": (
        *(120, "D5", DORIAN, MARCH, "pluck flute"),
        "1417 1-3-5-3- 4-6-4--- 5-4-3-1- 2-----..",
        "1471 1-3-5-3- 4-6-a--- 7-4-2-4- 1-----..",
        "3745 7-5-7--- b-7-4--- a-6-a--- 7-5-2---",
        "1471 5-3-5-a- a-6-4--- 4-4-7-b- a-----..",
    ),
    "BGM_1": (
        *(126, "G4", MAJOR, MARCH, "marimba flute"),
        "1645 5-3.5-a- c-a-6--- a-6.4-6- 5-----..",
        "1651 5-3.5-a- c-a-6--- 5-7.b-7- a-----..",
        "4125 6-6.6-a- 5-5.3--- 4-4.4-6- 5-6-7-b-",
        "1451 c-a.c-e- d-a-6--- b-7.5-7- a-----..",
    ),
    "BGM_2": (
        *(116, "A4", PHRYGIAN, WALK, "pluck flute"),
        "1212 5--65-3- 4--64-2- 3--43-1- 2-----..",
        "1271 5--65-3- 4--64-2- 4-3-2--- 1-----..",
        "4367 4-6-a--- 5-7-c--- c-a-6--- b-7-4---",
        "1271 5--65-3- 6--46-4- 7--b7-4- 3---1---",
    ),
    "BGM_3": (
        *(108, "F4", MAJOR, WALK, "flute marimba"),
        "1251 5---3-5- 6---4--- 5-4-2-4- 3-----..",
        "1451 5---3-5- a---6--- 7-6-7-b- a-----..",
        "6345 c---a-6- 7---5-3- 6---4-6- 7-----..",
        "1451 5---a-5- 6---a--- b-b-7-5- a-----..",
    ),
    "BGM_4": (
        *(104, "C5", MAJOR, CALM, "bell flute"),
        "1341 5.3.5.a. 7.5.3--- 6.4.6.a. 5-----..",
        "1651 5.3.5.a. c.a.6--- 7.5.7.b. a-----..",
        "4536 a.6.a.d. b.7.5--- 7.5.7.c. a.6.3---",
        "1651 5.a.c.a. c.a.6--- b.7.5.7. a-----..",
    ),
    "BGM_5": (
        *(130, "A4", MINOR, MARCH, "pluck flute"),
        "1637 1-3-5--- 6--53--- 5--43-5- 4-----..",
        "1671 1-3-5--- a--76--- 7--64-2- 1-----..",
        "4173 a-a-6-a- c---a--- b-b-7-b- c---7---",
        "6711 c--ba--- d--cb--- e--dc-a- a-----..",
    ),
    "BGM_6": (
        *(122, "D5", DORIAN, WALK, "marimba pluck"),
        "1414 5..5.3.1 4..4.6.. 5..5.7.5 6-----..",
        "1471 5..5.3.1 4..4.6.. 7..7.4.2 1-----..",
        "3745 7--57--- b--7b--- a--6a--- 7--52---",
        "1471 a..a.5.3 6..6.a.. b..b.7.4 a-----..",
    ),
    "BGM_7": (
        *(132, "E4", MINOR, MARCH, "flute marimba"),
        "1767 a--bc--- b--ab-7- a--76-a- 7-----..",
        "1761 a--bc--- d--cb--- c--ba-6- a-----..",
        "4145 d-d-a-d- c-c-a--- 6-6-a-6- 7-b-7---",
        "1671 e--dc--- c--ba--- b--cd-b- a-----..",
    ),
    "BGM_20": (
        *(128, "D5", MINOR, DRIVE, "pluck horn"),
        "1767 1-1-5-5- 4-4-2--- 3-3-6-3- 4-2-7---",
        "1761 1-1-5-5- 7-7-4--- 6-6-3-6- 5-----..",
        "3745 5--57-5- 4--47-4- 6--6a-6- 7--57---",
        "6711 6-6-a-a- 7-7-b-b- c-c-a-5- a-----..",
    ),
    "BGM_Boss": (
        *(144, "A4", MINOR, DRIVE, "horn pluck"),
        "1167 1.13.1.. 5.54.3.. 6.65.3.. 4.42.4..",
        "1167 1.13.1.. 5.54.3.. 6.6a.6.. 7.7b.7--",
        "4167 a---6-a- c---a--- a---6-a- b-----..",
        "1671 a.ac.a.. c.ca.6.. b.b7.4.. a-----..",
    ),
    "BGM_RedRoom": (
        *(92, "A4", PHRYGIAN, DREAD, "bell flute"),
        "1217 5-----5- 6---4--- 3---1--- 2-----..",
        "1271 5-----5- 6---4-6- 7---4--- 3-----..",
        "6427 c---a--- a---6--- 6---4--- 4---2---",
        "1271 5-----3- 4---2--- 7---4-2- 1-----..",
    ),
}


def compose(bpm, root, scale, beat, voices, *phrases):
    eighth = 30 / bpm
    order = ((0, 0), (1, 0), (2, 1), (3, 0), (2, 0), (3, 1))  # which phrase, and which voice leads
    length = int(len(order) * 32 * eighth * RATE)
    out = np.zeros(length)

    def put(eighths, strength, sound):  # what rings on beyond the end is heard at the beginning of the loop
        place = (int(eighths * eighth * RATE) + np.arange(len(sound))) % length
        np.add.at(out, place, strength * sound)

    def pitch(step):  # steps count from 0 and go on into the next octaves
        return hertz(root) * 2 ** (step // 7 + scale[step % 7] / 12)

    def within(lowest, step):  # the octave that begins there, so that no key is shrill or muddy
        return hertz(lowest) * 2 ** (np.log2(pitch(step) / hertz(lowest)) % 1)

    drums = {
        "kick": (0.5, mix((0, 1, voice("bass", 130, 0.22, to=45)), (0, 0.2, crack(0.03)))),
        "snare": (0.35, mix((0, 1, noise(0.16, 900, 7000, 0.04)), (0, 0.6, voice("bass", 190, 0.08)))),
        "shaker": (0.16, noise(0.06, 4000, 9000, 0.015)),
    }
    for part, (phrase, leading) in enumerate(order):
        lead, second = voices.split()[:: -1 if leading else 1]
        chords, *tune = phrases[phrase].split()
        chords = [int(step) - 1 for step in chords]
        for bar, chord in enumerate(chords):
            start = part * 32 + bar * 8
            for third in (0, 2, 4):
                put(start, 0.07, voice("pad", within("C4", chord + third), 8 * eighth))
            for name, lowest, strength in (("bass", "E2", 0.28), ("pluck", "C4", 0.16)):
                for i, step in enumerate(beat[name]):
                    if step != ".":
                        put(start + i, strength, voice(name, within(lowest, chord + int(step) - 1), 0.5))
            for drum, (strength, sound) in drums.items():
                hits = beat[drum]
                if drum == "snare" and "x" in hits and bar == 3:  # leads into the next phrase
                    hits = hits[:12] + "x.xx"
                for i, hit in enumerate(hits):
                    if hit == "x":
                        put(start + i / 2, strength, sound)
        for note in re.finditer("[^-.]-*", "".join(tune)):
            step = "1234567abcdefg".index(note[0][0])
            at, seconds = part * 32 + note.start(), max(len(note[0]) * eighth * 0.95, 0.3)
            put(at, 0.45, voice(lead, pitch(step), seconds))
            if part % 2:  # below it, the next note of the chord that is a third away or more
                chord = chords[note.start() // 8]
                below = next(low for low in range(step - 2, step - 9, -1) if (low - chord) % 7 in (0, 2, 4))
                put(at, 0.17, voice(second, pitch(below), seconds))
    # A small room; its echo runs round the loop, too.
    t = np.arange(length) / RATE
    room = random.standard_normal(length) * np.exp(-t / 0.22) * (t < 1.2)
    wet = np.fft.irfft(
        np.fft.rfft(out) * np.fft.rfft(room) / (1 + (np.fft.rfftfreq(length, 1 / RATE) / 2500) ** 2), length
    )
    return out + 0.16 * wet * np.std(out) / np.std(wet)


# ---- Files


def leveled(sound, level, seconds):
    """As loud as that, in dB below full scale, where it is loudest for so long, and as a phone's speaker plays it."""
    f = np.fft.rfftfreq(len(sound), 1 / RATE)
    heard = np.fft.irfft(np.fft.rfft(sound) / (1 + (500 / np.maximum(f, 1)) ** 4), len(sound))
    window = min(int(seconds * RATE), len(sound))
    power = np.convolve(heard**2, np.ones(window) / window, "valid").max()
    return np.tanh(sound * 10 ** (level / 20) / power**0.5)


def save(name, sound, quality, speed=1):
    with tempfile.NamedTemporaryFile(suffix=".wav") as file:
        with wave.open(file.name, "wb") as out:
            out.setnchannels(1)
            out.setsampwidth(2)
            out.setframerate(int(RATE * speed))
            out.writeframes((sound * 32767).astype("<i2").tobytes())
        target = SOUNDS / f"{name}.ogg"
        subprocess.run(["oggenc", "-Q", "-q", str(quality), "--serial", "1", "-o", target, file.name], check=True)
    peak = 20 * np.log10(np.abs(sound).max())
    print(f"{name:20} {len(sound) / RATE:5.2f} s  peak {peak:6.1f} dB  {target.stat().st_size / 1024:4.0f} KB")


def main():
    SOUNDS.mkdir(exist_ok=True)
    for name in sys.argv[1:] or [*EFFECTS, *MUSIC]:
        random.bit_generator.state = START
        if name in MUSIC:
            save(name, leveled(compose(*MUSIC[name]), -28, 60), 0)
        else:
            level, make, *takes = EFFECTS[name]
            for take, speed in enumerate(takes[0] if takes else (1,), 1):
                save(name if take == 1 else f"{name}_{take}", leveled(make(), level, 0.1), 2, speed)


main()
