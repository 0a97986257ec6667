/*
 * Redraws objects of one view, either through the plot calls with exact faces and edges or as
 * lines with the hidden ones dashed. For hidden lines the ids are gathered together with their
 * bolts, a solid is made of those that the view shows, the edges of these solids are computed
 * together and sorted into a figure per object, and drawing starts after that. A figure has its
 * own SeenLines_c, so coinciding lines are dropped within an object, not between two. Both
 * functions return 0 when the view can not be activated.
 */
#include "view/drawers/draw_solids.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <unordered_set>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "fundora/cancel.h"
#include "geometry/vector_math.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/library_objects.h"
#include "view/libio/draw_views.h"
#include "voluma/query_interface.h"

namespace {

// The lines of an object as they are seen. What coincides is drawn once, or dashes would fill each other's gaps.
class SeenLines_c {
public:
    // Keeps the stretches drawn so far on a line of the picture and hands on what is left of a new
    // edge. With 0 to 10 drawn, an edge from 5 to 20 adds 10 to 20. What is added first therefore
    // keeps its line type.
    void Add(const Vector_c& a, const Vector_c& b, int lineType, std::vector<model::DrawnObject_s::Line_s>& lines) {
        constexpr double shortest = 0.01;
        const geoMatrix4x3_t& toDisplay = geometry::Current().toLocal;
        const Vector_c p = geometry::TransformPoint(toDisplay, a), way = geometry::TransformPoint(toDisplay, b) - p;
        const double length = std::hypot(way.x, way.y);
        // An edge seen end-on has no length in the picture, and the divisions below would fail.
        if (length < shortest) return;
        // Both senses of an edge must give the same key, so the direction is made to point right,
        // or up when it is vertical. An edge from (10, 0) to (0, 0) gets the direction (1, 0),
        // with from 10 and to 0.
        const bool isForward = way.x > 1e-6 * length || (way.x > -1e-6 * length && way.y > 0);
        const double x = (isForward ? way.x : -way.x) / length, y = (isForward ? way.y : -way.y) / length;
        const double from = x * p.x + y * p.y, to = from + (isForward ? length : -length);

        Stretches_t& drawn = byLine[{std::llround(x * 1e5), std::llround(y * 1e5), std::llround((x * p.y - y * p.x) * 10)}];
        Stretches_t rest{std::minmax({from, to})};
        for (const auto& [low, high] : drawn) {
            Stretches_t left;
            for (const auto& [start, end] : rest) {
                if (low > start) left.emplace_back(start, std::min(end, low));
                if (high < end) left.emplace_back(std::max(start, high), end);
            }
            rest = std::move(left);
        }
        for (const auto& [start, end] : rest) {
            if (end - start < shortest) continue;
            drawn.emplace_back(start, end);
            lines.push_back({a + (b - a) * ((start - from) / (to - from)), a + (b - a) * ((end - from) / (to - from)), lineType});
        }
    }

private:
    using Stretches_t = std::vector<std::pair<double, double>>;
    std::map<std::array<long long, 3>, Stretches_t> byLine;  // direction and offset in the picture
};

struct Figure_s {
    model::DrawnObject_s drawn;
    SeenLines_c lines;
};

}  // namespace

int drDrawSolidsInView(std::span<const int> objects, int view) {
    const ioViewScope_c restored;
    if (!io_activate_view(view)) return 0;
    const std::vector<int> ids = objects.empty() ? drListObjectsOfView(view) : std::vector(objects.begin(), objects.end());
    cncl_display_cancel_dialog(2000);
    int result = 1;
    for (const int id : ids) {
        // Leaves the loop and not the function, so that the dialog is still deleted.
        if (cncl_cancel_pressed()) break;
        const int type = models().dbGetObjectType(id);
        if (type != DB_PART && type != DB_SCREW && type != DB_WELDING && type != DB_SURFACING) continue;
        io_unplot_object_part_in_view(view, id, 0, false);
        // A single 0 makes the result 0 for good; skipped types do not count.
        result &= io_plot_object_in_view(view, id, nullptr, DGL_EXACT_PARTS | DGL_EXACT_WELDS);
    }
    cncl_delete_cancel_dialog();
    return result;
}

int drDrawHiddenLinesInView(std::span<const int> objects, int view) {
    const ioViewScope_c restored;
    if (!io_activate_view(view)) return 0;
    const drDisplayScope_c display;
    dr_set_hidden_line_options();
    const solids::HiddenLine_s settings = models().GetHiddenLine();

    // Two parts may share a bolt group; figures.contains lets it in once. An empty list stays
    // empty here, and the result is 0.
    Ids_t ids(objects.begin(), objects.end());
    for (const int id : objects) std::ranges::copy(models().GetBolts(id), std::back_inserter(ids));
    const Ids_t inView = drListObjectsOfView(view);
    const std::unordered_set<int> shown(inView.begin(), inView.end());

    std::map<int, Figure_s> figures;  // also of what is hidden altogether
    std::vector<solids::Solid_t> bodies;
    for (const int id : ids) {
        const int type = models().dbGetObjectType(id);
        if (!shown.contains(id) || (type != DB_PART && (type != DB_SCREW || !settings.bolts)) || figures.contains(id)) continue;
        if (const solids::Solid_t body = solids::GetQueryInterface()->sol_create(id)) {
            bodies.push_back(body);
            figures[id].drawn.id = id;
            figures[id].drawn.type = type;
        }
    }
    constexpr int continuous = 1, dashed = 2;
    const auto edges = solids::HiddenLines(bodies, geometry::Current(), settings, cncl_cancel_pressed);
    // Visible edges go first, so that dashes get what these leave over: visible from 0 to 10 and
    // hidden from 0 to 30 on one line gives dashes from 10 to 30.
    for (const bool isVisible : {true, false})
        for (const solids::HiddenEdge_s& edge : edges)
            if (const auto figure = figures.find(edge.object); edge.visible == isVisible && figure != figures.end())
                figure->second.lines.Add(edge.a, edge.b, isVisible ? continuous : dashed, figure->second.drawn.lines);
    // No figure has been drawn up to here, so a cancel does not leave half of them replaced.
    if (cncl_cancel_pressed()) return 0;
    for (const auto& [id, figure] : figures) {
        drDrawLibraryObject(figure.drawn);
        io_reapply_highlight(id, figure.drawn.type);
    }
    return static_cast<int>(figures.size());
}
