/*
 * Makes the dead loads of the frame: line loads along bars from their section area, and loads on
 * areas from their thickness. Areas also get the pressures listed in their part's properties, each
 * in its own load group. Lengths are in mm and forces in N, so densities are brought to kg/mm³
 * first.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <map>
#include <string>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/load.h"
#include "indexa/catalogs.h"

// The weight of the parts, and what their properties put on them.

namespace analysis::spreading {

namespace {

constexpr double gravity = 9.81;

}  // namespace

void Spreader_c::AddWeights() {
    const auto densityOf = [](const db_analysis_part_s& part) {
        const double density = catalogs::MaterialCatalog_i::Get()->GetDensity(materialOf(part));
        // Without a density in the catalog, concrete counts as 2500 and anything else as 7850.
        return (density > 0 ? density : model::Model_i::Get()->IsConcrete(part.part) ? 2500 : 7850) * 1e-9;  // kg/mm³
    };
    // Each profile's area is looked up once, however many bars share it.
    std::map<std::string, double> areas;
    for (size_t i = 0; i < frame.bars.size(); ++i) {
        const auto* part = db().Get<db_analysis_part_s>(frame.bars[i].analysisPart);
        const std::string profile = part ? sectionOf(frame.bars[i]) : "";
        const auto [known, isNew] = areas.try_emplace(profile);
        if (isNew) known->second = areaOf(profile);
        // A missing part ends here with area 0, so add can rely on part being set.
        const double area = part && part->selfWeight ? known->second : 0;
        if (!(area > 0)) continue;
        const auto add = [&](double from, double to, double areaFrom, double areaTo) {
            Load_s& made = Make(LOAD_SELF_WEIGHT, static_cast<int>(i), nullptr);
            made.group = group;
            made.from = from;
            made.to = to;
            const double weight = densityOf(*part) * gravity;
            // N per mm: 10000 mm² at 7850 kg/m³ gives about 0.77.
            made.force = {0, 0, -areaFrom * weight};
            made.forceTo = {0, 0, -areaTo * weight};
        };
        if (!changesAlong(profile)) {
            add(0, 1, area, area);
            continue;
        }
        const Bar_s& bar = frame.bars[i];
        constexpr int pieces = 8;
        const auto areaAt = [&](int piece) {
            CrossSection_s section;
            // Measured along the whole part, not this bar: starting 2000 into a part of 8000 with
            // a length of 4000, piece 4 begins at 0.5. Where no section is found, the profile's
            // general area is used.
            const double place = (bar.before + bar.Length() * piece / pieces) / std::max(bar.whole, bar.Length());
            return sectionAt(profile, std::min(place, 1.0), section) ? section.area : area;
        };
        for (int k = 0; k < pieces; ++k) add(k / double(pieces), (k + 1) / double(pieces), areaAt(k), areaAt(k + 1));
    }
    for (const Area_s& area : frame.areas) {
        const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
        if (!part || area.corners.size() < 3 || part->isOnGround) continue;
        // N/mm²: 200 mm at 2500 kg/m³ gives about 0.0049.
        if (part->selfWeight && area.thickness > 0) AddOnArea(area, *part, group, {0, 0, -area.thickness * densityOf(*part) * gravity});
        for (const auto& [id, pressure] : part->loadGeneration) {  // N/m²; along z it presses, and lifts where it is negative
            const auto* of = db().Get<db_loadgroup_s>(id);
            constexpr Vector_c ways[] = {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
            // The clamp keeps the direction inside the table. 5000 N/m² in direction 3 becomes
            // 0.005 N/mm² downwards.
            if (of) AddOnArea(area, *part, id, ways[std::clamp(of->direction, 0, 6)] * (pressure * 1e-6));
        }
    }
}

}  // namespace analysis::spreading
