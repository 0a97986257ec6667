/*
 * Settles whose marks hold after objects from a copy of the model have been taken in here.
 * NoteShaped gathers what was reshaped on this side, and has to come before Take, which reads it.
 * Take goes twice through the pairs of ids there and here: first it restores marks of ours that
 * the transfer overwrote and sorts the rest, then it gives marks from there to objects that the
 * transfer left alone. Lost or changed marks are told as conflicts, and what was found out goes to
 * NoteMarksOfCopy at the end.
 */
#include "corpa/model/marks_from_copy.h"

#include <algorithm>
#include <memory>
#include <ranges>
#include <set>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/marks_of_copy.h"
#include "corpa/model/merge.h"
#include "corpa/model/number_run.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"

namespace model {

namespace {

// The other model may have given them to something else. A shape that it has by another number was given that by both.
std::vector<KnownNumber_s> ofShapesUnknownTo(const store::Store_c& other, std::vector<KnownNumber_s> numbers) {
    // Series are matched by kind, prefix and start together. A number whose series the other model
    // lacks is kept; one without a shape is dropped, as nothing could be compared.
    std::map<SeriesName_s, const db_numbering_s*> series;
    for (const int id : other.Ids(DB_NUMBERING_SERIES)) {
        const auto* const record = other.Get<db_numbering_s>(id);
        series.emplace(SeriesName_s{record->kind, record->prefix, record->start}, record);
    }
    std::erase_if(numbers, [&series](const KnownNumber_s& one) {
        const auto there = series.find(one.series);
        return one.shape.empty() || (there != series.end() && there->second->numbers.contains(one.shape));
    });
    return numbers;
}

// Of the marks that these objects had, those on issued drawings or in NC files: all that had them is gone, or has `changed`.
std::vector<KnownNumber_s> marksMade(const store::Store_c& model, const Issued_c& issued, const Numbers_t& before,
                                     const std::unordered_set<int>& changed) {
    // Numbers are collected from rows that still exist in the model, as the kind is read from the
    // row. With no issued mark among them the search for numbers without an object is spared.
    std::set<std::tuple<int, std::string, int>> marks;
    for (const auto& [id, number] : before)
        if (const store::Object_s* const row = model.Find(id); row && number.number && issued.Has(id, number))
            marks.emplace(numberingKind(row->type), number.prefix, number.number);
    if (marks.empty()) return {};
    std::vector<KnownNumber_s> made = numbersWithoutObject(model, changed);
    // The number alone isn't enough: kind and prefix must agree too, as 12 may be in use in
    // several series.
    std::erase_if(made, [&marks](const KnownNumber_s& one) {
        return one.shape.empty() || !marks.contains({one.series.kind, one.series.prefix, one.number});
    });
    return made;
}

db_number_s numberIn(const std::string& mark) {  // "P/12"
    // The last slash divides, so "A/B/12" has the prefix "A/B". The family numbers aren't in such
    // a text and become 0.
    const size_t slash = mark.rfind('/');
    return {mark.substr(0, slash), std::atoi(mark.c_str() + slash + 1), 0, 0};
}

std::vector<KnownNumber_s> marksMadeHere(const Issued_c& issued, const std::map<int, std::string>& marksBefore,
                                         const std::unordered_set<int>& arrived, std::unordered_set<int> changed) {
    // The set is taken by value, for assemblies with outdated members are added to it and the
    // caller's own must stay as it is.
    std::ranges::copy_if(objectsOfKind(ASSEMBLIES), std::inserter(changed, changed.end()), [](int id) { return !areMembersUpToDate(id); });
    Numbers_t before;
    // The mark noted before the transfer goes first. What arrived without one is left out, as its
    // number now is that of the copy and was never on anything issued here.
    for (const int id : changed)
        if (const auto mark = marksBefore.find(id); mark != marksBefore.end())
            before.emplace(id, numberIn(mark->second));
        else if (positionOf(id) && !arrived.contains(id))
            before.emplace(id, *positionOf(id));
    return marksMade(db(), issued, before, changed);
}

using GivenNumber_t = std::tuple<int, std::string, int>;  // kind of objects, prefix and number

}  // namespace

// Collects each part and bar whose shape a change to this object touches, and the assemblies above
// them. The id must still exist.
void MarksFromCopy_c::NoteShaped(int id) {
    const store::Object_s& row = *db().Find(id);
    if (isOwnBusiness(row.type)) return;  // a drawing shows parts
    Ids_t shaped{id};
    // What is no component itself may shape those that it refers to. A point goes one step
    // further: through its users that are no components to all that these refer to.
    if (!IsComponentType(row.type)) std::ranges::copy(referencesIn(db(), id), std::back_inserter(shaped));
    for (const int user : row.type == DB_POINT ? db().Referrers(id) : Ids_t())
        if (!IsComponentType(db().Find(user)->type)) {
            shaped.push_back(user);
            std::ranges::copy(referencesIn(db(), user), std::back_inserter(shaped));
        }
    for (const int one : shaped) {
        // The list may hold points and other rows by now; just parts and bars have a shape to
        // note.
        if (!db().Get<db_part_s>(one) && !db().Get<db_rebar_s>(one)) continue;
        shapedHere.insert(one);
        // An assembly is known by its members, so it counts as reshaped together with them.
        const Ids_t above = assembliesAbove(one);
        shapedHere.insert(above.begin(), above.end());
    }
}

void MarksFromCopy_c::Take(const Transfer_s& came, const std::map<int, std::string>& marksBefore,
                           const std::map<int, store::Object_s>& former) const {
    // Without a parting, known is 0 and each content stamp above 0 counts as shaped here.
    const int known = parting ? parting->knownThere : 0;
    // Whether the mark was given here and the copy hasn't seen it. Call it just where there is a
    // parting, for it is used without being asked.
    const auto isMarkedHere = [&](int id) {
        const int stamp = stampsOf(id).position;
        return stamp > known && !parting->takenFromIt.contains(stamp);
    };
    // Reaches further back than isMarkedHere: with the parting at stamp 40 and 50 known there, a
    // mark of stamp 45 was given here since the parting, but is no news to the copy.
    const auto isGivenHere = [&](int id) {  // the mark, since both went on apart
        const int stamp = stampsOf(id).position;
        return parting && stamp > parting->stamp && !parting->takenFromIt.contains(stamp);
    };
    const auto isShapedHere = [&](int id) { return stampsOf(id).content > known || shapedHere.contains(id); };
    // Changes a clone and hands it to the store by Update, as the rows themselves are read-only.
    // Pointers to the old number should not be used after this.
    const auto setNumber = [](int id, const db_number_s& number) {
        const std::shared_ptr<store::Record_s> record = db().Find(id)->record->Clone();
        const_cast<db_number_s&>(*numberOf(record.get())) = number;
        db().Update(*record);
    };
    // The rows that the transfer wrote. Their number is now the one that came with them, so the
    // one of ours has to be found in marksBefore or former.
    std::unordered_set<int> arrived(came.inserted.begin(), came.inserted.end());
    arrived.insert(came.updated.begin(), came.updated.end());
    std::vector<Conflict_s> told;
    const auto tell = [&told](Conflict_s::What_e what, int id, const db_number_s& before, const db_number_s& now) {
        const auto text = [id](const db_number_s& one) { return one.number ? markText(numberingKindOf(id), one, id) : std::string(); };
        told.push_back(LostConflict(what, *db().Find(id)));
        told.back().fields = {{"mark", text(before), text(now)}};
    };
    std::set<std::string> marks;  // equal parts share one
    std::set<GivenNumber_t> marksThere;
    Ids_t marked;
    Ids_t outdated;
    std::unordered_set<int> outdatedThere;
    Numbers_t othersThere;  // marks there of what is something else here, or gone
    std::vector<const db_numbering_s*> series;
    for (const int id : copy.Ids(DB_NUMBERING_SERIES)) series.push_back(copy.Get<db_numbering_s>(id));
    // Compares the state that a series of the copy saw when it numbered the object with its state
    // here now. Equal means that the mark there was given for this very shape.
    const auto hasKeptMark = [&series](int there, int here) {  // when it was numbered there as it has come
        return std::ranges::any_of(series, [&](const db_numbering_s* one) {
            const int* const seen = one->seen.Find(there);
            return seen && *seen == stateOf(here);
        });
    };
    // Parts and bars that were reshaped here after the mark there was given. Assemblies are left
    // out and judged by their members in hasOthers.
    std::unordered_set<int> others;  // than what their marks there are for
    for (const auto& [there, here] : came.ids)
        if (positionOf(here) && !db().Get<db_assembly_s>(here) && isShapedHere(here) && !hasKeptMark(there, here)) others.insert(here);
    const auto hasOthers = [&others](int here) {
        const auto isOther = [&others](int member) { return others.contains(member); };
        return db().Get<db_assembly_s>(here) &&
               (std::ranges::any_of(membersOf(here), isOther) || std::ranges::any_of(membersBelow(here), isOther));
    };
    // Whether the mark there belongs to something else than what stands here. An assembly is
    // another one when a member at any depth is, or when it was itself reshaped here, unless its
    // content is still as it was taken from the copy.
    const auto isAnotherOne = [&](int there, int here) {
        if (!db().Get<db_assembly_s>(here)) return others.contains(here);
        const bool isAsItCame = parting && parting->takenFromIt.contains(stampsOf(here).content) && !shapedHere.contains(here);
        return hasOthers(here) || (isShapedHere(here) && !isAsItCame && !hasKeptMark(there, here));
    };
    // Lets the loop below see whether an old mark is still in use by an object that the transfer
    // hasn't touched.
    std::set<GivenNumber_t> carried;  // by what is as it was here
    for (const int kind : {PARTS, BARS, ASSEMBLIES})
        for (const int id : objectsOfKind(kind))
            if (!arrived.contains(id)) carried.emplace(kind, positionOf(id)->prefix, positionOf(id)->number);
    MarksOfCopy_s given{parting ? parting->knownThere : 0};
    given.basis = Basis_s::Of(copy).Text();
    for (const db_numbering_s* const one : series) given.series.emplace(SeriesName_s{one->kind, one->prefix, one->start}, *one);
    const Issued_c issuedThere(copy), issuedHere(db());
    for (const auto& [there, here] : came.ids) {
        // Points into the copy, so it stays good while the numbers here are rewritten.
        const db_number_s* const theirs = positionOf(here) ? numberOf(copy.Find(there)->record.get()) : nullptr;
        const bool isIssuedThere = theirs && issuedThere.Has(there, *theirs);
        if (theirs && parting && parting->markedThere.contains(there)) given.there[here] = *theirs;
        const auto replaced = marksBefore.find(here);
        // Empty means that the object is new here and had no mark to lose.
        const std::string ours = replaced != marksBefore.end() ? replaced->second : arrived.contains(here) ? "" : numberedMark(here);
        const bool isSettled = parting && parting->marksTakenBefore.contains(there);  // it has the mark that it got then
        if (isSettled) given.settled.insert(here);
        if (theirs && theirs->number && hasKeptMark(there, here)) given.current.push_back(here);
        const bool isAnother = isAnotherOne(there, here);
        const auto was = former.find(here);
        // The former row is the better source, as it holds the family numbers too. The text is
        // used just where the old mark may be put back for a settled object or another one.
        std::optional<db_number_s> before;
        if (was != former.end() && numberOf(was->second.record.get()))
            before = *numberOf(was->second.record.get());
        else if (replaced != marksBefore.end() && (isSettled || isAnother))
            before = numberIn(replaced->second);
        if (theirs && isAnother) othersThere.emplace(there, *theirs);
        // A mark on something issued here is worth keeping as long as it still fits the piece; one
        // issued there goes before it.
        const bool isIssuedHere =  // and is still that piece
            before && !isIssuedThere && issuedHere.Has(here, *before) && isNumberUpToDate(here);
        // The transfer has put the number from there into this row, so keeping ours means writing
        // the old one back. That is done before the number is read again below.
        const bool isOursKept = before && arrived.contains(here) && positionOf(here) && (isAnother || isIssuedHere || isSettled);
        if (isOursKept) setNumber(here, *before);
        if (isIssuedThere || (isOursKept && isIssuedHere)) given.issued.insert(here);
        // From here on it is sorted what to tell: nothing without two marks, nothing for equal
        // ones such as "P/12" on both sides, else who lost which.
        if (!theirs || !theirs->number || ours.empty()) {
            // new here, or nobody there has numbered it
        } else if (theirs->prefix + "/" + std::to_string(theirs->number) == ours) {
            given.alike.insert(here);
        } else if (isOursKept) {
            const auto nameOf = [here](const db_number_s& one) { return GivenNumber_t{numberingKindOf(here), one.prefix, one.number}; };
            const bool isMarkedThere = before->number && parting && parting->markedThere.contains(there);
            // The old mark can't stay for a reshaped object when something unchanged carries it,
            // so it is told without a number.
            const bool getsNewOne = isAnother && carried.contains(nameOf(*before));
            if (isMarkedThere && marksThere.insert(nameOf(*theirs)).second)
                tell(Conflict_s::RemarkedThere, here, *theirs, getsNewOne ? db_number_s() : *before);
        } else if (arrived.contains(here) && !ours.ends_with("/0") && isGivenHere(here) && marks.insert(ours).second) {
            tell(Conflict_s::Remarked, here, numberIn(ours), *theirs);
        }
        // Read only now, as setNumber may have changed it.
        const db_number_s* const number = positionOf(here);
        // A number that came from nobody else and is up to date needs no more care.
        const bool isOursAlone = !arrived.contains(here) || (theirs && !theirs->number);
        if (!number || !number->number || !parting || (isOursAlone && isNumberUpToDate(here))) continue;
        const bool isOfBoth = isAnother && numberingKindOf(here) != ASSEMBLIES;  // these are known by their parts
        // A mark holds when the last numbering there gave it, or when a changed object still is
        // what was numbered there. A changed object without that goes to the outdated ones, under
        // its id there for the copy and its id here for this model.
        const bool isLast = !isOfBoth && parting->numberedLastThere.contains(there),
                   isChanged = !isLast && (!arrived.contains(here) || parting->changedThere.contains(there));
        if (isLast || (isChanged && hasKeptMark(there, here)))
            given.given[here] = *number;
        else if (isChanged && outdatedThere.insert(there).second)
            outdated.push_back(here);
    }
    if (parting) {
        given.pieces = IssuedPieces_c(copy).Untold();
        // Shapes are compared between the models just when both number by the same basis;
        // otherwise the numbers without an object are learned without that comparison.
        const bool areOfOneBasis = Basis_s::Of(copy) == Basis_s::Stored();
        const std::vector<KnownNumber_s> there = numbersWithoutObject(copy, outdatedThere);
        if (areOfOneBasis) {
            given.gone = ofShapesUnknownTo(db(), numbersWithoutObject(copy, {}));
            // Objects that arrived or have outdated numbers no longer speak for the marks that
            // they had.
            std::unordered_set<int> changed = arrived;
            for (const int kind : {PARTS, BARS, ASSEMBLIES})
                std::ranges::copy_if(objectsOfKind(kind), std::inserter(changed, changed.end()),
                                     [](int id) { return !isNumberUpToDate(id); });
            // What the copy has and this model didn't take, or no longer holds, leaves its mark
            // there without a piece here. Entries made in the loop above stay, as emplace doesn't
            // overwrite.
            for (const int type : {DB_PART, DB_REBAR, DB_ASSEMBLY})
                for (const int id : copy.Ids(type))
                    if (!came.ids.contains(id) || !db().Find(came.ids.at(id)))
                        othersThere.emplace(id, *numberOf(copy.Find(id)->record.get()));
            const auto idsThere = othersThere | std::views::keys;
            given.made = marksMade(copy, issuedThere, othersThere, {idsThere.begin(), idsThere.end()});
            std::ranges::move(marksMadeHere(issuedHere, marksBefore, arrived, changed), std::back_inserter(given.made));
            std::vector<KnownNumber_s> here = ofShapesUnknownTo(copy, numbersWithoutObject(db(), changed));
            // Takes two sorts of marks out of ours that are gone: those that weren't given here
            // after the copy last knew of us, and those that their object still has.
            std::set<std::pair<int, std::string>> known;  // to the copy, which may have given them to something else; or not gone
            for (const auto& [id, mark] : marksBefore)
                if (!isMarkedHere(id) || numberedMark(id) == mark) known.emplace(numberingKindOf(id), mark);
            std::erase_if(here, [&known](const KnownNumber_s& one) {
                return known.contains({one.series.kind, one.series.prefix + "/" + std::to_string(one.number)});
            });
            std::ranges::move(here, std::back_inserter(given.gone));
        }
        learnNumbers(there, areOfOneBasis);
    }
    noteChangedByOthers(outdated);
    // Must be filled before the loop below: it writes numbers into parts, and an assembly above
    // them could then no longer pass as up to date.
    std::unordered_set<int> current;  // as long as their parts have their marks
    for (const auto& [there, here] : came.ids)
        if (positionOf(here) && isNumberUpToDate(here) && areMembersUpToDate(here)) current.insert(here);
    // Each office has one of its own. Both know that by now, or each has given its one when it took in what the other one had before: none
    // of them is the later one.
    const auto isAtOdds = [&](int there, int here) {
        const int stamp = stampsOf(here).position;
        return parting->marksTakenBefore.contains(there) ? stamp > parting->stamp && stamp <= known
                                                         : stamp > known && !isMarkedHere(here) && !parting->markedThere.contains(there);
    };
    for (const auto& [there, here] : came.ids) {
        // Those that arrived were settled in the first loop; here come the ones that the transfer
        // didn't write, whose marks may still differ.
        if (!parting || arrived.contains(here) || !db().Find(here)) continue;
        const bool isNew = !parting->marksTakenBefore.contains(there) &&
                           (parting->markedThere.contains(there) || !isMarkedHere(here));  // it has seen ours, and another one holds there
        const db_number_s* const theirs = isNew || isAtOdds(there, here) ? numberOf(copy.Find(there)->record.get()) : nullptr;
        const db_number_s* const ours = theirs ? positionOf(here) : nullptr;
        if (!ours || !theirs->number || isAnotherOne(there, here)) continue;
        if (theirs->number == ours->number && theirs->prefix == ours->prefix) continue;
        // Ours stays and theirs is noted beside it, without a conflict, as neither is the later
        // one.
        if (isAtOdds(there, here)) {
            given.given[here] = *theirs;
            if (current.contains(here)) given.ours.insert(here);
            continue;
        }
        // A locked mark stays like one given here that the copy hasn't seen.
        const bool isKept = isMarkedHere(here) || lockOfMark(here);
        if (isKept || parting->numberedLastThere.contains(there) || given.given.contains(here)) given.given[here] = *theirs;
        if (isKept && current.contains(here)) given.ours.insert(here);
        // Has to come before setNumber, as both the old number and its text are read from the row.
        // The set is shared with the first loop, so a mark told there isn't told again.
        if (ours->number && (isKept || isGivenHere(here)) && marks.insert(numberedMark(here)).second)
            tell(isKept ? Conflict_s::Stayed : Conflict_s::Remarked, here, *ours, *theirs);
        if (isKept) continue;
        setNumber(here, *theirs);
        marked.push_back(here);
    }
    // Follows once all numbers are written, so that the marks taken over are noted together.
    noteNumbersOfOthers(marked);
    TellConflicts(told, {});
    NoteMarksOfCopy(std::move(given));
}

}  // namespace model
