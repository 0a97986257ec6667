#include "corpa/objects/runs.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <deque>
#include <limits>
#include <map>
#include <ranges>
#include <tuple>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

struct Look_s {               // what tells a plate from its neighbour
    geometry::Extrema_c box;  // in the frame of the component
    std::string profile;
};

struct Aside_s {
    int id = 0;
    std::shared_ptr<const store::Record_s> record;
    Look_s look;
};

struct Run_s {
    int component, phase;  // the current one when it began
};
std::vector<Run_s> running;
using Notes_t = std::map<int, std::deque<Aside_s>>;  // component → its objects in order
Notes_t aside;
Notes_t used;                  // those that have a successor
std::map<int, Notes_t> given;  // component → what the run around its own had set aside, of it and of those in it
std::unordered_set<int> taken;

void setFather(int id, int father) {
    store::HeaderChange_s change;
    change.father = father;
    db().SetHeader(id, change);
}

geoTransformation_t frameOf(const store::Record_s& component) {
    const auto* fields = dynamic_cast<const db_component_fields_s*>(&component);
    return fields ? SystemThrough(fields->frame.data()) : geoTransformation_t();
}

geometry::Extrema_c boxOf(int id, int component) {
    const geoMatrix4x3_t toLocal = frameOf(*find(component)->record).toLocal;
    geometry::Extrema_c box;
    for (const Vector_c& p : HullOf(id)) box.Add(geometry::TransformPoint(toLocal, p));
    return box;
}

Look_s lookOf(int id, int component) {
    const db_part_s* part = read<db_part_s>(id);
    return {boxOf(id, component), part ? part->profile : std::string()};
}

// ---- Marks: a place among the objects of its type, -1: as its identifier tells. Of a piece also which part it was divided from, and the
// box of that part in the component's frame.

using Mark_t = std::vector<int>;
constexpr size_t sizeOfPieceMark = 8;

Mark_t markOf(int id) {
    const store::Object_s* row = find(id);
    const store::Value_t* value = row ? row->Attribute(runAttribute) : nullptr;
    const std::string* text = value ? std::get_if<std::string>(value) : nullptr;
    Mark_t mark;
    char* end = nullptr;
    for (const char* at = text ? text->c_str() : ""; *at; at = end) {
        const long number = std::strtol(at, &end, 10);
        if (end == at) return {};
        mark.push_back(int(number));
    }
    return mark;
}

void setMark(int id, const Mark_t& mark) {
    std::string text;
    for (const int number : mark) text += (text.empty() ? "" : " ") + std::to_string(number);
    db().SetAttribute(id, runAttribute, text.empty() ? std::nullopt : std::optional<store::Value_t>(text));
}

geometry::Extrema_c boxIn(const Mark_t& piece) {
    const auto corner = [&](size_t i) { return Vector_c{double(piece[i]), double(piece[i + 1]), double(piece[i + 2])}; };
    return {corner(2), corner(5)};
}

Mark_t markOfPiece(int place, int part, const geometry::Extrema_c& box) {
    Mark_t mark{place, part};
    for (const Vector_c& p : {box.min, box.max})
        for (const double value : {p.x, p.y, p.z}) mark.push_back(int(std::lround(value)));
    return mark;
}

// As the component makes them: those with a place stand there, the others follow each other by their identifiers.
Ids_t childrenInOrder(int component) {
    const Ids_t children = db().Children(component);
    std::map<int, Ids_t> lines;  // by type
    std::vector<std::pair<int, int>> placed;
    for (const int id : children)
        if (const Mark_t mark = markOf(id); !mark.empty() && mark[0] >= 0)
            placed.emplace_back(mark[0], id);
        else
            lines[typeOf(id)].push_back(id);
    if (placed.empty()) return children;
    std::ranges::sort(placed);
    for (const auto& [place, id] : placed) {
        Ids_t& line = lines[typeOf(id)];
        line.insert(line.begin() + std::min<std::ptrdiff_t>(place, std::ssize(line)), id);
    }
    Ids_t all;
    for (const auto& [type, line] : lines) all.insert(all.end(), line.begin(), line.end());
    return all;
}

Ids_t partsInOrder(int component) {
    Ids_t parts = childrenInOrder(component);
    std::erase_if(parts, [](int id) { return typeOf(id) != DB_PART; });
    return parts;
}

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

void keepOrder(const Ids_t& line) {
    for (size_t i = 0; i < line.size(); ++i) setMark(line[i], {int(i)});
}

// As it was before the run began, when that has made it already
Aside_s takeBack(int id, int component) {
    std::deque<Aside_s>& successors = used[component];
    const auto found = std::ranges::find(successors, id, &Aside_s::id);
    if (found == successors.end()) return {id, find(id)->record, typeOf(id) == DB_POINT ? Look_s() : lookOf(id, component)};
    Aside_s before = std::move(*found);
    successors.erase(found);
    return before;
}

void collect(int component) {
    const std::deque<Aside_s> withoutSuccessor = std::exchange(aside[component], {});  // of those who built it anew around this one
    std::deque<Aside_s>& objects = aside[component];
    for (const int id : childrenInOrder(component))
        if (typeOf(id) != DB_ASSEMBLY) objects.push_back(takeBack(id, component));  // its part finds it again
    for (const Aside_s& one : objects) {
        if (IsComponentType(one.record->type)) collect(one.id);
        const std::shared_ptr<store::Record_s> blank = one.record->Blank().Clone();
        blank->type = one.record->type;
        blank->id = one.id;
        db().Update(*blank);
        setFather(one.id, 0);
    }
    std::ranges::copy(withoutSuccessor, std::back_inserter(objects));
}

void noteGiven(int component, Notes_t& notes) {
    const auto found = aside.find(component);
    if (found == aside.end() || found->second.empty()) return;
    notes[component] = found->second;
    for (const Aside_s& one : found->second)
        if (IsComponentType(one.record->type)) noteGiven(one.id, notes);
}

void forget(int component) {
    given.erase(component);
    for (Notes_t* notes : {&aside, &used})
        if (const auto node = notes->extract(component))
            for (const Aside_s& one : node.mapped())
                if (IsComponentType(one.record->type)) forget(one.id);
}

bool joinsOnly(int connector, int a, int b) {
    const Ids_t parts = Model_i::Get()->GetConnection(connector).parts;
    return !parts.empty() && std::ranges::all_of(parts, [&](int part) { return part == a || part == b; });
}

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
        const bool isItsOwn =
            isPart(row->type) ? read<db_part_s>(user)->part != piece : row->type == DB_ASSEMBLY || row->type == DB_ANALYSIS_PART;
        if (isItsOwn || (has(db().Referrers(whole), user) && joinsOnly(user, piece, whole))) continue;
        if (!hasSameOn(whole, user, piece)) Redirect(user, piece, whole);
    }
}

// Planes by which the user has ended one piece would cut the whole where the other piece has been.
void dropPlanesBetween(int one, int other) {
    for (const auto& [part, beyond] : {std::pair(one, other), std::pair(other, one)}) {
        Vector_c middle;
        const std::vector<Vector_c> hull = HullOf(beyond);
        for (const Vector_c& p : hull) middle += p / double(hull.size());
        for (const int type : {DB_FITTING, DB_CUT})
            for (const int id : db().Referrers(part, type)) {
                const auto& p = read<db_cut_s>(id)->p;
                const Vector_c away = geometry::Cross(p[1] - p[0], p[2] - p[0]);
                if (!find(id)->father && geometry::Dot(middle - p[0], away) > 0 && !hasSameOn(beyond, id, part)) Erase(id);
            }
    }
}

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

std::vector<Piece_s> byNearness(Ids_t pieces) {  // from the first one on
    std::vector<Piece_s> found{{pieces.front(), 0}};
    pieces.erase(pieces.begin());
    while (!pieces.empty()) {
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
        const auto isOtherPart = [&](int id) { return id != piece && isPart(typeOf(id)); };
        if (!IsComponentType(typeOf(user)) && std::ranges::none_of(store::ReferencesOf(*find(user)->record), isOtherPart))
            own.push_back(user);
    }
    for (const int id : own) {
        Ids_t all = store::ReferencesOf(*find(id)->record);
        std::erase_if(all, [](int point) { return typeOf(point) != DB_POINT; });
        all.push_back(id);
        for (const int one : all)
            if (find(one)->father == component) setFather(one, 0), setMark(one, {});
    }
}

// Those that the user has moved away from where their part was. All of them: it was moved as a whole, or its component has another frame.
Ids_t takeAway(Ids_t& pieces, geometry::Extrema_c whole, int component) {
    constexpr double most = 100;
    whole.Grow(most);
    Ids_t there, away;
    for (const bool isMirrored : {false, true}) {
        Ids_t inside, outside;
        for (const int id : pieces) {
            geometry::Extrema_c box = boxOf(id, component);
            if (isMirrored) box = {{box.min.x, box.min.y, -box.max.z}, {box.max.x, box.max.y, -box.min.z}};
            (box.Overlaps(whole) ? inside : outside).push_back(id);
        }
        if (inside.size() > there.size()) there = inside, away = outside;
    }
    if (!there.empty()) pieces = there;
    return away;
}

// Before a run, which knows nothing of pieces and would take along what the user has set on them
void joinPieces(int component) {
    std::map<Mark_t, Ids_t> divided;  // by their marks without a place
    std::map<int, int> places;
    for (const int id : db().Children(component)) {
        if (IsComponentType(typeOf(id))) joinPieces(id);
        const Mark_t mark = isPart(typeOf(id)) ? markOf(id) : Mark_t();
        if (mark.size() != sizeOfPieceMark) continue;
        Mark_t part = mark;
        part[0] = 0;
        divided[part].push_back(id);
        places[id] = mark[0];
        setMark(id, mark[0] < 0 ? Mark_t() : Mark_t{mark[0]});
    }
    bool isOther = false;  // than the first one, whose identifier tells the place of the whole
    for (auto& [part, pieces] : divided) {
        std::erase_if(pieces, [](int id) { return !find(id); });  // joined with their twins
        if (pieces.empty()) continue;
        for (const int id : takeAway(pieces, boxIn(part), component)) leaveToUser(id);
        for (const auto& [id, beside] : byNearness(pieces) | std::views::drop(1) | std::views::reverse) {
            if (!find(id) || Model_i::Get()->Combine(beside, id)) continue;
            dropPlanesBetween(beside, id);
            handOver(id, beside);
            Erase(id);
        }
        isOther |= places[pieces.front()] >= 0;
    }
    if (isOther) keepOrder(partsInOrder(component));
}

bool isGiven(const db_number_s& number) { return number.number; }
bool isGiven(int number) { return number; }

// The mark stays until the next numbering, as that of a part that the user changes; a weld keeps its number for good.
template <class Record>
void keepNumber(const store::Record_s& old) {
    const auto* before = dynamic_cast<const Record*>(&old);
    const Record* now = before ? read<Record>(old.id) : nullptr;
    if (!now || !isGiven(before->number) || isGiven(now->number)) return;
    Record numbered = *now;
    numbered.number = before->number;
    db().Update(numbered);
}

void keepPhase(const store::Record_s& old) {  // the user may have given it another than the component's
    const auto* before = dynamic_cast<const db_object_s*>(&old);
    const store::Object_s* row = find(old.id);
    const auto* now = row ? dynamic_cast<const db_object_s*>(row->record.get()) : nullptr;
    if (!before || !before->phase || !now || before->phase == now->phase) return;
    const std::shared_ptr<store::Record_s> kept = row->record->Clone();
    dynamic_cast<db_object_s&>(*kept).phase = before->phase;
    db().Update(*kept);
}

}  // namespace

void MarkPieces(int one, int other) {
    const int component = find(one)->father;
    const Mark_t before = markOf(one);
    Mark_t mark = before;
    if (before.size() != sizeOfPieceMark) {
        geometry::Extrema_c whole = boxOf(one, component);
        whole.Add(boxOf(other, component));
        mark = markOfPiece(before.empty() ? -1 : before[0], one, whole);
    }
    setMark(one, mark);
    if (mark[0] < 0) mark[0] = placeOf(one, component);
    setMark(other, mark);
}

void FollowFrame(const store::Record_s& before) {
    const geoTransformation_t from = frameOf(before), to = frameOf(*find(before.id)->record);
    if (from.toLocal == to.toLocal) return;
    const geoMatrix4x3_t change = geometry::After(to.toLocal, from.toGlobal);
    for (const int id : db().Children(before.id))
        if (const Mark_t mark = markOf(id); mark.size() == sizeOfPieceMark)
            setMark(id, markOfPiece(mark[0], mark[1], geometry::TransformBox(change, boxIn(mark))));
}

int RunningComponent() { return running.empty() ? 0 : running.back().component; }
void BeginRun(int component) { running.push_back({component, Model_i::Get()->GetCurrentPhase()}); }
bool IsRunning(int component) { return std::ranges::find(running, component, &Run_s::component) != running.end(); }
void EndRun(int component) {
    const auto at = std::find_if(running.rbegin(), running.rend(), [&](const Run_s& run) { return run.component == component; });
    if (at != running.rend()) running.erase(at.base() - 1, running.end());
}

int PhaseOfNew() {
    const int current = Model_i::Get()->GetCurrentPhase();
    const store::Object_s* row = find(RunningComponent());
    const auto* component = row ? dynamic_cast<const db_object_s*>(row->record.get()) : nullptr;
    return std::max(component && current == running.back().phase ? component->phase : current, 1);
}

int TakeOver(int type) {
    if (Model_i::Get()->GetKeepStatus()) return 0;  // a body that only cuts: it will go again, and its number with it
    const auto found = aside.find(RunningComponent());
    if (found == aside.end()) return 0;
    const auto old = std::ranges::find(found->second, type, [](const Aside_s& one) { return one.record->type; });
    if (old == found->second.end()) return 0;
    const int id = old->id;
    used[found->first].push_back(*old);
    found->second.erase(old);
    taken.insert(id);
    return id;
}

bool IsTakenOver(int id) { return taken.erase(id) > 0; }

int AssemblyBefore(int part) {
    for (const auto& [component, objects] : used)
        for (const Aside_s& one : objects | std::views::reverse)  // mostly the last one is asked for
            if (one.id == part) {
                const auto* old = dynamic_cast<const db_part_s*>(one.record.get());
                return old ? old->assembly : 0;
            }
    return 0;
}

void SetAside(int component) {
    joinPieces(component);
    const Quiet_c quiet;
    if (Notes_t notes; noteGiven(component, notes), !notes.empty()) given[component] = std::move(notes);
    collect(component);
}

bool IsAside(int id) {
    return std::ranges::any_of(aside, [&](const auto& one) { return std::ranges::find(one.second, id, &Aside_s::id) != one.second.end(); });
}

namespace {

double difference(const Look_s& one, const Look_s& other) {
    constexpr double ofProfiles = 200;
    const bool isSomewhere = !one.box.IsEmpty() && !other.box.IsEmpty();
    return (isSomewhere ? geometry::Distance(one.box.min, other.box.min) + geometry::Distance(one.box.max, other.box.max) : 0) +
           (one.profile == other.profile ? 0 : ofProfiles);
}

// For each of the fewer objects the one among the many that it is most like, all in their order. Empty: simply the first ones.
std::vector<size_t> likest(const std::vector<Look_s>& few, const std::vector<Look_s>& many) {
    constexpr size_t most = 1'000'000;
    const size_t left = many.size() - few.size();  // that may be skipped
    if (few.size() * (left + 1) > most) return {};
    std::vector<double> sums(left + 1);  // up to here, by how many were skipped
    std::vector<std::vector<size_t>> skipped(few.size(), std::vector<size_t>(left + 1));
    for (size_t i = 0; i < few.size(); ++i) {
        double least = sums[0];
        for (size_t skip = 0, best = 0; skip <= left; ++skip) {
            if (sums[skip] < least) least = sums[skip], best = skip;
            skipped[i][skip] = best;
            sums[skip] = least + difference(few[i], many[i + skip]);
        }
    }
    size_t skip = size_t(std::ranges::min_element(sums) - sums.begin());
    if (sums[skip] > sums[0] - 1) return {};
    std::vector<size_t> found(few.size());
    for (size_t i = few.size(); i-- > 0; skip = skipped[i][skip]) found[i] = i + skip;
    return found;
}

}  // namespace

std::vector<Ids_t> BetterOrder(int component) {
    if (given.contains(component)) return {};  // its objects aren't its own again until the run around this one has ended
    struct Line_s {
        Ids_t ids;
        std::vector<Look_s> before;
        Ids_t now;
        bool hasLost = false;  // what it has made and deleted again
    };
    std::map<int, Line_s> lines;  // by type
    std::unordered_set<int> known;
    for (const std::deque<Aside_s>* objects : {&used[component], &aside[component]})
        for (const Aside_s& one : *objects) {
            if (one.record->type == DB_POINT) continue;
            Line_s& line = lines[one.record->type];
            line.ids.push_back(one.id);
            line.before.push_back(one.look);
            if (objects == &aside[component]) continue;
            known.insert(one.id);
            if (find(one.id))
                line.now.push_back(one.id);
            else
                line.hasLost = true;
        }
    for (const int id : db().Children(component))
        if (const auto line = lines.find(typeOf(id)); line != lines.end() && !known.contains(id)) line->second.now.push_back(id);

    std::vector<Ids_t> orders;
    for (const auto& [type, line] : lines) {
        const bool hasMore = line.now.size() > line.before.size();
        if (line.hasLost || line.now.size() == line.before.size()) continue;
        std::vector<Look_s> now;
        for (const int id : line.now) now.push_back(lookOf(id, component));
        const std::vector<size_t> places = hasMore ? likest(line.before, now) : likest(now, line.before);
        if (places.empty()) continue;
        Ids_t order(line.now.size());
        for (size_t i = 0; i < places.size(); ++i) (hasMore ? order[places[i]] : order[i]) = line.ids[hasMore ? i : places[i]];
        for (const int id : line.ids) addOnce(order, id);  // the others behind them
        orders.push_back(std::move(order));
    }
    return orders;
}

void PutInOrder(int component, const std::vector<Ids_t>& orders) {
    joinPieces(component);
    for (Ids_t order : orders) {
        const std::shared_ptr<const store::Record_s> like = find(*std::ranges::find_if(order, find))->record;
        for (int& id : order) {
            if (id) continue;
            const std::shared_ptr<store::Record_s> blank = like->Blank().Clone();
            blank->type = like->type;
            if (auto* object = dynamic_cast<db_object_s*>(blank.get())) object->phase = 0;  // the component gives it one
            id = db().Insert(*blank, component);
        }
        keepOrder(order);
    }
}

void DropRest(int component) {
    given.erase(component);
    std::deque<Aside_s> successors = std::exchange(used[component], {});
    std::ranges::stable_partition(successors, isPart, [](const Aside_s& one) { return one.record->type; });  // what joins them comes after
    for (const Aside_s& one : successors) {
        if (IsComponentType(one.record->type)) DropRest(one.id);  // it was built in the same run
        keepNumber<db_part_s>(*one.record);
        keepNumber<db_rebar_s>(*one.record);
        keepNumber<db_weld_s>(*one.record);
        keepPhase(*one.record);
        Resettle(*one.record);
        if (const store::Object_s* now = find(one.id); now && !SameBody(*one.record, *now->record)) MarkUsers(one.id);
    }
    used.erase(component);
    const auto found = aside.find(component);
    if (found == aside.end()) return;
    const std::deque<Aside_s> rest = std::move(found->second);
    aside.erase(found);
    for (const Aside_s& one : rest) {
        if (IsComponentType(one.record->type)) DropRest(one.id);
        Erase(one.id);
        Resettle(*one.record);
    }
}

void ForgetRun(int component) {
    Notes_t before;
    if (auto node = given.extract(component)) before = std::move(node.mapped());
    forget(component);
    aside.merge(before);  // the run around this one will drop them
}

}  // namespace model::objects
