// What the settings of a view add to its parts or leave out: a mark towards north, where others join them, pop marks, lines of chamfers.

#include "plana/trees/signs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <map>
#include <numbers>
#include <optional>
#include <set>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/dimension_line.h"
#include "plana/firm_options.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

constexpr double aside = 1.5;  // from the part, on paper

// The corners pass through the current coordinate system before the map, so that system must be
// the one of the view.
geometry::Extrema_c boxOnPaper(const Tree_c& tree, const solids::Solid_c& solid) {
    geometry::Extrema_c box;
    for (const Vector_c& p : solid.vertices) box.Add(tree.map.ToPaper(geometry::ToLocal(p)));
    return box;
}

// An arrow beyond the end or side that looks north, on the main part. Equal pieces share their drawing: they must lie alike.
struct North_s {
    // The tail of the arrow, and a unit vector along one axis of the paper.
    Vector_c from, out;
    // The lower limit of 0.1 keeps a zero or negative setting from collapsing or reversing the
    // mark.
    const double scale = std::max(doubleOption("QZ_NORTH_MARK_SCALE", 1), 0.1), height = 2.5 * scale;  // of the letter
    double Length() const { return 5 * scale; }
    Vector_c Tip() const { return from + out * Length(); }
    // Gives the lower left corner of the letter, beside the tail half of the arrow. At scale 1,
    // with the tail at 0, 0 and the arrow up to 0, 5, the letter begins at 0.8, 0.
    Vector_c Letter() const {
        const double beside = 0.8 * scale;
        return out.x != 0 ? from + Vector_c{out.x > 0 ? 0.0 : -2 * scale, beside, 0}
                          : from + Vector_c{beside, out.y > 0 ? 0.0 : -height, 0};
    }
    Rect_s Arrow() const {
        const Vector_c tip = Tip();
        return {std::min(from.x, tip.x), std::min(from.y, tip.y), std::max(from.x, tip.x), std::max(from.y, tip.y)};
    }
    // The letter counts as a square of its height.
    Rect_s Place() const {  // with its letter
        const Vector_c letter = Letter();
        return Arrow().With({letter.x, letter.y, letter.x + height, letter.y + height});
    }
};

bool touchesAny(const Rect_s& own, const std::vector<Rect_s>& others) {
    return std::ranges::any_of(others, [&own](const Rect_s& other) { return other.Touches(own); });
}

struct DimensionLines_s {  // level and upright ones
    explicit DimensionLines_s(int world) {
        const ViewMap_c map = mapOf(world);
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, world)) {
            drDimension_s d;
            // Only dimensions of the first types with exactly two points are taken as obstacles; a
            // record that cannot be read is passed over.
            if (!all().ReadRecord(id, d) || d.main_type > 2 || d.points.size() != 2) continue;
            const drDimensionLine_s line = drLineOf(d);
            // The line runs across its out vector, so one that stands off sideways is upright.
            // Skew ones are left out, since a level rectangle would cover far more than the line.
            const bool isUpright = std::abs(line.out.x) > 0.999;
            if (!isUpright && std::abs(line.out.y) < 0.999) continue;
            const Vector_c place = line.Place();
            std::array<Vector_c, 2> ends;
            for (size_t i = 0; i < 2; ++i) {
                const Vector_c from = map.ToPaper(d.points[i]);
                // Each measured point is carried over onto the dimension line; the way there is
                // its extension line. The two kinds are kept apart because place may cross
                // extension lines if it must, but not the dimension lines.
                ends[i] = isUpright ? Vector_c{place.x, from.y, 0} : Vector_c{from.x, place.y, 0};
                extensions.push_back(Between(from, ends[i]));
            }
            lines.push_back(Between(ends[0], ends[1]));
        }
    }
    static Rect_s Between(const Vector_c& a, const Vector_c& b) {
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }
    std::vector<Rect_s> lines, extensions;
};

// End plates may be wider than the part.
Vector_c beyond(const Vector_c& from, North_s sign, const std::vector<Rect_s>& others) {
    // A push of this much or more is refused and the given point comes back unchanged.
    constexpr double farthest = 8;
    sign.from = from;
    double by = 0;
    // Finds how far the tail must move along the arrow to pass the pieces that the arrow touches:
    // a tail at 10 and a piece that ends at 14 give 4 + 1.5, so 15.5. It goes through them only
    // once and may land on a further piece, so the caller tests the result again. The sign is a
    // copy and the caller's keeps its place.
    for (const Rect_s& other : others) {
        if (!other.Touches(sign.Arrow().Grown(0.1))) continue;
        const Vector_c edge{sign.out.x > 0 ? other.x1 : other.x0, sign.out.y > 0 ? other.y1 : other.y0, 0};
        by = std::max(by, Dot(edge - from, sign.out) + aside);
    }
    return by < farthest ? from + sign.out * by : from;
}

// Beside the part where that looks north, or else on another side: clear of other parts, of texts and of the lines of dimensions.
void place(North_s& sign, const Rect_s& part, const std::vector<Rect_s>& others, int world) {
    // The vector along runs the length of the side of the part that the arrow stands on, so that a
    // shift is a share of that side.
    const Vector_c first = sign.from, along = sign.out.x != 0 ? Vector_c{0, part.Height(), 0} : Vector_c{part.Width(), 0, 0};
    // The middle of the side comes first, then places ever farther from it, on both sides in turn;
    // 0.45 still keeps the tail within the side.
    constexpr std::array shifts{0.0, 0.15, -0.15, 0.3, -0.3, 0.45, -0.45};
    std::vector<Vector_c> places;  // of its tail
    for (const double shift : shifts) places.push_back(first + along * shift);
    const DimensionLines_s dimensions(world);
    std::vector<Rect_s> taken = dimensions.lines;
    for (const int type : {GR_O_DIMENSION, GR_O_MARK, GR_O_WELD, GR_O_TEXT, GR_O_SECTION_MARK, GR_O_DETAIL_MARK})
        for (const int id : all().GetObjectIds(type, world)) std::ranges::copy(textsOf(id), std::back_inserter(taken));
    // Besides testing, this moves the sign to the tried place. That is why a plain return is
    // enough once a place is free, and why the end must put the first one back.
    const auto isFree = [&](const Vector_c& from, double air) {
        sign.from = from;
        return !touchesAny(sign.Arrow().Grown(air), others) && !touchesAny(sign.Place(), taken);
    };
    // The first pass keeps clear of extension lines too, the second has an empty list in their
    // stead. Each tries the plain places with a letter's height of air around the arrow, then
    // those pushed past other parts, with none.
    for (const std::vector<Rect_s>& crossed : {dimensions.extensions, std::vector<Rect_s>()}) {  // none, if that can be
        const auto isClear = [&](const Vector_c& from, double air) { return isFree(from, air) && !touchesAny(sign.Place(), crossed); };
        for (const Vector_c& from : places)
            if (isClear(from, sign.height)) return;
        for (const Vector_c& from : places)
            if (isClear(beyond(from, sign, others), 0)) return;
    }
    const Vector_c middle{(part.x0 + part.x1) / 2, (part.y0 + part.y1) / 2, 0};
    // The direction of the arrow stays the same on all four sides, so it may point back at the
    // part. The tail is therefore set off by the arrow's length as well: at scale 1 that is 6.5,
    // which leaves the tip 1.5 away.
    const double beside = aside + sign.Length();
    places.clear();
    for (const double shift : shifts)
        for (const int side : {1, -1}) {
            places.push_back({middle.x + shift * part.Width(), middle.y + side * (part.Height() / 2 + beside), 0});
            places.push_back({middle.x + side * (part.Width() / 2 + beside), middle.y + shift * part.Height(), 0});
        }
    // Extension lines no longer count here.
    for (const Vector_c& from : places)
        if (isFree(from, 0)) return;
    // Nothing is free: the mark goes to its first place, whatever it covers there.
    sign.from = first;
}

Vector_c northIn(const drCoordinateSystem_s& view) {
    const std::string told = option("QZ_ORIENTATION_PROJECT_NORTH");
    // Degrees counter-clockwise from the global x axis. With nothing set, 90 makes north the
    // global y axis; text that is no number reads as 0, the x axis.
    const double angle = (told.empty() ? 90 : std::atof(told.c_str())) * std::numbers::pi / 180;
    return geometry::TransformDirection(systemOf(view).toLocal, {std::cos(angle), std::sin(angle), 0});
}

// Above 0.7 north runs within about 45 degrees of the line of sight, and an arrow in the plane of
// the view would tell little.
bool looksAlongNorth(const drCoordinateSystem_s& view) { return std::abs(northIn(view).z) > 0.7; }

// Picks the axis with the larger share and keeps its sign: -0.6, 0.5 gives -1, 0. On a tie x wins,
// and the result has length 1 even for a zero vector.
Vector_c sideTowards(const Vector_c& way) {
    const bool isAcross = std::abs(way.x) >= std::abs(way.y);
    return isAcross ? Vector_c{std::copysign(1.0, way.x), 0, 0} : Vector_c{0, std::copysign(1.0, way.y), 0};
}

bool isToTellNorth(const drPart_s& part, const drView_s& view) {
    model::Model_i* library = state().modelLibrary;
    const bool isSinglePart = model().Get<db_part_s>(view.part_id) &&  // it is made, not erected
                              !(view.placement & DR_VIEW_SINGLE_PART && boolOption("QZ_SINGLE_ORIENTATION_MARK"));
    // Only the main part of an assembly can bear the mark, and not where it is shown as a
    // neighbour or in a 3D view.
    if (!(part.switches & PART_NORTH) || !view.part_id || isSinglePart || part.neighbour || part.kind != GR_K_PART ||
        view.view_type == GR_V_3D || library->GetMainPart(library->GetAssemblyOf(part.model)) != part.model)
        return false;
    // Views rate either 0 or unseen, so no usable view outranks another by its rating.
    return isBestView(view, [&](const drView_s& other) {  // the first one that looks across it
        return cutsOut(other) || looksAlongNorth(other.system) ? unseen : 0;
    });
}

std::optional<North_s> northOn(const drPart_s& part, const drView_s& view) {
    geometry::Extrema_c own;
    // Also empty if the part has no extent in this view, as there is then no side to stand beside.
    if (!isToTellNorth(part, view) || !extentIn(view.system, part.model, own) || !doEqualsLieAlike(view.part_id)) return {};
    const ViewMap_c map(view);
    geometry::Extrema_c box;
    // Adding both corners to a new box puts them in order again if the map turns an axis round.
    box.Add(map.ToPaper(own.min));
    box.Add(map.ToPaper(own.max));
    const Vector_c middle = (box.min + box.max) / 2, half = (box.max - box.min) / 2;
    North_s sign;
    sign.out = sideTowards(map.VectorToPaper(northIn(view.system)));
    // The tail stands outside the middle of the side: a half width of 20 puts it 21.5 from the
    // middle of the part.
    sign.from = middle + sign.out * ((sign.out.x != 0 ? half.x : half.y) + aside);
    sign.from.z = 0;
    std::vector<Rect_s> others;  // a gusset may stand out there
    for (const int id : partsIn(view))
        if (geometry::Extrema_c other; id != part.model && extentIn(view.system, id, other)) {
            const Vector_c a = map.ToPaper(other.min), b = map.ToPaper(other.max);
            others.push_back({std::min(a.x, b.x), a.y, std::max(a.x, b.x), b.y});
        }
    place(sign, {box.min.x, box.min.y, box.max.x, box.max.y}, others, view.world);
    return sign;
}

}  // namespace

// Takes its place from northOn, as signsIn does, so what is drawn lies where signsIn reports it as
// long as nothing in the view changes in between.
void drawNorth(Tree_c& tree, const drPart_s& part, const drView_s& view) {
    const std::optional<North_s> north = northOn(part, view);
    if (!north) return;
    const Vector_c tip = north->Tip();
    tree.Pen(part.reference_colour);
    // A symbol stands in for arrow and letter together. It is centred between tail and tip, and
    // its turn is 0 for an arrow upwards and -90 degrees for one to the right.
    if (const int symbol = intOption("QZ_NORTH_MARK_SYMBOL", 0); symbol > 0)  // drawn so that it looks up
        return tree.Symbol("bramix", symbol, (north->from + tip) / 2, geometry::Distance(north->from, tip),
                           std::atan2(-north->out.x, north->out.y));
    tree.Line(north->from, tip);
    constexpr int filled = 2;
    tree.Arrow(filled, tip, north->out, 2 * north->scale, 1.5 * north->scale);
    tree.Text("N", drFont_c(drFont_s{"romsim", part.reference_colour, north->height}), north->Letter(), 0);
}

namespace {

struct Joint_s {       // in the view
    Vector_c at, way;  // to the part that carries this one
};

Vector_c middleOf(const geometry::Extrema_c& box) { return (box.min + box.max) / 2; }

// On the side where the part stands out from the other one, or else where its seam lies farthest out from its middle.
Joint_s welded(const geometry::Extrema_c& part, const geometry::Extrema_c& other, const std::vector<Vector_c>& seam) {
    geometry::Extrema_c box;
    for (const Vector_c& p : seam) box.Add(p);
    Joint_s joint{middleOf(box), {}};
    const Vector_c from = joint.at - middleOf(part), size = part.max - part.min;
    constexpr std::array axes{&Vector_c::x, &Vector_c::y, &Vector_c::z};
    // The length that both boxes have in common along an axis; it is negative when they lie apart.
    const auto shared = [&](auto axis) { return std::min(part.max.*axis, other.max.*axis) - std::max(part.min.*axis, other.min.*axis); };
    // Set against the size of the part, taken as at least 1, so that a box without thickness does
    // not divide by zero.
    const auto share = [&](auto axis) { return shared(axis) / std::max(size.*axis, 1.0); };
    const auto out = *std::ranges::min_element(axes, {}, share);
    // On the axis where the part shares least with the other, it stands out. A part from 0 to 100
    // beside one from 95 to 300 shares 5, or 0.05 of its size, so the joint looks along that axis
    // towards the other part.
    if (share(out) < 0.8) {
        joint.way.*out = std::copysign(1.0, (middleOf(other) - middleOf(part)).*out);
        // On the other two axes the joint moves to the middle of the shared range, while along the
        // chosen one it stays at the middle of the seam.
        for (const auto axis : axes)
            if (axis != out) joint.at.*axis = (std::min(part.max.*axis, other.max.*axis) + std::max(part.min.*axis, other.min.*axis)) / 2;
        return joint;
    }
    // At least 0.8 of the part lies within the other's box on every axis, so the boxes tell no
    // side and the seam has to.
    const auto side = *std::ranges::max_element(axes, {}, [&](auto axis) { return std::abs(from.*axis); });
    joint.way.*side = std::copysign(1.0, from.*side);
    return joint;
}

// Where the part lies on the one that it is bolted to
std::optional<Joint_s> bolted(const geometry::Extrema_c& part, const db_bolt_s& bolts, const drView_s& view) {
    // The list of bolted parts must not be empty, as its first entry is read below;
    // drawJoiningSides tests that.
    const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(bolts.id);
    geometry::Extrema_c other, group;
    if (places.empty() || !extentIn(view.system, bolts.parts.front(), other) || !extentIn(view.system, bolts.id, group)) return {};
    // The axis of the first bolt stands for the whole group. It is turned from the current system
    // to the global one and then into the view.
    const Vector_c along =
        geometry::TransformDirection(systemOf(view.system).toLocal, geometry::DirectionToGlobal(Normalised(places.front().axis)));
    const Vector_c middle = middleOf(group);
    // The bolt axis may point either way, so it is reversed if it leads away from the other part.
    Joint_s joint{middle, along * (Dot(middleOf(other) - middleOf(part), along) < 0 ? -1.0 : 1.0)};
    // Moves the joint from the middle of the bolts to the face of the part that looks at the other
    // one. Depth is left out, since joints along the line of sight get no triangle.
    for (const auto axis : {&Vector_c::x, &Vector_c::y})
        if (std::abs(joint.way.*axis) > 0.7) joint.at.*axis = joint.way.*axis > 0 ? part.max.*axis : part.min.*axis;
    return joint;
}

// A triangle wherever the part is welded or bolted to the one that carries it; its tip looks at that.
void drawJoiningSides(Tree_c& tree, const drPart_s& part, const drView_s& view, const solids::Solid_c& solid) {
    model::Model_i* library = state().modelLibrary;
    geometry::Extrema_c own;
    if (!extentIn(view.system, part.model, own)) return;
    std::vector<Joint_s> joints;
    // Only welds where this part is the secondary one count; otherwise the main part would be
    // marked as well.
    for (const int weld : library->GetWelds(part.model))
        if (const auto* record = model().Get<db_weld_s>(weld); record && record->secondary == part.model)
            if (const std::vector<Vector_c> seam = weldPath(weld, view.system); !seam.empty())
                if (geometry::Extrema_c other; extentIn(view.system, record->main, other)) joints.push_back(welded(own, other, seam));
    // The first part in the list of a bolt group is taken as the one that carries the others, so
    // it gets no mark from that group.
    for (const int bolts : library->GetBolts(part.model))
        if (const auto* record = model().Get<db_bolt_s>(bolts); record && !record->parts.empty() && record->parts.front() != part.model)
            if (const auto joint = bolted(own, *record, view)) joints.push_back(*joint);

    const geometry::Extrema_c box = boxOnPaper(tree, solid);
    const int symbol = intOption("QZ_CONNECTING_SIDE_MARK_SYMBOL", 0);
    tree.Pen(part.reference_colour);
    // Tips already used, rounded to whole units of paper: 20.1 and 20.4 are both 20, so two welds
    // at nearly one spot give one triangle.
    std::set<std::pair<long, long>> drawn;
    for (const Joint_s& joint : joints) {
        if (std::abs(joint.way.z) > 0.7) continue;  // over or under the part
        const Vector_c way = tree.map.VectorToPaper(joint.way);
        // The direction is snapped to level or upright on paper, whichever is nearer.
        const bool isAlong = std::abs(way.x) > std::abs(way.y);
        const Vector_c out = isAlong ? Vector_c{std::copysign(1.0, way.x), 0, 0} : Vector_c{0, std::copysign(1.0, way.y), 0},
                       across{-out.y, out.x, 0}, tip = tree.map.ToPaper(joint.at);
        if (!drawn.emplace(std::lround(tip.x), std::lround(tip.y)).second) continue;
        // Half the extent of the part in the direction of the tip, held between 1.2 and 2.5: an
        // extent of 3 gives 1.5, one of 20 gives 2.5.
        const double thickness = isAlong ? box.max.x - box.min.x : box.max.y - box.min.y, length = std::clamp(thickness / 2, 1.2, 2.5);
        if (symbol > 0) {
            // Its middle lies half a length behind the joint, so that its front end reaches the
            // joint.
            tree.Symbol("bramix", symbol, tip - out * (length / 2), length, std::atan2(-out.x, out.y));
            continue;
        }
        // The tip is at the joint and the body lies back over the part, with a base 1.2 times as
        // wide as the length.
        tree.Solid({tip, tip - out * length + across * (0.6 * length), tip - out * length - across * (0.6 * length)},
                   part.reference_colour);
    }
}

void drawPopMarks(Tree_c& tree, const drPart_s& part, const drView_s& view, const solids::Solid_c& solid) {
    std::vector<Vector_c> points;
    if (!state().modelLibrary->GetPopMarkPoints(part.model, points)) return;
    const geoTransformation_t system = systemOf(view.system);
    // The points are in the system of the view, the faces of the solid in the global one, so a
    // point is taken there first. It is tested against the plane of a face, not its outline.
    const auto isInFront = [&](const Vector_c& p) {  // punched into a face that looks at the viewer
        const Vector_c global = geometry::TransformPoint(system.toGlobal, p);
        return std::ranges::any_of(solid.faces, [&](const solids::Face_s& face) {
            constexpr double near = 0.5;
            return std::abs(Dot(face.normal, global) - face.distance) < near &&
                   geometry::TransformDirection(system.toLocal, face.normal).z > 0.7;
        });
    };
    tree.Pen(penOption("QZ_POP_MARK_COLOR", part.visible_colour));
    const OptionSymbol_s symbol = symbolOption("QZ_POP_MARK_SYMBOL");
    // A height of 3 gives arms of 0.8, so a cross 1.6 wide.
    const double height = std::max(doubleOption("QZ_POP_MARK_HEIGHT", 3), 0.1), arm = 0.8 / 3 * height;
    for (const Vector_c& p : points) {
        if (!isInFront(p)) continue;
        const Vector_c at = tree.map.ToPaper(p);
        // Number 0 is a symbol too; a negative one stands for the plain cross below.
        if (symbol.number >= 0) {
            tree.Symbol(symbol.library, symbol.number, at, height);
            continue;
        }
        tree.Line(at + Vector_c{-arm, -arm, 0}, at + Vector_c{arm, arm, 0});
        tree.Line(at + Vector_c{-arm, arm, 0}, at + Vector_c{arm, -arm, 0});
    }
}

// Faces seen edge-on count as not looking at the viewer; the small limit keeps rounding from
// tipping them over. An edge between a front face and an edge-on one is thus part of the outline.
bool looksAtViewer(const solids::Face_s& face, const drView_s& view) {
    return geometry::TransformDirection(systemOf(view.system).toLocal, face.normal).z > 1e-6;
}

// Looks among the records that refer to the part for one that is a chamfer.
bool hasChamfers(int part) {
    return std::ranges::any_of(model().Referrers(part), [](int id) { return model().Get<db_chamfer_s>(id) != nullptr; });
}

}  // namespace

void drawSigns(Tree_c& tree, const drPart_s& part, const drView_s& view, const solids::Solid_c& solid) {
    if (part.switches & PART_JOINING_SIDES) drawJoiningSides(tree, part, view, solid);
    if (part.switches & PART_POP_MARKS) drawPopMarks(tree, part, view, solid);
}

// Asks only whether the part is to bear the mark, without looking for a place; northOn may still
// find none.
bool hasNorthMark(const drView_s& view) {
    return std::ranges::any_of(all().GetObjectIds(GR_O_DRAWING_PART, view.world), [&view](int id) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        return part && isToTellNorth(*part, view);
    });
}

// The direction is in the system of the view, not on paper. A zero vector means that the view
// looks along north and no side can be named.
Vector_c sideThatLooksNorth(const drCoordinateSystem_s& view) { return looksAlongNorth(view) ? Vector_c() : sideTowards(northIn(view)); }

std::vector<Rect_s> signsIn(const drView_s& view) {
    std::vector<Rect_s> signs;
    // A view without a part of its own yields none, in keeping with isToTellNorth. The margin of
    // 0.5 leaves some air around arrow and letter.
    for (const int id : view.part_id ? all().GetObjectIds(GR_O_DRAWING_PART, view.world) : Ids_t())
        if (const auto* part = state().current->store.Get<drPart_s>(id))
            if (const auto north = northOn(*part, view)) signs.push_back(north->Place().Grown(0.5));
    return signs;
}

namespace {
bool isWithoutBends(int part) { return boolOption("QZ_DONT_SHOW_POLYBEAM_MID_EDGES") && state().modelLibrary->IsPolybeam(part); }
}  // namespace

// The same three conditions that open the constructor below: where this is false, that one would
// gather no lines, so the work can be spared.
bool hasUnwantedLines(const drPart_s& part) {
    return part.switches & PART_NO_INNER_CONTOURS || hasChamfers(part.model) || isWithoutBends(part.model);
}

UnwantedLines_c::UnwantedLines_c(const drPart_s& part, const drView_s& view, const solids::Solid_c& solid) {
    const bool withoutInside = part.switches & PART_NO_INNER_CONTOURS, withoutChamfers = hasChamfers(part.model),
               withoutBends = isWithoutBends(part.model);
    std::set<std::string> inside;  // faces within a hollow section, named like the edges of its outline
    if (withoutInside)
        for (const solids::Face_s& face : solid.faces)
            for (int i = 1; i < face.loopCount && !face.name.starts_with('s'); ++i) {
                const solids::Loop_s& loop = solid.loops[size_t(face.firstLoop + i)];
                for (const int number : loop.edges) {
                    const solids::Edge_s& edge = solid.edges[size_t(number)];
                    // The face across the edge is a wall of the opening. Only walls named as sides
                    // are kept, so that those of other openings stay visible.
                    const std::string& name = solid.faces[size_t(edge.left == loop.face ? edge.right : edge.left)].name;
                    if (name.starts_with('s')) inside.insert(name);
                }
            }
    const auto isOfChamfer = [&](const solids::Face_s& face) {  // those in the drawing draw themselves
        // A name such as c123 gives the id 123; 0 stands for no chamfer.
        const int chamfer = withoutChamfers && face.name.starts_with('c') ? std::atoi(face.name.c_str() + 1) : 0;
        // With the switch for chamfers off, the lines of all of them go. With it on, only those go
        // that have an object of their own in this view, or they would be drawn twice.
        return chamfer && model().Get<db_chamfer_s>(chamfer) &&
               (!(part.switches & PART_CHAMFERS) || all().GetDrawingObjectOf(chamfer, view.world));
    };
    const auto meetAtBend = [&](const std::string& a, const std::string& b) {  // "s4_1" and "s4_2": one side of two legs
        // Compares the names up to the underscore, so both of these give s4. A name without one is
        // compared whole.
        return withoutBends && a.starts_with('s') && a.substr(0, a.find('_')) == b.substr(0, b.find('_'));
    };
    for (const solids::Edge_s& edge : solid.edges) {
        const solids::Face_s &left = solid.faces[size_t(edge.left)], &right = solid.faces[size_t(edge.right)];
        // One face looks at the viewer and the other does not, so the edge bounds what is seen.
        // Chamfers and bends keep such edges, or the contour of the part would have holes.
        const bool isOutline = looksAtViewer(left, view) != looksAtViewer(right, view);
        // Edges between two inner walls go even if they are outline. An edge where an inner wall
        // meets an end face stays, as only one of its faces is inside.
        if ((inside.contains(left.name) && inside.contains(right.name)) || ((isOfChamfer(left) || isOfChamfer(right)) && !isOutline) ||
            (meetAtBend(left.name, right.name) && !isOutline))
            lines.emplace_back(solid.vertices[size_t(edge.a)], solid.vertices[size_t(edge.b)]);
    }
}

ChamferLines_c::ChamferLines_c(int chamfer, const drView_s& view, const solids::Solid_c& solid) {
    const auto isIts = [&](const solids::Face_s& face) {
        return face.name.starts_with('c') && std::atoi(face.name.c_str() + 1) == chamfer;
    };
    for (const solids::Edge_s& edge : solid.edges) {
        const solids::Face_s &left = solid.faces[size_t(edge.left)], &right = solid.faces[size_t(edge.right)];
        // The opposite of isOutline in UnwantedLines_c: outline edges stay with the part, the rest
        // belong to the chamfer. The two tests must keep in step, or an edge is drawn twice or not
        // at all.
        if ((isIts(left) || isIts(right)) && looksAtViewer(left, view) == looksAtViewer(right, view))
            lines.emplace_back(solid.vertices[size_t(edge.a)], solid.vertices[size_t(edge.b)]);
    }
}

bool EdgeLines_c::Has(const Vector_c& a, const Vector_c& b) const {
    // The points must be in the coordinates of the solid, as the lines were stored unchanged. Both
    // must lie on the same line, but need not be its ends: on a line from 0 to 100, a piece from
    // 20 to 60 is found and one from 60 to 120 is not.
    return std::ranges::any_of(lines, [&](const auto& line) {
        const Vector_c along = line.second - line.first;
        const double length = geometry::Length(along);
        constexpr double same = 0.01;
        const auto isOn = [&](const Vector_c& p) {
            // The vector along is not a unit vector, so both the distance along the line and the
            // one across it are divided by its length.
            const double at = Dot(p - line.first, along) / length;
            return at > -same && at < length + same && geometry::Length(geometry::Cross(p - line.first, along)) / length < same;
        };
        // The length is tested first, so that a line shrunk to a point never leads to a division
        // by zero.
        return length > same && isOn(a) && isOn(b);
    });
}

}  // namespace drawings
