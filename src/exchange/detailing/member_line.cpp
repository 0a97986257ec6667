/*
 * Finds the straight line that stands for a part, the planes that cut its ends, and the outline of
 * plates. pml_member_line and pdms_member_line choose between the axis of a piece, the chord of a
 * curved polybeam (the former only) and the box around the body. pml_member_cuts then moves ends
 * that the caller has already found onto the planes of the fittings, and pml_center_plate_outline
 * uses it to place an outline between them. Lines come out in global coordinates.
 */
#include "exchange/detailing/member_line.h"

#include <algorithm>
#include <cstdio>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "exchange/api/bodies.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/points.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace {

const geoTransformation_t global{};

struct OwnBox_s {  // in the system of the part
    geoTransformation_t system;
    geometry::Extrema_c box;
    Vector_c Point(double x, double y, double z) const { return geometry::TransformPoint(system.toGlobal, {x, y, z}); }
};

bool findBox(const db_part_s& part, OwnBox_s& own) {
    const geometry::SystemScope scope(global);
    if (!models().MakeCurrent(part.id)) {
        std::puts("xc_select_coordsys failed");
        return false;
    }
    // The box is measured while the system of the part is current, so its sides run along the
    // part; this copy is needed later to bring its points back to global.
    own.system = geometry::Current();
    return qzFindExtentOfBody(part.id, own.box);
}

bool findPiece(const db_part_s& piece, bool atCardinalPoint, pmlLine_s& line) {
    const geometry::SystemScope scope(global);
    qzMemberAxis_s axis;
    if (!qzFindMemberAxis(piece, axis)) return false;
    const Vector_c toLine = atCardinalPoint ? Vector_c() : axis.ToMiddle();
    line.ends = {axis.start + toLine, axis.end + toLine};
    line.up = axis.y;
    return true;
}

bool findArc(const db_part_s& part, pmlLine_s& line) {  // of a polybeam
    const geometry::SystemScope scope(global);
    const std::vector<Vector_c> middle = model::objects::MiddleLineOf(part.id);
    model::objects::PartAxes_s axes;
    if (middle.size() < 2 || !model::objects::PlacePart(part, axes)) return false;
    // Turns the axes to the chord, since the line goes straight from the first to the last point
    // of the curve.
    model::objects::LayOnChord(part, axes.frame.x, axes.frame.y, axes.frame.z);
    line.ends = {middle.front(), middle.back()};
    line.up = axes.frame.y;
    return true;
}

double additionalCut() { return optOptions_c::Get().GetBool("QZ_PML_EXPORT_USE_ADDITIONAL_CUT_DIST") ? 1 : 0; }

}  // namespace

bool pml_member_line(const db_part_s& part, bool atCardinalPoint, pmlLine_s& line) {
    OwnBox_s own;
    qzMemberAxis_s axis;
    // Pieces come first because the box would be that of the whole part. A polybeam without a
    // radius goes on to the box like a straight member.
    if (qzIsPiece(part)) return findPiece(part, atCardinalPoint, line);
    if (model::objects::isPolybeam(part) && model::objects::RadiusOf(part) != 0) return findArc(part, line);
    if (!findBox(part, own)) return false;
    double y = 0, z = 0;
    if (const geometry::SystemScope scope(global);
        atCardinalPoint && std::abs(part.radius) < 0.01 && !model::objects::isPlate(part) && qzFindMemberAxis(part, axis)) {
        // Row 1 is the middle: at a height of 300, row 1 gives 0 and row 2 gives 150. Plates,
        // curved parts and parts without an axis keep 0.
        y = (axis.row - 1) * axis.height / 2;  // of the section that the file names, also where only a half of it is left
        z = (axis.column - 1) * axis.width / 2;
    }
    line.ends = {own.Point(own.box.min.x, y, z), own.Point(own.box.max.x, y, z)};
    line.up = geometry::TransformDirection(own.system.toGlobal, {0, 1, 0});
    return true;
}

bool qz_square_line(const db_part_s& part, pmlLine_s& line) {
    if (!pml_member_line(part, false, line)) return false;
    // Only shortening counts here: an end with a setback of zero or less stays where
    // pml_member_line put it.
    const std::array<qzCutEnd_s, 2> cuts = qzFindCutEnds(part, line.ends);
    for (const int end : {0, 1})
        if (cuts[end].setback > 0) line.ends[end] = cuts[end].at;
    return true;
}

bool pdms_member_line(const db_part_s& part, pmlLine_s& line) {
    OwnBox_s own;
    if (qzIsPiece(part)) return findPiece(part, false, line);
    if (!findBox(part, own)) return false;
    const auto& [min, max] = own.box;
    // A plate gets its line along z at the low x side, other parts along x through their origin.
    if (model::objects::isPlate(part))
        line.ends = {own.Point(min.x, 0, min.z), own.Point(min.x, 0, max.z)};
    else
        line.ends = {own.Point(min.x, 0, 0), own.Point(max.x, 0, 0)};
    line.up = geometry::TransformDirection(own.system.toGlobal, {0, 1, 0});
    return true;
}

// `ends` must hold the uncut line on entry and is changed in place. If the system of the part
// cannot be read, it stays as it was and nothing is marked as cut.
pmlCuts_s pml_member_cuts(const db_part_s& part, std::array<Vector_c, 2>& ends) {
    const geometry::SystemScope scope(global);
    pmlCuts_s cuts;
    Vector_c own[3];
    if (!models().GetCoordinateSystem(part.id, own)) return cuts;
    // `own` is the axis by which each fitting is given to an end. For a piece it must be the line
    // of that piece, not of the whole part.
    if (qzIsPiece(part)) std::ranges::copy(ends, own);
    const double additional = additionalCut();
    const auto outwards = [&](int end) { return Normalised(ends[end] - ends[1 - end]); };
    std::array<bool, 2> isCut{};
    for (const int id : models().GetChildren(part.id, DB_FITTING)) {
        db_cut_s fitting;
        Vector_c at, onAxis;
        double along = 0;
        if (!models().ReadObjectRecord(id, DB_FITTING, fitting)) continue;
        const auto& [p, q, r] = fitting.p;
        // The second call overwrites `along`, so below it is the place on `own`, not on `ends`.
        if (!qz_line_plane_intersection(at, ends[0], ends[1], p, q, r, along) ||
            !qz_line_plane_intersection(onAxis, own[0], own[1], p, q, r, along)) {
            std::puts("Warning: cannot find intersection point");
            continue;
        }
        // 0 and 1 are the ends of the piece; a fitting outside them belongs to another piece of
        // the part.
        if (qzIsPiece(part) && (along < 0 || along > 1)) continue;
        // The fitting goes to the nearer end; at equal distances, to end 1.
        const int end = Distance(onAxis, own[1]) > Distance(onAxis, own[0]) ? 0 : 1;
        const Vector_c way = outwards(end), normal = Normalised(Cross(q - p, r - p));
        // Replaces the end, so of two fittings at one end the later one counts. It also moves the
        // line that the next fitting is met with.
        ends[end] = at + way * additional;
        own[end] = onAxis;
        // The three points may run either way round, so the normal is turned to point away from
        // the member: -x at an end that faces +x becomes +x.
        cuts.outwards[end] = Dot(normal, way) < 0 ? -normal : normal;
        cuts.isCut = isCut[end] = true;
    }
    // Applies when just one end has a fitting: the other is taken as square and also gets the
    // additional length. freeEnd counts from 1, so end 0 is stored as 1.
    for (const int end : {0, 1})
        if (cuts.isCut && !isCut[end]) {
            cuts.freeEnd = end + 1;
            cuts.outwards[end] = outwards(end);
            ends[end] += cuts.outwards[end] * additional;
        }
    return cuts;
}

std::vector<Vector_c> pml_plate_outline(const db_part_s& part) {
    const geometry::SystemScope scope(global);
    if (model::objects::PartAxes_s axes; qzIsPiece(part)) {  // the model knows the whole part only
        if (!model::objects::PlacePart(part, axes)) return {};
        std::vector<Vector_c> section;
        // For a piece this is its cross section at the start, with x and y of the profile laid
        // along the y and z axes of the part.
        for (const Vector_c& p : models().GetProfileOutline(part.profile).outer)
            section.push_back(axes.frame.start + axes.frame.y * p.x + axes.frame.z * p.y);
        return section;
    }
    std::vector<Vector_c> both = models().GetPolygon(part.id);  // both faces, or both ends
    const size_t n = both.size() / 2;
    // Corner i of the first half belongs to corner n + i of the second. For these codes the
    // outline lies midway, so corners at heights 0 and 20 give 10; for others it is the first
    // face.
    if (models().GetPartCode(part.id) % 10 == 2)
        for (size_t i = 0; i < n; ++i) both[i] = (both[i] + both[n + i]) / 2;
    both.resize(n);
    return both;
}

// 0 also stands for a part that is no plate or cannot be placed.
double pml_plate_thickness(const db_part_s& part) {
    model::objects::PlateFrame_s frame;
    return model::objects::isPlate(part) && model::objects::PlacePlate(part, frame) ? frame.to - frame.from : 0;
}

double pml_center_plate_outline(const db_part_s& part, std::vector<Vector_c>& outline, std::array<Vector_c, 2>& ends) {
    // Called for what it does to `ends`; they are moved even if the outline is empty and 0 is
    // returned.
    pml_member_cuts(part, ends);
    if (outline.empty()) return 0;
    // Moves the outline along the line only, until its first corner is level with the middle: with
    // ends at x = 0 and 1000 and that corner at x = 200, all corners move by 300. Its position
    // across the line stays.
    const Vector_c way = Normalised(ends[1] - ends[0]), toMiddle = way * Dot((ends[0] + ends[1]) / 2 - outline[0], way);
    for (Vector_c& corner : outline) corner += toMiddle;
    return Distance(ends[0], ends[1]);
}
