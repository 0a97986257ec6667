/*
 * Draws what follows the pointer in a 2-D view into one kit segment and hands that segment to the
 * caller. acmd_draw_cursor makes the cursor's view current through View_c, opens the segment, adds
 * the snapped position to a copy of the points, and draws either the shape of the command's kind
 * or a plain rubber band, followed by the snap sign. Points stay in the cursor's own coordinates
 * until View_c turns them into those of the picture. Line width, line type and colour are kit
 * state shared by the helpers, so a helper that changes them sets them back.
 */
#include "commands/cursor_picture.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "base/kit/symbol_libraries.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "commands/cursors.h"
#include "commands/model/measure_text.h"
#include "commands/model/pick_helpers.h"
#include "corpa/model/model.h"
#include "dialogs/frame/numeric_snap.h"
#include "drawings/editor/view_creation.h"
#include "geometry/vector_math.h"
#include "misc/interaction/cursor_shapes.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "view/selection/pick_state.h"
#include "view/snapping/snap_toolbar.h"
#include "view/world/world_views.h"

namespace {

// Worlds from 10 up are treated as drawing views, lower ones as model views. acmd_cursor_move has
// a constant of its own with the same value, so the two must change together.
constexpr int firstDrawingView = 10;

// The view in which a cursor draws: current, for the length of a scope. It turns points of the cursor into those of the picture.
class View_c {
public:
    explicit View_c(const acmd_cursor_t& cursor) : isDrawing(cursor.world >= firstDrawingView), world(cursor.worldName.c_str()) {
        if (isDrawing)
            drawing.emplace(cursor.world);
        else
            wrld_get_view_record(cursor.world, record);
    }

    // isDrawing is tested before the optional is dereferenced, because in a model view it stays
    // empty.
    explicit operator bool() const { return bool(world) && (!isDrawing || bool(*drawing)); }
    bool IsDrawing() const { return isDrawing; }
    Vector_c operator()(const Vector_c& p) const {
        if (isDrawing) return drawings::Drawings_i::Get()->ProjectPoint(p);
        const Vector_c shown = geometry::TransformPoint(record.display_system.toLocal, p);
        return {shown.x, shown.y, 0};
    }
    std::vector<Vector_c> operator()(const std::vector<Vector_c>& points) const {
        std::vector<Vector_c> shown;
        for (const Vector_c& p : points) shown.push_back((*this)(p));
        return shown;
    }

    // The other two corners of a rectangle in the plane of a model view that may be turned.
    std::vector<Vector_c> Rectangle(const Vector_c& a, const Vector_c& b) const {
        // Sides parallel to the view's axes can only be built in its own system; in a turned view,
        // global x and y would give another box.
        const Vector_c p = geometry::TransformPoint(record.view_system.toLocal, a),
                       q = geometry::TransformPoint(record.view_system.toLocal, b);
        std::vector<Vector_c> corners;
        // Local corners (0, 0) and (4, 2) give (0, 0), (4, 0), (4, 2), (0, 2) and again (0, 0),
        // which closes the outline.
        for (const auto& [x, y] : {std::pair(p.x, p.y), std::pair(q.x, p.y), std::pair(q.x, q.y), std::pair(p.x, q.y), std::pair(p.x, p.y)})
            corners.push_back((*this)(geometry::TransformPoint(record.view_system.toGlobal, {x, y, 0})));
        return corners;
    }

private:
    bool isDrawing;
    kitWorldScope_c world;
    std::optional<drawings::ViewScope> drawing;
    applView_t record;
};

void drawLine(const Vector_c& a, const Vector_c& b) {
    kit_dxg_move_world(a.x, a.y);
    kit_dxg_line_world(b.x, b.y);
}

void drawPath(const std::vector<Vector_c>& points) {
    for (size_t i = 0; i < points.size(); ++i) (i ? kit_dxg_line_world : kit_dxg_move_world)(points[i].x, points[i].y);
}

void drawSymbol(int symbol, const Vector_c& p, double size) {
    kit_dxg_setsymbollibrary("bramix");
    kit_dxg_symbol_world(symbol, p.x, p.y, 0, size, size, 0, 0);
}

// --- The shape

void drawRubberBand(const std::vector<Vector_c>& points) {
    if (IsSnapModeActive()) {
        // The cross goes through the last point, the snapped one. The list may not be empty here,
        // which holds because acmd_draw_cursor adds that point first.
        constexpr double arm = 100000;
        const Vector_c& p = points.back();
        drawLine({p.x - arm, p.y}, {p.x + arm, p.y});
        drawLine({p.x, p.y - arm}, {p.x, p.y + arm});
    }
    drawPath(points);
}

// True means the kind is dealt with, even if nothing was drawn; false makes the caller draw the
// rubber band.
bool acmd_draw_cursor_kind(const std::string& kind, const View_c& view, int world, const std::vector<Vector_c>& points, double pixelSize) {
    // Gives what stands before the ending: "x_dimension" gives "x". A kind that is the bare ending
    // counts as no match.
    const auto endsWith = [&](std::string_view ending) {
        return kind.ends_with(ending) ? kind.substr(0, kind.size() - ending.size()) : "";
    };
    if (kind == "hardware_cursor") return true;
    if (const std::string type = endsWith("_dimension"); !type.empty()) {
        drawings::Drawings_i::Get()->PreviewDimension(type.c_str(), points);
        return true;
    }
    if (kind == "projected_rubber_box") {
        if (points.size() > 1) drawPath(view.Rectangle(points[0], points[1]));
        return true;
    }
    if (kind == "set_ucs_origin_cursor") {
        model::Model_i::Get()->SetUcsCursor(world, points.back());
        return true;
    }
    if (kind == "set_ucs_by_two_points_cursor") {
        model::Model_i::Get()->SetUcsTwoPointCursor(world, points.back());
        return true;
    }
    // No return here: the text is added to the shape or rubber band that follows. It needs one
    // pick and the snapped point, hence two.
    if (const std::string type = endsWith("_measure"); !type.empty() && points.size() == 2)
        cmdShowMeasureText(type.c_str(), points[0], points[1], world);
    return curDrawShape(kind, view(points), pixelSize);
}

// --- Where the next pick snaps

void acmd_draw_snap_symbol(uint32_t hit, const Vector_c& p, bool isDrawing, double pixelSize) {
    constexpr int onGrid = 71;
    // The first row whose bit is set and that has a sign wins, so the order of snapKinds is the
    // priority. The grid counts only when no row fits; 0 means no sign.
    const auto signOf = [](uint32_t kinds) {
        const auto kind = std::ranges::find_if(snapKinds, [&](const snapKind_t& k) { return kinds & k.bit && k.sign; });
        return kind != std::end(snapKinds) ? kind->sign : kinds & GR_HIT_GRID ? onGrid : 0;
    };
    std::vector<int> signs{signOf(hit)};
    if (hit & GR_HIT_POINT) signs = {signOf(GR_HIT_END), signOf(GR_HIT_INTERSECTION)};
    if (!signs[0] || (hit & GR_HIT_FREE && isDrawing)) return;
    const bool isReference = hit & GR_HIT_REFERENCE;
    if (isReference) kit_dxg_setlinewidth(2);
    ziv_g_setxorcol(hit & GR_HIT_COMPONENT ? 3 : 6);
    // Sizes are in pixels: at 0.5 units per pixel an ordinary sign gets 3.5 units and one at a
    // reference point 5.
    for (const int sign : signs) drawSymbol(sign, p, (isReference ? 10 : 7) * pixelSize);
    kit_dxg_setlinewidth(1);
    ziv_g_setxorcol(7);
}

void acmd_draw_snap_line(const Vector_c& start, const Vector_c& end, double pixelSize) {
    ziv_g_setxorcol(3);
    kit_dxg_setlinetype(2);
    drawLine(start, end);
    kit_dxg_setlinetype(1);
    drawSymbol(1, end, 2 * selt_get_pick_tolerance() * pixelSize);
    ziv_g_setxorcol(7);
}

bool isDirectionLocked() {
    dia_snap_numeric_values_t typed;
    diaNumericSnapGetValues(&typed);
    // std::remainder gives the signed distance to the nearest multiple of 45: 89.995 gives -0.005
    // and passes, 30 gives -15 and fails.
    return typed.lock_ortho || (typed.lock_semi_ortho && std::abs(std::remainder(typed.xy_angle, 45)) < 0.01);
}

void drawSnap(const acmd_cursor_t& cursor, const View_c& view, double pixelSize) {
    const bool isWanted = IsSnapModeActive() || (view.IsDrawing() && !cursor.isPlain);  // 3-D views mark the place by themselves
    if (!isWanted || !IsSnapSymbolDisplayOn()) return;
    const Vector_c at = view(cursor.snap.point);
    acmd_draw_snap_symbol(cursor.snap.HitType, at, view.IsDrawing(), pixelSize);
    Vector_c last;
    if (acmd_stack_get_last_pick(last) && (cursor.snap.HitType & GR_HIT_PERPENDICULAR || isDirectionLocked()))
        acmd_draw_snap_line(view(last), at, pixelSize);
}

}  // namespace

dxksegment_s* acmd_draw_cursor(const acmd_cursor_t& cursor) {
    // Has to live until the drawing is done, as it keeps the view current.
    const View_c view(cursor);
    if (!view) return nullptr;
    constexpr int topmost = 1000, notAnObject = -1;
    dxksegment_s* picture = kit_dxs_beginsegment(topmost, notAnObject, 0);
    if (!picture) return nullptr;
    dxs_setsegmentdetectability(picture, 0);
    kit_dxg_setlinewidth(1);
    kit_dxg_setlinetype(1);
    ziv_w_setdispf(2);  // exclusive-or: it is seen on every background
    ziv_g_setxorcol(7);

    const double pixelSize = selt_get_workarea_pixel_size(cursor.workarea.c_str());
    std::vector<Vector_c> points = cursor.points;
    points.push_back(cursor.snap.point);
    const std::string kind = cursor.isPlain ? "" : acmd_cursor_kind(acmd_stack_get_command_name());
    // Changes only the shape; the snap sign still stands at cursor.snap.point.
    if (kind == "drawing_cut_cursor" && points.size() == 2) points[1] = gr_square_cut_end(points[0], points[1], cursor.world);
    if (!acmd_draw_cursor_kind(kind, view, cursor.world, points, pixelSize)) drawRubberBand(view(points));
    drawSnap(cursor, view, pixelSize);

    // Read once, with the first cursor drawn; changing the option later has no effect in this run.
    static const bool hasToleranceCircle = optOptions_c::Get().GetBool("QZ_DRAW_TOLERANCE_CIRCLE");
    if (hasToleranceCircle) {
        Vector_c pointer{acmd_get_cursor_x(), acmd_get_cursor_y(), 0};
        // The circle goes around the pointer itself, not the snapped point.
        if (view.IsDrawing()) pointer = drawings::Drawings_i::Get()->SheetToGroup(pointer);
        drawSymbol(0, pointer, selt_get_pick_tolerance() * pixelSize);
    }
    ziv_w_setdispf(0);
    kit_dxs_endsegment();
    return picture;
}
