"""The program as a library in this process: plays lines of scripts and tells what the model holds."""
import ctypes
import os
import re
import struct
from ctypes import POINTER, byref, c_char_p, c_double, c_int, c_int32, c_void_p

from solids import Solid, cross, unit

PARTS, BOLTS, BARS, CUTS, POURS = (1, 2, 3, 52), (15, 16, 17), (10, 11, 12, 13, 44, 45), (4,), (47,)  # kinds of objects, as the programming interface numbers them
Print = ctypes.CFUNCTYPE(None, c_char_p)


class Strings(ctypes.Structure):
    _fields_ = [("count", c_int), ("items", POINTER(c_char_p))]


class Program:
    def __init__(self, folder, environment=""):  # the run folder of a build; a piece of the environment's name
        self.log = []
        self.told = ""
        self.print = Print(self._hear)
        self.library = library = ctypes.CDLL(folder + "/bin/libvorskgirdex_application.so")
        self.c = ctypes.CDLL(None)
        self.c.free.argtypes = [c_void_p]
        library.vgDoLogin.argtypes = [c_char_p, c_char_p, c_char_p]
        library.applUseChosenLanguage()
        library.application_init(0, (c_char_p * 1)())
        names, paths = Strings(), Strings()
        library.vgGetAvailableEnvironments(byref(names), byref(paths), None)
        chosen = next(i for i in range(names.count) if environment.encode() in names.items[i])
        library.vgDoLogin(paths.items[chosen], b"", None)

    def _hear(self, text):
        self.told += text.decode(errors="replace")

    def do(self, line):
        """Plays a line of a script. Answers what a user would read, after "!" when it could not be done."""
        self.log.append(line)
        self.told = ""
        done = self.library.vgRunScriptLine(line.encode(), self.print)
        return self.told if done else "!" + self.told

    def ids(self, types, of=0, children=0, kind=3):  # all of these types; or of an object its 2 bolts, 3 welds; kind 5: its connections
        found, start = [], 0
        while True:
            record = ctypes.create_string_buffer(38280)
            struct.pack_into("5i", record, 0, 0, 0, kind if of else 7, children, start)
            struct.pack_into("%di" % len(types), record, 36020, *types)
            struct.pack_into("i", record, 38020, of)
            if not self.library.dotExportEnumerateObjects(record):
                return found
            more, count = struct.unpack_from("2i", record)
            found += [struct.unpack_from("i", record, 20 + 72 * i)[0] for i in range(count)]
            start += count
            if not more or not count:
                return found

    def value(self, id, name, kind=1):  # 0 whole number, 1 number, 2 text
        record = ctypes.create_string_buffer(1848)
        record[0:len(name)] = name.encode()
        struct.pack_into("3i", record, 800, kind, 1, id)
        struct.pack_into("i", record, 884, 1)
        if not self.library.dotExportGetProperties(record):
            return "" if kind == 2 else 0
        if kind == 2:
            return record[1048:1128].split(b"\0")[0].decode()
        return struct.unpack_from("i" if kind == 0 else "d", record, 928 if kind == 0 else 968)[0]

    def solid(self, id, content=2):  # 2 as it is, 6 without bolt holes
        points, normals, index = POINTER(c_double)(), POINTER(c_double)(), POINTER(c_int32)()
        counts = [c_int32() for _ in range(3)]
        self.library.dotExportGetSolid2(id, content, 0, 0, 0, 6, byref(points), byref(counts[0]), byref(normals), byref(counts[1]),
                                        byref(index), byref(counts[2]))
        if not points:
            return None
        count = counts[0].value
        p = [tuple(points[3 * i:3 * i + 3]) for i in range(count)]
        starts = index[:counts[2].value] + [count]
        faces = []
        for i, start in enumerate(starts[:-1]):
            if start == starts[i + 1] and i + 2 < len(starts):  # a face begins where its first loop does
                faces.append((unit(tuple(normals[3 * len(faces):3 * len(faces) + 3])), []))
            else:
                faces[-1][1].append(p[start:starts[i + 1]])
        for memory in (points, normals, index):
            self.c.free(ctypes.cast(memory, c_void_p))
        return Solid([face for face in faces if face[1]])

    def system(self, id):
        """Three directions: along a part, up its section, and square to both; of bolts the last is their axis."""
        p = (c_double * 9)()
        self.library.dotExportGetCoordinateSystem(byref(c_int32(id)), p)
        x, y = (unit(tuple(p[k + i] - p[i] for i in range(3))) for k in (3, 6))
        return x, y, unit(cross(x, y))

    def bolts(self, id):
        record = ctypes.create_string_buffer(3480)
        struct.pack_into("i", record, 0, id)
        struct.pack_into("i", record, 72, 15)
        self.library.dotExportSelectBoltGroup(ctypes.create_string_buffer(1632), record)
        read = lambda form, at: struct.unpack_from(form, record, at)
        count = read("i", 1064)[0]
        columns = [read("%dd" % count, 1072 + 800 * k) for k in range(3)]
        others = read("i", 612)[0]
        parts = [read("i", 468)[0], read("i", 540)[0], *read("%di" % others, 616)]
        return {"id": id, "size": read("d", 168)[0], "hole": read("d", 168)[0] + read("d", 296)[0], "at": list(zip(*columns)),
                "parts": list(dict.fromkeys(parts)), "axis": self.system(id)[2], "has bolts": read("i", 444)[0],
                "length": self.value(id, "LENGTH"), "standard": record[176:256].split(b"\0")[0].decode()}

    def bars(self, id):
        """Of reinforcement, each with the points of its axis, its radii at the corners between them, and its diameter."""
        page, found, has_more = ctypes.create_string_buffer(43664), [], 1
        struct.pack_into("i", page, 0, id)
        while has_more:
            if not self.library.dotExportSelectRebarGeometries(page):
                return found
            first, last, has_more = struct.unpack_from("3i", page, 72)
            at = 0
            for slot in range(last - first + 1):
                count = struct.unpack_from("i", page, 92 + 4 * slot)[0]
                points = [struct.unpack_from("3d", page, 4056 + 24 * (at + i)) for i in range(count)]
                found.append((points, struct.unpack_from("%dd" % (count - 2), page, 27816 + 8 * at), struct.unpack_from("d", page, 35736 + 8 * slot)[0]))
                at += count
        return found


def nc_files(folder):
    """The quantity and the holes (face, x, y, diameter) of each file, by the mark in its header."""
    files = {}
    for name in os.listdir(folder) if os.path.isdir(folder) else []:
        lines = open(os.path.join(folder, name), errors="replace").read().splitlines()
        head = [line.strip() for line in lines if not line.startswith("**")]
        holes, block = [], ""
        for line in lines:
            if re.match(r"[A-Z]{2}\s*$", line):
                block = line[:2]
            elif block == "BO" and (found := re.match(r"\s+([vouh])\s+(-?[\d.]+)[a-z]?\s+(-?[\d.]+)\s+([\d.]+)", line)):
                holes.append((found[1], *map(float, found.groups()[1:])))
        files[head[4]] = {"count": int(head[6]), "holes": holes}
    return files
