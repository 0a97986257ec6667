/*
 * Brings together the marks that objects have here and the ones they were given in a copy, so that
 * equal shapes share a mark and no two shapes are given the same claimed one. NoteMarksOfCopy
 * stores what came, SettleMarksOfCopy consumes it, and MarksSince afterwards reports the outcome;
 * they pass their results on through noted(), so they have to run in that order. Settling goes
 * kind by kind: objects are gathered into shapes, each shape claims marks, the claims are ranked,
 * and objects whose mark differs from the one their shape got are remarked. What can't be settled
 * by a claim is left to the next numbering.
 */
#include "corpa/model/marks_of_copy.h"

#include <algorithm>
#include <compare>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/model/compare.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/events.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/number_run.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/state.h"
#include "corpa/records/assembly.h"
#include "fundora/text_order.h"

namespace model {

namespace {

// What is handed from one entry point to the next. SettleMarksOfCopy takes `marks` out and fills
// the rest; MarksSince takes the rest out, so nothing is told twice.
struct Noted_s {
    MarksOfCopy_s marks;
    Numbers_t there;                  // until they are told
    std::unordered_set<int> waiting;  // the next numbering gives them another mark
    std::set<std::string, tools::NaturalOrder_s> issuedForOthers;
};
Noted_s& noted() { return perModel<Noted_s>(); }

using Mark_t = std::pair<std::string, int>;  // prefix and number
// Any further fields of the position are dropped, so two positions with equal prefix and number
// count as the same mark.
Mark_t markOf(const db_number_s& number) { return {number.prefix, number.number}; }

// Compared member by member in the order of declaration: kind first, then age, then guid as the
// tie-breaker. A held claim created at 900 goes before an ofOne claim created at 5. Reordering the
// members or the enum changes who keeps a mark.
struct Rank_s {  // the lower one holds
    enum { knownToBoth, held, ofOne };
    int kind = knownToBoth;
    int64_t created = 0;
    store::Guid_s guid{};
    friend auto operator<=>(const Rank_s&, const Rank_s&) = default;
};

// A mark with number 0 means that none has been given yet; GiveMarks relies on that.
struct Shape_s {  // what is equal, and gets one mark
    std::string key;
    Ids_t objects;
    std::map<Mark_t, Rank_s> claims;
    Mark_t mark;

    // Several objects of one shape may want the same mark; the best rank among them speaks for
    // all. If ofOne is noted and held comes, held stays, and the other way round as well.
    void Claim(const Mark_t& wanted, const Rank_s& rank) {
        const auto [claim, isNew] = claims.try_emplace(wanted, rank);
        if (!isNew) claim->second = std::min(claim->second, rank);
    }
    // The best rank over all claims. There must be at least one claim, which Add sees to for each
    // shape that it touches.
    Rank_s Rank() const { return std::ranges::min_element(claims, {}, &std::pair<const Mark_t, Rank_s>::second)->second; }
};

// Settles one kind of object. The settings and the marks that came are kept by reference and have
// to outlive it.
class Settling_c {
public:
    Settling_c(int kind, const numbering::Settings_s& settings, const MarksOfCopy_s& came)
        : kind(kind), settings(settings), came(came), comparer(settings), issued(db()) {}

    // What came goes in first, so that `wanted` and `made` are filled when AddOurs looks for
    // objects here that are concerned. Marks are then decided for all shapes before the first
    // object is changed.
    void Settle() {
        for (const auto& [id, number] : came.given)
            if (numberingKindOf(id) == kind && number.number && number.prefix == seriesOf(id).prefix)
                Add(id, ShapeThere(id, number), number);
        for (const KnownNumber_s& one : came.made)
            if (one.series.kind == kind) {
                // emplace keeps the first shape entered for a mark. As this loop runs before the
                // one over came.gone, a shape in came.made holds against another one there with
                // the same mark.
                gone.emplace(*wanted.emplace(one.series.prefix, one.number).first, one.shape);
                madeOf.emplace(Mark_t(one.series.prefix, one.number), one.shape);
                made.emplace(std::pair(one.series, one.shape), Mark_t(one.series.prefix, one.number));
            }
        for (const KnownNumber_s& one : came.gone)
            if (one.series.kind == kind) gone.emplace(*wanted.emplace(one.series.prefix, one.number).first, one.shape);
        // Nothing that came concerns this kind, so the objects here keep their marks untouched.
        if (wanted.empty()) return;
        AddOurs();
        GiveMarks();
        while (!changing.empty()) {  // who leaves a mark does so before another one gets it
            const auto isFree = [this](const Shape_s* one) {
                return std::ranges::none_of(changing,
                                            [one](const Shape_s* other) { return other != one && other->claims.contains(one->mark); });
            };
            // A shape is free when no other waiting shape claims its new mark. If A goes from 5 to
            // 7 and B from 7 to 9, A is not free while B still claims 7, so B goes first. If A and
            // B swap marks, neither is free, and the first one is taken so that the loop still
            // ends.
            const auto next = std::ranges::find_if(changing, isFree);
            const auto chosen = next == changing.end() ? changing.begin() : next;
            Remark(**chosen);
            changing.erase(chosen);
        }
        KnowTheirs();
    }
    const Ids_t& Remarked() const { return remarked; }  // that were here

private:
    using Key_t = std::tuple<SeriesName_s, std::string, Mark_t>;
    // With compareNew the mark is left blank, so shape S under P/3 and under P/8 is one entry that
    // gets one mark. Without it these are two entries, and each can keep its own.
    Key_t KeyOf(int id, const std::string& shape,
                const db_number_s& number) const {  // equal ones may keep several marks, if one wants that
        return {seriesOf(id), shape, settings.compareNew ? Mark_t() : markOf(number)};
    }

    // The suffix keeps such assemblies apart by their number: with 12 and 14 the keys end in @12
    // and @14, even if the rest is equal. KnowTheirs leaves out keys with an @, as they are no
    // shapes to be remembered.
    std::string ShapeThere(int id,
                           const db_number_s& number) {  // parts that wait for their marks don't tell yet which assemblies are equal
        return shapeKey(comparer, id) + (AreMembersWaiting(id) ? '@' + std::to_string(number.number) : std::string());
    }

    // A member waits when no mark came for it and its own number here is out of date. Members
    // further below count too. For anything but an assembly the answer is false.
    bool AreMembersWaiting(int id) const {
        const auto isWaiting = [this](int member) { return !came.given.contains(member) && !isNumberUpToDate(member); };
        return db().Get<db_assembly_s>(id) &&
               (std::ranges::any_of(membersOf(id), isWaiting) || std::ranges::any_of(membersBelow(id), isWaiting));
    }

    // Looks for the exact key first, then among the shapes that claim the same mark for one that
    // is alike within the tolerance. A shape found in the second way keeps the key of its first
    // object. The reference stays valid while more shapes are added, because a map doesn't move
    // its entries.
    Shape_s& ShapeOf(int id, const std::string& key, const db_number_s& number) {
        const Key_t name = KeyOf(id, key, number);
        if (const auto known = shapes.find(name); known != shapes.end()) return known->second;
        for (Shape_s* const other : byMark[markOf(number)]) {  // within the tolerance, and so of one mark
            const int first = other->objects.front();
            if (seriesOf(first) == seriesOf(id) && comparer.AreAlike(first, id, numberedMark)) return *other;
        }
        Shape_s& one = shapes[name];
        one.key = key;
        return one;
    }

    // Notes that the object wants this number for its shape. The object must exist in the model.
    void Add(int id, const std::string& shape, const db_number_s& number) {
        Shape_s& one = ShapeOf(id, shape, number);
        // An object that has come with a mark and has one here too is added once for each, so it
        // may already be in the list; its second mark still counts as a claim below.
        if (std::ranges::find(one.objects, id) == one.objects.end()) one.objects.push_back(id);
        // Either the copy has it unchanged, or nothing came for it and its number here is no newer
        // than the point from which both went on.
        const bool isKnownToBoth = came.alike.contains(id) || (!came.given.contains(id) && stampsOf(id).position <= came.since);
        const bool isIssued = came.given.contains(id) ? came.issued.contains(id) : issued.Has(id, number);
        const bool isHeld = isIssued || lockOfMark(id);
        const auto* const assembly = db().Get<db_assembly_s>(id);  // goes the way of its main part
        // The age and guid in the rank are those of the main part; without one, the assembly's own
        // are used.
        const store::Object_s* const main = assembly ? db().Find(assembly->mainObject) : nullptr;
        const store::Object_s& row = main ? *main : *db().Find(id);
        // Has to come before Claim, which enters the mark: this way the shape is listed once under
        // each mark.
        if (!one.claims.contains(markOf(number))) byMark[markOf(number)].push_back(&one);
        one.Claim(markOf(number), {isKnownToBoth ? Rank_s::knownToBoth : isHeld ? Rank_s::held : Rank_s::ofOne, row.created, row.guid});
        wanted.insert(markOf(number));
        // The greatest possible age puts this claim behind held claims of real objects, but still
        // before any claim of kind ofOne.
        if (const auto known = made.find({seriesOf(id), one.key}); known != made.end())  // it was made under another one
            one.Claim(known->second, {Rank_s::held, std::numeric_limits<int64_t>::max(), {}});
    }

    void AddOurs() {  // that have one of these marks, or one of these shapes
        std::map<SeriesName_s, std::map<int, std::string>> known;
        // A copy, because Add puts more marks into `wanted`. Compared with the growing set, each
        // object added here could draw in others that have nothing to do with what came.
        const std::set<Mark_t> theirs = wanted;
        for (const int id : objectsOfKind(kind)) {
            const db_number_s number = *positionOf(id);
            const SeriesName_s name = seriesOf(id);
            if (!number.number || number.prefix != name.prefix) continue;
            // Its claim to the mark from there was entered by Settle; this adds the one to its
            // mark here, under the same shape, so that the ranks decide between the two.
            if (came.ours.contains(id) && came.given.contains(id)) {
                Add(id, ShapeThere(id, came.given.at(id)), number);
                continue;
            }
            // The record leads from shape to number; here it is turned round, once per series, to
            // find the shape for which an object's number was given. If several shapes have one
            // number, the last one read stays.
            const auto [series, isNew] = known.try_emplace(name);
            if (const db_numbering_s* const record = isNew ? findSeries(name) : nullptr)
                for (const auto& [key, value] : record->numbers)
                    if (key.find(' ') == std::string::npos) series->second[value] = key;
            const auto shape = series->second.find(number.number);
            if (shape == series->second.end()) continue;
            // Concerned are objects with a mark that came, with a shape that is already gathered,
            // or with a shape that came as made.
            const bool isConcerned = theirs.contains(markOf(number)) || shapes.contains(KeyOf(id, shape->second, number)) ||
                                     made.contains({name, shape->second});
            if (!isConcerned) continue;
            // Only an object that still is what its number says may claim for that shape. A
            // changed one is remembered with its former shape, and if the copy has it alike, its
            // mark is closed to claims of kind ofOne.
            if (isNumberUpToDate(id) && !AreMembersWaiting(id)) {
                Add(id, shape->second, number);
            } else if (!came.given.contains(id)) {
                outdated[id] = shape->second;
                if (came.alike.contains(id)) held.insert(markOf(number));
            }
        }
    }

    // Goes through all claims from the best rank to the worst and gives each mark to the first
    // shape that may have it. Shapes left without one get a fresh number.
    void GiveMarks() {
        std::vector<std::tuple<Rank_s, Mark_t, Shape_s*>> claims;
        std::vector<std::pair<Rank_s, Shape_s*>> all;
        for (auto& [key, shape] : shapes) {
            all.emplace_back(shape.Rank(), &shape);
            for (const auto& [mark, rank] : shape.claims) claims.emplace_back(rank, mark, &shape);
        }
        std::ranges::sort(claims);
        std::ranges::sort(all);
        // Tells whether a claim is refused because the mark belongs to another shape. What is
        // known to both is never refused here, a held claim only for the sake of a made shape, and
        // a claim of kind ofOne also for a gone shape or an outdated object.
        const auto isOfGone = [this](const Rank_s& rank, const Mark_t& mark, const Shape_s& shape) {
            const auto isOfAnother = [&](const std::map<Mark_t, std::string>& shapesOfMarks) {
                const auto other = shapesOfMarks.find(mark);
                return other != shapesOfMarks.end() && other->second != shape.key;
            };
            if (rank.kind == Rank_s::held) return isOfAnother(madeOf);  // each workshop has something else under it
            return rank.kind == Rank_s::ofOne && (held.contains(mark) || isOfAnother(gone));
        };
        std::set<Mark_t> taken;
        // The insertion stands last so that a mark counts as taken only when it is really given.
        // If A gets 3 by its best claim and also claims 7, its claim to 7 is passed over without
        // taking it, and B can still have 7.
        for (const auto& [rank, mark, shape] : claims)
            if (!shape->mark.second && !isOfGone(rank, mark, *shape) && taken.insert(mark).second) shape->mark = mark;
        const std::function<void(int, int)> progress;
        NumberRun_c free(settings, std::make_shared<StandardParts_c>(), progress, {});
        // By rank again, so the shape with the best claim is the first to ask for a free number.
        // Shapes whose objects all have the right mark already don't get into `changing`.
        for (const auto& [rank, shape] : all) {
            const int first = shape->objects.front();
            if (!shape->mark.second) shape->mark = {seriesOf(first).prefix, free.FreeNumber(first)};
            const auto isOther = [shape](int id) { return markOf(*positionOf(id)) != shape->mark; };
            if (shape->mark.second && std::ranges::any_of(shape->objects, isOther)) changing.push_back(shape);
        }
        Ids_t others;  // with their former shape, they would have a mark that is another's now
        for (const auto& [id, key] : outdated)
            if (std::ranges::any_of(all,
                                    [&](const auto& one) { return one.second->mark == markOf(*positionOf(id)) && one.second->key != key; }))
                others.push_back(id);
        noteChangedByOthers(others);
    }

    // Each group has one former mark and one origin, so one conflict tells of all its objects. If
    // a shape gets P/4 and two objects from here had P/9 while one that came had P/2, that makes
    // two groups and two conflicts.
    void Remark(const Shape_s& shape) {
        std::map<std::pair<bool, Mark_t>, Ids_t> groups;  // by whose they are, and what they had
        for (const int id : shape.objects)
            if (const Mark_t mark = markOf(*positionOf(id)); mark != shape.mark) groups[{!came.given.contains(id), mark}].push_back(id);
        for (const auto& [group, ids] : groups) {
            const bool isOurs = group.first;
            // Has to be read before the number is reassigned, as it is the old value in the
            // conflict.
            const std::string before = MarkText(ids.front());
            reassignNumber(ids, {shape.mark.first, shape.mark.second, 0, 0}, isOurs, settings);
            if (!isOurs) noteNumbersOfOthers(ids);
            if (isOurs) remarked.insert(remarked.end(), ids.begin(), ids.end());
            Conflict_s told = LostConflict(isOurs ? Conflict_s::Remarked : Conflict_s::RemarkedThere, *db().Find(ids.front()));
            told.fields = {{"mark", before, MarkText(ids.front())}};
            TellConflicts({told}, {});
        }
    }

    // True when the series remembers this shape under a number other than the one it has got now.
    // Without a record, or with an unknown shape, it is false.
    static bool IsKnownByAnother(const SeriesName_s& series, const Shape_s& shape) {
        const db_numbering_s* const record = findSeries(series);
        if (!record) return false;
        const auto known = record->numbers.find(shape.key);
        return known != record->numbers.end() && known->second != shape.mark.second;
    }

    // Where something else has the mark as well, until the next numbering gives it another one, or where a user there has chosen it for
    // them.
    void KnowTheirs() const {
        // Counts present marks, so it must run after all remarking. If three objects carry a mark
        // and the shape has two, something else has it as well and the shape is settled
        // explicitly.
        std::map<Mark_t, size_t> carriers;
        for (const int id : objectsOfKind(kind)) ++carriers[markOf(*positionOf(id))];
        std::vector<KnownNumber_s> settled;
        for (const auto& [name, shape] : shapes) {
            const bool areTheirs = std::ranges::all_of(shape.objects, [this](int id) { return came.given.contains(id); });
            const SeriesName_s& series = std::get<SeriesName_s>(name);
            const bool isOpen = carriers[shape.mark] > shape.objects.size() || IsKnownByAnother(series, shape);
            if (areTheirs && isOpen && shape.key.find('@') == std::string::npos) settled.push_back({series, shape.mark.second, shape.key});
        }
        settleNumbers(settled);
    }

    const int kind;
    const numbering::Settings_s& settings;
    const MarksOfCopy_s& came;
    Comparer_c comparer;
    const Issued_c issued;
    // byMark and `changing` point into this map, so entries must not be erased while settling goes
    // on.
    std::map<Key_t, Shape_s> shapes;
    std::map<Mark_t, std::vector<Shape_s*>> byMark;  // that want it
    // `wanted` has all marks that came or were claimed; `held` has those of changed objects here
    // that the copy has alike.
    std::set<Mark_t> wanted, held;
    std::map<int, std::string> outdated;   // objects that have changed since they were numbered, and what they were then
    std::map<Mark_t, std::string> gone;    // the shape for which each was given
    std::map<Mark_t, std::string> madeOf;  // of these, what is surely in the workshop
    std::map<std::pair<SeriesName_s, std::string>, Mark_t> made;  // marks of shapes that are in the workshop, though nothing may have them
    std::vector<Shape_s*> changing;
    Ids_t remarked;
};

// What is not, or no longer, that for which its mark was given there: a part may have come that the user has left out.
void leaveOthers(MarksOfCopy_s& came, const numbering::Settings_s& settings) {
    // The marks to be checked: those that came, and those of alike objects that were numbered here
    // since and are still up to date.
    Numbers_t there = came.given;
    for (const int id : came.alike) {
        const bool isGivenHere = db().Find(id) && !came.settled.contains(id) && stampsOf(id).position > came.since;
        if (isGivenHere && isNumberUpToDate(id)) there.emplace(id, *positionOf(id));
    }
    Comparer_c comparer(settings);
    Ids_t others;
    for (const auto& [id, number] : there) {
        // The existence check comes first because seriesOf is asked about the object. Assemblies
        // are not checked themselves; they are left out along with a part below them.
        const auto series = !db().Find(id) || db().Get<db_assembly_s>(id) ? came.series.end() : came.series.find(seriesOf(id));
        if (series == came.series.end() || standsFor(series->second, number.number, shapeKey(comparer, id))) continue;
        const auto isIts = [&number](const auto& entry) { return entry.second == number.number; };
        if (std::ranges::none_of(series->second.numbers, isIts)) continue;  // a user there has given it this one alone
        others.push_back(id);
        // An assembly can't keep a mark from there when one of its parts isn't what was marked
        // there.
        std::ranges::copy(assembliesAbove(id), std::back_inserter(others));
    }
    // Takes them out before the settling, which then treats them like any object for which nothing
    // came. An id that is listed twice does no harm.
    for (const int id : others) {
        came.given.erase(id);
        came.alike.erase(id);
    }
    std::erase_if(others, [](int id) { return !isNumberOfOthers(id); });
    noteChangedByOthers(others);
}

// Their parts have got other marks, and those of other assemblies that are called the same haven't. What was issued stays, or what was
// first.
void partAssembliesOf(const Ids_t& remarked, const numbering::Settings_s& settings) {
    // Every assembly that shares a mark with one above a remarked part is looked at, not just
    // those above, because the ones left behind may now differ.
    std::set<Mark_t> marks;
    for (const int id : remarked)
        for (const int above : assembliesAbove(id)) marks.insert(markOf(*positionOf(above)));
    if (marks.empty()) return;
    Comparer_c comparer(settings);
    const Issued_c issued(db());
    std::map<Mark_t, std::map<std::string, Ids_t>> shapes;
    for (const int id : objectsOfKind(ASSEMBLIES))
        if (marks.contains(markOf(*positionOf(id)))) shapes[markOf(*positionOf(id))][shapeKey(comparer, id)].push_back(id);
    for (const auto& [mark, its] : shapes) {
        // false sorts before true, so a shape with an issued assembly wins; among equals, the
        // lowest first id does.
        const auto rank = [&](const auto& shape) {
            const auto& ids = shape.second;
            return std::pair(std::ranges::none_of(ids, [&](int id) { return issued.Has(id, *positionOf(id)); }), ids.front());
        };
        const auto first = std::ranges::min_element(its, {}, rank);
        if (its.size() > 1) settleNumbers({{seriesOf(first->second.front()), mark.second, first->first}});
        // Shapes that are alike within the tolerance may go on sharing the mark, though their keys
        // differ.
        for (auto shape = its.begin(); shape != its.end(); ++shape)
            if (shape != first && !comparer.AreAlike(first->second.front(), shape->second.front(), numberedMark))
                noteChangedByOthers(shape->second);
    }
}

// Nothing of these has a claim any more to go on with its mark: the next numbering gives them the one of what they are now.
void forgetClaims(const std::map<SeriesName_s, std::unordered_set<int>>& objects) {
    // Only `seen` loses the objects; the numbers remembered for shapes stay. The record is changed
    // as a copy and then written back.
    for (const auto& [name, ids] : objects) {
        const db_numbering_s* const known = findSeries(name);
        if (!known) continue;
        db_numbering_s record = *known;
        record.seen.EraseIf([&](int id) { return ids.contains(id); });
        db().Update(record);
    }
}

// What changes goes on with its mark when all that have it change alike. Of these, some were changed here, and others have come with
// another mark: one that is in the workshop stays with neither.
void partChangedHere(const Numbers_t& before) {
    using KindMark_t = std::pair<int, Mark_t>;
    // Marks that at least one object had before and has lost since. The kind belongs to the key,
    // as a part and an assembly may have the same prefix and number.
    std::set<KindMark_t> parted;
    std::map<KindMark_t, Ids_t> waiting;
    for (const auto& [id, number] : before) {
        if (!number.number || !db().Find(id)) continue;
        const KindMark_t mark(numberingKindOf(id), markOf(number));
        if (markOf(*positionOf(id)) != mark.second)
            parted.insert(mark);
        else if (!isNumberUpToDate(id) || !areMembersUpToDate(id))
            waiting[mark].push_back(id);
    }
    const Issued_c issued(db());
    std::map<SeriesName_s, std::unordered_set<int>> left;
    // Say A, B and C had P/5, A now has P/8, B was changed here and C is up to date. P/5 is
    // parted, so B loses its claim if the mark was issued for it and isn't locked, while C keeps
    // the mark.
    for (const KindMark_t& mark : parted)
        for (const int id : waiting[mark])
            if (issued.Has(id, *positionOf(id)) && !lockOfMark(id)) {
                left[seriesOf(id)].insert(id);
                noted().waiting.insert(id);
            }
    forgetClaims(left);
}

// What has one of these marks now, or gets it with the next numbering, if nothing here contradicts.
void noteIssuedMarks(const MarksOfCopy_s& came) {
    // Gathers objects whose mark can be relied on: up to date along with their members, or given
    // by others.
    Ids_t marked;
    for (const int kind : {PARTS, BARS, ASSEMBLIES})
        std::ranges::copy_if(objectsOfKind(kind), std::back_inserter(marked),
                             [](int id) { return (isNumberUpToDate(id) && areMembersUpToDate(id)) || isNumberOfOthers(id); });
    IssuedPieces_c issued(db());
    issued.Learn(came.pieces);
    for (const int id : issued.TakeOthers(marked)) noted().issuedForOthers.insert(issued.TextOf(id));
    issued.Store();
}

// Where nothing here contradicts, the marks of the copy hold at once, and not only after the next numbering.
void confirmMarksOfCopy(const MarksOfCopy_s& came, const numbering::Settings_s& settings) {
    Ids_t waiting = came.current;
    std::erase_if(waiting, [](int id) { return !db().Find(id) || !isNumberOfOthers(id); });
    // With another basis the marks of the copy were made by other rules, so they are left to the
    // next numbering.
    if (waiting.empty() || Basis_s(settings).Text() != came.basis) return;
    const std::function<void(int, int)> progress;
    NumberRun_c run(settings, std::make_shared<StandardParts_c>(), progress, {});
    // The run is a trial: unless every one of these comes out with the mark it has, Write isn't
    // reached.
    if (!run.Number(waiting) || !run.AreAllAsTheyWere()) return;
    run.keepsNumbersOfOthers = true;  // of these there is nothing to tell
    run.Write();
}

}  // namespace

// Kept until the next SettleMarksOfCopy; a second call before that replaces the first.
void NoteMarksOfCopy(MarksOfCopy_s marks) { noted().marks = std::move(marks); }

// Objects that came with a mark listed among the numbers without an object lose their claim to go
// on with it. The match is by kind, prefix and number.
void LeaveMarksOfGone(const Ids_t& came) {
    std::map<std::pair<int, std::string>, std::set<int>> gone;  // by kind and prefix
    for (const KnownNumber_s& one : numbersWithoutObject(db(), {came.begin(), came.end()}))
        gone[{one.series.kind, one.series.prefix}].insert(one.number);
    std::map<SeriesName_s, std::unordered_set<int>> left;
    for (const int id : came)
        if (const db_number_s* const number = positionOf(id))
            if (const auto all = gone.find({numberingKindOf(id), number->prefix});
                all != gone.end() && all->second.contains(number->number))
                left[seriesOf(id)].insert(id);
    forgetClaims(left);
}

// Rewrites the mark conflicts in `told` so that they lead from the mark before everything to the
// one now, without the steps between. The noted state is emptied, so a second call has nothing
// from there to tell.
MarksOfBoth_s MarksSince(const Numbers_t& before, std::vector<Conflict_s>& told) {
    Numbers_t there = std::exchange(noted().there, {});
    const std::unordered_set<int> waiting = std::exchange(noted().waiting, {});
    std::erase_if(told, [&](Conflict_s& one) {
        const store::Object_s* const row = db().Find(store::Guid_s::Parse(one.guid));
        const auto field = std::ranges::find(one.fields, "mark", &Conflict_s::Field_s::name);
        const bool isOfMark = one.what == Conflict_s::Remarked || one.what == Conflict_s::RemarkedThere;
        if (!isOfMark || !row || !positionOf(row->id) || field == one.fields.end()) return false;
        // One that waits for the next numbering has no mark to be told yet, so the new value stays
        // empty.
        const std::string now = waiting.contains(row->id) ? std::string() : MarkText(row->id);
        const auto former = [&](const Numbers_t& numbers) {  // empty: none, or the same
            const auto found = numbers.find(row->id);
            const std::string mark = found == numbers.end() ? "" : markText(numberingKindOf(row->id), found->second, row->id);
            return mark == now ? std::string() : mark;
        };
        const std::string ours = former(before), theirs = former(there);
        // With P/4 here before, P/6 there and P/9 now, a Remarked conflict tells P/4 to P/9 and a
        // RemarkedThere one P/6 to P/9. If the mark here hasn't changed, only the one from there
        // is left to tell.
        const bool isTheirs = ours.empty() || (one.what == Conflict_s::RemarkedThere && !theirs.empty());
        one.what = isTheirs ? Conflict_s::RemarkedThere : Conflict_s::Remarked;
        *field = {"mark", isTheirs ? theirs : ours, now};
        // Dropped when the mark ended up as it was on both sides and the conflict tells of no
        // other field.
        return ours.empty() && theirs.empty() && one.fields.size() == 1;
    });
    // Must follow the rewriting above, which still looks up these marks in `there`.
    for (const int id : waiting) there.erase(id);
    const auto issued = std::exchange(noted().issuedForOthers, {});
    return {OtherMarksOfAll(before), OtherMarksOfAll(there), {issued.begin(), issued.end()}};
}

// `before` has the numbers from before the copy came; it is taken by value because it is filled up
// below. Returns whether the model has been changed.
bool SettleMarksOfCopy(const numbering::Settings_s& wanted, Numbers_t before) {
    MarksOfCopy_s came = std::exchange(noted().marks, {});
    noted().there = came.there;
    const numbering::Settings_s settings = SettingsOfSharing(wanted);
    const uint64_t revision = db().Revision();
    Ids_t remarked;
    // Claims are settled only when something came and the stored basis fits the settings; the
    // steps after this block run in any case.
    if ((!came.given.empty() || !came.gone.empty() || !came.made.empty()) && Basis_s(settings) == Basis_s::Stored()) {
        if (came.basis == Basis_s(settings).Text()) leaveOthers(came, settings);
        learnNumbers(came.made, true);
        // Assemblies come last, because their shapes depend on the marks that their parts have
        // got.
        for (const int kind : {PARTS, BARS, ASSEMBLIES}) {
            Settling_c settling(kind, settings, came);
            settling.Settle();
            std::ranges::copy(settling.Remarked(), std::back_inserter(remarked));
        }
        for (const std::vector<KnownNumber_s>* const left : {&came.made, &came.gone}) learnNumbers(*left, true);
    }
    // Needs the marks as settled above, since it compares them with those in `before`.
    partChangedHere(before);
    noteIssuedMarks(came);
    // Objects that weren't there before get an empty number; entries that exist are left as they
    // are.
    for (const int kind : {PARTS, ASSEMBLIES, BARS})
        for (const int id : objectsOfKind(kind)) before.try_emplace(id);
    noteRemarkedByOthers(before);
    partAssembliesOf(remarked, settings);
    confirmMarksOfCopy(came, settings);
    return db().Revision() != revision;
}

}  // namespace model
