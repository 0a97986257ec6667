/*
 * Turns the placement values of a part into axes and end points, and the cross-sections of a
 * catalog profile into the outlines of a body. PlacePart needs the section's height and width,
 * since the offset to one side depends on how far the turned section reaches. SetSection asks the
 * profile manager for the sections and passes them through SectionOutline, which changes the axes.
 * The two paths share no state.
 */
#include "voluma/frame.h"

#include <cmath>
#include <numbers>

#include "geometry/corner_chamfer.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

PartFrame_s PlacePart(const Vector_c& a, const Vector_c& b, const Vector_c& up, const Placement_s& placement, double height, double width) {
    PartFrame_s f;
    f.x = Normalised(b - a);
    Vector_c outward = up - f.x * Dot(up, f.x);  // of the plane in which the part lies
    if (Length(outward) < 1e-6) {                // along `up`, such as columns
        // A part along `up` leaves no direction across it, so a global axis stands in: y, or x
        // where the part itself runs nearly along y.
        const Vector_c other = std::fabs(f.x.y) < 0.9 ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};
        outward = other - f.x * Dot(other, f.x);
    }
    outward = Normalised(outward);
    const Vector_c left = Cross(outward, f.x);  // in the plane, seen along the part with `outward` up

    const double angle = (placement.rotation * 90 + placement.rotationOffset) * std::numbers::pi / 180;
    const double c = std::cos(angle), s = std::sin(angle);
    // At angle 0 the height lies in the plane and the width along `outward`; at 90 degrees y
    // becomes `outward` and z becomes -`left`.
    f.y = left * c + outward * s;
    f.z = outward * c - left * s;

    // The turned section's extent in the plane and across it
    const double inPlane = std::fabs(height * c) + std::fabs(width * s), across = std::fabs(height * s) + std::fabs(width * c);
    // Codes 1 and 2 push the section off the line by half its extent, and the value counts further
    // the same way: extent 300 and value 10 give 160 or -160. In the middle the value alone
    // counts, with its sign.
    const auto offset = [](int code, double extent, double value) {
        return code == 1 ? extent / 2 + value : code == 2 ? -(extent / 2 + value) : value;
    };
    const Vector_c aside =
        left * offset(placement.plane, inPlane, placement.planeOffset) + outward * offset(placement.depth, across, placement.depthOffset);
    // The offsets of the ends follow the plane of the part, not the turned section.
    const auto end = [&](const Vector_c& p, const double(&d)[3]) { return p + aside + f.x * d[0] + left * d[1] + outward * d[2]; };
    f.start = end(a, placement.start);
    f.end = end(b, placement.end);
    return f;
}

Outline_s SectionOutline(const catalogs::Outlines_t& outline) {
    Outline_s result;
    for (const auto& loop : outline) {
        result.loops.emplace_back();
        for (const catalogs::OutlinePoint_s& from : loop) {
            OutlinePoint_s p;
            p.y = from.z;  // the catalog's height points up, the part's lies along y
            p.z = -from.y;
            p.chamfer = from.chamfer == 10   ? geometry::CornerLine
                        : from.chamfer == 20 ? geometry::CornerRounding
                        : from.chamfer == 30 ? geometry::CornerArcPoint
                                             : geometry::CornerSharp;
            p.chamferX = from.chamfer1;
            p.chamferY = from.chamfer2;
            p.curve = from.kind == 1;
            result.loops.back().push_back(p);
        }
    }
    return result;
}

bool SetSection(Body_s& body, const std::string& profile) {
    catalogs::ProfileManager_i* manager = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    std::vector<double> places;
    catalogs::Outlines_t start, end;
    if (!manager || !manager->GetCrossSections(profile, 0, 0, 1, start) || !manager->GetCrossSectionLocations(profile, places))
        return false;
    const bool changing = places.size() > 1;
    if (changing && !manager->GetCrossSections(profile, 1, 0, 1, end)) return false;
    std::vector<std::pair<double, Outline_s>> between;
    for (const double place : places) {
        catalogs::Outlines_t outline;
        if (place <= 0 || place >= 1) continue;
        if (!manager->GetCrossSections(profile, place, 0, 1, outline)) return false;
        between.emplace_back(place, SectionOutline(outline));
    }
    // The body is changed last, after all queries have succeeded, so a failure leaves it as it
    // was. An empty `end` stands for a section that stays the same.
    body.start = SectionOutline(start);
    body.end = changing ? SectionOutline(end) : Outline_s();
    body.between = std::move(between);
    return true;
}

}  // namespace solids
