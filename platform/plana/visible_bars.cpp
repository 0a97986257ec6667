#include "plana/visible_bars.h"

#include <algorithm>

#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

std::optional<int> CountVisibleBars(int bars, int view) {
    const drView_s* shown = state().current ? state().current->View(view) : nullptr;
    const auto* record = model().Get<db_rebar_s>(bars);
    if (!shown || !record || model::objects::IsMesh(*record)) return std::nullopt;
    const std::vector<reinforcement::Bar_s> all = model::objects::MakeBars(*record).longitudinal;
    if (!cutsOut(*shown)) return int(all.size());
    const geoTransformation_t system = systemOf(shown->system);
    return int(std::ranges::count_if(all, [&](const reinforcement::Bar_s& bar) {
        std::vector<Vector_c> line;
        for (const Vector_c& p : reinforcement::CentreLine(bar)) line.push_back(geometry::TransformPoint(system.toLocal, p));
        return middleWithin(shown->box, line).has_value();
    }));
}

}  // namespace drawings
