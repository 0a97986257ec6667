"""What keeps its place in any building when a bay or storey of its grid gets another size, though the user may have been told. `old` and `new` have
parts by their ids, and the lines of each axis by their names. Each rule yields pairs: what is wrong, in the same words for equal faults, and where.
Sloping parts, and what lies on them, go their own ways."""
import itertools
import math
from collections import defaultdict

NEAR, CLOSE = 250, 100  # stands what is beside something else; over it


def slope(part):
    return abs(part["system"][0][2])


def is_sloping(part):
    return 0.01 < slope(part) < 0.99


def middle(part):
    return [sum(places) / 2 for places in zip(*part["ends"])]


def drawn(old, new):
    is_here = lambda part: part["solid"] and part["name"] and not part["name"].endswith("PLATE") and not is_sloping(part)
    return [id for id, part in old.parts.items() if id in new.parts and new.parts[id]["solid"] and is_here(part)]


def lies_on_slope(model, id):
    return any(is_sloping(model.parts[other]) for other in model.model.joined[id] if other in model.parts)


def is_between_lines(model, id):  # what stands beside them may belong to another grid
    return all(not at or min(at.values()) - NEAR < place < max(at.values()) + NEAR for at, place in zip(model.lines[:2], middle(model.parts[id])))


def lines(old, new):
    """What lies on a line goes on lying there."""
    for id, axis in itertools.product(filter(lambda id: is_between_lines(old, id), drawn(old, new)), (0, 1)):
        for name, at in old.lines[axis].items():
            is_there = all(abs(end[axis] - at) < 1 for end in old.parts[id]["ends"]) and name in new.lines[axis]
            if is_there and abs(middle(new.parts[id])[axis] - new.lines[axis][name]) > 2 and not lies_on_slope(old, id):
                yield "the %s leaves its line" % old.name(id), (id, name)


def rows_of(old, new):
    """Alike, and parallel."""
    rows = defaultdict(list)
    for id in drawn(old, new):
        part = old.parts[id]
        rows[part["name"], part["profile"], *(round(abs(way), 2) for way in part["system"][0])].append(id)
    return rows.values()


def steps(old, new):
    """Of three at equal distances in one bay the second one stays in the middle. Steps of a stair may differ by 3 mm."""
    farthest, uneven = 3000, (25, 25, 3)
    for row in rows_of(old, new):
        places = {tuple(round(c) for c in middle(old.parts[id])): id for id in row}
        for (a, first), (b, second) in itertools.permutations(places.items(), 2):
            c = tuple(2 * q - p for p, q in zip(a, b))
            if a > c or c not in places or math.dist(a, b) > farthest:
                continue
            now = [middle(new.parts[id]) for id in (first, second, places[c])]
            for axis in range(3):
                low, high = sorted((a[axis], c[axis]))
                is_parted = any(low + 1 < at < high - 1 for at in old.lines[axis].values())
                if abs(now[0][axis] + now[2][axis] - 2 * now[1][axis]) > uneven[axis] and not is_parted:
                    yield "the %s are uneven" % old.name(second), (first, second, places[c])


def openings(old, new):
    """Two alone between two lines, as round an opening, keep their distance or their share of that. If they take more than half of it, all that it gets
    wider may be between them."""
    for row, axis in itertools.product(rows_of(old, new), (0, 1)):
        ends = [end[axis] for id in row for end in old.parts[id]["ends"]]
        names = sorted(old.lines[axis], key=old.lines[axis].get)
        is_at_line = any(abs(end - at) < 500 for end in ends for at in old.lines[axis].values())
        if len(row) != 2 or abs(ends[0] - ends[1]) > 1 or abs(ends[2] - ends[3]) > 1 or is_at_line or set(names) != set(new.lines[axis]):
            continue
        before, behind = (sum(old.lines[axis][name] < end for name in names) for end in (min(ends), max(ends)))
        if not before or behind == len(names):
            continue
        width, now = (abs(middle(model.parts[row[0]])[axis] - middle(model.parts[row[1]])[axis]) for model in (old, new))
        bay, new_bay = (model.lines[axis][names[behind]] - model.lines[axis][names[before - 1]] for model in (old, new))
        allowed = [width, width * new_bay / bay] + [width + new_bay - bay] * (width > bay / 2 + 1)
        if all(abs(now - one) > 2 for one in allowed):
            yield "the two %s are another width apart" % old.name(row[0]), (row, width, now)


def posts(old, new):
    """They keep their height over the floor, and their distance from what stands close beside them."""
    ids = drawn(old, new)
    box = lambda model, id: (model.parts[id]["solid"].low, model.parts[id]["solid"].high)
    for post in (id for id in ids if slope(old.parts[id]) > 0.99 and not lies_on_slope(old, id)):
        for other in ids:
            (low, high), (from_, to) = box(old, post), box(old, other)
            gaps = [max(low[k] - to[k], from_[k] - high[k]) for k in range(3)]
            if other == post or max(gaps[:2]) > NEAR:
                continue
            (new_low, new_high), (new_from, new_to) = box(new, post), box(new, other)
            is_floor = old.parts[other]["isPlate"] and min(to[0] - from_[0], to[1] - from_[1]) > 700
            above, now = low[2] - to[2], new_low[2] - new_to[2]
            if is_floor and max(gaps[:2]) < CLOSE and abs(above) < NEAR and abs(now - above) > 3:
                yield "the %s has another height over the %s" % (old.name(post), old.name(other)), (post, other, above, now)
            for axis in (0, 1):
                gap = max(new_low[axis] - new_to[axis], new_from[axis] - new_high[axis])
                if gaps[axis] > 2 and max(gaps[1 - axis], gaps[2]) < -5 and abs(gap - gaps[axis]) > 50:
                    yield "the %s leaves the %s" % (old.name(post), old.name(other)), (post, other, gaps[axis], gap)


def assemblies(old, new):
    """The workshop makes the same parts together."""
    groups = []
    for model in (old, new):
        found = defaultdict(set)
        for id in drawn(old, new):
            found[model.parts[id]["assembly"]].add(id)
        groups.append(set(map(frozenset, found.values())))
    for group in groups[1] - groups[0]:
        yield "other parts make one assembly", sorted(group)


RULES = (lines, steps, openings, posts, assemblies)
