/*
 * Draws dimensions in 2-D views and tells measured values in the status line. Where it works from
 * points, it copies them into an array, has that converted in place to coordinates of the view and
 * hands it on; a failed conversion answers 0 and draws nothing. The values of angles and arcs are
 * told by functions of their own, which callers run once the drawing has succeeded.
 */
#include "commands/model/measure_workers.h"

#include <string>

#include "base/messages/message_status.h"
#include "commands/model/measure_text.h"
#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "misc/construction/help_dimensions.h"
#include "view/dgl/measures.h"
#include "view/world/current_world.h"
#include "view/world/world_coordinates.h"

int cmdMeasure(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place, int view) {
    const geometry::SystemScope system(geometry::Current());
    Vector_c p[] = {start, end, place};
    constexpr int colour = 10;
    return wrld_points_to_view_coordinates(view, 3, p) && drHelpDimension(kind, p[0], p[1], p[2], colour, true);
}

int cmdAngleMeasure(const Vector_c& centre, const Vector_c& from, const Vector_c& to, int view) {
    const geometry::SystemScope system(geometry::Current());
    Vector_c p[] = {centre, from, to};
    return wrld_points_to_view_display_coordinates(view, 3, p) && drHelpAngleDimension(p[0], p[1], p[2]);
}

int cmdArcMeasure(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length, int view) {
    const geometry::SystemScope system(geometry::Current());
    Vector_c p[] = {start, between, end};
    return wrld_points_to_view_display_coordinates(view, 3, p) && drMeasureArc(p[0], p[1], p[2], radius, length);
}

// The picks are ids here, not points: nothing is converted, but the view must become the current
// world first.
int cmdScrewMeasure(int bolts, int part, int view) { return wrld_set_current_world(view) && drBoltGroupDimensions(bolts, part); }

int cmdShowMeasureText(const char* kind, const Vector_c& start, const Vector_c& end, int view) {
    const geometry::SystemScope system(geometry::Current());
    Vector_c p[] = {start, end};
    double x, y, total;
    const std::string direction = kind ? kind : "";
    // total has no value until GetMeasure has succeeded, hence the early return.
    if (!wrld_points_to_view_coordinates(view, 2, p) || !model::Model_i::Get()->GetMeasure(direction, p[0], p[1], x, y, total)) return 0;
    // Without a kind the letter is a blank, otherwise the first one of the kind: "free" is told as
    // 'f'.
    return msgShowDimensionInfo(direction.empty() ? ' ' : direction[0], {total, p[0].x, p[0].y, p[0].z, p[1].x, p[1].y, p[1].z});
}

void cmdShowAngleMeasure(const Vector_c& centre, const Vector_c& from, const Vector_c& to) {
    const double degrees = dglAngleBetween(centre, from, to);
    // Tells the smaller of the two angles between the arms: 270 becomes 90, while 180 stays.
    msgShowAngleInfo(degrees > 180 ? 360 - degrees : degrees);
}

void cmdShowArcMeasure(double radius, double length) { msgShowArcDimensionInfo(radius, length); }
