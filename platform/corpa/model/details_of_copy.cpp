/*
 * Brings details to the parts they lie on after a transfer from a copy of the store, in which the
 * same objects have other ids. DetailsOfCopy_c works on the shared state of the merge: `former`
 * has rows as they stood here before they were written over, and `there` leads from an id here to
 * the one in the copy. Parts are moved and lengthened first, then details are shared with the
 * pieces of divided parts. After that the details of one side follow their part, those of both
 * sides are joined, and girders are ended at concrete whose profile has changed.
 */
#include "corpa/model/details_of_copy.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <utility>

#include "corpa/model/agreed.h"
#include "corpa/model/bars_of_pieces.h"
#include "corpa/model/merge.h"
#include "corpa/model/pieces_of_both.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/objects/divisions.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// Takes over the state in WorkOfBoth_s and works on it in place. Methods marked const still write
// to `former`, to `conflicts` and to the store, so const promises little here.
class DetailsOfCopy_c : WorkOfBoth_s {
public:
    explicit DetailsOfCopy_c(const WorkOfBoth_s& both) : WorkOfBoth_s(both) {}

    void BringDetailsToTheirParts(const Transfer_s& came, bool areAllLeft) {
        std::set<int> arrived(came.inserted.begin(), came.inserted.end()), parts, details;
        arrived.insert(came.updated.begin(), came.updated.end());
        std::map<int, int> there;
        // Turns the ids of the transfer round, from here to the copy. If two foreign ids led to
        // the same object, the first would stay.
        for (const auto& [foreign, here] : came.ids) there.emplace(here, foreign);
        // Goes from everything inserted, updated or changed here to the parts concerned. Ids whose
        // row is gone yield nothing, and a point yields the parts that refer to it.
        for (const Ids_t& some : {came.inserted, came.updated, Ids_t(changedHere.begin(), changedHere.end())})
            for (const int id : some) {
                const store::Object_s* const row = db().Find(id);
                const Ids_t its = !row                    ? Ids_t()
                                  : row->type == DB_POINT ? db().Referrers(id, DB_PART)
                                  : row->type == DB_PART  ? Ids_t{id}
                                                          : Ids_t();
                parts.insert(its.begin(), its.end());
                if (row && areAllLeft && !row->father && !IsComponentType(row->type))  // something new on a part that is as here
                    std::ranges::copy_if(referencesIn(db(), id), std::inserter(parts, parts.end()),
                                         [](int one) { return db().Find(one) && db().Find(one)->type == DB_PART; });
            }
        // Details follow to where a part stands in the store, so the parts need their final place
        // before any detail is touched.
        for (const int part : parts) MoveAndLengthen(part, there);
        // Has to come before the calls of FollowParts below: it fills dividedHere and
        // dividedThere, which placeHere and placeThere ask first. The details it answers have
        // already followed and are left out from here on.
        const std::set<int> shared = ShareWithPieces(came, there, areAllLeft);
        for (const int part : parts)
            for (const int id : objects::DetailsOf(part))
                if (!shared.contains(id)) details.insert(id);
        Ids_t ours, theirs, both;
        for (const int id : details) {
            const std::set<int> all = objects::WithTheirPoints({id});
            const auto isIn = [&](const auto& some) { return std::ranges::any_of(all, [&](int one) { return some.contains(one); }); };
            // A detail that is neither changed here nor has arrived, points included, goes into no
            // list and is left alone.
            const bool isOurs = isIn(changedHere), isTheirs = isIn(arrived);
            if (isOurs || isTheirs) (isOurs && isTheirs ? both : isOurs ? ours : theirs).push_back(id);
        }
        // Each detail follows from the part as the side that worked on it had it; the way from
        // there to the present part is what it has to make up for.
        Ids_t left = objects::FollowParts(ours, [&](int part) { return placeHere(part); });
        std::ranges::copy(objects::FollowParts(theirs, [&](int part) { return placeThere(part, there); }), std::back_inserter(left));
        std::ranges::copy(JoinOnTheirParts(both, came.ids, there, arrived), std::back_inserter(left));
        for (const int id : left) conflicts.push_back(LostConflict(Conflict_s::LeftBehind, *db().Find(id)));
        objects::ForgetShapes();  // else they would follow once more
        // This notes shapes of its own, so it runs after the others have been forgotten.
        for (const int part : parts) EndGirdersAtConcrete(part, there);
        std::ranges::copy(BarsAndOpeningsOfBoth(arrived, [this](int id) { return changedHere.contains(id); }),
                          std::back_inserter(conflicts));
    }

private:
    // Gives a part as one store had it, with rows in `former` going before those in `database`.
    // The clone gets the id `here`, so that both sides can be compared under one id, but its
    // references, start and end among them, are still ids of `database`.
    static std::optional<objects::PartThen_s> placeIn(const store::Store_c& database, int id, int here,
                                                      const std::map<int, store::Object_s>& former) {
        const auto recordOf = [&](int one) {
            const auto found = former.find(one);
            const store::Object_s* const row = found == former.end() ? database.Find(one) : &found->second;
            return row ? row->record : nullptr;
        };
        const auto part = std::dynamic_pointer_cast<const db_part_s>(recordOf(id));
        const auto start = part ? std::dynamic_pointer_cast<const db_point_s>(recordOf(part->start)) : nullptr,
                   end = part ? std::dynamic_pointer_cast<const db_point_s>(recordOf(part->end)) : nullptr;
        // Both sides of each comparison must agree. A start of 0 without a record is fine and
        // gives a default Vector_c; a start of 7 without a record means that the place is unknown,
        // and so nothing is answered.
        if (!part || !start != !part->start || !end != !part->end) return std::optional<objects::PartThen_s>();
        const auto copy = std::dynamic_pointer_cast<db_part_s>(std::shared_ptr<store::Record_s>(part->Clone()));
        copy->id = here;
        const auto found = former.find(part->start);
        const store::Object_s* const point = found == former.end() ? database.Find(part->start) : &found->second;
        return std::optional(objects::PartThen_s{copy, start ? start->p : Vector_c(), end ? end->p : Vector_c(),
                                                 point && objects::WasMirrored(point->attributes.get())});
    }

    // A part that they have divided is taken as if it had been divided here, too; else the place
    // comes from `former` or the store.
    std::optional<objects::PartThen_s> placeHere(int part) const {
        const auto divided = dividedHere.find(part);
        return divided == dividedHere.end() ? placeIn(db(), part, part, former) : std::optional(divided->second);
    }
    // `former` is left empty, as it holds rows of this store and its ids mean nothing in the copy.
    // A part that the copy doesn't know has no place there.
    std::optional<objects::PartThen_s> placeThere(int part, const std::map<int, int>& there) const {
        if (const auto divided = dividedThere.find(part); divided != dividedThere.end()) return divided->second;
        const auto found = there.find(part);
        return found == there.end() ? std::nullopt : placeIn(copy, found->second, part, {});
    }

    // What is partly as here and partly as there lies on the part as the one or the other has it. So it follows as each has it, and is put
    // together from both again. Answers what stays where it is.
    Ids_t JoinOnTheirParts(const Ids_t& details, const std::map<int, int>& idsHere, const std::map<int, int>& there,
                           const std::set<int>& arrived) const {
        if (details.empty()) return {};
        using Records_t = std::map<int, std::shared_ptr<const store::Record_s>>;
        Records_t now, ours, theirs;
        for (const int id : objects::WithTheirPoints(details)) {
            // All three start with the present record. So an object that only one side has, or
            // whose type differs in the copy, still has a record in both rounds.
            now[id] = ours[id] = theirs[id] = db().Find(id)->record;
            if (const auto kept = former.find(id); kept != former.end()) ours[id] = kept->second.record;
            const auto foreign = there.find(id);
            const store::Object_s* const row = foreign == there.end() ? nullptr : copy.Find(foreign->second);
            if (!row || row->type != now[id]->type) continue;
            // A reference to something that has no counterpart here becomes 0, so that no record
            // of theirs names a missing object or a wrong one by chance of its number.
            const std::shared_ptr<store::Record_s> record = renumbered(*row->record, [&idsHere](int reference) {
                const auto here = idsHere.find(reference);
                return here == idsHere.end() || !db().Find(here->second) ? 0 : here->second;
            });
            record->id = id;
            theirs[id] = record;
        }
        const objects::Quiet_c quiet;
        // Leaves the store with this side's records after they have followed. Both maps have the
        // same ids, so the second call writes over everything that the first one has left.
        const auto bring = [&details](Records_t& side, const objects::PartsThen_t& then) {
            for (const auto& [id, record] : side) db().Update(*record);
            const Ids_t left = objects::FollowParts(details, then);
            for (auto& [id, record] : side) record = db().Find(id)->record;
            return left;
        };
        Ids_t left = bring(ours, [this](int part) { return placeHere(part); });
        for (const int id : bring(theirs, [&](int part) { return placeThere(part, there); })) objects::addOnce(left, id);
        for (const auto& [id, record] : now) {
            // What has arrived starts from theirs, and the merge worked out for it puts our fields
            // into it. What hasn't arrived is simply ours after following.
            const std::shared_ptr<store::Record_s> joined = (arrived.contains(id) ? theirs : ours).at(id)->Clone();
            if (const auto merge = merges.find(id); merge != merges.end() && arrived.contains(id))
                merge->second.Merge(*ours.at(id), *joined);
            // The number stays as the store had it before the two rounds, whatever either side's
            // record says. The cast writes to `joined`, a fresh clone that isn't in the store yet.
            if (const db_number_s* const number = numberOf(record.get()), * const its = numberOf(joined.get()); number && its)
                const_cast<db_number_s&>(*its) = *number;
            db().Update(*joined);
        }
        return left;
    }

    // Looks at what refers to the original or to the piece, as a detail may by now be on either.
    // Only contested details without a father are taken, each of them once. A piece that doesn't
    // come from a division has none.
    Ids_t detailsOfBoth(int piece) const {
        const auto division = objects::DivisionOf(piece);
        Ids_t details;
        for (const int part : division ? Ids_t{division->original, piece} : Ids_t())
            for (const int id : db().Referrers(part)) {
                const int type = db().Find(id)->type;
                const bool isDetail = type == DB_SCREW || type == DB_REBAR || type == DB_ANTIMATERIAL;
                if (isDetail && contested.contains(id) && !db().Find(id)->father) objects::addOnce(details, id);
            }
        return details;
    }

    // Who divides a part changes what lies on it. As the other one has it, it will be divided with the part once more.
    bool takeVersion(int id, int piece, bool isTheirs, const std::map<int, int>& idsHere, const std::map<int, int>& there,
                     BarsOfPieces_c& ofPieces) {
        // `isTheirs` says whose version is to be put into the store. If that side doesn't have the
        // object, nothing is changed and the answer is false.
        const auto foreign = there.find(id);
        const auto kept = former.find(id);
        const store::Object_s* const row = !isTheirs                ? kept == former.end() ? db().Find(id) : &kept->second
                                           : foreign == there.end() ? nullptr
                                                                    : copy.Find(foreign->second);
        if (!row) return false;
        const std::shared_ptr<store::Record_s> record = row->record->Clone();
        // Held by a pointer of their own, because `row` may lie in the store that is written to
        // below.
        const std::shared_ptr<const store::Attributes_t> attributes = row->attributes;
        record->id = id;
        if (isTheirs)
            store::MapReferences(*record, [&](int reference) {
                const auto here = idsHere.find(reference);
                return here == idsHere.end() ? 0 : here->second;
            });
        const objects::Quiet_c quiet;
        // The same choice the other way round: this is the object as the side that has divided the
        // part has it.
        const store::Object_s* const ofDivider = isTheirs                 ? kept == former.end() ? db().Find(id) : &kept->second
                                                 : foreign == there.end() ? nullptr
                                                                          : copy.Find(foreign->second);
        const std::shared_ptr<store::Record_s> whole = ofDivider ? ofDivider->record->Clone() : nullptr;
        if (whole) whole->id = id;
        // Bars that were split off from this one are erased, since the whole comes back and will
        // be divided again. Note has to see them before that.
        for (const int other : db().Referrers(piece, DB_REBAR)) {
            if (other == id || objects::WholeOfDivided(other) != id) continue;
            ofPieces.Note(piece, other, whole.get());
            objects::Erase(other);
        }
        db().Update(*record);
        // Without attributes an empty set is written, so that none of the other side's remain on
        // the object.
        db().SetAttributes(id, attributes ? *attributes : store::Attributes_t());
        // The version is chosen now, so a conflict already listed for it must say the same:
        // Replaced if theirs was taken, Stayed if ours was.
        for (Conflict_s& one : conflicts)
            if (one.guid == db().Find(id)->guid.Text()) one.what = isTheirs ? Conflict_s::Replaced : Conflict_s::Stayed;
        return true;
    }

    // One has divided a part. Answers what the other one had put on it, which has found its piece.
    std::set<int> ShareWithPieces(const Transfer_s& came, const std::map<int, int>& there, bool areAllLeft) {
        const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
        // New here means that the copy has no object with this guid. Ids can't tell, as the two
        // stores number their objects independently.
        const auto isNewHere = [&](int id) { return changedHere.contains(id) && !copy.Find(db().Find(id)->guid); };
        const auto isNewThere = [&](int id) { return inserted.contains(id) && there.contains(id); };
        const auto versionOf = [](const store::Object_s* row) {
            return row ? Agreed_s{row->record, row->attributes, row->father} : Agreed_s();
        };
        std::set<int> shared;
        std::map<bool, std::map<int, objects::PartThen_s>> known;  // by whose they are: ours
        // The first round takes the pieces of parts that they have divided, the second one ours.
        // In each round the other side's details are shared out.
        for (const bool isOurs : {false, true}) {
            Dividing_s both;
            const auto isNewPiece = [&](int id) {  // and not one that only one of them still has
                // A piece that the other side has deleted was known to both once, so it is no sign
                // of a new division. Theirs must also be listed as changed there, so without
                // `parting` none of theirs is found.
                const store::Guid_s& guid = db().Find(id)->guid;
                return isOurs ? isNewHere(id) && !deletedThere.contains(guid)
                              : isNewThere(id) && !deletedHere.contains(guid) && parting && parting->changedThere.contains(there.at(id));
            };
            std::ranges::copy_if(db().Ids(DB_PART), std::back_inserter(both.pieces), isNewPiece);
            if (both.pieces.empty()) continue;
            std::set<int> taken;
            BarsOfPieces_c ofPieces;
            // `isOurs` is passed on as `isTheirs` on purpose: if we have divided the part, the
            // contested details are needed as they have them, and the other way round. They have
            // to be in the store before they are shared with the pieces.
            for (const int piece : both.pieces)
                for (const int id : detailsOfBoth(piece))
                    if (takeVersion(id, piece, isOurs, came.ids, there, ofPieces)) taken.insert(id);
            both.isOfOther = [&](int id) { return taken.contains(id) || (isOurs ? isNewThere(id) : isNewHere(id)); };
            both.parts = [&](int part) { return isOurs ? placeHere(part) : placeThere(part, there); };
            both.partsOfOther = [&](int part) { return isOurs ? placeThere(part, there) : placeHere(part); };
            const auto versionThere = [&](int part) { return there.contains(part) ? versionOf(copy.Find(there.at(part))) : Agreed_s(); };
            const auto versionHere = [&](int part) {
                const auto found = former.find(part);
                return versionOf(found == former.end() ? db().Find(part) : &found->second);
            };
            both.versionOfDivider = [&](int part) { return isOurs ? versionHere(part) : versionThere(part); };
            // Asking has an effect: the conflict of a contested part is set to the side whose
            // version is answered. For a part that isn't contested the answer is empty and no
            // conflict is touched.
            both.versionOfOther = [&](int part) {  // and the user is told that it holds
                if (!contested.contains(part)) return Agreed_s();
                for (Conflict_s& one : conflicts)
                    if (one.guid == db().Find(part)->guid.Text()) one.what = isOurs ? Conflict_s::Replaced : Conflict_s::Stayed;
                return isOurs ? versionThere(part) : versionHere(part);
            };
            both.isPlacedByOther = [&](int part) {
                const db_part_s& now = *db().Get<db_part_s>(part);
                return std::ranges::any_of(std::array{now.start, now.end}, [&](int point) {
                    return isOurs ? there.contains(point) && parting && parting->changedThere.contains(there.at(point))
                                  : changedHere.contains(point);
                });
            };
            // Asks about the side that has not divided. True if a line has dragged at least one
            // end and neither end was changed in another way: start dragged and end untouched is
            // true, start dragged and end moved by hand is false. The ids in `record` and in the
            // lists of `parting` belong to the same store, so nothing is translated.
            both.hasGoneWithLines = [&](int part) {
                const auto foreign = there.find(part);
                const auto kept = former.find(part);
                const auto* const record = recordOf<db_part_s>(!isOurs ? kept == former.end() ? db().Find(part) : &kept->second
                                                               : foreign == there.end() ? nullptr
                                                                                        : copy.Find(foreign->second));
                // `parting` is read without a check after this, so it has to be set whenever
                // areAllLeft is true.
                if (!record || !areAllLeft) return false;
                const auto& dragged = isOurs ? parting->draggedThere : parting->draggedHere;
                const auto isPlaced = [&](int point) {
                    return (isOurs ? parting->changedThere : changedHere).contains(point) && !dragged.contains(point);
                };
                const std::array ends{record->start, record->end};
                return std::ranges::any_of(ends, [&](int point) { return dragged.contains(point); }) &&
                       std::ranges::none_of(ends, isPlaced);
            };
            // Saves the row before the division writes to it, as placeHere and versionHere are to
            // go on giving our former state. A row saved earlier stays.
            both.beforeChange = [&](int id) { former.try_emplace(id, *db().Find(id)); };
            const Divided_s divided = model::ShareWithPieces(both, conflicts);
            const Ids_t left = objects::FollowParts(divided.details, [&](int part) {
                const auto found = divided.parts.find(part);
                return found == divided.parts.end() ? both.partsOfOther(part) : std::optional(found->second);
            });
            for (const int id : left) conflicts.push_back(LostConflict(Conflict_s::LeftBehind, *db().Find(id)));
            ofPieces.SetAgain();
            shared.insert(divided.details.begin(), divided.details.end());
            // The places belong to the side that has not divided: when the pieces are theirs,
            // isOurs is false and known[true] becomes dividedHere below. A round that was skipped
            // leaves an empty map.
            known[!isOurs] = divided.parts;
        }
        dividedThere = std::move(known[false]);
        dividedHere = std::move(known[true]);
        return shared;
    }

    // One has made the wall thicker, and the other one a girder that ends at it.
    void EndGirdersAtConcrete(int concrete, const std::map<int, int>& there) const {
        // A side whose profile is the present one needs nothing, as its girders already end at
        // this face. For any other, its shape has to be noted before the girders are ended, as
        // that is what they are measured against.
        const auto* const now = db().Get<db_part_s>(concrete);
        if (!now || !objects::isConcretePart(*now)) return;
        for (const auto& then : {placeHere(concrete), placeThere(concrete, there)}) {
            if (!then || then->part->profile == now->profile) continue;
            objects::NoteShapeBefore(concrete, *then);
            objects::EndGirdersAtFace(concrete);
            objects::NoteFollowed(concrete);
        }
    }

    // One moves a beam and the other makes it longer: both, or it would stand askew. Nobody knows any more how long it was, but the one who
    // has moved it has left that as it was, and the other one its direction.
    void MoveAndLengthen(int part, const std::map<int, int>& there) {
        const db_part_s now = *db().Get<db_part_s>(part);
        const auto foreign = there.find(part);
        // Only a free straight part with two points that the copy knows, too, can be treated this
        // way. Those with a contour or a father are left as they are.
        if (!now.start || !now.end || !now.contour.empty() || db().Find(part)->father || foreign == there.end()) return;
        // An end that was only dragged by a line doesn't count as moved by the user.
        const auto isOurs = [&](int point) { return changedHere.contains(point) && !parting->draggedHere.contains(point); };
        const auto isTheirs = [&](int point) {
            const auto foreign = there.find(point);
            return foreign != there.end() && parting && parting->changedThere.contains(foreign->second) &&
                   !parting->draggedThere.contains(foreign->second);
        };
        // Three changed ends mean that one side has changed both, which is a move, and the other
        // just one, which is a new length. With 1 + 1 = 2 or 2 + 2 = 4 the roles can't be told
        // apart, so the part is left alone.
        const int ofUs = isOurs(now.start) + isOurs(now.end), ofThem = isTheirs(now.start) + isTheirs(now.end);
        if (ofUs + ofThem != 3) return;
        const auto ours = placeIn(db(), part, part, former), theirs = placeIn(copy, foreign->second, part, {});
        if (!ours || !theirs) return;
        const objects::PartThen_s &moved = ofUs == 2 ? *ours : *theirs, &longer = ofUs == 2 ? *theirs : *ours;
        // The end that the lengthening side has changed is the one to be put back to find the
        // state before.
        const bool isStartNew = ofUs == 2 ? isTheirs(now.start) : isOurs(now.start);
        objects::PartThen_s before = longer;
        // The direction comes from the lengthened part and the length from the moved one. Moved
        // from (0, 5) to (10, 5) it is 10 long; lengthened at its end it goes from (0, 0) to (14,
        // 0). So `way` is (10, 0) and the part ended at (10, 0) before, which tells the move of 5
        // from the lengthening of 4.
        const Vector_c way = geometry::Normalised(longer.end - longer.start) * geometry::Distance(moved.start, moved.end);
        if (isStartNew)
            before.start = before.end - way;
        else
            before.end = before.start + way;
        const auto both = objects::MovedAndShaped(before, *ours, *theirs);
        if (!both) return;
        for (const auto& [point, place] : {std::pair(now.start, both->start), {now.end, both->end}}) {
            // The row goes into `former` before the point is changed, else placeHere would take
            // the joined place for ours and details would follow from the wrong one.
            former.try_emplace(point, *db().Find(point));
            db_point_s changed = *db().Get<db_point_s>(point);
            changed.p = place;
            db().Update(changed);
        }
        const std::string guid = db().Find(part)->guid.Text();
        // Both changes of place are in the result, so conflicts about nothing but start and end
        // are dropped. One that names another field as well stays, whole.
        std::erase_if(conflicts, [&](const Conflict_s& one) {
            return one.guid == guid &&
                   std::ranges::all_of(one.fields, [](const auto& field) { return field.name == "start" || field.name == "end"; });
        });
    }

    // Compared by guid, since the ids of the copy mean nothing here.
    const std::unordered_set<store::Guid_s> deletedThere = deletedIn(copy);
    // Filled at the end of ShareWithPieces. Until then they are empty, so both of its rounds work
    // with places from the records.
    std::map<int, objects::PartThen_s> dividedHere,
        dividedThere;  // parts as one has them, that the other one has divided: as if he had, too
};

}  // namespace

// The object lives for this one call, as the places of divided parts hold for a single transfer
// only.
void BringDetailsToTheirParts(const WorkOfBoth_s& both, const Transfer_s& came, bool areAllLeft) {
    DetailsOfCopy_c(both).BringDetailsToTheirParts(came, areAllLeft);
}

}  // namespace model
