// From the records of an SDNF file to parts. The global coordinate system is the current one between two parts.

#include <algorithm>

#include "ambra/attributes.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/store/store.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/api/sections.h"
#include "exchange/detailing/member_arc.h"
#include "exchange/sdnf/sdnf_reader.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/geo_relation.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;
using model::store::Db;

namespace {

constexpr int middle = 0, left = 1, right = 2, front = 1, behind = 2;  // position codes of parts
constexpr int top = 1, below = 3;
constexpr int rounding = 2, arcPoint = 4;  // chamfers of corners

bool isOneOf(int value, std::initializer_list<int> values) { return std::ranges::count(values, value); }
// The points 1 to 9 form a grid of three by three: 1 is right and front, 5 is the middle both
// ways, 9 is left and behind. Of the points at the centroid, 12 and 13 keep a side here and 11 and
// 14 keep one in depthCode(). Other numbers give the middle.
int planeCode(int cardinal) { return isOneOf(cardinal, {1, 4, 7, 12}) ? right : isOneOf(cardinal, {3, 6, 9, 13}) ? left : middle; }
int depthCode(int cardinal) { return isOneOf(cardinal, {1, 2, 3, 11}) ? front : isOneOf(cardinal, {7, 8, 9, 14}) ? behind : middle; }
// Exchanges 1 and 2 and keeps 0. It suits the codes for plane and depth, but not those for the
// rotation, which are 1 and 3.
int opposite(int code) { return code ? 3 - code : 0; }

// The axis must have unit length, as the part along it is taken off with a plain dot product. A
// wish that is zero or runs along the axis gives way to z and then to y; an axis cannot run along
// both.
Vector_c squareTo(const Vector_c& axis, const Vector_c& wish) {
    for (const Vector_c& candidate : {wish, Vector_c{0, 0, 1}, Vector_c{0, 1, 0}})
        if (const Vector_c across = candidate - axis * Dot(axis, candidate); Length(across) > 0.001) return Normalised(across);
    return {1, 0, 0};
}

struct Line_s {  // of one part: where it runs, and the axes in which it is placed
    Vector_c start, end, outward;
    Vector_c X() const { return Normalised(end - start); }
    // With `outward` of unit length and square to X(), the three form a right-handed system: for a
    // line along x with z outward, left is y.
    Vector_c Left() const { return Cross(outward, X()); }
};

geoTransformation_t systemOf(const Line_s& line) { return geometry::CoordinateSystem(line.start, line.X(), line.Left()); }

// Where a member is square `setback` away from one of its ends: the place, and x along the member there
geoTransformation_t cutAt(const SdnfRecord_s& member, const Line_s& line, bool isEnd, double setback) {
    // The ends are those of the record, not of `line`, which may have been swapped and shifted.
    const Vector_c& from = isEnd ? member.end : member.start;
    // A positive setback shortens the member at either end, so it counts backwards from the end.
    const double inwards = isEnd ? -setback : setback;
    if (!member.isArc) {
        const Vector_c at = from + Normalised(member.end - member.start) * inwards;
        return geometry::CoordinateSystem(at, line.X(), line.Left());
    }
    // On an arc the setback is a length along the curve: 100 at a radius of 5000 is an angle of
    // 0.02. The sign of the sweep tells which way leads from start to end.
    const double radius = Distance(from, member.centre), angle = inwards / radius * (member.sweep < 0 ? -1 : 1);
    const qzArc_s arc{member.centre, from, Normalised(member.arcNormal)};
    const Vector_c at = arc.At(angle), way = Normalised(Cross(arc.axis, at - arc.centre));
    return geometry::CoordinateSystem(at, way, Cross(way, arc.axis));
}

std::array<double, 3> endOffset(const Line_s& line, const Vector_c& v) {
    return {Dot(v, line.X()), Dot(v, line.Left()), Dot(v, line.outward)};
}

// For a shift of 10 to the left, a part in the plane `right` gets -10 and one in the middle or
// left gets +10.
void moveSection(const Line_s& line, const Vector_c& by, db_place_s& place) {  // offsets count away from the line on its side
    place.planeOffset += Dot(by, line.Left()) * (place.plane == right ? -1 : 1);
    place.depthOffset += Dot(by, line.outward) * (place.depth == behind ? -1 : 1);
}

// For a gap of 10 and a width of 100, `right` gives 110 and -100, `left` gives 0 and -210, and the
// middle gives -55 for both. The second part lies on the reversed line, where left is the other
// side, so equal values in the middle still put the two on opposite sides.
double twinOffset(int plane, bool isFirst, double gap, double width) {
    if (plane == right) return isFirst ? gap + width : -width;
    if (plane == left) return isFirst ? 0 : -(2 * width + gap);
    return -(gap + width) / 2;
}

}  // namespace

qz_part_attributes_t SdnfReader_c::Attributes() const {
    qz_part_attributes_t attributes;
    attributes.partSeries = record.series;
    attributes.name = record.type;
    attributes.number = std::to_string(record.identifier);
    attributes.material = record.grade;
    // With another type the attributes set so far are kept, but group, finish and phase stay
    // unset.
    if (type != 0 && type != 4) {
        logPrintf(1, "Unknown SDNF type: %d\n", type);
        return attributes;
    }
    const bool isForPlantDesign = type == 4;
    // For type 4 the status becomes the group and the group becomes the finish. The phase comes
    // from the status in both cases.
    attributes.group = isForPlantDesign ? record.status : record.group;
    if (isForPlantDesign) attributes.finish = std::to_string(record.group);  // else the file names none
    attributes.phase = phaseOffset + record.status;
    return attributes;
}

int SdnfReader_c::Refuse(const std::string& what) {
    // Counts the failure and returns 0, so a caller can end with it in one statement.
    Log("Error   ", what + " " + record.displayName + " '" + record.section + "' import failed");
    ++failed;
    return 0;
}

// --- Members

int SdnfReader_c::CreateMember() {
    // A single mirror makes the part run from end to start. Two mirrors leave its direction as it
    // is, but still count as mirrored for the sign of offsetZ.
    const bool isTurned = (record.mirrorX != 0) != (record.mirrorY != 0), isMirrored = record.mirrorX || record.mirrorY;
    const bool movesEnds = considersOffsets && !record.isArc;
    Vector_c startOffset, endOffsets;
    if (movesEnds) {
        startOffset = record.startOffset;
        endOffsets = record.endOffset;
        // Without the option the first offset stays with the start of the line, although the ends
        // themselves are swapped.
        if (isTurned && optOptions_c::Get().GetBool("QZ_SDNF_IMPORT_MIRROR_SWAP_OFFSETS")) std::swap(startOffset, endOffsets);
    }
    Line_s line{record.start, record.end, {}};
    if (isTurned) std::swap(line.start, line.end);
    line.start += startOffset;  // a part is turned as it lies without the offsets of its ends, which may make it slope
    line.end += endOffsets;
    line.outward = squareTo(line.X(), record.orientation);
    const Vector_c x = line.X();
    const Vector_c y = record.mirrorX ? -line.outward : line.outward, z = Cross(x, y);  // of the section

    const int cardinal = record.position;
    // A number out of range is reported and the import goes on; planeCode() and depthCode() then
    // give the middle.
    if (cardinal < 1 || cardinal > 14) {
        Log("Warning ", "Part " + record.displayName + " cardinal point " + std::to_string(cardinal) + " not supported");
        qz_joint_message(100153, msgPromptAndBell);
    }
    qzCentroid_s centroid;
    if (cardinal > 9 && cardinal < 15 && !qz_section_centroid(record.section, centroid)) {
        Log("Warning ", "Part " + record.displayName + " '" + record.section + "' COG calculation failed");
        qz_joint_message(100154, msgPromptAndBell);
    }
    // Point 10 lies at the centroid in both directions, 11 and 14 only along z, 12 and 13 only
    // along y. For the points 1 to 9 the vector is zero.
    const Vector_c toCentroid =
        z * (isOneOf(cardinal, {10, 11, 14}) ? centroid.z : 0) + y * (isOneOf(cardinal, {10, 12, 13}) ? centroid.y : 0);

    Vector_c offset;
    if (movesEnds) {  // it goes from the line into the place of the part
        // What is taken off the line here is added to the place of the part by moveSection(), so
        // the two must use the same vector.
        offset = z * (isMirrored ? -record.offsetZ : record.offsetZ) + y * record.offsetY;
        line.start -= offset;
        line.end -= offset;
    }

    qz_part_attributes_t attributes = Attributes();
    const double width = model::GetProfileSize(record.section).width;
    // Serves both parts of a twin. The offsets of the ends are passed in the order of the given
    // line, so the caller swaps them for the reversed one.
    const auto place = [&](const Line_s& at, const Vector_c& atStart, const Vector_c& atEnd, bool isFirst) {
        db_place_s result;
        const int plane = planeCode(cardinal);
        result.plane = record.mirrorX ? opposite(plane) : plane;
        // Mirrored in X, the section is placed with the opposite rotation code, so its sides and
        // its front and back change places too.
        result.depth = record.mirrorX ? opposite(depthCode(cardinal)) : depthCode(cardinal);
        result.rotation = record.mirrorX ? below : top;
        // Seen along a line that runs the other way, the same turn has the opposite sign. That
        // holds for a first part that is turned and for a second one that is not.
        result.rotationOffset = isTurned == isFirst ? -record.rotation : record.rotation;
        // These offsets were added to the line above, and their negatives go into the place, so
        // the two cancel.
        result.d1 = endOffset(at, -atStart);
        result.d2 = endOffset(at, -atEnd);
        if (record.twinGap) result.planeOffset = twinOffset(plane, isFirst, *record.twinGap, width) * (record.mirrorX && !plane ? -1 : 1);
        moveSection(at, offset - toCentroid, result);
        return result;
    };
    attributes.place = place(line, startOffset, endOffsets, true);

    int made = 0;
    {
        // ToLocal() gives points in the current system, so the scope has to be open before the
        // points are converted.
        const geometry::SystemScope own(systemOf(line));
        made = record.isArc ? CreateArc(attributes, line.start, line.end)
                            : qz_beam(attributes, record.section, geometry::ToLocal(line.start), geometry::ToLocal(line.end));
    }
    if (!made) return Refuse("Part");
    WriteAttributes(made, true);

    const auto fit = [&](int part) {
        for (const bool isEnd : {false, true}) {
            const double setback = isEnd ? record.endSetback : record.startSetback;
            // The cut is only noted here. FitEnds() searches the model for plates at this spot, so
            // it has to run after they are made. Setbacks up to 0.05 either way are left out.
            if (std::abs(setback) > 0.05) ends.push_back({part, cutAt(record, line, isEnd, setback)});
        }
    };
    fit(made);
    // An arc gets no second part, even if the record has a gap.
    if (!record.twinGap || record.isArc) return made;

    // The same line from the other end with the same outward side, so left and right change places
    // and the twins stand back to back.
    const Line_s back{line.end, line.start, line.outward};
    attributes.place = place(back, endOffsets, startOffset, false);
    int second = 0;
    {
        const geometry::SystemScope own(systemOf(back));
        second = qz_beam(attributes, record.section, geometry::ToLocal(back.start), geometry::ToLocal(back.end));
    }
    if (!second) {
        // The failure is logged and counted, but the first part stays and is returned.
        Refuse("Double Part");
        return made;
    }
    WriteAttributes(second, false);
    fit(second);
    return made;
}

void SdnfReader_c::FitEnds() {  // the file tells where an end is cut, but not how askew: along the plate that lies against it
    // The places in `ends` and the boxes searched below are in global coordinates.
    const geometry::SystemScope global{geoTransformation_t()};
    constexpr double mostAskew = 0.5, near = 2;
    for (const auto& [part, square] : ends) {
        const Vector_c x = geometry::TransformDirection(square.toGlobal, {1, 0, 0});
        Vector_c at = geometry::TransformPoint(square.toGlobal, {});
        const db_part_s& record = *Db().Get<db_part_s>(part);
        if (model::objects::PartAxes_s axes; record.contour.empty() && model::objects::PlacePart(record, axes))
            at = axes.frame.start + axes.frame.x * Dot(at - axes.frame.start, axes.frame.x);  // in the middle of its section
        geometry::Extrema_c around;
        around.Add(at);
        around.Grow(near);
        // Without a suitable plate the end is cut square to the member.
        Vector_c across = x;
        for (const int id : models().ObjectsInBox(around)) {
            const auto* const plate = id == part ? nullptr : Db().Get<db_part_s>(id);
            const std::vector<Vector_c> line = plate ? models().GetReferenceLine(id) : std::vector<Vector_c>();
            const Vector_c normal =
                line.empty() ? Vector_c() : model::objects::AcrossPlate(model::objects::ShapeOf(*plate, line.front(), line.back()));
            // For unit vectors, 0.5 means that the normal of the plate is less than 60 degrees off
            // the member. The normal is turned to point along x, and if several plates qualify the
            // last one found decides.
            if (std::abs(Dot(normal, x)) > mostAskew) across = normal * (Dot(normal, x) < 0 ? -1 : 1);
        }
        const Vector_c aside = squareTo(across, geometry::TransformDirection(square.toGlobal, {0, 1, 0}));
        const geometry::SystemScope own(geometry::CoordinateSystem(at, across, aside));
        qz_fitting(part, {0, 750, 0}, {0, -750, 0});
    }
}

int SdnfReader_c::CreateArc(const qz_part_attributes_t& attributes, const Vector_c& start, const Vector_c& end) {
    const auto refuse = [&](const char* why) {
        Log("Warning ", "Part " + record.displayName + " '" + record.section + "' " + why);
        return 0;
    };
    const Vector_c &centre = record.centre, n = Normalised(record.arcNormal), toStart = record.start - centre, toEnd = record.end - centre;
    const double radius = Length(toStart);
    // The centre is accepted if both ends are equally far from it within 0.1; the distance of the
    // start then serves as the radius.
    if (std::abs(Length(toEnd) - radius) >= 0.1) return refuse("A center of arc has illegal value");
    if (Length(record.arcNormal) < 0.01) return refuse("An arc plane normal vector can not be created");
    const Vector_c x = Normalised(toStart), side = Cross(n, x);
    // The point halfway along the arc: with a radius of 1000, a sweep of 90 degrees and the start
    // along x, it lies at about 707 and 707 from the centre. It stays the same when the caller has
    // swapped the two ends.
    const Vector_c half = (x * std::cos(record.sweep / 2) + side * std::sin(record.sweep / 2)) * radius;
    // The halfway point must be at the same angle from both ends, which fails if the normal or the
    // sweep does not lead to the end. The negated comparison also refuses a result that is not a
    // number.
    if (!(std::abs(geo_angle_between_clamped(half, toStart) - geo_angle_between_clamped(half, toEnd)) < 0.1))
        return refuse("An arc plane normal vector has illegal direction");
    const Vector_c points[] = {geometry::ToLocal(start), geometry::ToLocal(centre + half), geometry::ToLocal(end)};
    const int made = qz_polybeam(attributes, record.section, points);
    // The middle point is the second vertex, counted from 1, and becomes a point on the arc
    // instead of a kink.
    if (made) qz_chamfer_vertex(made, 2, arcPoint, 0, 0, points);
    return made;
}

void SdnfReader_c::WriteAttributes(int part, bool isFirst) {
    for (const int end : {0, 1})
        if (const auto code = connectionCodes[end].find(record.number); code != connectionCodes[end].end())
            qz_set_attribute_string(end ? "CONN_CODE_END2" : "CONN_CODE_END1", part, code->second);
    if (markKind) qz_set_attribute_string("UNIVERSAL_ID", part, record.displayName);
    // In version 3 a number is stored only above 100000; for other versions the setting decides.
    // CreatePlate() follows the same rule.
    if (isVersion3 ? record.number > 100000 : storesNumbers)
        qz_set_attribute_string("SDNF_MEMBER_NUMBER", part, std::to_string(record.number));
    if (!markAttribute.empty()) qz_set_attribute_string(markAttribute, part, record.mark);
    qz_set_attribute_int("SDNF_CARDINAL_POINT", part, record.position);
    qz_set_attribute_int("SDNF_MIRROR_X", part, record.mirrorX);
    qz_set_attribute_int("SDNF_MIRROR_Y", part, record.mirrorY);
    // The second part of a twin gets just the attributes above; revision, connections and
    // extensions go to the first.
    if (!isFirst) return;
    qz_set_attribute_int("REVISION_NUMBER", part, record.revision);
    if (!record.isArc) qz_set_attribute_int("SDNF_FABRICATORNOTE", part, record.fabricatorNote);
    if (isVersion3)
        for (const int end : {0, 1}) {
            // The first four codes belong to the start and the next four to the end.
            const int* const codes = record.connections + 4 * end;
            const std::string number = std::to_string(end + 1);
            qz_set_attribute_string("CONNECTION_AT_END_" + number, part,
                                    tools::FormatText("%d %d %d %d", codes[0], codes[1], codes[2], codes[3]));
            // The attribute is read back from the part, so this must come after the codes from
            // connectionCodes are written: those win, and the first code of the record fills in
            // when there is none.
            if (qzTextParameter("CONN_CODE_END" + number, part).empty())
                qz_set_attribute_string("CONN_CODE_END" + number, part, std::to_string(codes[0]));
        }
    WriteExtensions(part);
}

void SdnfReader_c::WriteExtensions(int part) {
    for (const auto& [name, type, value] : record.extensions) {
        const std::string word = tools::AsciiUpper(type);
        // Text comes first: a name that the environment finds as a string is written as text even
        // if the file calls it INT. Unreadable numbers become 0, and extensions of other types are
        // skipped.
        if (word.starts_with("STRING") || (environment::Attributes() && environment::Attributes()->SelectString(name).found))
            qz_set_attribute_string(name, part, value);
        else if (word.starts_with("INT"))
            qz_set_attribute_int(name, part, std::atoi(value.c_str()));
        else if (word.starts_with("FLOAT"))
            qz_set_attribute_double(name, part, tools::ReadNumber(value).value_or(0));
    }
}

// --- Plates and holes

namespace {

// With `rounding`, p is the sharp corner where the two tangents meet and the radius applies. With
// `arcPoint`, p lies on the curve itself and the radius stays 0.
struct Corner_s {
    Vector_c p;
    int chamfer = 0;
    double radius = 0;
};

// Three points of an arc become one rounded corner, or a corner that lies on it.
std::vector<Corner_s> cornersOf(const std::vector<SdnfRecord_s::Vertex_s>& face) {
    std::vector<SdnfRecord_s::Vertex_s> points = face;
    // An outline may repeat its first point to close itself. The copy would add a corner without
    // an edge, so it goes, unless it carries a flag.
    if (points.size() > 1 && points.back().flag == 0 && Distance(points.back().p, points.front().p) < 0.001) points.pop_back();
    std::vector<Corner_s> corners;
    const size_t n = points.size();
    for (size_t i = 0; i < n; ++i) {
        const Vector_c &a = points[i].p, &b = points[(i + 1) % n].p, &c = points[(i + 2) % n].p;
        corners.push_back({a});
        // An arc needs the flag 2 on its first and its middle point. The last point may be the
        // first of the outline again, but the middle one may not.
        if (n < 3 || i + 1 >= n || points[i].flag != 2 || points[i + 1].flag != 2) continue;
        const Vector_c chord = (a + c) / 2;
        const double half = Distance(a, c) / 2, height = Distance(chord, b);
        // Three points in a line are no arc, and the middle one stays as a plain corner of the
        // next round.
        if (height < 0.001) continue;
        // For half a chord of 100 and a height of 20 the radius is (400 + 10000) / 40 = 260, and
        // the centre lies 240 from the chord. The tangents then meet 10000 / 240 = 41.7 beyond the
        // chord, which is the corner to be rounded.
        const double radius = (height * height + half * half) / (2 * height), toChord = radius - height;
        if (toChord < 0.1 * radius)  // half a circle and more has no corner, and nearly half a one has it far away
            corners.push_back({b, arcPoint});
        else
            corners.push_back({chord + (b - chord) * (half * half / toChord / height), rounding, radius});
        // Passes over the middle point, which is dealt with. The last point is still visited, as
        // it may begin the next arc.
        ++i;
    }
    return corners;
}

std::vector<Corner_s> circle(const Vector_c& centre, const Vector_c& normal, double radius) {
    // A square with sides of two radii, whose corners are rounded by one radius, leaves the
    // circle. The normal must have unit length.
    const Vector_c u = squareTo(normal, {1, 0, 0}) * radius, v = Cross(normal, u);
    return {{centre + u + v, rounding, radius},
            {centre - u + v, rounding, radius},
            {centre - u - v, rounding, radius},
            {centre + u - v, rounding, radius}};
}

Vector_c normalOf(const std::vector<Corner_s>& corners) {
    Vector_c area;
    // The triangles around the first corner are added with their signs, so hollow outlines work
    // too. A square of 10 that turns left seen from above gives 0, 0, 200, which points up.
    for (size_t i = 1; i + 1 < corners.size(); ++i) area += Cross(corners[i].p - corners[0].p, corners[i + 1].p - corners[0].p);
    return Normalised(area);
}

}  // namespace

int SdnfReader_c::CreateOutline(bool withOffset) {
    if (record.faces[0].empty()) return 0;
    qz_part_attributes_t attributes = Attributes();
    std::vector<Corner_s> corners = cornersOf(record.faces[0]);
    Vector_c normal = normalOf(corners);
    // Position 1 is behind and other numbers except 0 are in front. A hole asks for no offset and
    // is therefore in the middle.
    const int depth = !withOffset || record.position == 0 ? middle : record.position == 1 ? behind : front;
    attributes.place.depth = depth;
    if (isVersion3) {
        // The plate fills the space between its faces, wherever its own corners lie.
        if (record.faces[1].empty()) return 0;
        // The first corners of the two faces are taken as opposite each other. Their distance
        // gives the thickness between the faces and the direction, unless it is 0.001 or less;
        // then the normal of the outline stays.
        const Vector_c across = record.faces[1][0].p - record.faces[0][0].p;
        const double between = Length(across), offset = withOffset ? record.plateOffset : 0;
        if (between > 0.001) normal = across / between;
        // Here the first vertex is the centre of a circle and carries its radius.
        if (record.arcFlag == 2) corners = circle(record.faces[0][0].p, normal, record.faces[0][0].radius);
        // For faces 20 apart and an offset of 5, the corners move by 5 in the middle, by 25 behind
        // and by -5 in front. The depth code and depthOffset then take the plate back between its
        // faces.
        const Vector_c shift = normal * (depth == middle ? between / 2 - offset : depth == behind ? between + offset : -offset);
        for (Corner_s& corner : corners) corner.p += shift;
        attributes.place.depthOffset = offset;
    } else if (normal.z < -0.001) {
        // Seen from above they turn to the left, and what lies in front is on the other side then.
        normal = -normal;
        attributes.place.depth = opposite(depth);
    }
    // Must come before the system is built, which needs the second corner and a normal that is not
    // zero.
    if (corners.size() < 3 || Length(normal) < 0.5) return 0;

    const geometry::SystemScope own([&] {
        const Vector_c x = squareTo(normal, corners[1].p - corners[0].p);
        return geometry::CoordinateSystem(corners[0].p, x, Cross(normal, x));
    }());
    std::vector<Vector_c> points;
    for (const Corner_s& corner : corners) points.push_back(geometry::ToLocal(corner.p));
    const int made = qz_polygon_plate(attributes, record.thickness, points);
    // Corners can be changed only on a finished plate. They are numbered from 1 in the order of
    // the points handed over.
    for (size_t i = 0; made && i < corners.size(); ++i)
        if (corners[i].chamfer) qz_chamfer_vertex(made, int(i) + 1, corners[i].chamfer, corners[i].radius, 0, points);
    return made;
}

int SdnfReader_c::CreatePlate() {
    // In version 3 the offset is applied only if the settings ask for it, otherwise it is applied
    // in any case.
    const int made = CreateOutline(!isVersion3 || considersOffsets);
    if (!made) return Refuse("Plate");
    if (markKind) qz_set_attribute_string("UNIVERSAL_ID", made, record.displayName);
    if (isVersion3 ? record.number > 100000 : storesNumbers)
        qz_set_attribute_string("SDNF_MEMBER_NUMBER", made, std::to_string(record.number));
    if (!markAttribute.empty()) qz_set_attribute_string(markAttribute, made, record.mark);
    qz_set_attribute_int("REVISION_NUMBER", made, record.revision);
    WriteExtensions(made);
    return made;
}

int SdnfReader_c::CreateHole() {  // its body cuts the plate, and goes
    const int body = CreateOutline(false);
    if (!body) return Refuse("Hole");
    bool isCut = false;
    // Several plates may have the same number, and each is cut. The hole counts as made if at
    // least one cut succeeds.
    for (auto [plate, end] = plates.equal_range(record.plate); plate != end; ++plate) isCut |= qz_cut(body, plate->second) != 0;
    // The body goes whether or not it cut anything. The number returned afterwards belongs to a
    // deleted object and merely tells of success.
    models().DeleteObject(body);
    return isCut ? body : Refuse("Hole");
}
