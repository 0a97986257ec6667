/*
 * Drives the program from outside through xdotool and judges it by window titles, by pixels in the
 * X server's framebuffer file and by the parts listed from its saved model. The fixture starts the
 * server, then the window manager, then the program, and its helpers wait for a visible effect
 * after most inputs, because keys go to whichever window is active. Where on the screen a point of
 * the model lies is measured by placing a column there and undoing it. The remaining tests need no
 * X server of their own: they run the program on scripts, or look through its objects directly.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "support/host_program.h"
#include "support/system.h"

// The program in its window, on an X server of the test's own with a window manager, worked by real clicks and keys.

namespace fs = std::filesystem;

namespace {

// Polls every 30 ms and returns as soon as the condition holds. The time limit is looked at only
// between calls, so a slow condition can overrun it.
bool eventually(const std::function<bool()>& holds, int seconds = 30) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    for (; std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(std::chrono::milliseconds(30)))
        if (holds()) return true;
    return false;
}

// Beginnings of xdotool commands in absolute screen pixels, to which the callers add their click.
// They hold only while the window lies at the same place on the 1366x768 screen.
const std::string columnTool = "mousemove 875 55", beamTool = "mousemove 903 55";

struct Pixel_s {
    int x, y;
};
struct Box_s {
    // The extremes are reversed so that the first pixel found replaces all of them through min and
    // max. An untouched Box_s{} therefore means that nothing was seen, and the tests compare with
    // it.
    int left = 9999, top = 9999, right = 0, bottom = 0;
    bool operator==(const Box_s&) const = default;
    // A box from 200,300 to 210,400 has its foot at 205,398 and its head at 205,302, both two
    // pixels inside the column.
    Pixel_s Foot() const { return {(left + right) / 2, bottom - 2}; }  // near enough to snap
    Pixel_s Head() const { return {(left + right) / 2, top + 2}; }
};

class RealInput : public testing::Test {
protected:
    void SetUp() override {
        if (!fs::exists(runFolder() + "/bin/libvorskgirdex_presenter.so")) GTEST_SKIP() << "built without windows";
        const std::string told = work / "display.txt";
        // With -displayfd 1 the server picks a free display and writes its number to standard
        // output, here display.txt. With -fbdir it keeps the screen in the file Xvfb_screen0,
        // which Columns and AwaitInPanel read.
        server = os::Start("Xvfb", {"-displayfd", "1", "-noreset", "-screen", "0", "1366x768x24", "-fbdir", work.path()}, {.output = told});
        ASSERT_TRUE(server && eventually([&] {
                        // The newline put in front gives even the first line a start to search
                        // for. From "99\n" comes "\n99\n", the search from the 9 backwards finds
                        // position 0, and the display becomes ":99". Text without a final newline
                        // may be half a number, so it waits on.
                        const std::string text = fs::exists(told) ? '\n' + readFile(told) : "";
                        if (text.size() < 3 || !text.ends_with('\n')) return false;
                        display = ':' + text.substr(text.rfind('\n', text.size() - 2) + 1);
                        display.pop_back();
                        return std::isdigit(display[1]) != 0;
                    }));
        manager = os::Start("openbox", {}, {.environment = {{"DISPLAY", display}, {"HOME", work.path()}}, .output = work / "manager.txt"});
        // An answer in digits shows that the window manager is running, before the program opens
        // its first window. An empty answer is harmless, as [0] of an empty string is a null
        // character.
        ASSERT_TRUE(eventually([&] { return std::isdigit(Do("get_num_desktops")[0]); }));
        program.environment = {{"DISPLAY", display}, {"XDG_RUNTIME_DIR", work.path()}};
        running = program.Start({}, work / "output.txt");
    }
    void TearDown() override {
        // The reverse of the starting order, so the server goes last. Each may be empty, since
        // this also runs after a SetUp that skipped or failed.
        for (auto* process : {&running, &manager, &server})
            if (*process) (*process)->Stop();
    }

    // Waits for xdotool to end before it returns, so that successive calls act in their order. The
    // old output is removed first, lest the answer to an earlier command be read as the new one.
    std::string Do(const std::string& line) {
        const std::string output = work / "xdotool.txt";
        fs::remove(output);
        os::Start("xdotool", os::SplitCommandLine(line), {.environment = {{"DISPLAY", display}}, .output = output}).value().Wait(10000);
        return readFile(output);
    }
    void Await(const std::string& title) {  // a piece of that of the active window
        std::string active;
        // After a first failure the rest of the test still runs through its helpers, as an ASSERT
        // leaves only its own function. Returning here saves the full wait at each later step.
        if (HasFailure()) return;
        EXPECT_TRUE(eventually([&] { return (active = Do("getactivewindow getwindowname")).find(title) != active.npos; }))
            << "expected " << title << ", but there is " << active << readFile(work / "output.txt");
    }
    void MakeModel() {
        ASSERT_TRUE(eventually([&] { return Do("getactivewindow getwindowgeometry").find("Geometry: 4") != std::string::npos; }))
            << "the start-up dialog, of some 400 pixels";
        Do("key Return");
        Await("New model");
        Do("type Portal");
        Do("key Return");
        Await("Portal");
    }
    // Each try gets six seconds to open the window before the next double click. The Await at the
    // end reports the failure if none of the five succeeded.
    void DoubleClick(const std::string& where, const std::string& title) {  // again, where a busy machine took it for two clicks
        const auto opened = [&] { return Do("getactivewindow getwindowname").find(title) != std::string::npos; };
        for (int tries = 0; tries < 5 && !HasFailure(); ++tries) {
            Do(where + " click --repeat 2 --delay 30 1");
            if (eventually(opened, 6)) break;
        }
        Await(title);
    }
    void Type(const std::string& keys, const std::string& text) {
        Do("key " + keys);
        Do("type \"" + text + '"');
    }
    void TypePosition(const std::string& text) {  // the first key opens the dialog, while the others are on their way
        Do("type " + text);
        Await("Enter location");
        Do("key Return");
        Await("Portal");
    }
    void Click(Pixel_s at) { Do("mousemove " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " click 1"); }
    // One box around all columns in view, so a single column can be measured only while no other
    // is shown.
    Box_s Columns() {  // around their brown, between the toolbars
        const std::string screen = readFile(work / "Xvfb_screen0");
        // The pixels are the last 1366 * 768 * 4 bytes of the file, so counting from the end skips
        // the header whatever its length.
        const auto* pixels = reinterpret_cast<const unsigned char*>(screen.data() + screen.size() - 1366 * 768 * 4);
        const auto isBrown = [&](int x, int y) {
            const unsigned char* bgr = pixels + (y * 1366 + x) * 4;
            // The bytes are blue, green, red. 60, 90, 140 passes, while any grey fails because its
            // three values are equal.
            return bgr[1] > bgr[0] + 20 && bgr[2] > bgr[1] + 30 && bgr[2] < 200;
        };
        Box_s box;
        for (int x = 110; x < 1300; ++x)
            for (int y = 120, run = 0; y < 640; ++y)
                if ((run = isBrown(x, y) ? run + 1 : 0) > 16)  // higher than the letters of the axes
                    box = {std::min(box.left, x), std::min(box.top, y + 1 - run), std::max(box.right, x), std::max(box.bottom, y)};
        return box;
    }
    void AwaitInPanel(const std::string& colour, int left) {  // below the views, to the right of there
        const auto isThere = [&] {
            const std::string screen = readFile(work / "Xvfb_screen0");
            int pixels = 0;
            // The offset is again counted from the end: for the last pixel, x = 1365 and y = 767,
            // it is 4 bytes. Three bytes are compared, in the order blue, green, red, and the
            // fourth is ignored.
            for (int y = 590; y < 672; ++y)
                for (int x = left; x < 1366; ++x) pixels += screen.compare(screen.size() - ((768 - y) * 1366 - x) * 4, 3, colour) == 0;
            return pixels > 100;
        };
        EXPECT_TRUE(HasFailure() || eventually(isThere)) << "the panel does not get there";
    }
    // Returns the empty box at once if the test has already failed.
    Box_s AwaitColumns(const std::function<bool(const Box_s&)>& areRight) {  // and until they stand still
        Box_s box;
        if (HasFailure()) return box;
        // The exchange yields the previous reading and stores the new one, so two successive
        // readings must agree. The first is compared with an empty box, so an empty view counts as
        // still at once, and a caller that waits for a column must refuse it in areRight.
        EXPECT_TRUE(eventually([&] { return std::exchange(box, Columns()) == box && areRight(box); })) << box.left << ' ' << box.top;
        return box;
    }
    void StartColumns() { Do("sleep 0.7 " + columnTool + " click 1"); }  // two starts in quick succession would open its properties
    // The view must be free of columns before, and is so again afterwards: the undo is awaited, so
    // that the next trial does not measure both.
    Box_s TryColumnAt(const std::string& position) {                     // tells where that is on the screen, whatever its fonts are
        StartColumns();
        TypePosition(position);
        Do("key Escape");
        const Box_s box = AwaitColumns([](const Box_s& seen) { return seen.bottom - seen.top > 30; });
        Do("key ctrl+z");
        AwaitColumns([](const Box_s& seen) { return seen == Box_s{}; });
        return box;
    }
    std::string SaveAndList() {
        // The file must exist already, as its time is read before saving. A changed time is the
        // sign that the save took place.
        const auto before = fs::last_write_time(model + "/Portal.db1");
        Do("key ctrl+s");
        EXPECT_TRUE(!HasFailure() && eventually([&] { return fs::last_write_time(model + "/Portal.db1") != before; }));
        HostProgram reader;
        fs::create_directory(reader.home / "Portal");
        // The listing comes from a second program with a home of its own, working on a copy, so it
        // shows what reached the disk and leaves the running program's model alone.
        fs::copy(model + "/Portal.db1", reader.home / "Portal");
        return List(reader, "Portal");
    }
    static std::string List(HostProgram& reader, const std::string& folder) {
        writeFile(reader.home / "list.txt", "parts\n");
        reader.Start({folder, "list.txt"}, reader.home / "list.out").value().Wait(60000);
        std::string lines;
        std::istringstream listed(readFile(reader.home / "list.out"));
        // Cuts each line at its last space, so that models built in different ways can be
        // compared. A line without a space stays whole.
        for (std::string line; std::getline(listed, line);) lines += line.substr(0, line.rfind(' ')) + '\n';  // without the identifiers
        return lines;
    }

    // The order matters: model is initialised from program.home, and the folder, declared first,
    // is destroyed last, after the processes that write into it.
    const TemporaryFolder work;
    HostProgram program;
    const std::string model = program.home / "VorskGirdexModels/Portal";
    std::string display;
    std::optional<os::Process_c> server, manager, running;
};

}  // namespace

// Builds two columns and a beam by mouse, changes and undoes the beam's profile, then compares the
// saved parts with those of the same portal built by a script.
TEST_F(RealInput, BuildsThePortalOfTheReadme) {
    MakeModel();

    DoubleClick(columnTool, "Column properties");
    Do("key ctrl+Tab");
    Type("alt+b", "0");
    Type("alt+t", "3600");
    Do("key Return");
    Await("Portal");
    Do("key Escape");
    const Box_s first = TryColumnAt("0,0"), second = TryColumnAt("!6000,0");
    ASSERT_FALSE(HasFailure());

    StartColumns();
    Click(first.Foot());
    Click(second.Foot());
    // The box must span both trial places, give or take two pixels, before the beam is drawn to
    // the column heads.
    AwaitColumns([&](const Box_s& seen) { return seen.left <= first.left + 2 && seen.right >= second.right - 2; });
    Do(beamTool + " click 1");
    Click(first.Head());
    Click(second.Head());
    Do("key Escape");

    // Midway between the heads and three pixels lower, so five below the column tops: heads at
    // 200,150 and 600,150 give 400,153.
    const Pixel_s beam{(first.Head().x + second.Head().x) / 2, (first.Head().y + second.Head().y) / 2 + 3};
    DoubleClick("mousemove " + std::to_string(beam.x) + ' ' + std::to_string(beam.y), "Beam properties");
    Type("alt+r", "IPE400");
    Do("key alt+m Escape");
    Await("Portal");
    EXPECT_NE(SaveAndList().find("IPE400"), std::string::npos);
    // The script below sets no profile, so the change is taken back. The file on disk still has it
    // from SaveAndList, and the lists can agree only if leaving the program stores the undone
    // state.
    Do("key Escape ctrl+z");

    Do("mousemove 700 250 keydown ctrl mousedown 2 mousemove 760 250 mouseup 2 keyup ctrl");
    // The empty box is excluded because its bottom of 0 would also count as more than 20 pixels
    // away.
    AwaitColumns([&](const Box_s& seen) { return seen != Box_s{} && std::abs(seen.bottom - second.bottom) > 20; });  // the view has turned

    Do("key alt+F4");
    Await("Exit");
    Do("key Return");
    // The program must have ended before List opens the same model in the same home.
    ASSERT_EQ(running->Wait(30000), 0);

    HostProgram scripted;
    scripted.Run(
        "action FileNew\nset NewModelDialog ModelNameTextField Portal\npush NewModelDialog NewModelOkButton\n"
        "action ColumnProperties\nset column_attrib bottom 0\nset column_attrib top 3600\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,0\nkeyin 6000,0\naction CreateBeam\nkeyin 0,0,3600\nkeyin 6000,0,3600\naction acmd_save_model\n");
    const std::string parts = List(program, model);
    EXPECT_EQ(parts, List(scripted, "VorskGirdexModels/Portal"));
    // Two empty lists would be equal too, so the number of lines is checked as well.
    EXPECT_EQ(std::ranges::count(parts, '\n'), 4) << parts;
}

TEST_F(RealInput, ThePanelBelowTheViewsTakesPositions) {
    MakeModel();
    Do("key alt+w");
    Do("key n");
    StartColumns();
    const std::string white = "\xff\xff\xff", selected = "\xc6\x8c\x30";
    AwaitInPanel(white, 0);  // its fields are grey until a command wants a position
    // Without --args 1, type would take the rest of the line as text. With it, each value is typed
    // alone and Tab moves on to the next field.
    Do("key alt+x type --args 1 3000 key --delay 1 Tab type --args 1 4000 key --delay 1 Tab type --args 1 0 key --delay 1 Tab");
    AwaitInPanel(selected, 690);      // the distance, behind the three values
    Do("mousemove 700 160 click 1");  // anywhere
    AwaitColumns([](const Box_s& seen) { return seen.bottom - seen.top > 30; });
    const std::string parts = SaveAndList();
    // The coordinates stand in columns seven characters wide, hence three spaces before 4000 and
    // six before 0.
    EXPECT_NE(parts.find("3000   4000      0"), std::string::npos) << parts;
}

TEST_F(RealInput, APositionIsForTheCommandThoughTheCatalogWasClicked) {
    MakeModel();
    Do("key ctrl+f");
    StartColumns();
    Do("mousemove 1150 550 click 1");  // below the rows of its list
    TypePosition("3000,4000");
    AwaitColumns([](const Box_s& seen) { return seen.bottom - seen.top > 30; });
    const std::string parts = SaveAndList();
    EXPECT_NE(parts.find("3000   4000      0"), std::string::npos) << parts;
}

// With no server at that display the program must still end with 0, after saying why there are no
// windows and printing its demonstration.
TEST(NoWindows, ADisplayThatDoesNotAnswerLeavesTheDemonstration) {
    HostProgram program;
    program.environment = {{"DISPLAY", ":9999"}};
    EXPECT_EQ(program.Start({}, program.home / "output.txt").value().Wait(60000), 0);
    const std::string output = readFile(program.home / "output.txt");
    EXPECT_TRUE(output.starts_with("No windows: ") && output.find("GIRDER") != output.npos) << output;
}

TEST(Looks, EveryDialogFitsASmallScreen) {
    if (!fs::exists(runFolder() + "/bin/libvorskgirdex_presenter.so")) GTEST_SKIP() << "built without windows";
    HostProgram program;
    std::istringstream lines(program.Run("", {"--pictures", "pictures", "--dialog", "all"}).output);
    int count = 0, width = 0, height = 0;
    for (std::string line; std::getline(lines, line);) {
        const size_t end = line.find(".png ");
        if (end == line.npos || line.find("main_frame") != line.npos) continue;
        // Counts only lines from which both numbers could be read.
        count += std::sscanf(line.c_str() + end, ".png %d x %d", &width, &height) == 2;
        EXPECT_TRUE(width <= 1366 - 10 && height <= 768 - 40) << line;  // with border and title
    }
    // Keeps the test from passing when few or no pictures were listed.
    EXPECT_GT(count, 60);
}

TEST(Looks, AClosedPanelIsNotSeen) {
    if (!fs::exists(runFolder() + "/bin/libvorskgirdex_presenter.so")) GTEST_SKIP() << "built without windows";
    HostProgram program;
    const std::string open = "action FileNew\npush NewModelDialog NewModelOkButton\naction ComponentCatalog\n";
    // The run with the panel open proves that its picture appears under this name, which gives its
    // absence in the other run a meaning.
    for (const bool isClosed : {false, true}) {
        const auto told = program.Run(open + (isClosed ? "close ElementCatalogDialog\n" : "") + "discard\n", {"--pictures", "pictures"});
        EXPECT_EQ(told.output.find("ElementCatalogDialog.png") == std::string::npos, isClosed) << told.output << told.errors;
    }
}

TEST(Looks, EveryToolButtonHasAnIcon) {
    const System system;
    const int frame = dao_findobject(1, "frame", "main_frame", 0);
    ASSERT_TRUE(dao_findobject(frame, "toolbar", nullptr, 0));
    // Each search continues behind the object passed last. It starts from 0 and ends when 0 comes
    // back.
    for (int bar = 0; (bar = dao_findobject(frame, "toolbar", nullptr, bar));)
        for (const char* kind : {"toolbutton", "checkoption"})
            for (int entry = 0; (entry = dao_findobject(bar, kind, nullptr, entry));) {
                std::string name;
                dao_getobjectname(entry, &name);
                // Reads into the same string as the object's name, so the order of the two calls
                // matters.
                dao_getattributes(entry, {{"BITMAP", &name}});
                EXPECT_TRUE(dau_loadbitmap(name.c_str(), nullptr)) << name << ": draw it in tools/environment/icons";
            }
}
