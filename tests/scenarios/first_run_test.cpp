/*
 * Starts the real program as a process of its own in the home folder of the fixture, and judges it
 * by its exit code, by what it prints and by the files it leaves. Run turns arguments into a code
 * and a text, and Play does so for a script that it writes first. Nothing but the home folder is
 * shared by the runs of a test, so a later run finds the models of the earlier ones and their
 * order matters.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "support/host_program.h"

// The program itself, on a machine that has never seen it.

namespace fs = std::filesystem;

namespace {

class FirstRun : public testing::Test {
protected:
    struct Result_s {
        int code;
        std::string output;
    };
    // The path of the home is replaced so that texts can be compared literally. The search begins
    // again at the start after a replacement, so the loop ends only as long as "/home/you" doesn't
    // contain that path. A run that yields no exit code gives -1, which no test here asks for.
    Result_s Run(const std::vector<std::string>& arguments) {  // for a user whose home folder is /home/you
        const std::string file = program.home / "output.txt", home = program.home.path();
        const int code = program.Start(arguments, file).value().Wait(60000).value_or(-1);
        std::string output = readFile(file);
        for (size_t at; (at = output.find(home)) != output.npos;) output.replace(at, home.size(), "/home/you");
        return {code, output};
    }
    Result_s Play(const std::string& script) {
        writeFile(program.home / "mine.txt", script);
        return Run({"mine.txt"});
    }
    std::string Database(const std::string& name) const { return program.home / ("VorskGirdexModels/" + name + '/' + name + ".db1"); }

    HostProgram program;
    const std::string newModel = "action FileNew\npush NewModelDialog NewModelOkButton\n";
};

struct Command_s {
    std::vector<std::string> words;
    std::string output;
};
std::vector<Command_s> commandsOfReadme() {  // "$ command" in a block of code, with the lines below it
    std::vector<Command_s> commands;
    std::istringstream lines(readFile(README));
    // True between a command and the end of its block. It is set right after a command was added,
    // so commands.back() exists where output is collected; text before the first command and after
    // a block is dropped.
    bool isOutput = false;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("$ ")) {
            commands.push_back({os::SplitCommandLine(line.substr(2)), ""});
            isOutput = true;
        } else if (line.starts_with("```")) {
            isOutput = false;
        } else if (isOutput) {
            commands.back().output += line + '\n';
        }
    }
    return commands;
}

}  // namespace

TEST_F(FirstRun, PrintsWhatTheReadmeShows) {
    int runs = 0, code = -1;
    for (const auto& [words, output] : commandsOfReadme()) {
        // What the readme shows of a file becomes that file, so the runs further down can read it.
        if (words[0] == "cat") writeFile(program.home / words[1], output);
        // Compares with the exit code of the run before, which is why code outlives its round of
        // the loop: after a run that ended with 1 the readme must show "1".
        if (words[0] == "echo") {
            EXPECT_EQ(std::to_string(code) + '\n', output);
        }
        if (words[0] != "./run") continue;
        const Result_s result = Run({words.begin() + 1, words.end()});
        EXPECT_EQ(result.output, output);
        code = result.code;
        ++runs;
    }
    EXPECT_GE(runs, 3) << "the demonstration, a script and a wrong one";
    for (const auto& log : fs::directory_iterator(program.home / "VorskGirdexModels/New model/logs"))
        EXPECT_EQ(readFile(log.path()).find("Error"), std::string::npos) << readFile(log.path());
}

TEST_F(FirstRun, TheSmallFrameLeavesTwoEqualModelsAndReplacesNone) {
    const std::string frame = runFolder() + "/examples/frame.txt";
    const Result_s first = Run({frame});
    ASSERT_EQ(first.code, 0) << first.output;
    const std::string saved = readFile(Database("New model")), copy = readFile(Database("New model 1"));
    EXPECT_EQ(Run({frame}).code, 0);
    EXPECT_TRUE(readFile(Database("New model")) == saved && readFile(Database("New model 1")) == copy);

    writeFile(program.home / "tell.txt", "model\nsay\nparts\n");
    // A run of the frame makes two models and takes the next free names, so the second run has
    // added "New model 2" and "New model 3".
    for (const std::string name : {"New model", "New model 1", "New model 2", "New model 3"}) {
        EXPECT_FALSE(fs::exists(Database(name) + ".locked"));
        const std::string folder = "VorskGirdexModels/" + name, told = Run({folder, "tell.txt"}).output;
        ASSERT_TRUE(told.starts_with("/home/you/" + folder + "\n\nGrid")) << told;
        // The first line names the folder and differs from model to model, so the comparison
        // starts at the first line break.
        EXPECT_TRUE(first.output.ends_with(told.substr(told.find('\n')))) << told;
    }
}

TEST_F(FirstRun, PicturesShowTheModelThatTheScriptClosesAtItsEnd) {
    if (!fs::exists(runFolder() + "/bin/libvorskgirdex_presenter.so")) GTEST_SKIP() << "built without windows";
    std::string pictures[2];
    for (const bool leaves : {false, true}) {
        const std::string end = leaves ? "answer Exit 1\naction ExitProgram\n" : "action acmd_save_model\n";
        writeFile(program.home / "mine.txt", newModel + "action CreateColumn\nkeyin 6000,0\naction Interrupt\n" + end);
        EXPECT_EQ(Run({"mine.txt", "--pictures", "pictures"}).code, 0) << "the work is saved";
        // Has to be read within the loop, as the second run writes its picture to the same file.
        pictures[leaves] = readFile(program.home / "pictures/View_01 window_1.png");
    }
    EXPECT_TRUE(!pictures[0].empty() && pictures[0] == pictures[1]);
}

TEST_F(FirstRun, AnArgumentIsAModelOrAScript) {
    ASSERT_EQ(Play(newModel).code, 0);
    for (const std::string& model : {std::string("VorskGirdexModels/New model"), Database("New model")}) {
        const auto [code, output] = Run({model});
        EXPECT_EQ(code, 0);
        EXPECT_TRUE(output.starts_with("/home/you/VorskGirdexModels/New model\n") && output.ends_with("no parts\n")) << output;
    }
    EXPECT_EQ(Run({"VorskGirdexModels"}).code, 1) << "a folder, but no model";
    const auto [code, output] = Run({"mien.txt"});
    EXPECT_EQ(code, 2);
    EXPECT_EQ(output, "VorskGirdex: there is no script or model folder \"mien.txt\"\n");
    EXPECT_EQ(Run({"--trace", "VorskGirdexModels/New model"}).code, 2) << "nothing would be played";
}

TEST_F(FirstRun, AWrongLineEndsTheScriptAndNothingIsSaved) {
    // The text of newModel is two lines; with the action, the empty line, the remark and the good
    // point the wrong line is the seventh. It has letters O where zeros belong. Saving and "exit
    // 0" come after it and must not be reached, hence the code 1 and a model without parts.
    const auto [code, output] = Play(newModel + "action CreateColumn\n\n# two\nkeyin 0,0\nkeyin 6OOO,0\naction acmd_save_model\nexit 0\n");
    EXPECT_EQ(code, 1);
    EXPECT_TRUE(output.starts_with("mine.txt:7: Could not be done: keyin 6OOO,0\n")) << output;
    EXPECT_TRUE(Run({Database("New model")}).output.ends_with("no parts\n"));
}

TEST_F(FirstRun, AnImportThatWasDiscardedIsNotOfferedAgain) {
    // Two runs leave two models, "New model" and "New model 1", whose columns stand at different
    // places.
    for (const std::string at : {"0,0", "6000,0"})
        ASSERT_EQ(Play(newModel + "action CreateColumn\nkeyin " + at + "\naction Interrupt\naction acmd_save_model\n").code, 0);
    const std::string own = "VorskGirdexModels/New model", other = program.home / (own + " 1");
    writeFile(program.home / "mine.txt",
              "answer \"After an import\" 1\nanswer \"is no copy\" 1\nfile Browse \"" + other + "\"\naction ImportModelFile\ndiscard\n");
    ASSERT_EQ(Run({own, "mine.txt"}).code, 0);
    const Result_s next = Run({own});
    EXPECT_EQ(next.code, 0) << next.output;
}

TEST_F(FirstRun, LeavingKeepsOrForgetsTheWorkAsTheUserAnswers) {
    // The first run saves "New model", so the second has to call its model "New model 1". That is
    // where the case with the answer 2 looks for the missing column.
    const struct {
        const char *answer, *model, *parts;
    } cases[] = {{"1", "New model", "COLUMN   -      HEA400     A/2    6000      0      0    A/2    6000      0   3600"},
                 {"2", "New model 1", "   no parts\n"}};
    writeFile(program.home / "tell.txt", "parts\n");
    for (const auto& [answer, model, parts] : cases) {
        EXPECT_EQ(Play(newModel + "action CreateColumn\nkeyin 6000,0\nanswer Exit " + answer + "\naction ExitProgram\n").code, 0);
        const std::string output = Run({"tell.txt", Database(model)}).output;
        EXPECT_NE(output.find(parts), output.npos) << output;
    }
    EXPECT_EQ(Play(newModel + "action acmd_save_model\naction ExitProgram\n").output, "") << "who has saved everything isn't asked";
}
