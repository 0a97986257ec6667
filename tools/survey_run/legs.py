"""A building of two legs for tools/regrid, each on a magnetic grid of its own, the second one turned. Its walls, floors, footings and beams lie in
the one leg, in the other, or run round both."""
import math

GRID = "dia_grid_dialog"
SIDES = {"K": (0, 1, 0), "L": (0, 1, 1), "M": (1, 1, 0), "N": (1, 1, 1)}  # leg, axis, line


def lines_of(bays):
    return [sum(bays[:i]) for i in range(len(bays) + 1)]


class Plan:
    """Where its lines cross. A place is a leg and a number along each axis: 1 is the second line, 1.5 the middle of the second bay,
    [1, 2000] lies 2 m beside the second line."""
    def __init__(self, frame):
        self.legs, self.turn, self.origin = frame["legs"], math.radians(frame["turn"]), frame["origin"]
        self.levels = lines_of(frame["storeys"])

    def along(self, leg, axis, at):
        lines = lines_of(self.legs[leg][axis])
        if isinstance(at, (list, tuple)):
            return lines[at[0]] + at[1]
        whole = min(int(at), len(lines) - 2)
        return lines[whole] + (at - whole) * (lines[whole + 1] - lines[whole])

    def inModel(self, leg, x, y):
        if not leg:
            return x, y
        return (self.origin[0] + x * math.cos(self.turn) - y * math.sin(self.turn), self.origin[1] + x * math.sin(self.turn) + y * math.cos(self.turn))

    def inLeg(self, x, y):  # the second one
        x, y = x - self.origin[0], y - self.origin[1]
        return x * math.cos(self.turn) + y * math.sin(self.turn), y * math.cos(self.turn) - x * math.sin(self.turn)

    def crossing(self, line, other):  # of one in the first leg with one in the second
        y, across = self.along(0, 1, line), self.along(1, 1, other)
        x0, y0 = self.inModel(1, 0, across)
        return x0 + (y - y0) / math.tan(self.turn), y

    def at(self, place):
        if place[0] == "crossing":
            return self.crossing(*place[1:])
        leg, x, y = place
        return self.inModel(leg, self.along(leg, 0, x), self.along(leg, 1, y))


def draw(dice):
    length = lambda low, high: dice.randrange(low, high, 100)
    while True:
        legs = [[[length(3500, 7000) for _ in range(dice.choice((2, 3, 4)))], [length(5000, 8000)]] for _ in range(2)]
        turn = dice.choice((30, 45, 60, 75, 90))
        frame = {"legs": legs, "turn": turn, "origin": [sum(legs[0][0]), 0], "storeys": [length(2800, 4000) for _ in range(dice.choice((1, 2, 3)))]}
        if isSound(frame):
            break
    members, nx = [], [len(leg[0]) for leg in legs]
    corner, inner = ["crossing", 0, 0], ["crossing", 1, 1]
    ring = [[0, 0, 0], [0, 0, 1], inner, [1, nx[1], 1], [1, nx[1], 0], corner]
    def add(name, places, low, high=None, **more):
        members.append({"number": len(members), "name": name, "places": places, "low": low, "high": low if high is None else high, **more})
    has = lambda chance: dice.random() < chance
    inOnePiece = has(0.5)
    for k in range(len(frame["storeys"])):
        if inOnePiece:
            add("OUTER WALL", ring + ring[:1], k, k + 1)
        else:
            for a, b in zip(ring, ring[1:] + ring[:1]):
                add("OUTER WALL", [a, b], k, k + 1)
        add("FLOOR", ring, k + 1)
        for leg in (0, 1):
            bay, share = dice.randrange(nx[leg] - 1) + leg, dice.choice((0.3, 0.5))  # not where the legs meet
            bay = bay + 0.5 if share == 0.5 else [bay, 0.3 * legs[leg][0][bay]]
            if has(0.6):
                add("INNER WALL", [[leg, bay, 0], [leg, bay, 1]], k, k + 1)
            if has(0.6):
                add("COLUMN", [[leg, bay, 0.5]], k, k + 1)
            if has(0.6):
                add("BEAM", [[leg, bay, 0], [leg, bay, 1]], k + 1)
            if has(0.6):
                line = 1 if leg else nx[0] - 1
                add("BEAM", [[leg, 0 if leg == 0 else nx[1], 0], [leg, line, 0]], k + 1)
                add("BEAM", [[leg, line, 0], corner], k + 1)
        if has(0.5):
            add("COLUMN", [corner], k, k + 1)
            add("COLUMN", [inner], k, k + 1)
            add("BEAM", [corner, inner], k + 1)
    add("FOOTING", [ring[0], corner, ring[-2]], 0)
    kinds, changes = ["storey", "bay 0", "bay 1", "width 0", "width 1", "longer"], []
    for kind in dice.sample(kinds, dice.choice((1, 1, 2))):
        leg = int(kind[-1]) if kind[-1].isdigit() else 0
        if kind == "storey":
            changes.append([kind, dice.choice((0, 1)), dice.randrange(len(frame["storeys"])), length(2800, 4000)])
        elif kind == "longer":
            changes.append([kind, dice.choice((0, 1)), dice.randrange(nx[0]), length(3500, 7000)])
        else:
            changes.append([kind, leg, dice.randrange(nx[leg] - (leg == 0)) if kind[0] == "b" else 0, length(*((3500, 7000) if kind[0] == "b" else (5000, 8000)))])
    frame.update(members=members, changes=changes)
    return frame if all(isSound(state) for state, _ in steps(frame)) else draw(dice)


def isSound(frame):
    """The legs meet in their outermost bays."""
    plan = Plan(frame)
    x, y = plan.crossing(1, 1)
    near = lines_of(frame["legs"][0][0])[-2], lines_of(frame["legs"][1][0])[1]
    along, _ = plan.inLeg(x, y)
    corner, _ = plan.crossing(0, 0)
    return near[0] + 600 < x < corner + 600 and -600 < along < near[1] - 600 and near[0] + 600 < corner and \
        plan.inLeg(near[0], frame["legs"][0][1][0])[1] > frame["legs"][1][1][0] + 100


def steps(frame):
    """What a user types, one grid after the other: how the building is then, and in which grid."""
    state = {**frame, "legs": [[list(bays) for bays in leg] for leg in frame["legs"]], "storeys": list(frame["storeys"])}
    for kind, leg, bay, length in frame["changes"]:
        state = {**state, "legs": [[list(bays) for bays in one] for one in state["legs"]], "storeys": list(state["storeys"])}
        order = (leg, 1 - leg)
        if kind == "storey":
            state["storeys"][bay] = length
        elif kind == "longer":  # and the other leg goes along
            state["origin"] = [state["origin"][0] + length - state["legs"][0][0][bay], 0]
            state["legs"][0][0][bay] = length
        else:
            state["legs"][leg][kind[0] == "w"][bay] = length
            order = (leg,)
        for one in order:
            yield state, one


def changed(frame):
    for state, _ in steps(frame):
        frame = {**state, "changes": []}
    return frame


def grid(state, leg, button):
    number = "%.10g"
    values = {"%scoord" % axis: " ".join(["0", *(number % bay for bay in bays)]) for axis, bays in zip("xyz", (*state["legs"][leg], state["storeys"]))}
    if leg == 0 or button == "grid_modify":
        values.update({axis + "0": number % at for axis, at in zip("xy", state["origin"] if leg else (0, 0))})
    return [*('set %s dia_grid_%s "%s"' % (GRID, field, value) for field, value in values.items()), "set %s chkbutMagnetic_1 1" % GRID,
            'answer "New coordinates" 1', "push %s %s" % (GRID, button)]


def plane(*points):
    return ["action WorkPlaneByThreePoints", *("keyin !%.4f,%.4f,0" % point for point in points)]


def drawn(frame):
    """Lines that draw the empty grids, and lines for each member."""
    plan = Plan(frame)
    begin = ["action SelectAll", "action CreateGrid", *grid(frame, 0, "grid_modify"),
             *plane(plan.inModel(1, 0, 0), plan.inModel(1, 1000, 0), plan.inModel(1, 0, 1000)),
             *grid(frame, 1, "grid_create"), *plane((0, 0), (1000, 0), (0, 1000)), "action FitWorkArea", "view3d 0 90"]
    return begin, [drawnMember(plan, member) for member in frame["members"]]


KINDS = {"OUTER WALL": ("diaConcretePanel", "ConcretePanelProperties", "CreateConcretePanel"), "FLOOR": ("diaConcreteSlab", "ConcreteSlabProperties", "CreateConcreteSlab"),
         "FOOTING": ("diaConcreteStripFooting", "StripFootingProperties", "CreateStripFooting"), "BEAM": ("part_attrib", "PartProperties", "CreateBeam"),
         "COLUMN": ("column_attrib", "ColumnProperties", "CreateColumn")}
KINDS["INNER WALL"] = KINDS["OUTER WALL"]


def drawnMember(plan, member):
    dialog, action, create = KINDS[member["name"]]
    low, high = plan.levels[member["low"]], plan.levels[member["high"]]
    points = [(*plan.at(place), low) for place in member["places"]]
    profile = {"FLOOR": "220", "BEAM": "IPE300", "COLUMN": "HEB200", "FOOTING": "400*800"}.get(member["name"], "%d*240" % (high - low - 220))
    values = {"name": member["name"], "profile": profile}
    if member["name"] == "COLUMN":
        values.update(bottom="%g" % low, top="%g" % high)
    elif member["name"] == "FLOOR":
        values.update(position_depth="Behind")
        points.append(points[0])
    elif member["name"] != "BEAM":
        points.append(points[-1])
    return ["action " + action, *('set %s %s "%s"' % (dialog, *value) for value in values.items()), "push %s ok" % dialog, "action " + create,
            *("keyin !%.4f,%.4f,%.4f" % point for point in points), "action Interrupt"]


def typed(frame):
    """Lines for each change, as it is typed into the one grid and then into the other."""
    now = [frame, frame]
    for state, leg in steps(frame):
        plan = Plan(now[leg])
        end = plan.inModel(leg, *((-1500, 0) if leg == 0 else (sum(now[leg]["legs"][leg][0]) + 1500, 0)))
        now[leg] = state
        yield ['pick "View_02 window_1" %.4f %.4f 0' % end, "push %s grid_get" % GRID, *grid(state, leg, "grid_modify")]
