/*
 * Keeps chains of dimensions outside a view clear of each other and of the labels of the grid. For
 * each of the four sides, chainsBeyond collects the chains from the inside out, measured on paper,
 * and keepChainsApart pushes them outwards as far as their texts need. Each set remembers how far
 * it was moved, so its own level can be worked out again and a second run doesn't add to the
 * first. Chains placed by hand stay, and the others go round them. closeUpChains takes the moves
 * back.
 */
#include "plana/making/chain_distance.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/detail_chains.h"
#include "plana/making/grid_labels.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/plan_detail.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

constexpr const char* wayOut = "__out of the way";  // how far it has moved

// A set that was never moved has no such attribute and counts as 0. The set must exist.
double wayOf(int set) {
    const auto* way = std::get_if<double>(state().current->store.Find(set)->Attribute(wayOut));
    return way ? *way : 0;
}

struct Figure_s {
    double from = 0, to = 0;      // along its line, on paper
    double inner = 0, outer = 0;  // how far it reaches to both sides of the line
};

constexpr double air = 0.3;

struct Chain_s {
    int set = 0;
    double level = 0;  // on paper, where it belongs
    double moved = 0;  // from there
    std::vector<Figure_s> figures{};
    Figure_s line{};

    // How far the next chain outwards has to stand from this one. With a text reaching 4 outwards,
    // that is 4.3, and 5.5 if a text of the next one reaches 1.5 inwards at the same place along
    // the line.
    double RoomBefore(const Chain_s& next) const {  // that they need
        double room = 0;
        for (const Figure_s& own : figures) {
            room = std::max(room, own.outer + air);
            for (const Figure_s& other : next.figures)
                if (own.from < other.to && other.from < own.to) room = std::max(room, own.outer + other.inner);
        }
        return room;
    }
    // Unlike RoomBefore, this counts the lines themselves and asks for nothing where the chains
    // don't overlap. Ends that only touch don't overlap, so chains that continue each other get 0.
    double RoomWhereMeeting(const Chain_s& next) const {  // 0: they run past each other
        double room = 0;
        const auto keepApart = [&room](const Figure_s& own, const Figure_s& other) {
            if (own.from < other.to && other.from < own.to) room = std::max(room, own.outer + other.inner + air);
        };
        keepApart(line, next.line);
        for (const Figure_s& own : figures) {
            keepApart(own, next.line);
            for (const Figure_s& other : next.figures) keepApart(own, other);
        }
        for (const Figure_s& other : next.figures) keepApart(line, other);
        return room;
    }
};

bool isPlacedByHand(int set) { return isSetKept(set) || hasHandPlace(set); }

// On this side of the view, the inner ones first
std::vector<Chain_s> chainsBeyond(const drView_s& view, const Vector_c& up, bool (*isWanted)(int set)) {
    // The first dimension speaks for its whole set. A set counts only if it points to this side,
    // which keeps it out of the other three, and if its line lies on or beyond the border. The
    // direction given must have length 1.
    const ViewMap_c map(view);
    const double border = reachOnPaper(map, view.box, up);
    std::vector<Chain_s> chains;
    for (const int id : all().GetObjectIds(GR_O_DIM_SET, view.world)) {
        const Ids_t members = all().GetMembers(id);
        const auto* first = members.empty() ? nullptr : state().current->store.Get<drDimension_s>(members.front());
        if (!first || first->main_type > 2 || !isWanted(id) || Dot(geometry::Normalised(first->direction), up) < 0.999) continue;
        const double now = reachOnPaper(map, first->reference, up) + first->distance;
        if (now < border) continue;
        Chain_s& chain = chains.emplace_back(id, now, wayOf(id));
        // What the reading gives is the place after earlier moves: a chain at 30 that was moved by
        // 8 belongs at 22.
        chain.level -= chain.moved;
        // An empty range, which the first point sets at both ends.
        chain.line = {1e300, -1e300};
        for (const Vector_c& p : pointsOfSet(id)) {
            // The same direction along the chain as for the texts below; the two are compared with
            // each other.
            const double at = reachOnPaper(map, p, {up.y, -up.x, 0});
            chain.line.from = std::min(chain.line.from, at);
            chain.line.to = std::max(chain.line.to, at);
        }
        for (const int member : members)
            for (const Rect_s& text : textsOf(member)) {
                const auto [low, high] = std::minmax({up.x * text.x0 + up.y * text.y0, up.x * text.x1 + up.y * text.y1});
                const auto [from, to] = std::minmax({up.y * text.x0 - up.x * text.y0, up.y * text.x1 - up.x * text.y1});
                // Reaches are taken from where the line is now, and so hold wherever it moves:
                // with the line at 30 and a text from 31 to 34, they are -1 inwards and 4
                // outwards.
                chain.figures.emplace_back(from, to, now - low, high - now);
            }
    }
    // By the level where they belong, so earlier moves don't change the order.
    std::ranges::stable_sort(chains, {}, &Chain_s::level);
    return chains;
}

// The way is the whole distance from the chain's own level, not an addition: one moved by 8 that
// now needs 5 comes back by 3. The set notes it for the next run.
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

// A negative value brings the labels back in, though no nearer than the offset set for the view.
void moveLabels(const drView_s& view, const Vector_c& up, double by) {  // of the lines that run to this side
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        if (!all().ReadRecord(id, line)) continue;
        const double along = Dot(geometry::Normalised(line.points[1] - line.points[0]), up);
        if (std::abs(along) < 0.999) continue;
        // A line has an offset at each end; the one that points to this side is changed.
        drOwn<double>& offset = along > 0 ? line.offset2 : line.offset;
        offset.Take(std::max<double>(offset.value + by, view.grid.value.offset));
        state().current->store.Update(line);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_GRID_LINE);
    }
}

// How much farther out a chain has to go that would run over what the user has placed
double wayAround(const std::vector<Chain_s>& placedByHand, const Chain_s& chain, double way) {
    // Works from the inside out, and what one obstacle adds counts for the next. With an obstacle
    // at 20 that needs 5.5, a chain at 22 gets 3.5 more and one at 18 gets 7.5 if it is too close
    // there; both then stand at 25.5.
    double more = 0;
    for (const Chain_s& other : placedByHand) {  // the inner ones first
        const double beyond = chain.level + way + more - other.level;
        const double room = beyond > 0 ? other.RoomWhereMeeting(chain) : chain.RoomWhereMeeting(other);
        if (std::abs(beyond) < room - 0.01) more += other.RoomWhereMeeting(chain) - beyond;
    }
    return more;
}

// Labels of the grid stand beyond the dimensions that would reach into them.
void keepLabelsClear(const drView_s& view, const Vector_c& up) {
    const ViewMap_c map(view);
    const std::vector<Chain_s> chains = chainsBeyond(view, up, [](int) { return true; });
    double by = 0;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        if (!all().ReadRecord(id, line) || !(line.places & GRID_SHOWN)) continue;
        const double along = Dot(geometry::Normalised(line.points[1] - line.points[0]), up);
        const drOwn<double>& offset = along > 0 ? line.offset2 : line.offset;
        if (std::abs(along) < 0.999 || !offset.follow || !(line.places & (along > 0 ? 32 : 16))) continue;
        const Vector_c& end = line.points[along > 0];
        const double half = gridLabelHeight(line) / 2, at = reachOnPaper(map, end, {up.y, -up.x, 0}),
                     from = reachOnPaper(map, end, up) + offset;
        // Only what lies within half the height of the label to either side counts. With a line at
        // 30, a text reaching 4 outwards and a label starting at 32, the labels have to go 2.3.
        const auto reaches = [&](const Figure_s& figure, double level) {
            if (figure.from < at + half && figure.to > at - half) by = std::max(by, level + figure.outer + air - from);
        };
        for (const Chain_s& chain : chains) {
            reaches(chain.line, chain.level + chain.moved);
            for (const Figure_s& figure : chain.figures) reaches(figure, chain.level + chain.moved);
        }
    }
    // The need includes the air itself, so up to that value nothing reaches into a label yet.
    if (by > air) moveLabels(view, up, by);
}

}  // namespace

// Sends chains back to their own level, in views of the model without a curve. Labels of the grid
// stay where they are.
void closeUpChains(int viewId) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type != GR_V_MODEL || !found->curve.empty()) return;
    const drView_s view = *found;
    for (const Vector_c& up : {Vector_c{-1, 0, 0}, Vector_c{1, 0, 0}, Vector_c{0, -1, 0}, Vector_c{0, 1, 0}})
        for (const Chain_s& chain : chainsBeyond(view, up, [](int set) { return !isPlacedByHand(set); }))
            if (chain.moved != 0) move(view, chain, 0);
}

// Can be run again at any time: gaps are worked out from the chains' own levels, not from where
// they stand now.
void keepChainsApart(int viewId) {
    constexpr double least = 0.1;
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->part_id || !found->curve.empty() || isOverview(*found)) return;
    const drView_s view = *found;
    const bool isOfBase = view.view_type == GR_V_BOLT;
    // The least gap between chains, from 3.5 to 14: a spacing of 16 gives 5.6.
    const double usual = 0.7 * std::clamp(state().current->Properties().dimensions.DimensionLinesSpacing / 2, 5.0, 20.0);
    for (const Vector_c& up : {Vector_c{-1, 0, 0}, Vector_c{1, 0, 0}, Vector_c{0, -1, 0}, Vector_c{0, 1, 0}}) {
        std::vector<Chain_s> chains;
        // In views of bases the chains stay put, and only the labels are kept clear of them.
        if (!isOfBase) chains = chainsBeyond(view, up, [](int set) { return !isPlacedByHand(set); });
        const std::vector<Chain_s> placedByHand = chainsBeyond(view, up, isPlacedByHand);
        // Grows from chain to chain, as each one pushed out pushes those beyond it. Chains at 10,
        // 15 and 20 that need 7 between them move by 0, 2 and 4, to 10, 17 and 24.
        double way = 0;
        for (size_t i = 0; i < chains.size(); ++i) {
            const double room = i ? chains[i].level - chains[i - 1].level : 0;
            // Chains at most 1 apart that don't meet stay side by side on one line and add no gap.
            const bool isInLine = !i || (room <= 1 && chains[i - 1].RoomWhereMeeting(chains[i]) == 0);  // one goes on where the other ends
            if (!isInLine) way += std::max(std::max(chains[i - 1].RoomBefore(chains[i]), usual) - room, 0.0);
            way += wayAround(placedByHand, chains[i], way);
            if (std::abs(way - chains[i].moved) > least) move(view, chains[i], way);
        }
        // The labels go as far as the outermost chain has just gone. Its noted move is still the
        // one from before this run, so the difference is negative when it has come back in.
        if (!chains.empty() && std::abs(way - chains.back().moved) > least) moveLabels(view, up, way - chains.back().moved);
        keepLabelsClear(view, up);
    }
}

}  // namespace drawings
