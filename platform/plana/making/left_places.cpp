/*
 * Compares what stood in a view when it was last noted with what stands there now, puts clouds
 * where something has gone, and flags the marks of what is new or has moved. The view carries its
 * axes, grid lines and pieces as a text: standingIn measures them, note writes them and notedFor
 * reads them. signPlaces first takes old pieces and clouds along with a changed grid, then drops
 * clouds whose pieces are back, and then looks for what has left. Clouds carry a text of their
 * pieces too, by which they are recognised, moved and dropped later.
 */
#include "plana/making/left_places.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/list.h"
#include "plana/making/border.h"
#include "plana/making/features.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/plan_room.h"
#include "plana/making/shapes.h"
#include "plana/making/shifts.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr char standsName[] = "__stands";  // attribute of a view
constexpr char goneName[] = "__gone";      // of a cloud: what was there

// Boxes are measured along axes turned by this angle, so those of pieces with different turns
// can't be compared or joined directly.
struct Piece_s {
    int object = 0, type = 0;          // of the model
    double turn = 0;                   // of the boxes against the view
    geometry::Extrema_c box, whole{};  // the latter with what else belongs to its assembly
};

// Empty axes mean that there is nothing to compare: the view has no note yet, or is of a kind that
// standingIn leaves out.
struct Standing_s {
    std::string axes, lines;  // of the view, and of the grid in it
    std::vector<Piece_s> pieces;
};

// piecesOf reads this back, so the order of the numbers and the blanks between them must be the
// same in both. Coordinates are rounded to a tenth, which comparisons with a noted box have to
// bear.
std::string textOf(const std::vector<Piece_s>& pieces) {
    std::string text;
    for (const Piece_s& piece : pieces) {
        text += tools::FormatText("%d %d %.5f ", piece.object, piece.type, piece.turn);
        for (const Vector_c& p : {piece.box.min, piece.box.max, piece.whole.min, piece.whole.max})
            text += tools::FormatText("%.1f %.1f %.1f ", p.x, p.y, p.z);
    }
    return text;
}

std::vector<Piece_s> piecesOf(std::istream& in) {
    std::vector<Piece_s> pieces;
    // Ends at the first piece whose head can't be read, so an empty note gives no pieces.
    for (Piece_s piece; in >> piece.object >> piece.type >> piece.turn;) {
        for (Vector_c* const p : {&piece.box.min, &piece.box.max, &piece.whole.min, &piece.whole.max}) in >> p->x >> p->y >> p->z;
        pieces.push_back(piece);
    }
    return pieces;
}

// A missing object, a missing attribute and one that is no text all give an empty string.
std::string noteAt(int id, const char* name) {
    const auto* const row = state().current->store.Find(id);
    const auto* const noted = row ? row->Attribute(name) : nullptr;
    const auto* const text = noted ? std::get_if<std::string>(noted) : nullptr;
    return text ? *text : std::string();
}

// A brace lies askew: a box along the axes of the view would hold half the bay.
double turnOf(const drView_s& view, int object) {
    if (!model().Get<db_part_s>(object)) return 0;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(object);
    if (line.size() != 2) return 0;
    const Vector_c way = line[1] - line[0];
    const double across = std::min(std::abs(way.x), std::abs(way.y));
    // A way of (6000, 50, 0) is straight enough, as 50 is less than 2 percent of its length;
    // (3000, 4000, 0) gives 0.927, and so does the same line drawn backwards. With way.x at 0 the
    // first case applies, which keeps the division from zero.
    return across < 0.02 * geometry::Length(way) ? 0 : std::atan(way.y / way.x);
}

// Turns about the origin of the view. With the negative angle it leads back from the axes of a box
// to those of the view, or the other way round, so the sign matters wherever it is called.
Vector_c turned(const Vector_c& p, double by) {
    return {p.x * std::cos(by) - p.y * std::sin(by), p.x * std::sin(by) + p.y * std::cos(by), p.z};
}

geometry::Extrema_c extentAlong(const drView_s& view, double turn, int object) {
    drCoordinateSystem_s along = view.system;
    if (turn != 0) {
        // Both are points of the system, not directions, so they are transformed with its origin,
        // which stays where it is.
        const geoMatrix4x3_t& toGlobal = systemOf(view.system).toGlobal;
        along.xPoint = geometry::TransformPoint(toGlobal, turned({1, 0, 0}, turn));
        along.yPoint = geometry::TransformPoint(toGlobal, turned({0, 1, 0}, turn));
    }
    geometry::Extrema_c box;
    extentIn(along, object, box);
    return box;
}

// The object must still be in the model, since its type is read without a test. Callers look it up
// first.
Piece_s pieceOf(const drView_s& view, int object) {  // with an empty box if it has no body
    Piece_s piece{object, model().Find(object)->type, turnOf(view, object), {}};
    piece.box = piece.whole = extentAlong(view, piece.turn, object);
    return piece;
}

// A merged mark speaks for several objects, and all of them count as marked.
std::set<int> markedIn(int world) {  // objects of the model
    std::set<int> marked;
    for (const int id : all().GetObjectIds(GR_O_MARK, world))
        if (const auto* mark = state().current->store.Get<drMark_s>(id)) {
            marked.insert(mark->model);
            marked.insert(mark->merged.begin(), mark->merged.end());
        }
    return marked;
}

// The treads and the other stringer of a stair have no marks of their own.
void addAssemblies(std::vector<Piece_s>& pieces, const drView_s& view) {
    std::unordered_map<int, size_t> places;
    for (size_t i = 0; i < pieces.size(); ++i) places[pieces[i].object] = i;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const int object = all().GetModelObject(id);
        const int assembly = model().Get<db_part_s>(object) ? state().modelLibrary->GetAssemblyOf(object) : 0;
        const auto main = assembly ? places.find(state().modelLibrary->GetMainPart(assembly)) : places.end();
        if (main == places.end() || places.contains(object)) continue;
        Piece_s& piece = pieces[main->second];
        piece.whole.Add(extentAlong(view, piece.turn, object));
    }
}

constexpr char askewSign = ';';  // before the lines that run askew, which views of earlier releases haven't noted

std::string linesAskew(const geoTransformation_t& system) {  // by direction and distance. Empty: there are none
    // Sorted and without duplicates, so the text doesn't depend on the order in which the model
    // lists its planes.
    std::set<std::string> lines;
    for (const int id : model().Ids(DB_PLANE)) {
        const auto* const plane = model().Get<db_plane_s>(id);
        if (!plane->visible || !plane->grid) continue;
        const Vector_c normal = geometry::TransformDirection(
            system.toLocal, geometry::Normalised(geometry::Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0])));
        // Planes along an axis of the view are left to gridPlaces, and would be noted twice
        // otherwise.
        if (std::max({std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}) > 0.9999) continue;
        // The distance of the plane from the origin of the view, measured along its normal.
        const double at = geometry::Dot(geometry::TransformPoint(system.toLocal, plane->p[0]), normal);
        lines.insert(tools::FormatText("%.4f %.4f %.0f ", normal.x, normal.y, at));
    }
    std::string text;
    for (const std::string& line : lines) text += line;
    return text.empty() ? text : askewSign + text;
}

// A note of "0 6000 " without the sign equals "0 6000 ;" followed by askew lines, or such a view
// would seem to have got another grid. Without a sign in the present lines, find gives npos and
// they are taken whole.
bool areSameLines(const Standing_s& before, const Standing_s& now) {
    const bool knowsAll = before.lines.find(askewSign) != before.lines.npos;
    return before.lines == (knowsAll ? now.lines : now.lines.substr(0, now.lines.find(askewSign)));
}

Standing_s standingIn(const drView_s& view) {
    Standing_s now;
    if (!state().modelLibrary || view.view_type == GR_V_3D || !view.curve.empty()) return now;
    const geoTransformation_t system = systemOf(view.system);
    const Vector_c x = geometry::TransformDirection(system.toGlobal, {1, 0, 0}),
                   y = geometry::TransformDirection(system.toGlobal, {0, 1, 0});
    // For plans just the directions are noted: a view that is merely shifted keeps its axes, and
    // its pieces can still be compared.
    now.axes = view.part_id ? tools::FormatText("%.2f %.2f", view.turn_x, view.turn_y)
                            : tools::FormatText("%.3f %.3f %.3f %.3f %.3f %.3f", x.x, x.y, x.z, y.x, y.y, y.z);
    for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
        for (const GridPlace_s& line : view.part_id ? std::vector<GridPlace_s>() : gridPlaces(view.system, axis))
            now.lines += tools::FormatText("%.0f ", line.at);
    if (!view.part_id) now.lines += linesAskew(system);
    // In a plan the mark of an assembly tells what it is made of.
    const std::set<int> marked = view.part_id ? std::set<int>() : markedIn(view.world);
    for (const int id : all().GetObjectIds(0, view.world)) {
        const auto* const part = state().current->store.Get<drPart_s>(id);
        if (!part || part->neighbour || !model().Find(part->model) || (!view.part_id && !marked.contains(part->model))) continue;
        if (view.part_id && model().Get<db_bolt_s>(part->model)) continue;  // its holes tell it, also without the bolts
        // An object without a body has no place that could be left or taken.
        if (const Piece_s piece = pieceOf(view, part->model); !piece.box.IsEmpty()) now.pieces.push_back(piece);
    }
    if (!view.part_id) addAssemblies(now.pieces, view);
    const auto isShown = [&view](const geometry::Extrema_c& box) {  // sections leave out what lies before and behind them
        return !cutsOut(view) || geometry::Extrema_c(view.box).Overlaps(box);
    };
    constexpr double fromFront = 0.7;
    for (const Holes_s& holes : view.part_id ? holesAndStudsIn(view) : std::vector<Holes_s>())
        if (holes.facing > fromFront && isShown(holes.box)) {
            Piece_s& piece = now.pieces.emplace_back(holes.bolts, DB_SCREW);
            // One piece for the whole group of holes: centres at 100 and 170 with a diameter of 18
            // give a box from 91 to 179.
            for (const Feature_s& hole : holes.centres) piece.box.Add(hole.point);
            piece.box.Grow(holes.diameter / 2);
            piece.whole = piece.box;
        }
    const std::vector<int> parts = view.part_id ? partsIn(view) : std::vector<int>();
    for (const Cut_s& cut : parts.empty() ? std::vector<Cut_s>() : cutsOf(parts.front(), view.system)) {  // openings, notches
        // The name c4711 leads to object 4711; other names, and cuts out of sight, give 0.
        const int object = isShown(cut.box) && cut.name.starts_with('c') ? std::atoi(cut.name.c_str() + 1) : 0;
        if (const auto* const row = model().Find(object)) now.pieces.emplace_back(object, row->type, 0, cut.box, cut.box);
    }
    return now;
}

// Empty axes give an empty text, which wipes an earlier note. An unchanged text leaves the store
// alone.
void note(const drView_s& view, const Standing_s& now) {
    const std::string text = now.axes.empty() ? "" : now.axes + '\n' + now.lines + '\n' + textOf(now.pieces);
    if (text != noteAt(view.id, standsName)) state().current->store.SetAttribute(view.id, standsName, text);
}

// Axes and grid lines take one line of text each, and the pieces follow. Without a note everything
// stays empty.
Standing_s notedFor(const drView_s& view) {
    std::istringstream in(noteAt(view.id, standsName));
    Standing_s before;
    std::getline(in, before.axes);
    std::getline(in, before.lines);
    before.pieces = piecesOf(in);
    return before;
}

// Depth isn't looked at. Boxes from 0 to 100 and from 40 to 140 hold each other's middles, 50 and
// 90, and count as one place. From 60 to 160 the middle is 110, beyond 101, so they don't. A small
// plate within a large one fails too if the large one's middle lies outside it.
bool areAtOnePlace(const Piece_s& a, const Piece_s& b) {  // on paper, and each may be somewhat larger than the other
    constexpr double slack = 1;
    const auto holdsMiddle = [](const geometry::Extrema_c& box, const geometry::Extrema_c& of) {
        const Vector_c middle = (of.min + of.max) / 2;
        return middle.x > box.min.x - slack && middle.x < box.max.x + slack && middle.y > box.min.y - slack && middle.y < box.max.y + slack;
    };
    return a.type == b.type && std::abs(a.turn - b.turn) < 0.02 && holdsMiddle(a.box, b.box) && holdsMiddle(b.box, a.box);
}

// Stricter than areAtOnePlace: both corners count, and their depth with them.
bool isAsItWas(const Piece_s& a, const Piece_s& b) {
    return a.turn == b.turn && geometry::Distance(a.box.min, b.box.min) < 1 && geometry::Distance(a.box.max, b.box.max) < 1;
}

bool isToldByFigure(int object, int world) {  // that has a cloud
    return std::ranges::any_of(all().GetObjectIds(GR_O_DIMENSION, world), [object](int id) {
        const auto* const d = state().current->store.Get<drDimension_s>(id);
        return d && !d->clouds.empty() && std::ranges::count(d->objects, object);
    });
}

void signMark(int object, int world) {
    for (const int id : all().GetObjectIds(GR_O_MARK, world))
        if (drMark_s mark;
            all().ReadRecord(id, mark) && !mark.changed && (mark.model == object || std::ranges::count(mark.merged, object))) {
            mark.changed = true;
            state().current->store.Update(mark);
            all().PostEvent(GR_E_REBUILD, 0, id, world, GR_O_MARK);
        }
}

// Makes sense for pieces of one turn, which inClouds sees to.
geometry::Extrema_c around(const std::vector<Piece_s>& pieces) {  // in the axes of a cloud
    geometry::Extrema_c box;
    for (const Piece_s& piece : pieces) box.Add(piece.whole);
    return box;
}

// What has gone from one spot together, as the plates and bolts of a joint, gets one cloud.
std::vector<std::vector<Piece_s>> inClouds(const std::vector<Piece_s>& gone, double scale) {
    // With a margin of 2 on paper around it, even a thin piece has an area that can be compared.
    const auto areaOf = [scale](geometry::Extrema_c box) {
        box.Grow(2 * scale);
        return (box.max.x - box.min.x) * (box.max.y - box.min.y);
    };
    std::vector<std::vector<Piece_s>> clouds;
    for (const Piece_s& piece : gone) {
        // Joins the first cloud for which one common box takes less area than two. At a scale of
        // 10, two squares of 100 have 140 x 140 each with their margins, 39200 together; side by
        // side with a gap of 30 the common box has 270 x 140 = 37800 and they are joined, with a
        // gap of 50 it has 290 x 140 = 40600 and they aren't.
        const auto near = std::ranges::find_if(clouds, [&](const std::vector<Piece_s>& cloud) {
            geometry::Extrema_c both = around(cloud);
            const double apart = areaOf(both) + areaOf(piece.whole);
            both.Add(piece.whole);
            return cloud.front().turn == piece.turn && areaOf(both) < apart;
        });
        near == clouds.end() ? clouds.push_back({piece}) : near->push_back(piece);
    }
    return clouds;
}

// Answers the id of the cloud, or 0 if its record can't be read after it was made.
int addCloud(const drView_s& view, const std::vector<Piece_s>& gone) {
    constexpr double clear = 1.2, least = 6;  // on paper
    geometry::Extrema_c box = around(gone);
    double shorter = HUGE_VAL;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        // References into the box: widening them below changes the corners of the cloud.
        double &low = box.min.*axis, &high = box.max.*axis, leftOut = 0;
        // Breaks run along the axes of the view, so turned boxes take none into account.
        for (const auto& gap : gone.front().turn != 0 ? decltype(view.cuts_x)() : axis == &Vector_c::x ? view.cuts_x : view.cuts_y) {
            if (high < gap.from || low > gap.to) continue;
            // With a piece from 1000 to 3000 and a break from 2500 to 6000, the box ends at 6000
            // and 3500 are left out. At a scale of 50 its size on paper is then (5000 - 3500) / 50
            // = 30.
            low = std::min(low, gap.from);  // a cloud around the break, not in it
            high = std::max(high, gap.to);
            leftOut += gap.to - gap.from;
        }
        // A piece of size 2 gets (6 - 2) / 2 = 2 on both sides and reaches the least size; one of
        // size 30 gets the usual 1.2.
        const double size = (high - low - leftOut) / view.scale, more = std::max(clear, (least - size) / 2);
        low -= more * view.scale;
        high += more * view.scale;
        shorter = std::min(shorter, size + 2 * more);
    }
    std::vector<Vector_c> corners;
    for (const Vector_c& corner :
         {Vector_c{box.min.x, box.min.y, 0}, {box.max.x, box.min.y, 0}, {box.max.x, box.max.y, 0}, {box.min.x, box.max.y, 0}})
        corners.push_back(turned(corner, gone.front().turn));
    drGraphic_s cloud;
    if (const int id = all().CreateCloud(view.world, corners); !all().ReadRecord(id, cloud)) return 0;
    // The arcs shrink with small clouds: a shorter side of 6 gives 2. The upper limit is raised to
    // 2 if need be, because std::clamp requires that it isn't below the lower one.
    cloud.base = std::clamp(shorter / 3, 2.0, std::max(cloud.base, 2.0));
    const int colour = intOption("QZ_DRAWING_CHANGE_HIGHLIGHT_COLOR", 0);
    cloud.color = colour ? colour : 154;
    state().current->store.Update(cloud);
    // Without this note the cloud would be an ordinary graphic, which moveClouds, dropSignsOver
    // and removePlaceSigns leave alone.
    state().current->store.SetAttribute(cloud.id, goneName, textOf(gone));
    return cloud.id;
}

using Present_t = std::unordered_map<int, const Piece_s*>;  // by object

// Bays and storeys have got other sizes: where the same pieces would stand now.
class GridNow_c {
public:
    // Learns the shifts from pieces that stood there before and stand there still, by both edges
    // of each. Turned ones are left out, as their coordinates belong to other axes.
    GridNow_c(const std::vector<Piece_s>& before, const Present_t& present) {
        for (const Piece_s& was : before) {
            const auto is = present.find(was.object);
            if (is == present.end() || was.turn != 0 || is->second->turn != 0) continue;
            for (const auto corner : {&geometry::Extrema_c::min, &geometry::Extrema_c::max}) {
                alongX.Add((was.box.*corner).x, (is->second->box.*corner).x);
                alongY.Add((was.box.*corner).y, (is->second->box.*corner).y);
            }
        }
    }
    Piece_s Place(const Piece_s& was) const {
        Piece_s is = was;
        if (was.turn != 0) {
            LayAnew(is);
        } else {
            std::tie(is.box.min.x, is.box.max.x) = alongX.Now(was.box.min.x, was.box.max.x);
            std::tie(is.box.min.y, is.box.max.y) = alongY.Now(was.box.min.y, was.box.max.y);
        }
        // What reaches beyond the box keeps its overhang: with the box at 0, the whole at -200 and
        // the box now at 500, the whole begins at 300.
        is.whole.min = is.box.min + was.whole.min - was.box.min;
        is.whole.max = is.box.max + was.whole.max - was.box.max;
        return is;
    }

private:
    // The ends of the middle line are brought into the axes of the view, shifted with the grid and
    // turned back by the new angle, while the width stays. A brace from (0, 0) to (4000, 3000)
    // whose bay grows to 6000 changes its turn from 0.6435 to 0.4636 and its length from 5000 to
    // 6708.
    void LayAnew(Piece_s& piece) const {  // from end to end
        const double middle = (piece.box.min.y + piece.box.max.y) / 2, half = piece.box.max.y - middle;
        Vector_c from = turned({piece.box.min.x, middle, 0}, piece.turn), to = turned({piece.box.max.x, middle, 0}, piece.turn);
        std::tie(from.x, to.x) = alongX.Now(from.x, to.x);
        std::tie(from.y, to.y) = alongY.Now(from.y, to.y);
        piece.turn = std::atan((to.y - from.y) / (to.x - from.x));
        from = turned(from, -piece.turn);
        to = turned(to, -piece.turn);
        // The ends may have changed sides after turning back, hence the smaller and the larger of
        // them.
        piece.box.min = {std::min(from.x, to.x), from.y - half, piece.box.min.z};
        piece.box.max = {std::max(from.x, to.x), from.y + half, piece.box.max.z};
    }
    Shifts_c alongX, alongY;
};

void moveClouds(const GridNow_c& grid, int world) {
    for (const int id : all().GetObjectIds(GR_O_GRAPHIC_OBJECT, world)) {
        std::istringstream in(noteAt(id, goneName));
        std::vector<Piece_s> gone = piecesOf(in);
        if (gone.empty()) continue;
        // The pieces of a cloud had one turn when it was made, so the first one speaks for all.
        const double turnBefore = gone.front().turn;
        const geometry::Extrema_c before = around(gone);
        for (Piece_s& piece : gone) piece = grid.Place(piece);
        const double turn = gone.front().turn;
        const geometry::Extrema_c now = around(gone);
        // A point keeps its distance from the nearer edge, so the margin of the cloud isn't
        // stretched. If the pieces went from 0..100 to 50..250, a point at 10 comes to 60 and one
        // at 95 to 245.
        const auto edgeNow = [&](double at, const auto axis) {
            const double low = before.min.*axis, high = before.max.*axis;
            return at + (at < (low + high) / 2 ? now.min.*axis - low : now.max.*axis - high);
        };
        const auto follow = [&](const Vector_c& p) {
            const Vector_c corner = turned(p, -turnBefore);
            return turned({edgeNow(corner.x, &Vector_c::x), edgeNow(corner.y, &Vector_c::y), 0}, turn);
        };
        moveObject(id, {follow, true});
        // Noted anew, or the next change of the grid would start from the old places.
        state().current->store.SetAttribute(id, goneName, textOf(gone));
    }
}

// Undo may have brought it back. Answers what was there
std::vector<Piece_s> dropSignsOver(const std::vector<Piece_s>& standing, int world) {
    std::vector<Piece_s> back;
    for (const int id : all().GetObjectIds(GR_O_GRAPHIC_OBJECT, world)) {
        std::istringstream in(noteAt(id, goneName));
        const std::vector<Piece_s> gone = piecesOf(in);
        const auto isBack = [&](const Piece_s& was) {
            return std::ranges::any_of(standing, [&](const Piece_s& piece) { return areAtOnePlace(was, piece); });
        };
        // One piece still missing is enough for the cloud to stay. A graphic without a note must
        // be passed over first, for all_of holds for no pieces and would have it deleted.
        if (gone.empty() || !std::ranges::all_of(gone, isBack)) continue;
        back.insert(back.end(), gone.begin(), gone.end());
        all().DeleteObjectById(id);
    }
    return back;
}

// The sheet is as large as it was before the clouds came: rather a text across one of them than one beyond its edge.
void placeOnSheet(const std::vector<int>& marks, const drView_s& view) {
    const drSheet_s sheet = sheetOf(*state().current);
    // The sheet in coordinates counted from the origin of the view, as the texts are.
    const Rect_s paper{-view.origin.x, -view.origin.y, sheet.width - view.origin.x, sheet.height - view.origin.y};
    const auto isOnSheet = [&paper](int mark) {
        return std::ranges::all_of(textsOf(mark), [&paper](const Rect_s& text) { return paper.Holds(text); });
    };
    const auto areKept = [&](const std::vector<int>& some) {
        // A trial: Keep is called just if all of these marks end up on the sheet.
        model::store::SavePoint_c start(state().current->store.Journal());
        placeAnew(some, view.world);
        const bool areOnSheet = std::ranges::all_of(some, isOnSheet);
        if (areOnSheet) start.Keep();
        return areOnSheet;
    };
    // First all together; if that fails, one by one, so that a mark without room doesn't hold back
    // the others.
    if (areKept(marks)) return;
    for (const int mark : marks) areKept({mark});
}

}  // namespace

bool isPlaceSign(int graphic) { return !noteAt(graphic, goneName).empty(); }

void notePlaces(const drView_s& view) { note(view, standingIn(view)); }

// A part that settings have hidden is still in its place. If its piece stayed in the note, moving
// the hidden part later would look to signPlaces as if it had left the plan.
void forgetHiddenPlaces(const drView_s& view) {
    Standing_s noted = notedFor(view);
    std::erase_if(noted.pieces, [&view](const Piece_s& was) {
        drPart_s drawn;
        // The object is looked up first because pieceOf needs it in the model.
        return model().Find(was.object) && !all().ReadPartRecord(was.object, view.world, drawn) &&
               isAsItWas(was, pieceOf(view, was.object));
    });
    note(view, noted);
}

void signPlaces(const drView_s& view, const std::set<int>& knownParts) {
    // Has to be read before note overwrites it below.
    Standing_s before = notedFor(view);
    const Standing_s now = standingIn(view);
    Present_t present;
    // Pointers into now.pieces, which must not change while present is in use.
    for (const Piece_s& piece : now.pieces) present[piece.object] = &piece;
    const bool isOtherGrid = !areSameLines(before, now);
    // With other axes the old coordinates mean something else, and nothing can be carried over.
    if (isOtherGrid && before.axes == now.axes) {
        const GridNow_c grid(before.pieces, present);
        moveClouds(grid, view.world);
        for (Piece_s& piece : before.pieces) {
            const auto is = present.find(piece.object);
            // What still stands takes its present place and so doesn't count as moved. The rest
            // goes where the grid would have taken it, to be compared with what stands there now.
            piece = is == present.end() ? grid.Place(piece) : *is->second;
        }
    }
    if (!view.part_id && view.placement & DR_VIEW_OWN_SIZE)  // it may have been larger
        std::erase_if(before.pieces, [&view](const Piece_s& was) { return !geometry::Extrema_c(view.box).Overlaps(was.box); });
    note(view, now);
    const std::vector<Piece_s> back = dropSignsOver(now.pieces, view.world);
    // Comes after the note and the dropping of clouds: with highlighting turned off both still
    // happen, and turning it on later starts from the present state.
    if (before.axes.empty() || before.axes != now.axes || isTurnedOff("QZ_HIGHLIGHT_ASSOCIATIVE_DIMENSION_CHANGES")) return;
    Present_t former;
    for (const Piece_s& piece : before.pieces) former[piece.object] = &piece;
    // A piece that stood at this place before, beside the lost one, is no successor: it has to be
    // new or to have come from elsewhere.
    const auto hasSuccessor = [&](const Piece_s& was) {
        return std::ranges::any_of(now.pieces, [&](const Piece_s& piece) {
            const auto itself = former.find(piece.object);
            return areAtOnePlace(was, piece) && (itself == former.end() || !areAtOnePlace(was, *itself->second));
        });
    };
    const auto isStillOfObject = [&](int object) {  // settings may have hidden it
        // A bolt is judged by its holes: if they are no longer among the pieces, they have gone
        // even though the bolt exists.
        if (!model().Find(object) || model().Get<db_bolt_s>(object)) return false;
        return !model().Get<db_part_s>(object) ||
               state().modelLibrary->GetAssemblyOf(object) == state().modelLibrary->GetAssemblyOf(view.part_id);
    };
    // With another grid, objects that exist but are no longer drawn may have slipped out of the
    // depth of the view; beyondDepth picks those.
    std::set<int> vanished;
    for (const Piece_s& was : !isOtherGrid ? std::vector<Piece_s>() : before.pieces)
        if (drPart_s drawn; model().Find(was.object) && !all().ReadPartRecord(was.object, view.world, drawn)) vanished.insert(was.object);
    const std::set<int> beyond = beyondDepth(view, vanished);
    const auto hasLeftPlan = [&](const Piece_s& was) {
        if (!model().Find(was.object)) return true;
        if (isOtherGrid) return beyond.contains(was.object);  // the rest went with the grid
        const auto known = present.find(was.object);
        const Piece_s is = known == present.end() ? pieceOf(view, was.object) : *known->second;
        // Not drawn but unmoved means that it was hidden, not that it left.
        if (drPart_s drawn; !all().ReadPartRecord(was.object, view.world, drawn)) return !isAsItWas(was, is);
        if (areAtOnePlace(was, is) || isToldByFigure(was.object, view.world)) return false;
        // This test also flags the mark of a part that is still drawn but stands elsewhere.
        signMark(was.object, view.world);
        return true;
    };
    std::vector<Piece_s> gone;
    for (const Piece_s& was : before.pieces) {
        const bool hasLeft = view.part_id ? !present.contains(was.object) && !isStillOfObject(was.object) : hasLeftPlan(was);
        // What went beyond the depth gets its cloud where it is now, since the grid has moved its
        // old place as well.
        if (hasLeft && !hasSuccessor(was)) gone.push_back(beyond.contains(was.object) ? pieceOf(view, was.object) : was);
    }
    // Holds nothing but the new clouds, so that the marks can be tested against them below.
    PlanRoom_c clouds(view, std::vector<int>());
    for (const std::vector<Piece_s>& cloud : inClouds(gone, view.scale)) clouds.AddPicture(addCloud(view, cloud));
    for (const Piece_s& piece : now.pieces) {
        const auto wasThere = [&piece](const Piece_s& was) { return areAtOnePlace(was, piece); };
        // If part 4711 was deleted and 4712 made in its place, the old one has a successor and
        // gets no cloud, and the new one isn't flagged as new.
        const auto isInPlace = [&](const Piece_s& was) { return !model().Find(was.object) && wasThere(was); };
        const bool isNew = model().Get<db_part_s>(piece.object) && !knownParts.contains(piece.object);
        const bool isKnown = std::ranges::any_of(before.pieces, isInPlace) || std::ranges::any_of(back, wasThere);
        if (isNew && !isKnown && !isToldByFigure(piece.object, view.world)) signMark(piece.object, view.world);
    }
    std::vector<int> crossed;
    // Texts are made smaller by 0.5 for this test, so one that merely touches a cloud stays.
    // Without a new cloud no marks are examined.
    for (const int id : gone.empty() ? std::set<int>() : freeMarks(view))
        if (!std::ranges::all_of(textsOf(id), [&clouds](const Rect_s& text) { return clouds.IsFree(text.Grown(-0.5)); }))
            crossed.push_back(id);
    placeOnSheet(crossed, view);
}

// Goes through all graphics, not those of one view, and counts the ones that could be deleted.
int removePlaceSigns() {
    int removed = 0;
    for (const int id : all().GetObjectIds(GR_O_GRAPHIC_OBJECT))
        if (isPlaceSign(id)) removed += all().DeleteObjectById(id) ? 1 : 0;
    return removed;
}

}  // namespace drawings
