#include "corpa/objects/runs.h"

#include <algorithm>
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
#include "corpa/objects/rules.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"

namespace model::objects {

namespace {

struct Aside_s {
    int id = 0;
    std::shared_ptr<const store::Record_s> record;
};

struct Run_s {
    int component, phase;  // the current one when it began
};
std::vector<Run_s> running;
std::map<int, std::deque<Aside_s>> aside;  // component → its objects in order
std::map<int, std::deque<Aside_s>> used;   // those that have a successor
std::unordered_set<int> taken;

void setFather(int id, int father) {
    store::HeaderChange_s change;
    change.father = father;
    db().SetHeader(id, change);
}

// What it was before the run began, when that has made it already
std::shared_ptr<const store::Record_s> takeBack(int id, int component) {
    std::deque<Aside_s>& successors = used[component];
    const auto found = std::ranges::find(successors, id, &Aside_s::id);
    if (found == successors.end()) return find(id)->record;
    const std::shared_ptr<const store::Record_s> before = found->record;
    successors.erase(found);
    return before;
}

void collect(const Ids_t& ids, int component) {
    const std::deque<Aside_s> withoutSuccessor = std::exchange(aside[component], {});  // of those who built it anew around this one
    for (const int id : ids) {
        const store::Object_s* row = find(id);
        if (!row || row->type == DB_ASSEMBLY) continue;  // its part finds it again
        if (IsComponentType(row->type)) collect(db().Children(id), id);
        row = find(id);
        aside[component].push_back({id, takeBack(id, component)});
        const std::shared_ptr<store::Record_s> blank = row->record->Blank().Clone();
        blank->type = row->type;
        blank->id = id;
        db().Update(*blank);
        setFather(id, 0);
    }
    std::ranges::copy(withoutSuccessor, std::back_inserter(aside[component]));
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
    const int component = find(piece)->father;
    for (const int user : db().Referrers(piece)) {
        const store::Object_s* row = find(user);
        if (!row) continue;  // an assembly that has been left empty
        const bool isItsOwn =
            isPart(row->type) ? read<db_part_s>(user)->part != piece : row->type == DB_ASSEMBLY || row->type == DB_ANALYSIS_PART;
        if (isItsOwn || row->father == component || (has(db().Referrers(whole), user) && joinsOnly(user, piece, whole))) continue;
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

// The first one and those that still lie against it or in line with it. The others stay in the list.
std::vector<Piece_s> takeTogether(Ids_t& pieces) {
    constexpr double most = 100;
    constexpr int gapInLine = 2;
    std::vector<Piece_s> found{{pieces.front(), 0}};
    pieces.erase(pieces.begin());
    for (;;) {
        std::tuple<double, int, int> nearest{std::numeric_limits<double>::max(), 0, 0};
        for (const Piece_s& one : found)
            for (const int id : pieces)
                if (const double gap = gapBetween(one.id, id); gap < most || Model_i::Get()->CheckCombine(one.id, id) <= gapInLine)
                    nearest = std::min(nearest, {gap, id, one.id});
        const auto [gap, id, beside] = nearest;
        if (!id) return found;
        found.push_back({id, beside});
        std::erase(pieces, id);
    }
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
            if (find(one)->father == component) setFather(one, 0);
    }
}

std::string markOfPieces(int id) {
    const store::Object_s* row = find(id);
    const store::Value_t* mark = row ? row->Attribute(pieceAttribute) : nullptr;
    const std::string* text = mark ? std::get_if<std::string>(mark) : nullptr;
    return text ? *text : std::string();
}

// Before a run, which knows nothing of pieces and would take along what the user has set on them
void joinPieces(int component) {
    std::map<std::string, Ids_t> divided;
    for (const int id : db().Children(component)) {
        if (IsComponentType(typeOf(id))) joinPieces(id);
        const std::string mark = isPart(typeOf(id)) ? markOfPieces(id) : std::string();
        if (mark.empty()) continue;
        divided[mark].push_back(id);
        db().SetAttribute(id, pieceAttribute, {});  // in this run another part may take its place
    }
    for (auto& [mark, pieces] : divided) {
        std::erase_if(pieces, [](int id) { return !find(id); });  // joined with their twins
        if (pieces.empty()) continue;
        for (const auto& [id, beside] : takeTogether(pieces) | std::views::drop(1) | std::views::reverse) {
            if (!find(id) || Model_i::Get()->Combine(beside, id)) continue;
            dropPlanesBetween(beside, id);
            handOver(id, beside);
        }
        for (const int id : pieces)
            if (find(id)) leaveToUser(id);
    }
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
    if (!before || !now || before->phase == now->phase) return;
    const std::shared_ptr<store::Record_s> kept = row->record->Clone();
    dynamic_cast<db_object_s&>(*kept).phase = before->phase;
    db().Update(*kept);
}

}  // namespace

void MarkPieces(int one, int other) {
    const std::string before = markOfPieces(one);
    for (const int id : {one, other}) db().SetAttribute(id, pieceAttribute, before.empty() ? find(one)->guid.Text() : before);
}

int RunningComponent() { return running.empty() ? 0 : running.back().component; }
void BeginRun(int component) { running.push_back({component, Model_i::Get()->GetCurrentPhase()}); }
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
    collect(db().Children(component), component);
}

bool IsAside(int id) {
    return std::ranges::any_of(aside, [&](const auto& one) { return std::ranges::find(one.second, id, &Aside_s::id) != one.second.end(); });
}

void DropRest(int component) {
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
    for (auto* notes : {&aside, &used})
        if (const auto node = notes->extract(component))
            for (const Aside_s& one : node.mapped())
                if (IsComponentType(one.record->type)) ForgetRun(one.id);
}

}  // namespace model::objects
