/*
 * Compiles C# programs with Mono, runs them in a temporary folder and compares what they print
 * with the expected text. The helper run starts one program with a bare environment and collects
 * its exit code and output, and runSource chains the compiler and the result of compiling. A
 * program must have been compiled before it can run, and both steps share the same folder, where
 * program.exe is found by its relative name. Tests that need several sources, or look at the
 * output of the compiler, call run directly.
 */
#include <gtest/gtest.h>

#include "os/process.h"
#include "support/folders.h"
#include "support/host_program.h"

// .NET programs of their own that load the system, compiled and run by Mono.

namespace {

// The code is -1 when the program couldn't be started or didn't end within the waiting time, so
// that neither case can pass for success.
struct Result_s {
    int code;
    std::string output;
};

// The program goes through env with -i, which drops the environment of the test process. Only the
// listed variables reach the program, and LD_LIBRARY_PATH lets it load the native library. env
// reads assignments up to the first other word, so the program has to follow them.
Result_s run(const TemporaryFolder& home, const std::string& program, std::vector<std::string> arguments) {
    std::vector<std::string> words{"-i",
                                   "PATH=/usr/bin:/bin",
                                   "HOME=" + home.path().string(),
                                   "USERNAME=tester",
                                   "TMPDIR=" + home.path().string(),
                                   "LD_LIBRARY_PATH=" + runFolder() + "/bin",
                                   program};
    words.insert(words.end(), arguments.begin(), arguments.end());
    const std::string output = home / "output.txt";
    auto process = os::Start("/usr/bin/env", std::move(words), {.folder = home.path(), .output = output});
    const int code = process ? process->Wait(100000).value_or(-1) : -1;
    return {code, readFile(output)};
}

// The session source is compiled into each program. If the compiler fails, its own result is
// returned, so the caller sees its exit code and messages instead of those of a program that was
// never made.
Result_s runSource(const TemporaryFolder& home, const std::string& source) {
    const Result_s compiled = run(home, "mcs", {source, DOTNET_PROGRAMS "session.cs", "-out:program.exe"});
    return compiled.code == 0 ? run(home, "mono", {"program.exe"}) : compiled;
}

}  // namespace

TEST(DotNetClient, MakesAModelReadsItAgainAndWorksOnItsParts) {
    const TemporaryFolder home;
    const Result_s result = runSource(home, DOTNET_PROGRAMS "client.cs");
    EXPECT_EQ(result.code, 0);
    // The beams are read in portions of at most 500: 500 from 0, 500 from 500 and the last 200
    // from 1000, which makes 1200.
    EXPECT_EQ(result.output,
              "500 beams from 0 on\n500 beams from 500 on\n200 beams from 1000 on\n1200 beams, \"the last one\" among them\n"
              "4 bolts M24 of 7990, weld a5 all around\nconnection 101 of 1 part, status 0\n1 part hangs on the column, 1 on the beam\n"
              "STIRRUP 8 with 15 spaces as given\nline load of 12 to 4 N/mm as given\nPour the beam: 7.5 hours as given\n"
              "ailPickUserInput PICK_TWO_POSITIONS: a preview with 4 corners\n");
}

TEST(DotNetClient, MakesADrawingDrawsInItAndPrintsIt) {
    const TemporaryFolder home;
    const Result_s result = runSource(home, DOTNET_PROGRAMS "drawings.cs");
    EXPECT_EQ(result.code, 0);
    EXPECT_EQ(result.output,
              "G   [1] Site \"Foundations\": a line of 160 mm, colour 160, and \"Prüfen vor dem Guß\"\n"
              "type 6: the line\ntype 4: the text\n%PDF\n");
}

TEST(DotNetClient, ChangesAClosedDrawingAndLeavesTheOpenOneAlone) {
    const TemporaryFolder home;
    // More than one of these sources can have an entry point of its own, so -main names the class
    // that starts.
    const Result_s compiled =
        run(home, "mcs",
            {TEST_PROGRAMS "closed_drawing.cs", DOTNET_PROGRAMS "drawings.cs", DOTNET_PROGRAMS "views.cs", DOTNET_PROGRAMS "dimensions.cs",
             DOTNET_PROGRAMS "session.cs", "-main:ClosedDrawing", "-out:program.exe"});
    ASSERT_EQ(compiled.code, 0) << compiled.output;
    const Result_s result = run(home, "mono", {"program.exe"});
    EXPECT_EQ(result.code, 0);
    EXPECT_EQ(result.output, "reopened, it is the same\nclosed, it is the same\nchanged, it is as told\nthe open one is the same\n");
}

TEST(DotNetClient, MovesAFramePartByPartWithItsConnections) {
    const TemporaryFolder home;
    const Result_s compiled = run(home, "mcs",
                                  {TEST_PROGRAMS "moved_frame.cs", DOTNET_PROGRAMS "client.cs", DOTNET_PROGRAMS "session.cs",
                                   "-main:MovedFrame", "-out:program.exe"});
    ASSERT_EQ(compiled.code, 0) << compiled.output;
    // The same pair of lengths is expected after building, after each order of moving and after
    // each way back, so the text is put together from these two pieces.
    const std::string joined = "2985 and 2985\n", back = "and back one by one: " + joined;
    EXPECT_EQ(run(home, "mono", {"program.exe"}).output,
              "built: " + joined + "012 at once: " + joined + back + "120 at once: " + joined + back + "102 at once: " + joined + back +
                  "lowered: 4914 and 5000\ngirder: 4828\nbeside its higher posts: 5000\npurlin at 3410\ntaken back: " + joined);
}

TEST(DotNetClient, LosesLittleWhenItIsKilledAndHasReadWhyACallWasRefused) {
    const TemporaryFolder home;
    const Result_s compiled = run(home, "mcs", {TEST_PROGRAMS "killed_client.cs", DOTNET_PROGRAMS "session.cs", "-out:program.exe"});
    ASSERT_EQ(compiled.code, 0) << compiled.output;
    // The first line printed is the folder of the model. If there is no line break, find gives
    // npos and the whole output is taken.
    const std::string told = run(home, "mono", {"program.exe"}).output, folder = told.substr(0, told.find('\n'));
    HostProgram program;
    // A separate process opens the model that the killed program left behind, with the question
    // about the autosave already answered, and lists its parts.
    const std::string opened = program.Run("push dia_load_autosave_confirm load_autosave_yes\nparts\n", {folder + "/Posts"}).output;
    EXPECT_NE(opened.find("39000"), std::string::npos) << told << opened;
}

// 10 kN at half the height of a column of 3 m. By hand: 5 P L³ / 48 E I = 1.603 mm (E I of the tables), 0.072 mm for its shear, and P L /
// 2; 3 P L / 16, less 1 / 36 for its shear; P L / 4
TEST(DotNetClient, CalculatesAnAnalysisModelAfterEachChange) {
    const TemporaryFolder home;
    const Result_s result = runSource(home, DOTNET_PROGRAMS "analysis.cs");
    EXPECT_EQ(result.code, 0);
    // With 10000 N at 1500 mm the cantilever has 10000 * 1500 = 15000000 Nmm, and hinged at both
    // ends 10000 * 3000 / 4 = 7500000. Held at the top it is 3 / 16 of 30000000 = 5625000, and 1 /
    // 36 less is about 5469000, close to the 5470886 printed.
    EXPECT_EQ(result.output,
              "Model 1, calculated by frame\nbar 1: IPE300 of S235JR from 0, 0, 0 to 0, 0, 3000\n"
              "member 1: 5387 mm², E 210000 N/mm²\nnode 1: 0, 0, 0, supported\nnode 2: 0, 0, 3000\n"
              "Live load: 10000 N along x at 1500 mm\n"
              "cantilever: the top moves by 1.673 mm, the greatest moment is 15000000 Nmm\n2 members\n"
              "held at the top: the top moves by 0.000 mm, the greatest moment is 5470886 Nmm\n"
              "hinged at the foot: the top moves by 0.000 mm, the greatest moment is 7500000 Nmm\n");
}

TEST(DotNetClient, MakesViewsOfAReinforcedBeamAndHidesItsBars) {
    const TemporaryFolder home;
    const Result_s result = runSource(home, DOTNET_PROGRAMS "views.cs");
    EXPECT_EQ(result.code, 0);
    EXPECT_EQ(result.output,
              "Beam 1:25, 264 mm wide\n\"Beam\" 1:25 shows 1 part, 1 group of bars\n\"A\" 1:10 shows 1 part, 1 group of bars\n"
              "\"A\" 1:10 shows 1 part, 1 group of bars\n\"\" 1:50 shows 1 part, 1 group of bars\nhidden: 2, taken back: 0\n");
}

TEST(DotNetClient, DimensionsAViewAndMarksItsPartsAndBolts) {
    const TemporaryFolder home;
    const Result_s result = runSource(home, DOTNET_PROGRAMS "dimensions.cs");
    EXPECT_EQ(result.code, 0);
    EXPECT_EQ(result.output,
              "dimensions through 0 200 600 800, holes\na mark: Plate PL10*200\na mark: M20\n"
              "read again: Cover PL10*200, galvanised, frame 160\nread again: M20\n"
              "read again: 0 200 600 800, bolts, 25 mm away, colour 153, arrow 3\n");
}

// The program reads the length of a null string after the system has started. Mono can turn such a
// memory fault into an exception only if its own handling of the signal still works beside the
// native library.
TEST(DotNetClient, IsCalledByTheSystemAndMayStillCatchItsOwnFaults) {
    const TemporaryFolder home;
    // The delegate is kept in a static field, because native code holds on to it and the garbage
    // collector would otherwise be free to take it away.
    writeFile(home / "host.cs", R"(
        using System;
        using System.Runtime.InteropServices;
        static class Host {
            delegate int Call(string className, string method, string parameter);
            [DllImport("vorskgirdex_application")] static extern void vgSetDotNetHost(Call call);
            [DllImport("vorskgirdex_application")] static extern int application_init(int count, string[] arguments);
            static int calls = 0;
            static readonly Call answer = (className, method, parameter) => { calls += method == "RunDotNetModelProxy" ? 1 : 0; return 0; };
            static int Main(string[] arguments) {
                vgSetDotNetHost(answer);
                application_init(0, new string[0]);
                string text = arguments.Length > 5 ? "" : null;
                try { return text.Length; } catch (NullReferenceException) { return 41 + calls; }
            }
        })");
    // 41 stands for the caught exception, and one call of RunDotNetModelProxy during the start
    // makes it 42. A missing or a second call would give another number.
    EXPECT_EQ(runSource(home, home / "host.cs").code, 42);
}
