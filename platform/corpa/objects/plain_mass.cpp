/*
 * Works out volume, surface and centre of gravity of a straight part by scaling those of a short
 * sample of its profile, so that no solid of the part itself is built. GetPlainMass first turns
 * down what a bare prism can't stand for, then places the part, fetches the sample of its profile
 * and carries that over to the line of the part. Samples are shared by all parts of a profile.
 */
#include "corpa/objects/plain_mass.h"

#include <unordered_map>

#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "indexa/catalogs.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double sampleLength = 1000;

solids::Mass_s massOfSample(const std::string& profile) {  // from the origin along x, its height along y
    solids::Body_s body;
    body.path = {{{0, 0, 0}}, {{sampleLength, 0, 0}}};
    body.accuracy = -1;
    // A section that changes along the part has loops at its end or sections between, and can't be
    // scaled by length.
    const bool isPrism = solids::SetSection(body, profile) && body.end.loops.empty() && body.between.empty();
    const solids::Solid_t solid = isPrism ? solids::Build(body) : nullptr;
    return solid ? solids::GetMass(solid) : solids::Mass_s();
}

const solids::Mass_s& sampleOf(const std::string& profile) {  // kept until the catalog changes
    static std::unordered_map<std::string, solids::Mass_s> known;
    static const ::catalogs::ProfileManager_i* catalogOfThem = nullptr;
    static uint64_t revision = 0;
    ::catalogs::ProfileManager_i* const catalog = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (const uint64_t now = catalog ? catalog->Revision() : 0; catalog != catalogOfThem || now != revision) {
        known.clear();
        catalogOfThem = catalog;
        revision = now;
    }
    // Failures are kept too, so that a profile without a usable sample isn't built again for each
    // part.
    const auto [entry, added] = known.try_emplace(profile);
    if (added) entry->second = massOfSample(profile);
    return entry->second;
}

unsigned modeOfCut(int type) {  // the bit of the mode word under which such an object shapes its part
    switch (type) {
        case DB_FITTING: return solids::ModeFittings;
        case DB_CUT: return solids::ModePlaneCuts;
        case DB_CHAMFER: return solids::ModeEdgeChamfers;
        case DB_SCREW: return solids::ModeBoltHoles;
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT: return solids::ModeCutParts;
        default: return 0;
    }
}

}  // namespace

bool isStraight(const db_part_s& part) {
    return !isPlate(part) && !isPolybeam(part) && !isItem(part) && part.radius == 0 && part.warping1 == 0 && part.warping2 == 0 &&
           part.cambering == 0 && part.shortening == 0;
}

bool GetPlainMass(int id, unsigned mode, solids::Mass_s& mass) {
    const db_part_s* part = read<db_part_s>(id);
    PartAxes_s axes;
    if (!part || !isStraight(*part) || mode & solids::ModeUnwrapped || solids::GetSelectedShape()) return false;
    // Something that refers to the part matters only if its bit is on in this mode: with bolt
    // holes off, a drilled part still counts as plain.
    if (std::ranges::any_of(db().Referrers(id), [&](int other) { return modeOfCut(typeOf(other)) & mode; })) return false;
    if (!PlacePart(*part, axes)) return false;
    const solids::Mass_s& sample = sampleOf(part->profile);
    const Vector_c line = axes.frame.end - axes.frame.start, x = Normalised(line);
    const double length = Length(line), share = length / sampleLength;
    if (sample.volume <= 0 || !(length > 1)) return false;

    const Vector_c z = Normalised(axes.frame.z - x * Dot(axes.frame.z, x)), y = Cross(z, x);  // offsets of the ends turn the section
    const Vector_c middle = sample.moment / sample.volume;
    // The two end faces don't grow with the length. A section of 100 by 200 has 640000 on its
    // sample, 40000 of it at the ends; at length 3000 that gives 40000 + 600000 * 3 = 1840000.
    const double bothEnds = 2 * sample.volume / sampleLength;
    mass.volume = sample.volume * share;
    mass.area = bothEnds + (sample.area - bothEnds) * share;
    // The sample runs along x from the origin, so its y and z are offsets from the line; along the
    // line the centre is halfway.
    mass.moment = (axes.frame.start + line / 2 + y * middle.y + z * middle.z) * mass.volume;
    return true;
}

}  // namespace model::objects
