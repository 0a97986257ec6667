/*
 * Writes straight and curved steel members as SDNF text records. Member and CurvedMember pass one
 * Axis_s through the same chain: FindAxis sets the line to be written, ApplyCuts shortens it or
 * notes setbacks, ApplyMirror turns it round, and Head, Line, Offsets and Closing put it into
 * text. The order matters, since the mirror swaps whatever ends and setbacks the cuts have left. A
 * part without an axis gives an empty string and leaves the counter alone; otherwise the counter
 * goes up by one.
 */
#include <numbers>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/api/sections.h"
#include "exchange/detailing/member_arc.h"
#include "exchange/sdnf/sdnf_writer.h"
#include "fundora/text.h"
#include "geometry/geo_circle.h"
#include "geometry/geo_relation.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;
using tools::FormatText;

struct SdnfWriter_c::Axis_s : qzMemberAxis_s {
    int cardinalPoint = 5;
    double startSetback = 0, endSetback = 0;
    bool mirrorX = false, mirrorY = false;
    Vector_c fromMiddle;  // of the section to the line
};

namespace {

constexpr int arcDecimals = 6;

// The sweep is the sum of two halves, as a single angle between the ends could not exceed 180
// degrees: halves of 135 give 270, where the ends alone would give 90. The axis is the normal
// about which a turns to b through the middle, so the three points must not lie on one line.
qzArc_s arcThrough(const Vector_c& a, const Vector_c& middle, const Vector_c& b) {
    qzArc_s arc;
    geo_arc_from_three_points(arc.centre, a, middle, b);
    arc.start = a;
    arc.axis = Normalised(Cross(middle - a, b - a));
    arc.sweep =
        geo_angle_between_clamped(a - arc.centre, middle - arc.centre) + geo_angle_between_clamped(middle - arc.centre, b - arc.centre);
    return arc;
}

std::string connectionCodes(int part, const std::string& end) {
    int codes[4] = {};
    // Codes that the text lacks stay 0, so "12 3" gives "12 3 0 0 ". Nine digits at most keep each
    // number within an int.
    std::sscanf(qzTextParameter("CONNECTION_AT_END_" + end, part).c_str(), "%9d %9d %9d %9d", &codes[0], &codes[1], &codes[2], &codes[3]);
    codes[0] = tools::ReadInteger(qzTextParameter("CONN_CODE_END" + end, part)).value_or(codes[0]);  // which the user may have changed
    return FormatText("%d %d %d %d ", codes[0], codes[1], codes[2], codes[3]);
}

}  // namespace

bool SdnfWriter_c::FindAxis(const db_part_s& part, Axis_s& axis) const {
    if (!qzFindMemberAxis(part, axis)) return false;
    // Row 1, column 1 gives 1 * 3 + 1 + 1 = 5, the same as the default.
    axis.cardinalPoint = axis.row * 3 + axis.column + 1;
    axis.fromMiddle = -axis.ToMiddle();

    // A point that the part asks for
    const int wanted = qzIntParameter("SDNF_CARDINAL_POINT", part.id, 0);
    qzCentroid_s centroid;
    // 10 takes the centroid in both directions; 11 and 14 take a limit along y, 12 and 13 one
    // along z, with the centroid for the other direction. At a height of 300, 11 gives toY = -150.
    // With another value, or a profile without a centroid, the line stays where it is and the axis
    // still counts as found.
    if (wanted < 10 || wanted > 14 || !qz_section_centroid(part.profile, centroid)) return true;
    const double toY = wanted == 11 ? -axis.height / 2 : wanted == 14 ? axis.height / 2 : centroid.y;
    const double toZ = wanted == 12 ? -axis.width / 2 : wanted == 13 ? axis.width / 2 : centroid.z;
    axis.fromMiddle = axis.y * toY + axis.z * toZ;
    // From the old line to the middle of the section, then out to the new line.
    const Vector_c shift = axis.ToMiddle() + axis.fromMiddle;
    axis.start += shift;
    axis.end += shift;
    // With the option set, the line has moved all the same, but the record keeps the number from
    // the row and column.
    if (qz_get_option_string("QZ_SDNF_USE_IN_EXPORT_MODEL_CARDINAL_POINT").empty()) axis.cardinalPoint = wanted;
    return true;
}

void SdnfWriter_c::ApplyCuts(const db_part_s& part, Axis_s& axis) const {
    if (!includesCuts) return;
    const Vector_c toMiddle = -axis.fromMiddle;  // a skew end comes back square, through the middle of the section
    const auto [start, end] = qzFindCutEnds(part, {axis.start + toMiddle, axis.end + toMiddle});
    axis.startSetback = start.setback;
    axis.endSetback = end.setback;
    if (type != 6) return;
    if (start.setback != 0) axis.start = start.at - toMiddle;  // that program has no setbacks
    if (end.setback != 0) axis.end = end.at - toMiddle;
    axis.startSetback = axis.endSetback = 0;
}

void SdnfWriter_c::ApplyCuts(const db_part_s& part, qzArc_s& arc, Axis_s& axis) const {
    if (!includesCuts) return;
    // These setbacks are angles: 0.1 at a radius of 5000 is a length of 500 along the arc.
    const auto [start, end] = qzFindArcSetbacks(part.id, arc);
    const double radius = Distance(arc.start, arc.centre);
    axis.startSetback = start * radius;
    axis.endSetback = end * radius;
    if (type != 6) return;
    axis.start = arc.At(start);
    // Needs the full sweep, so it comes before the sweep is shortened.
    axis.end = arc.At(arc.sweep - end);
    arc.sweep -= start + end;
    axis.startSetback = axis.endSetback = 0;
}

// One mirror alone swaps the ends, and the setbacks go with them. With both set, y is turned round
// but the ends keep their order.
void SdnfWriter_c::ApplyMirror(const db_part_s& part, Axis_s& axis) const {
    axis.mirrorX = qzIntParameter("SDNF_MIRROR_X", part.id, 0) != 0;
    axis.mirrorY = qzIntParameter("SDNF_MIRROR_Y", part.id, 0) != 0;
    if (axis.mirrorX) axis.y = -axis.y;
    if (axis.mirrorX != axis.mirrorY) {
        std::swap(axis.start, axis.end);
        std::swap(axis.startSetback, axis.endSetback);
    }
    if (axis.mirrorX || axis.mirrorY) axis.offsetZ = -axis.offsetZ;
}

std::string SdnfWriter_c::Head(const db_part_s& part, const Axis_s& axis, int number, int revision, int digits) const {
    return FormatText("%d %d %d %d ", number, axis.cardinalPoint, models().GetPhaseOfObject(part.id) - phaseOffset, Class(part)) +
           sdnfQuoted(part.name) + " " + sdnfQuoted(PieceMark(part.id)) + " " + std::to_string(revision) + "\n" +
           Converted(part.profile, profiles) + " " + Converted(part.material, materials) + " " + sdnfNumbers({0}, digits) +
           FormatText(" %d %d\n", axis.mirrorX, axis.mirrorY);
}

std::string SdnfWriter_c::Line(const Axis_s& axis, int digits) const {
    // Only the two points move with the origin; y is a direction.
    const Vector_c a = axis.start + origin, b = axis.end + origin;
    return sdnfNumbers({axis.y.x, axis.y.y, axis.y.z, a.x, a.y, a.z, b.x, b.y, b.z, axis.startSetback, axis.endSetback}, digits) + "\n";
}

std::string SdnfWriter_c::Offsets(const Axis_s& axis, int digits) const {
    // A factor of 1 or 0: without offsets the same lines are written with zeros, so the record
    // keeps its length.
    const double isWritten = considersOffsets;
    const Vector_c a = axis.startOffset * -isWritten, b = axis.endOffset * -isWritten;
    return sdnfNumbers({axis.offsetZ * isWritten, axis.offsetY * isWritten}, digits) + "\n" +
           sdnfNumbers({a.x, a.y, a.z, b.x, b.y, b.z}, digits) + "\n";
}

std::string SdnfWriter_c::Closing(const db_part_s& part, int number) const {
    std::string text;
    if (isVersion3) {
        text = Identifiers(part, number);
        text += connectionCodes(part.id, "1") + connectionCodes(part.id, "2") + "0 0 0 0\n";
        text += "0 0 " + sdnfNumbers({0}, decimals) + " 0 0 " + sdnfNumbers({0, 0}, decimals) + "\n0 0 0 0 0 0\n";
    }
    std::string comment = qzTextParameter("comment", part.id);
    // A line break would leave the rest of the comment on a line without its #!EXT prefix.
    std::ranges::replace_if(
        comment, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return comment.empty() ? text : text + "#!EXT comment STRING " + comment + "\n";
}

std::string SdnfWriter_c::Member(const db_part_s& part) {
    Axis_s axis;
    if (!FindAxis(part, axis)) return {};
    ApplyCuts(part, axis);
    ApplyMirror(part, axis);
    const int number = MemberNumber(part.id);
    ++counter;
    return Head(part, axis, number, Revision("REVISION_NUMBER", part.id), decimals) + Line(axis, decimals) + Offsets(axis, decimals) +
           "0 0 0 0 0 0 0 0 0 0 0 0\n" + Closing(part, number);
}

std::string SdnfWriter_c::CurvedMember(const db_part_s& part) {
    Axis_s axis;
    if (!FindAxis(part, axis)) return {};
    Vector_c middle;
    if (sdnfIsThreePointArc(part)) {  // the arc's middle moves with its ends, so that all three stay on one circle
        // Adds the rise of the contour's arc to the middle of the new chord. Contour points (0,
        // 0), (500, 100), (1000, 0) rise by (0, 100); if the axis ends lie 50 higher, the middle
        // becomes (500, 150).
        middle = (axis.start + axis.end) / 2 + part.contour[1].p - (part.contour[0].p + part.contour[2].p) / 2;
    } else {  // the middle of the section has this radius; another line of it has its own, about the same centre
        const Vector_c start = axis.start - axis.fromMiddle, end = axis.end - axis.fromMiddle;
        // A radius below half the chord would make the root below negative, so such an arc becomes
        // a half circle. With half = 300 and radius = 500 the centre lies 400 from the chord.
        const double half = Distance(start, end) / 2, radius = std::max(std::abs(axis.radius), half);
        const Vector_c side = (part.curvePlane ? axis.z : axis.y) * (part.radius < 0 ? -1 : 1);
        const Vector_c centre = (start + end) / 2 - side * std::sqrt(radius * radius - half * half);
        const double outwards = Dot(axis.fromMiddle, side);
        const Vector_c aside = axis.fromMiddle - side * outwards;
        const auto onLine = [&](const Vector_c& way) { return centre + Normalised(way) * (radius + outwards) + aside; };
        axis.start = onLine(start - centre);
        axis.end = onLine(end - centre);
        middle = onLine(side);
    }
    // Made before ApplyMirror, which may swap the axis ends but leaves the arc as it is.
    qzArc_s arc = arcThrough(axis.start, middle, axis.end);
    ApplyCuts(part, arc, axis);
    const double offsetZ = axis.offsetZ;
    ApplyMirror(part, axis);
    axis.offsetZ = offsetZ;  // the arc's normal tells the rest
    // The sweep is written negative, so the normal must be the one about which the written start
    // turns to the written end that way. Swapped ends run backwards, which flips it once more. A
    // sweep of pi / 2 is written as -90.
    const Vector_c centre = arc.centre + origin, n = axis.mirrorX != axis.mirrorY ? arc.axis : -arc.axis;  // it turns to the right
    const double sweep = -arc.sweep * 180 / std::numbers::pi;
    const int number = MemberNumber(part.id);
    ++counter;
    return Head(part, axis, number, Revision("revision_number", part.id), arcDecimals) +
           sdnfNumbers({centre.x, centre.y, centre.z, 0, sweep, n.x, n.y, n.z}, arcDecimals) + "\n" + Line(axis, arcDecimals) +
           Offsets(axis, arcDecimals) + " 0 0 0 0 0 0 0 0 0 0 0 0\n" + Closing(part, number);
}
