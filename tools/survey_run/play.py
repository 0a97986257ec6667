"""One building, told on standard input: plays it in the program and writes its failures and its script as JSON. Started by tools/survey."""
import difflib
import itertools
import json
import os
import re
import sys

import rules
from frames import ACTIONS, dialog_of, lines_of
from program import PARTS, Program, nc_files

GRID = "dia_grid_dialog"
CONNECT = ("action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close")


class Play:
    def __init__(self, program):
        self.program = program
        self.failures = {}
        self.told = ""  # what the user reads while parts are connected

    def fail(self, what, where=""):
        self.failures.setdefault(what, str(where))

    def do(self, *lines):
        told = ""
        for line in lines:
            told += self.program.do(line)
            if told.startswith("!"):
                raise RuntimeError(line + ": " + re.sub(r"\d+", "N", told.strip("!\n").splitlines()[-1]))
        return told

    def report(self, folder, name):
        path = os.path.join(folder, name + ".qzr")
        overwrites = ["answer Message 1"] if os.path.exists(path) else []
        self.do("action CreateReport", "set qz_report_dialog show_report 0", "select qz_report_dialog qz_report_list " + name,
                *overwrites, "push qz_report_dialog create_all", "push qz_report_dialog close")
        return open(path, errors="replace").read()

    def tell(self, *lines):
        """The same for what may be done in part. What isn't is named; then a script has to expect that."""
        for line in lines:
            told = self.program.do(line)
            self.told += told
            if told.startswith("!"):
                self.program.log.insert(-1, 'expect "%s"' % told.splitlines()[1].strip()[:30])

    def connect(self):
        self.tell(*CONNECT, "action NumberModified")

    def check(self, folder, when):
        self.tell("action SelectAll", "action ClashCheckManager", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0",
                  "push diaNCFilesDialog create", "push diaNCFilesDialog close")
        model = rules.Model(self.program)
        named = model.named(self.program) | {int(id) for id in re.findall(r"[A-Z] (\d+)\b", self.told)}
        more = re.findall(r"([A-Z][A-Z ]+) \d+, …", self.told)  # and others that are called so
        named |= {id for id, part in model.parts.items() if part["name"] in more}
        files = nc_files(os.path.join(folder, "DSTV_Profiles"))
        lists = [self.report(folder, name) for name in ("part_list", "bolt_list")]
        are_all_written = "could not be written to NC files" not in self.told
        found = [*(rule(model, named) for rule in rules.RULES), rules.nc_holes(model, named, files),
                 rules.counts(model, files, are_all_written, *lists)]
        for what, where in itertools.chain(*found):
            if what not in self.failures:
                self.fail(what + when, where)
        return model

    def grid(self, lines, *more):
        gaps = " ".join("%.10g" % (b - a) for a, b in zip([0, *lines], lines))
        self.do("action SelectAll", "action CreateGrid", *more, 'set %s dia_grid_xcoord "%s"' % (GRID, gaps))
        self.tell('answer "New coordinates" 1', "push %s grid_modify" % GRID, "push %s grid_close" % GRID)

    def modify(self, member, *values):
        dialog = dialog_of(member)
        self.tell("action " + ACTIONS[dialog], "push %s get" % dialog, *("set %s %s" % (dialog, value) for value in values),
                  "push %s modify" % dialog, "push %s cancel" % dialog)

    def change(self, change, members, lines):
        kind, numbers, *values = change
        member = members[numbers[0]] if numbers else None
        if member:
            self.do("objects %d" % member["id"])
        if kind == "profile":
            self.modify(member, "profile " + values[0])
        elif kind == "turn":
            self.modify(member, "rotation Top", "value_rotation 90")
        elif kind == "delete":
            self.tell("action DeleteSelected")
        elif kind == "line":
            lines[values[0]:] = [line + values[1] for line in lines[values[0]:]]
            self.grid(lines, "push %s grid_get" % GRID)
        elif kind == "move":
            self.tell("action MoveTranslate", "push Move dia_move_clear", "set Move %s %d" % tuple(values), "push Move dia_move_apply",
                      "push Move dia_move_ok")
        elif kind == "copy":
            self.tell("action SelectAll", "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dx %.10g" % values[0],
                      "set Copy dy %.10g" % values[1],
                      'answer "stand already where the copies go" 2',  # a bay that is added shares its columns with the old one
                      "push Copy dia_copy_apply", "push Copy dia_copy_ok")
        elif kind == "mirror":
            self.tell("action SelectAll", "action CopyMirror", "set Copy/mirror x0 -30000", "set Copy/mirror y0 0",
                      "set Copy/mirror angle 90", "push Copy/mirror dia_copy_mirror_apply", "push Copy/mirror dia_copy_mirror_ok")

    def run(self, building):
        self.do("action FileNew", "push NewModelDialog NewModelOkButton")
        lines = building["lines"]
        self.grid(lines, "set %s chkbutMagnetic_1 1" % GRID)
        self.do('close "View_01 window_1"')  # without views nobody is asked what they shall show
        folder = self.do("model").splitlines()[0]
        members, state = {member["number"]: member for member in building["members"]}, {}
        for member in building["members"]:
            self.do(*lines_of(member, state))
            member["id"] = max(self.program.ids(PARTS))
        self.connect()
        self.check(folder, "")
        for change in building["changes"]:
            self.change_late(change, members, lines, folder)
        self.do("action acmd_save_model")
        saved = self.state()
        self.do("action FileOpen", "push OpenModelDialog OpenModelOkButton")
        if self.state() != saved:
            self.fail("a saved model isn't the same when it is opened", difference(saved, self.state()))

    def state(self):
        return self.do("model", "parts")

    def change_late(self, change, members, lines, folder):
        before = self.state()
        self.change(change, members, lines)
        after, steps = self.state(), 0
        while self.state() != before and steps < 6:
            self.do("action Undo")
            steps += 1
        if self.state() != before:
            return self.fail("undo doesn't give back the model before a change: " + change[0], difference(before, self.state()))
        self.do(*["action Redo"] * steps)
        if self.state() != after:
            self.fail("redo doesn't give back a change: " + change[0], difference(after, self.state()))
        self.connect()
        model = self.check(folder, ", after a change")
        if change[0] == "copy" and change[5]:
            for what, where in rules.copies(model, change[2:5]):
                self.fail(what, where)


def difference(before, after):
    return [line for line in difflib.unified_diff(before.splitlines(), after.splitlines(), lineterm="", n=0)][3:9]


def main():
    building = json.load(sys.stdin)
    console = os.fdopen(os.dup(1), "w")
    errors = os.dup(2)
    program = Program(sys.argv[1])
    os.dup2(errors, 2)
    play = Play(program)
    try:
        play.run(building)
    except RuntimeError as problem:
        play.fail("a line can't be done: %s" % problem)
    print(json.dumps({"failures": play.failures, "script": [*program.log, "discard"], "told": play.told}), file=console, flush=True)
    os._exit(0)


if __name__ == "__main__":
    main()
