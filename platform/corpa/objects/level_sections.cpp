/*
 * Marks polybeams whose sections are to stay level, tells whether that makes a difference to their
 * shape, and shifts a line sideways in the same level manner. KeepLevel leaves its mark in the
 * field for the bending plane, and StaysLevel accepts only parts that carry it. BesideLevelLine
 * needs no part, only a line of at least two points.
 */
#include "corpa/objects/level_sections.h"

#include <algorithm>

#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/part_forms.h"
#include "corpa/objects/place.h"
#include "geometry/vector_math.h"
#include "voluma/sweep.h"

using geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr int staysLevel = 2;  // in place of the plane in which a curved beam bends

}  // namespace

void KeepLevel(db_part_s& part) {
    if (isPolybeam(part)) part.curvePlane = GetPartForm(part) == FORM_FOLDED_PLATE ? 0 : staysLevel;
}

bool StaysLevel(const db_part_s& part) {
    constexpr double steepest = 0.9;    // what goes upright has no side that could be level
    constexpr double mostTwist = 0.35;  // of steel, at a corner that isn't rounded: its sections wouldn't meet there
    if (!isPolybeam(part) || part.curvePlane != staysLevel || isRoundProfile(part.profile)) return false;
    const Vector_c up = Normalised(part.up);
    solids::Frame_s level = solids::FrameAlong(Normalised(part.contour[1].p - part.contour[0].p), up), carried = level;
    bool leans = false;
    for (size_t i = 1; i < part.contour.size(); ++i) {
        const Vector_c x = Normalised(part.contour[i].p - part.contour[i - 1].p);
        // Beyond 0.9 a leg is within about 26 degrees of `up`.
        if (std::abs(Dot(x, up)) > steepest) return false;
        const solids::Frame_s bent = solids::CarriedTo(x, level);
        level = solids::FrameAlong(x, up);
        // Between unit vectors 0.35 is about 20 degrees of twist at one corner.
        const bool isTwisted = part.contour[i - 1].chamfer == 0 && geometry::Distance(bent.z, level.z) > mostTwist;
        if (isTwisted && !isConcretePart(part)) return false;
        // This frame goes from leg to leg without being levelled again. Where it parts from the
        // level one, the beam would lean; on a flat contour both stay the same.
        carried = solids::CarriedTo(x, carried);
        leans |= geometry::Distance(carried.z, level.z) > 1e-4;
    }
    return leans;
}

std::vector<Vector_c> BesideLevelLine(const std::vector<Vector_c>& line, const Vector_c& up, const Vector_c& atStart) {
    const auto frameOf = [&](size_t leg) { return solids::FrameAlong(Normalised(line[leg + 1] - line[leg]), up); };
    const solids::Frame_s first = frameOf(0);
    const double y = Dot(atStart, first.y), z = Dot(atStart, first.z);
    std::vector<Vector_c> beside;
    for (size_t i = 0; i < line.size(); ++i) {
        // The first and last corners get their only leg twice, so the offset there stays square to
        // it.
        const solids::Frame_s before = frameOf(i ? i - 1 : 0), behind = frameOf(std::min(i, line.size() - 2));
        const Vector_c normal = Normalised(before.x + behind.x);
        const auto onMitre = [&](const solids::Frame_s& leg) {
            const Vector_c off = leg.y * y + leg.z * z;
            // Slides the offset along the leg into the mitre plane. With legs along (1, 0) and
            // then (0, 1) and 100 to the left, both give (-100, 100); where they differ, the mean
            // is taken.
            return off - leg.x * (Dot(normal, off) / Dot(normal, leg.x));
        };
        beside.push_back(line[i] + (onMitre(before) + onMitre(behind)) / 2);
    }
    return beside;
}

}  // namespace model::objects
