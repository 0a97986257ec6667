// soak FOLDER SEED LENGTH: a random user works in rounds, each in a new model, and now and then the program is put to the proof.
// The length is a number of steps, or minutes as in "20m". The folder is empty, and is the only place that is written to.
// soak FOLDER SCRIPT play: the steps that a run has left, with the same checks.
// Ends with 0 when all was well, 77 when the kernel cannot fence it in.

#include <cairo.h>
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <numeric>
#include <span>

#include "content.h"
#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dotnet/hosting.h"
#include "fence.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "shell/script/appl_model_summary.h"
#include "shell/startup/appl_script.h"
#include "tour.h"
#include "user.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace {

constexpr int stepsOfRound = 1000;
constexpr size_t largestModel = 1500;      // rows; copies of copies end a round early
constexpr long allowedGrowth = 40 * 1024;  // bytes a round, for dialogs that are met for the first time
constexpr size_t roundsToJudgeHeap = 60;   // before, the message panel is still on its way to its 1000 lines

FILE* console;  // standard output becomes the session log

bool isModelOpen() { return model::Model_i::Get()->IsModelOpen(); }
bool isOpen(const std::string& dialog) { return std::ranges::count(openDialogs(), dialog); }
model::store::Store_c& database() { return model::store::Db(model::store::DB_MODEL); }

// Allocated and not freed. The size of the process tells nothing: the sanitizer keeps what was freed in quarantine.
size_t liveBytes() {
#ifdef __SANITIZE_ADDRESS__
    if (__lsan_do_recoverable_leak_check()) throw Failure_s("memory was lost");
    return __sanitizer_get_current_allocated_bytes();
#else
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
#endif
}

// Cairo keeps some hundred pages of the letters that were drawn last. They are full from the start, so that no round seems to keep its own.
void fillLetterCache() {
    std::string letters;
    for (char letter = '!'; letter <= '~'; ++letter) letters += letter;
    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_A8, 10, 10);
    cairo_t* const picture = cairo_create(surface);
    for (int size = 0; size < 400; ++size) {
        cairo_set_font_size(picture, 5 + 0.01 * size);
        cairo_move_to(picture, 0, 5);
        cairo_show_text(picture, letters.c_str());
    }
    cairo_destroy(picture);
    cairo_surface_destroy(surface);
}

constexpr char undoNote[] = "undo and redo must give the same", reopenNote[] = "what was saved must come back";
constexpr Omit_s throughUndo{.blocks = true, .looking = true}, throughFile{.derived = true},
    throughOpening{.looking = true, .screen = true};  // windows that open bring their views in step

void compare(const std::string& what, const Content_t& before, const Content_t& after) {
    if (const std::string found = differences(before, after); !found.empty()) throw Failure_s(what + " changed the model:" + found);
}

class Soak_c {
public:
    Soak_c(const std::string& folder, uint64_t seed) : dice(seed), session(folder, dice), user(session, dice) {
        heap.reserve(10000);
        fillLetterCache();
    }

    void Round(int steps) {
        NewModel();
        dotnet::TakeCalls();          // the last 1000 are kept for tests
        heap.push_back(liveBytes());  // always in the same state: a new model, no command, no dialog
        for (const int end = session.tally.steps + steps;
             session.tally.steps < end && isModelOpen() && database().Count() < largestModel;) {
            const int choice = dice.Between(1, 100);
            if (choice == 1)
                CheckReopen();
            else if (choice <= 4)
                CheckUndo();
            else
                user.DoSomething();
        }
        if (!isModelOpen()) return;
        CheckUndo();  // also where the dice never asked for it
        CheckReopen();
    }

    void End() {
        session.Note("the end");
        user.Tidy();
        if (const std::string summary = applGetModelSummary(); session.Do({"model"}))  // to compare with, when the script is played
            tools::SaveFile(session.folder + "/parts.txt", summary.substr(summary.find('\n') + 1));
        session.Must({"exit", "0"});
        vgMainLoop();
        if (mainGetAssertCount() > 0) throw Failure_s("a counted assertion at the end of the program");
        alarm(0);
        Report();
        CheckWork();
        CheckHeap();
    }

    int Steps() const { return session.tally.steps; }

private:
    void LeaveModel(const char* action) {
        user.Tidy();
        session.Must({"action", action});
        if (isOpen("close_confirm_dialog")) session.Must({"push", "close_confirm_dialog", "close_confirm_forget"});
    }

    void NewModel() {
        const std::string name = "round " + std::to_string(heap.size() + 1);
        session.Note(name);
        session.fixedAnswer = 1;
        LeaveModel("FileNew");
        session.Must({"set", "NewModelDialog", "DirectoryOptionMenu", "~/VorskGirdexModels"});  // it remembers what was tried in it
        session.Do({"set", "NewModelDialog", "ModelTypeOptionMenu", "single_user"});
        session.Must({"set", "NewModelDialog", "ModelNameTextField", name});
        session.Must({"push", "NewModelDialog", "NewModelOkButton"});
        session.fixedAnswer = 0;
        if (!isModelOpen() || db_get_jobname().name != name) throw Failure_s("no new model");
        user.Tidy();
    }

    void CheckUndo() {
        session.Note(undoNote);
        const Content_t before = contentOfModel(throughUndo);
        const int reached = session.undone;
        for (int depth = dice.OneOf({1, 1, 2, 5, 30}), last = reached - 1; depth > 0 && session.undone != last; --depth) {
            last = session.undone;
            if (!session.Do({"action", "Undo"})) break;
        }
        if (session.undone == reached) return;
        contentOfModel(throughUndo);  // caches learn the older state
        Content_t after;
        while (session.undone > reached) {
            const int last = session.undone;
            session.Must({"action", "Redo"});
            after = contentOfModel(throughUndo);
            if (session.undone == last) throw Failure_s("redo doesn't bring back what undo took");
        }
        compare("undo and redo", before, after);
        ++session.tally.undoChecks;
    }

    void CheckReopen() {
        session.Note(reopenNote);
        session.fixedAnswer = 1;  // another might leave an editor open, which keeps the model from being saved
        user.Tidy();
        session.Must({"action", "acmd_save_model"});
        if (isOpen("SaveComment")) session.Must({"push", "SaveComment", "save_comment_ok"});
        if (database().HasUnsavedChanges()) throw Failure_s("the model was not saved");
        const Content_t saved = contentOfModel(throughFile), before = contentOfModel(throughOpening);
        const std::string model = '~' + db_get_jobname().folder.substr(session.folder.size());
        Content_t loaded;
        session.onLoad = [&] { loaded = contentOfModel(throughFile); };
        LeaveModel("FileOpen");
        session.Must({"set", "OpenModelDialog", "ModelNameOptionMenu", model});
        session.Do({"push", "OpenModelDialog", "OpenModelOkButton"});  // may warn of cuts that failed
        session.fixedAnswer = 0;
        session.onLoad = nullptr;
        if (!isModelOpen() || loaded.empty()) throw Failure_s("the model was not opened again");
        compare("the way through the file", saved, loaded);
        compare("opening", before, contentOfModel(throughOpening));
        ++session.tally.reopens;
    }

    // What a round in the second half keeps. The fifths that kept most and least don't count: a large picture makes one step, once.
    long GrowthOfRound() const {
        std::vector<long> kept;
        for (size_t i = heap.size() / 2 + 1; i < heap.size(); ++i) kept.push_back(long(heap[i]) - long(heap[i - 1]));
        std::ranges::sort(kept);
        const std::span usual = std::span(kept).subspan(kept.size() / 5, kept.size() - 2 * (kept.size() / 5));
        return std::accumulate(usual.begin(), usual.end(), 0L) / long(usual.size());
    }
    bool IsHeapJudged() const { return heap.size() >= roundsToJudgeHeap; }

    void CheckHeap() const {
        if (IsHeapJudged() && GrowthOfRound() > allowedGrowth) throw Failure_s("memory grows");
    }

    void CheckWork() const {
        const Tally_s& tally = session.tally;
        if (tally.commands * 100 < tally.steps || !tally.made.contains(DB_PART) || !tally.undoChecks || !tally.reopens)
            throw Failure_s("too little was done to prove anything");
    }

    void Report() const {
        const Tally_s& tally = session.tally;
        std::fprintf(console, "%d steps in %zu models: %zu different actions, %zu different dialogs, %d questions answered\n", tally.steps,
                     heap.size(), tally.actions.size(), tally.dialogs.size(), tally.questions);
        std::fprintf(console, "%d commands changed the model, %d were interrupted\nmade:", tally.commands, tally.interrupts);
        for (const auto& [type, count] : tally.made) std::fprintf(console, " %d %s", count, std::string(TypeName(type)).c_str());
        std::fprintf(console, "\nequal content after %d reopens and %d times undo and redo\n", tally.reopens, tally.undoChecks);
        if (IsHeapJudged())
            std::fprintf(console, "live heap in a new model: %zu KB at last, %ld KB more with each round\n", heap.back() / 1024,
                         GrowthOfRound() / 1024);
        else
            std::fprintf(console, "too short to tell whether memory grows\n");
    }

    Dice_c dice;
    Session_c session;
    User_c user;
    std::vector<size_t> heap;  // for each round
};

// Finds by the notes what the run has proved, and asks the model as often: an answer may be kept, and change what comes later.
class Player_c {
public:
    explicit Player_c(const std::string& folder) : dice(0), session(folder, dice) {
        session.isPlaying = true;
        session.onLoad = [this] {
            if (isReopening) loaded = contentOfModel(throughFile);
        };
    }

    void Do(const std::string& line) {
        if (line.starts_with("answer ") || line.starts_with("file ")) return void(session.DoLine(line));  // belongs to the next one
        const bool isRedo = line == "action Redo", isUndo = line == "action Undo";
        if (isStepping && !isUndo && !isRedo) EndStepping();
        if (isStepping && isRedo && !hasRepeated) {
            contentOfModel(throughUndo);
            hasRepeated = true;
        }
        if (line == std::string("# ") + undoNote) {
            isStepping = true;
            hasRepeated = false;
            reached = session.undone;
            before = contentOfModel(throughUndo);
        }
        if (line.starts_with("# ")) isReopening = line.ends_with(reopenNote);
        session.DoLine(line);
        if (isStepping && isRedo) after = contentOfModel(throughUndo);
        if (isReopening && (line == "action acmd_save_model" || line.starts_with("push SaveComment"))) {
            saved = contentOfModel(throughFile);
            before = contentOfModel(throughOpening);
        }
        if (isReopening && line == "push OpenModelDialog OpenModelOkButton") {
            isReopening = false;
            compare("the way through the file", saved, loaded);
            compare("opening", before, contentOfModel(throughOpening));
        }
    }

private:
    void EndStepping() {
        isStepping = false;
        if (!hasRepeated) return;
        // A piece of a longer run may find one more step to undo than the run did, which has no line that repeats it.
        for (int last = reached; session.undone > reached && session.undone != last;) {
            last = session.undone;
            session.DoLine("action Redo");
            after = contentOfModel(throughUndo);
        }
        compare("undo and redo", before, after);
    }

    Dice_c dice;
    Session_c session;
    int reached = 0;  // steps undone before
    Content_t before, after, saved, loaded;
    bool isStepping = false, hasRepeated = false, isReopening = false;
};

void play(const std::string& folder, const std::string& script) {
    std::ifstream lines(script);
    Player_c player(folder);
    for (std::string line; std::getline(lines, line);) player.Do(line);
}

void takeTour(const std::string& folder, const std::string& script, const std::string& part) {
    Dice_c dice(0);
    Session_c session(folder, dice);
    tour(session, script, part, console);
    std::fflush(console);
    _exit(0);
}

void run(const std::string& folder, uint64_t seed, const std::string& length) {
    using Clock_t = std::chrono::steady_clock;
    const auto end = Clock_t::now() + std::chrono::duration<double, std::ratio<60>>(std::atof(length.c_str()));
    Soak_c soak(folder, seed);
    do soak.Round(stepsOfRound);
    while (length.ends_with('m') ? Clock_t::now() < end : soak.Steps() < std::atoi(length.c_str()));
    soak.End();
}

}  // namespace

// The font library loses a few bytes when it reads its configuration, once in a process.
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_suppressions() { return "leak:libfontconfig.so"; }

int main(int argc, char** argv) {
    if (argc != 4) {
        std::fputs("soak FOLDER SEED STEPS|MINUTESm\n", stderr);
        return 2;
    }
    console = fdopen(dup(STDOUT_FILENO), "w");
    setlinebuf(console);
    const std::string folder = std::filesystem::absolute(argv[1]), length = argv[3];
    const bool isTour = length.starts_with("actions") || length.starts_with("dialogs") || length.starts_with("pictures");
    const std::string script = isTour || length == "play" ? std::filesystem::absolute(argv[2]).string() : "";
    if (!fenceIn(folder)) {
        std::fprintf(console, "soak: this kernel cannot keep the program inside %s\n", folder.c_str());
        return 77;
    }
    try {
        if (isTour) takeTour(folder, script, length);
        length == "play" ? play(folder, script) : run(folder, std::strtoull(argv[2], nullptr, 10), length);
    } catch (const Failure_s& failure) {
        std::fprintf(console, "soak: %s\n", failure.what());
        logger::Flush();
        _exit(1);  // the system is in the middle of its work
    }
    return 0;
}
