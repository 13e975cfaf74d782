#!/usr/bin/env python3
"""Turns the sounds of content/sound, which are text, into recordings: render_sound.py SOURCE OUTPUT

Two kinds of files; a recording's key is its path and name, "sound/interface/Click".

interface.recipe holds many sounds. A name, then one layer a line: what sox makes, and does to it.

    Click                                       # "Step x4" makes four takes, Step-1 to Step-4; {300..500} differs in each
        synth 0.05 sine 900-400 fade l 0 0.05 0.04 gain -8
        at 0.02 synth 0.03 whitenoise highpass 2000 fade 0 0.03 0.03 gain -20      # begins later
        all reverb 20                           # done to all layers together
    Wind loop                                   # goes round without a seam
        synth 12 pinknoise lowpass 500

Title.abc is a score, https://abcnotation.com, played by an orchestra of samples. "%%loop" makes it go round: its end rings on into
its beginning. "%%sound reverb 40" is done to the whole. A file with several tunes holds short signals, each named by its title.

All sounds of one kind come out equally loud, as the ear hears it; how loud they are played, their sound events tell. One that is too short or
too low to be heard like the others is a mistake. Only what has changed is rendered.
"""
import concurrent.futures
import hashlib
import itertools
import json
import math
import os
import random
import re
import shutil
import struct
import subprocess
import sys
import tempfile
from pathlib import Path

VERSION = "3"       # a new one renders everything anew
RATE = 44100
ORCHESTRA = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3"
NOISE_SEAM = 1.5    # seconds in which the end of a looping noise passes into its beginning


def run(*command, **options):
    done = subprocess.run([str(part) for part in command], stdout=subprocess.PIPE, stderr=subprocess.STDOUT, **options)
    if done.returncode != 0:
        raise RuntimeError(f"{' '.join(map(str, command))}\n{done.stdout.decode(errors='replace')}")
    return done.stdout


# --- loudness ---

# What each kind is levelled to, in decibels: by its loudest tenth of a second, its loudest 0.4 s, or as a whole.
NOISES, SIGNALS, PIECES = (-16, 0.1), (-12.5, 0.4), (-17, None)
TOO_SOFT = 4        # decibels below its kind


def loudness(path, seconds):
    """Of the loudest stretch of that length, or of all that isn't silence, roughly as the ear hears it."""
    channels = int(run("soxi", "-c", path).split()[-1])
    raw = run("sox", "-V1", path, "-t", "raw", "-e", "float", "-b", 32, "-", "gain", -12, "highpass", 90, "treble", 4, 1700)
    samples = struct.unpack(f"<{len(raw) // 4}f", raw)
    window = min(round((seconds or 0.4) * RATE) * channels, len(samples))
    sums = [0, *itertools.accumulate(x * x for x in samples)]
    # Both sides are heard, so they add up.
    powers = [(sums[i + window] - sums[i]) * channels / window + 1e-12 for i in range(0, len(samples) - window + 1, max(1, window // 10))]
    if seconds:
        return 12 + 10 * math.log10(max(powers))
    mean = sum(powers) / len(powers)
    heard = [power for power in powers if power > mean / 10]        # pauses don't make a piece softer
    return 12 + 10 * math.log10(sum(heard) / len(heard))


def level(path, target, kind, *more):
    """Brings a recording to the loudness of its kind; what would be cut off is held below the top."""
    wanted, seconds = kind
    gain = wanted - loudness(path, seconds)
    run("sox", path, "-b", 24, target, *(["gain", "-l", gain + 3, "gain", -3] if gain > -3 else ["gain", gain]), *more)


# --- recipes ---

def read_recipes(file, text):
    """The sounds of one file: name, how many takes, whether it loops, layers as (start, words), and what is done to all."""
    sounds = []
    for number, line in enumerate(text.splitlines(), 1):
        line = re.sub(r"(^|\s)#.*", "", line).rstrip()
        if not line:
            continue
        words = line.split()
        if not line[0].isspace():
            takes = [int(word[1:]) for word in words[1:] if re.fullmatch(r"x\d+", word)]
            sounds.append({"name": words[0], "takes": takes[0] if takes else 0, "loop": "loop" in words[1:], "layers": [], "all": [], "at": f"{file}:{number}"})
        elif not sounds:
            raise RuntimeError(f"{file}:{number}: a sound begins with its name at the start of the line")
        elif words[0] == "all":
            sounds[-1]["all"] += words[1:]
        else:
            start = words[1] if words[0] == "at" else "0"
            sounds[-1]["layers"].append([start, words[2:] if words[0] == "at" else words])
    return sounds


def vary(words, dice):
    def pick(match):
        low, high = float(match[1]), float(match[2])
        return f"{dice.uniform(low, high):.5g}"
    return [re.sub(r"\{(-?[\d.]+?)\.\.(-?[\d.]+)\}", pick, word) for word in words]


def close_loop(path, target, channels, start, length, seam, power):
    """Cuts a piece out that goes round: its end passes into what led to its beginning."""
    raw = run("sox", path, "-t", "raw", "-e", "signed", "-b", 16, "-c", channels, "-")
    frame = 2 * channels
    first, count, passing = (round(seconds * RATE) for seconds in (start, length, seam))

    def piece(begin, end):
        return struct.unpack(f"<{(end - begin) * channels}h", raw[begin * frame:end * frame])

    ending, leading = piece(first + count - passing, first + count), piece(first - passing, first)
    mixed = []
    for i, (old, new) in enumerate(zip(ending, leading)):
        share = i / len(ending)
        mixed.append(max(-32768, min(32767, int(old * (1 - share) ** power + new * share ** power))))
    body = raw[first * frame:(first + count - passing) * frame] + struct.pack(f"<{len(mixed)}h", *mixed)
    run("sox", "-t", "raw", "-r", RATE, "-e", "signed", "-b", 16, "-c", channels, "-", "-C", 6, target, input=body)


def render_recipe(sound, take, target, folder):
    dice = random.Random(f"{sound['name']} {take}")
    layers = []
    for index, (start, words) in enumerate(sound["layers"]):
        layer = folder / f"{index}.wav"
        begin, *making = vary([start, *words], dice)
        # -R: the same noise every time.
        run("sox", "-R", "-r", RATE, "-n", "-c", 1, "-b", 24, layer, *making, *([] if float(begin) == 0 else ["pad", begin]))
        layers += ["-v", 1, layer]
    if not layers:
        raise RuntimeError(f"{sound['at']}: {sound['name']} has no layers")
    mixed, levelled = folder / "mixed.wav", folder / "levelled.wav"
    # An echo rings on behind the sound that makes it.
    ending = [] if sound["loop"] else ["pad", 0, 0.6]
    run("sox", *(["-m"] if len(layers) > 3 else []), *layers, "-b", 24, mixed, "gain", "-n", -6, *ending, *vary(sound["all"], dice), "highpass", 90)
    level(mixed, levelled, NOISES)
    if (heard := loudness(levelled, NOISES[1])) < NOISES[0] - TOO_SOFT:
        raise RuntimeError(f"{sound['at']}: {sound['name']} is {NOISES[0] - heard:.0f} dB softer than others: it wants a longer body, or higher tones")
    if not sound["loop"]:
        # Some waves begin at their peak, and echoes would be cut off: up from silence and down to it, without a click.
        return run("sox", levelled, "-C", 5, target, "fade", 0.002, "reverse", "silence", 1, 0.01, "0.1%", "fade", 0.008, "reverse")
    mixed = levelled
    # Noises add up by their power.
    length = float(run("soxi", "-D", mixed).split()[-1])
    close_loop(mixed, target, 1, NOISE_SEAM, length - NOISE_SEAM, NOISE_SEAM, power=0.5)


# --- scores ---

def midi_seconds(data):
    """How long a score lasts, in whole beats."""
    def number(at):
        value = 0
        while True:
            value = value << 7 | data[at] & 127
            at += 1
            if data[at - 1] < 128:
                return value, at

    division = struct.unpack(">H", data[12:14])[0]
    tempos, last, place = [(0, 500000)], 0, 14
    while place < len(data):
        size = struct.unpack(">I", data[place + 4:place + 8])[0]
        at, end, ticks, status = place + 8, place + 8 + size, 0, 0
        while at < end:
            delta, at = number(at)
            ticks += delta
            if data[at] >= 128:
                status = data[at]
                at += 1
            if status == 0xFF:
                kind = data[at]
                length, at = number(at + 1)
                if kind == 0x51:
                    tempos.append((ticks, int.from_bytes(data[at:at + 3], "big")))
                at += length
            elif status in (0xF0, 0xF7):
                length, at = number(at)
                at += length
            else:
                at += 1 if status & 0xF0 in (0xC0, 0xD0) else 2
                if status & 0xF0 in (0x80, 0x90):
                    last = max(last, ticks)
        place = end
    tempos.sort(key=lambda tempo: tempo[0])
    last = round(last / division) * division
    seconds = 0
    for (start, tempo), (end, _) in zip(tempos, tempos[1:] + [(last, 0)]):
        seconds += max(0, min(end, last) - start) * tempo / division / 1e6
    return seconds


def tunes(path):
    """The scores of one file, with their names."""
    head, *parts = re.split(r"^(?=X:)", path.read_text(), flags=re.M)
    name = path.stem
    for part in parts:
        title = re.search(r"^T:\s*(.*?)\s*$", part, re.M)
        yield (Path(name) if len(parts) == 1 else Path(name) / title[1]), head + part


def render_score(path, text, target, folder):
    effects = [word for line in re.findall(r"^%%sound (.*)", text, re.M) for word in line.split()]
    loops = re.search(r"^%%loop\b", text, re.M)
    midi, played = folder / "score.mid", folder / "score.wav"
    (folder / "score.abc").write_text(text)
    said = run("abc2midi", folder / "score.abc", "-o", midi, "-silent").decode(errors="replace")
    if "Error" in said or not midi.exists():
        raise RuntimeError(f"{path}: {said}")
    run("fluidsynth", "-ni", "-q", "-o", "synth.dynamic-sample-loading=1", "-r", RATE, "-g", 0.5, "-O", "float", "-T", "wav", "-F", played, ORCHESTRA, midi)
    whole, finished = folder / "whole.wav", folder / "finished.wav"
    run("sox", played, "-b", 24, finished, *effects)
    level(finished, whole, PIECES if path.parent.name == "music" else SIGNALS)
    if not loops:
        return run("sox", whole, "-C", 6, target, "reverse", "silence", 1, 0.05, "0.05%", "fade", 0.03, "reverse")
    # Played twice in a row; the second time has the end of the first one in its beginning.
    length = midi_seconds(midi.read_bytes()) / 2
    close_loop(whole, target, 2, length, length, 0.05, power=1)


# --- what is to be done ---

def jobs_for(source):
    for path in sorted(source.rglob("*.recipe")):
        group = path.relative_to(source).with_suffix("")
        for sound in read_recipes(path, path.read_text()):
            told = json.dumps({key: value for key, value in sound.items() if key != "at"})
            for take in range(max(sound["takes"], 1)):
                name = f"{sound['name']}-{take + 1}" if sound["takes"] else sound["name"]
                yield group / f"{name}.ogg", told, lambda target, folder, sound=sound, take=take: render_recipe(sound, take, target, folder)
    for path in sorted(source.rglob("*.abc")):
        for name, text in tunes(path):
            yield path.relative_to(source).parent / f"{name}.ogg", text, lambda target, folder, path=path, text=text: render_score(path, text, target, folder)


def main():
    source, output = Path(sys.argv[1]), Path(sys.argv[2])
    list_file = output / "rendered.json"
    done = json.loads(list_file.read_text()) if list_file.exists() else {}
    wanted, due = {}, []
    for name, told, render in jobs_for(source):
        key = str(name)
        if key in wanted:
            raise RuntimeError(f"there are two sounds named {key}")
        wanted[key] = hashlib.sha256(f"{VERSION} {key} {told}".encode()).hexdigest()
        if done.get(key) != wanted[key] or not (output / name).exists():
            due.append((key, render))

    # Other build folders and work trees render the same.
    cache = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache") / "lodestar-sound"
    cache.mkdir(parents=True, exist_ok=True)

    def make(key, render):
        target, cached = output / key, cache / f"{wanted[key]}.ogg"
        target.parent.mkdir(parents=True, exist_ok=True)
        with tempfile.TemporaryDirectory(dir=cache) as folder:
            if not cached.exists():
                rendered = Path(folder) / "rendered.ogg"
                render(rendered, Path(folder))
                os.replace(rendered, cached)
            shutil.copy(cached, Path(folder) / "copy.ogg")
            shutil.move(Path(folder) / "copy.ogg", target)

    mistakes = []
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as pool:
        for (key, _), job in [(entry, pool.submit(make, *entry)) for entry in due]:
            try:
                job.result()
                done[key] = wanted[key]
            except RuntimeError as error:
                mistakes.append(str(error))
    for key in set(done) - set(wanted):
        (output / key).unlink(missing_ok=True)
    output.mkdir(parents=True, exist_ok=True)
    list_file.write_text(json.dumps({key: done[key] for key in wanted if key in done}, indent=1))
    if mistakes:
        sys.exit("\n".join(mistakes))


if __name__ == "__main__":
    main()
