/*
 * Remembers which of the six sides of a view's box were pulled by hand and moves only the others
 * when the parts in the view change. notePulledSides compares a view before and after an edit and
 * stores one character per side in the metadata of the current store. openedToCut and fitToParts
 * read that string back, the first to widen a copy of the view, the second to set its final box.
 * LinesAcross_c does the like for section lines: it must be built before the source view changes,
 * and Keep called afterwards.
 */
#include "plana/making/view_size.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <string>

#include "corpa/model/model.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr double same = 0.5;

// Lets one loop treat lower and upper sides alike. Out turns an outward distance into a signed
// one, so Out(5) is 5 on an upper side and -5 on a lower one, and Outer picks whichever of two
// positions lies further out.
struct Side_s {
    bool isUpper;
    double Vector_c::*axis;
    double& Of(drBox_s& box) const {
        Vector_c& corner = isUpper ? box.max : box.min;  // without this name the compiler takes a copy
        return corner.*axis;
    }
    double Of(const drBox_s& box) const { return (isUpper ? box.max : box.min).*axis; }
    double Outer(double a, double b) const { return isUpper ? std::max(a, b) : std::min(a, b); }
    double Out(double by) const { return isUpper ? by : -by; }
};
// The position in this table is also the position in the stored string, so reordering it would
// give existing notes another meaning. Lower and upper side of an axis must stay neighbours, as
// pulledSides steps through them in pairs.
constexpr std::array<Side_s, 6> sides{{{false, &Vector_c::x},
                                       {true, &Vector_c::x},
                                       {false, &Vector_c::y},
                                       {true, &Vector_c::y},
                                       {false, &Vector_c::z},
                                       {true, &Vector_c::z}}};
constexpr size_t inPlane = 4;  // the others tell its depth

void note(const drView_s& view, const std::string& pulled) { state().current->store.SetMeta(keyOf(Note_e::PulledSides, view.id), pulled); }

std::string pulledSides(const drView_s& view) {  // 1 for each that was pulled, 0 for the others
    const model::store::Value_t noted = state().current->store.Meta(keyOf(Note_e::PulledSides, view.id), std::string());
    // A note of any other length counts as missing, so callers can index all six characters.
    if (const auto* text = std::get_if<std::string>(&noted); text && text->size() == sides.size()) return *text;
    std::string pulled(sides.size(), view.placement & DR_VIEW_OWN_SIZE ? '1' : '0');
    // A box from -300 to 500 sums to 200, so both sides count as pulled; one from -400 to 400 sums
    // to 0 and neither does.
    for (size_t i = 0; followsCut(view) && i < inPlane;
         i += 2)  // drawings of earlier releases don't tell; a new section has its origin in its middle
        if (std::abs(sides[i].Of(view.box) + sides[i + 1].Of(view.box)) > same) pulled[i] = pulled[i + 1] = '1';
    return pulled;
}

Vector_c outwards(const Side_s& side, const drCoordinateSystem_s& system) {
    const Vector_c x = geometry::Normalised(system.xPoint - system.origin), y = geometry::Normalised(system.yPoint - system.origin);
    return (side.axis == &Vector_c::x ? x : side.axis == &Vector_c::y ? y : geometry::Cross(x, y)) * side.Out(1);
}

// For each side of a view the one that looked the same way before the view was turned; none where it was turned askew.
std::optional<std::array<size_t, 6>> sidesBefore(const drCoordinateSystem_s& before, const drCoordinateSystem_s& now) {
    // Holds indices into sides and hides the tolerance of the same name. After a quarter turn in
    // which the new x is the old y and the new y the old -x, it is {2, 3, 1, 0, 4, 5}.
    std::array<size_t, 6> same{};
    for (size_t i = 0; i < sides.size(); ++i) {
        const auto found = std::ranges::find_if(
            sides, [&](const Side_s& side) { return geometry::Distance(outwards(side, before), outwards(sides[i], now)) < 1e-6; });
        if (found == sides.end()) return {};
        same[i] = static_cast<size_t>(found - sides.begin());
    }
    return same;
}

}  // namespace

void notePulledSides(const drView_s& before, drView_s& now) {
    if (!now.part_id || now.view_type == GR_V_GRABBED || !now.curve.empty()) return;
    const bool wasOwn = before.placement & DR_VIEW_OWN_SIZE, isOwn = now.placement & DR_VIEW_OWN_SIZE;
    if (wasOwn != isOwn) return note(now, std::string(sides.size(), isOwn ? '1' : '0'));  // the dialog says so
    if (before.box == now.box) return;
    const std::string pulledBefore = pulledSides(before);
    std::string pulled(sides.size(), '1');
    const auto same = sidesBefore(before.system, now.system);
    for (size_t i = 0; same && i < sides.size(); ++i) pulled[i] = pulledBefore[(*same)[i]];
    // The lower x and y sides are enough to check: the upper ones are their opposites, and z is
    // the cross product of x and y.
    if (!same || (*same)[0] != 0 || (*same)[2] != 2) {  // it was turned, not pulled
        if (wasOwn) note(now, pulled);
        return;
    }
    // Marks are only added here; a side pulled earlier keeps its '1' even if it didn't move this
    // time.
    for (size_t i = 0; i < sides.size(); ++i)
        if (std::abs(sides[i].Of(before.box) - sides[i].Of(now.box)) > 1e-6) pulled[i] = '1';
    now.placement |= DR_VIEW_OWN_SIZE;
    note(now, pulled);
}

bool fitsConcrete(const drView_s& view) {
    return view.part_id && isSection(view) && view.curve.empty() && !(view.placement & DR_VIEW_OWN_SIZE) &&
           state().modelLibrary->IsConcrete(mainPartOf(view.part_id));
}

// Never true together with fitsConcrete, since the main part is either concrete or not. A default
// restriction means there is no section line to follow.
bool followsCut(const drView_s& view) {
    return view.part_id && isSection(view) && view.curve.empty() && !(view.restriction == drBox_s()) &&
           !state().modelLibrary->IsConcrete(mainPartOf(view.part_id));
}

// Works on its own copy, so the caller's view keeps its box.
drView_s openedToCut(drView_s view) {
    constexpr double everywhere = 1e7;
    if (fitsConcrete(view)) {  // bars at the far side of a beam that has grown are in it, too
        for (size_t i = 0; i < inPlane; ++i) sides[i].Of(view.box) = sides[i].Out(everywhere);
        return view;
    }
    const bool isCut = followsCut(view);
    // An empty string means that no sides were noted for this kind of view, and the next condition
    // tests for it before indexing.
    const std::string pulled = isCut || view.placement & DR_VIEW_OWN_SIZE ? pulledSides(view) : "";
    if (!isCut && !cutsOut(view) && view.part_id && !pulled.empty()) {  // new parts may stand out where the user has set no limit
        for (size_t i = 0; i < sides.size(); ++i)
            if (pulled[i] == '0') sides[i].Of(view.box) = sides[i].Out(everywhere);
    }
    if (!isCut) return view;
    // Only widens: an unpulled side goes out to the section line but stays where it is if it
    // already lies beyond. Depth is left alone.
    for (size_t i = 0; i < inPlane; ++i)
        if (pulled[i] == '0') sides[i].Of(view.box) = sides[i].Outer(sides[i].Of(view.box), sides[i].Of(view.restriction));
    return view;
}

void fitToParts(drView_s& view, const drView_s& before, const std::vector<int>& objects, const std::function<bool(int)>& wasShown) {
    const std::string pulled = pulledSides(before);
    if (followsCut(view)) {
        note(view, pulled);              // from now on its middle tells nothing
        geometry::Extrema_c old, fresh;  // what is new shows as far as the line of the section reaches, and what has grown wholly
        for (const int object : objects)
            if (geometry::Extrema_c own; extentIn(view, object, own)) (wasShown(object) ? old : fresh).Add(own);
        for (size_t i = 0; i < inPlane; ++i) {
            const Side_s& side = sides[i];
            // The box includes a margin, which is taken off here and added again at the end. Say
            // an upper side is at 210 with a margin of 10 and the line at 300: was is 200. Old
            // parts reaching 220 give 221, new ones reaching 350 are capped at 300, so the side
            // ends at 310.
            const double more = view.np_extrema_size, was = side.Of(before.box) - side.Out(more), line = side.Of(before.restriction);
            double now = was;
            // A side that already lay on the line stays there, as does a pulled one, or one where
            // no part shown before has an extent to measure.
            if (pulled[i] == '0' && std::abs(was - line) > same && !old.IsEmpty()) {
                now = side.Of(drBox_s(old)) + side.Out(1);
                if (const double own = side.Of(drBox_s(fresh)) + side.Out(1); !fresh.IsEmpty())
                    now = side.Outer(now, side.isUpper ? std::min(own, line) : std::max(own, line));
            }
            side.Of(view.box) = now + side.Out(more);
        }
        view.box.min.z = before.box.min.z;
        view.box.max.z = before.box.max.z;
    } else if (!cutsOut(view) && pulled != std::string(sides.size(), '1')) {
        // Fits the whole box first, then puts the pulled sides back; with all six pulled there
        // would be nothing left to fit.
        fitBox(view, objects);
        for (size_t i = 0; i < sides.size(); ++i)
            if (pulled[i] == '1') sides[i].Of(view.box) = sides[i].Of(before.box);
    }
    if (!(view.box == before.box)) view.display_box = view.box;
}

namespace {

// Goes from the source's local system to the global one and from there into the section's, so the
// result can be compared with the section's restriction side by side.
drBox_s boxIn(const drView_s& section, const drView_s& source) {
    return geometry::TransformBox(geometry::After(systemOf(section.system).toLocal, systemOf(source.system).toGlobal), source.box);
}

}  // namespace

LinesAcross_c::LinesAcross_c() {
    for (const int id : all().GetObjectIds(GR_O_SECTION_MARK)) {
        const auto* mark = state().current->store.Get<drSectionMark_s>(id);
        const drView_s* source = mark && !mark->drawing ? state().current->View(mark->view) : nullptr;
        const drView_s* section = source ? state().current->ViewById(mark->made_view) : nullptr;
        if (!section || !followsCut(*section)) continue;
        const drBox_s whole = boxIn(*section, *source);
        Line_s& line = lines[section->id];
        line.source = source->id;
        // True if the line reaches the edge of the source view or falls short by less than 0.5: an
        // upper end at 299.7 counts as past an edge at 300, one at 290 doesn't.
        for (size_t i = 0; i < inPlane; ++i) line.isPast[i] = sides[i].Out(sides[i].Of(section->restriction) - sides[i].Of(whole)) > -same;
    }
}

// Measures the source view anew and lengthens only those ends that were past its edge at
// construction. If that edge has moved from 300 to 400, the end goes to 402; an end already
// further out stays, so lines never get shorter.
void LinesAcross_c::Keep(int section) const {
    const auto line = lines.find(section);
    const drView_s* source = line == lines.end() ? nullptr : state().current->ViewById(line->second.source);
    if (!source) return;
    constexpr double past = 2;  // else the section would end where its line does
    drView_s view = *state().current->ViewById(section);
    const drBox_s whole = boxIn(view, *source), before = view.restriction;
    for (size_t i = 0; i < inPlane; ++i)
        if (double& end = sides[i].Of(view.restriction); line->second.isPast[i])
            end = sides[i].Outer(end, sides[i].Of(whole) + sides[i].Out(past));
    if (!(view.restriction == before)) state().current->store.Update(view);
}

}  // namespace drawings
