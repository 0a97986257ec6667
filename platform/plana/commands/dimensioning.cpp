// Dimensions by hand: sets of chains, their points and lines.

#include "plana/commands.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "geometry/vector_math.h"
#include "lineara/segments.h"
#include "mensura/chains.h"
#include "plana/arcs.h"
#include "plana/commands/helpers.h"
#include "plana/dimension_line.h"
#include "plana/kit_painter.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/presentation_factory.h"
#include "plana/text_store.h"
#include "plana/view_map.h"

using geometry::Distance;
using geometry::Dot;

namespace drawings {

namespace {

// The main_type of an angle; here straight sets are made with 1, radii with 4 and curved ones with
// 5.
constexpr int ofAngle = 3;

// Shared by the whole program and kept until set again: SetDimensionDirection and SetDimensionArc
// write it, alongOf and CreateCurvedDimension read it. A direction of length zero means none.
struct Settings_s {  // for the next ones
    Vector_c direction;
    std::array<Vector_c, 3> arc{};
};
Settings_s& next() {
    static Settings_s settings;
    return settings;
}

// The type is set once more after takeStored, so the answer has the type asked for whatever the
// stored attributes brought along.
drDimension_s stored(int mainType) {
    drDimension_s d;
    d.main_type = mainType;
    takeStored(d, mainType);
    d.main_type = mainType;
    return d;
}

// Along which the points are measured. The place tells on which side the line lies.
Vector_c alongOf(const std::string& kind, const std::vector<Vector_c>& points, const Vector_c& place) {
    if (kind == "x") return {1, 0, 0};
    if (kind == "y") return {0, 1, 0};
    const Vector_c between = points.back() - points.front();
    // Here and for "ortho", first and last count as they were picked, so the points must not be
    // sorted before. Picks closer than 0.01 give no direction and fall through to the place of the
    // line.
    if (kind == "free" && geometry::Length(between) > 0.01) return geometry::Normalised(between);
    // The stored direction is either of length 1 or zero; 0.5 just tells the two apart. Without
    // one, the place decides as for an unknown kind.
    if (kind == "parallel" && geometry::Length(next().direction) > 0.5) return next().direction;
    geometry::Extrema_c box;
    for (const Vector_c& p : points) box.Add(p);
    // How far the place lies outside the box of the points, sideways and up or down; negative
    // within it. Box (0,0) to (10,4), place (5,9): beside is -5 and beyond is 5, so the points are
    // measured along x.
    const double beside = std::max(place.x - box.max.x, box.min.x - place.x), beyond = std::max(place.y - box.max.y, box.min.y - place.y);
    if (kind == "ortho") return std::abs(between.x) >= std::abs(between.y) ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0};
    return beyond >= beside ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0};
}

struct Line_s {
    Vector_c up;      // from the points to the line
    double distance;  // on paper, beyond the farthest point
};
// `up` is square to `along` and turned to the side of the place, as seen from the mean of the
// points. The distance counts from the point farthest that way, divided by the scale: points (0,0)
// and (100,0), place (50,-40), scale 10 give up (0,-1) and distance 4. It is negative when the
// place lies short of that point.
Line_s lineThrough(int view, const Vector_c& place, const std::vector<Vector_c>& points, const Vector_c& along) {
    Vector_c up{-along.y, along.x, 0}, middle;
    for (const Vector_c& p : points) middle += p / static_cast<double>(points.size());
    if (Dot(place - middle, up) < 0) up = -up;
    double farthest = -1e300;
    for (const Vector_c& p : points) farthest = std::max(farthest, Dot(p, up));
    return {up, (Dot(place, up) - farthest) / all().GetViewScale(view)};
}

// Marks beside the number say something of what is measured, which is known once the dimension is tied to it.
void takeMarks(drDimension_s& d) {
    // The stored attributes are read again into a copy that already has its ties, so call this
    // after tie(). Just the prefix, postfix and tags come back from it; what the caller has set
    // otherwise stays. Without a mark among the present tags nothing is read.
    constexpr auto isMark = [](const drTag_s& tag) { return tag.kind == 2; };
    if (!isMark(d.prefix) && !isMark(d.postfix) && std::ranges::none_of(d.tags, isMark)) return;
    drDimension_s like = d;
    takeStored(like, d.main_type);
    d.prefix = like.prefix;
    d.postfix = like.postfix;
    d.tags = like.tags;
}

// The order matters: the set goes in first because the dimension needs its id, the ties come
// before the marks that depend on them, and the set is updated last, when the id of its member is
// known. Answers 0 without a current drawing.
int insertSingle(int view, drDimension_s d) {  // a set of one
    drDimensionSet_s set;
    set.view = d.view = view;
    set.sub_type = d.sub_type;
    if (!state().current || !state().current->Insert(set)) return 0;
    d.set = set.id;
    tie(d);
    takeMarks(d);
    if (!state().current->Insert(d)) return 0;
    set.members = {d.id};
    state().current->store.Update(set);
    all().PostEvent(GR_E_REBUILD, 0, d.id, view, GR_O_DIMENSION);
    return keepSet(set.id);
}

// Without duplicates, in the order of the selection. A selected dimension stands for its set and
// other objects are passed over. Linking and combining take the first one as the leader.
std::vector<int> selectedSets() {
    std::vector<int> sets;
    for (const drSelected_s& s : selection()) {
        const int set = s.type == GR_O_DIM_SET ? s.id : s.type == GR_O_DIMENSION ? all().GetDimensionSetOf(s.id) : 0;
        if (set && !std::ranges::count(sets, set)) sets.push_back(set);
    }
    return sets;
}

// The events go to the members, not to the set itself, so the members have to be stored before
// this is called.
void postSet(int set) {
    for (const int id : all().GetMembers(set)) all().PostEvent(GR_E_REBUILD, 0, id, all().GetViewOfObject(id), GR_O_DIMENSION);
}

// Changes a copy of each record and writes it back to the current drawing, which must be there.
// The answer tells whether the set has members, not whether one of them changed.
template <class Change>
bool changeSet(int set, Change change) {  // every dimension of it
    const Ids_t members = all().GetMembers(set);
    for (const int id : members) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        change(d);
        state().current->store.Update(d);
    }
    postSet(set);
    return !members.empty();
}

}  // namespace

// `b` lies between the ends `a` and `c`. For points on a straight line it answers false and leaves
// `centre` as it was.
bool circleThrough(const Vector_c& a, const Vector_c& b, const Vector_c& c, Vector_c& centre) {
    const double bulge = BulgeOf(a, b, c);
    if (IsStraight(bulge)) return false;
    centre = ArcOf(a, c, bulge).centre;
    return true;
}

// Neighbours in a chain share a point, so points closer than 1e-6 are taken once: dimensions 0–3
// and 3–7 give 0, 3, 7. Works for dimensions of other kinds too, unlike featuresOfSet.
std::vector<Vector_c> pointsOfSet(int set) {
    std::vector<Vector_c> points;
    for (const int id : all().GetMembers(set)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        for (const Vector_c& p : d.points)
            if (std::ranges::none_of(points, [&p](const Vector_c& known) { return Distance(known, p) < 1e-6; })) points.push_back(p);
    }
    return points;
}

namespace {

using Features_t = std::vector<Feature_s>;

// The points with what they are tied to, as pointsOfSet. Empty: it isn't a straight one.
Features_t featuresOfSet(int set) {
    // A single member that isn't straight makes the whole answer empty, and callers take that as a
    // refusal. The points keep the order of the members.
    Features_t points;
    const Ids_t members = all().GetMembers(set);
    for (const int id : members) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        if (d.main_type > 2 || d.points.size() != 2) return {};
        // Members without a full pair of ties are tied here and stored, so reading a set can write
        // to its drawing.
        if (d.bases.size() != 2 || d.objects.size() != 2) {
            tie(d);
            owner(id)->store.Update(d);
        }
        // With sub_type 2 the members run from a common zero, so after the first one just the far
        // end is new: 0–3 and 0–7 give 0, 3, 7. Zero thus comes first in the answer, which
        // addPoint relies on.
        const bool isFromZero = d.sub_type == 2 && id != members.front();
        for (size_t i = isFromZero; i < 2; ++i)
            if (std::ranges::none_of(points, [&](const Feature_s& known) { return Distance(known.point, d.points[i]) < 1e-6; }))
                points.push_back({d.objects[i], d.bases[i].word, d.points[i]});
    }
    return points;
}

// The set must have a member, since front() of an empty list is undefined. Look at the points or
// members first, as the callers with a doubtful set do.
drDimension_s firstOf(int set) {
    drDimension_s first;
    all().ReadRecord(all().GetMembers(set).front(), first);
    return first;
}
// The stored direction points from the points to the line; a quarter turn clockwise gives the
// measuring direction. With direction (0,1) that is (1,0), turned round to (-1,0) if the points
// run from x 10 to x 0.
Vector_c alongOf(const drDimension_s& d) {  // as its points follow each other
    const Vector_c along{d.direction.y, -d.direction.x, 0};
    return d.points.size() == 2 && Dot(d.points[1] - d.points[0], along) < 0 ? -along : along;
}

// SortAlong answers indices, so a point takes its object and word with it to the new place.
Features_t sortedAlong(const Features_t& points, const Vector_c& along) {
    std::vector<Vector_c> places;
    for (const Feature_s& f : points) places.push_back(f.point);
    Features_t sorted;
    for (const int i : dimensioning::SortAlong(places, along)) sorted.push_back(points[size_t(i)]);
    return sorted;
}

// Fewer than two points are refused before anything is written, so the set stays as it was.
bool change(int set, const Features_t& points) {  // it is the user's work from now on
    if (points.size() < 2) return false;
    giveSetPoints(set, points);
    return keepSet(set);
}

}  // namespace

// Making
// ------------------------------------------------------------------------------------------------------------------------------------------

int DrawingCommands_i::CreateDimension(int view, const std::vector<Vector_c>& given, const char* kindText) {
    // No kind means "ortho". The last point given is the place of the line, except that radius and
    // angle take exactly the first four points and read the fourth as the place.
    const std::string kind = kindText ? kindText : "ortho";
    if (kind.starts_with("curved")) return CreateCurvedDimension(view, given, kindText);
    if (kind == "radius" || kind == "angle") {
        if (given.size() < 4) return 0;
        const std::array<Vector_c, 4> four{given[0], given[1], given[2], given[3]};
        return kind == "angle" ? CreateAngleDimension(view, four, kindText) : CreateRadiusDimension(view, four, kindText);
    }
    if (given.size() < 3) return 0;
    std::vector<Vector_c> points(given.begin(), given.end() - 1);
    if (kind == "xy") {  // both ways
        // Makes two separate sets from the same points. One id can be answered: that of the x set,
        // or of the y set if the first wasn't made.
        const int first = CreateDimension(view, given, "x");
        const int second = CreateDimension(view, given, "y");
        return first ? first : second;
    }
    // Before sorting, because "free" and "ortho" look at the first and last point as picked.
    const Vector_c along = alongOf(kind, points, given.back());
    points = dimensioning::SortedAlong(points, along);
    if (points.size() < 2) return 0;
    const Line_s line = lineThrough(view, given.back(), points, along);
    const int set = straightSet(view, points, line.up, line.distance, stored(1));
    changeSet(set, takeMarks);
    return set;
}

// The empty kind matches none of the names in alongOf, so the place alone decides between x and y.
// Fewer than three points are left as they are.
void DrawingCommands_i::PrepareDimensionPoints(int, std::vector<Vector_c>& points) {
    if (points.size() < 3) return;
    const Vector_c place = points.back();
    points.pop_back();
    points = dimensioning::SortedAlong(points, alongOf("", points, place));
    points.push_back(place);
}

// Centre, a point on each leg, the place: it lies within the angle that is told, whichever leg was picked first.
int DrawingCommands_i::CreateAngleDimension(int view, const std::array<Vector_c, 4>& p, const char*) {
    // A leg needs a direction, so its point has to be at least 0.01 from the centre.
    if (Distance(p[0], p[1]) < 0.01 || Distance(p[0], p[2]) < 0.01) return 0;
    const ViewMap_c map = mapOf(view);
    // Measured on paper because a reflected view turns the other way than its model coordinates
    // do.
    const auto turnTo = [&](const Vector_c& to) {  // counter-clockwise from the first leg, as the sheet shows it
        constexpr double same = 1e-6;
        const Vector_c a = map.ToPaper(p[1]) - map.ToPaper(p[0]), b = map.ToPaper(to) - map.ToPaper(p[0]);
        const double angle = std::atan2(a.x * b.y - a.y * b.x, a.x * b.x + a.y * b.y);
        // Brings -π…π to 0…2π. A point on the first leg may come out a hair below zero by
        // rounding; the tolerance keeps it near 0 instead of letting it jump to a full turn.
        return angle < -same ? angle + 2 * M_PI : angle;
    };
    drDimension_s d = stored(3);
    d.centre = p[0];
    d.points = {p[1], p[2]};
    // The dimension runs counter-clockwise from its first point to its second. Legs at 0° and 90°
    // with the place at 45° stay; with the place at 200° they are swapped, and the 270° from the
    // second leg round to the first are told.
    if (turnTo(p[3]) > turnTo(p[2])) std::swap(d.points[0], d.points[1]);
    // After the swap, so that it lies on the leg where the angle starts.
    d.reference = d.points[0];
    d.distance = Distance(map.ToPaper(p[0]), map.ToPaper(p[3]));
    return insertSingle(view, d);
}

namespace {

// An angle with no ties, or whose first tie isn't a turn. Its legs are plain points, so their
// order carries the sense of rotation.
bool areLegsPicked(const drDimension_s& d) { return d.main_type == ofAngle && (d.bases.empty() || !isTurn(d.bases[0].word)); }

}  // namespace

// True for a picked angle in a reflected view. The view is looked up in the current drawing;
// without the drawing or the view the answer is false.
bool countsAsSeen(const drDimension_s& d) {
    const drView_s* view = areLegsPicked(d) && state().current ? state().current->View(d.view) : nullptr;
    return view && view->flags & DR_VIEW_REFLECTED;
}

// Turns the angle into the rest of the full circle. The ties are swapped together with the points,
// because tie 0 belongs to point 0.
void swapLegs(drDimension_s& d) {
    if (d.main_type != ofAngle || d.points.size() != 2) return;
    // Compared before the points are swapped: a reference on the starting leg stays on the
    // starting leg, one elsewhere isn't touched.
    if (d.reference == d.points[0]) d.reference = d.points[1];
    std::swap(d.points[0], d.points[1]);
    if (d.bases.size() > 1) std::swap(d.bases[0], d.bases[1]);
    if (d.objects.size() > 1) std::swap(d.objects[0], d.objects[1]);
}

// Shifts the origin by the difference of the middles of both boxes on paper. From 0…10 to 4…20 the
// middle goes from 5 to 12, so the origin moves by (0 + 10 - 4 - 20) / 2 = -7. Call it once the
// other changes to `now` are done, as its box is computed here.
void keepMiddle(drView_s& now, const drView_s& before) {
    const drBox_s was = ViewMap_c(before).PaperBox(), is = ViewMap_c(now).PaperBox();
    now.origin += (was.min + was.max - is.min - is.max) / 2;
}

// Mirroring a view reverses counter-clockwise on the sheet; with their legs swapped, picked angles
// go on telling the same angle. A second call swaps them back, so call it once per mirroring.
void keepAngles(int view) {
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view)) {
        drDimension_s d;
        if (all().ReadRecord(id, d) && areLegsPicked(d)) {
            swapLegs(d);
            all().WriteRecord(d);
        }
    }
}

// Three points on the arc, and the place
int DrawingCommands_i::CreateRadiusDimension(int view, const std::array<Vector_c, 4>& p, const char*) {
    drDimension_s d = stored(4);
    if (!IsCurveValid(p[0], p[1], p[2]) || !circleThrough(p[0], p[1], p[2], d.centre)) return 0;
    const double radius = Distance(d.centre, p[0]);
    // The place gives the direction, and the measured point is where the ray from the centre to it
    // meets the circle, not one of the picked points.
    d.direction = geometry::Normalised(p[3] - d.centre);
    d.points = {d.centre + d.direction * radius};
    d.reference = d.points[0];
    // On paper, counted from the circle: radius 100, place 150 from the centre and scale 10 give
    // 5. A place inside the circle gives a negative distance.
    d.distance = (Distance(p[3], d.centre) - radius) / all().GetViewScale(view);
    return insertSingle(view, d);
}

void DrawingCommands_i::SetDimensionArc(const Vector_c& a, const Vector_c& b, const Vector_c& c) { next().arc = {a, b, c}; }

int DrawingCommands_i::CreateCurvedDimension(int view, const std::vector<Vector_c>& given, const char* kind) {
    // SetDimensionArc has to come first. The arc as it starts out has three equal points, which
    // IsCurveValid refuses, so the answer is then 0.
    const auto& arc = next().arc;
    Vector_c centre;
    if (given.size() < 3 || !IsCurveValid(arc[0], arc[1], arc[2]) || !circleThrough(arc[0], arc[1], arc[2], centre)) return 0;
    std::vector<Vector_c> points(given.begin(), given.end() - 1);
    const double start = std::atan2(arc[0].y - centre.y, arc[0].x - centre.x);
    // The angle from the start of the arc, brought to -π…π so that the jump of atan2 at 180°
    // doesn't tear the order apart: start at 170° and a point at -170° differ by -340°, which
    // becomes 20°.
    const auto angle = [&](const Vector_c& p) { return std::remainder(std::atan2(p.y - centre.y, p.x - centre.x) - start, 2 * M_PI); };
    std::ranges::stable_sort(points, {}, angle);
    drDimensionSet_s set;
    set.view = view;
    // Inserted while still empty, because the dimensions need its id; its members are written at
    // the end.
    if (!state().current || !state().current->Insert(set)) return 0;
    drDimension_s pattern = stored(5);
    pattern.view = view;
    pattern.set = set.id;
    pattern.centre = centre;
    pattern.radial = std::string(kind ? kind : "") == "curved_radial";
    // The distance below counts from the radius of the arc, so the reference is a point of the arc
    // and not of the picked points.
    pattern.reference = arc[0];
    pattern.distance = (Distance(given.back(), centre) - Distance(arc[0], centre)) / all().GetViewScale(view);
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        drDimension_s d = pattern;
        // The pattern holds ids of texts. Without copies the dimensions of the chain would share
        // them, and a change to one would show in the others.
        visitTexts(d, [](int& text) { text = all().CopyText(text); });
        d.points = {points[i], points[i + 1]};
        tie(d);
        takeMarks(d);
        if (state().current->Insert(d)) set.members.push_back(d.id);
    }
    // Before postSet, which finds the dimensions through the members of the stored set.
    state().current->store.Update(set);
    postSet(set.id);
    return keepSet(set.id);
}

// Grid lines running mainly along y are measured along x with the line below them, the others
// along y with the line to their left, 10 away on paper. A direction with fewer than two lines
// gets no set. True if at least one was made.
bool DrawingCommands_i::CreateGridDimensions(int view) {
    std::vector<Vector_c> upright, level;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view)) {
        drGridLine_s line;
        if (!all().ReadRecord(id, line)) continue;
        const Vector_c along = line.points[1] - line.points[0];
        (std::abs(along.y) > std::abs(along.x) ? upright : level).push_back(line.points[0]);
    }
    const drDimension_s pattern = stored(1);
    bool made = false;
    if (upright.size() > 1) made |= straightSet(view, dimensioning::SortedAlong(upright, {1, 0, 0}), {0, -1, 0}, 10, pattern) != 0;
    if (level.size() > 1) made |= straightSet(view, dimensioning::SortedAlong(level, {0, 1, 0}), {-1, 0, 0}, 10, pattern) != 0;
    return made;
}

// The points have to be more than 0.01 apart pairwise and must not lie on one line, since
// otherwise no circle goes through them.
bool DrawingCommands_i::IsCurveValid(const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    Vector_c centre;
    return Distance(a, b) > 0.01 && Distance(b, c) > 0.01 && Distance(a, c) > 0.01 && circleThrough(a, b, c, centre);
}

void DrawingCommands_i::PreviewDimension(const char* kind, const std::vector<Vector_c>& points) {
    const int view = all().GetWorkingView();
    DrawingDb_c* db = state().current;
    if (!db || points.size() < 2) return;
    // The preview runs through CreateDimension, so it looks like the finished dimension. The save
    // point has to be opened before that and must outlive the painting, which reads the objects
    // from the store.
    const model::store::SavePoint_c shownOnly(db->store.Journal());
    const int set = CreateDimension(view, points, kind);
    for (const int id : all().GetMembers(set))
        if (const auto object = all().GetObjectById(id))
            if (const auto tree = grprGraphicalPresentationFactory_ci::CreatePresentation(*object)) grprPaint(*tree);
    const Vector_c origin = mapOf(view).Origin();  // the tree counts from there, the kit from the corner of the sheet
    if (dxksegment_s* segment = dxw_getcurrentsegment()) dxs_movesegment(segment, origin.x, origin.y);
}

// Changing
// ----------------------------------------------------------------------------------------------------------------------------------------

bool addPoint(int set, const Feature_s& point) {
    // Empty also for sets that aren't straight; those are refused.
    Features_t points = featuresOfSet(set);
    if (points.empty()) return false;
    const drDimension_s first = firstOf(set);
    const Feature_s zero = points.front();
    const Vector_c along = alongOf(first);
    points.push_back(point);
    points = sortedAlong(points, along);
    if (first.sub_type == 2) {  // zero stays zero
        // Sorting may have moved zero from the front. It is taken out with whatever measures the
        // same, then put back first: zero 5, point 8 and a new 2 are sorted to 2, 5, 8 and end as
        // 5, 2, 8. A new point level with zero is dropped.
        std::erase_if(points, [&](const Feature_s& f) { return std::abs(Dot(f.point - zero.point, along)) < 0.01; });
        points.insert(points.begin(), zero);
    }
    return change(set, points);
}

bool DrawingCommands_i::AddDimensionPoint(int, const Vector_c& p) {
    bool added = false;
    for (const int set : selectedSets()) {
        // The view is that of the set, not the one passed in. In it the point is tied to a feature
        // found at `p`; without a view it goes in untied.
        const drView_s* view = state().current->View(all().GetViewOfObject(set));
        added |= addPoint(set, view ? measuredAlong(alongOf(firstOf(set)), featuresAt(*view, {p}), p, *view) : Feature_s{0, 0, p});
    }
    return added;
}

bool DrawingCommands_i::RemoveDimensionPoint(int, const Vector_c& p, int dimension) {
    // With a dimension given, just its set is changed and the selection doesn't count.
    const std::vector<int> sets = dimension ? std::vector{all().GetDimensionSetOf(dimension)} : selectedSets();
    bool removed = false;
    for (const int set : sets) {
        // A set with one or two points can't lose one and still measure, so it is deleted whole;
        // this covers radius and angle sets too. A set without points is skipped.
        if (const size_t count = pointsOfSet(set).size(); count < 3) {
            removed |= count && all().DeleteObjectById(set);
            continue;
        }
        Features_t points = featuresOfSet(set);
        if (points.empty()) continue;
        points.erase(std::ranges::min_element(points, {}, [&p](const Feature_s& f) { return Distance(p, f.point); }));
        removed |= change(set, points);
    }
    return removed;
}

bool DrawingCommands_i::SetDimensionZeroPoint(int, const Vector_c& p) {
    bool done = false;
    for (const int set : selectedSets()) {
        Features_t points = featuresOfSet(set);
        if (points.empty() || firstOf(set).sub_type != 2) continue;  // the others run from point to point
        const auto zero = std::ranges::min_element(points, {}, [&p](const Feature_s& f) { return Distance(p, f.point); });
        // Moves the nearest point to the front and keeps the order of the rest: 0, 3, 7 with 7
        // picked becomes 7, 0, 3. The front point is the zero of a set with sub_type 2.
        std::rotate(points.begin(), zero, zero + 1);
        done |= change(set, points);
    }
    return done;
}

void DrawingCommands_i::SetDimensionDirection(const Vector_c& a, const Vector_c& b) {
    next().direction = Distance(a, b) > 0.01 ? geometry::Normalised(b - a) : Vector_c();
}

bool DrawingCommands_i::FlipDimension(int id) { return FlipDimensionSet(all().GetDimensionSetOf(id), nullptr); }

// False with reason 0 means that `id` isn't a set. Linked sets are refused because turning one
// would take its line away from those of its group.
bool DrawingCommands_i::FlipDimensionSet(int id, int* reason) {
    if (reason) *reason = 0;
    DrawingDb_c* db = owner(id);
    const auto* set = db ? db->store.Get<drDimensionSet_s>(id) : nullptr;
    if (!set) return false;
    if (set->link || !db->store.Referrers(id, GR_O_DIMENSION_LINK).empty()) {
        if (reason) *reason = 1;
        return false;
    }
    // A copy, because `set` points into the store and changeSet writes there before placeLine
    // needs the record.
    const drDimensionSet_s record = *set;
    changeSet(id, [](drDimension_s& d) { d.direction = -d.direction; });
    placeLine(record);
    return true;
}

// Null when the sets aren't parallel. The caller owns the link and has to insert it.
std::unique_ptr<drObject_c> DrawingCommands_i::CreateDimensionLink(int first, int second) {
    if (!all().AreDimensionSetsParallel({first, second})) return nullptr;
    auto link = std::make_unique<grclaDimensionLink_c>();
    link->SetFirst(first);
    link->SetSecond(second);
    return link;
}

namespace {

// The list grows while it is walked, hence the index. Links 1–2 and 2–3 give 1, 2, 3 when started
// from 1; the check for known sets also ends the walk when links form a ring.
std::vector<int> linkedWith(int set) {  // also over others; it comes first
    std::vector<int> sets{set};
    for (size_t i = 0; i < sets.size(); ++i)
        for (const int id : owner(set)->store.Referrers(sets[i], GR_O_DIMENSION_LINK)) {
            drDimensionLink_s link;
            all().ReadRecord(id, link);
            for (const int other : {link.first, link.second})
                if (!std::ranges::count(sets, other)) sets.push_back(other);
        }
    return sets;
}

}  // namespace

// Handles a linked group once, even when several of its sets have moved. The set whose reference
// lies farthest out leads and the others follow its line. Sets left without members are skipped,
// as firstOf needs one.
void keepLinkedInLine(const std::set<int>& moved) {
    std::set<int> done;
    for (const int set : moved) {
        if (done.contains(set) || all().GetMembers(set).empty()) continue;
        const std::vector<int> sets = linkedWith(set);
        done.insert(sets.begin(), sets.end());
        const Vector_c up = firstOf(set).direction;
        takeLinkedAlong(*std::ranges::max_element(sets, {}, [&up](int one) { return Dot(firstOf(one).reference, up); }));
    }
}

// Puts the lines of the whole linked group on the line of `set`, which itself stays.
void takeLinkedAlong(int set) {
    const std::vector<int> sets = linkedWith(set);
    if (sets.size() == 1) return;
    const drDimension_s first = firstOf(set);
    const Vector_c place = drLineOf(first).Place();
    for (const int other : sets) {
        if (other == set || !all().AreDimensionSetsParallel({set, other})) continue;  // it has been turned since
        changeSet(other, [&](drDimension_s& d) {
            // Has to come before drLineOf, which reads the direction: the distance is the way from
            // the anchor to the leading line, measured along `out`, and must count towards the
            // same side.
            if (Dot(d.direction, first.direction) < 0) d.direction = first.direction;
            const drDimensionLine_s line = drLineOf(d);
            d.distance = Dot(place - line.anchor, line.out);
        });
    }
}

bool DrawingCommands_i::LinkDimensions() {
    const std::vector<int> sets = selectedSets();
    if (!all().IsDimensionSetLinkable(sets)) return false;
    // Links neighbours in the selection, so three sets get two links; linkedWith reaches the rest
    // of the chain. The new link is used without a test for null, so the check above has to come
    // first.
    for (size_t i = 1; i < sets.size(); ++i) CreateDimensionLink(sets[i - 1], sets[i])->Insert();
    takeLinkedAlong(sets[0]);
    return true;
}

bool DrawingCommands_i::UnlinkDimensions() {
    bool done = false;
    // Links to sets that aren't selected go as well.
    for (const int set : selectedSets())
        for (const int link : grdbRelation_c::GetIDsOfChildren(set, GR_O_DIMENSION_LINK)) done |= all().DeleteObjectById(link);
    return done;
}

bool DrawingCommands_i::CombineDimensions() {  // the selected parallel lines become the first of them
    const std::vector<int> sets = selectedSets();
    return sets.size() > 1 && JoinDimensionSets(sets);
}

// The points keep their ties and are sorted as the first set runs. The other sets are deleted only
// after the first has taken the points, so a refusal leaves them in the drawing.
int DrawingCommands_i::JoinDimensionSets(const std::vector<int>& sets) {
    if (!all().AreDimensionSetsParallel(sets)) return 0;
    Features_t points;
    for (const int set : sets) std::ranges::copy(featuresOfSet(set), std::back_inserter(points));
    if (!change(sets[0], sortedAlong(points, alongOf(firstOf(sets[0]))))) return 0;
    for (size_t i = 1; i < sets.size(); ++i) all().DeleteObjectById(sets[i]);
    return sets[0];
}

bool DrawingCommands_i::DimensionPartsToGrid(const std::vector<int>& parts, int directions) {
    bool made = false;
    for (const int id : parts) {
        drPart_s part;
        const drView_s* view = all().ReadRecord(id, part) ? state().current->View(part.view) : nullptr;
        auto at = view ? featureAt(part.model, CENTRE, *view) : std::nullopt;
        if (view && !at) at = markedPoint(part.model, *view);  // a group of bolts
        if (!at) continue;
        for (const Vector_c& along : {Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}) {
            // Bit 1 stands for x and bit 2 for y; 7 contains both.
            if (!(directions & (along.x != 0 ? 1 : 2))) continue;
            std::optional<Vector_c> nearest;  // line across this direction
            for (const int gridLine : all().GetObjectIds(GR_O_GRID_LINE, part.view)) {
                drGridLine_s line;
                if (!all().ReadRecord(gridLine, line)) continue;
                const Vector_c run = geometry::Normalised(line.points[1] - line.points[0]);
                // Both vectors have length 1, so this is the cosine of their angle: lines more
                // than about 0.6° off square to the measuring direction are passed over.
                if (std::abs(Dot(run, along)) > 0.01) continue;
                // The foot of the perpendicular from the part to the grid line, taken as endless.
                // For an upright line at x 500 and a part at (620,300) it is (500,300), and the
                // dimension tells 120.
                const Vector_c foot = line.points[0] + run * Dot(*at - line.points[0], run);
                if (!nearest || Distance(foot, *at) < Distance(*nearest, *at)) nearest = foot;
            }
            // A part centred on the line has nothing to measure and gets no set in this direction.
            if (nearest && Distance(*nearest, *at) > 0.01)
                made |= straightSet(part.view, dimensioning::SortedAlong(std::vector{*nearest, *at}, along), {along.y, along.x, 0}, 10,
                                    stored(1)) != 0;
        }
    }
    return made;
}

// For other callers
// ---------------------------------------------------------------------------------------------------------------------------------

std::unique_ptr<grclaDimensionCreator_c> DrawingCommands_i::GetDimensionCreator() { return std::make_unique<grclaDimensionCreator_c>(); }

}  // namespace drawings

using drawings::all;

namespace {

// Turns the id of a new set into its object, null for id 0. A named attribute file is applied to
// the dimensions one by one, and just those that took it are stored with Modify().
std::unique_ptr<grclaDimensionSetBase_c> finished(int set, const std::string& file) {
    if (!set) return nullptr;
    auto made = all().GetDimensionSet(set);
    if (made && !file.empty())
        for (const int id : made->GetDimensions())
            if (const auto dimension = all().GetDimension(id);
                dimension && grclaDimensionCreator_c().LoadAttributes(file, *dimension, made.get()))
                dimension->Modify();
    return made;
}

}  // namespace

// Changes the object passed in and doesn't store it; the caller has to call Modify(), as
// finished() does.
bool grclaDimensionCreator_c::LoadAttributes(const std::string& file, drDimensionBase_c& dimension, grclaDimensionSetBase_c* set) {
    return drawings::callbacks().ApplyDimensionAttributeFile(file, dimension, set);
}

// `direction` points from the points to the line, not along the measurement. Without a pattern the
// dimensions start from a default record, not from the stored attributes that CreateDimension
// uses.
std::unique_ptr<grclaDimensionSetBase_c> grclaDimensionCreator_c::CreateStraight(int view, const std::vector<Vector_c>& points,
                                                                                 const Vector_c& direction, double distance,
                                                                                 const std::string& file, const drDimension_s* pattern,
                                                                                 bool) {
    drDimension_s looks;
    if (pattern) looks = *pattern;
    const Vector_c up = geometry::Normalised(direction);
    Vector_c along{up.y, -up.x, 0};
    if (!points.empty() && Dot(points.back() - points.front(), along) < 0) along = -along;  // from the first to the last
    const std::vector<Vector_c> ordered = dimensioning::SortedAlong(points, along);
    // A negative distance puts the line on the other side: direction (0,1) with -5 becomes (0,-1)
    // with 5.
    return finished(drawings::straightSet(view, ordered, distance < 0 ? -up : up, std::abs(distance), looks), file);
}

std::unique_ptr<grclaDimensionSetBase_c> grclaDimensionCreator_c::CreateAngle(int view, const std::array<Vector_c, 3>& p, double distance,
                                                                              const std::string& file) {
    // The place lies on the first leg, where turnTo gives about 0. So the legs keep their order,
    // and the angle runs counter-clockwise on the sheet from p[1] to p[2]. The scale turns the
    // paper distance into view coordinates.
    const Vector_c place = p[0] + geometry::Normalised(p[1] - p[0]) * (distance * all().GetViewScale(view));
    return finished(all().CreateAngleDimension(view, {p[0], p[1], p[2], place}, "angle"), file);
}

std::unique_ptr<grclaDimensionSetBase_c> grclaDimensionCreator_c::CreateRadius(int view, const std::array<Vector_c, 3>& p, double distance,
                                                                               const std::string& file) {
    Vector_c centre;
    if (!drawings::circleThrough(p[0], p[1], p[2], centre)) return nullptr;
    // Beyond the middle point of the arc, on the ray from the centre. CreateRadiusDimension
    // divides by the scale again and so gets back `distance`.
    const Vector_c place = p[1] + geometry::Normalised(p[1] - centre) * (distance * all().GetViewScale(view));
    return finished(all().CreateRadiusDimension(view, {p[0], p[1], p[2], place}, "radius"), file);
}

std::unique_ptr<grclaDimensionSetBase_c> grclaDimensionCreator_c::CreateCurved(int view, const std::array<Vector_c, 3>& arc,
                                                                               const std::vector<Vector_c>& points, double distance,
                                                                               const std::string& file, bool radial) {
    Vector_c centre;
    if (!drawings::circleThrough(arc[0], arc[1], arc[2], centre)) return nullptr;
    // Must come before CreateCurvedDimension, which reads the arc from the shared settings. It
    // replaces an arc set by hand and stays for later curved dimensions.
    all().SetDimensionArc(arc[0], arc[1], arc[2]);
    std::vector<Vector_c> given = points;
    // CreateCurvedDimension takes the last point as the place of the line, so this is added after
    // the measured ones.
    given.push_back(arc[1] + geometry::Normalised(arc[1] - centre) * (distance * all().GetViewScale(view)));
    return finished(all().CreateCurvedDimension(view, given, radial ? "curved_radial" : "curved"), file);
}
// The type is checked first, so an id of another kind of object is refused and not deleted.
bool grclaDimensionCreator_c::DeleteSet(int id) { return all().GetObjectType(id) == GR_O_DIM_SET && all().DeleteObjectById(id); }
