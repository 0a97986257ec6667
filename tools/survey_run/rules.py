"""What must hold of any connected frame. Each rule yields pairs: what is wrong, in words that are the same for equal faults, and where."""
import itertools
import math
from collections import Counter, defaultdict

from frames import SECTIONS
from program import BOLTS, PARTS
from solids import add, distance, dot, square_to

MEMBERS = {"COLUMN", "RAFTER", "PURLIN", "EAVES", "BRACE", "GIRDER", "JOIST", "TIE", "ARM", "CHORD", "POST", "DIAGONAL", "CROSS BEAM",
           "STRINGER", "RAIL"}


class Model:
    def __init__(self, program):
        self.parts = {}
        for id in program.ids(PARTS):
            text = lambda name: program.value(id, name, 2)
            self.parts[id] = {"id": id, "name": text("NAME"), "profile": text("PROFILE"), "mark": text("PART_POS"),
                              "weight": program.value(id, "WEIGHT"), "length": program.value(id, "LENGTH"),
                              "solid": program.solid(id), "bare": program.solid(id, 6), "system": program.system(id),
                              "ends": [tuple(program.value(id, end + axis) for axis in "XYZ") for end in ("START_", "END_")]}
        self.bolts = [program.bolts(id) for id in program.ids(BOLTS)]
        self.joined = defaultdict(set)  # by bolts and welds
        for group in self.bolts:
            self.join(group["parts"])
        welds = defaultdict(list)
        for id in self.parts:
            for weld in program.ids((0,), id, 3):
                welds[weld].append(id)
        for parts in welds.values():
            self.join(parts)
        self.welds = list(welds.values())

    def named(self, program):
        """Members of connections that need a look: the user has been told of them."""
        fails = lambda part: any(program.value(id, "JOINT_ERROR", 0) for id in program.ids((0,), part["id"], 0, 5))
        return {part["id"] for part in self.members() if fails(part)}

    def join(self, parts):
        for a, b in itertools.permutations(parts, 2):
            self.joined[a].add(b)

    def name(self, id):
        part = self.parts[id]
        return "%s %s" % (part["name"], part["profile"].split("*")[0] if part["name"] not in MEMBERS else family(part))

    def members(self):
        return [part for part in self.parts.values() if part["name"] in MEMBERS]

    def held_by(self, id):
        """The members that hold a part, directly or by plates between them."""
        seen, found, ahead = {id}, set(), [id]
        while ahead:
            for other in self.joined[ahead.pop()] - seen:
                seen.add(other)
                if self.parts[other]["name"] in MEMBERS:
                    found.add(other)
                else:
                    ahead.append(other)
        return found


def family(part):
    return part["profile"].rstrip("0123456789.*-")


def stack_of(model, group, at):
    """The walls that a bolt holds: (from, to, part), the nearest to its place that lie on each other."""
    walls = sorted((*wall, id) for id in group["parts"] if id in model.parts
                   for wall in model.parts[id]["bare"].walls(at, group["axis"]))
    stacks = []
    for wall in walls:
        if stacks and wall[0] - max(other[1] for other in stacks[-1]) < 3:
            stacks[-1].append(wall)
        else:
            stacks.append([wall])
    near = lambda stack: min(abs(end) for wall in stack for end in wall[:2])
    return min(stacks, key=lambda stack: (-len({wall[2] for wall in stack}), near(stack)), default=[])


def bolts(model, named):
    for group in model.bolts:
        if named & {*group["parts"], *(id for part in group["parts"] for id in model.held_by(part))}:
            continue
        axis, (x, y) = group["axis"], square_to(group["axis"])
        anchor = "nchor" in group["standard"]
        around = [add(tuple(math.cos(a) * c for c in x), y, math.sin(a)) for a in (math.pi / 8 * k for k in range(16))]
        for at in group["at"]:
            stack = stack_of(model, group, at)
            for id in group["parts"]:
                if id in model.parts and id not in {wall[2] for wall in stack}:
                    yield "a bolt misses the " + model.name(id), at
            if not stack:
                continue
            low, high = min(wall[0] for wall in stack), max(wall[1] for wall in stack)
            if group["has bolts"] and not anchor and group["length"] < high - low + 0.8 * group["size"]:
                yield "a bolt is shorter than its grip and its nut", at
            for a, b in zip(stack, stack[1:]):
                if b[0] - a[1] > 1.5 or b[0] - a[1] < -0.5:
                    yield "between %s and %s there is no contact under a bolt" % (model.name(a[2]), model.name(b[2])), (at, b[0] - a[1])
            for from_, to, id in stack:
                part, middle = model.parts[id], add(at, axis, (from_ + to) / 2)
                if any(a < 0 < b for a, b in part["solid"].walls(middle, axis)):
                    yield "no hole for a bolt in the " + model.name(id), at
                edge = min((b for way in around for a, b in part["bare"].walls(middle, way) if a < 0 < b), default=0)
                if edge < 1.2 * group["hole"] - 0.6:
                    yield "a hole is nearer than 1.2 d to the edge of the " + model.name(id), (at, edge / group["hole"])
            if group["has bolts"] and not anchor:
                yield from heads(model, group, at, low, high, around)
        for a, b in itertools.combinations(group["at"], 2):
            if distance(a, b) < 2 * group["hole"]:
                yield "bolts closer than 2 d", a


def heads(model, group, at, low, high, around):
    """Head and nut need a flat place, and air."""
    size, axis = group["size"], group["axis"]
    near = [part for part in model.parts.values()
            if all(part["bare"].low[k] - 40 < at[k] < part["bare"].high[k] + 40 for k in range(3))]
    for end, way in ((low, -1), (high, 1)):
        for out in around[::2]:
            p = add(add(at, axis, end + way * 0.7), out, 0.85 * size)
            for part in near:
                for a, b in part["bare"].walls(p, tuple(way * c for c in axis)):
                    if a < 0.6 * size and b > 0.1:
                        yield "no room for the head or nut of a bolt beside the " + model.name(part["id"]), at
                        return


def overlaps(model, named):
    solids = [(id, part["solid"]) for id, part in model.parts.items() if part["solid"]]
    for (a, one), (b, other) in itertools.combinations(solids, 2):
        if one.near(other, -0.5) and not named & {a, b, *model.held_by(a), *model.held_by(b)}:
            are_drawn = {model.parts[a]["name"], model.parts[b]["name"]} <= MEMBERS  # for them a millimetre counts as touching
            if are_drawn and b not in model.held_by(a):
                continue  # nobody has connected them
            depth, at = max(one.stands_in(other), other.stands_in(one), key=lambda found: found[0])
            if depth > (1 if are_drawn else 0.5):
                yield " stands in ".join(sorted((model.name(a), model.name(b)))), (*at, "by %.1f mm" % depth)


def loose(model, named):
    for part in model.parts.values():
        if part["name"] not in MEMBERS and not model.held_by(part["id"]):
            yield "nothing holds the " + model.name(part["id"]), part["solid"].low
    for parts in model.welds:
        for a, b in itertools.combinations(parts if not named & set(parts) else (), 2):
            if not model.parts[a]["solid"].near(model.parts[b]["solid"], 2):
                yield "a weld joins what doesn't touch: %s, %s" % (model.name(a), model.name(b)), model.parts[b]["solid"].low


def weights(model, named):
    for part in model.members():
        height, width, per_metre = SECTIONS.get(part["profile"], (0, 0, 0))
        axis = part["system"][0]
        places = [dot(p, axis) for loop in part["solid"].loops for p in loop]
        length = max(places) - min(places)
        if not -1 < part["length"] - length < height + width:  # a saddle or notch may take off the tip
            yield "the list has another length of the %s" % model.name(part["id"]), (part["length"], length)
        by_hand = part["length"] * per_metre / 1000
        if per_metre and abs(part["weight"] - by_hand) > 0.02 * by_hand + 0.2:
            yield "the list has another weight of the %s" % model.name(part["id"]), (part["weight"], by_hand)


def shape_of(part):
    """The same for equal pieces, however they lie: distances of all corners from their middle."""
    points = [p for loop in part["solid"].loops for p in loop]
    middle = tuple(sum(p[k] for p in points) / len(points) for k in range(3))
    return sorted(distance(p, middle) for p in points)


def marks(model, named):
    by_mark = defaultdict(list)
    for part in model.parts.values():
        part["shape"] = shape_of(part)
        if not part["profile"].startswith(("CHS", "D")):  # their solids have corners, which turn with them
            by_mark[part["mark"]].append(part)
    same = lambda a, b: len(a["shape"]) == len(b["shape"]) and all(abs(x - y) < 1.0 for x, y in zip(a["shape"], b["shape"]))
    for mark, parts in by_mark.items():
        for other in parts[1:]:
            if not same(parts[0], other):
                yield "one mark for different pieces: " + model.name(other["id"]), (mark, parts[0]["id"], other["id"])
                break


def ends(model, named):
    """Members that end at another one and aren't joined to anything there."""
    members = model.members()
    for part in members:
        held = model.held_by(part["id"])
        for end in part["ends"]:
            there = {other["id"] for other in members if other is not part and is_at(end, other) and not is_twice(part, other)}
            holds = any(is_at(end, model.parts[id], 500) for id in held)
            if there and not holds and not named & {part["id"], *there}:
                yield "a %s ends at another member and is neither joined nor named" % model.name(part["id"]), end


def is_twice(part, other):
    """Drawn into each other, as where a bay was copied onto columns of another size."""
    middle, beside = (tuple(sum(c) / 2 for c in zip(*one["ends"])) for one in (part, other))
    return abs(dot(part["system"][0], other["system"][0])) > 0.999 and is_at(middle, other) or is_at(beside, part)


def is_at(place, member, gap=20):
    """Whether a place lies in the box of a member, or so near."""
    if "box" not in member:
        spans = ([dot(p, axis) for loop in member["solid"].loops for p in loop] for axis in member["system"])
        member["box"] = [(min(span), max(span)) for span in spans]
    return all(low - gap < dot(place, axis) < high + gap for axis, (low, high) in zip(member["system"], member["box"]))


def copies(model, by):
    """What was copied gets the marks of its originals."""
    place = lambda part, by=(0, 0, 0): (part["name"], part["profile"], *(round(c / 2) for end in part["ends"] for c in add(end, by)))
    there = {place(part): part for part in model.parts.values()}
    for part in model.parts.values():
        other = there.get(place(part, by))
        if other and other["mark"] != part["mark"]:
            yield "a copied %s has another mark than its original" % model.name(part["id"]), (part["mark"], other["mark"], part["ends"][0])


RULES = (bolts, overlaps, loose, weights, marks, ends)


def counts(model, files, are_all_written, part_list, bolt_list):
    pieces = Counter(part["mark"] for part in model.parts.values())
    listed = Counter()
    for line in part_list.splitlines():
        words = line.split()
        if len(words) > 4 and words[0].count("\\") == 1:
            listed[words[0]] += int(words[1])
    for mark in pieces | listed:
        if pieces[mark] != listed[mark]:
            yield "the part list counts other pieces than the model", (mark, pieces[mark], listed[mark])
    bolts = sum(len(group["at"]) for group in model.bolts if group["has bolts"])
    told = sum(int(line.split()[-2]) for line in bolt_list.splitlines() if line.startswith("Bolt "))
    if bolts != told:
        yield "the bolt list counts other bolts than the model", (bolts, told)
    for mark, count in pieces.items():
        if mark not in files and are_all_written:
            yield "no NC file for the " + next(model.name(id) for id, part in model.parts.items() if part["mark"] == mark), mark
        elif mark in files and files[mark]["count"] != count:
            yield "an NC file counts other pieces than the model", (mark, count, files[mark]["count"])


def nc_holes(model, named, files):
    """Holes in the file of a part are those that the model's bolts need: as many, and as far from each other."""
    for part in {part["mark"]: part for part in model.parts.values()}.values():
        file = files.get(part["mark"])
        if not file or named & {part["id"], *model.held_by(part["id"])}:
            continue
        wanted = []
        for group in model.bolts:
            for at in group["at"] if part["id"] in group["parts"] else ():
                for from_, to in part["bare"].walls(at, group["axis"]):
                    middle = add(at, group["axis"], (from_ + to) / 2)
                    if not any(a < 0 < b for a, b in part["solid"].walls(middle, group["axis"])):
                        if all(distance(middle, other) > 10 for other in wanted):  # it may share the hole of a bolt behind it
                            wanted.append(middle)
        if len(wanted) != len(file["holes"]):
            numbers = part["mark"], len(wanted), len(file["holes"])
            yield "the NC file of the %s has other holes than the model" % model.name(part["id"]), numbers
            continue
        between = lambda points: sorted(distance(a, b) for a, b in itertools.combinations(points, 2))
        for face in "vouh":
            own = [hole[1:3] for hole in file["holes"] if hole[0] == face]
            if len(own) == len(wanted) > 1:
                if any(abs(a - b) > 1 for a, b in zip(between(own), between(wanted))):
                    yield "the NC file of the %s has its holes elsewhere" % model.name(part["id"]), part["mark"]
