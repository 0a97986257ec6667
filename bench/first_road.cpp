// What the first road costs, through the commands and with a view open, in models of 1,000, 10,000 and 100,000 parts; see tools/bench.
//
//     bench_first_road [--cpu] [PARTS…]
//
// --cpu takes processor time in place of the time on the wall: steadier on a busy machine, but blind to the waits for the disk.
// The exit code is 1 when a target is missed, or when a command did not do its work.

#include <algorithm>
#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "cost_table.h"
#include "fabrication/nc/nc_run.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "reports/content/report_run.h"
#include "shell/startup/appl_exit.h"
#include "support/system.h"
#include "view/libio/autosave.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/table/application_view.h"

namespace drive = fenestra::drive;
using model::store::Db;
using tools::FormatText;

namespace {

// --- The road

constexpr int shapes = 2000;
// Odd counts, so that the middle time of a row is one that was really measured.
constexpr int smallRepeats = 41, largeRepeats = 3;

int countParts() { return static_cast<int>(Db().Count(DB_PART)); }

// One run of the road for one model size. The steps share a single model and depend on the order
// in main: CreateAll makes the parts, and the steps up to Change take back what they add, because
// Number derives the expected count of numbers from the original parts. Number and SaveAndOpen add
// a few parts for good. SaveAndOpen leaves the model closed on disk for Start, which runs the real
// program on it, and Autosave opens it again for the steps that follow.
class Road_c {
public:
    Road_c(Table_c& table, int parts) : table(table), parts(parts) {
        table.AddRun(parts);
        system.NewModel();
        optOptions_c::Get().SetBool("QZ_AUTOSAVE_ENABLED", false);  // its worker would run into the rows of other commands
        // The later steps need this view: Click aims at its window, and SaveAndOpen expects it to
        // be open again with the model.
        system.OpenView(1);
    }

    // Beams of 2,000 lengths, every third from its other end. A quarter of the lengths get a skew cut.
    void CreateAll() {
        // 7 and 2000 share no factor, so any 2,000 parts in a row have 2,000 different shapes, in
        // mixed order: i = 1 gives 7, i = 286 gives 2. The lengths below follow as 3000 to 6998 in
        // steps of 2.
        const auto shapeOf = [](int i) { return i * 7 % shapes; };
        // 100 beams in a row, 100 rows on a floor, then the next floor: i = 10234 starts at x =
        // 272000, y = 1000, z = 3500. The longest beam, 6998, still ends 1002 before its neighbour
        // starts.
        const auto startOf = [](int i) { return Vector_c{i % 100 * 8000., i / 100 % 100 * 500., i / 10000 * 3500.}; };
        const auto endOf = [&](int i) { return startOf(i) + Vector_c{3000. + 2 * shapeOf(i), 0, 0}; };
        const auto pick = [](const Vector_c& p) { return FormatText("pos#%.0f:%.0f:%.0f", p.x, p.y, p.z); };
        table.Time("create all, by script", [&] {
            for (int i = 0; i < parts; ++i) {
                const std::string start = pick(startOf(i)), end = pick(endOf(i));
                system.Run("acmd_create_part_by_two_points", "beam", {i % 3 ? start : end, i % 3 ? end : start});
            }
        });
        EXPECT_EQ(countParts(), parts);

        // The counter runs beside the ids, which takes it that the store lists parts in the order
        // of their creation. Otherwise the cuts would land on parts of other shapes.
        for (int i = 0; const int id : Db().Ids(DB_PART)) {
            // Three points of an upright plane at 45 degrees to the beam, 200 before its right
            // end. The shortest beam is 3000 long, so the plane always crosses it.
            const Vector_c at = endOf(i) - Vector_c{200, 0, 0}, skew[3] = {at, at + Vector_c{0, 0, 1}, at + Vector_c{1, -1, 0}};
            // The counter moves on in the condition, for parts without a cut as well. Because the
            // cut depends on the shape alone, it adds no further shapes for the numbering.
            if (shapeOf(i++) % 4 == 0) model::Model_i::Get()->CreateLineCut(id, skew);
        }
        model::Model_i::Get()->CommitChanges();
    }

    void CreateAndUndoOne() {
        // The command stays active for all the repeats, each of which feeds it two positions. It
        // has to be interrupted before the undos.
        act("CreateBeam");
        for (int i = 1; i <= smallRepeats; ++i)
            table.Time("create one, by typed positions", [&] {
                // Beam i lies at y = 100 * i + 50, from 150 to 4150, and so never on a row of the
                // big grid, whose rows are at multiples of 500.
                for (const int x : {0, 2000}) play(FormatText("keyin %d,%d", x, 100 * i + 50));  // inside the work area
            });
        act("Interrupt");
        EXPECT_EQ(countParts(), parts + smallRepeats);
        for (int i = 0; i < smallRepeats; ++i) table.Time("undo one", [] { act("Undo"); });
        EXPECT_EQ(countParts(), parts);
    }

    void Click() {
        // How many full rows of 100 beams can be clicked in turn: 1,000 parts give 10, 250 give 2,
        // and fewer than 100 still give 1.
        const int rows = std::clamp(parts / 100, 1, 10);
        for (int i = 0; i < smallRepeats; ++i) {
            // x = 1500 is the middle of the shortest beam, so the click meets the first beam of a
            // row whatever its length.
            table.Time("select one by a click", [&] { drive::Click("View_01 window_1", 1500, 500 * (i % rows)); });
            // A click has to replace the selection of the one before it; if clicks added up, this
            // count would grow.
            EXPECT_EQ(selt_count_rows_of_type(false, 4), 1);
        }
    }

    // In the part dialog. Everything is taken back, so that the shapes stay as many as they were.
    void Change() {
        const Ids_t ids = Db().Ids(DB_PART);
        const auto material = [](int id) { return Db().Get<db_part_s>(id)->material; };
        const std::string before = material(ids.back());
        for (int i = 0; i < smallRepeats; ++i) {
            // Spreads the picks over the whole model: with 1,000 parts the last one, i = 40, takes
            // ids[975].
            const int id = ids[i * ids.size() / smallRepeats];
            table.Time("select one, get its properties", [&] {
                act("UnselectAll");
                selt_add_list({{id, 0, sel_get_object_select_type(id)}}, true);
                act("acmd_display_selected_object_dialog");
            });
            // Filling in the field stays outside the timer; the row below holds just the press of
            // the button.
            play("set part_attrib profile IPE400");
            table.Time("change one", [&] { system.Press("part_attrib", "modify"); });
            EXPECT_EQ(Db().Get<db_part_s>(id)->profile, "IPE400");
            // Taken back at once, so that the next part is changed in the same model and the
            // profiles are as before when the numbering comes.
            act("Undo");
        }

        // With the other fields off, the change to all parts below writes the material and nothing
        // else.
        system.Press("part_attrib", "all_values");  // off; typing switches a field on
        play("set part_attrib material S355JR");
        table.Time("select all", [] { act("SelectAll"); });
        table.Time("change all", [&] { system.Press("part_attrib", "modify"); });
        // Looks at every part, since the command could have stopped half way. The undo after it is
        // checked on the last part alone.
        EXPECT_TRUE(std::ranges::all_of(ids, [&](int id) { return material(id) == "S355JR"; }));
        table.Time("undo that", [] { act("Undo"); });
        EXPECT_EQ(material(ids.back()), before);
        act("UnselectAll");
        EXPECT_TRUE(drive::CloseFrame("part_attrib"));
    }

    void Number() {
        table.Time("number all", [] { act("NumberModified"); });
        // Equal parts share a number, so the count is that of the shapes: 1,000 parts give 1,000
        // numbers, 10,000 parts give 2,000.
        EXPECT_EQ(CountNumbers(), std::min(parts, shapes));
        for (int i = 0; i < largeRepeats; ++i) {
            // Lengths of 2010, 2020 and 2030 are below the 3000 of the shortest beam, so each new
            // part needs a number of its own. The count after the loop relies on that.
            CreateOne(2010 + 10 * i);
            table.Time("number after one more part", [] { act("NumberModified"); });
        }
        EXPECT_EQ(CountNumbers(), std::min(parts, shapes) + largeRepeats);
    }

    // An end plate, which its own program makes. The first one starts that program, and some more pay for the order in memory that the
    // allocator has put off while all the parts were created.
    void Connect() {
        model::Model_i& library = *model::Model_i::Get();
        db_part_s part;
        part.material = "S235JR";
        part.up = {0, 1, 0};
        for (int i = 0; i < smallRepeats; ++i) {
            // From y = -2000 downwards, 1000 apart, which keeps the connections clear of the grid
            // at y = 0 and above, and of each other.
            const double y = -2000 - 1000. * i;
            part.profile = "HEA240";
            const int column = library.CreateBeam(part, {0, y, 0}, {0, y, 4000});
            part.profile = "IPE400";
            // The beam starts on the axis of the column at a height of 3000, below the column's
            // top at 4000.
            const int beam = library.CreateBeam(part, {0, y, 3000}, {6000, y, 3000});
            // Committed apart from the connection, so that only the connection is timed. It also
            // makes two steps to undo.
            library.CommitChanges();
            db_joint_c_tag joint;
            joint.joint_no = 101;
            int id = 0;
            table.Time("connect one by an end plate", [&] {
                id = library.InsertComponent(joint, column, {beam}, {});
                library.CommitChanges();
            });
            EXPECT_EQ(library.GetJointStatus(id), 0);
            // The first undo takes the connection back, the second the column and the beam.
            act("Undo");
            act("Undo");
        }
        EXPECT_EQ(countParts(), parts);
    }

    void Deliver() {
        table.Time("part list", [] { EXPECT_TRUE(qzRunReportTemplate("part_list", "./list.qzr", false)); });
        table.Time("NC files of all parts", [] {
            ncRunRecord_t record;
            // Inside the timed step, so clearing the list counts towards the row.
            NcResetWrittenList();
            EXPECT_EQ(NcCreateAll(record), NC_DONE);
        });
    }

    void SaveAndOpen() {
        for (int i = 0; i < largeRepeats; ++i) {
            // Gives each save a change to write; the check after it shows that the change was
            // taken care of.
            CreateOne(3010 + 10 * i);
            table.Time("save", [] { act("acmd_save_model"); });
            EXPECT_FALSE(model::Model_i::Get()->HasUnsavedChanges());
        }
        // Includes the parts added by Number and by the loop above, so it is more than the
        // original count.
        const int saved = countParts();
        for (int i = 0; i < largeRepeats; ++i) {
            system.CloseModel();
            table.Time("open", [&] { EXPECT_TRUE(system.OpenModel()); });
            EXPECT_EQ(countParts(), saved);
            EXPECT_TRUE(applIsViewOpen(1));
            // Work that opening leaves for idle time gets a row of its own, and so does the first
            // command after it. Otherwise a quick opening could hide what the user waits for next.
            table.Time("  idle work after it", [] { drive::Idle(100); });
            // This part is not saved: the model is closed below, and the next round again expects
            // the saved count.
            table.Time("  the first create after that", [&] { CreateOne(1000); });
            system.CloseModel();
            // A second store reads the same file without views or commands. main divides the time
            // of the whole opening by this one.
            model::store::Store_c alone;
            table.Time("  the model library alone: load", [&] { EXPECT_TRUE(alone.Load(system / "hall/hall.db1")); });
        }
    }

    // The real program, from its start to its end. Answers the dearest steps before the main frame, as the log tells them.
    std::string Start() {
        HostProgram program;
        std::string log = program.Run("exit 0\n").log;  // a first start makes the user's folders
        for (int i = 0; i < largeRepeats; ++i) table.Time("start and exit", [&] { log = program.Run("exit 0\n").log; });
        for (int i = 0; i < largeRepeats; ++i)
            table.Time("start with the model and exit", [&] {
                // A start that fails to open the model would be quicker, so the log has to confirm
                // the opening.
                EXPECT_NE(program.Run("exit 0\n", {system / "hall"}).log.find("Database opened successfully"), std::string::npos);
            });
        // Measured once, at the first size, because a program without a model does not depend on
        // the size.
        static const double empty = largestSize(program, "exit 0\n");
        // What the model and its view add to the empty program, shared among the parts: 900,000 KB
        // against 100,000 KB with 100,000 parts would give 8.
        memory = (largestSize(program, "view3d\nexit 0\n", {system / "hall"}) - empty) / parts;
        const size_t begin = log.find("Start: ");
        EXPECT_NE(begin, std::string::npos) << log;
        // Cuts out the one line that begins with the marker. If it is the last line and has no
        // line break, the rest of the log is taken.
        return begin == std::string::npos ? "" : log.substr(begin, log.find('\n', begin) - begin);
    }

    // Every so many commands begin with a snapshot of the whole model for the worker, which the middle time of the other rows does not
    // show.
    void Autosave() {
        optOptions_c::Get().SetBool("QZ_AUTOSAVE_ENABLED", true);
        // The model was closed at the end of SaveAndOpen. The idle time after opening keeps its
        // leftover work out of the first measurement.
        EXPECT_TRUE(system.OpenModel());
        drive::Idle(100);
        const int interval = optOptions_c::Get().GetInt("QZ_AUTOSAVE_INTERVAL");
        // main builds the same row name from the same option to look the time up; the two texts
        // must stay equal.
        const std::string row = FormatText("autosave, every %d commands", interval), file = system / "hall/hall.db1_tester";
        for (int i = 0; i < largeRepeats; ++i) {
            // The counter is set back first, so that creating the part, which only supplies a
            // change, does not set off the autosave itself.
            io_set_autosave_counter(0);
            CreateOne(1000 + 10 * i);
            // A file left from the round before would satisfy the check below.
            std::filesystem::remove(file);
            // One short of the interval, so the timed command is the one that brings the autosave:
            // with an interval of 10 the counter stands at 9.
            io_set_autosave_counter(interval - 1);
            table.Time(row, [] { act("CreateBeam"); });
            act("Interrupt");
            // Waits for the worker; the file may not be complete when the command returns.
            io_finish_autosave();
            EXPECT_TRUE(std::filesystem::exists(file));
        }
        optOptions_c::Get().SetBool("QZ_AUTOSAVE_ENABLED", false);
    }

    void Draw() {
        constexpr int count = 100;
        const Ids_t ids = Db().Ids(DB_PART);
        drSelection_t some;
        // Takes the first 100 ids without looking at their number, so the model must have at least
        // 100 parts.
        for (int i = 0; i < count; ++i) some.push_back({ids[i], 0, sel_get_object_select_type(ids[i])});
        act("UnselectAll");
        selt_add_list(some, true);
        table.Time("100 shop drawings, created", [] { act("CreateSinglePartDrawings"); });
        act("DrawingList");
        drive::Idle(50);
        play("push Drawing_selection select_all");
        act("PrintDrawings");
        play("set Plot plot_to_file 1");
        play("set Plot file_name " + (system / "plots"));
        table.Time("  printed as PDF", [] { play("push Plot butPrint"); });
        // One file for each drawing. The count covers everything in the folder, so nothing else
        // may be written there.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(system / "plots"), {}), count);
        play("push Plot cancel");
        play("close Drawing_selection");
        act("UnselectAll");
    }

    // In the Copy dialog, into the gaps between the beams.
    void CopyAll() {
        const int before = countParts();
        act("SelectAll");
        act("CopyTranslate");
        play("push Copy dia_copy_clear");
        // Half the 500 between the rows.
        play("set Copy dy 250");
        // Has to be prepared before the copy is applied, as the question comes up during it.
        drive::Answer("outside work area", 1);  // expand it
        table.Time("copy all", [] { play("push Copy dia_copy_apply"); });
        play("push Copy dia_copy_ok");
        // Counted after the dialog's OK button, so this also shows that the button did not copy a
        // second time.
        EXPECT_EQ(countParts(), 2 * before);
        table.Time("undo that copy", [] { act("Undo"); });
        EXPECT_EQ(countParts(), before);
    }

    // Comes last, because it leaves the shaded view open and later rows would include its drawing.
    void Shade() {
        act("UnselectAll");
        table.Time("open a shaded view of all", [] { play("view3d"); });
        table.Time("  select all in it", [] { act("SelectAll"); });
        table.Time("  unselect all in it", [] { act("UnselectAll"); });
    }

    double memory = 0;  // KB a part, in the real program with a 3-D view of all

private:
    // The part lies at y = -500, beside the grid, and the length alone sets its shape. Callers
    // choose lengths that suit their check.
    void CreateOne(int length) {
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:-500:0", FormatText("pos#%d:-500:0", length)});
    }
    static int CountNumbers() {
        std::set<int> numbers;
        for (const int id : Db().Ids(DB_PART)) numbers.insert(Db().Get<db_part_s>(id)->number.number);
        return static_cast<int>(numbers.size());
    }

    // Belongs to the road, so one size's model and views are gone before main starts the next
    // size.
    System system;
    Table_c& table;
    const int parts;
};

}  // namespace

int main(int argc, char** argv) {
    const std::vector<int> sizes = readSizes(argc, argv);
    // 2 tells a command line without usable sizes from a missed target, which gives 1.
    if (sizes.empty()) return 2;
    Table_c table;
    std::string steps;
    double memory = 0;
    for (const int parts : sizes) {
        Road_c road(table, parts);
        road.CreateAll();
        road.CreateAndUndoOne();
        road.Click();
        road.Connect();
        road.Change();
        road.Number();
        road.Deliver();
        road.SaveAndOpen();
        // Overwritten at each size, as is the memory, so the report shows those of the last size.
        steps = road.Start();
        memory = road.memory;
        road.Autosave();
        road.Draw();
        road.CopyAll();
        road.Shade();
    }
    table.Print("parts");
    std::printf("\n%s\n\n", steps.c_str());

    bool isGood = holds("start, s", table.Last("start and exit"), 0.5);
    // Apart from the start, the targets are set for 100,000 parts and are judged only when that is
    // the last size.
    if (sizes.back() == 100'000) {
        // &= evaluates its right side even after a miss, so each target is checked and not just
        // the first that fails. The row names must match those given to Time, with their leading
        // blanks.
        isGood &= holds("number all, s", table.Last("number all"), 5);
        const double workshop = table.LastOwn("number all") + table.LastOwn("part list") + table.LastOwn("NC files of all parts");
        isGood &= holds("number, list and NC files, s", workshop, 10);
        isGood &= holds("save, s", table.LastOwn("save"), 0.5);
        const std::string autosave = FormatText("autosave, every %d commands", optOptions_c::Get().GetInt("QZ_AUTOSAVE_INTERVAL"));
        isGood &= holds("pause for an autosave, s", table.LastOwn(autosave), 0.1);
        isGood &= holds("memory of a part, KB", memory, 8);
        isGood &= holds("open : library", table.Last("open") / table.Last("  the model library alone: load"), 1.5);
    }
    // The printed results go out before the exit function runs.
    std::fflush(stdout);
    applExitFunction();
    // The EXPECT checks run outside any test, and googletest gathers such failures in the ad hoc
    // result. A step that did not do its work thus fails the run even if it was fast enough.
    return isGood && !testing::UnitTest::GetInstance()->ad_hoc_test_result().Failed() ? 0 : 1;
}
