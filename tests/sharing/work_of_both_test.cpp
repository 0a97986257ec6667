// What two have done at the same time is what one user gets who does both, whoever of them reads it in.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <set>
#include <sstream>
#include <vector>

#include "base/model_library.h"
#include "components/rpc/rpclib.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "dialogs/model/model_list.h"
#include "fenestra/drive.h"
#include "fenestra/overview.h"
#include "shell/lifecycle/open_model.h"
#include "shell/startup/appl_script.h"
#include "support/folders.h"
#include "support/model_support.h"
#include "support/system.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

// Runs a script line by line in the model that is open. A failed line is reported with its words
// already filled in and the remaining lines still run, because EXPECT_TRUE does not stop the
// function. An empty script runs no line, though it still opens the plan.
void play(const std::string&
              script) {  // VIEW: the one that is open; FIRST, SECOND, LAST, GIRDER, ALLPARTS: parts; LASTBARS: the last group of bars
    // Lines with VIEW take the name of the last open work area, and back() needs at least one, so
    // a plan is opened if there is none yet.
    if (drive::OpenWorkAreas().empty()) vgRunScriptLine("plan", nullptr);
    std::istringstream lines(script);
    for (std::string line; std::getline(lines, line);) {
        // Fills in the first occurrence of a word only, so one line can hold FIRST and LAST but
        // not FIRST twice. The value comes from a function that is called only if the word is
        // there: a line without GIRDER never reaches for a fifth part in a model that has fewer.
        // It is worked out when its line is due, so LAST can mean a plate that an earlier line of
        // the same script has made.
        const auto put = [&](const std::string& word, const auto& value) {
            if (const size_t at = line.find(word); at != line.npos) line.replace(at, word.size(), value());
        };
        put("VIEW", [] { return '"' + drive::OpenWorkAreas().back().name + '"'; });
        // Longer words have to go before those they contain: if FIRST were filled in earlier,
        // FIRSTGIRDER would become an id followed by GIRDER, which would then be replaced too.
        // LASTBARS stands before LAST for the same reason. The fixed places 3 and 4 fit bases that
        // draw three columns and then two beams; another order of drawing gives these words other
        // parts.
        put("FIRSTGIRDER", [] { return std::to_string(model::store::Db().Ids(DB_PART)[3]); });
        put("FIRST", [] { return std::to_string(model::store::Db().Ids(DB_PART).front()); });
        put("SECOND", [] { return std::to_string(model::store::Db().Ids(DB_PART)[1]); });
        put("GIRDER", [] { return std::to_string(model::store::Db().Ids(DB_PART)[4]); });
        put("LASTBARS", [] { return std::to_string(model::store::Db().Ids(DB_REBAR).back()); });
        put("ALLPARTS", [] {
            std::string all;
            for (const int id : model::store::Db().Ids(DB_PART)) all += std::to_string(id) + ' ';
            return all;
        });
        put("LAST", [] { return std::to_string(model::store::Db().Ids(DB_PART).back()); });
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
}

// Rounds to whole units so that tiny differences in arithmetic don't count as different work. As
// lround gives an integer there is no negative zero either: 2999.6, -0.2, 0 becomes "3000 0 0".
std::string rounded(const Vector_c& p) {
    return std::to_string(std::lround(p.x)) + ' ' + std::to_string(std::lround(p.y)) + ' ' + std::to_string(std::lround(p.z));
}
std::string boxOf(int id) {
    geometry::Extrema_c box;
    models().GetExtrema(id, 3, box);
    return rounded(box.min) + " to " + rounded(box.max);
}

// Describes the open model in text without any ids, since the same part may have another id with
// another user. Being a multiset, it ignores the order in which things were made but counts
// doubles: a plate that comes in twice gives two equal entries and the comparison fails. What is
// not written into these texts, such as the size of a bolt, is not compared by the tests that use
// it.
std::multiset<std::string> whatStands() {
    std::multiset<std::string> all;
    for (const auto& grid : model::objects::AllGrids())
        for (const GridLine_s& line : grid)
            all.insert("line " + line.label + " at " + std::to_string(std::lround(line.coordinate)) + ' ' + "xyz"[line.axis]);
    // The variable has the name of the namespace. That works because only namespaces, types and
    // templates are looked up before "::", so model::Value_t below still means the namespace while
    // model.Get means the store.
    const model::store::Store_c& model = model::store::Db();
    for (const int id : model.Ids(DB_PART)) {
        model::Value_t volume;
        models().GetReportValue(id, "VOLUME_NET", volume);
        // A value of another type than double gives a null pointer and is counted as 0. Otherwise
        // it is divided by 1e4 before rounding, so 123456 is listed as 12. Cuts have no entry of
        // their own; they show in this figure and, if they reach an edge, in the box.
        const double* const litres = std::get_if<double>(&volume);
        const db_part_s& part = *model.Get<db_part_s>(id);
        all.insert(part.profile + ' ' + part.finish + ' ' + boxOf(id) + ", " + std::to_string(std::lround(litres ? *litres / 1e4 : 0)));
    }
    for (const int id : model.Ids(DB_SCREW))
        for (const Vector_c& p : model::objects::BoltPoints(*model.Get<db_bolt_s>(id))) {
            // Each hole has its own entry with the boxes of all parts of its group. Whether holes
            // belong to one group or to two is therefore not seen as long as they go through the
            // same parts, but a hole that has lost its part or hangs on the wrong half is. The
            // parts are written in the order in which the group holds them.
            std::string text = "hole " + rounded(p) + " through";
            for (const int part : model.Get<db_bolt_s>(id)->parts) text += ' ' + boxOf(part) + ';';
            all.insert(text);
        }
    for (const int id : model.Ids(DB_LINE_LOAD)) {
        // The points are kept in their order, so a load drawn from the other end would be another
        // text.
        std::string text = "load";
        for (const Vector_c& p : model.Get<db_load_s>(id)->points) text += ' ' + rounded(p);
        all.insert(text);
    }
    for (const int id : model.Ids(DB_SURFACING)) all.insert("surface " + boxOf(id));
    for (const int id : model.Ids(DB_REBAR)) {
        // The creator hands over an object that the caller has to delete, which the unique_ptr
        // does at the end of each round.
        const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
        all.insert(std::to_string(bars->GetBarPolylines().size()) + " bars " + boxOf(id));
    }
    return all;
}

// A pair of works on a common start. The words divide and build come from the first cases; in
// others divide combines beams, deletes a plate or types new grid lines. What matters is only that
// they are the two sides. The members are pointers to literals, so the tables can be constexpr and
// cost nothing to copy.
struct Work_s {
    const char *name, *base, *divide, *build;
    // Says whose work goes out first in the shared test. For one user the order is the same in
    // either case, building and then dividing, unless the works are at odds.
    bool isDividedFirst;
    bool areAtOdds = false;  // one of them holds: in a shared model the first, in an import the later

    // GoogleTest finds this by its argument and prints the name where it would otherwise print the
    // bytes of the parameter.
    friend void PrintTo(const Work_s& one, std::ostream* out) { *out << one.name; }
};
// Two beams that meet at x 3000. The pick at 5000 and the holes at 4000 and 4300 are on the second
// one, so when the beams are combined the holes have to pass from a beam that may be gone to the
// one that has taken its place.
constexpr const char *twoBeamsInLine =
                         "action PartProperties\nset part_attrib profile HEA300\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\n"
                         "keyin 3000,0,0\nkeyin 3000,0,0\nkeyin 6000,0,0\naction Interrupt",
                     *combine = "action Combine\npick VIEW 1000 0 0\npick VIEW 5000 0 0\naction Interrupt",
                     *boltTheSecond =
                         "action CreateBolts\npick VIEW 5000 0 0\npick VIEW 0 0 0 2\nkeyin 4000,80\nkeyin 4300,80\naction Interrupt";
// The slab is drawn first and so is FIRST for scripts that move it. Its outline is closed by
// typing the first corner again. The bars run along x over the whole 12000 and are spread over the
// 6000 in y, so a cut at a fixed x goes through all of them.
constexpr const char* slabWithBars =
    "action ConcreteSlabProperties\nset diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"\n"
    "set diaConcreteSlab position_depth Behind\npush diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,0\nkeyin 12000,0,0\n"
    "keyin 12000,6000,0\nkeyin 0,6000,0\nkeyin 0,0,0\naction Interrupt\naction RebarGroupProperties\n"
    "set rebar_group optMnuRebarMethod target\nset rebar_group txtFldTargetSpacing 200\npush rebar_group ok\n"
    "action CreateRebarGroup\npick VIEW 6000 0 -100\nkeyin 0,0,-200\nkeyin 12000,0,-200\nkeyin 12000,0,-200\nkeyin 0,0,-200\n"
    "keyin 0,6000,-200\naction Interrupt";
// The column is drawn first, which makes it FIRST. Two points are typed for each beam, and all
// four beams have an end at 6000,6000, so a move of the column in either direction takes it away
// from the joints of all of them.
constexpr const char* fourBeamsAtAColumn =
    "action ColumnProperties\nset column_attrib profile HEB240\npush column_attrib ok\naction CreateColumn\nkeyin 6000,6000\n"
    "action PartProperties\nset part_attrib profile HEA300\npush part_attrib ok\naction CreateBeam\nkeyin 6000,0,3000\n"
    "keyin 6000,6000,3000\nkeyin 6000,6000,3000\nkeyin 6000,12000,3000\nkeyin 0,6000,3000\nkeyin 6000,6000,3000\nkeyin 6000,6000,3000\n"
    "keyin 12000,6000,3000\naction Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
    "push diaAutoConnection close\naction UnselectAll";

// The order of edits in these scripts matters. LASTBARS is looked up after the slab has been
// split, so it is the group that the split has left last. In the beam that is divided at 3000
// there is one pair of holes on either half, at 1000 and 5000, and both halves have to take the
// new profile and the move by 500. The holes and the cut of the mirrored plate lie off its middle
// at 600,300. An "expect" line goes before the push that brings the message.
constexpr Work_s works[] = {
    {"BarsOfADividedSlab",
     "action ConcreteSlabProperties\nset diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"\n"
     "set diaConcreteSlab position_depth Behind\npush diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,0\nkeyin 12000,0,0\n"
     "keyin 12000,6000,0\nkeyin 0,6000,0\nkeyin 0,0,0\naction Interrupt",
     "action SplitPlate\npick VIEW 6000 0 -100\nkeyin 5000,-100,0\nkeyin 5000,6100,0\nkeyin 5000,6100,0\naction Interrupt",
     "action RebarGroupProperties\nset rebar_group optMnuRebarMethod target\nset rebar_group txtFldTargetSpacing 200\n"
     "push rebar_group ok\naction CreateRebarGroup\npick VIEW 6000 0 -100\nkeyin 0,0,-200\nkeyin 12000,0,-200\nkeyin 12000,0,-200\n"
     "keyin 0,0,-200\nkeyin 0,6000,-200\naction Interrupt",
     true},
    {"HolesOfAMirroredPlate",
     "action ContourPlateProperties\nset contour_plate_dialog profile PL10\npush contour_plate_dialog ok\naction CreateContourPlate\n"
     "keyin 0,0,0\nkeyin 1200,0,0\nkeyin 1200,600,0\nkeyin 0,600,0\nkeyin 0,0,0\naction Interrupt",
     "action SelectAll\naction MoveMirror\nset Move/mirror x0 3000\nset Move/mirror angle 90\npush Move/mirror dia_move_mirror_apply",
     "action CreateBolts\npick VIEW 600 0 0\npick VIEW 0 0 0 2\nkeyin 100,200\nkeyin 300,200\naction Interrupt\n"
     "action CutWithPolygon\npick VIEW 600 0 0\nkeyin 650,300\nkeyin 800,300\nkeyin 800,450\nkeyin 650,450\nkeyin 650,300\n"
     "action Interrupt",
     false},
    {"ProfileAndHolesOfADividedBeam",
     "action PartProperties\nset part_attrib profile HEA300\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\nkeyin 6000,0,0\n"
     "action Interrupt",
     "action Split\npick VIEW 3100 0 0\nkeyin 3000,0,0\naction Interrupt",
     "action CreateBolts\npick VIEW 3000 0 0\npick VIEW 0 0 0 2\nkeyin 1000,80\nkeyin 1300,80\npick VIEW 3000 0 0\n"
     "pick VIEW 0 0 0 2\nkeyin 5000,80\nkeyin 5300,80\naction Interrupt\naction SelectAll\naction PartProperties\n"
     "push part_attrib all_values\nset part_attrib profile_enable 1\nset part_attrib profile HEA400\npush part_attrib modify\n"
     "push part_attrib cancel\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 500\npush Move dia_move_apply\n"
     "push Move dia_move_ok",
     false},
    {"BoltsOnTheSecondOfCombinedBeams", twoBeamsInLine, combine, boltTheSecond, true},
    {"BeamsCombinedWhenTheSecondIsBolted", twoBeamsInLine, combine, boltTheSecond, false},
    {"BarsThatDifferBehindTheJoint", slabWithBars,
     "action SplitPlate\npick VIEW 6000 0 -100\nkeyin 5000,-100,0\nkeyin 5000,6100,0\nkeyin 5000,6100,0\naction Interrupt\n"
     "objects LASTBARS\naction RebarGroupProperties\npush rebar_group get\nset rebar_group optMnuRebarMethod target\nset "
     "rebar_group txtFldTargetSpacing 300\n"
     "push rebar_group modify\npush rebar_group cancel",
     "action SelectAll\naction RebarGroupProperties\npush rebar_group get\nset rebar_group txtFldSize 20\npush rebar_group modify\n"
     "push rebar_group cancel",
     true},
    {"PlateDeletedFromAConnectionWhoseBeamMoves",
     "action ColumnProperties\nset column_attrib profile HEB240\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\n"
     "action PartProperties\nset part_attrib profile HEA300\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,2800\n"
     "keyin 6000,0,2800\naction Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
     "push diaAutoConnection close\naction UnselectAll",
     "objects LAST\nkey 46",
     "objects SECOND\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 200\npush Move dia_move_apply\n"
     "push Move dia_move_ok\naction UnselectAll",
     true},
    {"ConnectionsOfAColumnMovedInTwoDirections", fourBeamsAtAColumn,
     "objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 250\nexpect \"could not be built\"\n"
     "push Move dia_move_apply\npush Move dia_move_ok",
     "objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 300\nexpect \"could not be built\"\n"
     "push Move dia_move_apply\npush Move dia_move_ok",
     true, true}};

// Types one field of the grid dialog. Everything is selected first, so the grid needs no id here,
// and the present values are fetched before one is changed. Field and text must be string
// literals, as they are joined by the compiler. The result ends with a line break but doesn't
// begin with one: another script can follow at once, while one that stands before it must end its
// own last line.
#define TYPE_INTO_GRID(field, text)                                                                                                 \
    "action UnselectAll\naction SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\nset dia_grid_dialog " field " \"" text \
    "\"\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction UnselectAll\n"
// Types the distances between the lines of an axis, where 3*6000 stands for three of 6000: "0 6000
// 7000 3*6000" puts lines at 0, 6000, 13000, 19000, 25000 and 31000. The answer to the question
// about new coordinates is given beforehand, since the question comes up while the dialog is being
// used.
#define TYPE_LINES(axis, text) "answer \"New coordinates\" 1\n" TYPE_INTO_GRID("dia_grid_" axis "coord", text)
// Columns are at x 0, 6000 and 12000 and girders at 3600, right on lines of the grid. The parts
// follow the lines: widerBay takes the third line from 12000 to 13000, higherStorey the second
// level from 3600 to 4000. steelOnTheLine is drawn at 12000 by someone who doesn't know of that
// yet, so in the end it must stand at 13000 too.
constexpr const char *frameOnItsLines = TYPE_LINES("z", "0 3*3600") TYPE_INTO_GRID("chkbutMagnetic_1", "1")
                         "action ColumnProperties\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\n"
                         "keyin 6000,0\nkeyin 12000,0\naction CreateBeam\nkeyin 0,0,3600\nkeyin 6000,0,3600\nkeyin 6000,0,3600\n"
                         "keyin 12000,0,3600\naction Interrupt\naction SelectAll\naction AutoConnection\n"
                         "push diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll",
                     *widerBay = TYPE_LINES("x", "0 6000 7000 3*6000"),
                     *higherStorey = TYPE_LINES("z", "0 4000 2*3600"),
                     *steelOnTheLine = "action CreateColumn\nkeyin 12000,5000\naction CreateBeam\nkeyin 12000,0,3600\n"
                                       "keyin 12000,5000,3600\naction Interrupt\naction SelectAll\naction AutoConnection\n"
                                       "push diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll";
// Parts that are held by more points than the two ends of a beam: a curved beam, a slab with a
// cut, a triangular plate, a strip footing, a panel with a corner, and a line load besides. Some
// points lie on the line at 12000, which widerBay moves, others at 6000, which stays, and the cut
// from 8000 to 9500 lies between two lines.
constexpr const char *manyCorners =
                         TYPE_LINES("z", "0 3*3600") TYPE_INTO_GRID("chkbutMagnetic_1", "1")
                         "action PartProperties\nset part_attrib profile CHS139.7*8\nset part_attrib position_depth Middle\n"
                         "push part_attrib ok\naction CreateCurvedBeam\nkeyin 0,5000,3600\nkeyin 6000,5000,7000\nkeyin 12000,5000,3600\n"
                         "action CreateConcreteSlab\nkeyin 0,0,0\nkeyin 12000,0,0\nkeyin 12000,5000,0\nkeyin 0,5000,0\nkeyin 0,0,0\n"
                         "action CutWithPolygon\npick VIEW 6000 0 -100\nkeyin 8000,1000\nkeyin 9500,1000\nkeyin 9500,2000\n"
                         "keyin 8000,2000\nkeyin 8000,1000\naction CreateContourPlate\nkeyin 0,5000,0\nkeyin 12000,5000,0\n"
                         "keyin 6000,5000,3600\nkeyin 0,5000,0\naction CreateStripFooting\nkeyin 0,0\nkeyin 12000,0\n"
                         "keyin 12000,5000\npick VIEW 0 0 0 2\naction ConcretePanelProperties\n"
                         "set diaConcretePanel profile 3600*250\npush diaConcretePanel ok\naction CreateConcretePanel\nkeyin 0,0,0\n"
                         "keyin 12000,0,0\nkeyin 12000,5000,0\npick VIEW 0 0 0 2\naction CreateLineLoad\nkeyin 0,0,3600\n"
                         "keyin 12000,0,3600\naction Interrupt\naction UnselectAll",
                     *galvanizedAndHigher =
                         "action SelectAll\naction PartProperties\npush part_attrib all_values\nset part_attrib finish_enable 1\n"
                         "set part_attrib finish HDG\npush part_attrib modify\npush part_attrib cancel\n" TYPE_LINES("z", "0 4000 2*3600");
// The IPE200 is held by the ends of two arms at x 2000 and touches no column. When the storey gets
// higher it has to come up with the arms, or the joints between them are lost.
constexpr const char* beamBetweenArms =
    TYPE_LINES("z", "0 3*3600") TYPE_INTO_GRID("chkbutMagnetic_1", "1")
    "action ColumnProperties\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin 0,4000\n"
    "action PartProperties\nset part_attrib profile IPE240\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,3600\n"
    "keyin 2000,0,3600\nkeyin 0,4000,3600\nkeyin 2000,4000,3600\naction PartProperties\nset part_attrib profile IPE200\n"
    "push part_attrib ok\naction CreateBeam\nkeyin 2000,0,3600\nkeyin 2000,4000,3600\naction Interrupt\naction SelectAll\n"
    "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll";
// The beams at 2000, 4000, 8000 and 10000 end on girders between two lines of the grid. The
// trimmers that the other user draws end on these beams in turn, and his canopy sticks out from
// the girders' ends to y 7500. So a point of new steel may have to follow a part that itself only
// follows another one.
constexpr const char *deck = TYPE_INTO_GRID("chkbutMagnetic_1", "1")
                         "action PartProperties\nset part_attrib profile IPE500\npush part_attrib ok\naction CreateBeam\n"
                         "keyin 0,0,3000\nkeyin 6000,0,3000\nkeyin 6000,0,3000\nkeyin 12000,0,3000\nkeyin 0,6000,3000\n"
                         "keyin 6000,6000,3000\nkeyin 6000,6000,3000\nkeyin 12000,6000,3000\nkeyin 2000,0,3000\nkeyin 2000,6000,3000\n"
                         "keyin 4000,0,3000\nkeyin 4000,6000,3000\nkeyin 8000,0,3000\nkeyin 8000,6000,3000\nkeyin 10000,0,3000\n"
                         "keyin 10000,6000,3000\naction Interrupt",
                     *trimmersAndCanopy = "action PartProperties\nset part_attrib profile IPE240\npush part_attrib ok\n"
                                          "action CreateBeam\nkeyin 8000,2000,3000\nkeyin 10000,2000,3000\nkeyin 2000,3000,3000\n"
                                          "keyin 4000,3000,3000\nkeyin 6000,6000,3000\nkeyin 6000,7500,3000\nkeyin 12000,6000,3000\n"
                                          "keyin 12000,7500,3000\nkeyin 6000,7500,3000\nkeyin 12000,7500,3000\naction Interrupt",
                     *widerBothWays = TYPE_LINES("x", "0 6600 4*6000") TYPE_LINES("y", "0 6900 4*6000");
// The column stands on the last line, at 30000. The first of the two edits moves that line to
// 31000, the second only adds another at 37000. A footing drawn at 30000 has to end at 31000,
// under the column, and must not be taken along to the line that is new. The footing at 25500
// stands between the lines.
constexpr const char *lastColumn = TYPE_INTO_GRID("chkbutMagnetic_1", "1") "action CreateColumn\nkeyin 30000,0\naction Interrupt",
                     *lastFootings = "action CreatePadFooting\nkeyin 30000,0\nkeyin 25500,3000\naction Interrupt",
                     *widerAndOneMore = TYPE_LINES("x", "0 4*6000 7000") TYPE_LINES("x", "0 4*6000 7000 6000");
// Has no line break at its end, so a script that goes on after it must begin with one, as
// girderBesideAConnectedOne does.
#define CONNECT_ALL \
    "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll"
// The girder is left without connections because both users are to make them. Whoever reads in the
// work of the other must end up with one set of plates; a second set would be counted by
// whatStands.
constexpr const char* looseGirder =
    TYPE_INTO_GRID("chkbutMagnetic_1", "1")
    "action ColumnProperties\nset column_attrib profile HEA300\nset column_attrib top 4000\npush column_attrib ok\naction CreateColumn\n"
    "keyin 6000,0\nkeyin 12000,0\naction PartProperties\nset part_attrib profile IPE240\npush part_attrib ok\naction CreateBeam\n"
    "keyin 6000,0,3000\nkeyin 12000,0,3000\naction Interrupt";
// Here divide is mostly the change of the grid and build what the other user draws or edits
// meanwhile. Some pairs appear twice with the other order, since reading new lines into drawn
// steel and new steel into moved lines are different ways to one result. slabWithBars doesn't tick
// the magnetic box itself, so the script that widens its bay does it first. In the renaming, six
// labels are typed while the other user adds a seventh line.
constexpr Work_s worksOnGrids[] = {
    {"ABayGetsWiderAndTrimmersAndACanopyAreDrawn", deck, TYPE_LINES("x", "0 6600 4*6000"), trimmersAndCanopy, true},
    {"BaysGetWiderInBothDirectionsAndTrimmersAndACanopyAreDrawn", deck, widerBothWays, trimmersAndCanopy, true},
    {"ABayGetsWiderAndASlabWithBarsIsMoved", slabWithBars, TYPE_INTO_GRID("chkbutMagnetic_1", "1") TYPE_LINES("x", "0 6000 7000 3*6000"),
     "objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 1000\nset Move dz 200\npush Move dia_move_apply\n"
     "push Move dia_move_ok\naction UnselectAll",
     true},
    {"AStoreyWithABeamBetweenArmsGetsHigher", beamBetweenArms, higherStorey, "action CreateColumn\nkeyin 12000,0\naction Interrupt", true},
    {"ABayGetsWiderAndAllThatHasManyCornersIsGalvanizedAndHigher", manyCorners, widerBay, galvanizedAndHigher, true},
    {"ABayGetsWiderAndAllThatHasManyCornersIsMoved", manyCorners, widerBay,
     "objects ALLPARTS\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 700\npush Move dia_move_apply\n"
     "push Move dia_move_ok\naction UnselectAll",
     true},
    {"AStoreyGetsHigherAndAllThatHasManyCornersIsMoved", manyCorners, higherStorey,
     "objects ALLPARTS\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 700\npush Move dia_move_apply\n"
     "push Move dia_move_ok\naction UnselectAll",
     true},
    {"AStoreyGetsHigherAndABayWider", frameOnItsLines, widerBay, higherStorey, true},
    {"ABayGetsWiderAndSteelIsDrawnOnItsLine", frameOnItsLines, widerBay, steelOnTheLine, true},
    {"AStoreyGetsHigherAndAGirderIsPutBack", frameOnItsLines,
     TYPE_LINES("z", "0 4000 2*3600") "objects GIRDER\naction MoveTranslate\npush Move dia_move_clear\nset Move dz -400\n"
                                      "push Move dia_move_apply\npush Move dia_move_ok\naction UnselectAll",
     "action CreateColumn\nkeyin 18000,0\naction Interrupt", false},
    {"SteelIsDrawnOnALineAndItsBayGetsWider", frameOnItsLines, widerBay, steelOnTheLine, false},
    {"AxesAreRenamedAndABayComes", frameOnItsLines, TYPE_LINES("x", "0 6*6000"), TYPE_INTO_GRID("dia_grid_xtext", "P Q R S T U"), false},
    {"ABayGetsWiderAndBothNumber", manyCorners, TYPE_LINES("x", "0 6000 7000 3*6000") "action NumberModified", "action NumberModified",
     true},
    {"ABayGetsWiderAndOneComesBehindItWhileFootingsAreDrawn", lastColumn, widerAndOneMore, lastFootings, true},
    {"FootingsAreDrawnWhileABayGetsWiderAndOneComesBehindIt", lastColumn, widerAndOneMore, lastFootings, false},
    {"ABayGetsWiderAndAStoreyHigherWhileAGirderIsDivided", frameOnItsLines,
     TYPE_LINES("x", "0 7000 4*6000") TYPE_LINES("z", "0 4000 2*3600"),
     "action Split\npick VIEW 9000 0 3600\nkeyin 9000,0,3600\naction Interrupt", true},
    {"ABayGetsWiderAndBothConnectItsSteel", looseGirder, TYPE_LINES("x", "0 6500 4*6000") CONNECT_ALL, CONNECT_ALL, true}};

// The three columns have places 0 to 2 and the two girders 3 and 4, which FIRST, SECOND,
// FIRSTGIRDER and GIRDER rely on. What the connections add comes behind them. Keep this order when
// changing the script: the shared offices use it as well, partly with the places written as
// numbers.
constexpr const char* frameWithEndPlates =
    TYPE_LINES("z", "0 3*3600") TYPE_INTO_GRID("chkbutMagnetic_1", "1")
    "action ColumnProperties\nset column_attrib profile HEA240\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\n"
    "keyin 0,0\nkeyin 6000,0\nkeyin 12000,0\naction PartProperties\nset part_attrib profile IPE300\npush part_attrib ok\n"
    "action CreateBeam\nkeyin 0,0,3600\nkeyin 6000,0,3600\nkeyin 6000,0,3600\nkeyin 12000,0,3600\naction Interrupt\naction SelectAll\n"
    "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll";
// Only the first bay has its girder, so the middle column is connected on one side. nextGirder
// ends at the same column from the other side and connects everything, which adds to a joint that
// is there already.
constexpr const char *oneGirder = TYPE_LINES("z", "0 3*3600") TYPE_INTO_GRID("chkbutMagnetic_1", "1")
                         "action ColumnProperties\nset column_attrib profile HEA240\nset column_attrib top 3600\npush column_attrib ok\n"
                         "action CreateColumn\nkeyin 0,5000\nkeyin 6000,5000\nkeyin 12000,5000\naction PartProperties\n"
                         "set part_attrib profile IPE300\npush part_attrib ok\naction CreateBeam\nkeyin 0,5000,3600\n"
                         "keyin 6000,5000,3600\naction Interrupt\naction SelectAll\naction AutoConnection\n"
                         "push diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll",
                     *nextGirder = "action PartProperties\nset part_attrib profile IPE300\npush part_attrib ok\naction CreateBeam\nkeyin 6000,5000,3600\nkeyin 12000,5000,3600\naction Interrupt\naction SelectAll\n"
                                   "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll";
// The second girder is drawn after everything has been connected and therefore stays loose, next
// to a column that already has a joint with the first one.
constexpr const char* girderBesideAConnectedOne =
    TYPE_INTO_GRID("chkbutMagnetic_1", "1")
    "action ColumnProperties\nset column_attrib profile HEA300\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\n"
    "keyin 0,0\nkeyin 6000,0\nkeyin 12000,0\naction PartProperties\nset part_attrib profile IPE200\npush part_attrib ok\n"
    "action CreateBeam\nkeyin 0,0,3500\nkeyin 6000,0,3500\naction Interrupt\n" CONNECT_ALL
    "\naction CreateBeam\nkeyin 6000,0,3500\nkeyin 12000,0,3500\naction Interrupt";
// Both sides touch the same joint here, one by way of the grid and the other by its girder. With
// lines at 0, 5000 and 11000 a girder that was moved by 700 is still to end up 700 away from where
// its lines have come to. In the last case the joint has to be adapted to the new profile without
// the deleted plate coming back.
constexpr Work_s worksOnJoints[] = {
    {"ABayGetsNarrowerAndAGirderIsMovedOffItsJoint", frameWithEndPlates, TYPE_LINES("x", "0 5000 4*6000"),
     "objects GIRDER\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 700\nexpect \"could not be built\"\n"
     "push Move dia_move_apply\npush Move dia_move_ok\naction UnselectAll",
     true},
    {"ABayComesAndAGirderIsMovedALittle", frameWithEndPlates, TYPE_LINES("x", "0 5000 2*6000 5*6000"),
     "objects FIRSTGIRDER\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 40\npush Move dia_move_apply\n"
     "push Move dia_move_ok\naction UnselectAll",
     true},
    {"ABayGetsWiderAndTheLooseGirderBehindItIsConnected", girderBesideAConnectedOne, TYPE_LINES("x", "0 5600 4*6000"), CONNECT_ALL, true},
    {"BothDirectionsGetOtherBaysAndAGirderComesToAConnection", oneGirder, TYPE_LINES("x", "0 5500 4*6000") TYPE_LINES("y", "0 5500 2*5000"),
     nextGirder, true},
    {"AGirderGetsAnotherProfileAndItsPlateIsDeletedInAWiderBay", oneGirder, "objects LAST\nkey 46\n" TYPE_LINES("x", "0 6500 4*6000"),
     "objects FIRSTGIRDER\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\nset part_attrib profile "
     "IPE330\npush part_attrib modify\npush part_attrib cancel\naction UnselectAll",
     false}};
// The list for imports. It shares the first three pairs with worksOnJoints; the other two of that
// list run only in a shared model, and the three added here only with a copy.
constexpr Work_s worksOnCopies[] = {
    worksOnJoints[0],
    worksOnJoints[1],
    worksOnJoints[2],
    {"ABayGetsNarrowerAndAGirderLeavesTheConnectionThatItShares", frameWithEndPlates, TYPE_LINES("x", "0 5000 4*6000"),
     "objects FIRSTGIRDER\naction MoveTranslate\npush Move dia_move_clear\nset Move dx -300\nexpect \"could not be built\"\n"
     "push Move dia_move_apply\npush Move dia_move_ok\naction UnselectAll",
     true},
    {"ABayGetsNarrowerAndAColumnIsMovedOffItsGirder", frameWithEndPlates,
     TYPE_LINES("x", "0 5000 4*6000") "objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 400\n"
                                      "expect \"could not be built\"\npush Move dia_move_apply\npush Move dia_move_ok\n"
                                      "action UnselectAll",
     "objects GIRDER\naction PartProperties\npush part_attrib all_values\nset part_attrib finish_enable 1\nset part_attrib finish HDG\n"
     "push part_attrib modify\npush part_attrib cancel\naction UnselectAll",
     true},
    {"ABayComesAndAGirderGetsAnotherProfile", frameWithEndPlates, TYPE_LINES("x", "0 5000 2*6000 5*6000"),
     "objects GIRDER\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\nset part_attrib profile "
     "IPE240\npush part_attrib modify\npush part_attrib cancel\naction UnselectAll",
     true}};

// The panel is drawn first and is FIRST. Surface, bars and bolts hang on parts, so they have to go
// along when a part gets longer or higher or is moved, while otherSizes changes their own values.
// In otherSizes everything is selected once and each dialog then changes its kind of object.
constexpr const char *onParts =
                         TYPE_INTO_GRID("chkbutMagnetic_1", "1")
                         "action ConcretePanelProperties\nset diaConcretePanel profile 3000*400\npush diaConcretePanel ok\n"
                         "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 6000,0,0\nkeyin 6000,0,0\naction Interrupt\n"
                         "action CreateSurfacingByPart\npick VIEW 3000 0 3000\naction Interrupt\n"
                         "action RebarGroupProperties\nset rebar_group optMnuRebarMethod target\nset rebar_group txtFldTargetSpacing 150\n"
                         "push rebar_group ok\naction CreateRebarGroup\npick VIEW 3000 -200 1500\nkeyin 0,-200,0\nkeyin 0,-200,3000\n"
                         "keyin 0,-200,3000\nkeyin 0,-200,0\nkeyin 6000,-200,0\naction Interrupt\naction PartProperties\n"
                         "set part_attrib profile PL10*200\npush part_attrib ok\naction CreateBeam\nkeyin 5800,3000,0\n"
                         "keyin 6200,3000,0\naction CreateBolts\npick VIEW 6000 3000 0\npick VIEW 0 0 0 2\nkeyin 5900,3000\n"
                         "keyin 6100,3000\naction Interrupt\naction UnselectAll",
                     *otherSizes = "action SelectAll\naction RebarGroupProperties\npush rebar_group get\nset rebar_group txtFldSize 16\n"
                                   "push rebar_group modify\npush rebar_group cancel\naction SurfacingProperties\n"
                                   "set surfacing_dialog type_menu 3\nset surfacing_dialog material Clay_brick\n"
                                   "set surfacing_dialog thickness 30\npush surfacing_dialog modify\npush surfacing_dialog cancel\n"
                                   "action BoltProperties\nset screw_attrib sp_size 12\npush screw_attrib modify\n"
                                   "push screw_attrib cancel\naction UnselectAll";
// All three have the same second side; only the way in which the parts underneath change is
// different: by the grid, by their own size, or by a move.
constexpr Work_s worksOnDetails[] = {
    {"ABayGetsWiderAndWhatIsOnItsPartsGetsOtherSizes", onParts, TYPE_LINES("x", "0 7500 4*6000"), otherSizes, true},
    {"AWallGetsHigherAndWhatIsOnItGetsOtherSizes", onParts,
     "objects FIRST\naction ConcretePanelProperties\nset diaConcretePanel profile 3500*400\npush diaConcretePanel modify\n"
     "push diaConcretePanel cancel\naction UnselectAll",
     otherSizes, true},
    {"PartsAreMovedAndWhatIsOnThemGetsOtherSizes", onParts,
     "objects ALLPARTS\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 3000\npush Move dia_move_apply\n"
     "push Move dia_move_ok\naction UnselectAll",
     otherSizes, true}};

// Every test gets its own System and a pair of works as its parameter. Begin makes a model with
// the common start, Do adds one of the two sides, and OfOneUser gives the result to compare with.
class WorkOfBoth : public testing::TestWithParam<Work_s> {
protected:
    void Begin(const std::string& model) {
        system.NewModel(model);
        play(GetParam().base);
    }
    // A failed ASSERT_TRUE leaves only this function, not the test that called it; the test goes
    // on and the failure stays recorded.
    void Open(const std::string& model) {
        system.CloseModel();
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / model).c_str()));
    }
    void Do(bool divides) { play(divides ? GetParam().divide : GetParam().build); }
    // Works that agree are both done, build and then divide, and the argument only chooses the
    // name of the model. Works at odds can't both hold, so only one is done: divide if
    // dividesAlone is true, otherwise build. The two names differ because one test asks for both
    // results in the same folder. The model is closed afterwards, so the caller has to open or
    // make one before he goes on.
    std::multiset<std::string> OfOneUser(bool dividesAlone) {
        Begin(dividesAlone ? "alone" : "alone, too");
        if (!GetParam().areAtOdds) Do(false);
        Do(dividesAlone || !GetParam().areAtOdds);
        const auto all = whatStands();
        system.CloseModel();
        return all;
    }
    System system;
};
// The same fixture under another name, so that the shared test can be given other lists than the
// one for imports.
class SharedWorkOfBoth : public WorkOfBoth {};
class SharedOffices : public testing::Test {
protected:
    // Leaves two saved models, eva/hall and udo/hall, with the same contents and neither of them
    // open. The fourth column and third girder are drawn after frameWithEndPlates, so the places
    // of its own parts stay as they were. What is passed as more comes last, after the connecting,
    // and is therefore not connected. Each answer is given before the action that asks for it.
    void ShareFrame(const std::string& more = {}) {  // Eva has made it, Udo has joined
        for (const char* folder : {"shared", "eva", "udo"}) fs::create_directories(system / folder);
        system.NewModel("eva/hall");
        play(frameWithEndPlates);
        play(
            "action CreateColumn\nkeyin 18000,0\naction CreateBeam\nkeyin 12000,0,3600\nkeyin 18000,0,3600\naction Interrupt\n"
            "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll");
        play(more);
        system.Answer("No sharing service is installed", 1);
        drive::AnswerFile("Folder for shared models", system / "shared");
        system.Run("acmdLaunchModelSharingActions", "start");
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        diaSetModelsFolder(system / "udo");
        drive::AnswerFile("Folder of the shared model", system / "shared/hall");
        system.Run("acmdLaunchModelSharingActions", "join");
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
    }
    // Needs all models closed, as it opens Eva's at once. At the end Udo's model is open but has
    // not read anything in: a test can still let him work without knowing of hers before it runs
    // the reading itself.
    void WriteOutAsEva(const std::string& work) {
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "eva/hall").c_str()));
        play(work);
        WriteOut();
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "udo/hall").c_str()));
    }
    void WriteOut() {
        system.Run("acmdSynchronizationWriteOutCB");
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
    }

    System system;
};

}  // namespace

// Each user takes each part once. The mailed copy does its side first, the office the other; then
// the office imports the copy, and the copy imports the office.
TEST_P(WorkOfBoth, IsWhatOneUserGetsWhoImportsACopy) {
    const std::multiset<std::string> ofOne[] = {OfOneUser(false), OfOneUser(true)};
    Begin("base");
    // The folder is copied below, so the start has to be on disk. Nobody works in "base" after
    // that, and the second round can copy it again unchanged.
    ASSERT_TRUE(system.SaveModel());
    for (const bool dividesInCopy : {true, false}) {
        const std::string office = dividesInCopy ? "office1" : "office2", mailed = dividesInCopy ? "mailed1" : "mailed2";
        for (const std::string& model : {office, mailed}) fs::copy(system / "base", system / model, fs::copy_options::recursive);
        Open(mailed);
        Do(dividesInCopy);
        ASSERT_TRUE(system.SaveModel());
        Open(office);
        Do(!dividesInCopy);
        // In the second round the office already holds both works, so the copy gets back its own
        // work together with that of the office and must not end up with it twice. This needs the
        // save at the end of the first round.
        for (const std::string& other : {mailed, office}) {  // and back
            if (other == office) Open(mailed);
            system.Answer("After an import", 1);
            drive::AnswerFile("Browse for the model folder", system / other);
            ASSERT_TRUE(drive::RunAction("ImportModelFile"));
            // The index is true where the office has divided. For works at odds this picks the
            // side done in the office, which is the later one, and it has to hold in both
            // directions. For the others both entries come from the same steps.
            EXPECT_EQ(whatStands(), ofOne[!dividesInCopy]) << dividesInCopy << other << system.TakeLog();
            // The log is read from the model that has just imported, not from the one it has
            // imported from. The division binds before the plus, so the file name is added to the
            // finished path.
            const std::string told = system / (other == office ? mailed : office) + "/logs/conflicts.log";
            if (GetParam().areAtOdds) {
                EXPECT_PRED_FORMAT2(testing::IsSubstring, "Position: ", readFile(told)) << "each hears of it";
            }
            ASSERT_TRUE(system.SaveModel());
        }
    }
}

// Udo works and writes out first; Eva has done her side by then, reads his in and writes out; Udo
// reads that. Both must see what one user gets. For works at odds that is Udo's side alone, hence
// isDividedFirst as the argument.
TEST_P(SharedWorkOfBoth, IsWhatOneUserGets) {
    const auto alone = OfOneUser(GetParam().isDividedFirst);
    for (const char* folder : {"shared", "eva", "udo"}) fs::create_directories(system / folder);
    setenv("USERNAME", "eva", 1);
    Begin("eva/hall");
    system.Answer("No sharing service is installed", 1);
    drive::AnswerFile("Folder for shared models", system / "shared");
    system.Run("acmdLaunchModelSharingActions", "start");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    setenv("USERNAME", "udo", 1);
    diaSetModelsFolder(system / "udo");
    drive::AnswerFile("Folder of the shared model", system / "shared/hall");
    system.Run("acmdLaunchModelSharingActions", "join");
    // Joining leaves the new model open, so he can start working in it straight away.
    Do(GetParam().isDividedFirst);
    system.Run("acmdSynchronizationWriteOutCB");
    ASSERT_TRUE(system.SaveModel());

    Open("eva/hall");
    Do(!GetParam().isDividedFirst);
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(whatStands(), alone) << system.TakeLog();
    system.Run("acmdSynchronizationWriteOutCB");
    ASSERT_TRUE(system.SaveModel());
    Open("udo/hall");
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(whatStands(), alone) << system.TakeLog();
    system.CloseModel();
    // The environment belongs to the whole process, so the name would otherwise be passed on to
    // tests that run later.
    unsetenv("USERNAME");
}

// One models and another one numbers and lists, in a shared model or with a copy that he imports.
TEST_F(SharedOffices, MarksAndAnchorsAreThoseOfOneUserWhoeverNumbers) {
    // Draws a beam from x 0 to 6000 at height 3000 for each y, two points for each: {0, 3000,
    // 6000} gives six keyin lines and three beams. Like the helpers below it ends with a line
    // break, so that the scripts can be put together with a plus.
    const auto draw = [](const std::string& profile, std::vector<int> places) {
        std::string script = "action PartProperties\nset part_attrib profile " + profile + "\npush part_attrib ok\naction CreateBeam\n";
        for (const int y : places)
            for (const int x : {0, 6000}) script += "keyin " + std::to_string(x) + ',' + std::to_string(y) + ",3000\n";
        return script + "action Interrupt\n";
    };
    // The parts are the words that play fills in, several with spaces between them. They are
    // looked up in the model in which the script runs, not here.
    const auto giveProfile = [](const std::string& parts, const std::string& profile) {
        return "objects " + parts +
               "\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\nset part_attrib profile " +
               profile + "\npush part_attrib modify\npush part_attrib cancel\naction UnselectAll\n";
    };
    const auto set = [](const std::string& field, const std::string& value) {
        return "action NumberingSettings\nset m3_dialog " + field + " \"" + value + "\"\npush m3_dialog m3_ok\n";
    };
    const std::string number = "action NumberModified\n", threeBeams = draw("HEA160", {0, 3000, 6000}) + number;
    const std::string columnOnItsFooting =
        "action ColumnProperties\nset column_attrib profile HEB300\nset column_attrib bottom 0\nset column_attrib top 6000\n"
        "push column_attrib ok\naction CreateColumn\nkeyin 0,0\naction Interrupt\naction \"Detail 1101\"\npick VIEW 0 0 2000\nkeyin 0,0,0\n"
        "action Interrupt\naction PadFootingProperties\nset diaConcretePadFooting profile 2000*2000\nset diaConcretePadFooting top -70\n"
        "set diaConcretePadFooting bottom -770\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,0\naction Interrupt\n";
    // Eva does theirs, Udo does before without knowing of it, reads hers in and then does ours.
    // With two steps in theirs he gets two packages at once, as where a beam is numbered in one
    // and deleted in the next. The part with copies doesn't play before, so a case that fills it
    // in has to turn isForCopies off. The loop unpacks the members by position; a new one must be
    // added there as well.
    const struct {
        const char* name;
        std::string base;
        std::vector<std::string> theirs;  // each goes out by itself
        std::string ours;
        bool isForCopies = true;
        std::string before{};  // our own work, which they don't know yet
    } cases[] = {
        {"changed apart", threeBeams, {giveProfile("FIRST", "HEA180") + giveProfile("SECOND LAST", "HEA200")}, number},
        {"new numbers wanted", set("m3_modified_options_om", "Take new number") + threeBeams, {giveProfile("ALLPARTS", "HEA180")}, number},
        {"numbered and deleted",
         threeBeams,
         {draw("UPE160", {9000}) + number, "objects LAST\nkey 46\n" + number},
         draw("HEA140", {12000}) + draw("UPE160", {15000}) + number},
        {"numbered and deleted while we number",
         threeBeams,
         {draw("UPE160", {9000}) + number, "objects LAST\nkey 46\n" + number},
         "",
         false,
         draw("HEA140", {12000}) + number},
        {"other settings", threeBeams, {set("m3_tolerance_1", "2") + draw("HEA140", {9000}) + number}, "", false},
        {"copied column",
         columnOnItsFooting,
         {"objects FIRST\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx 6000\nset Copy no_of_copies 1\n"
          "push Copy dia_copy_apply\npush Copy dia_copy_ok\naction UnselectAll\n"},
         ""},
        {"moved column",
         columnOnItsFooting,
         {"objects FIRST\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 6000\npush Move dia_move_apply\npush Move "
          "dia_move_ok\n"
          "action UnselectAll\n"},
         ""},
    };
    // Lists each part by its profile and mark, without ids or places, and each group of bolts by
    // its length. "in doubt" is added where a part has a mark but doesn't count as numbered any
    // more, so that a mark which is right by chance but out of date is not taken for equal.
    const auto listed = [] {
        std::multiset<std::string> all;
        for (const int id : model::store::Db().Ids(DB_PART)) {
            model::Position_s position;
            const bool isMarked = models().GetPosition(id, position), isOpen = isMarked && !models().IsNumbered(id);
            all.insert(model::store::Db().Get<db_part_s>(id)->profile + ' ' + position.text + (isOpen ? " in doubt" : ""));
        }
        for (const int id : model::store::Db().Ids(DB_SCREW)) {
            model::Value_t length;
            models().GetReportValue(id, "LENGTH", length);
            const double* const mm = std::get_if<double>(&length);
            all.insert("bolts " + std::to_string(mm ? std::lround(*mm) : 0));
        }
        return all;
    };
    // Changes user and model together and returns the result, because an ASSERT can't stand in a
    // lambda that returns a value; the callers check it.
    const auto open = [this](const std::string& user, const std::string& model) {
        system.CloseModel();
        setenv("USERNAME", user.c_str(), 1);
        return cmdOpenModelFromCommandLine((system / model).c_str());
    };
    for (const auto& [name, base, theirs, ours, isForCopies, before] : cases) {
        SCOPED_TRACE(name);
        // Each case has a folder of its own, so the halls and copies of one don't meet those of
        // the next.
        const std::string place = std::string(name) + '/';
        for (const char* folder : {"shared", "eva", "udo"}) fs::create_directories(system / (place + folder));
        system.NewModel(place + "alone");
        play(base);
        // The reference takes her steps first and his afterwards, even those in before. So the
        // marks he ends up with have to be the ones he would have got if her work had been there
        // from the beginning.
        for (const std::string& step : theirs) play(step);
        play(before + ours);
        const auto ofOne = listed();
        system.CloseModel();

        setenv("USERNAME", "eva", 1);
        system.NewModel(place + "eva/hall");
        play(base);
        ASSERT_TRUE(system.SaveModel());
        // Copied before sharing is started, so office and mailed are plain models with the same
        // start and can be used for the import further down.
        for (const char* model : {"office", "mailed"})
            fs::copy(system / (place + "eva/hall"), system / (place + model), fs::copy_options::recursive);
        system.Answer("No sharing service is installed", 1);
        drive::AnswerFile("Folder for shared models", system / (place + "shared"));
        system.Run("acmdLaunchModelSharingActions", "start");
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        setenv("USERNAME", "udo", 1);
        diaSetModelsFolder(system / (place + "udo"));
        drive::AnswerFile("Folder of the shared model", system / (place + "shared/hall"));
        system.Run("acmdLaunchModelSharingActions", "join");
        play(before);
        ASSERT_TRUE(system.SaveModel());

        ASSERT_TRUE(open("eva", place + "eva/hall"));
        for (const std::string& step : theirs) {
            play(step);
            system.Run("acmdSynchronizationWriteOutCB");
        }
        ASSERT_TRUE(open("udo", place + "udo/hall"));
        system.Run("acmdSynchronizationReadInCB");
        play(ours);
        EXPECT_EQ(listed(), ofOne) << "shared" << system.TakeLog();
        if (!isForCopies) continue;

        ASSERT_TRUE(open("eva", place + "mailed"));
        for (const std::string& step : theirs) play(step);
        ASSERT_TRUE(system.SaveModel());
        ASSERT_TRUE(open("udo", place + "office"));
        system.Answer("After an import", 1);
        drive::AnswerFile("Browse for the model folder", system / (place + "mailed"));
        ASSERT_TRUE(drive::RunAction("ImportModelFile"));
        play(ours);
        EXPECT_EQ(listed(), ofOne) << "from a copy" << system.TakeLog();
    }
    system.CloseModel();
    unsetenv("USERNAME");
}

// Gives a new profile to the second column, at x 6000, where the first two girders of the shared
// frame meet. The profile must be a literal, and there is no line break at the end.
#define GIVE_THE_SECOND_COLUMN(profile)                                                                            \
    "objects SECOND\naction ColumnProperties\npush column_attrib all_values\nset column_attrib profile_enable 1\n" \
    "set column_attrib profile " profile "\npush column_attrib modify\npush column_attrib cancel\naction UnselectAll"

// Eva locks the girder and Udo, not knowing it, changes what it ends at. With lines at 0, 5000 and
// 11000 the girder's bay is still 6000 long, so only the new profile of the column could change
// its length.
TEST_F(SharedOffices, ALockedGirderKeepsItsLengthThoughItsColumnGetsAnotherProfileInAnotherBay) {
    ShareFrame();
    const auto girder = [] {
        model::Value_t length;
        models().GetReportValue(model::store::Db().Ids(DB_PART)[4], "LENGTH", length);
        // std::get throws if the length isn't a double, so the test fails instead of comparing two
        // missing values.
        return std::get<double>(length);
    };
    WriteOutAsEva("objects GIRDER\naction LockObjects\naction UnselectAll");
    const double before = girder();
    play(TYPE_LINES("x", "0 5000 2*6000 5*6000") GIVE_THE_SECOND_COLUMN("HEA260"));
    system.Run("acmdSynchronizationReadInCB");
    // Compared exactly on purpose: the locked girder is to be left as it was, not to be built
    // again with nearly the same length.
    EXPECT_EQ(girder(), before) << system.TakeLog();
}

// The frame is drawn at y 0 and Eva moves that line to 1500 before she locks the girder. Udo's
// column change makes the joints be built anew on his old line, so after the reading the plates
// must be found on the new one with the rest. The middle of every part's box is checked, as the
// profiles differ in width but are all centred on the line.
TEST_F(SharedOffices, PlatesStayAtAGirderThatOthersHaveLockedOnItsNewLineThoughItsColumnGetsAnotherProfile) {
    ShareFrame();
    WriteOutAsEva(TYPE_LINES("y", "1500 3*5000") "objects GIRDER\naction LockObjects\naction UnselectAll");
    play(GIVE_THE_SECOND_COLUMN("HEA200"));
    system.Run("acmdSynchronizationReadInCB");
    for (const int id : model::store::Db().Ids(DB_PART)) {
        geometry::Extrema_c box;
        models().GetExtrema(id, 3, box);
        EXPECT_NEAR((box.min.y + box.max.y) / 2, 1500, 1) << model::store::Db().Get<db_part_s>(id)->profile << system.TakeLog();
    }
}

TEST_F(SharedOffices, ALockedGirderKeepsItsConnectionsWhenACopyIsImported) {
    // Does without the checks of play, and also without its words and its plan. Scripts for it
    // therefore need real ids, which part looks up by place in the model that is open when the
    // lambda runs.
    const auto tryTo = [](const std::string& script) {  // the lock refuses some of it
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) vgRunScriptLine(line.c_str(), nullptr);
    };
    const auto part = [](size_t place) { return "objects " + std::to_string(model::store::Db().Ids(DB_PART)[place]) + '\n'; };
    const auto lock = [&] { tryTo(part(4) + "action LockObjects\naction UnselectAll"); };
    const auto changeColumn = [&] {
        tryTo(TYPE_LINES("x", "0 5000 2*6000 5*6000") + part(1) +
              "action ColumnProperties\npush column_attrib all_values\nset column_attrib profile_enable 1\n"
              "set column_attrib profile HEA260\npush column_attrib modify\npush column_attrib cancel\naction UnselectAll");
    };
    const auto deleteColumn = [&] { tryTo(part(1) + "key 46"); };
    // inCopy and here are the two sides, first and then the order in which one user does the same.
    // In both cases the lock comes first for him, wherever it was set, so the girder is expected
    // to keep its connections against the later change of the column.
    const struct {
        const char* name;
        std::function<void()> inCopy, here, first, then;
    } cases[] = {{"locked here", changeColumn, lock, lock, changeColumn},
                 {"locked there", lock,
                  [&] {
                      // The answer is given after the deleting and only on this side, so it is
                      // there for the question that the import brings up. The single user runs
                      // deleteColumn without it.
                      deleteColumn();
                      system.Answer("deleted", 1);
                  },
                  lock, deleteColumn}};
    for (const auto& [name, inCopy, here, first, then] : cases) {
        const std::string office = name, mailed = office + ", mailed";
        system.NewModel(office);
        play(frameWithEndPlates);
        ASSERT_TRUE(system.SaveModel());
        fs::copy(system / office, system / mailed, fs::copy_options::recursive);
        first();
        then();
        // The model is closed without saving after this. Office is opened again below and has to
        // begin from the saved start, not from what the single user has done.
        const auto ofOne = whatStands();
        system.CloseModel();
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / mailed).c_str()));
        inCopy();
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(cmdOpenModelFromCommandLine((system / office).c_str()));
        here();
        system.Answer("After an import", 1);
        drive::AnswerFile("Browse for the model folder", system / mailed);
        drive::RunAction("ImportModelFile");
        EXPECT_EQ(whatStands(), ofOne) << name;
        system.CloseModel();
    }
}

// The planes that he looks at lie on lines of which both have moved some.
TEST_F(SharedOffices, ViewsOfTheGridGoWithTheLinesThatOthersHaveMoved) {
    // Takes only the views made from the grid, by the beginning of their names, with origin and
    // box. That shows whether a view has moved and also whether its extent has been adapted.
    const auto views = [] {
        std::multiset<std::string> all;
        for (const int id : model::store::Db().Ids(DB_VIEW)) {
            const auto& view = *model::store::Db().Get<applView_t>(id);
            if (view.name.starts_with("GRID") || view.name.starts_with("PLAN"))
                all.insert(view.name + " at " + rounded(view.view_system.toGlobal.t) + ": " + rounded(view.box_min) + " to " +
                           rounded(view.box_max));
        }
        return all;
    };
    const char* const widerBay = TYPE_LINES("x", "0 12000 4*6000");  // line 2 comes to where 3 was
    ShareFrame();
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "udo/hall").c_str()));
    play("action GridViews\npush dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\n" TYPE_LINES(
        "y", "0 6500 2*5000"));
    // Saved with the views and his own lines in y, then copied, before the wider bay is tried out
    // for the reference. That last step is never saved, so Udo's model and both copies still lack
    // it when Eva's work arrives.
    ASSERT_TRUE(system.SaveModel());
    fs::copy(system / "udo/hall", system / "office", fs::copy_options::recursive);
    fs::copy(system / "udo/hall", system / "mailed", fs::copy_options::recursive);
    play(widerBay);
    const auto ofOne = views();
    // Without views two empty lists would be equal and the comparisons below would prove nothing.
    ASSERT_GT(ofOne.size(), 5u);
    system.CloseModel();

    WriteOutAsEva(widerBay);
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(views(), ofOne) << system.TakeLog();
    system.CloseModel();

    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "mailed").c_str()));
    play(widerBay);
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "office").c_str()));
    drive::AnswerFile("Browse for the model folder", system / "mailed");
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    EXPECT_EQ(views(), ofOne) << system.TakeLog();
}

// At the very end of a rafter beams can't be connected. Of two ridges each user moves one aside and connects it; the other one he leaves.
TEST_F(SharedOffices, BeamsThatOneCannotConnectGetTheConnectionOfTheOther) {
    std::string ridges;
    for (const int x : {4000, 24000}) {
        // Writes the two points of a beam with x counted from the ridge. For the ridge at 4000,
        // beam(-3000, "9000,3550", 0, "9000,3550") gives 1000,9000,3550 and 4000,9000,3550. The
        // rafters meet at y 9000, and the IPE200 beams come to this point from both sides.
        const auto beam = [x](int from, const std::string& a, int to, const std::string& b) {
            return "keyin " + std::to_string(x + from) + ',' + a + "\nkeyin " + std::to_string(x + to) + ',' + b + '\n';
        };
        ridges += "action PartProperties\nset part_attrib profile IPE450\npush part_attrib ok\naction CreateBeam\n" +
                  beam(0, "3000,3000", 0, "9000,3600") + beam(0, "15000,3000", 0, "9000,3600") +
                  "action PartProperties\nset part_attrib profile IPE200\npush part_attrib ok\naction CreateBeam\n" +
                  beam(-3000, "9000,3550", 0, "9000,3550") + beam(0, "9000,3550", 3000, "9000,3550") + "action Interrupt\n";
    }
    ShareFrame(ridges);
    // Picks parts by where they are, as ids may differ between the models. The frame at y 0 falls
    // out by the first condition; the ridges reach from 1000 to 7000 and from 21000 to 27000, so
    // 15000 tells them apart. Each id is followed by a space, which makes the number of spaces the
    // number of parts.
    const auto partsOfRidge = [](bool isSecond, const std::string& profile) {
        std::string ids;
        for (const int id : model::store::Db().Ids(DB_PART)) {
            geometry::Extrema_c box;
            models().GetExtrema(id, 3, box);
            const bool isThere = box.min.y > 1000 && (box.min.x > 15000) == isSecond;
            if (isThere && model::store::Db().Get<db_part_s>(id)->profile.starts_with(profile)) ids += std::to_string(id) + ' ';
        }
        return ids;
    };
    // Tries the ridge that he leaves first and expects the refusal, then moves the IPE200 beams of
    // his own by 300 away from the end and connects them. The whole script is put together before
    // any of it runs, so the ids are those from before the connecting and no plates are among
    // them.
    const auto work = [&](bool movesSecond) {
        const std::string connect = "\naction AutoConnection\n", press = "push diaAutoConnection connect\n",
                          close = "push diaAutoConnection close\naction UnselectAll\n";
        play("objects " + partsOfRidge(!movesSecond, "IPE") + connect + "expect \"at the very end\"\n" + press + close + "objects " +
             partsOfRidge(movesSecond, "IPE200") +
             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy -300\npush Move dia_move_apply\npush Move dia_move_ok\n" +
             "objects " + partsOfRidge(movesSecond, "IPE") + connect + press + close);
    };
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "udo/hall").c_str()));
    work(true);
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "eva/hall").c_str()));
    work(false);
    WriteOut();
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "udo/hall").c_str()));
    system.Run("acmdSynchronizationReadInCB");
    const auto ofUdo = whatStands();
    // Udo has failed to connect the first ridge and Eva the second. A failed try must not keep out
    // the plates of the other, and the ridge he has connected himself must not get them twice,
    // hence exactly two for each.
    for (const bool isSecond : {false, true})
        EXPECT_EQ(std::ranges::count(partsOfRidge(isSecond, "PL10"), ' '), 2) << "one on each side of the rafter" << system.TakeLog();
    WriteOut();
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "eva/hall").c_str()));
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(whatStands(), ofUdo) << system.TakeLog();
}

// Udo puts one column where two beams meet and another where nothing stands, while Eva joins the
// beams with each other. After the reading only the first has to be named to him, as the joint was
// made without it.
TEST_F(SharedOffices, AColumnWhereTheOtherHasJoinedTwoBeamsIsNamed) {
    ShareFrame("action CreateBeam\nkeyin 0,9000,3000\nkeyin 6000,9000,3000\nkeyin 6000,9000,3000\nkeyin 12000,9000,3000\naction Interrupt");
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "udo/hall").c_str()));
    play("action CreateColumn\nkeyin 6000,9000\nkeyin 0,15000\naction Interrupt");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    WriteOutAsEva(
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll");
    system.Run("acmdSynchronizationReadInCB");
    const std::string told = readFile(system / "udo/hall/logs/conflicts.log");
    const size_t named = told.find(": stands where ");
    EXPECT_NE(named, told.npos) << told;
    // Searches on behind the first find, so a second entry would be noticed. If there was none at
    // all, npos + 1 wraps to 0 and the whole text is searched, so only the check above fails.
    EXPECT_EQ(told.find(": stands where ", named + 1), told.npos) << "the other column stands alone\n" << told;
}

// GoogleTest makes these names part of the names of the tests, so within a list each must occur
// only once and consist of letters, digits and underscores. Keep to that when adding a pair.
constexpr auto nameOf = [](const auto& one) { return std::string(one.param.name); };
INSTANTIATE_TEST_SUITE_P(Pairs, WorkOfBoth, testing::ValuesIn(works), nameOf);
INSTANTIATE_TEST_SUITE_P(Pairs, SharedWorkOfBoth, testing::ValuesIn(works), nameOf);
INSTANTIATE_TEST_SUITE_P(Grids, WorkOfBoth, testing::ValuesIn(worksOnGrids), nameOf);
INSTANTIATE_TEST_SUITE_P(Grids, SharedWorkOfBoth, testing::ValuesIn(worksOnGrids), nameOf);
// The joints are the one group with different lists for the two ways of exchange. The details at
// the end run only with imported copies.
INSTANTIATE_TEST_SUITE_P(Joints, WorkOfBoth, testing::ValuesIn(worksOnCopies), nameOf);
INSTANTIATE_TEST_SUITE_P(Joints, SharedWorkOfBoth, testing::ValuesIn(worksOnJoints), nameOf);
INSTANTIATE_TEST_SUITE_P(Details, WorkOfBoth, testing::ValuesIn(worksOnDetails), nameOf);
