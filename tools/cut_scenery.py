#!/usr/bin/env python3
"""Cuts the scenery of all places into the cells that the game loads around the player: cut_scenery.py CONTENT OUTPUT

scenes/WorldScene.yaml names each place as `template: places/Village`. It is made of world/Village.yaml:
    places/Village.yaml             the place without its object "Scenery"
    scenes/cells/WorldCell_X_Y.yaml the things below "Scenery" of all places, each a root of its own where it stands in the world
    world/cells.yaml                the cells that hold something
Objects that only gather others, with nothing but a position and children, disappear.
"""
import collections
import re
import sys
from pathlib import Path

ORIGIN, CELL = (-800, -250), 50         # as in game/world/environment/DecorationGridConfig.h
NAME = re.compile(r"( *)((?:- )?[^:#]+):(?: +(.*))?$")
NUMBER = r"-?\d+(?:\.\d+)?"


class Node:
    """A line of a file with the lines that belong to it."""

    def __init__(self, text):
        self.text, self.children = text, []
        match = NAME.match(text)
        if not match:
            raise ValueError(f"can't be cut: {text.strip()}")
        self.indent, self.name, self.value = len(match[1]), match[2], re.sub(r"\s+#.*", "", match[3] or "").strip()

    def find(self, name):
        return next((child for child in self.children if child.name == name), None)

    def lines(self):
        yield self.text
        for child in self.children:
            yield from child.lines()


def read(file):
    root = Node("root:")
    root.indent = -1
    path = [root]
    for text in file.read_text().splitlines():
        if not text.strip() or text.lstrip().startswith("#"):
            continue
        node = Node(text) if NAME.match(text) else None
        indent = len(text) - len(text.lstrip())
        while path[-1].indent >= indent:
            path.pop()
        if node is None or node.name.startswith("- "):      # the rest of a list
            node = Node("x:")
            node.text, node.indent, node.name = text, indent, text.strip()
        path[-1].children.append(node)
        path.append(node)
    return root


def entries(text):
    """The parts of "{a: 1, b: {c: 2}}"."""
    depth, part, parts, quoted = 0, "", [], False
    for letter in text[1:-1]:
        quoted ^= letter == '"'
        if not quoted:
            depth += (letter in "{[") - (letter in "}]")
        if letter == "," and depth == 0 and not quoted:
            parts.append(part.strip())
            part = ""
        else:
            part += letter
    return parts + [part.strip()] if part.strip() else parts


def place(text):
    match = re.match(rf"({NUMBER}) ({NUMBER})((?: {NUMBER})?)$", text)
    if not match:
        raise ValueError(f"no place: {text}")
    return float(match[1]), float(match[2]), match[3]


def things(node, origin):
    """Those below a node, as (position, lines of a scene file)."""
    for child in (node.find("children") or Node("x:")).children:
        if child.value.startswith("{"):
            parts = entries(child.value)
            at = next((part for part in parts if part.startswith("position:")), None)
            x, y, z = place(at.split(":", 1)[1].strip()) if at else (0, 0, "")
            x, y = round(x + origin[0], 3), round(y + origin[1], 3)
            rest = [part for part in parts if part != at]
            yield (x, y), [f"  - {{name: {child.name}, active: false, position: {x:g} {y:g}{z}{''.join(', ' + part for part in rest)}}}"]
            continue
        at = child.find("position")
        x, y, z = place(at.value) if at else (0, 0, "")
        x, y = round(x + origin[0], 3), round(y + origin[1], 3)
        if all(part.name in ("position", "children") for part in child.children):
            yield from things(child, (x, y))
            continue
        lines = [f"  - name: {child.name}", "    active: false", f"    position: {x:g} {y:g}{z}"]
        for part in child.children:
            if part is not at:
                lines += ["    " + line[child.indent + 2:] for line in part.lines()]
        yield (x, y), lines


def owned(lines, place, families):
    """Places have families of their own: in a cell their names begin with the place's."""
    def rename(match):
        names = [name.strip(' "') for name in match[1].strip("[]").split(", ")] if match[1].startswith("[") else [match[1].strip(' "')]
        return "like: [" + ", ".join(f'"{place}, {name}"' if name in families else f'"{name}"' for name in names) + "]"
    return [re.sub(r'like: (\[[^]]*\]|"[^"]*"|[^,}\n]+)', rename, line) for line in lines]


def write(file, lines):
    text = "\n".join(lines) + "\n"
    file.parent.mkdir(parents=True, exist_ok=True)
    if not file.exists() or file.read_text() != text:
        file.write_text(text)


def main(content, output):
    cells = collections.defaultdict(list)
    looks = collections.defaultdict(list)
    world = (content / "scenes/WorldScene.yaml").read_text()
    made = set()
    for name, rest in re.findall(r"\btemplate: places/(\w+)(.*)", world):
        root = read(content / f"world/{name}.yaml")
        at = re.search(rf"position: ({NUMBER}) ({NUMBER})", rest)
        origin = (float(at[1]), float(at[2])) if at else (0, 0)
        children = root.find("children")
        scenery = children and children.find("Scenery")
        if scenery:
            children.children.remove(scenery)
            families = {family.name: list(family.lines()) for family in (root.find("families") or Node("x:")).children}
            for family, lines in families.items():
                lines[0] = lines[0].replace(family, f'"{name}, {family}"', 1)
                looks[name] += owned(lines, name, families)
            for (x, y), lines in things(scenery, origin):
                cells[int((x - ORIGIN[0]) // CELL), int((y - ORIGIN[1]) // CELL)].append((name, owned(lines, name, families)))
        write(output / f"places/{name}.yaml", [line for child in root.children for line in child.lines()])
        made.add(f"{name}.yaml")
    for (x, y), parts in cells.items():
        used = [line for name in dict(parts) for line in looks[name]]
        lines = [line for _, part in parts for line in part]
        write(output / f"scenes/cells/WorldCell_{x}_{y}.yaml", (["families:", *used] if used else []) + ["objects:", *lines])
        made.add(f"WorldCell_{x}_{y}.yaml")
    for file in [*output.glob("places/*.yaml"), *output.glob("scenes/cells/*.yaml")]:
        if file.name not in made:
            file.unlink()
    populated = ", ".join(f"{x} {y}" for x, y in sorted(cells))
    write(output / "world/cells.yaml", ["type: DecorationGridConfig", f"PopulatedCells: [{populated}]"])


try:
    main(Path(sys.argv[1]), Path(sys.argv[2]))
except ValueError as error:
    sys.exit(f"{sys.argv[1]}: {error}")
