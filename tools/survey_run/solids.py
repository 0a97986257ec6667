"""Solids by their faces, and what lies inside them: enough geometry to check a frame without the program's own."""
import math


def add(a, b, t=1.0):
    return (a[0] + t * b[0], a[1] + t * b[1], a[2] + t * b[2])


def dot(a, b):
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def unit(a):
    size = math.sqrt(dot(a, a)) or 1.0
    return (a[0] / size, a[1] / size, a[2] / size)


def distance(a, b):
    return math.dist(a, b)


def square_to(axis):
    """Two directions that are square to the axis and to each other."""
    x = unit(cross(axis, (0, 0, 1) if abs(axis[2]) < 0.7 else (1, 0, 0)))
    return x, cross(axis, x)


class Solid:
    def __init__(self, faces):  # each with its normal and its loops of corners
        self.corners = faces
        self.loops = [loop for _, loops in faces for loop in loops]
        points = [p for loop in self.loops for p in loop]
        self.low, self.high = (tuple(f(p[k] for p in points) for k in range(3)) for f in (min, max))
        self.faces = []
        for normal, loops in faces:
            drop = max(range(3), key=lambda k: abs(normal[k]))
            i, j = [k for k in range(3) if k != drop]
            flat = [[(p[i], p[j]) for p in loop] for loop in loops]
            xs, ys = [p[0] for p in flat[0]], [p[1] for p in flat[0]]
            self.faces.append((normal, dot(normal, loops[0][0]), i, j, flat, (min(xs), max(xs), min(ys), max(ys))))

    def walls(self, at, way):
        """Where a line is inside, as pairs of distances from the point along the way."""
        for shift in (0.0, 0.0137, -0.0219):  # a line through an edge counts it twice or never
            start = add(at, (1.0, 0.61, 0.37), shift)
            met = sorted(self._met(start, way))
            if len(met) % 2 == 0:
                return list(zip(met[::2], met[1::2]))
        return []

    def _met(self, at, way):
        for normal, height, i, j, loops, (x0, x1, y0, y1) in self.faces:
            slope = dot(normal, way)
            if abs(slope) < 1e-9:
                continue
            t = (height - dot(normal, at)) / slope
            x, y = at[i] + t * way[i], at[j] + t * way[j]
            if not (x0 <= x <= x1 and y0 <= y <= y1):
                continue
            inside = False
            for loop in loops:
                ax, ay = loop[-1]
                for bx, by in loop:
                    if (ay > y) != (by > y) and x < ax + (y - ay) / (by - ay) * (bx - ax):
                        inside = not inside
                    ax, ay = bx, by
            if inside:
                yield t

    def volume(self):
        """And the centre of gravity."""
        volume, moment = 0.0, (0.0, 0.0, 0.0)
        for normal, loops in self.corners:
            for number, loop in enumerate(loops):
                fan = [tuple(add(p, self.low, -1) for p in (loop[0], b, c)) for b, c in zip(loop[1:], loop[2:])]
                area = sum(dot(normal, cross(add(b, a, -1), add(c, a, -1))) for a, b, c in fan)
                outward = (1 if area > 0 else -1) * (1 if number == 0 else -1)  # the others are holes
                for a, b, c in fan:
                    piece = outward * dot(a, cross(b, c)) / 6
                    volume += piece
                    moment = add(moment, add(add(a, b), c), piece / 4)
        return volume, add(self.low, moment, 1 / (volume or 1.0))

    def depth(self, at):
        """How far a point lies below the surface, as far as the normals of the faces tell; 0 outside."""
        least = math.inf
        for face in self.faces:
            for low, high in self.walls(at, face[0]):
                if low < 0 < high:
                    least = min(least, -low, high)
                    break
            else:
                return 0.0
            if least < 0.3:
                break
        return least

    def near(self, other, reach=0.0):
        return all(self.low[k] <= other.high[k] + reach and other.low[k] <= self.high[k] + reach for k in range(3))

    def stands_in(self, other):
        """The deepest place of this one's edges in another solid: (depth, point)."""
        deepest, seen = (0.0, None), set()
        for loop in self.loops:
            for a, b in zip(loop, loop[1:] + loop[:1]):
                edge = (a, b) if a < b else (b, a)
                if edge in seen or any(max(a[k], b[k]) <= other.low[k] + 0.3 or min(a[k], b[k]) >= other.high[k] - 0.3 for k in range(3)):
                    continue
                seen.add(edge)
                length = distance(a, b)
                if length < 1e-6:
                    continue
                way = unit(add(b, a, -1))
                for low, high in other.walls(a, way):
                    low, high = max(low, 0), min(high, length)
                    if high - low > 0.5:
                        at = add(a, way, (low + high) / 2)
                        deepest = max(deepest, (other.depth(at), at), key=lambda found: found[0])
        return deepest
