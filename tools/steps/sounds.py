"""Makes the game's sounds, as WAV files: short ones on small synthetic instruments, music from its scores."""
import math
import random
import struct
from array import array
from concurrent.futures import ThreadPoolExecutor
from functools import lru_cache
from pathlib import Path

import score

RATE = 22050
NAMES = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"]


def pitch(note):
    """The frequency of a note such as "A4"."""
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
    """Noise: a snare, a whoosh, a cheer."""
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


def samples(track):
    """Three sounds of a kind may play at once, so each has at most a third of the volume."""
    scale = 32000 * min(1, 1 / 3 / max(max(track), -min(track)))
    return array("h", (int(sample * scale) for sample in track))


def wav(samples, rate):
    data = samples.tobytes()
    return (b"RIFF" + struct.pack("<I", 36 + len(data)) + b"WAVEfmt " +
            struct.pack("<IHHIIHH", 16, 1, 1, rate, rate * 2, 2, 16) + b"data" +
            struct.pack("<I", len(data)) + data)


def run(notes, gap, seconds=0.5, loudness=0.28, softness=6):
    """Notes one after another."""
    return [(i * gap, pluck(pitch(note), seconds, loudness, softness)) for i, note in enumerate(notes)]


SOUNDS = {
    "tap": lambda: mix(0.09, [(0, pluck(1250, 0.08, 0.35, 60)), (0.004, pluck(620, 0.08, 0.25, 70))]),
    "swipe": lambda: mix(0.22, [(0, brush(0.2, 0.5, 16, 0.6))]),
    "popup": lambda: mix(0.3, run(["G4", "D5"], 0.06, 0.24, 0.25, 14)),
    "cancel": lambda: mix(0.3, run(["D5", "G4"], 0.07, 0.22, 0.25, 16)),
    "buy": lambda: mix(0.6, run(["B5", "E6"], 0.08, 0.5, 0.25, 8) + [(0, brush(0.1, 0.2, 40))]),
    "reward": lambda: mix(1.0, run(["C5", "E5", "G5", "C6"], 0.09, 0.6)),
    "replace": lambda: mix(0.3, [(0, brush(0.12, 0.4, 25, 0.5)), (0.12, pluck(pitch("A4"), 0.18, 0.3, 20))]),
    "tick": lambda: mix(0.06, [(0, pluck(1000, 0.05, 0.3, 80))]),
    "podium": lambda: mix(1.6, [(0, horn(pitch("G4"), 0.2)), (0.22, horn(pitch("G4"), 0.2)),
                                (0.44, horn(pitch("C5"), 1.1)), (0.44, horn(pitch("E5"), 1.1, 0.2))]),
    "points": lambda: mix(0.5, run(["E5", "G5", "C6"], 0.06, 0.38, 0.25, 9)),
    "victory": lambda: mix(3.0, [(at, horn(pitch(note), long, 0.22)) for at, note, long in (
        (0, "C5", 0.25), (0.28, "E5", 0.25), (0.56, "G5", 0.25), (0.84, "C6", 0.5), (1.4, "A5", 0.25),
        (1.7, "C6", 1.2), (1.7, "E5", 1.2), (1.7, "G5", 1.2))]),
}


def make(content, out):
    folder = out / "made/sounds"
    folder.mkdir(parents=True, exist_ok=True)

    def keep(name, sources, play, rate):
        path = folder / f"{name}.wav"
        newest = max(Path(source).stat().st_mtime for source in (__file__, *sources))
        if not path.exists() or path.stat().st_mtime < newest:
            path.write_bytes(wav(play(), rate))

    for name, play in SOUNDS.items():
        keep(name, (), lambda: samples(play()), RATE)
    with ThreadPoolExecutor() as players:  # each waits for a program of its own
        list(players.map(lambda path: keep(path.stem, (path, score.__file__), lambda: score.play(path), score.RATE),
                         sorted((content / "music").glob("*.txt"))))
