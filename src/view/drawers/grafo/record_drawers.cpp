/*
 * Draws points, components and cuts from their records, and the view's own work area and origin.
 * The object drawers follow one path: enter the display system, read the record, leave if its
 * depth is out of view, set the pen, open a segment that closes on return, and draw. The two view
 * marks work in global coordinates instead and open and end their segments by hand. The drawers
 * that return an int give 1 even when nothing was drawn, so the result tells a caller nothing.
 */
#include "view/drawers/grafo/record_drawers.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/kit/groups.h"
#include "base/kit/symbol_libraries.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/component.h"
#include "dialogs/object/class_symbol.h"
#include "geometry/geo_matrix.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/world_views.h"

namespace {

Vector_c flat(const Vector_c& p) { return {p.x, p.y, 0}; }
Vector_c rightOf(const Vector_c& direction) { return -geoLeftInPlan(direction).GetNormal(); }

void drawCircle(const Vector_c& centre, double radius) {
    ndr_move_to(centre);
    ziv_g_circ(radius);
}

void drawScreenSymbol(int number, double size, const Vector_c& at) {
    // A tenth of the size, but never under 1: 40 gives 4, 5 gives 1.
    const double millimetres = std::max(size / 10, 1.0);
    ndr_draw_symbol(number, at, 1, millimetres, millimetres);
}

od_class_symbol_t symbolOf(const db_macro_c_tag& macro) {
    od_class_symbol_t symbol = od_find_macro_symbol(macro.joint_no).value_or(od_class_symbol_t());
    // One missing measure replaces both, so a width of 80 without a height also becomes 100 by
    // 100.
    if (symbol.width <= 0 || symbol.height <= 0) symbol.width = symbol.height = 100;  // its definition gives no size
    if (models().IsConceptual(macro.id)) symbol.number = 2;
    return symbol;
}

// A cut that is seen from its side is a line as long as its plane is. That of a plane cut has a bracket on the side that goes away.
void drawCutEdgeOn(const db_cut_s& cut, const Vector_c& normal) {
    Vector_c a = cut.p[0], b = cut.p[1];
    // If the first two points fall together in the view, the third gives the line its other end.
    // Otherwise the line is stretched to cover the third: with a at 0, b at 1000 and the third
    // projecting to 1500, t is 1.5 and b moves to 1500.
    if (std::abs(b.x - a.x) < 2 && std::abs(b.y - a.y) < 2) {
        b = cut.p[2];
    } else if (const drProjection_t third = drProjectPointOnLine(a, b, cut.p[2]); third.t > 1) {
        b = third.point;
    } else if (third.t < 0) {
        a = third.point;
    }
    if (cut.type == DB_CUT) {
        // The bracket goes to the side the normal points to. With b - a = (100, 0, 0) and normal
        // (0, 1, 0) the cross product has z = 100, so -50 turns the right-hand vector to the left,
        // towards +y. It is drawn before a and b move 50 outwards, so the cut line sticks out
        // beyond it.
        const Vector_c aside = rightOf(b - a) * (geometry::Cross(b - a, normal).z < 0 ? 50 : -50), beyond = (b - a).GetNormal() * 50;
        drDrawLine(std::array{b, b + aside, a + aside, a});
        a -= beyond;
        b += beyond;
    }
    drDrawLine(std::array{a, b});
}

enum ViewMark_e { WORK_AREA = 1, ORIGIN };  // pieces of object 0

// The old mark goes first, and the new segment is entered under object 0 and its number so that
// the next call can delete it. The caller must end the segment.
void beginViewMark(int mark) {
    drDeleteObjectSegment(0, mark);
    wrld_segment_hash_insert(0, mark, ziv_s_begsegm(0, 0));
}

}  // namespace

// The view itself

int drDrawWorkAreaGrafo() {
    const geometry::SystemScope global{geoTransformation_t()};
    geoTransformation_t display;
    Vector_c low, high;
    if (!drGetDisplaySystem(wrld_get_current_world(), display) || !applGetViewCamera(wrld_get_current_world(), low, high)) return 1;
    const Vector_c direction = geoMatrixAxis(display.toGlobal, 2) * 1000;

    drSetSystemColour(10);
    beginViewMark(WORK_AREA);
    kit_ziv_g_setlt(3);
    static constexpr double Vector_c::*axes[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};
    for (int i = 0; i < 3; ++i) {
        const auto across = axes[i], first = axes[(i + 1) % 3], second = axes[(i + 2) % 3];
        // Leaves out faces seen edge-on: looking straight down z, only the z face is drawn, while
        // an oblique view gets three.
        if (std::abs(direction.*across * 1000) <= 0.1) continue;
        std::array<Vector_c, 5> face;
        face.fill(low);
        // Of two opposite faces, takes the one on the side the view axis points to. The corners
        // then run low-low, high-low, high-high, low-high, and the untouched fifth closes the
        // loop.
        for (Vector_c& corner : face) corner.*across = direction.*across > 0 ? high.*across : low.*across;
        face[1].*first = face[2].*first = high.*first;
        face[2].*second = face[3].*second = high.*second;
        drDrawLine(face);
    }
    ziv_s_endsegm();
    kit_ziv_g_setlt(1);
    return 1;
}

int drDrawOriginMarkerGrafo() {
    const geometry::SystemScope global{geoTransformation_t()};
    drSetSystemColour(10);
    beginViewMark(ORIGIN);
    kit_ziv_g_setlt(1);
    ndr_select_view_font();
    for (const auto& [end, name] : {std::pair{Vector_c{1000, 0, 0}, "X"}, {{0, 1000, 0}, "Y"}, {{0, 0, 1000}, "Z"}}) {
        drDrawLine(std::array{Vector_c(), end});
        ndr_text_at(end, 0, name);
    }
    const auto corner = [](int i) { return Vector_c{i & 1 ? 700.0 : 0, i & 2 ? 700.0 : 0, i & 4 ? 700.0 : 0}; };
    // The bits of i say which coordinates are 700. Going only from a clear bit to a set one draws
    // each of the 12 edges once: corner 0 leads to 1, 2 and 4, corner 5 only to 7, corner 7
    // nowhere.
    for (int i = 0; i < 8; ++i)
        for (const int step : {1, 2, 4})
            if (!(i & step)) drDrawLine(std::array{corner(i), corner(i + step)});
    drSetSystemColour(1);
    ziv_s_endsegm();
    return 1;
}

// Points

int drDrawPointGrafo(const db_object_s& object) {
    const drDisplayScope_c display;
    db_point_s point;
    if (!drReadRecord(object.id, point) || (point.kind != 1 && point.kind != 2)) return 1;
    const double depth = drViewDepthOf(point.p);
    if (!drDepthsInView(depth, depth)) return 1;

    // A point within 0.01 of the view plane gets a cross of full size. Others get another colour,
    // a cross of half the size and a symbol of a quarter: for 100, that is 50 and 25.
    const bool isOnPlane = std::abs(depth) < 0.01, hasDetail = wrld_view_detail_flag();
    kit_ziv_g_setlt(1);
    drSetSystemColour(isOnPlane ? 4 : 11);
    const drSegmentScope_c segment(point.id, 0, 3);
    if (hasDetail) dxg_setvisiblerange(wrld_view_level_percent_low(), 0);
    double size;
    int mode;
    wrld_get_view_scale(wrld_get_draw_world(), size, mode);
    drDrawPointCross(mode, isOnPlane ? size : size / 2, point.p);
    if (!isOnPlane) drDrawPointSymbol(mode, size / 4, point.p);
    if (hasDetail) drShowAtEveryZoom();
    return 1;
}

void drDrawPointCross(int mode, double size, const Vector_c& at) {
    if (mode != 1) return drawScreenSymbol(1, size, at);
    for (const Vector_c& arm : {Vector_c{size / 2, size / 2, 0}, Vector_c{size / 2, -size / 2, 0}})
        drDrawLine(std::array{at - arm, at + arm});
}

void drDrawPointSymbol(int mode, double size, const Vector_c& at) {
    if (drUseCircleInPointSymbol()) return drDrawCircleMark(mode, size, at);
    if (mode != 1) return drawScreenSymbol(4, size, at);
    // Half diagonals of an upright square with side size; the first corner is repeated at the end
    // to close it.
    const Vector_c rising{size / 2, size / 2, 0}, falling{size / 2, -size / 2, 0};
    drDrawLine(std::array{at - rising, at + falling, at + rising, at - falling, at - rising});
}

void drDrawCircleMark(int mode, double size, const Vector_c& at) { mode == 1 ? drawCircle(at, size) : drawScreenSymbol(0, size, at); }

bool drUseCircleInPointSymbol() {
    // Read once, at the first call; a later change of the option has no effect while the program
    // runs.
    static const bool isCircle = optOptions_c::Get().GetBool("QZ_USE_CIRCLE_IN_POINT_SYMBOL");
    return isCircle;
}

// Components

int drDrawJointGrafo(const db_object_s& object) {
    const drDisplayScope_c display;
    db_joint_c_tag joint;
    Vector_c p[3];
    if (object.id <= 10 || !drReadRecord(object.id, joint) || !models().GetCoordinateSystem(joint.id, p)) return 1;
    if (const double depth = drViewDepthOf(p[0]); !drDepthsInView(depth, depth)) return 1;

    const int status = models().GetJointStatus(joint.id);
    const bool hasDetail = wrld_view_detail_flag();
    kit_ziv_g_setlt(1);
    drSetSystemColour(status == 0 ? 3 : status == ComponentWarns ? 8 : 2);  // green, yellow, red
    const drSegmentScope_c segment(joint.id, 0, joint.selectType);
    if (hasDetail) drShowAtEveryZoom();

    // The 125 are measured in space and then flattened, so the wedge gets shorter as the direction
    // tilts out of the view. At a tenth of that, 12.5, it is given up, and a small circle marks a
    // direction that rises towards larger z.
    const Vector_c start = flat(p[0]), tip = flat(p[0] + (p[1] - p[0]).GetNormal() * 125), aside = rightOf(tip - start) * 50;
    const bool hasWedge = geometry::Distance(start, tip) > 12.5;
    if (hasWedge)
        ndr_polyline(std::array{start, tip, start + aside, tip, start - aside}, 1);
    else if (p[1].z > p[0].z)
        drawCircle(start, 10);

    // From here on things show only within the zoom limit; the wedge or small circle above was
    // added without it.
    if (hasDetail) dxg_setvisiblerange(wrld_view_level_percent(true), 0);
    // The test for empty has to come first, as the next one reads the first secondary.
    const bool isDetail = joint.secondaries.empty() || models().dbGetObjectType(joint.secondaries[0]) == DB_POINT;
    if (!isDetail)
        drawCircle(start, 50);
    else if (hasWedge)
        ndr_polyline(std::array{start - aside, start + aside}, 1);
    if (wrld_view_word()) ndr_draw_text(start.x, start.y, 0, joint.code.empty() ? joint.name : joint.code);
    if (hasDetail) drShowAtEveryZoom();
    return 1;
}

int drDrawMacroGrafo(const db_object_s& object) {
    const drDisplayScope_c display;
    db_macro_c_tag macro;
    Vector_c p[3];
    geoMatrix4x3_t own;
    if (!drReadRecord(object.id, macro) || !drObjectInViewDepth(macro.id) || !models().GetCoordinateSystem(macro.id, p) ||
        !geo_matrix_from_three_points(p[0], p[1], p[2], own))
        return 1;
    od_class_symbol_t symbol = symbolOf(macro);
    if (!symbol.number) return 1;

    drSetSystemColour(7);
    kit_ziv_g_setlt(1);
    const drSegmentScope_c segment(macro.id, 0, macro.selectType);
    if (!kit_dxg_setsymbollibrary("qz_macro_sym")) {
        kit_dxg_setsymbollibrary("bramix");
        // The number was meant for the other library, so it is replaced along with it; size and
        // angle are kept.
        symbol.number = 3;
    }
    const Vector_c at = geometry::TransformPoint(own, {100, 100, 0});
    if (kit_dxg_symbol_world(symbol.number, at.x, at.y, 0, symbol.width, symbol.height, symbol.angle, symbol.slant) != 0) {
        // Stands in when the symbol cannot be drawn. A cross of size 200 reaches 100 each way in x
        // and y, so a radius of 100 times the root of 2 passes through its four tips.
        drDrawPointCross(1, 200, at);
        drawCircle(at, 100 * std::numbers::sqrt2);
    }
    return 1;
}

// Cuts

int drDrawCutGrafo(const db_object_s& object) {
    const drDisplayScope_c display;
    db_cut_s cut;
    if (!drReadRecord(object.id, cut) || !drDepthsInView(drViewDepthOf(cut.p[0]), drViewDepthOf(cut.p[1]))) return 1;

    drSetSystemColour(7);
    kit_ziv_g_setlt(cut.type == DB_CUT ? 4 : 1);
    const drSegmentScope_c segment(cut.id, 0, cut.selectType);
    const auto& [origin, x, y] = cut.p;
    // Seen at an angle, the plane is a parallelogram whose fourth corner is x + y - origin: (0,
    // 0), (200, 0) and (0, 100) give (200, 100). With hardly any z in the normal it would collapse
    // into a line.
    if (const Vector_c normal = geometry::Cross(x - origin, y - origin); std::abs(normal.z) >= 0.1)
        drDrawLine(std::array{origin, x, x + y - origin, y, origin});
    else
        drawCutEdgeOn(cut, normal);
    kit_ziv_g_setlt(1);
    return 1;
}

bool drBoxInViewDepth(const geometry::Extrema_c& box) { return drDepthsInView(box.min.z, box.max.z); }

// t is not clamped: from 0 to 1000 along x, the point (1500, 200) gives t = 1.5 and a distance of
// 1500 from the start, negative if it lies before it. A line shorter than 1 has no usable
// direction and yields an empty result instead of a division by almost nothing.
drProjection_t drProjectPointOnLine(const Vector_c& start, const Vector_c& end, const Vector_c& point) {
    const Vector_c along = end - start;
    const double square = geometry::Dot(along, along);
    if (square < 1) return {};
    const double t = geometry::Dot(point - start, along) / square;
    return {start + along * t, t, t * std::sqrt(square)};
}
