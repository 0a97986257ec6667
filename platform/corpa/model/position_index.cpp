/*
 * Groups the numbered objects of a kind into marks, and answers which objects share one, how many
 * there are, and which texts are ambiguous between parts and assemblies. Queries go through
 * forMarksAt, markOf or marksByText to indexOf, which builds an index for the current database and
 * kind on first use. A listener on the store drops indexes when parts, bars or assemblies change,
 * so pointers to marks are good only within one query.
 */
#include "corpa/model/position_index.h"

#include <algorithm>
#include <map>
#include <set>

#include "corpa/model/mark_text.h"
#include "corpa/model/number_run.h"
#include "corpa/model/phase_of.h"
#include "corpa/objects/access.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "fundora/text_order.h"

namespace model {

namespace {

struct Mark_s {
    db_number_s number;
    // At least one, as a mark is made only when an object is about to be added; so front() may be
    // used without a check.
    Ids_t objects;
    std::map<int, int> countByPhase;
    // Mutable because indexes are handed out as const, and this is filled in later.
    mutable int first = 0;  // see firstOfMark; 0 until it is asked for
};

bool isSame(const db_number_s& a, const db_number_s& b) {
    return a.number == b.number && a.prefix == b.prefix && a.family == b.family && a.familyNumber == b.familyNumber;
}

struct Index_s {
    uint64_t revision = 0;
    std::map<int, std::vector<Mark_s>> byNumber;  // several series have the same numbers
};

struct Indexes_s : store::StoreListener_i {  // each made when it is first asked, and kept while drawings and the like are made
    Indexes_s() { store::Db(store::DB_MODEL).AddListener(this); }

    void OnChange(const store::Change_s& change) override {
        // Indexes of all kinds of that database go, whichever of the three types has changed;
        // other databases keep theirs.
        if (change.type == DB_PART || change.type == DB_REBAR || change.type == DB_ASSEMBLY)
            std::erase_if(all, [&](const auto& index) { return index.first.first == change.db; });
    }
    void OnReload() override { all.clear(); }

    // A map does not move its entries, so marks of one kind stay in place while the index of
    // another is added. MarksOfTwoThings holds both at once.
    std::map<std::pair<int, int>, Index_s> all;  // by database and kind
};

const Index_s& indexOf(int kind) {
    static Indexes_s& indexes = *new Indexes_s;  // outlives the store, which may still call it
    const auto [entry, isNew] = indexes.all.try_emplace({store::CurrentDb(), kind});
    Index_s& index = entry->second;
    const bool isOther = store::CurrentDb() == store::DB_COMPARE;  // another file, of whose changes nobody tells
    // For the compared file the revision decides; for other databases the listener has already
    // removed what is outdated, so an existing entry is good.
    if (!isNew && (!isOther || index.revision == store::Db().Revision())) return index;
    index = {store::Db().Revision(), {}};
    for (const int id : objectsOfKind(kind)) {
        const db_number_s* number = positionOf(id);
        // Objects without a number belong to no mark, and markOf turns them away in the same
        // manner.
        if (!number || !number->number) continue;
        std::vector<Mark_s>& marks = index.byNumber[number->number];
        auto mark = std::ranges::find_if(marks, [number](const Mark_s& one) { return isSame(one.number, *number); });
        if (mark == marks.end()) mark = marks.insert(mark, {*number, {}, {}, 0});
        // Keeps the order of objectsOfKind, which must be ascending for the merge in objectsAt.
        mark->objects.push_back(id);
        ++mark->countByPhase[PhaseIn(store::Db(), *store::Db().Find(id))];
    }
    return index;
}

const Mark_s* markOf(int object) {  // null: it has no number yet
    const db_number_s* number = positionOf(object);
    if (!number || !number->number) return nullptr;
    const Index_s& index = indexOf(numberingKindOf(object));
    const auto marks = index.byNumber.find(number->number);
    if (marks == index.byNumber.end()) return nullptr;
    const auto mark = std::ranges::find_if(marks->second, [number](const Mark_s& one) { return isSame(one.number, *number); });
    return mark == marks->second.end() ? nullptr : &*mark;
}

// Calls `each` for the marks at a position. `second` counts from 1 within a run that starts at
// `first`: 101 and 5 mean number 105. With a text, only marks that read exactly so are taken;
// without one, those of every series.
template <class Each>
void forMarksAt(const Position_s& position, Each each) {
    const Index_s& index = indexOf(position.kind);
    const auto marks = index.byNumber.find(position.first - 1 + position.second);
    if (marks == index.byNumber.end()) return;
    for (const Mark_s& mark : marks->second)
        if (position.text.empty() || markText(position.kind, mark.number, mark.objects.front()) == position.text) each(mark);
}

std::map<std::string, const Mark_s*> marksByText(int kind) {
    std::map<std::string, const Mark_s*> byText;
    for (const auto& [number, marks] : indexOf(kind).byNumber)
        for (const Mark_s& mark : marks) byText.emplace(markText(kind, mark.number, mark.objects.front()), &mark);
    return byText;
}

// Whoever looks for one of them finds the other: these parts lead the assemblies, or are all that there is of them.
bool areOneThing(const Mark_s& parts, const Mark_s& assemblies) {
    const auto& db = store::Db();
    // Fails also when the main object is not a part.
    const auto isLed = [&](int assembly) {
        const auto* main = db.Get<db_part_s>(db.Get<db_assembly_s>(assembly)->mainObject);
        return main && isSame(main->number, parts.number);
    };
    // One part of this mark that is a secondary part elsewhere is enough to make the two different
    // things.
    const auto leads = [&](int part) {
        const auto* assembly = db.Get<db_assembly_s>(db.Get<db_part_s>(part)->assembly);
        return assembly && assembly->mainObject == part && isSame(assembly->number, assemblies.number);
    };
    return std::ranges::all_of(assemblies.objects, isLed) &&
           (membersOf(assemblies.objects.front()).size() == 1 || std::ranges::all_of(parts.objects, leads));
}

bool mayReadTheSame() {  // marks of parts and of assemblies: few models need to look at all of them
    std::set<std::string> prefixes[2];
    for (const int id : store::Db().Ids(DB_NUMBERING_SERIES))
        if (const auto& series = *store::Db().Get<db_numbering_s>(id); series.kind != BARS)
            prefixes[series.kind == ASSEMBLIES].insert(series.prefix);
    return std::ranges::any_of(prefixes[0], [&](const std::string& part) {
        // Equal prefixes are not the only danger: with the number written right after the prefix,
        // P with 11 and P1 with 1 would both read P11.
        return std::ranges::any_of(prefixes[1], [&](const std::string& its) { return part.starts_with(its) || its.starts_with(part); });
    });
}

}  // namespace

std::vector<std::string> MarksOfTwoThings() {
    // Spares building and comparing both indexes when no prefixes can clash.
    if (!mayReadTheSame()) return {};
    const std::map<std::string, const Mark_s*> assemblies = marksByText(ASSEMBLIES);
    std::set<std::string, tools::NaturalOrder_s> marks;
    for (const auto& [text, parts] : marksByText(PARTS))
        if (const auto same = assemblies.find(text); same != assemblies.end() && !areOneThing(*parts, *same->second) &&
                                                     !objects::isConcretePart(*store::Db().Get<db_part_s>(parts->objects.front())))
            marks.insert(text);
    return {marks.begin(), marks.end()};
}

Ids_t objectsAt(const Position_s& position) {
    Ids_t ids;
    forMarksAt(position, [&](const Mark_s& mark) {
        const auto added = ids.insert(ids.end(), mark.objects.begin(), mark.objects.end());
        // Each mark is sorted in itself only, so the new stretch is merged in: 3, 9 and then 5
        // become 3, 5, 9.
        std::inplace_merge(ids.begin(), added, ids.end());
    });
    return ids;
}

int countAt(const Position_s& position) {
    int count = 0;
    forMarksAt(position, [&](const Mark_s& mark) { count += int(mark.objects.size()); });
    return count;
}

int countAt(const Position_s& position, int phase) {
    int count = 0;
    forMarksAt(position, [&](const Mark_s& mark) { count += mark.countByPhase.contains(phase) ? mark.countByPhase.at(phase) : 0; });
    return count;
}

Ids_t objectsOfMark(int object) {
    const Mark_s* mark = markOf(object);
    // An object without a number stands for itself alone.
    return mark ? mark->objects : Ids_t{object};
}

int firstOfMark(int object) {
    const Mark_s* mark = markOf(object);
    if (!mark) return object;
    // The answer is kept for the whole mark, and sought again once the object it names is no
    // longer up to date.
    if (!mark->first || !isNumberUpToDate(mark->first)) {
        mark->first = object;
        // The lowest guid wins, not the lowest id. The guids are compared first, so that
        // isNumberUpToDate is asked only about objects that could win.
        for (const int id : mark->objects)
            if (store::Db().Find(id)->guid < store::Db().Find(mark->first)->guid && isNumberUpToDate(id)) mark->first = id;
    }
    return mark->first;
}

}  // namespace model
