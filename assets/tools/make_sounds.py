#!/usr/bin/python3
"""Makes every file of assets/sounds/: effects from a few layers each, music from written tunes.

    assets/tools/make_sounds.py [name ...]        needs the packages python3-numpy and vorbis-tools

Change a line of EFFECTS or MUSIC and run it with that name. It prints the peak and the loudness of what it wrote:
effects of one kind should be about as loud as each other, and music stays below them.
"""

import pathlib
import subprocess
import sys
import tempfile
import wave

import numpy as np

RATE = 32000
SOUNDS = pathlib.Path(__file__).parent.parent / "sounds"
random = np.random.default_rng(7)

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
    """Of "A4", or of a number where 69 is that same note."""
    if isinstance(note, str):
        note = 12 * (int(note[-1]) + 1) + "C C# D D# E F F# G G# A A# B".split().index(note[:-1])
    return 440 * 2 ** ((note - 69) / 12)


def boom(seconds=0.6, pitch=110):
    return mix((0, 1, voice("bass", pitch, seconds, to=pitch / 3)), (0, 0.6, noise(seconds, 60, 900, seconds / 4)))


def alarm():
    horns = (voice("horn", hertz(note), 0.3) for note in ("D3", "G#3"))
    return mix((0, 0.6, boom(0.4, 90)), *((0, 0.6, horn) for horn in horns))


def whoosh(seconds=0.18, low=500, high=2200):
    swell = np.sin(np.pi * np.arange(int(seconds * RATE)) / (seconds * RATE)) ** 2
    return noise(seconds, low, high, 9) * swell


# ---- Effects: how loud, and what.

EFFECTS = {
    # Buttons
    "Okay": (0.5, lambda: run("marimba", "E5 B5", 0.045, 0.25)),
    "No": (0.5, lambda: run("marimba", "B4 E4", 0.055, 0.25)),
    # What the player gets
    "Exp": (0.35, lambda: run("bell", "G5 C6", 0.04, 0.2)),
    "LvUp": (0.6, lambda: run("bell", "C5 E5 G5 C6", 0.07, 0.6)),
    "UnitUpgrade": (0.6, lambda: run("marimba", "G4 C5 E5 G5", 0.06, 0.4)),
    "UnitUpgrade_Legend": (
        0.7,
        lambda: mix(
            (0, 0.7, run("bell", "C5 E5 G5 B5 D6", 0.08, 1)),
            (0.1, 0.35, voice("horn", hertz("C4"), 0.8)),
            (0.1, 0.35, voice("horn", hertz("G4"), 0.8)),
        ),
    ),
    "UpgradeSuccess": (0.6, lambda: run("bell", "E5 G5 C6", 0.09, 0.8)),
    "Ability_Learn": (0.6, lambda: run("bell", "A4 C5 E5 A5", 0.08, 0.9)),
    "GoldBox": (0.6, lambda: mix((0, 0.5, noise(0.12, 200, 1500)), (0.08, 1, run("bell", "E5 A5 C6 E6", 0.05, 0.5)))),
    "Popup_AcquiredItem": (0.6, lambda: run("marimba", "C5 G5 E5 C6", 0.08, 0.5)),
    "Popup_Ef_BoxOpen": (
        0.6,
        lambda: mix(
            (0, 0.6, voice("pluck", 180, 0.3, to=420)),
            (0.25, 0.5, noise(0.3, 300, 2500)),
            (0.28, 1, run("bell", "G5 C6 E6", 0.05, 0.8)),
        ),
    ),
    "Popup_BuffSelect": (0.6, lambda: run("bell", "D5 G5 B5", 0.06, 0.7)),
    "Buff_Select": (0.6, lambda: run("marimba", "G5 D6", 0.07, 0.4)),
    "Unit_Put": (0.5, lambda: mix((0, 1, voice("marimba", 300, 0.25, to=380)), (0, 0.3, noise(0.08, 100, 900)))),
    "Unit_Put_Legend": (0.6, lambda: mix((0, 0.8, boom(0.35, 160)), (0.03, 0.8, run("bell", "C5 G5 C6", 0.05, 0.7)))),
    "Revive": (0.6, lambda: run("flute", "C5 E5 G5 C6", 0.1, 0.25)),
    "ReSet": (0.5, lambda: run("marimba", "C5 A4 F4 A4 C5", 0.045, 0.25)),
    # A battle's turns
    "FirstBattle_Horn": (
        0.6,
        lambda: mix(
            (0, 1, voice("horn", hertz("G3"), 0.35)),
            (0.4, 1, voice("horn", hertz("C4"), 0.9)),
            (0.4, 0.5, voice("horn", hertz("G4"), 0.9)),
        ),
    ),
    "BossTime": (0.7, lambda: mix(*((i * 0.45, 1, alarm()) for i in range(3)))),
    "Win": (
        0.7,
        lambda: mix(
            (0, 1, run("horn", "G4 G4 G4", 0.13, 0.1)),
            (0.39, 1, voice("horn", hertz("C5"), 0.9)),
            (0.39, 0.7, voice("horn", hertz("E4"), 0.9)),
            (0.45, 0.7, run("bell", "C5 E5 G5 C6", 0.09, 0.9)),
        ),
    ),
    "Defeat": (
        0.6,
        lambda: mix(
            (0, 1, run("flute", "E4 D4 C4", 0.28, 0.26)),
            (0.84, 1, voice("flute", hertz("A3"), 0.8)),
            (0.84, 0.4, voice("pad", hertz("C4"), 0.8)),
        ),
    ),
    # Blows and shots
    "Atk_Melee": (0.45, lambda: mix((0, 0.6, whoosh(0.1)), (0.05, 1, voice("marimba", 190, 0.12, to=110)))),
    "Atk_Shoot": (0.4, lambda: mix((0, 1, voice("pluck", 520, 0.12, to=260)), (0, 0.3, noise(0.05, 500, 2500)))),
    "Atk_Magic": (0.45, lambda: mix((0, 1, voice("flute", 480, 0.18, to=900)), (0.05, 0.4, voice("bell", 960, 0.3)))),
    "Atk_Fire": (0.5, lambda: mix((0, 1, noise(0.35, 120, 1400, 0.12)), (0, 0.5, voice("bass", 140, 0.3, to=70)))),
    "Atk_Bell": (0.5, lambda: mix((0, 1, voice("bell", hertz("E5"), 0.9)), (0, 0.4, voice("bell", hertz("B5"), 0.7)))),
    "Weapon_Throw": (0.4, lambda: whoosh(0.2)),
    "Weapon_Magic": (0.45, lambda: mix((0, 1, voice("flute", 700, 0.16, to=440)), (0, 0.4, voice("bell", 880, 0.25)))),
    "Weapon_Bow": (0.45, lambda: mix((0, 1, voice("pluck", 220, 0.15, to=180)), (0.02, 0.6, whoosh(0.14, 800, 3000)))),
    "Weapon_Hammer": (0.55, lambda: mix((0, 1, boom(0.25, 130)), (0, 0.3, voice("bell", 420, 0.3)))),
    "Gun": (0.5, lambda: mix((0, 1, noise(0.18, 150, 2600, 0.035)), (0, 0.7, voice("bass", 170, 0.12, to=70)))),
    "Cannon": (0.65, lambda: boom(0.6, 130)),
    "Mine": (0.6, lambda: mix((0, 0.4, run("marimba", "A5 A5", 0.07, 0.06)), (0.15, 1, boom(0.5, 150)))),
    "Explosion": (0.65, lambda: mix((0, 1, boom(0.7, 100)), (0, 0.6, noise(0.7, 80, 1800, 0.16)))),
    "ChainLightning": (
        0.5,
        lambda: mix(
            *((i * 0.045, 1 - i * 0.15, noise(0.08, 900, 4200, 0.02)) for i in range(5)),
            (0, 0.4, voice("pluck", 900, 0.25, to=240)),
        ),
    ),
    "Bounce": (0.45, lambda: voice("marimba", 260, 0.22, to=520)),
    "Skill": (0.55, lambda: mix((0, 0.7, whoosh(0.25)), (0.08, 1, run("bell", "D5 A5", 0.07, 0.5)))),
    "Boss_Skill": (0.65, lambda: mix((0, 0.8, voice("horn", 110, 0.5, to=165)), (0.35, 1, boom(0.6, 110)))),
    "Ef_Blackhole": (0.55, lambda: mix((0, 1, voice("pad", 260, 1.2, to=65)), (0, 0.5, noise(1.2, 60, 700, 0.6)))),
    # What falls, breaks and walks
    "MonsterDead": (0.4, lambda: mix((0, 1, voice("marimba", 340, 0.16, to=150)), (0.02, 0.4, noise(0.12, 200, 1500)))),
    "BossDead": (
        0.7,
        lambda: mix(
            (0, 1, boom(0.9, 150)), (0.25, 0.9, boom(0.8, 110)), (0.5, 0.5, run("bell", "C5 G4 C4", 0.12, 0.8))
        ),
    ),
    "MonJumpDown": (0.5, lambda: mix((0, 0.4, whoosh(0.15, 200, 1200)), (0.12, 1, boom(0.25, 120)))),
    "BreakObsturction": (
        0.55,
        lambda: mix((0, 1, noise(0.2, 150, 1800, 0.04)), (0.03, 0.7, run("marimba", "D4 A3 F3", 0.04, 0.15))),
    ),
    "FootSteps": (0.3, lambda: mix((0, 1, noise(0.07, 90, 700, 0.02)), (0, 0.5, voice("bass", 95, 0.07, to=60)))),
}

# ---- Music: eight bars of 4/4, played twice, the second time by another voice and with a second one below.
#
# `tune` has a character for each eighth: 1 to 7 are steps of the scale, a to g those an octave higher; - holds the
# note, . is silence. `chords` names the step on which each bar's chord stands.

MAJOR, MINOR = (0, 2, 4, 5, 7, 9, 11), (0, 2, 3, 5, 7, 8, 10)
DORIAN, DESERT, DARK = (0, 2, 3, 5, 7, 9, 10), (0, 1, 4, 5, 7, 8, 10), (0, 1, 3, 5, 7, 8, 10)

# Sixteen places a bar: kick, snare, shaker; eight for the steps of the chord that the bass and the plucked voice play.
CALM = dict(
    kick="x.........x.....", snare="................", shaker="..x...x...x...x.", bass="1...5...", pick="13531353"
)
WALK = dict(
    kick="x.......x.......", snare="....x.......x...", shaker="x.x.x.x.x.x.x.x.", bass="1..15..1", pick="1.353.53"
)
MARCH = dict(
    kick="x...x...x...x...", snare="....x.......x.x.", shaker="..x...x...x...x.", bass="1.1.5.1.", pick="1355.355"
)
DRIVE = dict(
    kick="x..x..x.x..x..x.", snare="....x.......x...", shaker="x.xxx.xxx.xxx.xx", bass="11115511", pick="13151315"
)
DREAD = dict(
    kick="x..x............", snare="................", shaker="........x.......", bass="1.......", pick="1...3..."
)

MUSIC = {
    "Title": (
        92,
        "D4",
        MAJOR,
        WALK,
        "horn flute",
        "15641545",
        "1---3-5- 7---5--- a---c-a- 6-5-4--- 1---3-5- b---7--- a-6-4-6- 5-------",
    ),
    "Lobby": (
        104,
        "C4",
        MAJOR,
        WALK,
        "marimba flute",
        "16451625",
        "5-3-5-a- a-6-3--- 6-4-6-a- 7---5--- 5-3-5-a- c-b-a-6- 4-6-b-a- 7-5-2---",
    ),
    "Etc": (
        100,
        "F4",
        MAJOR,
        CALM,
        "marimba bell",
        "14156425",
        "3-.35-.. 4-.46-.. 5-.53-.. 2-----.. 3-.36-.. 6-.6a-.. 4-.62-.. 5-----..",
    ),
    "Loading_Pvp": (
        132,
        "A3",
        MINOR,
        DRIVE,
        "pluck horn",
        "11671167",
        "1.1.3.1. 5.5.3.1. 6.6.a.6. 7.4.7--- a.a.c.a. 5.5.3.5. 6.a.6.a. 7---b---",
    ),
    "Tuto_1": (
        112,
        "G4",
        MAJOR,
        WALK,
        "marimba flute",
        "14151451",
        "1-2-3--- 4-6-4--- 3-5-3--- 2-----.. 1-2-3-5- 6-4-6--- 5-4-2--- 1-----..",
    ),
    "Tuto_2": (
        116,
        "C4",
        MAJOR,
        WALK,
        "flute marimba",
        "15634145",
        "3--5--a- 7--5--2- 6--a--6- 5--3--.. 4--6--a- 5--3--1- 6--4--6- 5-----..",
    ),
    "Tuto_3": (
        120,
        "D4",
        MINOR,
        MARCH,
        "pluck flute",
        "17671767",
        "5-4-3-1- 2-4-7--- 6-5-3-1- 2-----.. 5-4-3-5- 7-5-4-2- 3-4-6-3- 4-----..",
    ),
    "BGM_1": (
        126,
        "C4",
        MAJOR,
        MARCH,
        "marimba flute",
        "15641545",
        "1.3.5-3- 2.5.7-5- 6.a.c-a- 6-4-6--- 5.3.5-a- b.7.5-7- a.6.4-6- 7-5-7---",
    ),
    "BGM_2": (
        116,
        "D4",
        DESERT,
        WALK,
        "pluck flute",
        "12121421",
        "5-6-5-3- 4-6-4-2- 3-4-3-1- 2-----.. 5-6-5-a- 6-4-a-6- 4-3-2-4- 1-----..",
    ),
    "BGM_3": (
        108,
        "G4",
        MAJOR,
        CALM,
        "flute marimba",
        "12156415",
        "5---3-5- 6---4--- 5-3-1-3- 2-----.. 3---6-a- 6---4--- 5-3-5-a- 7-----..",
    ),
    "BGM_4": (
        104,
        "E4",
        MAJOR,
        CALM,
        "bell flute",
        "13416345",
        "5.3.5.a. 7.5.3.5. 6.4.6.a. 5---3--- a.6.a.c. 7.5.7.b. a.6.4.6. 7---5---",
    ),
    "BGM_5": (
        130,
        "A3",
        MINOR,
        MARCH,
        "pluck flute",
        "16371671",
        "1-3-5-4- 3-1-3-6- 5-3-5-7- 4---2--- 5-3-5-a- 6-a-c--- b-7-4-7- a-----..",
    ),
    "BGM_6": (
        122,
        "E4",
        DORIAN,
        WALK,
        "marimba pluck",
        "14141471",
        "5..5.3.1 4..4.6.4 5..5.7.5 6..6.4.. 5..5.3.5 a..a.6.4 4..2.7.. 1-----..",
    ),
    "BGM_7": (
        132,
        "D4",
        MAJOR,
        MARCH,
        "flute marimba",
        "45364511",
        "a-6-4-6- 7-5-7--- 5-3-5-7- 6---3--- a-6-a-b- b-7-5-7- a---5-3- 1-----..",
    ),
    "BGM_20": (
        128,
        "C4",
        MINOR,
        DRIVE,
        "pluck horn",
        "17671767",
        "1-1-5-5- 4-4-2--- 3-3-6-6- 7-5-4-2- a-a-5-5- 7-4-7--- 6-3-6-a- 7---b---",
    ),
    "BGM_Boss": (
        144,
        "D4",
        MINOR,
        DRIVE,
        "horn pluck",
        "11671167",
        "1.13.1.. 5.54.3.. 6.65.3.. 4.42.7.. a.ac.a.. 5.54.3.. 6.6a.6.. 7.7b.7..",
    ),
    "BGM_RedRoom": (
        92,
        "B3",
        DARK,
        DREAD,
        "bell flute",
        "12171271",
        "5-----4- 4-2----- 3---1--- 2-----.. 5-----6- 6-4-2--- 4---2--- 1-----..",
    ),
}


def compose(bpm, root, scale, beat, leads, chords, tune):
    eighth = 30 / bpm
    bars = len(chords)
    length = int(2 * bars * 8 * eighth * RATE)
    out = np.zeros(length)
    key = round(69 + 12 * np.log2(hertz(root) / 440))

    def put(eighths, strength, sound):  # what rings on beyond the end is heard at the beginning of the loop
        place = (int(eighths * eighth * RATE) + np.arange(len(sound))) % length
        np.add.at(out, place, strength * sound)

    def pitch(step, octave=0):  # steps count from 0 and go on into the next octaves
        return hertz(key + 12 * (octave + step // 7) + scale[step % 7])

    drums = {
        "kick": (0.55, voice("bass", 130, 0.22, to=45)),
        "snare": (0.2, mix((0, 1, noise(0.14, 300, 3500, 0.04)), (0, 0.6, voice("bass", 190, 0.08)))),
        "shaker": (0.08, noise(0.06, 2500, 6000, 0.015)),
    }
    notes = tune.replace(" ", "")
    for round_ in range(2):
        lead, second = leads.split()[:: 1 if round_ == 0 else -1]
        for bar in range(bars):
            start = (round_ * bars + bar) * 8
            chord = int(chords[bar]) - 1
            for part in (0, 2, 4):
                put(start, 0.07, voice("pad", pitch((chord + part) % 7), 8 * eighth))
            for i in range(8):
                if beat["bass"][i] != ".":
                    put(start + i, 0.28, voice("bass", pitch(chord + int(beat["bass"][i]) - 1, -2), 0.5))
                if beat["pick"][i] != ".":
                    put(start + i, 0.16, voice("pluck", pitch((chord + int(beat["pick"][i]) - 1) % 7), 0.5))
            for drum, (strength, sound) in drums.items():
                for i, hit in enumerate(beat[drum]):
                    if hit == "x":
                        put(start + i / 2, strength, sound)
        for i, note in enumerate(notes):
            if note in "-.":
                continue
            held = 1
            while i + held < len(notes) and notes[i + held] == "-":
                held += 1
            step = "1234567abcdefg".index(note)
            at, seconds = round_ * bars * 8 + i, held * eighth * 0.95
            put(at, 0.45, voice(lead, pitch(step), max(seconds, 0.3)))
            if round_ == 1:  # a third below, in the chords' own scale
                put(at, 0.17, voice(second, pitch(step + 7 - 2, -1), max(seconds, 0.3)))
    # A small room; its echo runs round the loop, too.
    t = np.arange(length) / RATE
    room = random.standard_normal(length) * np.exp(-t / 0.22) * (t < 1.2)
    wet = np.fft.irfft(
        np.fft.rfft(out) * np.fft.rfft(room) / (1 + (np.fft.rfftfreq(length, 1 / RATE) / 2500) ** 2), length
    )
    return out + 0.16 * wet * np.std(out) / np.std(wet)


# ---- Files


def loudness(sound):  # of its loudest tenth of a second, in dB below full scale
    window = min(RATE // 10, len(sound))
    energy = np.convolve(sound**2, np.ones(window) / window, "valid")
    return 10 * np.log10(energy.max())


def save(name, sound, quality):
    with tempfile.NamedTemporaryFile(suffix=".wav") as file:
        with wave.open(file.name, "wb") as out:
            out.setnchannels(1)
            out.setsampwidth(2)
            out.setframerate(RATE)
            out.writeframes((np.clip(sound, -1, 1) * 32767).astype("<i2").tobytes())
        target = SOUNDS / f"{name}.ogg"
        subprocess.run(["oggenc", "-Q", "-q", str(quality), "--serial", "1", "-o", target, file.name], check=True)
    peak = 20 * np.log10(np.abs(sound).max())
    print(
        f"{name:20} {len(sound) / RATE:5.2f} s  peak {peak:6.1f} dB  loudest {loudness(sound):6.1f} dB  "
        f"{target.stat().st_size / 1024:4.0f} KB"
    )


def main():
    SOUNDS.mkdir(exist_ok=True)
    wanted = sys.argv[1:] or [*EFFECTS, *MUSIC]
    for name in wanted:
        if name in MUSIC:
            sound = compose(*MUSIC[name])
            sound *= 10 ** (-21 / 20) / np.std(sound)
            save(name, np.tanh(sound), 0)
        else:
            volume, make = EFFECTS[name]
            sound = make()
            sound *= volume / np.abs(sound).max()
            save(name, sound, 2)


main()
