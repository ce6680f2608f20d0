"""Plays the scores of content/music with the instruments of a sound font.

A score gives the level of its loudest sample, up to 1, since synthesizers differ in loudness, and names
its instruments by their General MIDI program with a loudness up to 127. A section gives the chords of its
bars, two in one bar as "C,G", and what each instrument plays: a pattern of accompaniment, or notes with
their lengths in eighths ("D5:3", "-:1" is silent). A bar of drums has one sign for each eighth.
"""
import struct
import subprocess
import tempfile
from array import array
from pathlib import Path

RATE = 32000
FONT = "/usr/share/sounds/sf3/FluidR3Mono_GM.sf3"
FADE = RATE // 4
TICKS = 240  # of an eighth
EIGHTHS = 8  # of a bar
DRUM_CHANNEL = 9
NAMES = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"]
DRUMS = {"kick": 36, "snare": 38, "rim": 37, "hat": 42, "shaker": 70, "tom": 45, "crash": 49, "cowbell": 56}


def pitch(name):
    return NAMES.index(name[:-1]) + 12 * (int(name[-1]) + 1)


def tones(chord):
    """Three tones around the middle of the keyboard, where a phone can play them too."""
    root = NAMES.index(chord.rstrip("m"))
    return sorted(55 + (root + step - 55) % 12 for step in (0, 3 if chord.endswith("m") else 4, 7))


def root(chord):
    return 36 + (NAMES.index(chord.rstrip("m")) - 36 - 4) % 12 + 4


# Patterns of accompaniment: for half a bar and its chord, notes as (eighth, pitch, length, share of the loudness).
def picked(chord, next_chord):
    low, middle, high = tones(chord)
    return [(0, low, 4, 1), (1, middle, 2, .7), (2, high, 2, .85), (3, middle + 12 if middle < 60 else middle, 1, .7)]


def strummed(chord, next_chord):
    return [(at + i * .04, tone, long, loud) for at, long, loud in ((0, 1.6, 1), (2, .8, .8), (3, .8, .65))
            for i, tone in enumerate(tones(chord))]


def held(chord, next_chord):
    return [(0, tone + 12, 4, .9) for tone in tones(chord)]


def pulse(chord, next_chord):
    return [(i / 2, tone, .4, 1 if i % 4 == 0 else .7) for i in range(0, 8, 2) for tone in (root(chord) + 12, root(chord) + 19)]


def steps(chord, next_chord):
    return [(0, root(chord), 3.5, 1)]


def walk(chord, next_chord):
    return [(0, root(chord), 1.8, 1), (2, root(chord) + 7, 1, .85), (3, root(next_chord) - 1, .9, .7)]


PATTERNS = {way.__name__: way for way in (picked, strummed, held, pulse, steps, walk)}


class Score:
    def __init__(self, path):
        self.path, self.sections, self.instruments, self.form = path, {}, {}, []
        self.tempo, self.loudness, self.loops = 120, .5, 0
        section, words_before = None, []
        for line in path.read_text().splitlines():
            words = line.split()
            if not words or line.startswith("#"):
                continue
            if line[0] == " ":  # continues the last line
                words_before += words
            elif words[0] == "section":
                section = self.sections.setdefault(words[1], {})
            elif section is not None:
                words_before = section[words[0]] = words[1:]
            elif words[0] == "instrument":
                self.instruments[words[1]] = words[2], int(words[3])
            elif words[0] == "form":
                self.form = words[1:]
            else:
                setattr(self, words[0], float(words[1]))

    def bars(self, name):
        return len(self.sections[name]["chords"])

    def seconds(self):
        return sum(self.bars(name) for name in self.form) * EIGHTHS * 30 / self.tempo

    def notes(self, name, instrument):
        """What an instrument plays in a section: (eighth, pitch, length, share of the loudness)."""
        words = self.sections[name].get(instrument, [])
        if instrument == "drums":
            for drum, strokes in zip(words[::3], words[1::3]):
                for bar in range(1 if drum == "crash" else self.bars(name)):
                    yield from ((bar * EIGHTHS + i, DRUMS[drum], .5, 1 if i % 4 == 0 else .8)
                                for i, stroke in enumerate(strokes) if stroke == "x")
        elif words and words[0] in PATTERNS:
            halves = [half for bar in self.sections[name]["chords"] for half in (bar.split(",") * 2)[:2]]
            for i, chord in enumerate(halves):
                for at, tone, long, loud in PATTERNS[words[0]](chord, halves[(i + 1) % len(halves)]):
                    yield i * 4 + at, tone, long, loud
        else:
            at = 0
            for word in words:
                if word == "|":
                    assert at % EIGHTHS == 0, f"{self.path.name}, {name}, {instrument}: a bar ends at eighth {at}"
                    continue
                tone, long = word.split(":")
                if tone != "-":
                    yield at, pitch(tone), float(long) * .95, 1 if at % 4 == 0 else .88
                at += float(long)
            assert at in (0, self.bars(name) * EIGHTHS), f"{self.path.name}, {name}, {instrument}: {at} eighths"

    def track(self, channel, instrument, times):
        program, loudness = self.instruments[instrument]
        if program == "drums":
            channel = DRUM_CHANNEL
        events = [] if program == "drums" else [(0, 0, bytes([0xC0 | channel, int(program)]))]
        begin = 0
        for name in self.form * times:
            for at, tone, long, loud in self.notes(name, instrument):
                start = round((begin + at) * TICKS)
                events.append((start, 2, bytes([0x90 | channel, tone, round(loudness * loud)])))
                events.append((start + round(long * TICKS), 1, bytes([0x80 | channel, tone, 0])))
            begin += self.bars(name) * EIGHTHS
        return events

    def midi(self, times):
        tempo = struct.pack(">I", round(60e6 / self.tempo))[1:]
        tracks = [[(0, 0, b"\xff\x51\x03" + tempo)]]
        tracks += [self.track(i if i < DRUM_CHANNEL else i + 1, name, times) for i, name in enumerate(self.instruments)]
        file = b"MThd" + struct.pack(">IHHH", 6, 1, len(tracks), TICKS * 2)
        for events in tracks:
            data, now = b"", 0
            for at, _, event in sorted(events):
                data += variable(at - now) + event
                now = at
            data += b"\0\xff\x2f\0"
            file += b"MTrk" + struct.pack(">I", len(data)) + data
        return file


def variable(number):
    """A MIDI number: seven bits a byte, the last one without the mark."""
    found = [number & 127]
    while number := number >> 7:
        found.insert(0, number & 127 | 128)
    return bytes(found)


def play(path):
    """The samples of a score. One that loops is played twice and the second time is kept, so that its
    beginning includes what still rings from its end."""
    score = Score(path)
    with tempfile.TemporaryDirectory() as folder:
        midi, raw = Path(folder) / "score.mid", Path(folder) / "raw"
        midi.write_bytes(score.midi(2 if score.loops else 1))
        subprocess.run(["fluidsynth", "-niq", "-r", str(RATE), "-o", "synth.dynamic-sample-loading=1",
                        "-T", "raw", "-O", "float", "-F", str(raw), FONT, str(midi)],
                       check=True, stdout=subprocess.DEVNULL)
        samples = array("f", raw.read_bytes())[::2]  # the left channel: the right one sounds much the same
    length = round(score.seconds() * RATE)
    if score.loops:
        samples = samples[length:length * 2]
    else:
        samples = samples[:length]
        for i in range(1, FADE + 1):  # fades out what still rings
            samples[-i] *= i / FADE
    scale = 32767 * score.loudness / max(max(samples), -min(samples))
    return array("h", (round(sample * scale) for sample in samples))
