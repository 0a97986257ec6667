// What a plant costs: members with their connections, bolts and welds, and footings with bars, at 1,000, 10,000 and 100,000 members and
// with a shaded view open; see tools/bench.
//
//     bench_plant [--cpu] [MEMBERS…] [STEP…]
//
// Each step measures some rows of the table; without one all of them run.
// The exit code is 1 when a target is missed, or when a command did not do its work.

#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "cost_table.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "reports/content/report_run.h"
#include "shell/startup/appl_exit.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/libio/autosave.h"
#include "view/mouse3d/pick_hits.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// Also the number of different marks after which DrawParts stops.
constexpr int repeats = 11;

// One model of one size, and the steps that are timed on it. main() calls Build, then Look, then
// the chosen steps, all on the same model, so a step that changes members mostly undoes it for the
// next one. The EXPECT_ checks run outside a test; their failures gather in the ad hoc result that
// main() reads at the end.
class Plant_c {
public:
    Plant_c(Table_c& table, int members) : table(table), members(members) {
        // Opens the run in the table before the first Time(), so that the rows below belong to
        // this size.
        table.AddRun(members);
        system.NewModel();
        optOptions_c::Get().SetBool("QZ_AUTOSAVE_ENABLED", false);  // its worker would run into the rows of other commands
        system.OpenView(1);
        act("SelectAll");
        act("CreateGrid");
        // Levels from 0 to 24,000, which are the six storeys of 4000 that BuildBlock() fills.
        play("set dia_grid_dialog dia_grid_zcoord \"0 6*4000\"");
        // The answer is laid ready before the push that raises the question. The other steps do
        // the same.
        drive::Answer("New coordinates", 1);
        play("push dia_grid_dialog grid_modify");
        play("push dia_grid_dialog grid_close");
        act("UnselectAll");
    }

    // Blocks of some 1,000 members, ten of them different. The others are copies.
    void Build() {
        // Up to ten blocks stand side by side along x; further ones are copies of that whole row,
        // 60,000 apart along y. 100,000 members give 100 blocks, (100 + 9) / 10 = 10 rows and so 9
        // copies. The division rounds up to full rows: 15,000 members give 2 rows, which is 20
        // blocks. With 1,000 there is one block and nothing to copy.
        constexpr int different = 10;
        const int blocks = std::max(members / 1000, 1);
        for (int i = 0; i < std::min(blocks, different); ++i) BuildBlock(i);
        const int rows = (blocks + different - 1) / different;
        if (rows > 1) models().CopyObjects(Whole(), {0, 60'000, 0}, rows - 1);
        models().CommitChanges();
        // Later steps rely on this area: what they put beyond the plant has to raise the question
        // about objects outside it.
        act("FitWorkArea");
        std::fprintf(stderr, "%d members: %zu parts, %zu connections\n", members, Db().Count(DB_PART), Db().Count(DB_JOINT));
    }

    void Look() {
        table.Time("open a shaded view of all", [] { play("view3d 30 20"); });
        play("close \"View_01 window_1\"");
        table.Time("redraw it", [] { act("RedrawViews"); });
        table.Time("select all", [] { act("SelectAll"); });
        // More than the members, because footings and connections are selected too.
        EXPECT_GT(selt_count_selected(false), members);
        table.Time("unselect all", [] { act("UnselectAll"); });
        EXPECT_EQ(selt_count_selected(false), 0);
        // Hiding works on the selection, which the row before has just emptied.
        act("SelectAll");
        table.Time("hide all", [] { act("HideSelected"); });
        table.Time("show all again", [] { act("RedrawViews"); });

        act("ObjectRepresentation");
        play("cell diaObjectRepresentation RepresentationTable 1 ColorColumn \"SolidRGBValue 255 0 0\"");
        table.Time("colour all by a rule", [] { play("push diaObjectRepresentation dia_modify"); });
        play("push diaObjectRepresentation dia_cancel");
    }

    // The girder lies at z = 2 * 4000 - 300 = 7700 and spans x from 0 to 6000 in the first block.
    // The points run from x = 1000 to 4000 and so stay on it.
    void Hover() {  // along a girder of the second floor
        const int view = applGetCurrentView();
        lookAt(view, {3000, 0, 7500}, geometry::Normalised({0.2, 0.8, -0.4}), 10);
        ViewMouse mouse(view);
        for (int i = 0; i < repeats; ++i) {
            // Worked out before the clock starts, so that the row holds the mouse move alone.
            const ViewMouse::Pixel_s pixel = mouse.At({1000 + 300. * i, 0, 7500});
            table.Time("point at one", [&] { mouse.Move(pixel); });
            EXPECT_FALSE(glGetPickHits().empty());
        }
    }

    void DrawStorey() {
        act("GridViews");
        // With both upright directions off, the views made are the plans, from which the drawing
        // dialog then takes one.
        play("set dia_grid_views_dialog XDir None");
        play("set dia_grid_views_dialog YDir None");
        play("push dia_grid_views_dialog grid_views_create");
        play("push dia_grid_views_dialog grid_views_cancel");
        play("close \"Modelling named views\"");
        act("CreateGADrawing");
        play("select \"Create GA-drawing\" dia_view_name_list 3");
        // Its answer doesn't count: the program also tells that a storey is larger than the largest sheet.
        table.Time("plan drawing of a storey", [] { vgRunScriptLine("push \"Create GA-drawing\" create", nullptr); });
        play("push \"Create GA-drawing\" close");
    }

    void DrawParts() {  // one after the other, each with its own mark
        act("SelectAll");
        // Numbering has to come first, since the loop tells parts apart by prefix and number.
        act("NumberModified");
        const size_t before = Db().Count(DB_DRAWING);
        std::set<std::pair<std::string, int>> marks;
        for (const int id : Db().Ids(DB_PART)) {
            const db_part_s& part = *Db().Get<db_part_s>(id);
            // The material is tested first, so a concrete footing never enters the set. emplace()
            // then fails for a mark that is already there, and that part is skipped. So
            // marks.size() is also the number of drawings made, which the check after the loop
            // relies on, even if the model has fewer than 11 marks.
            if (part.material != "S235JR" || !marks.emplace(part.number.prefix, part.number.number).second) continue;
            play("objects " + std::to_string(id));
            table.Time("drawing of a part", [] { act("CreateSinglePartDrawings"); });
            if (marks.size() == repeats) break;
        }
        EXPECT_EQ(Db().Count(DB_DRAWING), before + marks.size());
        act("UnselectAll");
    }

    // Two loops: one changes a girder that has connections, the other creates a beam beyond the
    // plant. Both undo their change in each pass, so that every pass starts from the same members.
    void ChangeOne() {
        Ids_t girders = Db().Ids(DB_PART);
        std::erase_if(girders, [](int id) { return Db().Get<db_part_s>(id)->profile != "IPE400"; });
        for (int i = 0; i < repeats; ++i) {
            // Even the smallest plant has 7 * 8 * 6 = 336 girders, so the first 11 exist.
            const int id = girders[size_t(i)];
            selt_add_list({{id, 0, sel_get_object_select_type(id)}}, true);
            act("acmd_display_selected_object_dialog");
            play("set part_attrib profile IPE450");
            table.Time("change one with its connections", [&] { system.Press("part_attrib", "modify"); });
            EXPECT_EQ(Db().Get<db_part_s>(id)->profile, "IPE450");
            table.Time("undo that", [] { act("Undo"); });
            // Without this the next pass would add its girder to the last one and change two at
            // once.
            act("UnselectAll");
        }
        EXPECT_TRUE(drive::CloseFrame("part_attrib"));
        for (int i = 0; i < repeats; ++i) {
            drive::Answer("outside", 1);  // expand it
            // From -5000 to -15,000, left of the plant, which begins near x = 0. Each goes 1000
            // further than the last, so it lies outside even where the last answer has widened the
            // area.
            const std::string x = std::to_string(-5000 - 1000 * i);
            table.Time("create one outside the work area", [&] {
                system.Run("acmd_create_part_by_two_points", "beam", {"pos#" + x + ":0:0", "pos#" + x + ":4000:0"});
            });
            table.Time("undo one outside the work area", [] { act("Undo"); });
        }
    }

    void ChangeAll() {
        // An untimed autosave first, so that the timed one below does not also carry what Build()
        // and earlier steps left to be saved.
        EXPECT_TRUE(io_autosave_now());
        act("SelectAll");
        act("PhaseManager");
        play("push diaPhaseManager butAddPhase");
        play("select diaPhaseManager tablePhases 2");
        table.Time("phase of all", [] { play("push diaPhaseManager butModifyObjects"); });
        play("push diaPhaseManager butOk");
        // The first part stands for all: phase 2 after the change, and phase 1 again after undoing
        // it.
        EXPECT_EQ(Db().Get<db_part_s>(Db().Ids(DB_PART).front())->phase, 2);
        table.Time("autosave after that", [] { EXPECT_TRUE(io_autosave_now()); });
        table.Time("undo the phase of all", [] { act("Undo"); });
        EXPECT_EQ(Db().Get<db_part_s>(Db().Ids(DB_PART).front())->phase, 1);
    }

    void Deliver() {
        // The first four letters make the row's name, "bolt list" from "bolt_list". The targets in
        // main() find the rows by these names.
        for (const std::string list : {"bolt_list", "weld_list", "part_list"})
            table.Time(list.substr(0, 4) + " list", [&] { EXPECT_TRUE(qzRunReportTemplate(list.c_str(), ("./" + list).c_str(), false)); });
        act("SelectAll");
        table.Time("clash check of all", [] { act("ClashCheckManager"); });
    }

    void CopyAll() {
        const size_t before = Db().Count(DB_JOINT);
        act("SelectAll");
        act("CopyTranslate");
        play("push Copy dia_copy_clear");
        // The plant is 24,000 high, so a copy 40,000 up stands clear of it.
        play("set Copy dz 40000");
        drive::Answer("outside", 1);
        table.Time("copy all", [] { play("push Copy dia_copy_apply"); });
        play("push Copy dia_copy_ok");
        // Twice the connections shows that they were copied along with their members.
        EXPECT_EQ(Db().Count(DB_JOINT), 2 * before);
        table.Time("undo that copy", [] { act("Undo"); });
        EXPECT_EQ(Db().Count(DB_JOINT), before);
        act("UnselectAll");
    }

    void CopyInMirror() {
        const size_t before = Db().Count(DB_JOINT);
        act("SelectAll");
        act("CopyMirror");
        // The mirror stands well to the left of the plant, so that the copy does not run into it.
        play("set Copy/mirror x0 -50000");
        play("set Copy/mirror y0 0");
        play("set Copy/mirror angle 90");
        drive::Answer("outside", 1);
        table.Time("copy all in a mirror", [] { play("push Copy/mirror dia_copy_mirror_apply"); });
        play("push Copy/mirror dia_copy_mirror_ok");
        EXPECT_EQ(Db().Count(DB_JOINT), 2 * before);
        act("Undo");
        act("UnselectAll");
    }

    void ChangeGirders() {  // all of them, with their connections
        // Builds a single script line with the ids of all girders, so that they are selected in
        // one go.
        std::string girders = "objects";
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->profile == "IPE400") girders += ' ' + std::to_string(id);
        play(girders);
        act("PartProperties");
        play("push part_attrib get");
        play("set part_attrib profile IPE450");
        table.Time("another profile for all girders", [] { play("push part_attrib modify"); });
        play("push part_attrib cancel");
        const auto isGirder = [](int id) { return Db().Get<db_part_s>(id)->profile == "IPE400"; };
        // A girder that kept its old profile would still be found here. Undoing comes after the
        // check, because it brings IPE400 back.
        EXPECT_TRUE(std::ranges::none_of(Db().Ids(DB_PART), isGirder));
        act("Undo");
        act("UnselectAll");
    }

    void ChangeGrid() {  // which takes along what stands in its bays
        // The values begin with the rest of the field's name: "ycoord ..." completes
        // dia_grid_ycoord.
        const auto type = [](const std::string& values) {
            play("set dia_grid_dialog dia_grid_" + values);
            drive::Answer("New coordinates", 1);
            play("push dia_grid_dialog grid_modify");
        };
        play("objects " + std::to_string(Db().Ids(DB_RASTER).front()));
        act("CreateGrid");
        play("set dia_grid_dialog dia_grid_xcoord \"0 600000\"");
        // The first block has its columns 5000 apart along y, so the second line runs through its
        // second row of columns.
        type("ycoord \"0 5000 600000\"");
        // Set after the lines have their places, so that the timed changes start from a grid that
        // already fits the columns.
        play("set dia_grid_dialog chkbutMagnetic_1 1");
        play("push dia_grid_dialog grid_modify");
        // Times one change of the grid and uses the end of a column to see that members went
        // along. The axis picks the coordinate that has to grow.
        const auto timeChange = [&](const char* row, const std::string& values, double Vector_c::*axis) {
            // The first block begins with footing, column, footing, column. Index 3 is thus the
            // column at the second line, y = 5000, with its top at 4000.
            const int column = Db().Ids(DB_PART).at(3);  // on the line that moves
            const Vector_c before = models().GetAxisPoints(column).back();
            table.Time(row, [&] { type(values); });
            EXPECT_GT(models().GetAxisPoints(column).back().*axis, before.*axis + 1) << row;
            act("Undo");
            play("push dia_grid_dialog grid_get");  // or the next one would change this once more
        };
        // The entries are distances from one line to the next: 4300 in place of 4000 lifts the
        // first level by 300 and those above it as well.
        timeChange("raise a storey", "zcoord \"0 4300 5*4000\"", &Vector_c::z);
        timeChange("move a line of the grid", "ycoord \"0 5300 594700\"", &Vector_c::y);
        play("push dia_grid_dialog grid_close");
        act("UnselectAll");
    }

    // The model is saved and closed before the separate program opens it from the folder "hall",
    // and only then opened here under the clock. The timed opening therefore starts without a
    // loaded model.
    void SaveAndOpen() {
        table.Time("save", [] { act("acmd_save_model"); });
        system.CloseModel();
        HostProgram program;
        program.Run("exit 0\n");  // a first start makes the user's folders
        // The division turns kilobytes into the gigabytes that the target in main() is given in.
        memory = largestSize(program, "exit 0\n", {system / "hall"}) / 1e6;
        table.Time("open with its view", [&] { EXPECT_TRUE(system.OpenModel()); });
    }

    void Share() {  // through a folder
        const std::filesystem::path shared = system / "shared";
        std::filesystem::create_directory(shared);
        // Both answers are needed by the one command below: first the choice to go on without a
        // service, then the folder.
        drive::Answer("No sharing service is installed", 1);
        drive::AnswerFile("Folder for shared models", shared);
        act("StartModelSharing");
        // left goes down only at HEB300 columns, since the profile is tested first. One block has
        // 3 * 64 = 192 of them, so 50 are found at any size. The rest of the parts are passed over
        // without a change.
        int left = 50;
        for (const int id : Db().Ids(DB_PART))
            if (db_part_s part = *Db().Get<db_part_s>(id); part.profile == "HEB300" && left-- > 0) {
                part.profile = "HEB280";
                Db().Update(part);
            }
        models().CommitChanges();
        table.Time("share 50 changed parts", [] { act("FileSynchOut"); });
        // The packet is the proof that something was written for others to read.
        EXPECT_TRUE(std::filesystem::exists(shared / "hall/packets/00001"));
    }

    double memory = 0;  // GB in the real program, with the view open

private:
    // 8 by 8 columns on 6 floors, girders with end plates at both ends, beams with one, and footings with bars.
    void BuildBlock(int number) {
        // One block comes to 384 columns, 7 * 8 * 6 = 336 girders and as many beams, so 1,056
        // members, with 64 footings and 336 * 2 + 336 = 1,008 connections.
        constexpr int lines = 8, floors = 6;
        // Each block has its own spans, so its girders and beams differ in length from those of
        // the other blocks. Block 9 is the widest, 7 * 6360 = 44,520 by 7 * 5270 = 36,890, which
        // still fits the distance of 60,000 in both directions.
        const double spanX = 6000 + 40 * number, spanY = 5000 + 30 * number, height = 4000;
        const auto at = [&](int i, int j, int floor) { return Vector_c{number * 60'000. + i * spanX, j * spanY, floor * height}; };
        // Holds the columns of the floor in hand. Each floor overwrites them, after its girders
        // and beams have been connected.
        int columns[lines][lines] = {};
        for (int floor = 0; floor < floors; ++floor) {
            for (int i = 0; i < lines; ++i)
                for (int j = 0; j < lines; ++j) {
                    if (!floor) AddFooting(at(i, j, 0));
                    columns[i][j] = Member(floor < 3 ? "HEB300" : "HEA320", at(i, j, floor), at(i, j, floor + 1), {0, 1, 0});
                }
            // Girders and beams meet the columns 300 below their upper end. This needs a loop of
            // its own: a girder also connects to column [i + 1][j], which must exist by then.
            const Vector_c down{0, 0, -300};
            for (int i = 0; i < lines; ++i)
                for (int j = 0; j < lines; ++j) {
                    if (i + 1 < lines) {
                        const int girder = Member("IPE400", at(i, j, floor + 1) + down, at(i + 1, j, floor + 1) + down, {0, 0, 1});
                        Connect(columns[i][j], girder);
                        Connect(columns[i + 1][j], girder);
                    }
                    if (j + 1 < lines)
                        Connect(columns[i][j], Member("IPE300", at(i, j, floor + 1) + down, at(i, j + 1, floor + 1) + down, {0, 0, 1}));
                }
        }
        models().CommitChanges();
    }
    static int Member(const char* profile, const Vector_c& a, const Vector_c& b, const Vector_c& up, const char* material = "S235JR") {
        db_part_s part;
        part.profile = profile;
        part.material = material;
        part.up = up;
        return models().CreateBeam(part, a, b);
    }
    static void Connect(int column, int beam) {
        db_joint_c_tag joint;
        joint.joint_no = 101;
        // A status other than 0 counts as a failure and makes the exit code 1.
        EXPECT_EQ(models().GetJointStatus(models().InsertComponent(joint, column, {beam}, {})), 0);
    }
    static void AddFooting(const Vector_c& top) {
        db_rebar_s bars;
        // A block 600 high, its top 200 below the foot of the column. Its material keeps it out of
        // DrawParts().
        bars.part = Member("1500*1500", top - Vector_c{0, 0, 800}, top - Vector_c{0, 0, 200}, {0, 1, 0}, "C25/30");
        bars.kind = REBAR_GROUP;
        bars.size = "16";
        bars.grade = "B500B";
        bars.bendingRadii = {32};
        bars.onPlaneOffsets = {50};
        bars.fromPlaneOffset = 50;
        bars.spacings = {200};
        // A lower corner of the footing: half of 1500 to either side and 800 down. Both polygons
        // start there, one along x and one along y.
        const Vector_c corner = top - Vector_c{750, 750, 800}, x{1500, 0, 0}, y{0, 1500, 0};
        bars.polygons = {{{corner, corner + x}}, {{corner, corner + y}}};
        Db().Insert(bars);
    }
    // Anything with a father is left out, because its connection is in the list itself.
    static Ids_t Whole() {  // what no connection has made
        Ids_t ids;
        for (const int type : {DB_PART, DB_JOINT, DB_REBAR})
            for (const int id : Db().Ids(type))
                if (!Db().Find(id)->father) ids.push_back(id);
        return ids;
    }

    System system;
    Table_c& table;
    const int members;
};

struct Step_s {
    const char* name;
    void (Plant_c::*measure)();
};
// The order in which the steps run if none is named. Sharing comes last, as it leaves 50 columns
// with another profile.
constexpr Step_s allSteps[] = {{"hover", &Plant_c::Hover},     {"storey", &Plant_c::DrawStorey},   {"parts", &Plant_c::DrawParts},
                               {"one", &Plant_c::ChangeOne},   {"phase", &Plant_c::ChangeAll},     {"deliver", &Plant_c::Deliver},
                               {"copy", &Plant_c::CopyAll},    {"mirror", &Plant_c::CopyInMirror}, {"girders", &Plant_c::ChangeGirders},
                               {"grid", &Plant_c::ChangeGrid}, {"save", &Plant_c::SaveAndOpen},    {"share", &Plant_c::Share}};

}  // namespace

int main(int argc, char** argv) {
    std::vector<Step_s> steps;
    // Takes the step names out of the arguments and moves what remains to the front. "10000 hover
    // 1000 grid" leaves 10000 and 1000 for readSizes(), and hover and grid in steps, in the order
    // given. The distance from argv still counts the program's name, as argc does.
    char** const endOfSizes = std::remove_if(argv + 1, argv + argc, [&](const char* word) {
        const auto step = std::ranges::find(allSteps, std::string_view(word), &Step_s::name);
        if (step != std::end(allSteps)) steps.push_back(*step);
        return step != std::end(allSteps);
    });
    if (steps.empty()) steps.assign(std::begin(allSteps), std::end(allSteps));
    const std::vector<int> sizes = readSizes(int(endOfSizes - argv), argv);
    if (sizes.empty()) return 2;
    Table_c table;
    double memory = 0;
    // Each size gets a new plant, and the one before is gone by then. memory ends up as that of
    // the last size.
    for (const int members : sizes) {
        Plant_c plant(table, members);
        plant.Build();
        plant.Look();
        for (const Step_s& step : steps) (plant.*step.measure)();
        memory = plant.memory;
    }
    table.Print("members");
    std::printf("\n");

    bool isGood = true;
    // The targets are meant for this size, so they count only if the last run had it.
    if (sizes.back() == 100'000) {
        const struct {
            const char* row;
            double most;
        } targets[] = {{"select all", 1},
                       {"unselect all", 1},
                       {"show all again", 3},
                       {"hide all", 1},
                       {"colour all by a rule", 1},
                       {"point at one", 0.05},
                       {"plan drawing of a storey", 4},
                       {"drawing of a part", 0.05},
                       {"redraw it", 3},
                       {"open a shaded view of all", 3},
                       {"open with its view", 6},
                       {"phase of all", 5},
                       {"undo the phase of all", 5},
                       {"bolt list", 4},
                       {"weld list", 4},
                       {"part list", 4},
                       {"clash check of all", 20},
                       {"copy all", 20},
                       {"share 50 changed parts", 1},
                       {"change one with its connections", 0.05},
                       {"create one outside the work area", 0.05},
                       {"undo one outside the work area", 0.05}};
        // Rows of steps that did not run are passed over. &= calls holds() for every row, even
        // after one has missed, where && would stop at the first.
        for (const auto& [row, most] : targets)
            if (table.Has(row)) isGood &= holds((std::string(row) + ", s").c_str(), table.Last(row), most);
        // Still 0 if the save step did not run, and then there is nothing to compare.
        if (memory > 0) isGood &= holds("memory with one view, GB", memory, 1.2);
    }
    std::fflush(stdout);
    applExitFunction();
    // Missed targets and failed EXPECT_ checks both lead to 1. A check outside a test is recorded
    // in GoogleTest's ad hoc result.
    return isGood && !testing::UnitTest::GetInstance()->ad_hoc_test_result().Failed() ? 0 : 1;
}
