/*
 * Writes plates and the holes in them as SDNF text. Plate and Hole both go through Geometry, where
 * findPlate or findOpening reduces the part to a Plate_s: an outline, a normal and two faces along
 * it. Geometry then prints plain corners or, for version 3, both faces with their arc flags. Bolt
 * holes take the same road, as sdnfBoltHoles turns them into small rounded plates that isCircle
 * and withArcs can work on. A part without a usable outline gives an empty string and takes no
 * number.
 */
#include <algorithm>
#include <numeric>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "exchange/api/parameters.h"
#include "exchange/sdnf/sdnf_writer.h"
#include "fundora/text.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "voluma/query_interface.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;
using tools::FormatText;

namespace {

constexpr int digits = 6, rounding = 2, hollowRounding = 3;

// The three points of an arc carry the flags 2, 2, 1, so the last one starts a straight edge again
// unless another arc begins there.
struct Vertex_s {
    Vector_c p;
    int flag = 1;  // 2: an arc goes on to the next one
};

struct Plate_s {
    std::vector<Vertex_s> outline;  // in the plane through the corners that the plate was made from
    Vector_c normal;
    // Both are measured from the plane of the outline, so to - from is the thickness.
    double from = 0, to = 0;  // its faces along the normal
    double reference = 0;     // the face that lies at those corners, or the middle
    int arcFlag = 0;
    double radius = 0;  // arc flag 2: of the circle about the only vertex
};

// Four corners make a circle if they form a square and each is rounded by half its side, as the
// quarter arcs then meet. A side of 200 needs x = 100 and a diagonal of 282.84; the diagonal rules
// out a slanted rhombus, whose sides are equal too.
bool isCircle(const std::vector<db_corner_s>& corners) {
    if (corners.size() != 4) return false;
    const double side = Distance(corners[0].p, corners[1].p);
    for (size_t i = 0; i < 4; ++i) {
        const db_corner_s& corner = corners[i];
        if (corner.chamfer != rounding || std::abs(corner.x - side / 2) > 0.001) return false;
        if (std::abs(Distance(corner.p, corners[(i + 1) % 4].p) - side) > 0.001) return false;
    }
    return side > 0.001 && std::abs(Distance(corners[0].p, corners[2].p) - side * std::sqrt(2)) < 0.001;
}

// One corner with some other chamfer is enough to fail, and so is a contour without rounding;
// findPlate then takes the contour from the model instead.
bool isOnlyRounded(const std::vector<db_corner_s>& corners) {
    const auto isRounded = [](const db_corner_s& corner) { return corner.chamfer == rounding || corner.chamfer == hollowRounding; };
    return std::ranges::any_of(corners, isRounded) &&
           std::ranges::all_of(corners, [&](const db_corner_s& corner) { return !corner.chamfer || isRounded(corner); });
}

// How far its rounding reaches along both edges; 0: it stays as it is.
double legOf(const std::vector<db_corner_s>& corners, size_t i) {
    const size_t n = corners.size();
    const Vector_c back = Normalised(corners[(i + n - 1) % n].p - corners[i].p), on = Normalised(corners[(i + 1) % n].p - corners[i].p);
    // Half the sum and half the difference of two unit vectors have the cosine and sine of half
    // the angle between them as lengths. The cosine vanishes where the edges run straight on, the
    // sine where they fold back, and neither corner can be rounded.
    const double cosine = geometry::Length(back + on) / 2, sine = Distance(back, on) / 2;  // of half its angle
    if (!corners[i].chamfer || corners[i].x <= 0 || cosine < 0.001 || sine < 0.001) return 0;
    // An arc of radius r touches the edges at r / tan(half angle): 10 at a right angle for r = 10,
    // but 17.32 at 60 degrees. A hollow one is drawn about the corner, so it reaches just its
    // radius.
    return corners[i].chamfer == hollowRounding ? corners[i].x : corners[i].x * cosine / sine;
}

// By how much the plate has it smaller, as neighbours share their edge.
double reductionOf(const std::vector<db_corner_s>& corners, size_t i) {
    const size_t n = corners.size();
    double factor = 1;
    for (const size_t other : {(i + n - 1) % n, (i + 1) % n}) {
        const double both = legOf(corners, i) + legOf(corners, other), edge = Distance(corners[i].p, corners[other].p);
        // Legs of 80 and 40 on an edge of 100 give 100 / 120 = 0.833, so they shrink to 66.7 and
        // 33.3. The tighter of the two edges decides, and thus the legs on an edge never overlap.
        if (both > edge) factor = std::min(factor, edge / both);
    }
    return factor;
}

// A rounded corner becomes three points of its arc.
std::vector<Vertex_s> withArcs(const std::vector<db_corner_s>& corners) {
    std::vector<Vertex_s> outline;
    const auto add = [&](const Vector_c& p, int flag) {
        // Two arcs that meet on an edge share a point there. It is kept once, with the higher
        // flag, because the end of the first arc (1) is also the start of the next (2).
        if (outline.empty() || Distance(outline.back().p, p) > 0.001)
            outline.push_back({p, flag});
        else
            outline.back().flag = std::max(outline.back().flag, flag);
    };
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c& corner = corners[i].p;
        const Vector_c back = Normalised(corners[(i + corners.size() - 1) % corners.size()].p - corner);
        const Vector_c on = Normalised(corners[(i + 1) % corners.size()].p - corner), inward = Normalised(back + on);
        const double factor = reductionOf(corners, i), toTangent = legOf(corners, i) * factor, radius = corners[i].x * factor;
        if (toTangent <= 0) {
            add(corner, 1);
            continue;
        }
        const bool isHollow = corners[i].chamfer == hollowRounding;  // which is drawn about the corner itself
        add(corner + back * toTangent, 2);
        // The arc's centre lies hypot(leg, radius) from the corner, and its nearest point one
        // radius closer: 14.14 - 10 = 4.14 at a right angle with radius 10. A hollow arc has its
        // middle one radius from the corner.
        add(corner + inward * (isHollow ? radius : std::hypot(toTangent, radius) - radius), 2);
        add(corner + on * toTangent, 1);
    }
    // The outline is closed, so the last arc may end where the first begins. The first point
    // stays, since its flag tells what follows it.
    if (outline.size() > 1 && Distance(outline.front().p, outline.back().p) <= 0.001) outline.pop_back();
    return outline;
}

bool findPlate(const db_part_s& part, Plate_s& plate) {
    if (!model::objects::isPlate(part)) {  // a beam of plate profile: the section lengthwise through its middle
        model::objects::PartAxes_s axes;
        if (!model::objects::PlacePart(part, axes)) return false;
        // Three points fix the cutting plane; 1000 only keeps them well apart.
        const Vector_c plane[] = {axes.frame.start, axes.frame.start + axes.frame.x * 1000, axes.frame.start + axes.frame.y * 1000};
        const solids::Section_s section = models().IntersectPlane(part.id, plane);
        if (section.polygons.empty() || section.polygons[0].loops.empty()) return false;
        for (const Vector_c& p : section.polygons[0].loops[0].points) plate.outline.push_back({p});
        plate.normal = axes.frame.z;
        plate.from = -axes.width / 2;
        plate.to = axes.width / 2;
        return plate.outline.size() > 2;
    }
    model::objects::PlateFrame_s frame;
    if (!model::objects::PlacePlate(part, frame)) return false;
    plate.normal = frame.normal;
    plate.from = frame.from;
    plate.to = frame.to;
    // A depth of 1 picks the from face and 2 the to face. Only the form without arcs in Geometry
    // uses this.
    plate.reference = part.place.depth == 1 ? frame.from : part.place.depth == 2 ? frame.to : (frame.from + frame.to) / 2;
    if (isCircle(part.contour)) {
        plate.arcFlag = 2;
        plate.radius = part.contour[0].x;
        plate.outline = {{(part.contour[0].p + part.contour[2].p) / 2}};
    } else if (isOnlyRounded(part.contour)) {
        plate.arcFlag = 1;
        plate.outline = withArcs(part.contour);
    } else {
        for (const db_corner_s& corner : models().GetContour(part.id, true)) plate.outline.push_back({corner.p});
    }
    return !plate.outline.empty();
}

// What a straight bar cuts out of a plate: its section, along its line.
bool findOpening(const db_part_s& bar, Plate_s& opening) {
    model::objects::PartAxes_s axes;
    if (model::objects::isItem(bar) || model::objects::isPolybeam(bar) || bar.radius != 0 || !model::objects::PlacePart(bar, axes))
        return false;
    const auto& [start, end, x, y, z] = axes.frame;
    // Cut at half length, so that from and to lie evenly about the outline's plane.
    const Vector_c middle = (start + end) / 2, plane[] = {middle, middle + y * 1000, middle + z * 1000};
    const solids::Section_s section = models().IntersectPlane(bar.id, plane);
    if (section.polygons.size() != 1 || section.polygons[0].loops.size() != 1) return false;
    const std::vector<Vector_c>& points = section.polygons[0].loops[0].points;
    opening.normal = x;
    opening.from = -Distance(start, end) / 2;
    opening.to = -opening.from;
    const Vector_c centre = std::accumulate(points.begin(), points.end(), Vector_c()) / double(points.size());
    const auto [least, most] = std::ranges::minmax(points, {}, [&](const Vector_c& p) { return Distance(p, centre); });
    // The corners of a rectangle are equally far from its centre too, so a circle must also have
    // at least eight points.
    if (points.size() > 7 && Distance(most, centre) - Distance(least, centre) < 0.01) {
        opening.arcFlag = 2;
        opening.radius = Distance(most, centre);
        opening.outline = {{centre}};
    } else {
        for (const Vector_c& p : points) opening.outline.push_back({p});
    }
    return points.size() > 2;
}

std::string vertexLine(const Vector_c& p, const std::string& last) { return sdnfNumbers({p.x, p.y, p.z}, digits) + last + "\n"; }

// A circle is one line with its centre and radius. Any other outline repeats its first vertex with
// flag 0 to close it.
std::string face(const Plate_s& plate, const Vector_c& shift) {
    std::string text;
    if (plate.arcFlag == 2) return vertexLine(plate.outline[0].p + shift, " " + sdnfNumbers({plate.radius}, digits));
    for (const auto& [p, flag] : plate.outline) text += vertexLine(p + shift, " " + std::to_string(flag));
    return text + vertexLine(plate.outline[0].p + shift, " 0");
}

}  // namespace

std::string SdnfWriter_c::Geometry(const db_part_s& part, const std::string& mark, bool isHole) const {
    Plate_s plate;
    if (!(isHole && !model::objects::isPlate(part) ? findOpening(part, plate) : findPlate(part, plate))) return {};
    const std::string thickness = sdnfNumbers({plate.to - plate.from}, digits), material = Converted(part.material, materials);
    if (!isVersion3) {
        std::vector<Vector_c> corners;
        for (const db_corner_s& corner : part.contour) corners.push_back(corner.p);
        // The corners as modelled come first, without their chamfers; the outline serves only for
        // a part that has none.
        if (corners.empty())
            for (const Vertex_s& vertex : plate.outline) corners.push_back(vertex.p);
        // The area vector follows the turning sense of the corners. If it points against the
        // normal, reversing them makes both agree.
        if (Dot(geometry::AreaVector(corners), plate.normal) < 0)
            std::ranges::reverse(corners);  // what lies in front is told by the way they turn
        std::string text = mark + " " + material + " " + thickness + FormatText(" %zu\n", corners.size());
        for (const Vector_c& corner : corners) text += vertexLine(corner + origin + plate.normal * plate.reference, "");
        return text;
    }
    // -1 marks a circle; otherwise the closing vertex counts as well, so a plain rectangle has 5.
    const int count = plate.arcFlag == 2 ? -1 : int(plate.outline.size()) + 1;
    const double offset = considersOffsets && model::objects::isPlate(part) ? part.place.depthOffset : 0;
    const std::string line = isHole ? FormatText("%d ", plate.arcFlag) + thickness + FormatText(" %d\n", count)
                                    : mark + " " + material + " " + thickness + FormatText(" %d ", count) + sdnfNumbers({offset}, digits) +
                                          FormatText(" %d\n", plate.arcFlag);
    return line + face(plate, origin + plate.normal * plate.from) + (plate.arcFlag == 2 ? "" : "\n") +
           face(plate, origin + plate.normal * plate.to);
}

// The number is taken only once there is geometry, so a part that fails changes neither lastNumber
// nor counter.
std::string SdnfWriter_c::Plate(const db_part_s& part) {
    const std::string geometry = Geometry(part, sdnfQuoted(PieceMark(part.id)), false);
    if (geometry.empty()) return {};
    const int number = lastNumber = MemberNumber(part.id);
    const int position = !model::objects::isPlate(part) ? 0 : part.place.depth == 1 ? -1 : part.place.depth == 2 ? 1 : 0;
    std::string text =
        FormatText("%d %d %d %d ", number, position, models().GetPhaseOfObject(part.id) - phaseOffset, Class(part)) + sdnfQuoted(part.name);
    text += (isVersion3 ? " " + std::to_string(Revision("revision_number", part.id)) : "") + "\n" + geometry;
    if (isVersion3) text += Identifiers(part, number) + "0 0 0\n0 0 " + sdnfNumbers({0}, digits) + " 0 0\n0 0 0 0 0 0\n";
    // Goes on from the number just used and away from zero: 7 leads to 8, -7 to -8.
    counter = number < 0 ? number - 1 : number + 1;
    return text;
}

// Gives one body per bolt that goes squarely through the plate within its contour. Studs, slanting
// bolts and groups without a record or a hole are left out. The bodies are made only for export,
// with the plate's id in part.
std::vector<db_part_s> sdnfBoltHoles(const db_part_s& plate) {
    std::vector<db_part_s> holes;
    Plate_s form;
    const std::vector<int> groups = models().GetBolts(plate.id);
    if (groups.empty() || !findPlate(plate, form)) return holes;
    std::vector<Vector_c> corners;
    for (const db_corner_s& corner : plate.contour) corners.push_back(corner.p);
    if (corners.empty())
        for (const Vertex_s& vertex : form.outline) corners.push_back(vertex.p);
    // The first edge is x and the normal is z, so IsInPlan can compare points by x and y alone.
    const geoTransformation_t inPlate = geometry::CoordinateSystem(corners[0], Normalised(corners[1] - corners[0]),
                                                                   geometry::Cross(form.normal, Normalised(corners[1] - corners[0])));
    for (Vector_c& corner : corners) corner = geometry::TransformPoint(inPlate.toLocal, corner);

    db_part_s body;  // as thick as the plate, about its middle
    constexpr int contourPlate = 2;
    body.kind = contourPlate;
    body.part = plate.id;
    body.profile = qz_get_option_string("QZ_PLATE_NAME") + qz_format_plate_thickness(form.to - form.from);
    body.material = plate.material;
    body.up = form.normal;
    for (const int id : groups) {
        model::Hole_s hole;
        db_bolt_s bolts;
        if (!models().ReadObjectRecord(id, DB_SCREW, bolts) || !models().GetHole(id, plate.id, hole)) continue;
        const geoMatrix4x3_t system = model::objects::BoltSystem(bolts).toGlobal;
        const Vector_c axis = geometry::TransformDirection(system, {0, 0, 1});
        constexpr double square = 0.9999;  // a slanting hole has other edges on both faces
        const bool isStud = ::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolts.standard);
        // 0.9999 allows a tilt of about 0.8 degrees; the absolute value accepts bolts from either
        // side.
        if (isStud || std::abs(Dot(axis, form.normal)) < square) continue;
        constexpr int oversized = 1;
        double along = hole.slotted ? bolts.slotX : 0, across = hole.slotted ? bolts.slotY : 0;
        // An oversized hole stays round: its extra size goes into the diameter and must not
        // stretch it as well.
        if (bolts.slotType == oversized) {
            hole.diameter += along;
            along = across = 0;
        }
        if (models().AreSlotSizesSwapped(id, plate.id)) std::swap(along, across);
        // Half the size each way. A diameter of 22 with a slot of 30 gives 26 by 11, a rectangle
        // of 52 by 22; rounded by 11, its short sides become half circles. Without a slot it is a
        // square of 22, which isCircle accepts.
        const Vector_c x = geometry::TransformDirection(system, {1, 0, 0}) * ((hole.diameter + along) / 2);
        const Vector_c y = geometry::TransformDirection(system, {0, 1, 0}) * ((hole.diameter + across) / 2);
        for (const Vector_c& at : model::objects::BoltPoints(bolts)) {
            const Vector_c local = geometry::TransformPoint(inPlate.toLocal, at);
            // A group may reach beyond this plate, so bolts outside its corners make no hole here.
            if (!geometry::IsInPlan(local, corners)) continue;
            // The bolt point may lie at another height, so only its x and y count and the centre
            // goes halfway between the faces.
            const Vector_c centre = geometry::TransformPoint(inPlate.toGlobal, {local.x, local.y, (form.from + form.to) / 2});
            // Holes of one group share its id, and Hole asks MemberNumber with it.
            body.id = id;
            body.contour.clear();
            for (const Vector_c& p : {centre - x - y, centre + x - y, centre + x + y, centre - x + y}) {
                db_corner_s& corner = body.contour.emplace_back();
                corner.p = p;
                corner.chamfer = rounding;
                corner.x = hole.diameter / 2;
            }
            holes.push_back(body);
        }
    }
    return holes;
}

// The plate is given by the number it was written under. Holes have no mark, so Geometry gets an
// empty one, and a hole without geometry leaves the counter as it is.
std::string SdnfWriter_c::Hole(const db_part_s& hole, int plate) {
    const std::string geometry = Geometry(hole, {}, true);
    if (geometry.empty()) return {};
    const int number = MemberNumber(hole.id);
    ++counter;
    return FormatText("%d %d\n", number, plate) + geometry + "0 0 0 0\n0 0 0\n";
}
