// Modify in the properties of drawings: over ten times the drawings it may cost eleven times as much. A title leaves the views as they are,
// so it costs a part of what another scale does; a second Modify with the same values saves nothing.

#include <benchmark/benchmark.h>

#include <ctime>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/classes/texts.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

void play(const std::string& line) { vgRunScriptLine(line.c_str(), nullptr); }

// Times one press of a button in the drawing properties. The dialog must be open, with its fields
// filled, before this is called.
double milliseconds(const char* button) {
    const std::clock_t start = std::clock();
    play(std::string("push wdraw_dial ") + button);
    return 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

// Milliseconds for all drawings together, in the order they are measured; modifyDrawings() divides
// by the number of drawings.
struct Cost_s {
    double title, unchanged, scale;
};
// Makes the beams and their drawings, selects the drawings in the list, opens their properties and
// presses modify three times with different contents.
Cost_s modify(int drawings) {
    System system;
    system.NewModel();
    for (int i = 0; i < drawings; ++i) {
        db_part_s beam;
        beam.profile = "HEA300";
        beam.material = "S235JR";
        // Each beam is 10 longer than the one before, from 3000 to 5990 with 300 of them. No two
        // are alike, so the rows chosen below can count on a drawing for each.
        const Vector_c start{0, i * 1000.0, 0};
        models().CreateBeam(beam, start, start + Vector_c{3000 + i * 10.0, 0, 0});
    }
    models().CommitChanges();
    // Rows count from 1, and the blank before each also parts the first from the name of the list:
    // " 1 2 3".
    std::string rows;
    for (int row = 1; row <= drawings; ++row) rows += ' ' + std::to_string(row);
    // The order matters: numbers before drawings, rows selected before the dialog opens for them,
    // and the title set last, ready for the first modify.
    for (const std::string& line :
         {std::string("action NumberModified"), std::string("action SelectAll"), std::string("action CreateSinglePartDrawings"),
          std::string("action UnselectAll"), std::string("action DrawingList"), "select Drawing_selection dia_draw_select_list" + rows,
          std::string("action SinglePartDrawingProperties"), std::string("set wdraw_dial Text_288 \"Hall 3\"")})
        play(line);
    Cost_s cost{};
    cost.title = milliseconds("modify");
    // Nothing was set since the press before, so this is the cost of applying the same values
    // again.
    cost.unchanged = milliseconds("modify");
    // Leads the dialog to the page with the main scale, outside the timing.
    play("tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"");
    play("set wdraw_dial gr_dv_main_scale 25");
    cost.scale = milliseconds("modify");
    return cost;
}

void modifyDrawings(benchmark::State& state) {
    for (auto _ : state) {
        // Ten times the drawings, each set in a model of its own. The benchmark's own time
        // includes building these, so the results are in the counters; dividing by 300 gives
        // milliseconds for one drawing.
        const Cost_s few = modify(30), many = modify(300);
        state.counters["growth_title"] = many.title / few.title;
        state.counters["growth_scale"] = many.scale / few.scale;
        state.counters["title_ms"] = many.title / 300;
        state.counters["unchanged_ms"] = many.unchanged / 300;
        state.counters["scale_ms"] = many.scale / 300;
    }
}
BENCHMARK(modifyDrawings)->Iterations(1);

// Puts among texts into a drawing, selects the first of them and times Modify on those. selected
// must be at least 1, as the check at the end reads the last one selected.
double modifyTexts(int among, int selected) {  // of an open drawing; each time
    System system;
    system.NewModel();
    // A beam from two points, then Escape to end the command; its drawing is numbered, made and
    // opened from the list.
    for (const char* line : {"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "key 27", "action NumberModified", "action SelectAll",
                             "action CreateSinglePartDrawings", "action UnselectAll", "action DrawingList", "wait 100",
                             "activate Drawing_selection dia_draw_select_list 1"})
        play(line);
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    std::vector<int> texts;
    for (int i = 0; i < among; ++i) {
        const auto text = plana.GetText(0, 10);
        text->Fields().text = std::to_string(i);
        text->Fields().position = {i % 50 * 8.0, i / 50 * 4.0, 0};
        text->Insert();
        if (i < selected) texts.push_back(text->GetId());
    }
    plana.Update();
    grseSelectObjects(texts);
    play("action acmd_display_selected_drawing_object_dialog");
    const std::clock_t start = std::clock();
    constexpr int rounds = 200;
    for (int round = 0; round < rounds; ++round) {
        // Heights alternate between 3 and 4, so that each Modify has something to change. Setting
        // the field is timed with it.
        play("set text_dial height " + std::to_string(3 + round % 2));
        play("push text_dial modify");
    }
    const double each = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / rounds;
    // The last round, 199, sets 3 + 1 = 4. If the last selected text does not have that height,
    // the function returns 0 in place of a time.
    const bool isDone = plana.GetText(texts.back())->Fields().height == 3 + (rounds - 1) % 2;
    gr_close_drawing_and_editor();
    return isDone ? each : 0;
}

void modifyObjects(benchmark::State& state) {  // one among ten times as many may cost twice as much
    for (auto _ : state) {
        // One text is selected in both, so the growth comes from the objects around it. The third
        // run below selects all of its 1,000.
        const double few = modifyTexts(500, 1), many = modifyTexts(5000, 1);
        state.counters["growth"] = many / few;
        state.counters["one_ms"] = many;
        state.counters["thousand_ms"] = modifyTexts(1000, 1000);
    }
}
BENCHMARK(modifyObjects)->Iterations(1);

}  // namespace

BENCHMARK_MAIN();
