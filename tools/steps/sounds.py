"""Plays the game's sounds and music on small synthetic instruments and writes them as WAV files."""
import math
import random
import struct
from array import array
from functools import lru_cache
from pathlib import Path

RATE = 22050
NAMES = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"]


def pitch(note):
    """The frequency of "A4" and its kin."""
    steps = NAMES.index(note[:-1]) - 9 + 12 * (int(note[-1]) - 4)
    return 440 * 2 ** (steps / 12)


@lru_cache(maxsize=None)
def pluck(frequency, seconds, loudness=0.5, softness=5.0):
    """A struck string: quick to begin, slow to fade, with two overtones."""
    samples = []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        fade = math.exp(-softness * t) * min(1, t * 400)
        turn = 2 * math.pi * frequency * t
        samples.append(loudness * fade * (math.sin(turn) + 0.4 * math.sin(2 * turn) + 0.15 * math.sin(3 * turn)))
    return samples


@lru_cache(maxsize=None)
def horn(frequency, seconds, loudness=0.3):
    """A held tone with many overtones, for fanfares."""
    samples = []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        swell = min(1, t * 30, (seconds - t) * 20)
        turn = 2 * math.pi * frequency * t
        samples.append(loudness * swell * sum(math.sin(n * turn) / n ** 1.4 for n in range(1, 6)) / 1.6)
    return samples


@lru_cache(maxsize=None)
def brush(seconds, loudness=0.2, softness=30.0, dullness=0.0, seed=1):
    """Air: a snare, a whoosh, a cheer. The duller, the lower."""
    source, last, samples = random.Random(seed), 0.0, []
    for i in range(int(seconds * RATE)):
        last = dullness * last + (1 - dullness) * source.uniform(-1, 1)
        samples.append(loudness * last * math.exp(-softness * i / RATE) * min(1, i / 60))
    return samples


@lru_cache(maxsize=None)
def slide(start, end, seconds, loudness=0.3):
    """A tone on its way from one pitch to another."""
    turn, samples = 0.0, []
    for i in range(int(seconds * RATE)):
        share = i / (seconds * RATE)
        turn += 2 * math.pi * (start + (end - start) * share) / RATE
        samples.append(loudness * math.sin(turn) * min(1, share * 20, (1 - share) * 4))
    return samples


def mix(length, parts):
    """All parts (start in seconds, samples) on one track, wrapped at its end so that loops are seamless."""
    track = [0.0] * int(length * RATE)
    for start, samples in parts:
        at = int(start * RATE)
        for sample in samples:
            track[at % len(track)] += sample
            at += 1
    return track


def wav(track):
    data = array("h", (int(max(-1, min(1, sample)) * 32000) for sample in track)).tobytes()
    return (b"RIFF" + struct.pack("<I", 36 + len(data)) + b"WAVEfmt " +
            struct.pack("<IHHIIHH", 16, 1, 1, RATE, RATE * 2, 2, 16) + b"data" +
            struct.pack("<I", len(data)) + data)


def run(notes, gap, seconds=0.5, loudness=0.28, softness=6):
    """Notes one after another."""
    return [(i * gap, pluck(pitch(note), seconds, loudness, softness)) for i, note in enumerate(notes)]


CHORDS = {"C": ("C3", "E4", "G4", "C5"), "Am": ("A2", "E4", "A4", "C5"), "F": ("F2", "F4", "A4", "C5"),
          "G": ("G2", "D4", "G4", "B4"), "Dm": ("D3", "D4", "F4", "A4"), "Em": ("E3", "E4", "G4", "B4")}


def song(bars, tune, eighth, drums):
    """Bars of eight eighths: a bass, broken chords, and a tune over them ("." holds its breath)."""
    parts = []
    for bar, name in enumerate(bars):
        bass, *chord = CHORDS[name]
        for step in range(8):
            start = (bar * 8 + step) * eighth
            if step in (0, 3, 6) if drums else step % 4 == 0:
                parts.append((start, pluck(pitch(bass), 0.6, 0.24, 5)))
            parts.append((start, pluck(pitch(chord[step % 3]), 0.45, 0.07, 8)))
            if drums and step % 2 == 0:
                parts.append((start, brush(0.12, 0.16 if step % 4 == 2 else 0.05)))
    for step, note in enumerate(tune.split()):
        if note != ".":
            parts.append((step * eighth * 2, pluck(pitch(note), 0.9, 0.16, 4)))
    return mix(len(bars) * 8 * eighth, parts)


def menu_music():
    """A calm morning before the race: 24 bars."""
    verse, turn = ["C", "Am", "F", "G"], ["Dm", "Em", "F", "G"]
    first = "E5 . G5 . C5 . E5 . A4 . C5 . B4 . D5 ."
    second = "E5 G5 . E5 C5 . A4 . F5 E5 . C5 D5 . . ."
    bridge = "F5 . D5 . G5 . E5 . A5 . F5 . G5 . . ."
    return song((verse * 2 + turn) * 2, " ".join([first, second, bridge] * 2), 0.25, False)


def race_music():
    """The road rolls: 24 quick bars with a drum."""
    verse, turn = ["Am", "F", "C", "G"], ["Dm", "Am", "F", "G"]
    first = "A5 . . E5 C5 . F5 . E5 . G5 . D5 . B4 ."
    second = "A5 G5 . E5 F5 . A5 . G5 . E5 . D5 E5 G5 ."
    bridge = "D5 . F5 . E5 . A5 . F5 . A5 . B5 . . ."
    return song((verse * 2 + turn) * 2, " ".join([first, second, bridge] * 2), 0.21, True)


def crowd():
    """Ten seconds beside the road: many voices that swell and fall, and a bell now and then."""
    parts = [(start * 0.5, [sample * math.sin(math.pi * i / (2 * RATE)) for i, sample in
                            enumerate(brush(2, 0.5 + 0.2 * (start % 3), 0, 0.86, start + 2))]) for start in range(20)]
    parts += [(start, pluck(pitch("E6"), 0.4, 0.05, 9)) for start in (1.1, 1.4, 4.6, 4.9, 5.2, 8.3)]
    return mix(10, parts)


SOUNDS = {
    "tap": lambda: mix(0.09, [(0, pluck(1250, 0.08, 0.35, 60)), (0.004, pluck(620, 0.08, 0.25, 70))]),
    "swipe": lambda: mix(0.22, [(0, brush(0.2, 0.5, 16, 0.6))]),
    "popup": lambda: mix(0.3, run(["G4", "D5"], 0.06, 0.24, 0.25, 14)),
    "cancel": lambda: mix(0.3, run(["D5", "G4"], 0.07, 0.22, 0.25, 16)),
    "buy": lambda: mix(0.6, run(["B5", "E6"], 0.08, 0.5, 0.25, 8) + [(0, brush(0.1, 0.2, 40))]),
    "reward": lambda: mix(1.0, run(["C5", "E5", "G5", "C6"], 0.09, 0.6)),
    "speedup": lambda: mix(0.6, [(0, slide(300, 1200, 0.45)), (0.4, pluck(pitch("C6"), 0.2, 0.25, 14))]),
    "replace": lambda: mix(0.3, [(0, brush(0.12, 0.4, 25, 0.5)), (0.12, pluck(pitch("A4"), 0.18, 0.3, 20))]),
    "tick": lambda: mix(0.06, [(0, pluck(1000, 0.05, 0.3, 80))]),
    "podium": lambda: mix(1.6, [(0, horn(pitch("G4"), 0.2)), (0.22, horn(pitch("G4"), 0.2)),
                                (0.44, horn(pitch("C5"), 1.1)), (0.44, horn(pitch("E5"), 1.1, 0.2))]),
    "points": lambda: mix(0.5, run(["E5", "A5", "C#6"], 0.06, 0.38, 0.25, 9)),
    "victory": lambda: mix(3.0, [(at, horn(pitch(note), long, 0.22)) for at, note, long in (
        (0, "C5", 0.25), (0.28, "E5", 0.25), (0.56, "G5", 0.25), (0.84, "C6", 0.5), (1.4, "A5", 0.25),
        (1.7, "C6", 1.2), (1.7, "E5", 1.2), (1.7, "G5", 1.2))]),
    "morale": lambda: mix(0.8, [(0, horn(pitch("E4"), 0.3)), (0.3, horn(pitch("A4"), 0.45))]),
    "attack": lambda: mix(0.5, [(0, slide(220, 700, 0.3, 0.35)), (0, brush(0.4, 0.4, 9, 0.5))]),
    "crowd": crowd,
    "menu": menu_music,
    "race": race_music,
}


def make(content, out):
    folder = out / "made/sounds"
    folder.mkdir(parents=True, exist_ok=True)
    for name, play in SOUNDS.items():
        path = folder / f"{name}.wav"
        if not path.exists() or path.stat().st_mtime < Path(__file__).stat().st_mtime:
            path.write_bytes(wav(play()))
