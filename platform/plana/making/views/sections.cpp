// Sections that the drawing of an object gets by itself.

#include "plana/making/views/sections.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/round_walls.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/views/axes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

// With a main part from 0 to 9000, the left setting holds below 3000, the right one above 6000 and
// the middle one between, both limits included.
bool looksLeft(const drSectionSet_s& settings, const drBox_s& main, double x) {  // each third of the main part says it for itself
    const double third = (main.max.x - main.min.x) / 3;
    const int direction = x < main.min.x + third   ? settings.left_cut_dir
                          : x > main.max.x - third ? settings.right_cut_dir
                                                   : settings.middle_cut_dir;
    return direction == 1;
}

bool hasBars(int part) { return state().modelLibrary->IsConcrete(part) && !state().modelLibrary->GetRebars(part).empty(); }

// Where the longest leg stands that goes away from the viewer: only a section shows its face.
std::optional<double> legBehind(const drView_s& view, int part) {
    if (!hasLegs(part)) return {};
    const std::vector<db_corner_s>& corners = model().Get<db_part_s>(part)->contour;
    const geoTransformation_t system = systemOf(view.system);
    std::optional<double> at;
    double longest = 0;
    for (size_t i = 1; i < corners.size(); ++i) {
        const Vector_c from = geometry::TransformPoint(system.toLocal, corners[i - 1].p),
                       leg = geometry::TransformPoint(system.toLocal, corners[i].p) - from;
        // A leg counts if it goes at least twice as far in depth as across the view, and replaces
        // an earlier one only if it is at least 1 longer. Of legs of equal length the first stays.
        if (std::abs(leg.z) < longest + 1 || std::abs(leg.z) < 2 * std::hypot(leg.x, leg.y)) continue;
        longest = std::abs(leg.z);
        at = from.x + leg.x / 2;
    }
    return at;
}

}  // namespace

// Falls back on the box of the view, so callers get an extent even if the main part has none
// there.
geometry::Extrema_c mainExtent(const drView_s& view) {
    geometry::Extrema_c main;
    return extentIn(view, mainPartOf(view.part_id), main) ? main : geometry::Extrema_c(view.box);
}

// Only fills the two records; nothing is stored here. The caller still has to place the mark and
// the box and pass both to makeSection.
NewSection_s newSection(const drDrawing_s& d, const drView_s& source, const std::string& label) {
    NewSection_s made;
    drSectionMark_s& mark = made.mark;
    takeSettings(mark, d.cut);
    mark.text_colour.Take(d.cut.text_colour);
    mark.CutLineSide.Take(d.cut.CutLineSide);
    mark.view = source.world;
    drView_s& section = made.view;
    section.view_type = GR_V_SECTION;
    takeSettings(section, d);
    // Name, scale and the settings of cuts are set after takeSettings, so that they win over what
    // it takes from the drawing.
    section.name = label;
    section.scale = d.cut.cut_scale > 0 ? d.cut.cut_scale : source.scale;
    section.cut_on = d.cut.cut_on;
    section.cut_skew_parts = d.cut.cut_skew_parts;
    section.cut_length = d.cut.cut_length;
    section.cut_min_dist = d.cut.cut_min_dist;
    section.np_extrema_size = d.cut.np_extrema_size;
    if (d.cut.DirMarksForSectionViews) section.placement |= DR_VIEW_DIRECTION_MARKS;
    section.direction_mark_height = d.cut.DirMarkHeight;
    return made;
}

// From the left or the right, before what is to be seen. The same ends: as deep as the settings say. Each of `plates` has one of its own.
int addSection(const drDrawing_s& d, int viewId, double from, double to, const std::string& label,
               std::span<const geometry::Extrema_c> plates) {
    // A copy, so the source stays as it was while the section is being made.
    const drView_s source = *state().current->ViewById(viewId);
    const geometry::Extrema_c main = mainExtent(source);
    const bool isThroughConcrete = from == to && state().modelLibrary->IsConcrete(mainPartOf(source.part_id));
    const std::optional<double> leg = isThroughConcrete ? legBehind(source, mainPartOf(source.part_id)) : std::nullopt;
    // A leg behind the view overrules the settings: the section looks towards it, since otherwise
    // its face would not be seen.
    const bool left = leg ? *leg < from : looksLeft(d.cut, source.box, (from + to) / 2);
    // For a range the plane stands nearEnd before the side that is met first, and the section
    // looks across the whole range to 1 beyond its other side.
    const double x = from == to ? from : left ? to + nearEnd : from - nearEnd;
    double last = left ? from - 1 : to + 1;
    if (from != to && hasBars(mainPartOf(source.part_id)))  // whose stirrups show, too, though they stand beside the plate
        last = left ? std::min(last, x - d.cut.cut_depth_plus) : std::max(last, x + d.cut.cut_depth_plus);
    // Keeps the depth that was added for stirrups from reaching the next plate. Looking left from
    // a plate that begins at 1000, with another that ends at 700, the section stops at 701 even if
    // the stirrups asked for 600. Without that added depth `last` does not change here.
    for (const geometry::Extrema_c& next : plates)
        if (const double middle = (next.min.x + next.max.x) / 2; left && middle < from - 1)
            last = std::max(last, std::min(from - 1, next.max.x + 1));
        else if (!left && middle > to + 1)
            last = std::min(last, std::max(to + 1, next.min.x - 1));
    auto [section, mark] = newSection(d, source, label);
    // The order of the two ends tells where the section looks: from top to bottom it looks right,
    // and swapped it looks left.
    mark.start = {x, source.box.max.y, 0};
    mark.end = {x, source.box.min.y, 0};
    if (left) std::swap(mark.start, mark.end);
    if (from == to && isCastWhereItStands(mainPartOf(source.part_id))) {  // through a column, seen from above
        const double height = (main.min.y + main.max.y) / 2;
        // From right to left the line looks down, so the column is seen from above.
        mark.start = {source.box.max.x, height, 0};
        mark.end = {source.box.min.x, height, 0};
    }
    if (from != to) {
        section.box.min = mark.start;
        section.box.max = {last, mark.start.y, 0};
    }
    // Points from the plane to the viewer: for a line from top to bottom, which looks right, it is
    // -x. Depth behind the plane is therefore subtracted along it.
    const Vector_c along = geometry::Normalised(mark.end - mark.start), toward{along.y, -along.x, 0};
    // True if the plane lies in a cut but leaves it when moved towards the viewer. With a cut from
    // 1000 to 1200 and a plane at 1100, moving by 150 gives 1250, which is outside.
    const auto leavesOpening = [&](double by) {  // or a pocket; on its face one would see neither
        return std::ranges::any_of(cutsOf(mainPartOf(source.part_id), source.system), [&](const Cut_s& cut) {
            const auto [low, high] = std::minmax({geometry::Dot(cut.box.min, toward), geometry::Dot(cut.box.max, toward)});
            const auto holds = [low = low, high = high](double at) { return at > low + 1 && at < high - 1; };
            const double at = geometry::Dot(mark.start, toward);
            return holds(at) && !holds(at + by);
        });
    };
    if (leg) {
        section.box.min = mark.start;
        section.box.max = {left ? main.min.x - 1 : main.max.x + 1, mark.start.y, 0};
    } else if (isThroughConcrete &&
               (std::abs(geometry::Dot(main.max - main.min, toward)) < 2 * d.cut.cut_depth_minus + 1 ||  // not before a short part
                isRoundAcross(source, mainPartOf(source.part_id), toward) || leavesOpening(d.cut.cut_depth_minus))) {
        // The box starts at the plane and goes back from it, so nothing before the plane is taken
        // in. The depth is at least 1, as equal ends would mean the depth of the settings.
        section.box.min = mark.start - toward * std::max(d.cut.cut_depth_plus, 1.0);
        section.box.max = mark.start;
    }
    if (isThroughConcrete) {
        // With equal ends the faces are cut cut_depth_minus before the line, so the place is
        // sought there and not at the line. If the line is at 1000 and that depth 50, the plane is
        // 1050; a place at 1080 moves everything by 30.
        const double depth = section.box.min == section.box.max ? d.cut.cut_depth_minus : 0, plane = Dot(mark.start, toward) + depth;
        const Vector_c shift = toward * (placeOfCut(source, toward, plane, std::max(d.cut.cut_depth_plus, 1.0) + depth) - plane);
        // All four points move together, so a box with equal ends keeps them equal and still gets
        // its depth from the settings.
        for (Vector_c* p : {&mark.start, &mark.end, &section.box.min, &section.box.max}) *p += shift;
    }
    // Callers get 0 instead of an id if no section could be made.
    if (!makeSection(section, mark)) return 0;
    if (isThroughConcrete) {  // the line lies where the hatched faces are cut
        // Has to follow makeSection, as it uses the box that the section has by then; the mark is
        // stored again because it moves.
        mark.start += toward * section.box.max.z;
        mark.end += toward * section.box.max.z;
        state().current->store.Update(mark);
    }
    return section.id;
}

// `along`: and looks that way, in the same view
bool hasSectionThrough(int viewId, const geometry::Extrema_c& plate, const Vector_c& along) {
    // Goes through the model's system, as each view has its own. Only the middle of the plate is
    // tested, so a section that holds just an edge of it does not count.
    const geoTransformation_t system = systemOf(state().current->ViewById(viewId)->system);
    const Vector_c wanted = Normalised(geometry::TransformDirection(system.toGlobal, along));
    const Vector_c middle = geometry::TransformPoint(system.toGlobal, (plate.min + plate.max) / 2);
    return std::ranges::any_of(all().GetViews(), [&](int id) {
        const drView_s& view = *state().current->ViewById(id);
        const Vector_c p = geometry::TransformPoint(systemOf(view.system).toLocal, middle);
        // Without `along` each direction will do. Otherwise the lines of sight may differ by about
        // 0.8 degrees, and a section that looks the opposite way counts too.
        const bool looksThere = along == Vector_c() || std::abs(Dot(axesOf(view.system).z, wanted)) > 0.9999;
        return view.view_type == GR_V_SECTION && looksThere && geometry::Extrema_c(view.box).Contains(p);
    });
}

}  // namespace drawings
