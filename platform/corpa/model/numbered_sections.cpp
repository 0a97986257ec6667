/*
 * Tells whether a catalog profile's outline differs from the one last stored with the model. The
 * constructor reads the stored hashes, HasChanged compares a profile with the catalog on its first
 * request and replaces the hash in memory, and Store writes the hashes back. Until Store has run,
 * another instance compares with the old hashes and reports the same change again.
 */
#include "corpa/model/numbered_sections.h"

#include <cmath>
#include <sstream>

#include "corpa/model/compare.h"
#include "corpa/model/state.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"

namespace model {

namespace {

constexpr const char* sectionList = "numbered_sections";  // lines "shape profile"

std::string shapeOf(const std::string& profile) {  // empty: its name tells all, or it is unknown
    ::catalogs::ProfileManager_i* const manager = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!manager || !(manager->IsLibraryProfile(profile) || manager->IsSketchedProfile(profile) || manager->IsMultiCSProfile(profile) ||
                      manager->IsParametricProfile(profile)))
        return {};
    std::vector<double> places;
    if (!manager->GetCrossSectionLocations(profile, places)) places = {0};
    std::string bytes;
    for (const double place : places) {
        ::catalogs::Outlines_t outlines;
        if (!manager->GetCrossSections(profile, place, 0, 1000, outlines)) return {};
        for (const auto& outline : outlines) {
            // The word marks where an outline begins, so the same points divided differently give
            // another hash. Values count in hundredths: 12.341 and 12.344 both become 1234 and are
            // no change.
            bytes += "outline";
            for (const ::catalogs::OutlinePoint_s& point : outline)
                for (const double value : {point.x, point.y, point.z, double(point.chamfer), point.chamfer1, point.chamfer2, point.radius})
                    bytes += std::to_string(std::llround(value * 100)) + ' ';
        }
    }
    return textOfHash(hashOf(bytes));
}

}  // namespace

NumberedSections_c::NumberedSections_c() {
    std::istringstream lines(metaText(sectionList));
    // The profile takes the rest of the line, so its name may contain blanks; the shape ends at
    // the first one.
    for (std::string shape, profile; lines >> shape && std::getline(lines >> std::ws, profile);) shapes[profile] = shape;
}

bool NumberedSections_c::HasChanged(const std::string& profile) {
    if (last && last->first == profile) return last->second;
    const auto [entry, isNew] = asked.try_emplace(profile, false);
    if (isNew)
        if (const std::string now = shapeOf(profile); !now.empty()) {
            // An empty entry means the profile was not recorded before, which is no change. The
            // answer stays in asked, because the old hash is lost here.
            std::string& before = shapes[profile];
            entry->second = !before.empty() && before != now;
            before = now;
        }
    // Elements of an unordered_map keep their address when it grows, so this pointer outlives
    // later insertions.
    last = &*entry;
    return entry->second;
}

void NumberedSections_c::Store() const {
    std::string lines;
    for (const auto& [profile, shape] : shapes) lines += shape + ' ' + profile + '\n';
    if (lines != metaText(sectionList)) db().SetMeta(sectionList, lines);
}

}  // namespace model
