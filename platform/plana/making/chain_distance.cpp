#include "plana/making/chain_distance.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/plan_detail.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

constexpr const char* wayOut = "__out of the way";  // how far it has moved

double wayOf(int set) {
    const auto* way = std::get_if<double>(state().current->store.Find(set)->Attribute(wayOut));
    return way ? *way : 0;
}

struct Figure_s {
    double from = 0, to = 0;     // along its line, on paper
    double inner = 0, outer = 0;  // how far it reaches to both sides of the line
};

struct Chain_s {
    int set = 0;
    double level = 0;  // on paper, where it belongs
    double moved = 0;  // from there
    std::vector<Figure_s> figures{};

    double RoomBefore(const Chain_s& next) const {  // that they need
        constexpr double air = 0.3;
        double room = 0;
        for (const Figure_s& own : figures) {
            room = std::max(room, own.outer + air);
            for (const Figure_s& other : next.figures)
                if (own.from < other.to && other.from < own.to) room = std::max(room, own.outer + other.inner);
        }
        return room;
    }
};

std::vector<Chain_s> chainsBeyond(const drView_s& view, const Vector_c& up) {  // on this side of the view, the inner ones first
    const ViewMap_c map(view);
    const double border = reachOnPaper(map, view.box, up);
    std::vector<Chain_s> chains;
    for (const int id : all().GetObjectIds(GR_O_DIM_SET, view.world)) {
        const Ids_t members = all().GetMembers(id);
        const auto* first = members.empty() ? nullptr : state().current->store.Get<drDimension_s>(members.front());
        if (!first || first->main_type > 2 || isSetKept(id) || Dot(geometry::Normalised(first->direction), up) < 0.999) continue;
        const double now = reachOnPaper(map, first->reference, up) + first->distance;
        if (now < border) continue;
        Chain_s& chain = chains.emplace_back(id, now, wayOf(id));
        chain.level -= chain.moved;
        for (const int member : members)
            for (const Rect_s& text : textsOf(member)) {
                const auto [low, high] = std::minmax({up.x * text.x0 + up.y * text.y0, up.x * text.x1 + up.y * text.y1});
                const auto [from, to] = std::minmax({up.y * text.x0 - up.x * text.y0, up.y * text.x1 - up.x * text.y1});
                chain.figures.emplace_back(from, to, now - low, high - now);
            }
    }
    std::ranges::stable_sort(chains, {}, &Chain_s::level);
    return chains;
}

void move(const drView_s& view, const Chain_s& chain, double way) {
    for (const int id : all().GetMembers(chain.set)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        d.distance += way - chain.moved;
        state().current->store.Update(d);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_DIMENSION);
    }
    state().current->store.SetAttribute(chain.set, wayOut, way);
}

void moveLabels(const drView_s& view, const Vector_c& up, double by) {  // of the lines that run to this side
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        if (!all().ReadRecord(id, line)) continue;
        const double along = Dot(geometry::Normalised(line.points[1] - line.points[0]), up);
        if (std::abs(along) < 0.999) continue;
        drOwn<double>& offset = along > 0 ? line.offset2 : line.offset;
        offset.Take(std::max<double>(offset.value + by, view.grid.value.offset));
        state().current->store.Update(line);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_GRID_LINE);
    }
}

}  // namespace

void keepChainsApart(int viewId) {
    constexpr double least = 0.1;
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->part_id || found->view_type != GR_V_MODEL || !found->curve.empty() || isOverview(*found)) return;
    const drView_s view = *found;
    for (const Vector_c& up : {Vector_c{-1, 0, 0}, Vector_c{1, 0, 0}, Vector_c{0, -1, 0}, Vector_c{0, 1, 0}}) {
        const std::vector<Chain_s> chains = chainsBeyond(view, up);
        double way = 0;
        for (size_t i = 0; i < chains.size(); ++i) {
            const double room = i ? chains[i].level - chains[i - 1].level : 0;
            if (room > 1) way += std::max(chains[i - 1].RoomBefore(chains[i]) - room, 0.0);  // else both are one line
            if (std::abs(way - chains[i].moved) > least) move(view, chains[i], way);
        }
        if (!chains.empty() && std::abs(way - chains.back().moved) > least) moveLabels(view, up, way - chains.back().moved);
    }
}

}  // namespace drawings
