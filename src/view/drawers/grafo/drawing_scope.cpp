/*
 * Gives the drawers of 2-D views their common ground: reading records, the display system,
 * segments, depth tests and the playing of pen lines. A drawer opens the display scope first,
 * because records come in the current system and the kit gets x and y as they are. Depths are
 * measured in the plane of the view being drawn, whatever system is current. Pen lines are
 * gathered into strokes, flattened and freed of repeats before they reach the kit.
 */
#include "view/drawers/grafo/drawing_scope.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <set>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "geometry/geo_matrix.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/record_drawers.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"

namespace {

geoTransformation_t viewPlane() {
    geoTransformation_t system = geometry::Current();
    applGetViewTransformation(wrld_get_draw_world(), system);
    return system;
}

// Serves both as the tolerance for a straight stroke and as the cell to which ends are rounded.
constexpr double sameLine = 0.001;

// What is seen edge-on becomes one line: the ends of a rolled beam have more than a hundred corners.
void flatten(std::vector<Vector_c>& stroke) {
    if (stroke.size() < 3) return;
    const auto away = [from = stroke[0]](const Vector_c& p) { return std::hypot(p.x - from.x, p.y - from.y); };
    // The point farthest from the first gives the direction, but the first need not be an end: x
    // values 5, 0, 10 on one line become the two points 10 and 0.
    const Vector_c from = stroke[0], far = *std::ranges::max_element(stroke, {}, away);
    const double length = away(far);
    if (length < sameLine) return;
    const double x = (far.x - from.x) / length, y = (far.y - from.y) / length;
    const auto isBeside = [&](const Vector_c& p) { return std::abs((p.y - from.y) * x - (p.x - from.x) * y) > sameLine; };
    if (std::ranges::any_of(stroke, isBeside)) return;
    const auto along = [&](const Vector_c& p) { return (p.x - from.x) * x + (p.y - from.y) * y; };
    const auto [low, high] = std::ranges::minmax(stroke, {}, along);
    stroke = {low, high};
}

using Lines_t = std::set<std::array<int64_t, 4>>;  // their ends, rounded

// Edges that lie one behind the other are drawn once.
bool isRepeated(const std::vector<Vector_c>& stroke, Lines_t& drawn) {
    if (stroke.size() != 2) return false;
    const auto cell = [](double value) { return static_cast<int64_t>(std::llround(value / sameLine)); };
    std::pair a{cell(stroke[0].x), cell(stroke[0].y)}, b{cell(stroke[1].x), cell(stroke[1].y)};
    // Sorted ends make a line from A to B and one from B to A the same entry.
    if (b < a) std::swap(a, b);
    return !drawn.insert({a.first, a.second, b.first, b.second}).second;
}

}  // namespace

bool drReadRecord(int id, model::store::Record_s& record) {
    static const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    // Set before reading, since it tells the store what to read.
    record.id = id;
    return records->Read(record);
}

drDisplayScope_c::drDisplayScope_c() : hasWorld(wrld_get_draw_world() != 0) {
    if (!hasWorld) std::printf("** world_num = 0 \n");
    // The member restored is built before this body runs, so it has taken the former system by
    // now.
    if (geoTransformation_t display; drGetDisplaySystem(wrld_get_draw_world(), display)) geometry::SetCurrent(display);
}

drSegmentScope_c::drSegmentScope_c(int object, int piece, int segmentClass) {
    // The old segment must go first, or the deletion would take the new one.
    drDeleteObjectSegment(object, piece);
    dr_create_segment(object, piece, segmentClass);
}
drSegmentScope_c::~drSegmentScope_c() { dr_close_segment(); }

double drViewDepthOf(const Vector_c& point) { return geometry::TransformPoint(viewPlane().toLocal, geometry::ToGlobal(point)).z; }

bool drDepthsInView(double a, double b) {
    double up = 1000, down = 1000;
    applGetViewRange(wrld_get_draw_world(), up, down);
    // The two intervals overlap. With up 100 and down 30 the view reaches from -30 to 100, so -50
    // to 200 passes and 120 to 200 does not. The inner min and max allow for a negative down.
    return std::max(a, b) >= std::min(-down, up) && std::min(a, b) <= std::max(-down, up);
}

bool drObjectInViewDepth(int id) {
    // With the plane of the view current, the z values of the box are depths.
    const geometry::SystemScope plane(viewPlane());
    geometry::Extrema_c box;
    return !models().GetExtrema(id, 4, box) || drBoxInViewDepth(box);
}

void drDrawLine(std::span<const Vector_c> points) {
    for (size_t i = 0; i < points.size(); ++i) (i ? ndr_draw_to : ndr_move_to)(points[i]);
}

void drShowAtEveryZoom() { dxg_setvisiblerange(drGetVisibleRangeUnlimitedFirst(), drGetVisibleRangeUnlimitedSecond()); }

void drPlayPenLines(const model::PenLines_s& lines, const std::array<Vector_c, 3>& system, int lineType) {
    geoMatrix4x3_t toDisplay;
    if (!geo_matrix_from_three_points(system[0], system[1], system[2], toDisplay)) return;
    static std::vector<Vector_c> stroke;  // kept for its memory
    static Lines_t drawn;
    drawn.clear();
    int piece = 0, penType = 0;
    const auto at = [&](size_t i) { return geometry::TransformPoint(toDisplay, lines.points[lines.at[i] - 1]); };
    for (size_t i = 0; i < lines.commands.size();) {
        const int command = lines.commands[i];
        // A negative command starts a new piece with its own pick number; a line drawn in the
        // former piece may be drawn again here, so that both can be picked.
        if (command < 0) {
            dr_set_segment_pick_id(++piece);
            drawn.clear();
        }
        if (command <= 0) {
            ++i;
            continue;
        }
        // A positive command draws from the point before to its own, and equal ones in a row make
        // one stroke. Commands 0, 1, 1, 2 give a stroke through the first three points and another
        // from the third to the fourth. The numbers in lines.at count from 1.
        stroke.assign(1, at(std::max<size_t>(i, 1) - 1));
        for (; i < lines.commands.size() && lines.commands[i] == command; ++i) stroke.push_back(at(i));
        flatten(stroke);
        if (isRepeated(stroke, drawn)) continue;
        if (const int type = lineType ? lineType : command; type != penType) kit_ziv_g_setlt(penType = type);
        kit_dxg_move_world(stroke[0].x, stroke[0].y);
        for (size_t k = 1; k < stroke.size(); ++k) kit_dxg_line_world(stroke[k].x, stroke[k].y);
    }
}
