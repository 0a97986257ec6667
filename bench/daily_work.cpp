// What a detailer does every day in a large model, with a shaded view open; in processor time.
//
//     bench_daily_work [PIECE OF A ROW'S NAME[+ANOTHER…]] [PARTS…]
//
// An indented row goes on with what those before it have done. The exit code is 1 when ten times the parts take more than twelve times as
// long.

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "clashcheck/clash_run.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/exchange_run.h"
#include "fenestra/services.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "groups/applied_representation.h"
#include "groups/selection_filter.h"
#include "shell/startup/appl_script.h"
#include "support/coloured_model.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/libio/draw_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"

namespace drive = fenestra::drive;
using tools::FormatText;

namespace {

// Seven and 2000 share no factor, so i * 7 % shapes in measure() gives 2000 parts in a row 2000
// different numbers before one comes back. With it lengths run from 3000 to 6998 in steps of 2;
// larger models repeat them.
constexpr int shapes = 2000;
// Set by measure() once its model is drawn, and read later by the step that makes this view the
// current world. It belongs to the model of the current size, so it must be set before the steps
// run.
int shadedView = 0;

// A line that fails is reported and the run goes on, so the row's time is still recorded. Look for
// these messages before believing a figure.
void play(const std::string& line) {
    if (!vgRunScriptLine(line.c_str(), nullptr)) std::printf("Could not be done: %s\n", line.c_str());
}
void act(const char* action) { play(std::string("action ") + action); }

// One row of the table. prepare runs outside the timing, work inside it. A name that begins with a
// blank ties the row to those above it, whose dialogs, selection and changes it takes over.
struct Step_s {
    std::string name;
    std::function<void()> prepare, work;
};

// Takes the first count parts in the order of the model's ids. The test comes before the
// decrement, so 0 selects nothing, and a count beyond the number of parts selects all of them.
void selectSome(int count) {
    drSelection_t some;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        if (!count--) break;
        some.push_back({id, 0, sel_get_object_select_type(id)});
    }
    act("UnselectAll");
    selt_add_list(some, true);
}
// The counter outlives the call and the model: the first call sets HEB300, the second IPE400, the
// third HEB300 again. As this is the work of a step, selecting the part and opening its properties
// are timed with the change.
void changeOne() {
    selectSome(1);
    act("PartProperties");
    static int length = 0;
    play("set part_attrib profile " + std::string(length++ % 2 ? "IPE400" : "HEB300"));
    play("push part_attrib modify");
    act("UnselectAll");
}

// Builds the rows without running them, so main() can call it again just for the names. The order
// is part of the test: rows lean on what earlier ones left behind, and Times_t knows a step by its
// place here.
std::vector<Step_s> makeSteps() {
    std::vector<Step_s> steps;
    // These two hold no state. The steps copy them with [=], because the steps outlive this
    // function.
    const auto all = [] { act("SelectAll"); };
    const auto nothing = [] { act("UnselectAll"); };
    const auto add = [&](std::string name, std::function<void()> prepare, std::function<void()> work) {
        steps.push_back({std::move(name), std::move(prepare), std::move(work)});
    };
    // The stored work copies macro, file and type, as the parameters are gone when it runs. The
    // copied pointers stay good because the callers pass string literals.
    const auto exports = [&](int macro, const char* file, std::initializer_list<std::pair<const char*, const char*>> formats) {
        for (const auto& [name, type] : formats)
            add(FormatText("export %s", name), all, [=] { run(macro, {{"type", type}, {file, "out.txt"}}); });
    };
    add("number all", nothing, [] { act("NumberModified"); });
    exports(1000007, "file", {{"PML", "0"}, {"HLI", "1"}, {"SCIA", "2"}, {"text", "3"}, {"SDNF", "4"}, {"PDMS", "5"}, {"XML", "7"}});
    exports(1000004, "filename", {{"DSTV-PSS", "0"}, {"command file", "1"}, {"STAAD", "2"}});

    add("model browser", nothing, [] { act("ModelBrowser"); });
    add("  select all with it open", nothing, [] { act("SelectAll"); });
    add("  close it", nothing, [] { play("close diaModelBrowser"); });
    add("assembly browser", nothing, [] {
        act("AssemblyBrowser");
        play("close diaAssemblyBrowser");
    });

    // Parts are created with S235JR, so S355JR is a real change to all of them. Selecting and
    // filling the dialog stay in prepare; the timed part is the one press of modify. After undo,
    // redo and undo again the material is the old one for the rows below.
    add(
        "change all",
        [=] {
            all();
            act("PartProperties");
            play("push part_attrib all_values");
            play("set part_attrib material S355JR");
        },
        [] { play("push part_attrib modify"); });
    add(
        "  undo the change", [] {}, [] { act("Undo"); });
    add(
        "  redo that", [] {}, [] { act("Redo"); });
    // The same undo as two rows above, but with the selection emptied and the dialog closed first.
    // The difference between the two rows is what those cost.
    add(
        "  undo, nothing selected",
        [=] {
            nothing();
            play("close part_attrib");
        },
        [] { act("Undo"); });

    // Each fifth part is a POST, so the filter admits 200 of 1,000 parts. Writing the group and
    // setting the filter are not timed; the work is the same SelectAll as elsewhere.
    add(
        "select by a filter",
        [=] {
            WriteObjectGroupFile(GetObjectGroupSavePath("some", ".SObjGrp"), ObjectGroupRules_t{partsNamed("POST")});
            if (!drive::SetToolOption("main_frame", "sel_filter", "some")) std::puts("no filter");
            nothing();
        },
        all);
    add(
        "open phases",
        [] {
            drive::SetToolOption("main_frame", "sel_filter", "");
            act("UnselectAll");
        },
        [] { act("PhaseManager"); });
    // Adding the phase, selecting the parts and choosing row 2 are preparation. The next row
    // chooses the same row 2 to select by phase, so it depends on this one having run.
    add(
        "  move all to a phase",
        [=] {
            play("push diaPhaseManager butAddPhase");
            all();
            play("select diaPhaseManager tablePhases 2");
        },
        [] { play("push diaPhaseManager butModifyObjects"); });
    add(
        "  select by phase", [=] { nothing(); },
        [] {
            play("select diaPhaseManager tablePhases 2");
            play("push diaPhaseManager butSelectObjects");
        });
    add(
        "colour by class",
        [] {
            play("close diaPhaseManager");
            act("UnselectAll");
        },
        [] {
            diaSetAppliedRepresentation({colourRow("All", diaColorByClass)}, "");
            io_refresh_all_views(1);
        });
    // The group is saved in prepare, so the time covers setting the two rows and refreshing the
    // views, as it does for the single row of the step above.
    add(
        "colour by rules", [] { saveColourGroup("posts", {partsNamed("POST")}); },
        [] {
            diaSetAppliedRepresentation({colourRow("posts", 2), colourRow("All", diaColorByClass)}, "");
            io_refresh_all_views(1);
        });
    add("section view", nothing, [] {
        for (const char* line : {"action ViewByTwoPoints", "keyin 0,4000", "keyin 6000,4000", "action Interrupt"}) play(line);
    });
    add(
        "hide selected", [] { selectSome(10); }, [] { act("HideSelected"); });
    add("redraw views", nothing, [] { act("RedrawViews"); });
    add("update views", nothing, [] { act("UpdateViews"); });
    add(
        "measure selected parts",
        [=] {
            all();
            wrld_set_current_world(shadedView);
        },
        [] { act("MeasureSelectedParts"); });
    add(
        "  no longer", [] {}, [] { act("MeasureSelectedParts"); });  // else each later selection would be measured
    add("centre of gravity", all, [] { act("InquireCenterOfGravity"); });
    add(
        "invert selection", [] { selectSome(10); }, [] { act("InvertSelection"); });
    add("clash check", all, [] { expClashCheckPartsInProcess(1); });
    // Half is counted from the model as it stands: 500 of 1,000 parts. The row below undoes it, so
    // that the copy after it starts from the full number.
    add(
        "delete half", [] { selectSome(int(productmodel::Structural().ObjectIds(DB_PART).size()) / 2); }, [] { act("DeleteSelected"); });
    add("  undo the deletion", nothing, [] { act("Undo"); });
    // A shift of 250 puts the copies midway between the rows of beams, which lie 500 apart. The ok
    // button is pressed in the prepare of the next row, so its cost falls in neither time.
    add(
        "copy all",
        [=] {
            all();
            act("CopyTranslate");
            play("push Copy dia_copy_clear");
            play("set Copy dy 250");
        },
        [] { play("push Copy dia_copy_apply"); });
    add(
        "  undo the copy", [=] { play("push Copy dia_copy_ok"); }, [] { act("Undo"); });

    // With 1,000 parts there are only those to select. From 2,000 parts on the selection stays the
    // same size, so the growth from 10,000 to 100,000 shows what the size of the model adds.
    add(
        "create 2000 drawings", [] { selectSome(2000); }, [] { act("CreateSinglePartDrawings"); });
    // The idling belongs to the work, so what the list does during it counts as opening.
    add("open the drawing list", nothing, [] {
        act("DrawingList");
        drive::Idle(50);
    });
    add(
        "  search in it", [] {},
        [] {
            play("set Drawing_selection diaDrawingListSearchCriteria p*3");
            play("push Drawing_selection diaDrawingListSearch");
        });
    add(
        "  show all", [] {}, [] { play("push Drawing_selection show_all"); });
    add(
        "  by selected parts", [] { selectSome(10); }, [] { play("push Drawing_selection show_by_parts"); });
    // The row before has narrowed the list to ten parts. Showing all again first, untimed, makes
    // this a sort of the whole list.
    add(
        "  sort it", [] { play("push Drawing_selection show_all"); },
        [] { drive::PressHeader("Drawing_selection", "dia_draw_select_list", "name"); });
    add(
        "  change one part", [] {}, changeOne);
    add("  number after that", nothing, [] { act("NumberModified"); });
    // There is no action of its own here: the row catches what the open list still does after the
    // part was changed and numbered.
    add(
        "  the list after that", [] {}, [] { drive::Idle(50); });
    add(
        "  update all drawings", [] { play("push Drawing_selection select_all"); },
        [] { play("push Drawing_selection dia_draw_select_update"); });
    // The parts are unselected first, so that the selection afterwards comes from the list and not
    // from an earlier row.
    add(
        "  select their parts",
        [] {
            act("UnselectAll");
            play("push Drawing_selection select_all");
        },
        [] { play("push Drawing_selection select_parts"); });
    add("close the drawing list", nothing, [] { play("close Drawing_selection"); });
    add("open one drawing", nothing, [] {
        act("DrawingList");
        drive::ActivateRow("Drawing_selection", "dia_draw_select_list", 5);
    });
    add(
        "close it", [] {}, [] { act("CloseDrawing"); });
    return steps;
}

using Times_t = std::map<size_t, std::vector<double>>;  // by the place of the step

// Builds a fresh model of count parts, opens a shaded view on it, then runs the wanted steps in
// order and adds one time to each. Sizes share nothing but times and the counter in changeOne().
void measure(int count, const std::string& wanted, Times_t& times) {
    System system;
    system.NewModel();
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        // Part 1 gets 7 and a length of 3014; part 300 gets 2100 % 2000 = 100 and a length of
        // 3200.
        const int shape = i * 7 % shapes;
        part.profile = i % 2 ? "IPE400" : "HEA300";
        part.name = i % 5 ? "BEAM" : "POST";
        part.material = "S235JR";
        part.group = std::to_string(i % 14);
        part.partNumber.prefix = "P";
        part.assemblyNumber.prefix = "A";
        const Vector_c start{i % 100 * 8000., i / 100 % 100 * 500., i / 10000 * 3500.}, end = start + Vector_c{3000. + 2 * shape, 0, 0};
        // Each third beam runs the other way, so equal pieces also occur with their ends
        // exchanged.
        const int id = models().CreateBeam(part, i % 3 ? start : end, i % 3 ? end : start);
        // Three points of an upright plane 200 before the end, at 45 degrees to the beam. As 4
        // divides 2000, shape % 4 is 0 just when i % 4 is, so a quarter of the parts get the cut,
        // all of them HEA300.
        const Vector_c at = end - Vector_c{200, 0, 0}, skew[3] = {at, at + Vector_c{0, 0, 1}, at + Vector_c{1, -1, 0}};
        if (shape % 4 == 0) models().CreateLineCut(id, skew);
    }
    models().CommitChanges();
    shadedView = openShadedView();
    drive::Idle(50);
    std::vector<Step_s> steps = makeSteps();
    std::vector<std::string> pieces;
    // Splits at the plus signs: "phase+copy" gives "phase" and "copy". With no further plus, min()
    // turns npos into the end of the text, and at then passes it and ends the loop. A plus at the
    // end adds an empty piece, which is found in each name.
    for (size_t at = 0; at <= wanted.size();) {
        const size_t end = std::min(wanted.find('+', at), wanted.size());
        pieces.push_back(wanted.substr(at, end - at));
        at = end + 1;
    }
    for (size_t i = 0; i < steps.size(); ++i) {
        size_t next = i + 1;
        const auto isWanted = [&](const Step_s& step) {
            return wanted.empty() ||
                   std::ranges::any_of(pieces, [&](const std::string& piece) { return step.name.find(piece) != std::string::npos; });
        };
        // A row without a blank in front opens a group that reaches to the next such row. The
        // group runs whole if one of its rows is wanted: asking for "undo the copy" also runs
        // "copy all", without which there would be nothing to undo.
        if (steps[i].name[0] != ' ') {
            bool isAny = isWanted(steps[i]);
            for (; next < steps.size() && steps[next].name[0] == ' '; ++next) isAny |= isWanted(steps[next]);
            if (!isAny) {
                // The loop adds one, so this goes on with the head of the next group. Indented
                // rows are reached only when their head has run.
                i = next - 1;
                continue;
            }
        }
        steps[i].prepare();
        // Events left by prepare are handled before the clock starts. The same call after work
        // brings what the work has queued into its time.
        das_processevents(0);
        const std::clock_t start = std::clock();
        steps[i].work();
        das_processevents(0);
        times[i].push_back(1000. * double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    act("UnselectAll");
}

}  // namespace

int main(int argc, char** argv) {
    std::vector<int> sizes;
    std::string wanted;
    // A positive number is a size; anything else, 0 included, is taken as pieces of names, and the
    // last such argument wins. Sizes keep the order given, which matters for the growth.
    for (int i = 1; i < argc; ++i)
        if (const int parts = tools::ReadInteger(argv[i]).value_or(0); parts > 0)
            sizes.push_back(parts);
        else
            wanted = argv[i];
    if (sizes.empty()) sizes = {1'000, 10'000, 100'000};
    Times_t times;
    for (const int size : sizes) measure(size, wanted, times);
    const std::vector<Step_s> steps = makeSteps();
    bool isMissed = false;
    std::printf("%-32s", "ms of processor time, parts:");
    for (const int size : sizes) std::printf("%10d", size);
    std::printf("    growth\n");
    for (const auto& [step, row] : times) {
        std::printf("%-32s", steps[step].name.c_str());
        // The comparison serves as the number of decimals: one below 10 ms, none from there on.
        for (const double time : row) std::printf("%10.*f", time < 10, time);
        // The last size over the one before it, whatever their ratio, so the limit of 12 fits
        // sizes that rise tenfold. Taking at least 1 ms below the line keeps noise out: 0.2 ms and
        // 9 ms give 9, not 45. A single size gives 0 and cannot miss.
        const double growth = row.size() > 1 ? row.back() / std::max(row[row.size() - 2], 1.) : 0;
        std::printf("%10.1f%s\n", growth, growth > 12 ? "  MISSED" : "");
        isMissed |= growth > 12;
    }
    return isMissed;
}
