"""Plays the game's first sounds on small synthetic instruments and writes them as WAV files."""
import math
import struct
from array import array
from pathlib import Path

RATE = 22050
NOTES = {name: 2 ** ((number - 9) / 12) * 440 for number, name in enumerate(
    ["C4", "C#4", "D4", "D#4", "E4", "F4", "F#4", "G4", "G#4", "A4", "A#4", "B4",
     "C5", "C#5", "D5", "D#5", "E5", "F5", "F#5", "G5", "G#5", "A5", "A#5", "B5", "C6"])}


def pluck(frequency, seconds, loudness=0.5, softness=5.0):
    """A struck string: quick to begin, slow to fade, with two overtones."""
    for i in range(int(seconds * RATE)):
        t = i / RATE
        fade = math.exp(-softness * t) * min(1, t * 400)
        turn = 2 * math.pi * frequency * t
        yield loudness * fade * (math.sin(turn) + 0.4 * math.sin(2 * turn) + 0.15 * math.sin(3 * turn))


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


def music():
    """Four bars that roll along, eight eighths each."""
    beat = 0.25
    bass = ["C4", "A4", "F4", "G4"]
    chords = [["E5", "G5", "C6"], ["C5", "E5", "A5"], ["C5", "F5", "A5"], ["D5", "G5", "B5"]]
    parts = []
    for bar in range(4):
        for eighth in range(8):
            start = (bar * 8 + eighth) * beat
            if eighth % 2 == 0:
                parts.append((start, pluck(NOTES[bass[bar]] / 2, 0.45, 0.22, 6)))
            parts.append((start, pluck(NOTES[chords[bar][eighth % 3]], 0.5, 0.1, 7)))
    return mix(32 * beat, parts)


def make(content, out):
    folder = out / "made/sounds"
    folder.mkdir(parents=True, exist_ok=True)
    sounds = {
        "tap": lambda: mix(0.09, [(0, pluck(1250, 0.08, 0.35, 60)), (0.004, pluck(620, 0.08, 0.25, 70))]),
        "reward": lambda: mix(1.0, [(i * 0.09, pluck(NOTES[note], 0.6, 0.28, 6))
                                    for i, note in enumerate(["C5", "E5", "G5", "C6"])]),
        "wheel": lambda: mix(0.5, [(i * 0.125, pluck(900 if i else 1100, 0.05, 0.3, 80)) for i in range(4)]),
        "menu": music,
    }
    for name, play in sounds.items():
        path = folder / f"{name}.wav"
        if not path.exists() or path.stat().st_mtime < Path(__file__).stat().st_mtime:
            path.write_bytes(wav(play()))
