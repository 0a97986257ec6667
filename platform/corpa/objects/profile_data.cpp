/*
 * Answers what a profile is like from its name: type and sizes, outline, and the box around its
 * sections, all taken from the current profile catalog. GetData asks the catalog on each call; the
 * other answers stay in function-local caches that empty themselves once the catalog or its
 * revision differs. A reference handed out by them thus holds only until the first question after
 * such a change. The box builds on the size, which comes from a cache of its own.
 */
#include "corpa/objects/profile_data.h"

#include <cmath>
#include <unordered_map>

#include "corpa/objects/geometry.h"
#include "corpa/objects/profile_box.h"
#include "indexa/profile_manager.h"
#include "voluma/frame.h"

namespace {

catalogs::ProfileManager_i* profiles() { return catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

// The profile type that drawers and exporters see: plates take the one of their part.
int typeForPart(int type, int partCode) {
    // Only type 5 looks at the part code, and there only at its last digit: 1012 gives 51, 1013
    // gives 52, 1010 stays 5.
    if (type != 5) return type;
    const int units = partCode % 10;
    return units == 2 ? 51 : units == 3 ? 52 : 5;
}

// What the catalog told of each profile, until the catalog changes.
template <class Value_t>
class KnownProfiles_c {
public:
    template <class Read>
    const Value_t& Get(const std::string& profile, Read read) {  // read(catalog, value); without a catalog the value stays empty
        // Both are compared because another catalog may carry the same revision number. Values
        // gathered while there was no catalog are dropped as soon as one appears, since the
        // pointer then differs from null.
        catalogs::ProfileManager_i* catalog = profiles();
        if (catalog != catalogOfThem || (catalog && catalog->Revision() != revision)) {
            known.clear();
            catalogOfThem = catalog;
            revision = catalog ? catalog->Revision() : 0;
        }
        // The empty value goes in before the catalog is read, so an unknown profile is remembered,
        // too, and not asked for again. The reader must not call Get of the same cache: a rehash
        // would invalidate this entry.
        const auto [entry, added] = known.try_emplace(profile);
        if (added && catalog) read(*catalog, entry->second);
        return entry->second;
    }

private:
    std::unordered_map<std::string, Value_t> known;
    uint64_t revision = 0;
    catalogs::ProfileManager_i* catalogOfThem = nullptr;
};

}  // namespace

gdGeometryResult_s gdGeometryDataProvider_c::GetData(const std::string& profile) const {
    gdGeometryResult_s result;
    catalogs::ProfileData_s data;
    catalogs::ProfileManager_i* catalog = profiles();
    if (!catalog || !catalog->GetProfileData(profile, data)) {
        result.error = 1;
        return result;
    }
    result.geometry.type = type == 10 ? 999 : typeForPart(data.type, partCode);
    posGeometryData_c& geometry = result.geometry.data;
    static constexpr int source[5] = {1, 2, 3, 4, 5};
    // Start and end first get the same five values; only then may v[6] and v[7] replace height and
    // width at the end. With v[1] = 300 and v[6] = 200 the height becomes {300, 200} and words[3]
    // becomes 1.
    for (int i = 0; i < 5; ++i) geometry.values[i][0] = geometry.values[i][1] = data.v[source[i]];
    const bool tapered = data.v[6] > 0 || data.v[7] > 0;
    if (data.v[6] > 0) geometry.values[0][1] = data.v[6];
    if (data.v[7] > 0) geometry.values[1][1] = data.v[7];
    int subType = 0, ignored = 0;
    catalog->GetProfileTypeAndSubType(profile, 1, ignored, subType);
    // The catalog's own type, even where geometry.type has become 51, 52 or 999.
    geometry.words[0] = data.type;
    geometry.words[1] = subType;
    geometry.words[3] = tapered;
    return result;
}

namespace model {

const ProfileSize_s& GetProfileSize(const std::string& profile) {
    static KnownProfiles_c<ProfileSize_s> sizes;
    return sizes.Get(profile, [&](catalogs::ProfileManager_i& catalog, ProfileSize_s& size) {
        catalogs::ProfileData_s data;
        if (catalog.GetProfileData(profile, data)) size = {data.type, std::abs(data.v[1]), std::abs(data.v[2])};
    });
}

const geometry::Extrema_c& GetProfileBox(const std::string& profile) {
    struct Box_s : geometry::Extrema_c {
        Box_s() { Add(Vector_c()); }  // of an unknown profile
    };
    static KnownProfiles_c<Box_s> boxes;
    return boxes.Get(profile, [&](catalogs::ProfileManager_i& catalog, Box_s& box) {
        constexpr double rounding = 0.01;
        const ProfileSize_s& size = GetProfileSize(profile);
        // Opposite corners of the nominal rectangle: 300 by 150 gives (-150, -75) and (150, 75).
        for (const double side : {-0.5, 0.5}) box.Add(Vector_c{size.height * side, size.width * side, 0});
        std::vector<double> places;
        catalog.GetCrossSectionLocations(profile, places);
        for (const double place : places) {
            catalogs::Outlines_t sections;
            if (!catalog.GetCrossSections(profile, place, 1, 1, sections)) continue;
            geometry::Extrema_c own;
            const solids::Outline_s outline = solids::SectionOutline(sections);
            for (const solids::OutlinePoint_s& point : outline.loops.front()) own.Add(Vector_c{point.y, point.z, 0});
            // Taken anew for each section, as the box may have grown. A section reaching 150.004
            // where the box ends at 150 leaves it alone, one reaching 150.5 widens it.
            geometry::Extrema_c within = box;
            within.Grow(rounding);
            for (const Vector_c& p : {own.min, own.max})
                if (!within.Contains(p)) box.Add(p);
        }
    });
}

ProfileOutline_s ObjectGeometry_i::GetProfileOutline(const std::string& profile) {
    static KnownProfiles_c<ProfileOutline_s> outlines;
    return outlines.Get(profile, [&](::catalogs::ProfileManager_i& catalog, ProfileOutline_s& result) {
        ::catalogs::Outlines_t sections;
        if (!catalog.GetCrossSections(profile, 0, 1, 1000, sections)) return;
        const solids::Outline_s section = solids::SectionOutline(sections);
        for (size_t i = 0; i < section.loops.size(); ++i) {
            // The first loop is the outer one, all later ones are holes. The reference into holes
            // is used only until the next emplace_back, which may move them.
            std::vector<Vector_c>& loop = i == 0 ? result.outer : result.holes.emplace_back();
            for (const solids::OutlinePoint_s& point : section.loops[i]) loop.push_back({point.y, point.z, 0});
        }
    });
}

}  // namespace model
