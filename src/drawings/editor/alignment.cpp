/*
 * Lines up or spreads out the selected items in three steps: a box on the sheet is found for each,
 * a shift along one axis is worked out from all the boxes, and each item is moved by its own
 * shift. Items with an empty box take no part and don't count towards the number needed.
 */
#include "drawings/editor/alignment.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/selected_views.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

using Box_t = geometry::Extrema_c;
using Axis_t = double Vector_c::*;

Box_t boxOf(const drSelected_s& item) {  // on the sheet, without leader lines; empty for what can't be moved freely
    Box_t box;
    if (item.type == GR_O_DRAWING_VIEWS) {
        const drFrame_s frame = plana().GetViewFrame(item.id);
        box.Add(frame.origin);
        box.Add(frame.origin + Vector_c{frame.width, frame.height, 0});
        return box;
    }
    constexpr int movable[] = {GR_O_TEXT, GR_O_MARK, GR_O_WELD, GR_O_GRAPHIC_OBJECT};
    // An item of another type gets no object and so no presentation, which leaves its box empty.
    const auto object = std::ranges::count(movable, item.type) ? plana().GetObjectById(item.id) : nullptr;
    const auto tree = object ? plana().CreatePresentation(*object) : nullptr;
    for (int i = 0; tree && i < tree->GetChildCount(); ++i) {
        const auto* piece = dynamic_cast<const grprGraphicalSegment_ci*>(tree->GetChild(i));
        // Segments with a negative class are left out of the box; pieces that are not segments
        // count in full.
        if (!piece || piece->m_Class >= 0) box.Add(grprGetExtrema(*tree->GetChild(i)));
    }
    // Past this point object can't be null, since without one the box is empty.
    if (box.IsEmpty()) return box;
    const drawings::ViewScope view(object->GetViewId());
    // The shift from the view's group to the sheet makes boxes from different views comparable.
    const Vector_c origin = plana().GroupToSheet({});
    box.min += origin;
    box.max += origin;
    return box;
}

}  // namespace

bool gr_align_selected(std::string_view method) {
    struct Aligned_s {
        drSelected_s item;
        Box_t box;
        double by = 0;
    };
    std::vector<Aligned_s> all;
    drSelection_t items = grseSelectionInfo_c().Items();
    drawings::leaveToViews(items);
    for (const drSelected_s& item : items)
        if (const Box_t box = boxOf(item); !box.IsEmpty()) all.push_back({item, box});
    // Spreading needs three items, because the two outermost middles stay where they are.
    const bool isDistributed = method.starts_with("Equal");
    if (all.size() < (isDistributed ? 3u : 2u)) return false;

    const bool isAcross = method == "AlignLeft" || method == "AlignCenter" || method == "AlignRight" || method == "EqualHorizontalDistance";
    const Axis_t axis = isAcross ? &Vector_c::x : &Vector_c::y;
    const auto low = [axis](const Aligned_s& a) { return a.box.min.*axis; };
    const auto high = [axis](const Aligned_s& a) { return a.box.max.*axis; };
    const auto middle = [=](const Aligned_s& a) { return (low(a) + high(a)) / 2; };
    const double first = low(*std::ranges::min_element(all, {}, low)), last = high(*std::ranges::max_element(all, {}, high));
    if (isDistributed) {
        std::ranges::sort(all, {}, middle);
        // Middles at 0, 10 and 50 give a step of 25, so the second item moves by 15 and the outer
        // ones by 0.
        const double from = middle(all.front()), step = (middle(all.back()) - from) / double(all.size() - 1);
        for (size_t i = 0; i < all.size(); ++i) all[i].by = from + step * double(i) - middle(all[i]);
    } else {
        const bool isLow = method == "AlignLeft" || method == "AlignBottom", isHigh = method == "AlignRight" || method == "AlignTop";
        // With left edges at 10 and 30, AlignLeft shifts the items by 0 and -20.
        for (Aligned_s& a : all) a.by = isLow ? first - low(a) : isHigh ? last - high(a) : (first + last) / 2 - middle(a);
    }

    bool isMoved = false;
    constexpr int sheet = 10;
    for (const Aligned_s& a : all) {
        Vector_c by;
        by.*axis = a.by;
        // Shifts that are mere rounding are skipped, so items already in line give false.
        if (std::abs(a.by) > 1e-6) isMoved |= plana().MoveObjects({a.item}, {}, sheet, by, sheet);
    }
    return isMoved;
}
