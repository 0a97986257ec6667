// The drawers of dr_grafo_drawers.h: grids, distances, construction lines and circles, welds.

#include <algorithm>
#include <cmath>

#include "base/kit/groups.h"
#include "base/kit/symbol_libraries.h"
#include "base/model_library.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_weld.h"
#include "corpa/objects/grid_sections.h"
#include "dialogs/views/view_settings.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "geometry/geo_matrix.h"
#include "geometry/geo_offset.h"
#include "misc/construction/help_dimensions.h"
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/record_drawers.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/co_view_space.h"
#include "view/space/view_state.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

using geometry::Cross, geometry::Dot, geometry::Length;

namespace {

// Grids

void drDrawGridLine(coViewSpace_c& space, const GridLine_s& line, int colour) {
    // Letters are counted, not bytes: the following bytes of a UTF-8 letter begin with the bits 10
    // and are passed over. The cut falls before the first byte of letter 21, so no letter is
    // split.
    constexpr size_t longestLabel = 20;
    std::string label = line.label;
    for (size_t at = 0, letters = 0; at < label.size(); ++at)
        if ((label[at] & 0xC0) != 0x80 && ++letters > longestLabel) label.resize(at);

    space.SetColor(colour);
    space.SetLineType(4);
    space.SetLineWidth(1);
    dr_set_segment_pick_id(line.number);
    space.MoveTo(line.a);
    space.LineTo(line.b);
    ndr_select_view_font();
    ndr_text_at(line.b, 0, label);
}

// The colour of the plane goes before that of the grid, which serves when the plane can not be
// read.
int colourOf(const GridLine_s& line, const db_grid_s& grid) {
    constexpr int grey = 8;  // in place of 0, which is the background
    db_plane_s plane;
    const int colour = drReadRecord(line.plane, plane) ? plane.colour : grid.colour;
    return colour > 0 ? colour : grey;
}

// Circles

bool liesOnViewPlane(const Vector_c& point) { return std::abs(drViewDepthOf(point)) < 0.5; }
// Meant for an axis 1000 long, so the limit is very narrow. Such a circle is seen as a circle,
// which has no long axis to compute.
bool facesViewer(const Vector_c& axis) { return std::abs(axis.x) <= 0.01 && std::abs(axis.y) <= 0.01; }
// In the picture, (y, -x) is square to the axis, and there a tilted circle keeps its full width.
Vector_c majorAxis(const Vector_c& n) { return Vector_c{n.y * n.z, -n.x * n.z, 0}.GetNormal(); }

// The short axis lies in the plane of the circle, square to the long one; the ratio is the share
// of its length that the picture shows. For the axis (0, 800, 600) it is (0, -600, 800), which
// gives 600 / 1000 = 0.6.
double drCircleEllipseRatio(const Vector_c& axis) {
    if (facesViewer(axis)) return 1;
    const Vector_c minor = Cross(majorAxis(axis), axis);
    return Length(minor) < 1e-6 ? 0 : std::hypot(minor.x, minor.y) / Length(minor);
}

double drCircleEllipseAngle(const Vector_c& axis) {  // of its long axis
    return facesViewer(axis) ? 0 : std::atan2(majorAxis(axis).y, majorAxis(axis).x);
}

// The axis is 1000 long.
bool drDrawConstructionCircleSymbol(const db_construction_s& circle, const Vector_c& axis, double radius) {
    const Vector_c& centre = circle.p[0];
    const double rise = drViewDepthOf(centre + axis) - drViewDepthOf(centre);
    // The square of the axis less the square of its rise is the square of what it leans sideways.
    // Below 0.25 the tip is less than 0.5 off the normal of the view, over a length of 1000.
    const bool isInPlane = liesOnViewPlane(centre) && Dot(axis, axis) - rise * rise < 0.25;
    // A colour chosen by the user, 0 or more, goes before the two that tell whether the circle
    // lies in the plane of the view.
    drSetColour(circle.group >= 0 ? circle.group : isInPlane ? 6 : 2);

    if (!kit_dxg_setsymbollibrary("bramix")) {
        logPrintf(1, "Unable to open symbol file\n");
        return false;
    }
    kit_ziv_g_setlt(5);
    const double width = 2 * radius, height = width * drCircleEllipseRatio(axis);
    // Seen edge-on, the circle has no height and no symbol is drawn. Draw does not look at this
    // result and still marks the centre.
    if (height <= 1e-6) return false;
    if (kit_dxg_symbol_world(16, centre.x, centre.y, 0, width, height, drCircleEllipseAngle(axis), 0) != -1) return true;
    logPrintf(1, "Warning: Symbol does not exist\n");
    return false;
}

// Welds

std::vector<WeldCrossSection_s> seamOf(const coWeld_c& weld) {  // in the current system
    // The seam comes in the weld's own system. Points and directions go from there to global and
    // on to the current system, so the display system must be current before the call.
    const std::vector<Vector_c> system = weld.GetCoordinateSystem();
    geoMatrix4x3_t toGlobal;
    if (!geo_matrix_from_three_points(system[0], system[1], system[2], toGlobal)) return {};
    std::vector<WeldCrossSection_s> runs = weld.GetSeam(1)->GetSeamValueB();
    // frameOf takes path[1], a[0] and b[0] without asking; runs that lack them must be gone by
    // then.
    std::erase_if(runs, [](const WeldCrossSection_s& run) { return run.path.size() < 2 || run.a.empty() || run.b.empty(); });
    for (WeldCrossSection_s& run : runs) {
        for (Vector_c& point : run.path) point = geometry::ToLocal(geometry::TransformPoint(toGlobal, point));
        // Just the first direction on each side is turned, the one that frameOf reads.
        for (Vector_c* side : {&run.a[0], &run.b[0]}) *side = geometry::DirectionToLocal(geometry::TransformDirection(toGlobal, *side));
    }
    return runs;
}

struct WeldFrame_s {
    Vector_c origin, x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
};

// In the middle of the first stretch of the seam, and leaning away from both parts. Without a seam: where they come nearest.
WeldFrame_s frameOf(const db_weld_s& weld, const std::vector<WeldCrossSection_s>& seam) {
    if (!seam.empty()) {
        const WeldCrossSection_s& run = seam.front();
        const Vector_c along = run.path[1] - run.path[0];
        return {run.path[0] + along / 2, along.GetNormal(), run.a[0], run.b[0]};
    }
    geometry::Extrema_c main, secondary;
    if (!models().GetExtrema(weld.main, 0, main)) return {};
    // With the main box in both places, the result is the middle of the main part.
    if (!models().GetExtrema(weld.secondary, 0, secondary)) secondary = main;
    const auto between = [&](double Vector_c::*axis) {
        // The middle of the overlap, or of the gap when there is none: 0 to 100 and 80 to 200 give
        // 90, while 0 to 100 and 140 to 200 give 120.
        return (std::max(main.min.*axis, secondary.min.*axis) + std::min(main.max.*axis, secondary.max.*axis)) / 2;
    };
    return {.origin = {between(&Vector_c::x), between(&Vector_c::y), between(&Vector_c::z)}};
}

void drawWeldMark(const WeldFrame_s& frame) {  // a leader to the higher of two points, and a level line from there
    const Vector_c away = frame.origin + (frame.y + frame.z) * 30, first = away + frame.x * 30, second = away - frame.x * 30;
    // Whichever point is higher in the picture becomes the knee, and the level line goes on away
    // from the origin. With the default frame at 0 both are at y 30, so the first is taken, and
    // the line runs from x 30 to x 90.
    const Vector_c knee = second.y > first.y ? second : first;
    drDrawLine(std::array{frame.origin, knee, knee + Vector_c{knee.x >= frame.origin.x ? 60.0 : -60.0, 0, 0}});
}

}  // namespace

bool drGRAFOGridDrawer_ci::Draw() {
    const auto* grid = dynamic_cast<const grdGrid_c*>(object);
    const int world = wrld_get_current_world();
    applView_t view;
    if (!qzAssert(grid, "pGrid") || !wrld_get_view_record(world, view)) return false;

    // It lies in the plane in which picks do: that of the view, or the work plane.
    const bool isShown = view.flags_a & diaViewShowsGrids && !(view.flags_e & diaViewGridsHidden);
    const bool picksInView = diaGetSnapPlane() == 1, picksInWorkPlane = diaGetSnapPlane() == 4;
    // When the view lies in the work plane, both loops below would draw the same lines; here the
    // first one then runs for picks in the view and the second for picks in the work plane, so at
    // most one does.
    const bool isInView = isShown && (wrld_view_plane_is_work_plane(world) ? picksInView : !(view.projection == 2 && picksInWorkPlane));
    geoTransformation_t workPlane;
    wrld_get_work_plane(workPlane);

    coViewSpace_c space;
    space.PushGlobalCoordinateSystem();
    space.DeleteSegment(grid->GetId(), 0);
    // Opened even if no line follows, so that a grid which is no longer shown loses its old
    // picture.
    space.CreateSegment(grid->GetId(), 0, 54);
    const db_grid_s& record = grid->Record();
    if (isInView)
        for (const GridLine_s& line : model::GetGridLinesInPlane(record, view.view_system))
            drDrawGridLine(space, line, colourOf(line, record));
    if (picksInWorkPlane)
        for (const GridLine_s& line : model::GetGridLinesInPlane(record, workPlane)) drDrawGridLine(space, line, colourOf(line, record));
    space.CloseSegment();
    space.SetLineType(1);
    // Tells whether the grid has lines, not whether some were drawn.
    return !grid->GetLines().empty();
}

bool drGRAFODistanceDrawer_ci::Draw() {
    const drDisplayScope_c display;
    db_distance_s distance;
    if (!object || !drReadRecord(object->GetId(), distance)) return false;
    const std::vector<Vector_c> handles = models().GetReferenceLine(distance.object);
    // Must come before the clamp, which needs at least one handle to choose from.
    if (handles.empty()) return false;
    // Handles count from 1, and numbers outside go to the nearest one: of four handles, 0 takes
    // the first and 9 the last.
    const Vector_c end = handles[std::clamp<int>(distance.subObject, 1, handles.size()) - 1];
    // The handle is the far end and the value is measured back from it: with end x 1000, direction
    // (2, 0, 0) and value 250, the start is at x 750.
    const Vector_c start = end - distance.direction.GetNormal() * distance.value;

    // The setting outlives this call, so it is kept and put back after the dimension; a return in
    // between would leave 128 for others.
    const int fractions = conversion::get_max_fractions();
    conversion::set_max_fractions(128);
    coViewSpace_c space;
    space.DeleteSegment(distance.id, 0);
    space.CreateObjectSegment(distance.id, 93);
    space.SetColor(6);
    space.SetLineType(1);
    space.SetLineWidth(1);
    const bool isDrawn = drHelpDimension("z", start, end, (start + end) / 2, 6, true);
    space.CloseSegment();
    conversion::set_max_fractions(fractions);
    return isDrawn;
}

bool drGRAFOConstructionLineDrawer_ci::Draw() {
    db_construction_s line;
    if (!object || !drReadRecord(object->GetId(), line)) return false;
    // Opened before the ends are computed: if that fails, the old line is gone and the segment
    // closes empty.
    const drSegmentScope_c segment(line.id, 0, line.selectType);
    // The same call serves both ends, with the two points swapped for the second one.
    Vector_c a, b;
    if (!geo_extend_line_end(a, line.p[0], line.p[1], line.extension) || !geo_extend_line_end(b, line.p[1], line.p[0], line.extension))
        return false;
    kit_ziv_g_setlt(5);
    drSetColour(line.group >= 0 ? line.group : liesOnViewPlane(a) && liesOnViewPlane(b) ? 6 : 2);
    drDrawLine(std::array{a, b});
    return true;
}

bool drGRAFOConstructionCircleDrawer_ci::Draw() {
    const drDisplayScope_c display;
    db_construction_s circle;
    if (!object || !drReadRecord(object->GetId(), circle)) return false;
    const drSegmentScope_c segment(circle.id, 0, circle.selectType);
    const auto& [centre, on, third] = circle.p;
    // The three points are the centre and two more in the plane of the circle, so the cross
    // product is its axis. It is brought to 1000 because the limits in
    // drDrawConstructionCircleSymbol count on that length.
    drDrawConstructionCircleSymbol(circle, Cross(on - centre, third - centre).GetNormal() * 1000, geometry::Distance(centre, on));

    double size;
    int mode;
    wrld_get_view_scale(wrld_get_draw_world(), size, mode);
    kit_ziv_g_setlt(1);
    // A circle whose point lies off the plane of the view gets a smaller cross and a ring, in the
    // colour that the symbol left: size 8 gives a cross of 4 and a ring of 2.
    if (liesOnViewPlane(on)) {
        drSetColour(24);
        drDrawPointCross(mode, size, centre);
    } else {
        drDrawPointCross(mode, size / 2, centre);
        drDrawCircleMark(mode, size / 4, centre);
    }
    return true;
}

bool drGRAFOWeldingDrawer_ci::Draw() {
    const auto* weld = dynamic_cast<const coWeld_c*>(object);
    if (!weld) return false;
    const drDisplayScope_c display;
    db_weld_s record;
    // Nothing to draw counts as done, so these cases return true, and they do so before the
    // segment is touched.
    if (models().IsHidden(weld->GetId()) || !drReadRecord(weld->GetId(), record) || !drObjectInViewDepth(record.id)) return true;

    drSetSystemColour(6);
    kit_ziv_g_setlt(1);
    // Computed once, for the lines of the seam and for the place of the mark.
    const std::vector<WeldCrossSection_s> seam = seamOf(*weld);
    const drSegmentScope_c segment(record.id, 0, record.selectType);
    // The mode decides about the seam alone; the mark is drawn in either case.
    if (wrld_view_mode_bit8() == 2)
        for (const WeldCrossSection_s& run : seam) drDrawLine(run.path);
    drawWeldMark(frameOf(record, seam));
    return true;
}
