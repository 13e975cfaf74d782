#!/usr/bin/env python3
"""Makes the rooms of the dungeons: build_rooms.py CONTENT OUTPUT

Each dungeons/layouts/NAME.txt is the plan of a room, in cells of 2 x 2 units (content/dungeons/README.md has its signs). Each folder of
art/dungeons is a biome. Every layout becomes a scene in every biome, scenes/dungeons/BIOME/NAME.yaml: a plan says `room/floor_1`, and the
biome's folder takes the place of `room`.

A plan that can't be played is refused: one that is torn apart or open at its rim, lacks doors or rounds, or lets somebody wait at a door.
"""
import math
import random
import sys
import uuid
from pathlib import Path

CELL = 2
VOID, POOL, SOLID = "# ", "~=", "Bo"
SHUT = VOID + "~"                       # walls stand there
DOORS, ROUNDS, FAR_FROM_DOORS = 4, {"Normal": 5, "Treasure": 5, "Boss": 1, "Safe": 0}, 8
# What stands where its sign is: a template of dungeons, or of this room's biome.
THINGS = {"$": "GoldChest", "g": "GoldBag", "p": "BloodPot", "*": "Geode", "F": "Fountain", "W": "WayHome", "R": "RestingPlace", "K": "Bell",
          "C": "WeaponChest", "A": "Forge", "H": "Huur", "h": "HuursNiche", "^": "Spears", "!": "Embers", "f": "Fire"}
FILLED = "$gp*"                         # by the tables of the run's depth
BOUGHT = {"C": "Rack", "F": "Basin"}    # what stands in them for whoever has bought it; the save knows that and what is filled


class Plan:
    def __init__(self, file):
        self.name, self.kind, self.landmark, self.pieces, self.rows = file.stem, "", "", {}, []
        for line in file.read_text().splitlines():
            if line.startswith("//") or not line.strip():
                continue
            name, colon, value = line.partition(": ")
            if not colon:
                self.rows.append(line.rstrip())
            elif name == "kind":
                self.kind = value
            elif name == "landmark":
                self.landmark = value
            else:
                self.pieces[name] = value
        self.width, self.height = max(map(len, self.rows)), len(self.rows)
        self.rows = [row.ljust(self.width, "#") for row in self.rows]
        self.check()

    def at(self, x, y):
        return self.rows[y][x] if 0 <= x < self.width and 0 <= y < self.height else "#"

    def cells(self, signs=None):
        for y in range(self.height):
            for x in range(self.width):
                if signs is None or self.at(x, y) in signs:
                    yield x, y

    def is_ground(self, x, y):
        return self.at(x, y) not in VOID

    def is_open(self, x, y):
        sign = self.at(x, y)
        return sign not in SHUT + SOLID and self.pieces.get(sign, "thing") in ("light", "thing", "hang")

    def place(self, x, y):
        """The middle of a cell, in units."""
        return (x - (self.width - 1) / 2) * CELL, ((self.height - 1) / 2 - y) * CELL

    def rounds(self):
        routes = {}
        for x, y in self.cells("123456789"):
            routes.setdefault(self.at(x, y), []).append(self.place(x, y))
        return [routes[name] for name in sorted(routes)]

    def landmarks(self):
        """Where they stand at the walls: whoever comes through a door sees one, and its chest has room beside it."""
        places, doors = [], list(self.cells("D"))
        for x, y in doors:
            is_free = lambda at: all(self.at(cell, y) == "." and not self.is_ground(cell, y - 1) for cell in {math.floor(at), math.ceil(at)}) and all(
                abs(at - door) >= 2.5 for door, row in doors if row == y)
            if not any(abs(x - at) <= 4 and abs(y - row) <= 2 for at, row in places):
                inwards = 1 if x < self.width / 2 else -1  # near the room's edge the view stands still, and the map covers its corner
                steps = [inwards * step for step in (3, 2.5, -2.5, -3, 4, -4)]
                places += [(x + step, y) for step in steps if is_free(x + step)][:1]
        return places

    def check(self):
        doors = list(self.cells("D"))
        problems = []
        if len(doors) < DOORS:
            problems.append(f"{DOORS} doors are the least")
        if len(self.rounds()) < ROUNDS[self.kind]:
            problems.append(f"{ROUNDS[self.kind]} rounds are the least")
        for sign, piece in self.pieces.items():
            if not any(self.cells(sign)):
                problems.append(f"the {piece} {sign} stands nowhere")
        for x, y in doors:
            if self.is_ground(x, y - 1) or not all(self.is_open(x + side, y) for side in (-2, -1, 1, 2)) or not self.is_open(x, y + 1):
                problems.append(f"the door at {x} {y} needs a wall behind it and two cells on each side")
            for route in self.rounds():
                for point in route:
                    at = self.place(x, y)
                    if ((point[0] - at[0]) ** 2 + (point[1] - at[1]) ** 2) ** 0.5 < FAR_FROM_DOORS:
                        problems.append(f"a round comes too near to the door at {x} {y}")
        reached, front = set(doors[:1]), doors[:1]
        while front:
            x, y = front.pop()
            for cell in ((x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)):
                if cell not in reached and self.is_open(*cell):
                    reached.add(cell)
                    front.append(cell)
        for x, y in self.cells():
            if self.is_open(x, y) and (x, y) not in reached:
                problems.append(f"nobody comes to {x} {y}")
            if (x in (0, self.width - 1) or y in (0, self.height - 1)) and self.at(x, y) not in SHUT:
                problems.append(f"one walks out at {x} {y}")
        if problems:
            raise ValueError(f"{self.name}: " + "; ".join(dict.fromkeys(problems)))

    def blocks(self, holds):
        """The cells for which it holds, as few rectangles: x, y, width, height."""
        left = {cell for cell in self.cells() if holds(*cell)}
        while left:
            x, y = min(left, key=lambda cell: (cell[1], cell[0]))
            width = height = 1
            while (x + width, y) in left:
                width += 1
            while all((x + i, y + height) in left for i in range(width)):
                height += 1
            left -= {(x + i, y + j) for i in range(width) for j in range(height)}
            yield x, y, width, height


def number(value):
    return f"{round(value, 3):g}"


class Room:
    """The scene of a plan. Lines are collected under the names of what gathers them."""

    def __init__(self, plan, biome, has_rim):
        self.plan, self.biome, self.has_rim = plan, biome, has_rim
        self.random = random.Random(plan.name)          # the same in every biome, and with every build
        self.groups = {}

    def add(self, group, template="", x=0.0, y=0.0, *parts):
        things = self.groups.setdefault(group, [])
        name = f"{group.removesuffix('s')} {len(things) + 1}"
        parts = ([f"template: {template}"] if template else []) + [f"position: {number(x)} {number(y)}", *filter(None, parts)]
        things.append(f"{name}: {{{', '.join(parts)}}}")
        return f"{group}/{name}"

    def paint(self, picture, x, y, order, *parts, scale=""):
        self.add("Ground", "", x, y, scale and f"scale: {scale}",
                 "SpriteRenderer: {" + ", ".join([f"_sprite: room/{picture}", "_sortingLayer: Ground", f"_sortingOrder: {order}", *parts]) + "}")

    def identity(self, what):
        return "PersistentGuid: {_guid: " + str(uuid.uuid5(uuid.NAMESPACE_URL, f"{self.biome}/{self.plan.name}/{what}")) + "}"

    # --- the ground ---

    def ground(self):
        plan = self.plan
        sky, seamless = 16, "1.01 1.01"         # tiles overlap a little: else what is below them shows as a line
        for i in range(-(plan.width * CELL // sky // 2 + 2), plan.width * CELL // sky // 2 + 3):
            for j in range(-(plan.height * CELL // sky // 2 + 2), plan.height * CELL // sky // 2 + 3):
                self.paint("void", i * sky, j * sky, -1, scale=seamless)
        if self.has_rim:
            for x, y in plan.cells():
                if plan.is_ground(x, y) and not all(plan.is_ground(x + i, y + j) for i in (-1, 0, 1) for j in (-1, 0, 1)):
                    at_x, at_y = plan.place(x, y)
                    for rise in (0,) if plan.is_ground(x, y - 1) else (0, 2.6):       # the wall above is that high
                        self.paint("rim", at_x, at_y + rise, 0)
        large = set()
        for x, y in plan.cells():
            block = {(x + i, y + j) for i in (0, 1) for j in (0, 1)}
            if x % 2 == y % 2 == 0 and all(plan.is_ground(*cell) for cell in block):
                large |= block
                at = plan.place(x, y)
                self.paint(f"floor_{self.random.choice((1, 1, 2, 3))}", at[0] + 1, at[1] - 1, 1, scale=seamless)
        for x, y in plan.cells():
            if not plan.is_ground(x, y):
                continue
            at_x, at_y = plan.place(x, y)
            if (x, y) not in large:
                self.paint(f"floor_small_{self.random.choice((1, 2))}", at_x, at_y, 1, scale=seamless)
            if not plan.is_ground(x, y - 1):
                is_plain = "D" in (plan.at(x - 1, y), plan.at(x, y), plan.at(x + 1, y)) or self.random.random() < 0.75
                self.paint("face_1" if is_plain else f"face_{self.random.choice((2, 2, 3))}", at_x, at_y + 1, 3)
            if not plan.is_ground(x, y + 1):
                ends = [side for side in (-1, 1) if not plan.is_ground(x + side, y)]
                self.paint("drop_end" if ends else f"drop_{self.random.choice((1, 2))}", at_x, at_y - 1, 2, scale="-1 1" if ends == [1] else "")
            for side in (-1, 1):
                if not plan.is_ground(x + side, y):
                    self.paint("side", at_x + side, at_y, 2, scale="-1 1" if side < 0 else "")
            if plan.at(x, y) == "=":
                leads_east = "~" in (plan.at(x, y - 1), plan.at(x, y + 1))
                self.add("Ground", "", at_x, at_y, "rotation: 90" if leads_east else "",
                         "SpriteRenderer: {_sprite: room/bridge, _sortingLayer: Ground, _sortingOrder: 6}")
            elif plan.at(x, y) == "S":
                self.paint("stairs", at_x, at_y - 1, 6)
        self.pools(lambda x, y: plan.at(x, y) in POOL, lambda picture, x, y, width, height:
                   self.paint(picture, x, y, 4 if picture == "pool" else 5, f"_size: {number(width)} {number(height)}"))
        self.ripples("Ground", "~")

    def pools(self, holds, paint):
        """A pool is made of rectangles; water hides their rims where they meet."""
        rim, shade = 0.24, 0.6
        blocks = list(self.plan.blocks(holds))
        for x, y, width, height in blocks:
            left, top = self.plan.place(x, y)
            paint("pool", left + width - 1, top - height + 1, width * CELL, height * CELL)
        for x, y, width, height in blocks:
            for other in blocks:
                across, down = [(max(a, b), min(a + size, b + far)) for a, size, b, far in ((x, width, other[0], other[2]), (y, height, other[1], other[3]))]
                left, top = self.plan.place(across[0], down[0])
                if x + width == other[0] and down[1] > down[0]:
                    paint("water", left - 1, top - (down[1] - down[0]) + 1, 2 * shade, (down[1] - down[0]) * CELL - 2 * rim)
                elif y + height == other[1] and across[1] > across[0]:
                    paint("water", left + across[1] - across[0] - 1, top + 1, (across[1] - across[0]) * CELL - 2 * rim, 2 * shade)

    def ripples(self, group, sign):
        for x, y in self.plan.cells(sign):
            if (x + y) % 2:
                at_x, at_y = self.plan.place(x, y)
                self.add(group, "", at_x, at_y + (x * y) % 3 * 0.3 - 0.3, f"scale: {'-' if x % 2 else ''}0.85 0.85",
                         "SpriteRenderer: {_sprite: room/ripple, _sortingLayer: Ground, _sortingOrder: 6, _sway: 0.05}")

    def walls(self):
        plan = self.plan
        for x, y, width, height in plan.blocks(lambda x, y: plan.at(x, y) in SHUT):
            left, top = plan.place(x, y)
            self.add("Walls", "", left + width - 1, top - height + 1, f"BoxCollider: {{_size: {width * CELL} {height * CELL}}}")

    # --- what stands there ---

    def thing(self, group, kind, x, y):
        """A block, a pillar, a light...: the biome has the picture, dungeons/Things the body."""
        shift = self.random.uniform(-0.35, 0.35) if kind in ("thing", "light") else 0
        x, y = x + shift, y - 0.7 + (self.random.uniform(-0.2, 0.2) if kind == "thing" else 0)
        picture = {"block": ("block_1", "block_1", "block_2"), "thing": ("thing_1", "thing_2", "thing_3", "thing_4")}.get(kind, (kind,))
        if kind == "hang":
            y += 4.5
        self.add(group, f"dungeons/Things/{kind.capitalize()}", x, y, f"SpriteRenderer: {{_sprite: room/{self.random.choice(picture)}}}")
        if kind == "light":
            self.add(group, "dungeons/Things/Glow", x, y + 0.3, "SpriteRenderer: {_sprite: room/glow}")

    def things(self):
        plan = self.plan
        for x, y in plan.cells():
            at_x, at_y = plan.place(x, y)
            sign = plan.at(x, y)
            if sign in "Bol,|":
                self.thing("Things", {"B": "block", "o": "pillar", "l": "light", ",": "thing", "|": "hang"}[sign], at_x, at_y)
            elif sign in THINGS:
                group = "Finds" if sign in FILLED else "Places"
                identity = self.identity(f"{x} {y}")
                lasting = identity if sign in FILLED else f"children: {{{BOUGHT[sign]}: {{{identity}}}}}" if sign in BOUGHT else ""
                self.add(group, f"dungeons/{THINGS[sign]}", at_x, at_y - 0.3, lasting)
        picture, size, height = (plan.landmark + " 0").split()[:3]
        for x, y in plan.landmarks():
            at_x, at_y = plan.place(x, y)
            at_y += 0.85 + float(height)
            if float(height) and not self.has_rim:              # where no wall is, an easel holds what hangs
                at_y += 0.7
                self.add("Landmarks", "", at_x, at_y + 0.01, f"scale: {number((float(height) + 0.7) / 1.3)}",
                         "SpriteRenderer: {_sprite: world/rooms/easel}")
            self.add("Landmarks", "", at_x, at_y, f"scale: {size}", f"SpriteRenderer: {{_sprite: {picture}}}")
        # What comes and goes: the run's seed says whether.
        for number_, (sign, kind) in enumerate(sorted(plan.pieces.items())):
            group = f"Piece {sign}"
            if kind == "pool":
                self.pools(lambda x, y: plan.at(x, y) == sign, lambda picture, x, y, width, height: self.add(
                    group, f"dungeons/Things/{picture.capitalize()}", x, y,
                    f"SpriteRenderer: {{_sprite: room/{picture}, _size: {number(width)} {number(height)}}}",
                    f"BoxCollider: {{_size: {number(width)} {number(height)}}}"))
                self.ripples(group, sign)
            else:
                for x, y in plan.cells(sign):
                    self.thing(group, kind, *plan.place(x, y))

    def text(self):
        plan = self.plan
        doors = []
        for x, y in plan.cells("D"):
            at_x, at_y = plan.place(x, y)
            doors.append((f"Door {len(doors) + 1}", at_x, at_y + 0.75))
        rounds = [self.add("Rounds", "", *route[0], "PatrolRoute: {_newPatrolData: [" + ", ".join(
            f"{{position: {number(x - route[0][0])} {number(y - route[0][1])}, waitMin: 1, waitMax: 4}}"
            for x, y in (route if len(route) > 1 else [route[0], (route[0][0] + 1.5, route[0][1])])) + "]}") for route in plan.rounds()]
        self.ground()
        self.walls()
        self.things()
        finds = [f"Finds/{thing.split(':')[0]}" for thing in self.groups.get("Finds", [])]
        size = f"{plan.width * CELL} {plan.height * CELL}"
        yield from ["objects:", "  Room:", "    position: 0 1000", "    Dungeon:", f"      DungeonRoomType: {plan.kind}",
                    f"      _doors: [{', '.join('Doors/' + name for name, *_ in doors)}]",
                    f"      _patrolRoutes: [{', '.join(rounds)}]", f"      _chests: [{', '.join(finds)}]", "    children:",
                    f"      Air: {{template: dungeons/Air/{self.biome}, ParticleSystem: {{_shapeSize: {size}}}}}",
                    f"      View: {{position: 0 0.5, CameraRoom: {{_size: {plan.width * CELL + 6} {plan.height * CELL + 3}}}}}",      # beside the signs in the corners, with the arches' tops
                    "      Place:", f"        BoxCollider: {{_isTrigger: true, _size: {size}}}",
                    "        Area: {_areaID: Dungeon, _name: Areas/Dungeon, _doNotShowMap: true, _doNotClearFog: true"
                    + (", _isSafeArea: true}" if plan.kind == "Safe" else "}"), "      Doors:", "        children:"]
        for name, x, y in doors:
            arch = lambda state, more="": "{SpriteRenderer: {_sprite: room/arch_" + state + "}" + more + "}"
            light = ", children: {Light: {SpriteRenderer: {_sprite: room/glow}}}"
            quiet = ", children: {Whether There Is a Horn: {active: false}}" if plan.kind == "Safe" else ""     # it would call nobody
            yield from [f"          {name}:", "            template: dungeons/Door", f"            position: {number(x)} {number(y)}",
                        "            children:", f"              Entrance: {arch('shut', quiet)}",
                        f"              Exit: {{children: {{Closed: {arch('barred')}, Open: {arch('open', light)}}}}}",
                        f"              Chest: {{{self.identity(name)}}}", f"              Set Chest: {{{self.identity(name + ' set')}}}"]
        yield f"      Floor: {{template: dungeons/Floor, BoxCollider: {{_size: {size}}}}}"
        for group, things in self.groups.items():
            yield f"      {group}:"
            if group.startswith("Piece "):
                yield "        active: false"
            yield from ["        children:", *("          " + thing for thing in things)]
        for place, sign in enumerate(sorted(plan.pieces)):
            yield from [f"      Whether There Is {sign}:", "        ConditionalEvent:",
                        f"          _condition: {{type: RandomCondition, _percentChance: 0.5, _useDungeonSeed: true, _dungeonSeedOffset: {3001 + place}}}",
                        f"          _whenTrueActions: [{{type: UnityEventAction, unityEvent: [{{target: Piece {sign}, call: SetActive, argument: true}}]}}]"]


def main(content, output):
    biomes = sorted(folder.name for folder in (content / "art/dungeons").iterdir() if folder.is_dir() and folder.name != "parts")
    walled = [biome for biome in biomes if (content / f"art/dungeons/{biome}/rim.svg").exists()]      # others float in the sky
    made = set()
    for file in sorted((content / "dungeons/layouts").glob("*.txt")):
        plan = Plan(file)
        for biome in biomes:
            scene = output / f"scenes/dungeons/{biome}/{plan.name}.yaml"
            made.add(scene)
            text = "\n".join(Room(plan, biome, biome in walled).text()).replace("room/", f"dungeons/{biome}/") + "\n"
            scene.parent.mkdir(parents=True, exist_ok=True)
            if not scene.exists() or scene.read_text() != text:
                scene.write_text(text)
    for scene in output.glob("scenes/dungeons/*/*.yaml"):
        if scene not in made:
            scene.unlink()


if __name__ == "__main__":
    try:
        main(Path(sys.argv[1]), Path(sys.argv[2]))
    except (ValueError, KeyError) as error:
        sys.exit(f"build_rooms: {error}")
