/*
 * Turns lengths on paper into limits in the model: such a length times the view's scale is the
 * size below which a thing is left out. Bolts are held against a dot, fittings against the width
 * of a line, and the same dot decides whether solids are made with bolt holes. A view with a
 * part_id gets a dot of 0 and is no overview, so none of these limits takes anything from it.
 */
#include "plana/making/plan_detail.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

double dotIn(const drView_s& view) {
    constexpr double dot = 0.06;  // on paper
    return view.part_id ? 0 : dot * view.scale;
}

bool isLessThanDot(double diameter, const drView_s& view) { return diameter < dotIn(view); }

// At a scale of 500 the dot is 30 mm: a group of 20 mm bolts counts as less when it is shorter
// than 5 * 30 = 150 mm. One that goes through a single part is kept.
bool isLessThanDot(const db_bolt_s& bolts, double dot) {
    return bolts.parts.size() > 1 && bolts.length / 5 < dot && bolts.size < dot;  // anchors are long
}

bool isOverview(const drView_s& view) {
    constexpr double smallest = 1000;
    return !view.part_id && view.scale >= smallest;
}

bool isFittingLessThanLine(const drView_s& view, int part) {
    constexpr double line = 0.25;  // on paper
    model::Model_i* library = state().modelLibrary;
    geometry::Extrema_c box;
    if (!isOverview(view) || !library || !model().Get<db_part_s>(part) || !extentIn(view, part, box)) return false;
    // The main part of an assembly stays however small it is, as it stands for the others.
    return std::max(box.max.x - box.min.x, box.max.y - box.min.y) < line * view.scale &&
           library->GetMainPart(library->GetAssemblyOf(part)) != part;
}

void leaveOutSpecks(const drView_s& view, std::vector<int>& objects) {
    if (!isOverview(view)) return;
    const double dot = dotIn(view);
    const auto isUpright = [](const db_bolt_s& bolts) {  // anchors tell where columns stand
        return std::abs(geometry::TransformDirection(model::objects::BoltSystem(bolts).toGlobal, {0, 0, 1}).z) > 0.1;
    };
    std::erase_if(objects, [&](int id) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        return bolts ? isLessThanDot(*bolts, dot) && !isUpright(*bolts) : isFittingLessThanLine(view, id);
    });
}

bool isOfLargeBuilding(const drView_s& view) {
    constexpr double largest = 250;
    return !view.part_id && view.scale > largest;
}

// A sheet area of 100 by 50 mm counts as 120 * 70 = 8400 mm², which is room for 64 marks; with 65
// it is crowded.
bool isCrowded(const drView_s& view, size_t marks) {
    constexpr double roomOfMark = 130, beside = 10;  // mm², with air around it; mm on each side, where those of a single row stand
    const drBox_s box = ViewMap_c(view).PaperBox();
    return (box.max.x - box.min.x + 2 * beside) * (box.max.y - box.min.y + 2 * beside) < roomOfMark * double(marks);
}

unsigned solidModeIn(const drView_s& view) {
    constexpr double usualHole = 22;
    unsigned mode = solids::ModeUsual;
    if (isLessThanDot(usualHole, view)) mode &= ~unsigned(solids::ModeBoltHoles);
    if (view.flags & DR_VIEW_UNFOLDED) mode |= solids::ModeUnwrapped;
    if (view.flags & DR_VIEW_UNWARPED) mode |= solids::ModeUndeformed;
    return mode;
}

}  // namespace drawings
