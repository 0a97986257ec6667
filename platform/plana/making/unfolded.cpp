/*
 * Shows bent parts flat: it makes their unfolded shapes, decides which plates need a flat pattern,
 * and draws bend lines with angle and radius. While an Unfolded_c lives, the flat shape is
 * selected in place of the one before. Flat shapes are kept by part until the model's revision
 * changes or releaseFlatShapes is called. drawBendLines and bendTextsIn both place their texts
 * through textOf, so the boxes given out match what is drawn.
 */
#include "plana/making/unfolded.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <numbers>

#include "corpa/inquire/figures.h"
#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/part.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/callbacks.h"
#include "plana/making/features.h"
#include "plana/mark_words.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

struct FlatShape_s {
    int shape = 0;  // 0: the part has no bends
    // Stands for not yet made: a fresh entry in the map must not match the model's revision.
    uint64_t revision = ~uint64_t(0);
};
std::map<int, FlatShape_s> shapes;  // by part

// The part must have a record, which the constructor of Unfolded_c tests first. A result of 0 is
// kept as well, so a part without bends isn't tried again until the model changes.
int flatShapeOf(int part) {
    FlatShape_s& known = shapes[part];
    if (known.revision == model().Revision()) return known.shape;
    // The map holds the sole note of the old shape, so it is released before the entry is
    // overwritten.
    if (known.shape) state().modelLibrary->ReleaseShape(known.shape);
    const bool isBentLater = model::inquire::IsBentLater(*model().Get<db_part_s>(part));
    known = {isBentLater ? model::objects::MakeAsMade(part) : state().modelLibrary->MakeUnfolded(part), model().Revision()};
    return known.shape;
}

}  // namespace

void releaseFlatShapes() {
    // The library may be gone by now; the entries are dropped even so, as their numbers mean
    // nothing without it.
    for (const auto& [part, flat] : shapes)
        if (flat.shape && state().modelLibrary) state().modelLibrary->ReleaseShape(flat.shape);
    shapes.clear();
}

// The unfolded flag counts if the view is of the main part itself; the unwarped one needs a part
// that is bent later. A straightened part gets its flat shape without either flag.
Unfolded_c::Unfolded_c(const drView_s& view) {
    const int part = view.part_id && state().modelLibrary ? mainPartOf(view.part_id) : 0;
    const bool isUnfolded = view.flags & DR_VIEW_UNFOLDED && part == view.part_id;
    const auto* const record = model().Get<db_part_s>(part);
    const bool isUnwarped = view.flags & DR_VIEW_UNWARPED && record && model::inquire::IsBentLater(*record);
    if (!record || (!isUnfolded && !isUnwarped && !straightened(part))) return;
    const int shape = flatShapeOf(part);
    if (!shape) return;
    // Noted before the switch, and isOn is set when there is a shape to select, so the destructor
    // puts back just what was changed here.
    before = solids::GetSelectedShape();
    isOn = true;
    solids::SelectShape(shape);
}
Unfolded_c::~Unfolded_c() {
    if (isOn) solids::SelectShape(before);
}

bool isFlat(int part) { return state().modelLibrary && state().modelLibrary->GetShape(part) != 0; }

bool needsFlatPattern(int part, const drCoordinateSystem_s& front) {
    constexpr double square = 0.9998;  // 1 degree
    model::Model_i* library = state().modelLibrary;
    if (!model().Get<db_part_s>(part) || !library->IsPolybeam(part) || !library->IsPlate(part) || library->IsConcrete(part)) return false;
    // The contour is read in global coordinates, because toLocal of the front system is applied to
    // its legs below.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<db_corner_s> corners = library->GetContour(part);
    Vector_c axis, first;
    bool isAskew = false;
    for (size_t i = 1; i < corners.size(); ++i) {
        if (corners[i].chamfer == geometry::CornerArcPoint) return false;
        const Vector_c leg = geometry::Normalised(corners[i].p - corners[i - 1].p),
                       seen = geometry::TransformDirection(systemOf(front).toLocal, leg);
        // A leg along an axis of the front view has one component near 1; one at 45 degrees has
        // 0.707 at most and counts as askew. If no leg is askew, no flat pattern is asked for.
        isAskew |= std::max({std::abs(seen.x), std::abs(seen.y), std::abs(seen.z)}) < square;
        if (i == 1) first = leg;
        // The largest cross product with the first leg gives the steadiest bend axis, since a
        // slight bend yields a very short vector. If the legs all run the same way, the axis stays
        // zero and the answer is no.
        if (const Vector_c across = geometry::Cross(first, leg); geometry::Length(across) > geometry::Length(axis)) axis = across;
    }
    if (!isAskew || axis == Vector_c()) return false;
    const Vector_c along = geometry::Normalised(axis), &origin = corners[0].p;
    const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(part)->profile);
    geometry::Extrema_c box;  // a plate that was cut out with its bends is no wider along their axis than it is thick
    // The third axis of this system runs along the bends, so the z extent is the width there. With
    // a thickness of 10 it has to be more than 15.
    return extentIn({origin, origin + first, origin + geometry::Cross(along, first)}, part, box) &&
           box.max.z - box.min.z > 1.5 * std::min(size.height, size.width) && !library->GetUnfoldingLines(part, false).empty();
}

bool hasFlatPattern(const drView_s& view) {
    return view.part_id && !(view.flags & DR_VIEW_UNFOLDED) && std::ranges::any_of(all().GetViews(), [&view](int id) {
               const drView_s* other = state().current->ViewById(id);
               return other && other->part_id == view.part_id && other->flags & DR_VIEW_UNFOLDED;
           });
}

// Gives nothing unless the first leg runs along x or y of the view and the bend axis lies more or
// less in its plane: seen along the bends, axis.z is 1 and the lines would be mere points.
std::vector<BendLine_s> bendLinesOf(int part, const drCoordinateSystem_s& view) {
    std::vector<BendLine_s> bends;
    geometry::Extrema_c box;
    if (!isFlat(part) || !extentIn(view, part, box)) return bends;
    const geometry::SystemScope inView(systemOf(view));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);  // the flat part lies along its first leg
    if (line.size() < 3) return bends;
    const Vector_c leg = geometry::Normalised(line[1] - line[0]), axis = geometry::Normalised(geometry::Cross(leg, line[2] - line[1]));
    if (std::max(std::abs(leg.x), std::abs(leg.y)) < 0.999 || std::abs(axis.z) > 0.7) return bends;
    const auto along = std::abs(leg.x) > 0.999 ? &Vector_c::x : &Vector_c::y;
    // The second leg rises towards the viewer if the first bend goes up.
    const bool isFirstUp = (line[2] - line[1]).z > 0;
    for (const std::string& text : state().modelLibrary->GetUnfoldingLines(part, false)) {
        BendLine_s bend{{box.min, box.max}};
        double place = 0;
        // Takes the first, fifth and sixth numbers; the skipped ones don't count in the result,
        // hence 3.
        if (std::sscanf(text.c_str(), "%lf %*f %*f %*f %lf %lf", &place, &bend.angle, &bend.radius) != 3) continue;
        // The ends start at opposite corners of the box, so giving them the same place along the
        // leg leaves a line across the full width. In a box from 0 to 500, place 120 is at 120, or
        // at 380 if the leg runs backwards.
        for (Vector_c& end : bend.ends) {
            end.z = 0;
            end.*along = leg.*along > 0 ? box.min.*along + place : box.max.*along - place;
        }
        // The first bend sets the direction, and others share it if their angle has the same sign:
        // after 90 up, -90 is down.
        bend.isUp = isFirstUp == (bends.empty() || bends.front().angle * bend.angle > 0);
        bends.push_back(bend);
    }
    return bends;
}

namespace {

std::string infoOf(const BendLine_s& bend) {  // "90° R 10 up"
    drDimension_s as, length;
    as.precision = intOption("QZ_UNFOLDING_ANGLE_DIM_PRECISION", 3);
    as.format = intOption("QZ_UNFOLDING_ANGLE_DIM_FORMAT", 0);
    const double angle = std::abs(bend.angle);
    // With the option for inside angles, a bend of 60 is told as 120.
    const std::string told = angleText(as, boolOption("QZ_DRAW_INSIDE_ANGLE_IN_UNFOLDING") ? 180 - angle : angle),
                      ofRadius = option("QZ_RADIUS_TEXT_IN_UNFOLDING_BENDING_LINE_DIMENSIONING"),
                      text = option("QZ_ANGLE_TEXT_IN_UNFOLDING_BENDING_LINE_DIMENSIONING") + told;
    const std::string way = ' ' + callbacks().GetText("bent", bend.isUp ? "up" : "down");
    // A radius that is practically zero is left out of the text.
    if (bend.radius < 0.05) return text + way;
    return text + ' ' + (ofRadius.empty() ? "R " : ofRadius) +
           (boolOption("QZ_IMPERIAL") ? lengthText(bend.radius) : all().FormatDimension(length, bend.radius)) + way;
}

bool areTold() { return !boolOption("QZ_NO_UNFOLDING_LINES_TO_DRAWINGS") && boolOption("QZ_DRAW_ANGLE_AND_RADIUS_INFO_IN_UNFOLDING"); }
constexpr double textHeight = 2.5;
drFont_c fontOf(int colour) { return drFont_c(drFont_s{fontOption("QZ_DIMENSION_FONT", "romsim"), colour, textHeight}); }

struct BendText_s {  // on paper, beside the middle of its line
    std::string text;
    Vector_c at;
    bool isUpright;
    Rect_s box;
};
// Centres the text on the middle of the line as it lies on paper. A line steeper than 45 degrees
// gets upright text on its left, others get level text above; the box reaches from the line over
// the gap and the letters, 3.8 in total.
BendText_s textOf(const BendLine_s& bend, const ViewMap_c& map, const drFont_c& font) {
    const std::string text = infoOf(bend);
    const Vector_c from = map.ToPaper(bend.ends[0]), to = map.ToPaper(bend.ends[1]), middle = (from + to) / 2;
    const double half = widthOf(text, font) / 2, clear = 1.3;  // of the line, with what hangs below the letters
    if (std::abs(to.y - from.y) > std::abs(to.x - from.x))
        return {
            text, middle + Vector_c{-clear, -half, 0}, true, {middle.x - clear - textHeight, middle.y - half, middle.x, middle.y + half}};
    return {text, middle + Vector_c{-half, clear, 0}, false, {middle.x - half, middle.y, middle.x + half, middle.y + clear + textHeight}};
}

}  // namespace

void drawBendLines(Tree_c& tree, const drPart_s& part, const drView_s& view) {
    if (boolOption("QZ_NO_UNFOLDING_LINES_TO_DRAWINGS")) return;
    constexpr int dashDotted = 4;
    tree.Pen(part.reference_colour, dashDotted);
    for (const BendLine_s& bend : bendLinesOf(part.model, view.system)) {
        drawOutsideGaps(tree, view, bend.ends[0], bend.ends[1]);
        // The line is drawn even where its text isn't wanted.
        if (!areTold()) continue;
        const drFont_c font = fontOf(part.reference_colour);
        const BendText_s text = textOf(bend, tree.map, font);
        tree.Text(text.text, font, text.at, text.isUpright ? std::numbers::pi / 2 : 0);
    }
}

std::vector<Rect_s> bendTextsIn(const drView_s& view, int part) {
    std::vector<Rect_s> texts;
    // The colour has no bearing on the size of the text, so 0 will do.
    for (const BendLine_s& bend : areTold() && isFlat(part) ? bendLinesOf(part, view.system) : std::vector<BendLine_s>())
        texts.push_back(textOf(bend, ViewMap_c(view), fontOf(0)).box);
    return texts;
}

}  // namespace drawings
