// A frame of precast concrete as a detailer models it, and what the bending shop and the factory get from it. The figures are those of a
// calculation by hand.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <tuple>
#include <utility>

#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation_file.h"
#include "plana/records/view.h"
#include "reports/content/template_files.h"
#include "scenarios/pours.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/list_text.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

using Lines_t = std::vector<std::string>;
using Fields_t = std::vector<std::pair<std::string, std::string>>;

// What the script lines have printed, gathered over one call of play after another. Clear it right
// before the line whose answer is wanted, or a search may hit something older.
std::string printed;

// A refused line fails the test but doesn't stop it, and the lines after it still run. The message
// shows all that was printed so far, so the first failure is the one to look at.
void play(const Lines_t& lines) {
    for (const std::string& line : lines)
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { printed += text; })) << line << '\n' << printed;
}

// Parts are made through the dialogs as a user would make them, and are found again by their
// names. A name therefore has to be given before the part is created and should be of use only
// once in a model. The members that build the frame choose their coordinates to fit each other:
// the beam rests on the corbel of the column. Those that turn the work plane set it back at their
// end.
class PrecastFrame : public testing::Test {
protected:
    // The name of the model is also its folder: List and several tests read their files from
    // "hall/". A test that opens other models can't use them.
    PrecastFrame() { system.NewModel("hall", false); }

    // Fields that aren't named stay as the dialog has them from earlier calls. A test that makes
    // two kinds of things in a row has to name whatever must change back.
    static void Apply(const std::string& action, const std::string& dialog, const Fields_t& fields) {
        play({"action " + action});
        // Values are quoted since some contain blanks, such as "No hook".
        for (const auto& [field, value] : fields) play({"set " + dialog + ' ' + field + " \"" + value + '"'});
        play({"push " + dialog + " ok"});
    }
    // The pick comes before the points, as commands for reinforcement want to know the concrete
    // part first. An exclamation mark makes coordinates global, so they hold in any work plane.
    // Interrupt ends the command, which would otherwise wait for another set of points. A row of
    // points is closed by its first point if it is an outline, and ended by giving the last point
    // twice if it is a line.
    static void Create(const std::string& action, const Lines_t& points, const std::string& pick = "") {
        play({"action " + action});
        if (!pick.empty()) play({"pick \"View_01 window_1\" " + pick});
        for (const std::string& point : points) play({"keyin !" + point});
        play({"action Interrupt"});
    }
    // The plane goes through the origin, with a point on its x axis and one on its y axis. The
    // points are global, so the plane can be set back whatever it was before. An upright plane is
    // needed for slabs and cuts whose outline stands upright, as their thickness is at right
    // angles to the plane.
    static void WorkPlane(const char* x, const char* y) {
        play({"action WorkPlaneByThreePoints", "keyin !0,0,0", std::string("keyin !") + x, std::string("keyin !") + y});
    }
    static std::string Part(const std::string& name) {  // "126"
        int found = 0;
        // If several parts have this name, the last one of the list is taken. If none has it the
        // answer is "0", and the test goes on after the failure.
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == name) found = id;
        EXPECT_TRUE(found) << name;
        return std::to_string(found);
    }
    // Defaults are a cover of 30 on all sides and straight ends. The caller's own fields are added
    // behind them and so win, as the dialog takes the fields in their order. The points are the
    // shape of one bar with its last point given twice, and then the two ends of the range in
    // which the bars are spread.
    static void Bars(const Fields_t& own, const std::string& pick, const Lines_t& points) {
        Fields_t fields{{"txtFldGrade", "B500B"},  {"txtFldOffsetXY", "30"},       {"txtFldOffsetZ", "30"},     {"txtFldStartOffset", "30"},
                        {"txtFldEndOffset", "30"}, {"optMnuStartHook", "No hook"}, {"optMnuEndHook", "No hook"}};
        fields.insert(fields.end(), own.begin(), own.end());
        Apply("RebarGroupProperties", "rebar_group", fields);
        Create("CreateRebarGroup", points, pick);
    }

    // The box around the points by which the group was drawn and not around its bars, so neither
    // covers nor bends enter the figures that are compared with it.
    static geometry::Extrema_c Handles(int bars) {
        geometry::Extrema_c box;
        db_rebar_s record;
        EXPECT_TRUE(models().ReadObjectRecord(bars, DB_REBAR, record));
        for (const db_polygon_s& polygon : record.polygons)
            for (const Vector_c& p : polygon.points) box.Add(p);
        return box;
    }

    // The footing reaches from -1000 to -100 and the pocket's cutter from -800 to 0, so the pocket
    // is 700 deep and open at the top. The column of 400 stands in it from -750 on, 50 above its
    // bottom, and has 100 of room on each side of the 600.
    void Column() {  // with a corbel, in the pocket of a footing
        Apply("PadFootingProperties", "diaConcretePadFooting",
              {{"profile", "1800*1800"}, {"top", "-100"}, {"bottom", "-1000"}, {"optionmenu_cast_unit_type", "Cast in place"}});
        Create("CreatePadFooting", {"0,0,0"});
        const Fields_t covers{
            {"CoverThicknessTop", "25"}, {"CoverThicknessBottom", "25"}, {"CoverThicknessLeft", "25"}, {"CoverThicknessRight", "25"}};
        Fields_t column{{"name", "POCKET"}, {"profile", "600*600"}, {"bottom", "-800"}, {"top", "0"}};
        Apply("ConcreteColumnProperties", "diaConcreteColumn", column);
        Create("CreateConcreteColumn", {"0,0,0"});
        // The cutter has done its work once the cut is made. It is deleted so that it is neither
        // numbered nor listed as a part.
        play({"run acmd_create_cut_with_part \"\" obj#" + Part("FOOTING") + " obj#" + Part("POCKET"), "objects " + Part("POCKET"),
              "action DeleteSelected"});
        column = {{"name", "COLUMN"}, {"profile", "400*400"}, {"bottom", "-750"}, {"top", "7000"}};
        column.insert(column.end(), covers.begin(), covers.end());
        Apply("ConcreteColumnProperties", "diaConcreteColumn", column);
        Create("CreateConcreteColumn", {"0,0,0"});
        // The outline of the corbel is drawn in an upright plane: it stands out by 250, from 200
        // to 450, and is 500 high at the column and 250 at its tip. Its thickness of 400 goes to
        // both sides of the plane, as wide as the column.
        WorkPlane("1000,0,0", "0,0,1000");
        Apply("ConcreteSlabProperties", "diaConcreteSlab",
              {{"name", "CORBEL"}, {"profile", "400"}, {"position_depth", "Middle"}, {"optionmenu_cast_unit_type", "Precast"}});
        Create("CreateConcreteSlab", {"200,0,3100", "450,0,3100", "450,0,2850", "200,0,2600", "200,0,3100"});
        WorkPlane("1000,0,0", "0,1000,0");
        play({"objects " + Part("COLUMN") + ' ' + Part("CORBEL"), "action CreateCastUnit"});

        // Stirrups around the section, spread from the foot at -750 to the top at 7000. Of the
        // 7750, 60 are cover and 8 are the bar itself, so 7682 at 200 or less makes 39 spaces and
        // 40 stirrups. Their sides are 400 less twice 30, which is 340; the list is searched for
        // these figures.
        Bars({{"txtFldSize", "8"},
              {"txtFldBendingRadius", "16"},
              {"optMnuStartHook", "Hook of 135°"},
              {"optMnuEndHook", "Hook of 135°"},
              {"optMnuRebarMethod", "target"},
              {"txtFldTargetSpacing", "200"}},
             "0 -200 5000",
             {"-200,-200,-750", "200,-200,-750", "200,200,-750", "-200,200,-750", "-200,-200,-750", "-200,-200,-750", "-200,-200,-750",
              "-200,-200,7000"});
        // Three ties around column and corbel together, in the upper 200 of the corbel.
        Bars({{"txtFldSize", "12"}, {"txtFldBendingRadius", "24"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "3"}},
             "450 0 3000",
             {"-200,-200,3100", "450,-200,3100", "450,200,3100", "-200,200,3100", "-200,200,3100", "-200,-200,3100", "-200,-200,2900"});
    }

    // The beam begins at 220, 20 clear of the column's face, and rests on the corbel up to 450.
    // Four strands lie 50 above its lower side, which is 650 below its top of 700; the inner two
    // are 200 apart. The drawing has to show both figures.
    void Beam() {  // on the corbel, with strands
        Apply("ConcreteBeamProperties", "diaConcreteBeam",
              {{"name", "ITBEAM"},
               {"profile", "RCDL700*300-300*150"},
               {"position_depth", "Front"},
               {"optionmenu_cast_unit_type", "Precast"}});
        Create("CreateConcreteBeam", {"220,0,3100", "7220,0,3100"});
        Apply("StrandProperties", "rebar_strand_pattern", {});
        // Four places for the strands, the last one twice to end them, and then the beginning and
        // the end of the beam.
        Create("CreateStrands",
               {"220,-250,3150", "220,-100,3150", "220,100,3150", "220,250,3150", "220,250,3150", "220,0,3100", "7220,0,3100"},
               "5000 -150 3700");
    }

    void Panel() {  // two leaves with insulation between, a window and a mesh
        // Each leaf begins where the one before ends: -1000 less 150 is -1150, less 100 is -1250.
        // Whoever changes a thickness has to move the leaves behind it.
        const std::tuple<const char*, const char*, const char*, int> leaves[] = {
            {"INNER", "3400*150", "C30/37", -1000}, {"INSULATION", "3400*100", "EPS", -1150}, {"OUTER", "3400*80", "C30/37", -1250}};
        std::string all = "objects";
        for (const auto& [name, profile, material, y] : leaves) {
            Apply("ConcretePanelProperties", "diaConcretePanel",
                  {{"name", name}, {"profile", profile}, {"material", material}, {"position_plane", "Right"}, {"position_depth", "Front"}});
            const std::string at = ',' + std::to_string(y) + ",0", end = "6800" + at;
            Create("CreateConcretePanel", {"400" + at, end, end});
            all += ' ' + Part(name);
        }
        WorkPlane("1000,0,0", "0,0,1000");
        // A cut belongs to one part, so the window is cut into each leaf on its own. Its outline
        // lies on one plane in front of them all and still has to go through every leaf.
        for (const auto& leaf : leaves)
            play({"run acmd_create_cut_with_polygon \"\" obj#" + Part(std::get<0>(leaf)) +
                  " posc#1500:-1000:900;2700:-1000:900;2700:-1000:2300;1500:-1000:2300"});
        play({all, "action CreateCastUnit"});
        WorkPlane("1000,0,0", "0,1000,0");
    }

    // The outline is drawn upright, from the foot over the steps to the top and back along the
    // lower side. The width of 1200 goes to both sides of the plane, which puts the side faces at
    // y = -600 and 600.
    void Stair() {  // ten steps of 175 x 280 on a flight of 180, and bars along its lower side
        WorkPlane("1000,0,0", "0,0,1000");
        const auto at = [](double x, double z) { return std::to_string(x + 12000) + ",0," + std::to_string(z); };
        // The thickness of 180 is at right angles to the flight. Measured upright it is longer:
        // with a slope of 0.625 it is 180 times 1.179, about 212.
        const double slope = 175.0 / 280, depth = 180 * std::hypot(1, slope);
        Lines_t outline{at(0, 0)};
        // Two points for each step: the upper end of its riser, and the front end of its tread.
        for (int step = 1; step <= 10; ++step) {
            outline.push_back(at((step - 1) * 280, step * 175));
            outline.push_back(at(step * 280, step * 175));
        }
        const Lines_t lower{at(2800, 1575 - depth), at(depth / slope, 0)};
        outline.insert(outline.end(), lower.begin(), lower.end());
        outline.push_back(outline.front());
        Apply("ConcreteSlabProperties", "diaConcreteSlab",
              {{"name", "STAIR"}, {"profile", "1200"}, {"position_depth", "Middle"}, {"optionmenu_cast_unit_type", "Precast"}});
        Create("CreateConcreteSlab", outline);
        WorkPlane("1000,0,0", "0,1000,0");
        // Moves a point from the middle plane to a side face. It replaces the first ",0," of the
        // text, which is the y between x and z as written by the function above.
        const auto beside = [](std::string point, const char* y) {
            return point.replace(point.find(",0,"), 3, std::string(",") + y + ",");
        };
        // Five points of the shape, of which the last one is repeated, are moved to the near side.
        // The two added afterwards are the range from one side face to the other.
        Lines_t bar{at(0, 0), lower[1], lower[0], at(2800, 1750), at(2800, 1750)};
        for (std::string& point : bar) point = beside(point, "-600");
        bar.push_back(beside(at(0, 0), "-600"));
        bar.push_back(beside(at(0, 0), "600"));
        Bars({{"txtFldSize", "12"}, {"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "150"}}, "13400 -600 800", bar);
    }

    // The opening of 1 by 2 m lies left of the break at 6000. The pours are therefore 6 by 5 less
    // 2, which is 28, and 4 by 5, which is 20 square metres; with a thickness of 0.2 that makes
    // 5.6 and 4 cubic metres.
    void Slab() {  // with an opening, cast in two pours
        // Pours have to be switched on before the slab is made and its break is drawn.
        pours.emplace();
        Apply("ConcreteSlabProperties", "diaConcreteSlab",
              {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}, {"optionmenu_cast_unit_type", "Cast in place"}});
        Create("CreateConcreteSlab", {"0,400,3800", "10000,400,3800", "10000,5400,3800", "0,5400,3800", "0,400,3800"});
        play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("SLAB") +
              " posc#2000:2000:3800;3000:2000:3800;3000:4000:3800;2000:4000:3800"});
        Create("CreatePourBreak", {"6000,400,3800", "6000,5400,3800"}, "10000 3000 3800");
    }

    using Figures_t = std::map<std::string, double>;  // and where the middle of their lines is, from the left
    static Figures_t Figures() {                      // of the open drawing
        printed.clear();
        play({"drawing"});
        Figures_t figures;
        std::istringstream lines(printed);
        for (std::string line; std::getline(lines, line);) {
            std::string kind, id, text;
            // Lines without all five fields are passed over. If a figure occurs more than once,
            // the first one is kept, so the position that belongs to it is that of the first.
            double x = 0, y = 0;
            if (std::istringstream(line) >> kind >> id >> x >> y >> text && kind == "DIMENSION") figures.emplace(text, x);
        }
        return figures;
    }
    // Builds a wall of 8000 by 2400 with the given openings, draws it, moves the opening at x =
    // 2000 and brings the same drawing up to date. The figures of before and after can be
    // compared, as no new drawing is made in between. The drawing is still open on return, and a
    // caller that wants another one has to close it first.
    std::pair<Figures_t, Figures_t> MoveDoor(const Lines_t& holes) {  // by 600, the first of them; of the drawing of their wall
        Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "2400*250"}});
        Create("CreateConcretePanel", {"0,0,0", "8000,0,0", "8000,0,0"});
        WorkPlane("1000,0,0", "0,0,1000");
        for (const std::string& hole : holes) play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("WALL") + " posc#" + hole});
        WorkPlane("1000,0,0", "0,1000,0");
        Apply("RebarMeshProperties", "rebar_mesh", {{"txtMeshCatalogType", "A393"}, {"txtFldOffsetXY", "30"}, {"txtFldOffsetZ", "30"}});
        Create("CreateRebarMesh", {"0,-125,0", "8000,-125,0", "8000,-125,2400", "0,-125,2400", "0,-125,0", "0,-125,0", "8000,-125,0"},
               "7800 -125 1200");
        play({"objects " + Part("WALL"), "action NumberModified", "action CreateCastUnitDrawings", "action DrawingList",
              "activate Drawing_selection dia_draw_select_list 1"});
        const Figures_t before = Figures();
        // The pick lies on the left edge of the door, at half its height and on the face of the
        // wall, so the opening is selected and not the wall. The fields of the move are cleared
        // first, since the dialog keeps the distances of the move before.
        play({"action CloseDrawing", "close Drawing_selection", "action UnselectAll", "pick \"View_01 window_1\" 2000 -125 1000",
              "action MoveTranslate", "push Move dia_move_clear", "set Move dx 600", "push Move dia_move_apply", "push Move dia_move_ok",
              "action NumberModified", "action DrawingList", "select Drawing_selection dia_draw_select_list 1",
              "push Drawing_selection dia_draw_select_update", "activate Drawing_selection dia_draw_select_list 1"});
        return {before, Figures()};
    }

    // The views along the grid have to be made first, as the plan is chosen from their list by
    // name. The drawing stays open, so that Figures or a line "drawing" can read it.
    static void OpenPlan() {  // a new one, of level 0
        play({"action SelectAll", "action NumberModified", "action UnselectAll", "action GridViews",
              "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
              "close \"Modelling named views\"", "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"",
              "push \"Create GA-drawing\" create", "push \"Create GA-drawing\" close", "action DrawingList",
              "activate Drawing_selection dia_draw_select_list 1"});
    }

    std::string List(const std::string& name) {
        play({"action CreateReport", "set qz_report_dialog show_report 0"});
        const std::vector<std::string> names = ListReportTemplates();
        // The dialog counts its rows from 1, so the place in the list of templates is one too low.
        const auto row = std::ranges::find(names, name) - names.begin() + 1;
        play({"select qz_report_dialog qz_report_list " + std::to_string(row), "push qz_report_dialog create_all",
              "push qz_report_dialog close"});
        return readFile(system / ("hall/" + name + ".qzr"));
    }
    // Leaves no drawing behind: the new one is deleted after it was read. That is why row 1 of the
    // list can be opened in the next call as well. The answer to the question about deleting is
    // given before the button is pushed, since the question comes up while that line runs.
    static std::string Drawing(const std::string& part) {  // its texts and dimensions
        play({"objects " + Part(part), "action CreateCastUnitDrawings", "action DrawingList",
              "activate Drawing_selection dia_draw_select_list 1"});
        printed.clear();
        play({"drawing", "action CloseDrawing", "action DrawingList", "select Drawing_selection dia_draw_select_list 1",
              "answer \"elete\" 1", "push Drawing_selection dia_draw_select_delete", "push Drawing_selection close"});
        return printed;
    }

    System system;
    // Declared after system and so destroyed before it: switching pours off runs script lines,
    // which need the program still there. It is empty unless a test makes a slab with pours.
    std::optional<Pours> pours;
};

}  // namespace

TEST_F(PrecastFrame, IsBuiltListedAndDrawnWithoutARemark) {
    Column();
    Beam();
    Panel();
    Stair();
    Slab();
    play({"action SelectAll", "action CheckCoverThickness", "action UnselectAll", "action NumberModified"});
    const std::string checked = readFile(system / "hall/CoverThicknessCheck.log");
    EXPECT_EQ(checked.find("Failing"), checked.npos) << checked;

    // Texts that have to be in each list. The bars of the stair run level at first and then rise
    // by 1363 over 2460, which is 29 degrees, and end upright, which leaves a bend of 61. A strand
    // weighs 7 times 0.726, or 5.08, and four of them 20.3. The panel has 0.23 times 20.08 square
    // metres of concrete, which is 4.618.
    const std::pair<const char*, std::vector<const char*>> lists[] = {
        {"rebar_list",
         {"40  8           B500B     51                1456        340        340         74         74          0        16      0.57",
          " 135 3*90 135\n",                                            // the stirrups
          " 61 29\n",                                                   // the stair
          "5.08       20.3\n"}},                                        // strands: 7 m of 0.726 kg
        {"cast_unit_list", {"4.618      11586\n"}},                     // 0.15 and 0.08 of 6.4 x 3.4 less 1.2 x 1.4, without the insulation
        {"pour_list", {" 20.00       4.000 ", " 28.00       5.600 "}},  // 4 and 6 of 5 m, less the opening
    };
    for (const auto& [name, pieces] : lists) {
        // Blanks are squeezed on both sides, so the widths of the columns in the templates don't
        // matter, but the order of the figures does.
        const std::string list = List(name);
        for (const char* piece : pieces) EXPECT_NE(squeezed(list).find(squeezed(piece)), list.npos) << piece << " is missing in\n" << list;
    }
    EXPECT_NE(Drawing("FOOTING").find("  700\n"), std::string::npos) << "how deep the pocket is\n" << printed;
    EXPECT_EQ(Drawing("COLUMN").find("  221.5\n"), std::string::npos) << "its section goes through the slope of the corbel\n" << printed;
    const std::string beam = Drawing("ITBEAM");
    for (const char* distance : {"  200\n", "  650\n"}) EXPECT_NE(beam.find(distance), beam.npos) << "of the strands\n" << beam;
    const std::string slab = Drawing("SLAB");
    EXPECT_NE(slab.find("DRAWING_PART", slab.find("DRAWING_PART") + 1), slab.npos) << slab;
    EXPECT_NE(slab.find("  6000\n"), slab.npos) << "where it lies\n" << slab;
    EXPECT_LT(slab.find("DRAWING_PART", slab.find("DRAWING_PART") + 1), slab.rfind("DRAWING_VIEWS")) << "the pour break in its first view\n"
                                                                                                     << slab;
}

TEST_F(PrecastFrame, AMeshEndsAtOpeningsOfAnyKindAndPassesARecessBelow) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "250"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "6000,0,0", "6000,4000,0", "0,4000,0", "0,0,0"});
    // The slab reaches from -250 to 0. The sleeve goes from -500 to 500 and cuts it through; the
    // recess ends at -150 and takes only the lower 100, which leaves 150 of concrete above it. The
    // mesh lies near the top, so it has to stop at the first and may cross the second.
    const std::tuple<const char*, const char*, const char*, const char*> cutters[] = {{"SLEEVE", "D800", "500", "2000,2000,0"},
                                                                                      {"RECESS", "1000*1000", "-150", "4500,2000,0"}};
    for (const auto& [name, profile, top, place] : cutters) {
        Apply("ConcreteColumnProperties", "diaConcreteColumn", {{"name", name}, {"profile", profile}, {"bottom", "-500"}, {"top", top}});
        Create("CreateConcreteColumn", {place});
        play({"run acmd_create_cut_with_part \"\" obj#" + Part("SLAB") + " obj#" + Part(name), "objects " + Part(name),
              "action DeleteSelected"});
    }
    Apply("RebarMeshProperties", "rebar_mesh", {{"txtMeshCatalogType", "A252"}});
    Create("CreateRebarMesh", {"0,0,0", "6000,0,0", "6000,4000,0", "0,4000,0", "0,0,0", "0,0,0", "6000,0,0"}, "5800 3800 0");
    const Ids_t meshes = productmodel::Structural().ObjectIds(DB_REBAR);
    ASSERT_EQ(meshes.size(), 1u);
    const std::unique_ptr<coRebar_c> mesh(model::GetCoCreatorInterface()->OpenRebar(meshes[0]));
    double toSleeve = 1e9, toRecess = 1e9;
    // Each wire is sampled at 1001 places, 6 mm apart on a wire of 6000, and its distance from the
    // middle of both openings is measured in plan. The bars are taken as straight from their first
    // point to their last.
    for (const BarLine_s& bar : mesh->GetBarPolylines())
        for (int i = 0; i <= 1000; ++i) {
            const Vector_c p = bar.points.front() + (bar.points.back() - bar.points.front()) * (i / 1000.0);
            toSleeve = std::min(toSleeve, std::hypot(p.x - 2000, p.y - 2000));
            toRecess = std::min(toRecess, std::hypot(p.x - 4500, p.y - 2000));
        }
    // The sleeve's radius is 400, so more than 420 leaves at least 20 to its edge. The recess
    // reaches 500 from its middle, so a wire that comes closer than 200 runs across it.
    EXPECT_GT(toSleeve, 420) << "its cover";
    EXPECT_LT(toRecess, 200) << "there is concrete around it";
}

TEST_F(PrecastFrame, SectionsTakeTheScaleThatIsAskedFor) {
    Column();
    play({"action NumberModified"});
    struct Case_s {
        std::string allowed, own, shown;
    };
    // In the first case 10 isn't among the allowed scales of 25 and 50, and the section takes
    // 1:25. With an empty list 12 is taken as it stands, while 10 comes out as 1:20.
    for (const Case_s& asked : {Case_s{"25 50", "10", "1:25"}, Case_s{"", "12", "1:12"}, Case_s{"", "10", "1:20"}}) {
        // A field is set after its page has been chosen in the tree, and the dialog is confirmed
        // once at the end, so both values apply to the next drawing together.
        play({"action CastUnitDrawingProperties", "push cudraw_dial all_values",
              "tree cudraw_dial gratCastUnitDrawingAttributesMenuTree select \"Cast unit drawing properties/Layout\"",
              "set cudraw_dial gr_wdl_cut_scales \"" + asked.allowed + '"',
              "tree cudraw_dial gratCastUnitDrawingAttributesMenuTree select \"Cast unit drawing properties/Section view\"",
              "set cudraw_dial dc.cut_scale " + asked.own, "push cudraw_dial ok"});
        EXPECT_NE(Drawing("FOOTING").find("A   " + asked.shown), std::string::npos) << asked.shown << '\n' << printed;
    }
}

TEST_F(PrecastFrame, DiagonalsAtBothFacesHaveOneMarkAndNoDimensions) {
    Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "3000*250"}});
    Create("CreateConcretePanel", {"0,0,0", "5000,0,0", "5000,0,0"});
    // The same bar at either face of a wall of 250. Being alike they get one number, and the
    // drawing needs one mark that counts two. Their extent along the wall, 2200 less 1500, is the
    // 700 that may not be set out.
    for (const std::string y : {",-80,", ",80,"})
        Create("CreateSingleRebar", {"1500" + y + "1100", "2200" + y + "500", "2200" + y + "500"}, "5000 0 1500");
    play({"action NumberModified"});
    const std::string wall = Drawing("WALL");
    EXPECT_NE(wall.find("  2  Ø 12   R\\1\n"), wall.npos) << wall;
    EXPECT_EQ(wall.find("  700"), wall.npos) << "they lie across a corner\n" << wall;
}

TEST_F(PrecastFrame, AClickOnConcreteMeansNotTheBarsInside) {
    Column();
    // The view is turned by 30 and tilted by 20, so bars and edges don't cover each other as they
    // would in a view straight from the front.
    play({"view3d -30 20", "action FitWorkArea"});
    const int column = std::stoi(Part("COLUMN"));
    // Places on the column's front face at y = -200. The bars have a cover of 30 and lie behind
    // it, so a click there has to give the column alone, without a bar and without its cast unit.
    for (const char* place : {"-168 -200 2148", "-51 -200 1608", "41 -200 4173", "84 -200 3970", "54 -200 2389"}) {
        play({"action UnselectAll", std::string("pick \"View_02 window_1\" ") + place});
        EXPECT_EQ(selt_get_selected_ids(), Ids_t{column}) << place;
    }
}

// --- A car park deck: what its detailer relies on without looking

TEST_F(PrecastFrame, CoversAreCheckedAtTheFacesForWhichTheyWereGiven) {
    // Everything is deleted after the check, so the footing is checked without the slab, and a
    // finding can't come from the part before.
    const auto checked = [&] {
        play({"action SelectAll", "action CheckCoverThickness", "action DeleteSelected"});
        return readFile(system / "hall/CoverThicknessCheck.log");
    };
    // The bars lie 5 from the face along which they run, and the other distances of 1000 keep them
    // far from every other face. Only one cover can be too small then, and the log has to name the
    // right face with the value that was given for it.
    const Fields_t bars{{"txtFldOffsetXY", "5"},     {"txtFldOffsetZ", "1000"},       {"txtFldStartOffset", "1000"},
                        {"txtFldEndOffset", "1000"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "5"}};
    Apply("ConcreteSlabProperties", "diaConcreteSlab",
          {{"profile", "250"}, {"position_depth", "Behind"}, {"CoverThicknessTop", "40"}, {"CoverThicknessBottom", "30"}});
    Create("CreateConcreteSlab", {"0,0,0", "6000,0,0", "6000,4000,0", "0,4000,0", "0,0,0"});
    Bars(bars, "0 0 -100", {"0,0,0", "6000,0,0", "6000,0,0", "0,0,0", "0,4000,0"});
    const std::string slab = checked();
    EXPECT_NE(slab.find("TOP - 5.0 < 40.0"), slab.npos) << slab;

    Apply("PadFootingProperties", "diaConcretePadFooting",
          {{"profile", "3000*3000"}, {"bottom", "-1000"}, {"top", "-500"}, {"CoverThicknessBottom", "50"}});
    Create("CreatePadFooting", {"0,0"});
    Bars(bars, "-1500 -1500 -700", {"-1500,-1500,-1000", "1500,-1500,-1000", "1500,-1500,-1000", "-1500,-1500,-1000", "-1500,1500,-1000"});
    const std::string footing = checked();
    EXPECT_NE(footing.find("BOTTOM - 5.0 < 50.0"), footing.npos) << footing;
}

// An opening has to go on through its part when the part gets thicker or moves, and a pocket has
// to keep its depth. Volumes tell both: an opening that no longer went through, or a pocket that
// got deeper, would change the sum.
TEST_F(PrecastFrame, OpeningsAndPocketsFollowTheFacesOfTheirPart) {
    // Getting the part's own values first matters: modify writes the fields of the dialog to the
    // part, and those left over from another part would come along. The dialog has to be open
    // already, which is why the tests run its action before they call this.
    const auto change = [](const std::string& part, const std::string& dialog, const Fields_t& fields) {
        play({"objects " + Part(part), "push " + dialog + " get"});
        for (const auto& [field, value] : fields) play({"set " + dialog + ' ' + field + ' ' + value});
        play({"push " + dialog + " modify", "action UnselectAll"});
    };
    const auto volume = [](const std::string& part) {  // in litres
        model::store::Value_t value;
        EXPECT_TRUE(models().GetReportValue(std::stoi(Part(part)), "VOLUME", value));
        return std::round(std::get<double>(value) / 1e6);
    };
    // The cutter reaches from -100 to 50, so it takes 500 by 500 by 100, or 25 litres, from the
    // top of the slab. The part above the slab keeps the pocket open.
    Apply("ConcreteColumnProperties", "diaConcreteColumn", {{"name", "POCKET"}, {"profile", "500*500"}, {"bottom", "-100"}, {"top", "50"}});
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "DECK"}, {"profile", "250"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "4000,0,0", "4000,2000,0", "0,2000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("DECK") + " posc#500:500:0;1500:500:0;1500:1500:0;500:1500:0"});
    Create("CreateConcreteColumn", {"3000,1000,0"});
    play({"run acmd_create_cut_with_part \"\" obj#" + Part("DECK") + " obj#" + Part("POCKET"), "objects " + Part("POCKET"),
          "action DeleteSelected", "action ConcreteSlabProperties"});
    // 4 by 2 m with a thickness of 250 is 2000 litres. The opening of 1 by 1 m takes 250 and the
    // pocket 25.
    ASSERT_EQ(volume("DECK"), 2000 - 250 - 25);
    const std::pair<Fields_t, double> changes[] = {{{{"profile", "270"}}, 0.27},
                                                   {{{"value_position_depth", "20"}}, 0.27},
                                                   {{{"profile", "500"}, {"position_depth", "Front"}}, 0.5},
                                                   {{{"profile", "200"}, {"position_depth", "Middle"}}, 0.2}};
    for (const auto& [fields, thickness] : changes) {
        change("DECK", "diaConcreteSlab", fields);
        // The slab without its opening is 7 square metres, so a thickness of 270 gives 1890 less
        // 25 for the pocket, 1865 litres. The pocket takes 25 whatever the thickness is and
        // wherever the slab lies.
        EXPECT_EQ(volume("DECK"), std::round(7000 * thickness - 25)) << fields[0].second;
    }
    // One step back for each of the four changes, and the cuts have to go back with the slab.
    play({"action Undo", "action Undo", "action Undo", "action Undo"});
    EXPECT_EQ(volume("DECK"), 2000 - 250 - 25);

    Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "3000*200"}, {"position_depth", "Front"}});
    Create("CreateConcretePanel", {"0,5000,0", "6000,5000,0", "6000,9000,0", "6000,9000,0"});  // around a corner
    play({"action WorkPlaneByThreePoints", "keyin !0,5000,0", "keyin !1000,5000,0", "keyin !0,5000,1000",
          "run acmd_create_cut_with_polygon \"\" obj#" + Part("WALL") + " posc#2000:5000:0;3000:5000:0;3000:5000:2000;2000:5000:2000"});
    const double before = volume("WALL");
    play({"action ConcretePanelProperties"});
    change("WALL", "diaConcretePanel", {{"profile", "3000*400"}});
    // The door takes 1000 by 2000 by 200, or 400 litres, and has to take 800 from the wall of
    // twice the thickness. If it stayed as deep as it was, the wall would have 400 too many.
    EXPECT_NEAR(volume("WALL"), 2 * before, 1) << "the door goes through";

    // A pipe of 200 by 200 mm goes upright through a beam, another one 100 mm into its side. Then the beam's end is moved up, or aside.
    WorkPlane("1000,0,0", "0,1000,0");
    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "TIE"}, {"profile", "400*400"}, {"position_depth", "Middle"}});
    Create("CreateConcreteBeam", {"0,3500,0", "6000,3500,0"});
    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "PIPE"}, {"profile", "200*200"}});
    for (const Lines_t& ends : {Lines_t{"2000,3500,-300", "2000,3500,300"}, {"4000,3600,0", "4000,4000,0"}}) {
        Create("CreateConcreteBeam", ends);
        play({"run acmd_create_cut_with_part \"\" obj#" + Part("TIE") + " obj#" + Part("PIPE"), "objects " + Part("PIPE"),
              "action DeleteSelected"});
    }
    // The beam has 960 litres. The upright pipe takes 200 by 200 by 400, which is 16; the other
    // one begins at y = 3600, 100 inside the face at 3700, and takes 4.
    ASSERT_EQ(volume("TIE"), 960 - 16 - 4);
    // Picking the handle at the end of the selected beam makes the move apply to this end alone.
    // It lies at 6000, 3500, 0, so the beam has to be back in its first place before this is
    // called again.
    const auto moveEnd = [](const std::string& by) {
        play({"objects " + Part("TIE"), "pick \"View_01 window_1\" 6000 3500 0", "action MoveTranslate", "set Move " + by + " 1500",
              "push Move dia_move_apply", "push Move dia_move_ok"});
    };
    // In metres: the beam is now 6.185 long, and an upright line through it is longer than its
    // height by the factor 1.031.
    const double length = std::hypot(6, 1.5), slope = length / 6;
    moveEnd("dz");
    play({"action ConcreteBeamProperties"});
    change("TIE", "diaConcreteBeam", {{"profile", "800*800"}});
    // With a section of 800 by 800 there are 640 litres to a metre, and the pipe takes 32 times
    // 1.031. The pocket in the side doesn't count any more: at x = 4000 the beam has gone up by
    // 1000, clear of it.
    EXPECT_NEAR(volume("TIE"), 640 * length - 32 * slope, 1) << "the pipe goes through";
    // Two steps back, for the profile and for the move. The upward distance is set to 0, since the
    // dialog keeps it and the next move goes sideways only.
    play({"action Undo", "action Undo", "action MoveTranslate", "set Move dz 0"});
    moveEnd("dy");
    // At x = 2000 the beam has gone aside by 500. Half its width and half the pipe are 300
    // together, so the upright pipe misses it, and only the pocket of 4 litres is left, which has
    // followed the face.
    EXPECT_NEAR(volume("TIE"), 160 * length - 4, 1) << "the other one is as deep as before";
}

TEST_F(PrecastFrame, BarsOfAWallWithACornerFollowIt) {
    // The group is opened for this one call and let go again; what is returned is a copy of its
    // lines, which later changes of the model don't touch.
    const auto barsOf = [](int group) {
        return std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(group))->GetBarPolylines();
    };
    // Only the first bar of the group is measured, from end to end, so this is for groups of
    // straight bars that are alike.
    const auto lengthOf = [&](int group) {
        const std::vector<Vector_c> bar = barsOf(group).at(0).points;
        return std::round(geometry::Distance(bar.front(), bar.back()));
    };
    const Fields_t apart{
        {"txtFldStartOffset", "25"}, {"txtFldEndOffset", "25"}, {"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "200"}};
    const std::tuple<const char*, const char*, const char*> kinds[] = {
        {"ConcretePanelProperties", "diaConcretePanel", "CreateConcretePanel"},
        {"ConcreteBeamProperties", "diaConcreteBeam", "CreateConcretePolybeam"}};
    // A panel with a corner and a beam with one have to behave alike, so both go through the same
    // steps, each in a new model.
    for (const auto& [properties, dialog, create] : kinds) {
        SCOPED_TRACE(create);
        system.CloseModel();
        system.NewModel(create, false);
        Apply(properties, dialog, {{"name", "WALL"}, {"profile", "2500*250"}, {"position_depth", "Front"}, {"position_plane", "Middle"}});
        // The axis runs 125 inside the outer faces of a wall of 250, so these lie at y = 0 and x =
        // 4000. All three groups are drawn on them.
        Create(create, {"0,125,0", "3875,125,0", "3875,3000,0", "3875,3000,0"});
        Bars(apart, "2000 0 1000", {"0,0,0", "4000,0,0", "4000,0,0", "0,0,0", "0,0,2500"});
        Bars(apart, "2000 0 1000", {"0,0,0", "0,0,2500", "0,0,2500", "0,0,0", "4000,0,0"});
        Bars(apart, "4000 2000 1000", {"4000,0,0", "4000,3000,0", "4000,3000,0", "4000,0,0", "4000,0,2500"});
        const Ids_t groups = productmodel::Structural().ObjectIds(DB_REBAR);
        ASSERT_EQ(groups.size(), 3u);
        // The groups are taken in the order in which they were made. Bars along the wall have 4000
        // less twice 25, which is 3950.
        const int along = groups[0], upright = groups[1], aroundTheCorner = groups[2];
        ASSERT_EQ(lengthOf(along), 3950);
        const size_t count = barsOf(upright).size();
        const double x = barsOf(aroundTheCorner).at(0).points.at(0).x;

        // Both ends of the second leg are picked, so the leg moves by 200 as a whole and the first
        // one gets longer: its bars grow to 4150, there is room for one more upright bar at a
        // spacing of 200, and the bars of the second leg go along.
        play({"objects " + Part("WALL"), "pick \"View_01 window_1\" 3875 125 0", "pick \"View_01 window_1\" 3875 3000 0 1 4",
              "action MoveTranslate", "set Move dx 200", "push Move dia_move_apply", "push Move dia_move_ok"});
        EXPECT_EQ(lengthOf(along), 4150);
        EXPECT_EQ(barsOf(upright).size(), count + 1);
        EXPECT_NEAR(barsOf(aroundTheCorner).at(0).points.at(0).x, x + 200, 0.1);

        // The height of 2700 leaves 2650 for the upright bars. The thickness grows by 50 to each
        // side, so the outer face of the second leg comes to 4000 + 200 + 50 = 4250, which leaves
        // 4200 for the bars that begin at x = 0.
        play({std::string("action ") + properties, "objects " + Part("WALL"), std::string("push ") + dialog + " get",
              std::string("set ") + dialog + " profile 2700*350", std::string("push ") + dialog + " modify"});
        EXPECT_EQ(lengthOf(upright), 2650);
        EXPECT_EQ(lengthOf(along), 4200) << "to the outer face of the other leg";
        EXPECT_EQ(lengthOf(aroundTheCorner), 3000);
        EXPECT_NEAR(barsOf(aroundTheCorner).at(0).points.at(0).x, x + 250, 0.1);
        // Back over the profile and the move to the wall as it was drawn. The bars have to return
        // with it and not stay at the last length.
        play({"action Undo", "action Undo"});
        EXPECT_EQ(lengthOf(along), 3950);

        // Without a picked handle the whole wall moves, so lengths stay and every bar goes the
        // same way.
        play({"objects " + Part("WALL"), "action MoveTranslate", "set Move dx 700", "push Move dia_move_apply", "push Move dia_move_ok"});
        EXPECT_EQ(lengthOf(along), 3950);
        EXPECT_NEAR(barsOf(aroundTheCorner).at(0).points.at(0).x, x + 700, 0.1) << "as far as the whole wall";
    }

    system.CloseModel();
    system.NewModel("curved", false);
    Apply("ConcreteBeamProperties", "diaConcreteBeam",
          {{"name", "WALL"}, {"profile", "2500*250"}, {"position_depth", "Front"}, {"beam_curve", "Plane XZ"}, {"radius", "6000"}});
    // The same rule for a wall along an arc: the upright bars follow its height, from 2500 less 50
    // to 2700 less 50.
    Create("CreateConcreteBeam", {"0,0,0", "6000,0,0"});
    Bars(apart, "0 0 1000", {"0,0,0", "0,0,2500", "0,0,2500", "0,0,0", "6000,0,0"});
    const int upright = productmodel::Structural().ObjectIds(DB_REBAR).at(0);
    ASSERT_EQ(lengthOf(upright), 2450);
    play({"action ConcreteBeamProperties", "objects " + Part("WALL"), "push diaConcreteBeam get", "set diaConcreteBeam profile 2700*250",
          "push diaConcreteBeam modify"});
    EXPECT_EQ(lengthOf(upright), 2650);
}

TEST_F(PrecastFrame, TiesStayInTheirCorbelWhenItsColumnGrowsAndGoWithIt) {
    const char *column = "diaConcreteColumn", *corbel = "diaConcreteBeam";
    // Each case has the level of the corbel's lower side, one field to change, and the box that
    // the points of the ties must have afterwards. The corbel is 400 high. At 5600 its top is
    // level with that of the column at 6000, which is the case where the ties could be taken for
    // bars that belong to the column's upper end and be drawn along with it.
    const struct {
        int corbel;
        const char *part, *dialog, *field, *value;
        Vector_c low, high;  // of the handles afterwards
    } cases[] = {{4100, "COLUMN", column, "top", "6800", {-200, -200, 4100}, {500, 200, 4500}},
                 {5600, "COLUMN", column, "top", "6800", {-200, -200, 5600}, {500, 200, 6000}},
                 {500, "COLUMN", column, "bottom", "-800", {-200, -200, 500}, {500, 200, 900}},
                 {4100, "COLUMN", column, "profile", "500*500", {-250, -200, 4100}, {550, 200, 4500}},
                 {4100, "CORBEL", corbel, "profile", "600*400", {-200, -200, 3900}, {500, 200, 4500}},
                 {4100, "CORBEL", corbel, "value_position_depth", "-500", {-200, -200, 4600}, {500, 200, 5000}}};
    for (const auto& one : cases) {
        const std::string name = std::to_string(one.corbel) + ' ' + one.part + ' ' + one.field;
        SCOPED_TRACE(name);
        system.CloseModel();
        system.NewModel(name, false);
        const std::string top = std::to_string(one.corbel + 400), bottom = std::to_string(one.corbel);
        Apply("ConcreteColumnProperties", column, {{"name", "COLUMN"}, {"profile", "400*400"}, {"bottom", "0"}, {"top", "6000"}});
        Create("CreateConcreteColumn", {"0,0,0"});
        Apply("ConcreteBeamProperties", corbel, {{"name", "CORBEL"}, {"profile", "400*400"}});
        // The corbel is given by its top, with its section of 400 hanging below. It begins at the
        // column's face and ends 300 further on, at 500.
        Create("CreateConcreteBeam", {"200,0," + top, "500,0," + top});
        play({"action SelectAll", "action CreateCastUnit"});
        // The shape goes around column and corbel, from -200 to 500, at the corbel's top. The
        // range leads from there to its lower side.
        Bars({{"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "3"}}, "-200 0 2000",
             {"-200,-200," + top, "500,-200," + top, "500,200," + top, "-200,200," + top, "-200,200," + top, "-200,-200," + top,
              "-200,-200," + bottom});
        const std::string dialog = one.dialog, properties = dialog == column ? "ConcreteColumnProperties" : "ConcreteBeamProperties";
        // The part's own values are read before one field is set, so that nothing else changes
        // with it.
        play({"action " + properties, "objects " + Part(one.part), "push " + dialog + " get",
              "set " + dialog + ' ' + one.field + ' ' + one.value, "push " + dialog + " modify"});
        const geometry::Extrema_c box = Handles(productmodel::Structural().ObjectIds(DB_REBAR).at(0));
        EXPECT_LT(geometry::Distance(box.min, one.low), 0.1) << box.min.x << ' ' << box.min.y << ' ' << box.min.z;
        EXPECT_LT(geometry::Distance(box.max, one.high), 0.1) << box.max.x << ' ' << box.max.y << ' ' << box.max.z;
    }
}

// The bolts begin 110 from the point at 300, so at 410, which is 210 from the column's face at
// 200. The two holes lie 140 apart across the corbel. That width can be seen only from above, and
// the figures still have to be on the sheet.
TEST_F(PrecastFrame, HolesDownThroughACorbelAreSetOutBothWaysThoughNoViewLooksThroughThem) {
    Apply("ConcreteColumnProperties", "diaConcreteColumn", {{"name", "COLUMN"}, {"profile", "400*400"}, {"bottom", "0"}, {"top", "4000"}});
    Create("CreateConcreteColumn", {"0,0,0"});
    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "CORBEL"}, {"profile", "350*300"}, {"position_depth", "Behind"}});
    Create("CreateConcreteBeam", {"200,0,2800", "550,0,2800"});
    play({"action SelectAll", "action CreateCastUnit"});
    Apply("BoltProperties", "screw_attrib",
          {{"sp_size", "20"}, {"sp_distx", "0"}, {"sp_disty", "140"}, {"sp_dx1", "110"}, {"sp_perflen", "900"}});
    play({"run acmd_create_screw \"\" obj#" + Part("CORBEL") + " pos#300:0:2800;500:0:2800", "action NumberModified",
          "objects " + Part("COLUMN"), "action CreateCastUnitDrawings", "action DrawingList",
          "activate Drawing_selection dia_draw_select_list 1"});
    const std::string sheet = applGetDrawingObjects();
    for (const char* figure : {"  210\n", "  140\n"}) EXPECT_NE(sheet.find(figure), std::string::npos) << figure << sheet;
}

// The door reaches from 3600 to 4600 and is 2100 high. Each group has one side at the door and may
// follow the wall only at its other sides.
TEST_F(PrecastFrame, BarsStayBesideTheirDoorWhenTheWallGrows) {
    Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "3000*200"}, {"position_depth", "Front"}});
    Create("CreateConcretePanel", {"0,0,0", "6000,0,0", "6000,0,0"});
    WorkPlane("1000,0,0", "0,0,1000");
    play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("WALL") + " posc#3600:0:0;4600:0:0;4600:0:2100;3600:0:2100"});
    WorkPlane("1000,0,0", "0,1000,0");
    const Fields_t apart{{"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "100"}};
    const auto upright = [](const char* x) { return Lines_t{x + std::string(",-100,0"), x + std::string(",-100,3000")}; };
    // Ends the shape by giving its last point again and adds the range. The list is complete
    // before it is inserted, so back() still means the last point of the shape.
    const auto bars = [&](Lines_t shape, const char* from, const char* to) {
        shape.insert(shape.end(), {shape.back(), from, to});
        Bars(apart, "500 -100 200", shape);
    };
    // Upright bars right of the door, level bars from the door to the end of the wall, and bars
    // above the door that reach 500 beyond it on both sides.
    bars(upright("4600"), "4600,-100,0", "4800,-100,0");
    bars({"4600,-100,0", "6000,-100,0"}, "4600,-100,0", "4600,-100,2100");
    bars({"3100,-100,2100", "5100,-100,2100"}, "3100,-100,2100", "3100,-100,2300");
    // First the wall's end moves by 1000, then its height grows from 3000 to 3600.
    play({"objects " + Part("WALL"), "pick \"View_01 window_1\" 6000 0 0", "action MoveTranslate", "set Move dx 1000",
          "push Move dia_move_apply", "push Move dia_move_ok", "action ConcretePanelProperties", "objects " + Part("WALL"),
          "push diaConcretePanel get", "set diaConcretePanel profile 3600*200", "push diaConcretePanel modify"});
    // The upright bars grow to 3600 but stay at 4600, the level ones reach the new end at 7000 but
    // stay below 2100, and the bars above the door don't change at all.
    const std::pair<Vector_c, Vector_c> expected[] = {
        {{4600, -100, 0}, {4800, -100, 3600}}, {{4600, -100, 0}, {7000, -100, 2100}}, {{3100, -100, 2100}, {5100, -100, 2300}}};
    const Ids_t groups = productmodel::Structural().ObjectIds(DB_REBAR);
    ASSERT_EQ(groups.size(), std::size(expected));
    for (size_t i = 0; i < groups.size(); ++i) {
        const geometry::Extrema_c box = Handles(groups[i]);
        EXPECT_LT(geometry::Distance(box.min, expected[i].first), 0.1) << i << ' ' << box.min.x << ' ' << box.min.z;
        EXPECT_LT(geometry::Distance(box.max, expected[i].second), 0.1) << i << ' ' << box.max.x << ' ' << box.max.z;
    }
}

TEST_F(PrecastFrame, BarsStandFromWhereToWhereTheirRangeWasPicked) {
    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "BEAM"}, {"profile", "600*3000"}});
    Create("CreateConcreteBeam", {"0,0,600", "6000,0,600"});
    // The range is picked inside the beam, from 1000 to 3000, and not at its ends. With no
    // distance at the ends of the range, the axes of the outer links lie 6 inside the places
    // picked, at 1006 and 2994.
    Bars({{"txtFldOffsetZ", "0"}, {"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "200"}}, "3000 0 600",
         {"0,-1500,0", "0,1500,0", "0,1500,600", "0,-1500,600", "0,-1500,0", "0,-1500,0", "1000,0,300", "3000,0,300"});
    const int links = productmodel::Structural().ObjectIds(DB_REBAR).at(0);
    const auto reach = [links] {
        // Begins with the ends the wrong way round, so that the first point sets both.
        std::pair<int, int> from{100000, -100000};
        for (const auto& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(links))->GetBarPolylines())
            for (const Vector_c& p : bar.points) from = {std::min(from.first, int(p.x)), std::max(from.second, int(p.x))};
        return from;
    };
    EXPECT_EQ(reach(), std::pair(1006, 2994));
    // One handle moves by 500. The other end of the range has to stay, although both belong to the
    // same group.
    play({"objects " + std::to_string(links), "pick \"View_01 window_1\" 1000 0 300", "action MoveTranslate", "set Move dx 500",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    EXPECT_EQ(reach(), std::pair(1506, 2994)) << "by the handle of its beginning";
}

TEST_F(PrecastFrame, ARectangleToTheRightTakesGroupsOfBarsThatItEncloses) {
    Apply("ConcreteColumnProperties", "diaConcreteColumn", {{"name", "COLUMN"}, {"profile", "400*400"}, {"bottom", "0"}, {"top", "6000"}});
    Create("CreateConcreteColumn", {"0,0,0"});
    Bars({{"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "200"}}, "-200 0 2000",
         {"-200,-200,0", "200,-200,0", "200,200,0", "-200,200,0", "-200,-200,0", "-200,-200,0", "0,0,0", "0,0,6000"});
    // The view from the front is the second one, and its rectangles are given by two corners in
    // the model.
    play({"action FitWorkAreas", "view3d 0 0"});
    const auto takesLinks = [](const char* rectangle) {
        play({"action UnselectAll", std::string("drag \"View_02 window_1\" ") + rectangle});
        Ids_t ids, subs, types;
        selt_get_selected_arrays(ids, subs, types);
        return std::ranges::count(ids, productmodel::Structural().ObjectIds(DB_REBAR).at(0)) > 0;
    };
    // The links stand from 0 to 6000. A rectangle between 4400 and 5400 cuts through the group
    // without enclosing it, so it takes the group only if it is drawn from right to left. The last
    // one, from -300 to 6300, goes around all of it.
    EXPECT_FALSE(takesLinks("-600 0 4400 600 0 5400"));
    EXPECT_TRUE(takesLinks("600 0 4400 -600 0 5400")) << "to the left what it touches";
    EXPECT_TRUE(takesLinks("-600 0 -300 600 0 6300"));
}

TEST_F(PrecastFrame, TheSheetOfAWallWithCornersShowsTheFaceOfTheLegBehind) {
    Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "2500*250"}});
    // A wall in the shape of a U, 4000 long on the outside, with both legs going back to y = 3000.
    // The bars lie along its outer face, 4000 less twice 30, which is the 3940 to be found.
    Create("CreateConcretePanel", {"125,3000,0", "125,125,0", "3875,125,0", "3875,3000,0", "3875,3000,0"});
    Bars({{"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "200"}}, "2000 0 1000",
         {"0,0,0", "4000,0,0", "4000,0,0", "0,0,0", "0,0,2500"});
    play({"action NumberModified"});
    const std::string plain = Drawing("WALL");
    EXPECT_NE(plain.find(" 3940"), std::string::npos) << "bars are measured where they are seen at full length\n" << plain;

    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "PIPE"}, {"profile", "D200"}, {"position_depth", "Middle"}});
    Create("CreateConcreteBeam", {"1000,-50,530", "1000,300,530"});
    play({"run acmd_create_cut_with_part \"\" obj#" + Part("WALL") + " obj#" + Part("PIPE"), "objects " + Part("PIPE"),
          "action DeleteSelected"});
    play({"action NumberModified"});
    const std::string sheet = Drawing("WALL");
    // The pipe of 200 has its middle at 530, so its lower edge is at 430 and 2500 - 630 = 1870 is
    // left above it.
    for (const char* height : {"430", "1870"}) EXPECT_NE(sheet.find(height), std::string::npos) << height << '\n' << sheet;
}

TEST_F(PrecastFrame, StartersStandAsBeforeWhenTheCornersOfTheirSlabHaveGoneThereAndBack) {
    // The slab reaches 100 beyond the starters on each side. These have a foot of 600 in the slab
    // and stand up to 700 above it. The opening near the right edge gives them another edge to
    // which they might wrongly attach themselves.
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "BASE"}, {"profile", "300"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"-100,-100,0", "4100,-100,0", "4100,3100,0", "-100,3100,0", "-100,-100,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("BASE") + " posc#3600:200:0;3900:200:0;3900:900:0;3600:900:0"});
    Bars({{"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "150"}}, "2000 -100 -100",
         {"0,600,-300", "0,0,-300", "0,0,700", "0,0,700", "0,0,-300", "4000,0,-300"});
    const auto points = [] {
        std::vector<Vector_c> all;
        const int group = productmodel::Structural().ObjectIds(DB_REBAR).at(0);
        for (const auto& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(group))->GetBarPolylines())
            all.insert(all.end(), bar.points.begin(), bar.points.end());
        return all;
    };
    // The corners move one at a time, so the right edge lies askew after the first move and after
    // the third. The places picked follow: 4100 on the way out, 4300 on the way back. Bars that
    // were fitted to a skew edge and not fitted back would show a difference here.
    const std::vector<Vector_c> before = points();
    for (const auto& [corner, by] :
         {std::pair("4100 -100 0", "200"), {"4100 3100 0", "200"}, {"4300 -100 0", "-200"}, {"4300 3100 0", "-200"}})
        play({"objects " + Part("BASE"), std::string("pick \"View_01 window_1\" ") + corner, "action MoveTranslate",
              std::string("set Move dx ") + by, "push Move dia_move_apply", "push Move dia_move_ok"});
    const std::vector<Vector_c> after = points();
    ASSERT_EQ(after.size(), before.size());
    for (size_t i = 0; i < after.size(); ++i) EXPECT_LT(geometry::Distance(after[i], before[i]), 0.1) << i;
}

TEST_F(PrecastFrame, BarsStayAtTheOpeningOfASlabOfWhichOnlyOneCornerMoves) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "BASE"}, {"profile", "300"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "9000,0,0", "9000,6000,0", "0,6000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("BASE") + " posc#4800:2500:0;6000:2500:0;6000:3700:0;4800:3700:0"});
    const Fields_t target{{"optMnuRebarMethod", "target"}, {"txtFldTargetSpacing", "200"}};
    // Level bars near the slab's lower face, given by their two ends and by the place to which
    // they are spread. The new group is taken as the last one of the list.
    const auto bars = [&](const std::string& from, const std::string& to, const std::string& last) {
        const std::string a = from + ",-300", b = to + ",-300";
        Bars(target, "300 0 -150", {a, b, b, a, last + ",-300"});
        return productmodel::Structural().ObjectIds(DB_REBAR).back();
    };
    // The first group ends at the left edge of the opening, the second one begins there and lies
    // behind it, and the third one passes it along its upper edge through the whole length of the
    // slab.
    const int upTo = bars("0,2500", "4800,2500", "0,3700"), behind = bars("4800,3700", "4800,6000", "6000,3700"),
              past = bars("0,3700", "9000,3700", "0,6000");
    const auto linesOf = [](int group) {
        return std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(group))->GetBarPolylines();
    };
    const std::vector before{linesOf(upTo), linesOf(behind)};
    // One corner moves from 9000 to 10500, so only the right edge and its direction change. The
    // first two groups don't reach that edge and have to stay point by point.
    play({"objects " + Part("BASE"), "pick \"View_01 window_1\" 9000 6000 0", "action MoveTranslate", "set Move dx 1500",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    const std::vector after{linesOf(upTo), linesOf(behind)};
    for (size_t group = 0; group < before.size(); ++group) {
        ASSERT_EQ(after[group].size(), before[group].size());
        for (size_t i = 0; i < after[group].size(); ++i)
            for (size_t k = 0; k < 2; ++k)
                EXPECT_LT(geometry::Distance(after[group][i].points[k], before[group][i].points[k]), 0.1) << group << ' ' << i;
    }
    // This group does end at the skew edge, so its bars may get other lengths, but they have to
    // stay parallel to the long side.
    for (const auto& bar : linesOf(past)) EXPECT_NEAR(bar.points.front().y, bar.points.back().y, 0.1);
}

TEST_F(PrecastFrame, SplicesCountTheOverlapThatIsThereAndRefuseBarsThatLieAcross) {
    Apply("StripFootingProperties", "diaConcreteStripFooting", {{"profile", "400*1000"}});
    Create("CreateStripFooting", {"0,0,0", "14000,0,0", "14000,0,0"});
    // With 25 at each end the bars are 6600 - 50 = 6550 and 8000 - 50 = 7950 long. They overlap
    // from 6000 to 6600, less 25 on both sides, which is 550.
    const Fields_t six{
        {"txtFldStartOffset", "25"}, {"txtFldEndOffset", "25"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "6"}};
    const auto bars = [&](const std::string& from, const std::string& to) {
        const std::string a = from + ",-500,-400", b = to + ",-500,-400";
        Bars(six, "0 -500 -200", {a, b, b, a, from + ",500,-400"});
        return productmodel::Structural().ObjectIds(DB_REBAR).back();
    };
    const auto lengthOf = [](int id) {
        const std::vector<Vector_c> bar =
            std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines().at(0).points;
        return std::round(geometry::Distance(bar.front(), bar.back()));
    };
    const int first = bars("0", "6600"), second = bars("6000", "14000");
    // These bars run across the footing, so they can't be spliced with the ones along it.
    Bars(six, "0 -500 -200", {"7000,-500,-400", "7000,500,-400", "7000,500,-400", "7000,-500,-400", "9000,-500,-400"});
    Apply("RebarSpliceProperties", "rebar_splice", {{"TxtFldSpliceLapLength", "700"}});
    // The second pick is run without an expectation, since it may be refused, and that is what the
    // first use is for. What counts is the number of splices in the model afterwards.
    const auto splice = [this](const char* one, const char* other) {
        play({"action CreateRebarSplice", std::string("pick \"View_01 window_1\" ") + one});
        vgRunScriptLine((std::string("pick \"View_01 window_1\" ") + other).c_str(), nullptr);
        play({"action Interrupt"});
        return productmodel::Structural().ObjectIds(DB_REBAR_SPLICE).size();
    };
    // A refused splice may not have stretched the first bars either.
    EXPECT_EQ(splice("3000 -470 -370", "7030 0 -370"), 0u);
    EXPECT_EQ(lengthOf(first), 6550);
    EXPECT_EQ(splice("3000 -470 -370", "13000 -470 -370"), 1u);
    // The lap has to become 700 where 550 is there already, so both groups together grow by 150
    // and not by 700. Which of them is lengthened is left open.
    EXPECT_EQ(lengthOf(first) + lengthOf(second), 6550 + 7950 + 700 - 550);
    play({"objects " + std::to_string(first) + ' ' + std::to_string(second), "action ClashCheckManager"});
    EXPECT_EQ(readFile(system / "hall/ClashCheck.log").find("<->"), std::string::npos) << "they are tied to each other";
}

TEST_F(PrecastFrame, LinksFillTheirColumnWhenItGetsLongerAndItsDrawingGoesOnShowingThem) {
    Apply("ConcreteColumnProperties", "diaConcreteColumn",
          {{"name", "COLUMN"}, {"profile", "400*400"}, {"bottom", "-500"}, {"top", "2750"}});
    Create("CreateConcreteColumn", {"0,0"});
    // The spacings fill the column: it is 3250 long, less 60 of cover and 8 of the bar leaves
    // 3182, and 1000 + 6 times 197 + 1000 is the same.
    Bars({{"txtFldSize", "8"},
          {"txtFldBendingRadius", "16"},
          {"optMnuStartHook", "Hook of 135°"},
          {"optMnuEndHook", "Hook of 135°"},
          {"optMnuRebarMethod", "Exact spacings"},
          {"txtFldExactSpacingValues", "10*100 6*197 10*100"}},
         "-200 -200 1000",
         {"-200,-200,-500", "200,-200,-500", "200,200,-500", "-200,200,-500", "-200,-200,-500", "-200,-200,-500", "-200,-200,-500",
          "-200,-200,2750"});
    play({"action NumberModified", "objects " + Part("COLUMN"), "action CreateCastUnitDrawings"});
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    const int drawing = all.GetDrawingOfObject(models().GetAssemblyOf(std::stoi(Part("COLUMN"))));
    // Counts links in the drawing as it would be shown: the drawing is opened in the background,
    // written to a file, and read back piece by piece. It is closed before the file is read, so
    // the drawing can be updated between two calls.
    const auto legs = [&] {  // of links that are seen from the front
        const std::string path = system / "sheet.dpm";
        EXPECT_TRUE(all.OpenDrawing(drawing, 4) && all.WritePresentationData(path));
        all.CloseBackgroundDrawing();
        std::ifstream stream(path, std::ios::binary);
        grprBinarySerializer_c file(static_cast<std::istream&>(stream));
        file.DeserializeHeader();
        int found = 0;
        while (const auto tree = file.Deserialize())
            grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                // A side of 340 loses at each end the radius of 16 and the bar of 8, together 48.
                // The 292 that are left straight are 29.2 on paper.
                constexpr double leg = 29.2;  // 340 mm less two bends, at 1:10
                found += line && std::abs(geometry::Distance(line->m_Start, line->m_End) - leg) < 0.2;
            });
        return found;
    };
    const int shown = legs();
    EXPECT_GT(shown, 0);
    // The foot goes down by 64, so the links have to fill 3246. The close ones at both ends stay,
    // and the 1246 between them are divided into 7 spaces of 178, as 6 would be wider than the 197
    // that was given.
    play(
        {"action ConcreteColumnProperties", "set diaConcreteColumn bottom -564", "push diaConcreteColumn modify", "action NumberModified"});
    int keep = 0;
    ASSERT_TRUE(all.UpdateDrawing(drawing, drawings::KIND_CAST_UNIT, keep));
    // An update has to bring the links back into the drawing after their places have changed, so
    // there may not be fewer than before.
    EXPECT_GE(legs(), shown) << "though one stands now where it was cut";
    model::store::Value_t spacings;
    EXPECT_TRUE(models().GetReportValue(productmodel::Structural().ObjectIds(DB_REBAR).front(), "CC", spacings));
    EXPECT_EQ(std::get<std::string>(spacings), "10*100 7*178 10*100");
}

TEST_F(PrecastFrame, SlabsAreDrawnWithTheirTopUp) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "250"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "3000,0,0", "3000,2000,0", "0,2000,0", "0,0,0"});
    Bars({{"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "10"}}, "0 0 -100",
         {"0,0,-250", "3000,0,-250", "3000,0,-250", "0,0,-250", "0,2000,-250"});
    play({"action NumberModified", "objects " + Part("SLAB"), "action CreateCastUnitDrawings"});
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(models().GetAssemblyOf(std::stoi(Part("SLAB")))), 4));
    int fromSide = 0;
    for (const int id : all.GetViews()) {
        drView_s view;
        ASSERT_TRUE(all.ReadRecord(id, view));
        // The axis that points up on the sheet. In views from the side it has to be the upward
        // direction of the model, or the slab would hang upside down. The front view is left out,
        // as it looks at the slab from above and its upward axis lies level.
        const Vector_c up = geometry::Normalised(view.system.yPoint - view.system.origin);
        if (view.view_type == GR_V_FRONT) continue;
        EXPECT_NEAR(up.z, 1, 1e-6) << view.view_type;
        ++fromSide;
    }
    EXPECT_EQ(fromSide, 2) << "a view and a section";
    all.CloseBackgroundDrawing();
}

TEST_F(PrecastFrame, DimensionsStayAtADoorThatMovesPastAPocket) {
    // The first opening is the door, from 2000 to 2900. The pocket lies above it, from 1500 to
    // 3400, so the door stands within its width at first and reaches beyond its end after the
    // move, with 2600 to 3500.
    const auto [before, after] = MoveDoor({"2000:0:0;2900:0:0;2900:0:2000;2000:0:2000", "1500:0:2000;3400:0:2000;3400:0:2200;1500:0:2200"});
    // The pocket gives 1500, 1900 and 8000 - 3400 = 4600, before and after. The door gives 2000,
    // 900 and 5100 first, and 2600, 900 and 4500 later. 800 would be 3400 - 2600, a figure between
    // two openings that have nothing to do with each other.
    for (const char* figure : {"1500", "1900", "4600", "2000", "900", "5100"}) EXPECT_TRUE(before.contains(figure)) << figure;
    for (const char* figure : {"1500", "1900", "4600", "2600", "900", "4500"}) EXPECT_TRUE(after.contains(figure)) << figure;
    EXPECT_FALSE(after.contains("800")) << "from the door to the end of the pocket";
}

TEST_F(PrecastFrame, HeightsOfADoorThatMovesStayBesideTheWall) {
    const auto [before, after] = MoveDoor({"2000:0:0;2900:0:0;2900:0:2000;2000:0:2000"});
    // 400 is what is left above the door, 2400 less 2000.
    ASSERT_TRUE(before.contains("400") && after.contains("400"));
    const double scale = 30, way = 600 / scale;
    // The door moves by 600, which is 20 on a sheet of 1:30. Of the dimension only the end at the
    // door goes along, so the middle of its lines moves by 10. If the whole dimension had moved,
    // it would be 20.
    EXPECT_NEAR(after.at("400") - before.at("400"), way / 2, 0.2) << "one end of its extension lines goes along, not the line";
}

TEST_F(PrecastFrame, ABarThatEndsInAnOpeningIsNoStarter) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "8000,0,0", "8000,6000,0", "0,6000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + Part("SLAB") + " posc#3000:2000:0;5000:2000:0;5000:4000:0;3000:4000:0"});
    const Fields_t bars{{"txtFldSize", "12"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "3"}};
    // These bars end at x = 4000 in the middle of the opening, within the outline of the slab, so
    // they are bars without cover.
    Bars(bars, "8000 3000 -100", {"1000,2500,0", "4000,2500,0", "4000,2500,0", "1000,2500,0", "1000,3500,0"});
    // These go beyond the slab's edge at 8000 by 1000, as starters do.
    Bars(bars, "8000 3000 -100", {"6000,2500,0", "9000,2500,0", "9000,2500,0", "6000,2500,0", "6000,3500,0"});
    play({"action SelectAll", "action CheckCoverThickness"});
    const std::string log = readFile(system / "hall/CoverThicknessCheck.log");
    const size_t failing = log.find("Failing"), starter = log.find("Starter");
    // The log names the failures before the starters, so the order of the two words tells that
    // both were found. If there were no failure, its position would be the largest number there
    // is, and the comparison would fail.
    EXPECT_TRUE(failing < starter && starter != log.npos) << log;
}

TEST_F(PrecastFrame, LevelsTypedAsHeightsAreNamed) {
    // Each coordinate counts from the one before: -3000, then -5600, and with 0 once more -5600.
    // These are the two lines that coincide. The answer to the question comes before the button
    // that raises it.
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"-3000 -2600 0\"", "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify"});
    printed.clear();
    play({"prompt"});
    EXPECT_NE(printed.find("Two lines of the grid coincide"), std::string::npos) << printed;
    // Typed as heights, 0, 3300 and 5400 become 0, 3300 and 8700, so the label +5400 doesn't fit
    // its line. The text says where the line really lies.
    play({"set dia_grid_dialog dia_grid_zcoord \"0 3300 5400\"", "set dia_grid_dialog dia_grid_ztext \"+0 +3300 +5400\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    printed.clear();
    play({"prompt"});
    EXPECT_NE(printed.find("+5400 lies at +8700"), std::string::npos) << printed;
}

TEST_F(PrecastFrame, PlansSetOutDoors) {
    MoveDoor({"2000:0:0;2900:0:0;2900:0:2000;2000:0:2000"});
    // The drawing of the wall is still open after the move, and the plan needs the list closed
    // before it opens its own.
    play({"action CloseDrawing", "close Drawing_selection"});
    OpenPlan();
    EXPECT_TRUE(Figures().contains("900"));
}

TEST_F(PrecastFrame, PlansSetOutARetainingWallByItsFaces) {
    Apply("ConcreteBeamProperties", "diaConcreteBeam",
          {{"profile", "RCL3000*300-300*1500"}, {"position_depth", "Front"}, {"optionmenu_cast_unit_type", "Cast in place"}});
    // The profile has a stem of 300 and a base of 1500. Both widths are seen from above, and the
    // plan has to give them and not only the axis of the beam.
    Create("CreateConcreteBeam", {"0,3000,0", "6000,3000,0"});
    OpenPlan();
    const Figures_t figures = Figures();
    for (const char* stemOrHeel : {"300", "1500"}) EXPECT_TRUE(figures.contains(stemOrHeel)) << stemOrHeel << '\n' << printed;
}

TEST_F(PrecastFrame, AReinforcementPlanMarksTheBarsOfItsFloorAlone) {
    // Given beforehand, since the question comes up while a later line runs.
    play({"answer \"view depth\" 1"});
    Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "2400*250"}});
    // The wall hangs below the floor, from -2600 to -200, and its bars lie between -500 and -1500.
    // The slab's bars are the only ones at the level of the plan.
    Create("CreateConcretePanel", {"0,3000,-2600", "8000,3000,-2600", "8000,3000,-2600"});
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "8000,0,0", "8000,6000,0", "0,6000,0", "0,0,0"});
    const Fields_t bars{{"txtFldSize", "12"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "3"}};
    Bars(bars, "8000 3000 -100", {"0,1000,0", "8000,1000,0", "8000,1000,0", "0,1000,0", "0,2000,0"});
    Bars(bars, "8000 3000 -1000", {"0,2875,-500", "6000,2875,-500", "6000,2875,-500", "0,2875,-500", "0,2875,-1500"});
    // Bars and their marks are switched on in two dialogs of their own. Each is confirmed first
    // and the main one last, so that it takes over both.
    play({"action GADrawingProperties", "push gdraw_dial gr_gdraw_rebars", "set gdrebar_dial BarAttr.visibility Yes",
          "push gdrebar_dial ok", "push gdraw_dial gr_gdraw_rebar_mark", "set gdrm_dial create Yes", "push gdrm_dial ok",
          "push gdraw_dial ok"});
    OpenPlan();
    printed.clear();
    play({"drawing"});
    const size_t first = printed.find("Ø 12");
    // One mark has to be there, so that its absence can't pass for the right answer. A second one
    // would belong to the bars of the wall.
    ASSERT_NE(first, std::string::npos) << printed;
    EXPECT_EQ(printed.find("Ø 12", first + 1), std::string::npos) << printed;
}

TEST_F(PrecastFrame, AMeshIsDividedIntoSheets) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "8000,0,0", "8000,6000,0", "0,6000,0", "0,0,0"});
    Apply("RebarMeshProperties", "rebar_mesh", {{"txtMeshCatalogType", "A252"}, {"txtFldOffsetXY", "30"}, {"txtFldOffsetZ", "30"}});
    Create("CreateRebarMesh", {"0,0,0", "8000,0,0", "8000,6000,0", "0,6000,0", "0,0,0", "0,0,0", "8000,0,0"}, "8000 3000 -100");
    // The concrete is 8 by 6 by 0.2, or 9.6 cubic metres, and 2500 times that is 24000 kg.
    const std::pair<const char*, const char*> orders[] = {
        {"mesh_list", " 4800 2400 47.2 6 272.7"},  // 2 by 3, and no offcut is large enough
        {"concrete_list", " SLAB 1 9.600 24000"}};
    for (const auto& [name, row] : orders) EXPECT_NE(squeezed(List(name)).find(row), std::string::npos) << List(name);
    play({"view3d 0 90"});
    // The first line divides the mesh at x = 4000. The place picked lies in the left half, so the
    // second line, at y = 3000, divides this half alone and leaves the right one whole: three
    // pieces and not four.
    for (const Lines_t& line : {Lines_t{"4000,0,0", "4000,6000,0"}, Lines_t{"0,3000,0", "8000,3000,0"}}) {
        play({"action SplitReinforcement", "pick \"View_02 window_1\" 3000 1000 0", "keyin !" + line[0], "keyin !" + line[1],
              "action Interrupt"});
    }
    const Ids_t sheets = productmodel::Structural().ObjectIds(DB_REBAR);
    ASSERT_EQ(sheets.size(), 3u);
    // Lengths may be equal and come in any order, hence a set that keeps duplicates. The right
    // half has wires of 6000 less twice 30. The pieces on the left have their longest ones along
    // x, 4000 less the 30 at the outer edge, as the cut needs no cover.
    std::multiset<long> lengths;
    for (const int id : sheets) {
        const std::unique_ptr<coRebar_c> sheet(model::GetCoCreatorInterface()->OpenRebar(id));
        double longest = 0;
        for (const BarLine_s& bar : sheet->GetBarPolylines())
            longest = std::max(longest, geometry::Distance(bar.points[0], bar.points.back()));
        lengths.insert(std::lround(longest));
    }
    EXPECT_EQ(lengths, (std::multiset<long>{3970, 3970, 5940}));
}

TEST_F(PrecastFrame, ElevationsMarkEachWallInItsOwnStorey) {
    // Distances from line to line, so the grid has lines at 0, 5575 and 7950, and levels at 0,
    // 3000 and 6000.
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 5575 2375\"",
          "set dia_grid_dialog dia_grid_ycoord \"0 3000\"", "set dia_grid_dialog dia_grid_zcoord \"0 2*3000\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    for (const char* storey : {"0", "3000"}) {
        const auto wall = [&](const std::string& name, const std::string& from, const std::string& to) {
            // The storey is part of the prefix, so the text of a mark tells where its part stands.
            Apply("ConcretePanelProperties", "diaConcretePanel", {{"profile", "3000*250"}, {"assembly_number_prefix", name + storey}});
            const std::string end = to + ',' + storey;
            Create("CreateConcretePanel", {from + ',' + storey, end, end});
        };
        wall("FRONT", "0,125", "7950,125");
        for (const std::string x : {"125", "5575", "7825"}) wall("CROSS", x + ",250", x + ",2750");  // seen from their ends
        Apply("ConcreteBeamProperties", "diaConcreteBeam",
              {{"profile", "900*300"}, {"position_depth", "Front"}, {"assembly_number_prefix", std::string("BEAM") + storey}});
        Create("CreateConcreteBeam", {std::string("3000,300,") + storey, std::string("3000,2700,") + storey});
    }
    // The views of the grid are made after the parts, and the elevation is chosen by the name of
    // its grid line.
    play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
          "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
          "select \"Create GA-drawing\" dia_view_name_list \"GRID A\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    printed.clear();
    play({"drawing"});
    double border = 0;
    int marks = 0;
    // The printed lines are read twice: first for the height of the grid line of level +3000 on
    // the sheet, then for the marks. A mark may be printed before that line, so one pass wouldn't
    // do.
    std::istringstream levels(printed), lines(printed);
    std::string kind, id, text;
    double x = 0, y = 0;
    for (std::string line; std::getline(levels, line);)
        if (std::istringstream(line) >> kind >> id >> x >> y >> text && kind == "GRID_LINE" && text == "+3000") border = y;
    for (std::string line; std::getline(lines, line);)
        if (std::istringstream(line) >> kind >> id >> x >> y >> text && kind == "MARK") {
            ++marks;
            // A mark above the line has to name the upper storey and one below it the lower
            // storey.
            EXPECT_EQ(y > border, text.find("3000") != text.npos) << line << '\n' << printed;
        }
    // Two storeys with one wall in front, three across and one beam each.
    EXPECT_EQ(marks, 10);
}

TEST_F(PrecastFrame, BarsThatStandInAnOpeningAreNamedWhenItIsMadeMovedOrWidened) {
    Apply("ConcretePanelProperties", "diaConcretePanel", {{"name", "WALL"}, {"profile", "3000*250"}});
    Create("CreateConcretePanel", {"0,0,0", "6000,0,0", "6000,0,0"});
    Apply("RebarMeshProperties", "rebar_mesh", {{"txtMeshCatalogType", "A393"}, {"txtFldOffsetXY", "30"}, {"txtFldOffsetZ", "30"}});
    Create("CreateRebarMesh", {"0,-125,0", "6000,-125,0", "6000,-125,3000", "0,-125,3000", "0,-125,0", "0,-125,0", "6000,-125,0"},
           "5000 -125 1200");  // openings cut meshes
    // Two upright bars at x = 2000 and 2200, named so that the message can be recognised. The mesh
    // is no cause for a message, as it is cut by openings and ends beside them.
    Bars({{"txtFldName", "TRIMMER"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "2"}}, "5000 -125 1200",
         {"2000,-125,0", "2000,-125,2900", "2000,-125,2900", "2000,-125,0", "2200,-125,0"});
    // Clears the output first, so that a message from an earlier step doesn't count again.
    const auto isToldAfter = [](const Lines_t& lines) {
        printed.clear();
        play(lines);
        return printed.find("Bars stand in the opening: R(?) TRIMMER in WALL.") != printed.npos;
    };
    const auto door = [this](const std::string& from, const std::string& to) {
        return "run acmd_create_cut_with_polygon \"\" obj#" + Part("WALL") + " posc#" + from + ":0:0;" + to + ":0:0;" + to + ":0:2100;" +
               from + ":0:2100";
    };
    const auto moved = [](const char* by) {
        return Lines_t{"action MoveTranslate", "push Move dia_move_clear", std::string("set Move dx ") + by, "push Move dia_move_apply",
                       "push Move dia_move_ok"};
    };
    WorkPlane("1000,0,0", "0,0,1000");
    // The door from 1800 to 2800 encloses both bars. The one from 1000 to 1800 ends 200 before the
    // first of them.
    EXPECT_TRUE(isToldAfter({door("1800", "2800")}));
    play({"action Undo"});
    EXPECT_FALSE(isToldAfter({door("1000", "1800")}));
    WorkPlane("1000,0,0", "0,1000,0");
    play({"objects " + Part("WALL")});
    // Wall, door and bars all move by 100, so nothing has changed between them.
    EXPECT_FALSE(isToldAfter(moved("100"))) << "together";
    play({"action Undo", "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL))});
    // The last cut is the door from 1000 to 1800. Moved by 700 it reaches from 1700 to 2500 and
    // takes in both bars. Moving it 10 further changes nothing about that, so the message isn't
    // repeated.
    EXPECT_TRUE(isToldAfter(moved("700")));
    EXPECT_FALSE(isToldAfter(moved("10"))) << "known";
    // Both moves are taken back, so the door stands from 1000 to 1800 again. This time only its
    // upper right corner is picked, which widens it to 2500 at the top and reaches the bars as
    // well.
    play({"action Undo", "action Undo", "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL)),
          "pick \"View_01 window_1\" 1800 -125 2100"});
    EXPECT_TRUE(isToldAfter(moved("700"))) << "a corner";
    printed.clear();
    play({"objects " + Part("WALL"), "action CheckCoverThickness", "show qz_report"});
    EXPECT_NE(printed.find("Failing"), printed.npos) << "they hang from the lintel, and are no starters\n" << printed;
}

TEST_F(PrecastFrame, SheetsOfMeshAreCountedAsTheyAreLaidAndCut) {
    // A sheet is 4800 by 2400. A length of 5200 needs one whole sheet and a piece of 800, as the
    // lap takes 400. With 7 copies there are 8 whole sheets and 8 pieces, six of which fit into
    // one sheet: 8 + 2 = 10. A length of 7000 needs a piece of 2600 besides, and 10 of these take
    // 10 more sheets.
    const struct {
        const char* mesh;
        int length, width, copies, sheets;
    } cases[] = {{"A142", 5200, 2400, 7, 10},    // six of the pieces of 800 come from one sheet
                 {"A193", 7000, 2400, 9, 20},    // what is left of 2600 is too short for another one
                 {"A252", 12000, 12000, 0, 18},  // 3 by 6
                 {"A393", 1240, 2440, 7, 8}};    // turned, as its wires are alike both ways: one piece
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}});
    // Each slab begins 1000 beyond the end of the one before, so no mesh is picked for the wrong
    // slab.
    for (int from = 0; const auto& c : cases) {
        const auto at = [&](int x, int y) { return std::to_string(from + x) + ',' + std::to_string(y) + ",0"; };
        const Lines_t outline{at(0, 0), at(c.length, 0), at(c.length, c.width), at(0, c.width), at(0, 0)};
        Create("CreateConcreteSlab", outline);
        const std::string slab = std::to_string(models().db_last_object_id(DB_PART));
        Apply("RebarMeshProperties", "rebar_mesh", {{"txtMeshCatalogType", c.mesh}, {"txtFldOffsetXY", "0"}, {"txtFldOffsetZ", "30"}});
        Lines_t points = outline;
        points.insert(points.end(), {at(0, 0), at(c.length, 0)});
        Create("CreateRebarMesh", points, std::to_string(from + c.length) + ' ' + std::to_string(c.width / 2) + " -100");
        // The slab is copied together with its mesh. The copies come on top of the original, so 7
        // of them make 8 slabs.
        if (c.copies)
            play({"objects " + slab + ' ' + std::to_string(models().db_last_object_id(DB_REBAR)), "action CopyTranslate", "set Copy dy 100",
                  "set Copy no_of_copies " + std::to_string(c.copies), "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
        from += c.length + 1000;
    }
    const std::string list = squeezed(List("mesh_list"));
    for (const auto& c : cases) {
        const size_t row = list.find(c.mesh);
        ASSERT_NE(row, list.npos) << list;
        // Only the line of this mesh is searched, with blanks around the count, so that 8 isn't
        // found in 18 or in the line of another mesh.
        EXPECT_NE(list.substr(row, list.find('\n', row) - row).find(' ' + std::to_string(c.sheets) + ' '), list.npos) << c.sheets << '\n'
                                                                                                                      << list;
    }
}

TEST_F(PrecastFrame, EachBarOfATaperedGroupHasAMarkOfItsOwnAndSteelIsAddedUpBySize) {
    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "BEAM"}});
    Create("CreateConcreteBeam", {"0,0,600", "5000,0,600"});
    // Two shapes, one for each end of the beam: the sides go from 600 down to 400. All eleven bars
    // differ, so each needs a mark of its own, from R\1.1 to R\1.11.
    Bars({{"txtFldSize", "8"}, {"optmnuRebarGroupType", "Tapered"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "11"}},
         "2500 -150 300",
         {"0,-150,600", "0,-150,0", "0,150,0", "0,150,600", "0,150,600", "5000,-150,400", "5000,-150,0", "5000,150,0", "5000,150,400",
          "5000,150,400"});
    // The group type has to be set back by name. The way of spreading by number isn't given, as
    // the dialog still has it from the group before.
    Bars({{"txtFldSize", "12"}, {"optmnuRebarGroupType", "Normal"}, {"txtFldNumberOfBars", "4"}}, "2500 -150 300",
         {"0,-150,0", "5000,-150,0", "5000,-150,0", "0,-150,0", "0,150,0"});
    play({"action NumberModified"});
    const std::string list = List("rebar_list");
    size_t last = 0;
    for (const char* mark : {"R\\1.1 ", "to R\\1.11 ", "R\\2 ", "Together                11  8 ", "Together                 4  12 "}) {
        // Each text has to come after the one before it. A text that is missing would pass this
        // comparison, as its position is the largest number there is, so that is asked for
        // separately.
        EXPECT_GT(list.find(mark), last) << mark << '\n' << list;
        last = list.find(mark);
        EXPECT_NE(last, list.npos) << mark << '\n' << list;
    }
}

TEST_F(PrecastFrame, BarsWithoutRoomForTheirBendsAreTold) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "4000,0,0", "4000,3000,0", "0,3000,0", "0,0,0"});
    // A bar around the edge of the slab: 200 less twice 30 leaves 140 between its outer sides. Two
    // bends with a radius of 60 on a bar of 12 need 2 times 72, or 144, which is too much. With a
    // radius of 24 they need 72.
    const Lines_t around{"800,0,0", "0,0,0", "0,0,-200", "800,0,-200", "800,0,-200", "0,0,0", "0,3000,0"};
    for (const auto& [radius, isTold] : {std::pair("60", true), std::pair("24", false)}) {
        printed.clear();
        Bars({{"txtFldRebarSerie", std::string("U") + radius}, {"txtFldSize", "12"}, {"txtFldBendingRadius", radius}}, "4000 1500 -100",
             around);
        play({"show main_frame"});  // the status line
        EXPECT_EQ(printed.find("can't be bent") != printed.npos, isTold) << printed;
    }
    play({"action NumberModified"});
    const std::string list = squeezed(List("rebar_list"));
    // The legs are 800 less 30 at the edge and 30 at the end, so 740, with 140 between them. The
    // remark stands in the line of this bar, and the bar that can be bent has none.
    EXPECT_NE(list.find("740 140 740 0 0 60 1.37 1.4 90 90 no room for R 60"), list.npos) << list;
    EXPECT_EQ(list.find("no room for R 24"), list.npos) << list;
}

TEST_F(PrecastFrame, BarsKeepTheirCoverAtSkewFaces) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "300"}, {"position_depth", "Behind"}});
    // The right edge goes from 4000, 0 to 7000, 3000, at 45 degrees to the bars. A cover measured
    // along the bar would be too small here, as it counts at right angles to the edge.
    Create("CreateConcreteSlab", {"0,0,0", "4000,0,0", "7000,3000,0", "0,3000,0", "0,0,0"});
    Bars({{"txtFldSize", "12"}, {"optmnuRebarGroupType", "Tapered"}, {"optMnuRebarMethod", "number"}, {"txtFldNumberOfBars", "5"}},
         "2000 0 -100", {"0,0,0", "4000,0,0", "4000,0,0", "0,3000,0", "7000,3000,0", "7000,3000,0"});
    // Measures how far the end of a bar's axis lies inside the edge, at right angles to it. The
    // bar is cut off square, so one side of its end comes closer than the axis, by half the
    // diameter times the x of the edge's direction: 6 times 0.707 is 4.2 at 45 degrees. What is
    // left is the cover.
    const auto covers = [](const Vector_c& corner, const Vector_c& end) {  // of the first bar, and of the last one
        const std::unique_ptr<coRebar_c> group(
            model::GetCoCreatorInterface()->OpenRebar(productmodel::Structural().ObjectIds(DB_REBAR)[0]));
        const std::vector<BarLine_s> bars = group->GetBarPolylines();
        const Vector_c edge = geometry::Normalised(end - corner), out{edge.y, -edge.x, 0};
        std::vector<long> found;
        for (const BarLine_s* bar : {&bars.front(), &bars.back()}) {
            const double rim = bar->diameter / 2 * edge.x;  // of its flat end
            found.push_back(std::lround(geometry::Dot(corner - bar->points.back(), out) - rim));
        }
        return found;
    };
    EXPECT_EQ(covers({4000, 0, 0}, {7000, 3000, 0}), (std::vector<long>{30, 30}));
    play({"objects " + Part("SLAB"), "pick \"View_01 window_1\" 7000 3000 0", "action MoveTranslate", "push Move dia_move_clear",
          "set Move dx 1000", "push Move dia_move_apply", "push Move dia_move_ok"});
    // With its end at 8000 the edge has the direction 0.8, 0.6, so the share of the bar's end is
    // 4.8 now. The bars have to be fitted to the new angle and not merely be made longer.
    EXPECT_EQ(covers({4000, 0, 0}, {8000, 3000, 0}), (std::vector<long>{30, 30})) << "its edge runs another way now";
}

TEST_F(PrecastFrame, TheOutermostWiresOfABentMeshHaveTheCover) {
    Apply("ConcreteBeamProperties", "diaConcreteBeam", {{"name", "BEAM"}, {"profile", "600*300"}});
    Create("CreateConcreteBeam", {"0,0,0", "6000,0,0"});
    // The cross wires lie on one side or the other of the bent ones, and so one time the one kind
    // is outermost and one time the other. The cover has to hold for whichever that is.
    for (const char* side : {"Above", "Below"}) {
        Apply("RebarMeshProperties", "rebar_mesh",
              {{"optMnuMeshForm", "Bent"}, {"txtFldOffsetXY", "30"}, {"txtFldBendingRadius", "24"}, {"optMnuCrossBarLocation", side}});
        Create("CreateRebarMesh", {"0,-150,0", "0,-150,-600", "0,150,-600", "0,150,0", "0,150,0", "0,0,0", "6000,0,0"}, "3000 0 0");
        const std::unique_ptr<coRebar_c> mesh(
            model::GetCoCreatorInterface()->OpenRebar(productmodel::Structural().ObjectIds(DB_REBAR).back()));
        geometry::Extrema_c box;
        for (const BarLine_s& wire : mesh->GetBarPolylines())
            for (const Vector_c& p : wire.points) box.Add(p);
        // The box goes around the axes, so half a wire comes on top of the cover of 30: -567 at
        // the bottom and 117 at the side.
        EXPECT_NEAR(box.min.z, -600 + 30 + 3, 0.1) << side;  // the axis of a wire of 6 mm
        EXPECT_NEAR(box.max.y, 150 - 30 - 3, 0.1) << side;
    }
}

TEST_F(PrecastFrame, AMeshWithoutWiresIsRefused) {
    Apply("ConcreteSlabProperties", "diaConcreteSlab", {{"name", "SLAB"}, {"profile", "200"}, {"position_depth", "Behind"}});
    Create("CreateConcreteSlab", {"0,0,0", "4000,0,0", "4000,3000,0", "0,3000,0", "0,0,0"});
    // The steps are given one by one and not through Create, as the message has to be awaited
    // right before the last point.
    play({"action CreateRebarMesh", "pick \"View_01 window_1\" 4000 1500 -100"});
    for (const char* corner : {"0,0,0", "4000,0,0", "4000,3000,0", "0,3000,0", "0,0,0"}) play({std::string("keyin !") + corner});
    // The two points after the outline give the direction of the main wires, which here goes down
    // through the thickness of 200 and not along the slab. The line that expects the message has
    // to come before the point that causes it.
    play({"keyin !0,0,0", "expect \"No mesh was made\"", "keyin !0,0,-200"});  // its wires would run through the slab
    EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_REBAR).empty());
}
