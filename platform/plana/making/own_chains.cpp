/*
 * Reduces the dimension sets of a view to one hash, so that a later comparison shows whether
 * somebody has touched them. noteDimensioned stores the hash under a key of the view in the
 * current drawing; viewsDimensionedByProgram computes it afresh and returns the views where both
 * agree. Apart from that, whatDimensionsTell turns the dimensions of a world into sorted rows of
 * five numbers, which tellSame compares pairwise within a tolerance.
 */
#include "plana/making/own_chains.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

#include "corpa/store/body.h"
#include "geometry/vector_math.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr int angle = 3, radius = 4, curved = 5;  // main types

// What a user may change of it. Values that follow the drawing's settings are not its own, and the points go with the parts.
std::string contentOf(const drDimension_s& dimension) {
    drDimension_s d = dimension;
    d.set = 0;
    d.view = 0;
    d.points.clear();
    d.clouds.clear();
    d.centre = {};
    d.reference = {};
    // Counted in tenths, so that small noise from a recalculation is no change: 12.34 and 12.31
    // both become 123.
    for (double* value : {&d.direction.x, &d.direction.y, &d.distance}) *value = double(std::lround(*value * 10));
    const auto leaveOut = [](auto&... values) { ((values.value = values.follow ? decltype(values.value)() : values.value), ...); };
    leaveOut(d.sub_type, d.line_colour, d.text_colour, d.frame, d.precision, d.format, d.text_on_line, d.arrow_shape, d.units,
             d.text_height, d.arrow_height, d.arrow_width, d.font);
    std::string text;
    // Of the bases the words count but not the points. The exchange empties the list, else
    // WriteBody would write the points after all.
    for (const grclaBasePoint_c& base : std::exchange(d.bases, {})) text += std::to_string(base.word) + ' ';
    model::store::WriteBody(d, text);
    return text;
}

std::string ownChains(int viewId) {
    std::vector<std::string> chains;
    for (const int set : all().GetObjectIds(GR_O_DIM_SET, all().GetWorldOfView(viewId))) {
        if (isSetKept(set)) continue;
        std::string chain = hasHandPlace(set) ? "moved" : "";
        for (const int id : all().GetMembers(set))
            if (const auto* d = state().current->store.Get<drDimension_s>(id)) chain += contentOf(*d) + '|';
        if (!state().current->store.Referrers(set, GR_O_DIMENSION_LINK).empty()) chain += "linked";
        chains.push_back(chain);
    }
    // The order in which the store lists the sets must not change the hash.
    std::ranges::sort(chains);
    // Starting from the count, and with a line break after each chain, a set counts even if its
    // own text is empty.
    uint64_t hash = chains.size();
    for (const std::string& chain : chains)
        for (const char letter : chain + '\n') hash = hash * 1099511628211u + static_cast<unsigned char>(letter);
    return std::to_string(hash);
}

}  // namespace

std::vector<int> viewsDimensionedByProgram() {
    std::vector<int> views = all().GetViews();
    std::erase_if(views, [](int viewId) {
        const model::store::Value_t noted = state().current->store.Meta(keyOf(Note_e::OwnChains, viewId));
        const auto* text = std::get_if<std::string>(&noted);
        // A view without a note counts as touched.
        return !text || *text != ownChains(viewId);
    });
    return views;
}

void noteDimensioned(const std::vector<int>& views) {
    for (const int viewId : views)
        if (const drView_s* view = state().current->ViewById(viewId); view && (view->part_id || view->view_type == GR_V_MODEL))
            state().current->store.SetMeta(keyOf(Note_e::OwnChains, viewId), ownChains(viewId));
}

Told_t whatDimensionsTell(int world) {
    Told_t told;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world)) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        if (!d || d->points.empty()) continue;
        const Vector_c first = d->points.front(), last = d->points.back();
        if (d->main_type == radius || d->main_type == curved) {
            const double size = geometry::Distance(last, d->main_type == radius ? d->centre : first);
            // The number that the prefix begins with counts, too: "4x" gives 4, an empty prefix 0.
            told.push_back({double(d->main_type), double(std::atoi(d->prefix.text.c_str())), size});
        } else if (d->main_type == angle) {
            const Vector_c from = first - d->centre, to = last - d->centre;
            // Without its sign, so it doesn't matter which leg comes first. A right angle gives
            // 1571 thousandths of a radian.
            const double turn = std::abs(std::atan2(geometry::Cross(from, to).z, geometry::Dot(from, to)));
            told.push_back({angle, std::round(turn * 1000), d->centre.x, d->centre.y});
        } else {
            // The measured way is at right angles to the direction of the dimension. It is turned
            // to point right, or up if it is upright, so that lines on opposite sides of a part
            // give the same row.
            Vector_c along = geometry::Normalised(Vector_c{d->direction.y, -d->direction.x, 0});
            if (along.x < -1e-6 || (along.x < 1e-6 && along.y < 0)) along = along * -1;
            const auto [from, to] = std::minmax({geometry::Dot(first, along), geometry::Dot(last, along)});
            told.push_back({1, std::round(along.x * 1000), std::round(along.y * 1000), from, to});
        }
    }
    std::ranges::sort(told);
    return told;
}

bool tellSame(const Told_t& a, const Told_t& b) {
    constexpr double same = 0.005;
    return std::ranges::equal(a, b, [](const auto& one, const auto& other) {
        return std::ranges::equal(one, other, [](double x, double y) { return std::abs(x - y) < same; });
    });
}

}  // namespace drawings
