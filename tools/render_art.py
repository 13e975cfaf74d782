#!/usr/bin/env python3
"""Turns the pictures of content/art, which are SVG, into pages that the game loads: render_art.py SOURCE OUTPUT

The pictures of a folder stand together on pages, `items-0.png`; `art.txt` says where, one picture a line:
    key page x y width height pivotX pivotY pixelsPerUnit left bottom right top
The last four are the edges that keep their size when the picture is stretched.

An <svg> says these things of itself, in pixels of the picture: data-pivot="0.5 0", data-units="100", data-border="24 24 24 24".
With data-materials="common rare" it gives several pictures, as if it stood in folders `plate_common` and `plate_rare` in place of `plate`:
each in the class of its material, whose name also takes the place of {material} in what it includes.

style.css colours every picture; a folder may add one of its own, which also colours its pieces where other folders include them. Folders named "parts" hold pieces that pictures include, from any
folder. Only folders with changes are rendered.
"""
import concurrent.futures
import hashlib
import os
import re
import subprocess
import sys
import tempfile
import xml.etree.ElementTree as xml
from pathlib import Path
from xml.etree import ElementInclude

PAGE = 2048
GAP = 2
SVG = "http://www.w3.org/2000/svg"
xml.register_namespace("", SVG)


class Picture:
    def __init__(self, source, file, material=""):
        self.file = file
        self.made_of = b""      # every file that is in it
        self.folders = []       # and where they lie
        root = self.read(file)
        ElementInclude.include(root, lambda path, *_: self.read(path.replace("{material}", material)), str(file))
        self.svg = root
        for folder in self.folders:
            if source in folder.parents and (style := folder / "style.css").exists():
                self.made_of += style.read_bytes()
                element = xml.Element(f"{{{SVG}}}style")
                element.text = style.read_text()
                root.insert(0, element)
        self.key = file.relative_to(source).with_suffix("").as_posix()
        if material:
            root.set("class", f"{root.get('class', '')} {material}".strip())
            self.key = file.relative_to(source).parent.as_posix() + f"_{material}/{file.stem}"
        self.pivot = root.get("data-pivot", "0.5 0.5")
        self.units = root.get("data-units", "100")
        self.border = root.get("data-border", "0 0 0 0")
        if not root.get("width", "").isdigit() or not root.get("height", "").isdigit():
            raise ValueError(f"{file}: width and height are the picture's size in pixels")
        self.width, self.height = int(root.get("width")), int(root.get("height"))
        if len(self.pivot.split()) != 2 or len(self.border.split()) != 4:
            raise ValueError(f"{file}: data-pivot takes two numbers, data-border four")

    def read(self, path):
        try:
            text = Path(path).read_bytes()
            self.made_of += text
            for folder in reversed(Path(os.path.normpath(path)).parents[:-1]):
                if folder not in self.folders:
                    self.folders.append(folder)
            return xml.fromstring(text)
        except (xml.ParseError, OSError) as error:
            raise ValueError(f"{self.file}: {path}: {error}" if path != self.file else f"{path}: {error}")

    def line(self, page, x, y):
        return f"{self.key} {page} {x} {y} {self.width} {self.height} {self.pivot} {self.units} {self.border}"


def pictures_of(source, file):
    materials = re.search(r'data-materials="([^"]*)"', file.read_text())
    return [Picture(source, file, material) for material in (materials[1].split() if materials else [""])]


def convert(name, *arguments, text=None):
    done = subprocess.run(["rsvg-convert", *arguments], input=text, capture_output=True)
    if done.returncode or done.stderr:
        raise ValueError(f"{name}: {done.stderr.decode().strip()}")


def stamp(pictures, common):
    """Changes with anything that the pictures are made of."""
    digest = hashlib.sha1(common)
    for picture in pictures:
        digest.update(picture.key.encode() + b"\0" + picture.made_of)
    return digest.hexdigest()


def arrange_within(pictures, width):
    """Each as low as it fits on what lies there already, the highest first: [[(picture, x, y), ...], ...] by page."""
    pages, edge = [], []        # the upper edge of what lies on the last page: (x, y, length) from left to right
    for picture in sorted(pictures, key=lambda picture: (-picture.height, -picture.width, picture.key)):
        across, up = picture.width + GAP, picture.height + GAP

        def height_at(x):
            return max(y for start, y, length in edge if start < x + across and start + length > x)
        places = [(height_at(x), x) for x, _, _ in edge if x + across <= width]
        if not places or min(places)[0] + up > PAGE:
            pages.append([])
            edge = [(GAP, GAP, width - GAP)]
            places = [(GAP, GAP)]
        y, x = min(places)
        pages[-1].append((picture, x, y))
        rest = []
        for start, height, length in edge:
            end = start + length
            rest += [(left, height, right - left) for left, right in ((start, min(end, x)), (max(start, x + across), end)) if left < right]
        edge = sorted(rest + [(x, y + up, across)])
    return pages


def area(pages):
    return sum(max(x + picture.width for picture, x, _ in page) * max(y + picture.height for picture, _, y in page) for page in pages)


def arrange(pictures):
    """On the smallest pages that hold them, since a page is in memory as a whole. What is larger than a page has one of its own."""
    large = [picture for picture in pictures if max(picture.width, picture.height) > PAGE - 2 * GAP]
    small = [picture for picture in pictures if picture not in large]
    widest = max((picture.width for picture in small), default=0) + 2 * GAP
    tries = [arrange_within(small, width) for width in range(PAGE, max(widest, PAGE // 2) - 1, -64)]
    return min(tries, key=area) + [[(picture, 0, 0)] for picture in large]


def draw_page(places, file):
    width = max(x + picture.width for picture, x, y in places) + GAP
    height = max(y + picture.height for picture, x, y in places) + GAP
    if places[0][1] == 0:
        os.replace(places[0][0].png, file)
        return
    sheet = places[0][0].png.with_name(file.stem + ".svg")
    images = "".join(f'<image href="{picture.png.name}" x="{x}" y="{y}" width="{picture.width}" height="{picture.height}"/>'
                     for picture, x, y in places)
    sheet.write_text(f'<svg xmlns="{SVG}" width="{width}" height="{height}">{images}</svg>')
    convert(file, sheet, "-o", file)


def read_index(file):
    """What stands for each folder in art.txt: its stamp and its lines."""
    folders, lines = {}, []
    for line in file.read_text().splitlines() if file.exists() else []:
        if header := re.fullmatch(r"# (\S+) (\w+)", line):
            lines = []
            folders[header[1]] = (header[2], lines)
        else:
            lines.append(line)
    return folders


def main(source, output):
    output.mkdir(parents=True, exist_ok=True)
    style = source / "style.css"
    common = Path(__file__).read_bytes() + style.read_bytes()
    index = read_index(output / "art.txt")
    folders = {}
    for file in sorted(source.rglob("*.svg")):
        if "parts" not in file.relative_to(source).parts:
            folders.setdefault(file.parent.relative_to(source).as_posix(), []).extend(pictures_of(source, file))
    stamps = {name: stamp(pictures, common) for name, pictures in folders.items()}
    changed = {name: pictures for name, pictures in folders.items() if index.get(name, ("",))[0] != stamps[name]}
    if not changed and index.keys() == folders.keys():
        return

    with tempfile.TemporaryDirectory(dir=output) as room, concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as workers:
        def draw(picture):
            picture.png = Path(room) / (picture.key.replace("/", "-") + ".png")
            convert(picture.file, "--stylesheet", style, "-o", picture.png, text=xml.tostring(picture.svg))
        list(workers.map(draw, [picture for pictures in changed.values() for picture in pictures]))
        pages = {}
        for name, pictures in changed.items():
            lines = []
            # A drawing gives a set of clothes in several cloths; whoever wears one needs no pages of the others.
            sets = {}
            for picture in pictures:
                sets.setdefault(picture.key.rpartition("/")[0], []).append(picture)
            for key, worn in sets.items():
                for number, places in enumerate(arrange(worn)):
                    page = f"{key.replace('/', '-')}-{number}"
                    pages[output / (page + ".png")] = places
                    lines += [picture.line(page, x, y) for picture, x, y in places]
            index[name] = (stamps[name], sorted(lines))
        list(workers.map(draw_page, pages.values(), pages.keys()))

    text = "".join(f"# {name} {index[name][0]}\n" + "".join(line + "\n" for line in index[name][1]) for name in folders)
    (output / "art.new").write_text(text)
    os.replace(output / "art.new", output / "art.txt")
    used = {line.split()[1] + ".png" for line in text.splitlines() if not line.startswith("#")}
    for page in output.glob("*.png"):
        if page.name not in used:
            page.unlink()


if __name__ == "__main__":
    try:
        main(Path(sys.argv[1]), Path(sys.argv[2]))
    except (ValueError, OSError) as error:
        sys.exit(f"render_art: {error}")
