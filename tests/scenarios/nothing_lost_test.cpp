// The program itself is killed, locked out and loses its disk; afterwards another one looks at what is left.

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/capability.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <sstream>

#include "fundora/timer.h"
#include "support/host_program.h"

namespace fs = std::filesystem;

namespace {

// Lines go in through a named pipe and what the program prints is collected in a file. Play waits
// until its lines are done, while Begin returns at once so that the program can be killed in the
// middle of them.
class Session {  // a running program that gets its script line by line
public:
    Session(HostProgram& program, const std::string& user) : files(program.home / (user + std::to_string(++count))) {
        program.environment = {{"USERNAME", user}};
        mkfifo((files + ".script").c_str(), 0600);
        // Opened for reading too, because on Linux this does not wait for the program to open its
        // end. It also keeps a reader on the pipe, so writing after the program has died raises no
        // SIGPIPE.
        script = open((files + ".script").c_str(), O_RDWR | O_CLOEXEC);
        process = program.Start({"--trace", files + ".script"}, files + ".output");
        Play("log off\n");
    }
    ~Session() {
        Kill();
        close(script);
    }
    // SIGKILL leaves the program no chance to tidy up. The wait makes sure that it is gone before
    // the next one looks at its files; a second call, as from the destructor, does nothing.
    void Kill() {
        if (IsRunning()) {
            kill(process->Id(), SIGKILL);
            process->Wait(10000);
        }
    }
    bool IsRunning() { return process->IsRunning(); }
    int Id() const { return process->Id(); }

    void Begin(const std::string& lines) { EXPECT_EQ(write(script, lines.data(), lines.size()), std::ssize(lines)); }
    std::string Play(const std::string& lines) {  // what it prints for them
        const std::string printed = Try(lines);
        EXPECT_EQ(printed.find("Could not be done"), std::string::npos) << printed;
        return printed;
    }
    // The counter is shared by all sessions and also numbers their files, so it never repeats and
    // each column gets an x of its own, 100 apart or more.
    void AddColumns(int number) {
        while (number-- > 0) Play("action CreateColumn\nkeyin " + std::to_string(100 * ++count) + ",0\naction Interrupt\n");
    }
    int Columns() {  // 0 also without a model
        const std::string model = Try("model\n");
        const size_t end = model.find(" x COLUMN");
        // The piece handed to stoi begins with the line break before the number, which stoi skips:
        // a line "2 x COLUMN" gives 2.
        return end == std::string::npos ? 0 : std::stoi(model.substr(model.rfind('\n', end)));
    }

private:
    // The added wait 0 marks the end: once its echo closes the output, the lines before it are
    // done. The loop also stops when the program has ended, so a script may contain the exit
    // itself. seen counts the characters already returned, so that each call gives just the new
    // ones.
    std::string Try(const std::string& lines) {
        Begin(lines + "wait 0\n");
        const auto output = [&] { return fs::exists(files + ".output") ? readFile(files + ".output").substr(seen) : ""; };
        for (int tries = 0; tries < 6000 && IsRunning() && !output().ends_with("> wait 0\n"); ++tries) tools::sleep(10);
        const std::string printed = output();
        seen += printed.size();
        return printed;
    }

    static inline int count = 0;
    std::string files;
    int script;
    size_t seen = 0;
    std::optional<os::Process_c> process;
};

class NothingLost : public testing::Test {
protected:
    NothingLost() {
        // Child processes inherit the reduced set, so this has to come before the first session is
        // started.
        prctl(PR_CAPBSET_DROP, CAP_DAC_OVERRIDE);  // the programs that root starts from here on mind what is read-only
        first.emplace(program, "tester");
        first->Play("action FileNew\npush NewModelDialog NewModelOkButton\n");
        first->AddColumns(1);
        first->Play("action acmd_save_model\n");
    }

    const std::string openLast = "action FileOpen\nactivate OpenModelDialog ModelTable 1\n";
    HostProgram program;
    const std::string folder = program.home / "VorskGirdexModels/New model", database = folder + "/New model.db1";
    // Optional so that a test can put a new program in place of a killed one. It is declared after
    // program and so is destroyed before it.
    std::optional<Session> first;
};

}  // namespace

// Of the 25 new columns the copy holds 19, since it is made at the 20th command before that one's
// column exists. With the saved column that gives 20; columns 20 to 25 are lost.
TEST_F(NothingLost, TheNextStartOffersWhatAKilledProgramHadSavedByItself) {
    first->AddColumns(25);
    for (int tries = 0; tries < 6000 && !fs::exists(database + "_tester"); ++tries) tools::sleep(10);
    first->Kill();

    Session next(program, "tester");
    next.Play(openLast + "push dia_load_autosave_confirm load_autosave_yes\n");
    EXPECT_EQ(next.Columns(), 1 + 19) << "all before the 20th command since the save";
}

TEST_F(NothingLost, ALockCountsAsLongAsItsProgramLives) {
    Session other(program, "udo");
    other.Play("answer \"locked by tester\" 2\n" + openLast);
    EXPECT_EQ(other.Columns(), 0);
    first->AddColumns(1);
    first->Play("action acmd_save_model\n");

    first->Kill();
    // The open dialog is still there from the refused attempt, so pushing its button is enough.
    // Two columns show that the lock died with its program and that the save made in the meantime
    // is read.
    other.Play("push OpenModelDialog OpenModelOkButton\n");
    EXPECT_EQ(other.Columns(), 2);
}

TEST_F(NothingLost, AReadOnlyModelIsNotOpened) {
    // The first program ends in the regular way, so that the refusal below comes from the file
    // permissions and not from a lock.
    first->Play("answer Exit 2\naction ExitProgram\n");
    fs::permissions(database, fs::perms(0444));
    Session next(program, "tester");
    next.Play("action FileOpen\nexpect read-only\nactivate OpenModelDialog ModelTable 1\n");
    EXPECT_EQ(next.Columns(), 0);
}

TEST_F(NothingLost, AProgramKilledWhileItSavesADrawingLeavesTheOldOrTheNewOne) {
    const std::string openDrawing = "action DrawingList\nactivate Drawing_selection dia_draw_select_list 1\n";
    first->Play("action NumberModified\naction SelectAll\naction CreateSinglePartDrawings\naction acmd_save_model\n" + openDrawing);
    bool isOld = true;
    // The pauses run 1, 3, 9 and so on up to 729, seven rounds at most, to hit the save at
    // different stages. The loop ends with the first round in which the new drawing is found.
    for (int pause = 1; isOld && pause < 1000; pause *= 3) {
        std::istringstream objects(first->Play("drawing\n"));
        std::string word, x, y;
        // Skips everything up to the word MARK. One more word follows it, then the x and y at
        // which the mark is picked.
        while (objects >> word && word != "MARK") {
        }
        ASSERT_TRUE(objects >> word >> x >> y) << "no mark";
        first->Play("pick \"View_10 window_1\" " + x + ' ' + y + " 0\naction DrawingDelete\n");
        first->Begin("action SaveDrawing\n");
        tools::sleep(pause);
        first->Kill();
        first.emplace(program, "tester");
        first->Play(openLast + openDrawing);
        const std::string now = first->Play("drawing\n");
        // The dimension is in the old and in the new drawing, so its absence would mean a damaged
        // one. The mark tells the two apart.
        ASSERT_NE(now.find("\nDIMENSION "), std::string::npos) << now;
        isOld = now.find("\nMARK ") != std::string::npos;
    }
    EXPECT_FALSE(isOld) << "it was never saved";
}

TEST_F(NothingLost, TheProgramDoesNotEndWhileItsModelCannotBeSaved) {
    // Files may grow to one byte less than the database already has, so saving it whole must fail.
    // Only the soft limit is lowered, which lets the same call lift it again while the program
    // runs.
    const auto limitFiles = [&](bool isFull) {
        const rlimit limit{isFull ? fs::file_size(database) - 1 : RLIM_INFINITY, RLIM_INFINITY};
        prlimit(first->Id(), RLIMIT_FSIZE, &limit, nullptr);
    };
    const std::string saved = readFile(database), away = program.home / "away";
    const std::pair<const char*, std::function<void(bool)>> troubles[] = {
        {"full", limitFiles},
        {"read-only", [&](bool isBegin) { fs::permissions(folder, fs::perms(isBegin ? 0555 : 0755)); }},
        {"gone", [&](bool isBegin) { fs::rename(isBegin ? folder : away, isBegin ? away : folder); }}};
    first->AddColumns(1);
    for (const auto& [name, cause] : troubles) {
        cause(true);
        first->Play("answer Exit 1\nexpect \"Your work\"\naction ExitProgram\n");
        // The trouble is removed before anything is checked, because in the last case the database
        // is not at its path until the folder has been renamed back.
        cause(false);
        // An ended program would give 0 here, so 2 means that it still runs and still has the
        // unsaved column.
        ASSERT_EQ(first->Columns(), 2) << name;
        EXPECT_EQ(readFile(database), saved) << name;
    }
    first->Play("answer Exit 1\naction ExitProgram\n");
    EXPECT_EQ(first->Columns(), 0) << "it has ended";

    Session next(program, "tester");
    next.Play(openLast);
    EXPECT_EQ(next.Columns(), 2);
}
