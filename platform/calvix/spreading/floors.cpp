#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "corpa/records/load.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

// The slab on which a load lies: it goes to what carries that.

using geometry::Dot;

namespace analysis::spreading {

// What lies on a floor goes to what carries that, else to the bars of the panel
Shares_t Spreader_c::SharesOf(const Panel_s& panel, const db_load_s& load, const Vector_c& p, bool mustSurround) {
    const Floor_s* floor = FloorAt(load, panel.normal, p);
    return floor ? SharesOn(*floor, p) : SharesAt(panel, load, p, mustSurround);
}

Shares_t Spreader_c::SharesOn(const Floor_s& floor, const Vector_c& p) {
    return SharesAt(floor.panel, floor.load, p - floor.panel.normal * Dot(p - floor.corner, floor.panel.normal), false);
}

const Floor_s* Spreader_c::FloorAt(const db_load_s& load, const Vector_c& way, const Vector_c& p) {
    if (load.id < 0 || !load.filter.empty() || CarrierOf(load)) return nullptr;
    if (const std::pair now(load.id, load.primaryAxis); now != floorsOf) {
        floors.clear();
        floorsOf = now;
    }
    for (const uint32_t i : floorBoxes.FindAround(p, 1)) {
        const Area_s& area = frame.areas[i];
        const Vector_c normal = geometry::NormalOf(area.corners);
        if (std::abs(normal.z) < 0.7 || std::abs(Dot(normal, way)) < 0.7 || awayFrom(area.corners, normal, p) > besideFloor) continue;
        const auto [floor, isNew] = floors.try_emplace(static_cast<int>(i), Floor_s{load, {}, area.corners[0]});
        if (isNew) {
            if (load.type == DB_POINT_LOAD || load.type == DB_LINE_LOAD) floor->second.load.spanning = std::max(load.spanning, 1);
            floor->second.panel = PanelOn(area, floor->second.load, way);
        }
        const auto& [itsLoad, panel, corner] = floor->second;
        const size_t carriers = panel.bars.size() + panel.sides.size();
        if (carriers > 1 || (carriers && !itsLoad.filter.empty())) return &floor->second;  // else it is a loose plate
    }
    return nullptr;
}

}  // namespace analysis::spreading
