/*
 * Creates construction lines and circles in the model, with the attributes that the dialog
 * defaults supply. A circle is handed over as its centre and two points on it, which also fix its
 * plane, so both ways to make one end in createCircle. Points that define no line or circle give 0
 * before the model is touched.
 */
#include "misc/construction/construction_objects.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/status_message.h"
#include "corpa/model/model.h"
#include "dialogs/views/construction_dialogs.h"
#include "geometry/current_system.h"
#include "geometry/geo_circle.h"
#include "geometry/vector_math.h"
#include "view/world/world_coordinates.h"

static int createCircle(const Vector_c& centre, const Vector_c& a, const Vector_c& b) {
    db_construction_s circle;
    diaGetConstructionCircleDefaults(circle);
    circle.p = {centre, a, b};
    return model::Model_i::Get()->CreateConstructionCircle(circle);
}

int cnst_create_construction_line(const Vector_c& start, const Vector_c& end) {
    if (geometry::Distance(start, end) < 0.01) {
        diaPrintStatusMessage(diaGetLabelText("albl_Line_Too_Short"), nullptr);
        return 0;
    }
    db_construction_s line;
    diaGetConstructionLineDefaults(line);
    line.p = {start, end, {}};
    return model::Model_i::Get()->CreateConstructionLine(line);
}

int cnst_create_construction_circle(const Vector_c& centre, const Vector_c& onCircle, int view) {
    const geometry::SystemScope system(geometry::Current());
    Vector_c points[] = {centre, onCircle};
    if (!wrld_points_to_view_coordinates(view, 2, points)) return 0;
    points[1].z = points[0].z;  // one of them may have been picked on an upper edge
    const Vector_c radius = points[1] - points[0];
    // A quarter turn of the radius in the plane of the view: (3, 4, 0) gives (-4, 3, 0), which is
    // as long and at right angles, so the two points are never opposite each other.
    return createCircle(points[0], points[1], points[0] + Vector_c{-radius.y, radius.x, 0});
}

int cnst_create_construction_circle_by_3_points(const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    Vector_c centre;
    if (!geo_arc_from_three_points(centre, a, b, c)) return 0;
    // The plane is told by the centre and two points that are not opposite each other.
    const auto sideways = [&](const Vector_c& p) { return geometry::Length(geometry::Cross(a - centre, p - centre)); };
    // The cross product is 0 for a point opposite a. On a radius of 10, with b at 180 degrees from
    // a and c at 90, b gives 0 and c gives 100, so c is taken.
    return createCircle(centre, a, sideways(b) < sideways(c) ? c : b);
}
