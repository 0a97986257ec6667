/*
 * Draws the marks at the corners of polybeams and plates as polylines of the part's graphics
 * object. Both draw functions make the part's system current under a scope that puts the former
 * one back, read the contour in it and work out the marks from its points. Lines and rectangles
 * alike end in addPolyline, which needs that system still to be current when it turns the points
 * global. The length of a mark is a share of its edge, set by one user option.
 */
#include "view/dgl/chamfer_marks.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/scene/graphics_primitives.h"

namespace {

constexpr int arcPoint = 4;  // a corner that only tells how an arc runs

// A factor of 1 gives 0.15 of each edge, and a negative one counts as 0. Large factors are cut
// where the marks are made: 10 gives 1.5 here, which is drawn as the whole edge.
double markFraction() {  // of the edges that lead away from a corner
    return 0.15 * std::max(optOptions_c::Get().GetDouble("QZ_CHAMFER_DISPLAY_LENGTH_FACTOR"), 0.0);
}

void addPolyline(glObject_t& object, glPart_t part, std::vector<Vector_c> points, int material) {
    for (Vector_c& point : points) point = geometry::ToGlobal(models().ConvertPoint(object.Id, point));
    if (glAddPolylineToObject(object, part, points, GL_STYLE_SOLID)) glSetPartMaterial(object, part, material);
}

struct OutlinePoint_s {
    Vector_c at;
    int piece;  // the corner whose chamfer it belongs to
};

// Takes the contour twice, with plain corners and with chamfers worked in, and gives each point of
// the second the number of the nearest plain corner. On a tie the lower number wins.
std::vector<OutlinePoint_s> chamferedOutline(int plate) {  // counter-clockwise
    const std::vector<db_corner_s> corners = models().GetContour(plate, false);
    std::vector<OutlinePoint_s> outline;
    for (const db_corner_s& point : models().GetContour(plate, true)) {
        const auto nearest = std::ranges::min_element(corners, {}, [&](const db_corner_s& c) { return geometry::Distance(c.p, point.p); });
        outline.push_back({point.p, static_cast<int>(nearest - corners.begin()) + 1});
    }
    // The sum is twice the signed area, negative for a clockwise outline. The direction matters
    // because dglAddChamferRectangle takes the right-hand side of an edge as the outside. Each
    // point carries its piece number, so reversing keeps the two together.
    double area = 0;
    for (size_t i = 0; i < outline.size(); ++i) area += geometry::Cross(outline[i].at, outline[(i + 1) % outline.size()].at).z;
    if (area < 0) std::ranges::reverse(outline);
    return outline;
}

}  // namespace

bool dglDisplayChamfers() { return !optOptions_c::Get().GetBool("QZ_DO_NOT_DISPLAY_CHAMFERS"); }

void dglAddChamferLine(glObject_t& object, glPart_t part, Vector_c from, Vector_c to, double fraction, int material) {
    constexpr Vector_c aside{0, 1, 0};
    addPolyline(object, part, {from + aside, from + (to - from) * std::min(fraction, 1.0) + aside}, material);
}

void dglAddChamferRectangle(glObject_t& object, glPart_t part, Vector_c from, Vector_c to, double fraction, double width, bool flip,
                            int material) {
    // With flip the mark runs from a corner back to the one before it, against the outline.
    // Turning the direction round keeps the offset on the outer side: along (1, 0) it is (0, -1),
    // to the right.
    const Vector_c along = flip ? from - to : to - from;
    Vector_c aside{along.y, -along.x, 0};  // just outside the face
    // An edge with almost no length in x and y keeps its tiny offset, as normalising it would
    // divide by nearly nothing.
    if (geometry::Length(aside) >= 0.01) aside = geometry::Normalised(aside) * 0.2;
    Vector_c a = from + aside, b = a + (to - from) * std::min(fraction, 1.0);
    if (flip) std::swap(a, b);
    const double h = width / 2;
    // The first point comes again at the end to close the rectangle, which reaches half the width
    // to either side of the edge in z.
    addPolyline(object, part, {{a.x, a.y, a.z + h}, {a.x, a.y, a.z - h}, {b.x, b.y, b.z - h}, {b.x, b.y, b.z + h}, {a.x, a.y, a.z + h}},
                material);
}

void dglDrawPartChamferMarks(const db_part_s& polybeam, glObject_t& object, int material, int layerType) {
    const geometry::SystemScope restored(geometry::Current());
    if (!dglDisplayChamfers() || !models().MakeCurrent(polybeam.id)) return;
    const std::vector<db_corner_s> corners = models().GetContour(polybeam.id);
    const double fraction = markFraction();
    // The two end corners have only one leg and get no mark. Writing i + 1 < size also holds for
    // an empty contour, where size - 1 would wrap round.
    for (size_t i = 1; i + 1 < corners.size(); ++i) {
        if (corners[i].chamfer == arcPoint) continue;
        for (const size_t neighbour : {i - 1, i + 1})
            dglAddChamferLine(object, {static_cast<int>(i) + 1, 0, layerType}, corners[i].p, corners[neighbour].p, fraction, material);
    }
}

void dglDrawProfileChamferMarks(const db_part_s& plate, glObject_t& object, int material, int layerType) {
    const geometry::SystemScope restored(geometry::Current());
    if (!dglDisplayChamfers() || !models().MakeCurrent(plate.id)) return;
    double width = model::GetProfileSize(plate.profile).Thickness();
    std::vector<OutlinePoint_s> outline = chamferedOutline(plate.id);
    const double fraction = markFraction();
    if (model::objects::PlateFrame_s placed; model::objects::PlacePlate(plate, placed)) {  // which may lie on one side of its outline
        const Vector_c middle = geometry::ToLocal(placed.origin + placed.normal * ((placed.from + placed.to) / 2));
        geometry::Extrema_c around;
        for (const OutlinePoint_s& point : outline) around.Add(point.at);
        const double size = geometry::Distance(around.min, around.max), whole = width;
        // For an outline of 300 by 400 the size is 500. With a thickness of 2000 and a fraction of
        // 0.15 the marks become 75 wide, and room is 962.5.
        if (whole > size) width = size * std::min(fraction, 1.0);  // drawn as a section: its marks stay at its corners
        const double room = (whole - width) / 2;
        // Keeps the whole width of a mark within the thickness. Where the width was not reduced,
        // room is 0 and every point moves to the middle plane.
        for (OutlinePoint_s& point : outline) point.at.z = std::clamp(point.at.z, middle.z - room, middle.z + room);
    }
    for (size_t i = 0; i < outline.size(); ++i) {
        const OutlinePoint_s &point = outline[i], &before = outline[(i + outline.size() - 1) % outline.size()];
        const OutlinePoint_s& next = outline[(i + 1) % outline.size()];
        const glPart_t part{point.piece, 0, layerType};
        // A corner cut by a chamfer with two points gets three rectangles: one back from the first
        // point, one over the full chamfer face between them, and one onward from the second. The
        // test on the previous piece keeps the chamfer face from being marked twice.
        if (before.piece != point.piece) dglAddChamferRectangle(object, part, point.at, before.at, fraction, width, true, material);
        dglAddChamferRectangle(object, part, point.at, next.at, next.piece == point.piece ? 1 : fraction, width, false, material);
    }
}
