/*
 * Finds room on paper for the marks and texts of one view. The constructors turn parts, bolts,
 * grid lines, dimensions and the like into rectangles and line pieces and file these by square
 * cells, so that a query need look at nothing but the cells around a place. The searches then try
 * places in order of preference, beside or on an object or at the end of a leader line, and take
 * the first that passes, or in some cases the least bad one. Their result is the offset by which
 * the caller's shape has to move, or nothing. A search sees what was added before it, so whatever
 * a text must avoid has to be added first.
 */
#include "plana/making/plan_room.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numbers>
#include <set>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/objects/arcs.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/hatches.h"
#include "plana/making/along_arc.h"
#include "plana/making/clip.h"
#include "plana/making/cut_faces.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/marks/marked_point.h"
#include "plana/making/openings.h"
#include "plana/making/plan_detail.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/resources.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

using geometry::Dot;

namespace drawings {

namespace {

constexpr double cellSize = 10;

// Packs both numbers of a cell into one key. They stay distinct for negative y too, as long as y
// fits into 32 bits: (1, -1) gives 4294967295 and (0, -1) gives -1.
int64_t keyOf(int64_t x, int64_t y) { return x * (int64_t(1) << 32) + y; }
// Rounds down, not towards zero: 5 lies in cell 0 and -5 in cell -1. Truncation would put both
// into cell 0 and make that one twice as wide.
int64_t cellOf(double at) { return static_cast<int64_t>(std::floor(at / cellSize)); }

// Most of what slopes through the depth of a view may not be in it: then the piece that is.
drBox_s roomOf(const solids::Solid_c& solid, const std::vector<Vector_c>& vertices, const drView_s& view) {
    // Clips each edge to the frame and to the depth of the view and compares the two extents. At a
    // scale of 50 the depth is taken when the piece in the frame is over 500 wider or higher than
    // the piece in the depth.
    constexpr double longer = 10;  // on paper
    drBox_s frame = frameOf(view), depth = view.box;
    // One more on every side, so that edges that lie right in a face of the box aren't lost to
    // rounding.
    depth.min = depth.min - Vector_c{1, 1, 1};
    depth.max = depth.max + Vector_c{1, 1, 1};
    geometry::Extrema_c whole, piece;
    for (const solids::Edge_s& edge : solid.edges)
        for (const auto& [room, seen] : {std::pair(&frame, &whole), std::pair(&depth, &piece)})
            if (const auto shown = within(*room, vertices[edge.a], vertices[edge.b])) {
                seen->Add(shown->first);
                seen->Add(shown->second);
            }
    // Nothing to compare: the frame is the wider choice for what has no edge in one of the two.
    if (whole.IsEmpty() || piece.IsEmpty()) return frame;
    const Vector_c left = whole.max - whole.min - (piece.max - piece.min);
    return std::max(left.x, left.y) > longer * view.scale ? depth : frame;
}

using Outline_t = std::vector<Segment_s>;  // closed, with those of its openings

std::vector<Outline_t> cutFacesOf(const solids::Solid_t& solid, const drView_s& view, double at) {  // on paper
    std::vector<Outline_t> faces;
    if (!view.curve.empty()) return faces;
    const geometry::SystemScope scope(systemOf(view.system));
    const ViewMap_c map(view);
    const double z = at - behindCut;
    const Vector_c plane[3] = {{0, 0, z}, {1, 0, z}, {0, 1, z}};
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(solid, plane).polygons) {
        // One outline takes the outer loop and those of the openings together, since hatchOf
        // counts crossings through all of them to tell inside from outside.
        Outline_t& outline = faces.emplace_back();
        // Starts with the last point as the one before the first, which closes the loop. For a
        // loop without points the wrapped size is never used, because the condition fails at once.
        for (const solids::SectionLoop_s& loop : polygon.loops)
            for (size_t i = 0, before = loop.points.size() - 1; i < loop.points.size(); before = i++)
                outline.push_back({map.ToPaper(loop.points[before]), map.ToPaper(loop.points[i])});
    }
    return faces;
}

// Cuts the face with level lines and keeps what lies between the first and second crossing, the
// third and fourth, and so on, which leaves openings out. A face from y 0 to 4 gets lines at 0.75,
// 2.25 and 3.75. Without edges low stays above high and there are no lines.
std::vector<Segment_s> hatchOf(const Outline_t& face) {  // wherever its lines run, no text fits between these
    constexpr double step = 1.5;
    double low = 1e300, high = -1e300;
    for (const Segment_s& edge : face) {
        low = std::min({low, edge.a.y, edge.b.y});
        high = std::max({high, edge.a.y, edge.b.y});
    }
    std::vector<Segment_s> lines;
    for (double y = low + step / 2; y < high; y += step) {
        std::vector<double> crossings;
        // An end that lies right on the line counts as below it, so a corner between two rising
        // edges is crossed once, not twice. Level edges never pass the test, which also keeps the
        // division from a zero height.
        for (const auto& [a, b] : face)
            if ((a.y > y) != (b.y > y)) crossings.push_back(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y));
        std::ranges::sort(crossings);
        for (size_t i = 0; i + 1 < crossings.size(); i += 2) lines.push_back({{crossings[i], y, 0}, {crossings[i + 1], y, 0}});
    }
    return lines;
}

// Works in two steps: in a section the outlines of the cut faces come first, clipped on paper,
// then the edges of the solid, clipped in space and projected. The result is empty where there is
// no solid.
std::vector<Segment_s> edgesOf(int part, const drView_s& view) {  // on paper; those that lie above each other once
    std::vector<Segment_s> edges;
    const solids::SolidMode mode(solidModeIn(view));
    const solids::Solid_t solid = state().solids ? state().solids->sol_create(part) : nullptr;
    if (!solid) return edges;
    const geoTransformation_t system = systemOf(view.system);
    const ViewMap_c map(view);
    const drBox_s paper = map.PaperBox();
    const Rect_s frame{paper.min.x, paper.min.y, paper.max.x, paper.max.y};
    for (const Outline_t& face : isSection(view) ? cutFacesOf(solid, view, view.box.max.z) : std::vector<Outline_t>())
        for (const auto& [a, b] : face)  // walls go on beyond the view
            if (const auto shown = frame.Clip(a, b)) edges.push_back({a + (b - a) * shown->first, a + (b - a) * shown->second});
    std::vector<Vector_c> vertices;
    for (const Vector_c& p : solid->vertices) vertices.push_back(geometry::TransformPoint(system.toLocal, p));
    // The vertices are in the coordinates of the view by now, as the boxes are that clip them.
    const drBox_s room = roomOf(*solid, vertices, view);
    std::set<std::array<long, 4>> known;
    for (const solids::Edge_s& edge : solid->edges) {
        const auto shown = within(room, vertices[edge.a], vertices[edge.b]);
        if (!shown) continue;
        Vector_c a = map.ToPaper(shown->first), b = map.ToPaper(shown->second);
        // An edge that runs in the direction of sight shrinks to a point on paper and would add
        // nothing.
        if (std::hypot(a.x - b.x, a.y - b.y) < 0.2) continue;
        // The left end comes first, or the lower one of two right above each other, so that the
        // same line drawn in the opposite direction gets the same key below.
        if (a.x > b.x || (a.x == b.x && a.y > b.y)) std::swap(a, b);
        // Ends are compared in steps of 0.2: x of 10.02 and 10.05 both round to 50 and count as
        // one. The outlines of cut faces aren't entered here, so an edge may still repeat one of
        // those.
        if (known.insert({std::lround(a.x * 5), std::lround(a.y * 5), std::lround(b.x * 5), std::lround(b.y * 5)}).second)
            edges.push_back({a, b});
    }
    return edges;
}

// Without edges the rectangle stays inside out, with a width and height below zero, and so fails
// the tests against leastFace in AddPart.
Rect_s boundsOf(const std::vector<Segment_s>& edges) {
    Rect_s bounds{1e300, 1e300, -1e300, -1e300};
    for (const Segment_s& edge : edges)
        for (const Vector_c& p : {edge.a, edge.b}) bounds = bounds.With({p.x, p.y, p.x, p.y});
    return bounds;
}

// Zero where the line enters the text; otherwise the nearest points include a corner of the text
// or an end of the line, so both are tried. An end at (13, 7) beside a text from (0, 0) to (10, 3)
// is hypot(3, 4) = 5 away. The depth is set to zero, or it would count as distance.
double distance(const Rect_s& text, const Segment_s& line) {
    if (text.IsCrossedBy(line.a, line.b)) return 0;
    double least = HUGE_VAL;
    const Vector_c a{line.a.x, line.a.y, 0}, b{line.b.x, line.b.y, 0};
    for (const Vector_c& corner : {Vector_c{text.x0, text.y0, 0}, {text.x1, text.y0, 0}, {text.x1, text.y1, 0}, {text.x0, text.y1, 0}})
        least = std::min(least, geometry::DistanceToSegment(corner, a, b));
    for (const Vector_c& end : {a, b})
        least = std::min(least,
                         std::hypot(std::max({text.x0 - end.x, end.x - text.x1, 0.0}), std::max({text.y0 - end.y, end.y - text.y1, 0.0})));
    return least;
}

std::vector<Rect_s> movedBy(const Vector_c& way, std::vector<Rect_s> words) {
    for (Rect_s& word : words) word = {word.x0 + way.x, word.y0 + way.y, word.x1 + way.x, word.y1 + way.y};
    return words;
}

// More than four times as long as wide: 41 by 10 is slender, 40 by 10 isn't.
bool isSlender(double length, double width) { return length > 4 * width; }
bool isSlender(const Rect_s& bounds) { return isSlender(bounds.Width(), bounds.Height()) || isSlender(bounds.Height(), bounds.Width()); }

// An elevation shows both ends of what runs round behind it, and nothing between them.
bool isSeenAtItsEndsAlone(int part, const drView_s& view) {
    geometry::Extrema_c box;
    if (view.part_id || !view.curve.empty() || isFromAbove(view) || !extentIn(view, part, box)) return false;
    const Vector_c middle = (box.min + box.max) / 2;
    const auto seen = besideWhatIsSeen(part, view, middle);
    // What is seen must lie more than a quarter of the width off the middle. For an object 8000
    // wide that is more than 2000.
    return seen && std::abs(seen->x - middle.x) > (box.max.x - box.min.x) / 4;
}

bool isUprightOrLevel(int part, const drView_s& view) {  // else much of what is around it isn't its face
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    // Compares the smaller of run and rise with one unit on paper: at a scale of 20 a beam that
    // rises by 15 over its length still counts as level. A part without both work points passes as
    // well.
    return !start || !end || std::min(std::abs(end->x - start->x), std::abs(end->y - start->y)) < view.scale;
}

}  // namespace

// Takes in all that the view shows. Pictures yield their lines and arcs alone, so the texts that
// are to be kept clear have to come in through the list.
PlanRoom_c::PlanRoom_c(const drView_s& view, const std::vector<Rect_s>& texts) : view(view) {
    for (const Rect_s& text : texts) Add(text);
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        if (part) AddPart(*part);
        // AddPart takes nothing from this kind, so its lines come from its picture.
        if (part && part->kind == GR_K_POUR_BREAK) AddPicture(id);
    }
    for (const int type : {GR_O_GRID_LINE, GR_O_DIMENSION, GR_O_SECTION_MARK, GR_O_DETAIL_MARK, GR_O_GRAPHIC_OBJECT})
        for (const int id : all().GetObjectIds(type, view.world)) AddPicture(id, type == GR_O_DIMENSION);
}

// Knows the given objects alone: no texts, grid lines or dimensions. A place found free here is
// free of those parts only.
PlanRoom_c::PlanRoom_c(const drView_s& view, const std::vector<int>& objects) : view(view) {
    for (const int object : objects)
        if (drPart_s part; all().ReadPartRecord(object, view.world, part)) AddPart(part);
}

// Works the edges out at the first request and keeps them, an empty result included.
// IsReadAsOfAnother goes through this same store and so compares with the parts asked for so far,
// which include the ones AddPart has taken in.
const std::vector<Segment_s>& PlanRoom_c::EdgesOf(int part) const {
    const auto [known, isNew] = edges.try_emplace(part);
    if (isNew) known->second = edgesOf(part, view);
    return known->second;
}

// What lies around a wall that goes round corners may be a whole room.
std::vector<Segment_s> PlanRoom_c::LegOf(int wall) const {
    // Keeps the legs whose box holds the marked point, with a tolerance of 1, and gives the four
    // sides of the first one. Without such a point or leg the result is empty, and Along then
    // finds no place.
    const auto tip = markedPoint(wall, view);
    std::vector<Leg_s> legs = tip ? legsOf(wall, view) : std::vector<Leg_s>();
    std::erase_if(legs, [&tip](const Leg_s& leg) {
        return tip->x < leg.box.min.x - 1 || tip->x > leg.box.max.x + 1 || tip->y < leg.box.min.y - 1 || tip->y > leg.box.max.y + 1;
    });
    if (legs.empty()) return {};
    const ViewMap_c map(view);
    const Vector_c low = map.ToPaper(legs.front().box.min), high = map.ToPaper(legs.front().box.max);
    return {{low, {high.x, low.y, 0}}, {{high.x, low.y, 0}, high}, {high, {low.x, high.y, 0}}, {{low.x, high.y, 0}, low}};
}

void PlanRoom_c::AddPicture(int id, bool isOfDimension) {
    const auto object = all().GetObjectById(id);
    const auto tree = object ? all().CreatePresentation(*object) : nullptr;
    if (!tree) return;
    // Lines of dimensions go to a list of their own because CountCovered weighs them like texts.
    const auto kind = isOfDimension ? &Cell_s::dimensions : &Cell_s::others;
    grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
        if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece)) Add(Segment_s{line->m_Start, line->m_End}, kind);
        const auto* arc = dynamic_cast<const grprArcSegmentPrimitive_ci*>(&piece);  // around the name of a grid line, say
        // Arcs are filed as short straight chords, since the cells and the tests for crossings
        // know straight pieces alone.
        const std::vector<Vector_c> chords =
            arc ? Chords({{arc->m_Start, -arc->m_ArcValue}, {arc->m_End}}, false, 0.3) : std::vector<Vector_c>();
        for (size_t i = 1; i < chords.size(); ++i) Add(Segment_s{chords[i - 1], chords[i]}, kind);
    });
}

void PlanRoom_c::AddPart(const drPart_s& part) {
    if (part.hidden) return;
    if (part.kind == GR_K_BOLT) AddBolts(part.model);
    if (part.kind != GR_K_PART && part.kind != GR_K_SURFACING) return;
    constexpr double leastFace = 6;
    const std::vector<Segment_s>& outline = EdgesOf(part.model);
    const Rect_s bounds = boundsOf(outline);
    model::Model_i* library = state().modelLibrary;
    const bool isFaceOrWall = library && (library->IsContourPlate(part.model) || library->IsConcrete(part.model));
    // The edges of such a face go to the others, which IsNearerToAnother doesn't look at: a mark
    // beside a beam isn't turned down because the edge of a slab runs closer by. IsFree still
    // minds them.
    const bool bearsMark = isFaceOrWall && std::min(bounds.Width(), bounds.Height()) > leastFace;
    for (const Segment_s& edge : outline) Add(edge, bearsMark ? &Cell_s::others : &Cell_s::lines);
    // Kept for IsOnAnother. The bounds stand for the face itself, which holds only for parts that
    // aren't askew.
    if (part.kind == GR_K_PART && std::min(bounds.Width(), bounds.Height()) > leastFace && isUprightOrLevel(part.model, view))
        faces.push_back(bounds);
    if (part.kind == GR_K_PART && isSlender(bounds) && state().modelLibrary->IsConcrete(part.model)) strips.push_back(bounds);
    // A cut face with a hatch is filled with lines, so that a text in the middle of it isn't taken
    // to be free for lack of edges there.
    if (const auto cut = cutPlaneOf(view, part); cut && fillOf(part.section_hatch, "steel").style)
        for (const Outline_t& face : cutFacesOf(state().solids->sol_create(part.model), view, *cut))
            for (const Segment_s& line : hatchOf(face)) Add(line);
    constexpr int centreLine = 1;
    if (part.kind != GR_K_PART || !(part.switches & centreLine) || !state().modelLibrary) return;
    const geometry::SystemScope scope(systemOf(view.system));
    const ViewMap_c map(view);
    // The middle line may have several points, one piece between each two; every piece is clipped
    // on its own to the frame of the view.
    const std::vector<Vector_c> line = model::objects::MiddleLineOf(part.model);
    for (size_t i = 1; i < line.size(); ++i)
        if (const auto shown = within(frameOf(view), line[i - 1], line[i])) Add({map.ToPaper(shown->first), map.ToPaper(shown->second)});
}

void PlanRoom_c::AddBolts(int group) {  // as far as they can be told from a line
    constexpr double smallest = 0.5;
    const auto* bolts = model().Get<db_bolt_s>(group);
    // Leaves out bolts below 0.25 on paper: size 20 is 0.2 at a scale of 100 and is skipped, but
    // 0.4 at 50 and is taken.
    if (!bolts || !state().modelLibrary || bolts->size / view.scale < smallest / 2) return;
    const geometry::SystemScope scope(systemOf(view.system));
    const ViewMap_c map(view);
    for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(group)) {
        const Vector_c axis = geometry::Normalised(bolt.axis);
        // The shaft reaches from the front to the back of the place along the axis. Only the piece
        // within the depth of the view counts.
        const auto shown = within(view.box, bolt.at + axis * bolt.front, bolt.at - axis * bolt.back);
        if (!shown) continue;
        const Vector_c from = map.ToPaper(shown->first), to = map.ToPaper(shown->second);
        Add({from, to});
        // A cross at either end, reaching the bolt's size to each side. Seen along its axis the
        // shaft is a mere point, and the crosses are what keeps texts away.
        for (const Vector_c& end : {from, to})
            for (const Vector_c& half : {Vector_c{bolts->size / view.scale, 0, 0}, Vector_c{0, bolts->size / view.scale, 0}})
                Add({end - half, end + half});
    }
}

template <class Function>
void PlanRoom_c::ForCells(const Rect_s& r, Function function) const {
    // Goes through every cell that the rectangle touches: one from x 8 to 23 and y 0 to 4 meets
    // three. The corners must be in order, or the loops don't run. Whatever spans several cells is
    // met more than once.
    for (int64_t x = cellOf(r.x0); x <= cellOf(r.x1); ++x)
        for (int64_t y = cellOf(r.y0); y <= cellOf(r.y1); ++y) function(keyOf(x, y));
}

void PlanRoom_c::Add(const Rect_s& text) {
    ForCells(text, [&](int64_t key) { cells[key].texts.push_back(text); });
}

void PlanRoom_c::Add(const Segment_s& s,
                     std::vector<Segment_s> Cell_s::*kind) {  // to the cells along its way; a misplaced part may be kilometres long
    static constexpr double farthest = 1e5, around = 0.1;
    const auto& [left, right] = s.a.x <= s.b.x ? std::tie(s.a, s.b) : std::tie(s.b, s.a);
    const double width = right.x - left.x, height = right.y - left.y;
    // Clamping bounds the cells to 10000 either way from zero, so that a line of any length ends
    // the loops in reasonable time.
    const auto cellNear = [](double at) { return cellOf(std::clamp(at, -farthest, farthest)); };
    for (int64_t x = cellNear(left.x - around); x <= cellNear(right.x + around); ++x) {
        // For each column of cells, the heights at which the line enters and leaves it. A diagonal
        // from (0, 0) to (100, 100) goes into rows 2 to 4 of column 3, not into all rows of its
        // bounding box.
        const auto heightAt = [&](double at) { return left.y + height * std::clamp((at - left.x) / width, 0.0, 1.0); };
        // Here the slope would mean dividing by almost nothing; the line takes its whole height in
        // each of its columns instead.
        const bool isSteep = width < around;
        const double from = isSteep ? left.y : heightAt(double(x) * cellSize - around),
                     to = isSteep ? right.y : heightAt(double(x + 1) * cellSize + around);
        for (int64_t y = cellNear(std::min(from, to) - around); y <= cellNear(std::max(from, to) + around); ++y)
            (cells[keyOf(x, y)].*kind).push_back(s);
    }
}

bool PlanRoom_c::IsFree(const Rect_s& own) const {
    bool isFree = true;
    ForCells(own, [&](int64_t key) {
        // Once something is in the way the remaining cells are passed over, as ForCells can't be
        // stopped. Looking up with find adds no empty cells.
        const auto cell = isFree ? cells.find(key) : cells.end();
        if (cell == cells.end()) return;
        const auto isCrossing = [&own](const Segment_s& s) { return own.IsCrossedBy(s.a, s.b); };
        isFree = std::ranges::none_of(cell->second.texts, [&](const Rect_s& text) { return text.Touches(own); }) &&
                 std::ranges::none_of(cell->second.lines, isCrossing) && std::ranges::none_of(cell->second.dimensions, isCrossing) &&
                 std::ranges::none_of(cell->second.others, isCrossing);
    });
    return isFree;
}

bool PlanRoom_c::MeetsText(const Vector_c& a, const Vector_c& b) const {
    bool meets = false;
    // The corners are sorted because ForCells needs them in order, while the line may run in any
    // direction.
    ForCells({std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)}, [&](int64_t key) {
        const auto cell = cells.find(key);
        meets |= cell != cells.end() && std::ranges::any_of(cell->second.texts, [&](const Rect_s& text) { return text.IsCrossedBy(a, b); });
    });
    return meets;
}

// There it would be read as the mark of that wall or slab, which its own part only touches, or carries as a pad.
bool PlanRoom_c::IsOnAnother(const Rect_s& text, const Rect_s& body) const {
    constexpr double touching = 1;
    // Shrinks the body by 1 on each side, so that neighbours which only touch it count as others,
    // but by a third of its size at most: a body 1.5 wide keeps 0.5 and doesn't turn inside out.
    const Rect_s inner = body.Grown(-std::min({touching, body.Width() / 3, body.Height() / 3}));
    // Lies wholly inside the body and has less than half its area: 20 by 20 on a body of 40 by 30
    // is a pad, 30 by 25 isn't.
    const auto isPad = [&](const Rect_s& face) {
        return face.x0 > inner.x0 && face.x1 < inner.x1 && face.y0 > inner.y0 && face.y1 < inner.y1 &&
               2 * face.Width() * face.Height() < body.Width() * body.Height();
    };
    return std::ranges::any_of(faces, [&](const Rect_s& face) { return face.Touches(text) && (!face.Touches(inner) || isPad(face)); });
}

// Beside a footing or wall that runs across the text, it would be read as the mark of the one that runs along it.
bool PlanRoom_c::IsAlongAnother(const Rect_s& text, const Rect_s& body) const {
    const bool isUpright = text.Height() > text.Width();
    const double near = 2.5 * std::min(text.Width(), text.Height());  // there is room for the mark of that one
    const auto runsAlong = [isUpright](const Rect_s& strip) {
        return isUpright ? isSlender(strip.Height(), strip.Width()) : isSlender(strip.Width(), strip.Height());
    };
    // Over half of the text's length must lie beside the strip: 12 of 20 do, 10 don't.
    const auto passesMost = [&](const Rect_s& strip) {
        return isUpright ? 2 * (std::min(strip.y1, text.y1) - std::max(strip.y0, text.y0)) > text.Height()
                         : 2 * (std::min(strip.x1, text.x1) - std::max(strip.x0, text.x0)) > text.Width();
    };
    return isSlender(body) && !runsAlong(body) && std::ranges::any_of(strips, [&](const Rect_s& strip) {
               return runsAlong(strip) && passesMost(strip) && strip.Grown(near).Touches(text);
           });
}

// A level text meets a part that runs askew with one end alone: the other one may come to stand at the next part.
bool PlanRoom_c::IsReadAsOfAnother(const Rect_s& text, int object, const Rect_s& body) const {
    const double near = 1.5 * std::min(text.Width(), text.Height());
    const auto isNear = [around = text.Grown(near)](const Segment_s& edge) { return around.IsCrossedBy(edge.a, edge.b); };
    // The text has to be close to its own part first, within one and a half times its height;
    // otherwise it already reads as that of something else.
    if (std::ranges::none_of(EdgesOf(object), isNear)) return true;
    // A text that sticks out past the end of its part by less than half its width is still read as
    // its own. One 20 wide may stick out by 9, but at 12 the other parts are looked at.
    if (std::max(body.x0 - text.x0, text.x1 - body.x1) < text.Width() / 2) return false;
    return std::ranges::any_of(edges,
                               [&](const auto& other) { return other.first != object && std::ranges::any_of(other.second, isNear); });
}

bool PlanRoom_c::IsNearerToAnother(const Rect_s& text, int object) const {
    constexpr double rightBeside = 2.5, farthest = 5;
    const double clearly = isFromAbove(view) ? 0.8 : 0.3;  // plans have the marks of columns at their corners, between beams
    double own = HUGE_VAL;
    for (const Segment_s& edge : EdgesOf(object)) own = std::min(own, distance(text, edge));
    if (own > farthest) return true;  // beside a bow, say
    // Close to its own part, another one has to be clearly closer to count. In a plan, 1 away from
    // its own, a line must come within 0.2; 3 away, anything nearer than 3 is enough. The part's
    // own lines are in the cells too, but none is nearer than own.
    const double least = own > rightBeside ? own : own - clearly;
    if (least <= 0) return false;
    bool isNearer = false;
    ForCells(text.Grown(std::min(least, cellSize)), [&](int64_t key) {
        const auto cell = isNearer ? cells.end() : cells.find(key);
        isNearer |= cell != cells.end() &&
                    std::ranges::any_of(cell->second.lines, [&](const Segment_s& line) { return distance(text, line) < least; });
    });
    return isNearer;
}

// Searches with the shape grown by the margin. It grows alike on all sides, so the offset found
// holds for the bare shape too. Along takes the margin off again to measure how near other parts
// are.
std::optional<Vector_c> PlanRoom_c::Beside(int object, const Rect_s& shape, double margin, const Allowed_s& allowed) const {
    return Along(
        object, shape.Grown(margin), allowed, [this](const Rect_s& own) { return IsFree(own); }, 0, usualStep, margin);
}

namespace {
constexpr size_t asBadAsLines = 20;  // is a text that is covered, or the line of a dimension
constexpr size_t few = 2;            // lines: over those of another beam it would read as the mark of that one
}  // namespace

std::optional<Vector_c> PlanRoom_c::Across(int object, const Rect_s& shape, const std::vector<Rect_s>& words, double margin,
                                           const Allowed_s& allowed) const {
    std::optional<Vector_c> best;
    size_t least = SIZE_MAX;
    // Does two things: it tells Along whether the place is clear, and it notes the place that
    // covers least so far, which serves when none is clear. Words are tested one by one, so a line
    // may pass between them.
    const auto isClear = [&](const Rect_s& own) {
        const size_t covered = CountCovered(movedBy({own.x0 - shape.x0, own.y0 - shape.y0, 0}, words));
        if (covered < least) {
            least = covered;
            best = Vector_c{own.x0 - shape.x0, own.y0 - shape.y0, 0};
        }
        return covered == 0;
    };
    constexpr double betweenWords = 1;
    if (const auto clear = Along(object, shape, allowed, isClear, 0, words.size() > 1 ? betweenWords : usualStep)) return clear;
    constexpr int rows = 5;  // beams right above each other: their marks read as a list
    const auto isFree = [this](const Rect_s& own) { return IsFree(own); };
    // Rows farther out are tried only where even the best place covers a text or a dimension, or
    // no place came up at all. A place that crosses just a few lines is kept.
    for (int row = 1; least >= asBadAsLines && row <= rows; ++row)
        if (const auto at = Along(object, shape.Grown(margin), allowed, isFree, row)) return at;
    return best;
}

bool PlanRoom_c::CoversMuch(const Vector_c& at, const std::vector<Rect_s>& words) const {
    // Large buildings allow up to 19 lines but no text, as one text alone weighs 20. Elsewhere the
    // third line is too much.
    return CountCovered(movedBy(at, words)) > (isOfLargeBuilding(view) ? asBadAsLines - 1 : few);
}

bool PlanRoom_c::HasLineBetween(const Vector_c& a, const Vector_c& b) const {
    constexpr double step = 0.5;
    const int steps = int(std::ceil(geometry::Distance(a, b) / step));
    for (int i = 1; i < steps; ++i) {
        // Looks at small squares at most 0.5 apart and leaves out both ends. Points 2 apart give
        // squares at 0.5, 1 and 1.5. Texts on the way don't count here.
        const Vector_c p = a + (b - a) * (double(i) / steps);
        const Rect_s around = Rect_s{p.x, p.y, p.x, p.y}.Grown(step / 2);
        const auto cell = cells.find(keyOf(cellOf(p.x), cellOf(p.y)));
        const auto isThere = [&around](const Segment_s& s) { return around.IsCrossedBy(s.a, s.b); };
        if (cell != cells.end() &&
            (std::ranges::any_of(cell->second.lines, isThere) || std::ranges::any_of(cell->second.dimensions, isThere) ||
             std::ranges::any_of(cell->second.others, isThere)))
            return true;
    }
    return false;
}

size_t PlanRoom_c::CountCovered(const std::vector<Rect_s>& words) const {
    // A line lies in several cells and may cross several words, but its ends enter the set once.
    // Texts and lines of dimensions are counted anew in each cell. One text met in one cell and
    // three lines make 23.
    std::set<std::array<double, 4>> covered;
    size_t texts = 0;
    for (const Rect_s& own : words)
        ForCells(own, [&](int64_t key) {
            const auto cell = cells.find(key);
            if (cell == cells.end()) return;
            const auto isCrossing = [&own](const Segment_s& s) { return own.IsCrossedBy(s.a, s.b); };
            texts += size_t(std::ranges::count_if(cell->second.texts, [&](const Rect_s& other) { return other.Touches(own); }));
            texts += size_t(std::ranges::count_if(cell->second.dimensions, isCrossing));
            for (const auto* some : {&cell->second.lines, &cell->second.others})
                for (const Segment_s& s : *some)
                    if (isCrossing(s)) covered.insert({s.a.x, s.a.y, s.b.x, s.b.y});
        });
    return texts * asBadAsLines + covered.size();
}

// Tries places from the best to the last resort: on the face of the part, beside it from the
// wanted point outwards, then off its corners. Positions are measured along the part and across
// it, so that sloping parts need no case of their own. A row above 0 asks for a place farther out,
// in a list of marks.
std::optional<Vector_c> PlanRoom_c::Along(int object, const Rect_s& shape, const Allowed_s& allowed,
                                          const std::function<bool(const Rect_s&)>& isFree, int row, double step,
                                          std::optional<double> marginOfNearest) const {
    if (allowed.from > Allowed_s().from || isSeenAtItsEndsAlone(object, view)) return {};  // it is wanted farther away, or led to an end
    const ViewMap_c map(view);
    // The bounds of all its legs may enclose a whole room, so the search keeps to the leg that
    // holds the marked point.
    const bool isBent = isFromAbove(view) && state().modelLibrary->IsPolybeam(object) && state().modelLibrary->IsConcrete(object);
    const std::vector<Segment_s> outline = isBent ? LegOf(object) : EdgesOf(object);
    if (outline.empty()) return {};
    const auto start = featureAt(object, WORK_START, view), end = featureAt(object, WORK_END, view);
    const Vector_c way = start && end && !isBent ? map.ToPaper(*end) - map.ToPaper(*start) : Vector_c();
    const Rect_s body = boundsOf(outline);
    const double width = shape.Width(), height = shape.Height();
    // Beside a floor is another one, or a shaft: there its mark needs a leader line.
    const auto [shorter, longer] = std::minmax({body.Width(), body.Height()});
    const auto [textHeight, textWidth] = std::minmax({width, height});
    const bool couldBearIt = shorter > textHeight && longer > textWidth;  // a plate of a steel deck, say
    const bool isFloor =
        isFromAbove(view) && state().modelLibrary->IsContourPlate(object) && (couldBearIt || state().modelLibrary->IsConcrete(object));
    const bool isTall = !isFloor && body.Height() > std::max(2 * height, body.Width()) && body.Width() < 2 * width;
    Vector_c along = geometry::Normalised(Vector_c{way.x, way.y, 0});
    if (std::hypot(way.x, way.y) < 1) along = isTall ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};  // seen from its end, or a plate
    // Points up, or to the right for an upright part, whichever way the part was modelled: along
    // (1, 0) and (-1, 0) both give (0, 1). The high side is thus above or on the right, and is
    // tried first.
    const Vector_c across =
        along.x < -1e-6 || (along.x < 1e-6 && along.y > 0) ? Vector_c{along.y, -along.x, 0} : Vector_c{-along.y, along.x, 0};
    double from = 1e300, to = -1e300, low = 1e300, high = -1e300;
    for (const Segment_s& edge : outline)
        for (const Vector_c& p : {edge.a, edge.b}) {
            from = std::min(from, Dot(p, along));
            to = std::max(to, Dot(p, along));
            low = std::min(low, Dot(p, across));
            high = std::max(high, Dot(p, across));
        }
    // Half the length that the text takes up in a direction. A text of 20 by 4 along (0.6, 0.8)
    // takes (12 + 3.2) / 2 = 7.6.
    const auto halfAlong = [&](const Vector_c& axis) { return (std::abs(axis.x) * width + std::abs(axis.y) * height) / 2; };
    const Vector_c centre = along * ((from + to) / 2) + across * ((low + high) / 2);
    const auto isWanted = [&](const Vector_c& away) {  // right above it is neither on its left nor on its right
        constexpr double straight = 0.01;
        if (allowed.IsAnyQuarter()) return true;
        if (std::hypot(away.x, away.y) < straight) return false;
        // A place straight above the centre, say (0, 5) from it, passes with either of the two
        // upper quarters.
        for (const double side : {1, -1})
            for (const double up : {1, -1})
                if (allowed.HasQuarter(side, up) && away.x * side > -straight && away.y * up > -straight) return true;
        return false;
    };
    const bool isStrip = state().modelLibrary->IsConcrete(object);
    const bool isAskew = std::min(std::abs(along.x), std::abs(along.y)) > 0.01;
    const auto placeAt = [&](double alongAt, double acrossAt) -> std::optional<Vector_c> {  // of its middle
        const Vector_c middle = along * alongAt + across * acrossAt;
        if (!isWanted(middle - centre)) return {};
        const Vector_c at{middle.x - width / 2 - shape.x0, middle.y - height / 2 - shape.y0, 0};
        const Rect_s own{at.x + shape.x0, at.y + shape.y0, at.x + shape.x1, at.y + shape.y1};
        const bool isBesideIt = acrossAt < low || acrossAt > high;
        if (isAskew && !row && isBesideIt && IsReadAsOfAnother(own, object, body)) return {};
        // The caller's test comes after the other two because Across notes its best place in it:
        // one that would be read as the mark of another part must not get there.
        if (IsOnAnother(own, body) || (isStrip && IsAlongAnother(own, body)) || !isFree(own)) return {};
        if (marginOfNearest && isBesideIt && IsNearerToAnother(own.Grown(-*marginOfNearest), object)) return {};
        return at;
    };
    constexpr double apart = 0.5;
    // How far the middle of the text may move and still stay between the ends of the part. For a
    // part from 0 to 60 and a text of 20 that is 20, so places from 10 to 50. Zero where the text
    // is longer than the part.
    const double middle = (from + to) / 2, reach = std::max((to - from) / 2 - halfAlong(along), 0.0);
    const double usual = isBent ? middle : middle + Dot(besideDoors(object, view), along) / view.scale;
    const double wanted = allowed.along == Along_e::Start ? middle - reach : allowed.along == Along_e::End ? middle + reach : usual;
    // From a point off the middle the far end may be twice the reach away: from 10 it takes 40 to
    // get to 50. isBeside drops what runs past the ends.
    const double farthest = wanted == middle ? reach : 2 * reach;
    const auto isBeside = [&](double alongAt) { return std::abs(alongAt - middle) <= reach; };
    constexpr double roomier = 1.3, farthestRow = 30;
    const bool isBow = isFromAbove(view) && (isAlongArc(object) || state().modelLibrary->IsPolybeam(object));  // with nothing inside it
    // A text of 20 by 4 needs a part over 8 across and over 26 along to stand on it.
    const bool hasFace = isFloor || (!isBow && high - low > 2 * height && to - from > roomier * width);  // a plate or slab bears its mark
    const auto isOnIt = [&](const Vector_c& p) {  // not in an opening, nor beside a slab that goes round a corner
        std::array<int, 2> edges{};               // on either side: the view may end before the slab does
        // An odd count on either side means inside. In an opening both are even, say two and two.
        // Where the view cuts a slab off on the right the counts are one and none, and the point
        // still lies on it.
        for (const auto& [a, b] : outline)
            if ((a.y > p.y) != (b.y > p.y)) ++edges[a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y) > p.x];
        return edges[0] % 2 || edges[1] % 2;
    };
    // How far from the middle line the text may stand with half its height left to the edge: 40
    // across and a text 4 high give 20 - 2 - 2 = 16.
    const double rows = std::min((high - low) / 2 - halfAlong(across) - std::min(width, height) / 2, farthestRow);
    const double apartFromLines = std::min(width, height);  // near a beam it would seem to be the mark of that
    // The first pass asks for clear space of a text's height all round, the second takes any place
    // that passes. What isn't a floor gets its middle line alone in the second pass.
    for (const bool isTight : {false, true})
        for (double up = 0; hasFace && !row && (up == 0 || ((isFloor || !isTight) && up <= rows)); up += step)
            for (double shift = 0; shift <= farthest; shift += step)
                for (const double place : {wanted + shift, wanted - shift})
                    for (const double line : {(low + high) / 2 + up, (low + high) / 2 - up}) {
                        if (!isBeside(place) || !isOnIt(along * place + across * line)) continue;
                        const auto at = placeAt(place, line);
                        if (!at) continue;
                        const Rect_s own{at->x + shape.x0, at->y + shape.y0, at->x + shape.x1, at->y + shape.y1};
                        if (isTight || IsFree(own.Grown(apartFromLines))) return at;
                    }
    const bool isWall = hasFace && !isFromAbove(view) && start && end && state().modelLibrary->IsConcrete(object);
    if (isFloor || isWall) return {};  // above it stands the next one, or a slab with a mark of its own
    constexpr double mostOfRow = 12;   // texts side by side are no list
    if (row && 2 * halfAlong(across) > mostOfRow) return {};
    // Distance from the edge of the part to the middle of the text. A text 4 high stands at 2.5 in
    // row 0 and at 11.5 in row 2, each row taking its height and a gap of 0.5.
    const double away = apart + halfAlong(across) + row * (apart + 2 * halfAlong(across));
    const auto isInList = [&](double place, double side) {  // over other parts it would read as the mark of one of them
        // Starts just outside the part, or its own edge would be taken for a line in between.
        const double edge = side > high ? high + apart : low - apart;
        return !row || !HasLineBetween(along * place + across * edge, along * place + across * side);
    };
    for (double shift = 0; shift <= farthest; shift += step)
        for (const double side : {high + away, low - away})
            for (const double place : {wanted + shift, wanted - shift})
                if (const auto at = isBeside(place) && isInList(place, side) ? placeAt(place, side) : std::nullopt) return at;
    // Only a part no longer than the text gets places off its corners: for it the loop above had
    // nothing but the middle to offer.
    if (reach > 0 || row) return {};
    for (const double side : {high + apart + halfAlong(across), low - apart - halfAlong(across)})  // at its corners
        for (const double place : {to + apart + halfAlong(along), from - apart - halfAlong(along)})
            if (const auto at = placeAt(place, side)) return at;
    return {};
}

std::optional<Vector_c> PlanRoom_c::Around(const Vector_c& tip, const Rect_s& shape, double leader, const Allowed_s& allowed) const {
    return Around(tip, shape, leader, allowed, 0);
}

// Allows two lines under the text, but never another text or a dimension, since either weighs more
// than that.
std::optional<Vector_c> PlanRoom_c::AroundOverFew(const Vector_c& tip, const Rect_s& shape, double leader, const Allowed_s& allowed) const {
    return Around(tip, shape, leader, allowed, few);
}

std::optional<Vector_c> PlanRoom_c::Around(const Vector_c& tip, const Rect_s& shape, double leader, const Allowed_s& allowed,
                                           size_t mostCovered) const {
    constexpr double detour = 10;  // for a leader line that crosses no other one
    std::optional<Vector_c> crossing;
    double to = allowed.to;
    // Goes outwards in steps of 2, so the shortest leader line wins. At each length the slope of
    // 60 degrees comes first, and above and to the right before the other quarters.
    for (double length = allowed.from; length <= to; length += 2)
        for (const double slope : {60, 45, 30, 75})
            for (const double up : {1, -1})
                for (const double side : {1, -1}) {
                    if (!allowed.HasQuarter(side, up)) continue;
                    const double angle = slope * std::numbers::pi / 180;
                    const Vector_c knee{tip.x + side * length * std::cos(angle), tip.y + up * length * std::sin(angle), 0};
                    // The text continues away from the object, its near edge at the knee. With the
                    // tip at (0, 0), length 10 and 30 degrees, the knee is at x 8.66; a shape from
                    // 0 to 20 moves by 8.66 on the right and by -28.66 on the left.
                    const Vector_c at{knee.x - (side > 0 ? shape.x0 : shape.x1), knee.y - leader, 0};
                    const Rect_s own{at.x + shape.x0, at.y + shape.y0, at.x + shape.x1, at.y + shape.y1};
                    const bool hasRoom = allowed.HasPlace(own) && (IsFree(own) || (mostCovered && CountCovered({own}) <= mostCovered));
                    // The leader line may run over lines of the drawing, but not through a text.
                    if (!hasRoom || MeetsText(knee, tip)) continue;
                    if (std::ranges::none_of(leaders, [&](const Segment_s& other) { return areCrossing(other, {tip, knee}); })) return at;
                    // The first place whose leader line crosses another one is kept in reserve,
                    // and the search goes on for 10 more at most: found at 14, it ends at 24. The
                    // limit has to be set before the place is, as both lines ask whether there is
                    // one yet.
                    if (!crossing) to = std::min(to, length + detour);
                    if (!crossing) crossing = at;
                }
    return crossing;
}

}  // namespace drawings
