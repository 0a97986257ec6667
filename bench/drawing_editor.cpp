// What a click and a drag in an open drawing cost, and opening one; in processor time.
//
//     bench_drawing_editor
//
// The exit code is 1 when a target is missed: ten times the objects at most twice as much for each click and drag, a model a hundred times
// larger at most 1.5 times as much for opening.

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <functional>
#include <sstream>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/drive.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

namespace drive = fenestra::drive;
constexpr char window[] = "View_10 window_1";

// Fetched anew at each call and not kept, since measure() replaces the System under it.
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The work gets the number of its run, so that it can alternate between two states. times must be
// at least 1; with an even number the upper of the two middle values is taken.
double median(int times, const std::function<void(int)>& work) {  // in milliseconds
    std::vector<double> all;
    for (int i = 0; i < times; ++i) {
        const std::clock_t start = std::clock();
        work(i);
        all.push_back(1000. * double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    std::ranges::sort(all);
    return all[all.size() / 2];
}

struct Costs_s {
    double click = 0, drag = 0, open = 0;
};

// The two counts are independent: parts sets the size of the model, texts the number of objects in
// the one drawing that is opened.
Costs_s measure(int parts, int texts) {
    System system;
    system.NewModel();
    int first = 0;
    for (int i = 0; i < parts; ++i) {
        db_part_s part;
        part.profile = "IPE300";
        part.material = "S235JR";
        part.name = "BEAM";
        const Vector_c start{i % 100 * 8000., i / 100 * 1000., 0};
        const int made = models().CreateBeam(part, start, start + Vector_c{3000. + i % 50 * 10, 0, 0});
        if (!first) first = made;
    }
    models().CommitChanges();
    // Numbering comes before the drawing is made. Only the first beam is named for it, so there is
    // one drawing to open however many parts the model has.
    for (const std::string& line : {std::string("action NumberModified"), "objects " + std::to_string(first),
                                    std::string("action CreateSinglePartDrawings"), std::string("objects")})
        vgRunScriptLine(line.c_str(), nullptr);
    const int drawing = plana().GetDrawingOfObject(first);
    Costs_s costs;
    // Each run closes the drawing again, so the figure covers opening and closing. It is taken
    // before the texts are added.
    costs.open = median(7, [=](int) {
        gr_open_drawing_by_id(drawing);
        gr_close_drawing_and_editor();
    });
    gr_open_drawing_by_id(drawing);
    const int view = plana().GetWorldOfView(plana().GetViews().front());
    for (int i = 0; i < texts; ++i) {
        const auto text = plana().GetText(0, view);
        text->SetText("note");
        // Forty in a row, 60 apart, in rows going down by 20 from -400: text 1,999 lies at 2340,
        // -1380.
        text->Fields().position = {i % 40 * 60., -400. - i / 40 * 20., 0};
        text->Insert();
    }
    plana().Update();

    double x = 0, y = 0;
    // Lines are read as kind, id, x and y; others are passed over. The last MARK gives the place
    // to click. Without one it stays 0, 0, and the test of the selection below tells.
    std::istringstream lines(applGetDrawingObjects());
    for (std::string line, kind; std::getline(lines, line);) {
        int id = 0;
        double atX = 0, atY = 0;
        if (std::istringstream(line) >> kind >> id >> atX >> atY && kind == "MARK") {
            x = atX;
            y = atY;
        }
    }
    // Even runs click 30 beside the mark, odd ones on it, so that a click finds the selection
    // different from what it will leave.
    costs.click = median(31, [=](int i) { drive::Click(window, x, i % 2 ? y : y + 30); });
    // Selects the mark for the drags. If nothing is selected after it a message says so, but the
    // exit code does not change.
    drive::Click(window, x, y);
    if (grseSelectionInfo_c().Items().empty()) std::puts("The clicks select nothing: these figures tell nothing.");
    // Even runs move the mark by 10 and odd ones take it back from there. Thirty runs therefore
    // leave it where it was, and no drag starts beside it.
    costs.drag = median(30, [=](int i) { i % 2 ? drive::Drag(window, x + 10, y, x, y) : drive::Drag(window, x, y, x + 10, y); });
    gr_close_drawing_and_editor();
    return costs;
}

bool tell(const char* what, double small, double large, double most) {
    // Compared as a product, so that a small time of 0 needs no division to be judged.
    const bool holds = large <= small * most;
    std::printf("%-34s%10.2f ms%10.2f ms%8.2f times, at most %.1f%s\n", what, small, large, large / small, most, holds ? "" : "  MISSED");
    return holds;
}

}  // namespace

int main() {
    // The first is the base of both comparisons: the second has ten times the texts, the third a
    // hundred times the parts.
    const Costs_s few = measure(100, 200), many = measure(100, 2000), large = measure(10'000, 200);
    // The three are called before they are combined, so that each prints its line even when one
    // has missed.
    const bool click = tell("a click, 200 and 2,000 objects", few.click, many.click, 2);
    const bool drag = tell("a drag, 200 and 2,000 objects", few.drag, many.drag, 2);
    const bool open = tell("opening, 100 and 10,000 parts", few.open, large.open, 1.5);
    return !(click && drag && open);
}
