/*
 * Brings a pressure on an area down to bars and walls as pieces in result. AddOnArea makes a load
 * of it, and PanelOn finds the bars at the area by way of Touched, drops those that only brace and
 * settles how the load spans. SpreadPanel then appends the pieces, and TakeOpenings appends
 * opposite ones over the same panel where something is cut out. An area without carriers, or with
 * only the feet of columns around it, leaves no pieces: its part goes into grounded, which Spread
 * logs.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "calvix/state.h"
#include "corpa/records/load.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

// What lies on slabs, plates and walls, their weight too, goes to the bars that they touch.

using geometry::Dot;

namespace analysis::spreading {

// Chooses by the grid, then by boxes, then by the distance to the area itself. The area needs at
// least one corner, as the first is read unasked.
std::vector<int> Spreader_c::Touched(const Area_s& area) {
    constexpr double size = 5000;
    const auto forEachCell = [](const Vector_c& low, const Vector_c& high, auto use) {
        // Rounds down on both sides of zero: from -100 to 5200 the cells are -1, 0 and 1, while a
        // plain cast would put -100 into cell 0.
        const auto cell = [](double value) { return static_cast<int>(std::floor(value / size)); };
        for (int x = cell(low.x); x <= cell(high.x); ++x)
            for (int y = cell(low.y); y <= cell(high.y); ++y) use(std::pair(x, y));
    };
    const auto boxOf = [this](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double reach = std::max(bar.reach, 0.0) + 200;
        const Vector_c around{reach, reach, reach};
        return std::pair(leastOf(bar.a, bar.b) - around, mostOf(bar.a, bar.b) + around);
    };
    // Filled on the first call and kept for all later ones, so the bars must not move or change
    // their number afterwards.
    if (cells.empty())
        for (const int i : every) forEachCell(boxOf(i).first, boxOf(i).second, [&](const auto& cell) { cells[cell].push_back(i); });
    Vector_c low = area.corners[0], high = low;
    for (const Vector_c& corner : area.corners) {
        low = leastOf(low, corner);
        high = mostOf(high, corner);
    }
    const Vector_c around{area.thickness, area.thickness, area.thickness};
    low = low - around;
    high = high + around;
    std::vector<int> found;
    forEachCell(low, high, [&](const auto& cell) {
        if (const auto bars = cells.find(cell); bars != cells.end())
            for (const int i : bars->second)
                if (const auto [from, to] = boxOf(i);
                    from.x <= high.x && from.y <= high.y && from.z <= high.z && to.x >= low.x && to.y >= low.y && to.z >= low.z)
                    found.push_back(i);
    });
    // A bar may turn up once for each cell it runs through, and unique drops only equal
    // neighbours, so sorting comes first.
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    std::vector<int> close;  // the boxes of sloping and turned ones meet from afar
    std::ranges::copy_if(found, std::back_inserter(close), [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        return touches(area.corners, bar.a, bar.b, std::max(bar.reach, 0.0) + 200 + area.thickness);
    });
    // If none is truly close, the rougher choice by boxes still counts, so that the area isn't
    // left without bars.
    return close.empty() ? found : close;
}

// Of the bars around a wall those that it stands on
std::vector<int> Spreader_c::Under(const Area_s& area, const std::vector<int>& touched) const {
    const double bottom = std::ranges::min(area.corners, {}, &Vector_c::z).z;
    std::vector<int> found;
    std::ranges::copy_if(touched, std::back_inserter(found), [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double reach = std::max(bar.reach, 0.0) + 200;
        // Even the higher end has to stay below the limit: with a reach of 100 it may lie nearly
        // 300 above the lowest corner. The 0.7 keeps out what rises at more than about 44 degrees.
        return std::max(bar.a.z, bar.b.z) < bottom + reach && std::abs(geometry::Normalised(bar.b - bar.a).z) < 0.7;
    });
    return found;
}

// And where it hangs or stands between columns, all but what stands on it
std::vector<int> Spreader_c::Below(const Area_s& area, const std::vector<int>& touched) const {
    std::vector<int> found = Under(area, touched);
    if (!found.empty()) return found;
    const double top = std::ranges::max(area.corners, {}, &Vector_c::z).z;
    std::ranges::copy_if(touched, std::back_inserter(found), [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const bool isStartLow = bar.b.z > bar.a.z;
        const double rise = std::abs(bar.b.z - bar.a.z), foot = std::min(bar.a.z, bar.b.z);
        // What is nearly level, starts well below the top or has no nodes stays in any case. A
        // column of 3000 with its foot at the top rises by more than 300, so its lower node
        // decides: if that is supported, the column is left out.
        if (rise < 0.1 * bar.Length() || foot < top - 200 || bar.nodes.empty()) return true;
        return !frame.nodes[static_cast<size_t>((isStartLow ? bar.nodes.front() : bar.nodes.back()).second)].supported;
    });
    const auto isColumnBeside = [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        return std::abs(bar.b.z - bar.a.z) > 0.9 * bar.Length() && std::min(bar.a.z, bar.b.z) < top - 200;
    };
    if (std::ranges::count_if(found, isColumnBeside) > 1)  // it stands between them, and doesn't hang on a beam above
        std::erase_if(found, [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            return std::min(bar.a.z, bar.b.z) > top - 200;
        });
    return found;
}

// Columns that hold a slab where no beam is near
std::vector<int> Spreader_c::ColumnsWithin(const Area_s& area, const Panel_s& panel, const std::vector<int>& touched,
                                           const db_load_s& load) const {
    std::vector<int> found;
    std::ranges::copy_if(touched, std::back_inserter(found), [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double rise = Dot(bar.b - bar.a, panel.normal), reach = std::max(bar.reach, 0.0);
        if (std::abs(rise) < 0.9 * bar.Length() || !Passes(load, bar.part)) return false;
        // Where the axis meets the plane of the slab, held to the bar itself: with a rise of 3000
        // and the plane 4000 from its start, 1.33 becomes 1, and the next test sees that end 1000
        // away.
        const Vector_c at = bar.At(std::clamp(Dot(area.corners[0] - bar.a, panel.normal) / rise, 0.0, 1.0));
        if (std::abs(Dot(at - area.corners[0], panel.normal)) > panel.reach + reach) return false;
        // The panel must not hold the new columns yet, since Nearest tells how far its present
        // carriers are: one within 500 plus the reach makes the column needless.
        return awayFrom(area.corners, panel.normal, at) == 0 && Nearest(panel, at).distance > 500 + reach;
    });
    return found;
}

// A load on an area goes to the bars and walls that this touches, as that of a panel; one along it, or on columns alone, to the nearest
// of them.
Panel_s Spreader_c::PanelOn(const Area_s& area, db_load_s& load, const Vector_c& way) {
    // Changes the caller's load: its id, its reach, perhaps its filter and its spanning, which
    // AddOnArea reads again afterwards.
    load.id = -area.id;
    load.reach.fill(area.thickness + 200);
    if (const auto* part = db().Get<db_analysis_part_s>(area.analysisPart)) {
        load.filterMode = part->loadPartNamesOn ? 0 : 1;
        load.filter = part->loadPartNames;
    }
    std::vector<int> touched = Touched(area);
    Panel_s panel = PanelOf(load, area.corners, touched);
    // A weight gives 1 on a level slab and 0 on an upright wall; above about 17 degrees to the
    // plane a load counts as across.
    const bool isAcross = std::abs(Dot(panel.normal, way)) > 0.3;
    const auto isBrace = [&](int i) {  // it only comes up to the slab: what it meets there carries
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double a = std::abs(Dot(bar.a - area.corners[0], panel.normal)), b = std::abs(Dot(bar.b - area.corners[0], panel.normal));
        const double slope = std::abs(Dot(geometry::Normalised(bar.b - bar.a), panel.normal));
        return slope > 0.1 && slope < 0.9 && std::max(a, b) > panel.reach + std::max(bar.reach, 0.0);
    };
    // If there is nothing but braces they stay, or the area would lose all that it touches.
    if (isAcross && !std::ranges::all_of(touched, isBrace)) {
        std::erase_if(touched, isBrace);
        std::erase_if(panel.bars, isBrace);
    }
    panel.near = panel.bars;
    for (const int i : panel.spanned) spanned.insert(frame.bars[static_cast<size_t>(i)].part);
    std::erase_if(panel.sides, [&](const Side_s& side) {
        return !isAcross || !touches(area.corners, side.a, side.b, area.thickness + 200 + side.wall->thickness);
    });
    if (!isAcross || panel.bars.empty() || panel.bars.size() + panel.sides.size() < 2) {
        std::vector<int> named;
        std::ranges::copy_if(touched, std::back_inserter(named),
                             [&](int i) { return Passes(load, frame.bars[static_cast<size_t>(i)].part); });
        if (!named.empty()) touched = std::move(named);
        panel.bars = panel.near = isAcross || std::abs(way.z) < 0.7 ? touched : Below(area, touched);
        panel.leaving.clear();
        // At 0 SharesAt no longer spans one way, unless it must surround the point, and turns to
        // the nearest.
        load.spanning = 0;
        const auto wall = std::ranges::find(walls, area.part, &Wall_s::part);
        const bool isWeight = !isAcross && std::abs(way.z) > 0.7 && load.filter.empty();
        // Below also takes what is beside or above, so Under is asked again here: a wall with
        // nothing beneath it bears its own weight, or gives it to its columns if it has some.
        if (isWeight && wall != walls.end() && Under(area, touched).empty()) {
            if (wall->columns.empty())
                panel.standing = &*wall;
            else
                panel.bars = panel.near = wall->columns;
        }
    } else if (const std::vector<int> columns = ColumnsWithin(area, panel, touched, load); !columns.empty()) {
        panel.bars.insert(panel.bars.end(), columns.begin(), columns.end());
        panel.near = panel.bars;
        load.spanning = 0;
    }
    return panel;
}

void Spreader_c::AddOnArea(const Area_s& area, const db_analysis_part_s& part, int group, const Vector_c& pressure) {
    db_load_s load;
    load.type = DB_UNIFORM_LOAD;
    load.loadGroup = group;
    load.magnitudes.fill(pressure);
    load.spanning = part.loadSpanning;
    load.primaryAxis = part.primaryAxis;
    const Panel_s panel = PanelOn(area, load, geometry::Normalised(pressure));
    const size_t first = result.size();
    if (!panel.standing && (panel.bars.empty() || LiesBetweenFeet(area, panel))) {
        // The blank before the number keeps part 5 from being taken for the end of 15; areas of
        // one part in succession add it once.
        if (const std::string id = ' ' + std::to_string(area.part); !grounded.ends_with(id)) grounded += id;
        return;
    }
    // PanelOn may have set spanning to 0 by now, which gives 2 instead of 4; a margin above 1000
    // gives 20 whatever the spanning.
    SpreadPanel(load, area.corners, panel, panel.margin > 1000 ? 20 : load.spanning ? 4 : 2);
    TakeOpenings(area, load, panel);
    // Reaches over the pieces of the openings too, so that none of them keeps the negative id.
    for (size_t i = first; i < result.size(); ++i) result[i].load = 0;
}

// A floor on the ground touches nothing but columns that stand there: it doesn't hang on them.
bool Spreader_c::LiesBetweenFeet(const Area_s& area, const Panel_s& panel) const {
    const Vector_c normal = geometry::NormalOf(area.corners);
    return panel.sides.empty() && std::abs(normal.z) > 0.7 && std::ranges::all_of(panel.bars, [&](int i) {
               const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
               if (!isColumn(bar) || bar.nodes.empty()) return false;
               const int node = (bar.a.z < bar.b.z ? bar.nodes.front() : bar.nodes.back()).second;
               const Node_s& foot = frame.nodes[static_cast<size_t>(node)];
               return foot.supported && std::abs(Dot(foot.at - area.corners[0], normal)) < area.thickness + 200;
           });
}

// Where a slab has been cut out it has no weight, and nothing lies on it: as much lifts there as would press.
void Spreader_c::TakeOpenings(const Area_s& area, const db_load_s& load, const Panel_s& panel) {
    const Vector_c normal = geometry::NormalOf(area.corners);
    const auto isWithin = [&normal](const std::vector<Vector_c>& corners, const Vector_c& p) { return awayFrom(corners, normal, p) == 0; };
    std::vector<std::vector<Vector_c>> taken;  // openings may overlap
    for (const Opening_s& opening : area.openings) {
        const double facing = Dot(geometry::NormalOf(opening.corners), normal);
        if (std::abs(facing) < 0.9) continue;  // a bevel
        std::vector<Vector_c> corners;
        for (const Vector_c& corner : opening.corners) corners.push_back(corner - normal * Dot(corner - area.corners[0], normal));
        // Keeps the outline turning the same way about panel.normal, whichever way the opening
        // faces.
        if (facing * Dot(panel.normal, normal) < 0) std::ranges::reverse(corners);
        db_load_s lifting = load;
        // A recess of 50 in a slab of 200 lifts a quarter of the pressure; one deeper than the
        // slab lifts no more than all of it, and so does one in an area without thickness.
        const double share = area.thickness > 0 ? std::min(opening.depth / area.thickness, 1.0) : 1;
        for (Vector_c& pressure : lifting.magnitudes) pressure = pressure * -share;
        SpreadPanel(lifting, corners, panel, 20, [&](const Vector_c& p) {
            return isWithin(area.corners, p) && std::ranges::none_of(taken, [&](const auto& before) { return isWithin(before, p); });
        });
        // Added only after it is spread, or the opening would rule out its own points.
        taken.push_back(std::move(corners));
    }
}

}  // namespace analysis::spreading
