/*
 * Remembers in an attribute which place a component's objects have among those of their type and
 * from which part a piece was divided, and makes the pieces whole again. MarkPieces writes a mark
 * when a part is divided, and FollowFrame converts its box when the component's frame changes.
 * JoinPieces reads the marks, leaves to the user what was moved away, joins the rest and reduces
 * the marks to plain places. InOrder and ChildrenInOrder then sort by these places. The first
 * frame of a changed component stays in formerFrames until TakeFormerFrame or ForgetFrames removes
 * it.
 */
#include "corpa/objects/pieces.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <map>
#include <ranges>
#include <tuple>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

// The first frame noted stays when inputs change several times, because the objects still lie
// where that first one put them.
std::map<int, geoTransformation_t> formerFrames;  // of components that have been given other inputs

// A record that isn't a component gets a default transformation.
geoTransformation_t frameOf(const store::Record_s& component) {
    const auto* fields = dynamic_cast<const db_component_fields_s*>(&component);
    return fields ? SystemThrough(fields->frame.data()) : geoTransformation_t();
}

// The box is square to the component's axes, not the global ones, so it can be compared with the
// box kept in a mark.
geometry::Extrema_c boxIn(int id, int component) {
    const geoMatrix4x3_t toLocal = frameOf(*find(component)->record).toLocal;
    geometry::Extrema_c box;
    for (const Vector_c& p : HullOf(id)) box.Add(geometry::TransformPoint(toLocal, p));
    return box;
}

// ---- Marks: a place among the objects of its type, -1: as its identifier tells. Of a piece also which part it was divided from, and the
// box of that part in the component's frame.

using Mark_t = std::vector<int>;
// Place, part and the two corners of the box: 1 + 1 + 3 + 3 numbers. This length alone tells the
// mark of a piece from a plain place, which has one number.
constexpr size_t sizeOfPieceMark = 8;

// Gives an empty mark when the object, the attribute or a text in it is missing, and also when the
// text holds anything but numbers.
Mark_t markOf(int id) {
    const store::Object_s* row = find(id);
    const store::Value_t* value = row ? row->Attribute(runAttribute) : nullptr;
    const std::string* text = value ? std::get_if<std::string>(value) : nullptr;
    Mark_t mark;
    char* end = nullptr;
    for (const char* at = text ? text->c_str() : ""; *at; at = end) {
        const long number = std::strtol(at, &end, 10);
        // No number was read, so `end` hasn't advanced and the loop would stay here for good. The
        // blanks between numbers need no care, as strtol skips them.
        if (end == at) return {};
        mark.push_back(int(number));
    }
    return mark;
}

void setMark(int id, const Mark_t& mark) {
    std::string text;
    for (const int number : mark) text += (text.empty() ? "" : " ") + std::to_string(number);
    // An empty mark is passed on as no value at all, not as an empty text.
    db().SetAttribute(id, runAttribute, text.empty() ? std::nullopt : std::optional<store::Value_t>(text));
}

// Needs the full mark of a piece: the corners start at its third and sixth number.
geometry::Extrema_c boxOfPart(const Mark_t& piece) {
    const auto corner = [&](size_t i) { return Vector_c{double(piece[i]), double(piece[i + 1]), double(piece[i + 2])}; };
    return {corner(2), corner(5)};
}

// Coordinates are rounded to whole numbers, 2999.6 to 3000, so that pieces of one part carry equal
// numbers and JoinPieces can group them by comparing marks.
Mark_t markOfPiece(int place, int part, const geometry::Extrema_c& box) {
    Mark_t mark{place, part};
    for (const Vector_c& p : {box.min, box.max})
        for (const double value : {p.x, p.y, p.z}) mark.push_back(int(std::lround(value)));
    return mark;
}

Ids_t partsInOrder(int component) {
    Ids_t parts = ChildrenInOrder(component);
    std::erase_if(parts, [](int id) { return typeOf(id) != DB_PART; });
    return parts;
}

// Counts the parts that come before this one. With A, two pieces of B, and then C, the place of C
// is 2, because the second piece finds B already in `divided`.
int placeOf(int part, int component) {  // a part that was divided counts once
    std::unordered_set<int> divided;
    int place = 0;
    for (const int id : partsInOrder(component)) {
        if (id == part) break;
        const Mark_t mark = markOf(id);
        if (mark.size() != sizeOfPieceMark || divided.insert(mark[1]).second) ++place;
    }
    return place;
}

// A connector without parts joins nothing, and all_of would say yes to an empty list, hence the
// first test.
bool joinsOnly(int connector, int a, int b) {
    const Ids_t parts = Model_i::Get()->GetConnection(connector).parts;
    return !parts.empty() && std::ranges::all_of(parts, [&](int part) { return part == a || part == b; });
}

// Compares what `user` would be after its redirection with the objects of that type already on
// `other`, so that handing it over doesn't leave two alike.
bool hasSameOn(int other, int user, int part) {
    const std::shared_ptr<store::Record_s> moved = Redirected(*find(user)->record, part, other);
    return std::ranges::any_of(db().Referrers(other, moved->type),
                               [&](int each) { return each != user && SameBody(*find(each)->record, *moved); });
}

// What is on a piece of a plate or bent part, to the whole. What both have, such as a cut, and what joins them goes with the piece.
void handOver(int piece, int whole) {
    for (const int user : db().Referrers(piece)) {
        const store::Object_s* row = find(user);
        if (!row) continue;  // an assembly that has been left empty
        // The assembly and the analysis part of a piece are its own. A part that refers to it is
        // handed over only if its `part` field names the piece.
        const bool isItsOwn =
            isPart(row->type) ? read<db_part_s>(user)->part != piece : row->type == DB_ASSEMBLY || row->type == DB_ANALYSIS_PART;
        if (isItsOwn || (has(db().Referrers(whole), user) && joinsOnly(user, piece, whole))) continue;
        if (!hasSameOn(whole, user, piece)) Redirect(user, piece, whole);
    }
}

// Planes by which the user has ended one piece would cut the whole where the other piece has been.
void dropPlanesBetween(int one, int other) {
    // Both directions, as either piece may have been ended towards the other.
    for (const auto& [part, beyond] : {std::pair(one, other), std::pair(other, one)}) {
        Vector_c middle;
        const std::vector<Vector_c> hull = HullOf(beyond);
        for (const Vector_c& p : hull) middle += p / double(hull.size());
        for (const int type : {DB_FITTING, DB_CUT})
            for (const int id : db().Referrers(part, type)) {
                const auto& p = read<db_cut_s>(id)->p;
                const Vector_c away = geometry::Cross(p[1] - p[0], p[2] - p[0]);
                // Only planes without a father go, and only if the middle of the other piece lies
                // on the side the normal points to. With a plane at x = 0, a normal along +x and a
                // middle at x = 500 the product is positive and the plane is erased. One that the
                // other piece has as well is kept.
                if (!find(id)->father && geometry::Dot(middle - p[0], away) > 0 && !hasSameOn(beyond, id, part)) Erase(id);
            }
    }
}

// Measured between the points that define the parts, not between their surfaces. Bars that were
// divided at one point have a gap of 0.
double gapBetween(int one, int other) {
    const auto corners = [](int id) {
        const db_part_s& part = *read<db_part_s>(id);
        return part.contour.empty() ? std::vector<Vector_c>{pointAt(part.start), pointAt(part.end)} : pointsOf(part.contour);
    };
    double gap = std::numeric_limits<double>::max();
    for (const Vector_c& p : corners(one))
        for (const Vector_c& q : corners(other)) gap = std::min(gap, geometry::Distance(p, q));
    return gap;
}

struct Piece_s {
    int id, beside;  // the one that it is joined to
};

// Grows from the first piece, adding the one nearest to those already found. For bars at 0-1000,
// 2000-3000 and 1000-2000 the third comes next, beside the first, and then the second beside the
// third. The list must not be empty.
std::vector<Piece_s> byNearness(Ids_t pieces) {  // from the first one on
    std::vector<Piece_s> found{{pieces.front(), 0}};
    pieces.erase(pieces.begin());
    while (!pieces.empty()) {
        // Tuples compare the gap first and then the identifiers, so equal gaps give the same order
        // each time.
        std::tuple<double, int, int> nearest{std::numeric_limits<double>::max(), pieces.front(), found.front().id};
        for (const Piece_s& one : found)
            for (const int id : pieces) nearest = std::min(nearest, {gapBetween(one.id, id), id, one.id});
        const auto [gap, id, beside] = nearest;
        found.push_back({id, beside});
        std::erase(pieces, id);
    }
    return found;
}

// A piece that was moved away is a part of the user's from now on, with what is on it alone.
void leaveToUser(int piece) {
    const int component = find(piece)->father;
    Ids_t own{piece};
    for (const int user : db().Referrers(piece)) {
        // What also refers to another part stays behind, as it isn't on this piece alone.
        const auto isOtherPart = [&](int id) { return id != piece && isPart(typeOf(id)); };
        if (!IsComponentType(typeOf(user)) && std::ranges::none_of(store::ReferencesOf(*find(user)->record), isOtherPart))
            own.push_back(user);
    }
    // The points go along with the objects they define, but only those that belong to the same
    // component.
    for (const int id : own) {
        Ids_t all = store::ReferencesOf(*find(id)->record);
        std::erase_if(all, [](int point) { return typeOf(point) != DB_POINT; });
        all.push_back(id);
        for (const int one : all)
            if (find(one)->father == component) {
                SetFather(one, 0);
                setMark(one, {});
            }
    }
}

// Those that the user has moved away from where their part was. All of them: it was moved as a whole, or its component has another frame.
Ids_t takeAway(Ids_t& pieces, geometry::Extrema_c whole, int component) {
    // How far beyond the box of the former part a piece may lie and still count as being there.
    // Touching the enlarged box is enough.
    constexpr double most = 100;
    whole.Grow(most);
    Ids_t there, away;
    // The pieces are also tried with their boxes mirrored at the plane z = 0 of the component,
    // where z from 10 to 30 becomes -30 to -10. The mirrored reading wins only if it finds more
    // pieces in place.
    for (const bool isMirrored : {false, true}) {
        Ids_t inside, outside;
        for (const int id : pieces) {
            geometry::Extrema_c box = boxIn(id, component);
            if (isMirrored) box = {{box.min.x, box.min.y, -box.max.z}, {box.max.x, box.max.y, -box.min.z}};
            (box.Overlaps(whole) ? inside : outside).push_back(id);
        }
        if (inside.size() > there.size()) {
            there = inside;
            away = outside;
        }
    }
    // If neither reading finds one in place, `pieces` stays as it was and nothing counts as moved
    // away.
    if (!there.empty()) pieces = there;
    return away;
}

}  // namespace

geoTransformation_t FrameOf(int component) { return frameOf(*find(component)->record); }

// Taking the frame removes it, so a second call gets the present one.
geoTransformation_t TakeFormerFrame(int component) {
    const auto former = formerFrames.extract(component);
    return former ? former.mapped() : FrameOf(component);
}

void ForgetFrames() { formerFrames.clear(); }

void SetFather(int id, int father) {
    store::HeaderChange_s change;
    change.father = father;
    db().SetHeader(id, change);
}

Ids_t ChildrenInOrder(int component) { return InOrder(db().Children(component)); }

// Without any placed object the list comes back untouched, otherwise it is grouped by type.
Ids_t InOrder(const Ids_t& objects) {
    std::map<int, Ids_t> lines;  // by type
    std::vector<std::pair<int, int>> placed;
    for (const int id : objects)
        if (const Mark_t mark = markOf(id); !mark.empty() && mark[0] >= 0)
            placed.emplace_back(mark[0], id);
        else
            lines[typeOf(id)].push_back(id);
    if (placed.empty()) return objects;
    // Insertion goes from low to high places, so that a later one doesn't shift those already set.
    // With X and Y unplaced, A at 0 and B at 2, the line becomes A, X, Y and then A, X, B, Y. A
    // place beyond the end means the end.
    std::ranges::sort(placed);
    for (const auto& [place, id] : placed) {
        Ids_t& line = lines[typeOf(id)];
        line.insert(line.begin() + std::min<std::ptrdiff_t>(place, std::ssize(line)), id);
    }
    Ids_t all;
    for (const auto& [type, line] : lines) all.insert(all.end(), line.begin(), line.end());
    return all;
}

// Replaces the whole mark, so a piece would lose what it knows of its part.
void KeepOrder(const Ids_t& line) {
    for (size_t i = 0; i < line.size(); ++i) setMark(line[i], {int(i)});
}

void SetPlaceInRun(int id, int place) { setMark(id, {place}); }

int WholeOf(int piece) {
    const Mark_t mark = markOf(piece);
    return mark.size() == sizeOfPieceMark ? mark[1] : 0;
}

// Before a run, which knows nothing of pieces and would take along what the user has set on them
void JoinPieces(int component) {
    std::map<Mark_t, Ids_t> divided;  // by their marks without a place
    std::map<int, int> places;
    for (const int id : db().Children(component)) {
        if (IsComponentType(typeOf(id))) JoinPieces(id);
        const Mark_t mark = isPart(typeOf(id)) ? markOf(id) : Mark_t();
        if (mark.size() != sizeOfPieceMark) continue;
        Mark_t part = mark;
        // The pieces of one part differ in their place, which would keep them in separate groups.
        part[0] = 0;
        divided[part].push_back(id);
        places[id] = mark[0];
        setMark(id, mark[0] < 0 ? Mark_t() : Mark_t{mark[0]});
    }
    bool isOther = false;  // than the first one, whose identifier tells the place of the whole
    for (auto& [part, pieces] : divided) {
        std::erase_if(pieces, [](int id) { return !find(id); });  // joined with their twins
        if (pieces.empty()) continue;
        for (const int id : takeAway(pieces, boxOfPart(part), component)) leaveToUser(id);
        // From the last found back to the second: the piece that one is joined to was found
        // earlier and so still exists. The first is the whole that remains.
        for (const auto& [id, beside] : byNearness(pieces) | std::views::drop(1) | std::views::reverse) {
            if (!find(id) || Model_i::Get()->Combine(beside, id)) continue;
            // Listed before handOver, which may redirect them to the whole. The planes go before
            // it too, while both pieces still have their own.
            const Ids_t bars = db().Referrers(id, DB_REBAR);
            dropPlanesBetween(beside, id);
            handOver(id, beside);
            JoinDividedBars(beside, bars);
            Erase(id);
        }
        // A place of -1 belongs to the piece that kept the identifier of the part. If another one
        // survives, its identifier tells a wrong place, and all parts get explicit ones below.
        isOther |= places[pieces.front()] >= 0;
    }
    if (isOther) KeepOrder(partsInOrder(component));
}

// Dividing a piece again keeps the part and box of the first division, so all pieces end up in one
// group.
void MarkPieces(int one, int other) {
    const int component = find(one)->father;
    const Mark_t before = markOf(one);
    Mark_t mark = before;
    if (before.size() != sizeOfPieceMark) {
        geometry::Extrema_c whole = boxIn(one, component);
        whole.Add(boxIn(other, component));
        mark = markOfPiece(before.empty() ? -1 : before[0], one, whole);
    }
    setMark(one, mark);
    // The first one may go on relying on its identifier, but that of the other says nothing of the
    // order. If the first is the third part, the other gets place 2.
    if (mark[0] < 0) mark[0] = placeOf(one, component);
    setMark(other, mark);
}

void FollowFrame(const store::Record_s& before) {
    const geoTransformation_t from = frameOf(before), to = frameOf(*find(before.id)->record);
    if (from.toLocal == to.toLocal) return;
    formerFrames.try_emplace(before.id, from);
    // From the old local coordinates through the global ones to the new local ones. Without this
    // the pieces, which haven't moved, would seem to lie away from their part.
    const geoMatrix4x3_t change = geometry::After(to.toLocal, from.toGlobal);
    for (const int id : db().Children(before.id))
        if (const Mark_t mark = markOf(id); mark.size() == sizeOfPieceMark)
            setMark(id, markOfPiece(mark[0], mark[1], geometry::TransformBox(change, boxOfPart(mark))));
}

}  // namespace model::objects
