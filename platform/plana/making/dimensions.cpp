// Sets of straight dimensions; grids with theirs.

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/records/grid.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "mensura/chains.h"
#include "plana/commands/helpers.h"
#include "plana/making/arch_ties.h"
#include "plana/making/chain_distance.h"
#include "plana/making/equal_gaps.h"
#include "plana/making/features.h"
#include "plana/making/grid_labels.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/own_grid.h"
#include "plana/making/places.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sloping_edges.h"
#include "plana/making/unfolded.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

// keepAsWhole puts this attribute on a set, and takeLook reads it to give the figures of that set
// the reference colours and height. It is stored with the drawing, so another wording would no
// longer find the sets that have it.
constexpr const char* ofWholeName = "__of the whole assembly";

// Where Take is called the field itself decides about the new value; the plain assignments below
// overwrite what the dimension had.
void takeFigures(drDimension_s& d, const drDimensionSettings_s& s) {  // and lines
    d.line_colour.Take(s.dim_line_colour);
    d.text_colour.Take(s.dim_text_colour);
    d.frame.Take(s.dim_frame);
    constexpr int angle = 3;
    // Angles have a precision and a format apart from those of lengths.
    d.precision.Take(d.main_type == angle ? s.AnglePrecision : s.dim_precision);
    d.format.Take(d.main_type == angle ? s.AngleFormat : s.dim_format);
    d.text_on_line.Take(s.dim_text_on_line);
    d.arrow_shape.Take(s.dim_arrow_shape);
    d.units.Take(s.dim_units);
    d.text_height.Take(s.dim_text_height);
    d.arrow_height.Take(s.dim_arrow_height);
    d.arrow_width.Take(s.dim_arrow_width);
    d.font.Take(s.FontName);
    d.spacing = s.DimensionLinesSpacing;
    d.triangle = s.TriangleBaseLength;
    d.short_dimension = s.short_dim_type == 1;
    d.grouping = s.UseDigitGrouping;
    // A setting of 1 shortens by the first flag alone, 2 sets both, and other values neither.
    d.short_extension = s.ShortExtensionLine == 1 || s.ShortExtensionLine == 2;
    d.short_extension2 = s.ShortExtensionLine == 2;
    d.exaggeration = s.Exaggeration;
    d.exaggeration_direction = s.ExaggerationDirection;
    d.exaggeration_origin = s.ExaggerationOrigin;
    d.exaggeration_width = s.ExaggerationWidth;
    d.exaggeration_position = s.ExaggerationPosition;
    d.exaggeration_height = s.ExaggerationHeight;
}

// Apart from takeFigures because takeLook applies these just when they have changed, while
// patternOf takes them along with the rest.
void takeSideMarks(drDimension_s& d, const drDimensionSettings_s& s) {
    d.side_mark = s.PlateSideMarkType;
    d.side_colour = s.PlateSideMarkColor;
    d.side_size = s.PlateSideMarkSize;
    d.side_offset = s.PlateSideMarkOffset;
}

}  // namespace

// The drawing's own type for chains from left to right goes before the one of the dimension
// settings. If both are 0, takeLook falls back to dim_type.
int typeInX(const drDrawing_s& d) {
    return d.dimensioning.DimTypeInXDirection ? d.dimensioning.DimTypeInXDirection : d.dimensions.dim_type_x;
}

// Gives a dimension that is already there the present settings of its drawing. `was` holds the
// settings before the change: side marks, placing and the reference look are compared with it, so
// that what was set by hand isn't overwritten.
void takeLook(drDimension_s& d, const drDrawing_s& drawing, const drDimensionSettings_s& was) {
    const drDimensionSettings_s& s = drawing.dimensions;
    takeFigures(d, s);
    constexpr int angle = 3, radius = 4;
    // The direction points from what is measured to the line. A chain with direction (0, 1, 0)
    // stands above and so measures from left to right.
    const bool isFromLeftToRight = d.main_type < angle && std::abs(d.direction.x) < 1e-6;
    // A radius keeps its sub_type here, and an angle takes another one just when that setting has
    // changed.
    if (d.main_type != angle && d.main_type != radius)
        d.sub_type.Take(isFromLeftToRight && typeInX(drawing) ? typeInX(drawing) : s.dim_type);
    else if (d.main_type == angle && s.angle_dim_type != was.angle_dim_type)
        d.sub_type.Take(s.angle_dim_type);
    constexpr auto sideMarks = [](const drDimensionSettings_s& of) {
        return std::tie(of.PlateSideMarkType, of.PlateSideMarkColor, of.PlateSideMarkSize, of.PlateSideMarkOffset);
    };
    if (sideMarks(s) != sideMarks(was)) takeSideMarks(d, s);
    // Placing that differs from the former setting was chosen for this dimension and stays.
    if (d.placing == was.placing) d.placing = s.placing;
    // Comes after takeFigures, which has applied the usual look first. The set of the dimension
    // has to be in the current store.
    if (drawing.kind == KIND_ASSEMBLY && state().current->store.Find(d.set)->Attribute(ofWholeName)) {
        const auto follow = [&](auto own, auto whole, auto usual) {
            if (d.*own != was.*whole) return;  // somebody has changed it
            // The value is marked as following the usual setting just while both settings are
            // equal.
            d.*own = s.*whole;
            (d.*own).follow = s.*whole == s.*usual;
        };
        follow(&drDimension_s::line_colour, &drDimensionSettings_s::ReferenceDimensionColor, &drDimensionSettings_s::dim_line_colour);
        follow(&drDimension_s::text_colour, &drDimensionSettings_s::ReferenceTextColor, &drDimensionSettings_s::dim_text_colour);
        follow(&drDimension_s::text_height, &drDimensionSettings_s::ReferenceTextHeight, &drDimensionSettings_s::dim_text_height);
    }
}

void keepAsWhole(int set) { state().current->store.SetAttribute(set, ofWholeName, 1); }

// Carries a look and a kind but no id, view, set or points. tiedSet copies it for each gap that it
// makes.
drDimension_s patternOf(const drDimensionSettings_s& s, int mainType) {
    drDimension_s d;
    d.main_type = mainType;
    takeFigures(d, s);
    takeSideMarks(d, s);
    d.sub_type.Take(s.dim_type);
    d.placing = s.placing;
    return d;
}

namespace {

// A line counts as endless here: the centre and the leg may lie beyond its drawn ends. The cross
// product with a direction of length 1 gives the distance from it, which has to stay below 0.5 for
// both.
bool runsAlongGrid(const drDimension_s& d, const Vector_c& leg) {
    return std::ranges::any_of(all().GetObjectIds(GR_O_GRID_LINE, d.view), [&](int id) {
        const auto* line = state().current->store.Get<drGridLine_s>(id);
        // A line whose ends fall together has no direction to compare with.
        if (!line || line->points[0] == line->points[1]) return false;
        const Vector_c along = geometry::Normalised(line->points[1] - line->points[0]);
        return std::ranges::all_of(std::array{d.centre, leg},
                                   [&](const Vector_c& p) { return std::abs(geometry::Cross(along, p - line->points[0]).z) < 0.5; });
    });
}

// The other end of the edge on which a leg was picked, which begins at the centre.
Feature_s endOfLeg(const drView_s& view, const std::vector<Feature_s>& features, const Vector_c& centre, const Vector_c& leg) {
    constexpr double same = 0.5;
    const Vector_c along = geometry::Normalised(leg - centre);
    const auto isAtCentre = [&](const Feature_s& f) { return std::hypot(f.point.x - centre.x, f.point.y - centre.y) < same; };
    const auto lineOf = [](const Feature_s& f) {
        return std::pair(f.object, f.word >= WORK_START && f.word <= CENTRE);
    };  // axis, or outline
    // The objects that have a feature at the centre, with a flag that parts axis from outline. A
    // leg picked on an outline thus doesn't jump to the end of an axis that starts at the same
    // point.
    std::set<std::pair<int, bool>> there;
    for (const Feature_s& f : features)
        if (isAtCentre(f)) there.insert(lineOf(f));
    const auto isOnPart = [&](const Feature_s& f) {  // corners of the box around a part that lies askew are not
        // Words from LOWER_EDGE on are taken as they are: the pair holds the point's own y, so the
        // comparison below is met at once. Lower ones have to lie where the part itself ends.
        const auto reach = f.word < LOWER_EDGE ? reachAt(f.object, view.system, f.point, {0, 1, 0}) : std::pair(f.point.y, f.point.y);
        return reach && std::min(std::abs(reach->first - f.point.y), std::abs(reach->second - f.point.y)) < same;
    };
    std::vector<Feature_s> ends;
    for (const Feature_s& f : features)
        if (there.contains(lineOf(f)) && !isAtCentre(f) && Dot(f.point - centre, along) > 0 &&
            std::abs(geometry::Cross(along, f.point - centre).z) < same && isOnPart(f))
            ends.push_back(f);
    // The limit is so large that the nearest end is taken at any distance. tie reads a result
    // without an object as "no end found".
    return nearestOf(ends, leg, 1e9);
}

// A radius: to the rounding or hole that it tells.
bool tieToRound(drDimension_s& d, const drView_s& view, const std::vector<Feature_s>& features) {
    constexpr double same = 0.5;
    const Unfolded_c flat(view);
    const double radius = std::hypot(d.points[0].x - d.centre.x, d.points[0].y - d.centre.y);
    for (const int part : partsAt(features, d.centre, radius))
        for (const Round_s& round : roundsOf(part, view.system)) {
            if (std::abs(round.radius - radius) > same || std::hypot(round.centre.x - d.centre.x, round.centre.y - d.centre.y) > same)
                continue;
            // Written just when a rounding fits by radius and centre. Without a match the
            // dimension stays untouched and tie goes on with its own search.
            d.bases = {{d.points[0], round.word}, {d.centre, round.place}};
            // The part stands with the point on the arc and the centre gets 0, so isCentreTied is
            // false for a radius tied in this way.
            d.objects = {part, 0};
            return true;
        }
    return false;
}

}  // namespace

bool isBetweenGridLines(const drDimension_s& d) {
    constexpr int angle = 3;
    return d.main_type == angle && std::ranges::all_of(d.points, [&d](const Vector_c& leg) { return runsAlongGrid(d, leg); });
}

// Finds what each point was picked on and fills bases and objects side by side, in the order of
// the points. Kinds above 2, such as angles and radii, get one more entry for the centre, at index
// points.size(). Straight kinds are 0 to 2. Without a view the entries are still written, with
// object 0, so the lists keep their lengths.
void tie(drDimension_s& d) {
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    constexpr int angle = 3, radius = 4;
    std::vector<Vector_c> places = d.points;
    // The centre takes part in the search, as pickedOf and endOfLeg look for features there in the
    // same list.
    if (d.main_type > 2) places.push_back(d.centre);
    const std::vector<Feature_s> features = view ? featuresAt(*view, places) : std::vector<Feature_s>();
    if (view && d.main_type == radius && d.points.size() == 1 && tieToRound(d, *view, features)) return;
    d.bases.clear();
    d.objects.clear();
    const auto add = [&d](const Feature_s& feature, const Vector_c& p) {
        d.bases.push_back({p, feature.word});
        d.objects.push_back(feature.object);
    };
    // Stays true just while each leg runs along a line of the grid.
    bool isOfGrid = d.main_type == angle;  // an angle between its lines, whatever else begins at their crossing
    for (const Vector_c& p : d.points) {
        const Feature_s feature = !view ? Feature_s() : d.main_type <= 2 ? measuredOf(features, p, *view) : pickedOf(features, p, *view);
        const bool isGridLeg = d.main_type == angle && runsAlongGrid(d, p);
        // A leg picked somewhere along an edge has no feature of its own. It is tied to the far
        // end of that edge, while d.points keeps the place that was picked; isLegAimed tells such
        // legs by the distance between the two.
        const Feature_s end =
            d.main_type == angle && !feature.object && !isGridLeg && view ? endOfLeg(*view, features, d.centre, p) : Feature_s();
        isOfGrid &= isGridLeg;
        end.object ? add(end, end.point) : add(feature, p);
    }
    if (view && d.main_type > angle && tieToArch(d, *view, features)) return;
    // The centre of an angle between grid lines is left untied on purpose: movePoints passes over
    // angles with a tied centre, so a tie to a part at the crossing would keep the angle from
    // following the grid.
    if (d.main_type > 2) add(isOfGrid || !view ? Feature_s() : pickedOf(features, d.centre, *view), d.centre);
}

// The base of such a leg is the far end of its edge and the point merely lies on the way there.
// Just angles with a tied centre can have them.
bool isLegAimed(const drDimension_s& d, size_t i) {
    return d.main_type == 3 && isCentreTied(d) && i < d.points.size() && d.objects[i] &&
           geometry::Distance(d.bases[i].point, d.points[i]) > 0.6;
}

// The tie of the centre stands behind those of the points. An angle with two legs has it at index
// 2, so both lists need three entries, and both object and word have to be other than 0.
bool isCentreTied(const drDimension_s& d) {
    const size_t last = d.points.size();
    return d.main_type > 2 && last < std::min(d.objects.size(), d.bases.size()) && d.objects[last] && d.bases[last].word;
}

// Ties again after the points have moved, then gives a straight dimension with two points back
// what the search didn't find: its middle line, its edge or its grid line, as long as the same
// object still has one at that place. The former ties are copied first because tie clears them.
void tieMoved(drDimension_s& d) {
    const std::vector<int32_t> objects = d.objects;
    const std::vector<grclaBasePoint_c> bases = d.bases;
    tie(d);
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    if (!view || d.main_type > 2 || d.points.size() != 2) return;
    // The measured direction is the direction of the line turned by a quarter: (0, 1, 0) gives (1,
    // 0, 0), and (1, 0, 0) gives (0, -1, 0). The same turn is used throughout these functions.
    const Vector_c along{d.direction.y, -d.direction.x, 0};
    constexpr int edges[] = {LOWER_EDGE, UPPER_EDGE}, lines[] = {GRID_LOW, GRID_HIGH};
    constexpr double same = 0.5;
    for (size_t i = 0; i < std::min({d.points.size(), objects.size(), bases.size()}); ++i) {
        // The middle counts again just if it still lies within 0.5 of the point in height;
        // otherwise the point has left it.
        const auto middle = !d.objects[i] && bases[i].word == MIDDLE_LINE ? featureAt(objects[i], MIDDLE_LINE, *view) : std::nullopt;
        if (middle && std::abs(middle->y - d.points[i].y) < same) {
            d.objects[i] = objects[i];
            d.bases[i] = {d.points[i], MIDDLE_LINE};
        }
        const bool isEdge = std::ranges::count(edges, bases[i].word);
        // What tie has found goes before the former tie, and former ties other than edges and grid
        // lines aren't looked for here.
        if (d.objects[i] || (!isEdge && !std::ranges::count(lines, bases[i].word))) continue;
        std::vector<Feature_s> there = featuresOf(objects[i], *view);
        // Leaves those features of the former object that are of the same sort and within 0.5
        // along the measured direction. How far they lie across it doesn't matter.
        std::erase_if(there, [&](const Feature_s& f) {
            return (isEdge ? f.word > 4 : !std::ranges::count(lines, f.word)) || std::abs(Dot(f.point - d.points[i], along)) > same;
        });
        Feature_s feature = nearestOf(there, d.points[i], 1e9);
        if (!feature.object) continue;
        if (isEdge && std::abs(along.y) > 1 - 1e-9) {  // no extension line shall run along the whole part
            // The corner is traded for the edge on which it lies, and the point keeps its own x.
            feature.word = feature.word < 3 ? LOWER_EDGE : UPPER_EDGE;
            feature.point.x = d.points[i].x;
        }
        d.points[i] = feature.point;
        d.objects[i] = feature.object;
        d.bases[i] = {feature.point, feature.word};
    }
    tieToPlaces(d);
}

// Ties points that are still free to places with a negative word, and leaves what measuredAlong
// finds with other words alone. The three lists have to be of one length, since they are read by
// the same index.
void tieToPlaces(drDimension_s& d) {
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    if (!view || d.main_type > 2 || d.points.size() != d.objects.size() || d.points.size() != d.bases.size()) return;
    // The features of the whole view are gathered just when a point is free.
    const std::vector<Feature_s> features = std::ranges::count(d.objects, 0) ? featuresIn(*view) : std::vector<Feature_s>();
    for (size_t i = 0; i < d.points.size(); ++i) {
        if (d.objects[i]) continue;
        const Feature_s place = measuredAlong({d.direction.y, -d.direction.x, 0}, features, d.points[i], *view);
        if (place.word >= 0) continue;
        d.objects[i] = place.object;
        d.bases[i] = {d.points[i], place.word};
    }
}

// The line counts from a point that is as far out as the farthest one, and at the first one along the line: zero of running dimensions.
void placeLine(const drDimensionSet_s& set) {
    std::vector<drDimension_s> members;
    for (const int id : set.members)
        if (drDimension_s d; all().ReadRecord(id, d) && !d.points.empty()) members.push_back(d);
    if (members.empty() || members.front().main_type > 2) return;
    // The first member speaks for the set: its direction is used for all of them.
    const Vector_c up = members.front().direction, along{up.y, -up.x, 0};
    double farthest = -1e300;
    for (const drDimension_s& d : members)
        for (const Vector_c& p : d.points) farthest = std::max(farthest, Dot(p, up));
    // With up (0, 1, 0), a first point at (1000, 200) and the farthest point at y 700 the
    // reference becomes (1000, 700). As all members get the same one, equal distances put their
    // lines at one level.
    const Vector_c reference = along * Dot(members.front().points[0], along) + up * farthest;
    for (drDimension_s& d : members) {
        d.reference = reference;
        if (DrawingDb_c* db = owner(d.id)) db->store.Update(d);
    }
}

// The direction is brought to paper and set to length 1 there, so the scale enters through the
// point alone.
double reachOnPaper(const ViewMap_c& map, const Vector_c& p, const Vector_c& up) {
    return Dot(map.ToPaper(p), geometry::Normalised(map.VectorToPaper(up)));
}

// With a slanting `up` any of the four corners may be the farthest, so all are tried.
double reachOnPaper(const ViewMap_c& map, const geometry::Extrema_c& box, const Vector_c& up) {
    return std::max({reachOnPaper(map, box.min, up), reachOnPaper(map, box.max, up),
                     reachOnPaper(map, Vector_c{box.min.x, box.max.y, 0}, up), reachOnPaper(map, Vector_c{box.max.x, box.min.y, 0}, up)});
}

bool coversAny(int set, const std::vector<Rect_s>& taken) {
    return std::ranges::any_of(all().GetMembers(set), [&](int member) {
        return std::ranges::any_of(textsOf(member), [&](const Rect_s& text) {
            return std::ranges::any_of(taken, [&](const Rect_s& other) { return other.Touches(text); });
        });
    });
}

// What a chain beyond the parts measures comes nearer to their border on paper, or goes away from it: the line stays where it was.
void keepLinesClear(const drView_s& before, const drView_s& view) {
    if (!state().modelLibrary) return;
    geometry::Extrema_c parts;
    // A view of a part is bounded by the boxes of its parts. Any other view takes its own box from
    // before the change.
    for (const int part : view.part_id ? partsIn(view) : std::vector<int>())
        if (geometry::Extrema_c own; extentIn(view.system, part, own)) parts.Add(own);
    if (!view.part_id) parts = before.box;  // of a plan, in which lines of the grid still end there
    if (parts.IsEmpty()) return;
    const ViewMap_c was(before), now(view);
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        const bool goesRound = isCentreTied(d) && d.bases[d.points.size()].word == CENTRE;  // an angle between parts around this one
        if (d.main_type > 2 && !goesRound) continue;
        const auto toBorder = [&](const ViewMap_c& map) {
            // From the reference of the dimension to the border towards `up`, on paper. It is
            // measured once with the former map and once with the new one.
            const auto along = [&](const Vector_c& up) { return reachOnPaper(map, parts, up) - reachOnPaper(map, d.reference, up); };
            return goesRound ? std::max({along({1, 0, 0}), along({-1, 0, 0}), along({0, 1, 0}), along({0, -1, 0})}) : along(d.direction);
        };
        // A line at distance 30 whose border lies 18 from the reference is 12 beyond it. If the
        // border comes to 9 in the new view, the distance becomes 9 + 12 = 21 and the gap on paper
        // is the same.
        const double beyond = d.distance - toBorder(was);
        if (beyond < 0) continue;  // it stands beside what it measures
        d.distance = toBorder(now) + beyond;
        state().current->store.Update(d);
    }
}

namespace {

// Lines of straight dimensions look for their places one after the other, the inner ones first. Those that still wait are in nobody's way.
class FreeLines_c {
public:
    // Splits the straight sets of the view into those that wait for a place and those that stand.
    // `texts` begins with all that is taken in the view; the texts of waiting sets are taken out
    // again, as a set would otherwise avoid its own former place.
    FreeLines_c(const drView_s& view, const std::vector<int>& sets) : view(view), map(view), texts(takenIn(view.world)) {
        if (view.part_id)
            for (const int part : partsIn(view))
                if (geometry::Extrema_c own; extentIn(view.system, part, own)) body.Add(own);
        // Without parts of its own the view's box serves as the border.
        if (body.IsEmpty()) body = view.box;
        for (const int id : all().GetObjectIds(GR_O_DIM_SET, view.world)) {
            drDimension_s d;
            const Ids_t members = all().GetMembers(id);
            if (members.empty() || !all().ReadRecord(members.front(), d) || d.main_type > 2) continue;
            const bool waits = std::ranges::count(sets, id);
            (waits ? waiting : lines).push_back(LineOf(id, d));
            // Two rectangles that hold each other are equal, which is how the texts of a set are
            // found among those of the view.
            for (const Rect_s& own : waits ? TextsOf(id) : std::vector<Rect_s>())
                std::erase_if(texts, [&own](const Rect_s& text) { return own.Holds(text) && text.Holds(own); });
        }
        // Ordered by how far each line stood beyond the border, so an inner one gets its place
        // before an outer one. Equal ones keep the order in which they were found.
        std::ranges::stable_sort(waiting, {}, [this](const Line_s& line) { return line.level - Border(line.up); });
    }
    void Place() {
        for (const Line_s& line : waiting) Place(line);
    }

private:
    struct Line_s {
        int set = 0;
        Vector_c up;
        double level = 0, from = 0, to = 0;  // along and across it, on paper
    };
    double OnPaper(const Vector_c& p, const Vector_c& up) const { return reachOnPaper(map, p, up); }
    double Border(const Vector_c& up) const { return reachOnPaper(map, body, up); }
    // `level` is the place of the line towards its own side. `from` and `to` start reversed so
    // that the first point sets both.
    Line_s LineOf(int set, const drDimension_s& d) const {
        Line_s line{set, d.direction, OnPaper(d.reference, d.direction) + d.distance, 1e300, -1e300};
        for (const Vector_c& p : pointsOfSet(set)) {
            const double at = OnPaper(p, {d.direction.y, -d.direction.x, 0});
            line.from = std::min(line.from, at);
            line.to = std::max(line.to, at);
        }
        return line;
    }
    static std::vector<Rect_s> TextsOf(int set) {
        std::vector<Rect_s> texts;
        for (const int member : all().GetMembers(set)) std::ranges::copy(textsOf(member), std::back_inserter(texts));
        return texts;
    }
    // Stores each member at once. TextsOf works from ids, so it sees a new place just after that.
    static void Change(int set, const std::function<void(drDimension_s&)>& change) {
        for (const int id : all().GetMembers(set))
            if (drDimension_s d; all().ReadRecord(id, d)) {
                change(d);
                state().current->store.Update(d);
            }
    }

    // Tries levels from the inside outwards and stops at the first where neither a parallel line
    // nor a text is in the way. If none of the steps is free, the distance that was stored last
    // remains.
    void Place(Line_s line) {
        drDimension_s d;
        all().ReadRecord(all().GetMembers(line.set).front(), d);
        // Decided before the side may change: a line that stood among the parts is placed from its
        // reference, not from the border.
        const bool isBeside = Border(line.up) > line.level;
        const bool isPositive = line.up.x + line.up.y > 0;
        // `sides` holds bits: 1 allows the side of positive x and y, 2 the other one, and 0 sets
        // no limit. A line on a side that isn't allowed goes over to the opposite one.
        if (!(d.sides & (isPositive ? 1 : 2)) && d.sides) {
            line.up = -line.up;
            Change(line.set, [&](drDimension_s& one) { one.direction = line.up; });
            // The reference depends on the direction, so it is worked out anew for the turned
            // line, and the dimension is read again before its distance is taken.
            placeLine(*state().current->store.Get<drDimensionSet_s>(line.set));
            all().ReadRecord(d.id, d);
        }
        const double reference = OnPaper(d.reference, line.up), from = isBeside ? reference : std::max(Border(line.up), reference);
        // A spacing of 16 gives 8 between lines. Outside the parts the first level is then at
        // least 8 beyond `from`, beside them at least 4, and each further try moves on by 8 / 4 =
        // 2.
        const double apart = std::clamp(d.spacing / 2, 5.0, 20.0), nearest = std::max(d.placing.min, isBeside ? 4.0 : apart);
        for (int tries = 0; tries < 80; ++tries) {
            line.level = from + nearest + tries * apart / 4;
            const auto isInWay = [&](const Line_s& other) {
                // A little less than the full gap, so that lines standing exactly one gap apart
                // don't bar each other. Lines at one level are in each other's way just where
                // their ranges overlap.
                return Dot(other.up, line.up) > 0.999 && std::abs(other.level - line.level) < 0.99 * apart && other.from < line.to &&
                       line.from < other.to;
            };
            if (std::ranges::any_of(lines, isInWay)) continue;
            Change(line.set, [&](drDimension_s& one) { one.distance = line.level - reference; });
            const auto isCovered = [&](const Rect_s& own) {
                return std::ranges::any_of(texts, [&](const Rect_s& text) { return text.Touches(own.Grown(d.placing.margin)); });
            };
            if (std::ranges::none_of(TextsOf(line.set), isCovered)) break;
        }
        // From here on the placed line and its texts are obstacles for those that still wait.
        std::ranges::copy(TextsOf(line.set), std::back_inserter(texts));
        lines.push_back(line);
        for (const int id : all().GetMembers(line.set)) all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_DIMENSION);
    }

    const drView_s view;
    const ViewMap_c map;
    std::vector<Rect_s> texts;
    geometry::Extrema_c body;
    std::vector<Line_s> lines, waiting;
};

}  // namespace

// Takes just straight sets with placing mode 0 that are neither fixed nor linked, in either
// direction, to another set. The result says whether there was such a set, not whether one has
// moved.
bool placeLinesFreely(const std::vector<int>& sets) {
    std::map<int, std::vector<int>> free;  // by view
    for (const int id : sets) {
        const auto* set = state().current->store.Get<drDimensionSet_s>(id);
        drDimension_s d;
        if (!set || set->members.empty() || set->link || !state().current->store.Referrers(id, GR_O_DIMENSION_LINK).empty()) continue;
        if (all().ReadRecord(set->members.front(), d) && d.main_type <= 2 && !d.placing.mode && !d.fixed) free[set->view].push_back(id);
    }
    // Each view is worked through by itself, since lines and texts of another one don't count
    // there.
    for (const auto& [world, own] : free)
        if (const drView_s* view = state().current->View(world)) FreeLines_c(*view, own).Place();
    return !free.empty();
}

// The points keep their order; the line runs `distance` beyond the farthest of them.
int straightSet(int world, std::vector<Vector_c> points, const Vector_c& direction, double distance, const drDimension_s& pattern) {
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    const std::vector<Feature_s> features = view ? featuresAt(*view, points) : std::vector<Feature_s>();
    std::vector<Feature_s> tied;
    const Vector_c along{direction.y, -direction.x, 0};
    // Without a view the points stay free, with object 0, but the set is still tried.
    for (const Vector_c& p : points) tied.push_back(view ? measuredAlong(along, features, p, *view) : Feature_s{0, 0, p});
    const int set = keepSet(tiedSet(world, tied, direction, distance, pattern));
    noteMeasuredByHand(set);
    return set;
}

namespace {
// Sets with this attribute are listed by chainsIn as kept. The grid functions delete and remake
// just the others.
constexpr const char* keptName = "__made by hand";
}
// An id of 0 is passed on unmarked, so the result of tiedSet can be handed in directly.
int keepSet(int set) {
    if (set) state().current->store.SetAttribute(set, keptName, 1);
    return set;
}
bool isSetKept(int set) {
    const model::store::Object_s* row = state().current->store.Find(set);
    return row && row->Attribute(keptName);
}

// Gives a stored set other points; n points make n - 1 gaps. Members whose far end is still there
// keep their record with texts and signs, others are used again in order, missing ones are copied
// from the first, and what is left over is deleted. At least two points are needed, and a set with
// at least one member that can be read.
void giveSetPoints(int setId, const std::vector<Feature_s>& points) {
    DrawingDb_c& db = *owner(setId);
    drDimensionSet_s set = *db.store.Get<drDimensionSet_s>(setId);
    std::vector<drDimension_s> before, now(points.size() - 1);
    for (const int id : set.members)
        if (drDimension_s d; all().ReadRecord(id, d)) before.push_back(d);
    // Copied before the matching takes members out of the list, because what stands at the ends of
    // the chain comes from these two.
    const drDimension_s first = before.front(), last = before.back();
    // A gap is known by its far end. If D is put between B and C in a chain A, B, C, the gaps that
    // end at B and C keep their records and the one that ends at D gets a new one.
    for (size_t i = 0; i < now.size(); ++i) {
        const Feature_s& end = points[i + 1];
        const auto endsThere = [&end](const drDimension_s& d) {
            return d.objects[1] == end.object && d.bases[1].word == end.word && geometry::Distance(d.points[1], end.point) < 1e-6;
        };
        if (const auto found = std::ranges::find_if(before, endsThere); found != before.end()) {
            now[i] = *found;
            before.erase(found);
        }
    }
    set.members.clear();
    // A second pass, after all matches: otherwise a gap without a record could take one that
    // belongs to a later gap.
    for (size_t i = 0; i < now.size(); ++i) {
        drDimension_s& d = now[i];
        if (!d.id && !before.empty()) {
            d = before.front();
            before.erase(before.begin());
        } else if (!d.id) {  // a gap is closed
            d = first;
            d.id = d.state = 0;
            d.prefix = d.postfix = {};
            d.tags = {};
            d.text_hidden = false;
            // The copy still points to the texts of the first member. With texts of its own a
            // change to one doesn't show in the other.
            visitTexts(d, [](int& text) { text = all().CopyText(text); });
        }
        // A sub_type of 2 is running, with each gap measured from the first point. Points at 0,
        // 100 and 250 give 0-100 and 0-250; other types give 0-100 and 100-250.
        const Feature_s &from = points[first.sub_type == 2 ? 0 : i], &to = points[i + 1];
        d.points = {from.point, to.point};
        d.bases = {{from.point, from.word}, {to.point, to.word}};
        d.objects = {from.object, to.object};
        const auto take = [&d](const drDimension_s& end, size_t tag) {  // what stands at the ends of the chain
            // The member that was at this end before has the tags already and keeps them.
            if (d.id == end.id) return;
            d.tags[tag] = end.tags[tag];
            if (d.tags[tag].content) d.tags[tag].content = all().CopyText(d.tags[tag].content);
        };
        // Tags 0 to 2 belong to the start of the chain and go to the first gap, 4 to 6 belong to
        // its end and go to the last one.
        for (size_t tag = 0; tag < 3; ++tag) {
            if (i == 0) take(first, tag);
            if (i + 1 == now.size()) take(last, 4 + tag);
        }
        if (d.id)
            db.store.Update(d);
        else
            db.Insert(d);
        set.members.push_back(d.id);
    }
    db.store.Update(set);
    // Deleted after the set has been stored, so it no longer lists them.
    for (const drDimension_s& d : before) all().DeleteObjectById(d.id);
    const auto isOfGrid = [](const drDimension_s& d) {
        return std::ranges::any_of(d.bases, [](const auto& base) { return base.word == GRID_LOW || base.word == GRID_HIGH; });
    };
    if (std::ranges::any_of(now, isOfGrid)) nameGridLines(setId);
    placeLine(set);
    for (const int id : set.members) all().PostEvent(GR_E_REBUILD, 0, id, set.view, GR_O_DIMENSION);
}

// Rearranges the points of a set when the type of its members no longer fits the way they are
// measured, as after a change between running dimensions and a chain. Sets with other than two
// points, objects or bases in a member are left alone.
void orderSet(int setId) {
    DrawingDb_c* db = owner(setId);
    std::vector<const drDimension_s*> members;
    for (const int id : all().GetMembers(setId))
        if (const auto* d = db->store.Get<drDimension_s>(id)) members.push_back(d);
    const auto isLikeFirst = [&members](const drDimension_s* d) {
        return d->main_type <= 2 && d->sub_type.value == members.front()->sub_type.value && d->points.size() == 2 && d->bases.size() == 2 &&
               d->objects.size() == 2;
    };
    if (members.size() < 2 || !std::ranges::all_of(members, isLikeFirst)) return;  // maybe one is changed after the other
    const drDimension_s& first = *members.front();
    const Vector_c along{first.direction.y, -first.direction.x, 0};
    const double zero = Dot(first.points[0], along);
    const auto countsFromZero = [&](const drDimension_s* d) { return std::abs(Dot(d->points[0], along) - zero) < 0.01; };
    const bool isRunning = first.sub_type == 2;
    // Running members all start at zero, those of a chain don't. If that agrees with the type, the
    // order is right already.
    if (std::ranges::all_of(members, countsFromZero) == isRunning) return;
    const auto featureOf = [](const drDimension_s& d, size_t i) { return Feature_s{d.objects[i], d.bases[i].word, d.points[i]}; };
    // Zero first, then the far end of each member. That is enough for both types, as giveSetPoints
    // works out where each gap starts.
    std::vector<Feature_s> points{featureOf(first, 0)};
    for (const drDimension_s* d : members) points.push_back(featureOf(*d, 1));
    if (!isRunning) {  // zero may lie among the others
        const auto place = [&along](const Feature_s& f) { return Dot(f.point, along); };
        // Running dimensions 0-300 and 0-100 give the points 0, 300, 100; sorted they make the
        // chain 0-100, 100-300.
        std::ranges::stable_sort(points, {}, place);
        // If zero comes out last, all points lay before it. Turned round, the chain begins at zero
        // as before.
        if (std::abs(place(points.back()) - zero) < 0.01) std::ranges::reverse(points);
    }
    drDimensionSet_s set = *db->store.Get<drDimensionSet_s>(setId);
    set.sub_type = first.sub_type;
    // Stored here because giveSetPoints reads the set again.
    db->store.Update(set);
    giveSetPoints(setId, points);
}

// Writes the names of the grid planes that a member is tied to into tag 3: planes "A" and "B" give
// "A - B". A member that is tied to none gets an empty tag of kind 0, which also clears a name
// from before.
void nameGridLines(int set) {
    for (const int member : all().GetMembers(set)) {
        drDimension_s d;
        std::string names;
        if (!all().ReadRecord(member, d)) continue;
        for (const int object : d.objects)
            if (const auto* plane = model().Get<db_plane_s>(object)) names += (names.empty() ? "" : " - ") + plane->name;
        d.tags[3].kind = names.empty() ? 0 : 1;
        d.tags[3].text = names;
        state().current->store.Update(d);
    }
}

// Makes a set with one member for each gap and returns its id. The result is 0 for fewer than two
// points, a direction without length or a set that can't be inserted. The set goes in first, as
// the members need its id, and is stored again once theirs are known.
int tiedSet(int world, const std::vector<Feature_s>& features, const Vector_c& direction, double distance, const drDimension_s& pattern) {
    if (features.size() < 2 || geometry::Length(direction) < 1e-9) return 0;
    const Vector_c up = geometry::Normalised(direction);
    std::vector<Feature_s> points = features;
    if (const drView_s* view = state().current ? state().current->View(world) : nullptr) tieToMakers(points, *view, {up.y, -up.x, 0});
    drDimensionSet_s set;
    set.view = world;
    set.sub_type = pattern.sub_type;
    if (!state().current || !state().current->Insert(set)) return 0;
    const bool running = pattern.sub_type == 2;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        drDimension_s d = pattern;
        // The pattern may be a dimension from the store; without an id the copy goes in as a new
        // one.
        d.id = 0;
        d.state = 0;
        // Done for each gap anew, so no two members share a text.
        visitTexts(d, [](int& text) { text = all().CopyText(text); });
        d.view = world;
        d.set = set.id;
        const Feature_s &from = points[running ? 0 : i], &to = points[i + 1];
        d.points = {from.point, to.point};
        d.bases = {{from.point, from.word}, {to.point, to.word}};
        d.objects = {from.object, to.object};
        d.direction = up;
        d.distance = distance;
        // A gap that can't be inserted isn't listed, and the others still make up the set.
        if (!state().current->Insert(d)) continue;
        set.members.push_back(d.id);
    }
    state().current->store.Update(set);
    placeLine(set);
    for (const int id : set.members) all().PostEvent(GR_E_REBUILD, 0, id, world, GR_O_DIMENSION);
    return set.id;
}

// Grids
// -------------------------------------------------------------------------------------------------------------------------------------------

namespace {

bool isLevel(const Vector_c& way) {  // rather than upright. At 45 degrees all lines of a direction are, whatever their last digits
    // For (1, 1.0000001) the right side is about 0.9999987, so the line still counts as level,
    // just as one at exactly 45 degrees does.
    return std::abs(way.x) > std::abs(way.y) - 1e-6 * geometry::Length(way);
}

// From left to right, or upwards, as long as the view is there. None: the plane doesn't stand upright in the view.
std::optional<std::array<Vector_c, 2>> lineOf(const db_plane_s& plane, const geoTransformation_t& system, const drBox_s& box) {
    const Vector_c normal = geometry::TransformDirection(
        system.toLocal, geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0])));
    // The plane stands upright in the view when its normal has next to no share in depth.
    if (!plane.visible || !plane.grid || std::abs(normal.z) > 0.01) return {};
    const Vector_c on = geometry::TransformPoint(system.toLocal, plane.p[0]),
                   along = geometry::Normalised(Vector_c{-normal.y, normal.x, 0});
    double from = -1e9, to = 1e9;
    // Cuts the range of the line by one pair of sides of the box. From x 200 in direction 1, a box
    // from 0 to 1000 leaves -200 to 800. A line parallel to the sides has no such range, and just
    // its own place decides. False means that nothing of the line is in the box.
    const auto limit = [&](double start, double direction, double low, double high) {
        if (std::abs(direction) < 1e-9) return start >= low - 1e-6 && start <= high + 1e-6;
        const double a = (low - start) / direction, b = (high - start) / direction;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
        return from < to;
    };
    if (!limit(on.x, along.x, box.min.x, box.max.x) || !limit(on.y, along.y, box.min.y, box.max.y)) return {};
    // The order of the ends matters to others: labels, sides of chains and GridMove_c take the
    // first as the left or lower one.
    const bool forward = isLevel(along) ? along.x > 0 : along.y > 0;
    const Vector_c a{on.x + along.x * from, on.y + along.y * from, 0}, b{on.x + along.x * to, on.y + along.y * to, 0};
    return forward ? std::array{a, b} : std::array{b, a};
}

bool isLevel(const drGridLine_s& line) {  // its labels stand at the left and right ends, else at the lower and upper ones
    return isLevel(line.points[1] - line.points[0]);
}
// Labels that would cover each other stand one behind the other, in as few rows as that takes. Those of two grids that share a line and its
// name are one.
void keepLabelsApart(drGridLine_s& line, const std::vector<drGridLine_s>& others) {
    constexpr double apart = 2;
    std::vector<std::pair<double, double>> taken[2];  // at each end, from where to where
    const double own = gridLabelLength(line) + apart;
    for (const drGridLine_s& other : others) {
        if (!(other.places & GRID_SHOWN) || !doLabelsMeet(line, other)) continue;
        // Both labels then stand at the same place and read as one, so no row is looked for.
        if (other.text == line.text && areInOneLine(line, other)) {
            line.offset.Take(other.offset);
            return line.offset2.Take(other.offset2);
        }
        const double length = std::max(gridLabelLength(other) + apart, own);  // those of a row stand in line
        // The bit 16 stands for a label at the first end, which goes with `offset`, and 32 for one
        // at the second end, which goes with `offset2`.
        if (other.places & 16) taken[0].emplace_back(other.offset, other.offset + length);
        if (other.places & 32) taken[1].emplace_back(other.offset2, other.offset2 + length);
    }
    // Goes once through the rows from the inside outwards. With an own length of 12, an offset of
    // 10 and rows taken from 10 to 22 and 22 to 34, it moves to 22 and then to 34. Without the
    // sorting a row passed earlier could be hit again.
    const auto firstFree = [own](double offset, std::vector<std::pair<double, double>>& labels) {
        std::ranges::sort(labels);
        for (const auto& [from, to] : labels)
            if (offset < to && from < offset + own) offset = to;
        return offset;
    };
    line.offset.Take(firstFree(line.offset, taken[0]));
    line.offset2.Take(firstFree(line.offset2, taken[1]));
    if (line.places & 16) line.offset.Take(offsetBesideTurned(line, 0, others));
    if (line.places & 32) line.offset2.Take(offsetBesideTurned(line, 1, others));
}

int labelsOf(const drGridSet_s& s, bool level) { return (s.places & (level ? 2 : 1) ? 16 : 0) + (s.places & (level ? 8 : 4) ? 32 : 0); }

using Ends_t = std::array<Vector_c, 2>;

std::vector<drGridLine_s> gridLinesIn(int world) {
    std::vector<drGridLine_s> lines;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, world))
        if (drGridLine_s line; all().ReadRecord(id, line)) lines.push_back(line);
    return lines;
}

// Under this key is the text of the lines as they were placed last, by which moveGrids sees a
// change. The key below holds the ids of the planes that were drawn, by which placeGrids tells a
// line that was deleted from one that is new.
std::string gridKey(int viewId) { return keyOf(Note_e::Grids, viewId); }
std::string planesKey(int viewId) { return keyOf(Note_e::GridLines, viewId); }

template <class Record>  // a grid or a grid line
void takeLook(Record& record, const drGridSet_s& s, int labels) {
    record.FontName.Take(s.FontName);
    record.line_type.Take(s.line_type);
    record.line_colour.Take(s.line_colour);
    record.text_colour.Take(s.text_colour);
    record.text_frame.Take(s.text_frame);
    record.text_height.Take(s.text_height);
    record.presentation.Take(s.presentation);
    // Whether it is shown belongs to the record and is carried over, so a line hidden by itself
    // stays hidden.
    record.places.Take(labels + (record.places.value & GRID_SHOWN));
}

struct GridChains_s {  // dimensions of the grid stand beyond those of groups, and the labels of the grid beyond both
    // Works out how many chains of groups stand inside those of the grid, and from that the room
    // up to the labels. In a view of a part everything stays at zero, so no chains are made and
    // labels keep to the offset of the settings.
    GridChains_s(const drView_s& view, const drDrawing_s& d) {
        if (view.part_id) return;
        step = std::clamp(d.dimensions.DimensionLinesSpacing / 2, 5.0, 20.0);
        if (view.view_type == GR_V_BOLT) {  // its bolts are measured from the grid
            room = 1.6 * step;
            areBoltsAround = true;
            return;
        }
        const drObjectDimensioning_s& s = d.object_dimensioning;
        groups = groupChains(d);
        each = s.GridLineDims;
        overall = s.GridLineOverallDims;
        // With one chain of groups and a step of 8 the bays stand at 16 and the whole at 24, so
        // labels begin at (1 + 2.6) * 8 = 28.8. Without the whole it is (1 + 1 + 0.6) * 8 = 20.8.
        // dimensionGrids uses the same counts for its distances, so both have to change together.
        room = overall ? (groups + 2.6) * step : groups || each ? (groups + each + 0.6) * step : 0;
    }
    int groups = 0;
    bool areBoltsAround = false;
    bool each = false, overall = false;
    double step = 0, room = 0;
};

// What the user has made of lines that are there stays; those that he has deleted don't come back.
void placeGrids(const drView_s& view, const drDrawing_s& d) {
    // Goes through the planes of the model and makes or updates the line of each that shows in
    // this view. What is left in `before` afterwards has no such plane any more and is deleted,
    // and so are grids that no line uses. Both notes of the view are written at the end.
    Store_c& store = state().current->store;
    const drGridSet_s& s = view.grid.value;
    const GridChains_s chains(view, d);
    std::map<int, drGrid_s> grids;  // by their grids in the model
    for (const int id : all().GetObjectIds(GR_O_GRID, view.world))
        if (drGrid_s grid; all().ReadRecord(id, grid)) grids[grid.model] = grid;
    std::map<int, drGridLine_s> before;  // by plane
    for (const drGridLine_s& line : gridLinesIn(view.world)) before[line.model] = line;
    const model::store::Value_t noted = store.Meta(planesKey(view.id), std::string());
    std::istringstream numbers(std::get_if<std::string>(&noted) ? std::get<std::string>(noted) : std::string());
    const std::set<int> known(std::istream_iterator<int>(numbers), {});
    std::string drawn;
    std::set<int> used;
    std::vector<drGridLine_s> placed;
    const std::set<int> beside = gridsBeside(view.system, view.box);
    for (const int planeId : model().Ids(DB_PLANE)) {
        const auto* plane = model().Get<db_plane_s>(planeId);
        const auto ends = plane && !beside.contains(plane->grid) ? lineOf(*plane, systemOf(view.system), view.box) : std::nullopt;
        if (!ends) continue;
        // Noted before the test below, so a line that the user has deleted stays known at the next
        // run too.
        drawn += std::to_string(planeId) + ' ';
        const auto old = before.find(planeId);
        // The plane was drawn at the last run but its line is gone: somebody has deleted it.
        if (old == before.end() && known.contains(planeId)) continue;
        // Makes an empty entry for a grid that this view hasn't had yet; it has no id and is
        // filled and inserted here.
        drGrid_s& grid = grids[plane->grid];
        if (!grid.id) {
            grid.view = view.world;
            grid.model = plane->grid;
            takeLook(grid, s, s.places);
            grid.offset.Take(s.offset);
            grid.offset2.Take(s.offset);
            if (!state().current->Insert(grid)) continue;
        }
        used.insert(plane->grid);
        // A line that is there keeps its record, and just what comes from the model and the
        // settings is set again.
        drGridLine_s line = old == before.end() ? drGridLine_s() : old->second;
        line.view = view.world;
        line.grid = grid.id;
        line.model = planeId;
        line.text = plane->name;
        line.points = *ends;
        const bool level = isLevel(line);
        takeLook(line, s, labelsOf(s, level));
        // The value 0 puts the chains at the starts of the lines, 1 at their ends, and others at
        // both. dimensionGrids reads it in the same way.
        const int sides = level ? d.object_dimensioning.GridLineVPositioning : d.object_dimensioning.GridLineHPositioning;
        const auto offset = [&](bool hasOwn, bool isFarEnd) {
            // An end without chains of the grid, of groups or of bolts needs no room, and its
            // label stands at the plain offset.
            const bool isFree = !hasOwn && !chains.areBoltsAround && !hasGroupChains(d, level, isFarEnd);
            return std::max<double>(s.offset, isFree ? 0 : chains.room);
        };
        line.offset.Take(offset(sides != 1, false));
        line.offset2.Take(offset(sides != 0, true));
        // Compared just with lines placed in this run: the first keeps its offset and later ones
        // give way to it.
        keepLabelsApart(line, placed);
        placed.push_back(line);
        if (old == before.end()) {
            state().current->Insert(line);
            continue;
        }
        store.Update(line);
        all().PostEvent(GR_E_REBUILD, 0, line.id, view.world, GR_O_GRID_LINE);
        // Taken out so that the loop below doesn't delete it.
        before.erase(old);
    }
    for (const auto& [plane, line] : before) all().DeleteObjectById(line.id);
    for (const auto& [model, grid] : grids)
        if (grid.id && !used.contains(model)) all().DeleteObjectById(grid.id);
    store.SetMeta(planesKey(view.id), drawn);
    store.SetMeta(gridKey(view.id), gridLinesText(view.system, view.box));
}

struct GridChain_s {
    int set = 0;
    Vector_c out;  // to which side of the lines it runs
    double distance = 0;
    std::vector<Vector_c> points;
    // Counts how many of `ends` are points of this chain. Ends that fall together count each, so
    // the result may be larger than the number of points; callers therefore test whether it is
    // smaller than that number, or reaches a least one.
    size_t Holds(const std::vector<Vector_c>& ends) const {
        return size_t(std::ranges::count_if(ends, [this](const Vector_c& p) {
            return std::ranges::any_of(points, [&p](const Vector_c& own) { return geometry::Distance(own, p) < 1e-6; });
        }));
    }
};

// Direction and distance come from the first member. A set without members, or of angles and arcs,
// is in neither list.
std::vector<GridChain_s> chainsIn(int world, bool isKept) {  // straight ones, made by hand or not
    std::vector<GridChain_s> chains;
    for (const int set : all().GetObjectIds(GR_O_DIM_SET, world)) {
        const Ids_t members = all().GetMembers(set);
        drDimension_s first;
        if (isSetKept(set) == isKept && !members.empty() && all().ReadRecord(members.front(), first) && first.main_type <= 2)
            chains.push_back({set, first.direction, first.distance, pointsOfSet(set)});
    }
    return chains;
}

// For directions of length 1 the limit is about 2.6 degrees. Opposite sides give -1 and are told
// apart.
bool isSameSide(const Vector_c& a, const Vector_c& b) { return Dot(a, b) > 0.999; }

// Lines that lie askew end at different depths: the length of all bays stands beyond theirs nevertheless.
void keepWholeOutside(const drView_s& view, double step) {
    const ViewMap_c map(view);
    // The level is counted on paper from the map's origin, so chains with different references can
    // be compared.
    const auto levelOf = [&map](const GridChain_s& chain) {
        const auto* first = state().current->store.Get<drDimension_s>(all().GetMembers(chain.set).front());
        return reachOnPaper(map, first->reference, chain.out) + first->distance;
    };
    std::vector<Vector_c> ends;
    for (const drGridLine_s& line : gridLinesIn(view.world)) ends.insert(ends.end(), line.points.begin(), line.points.end());
    std::vector<GridChain_s> chains = chainsIn(view.world, false);
    // Leaves chains that are askew, haven't been placed by hand and consist of nothing but ends of
    // grid lines. Along the axes the distances from dimensionGrids do already.
    std::erase_if(chains, [&ends](const GridChain_s& chain) {
        const bool isAskew = std::min(std::abs(chain.out.x), std::abs(chain.out.y)) > 1e-6;
        return !isAskew || hasHandPlace(chain.set) || chain.Holds(ends) < chain.points.size();
    });
    for (const GridChain_s& whole : chains)
        for (const GridChain_s& bays : chains) {
            // The whole has two points, and both are also in a chain with more points.
            const bool isWhole = whole.points.size() == 2 && bays.points.size() > 2 && bays.Holds(whole.points) == 2;
            if (!isWhole || !isSameSide(whole.out, bays.out)) continue;
            // With bays at level 40, a step of 8 and the whole at 36, it moves by 40 + 8 - 36 = 12
            // to level 48. A negative value brings the whole back in.
            const double farther = levelOf(bays) + step - levelOf(whole);
            for (const int id : std::abs(farther) > 0.01 ? all().GetMembers(whole.set) : Ids_t())
                if (drDimension_s d; all().ReadRecord(id, d)) {
                    d.distance += farther;
                    state().current->store.Update(d);
                }
        }
}

// Across the lines of each direction, to the sides that are `wanted`
void dimensionGrids(const drView_s& view, const drDrawing_s& d, const std::function<bool(const Vector_c& out, bool overall)>& wanted = {}) {
    // Sorts the lines by direction, then measures across each direction at the starts or ends of
    // its lines, as the settings say. Without `wanted` all sides are measured. Chains made by hand
    // are read first, so that none is drawn over them.
    const GridChains_s chains(view, d);
    if (!chains.each && !chains.overall) return;
    const drDimension_s pattern = patternOf(d.dimensions);
    const std::vector<GridChain_s> kept = chainsIn(view.world, true);
    struct Parallel_s {
        Vector_c along;
        std::array<std::vector<Vector_c>, 2> ends;  // the starts and the ends of their lines
    };
    std::map<std::pair<long, long>, Parallel_s> directions;
    for (const drGridLine_s& line : gridLinesIn(view.world)) {
        const Vector_c along = geometry::Normalised(line.points[1] - line.points[0]);
        // Rounded to four digits, so 0.70711 and 0.70708 both give 7071 and lines that are
        // parallel but for their last digits come together.
        const auto [known, isNew] = directions.try_emplace({std::lround(along.x * 1e4), std::lround(along.y * 1e4)});
        auto& [own, ends] = known->second;
        if (isNew) own = along;  // to the last digit, as the lines are long
        // Hidden lines aren't measured.
        if (line.places & GRID_SHOWN)
            for (size_t end = 0; end < 2; ++end) ends[end].push_back(line.points[end]);
    }
    for (const auto& [direction, lines] : directions) {
        const auto& [along, ends] = lines;
        const bool level = isLevel(along);
        // Level lines (1, 0) are measured along (0, 1) and upright ones (0, 1) along (1, 0), so
        // chains count upwards or from left to right.
        const Vector_c across = level ? Vector_c{-along.y, along.x, 0} : Vector_c{along.y, -along.x, 0};
        const auto dimension = [&](const std::vector<Vector_c>& points, const Vector_c& out) {
            const std::vector<Vector_c> sorted = dimensioning::SortedAlong(points, across);
            if (sorted.size() < 2) return;
            std::vector<Feature_s> free;
            // Object 0 leaves the points untied by intent. movePoints finds them by their place on
            // the line.
            for (const Vector_c& p : sorted) free.push_back({0, 0, p});
            const double distance = (chains.groups + 1) * chains.step;
            const auto isInPlace = [&](const GridChain_s& chain) {  // the user has made it out of this one
                // A kept chain stands in for this one if it holds all the points, or at least two
                // of them at the very distance where this one would go.
                const size_t held = chain.Holds(sorted);
                return isSameSide(chain.out, out) && (held == sorted.size() || (held > 1 && std::abs(chain.distance - distance) < 0.01));
            };
            if (chains.each && (!wanted || wanted(out, false)) && std::ranges::none_of(kept, isInPlace))
                tiedSet(view.world, free, out, distance, pattern);
            // With two lines the whole would say the same as the single bay.
            if (chains.overall && sorted.size() > 2 && (!wanted || wanted(out, true)))
                tiedSet(view.world, {free.front(), free.back()}, out, (chains.groups + 2) * chains.step, pattern);
        };
        const int sides = level ? d.object_dimensioning.GridLineVPositioning : d.object_dimensioning.GridLineHPositioning;
        if (sides != 1) dimension(ends[0], -along);
        if (sides) dimension(ends[1], along);
    }
    keepWholeOutside(view, chains.step);
}

// How the lines of the grid in a view have changed
class GridMove_c {
public:
    // Pairs the lines before and now by their plane. A line without a partner counts as gone just
    // if its plane has left the model, as it may also be missing because the view no longer
    // reaches it.
    GridMove_c(const drView_s& view, const std::vector<drGridLine_s>& before, const std::vector<drGridLine_s>& now)
        : isPlan(!view.part_id) {
        for (const drGridLine_s& line : before) {
            const auto found = std::ranges::find(now, line.model, &drGridLine_s::model);
            if (found == now.end() && !model().Find(line.model)) gone.push_back(line.points);
            if (found == now.end()) continue;
            lines.push_back({line.points, found->points});
            // A line that merely became longer or shorter still stands: its former ends lie on the
            // new one.
            if (std::ranges::all_of(line.points, [&](const Vector_c& end) { return IsOn(found->points, end, 0.01); }))
                standing.push_back(line.model);
        }
        for (const drGridLine_s& line : now)
            if (!std::ranges::count(before, line.model, &drGridLine_s::model)) added.push_back(line.points);
        areSame = lines.size() == before.size() && lines.size() == now.size();
        hasMoved = !areSame || standing.size() != lines.size();
    }
    // The end of a line. In a plan also what was picked on it, or on the crossing of two: elsewhere that may mean the part
    Vector_c Follow(const Vector_c& p) const {
        // The ends are compared exactly, since the points of grid chains are copies of them.
        for (const Line_s& line : lines)
            for (size_t end = 0; end < 2; ++end)
                if (line.from[end] == p) return line.to[end];
        std::vector<Ends_t> through;
        for (const Line_s& line : lines)
            if (isPlan && IsOn(line.from, p)) through.push_back(line.to);
        // Also true when no line went through the point, so below there is at least one.
        if (std::ranges::all_of(through, [&p](const Ends_t& line) { return IsOn(line, p, 0.01); })) return p;
        // Looks for another line that isn't parallel to the first and returns where both cross
        // now. With the first from (0, 0) along x and another from (50, -10) along y, the sine is
        // 1 and the way along the first is 50, which gives (50, 0). Compared with itself the first
        // line has a sine of 0 and is passed over.
        for (const Ends_t& line : through)
            if (const double sine = geometry::Cross(Run(through[0]), Run(line)).z; std::abs(sine) > 0.01)
                return through[0][0] + Run(through[0]) * (geometry::Cross(line[0] - through[0][0], Run(line)).z / sine);
        // On one line, or on several parallel ones, the point goes to the nearest place on the
        // first.
        return Foot(through[0], p);
    }
    // The leg of an angle between lines goes on running along its own, from where they cross now.
    std::optional<Vector_c> FollowLeg(const Vector_c& leg, const Vector_c& centre, const Vector_c& now) const {
        // Both the leg and the centre have to lie on the line as it was. Otherwise there is no
        // result, and movePoints treats the leg like a free point.
        const auto runsAlong = [&](const Line_s& line) { return IsOn(line.from, leg) && IsOn(line.from, centre); };
        const auto line = std::ranges::find_if(lines, runsAlong);
        if (line == lines.end()) return {};
        // The leg keeps its length. Its direction is the one of the line that is nearer to the
        // former leg, as the line may run towards the centre.
        return now + NearerTo(leg - centre, Run(line->to)) * geometry::Distance(leg, centre);
    }
    // A chain across lines that have turned turns with them.
    Vector_c TurnOut(const Vector_c& out, const std::vector<Vector_c>& points) const {
        std::optional<Vector_c> turned;
        for (const Line_s& line : lines) {
            const double side = Dot(Run(line.from), out);
            // Counts just lines that run in the direction of the chain's side and on which one of
            // its points lay.
            if (std::abs(side) < 1 - 1e-8 || std::ranges::none_of(points, [&](const Vector_c& p) { return IsOn(line.from, p); })) continue;
            const bool isAtEnd = std::ranges::any_of(points, [&](const Vector_c& p) { return std::ranges::count(line.from, p) > 0; });
            // A chain at the ends of the lines stays at the same ends, even where the line turns
            // so far that its first end becomes the other one. For points along the line the
            // nearer of both directions is taken.
            const Vector_c now = isAtEnd ? Run(line.to) * (side > 0 ? 1 : -1) : NearerTo(out, Run(line.to));
            if (turned && geometry::Distance(*turned, now) > 1e-6) return out;  // they are lines of several grids
            turned = now;
        }
        // A turn too small to matter gives back the very direction that was there.
        return turned && geometry::Distance(*turned, out) > 1e-7 ? *turned : out;
    }
    bool WasOn(const Vector_c& p) const {
        return std::ranges::any_of(lines, [&p](const Line_s& line) { return IsOn(line.from, p); });
    }
    bool IsGone(const Vector_c& p, const Vector_c& along) const {  // the line whose end was measured in this direction
        // Lines within about 8 degrees of the measured direction don't count: a chain measures
        // across its lines, and one that runs along it merely happens to end there.
        const auto endsThere = [&](const Ends_t& line) { return std::abs(Dot(Run(line), along)) < 0.99 && std::ranges::count(line, p); };
        return std::ranges::any_of(gone, endsThere) && std::ranges::none_of(lines, endsThere, &Line_s::from);
    }
    std::vector<Vector_c> Ends(const Vector_c& out, bool ofAdded) const {  // on one side, of the lines that run there
        std::vector<Ends_t> some = ofAdded ? added : std::vector<Ends_t>();
        if (!ofAdded) std::ranges::transform(lines, std::back_inserter(some), &Line_s::to);
        std::vector<Vector_c> ends;
        // The comparison serves as index: a line that runs towards `out` gives its second end, one
        // that runs away from it the first.
        for (const Ends_t& line : some)
            if (std::abs(Dot(Run(line), out)) > 0.999) ends.push_back(line[Dot(Run(line), out) > 0]);
        return ends;
    }

    bool areSame = true;  // none has come or gone
    bool hasMoved = true;
    Ids_t standing;  // planes of the lines that have not moved

private:
    bool isPlan;
    struct Line_s {
        Ends_t from, to;
    };
    static Vector_c Run(const Ends_t& line) { return geometry::Normalised(line[1] - line[0]); }
    static Vector_c NearerTo(const Vector_c& way, const Vector_c& run) { return Dot(way, run) < 0 ? -run : run; }
    static Vector_c Foot(const Ends_t& line, const Vector_c& p) { return line[0] + Run(line) * Dot(p - line[0], Run(line)); }
    static bool IsOn(const Ends_t& line, const Vector_c& p, double same = 0.5) { return geometry::Distance(Foot(line, p), p) < same; }
    std::vector<Line_s> lines;
    std::vector<Ends_t> gone, added;
};

// Moves points that are tied to nothing along with the lines they lay on, and stores the
// dimensions that changed. Returns their sets and how each was before; the latter is needed later
// to sign the moves and to tell which figures are old.
GridMoves_s movePoints(const drView_s& view, const GridMove_c& move) {
    GridMoves_s moved;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d) || d.main_type > 3) continue;  // no arc is measured from a line
        const drDimension_s before = d;
        const bool isAngle = d.main_type == 3;
        // An angle with a tied centre goes with its part, and one whose centre lay on no line has
        // nothing to do with the grid.
        if (isAngle && (isCentreTied(d) || !move.WasOn(d.centre))) continue;
        const Vector_c way = isAngle ? move.Follow(d.centre) - d.centre : Vector_c();  // the legs go with the crossing
        const auto isOnLine = [&](const Vector_c& leg) { return move.FollowLeg(leg, d.centre, d.centre).has_value(); };
        // If all legs run along lines, a moved crossing alone is a change. With any other leg a
        // change has to come from the loop below.
        bool isChanged = !(way == Vector_c()) && std::ranges::all_of(d.points, isOnLine);
        for (size_t i = 0; i < d.points.size(); ++i) {
            const bool isSloping = i < d.bases.size() && isOnSlope(d.bases[i].word);  // where a line of the grid may tell the level
            // What is tied to an object follows that one and not the grid.
            if (i < d.objects.size() && d.objects[i] && !isSloping) continue;
            const auto onItsLine = isAngle ? move.FollowLeg(d.points[i], d.centre, d.centre + way) : std::nullopt;
            Vector_c now = onItsLine.value_or(move.Follow(d.points[i]));
            // A leg that lies on no line goes the same way as the centre and so keeps its
            // direction. For straight dimensions the way is zero.
            if (!onItsLine && now == d.points[i]) now += way;
            const bool isGone =
                d.main_type <= 2 && i < d.bases.size() && !isSloping && move.IsGone(d.points[i], {d.direction.y, -d.direction.x, 0});
            if (now == d.points[i] && !isGone) continue;
            d.points[i] = now;
            isChanged = true;
            if (i < d.bases.size()) d.bases[i].point = now;
            // The point stays in its place and is marked; followGrids hands this word to mendChain
            // for the sets that are returned.
            if (isGone) d.bases[i].word = GONE_LINE;
        }
        if (!isChanged) continue;
        // The former points are needed, since TurnOut compares them with the lines as they were.
        if (d.main_type <= 2) d.direction = move.TurnOut(d.direction, before.points);
        d.centre += way;
        d.reference += way;
        moved.sets.insert(d.set);
        moved.before[id] = before;
        state().current->store.Update(d);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_DIMENSION);
    }
    return moved;
}

// A chain that was made anew as lines have come or gone: what it tells as one of `before` did keeps its signs, the rest gets some where no
// line has been.
void signNewFigures(int set, const std::vector<drDimension_s>& before) {
    constexpr double same = 0.5;
    for (const int id : all().GetMembers(set)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        const Vector_c along{d.direction.y, -d.direction.x, 0};
        // Places are compared along the measured direction alone, as a new chain may stand at
        // another depth.
        const auto isLevelWith = [&along](const Vector_c& a, const Vector_c& b) { return std::abs(Dot(a - b, along)) < same; };
        const auto isTold = [&](const Vector_c& p) {
            return std::ranges::any_of(before, [&](const drDimension_s& other) {
                return std::ranges::any_of(other.points, [&](const Vector_c& own) { return isLevelWith(own, p); });
            });
        };
        // The figure that told the same gap, with both ends within 0.5.
        const auto former = std::ranges::find_if(before, [&](const drDimension_s& other) {
            return isLevelWith(other.points.front(), d.points.front()) && isLevelWith(other.points.back(), d.points.back());
        });
        // A gap that was told before takes over the signs that its figure had. In a new one each
        // end that no figure had told gets a sign.
        for (const Vector_c& p : d.points)
            if (former == before.end() ? !isTold(p)
                                       : std::ranges::any_of(former->clouds, [&](const Vector_c& sign) { return isLevelWith(sign, p); }))
                d.clouds.push_back(p);
        // A new gap between two old places, as when the line between them has gone, has no new
        // end. It gets its sign at the last point, so that the changed figure is marked all the
        // same.
        if (former == before.end() && d.clouds.empty()) d.clouds.push_back(d.points.back());
        if (!d.clouds.empty()) state().current->store.Update(d);
    }
}

// The members of a chain run either all forwards or all backwards. Points at 0, 100 and 50 give
// one of two forwards: a line has passed another one.
bool isInOrder(const GridChain_s& chain) {  // none of its lines has passed another one
    size_t forward = 0;
    const Ids_t members = all().GetMembers(chain.set);
    for (const int id : members)
        if (drDimension_s d; all().ReadRecord(id, d) && d.points.size() == 2)
            forward += Dot(d.points[1] - d.points[0], {d.direction.y, -d.direction.x, 0}) > 0;
    return !forward || forward == members.size();
}

}  // namespace

std::string gridLinesText(const drCoordinateSystem_s& system, const drBox_s& box) {
    std::string text;
    const std::set<int> beside = gridsBeside(system, box);
    for (const int id : model().Ids(DB_PLANE)) {
        const auto* plane = model().Get<db_plane_s>(id);
        const auto line = plane && !beside.contains(plane->grid) ? lineOf(*plane, systemOf(system), box) : std::nullopt;
        if (!line) continue;
        text += plane->name;
        for (const Vector_c& p : *line) text += ' ' + std::to_string(std::llround(p.x * 10)) + ' ' + std::to_string(std::llround(p.y * 10));
        text += '\n';
    }
    return text;
}

// Brings the lines of a view to where the model has them, with all that is measured from them.
// Nothing happens if no text was noted for the view or if it is still the same. While no line has
// come, gone or passed another, the chains of the grid are kept; otherwise they are made anew on
// the sides where there were some.
GridMoves_s moveGrids(int viewId, const drDrawing_s& d) {
    const drView_s view = *state().current->ViewById(viewId);
    const model::store::Value_t known = state().current->store.Meta(gridKey(viewId));
    if (!std::holds_alternative<std::string>(known) || std::get<std::string>(known) == gridLinesText(view.system, view.box)) return {};
    // Read before placeGrids stores the new places, as GridMove_c needs both.
    const std::vector<drGridLine_s> before = gridLinesIn(view.world);
    std::vector<Vector_c> ends;
    for (const drGridLine_s& line : before) ends.insert(ends.end(), line.points.begin(), line.points.end());
    std::vector<GridChain_s> own = chainsIn(view.world, false);
    // Leaves the chains whose every point is exactly the end of a line: those of the grid itself.
    std::erase_if(own, [&ends](const GridChain_s& chain) {
        return !std::ranges::all_of(chain.points, [&ends](const Vector_c& p) { return std::ranges::count(ends, p) > 0; });
    });
    closeUpChains(viewId);
    placeGrids(view, d);
    const GridMove_c move(view, before, gridLinesIn(view.world));
    GridMoves_s moved = movePoints(view, move);
    // These chains are dealt with below and aren't handed back to the caller.
    for (const GridChain_s& chain : own) moved.sets.erase(chain.set);
    if (move.hasMoved) followGridInGroups(viewId, move.standing);
    if (move.areSame && std::ranges::all_of(own, isInOrder)) {
        // movePoints has moved the points already, but the farthest one may be another now, so the
        // reference is set again before the whole is put outside.
        for (const GridChain_s& chain : own) placeLine(*state().current->store.Get<drDimensionSet_s>(chain.set));
        keepWholeOutside(view, GridChains_s(view, d).step);
        return moved;
    }
    // What the user has deleted doesn't come back with another line, and what he has changed gets its place.
    const auto linesAlong = [&before](const Vector_c& out) {
        return std::ranges::count_if(before, [&out](const drGridLine_s& line) {
            return std::abs(Dot(geometry::Normalised(line.points[1] - line.points[0]), out)) > 0.999;
        });
    };
    const auto had = [&](const Vector_c& out, bool overall) {
        // Between two lines there was just one chain, which told the bay and the whole at once, so
        // it counts for either. Otherwise a chain of two points is the whole and a longer one the
        // bays.
        return std::ranges::any_of(own, [&](const GridChain_s& chain) {
            return isSameSide(chain.out, out) && (linesAlong(out) == 2 || (chain.points.size() == 2) == overall);
        });
    };
    const std::vector<GridChain_s> kept = chainsIn(view.world, true);
    std::vector<Vector_c> sides;
    for (const GridChain_s& chain : kept) {
        const std::vector<Vector_c> lines = move.Ends(chain.out, false);
        const auto isLonger = [&](const GridChain_s& other) {
            return isSameSide(other.out, chain.out) && other.Holds(lines) > chain.Holds(lines);
        };
        const auto isThisSide = [&chain](const Vector_c& side) { return isSameSide(side, chain.out); };
        // A chain made by hand gets the new lines just if it holds at least two lines, no chain of
        // the grid told the bays there, no other kept one holds more lines, and its side hasn't
        // been served yet.
        if (chain.Holds(lines) < 2 || had(chain.out, false) || std::ranges::any_of(kept, isLonger) ||
            std::ranges::any_of(sides, isThisSide))
            continue;
        sides.push_back(chain.out);
        for (const Vector_c& p : move.Ends(chain.out, true)) addPoint(chain.set, {0, 0, p});
    }
    std::vector<drDimension_s> told;
    for (const GridChain_s& chain : own) {
        for (const int id : all().GetMembers(chain.set)) {
            // movePoints has already changed the stored members, so the former state is taken
            // where there is one. signNewFigures could otherwise not tell a moved figure from an
            // old one.
            const auto former = moved.before.find(id);
            if (drDimension_s member; all().ReadRecord(id, member)) told.push_back(former == moved.before.end() ? member : former->second);
        }
        all().DeleteObjectById(chain.set);
    }
    // Taken after the deletion and before new chains are made: what is there afterwards and not in
    // this list is new.
    const std::vector<GridChain_s> others = chainsIn(view.world, false);
    dimensionGrids(view, d, [&](const Vector_c& out, bool overall) {
        const bool isTold = std::ranges::any_of(sides, [&out](const Vector_c& side) { return isSameSide(side, out); });
        // A side with fewer than two lines had no chain that could have been deleted, so it may
        // get one. The last case is a bay told by hand that has just grown into several, for which
        // the whole is added.
        return linesAlong(out) < 2 || had(out, overall) || (overall && isTold && linesAlong(out) == 2);
    });
    for (const GridChain_s& chain : chainsIn(view.world, false)) {
        std::vector<drDimension_s> before;
        std::ranges::copy_if(told, std::back_inserter(before),
                             [&](const drDimension_s& one) { return isSameSide(one.direction, chain.out); });
        if (!before.empty() && !std::ranges::count(others, chain.set, &GridChain_s::set)) signNewFigures(chain.set, before);
    }
    return moved;
}

namespace {

// Drawings of earlier releases may have them across the parts, where somebody had made the view smaller.
void bringOutGridChains(const drView_s& view, const drDrawing_s& d) {
    std::vector<Vector_c> ends;
    for (const drGridLine_s& line : gridLinesIn(view.world)) ends.insert(ends.end(), line.points.begin(), line.points.end());
    std::vector<GridChain_s> own = chainsIn(view.world, false);
    // Chains placed by hand stay out of this, and so do those with a point that isn't the end of a
    // line.
    std::erase_if(own, [&ends](const GridChain_s& chain) { return hasHandPlace(chain.set) || chain.Holds(ends) < chain.points.size(); });
    std::vector<Vector_c> sides;
    for (const GridChain_s& chain : own)
        if (chain.distance < 0) sides.push_back(chain.out);
    const auto isThere = [&sides](const Vector_c& out) {
        return std::ranges::any_of(sides, [&out](const Vector_c& side) { return isSameSide(side, out); });
    };
    // All chains of the grid on such a side go, also those that stand outside, because
    // dimensionGrids makes bays and whole there together.
    for (const GridChain_s& chain : own)
        if (isThere(chain.out)) all().DeleteObjectById(chain.set);
    if (!sides.empty()) dimensionGrids(view, d, [&](const Vector_c& out, bool) { return isThere(out); });
}

}  // namespace

void followGrids(int viewId, const drDrawing_s& d) {
    // Comes first, so that moveGrids finds these chains in their new places and moves them with
    // the rest.
    if (const drView_s view = *state().current->ViewById(viewId); !view.part_id) bringOutGridChains(view, d);
    const GridMoves_s moved = moveGrids(viewId, d);
    for (const auto& [id, before] : moved.before)
        if (drDimension_s dimension; all().ReadRecord(id, dimension)) {
            signMoves(dimension, before);
            state().current->store.Update(dimension);
        }
    // Comes last, after the moves have been signed against the former points.
    for (const int set : moved.sets) mendChain(set, {{0, GONE_LINE}});
}

void addGrids(int viewId, const drDrawing_s& d) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found) return;
    // A copy, as the calls below write to the store that holds the view.
    const drView_s view = *found;
    // With the grid switched off nothing is drawn, unless the view already has one to be updated.
    if (!view.grid.value.grid_on && all().GetObjectIds(GR_O_GRID, view.world).empty()) return;
    placeGrids(view, d);
    dimensionGrids(view, d);
}

// The figures of many narrow bays would reach over the next dimension line: there it says "50x8000=400000". So it does where joists lie
// close to each other at this scale.
void combineNarrowGaps(const drView_s& before, const drView_s& view, const drDrawing_s& drawing) {
    constexpr double figure = 5;  // as wide as so many times its height
    const drDimension_s pattern = patternOf(drawing.dimensions);
    // Stores and rebuilds just what really changes.
    const auto combine = [&view](drDimension_s& d, int how, int least) {
        if (d.combine == how && d.min_combine == least) return;
        d.combine = how;
        d.min_combine = least;
        state().current->store.Update(d);
        all().PostEvent(GR_E_REBUILD, 0, d.id, view.world, GR_O_DIMENSION);
    };
    std::vector<Vector_c> ends;
    for (const drGridLine_s& line : gridLinesIn(view.world)) ends.insert(ends.end(), line.points.begin(), line.points.end());
    for (const GridChain_s& chain : chainsIn(view.world, false)) {
        std::vector<drDimension_s> gaps;
        for (const int id : all().GetMembers(chain.set))
            if (drDimension_s d; all().ReadRecord(id, d)) gaps.push_back(d);
        // Each point of the chain is the end of a grid line, so it is one of bays or the whole.
        if (chain.Holds(ends) >= chain.points.size()) {
            // With figures 2.5 high at a scale of 100 the limit is 5 * 2.5 * 100 = 1250. One
            // narrower bay is enough for the whole chain to combine, so its figures stay of one
            // kind.
            const bool areCombined = std::ranges::any_of(gaps, [&view](const drDimension_s& d) {
                return geometry::Distance(d.points.front(), d.points.back()) < figure * d.text_height * view.scale;
            });
            for (drDimension_s& d : gaps)
                combine(d, areCombined ? withSum : pattern.combine, areCombined ? fewestEqual : pattern.min_combine);
            continue;
        }
        std::vector<double> places;
        for (const Vector_c& p : chain.points) places.push_back(Dot(p, {chain.out.y, -chain.out.x, 0}));
        // Both scales are tested, because what was combined at the former one has to be undone
        // when the new one gives room again.
        const bool wereCombined = haveNoRoomAlone(places, before.scale), areCombined = haveNoRoomAlone(places, view.scale);
        // Undone just if the values are those that this function sets and the former scale called
        // for them.
        for (drDimension_s& d : gaps)  // others are combined as their kind or the user wants it
            if (areCombined && !d.combine)
                combine(d, withSum, fewestEqual);
            else if (wereCombined && !areCombined && d.combine == withSum && d.min_combine == fewestEqual)
                combine(d, pattern.combine, pattern.min_combine);
    }
}

void placeGridLabels(const drView_s& view, const drDrawing_s& d) {
    const bool areWhereTheModelHasThem =  // else the next update moves them, with their dimensions
        state().current->store.Meta(gridKey(view.id)) == model::store::Value_t(gridLinesText(view.system, view.box));
    // Places the labels of lines that are there already; a view without any gets none here.
    if (!view.part_id && areWhereTheModelHasThem && !gridLinesIn(view.world).empty()) placeGrids(view, d);
}

void passOnToGrids(const drView_s& before, const drView_s& now) {
    const drGridSet_s &was = before.grid.value, &s = now.grid.value;
    if (was == s) return;
    const drDrawing_s d = state().current->Properties();
    if (s.grid_on && !was.grid_on) {  // also what was deleted or hidden by hand: nothing else brings it back
        const bool isFirst = all().GetObjectIds(GR_O_GRID, now.world).empty();
        // Without the note of known planes placeGrids takes no line as deleted and draws all of
        // them again.
        state().current->store.SetMeta(planesKey(now.id), std::nullopt);
        placeGrids(now, d);
        // Chains come just with the first grid of the view. Later ones may still be there or were
        // deleted on purpose.
        if (isFirst) dimensionGrids(now, d);
    }
    const auto take = [&](auto& record, int labels) {
        takeLook(record, s, labels);
        // The bit is touched just when the switch itself has changed, so another setting doesn't
        // bring back a line that was hidden by itself.
        if (was.grid_on != s.grid_on) record.places.value = (record.places.value & ~GRID_SHOWN) | (s.grid_on ? GRID_SHOWN : 0);
        for (drOwn<double>* offset : {&record.offset, &record.offset2})
            if (offset->value == was.offset) offset->Take(s.offset);  // labels that stand beyond dimensions stay there
        state().current->store.Update(record);
    };
    for (const int id : all().GetObjectIds(GR_O_GRID, now.world))
        if (drGrid_s grid; all().ReadRecord(id, grid)) take(grid, s.places);
    // Which ends carry labels depends on how each line runs, while the grid above keeps the bits
    // of the settings.
    for (drGridLine_s& line : gridLinesIn(now.world)) take(line, labelsOf(s, isLevel(line)));
}

}  // namespace drawings
