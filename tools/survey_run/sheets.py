"""What a reader sees on the open drawing: its views with their size, place and scale, and the texts in them."""
import ctypes
import itertools
import math
import re
import struct

KINDS = {"DIMENSION": "figure", "MARK": "mark", "TEXT": "text", "GRID_LINE": "grid line", "WELD": "weld", "SECTION_MARK": "letter",
         "DRAWING_PART": "part"}


def objects_in(program, view):
    page, found, has_more = ctypes.create_string_buffer(4260), [], 1
    struct.pack_into("i", page, 4020, view)
    while has_more:
        struct.pack_into("5i", page, 0, 0, 0, 2, 1, len(found))
        if not program.library.dotGrExportEnumeratorHandler(page):
            return found
        has_more, count = struct.unpack_from("2i", page)
        found += struct.unpack_from("%di" % count, page, 20)
    return found


def view_of(program, id):
    record = ctypes.create_string_buffer(1440)
    struct.pack_into("i", record, 0, id)
    struct.pack_into("i", record, 220, 3)
    program.library.dotGrExportViewHandler(record)
    read = lambda form, at: struct.unpack_from(form, record, at)
    place, frame, axes = read("3d", 312), read("5d", 752), read("9d", 792)
    return {"id": id, "drawing": read("i", 72)[0], "place": place, "front": read("d", 280)[0], "name": record[936:1436].split(b"\0")[0].decode(), "scale": read("d", 336 + 80)[0],
            "at": [place[0] + frame[0], place[1] + frame[1]], "size": frame[3:5], "origin": axes[:3], "x": axes[3:6], "y": axes[6:9]}


def dimensions(program, view):
    """Of a view: straight ones with their ends and the direction that they measure, the others with three points. All in the view's axes."""
    found = []
    for id in dict.fromkeys(objects_in(program, view["id"])):
        for kind, size, at in (("Straight", 1128, 976), ("Angle", 688, 608), ("Radius", 680, 600)):
            record = ctypes.create_string_buffer(size)
            struct.pack_into("i", record, 0, id)
            struct.pack_into("i", record, 72, view["drawing"])
            struct.pack_into("i", record, 220, 3)
            if getattr(program.library, "dotGrExport%sDimensionHandler" % kind)(record):
                a, b, c = (struct.unpack_from("3d", record, at + skip) for skip in ((0, 104, 128) if kind == "Straight" else (0, 24, 48)))
                if kind == "Straight":
                    text = record[1000:1080].split(b"\0")[0].decode()
                    found.append({"kind": kind, "text": text, "along": (-a[1], a[0]), "ends": (b[:2], c[:2])})
                else:
                    found.append({"kind": kind, "points": (a[:2], b[:2], c[:2])})
                break
    return found


def read(program):
    """Answers the views. Each has its texts by kind: [[text, x, y] …], on paper."""
    rows = [re.match(r"(\w+)\s+(\d+)\s+(-?[\d.]+)\s+(-?[\d.]+)  (.*)", line) for line in program.do("drawing").splitlines()[1:]]
    objects = {int(row[2]): (row[1], [" ".join(row[5].split()), float(row[3]), float(row[4])]) for row in rows if row}
    views = []
    for id, (kind, label) in objects.items():
        if kind != "DRAWING_VIEWS":
            continue
        view = {**view_of(program, id), "label": label[0], **{kind: [] for kind in KINDS.values()}}
        for other in dict.fromkeys(objects_in(program, id)):
            kind, text = objects.get(other, ("", None))
            if kind in KINDS:
                view[KINDS[kind]].append(text)
        views.append(view)
    return views


def entities(path):
    """Of a DXF file: the kind of each, its fields in their order, and the same by their codes."""
    rows = [line.strip() for line in open(path, errors="replace")]
    pairs = list(zip(rows[::2], rows[1::2]))
    starts = [i for i, (code, _) in enumerate(pairs) if code == "0"]
    for start, end in zip(starts, starts[1:]):
        fields = pairs[start + 1:end]
        yield pairs[start][1], fields, dict(fields)


def read_file(path):
    """Of a DXF file: the texts of the drawing as boxes on paper, [text, corners], and how long the lines of parts are in all."""
    return texts_in(path, lambda layer: layer != "Drawing sheet"), sum(math.dist(a, b) for a, b in lines_of_parts(path))


def texts_in(path, is_wanted):  # by their layers
    return [[values["1"], corners_of(values)] for kind, _, values in entities(path)
            if kind == "TEXT" and is_wanted(values["8"]) and values["1"].strip()]


def lines_of_parts(path):
    """Their ends on paper. Lines that go on in each other are one."""
    lines = []
    for kind, fields, values in entities(path):
        if values.get("8") == "Part" and kind in ("LINE", "LWPOLYLINE"):
            x, y = ([float(value) for code, value in fields if code in codes] for codes in (("10", "11"), ("20", "21")))
            lines += itertools.pairwise(zip(x, y))
    return lines


def corners_of(values, letter=0.6):  # of a text without its margins
    x, y, high, angle = (float(values.get(code, 0)) for code in ("10", "20", "40", "50"))
    wide = letter * high * float(values.get("41", 1)) * len(values["1"].strip())
    along = math.cos(math.radians(angle)), math.sin(math.radians(angle))
    return [(x + a * along[0] - b * along[1], y + a * along[1] + b * along[0]) for a, b in
            ((0, 0.1 * high), (wide, 0.1 * high), (wide, 0.9 * high), (0, 0.9 * high))]


def lie_on_each_other(one, other):
    """Two rectangles, maybe askew."""
    for ring in (one, other):
        for a, b in zip(ring[:2], ring[1:3]):
            axis = (b[0] - a[0], b[1] - a[1])
            spans = [[p[0] * axis[0] + p[1] * axis[1] for p in corners] for corners in (one, other)]
            if max(spans[0]) <= min(spans[1]) or max(spans[1]) <= min(spans[0]):
                return False
    return True


def collisions(texts):
    return [(one[0], other[0]) for one, other in itertools.combinations(texts, 2) if lie_on_each_other(one[1], other[1])]
