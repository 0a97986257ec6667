"""Which concrete of a floor joints in its plan keep apart: a flood fill of its own, to hold the program against."""
import itertools
import math

STEP, FINE = 150, 10  # between the places that are filled, and along a joint


def has_inside(loop, x, y):
    inside = False
    for (ax, ay), (bx, by) in zip(loop, loop[1:] + loop[:1]):
        if (ay > y) != (by > y) and x < ax + (y - ay) * (bx - ax) / (by - ay):
            inside = not inside
    return inside


class Plan:
    def __init__(self, outline, holes):
        self.outline, self.holes = outline, holes
        low, high = ([f(p[k] for p in outline) for k in range(2)] for f in (min, max))
        self.places = [(x, y) for x in range(int(low[0]) + 77, int(high[0]), STEP) for y in range(int(low[1]) + 61, int(high[1]), STEP)
                       if self.has(x, y)]

    def has(self, x, y):
        return has_inside(self.outline, x, y) and not any(has_inside(hole, x, y) for hole in self.holes)

    def stretches(self, a, b):
        """Where the straight through a and b has concrete on both sides: distances from a."""
        length = math.dist(a, b)
        way = [(q - p) / length for p, q in zip(a, b)]
        found, start, far = [], None, int(3e4)
        for at in range(-far, far, FINE):
            x, y = (p + w * (at + FINE / 2) for p, w in zip(a, way))
            if all(self.has(x - way[1] * side, y + way[0] * side) for side in (-6, 6)):
                start = at if start is None else start
            elif start is not None:
                found.append((start, at))
                start = None
        if any(after - before < 50 for (_, before), (after, _) in zip(found, found[1:])):
            raise Unclear  # right through an inner corner
        return found

    def fill(self, walls):
        """The number of its piece for each place."""
        pieces, known = {}, set(self.places)
        for first in self.places:
            if first in pieces:
                continue
            pieces[first] = number = len(set(pieces.values()))
            todo = [first]
            while todo:
                x, y = todo.pop()
                for dx, dy in ((STEP, 0), (-STEP, 0), (0, STEP), (0, -STEP)):
                    beside = x + dx, y + dy
                    if beside in known and beside not in pieces and not any(cross((x, y), beside, *wall) is not None for wall in walls):
                        pieces[beside] = number
                        todo.append(beside)
        return pieces


def cross(p, q, a, b):
    """Where the line from p to q goes through that from a to b: a part of the way from a."""
    (ux, uy), (vx, vy) = ([j - i for i, j in zip(*ends)] for ends in ((p, q), (a, b)))
    both = ux * vy - uy * vx
    if abs(both) < 1e-6:
        return None
    wx, wy = a[0] - p[0], a[1] - p[1]
    on, at = (wx * vy - wy * vx) / both, (wx * uy - wy * ux) / both
    return at if -1e-9 <= on <= 1 + 1e-9 and -1e-9 <= at <= 1 + 1e-9 else None


class Unclear(Exception):
    """Two people would see different joints in these lines."""


def walls_of(plan, lines):
    """What the joints close. One goes through what its line crosses, up to the next joint that is there already."""
    walls = []
    for a, b in lines:
        length = math.dist(a, b)
        at = lambda s: tuple(p + (q - p) * s / length for p, q in zip(a, b))
        whole = plan.stretches(a, b)
        pieces = []
        for low, high in whole:
            ends = [low, high, *(low + (high - low) * t for wall in walls if (t := cross(*wall, at(low), at(high))) is not None)]
            ends.sort()
            pieces += [(p, q) for p, q in zip(ends, ends[1:]) if q - p > 2 * FINE]
        closed = []
        for low, high in pieces:
            common = min(high, length) - max(low, 0)
            if common > FINE and (common < 800 or common < 0.55 * min(high - low, length)):
                raise Unclear
            if common > FINE:
                closed.append((low, high))
        ends_inside = any(low + FINE < end < high - FINE for low, high in closed for end in (0, length))
        if not closed or ends_inside and len(whole) > 1 and len(set(plan.fill([(at(p), at(q)) for p, q in closed]).values())) < 2:
            raise Unclear  # it may go on beyond an opening
        walls += [(at(low), at(high)) for low, high in closed]
    return walls


def pieces_of(plan, lines):
    """Answers the number of its pour for each place. The order of joints that end in the concrete must not matter."""
    def ends_inside(line):
        length = math.dist(*line)
        return sum(low + FINE < end < high - FINE for low, high in plan.stretches(*line) for end in (0, length))
    through = [line for line in lines if not ends_inside(line)]
    others = [line for line in lines if line not in through]
    orders = [[*through, *order] for order in itertools.permutations(others)]
    orders.append(sorted(lines, key=lambda line: ends_inside(line) == 1))  # drawn before there was a joint to end at
    answers = [plan.fill(walls_of(plan, order)) for order in orders]
    if any(answer != answers[0] for answer in answers):
        raise Unclear
    return answers[0]
