/*
 * Picks the bars of a group or mesh that a view draws and gives their centre lines in the view's
 * own coordinate system. The bars are made from the model's record, and where a selection or a
 * count depends on what the view shows, they are tested against its box. DrawnOfSome reads the
 * settings of the part, DrawnOf turns them into indices and lineIn turns the bars into lines.
 */
#include "plana/visible_bars.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

std::vector<Vector_c> lineIn(const drView_s& view, const reinforcement::Bar_s& bar) {
    const geoTransformation_t system = systemOf(view.system);
    std::vector<Vector_c> line = reinforcement::CentreLine(bar);
    for (Vector_c& p : line) p = geometry::TransformPoint(system.toLocal, p);
    return line;
}

}  // namespace

std::optional<int> CountVisibleBars(int bars, int view) {
    const drView_s* shown = state().current ? state().current->View(view) : nullptr;
    const auto* record = model().Get<db_rebar_s>(bars);
    if (!shown || !record || model::objects::IsMesh(*record)) return std::nullopt;
    const std::vector<reinforcement::Bar_s> all = model::objects::MakeBars(*record).longitudinal;
    if (!cutsOut(*shown)) return int(all.size());
    return int(std::ranges::count_if(all, [&](const auto& bar) { return middleWithin(shown->box, lineIn(*shown, bar)).has_value(); }));
}

std::vector<size_t> DrawnOf(const std::vector<reinforcement::Bar_s>& bars, const drView_s& view, int howMany, std::optional<double> place) {
    if (bars.empty()) return {};
    // A chosen place wins over howMany and over what the view shows: of 11 bars, 0.34 gives 3.4
    // and so index 3. The empty list has to be dealt with before, as size() - 1 would wrap round.
    if (place) return {static_cast<size_t>(std::lround(std::clamp(*place, 0.0, 1.0) * double(bars.size() - 1)))};
    std::vector<size_t> seen;
    const bool isEachSeen = howMany <= ALL_BARS || !cutsOut(view);
    for (size_t i = 0; i < bars.size(); ++i)
        if (isEachSeen || middleWithin(view.box, lineIn(view, bars[i]))) seen.push_back(i);
    if (howMany <= ALL_BARS || seen.empty()) return seen;
    // If the view shows bars 4 to 7, the middle one is seen[2], number 6, and first and last are 4
    // and 7. A single seen bar isn't listed twice.
    if (howMany == MIDDLE_BAR) return {seen[seen.size() / 2]};
    return howMany == FIRST_AND_LAST_BAR && seen.size() > 1 ? std::vector{seen.front(), seen.back()} : std::vector{seen.front()};
}

std::vector<std::vector<Vector_c>> DrawnOfSome(const drPart_s& part, const drView_s& view) {
    const auto* record = model().Get<db_rebar_s>(part.model);
    if (!record) return {};
    const bool isMesh = model::objects::IsMesh(*record);
    // A group's 0 is raised to ALL_BARS, while a mesh keeps its 0, which below leaves out the bars
    // of that direction.
    const int along = isMesh ? part.mesh.value.visibility_longitudinal : std::max(part.bars.value.visibility_in_groups, int(ALL_BARS));
    const int across = isMesh ? part.mesh.value.visibility_crossing : ALL_BARS;
    if (along == ALL_BARS && across == ALL_BARS && !part.custom1 && !part.custom2) return {};
    const model::objects::Bars_s all = model::objects::MakeBars(*record);
    std::vector<std::vector<Vector_c>> lines;
    const auto add = [&](const std::vector<reinforcement::Bar_s>& bars, int howMany, std::optional<double> place) {
        for (const size_t i : DrawnOf(bars, view, howMany, place)) lines.push_back(lineIn(view, bars[i]));
    };
    if (!isMesh || along) add(all.longitudinal, along, part.custom1 ? std::optional(part.t1) : std::nullopt);
    if (isMesh && across) add(all.cross, across, part.custom2 ? std::optional(part.t2) : std::nullopt);
    return lines;
}

}  // namespace drawings
