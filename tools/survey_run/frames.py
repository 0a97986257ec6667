"""Random but plausible steel frames, as lists of members and one late change, and the lines of a script that draw them."""
import csv
import math
import os

SOURCE = os.path.join(os.path.dirname(__file__), "../../data/catalogs/source/")


def read_sections():
    """Height, width and kg/m by name. Tables of tubes have no weight: it follows from their walls."""
    sections = {}
    for table in ("hea", "heb", "ipe", "upe", "l", "shs", "rhs", "chs"):
        for row in csv.DictReader(open(SOURCE + table + ".csv"), delimiter=";"):
            height = float(row.get("HEIGHT") or row["DIAMETER"])
            width = float(row.get("WIDTH") or height)
            sections[row["name"]] = (height, width, float(row.get("kg/m") or 0))
    for size, wall, flange in ((60, 6, 6), (80, 8, 9), (100, 8, 10), (140, 10, 12)):
        sections["T%d-%d-%d*%d" % (size, wall, flange, size)] = (size, size, (size * flange + (size - flange) * wall) * 7.85e-3)
    for size in (12, 16, 20, 24, 30):
        sections["D%d" % size] = (size, size, size * size * math.pi / 4 * 7.85e-3)
    return sections


SECTIONS = read_sections()


class Frame:
    """Draws in axes of its own, which lie turned and skew in the model."""

    def __init__(self, dice):
        self.dice = dice
        self.members = []
        self.overhangs = False  # at its ends, so that the next bay can't follow at once
        self.turn = dice.choice((0, 0, 0, 90, 30, 17.5, -45))
        self.skew = dice.choice((0, 0, 0, 0, 10, -20))

    def at(self, u, v, z):
        lean, turn = math.radians(self.skew), math.radians(self.turn)
        u, v = u + v * math.sin(lean), v * math.cos(lean)
        return (round(u * math.cos(turn) - v * math.sin(turn), 3), round(u * math.sin(turn) + v * math.cos(turn), 3), round(z, 3))

    def over(self, *lengths):
        past = self.dice.choice(lengths)
        self.overhangs |= past > 0
        return past

    def pick(self, families, low, high):
        """A section whose height lies between these."""
        return self.dice.choice([name for name, size in SECTIONS.items() if name.startswith(families) and low <= size[0] <= high
                                 and (size[2] or size[0] > 40)])

    def beam(self, name, profile, a, b, rotation="Top", turned=0.0, plane="Middle", depth="Middle"):
        self.members.append({"name": name, "profile": profile, "a": self.at(*a), "b": self.at(*b), "rotation": rotation,
                             "turned": turned, "plane": plane, "depth": depth})

    def column(self, profile, u, v, low, high, quarter=False, name="COLUMN"):
        self.members.append({"name": name, "profile": profile, "a": self.at(u, v, low), "b": self.at(u, v, high),
                             "rotation": "Top" if quarter else "Front", "turned": float(self.turn), "plane": "Middle", "depth": "Middle"})

    def brace(self, a, b, size=1.0):
        """Beside its axis where it is an angle: so its flat leg lies in the plane of the gusset."""
        profile = self.pick(self.dice.choice((("D",), ("L",), ("CHS",), ("SHS",), ("T",))), 12, 100 * size)
        self.beam("BRACE", profile, a, b, self.dice.choice(("Front", "Top")) if profile[0] in "LT" else "Front")


def hall(f):
    d, f.skew = f.dice, 0  # purlins can't lie flat on rafters that are skew to them
    span, height, bay = d.randrange(8, 25) * 1000, d.randrange(35, 80) * 100, d.choice((5000, 6000, 4750))
    rise = d.uniform(2, d.choice((8, 20, 45)))
    slope = math.tan(math.radians(rise))
    post = f.pick(d.choice((("HEA", "HEB"), ("IPE",), ("SHS", "RHS"), ("CHS",))), 160, 450)
    rafter = f.pick(("IPE", "HEA", "HEB"), 160, 500)
    over = SECTIONS[rafter][0] / 2 / math.cos(math.radians(rise))
    on_top, quarter, two = d.random() < 0.3, d.random() < 0.25, d.random() < 0.7
    purlin, eaves = f.pick(("IPE", "UPE", "HEA", "RHS"), 80, 200), f.pick(("IPE", "HEA", "SHS", "UPE"), 100, 240)
    frames = d.choice((2, 2, 3))
    f.length = (frames - 1) * bay
    for i in range(frames):
        v = i * bay
        ends = (height, height) if two else (height, height + span * slope)
        for u, top in zip((0, span), ends):
            f.column(post, u, v, 0, top + (-over if on_top else over + 20), quarter)
        if two:
            ridge = height + span / 2 * slope
            f.beam("RAFTER", rafter, (0, v, height), (span / 2, v, ridge))
            f.beam("RAFTER", rafter, (span / 2, v, ridge), (span, v, height))
        else:
            f.beam("RAFTER", rafter, (0, v, height), (span, v, height + span * slope))
    if not on_top:
        for i in range(frames - 1):
            f.beam("EAVES", eaves, (0, i * bay, height - 400), (0, i * bay + bay, height - 400))
    lift = (SECTIONS[rafter][0] + SECTIONS[purlin][0]) / 2
    for part in (0.15, 0.35) if d.random() < 0.7 else ():
        u, angle = span * part, math.radians(rise)
        past = f.over(0, 150, 600)
        f.beam("PURLIN", purlin, (u - lift * math.sin(angle), -past, height + u * slope + lift * math.cos(angle)),
               (u - lift * math.sin(angle), (frames - 1) * bay + past, height + u * slope + lift * math.cos(angle)), "Top", -rise)
    if d.random() < 0.6:
        f.brace((0, 0, 300), (0, bay, height - 700))
    if d.random() < 0.3:  # a post in the gable
        u = round(span * 0.25)
        f.column(f.pick(("IPE", "HEA", "SHS"), 100, 240), u, 0, 0, height + u * slope - over, d.random() < 0.5, "POST")
    if d.random() < 0.3:  # rails along the wall
        rail = f.pick(("UPE", "IPE", "RHS", "L"), 80, 180)
        u = -(SECTIONS[post][1 if quarter else 0] + SECTIONS[rail][1]) / 2
        for z in (1100, 2300):
            f.beam("RAIL", rail, (u, -200, z), (u, (frames - 1) * bay + 200, z))
        f.overhangs = True
    if d.random() < 0.3:
        f.beam("BRACE", f.pick(("D", "CHS"), 16, 90), (0, 0, height), (span * 0.3, bay, height + span * 0.3 * slope), "Front")


def storeys(f):
    d = f.dice
    us, vs = [0, d.randrange(40, 90) * 100], [0, d.randrange(40, 75) * 100]
    if d.random() < 0.5:
        us.append(us[-1] + d.randrange(35, 80) * 100)
    post, quarter = f.pick(d.choice((("HEA", "HEB"), ("SHS",), ("CHS",), ("RHS",))), 120, 400), d.random() < 0.4
    girder, joist = f.pick(("IPE", "HEA", "HEB", "UPE"), 160, 450), f.pick(("IPE", "HEA", "UPE", "RHS"), 100, 360)
    f.length = vs[-1]
    levels = [3600] if d.random() < 0.6 else [3300, 6900]
    reach = d.choice((0, 0, 1200))
    for u in us:
        for v in vs:
            f.column(post, u, v, 0, levels[-1] + d.choice((0, 150)), quarter)
            if d.random() < 0.15:
                f.column(f.pick(("HEA", "HEB"), 120, 260), u, v, f.members[-1]["b"][2], levels[-1] + 3000)
    how = d.choice(("flush", "on top", "hanging"))
    for z in levels:
        for v in vs:
            for a, b in zip(us, us[1:]):
                f.beam("GIRDER", girder, (a, v, z), (b, v, z), depth="Behind")
            if reach:
                f.beam("ARM", girder, (us[-1], v, z), (us[-1] + reach, v, z), depth="Behind")
        for a, b in zip(us, us[1:]):
            for part in d.choice(((0.5,), (0.33, 0.67))):
                u = round(a + (b - a) * part)
                low = {"flush": z, "on top": z + SECTIONS[joist][0], "hanging": z - SECTIONS[girder][0]}[how]
                past = 0 if how == "flush" else f.over(0, 200)
                f.beam("JOIST", joist, (u, vs[0] - past, low), (u, vs[1] + past, low), depth="Behind")
        for u in us:
            f.beam("TIE", joist, (u, vs[0], z), (u, vs[1], z), depth="Behind")
    if d.random() < 0.6:
        f.brace((us[0], vs[0], 250), (us[0], vs[1], levels[0] - 450))


def truss(f):
    d = f.dice
    panels, panel, high = d.choice((2, 4)), d.randrange(12, 26) * 100, d.randrange(8, 20) * 100
    chord, web = f.pick(("SHS", "RHS", "CHS"), 80, 200), f.pick(("SHS", "CHS"), 42, 80)
    fall, f.length = d.choice((0, 0, 0.05, 0.2)), 4000
    length = panels * panel
    top = lambda u: high + fall * u
    f.beam("CHORD", chord, (0, 0, 5000), (length, 0, 5000))
    f.beam("CHORD", chord, (0, 0, 5000 + top(0)), (length, 0, 5000 + top(length)))
    for i in range(panels + 1):
        f.column(web, i * panel, 0, 5000, 5000 + top(i * panel), name="POST")
        if i < panels:
            low, up = (i, i + 1) if i < panels / 2 else (i + 1, i)
            f.beam("DIAGONAL", web, (low * panel, 0, 5000), (up * panel, 0, 5000 + top(up * panel)))


def rack(f):
    d = f.dice
    wide, bay, levels = d.randrange(20, 60) * 100, d.randrange(40, 70) * 100, (3000, 4800)[:d.choice((1, 2))]
    post, quarter = f.pick(("HEA", "HEB", "SHS"), 140, 300), d.random() < 0.5
    cross, along = f.pick(("HEA", "IPE", "UPE"), 120, 300), f.pick(("IPE", "UPE", "HEA", "L"), 80, 240)
    lean, f.length = d.choice((0, 0, 0, 300)), bay
    for v in (0, bay):
        for u, way in ((0, 1), (wide, -1)):
            if lean:
                f.beam("COLUMN", post, (u, v, 0), (u + way * lean, v, levels[-1] + 200), "Front")
            else:
                f.column(post, u, v, 0, levels[-1] + 200, quarter)
        for z in levels:
            inwards = lean * z / (levels[-1] + 200)
            past = d.choice((0, 0, 800)) if not lean else 0
            f.beam("CROSS BEAM", cross, (inwards, v, z), (wide - inwards, v, z))
            if past:
                f.beam("ARM", cross, (wide, v, z), (wide + past, v, z))
    for z in levels:
        lift = (SECTIONS[cross][0] + SECTIONS[along][0]) / 2
        past = f.over(0, 200)
        for u in (wide * 0.3, wide * 0.7):
            f.beam("STRINGER", along, (round(u), -past, z + lift), (round(u), bay + past, z + lift))
    if not lean:
        f.beam("TIE", along if along[0] != "L" else "IPE160", (0, 0, 2200), (0, bay, 2200))
        f.brace((0, 0, 200), (0, bay, 2000))


def canopy(f):
    d, f.skew = f.dice, 0
    out, bay, high = d.randrange(15, 45) * 100, d.randrange(30, 60) * 100, d.randrange(28, 45) * 100
    rise, f.length = d.uniform(-10, 25), bay
    post, arm = f.pick(("HEA", "HEB", "SHS", "CHS", "IPE"), 120, 300), f.pick(("IPE", "HEA", "RHS"), 100, 240)
    purlin = f.pick(("UPE", "IPE", "RHS"), 80, 140)
    slope, angle = math.tan(math.radians(rise)), math.radians(rise)
    lift = (SECTIONS[arm][0] + SECTIONS[purlin][0]) / 2
    for v in (0, bay):
        f.column(post, 0, v, 0, high + 900)
        f.beam("ARM", arm, (0, v, high), (out, v, high + out * slope))
    for part in (0.5, 0.95):
        u, past = out * part, f.over(0, 300)
        f.beam("PURLIN", purlin, (u - lift * math.sin(angle), -past, high + u * slope + lift * math.cos(angle)),
               (u - lift * math.sin(angle), bay + past, high + u * slope + lift * math.cos(angle)), "Top", -rise)


CARRIERS = ("RAFTER", "PURLIN", "ARM", "CROSS BEAM", "STRINGER", "GIRDER", "JOIST")


def make_odd(f, member):
    """What architects and old drawings ask for: another size, an axis that is off, a member on its side."""
    d, profile = f.dice, member["profile"]
    height = SECTIONS[profile][0]
    how = d.choice(("size", "family", "eccentric", "lower", "side"))
    if member["name"] in CARRIERS and how in ("size", "family", "side"):
        return  # what lies on it would stand in it
    if how == "size":
        member["profile"] = f.pick(profile.rstrip("0123456789.*-"), height * 0.5, height * 1.8)
    elif how == "family" and member["name"] != "BRACE":
        member["profile"] = f.pick(("HEA", "HEB", "IPE", "UPE", "SHS", "RHS", "CHS"), height * 0.7, height * 1.4)
    elif how == "eccentric":
        member["plane"] = d.choice(("Left", "Right"))
    elif how == "lower" and member["name"] not in ("COLUMN", "BRACE", *CARRIERS):
        drop = d.choice((-45, -10, 15, 60))
        member["a"], member["b"] = ((p[0], p[1], p[2] + drop) for p in (member["a"], member["b"]))
    elif how == "side":
        member["turned"] += d.choice((90, 180, 270, 5))


def node(f):
    """One column or girder, and what meets it from anywhere: the quickest way to odd corners."""
    d, f.skew, f.length = f.dice, 0, 9000
    any_of = ("HEA", "HEB", "IPE", "UPE", "SHS", "RHS", "CHS")
    if d.random() < 0.6:
        post = f.pick(any_of, 100, 500)
        if d.random() < 0.25:
            f.beam("COLUMN", post, (0, 0, 0), (d.choice((0, 300, 900)), d.choice((0, 200)), 5000), d.choice(("Front", "Top")))
        else:
            f.column(post, 0, 0, 0, d.choice((5000, 3100, 3000 + SECTIONS[post][0])), d.random() < 0.5)
        middle, ways = (0, 0, 3000), d.choice(((0, 90, 180, 270), (0, 90), (0, 180), (30, 150), (0, 45)))
        if not f.members[0]["a"][:2] == f.members[0]["b"][:2]:
            middle = tuple(0.6 * c for c in f.members[0]["b"])
    else:
        rise = d.choice((0, 0, 400))
        f.beam("GIRDER", f.pick(any_of, 140, 600), (0, -2500, 3000), (0, 2500, 3000 + rise), "Top", d.choice((0, 0, 0, 180)))
        middle, ways = (0, 0, 3000 + rise / 2), d.choice(((0,), (0, 180), (30,), (-20, 160), (60, 180)))
    size = d.choice((100, 160, 240, 360))
    for way in ways:
        angle, rise = math.radians(way), d.choice((0, 0, 0, 0, 120, 600, -900))
        level = middle[2] + d.choice((0, 0, 0, -70, 35, 140))
        back = d.choice((0, 0, SECTIONS[f.members[0]["profile"]][1] / 2))  # drawn to its face
        start = (middle[0] + back * math.cos(angle), middle[1] + back * math.sin(angle), level)
        end = (middle[0] + 3000 * math.cos(angle), middle[1] + 3000 * math.sin(angle), level + rise)
        f.beam("JOIST", f.pick(any_of, size * 0.7, size * 1.5), start, end, "Top", d.choice((0, 0, 0, 180)),
               depth=d.choice(("Middle", "Middle", "Behind")))
    if d.random() < 0.4:
        angle = math.radians(d.choice(ways))
        x, y, z = middle
        f.brace((x, y, z - 2600), (x + 2700 * math.cos(angle), y + 2700 * math.sin(angle), z))


KINDS = (hall, storeys, truss, rack, canopy, node, node, node, node, node)


def draw(dice):
    """A building: its members, by which a smaller one is made as well, and what the customer changes late."""
    frame = Frame(dice)
    kind = dice.choice(KINDS)
    kind(frame)
    for _ in range(dice.choice((0, 1, 1, 2))):
        make_odd(frame, dice.choice(frame.members))
    for number, member in enumerate(frame.members):
        member["number"] = number
    lines = [0]  # of the grid, which takes along what lies on it
    if frame.turn == frame.skew == 0:
        lines = sorted({round(member[end][0], 3) for member in frame.members for end in "ab"})
    changes = [change_of(frame, lines) for _ in range(dice.choice((1, 1, 2)))]
    if len(changes) > 1 and changes[0][0] == "delete":
        changes.pop()
    return {"kind": kind.__name__, "members": frame.members, "lines": lines, "changes": changes}


def change_of(frame, lines):
    """Late wishes: each with the numbers of the members that it needs."""
    dice, member = frame.dice, frame.dice.choice(frame.members)
    profile, number = member["profile"], [member["number"]]
    height = SECTIONS[profile][0]
    other = frame.pick(profile.rstrip("0123456789.*-") or "HEA", height * 0.6, height * 1.6)
    apart = 9000 if frame.overhangs else dice.choice((0, 0, 9000))  # 0: the next bay, which shares columns with this one
    return dice.choice((["profile", number, other], ["delete", number], ["copy", [], *frame.at(0, frame.length + apart, 0), apart],
                        ["mirror", []], ["move", number, dice.choice(("dx", "dy", "dz")), dice.choice((-300, 150, 500))],
                        ["line", [], len(lines) - 1, dice.choice((-400, 250, 1000))], ["turn", number]))


ACTIONS = {"column_attrib": "ColumnProperties", "part_attrib": "PartProperties"}


def dialog_of(member):
    upright = member["a"][:2] == member["b"][:2] and member["name"] in ("COLUMN", "POST")
    return "column_attrib" if upright else "part_attrib"


def lines_of(member, state):
    """The script that draws a member. The dialog remembers what it was told last, so that only news are typed."""
    a, b, dialog = tuple(member["a"]), tuple(member["b"]), dialog_of(member)
    upright = dialog == "column_attrib"
    plane, depth = ("position_vert", "position_horiz") if upright else ("position_plane", "position_depth")
    values = {"name": '"%s"' % member["name"], "profile": member["profile"], "rotation": member["rotation"],
              "value_rotation": "%g" % member["turned"], plane: member["plane"], depth: member["depth"]}
    if upright:
        values.update(bottom="%.10g" % a[2], top="%.10g" % b[2])
    lines = ["set %s %s %s" % (dialog, field, value) for field, value in values.items() if state.get((dialog, field)) != value]
    state.update({(dialog, field): value for field, value in values.items()})
    if lines:
        lines = ["action " + ACTIONS[dialog], *lines, "push %s ok" % dialog]
    points = ["keyin !%.10g,%.10g,0" % a[:2]] if upright else ["keyin !%.10g,%.10g,%.10g" % p for p in (a, b)]
    return [*lines, "action " + ("CreateColumn" if upright else "CreateBeam"), *points, "action Interrupt"]
