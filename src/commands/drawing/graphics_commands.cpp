// Lines, arcs, areas and patches in drawings, from picked points.

#include <string_view>

#include "base/kit/callback.h"
#include "commands/drawing/drawing_change.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/picks.h"
#include "geometry/geo_circle.h"
#include "geometry/vector_math.h"
#include "lineara/lineara.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Shows what a command has made; 0: it was refused.
bool show(int object, int view) {
    if (object) acmd_gr_refresh_view_object(object, view);
    return object;
}

// An optional pick that is missing falls back on a point that is there already, so the command
// goes on with coinciding points.
Vector_c pointOr(const Vector_c& other, const acmd_context_t* context, int input) {
    Vector_c point;
    return acmd_context_get_point(context, input, point) ? point : other;
}

// What is drawn around a part at the edge of a view begins outside of its frame, and belongs to it all the same: it would stay behind when
// the view grows. What goes around a whole view is of the sheet.
int viewUnder(int view, std::vector<Vector_c>& points) {
    // The points are rewritten in place, and only when the view returned differs from the one
    // passed in. So callers take both from this call before they draw.
    constexpr int sheet = 10;
    geometry::Extrema_c around;
    for (const Vector_c& p : points) around.Add(Vector_c{p.x, p.y, 0});
    // The middle of the box decides, not the first pick: a cloud from (90, 90) to (130, 120)
    // belongs to the view at (110, 105). Without points there is no middle, and the view stays.
    const Vector_c middle = (around.min + around.max) / 2;
    const int under = view == sheet && !points.empty() ? plana().GetViewAtPoint(middle.x, middle.y) : view;
    if (under == view) return view;
    const drFrame_s frame = plana().GetViewFrame(plana().GetIdentifierOfWorld(under));
    const Vector_c size{frame.width, frame.height, 0};
    // With both opposite corners inside the box, the whole frame is enclosed. A frame at (100,
    // 100) of 50 by 40 ends at (150, 140), so a cloud from (90, 90) to (160, 150) stays on the
    // sheet.
    if (around.Contains({frame.origin.x, frame.origin.y, 0}) && around.Contains(frame.origin + size)) return view;
    for (Vector_c& p : points) plana().ConvertPoint(sheet, under, p);
    return under;
}

int acmd_create_line(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c from = picks.Point(1), to = picks.Point(2);
    return acmd_gr_change(picks, [&] { return show(plana().CreateLine(view, from, to), view); });
}

enum Shape_e { OPEN, CLOSED };

// The view is that of the first pick. For a closed shape viewUnder may replace it and convert the
// points, so it runs before Create gets either. Fewer than two points are refused.
template <auto Create, Shape_e Shape>
int createThroughPoints(acmd_context_t* context) {
    Picks_c picks(context);
    int view = picks.View(1);
    std::vector<Vector_c> points = picks.Points(1);
    if (Shape == CLOSED) view = viewUnder(view, points);
    return acmd_gr_change(picks, [&] { return points.size() > 1 && show((plana().*Create)(view, points), view); });
}

int acmd_create_rectangle(acmd_context_t* context, void*, const char* parameter) {
    Picks_c picks(context);
    std::vector<Vector_c> corners{picks.Point(1)};
    corners.push_back(pointOr(corners[0], context, 2));
    const int view = viewUnder(picks.View(1), corners);
    return acmd_gr_change(picks, [&] { return show(plana().CreateRectangle(view, corners[0], corners[1], parameter), view); });
}

int acmd_create_arc(acmd_context_t* context, void*, const char* parameter) {
    const std::string_view how = parameter ? parameter : "";
    Picks_c picks(context);
    const int view = picks.View(1);
    Vector_c first = picks.Point(1), second = picks.Point(2), third = pointOr(first, context, 3);
    return acmd_gr_change(picks, [&] {
        if (how == "2pc") {
            // With "2pc" the third point is the centre. Ends on one ray from it leave no angle:
            // centre (0, 0) with (10, 0) and (20, 0) has cross product 0, dot product 200 and ends
            // 10 apart, and is refused. Coinciding ends pass this test.
            const Vector_c from = first - third, to = second - third;
            const bool isNoArc = geometry::Length(geometry::Cross(from, to)) < 1e-6 && geometry::Dot(from, to) > 0 &&
                                 geometry::Distance(first, second) > 1e-6;  // it would end where it begins
            return !isNoArc && show(plana().CreateArc(view, first, second, third), view);
        }
        Vector_c centre;
        // With "3p" all three points lie on the arc. The orienting supplies the centre and may
        // swap first and third, so it has to come before CreateArc. Any other parameter, or none,
        // is refused.
        return how == "3p" && acmd_orient_arc_points(centre, first, second, third) &&
               show(plana().CreateArc(view, third, first, centre), view);  // the library draws arcs the other way round
    });
}

int acmd_create_circle(acmd_context_t* context, void*, const char* parameter) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c first = picks.Point(1), second = pointOr(first, context, 2), third = pointOr(first, context, 3);
    return acmd_gr_change(picks, [&] {
        // Without "3p" the first point is the centre and the second lies on the circle. With it
        // the centre is worked out, but the second still lies on the circle and gives the size.
        Vector_c centre = first;
        if (std::string_view(parameter ? parameter : "") == "3p" && !geo_arc_from_three_points(centre, first, second, third)) return false;
        return show(plana().CreateCircle(view, centre, second), view);
    });
}

// Patches cover what lies under them.
bool isMade(const std::unique_ptr<drObject_c>& patch) { return patch && patch->IsValid(); }

// The sheet lies below its views. So what begins beside them, but reaches over one with its dimensions and marks, belongs to that view.
int viewCovered(int view, std::vector<Vector_c>& points) {
    constexpr int sheet = 10;
    if (view != sheet) return view;
    constexpr double halfLine = 0.5;  // millimetres: a line that lies straight covers something, too
    geometry::Extrema_c patch;
    for (const Vector_c& p : points) patch.Add(Vector_c{p.x, p.y, 0});
    // A line from (10, 20) to (30, 20) has a box of height 0, which would fail the overlap test
    // below.
    patch.Grow(halfLine);
    double most = 0;
    for (const drViewport_s& other : plana().GetViewports()) {
        // The box is asked of the current segment group without naming a view, so this scope has
        // to last until it is read.
        const drawings::ViewScope scope(other.world);
        double x0, y0, x1, y1;
        if (other.world == sheet || !scope || dxw_getsegmentgroupbox(dxw_getcurrentsegmentgroup(), &x0, &y0, &x1, &y1) != 0) continue;
        const double width = std::min(patch.max.x, x1) - std::max(patch.min.x, x0),
                     height = std::min(patch.max.y, y1) - std::max(patch.min.y, y0);
        // The largest overlap wins, and the earlier view on a tie: 20 by 5 (100) beats 8 by 10
        // (80). Boxes that merely touch don't count.
        if (width <= 0 || height <= 0 || width * height <= most) continue;
        most = width * height;
        view = other.world;
    }
    if (view != sheet)
        for (Vector_c& p : points) plana().ConvertPoint(sheet, view, p);
    return view;
}

int acmdCreatePatch(acmd_context_t* context) {
    Picks_c picks(context);
    std::vector<Vector_c> corners{picks.Point(1), picks.Point(2)};
    const int view = viewCovered(picks.View(1), corners);
    return acmd_gr_change(picks, [&] { return isMade(plana().CreatePatch(view, corners[0], corners[1])); });
}

int acmdCreateLinePatch(acmd_context_t* context) {
    Picks_c picks(context);
    std::vector<Vector_c> ends{picks.Point(1), picks.Point(2)};
    const int world = viewCovered(picks.View(1), ends);
    return acmd_gr_change(picks, [&] {
        const auto view = plana().GetViewObject(0, world);
        // A line patch is made by the view object itself, so a view that isn't found counts as
        // refused.
        return view && isMade(view->CreateLinePatch(ends[0], ends[1]));
    });
}

}  // namespace

DA_CALLBACK(acmd_create_line);
DA_CALLBACK_AS(acmd_create_polyline, createThroughPoints<&drawings::Drawings_i::CreatePolyline, OPEN>);
DA_CALLBACK_AS(acmd_create_polygon, createThroughPoints<&drawings::Drawings_i::CreatePolygon, CLOSED>);
DA_CALLBACK_AS(acmd_create_cloud, createThroughPoints<&drawings::Drawings_i::CreateCloud, CLOSED>);
DA_CALLBACK(acmd_create_rectangle);
DA_CALLBACK(acmd_create_arc);
DA_CALLBACK(acmd_create_circle);
DA_CALLBACK(acmdCreatePatch);
DA_CALLBACK(acmdCreateLinePatch);
