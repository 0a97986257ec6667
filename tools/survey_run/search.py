"""What tools/regrid, disguise, copies, concrete, mails and jobs share: each of their cases is played in a process and a home of its own, and a run draws cases until
its time is over. A tool brings draw(dice), play(case, late), judge(case) and smallest(case, failure, until)."""
import collections
import json
import os
import random
import signal
import subprocess
import sys
import tempfile
import time

RUN = os.environ.get("SURVEY_RUN", os.path.abspath(os.path.dirname(os.path.abspath(__file__)) + "/../../build/run"))


def played(tool, case, late):
    """What the tool's play answers. The tool is the path of its file."""
    with tempfile.TemporaryDirectory(prefix=os.path.basename(tool) + ".", ignore_cleanup_errors=True) as home:
        environment = {**os.environ, "HOME": home, "QZ_DIR": RUN, "LD_LIBRARY_PATH": RUN + "/bin", "PYTHONDONTWRITEBYTECODE": "1"}
        environment.pop("DISPLAY", None)
        child = subprocess.Popen([sys.executable, tool, "--play", str(int(late))], cwd=home, env=environment, start_new_session=True,
                                 text=True, stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=subprocess.PIPE)
        try:
            out, errors = child.communicate(json.dumps(case), timeout=300)
            return json.loads(out.splitlines()[-1])
        except subprocess.TimeoutExpired:
            return {"error": "it hangs", "script": []}
        except (IndexError, ValueError):
            return {"error": "it breaks off: " + (errors.strip().splitlines() or ["%d" % child.returncode])[-1][:200], "script": []}
        finally:
            try:
                os.killpg(child.pid, signal.SIGKILL)  # and the application that computes the connections
            except ProcessLookupError:
                pass
            child.wait()


def main(tool, cases, draw, play, judge, smallest):
    """The tool's command line; cases is their name, as "frames"."""
    name = os.path.basename(tool)
    if len(sys.argv) == 3 and sys.argv[1] == "--play":
        console, errors = os.fdopen(os.dup(1), "w"), os.dup(2)
        answer = play(json.load(sys.stdin), sys.argv[2] == "1")
        os.dup2(errors, 2)
        print(json.dumps(answer), file=console, flush=True)
        os._exit(0)
    if not os.path.exists(RUN + "/bin/libvorskgirdex_application.so"):
        sys.exit(name + ": build the program first, with tools/build host environment")
    if len(sys.argv) == 2 and os.path.exists(sys.argv[1]):
        result = judge(json.load(open(sys.argv[1])))
        if result.get("told"):
            print(result["told"])
        for what, where in result["failures"].items():
            print(what, where, sep="\n    ")
        return bool(result["failures"])
    try:
        until = time.time() + 60 * float(sys.argv[1])
    except (IndexError, ValueError):
        sys.exit("usage: tools/%s MINUTES [SEED]" % name)
    seed = int(sys.argv[2]) if len(sys.argv) > 2 else random.randrange(10 ** 6)
    folder = tempfile.mkdtemp(prefix="%s-%d." % (name, seed))
    print("%s: seed %d; scripts go to %s" % (name, seed, folder), flush=True)
    known, count = collections.Counter(), 0
    while time.time() < until:
        case = draw(random.Random(seed + count))
        count += 1
        for what in judge(case)["failures"]:
            known[what] += 1
            if known[what] > 1:
                continue
            small = smallest(case, what, until)
            result = judge(small)
            path = "%s/%d" % (folder, len(known))
            json.dump(small, open(path + ".json", "w"))
            with open(path + ".txt", "w") as script:
                script.write("# %s\n# %s\n" % (what, result["failures"].get(what)) + "\n".join(result["script"]) + "\ndiscard\n")
            print("%s\n    %s  %s.txt" % (what, result["failures"].get(what), path), flush=True)
    print("\n%s: %d %s, %d kinds of failures" % (name, count, cases, len(known)))
    for what, times in known.most_common():
        print("%5d  %s" % (times, what))
    return bool(known)
