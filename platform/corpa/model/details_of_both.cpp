/*
 * Puts the details of parts back in place after a read-in has brought changes into the store, and
 * merges the details that both sides have touched. Versions_c answers how an object or a part
 * stood for ours, for theirs and before. BringToTheirParts first settles the parts themselves,
 * then shares details with the pieces of divided parts, then lets the remaining details follow
 * their part from the version they were made for. Details of both sides are brought to the present
 * part as before, as ours and as theirs, and only then merged field by field. The steps write to
 * the store that later steps read, so their order matters.
 */
#include "corpa/model/details_of_both.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/bars_of_pieces.h"
#include "corpa/model/baseline.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/pieces_of_both.h"
#include "corpa/model/rows.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/rules.h"
#include "corpa/records/rebar.h"

namespace model {

namespace {

using Record_t = std::shared_ptr<const store::Record_s>;
using Records_t = std::map<int, Record_t>;

// An id means the same object for ours and for theirs here, so the bare number will do as a name
// on both sides.
std::string nameOf(int id) { return std::to_string(id); }

// Rebuilds an object as one side had it. What `sides` has no entry for is taken from `kept` or
// from the live row, so answers change with the store unless Keep was called before the write.
// `sides` is held by reference and has to outlive this object.
class Versions_c {
public:
    explicit Versions_c(const Sides_s& sides) : sides(sides) {}

    // An entry in `theirs` means that what came has met a change of ours. Without one, an object
    // that came is not ours, even if it counts as changed after the baseline.
    bool IsOurs(int id) const { return sides.theirs.contains(id) || (!sides.came.contains(id) && isChangedHere(id)); }

    // An object of ours that was not agreed on yields an empty Agreed_s, which tells callers that
    // it did not exist before. What is not ours was not changed on this side, so our version is
    // also the one before.
    Agreed_s Before(int id) const {
        if (const Agreed_s* const agreed = IsOurs(id) ? agreedOn(id) : nullptr) return *agreed;
        return IsOurs(id) ? Agreed_s() : Ours(id);
    }
    Agreed_s Ours(int id) const {
        const auto found = sides.ours.find(id);
        return found == sides.ours.end() ? now(id) : found->second;
    }
    // Where they have sent nothing for an object of ours, they still have it as it was agreed on.
    // Where it isn't ours either, the present state is theirs.
    Agreed_s Theirs(int id) const {
        const auto found = sides.theirs.find(id);
        return found != sides.theirs.end() ? found->second : IsOurs(id) ? Before(id) : now(id);
    }

    using Version_t = Agreed_s (Versions_c::*)(int) const;
    // Places given by Divide win over the records. Otherwise the part and its points are read in
    // the same version, so a side that has moved just a point gets its own place although the part
    // record is unchanged. The answer is empty if that version has no such part or lacks a point
    // that it names.
    std::optional<objects::PartThen_s> Place(int id, Version_t version) const {
        for (const auto& [one, parts] : divided)
            if (const auto part = parts.find(id); one == version && part != parts.end()) return part->second;
        const auto part = std::dynamic_pointer_cast<const db_part_s>((this->*version)(id).record);
        // A point id of 0 is allowed and gives a default Vector_c; an id other than 0 without a
        // point record makes the whole place fail.
        const auto placeOf = [&](int point) -> std::optional<Vector_c> {
            const auto record = std::dynamic_pointer_cast<const db_point_s>((this->*version)(point).record);
            return record ? std::optional(record->p) : point ? std::nullopt : std::optional(Vector_c());
        };
        const auto start = part ? placeOf(part->start) : std::nullopt, end = part ? placeOf(part->end) : std::nullopt;
        if (!start || !end) return {};
        return objects::PartThen_s{part, *start, *end, objects::WasMirrored((this->*version)(part->start).attributes.get())};
    }

    // Ours is new if it was not agreed on and did not come; theirs is new if it came without
    // taking the place of anything of ours.
    bool IsNew(int id) const {
        return IsOurs(id) ? !agreedOn(id) && !sides.came.contains(id) : sides.came.contains(id) && !sides.ours.contains(id);
    }
    void Divide(Version_t version, std::map<int, objects::PartThen_s> parts) { divided.emplace_back(version, std::move(parts)); }
    // The first state kept for an id stays, so a second call after a write does no harm to it.
    void Keep(int id) { kept.try_emplace(id, now(id)); }  // before it becomes what neither side has

private:
    static bool isChangedHere(int id) { return changedHereAfter(id, stampOfBaseline()); }
    Agreed_s now(int id) const {
        if (const auto found = kept.find(id); found != kept.end()) return found->second;
        const store::Object_s* const row = db().Find(id);
        return row ? Agreed_s{row->record, row->attributes} : Agreed_s();
    }
    const Sides_s& sides;
    std::map<int, Agreed_s> kept;
    std::vector<std::pair<Version_t, std::map<int, objects::PartThen_s>>> divided;  // as the other one has
};

// Starts only from what came: a point leads to the parts that refer to it, a part to itself, and a
// row without a father also to the parts under it. A part is answered if its present place differs
// from ours or from theirs. A version without a place doesn't count as different, as there is
// nothing to follow from.
Ids_t partsOfBoth(const Sides_s& sides, const Versions_c& versions) {  // that don't stand for both as they do now
    std::set<int> parts;
    for (const int id : sides.came) {
        const store::Object_s* const row = db().Find(id);
        if (!row) continue;
        if (row->type == DB_PART) parts.insert(id);
        const Ids_t others = row->type == DB_POINT ? db().Referrers(id, DB_PART) : row->father ? Ids_t() : objects::PartsUnder(id);
        parts.insert(others.begin(), others.end());
    }
    Ids_t both;
    for (const int id : parts) {
        const auto now = objects::PartNow(id);
        const auto isOther = [&](Versions_c::Version_t version) {
            const auto then = versions.Place(id, version);
            return then && now && !objects::StandsAs(*then, *now);
        };
        if (isOther(&Versions_c::Ours) || isOther(&Versions_c::Theirs)) both.push_back(id);
    }
    return both;
}

// One makes a column higher and the other moves it. Point by point it would come out askew.
void moveAndShape(const Versions_c& versions, const Sides_s& sides, std::map<int, Agreed_s>& incoming, std::vector<Conflict_s>& conflicts) {
    // A move may be recorded on the end points alone, so points lead to their parts here. Parts
    // with a father are left out.
    std::set<int> parts;
    for (const auto& [id, record] : sides.theirs) {
        const store::Object_s* const row = db().Find(id);
        if (row && row->type == DB_PART && !row->father) parts.insert(id);
        if (row && row->type == DB_POINT)
            for (const int part : db().Referrers(id, DB_PART))
                if (!db().Find(part)->father) parts.insert(part);
    }
    const objects::Quiet_c quiet;
    for (const int id : parts) {
        const auto before = versions.Place(id, &Versions_c::Before), ours = versions.Place(id, &Versions_c::Ours),
                   theirs = versions.Place(id, &Versions_c::Theirs);
        const auto both = before && ours && theirs ? objects::MovedAndShaped(*before, *ours, *theirs) : std::nullopt;
        const auto& now = *db().Get<db_part_s>(id);
        const auto isDragged = [&sides](int one) { return sides.dragged.contains(one); };
        if (std::ranges::any_of(std::array{id, now.start, now.end}, isDragged)) continue;  // it will be once more
        // The places found are written to the points the part has now, so a result that names
        // other points can't be used.
        if (!both || both->part->start != now.start || both->part->end != now.end) continue;
        // Only these three fields come from the joined result; the rest of the part stays as the
        // store has it.
        db_part_s part = now;
        part.contour = both->part->contour;
        part.up = both->part->up;
        part.deformingLine = both->part->deformingLine;
        std::vector<std::pair<int, std::shared_ptr<store::Record_s>>> records{{id, part.Clone()}};
        for (const auto& [point, place] : {std::pair(part.start, both->start), {part.end, both->end}})
            if (const auto* stored = db().Get<db_point_s>(point)) {
                db_point_s moved = *stored;
                moved.p = place;
                records.emplace_back(point, moved.Clone());
            }
        for (const auto& [one, record] : records) {
            db().Update(*record);
            // What was just written is no longer what they sent, so their version is handed on. An
            // entry made earlier stays.
            if (const auto came = sides.theirs.find(one); came != sides.theirs.end()) incoming.try_emplace(one, came->second);
        }
        // The part now holds both the move and the new shape, so there is nothing left to decide
        // about its place.
        DropConflictsOfPlace(id, conflicts);
    }
}

// Bars that one has divided with their part, and the other one has changed as a whole: they become whole again, to be divided once more.
std::set<int> joinBars(const Ids_t& pieces, const Versions_c& versions, Versions_c::Version_t divider, Versions_c::Version_t version,
                       const Sides_s& sides, const std::function<void(int)>& beforeChange, BarsOfPieces_c& ofPieces) {
    const objects::Quiet_c quiet;
    std::set<int> joined;
    for (const int piece : pieces)
        for (const int bars : db().Referrers(piece, DB_REBAR)) {
            // Bars that are their own whole have not been divided. The others are joined only if
            // both sides have changed the whole and the asked version has a rebar record of it.
            const int whole = objects::WholeOfDivided(bars);
            const auto as = std::dynamic_pointer_cast<const db_rebar_s>((versions.*version)(whole).record);
            if (whole == bars || !sides.theirs.contains(whole) || !as) continue;
            // Note and beforeChange come before the update and the erasing, while the store still
            // has the divided bars and the whole as they were.
            ofPieces.Note(piece, bars, (versions.*divider)(whole).record.get());
            beforeChange(whole);
            db_rebar_s record = *as;
            const db_rebar_s& now = *db().Get<db_rebar_s>(whole);
            // The whole goes back to the version of the side that didn't divide, but these nine
            // fields keep their present values, so that what the store holds of them isn't rolled
            // back.
            record.name = now.name;
            record.size = now.size;
            record.grade = now.grade;
            record.group = now.group;
            record.series = now.series;
            record.number = now.number;
            record.startHook = now.startHook;
            record.endHook = now.endHook;
            record.bendingRadii = now.bendingRadii;
            db().Update(record);
            objects::Erase(bars);
            joined.insert(whole);
        }
    return joined;
}

// One has divided a part. Answers what the other one had put on it, which has found its piece.
std::set<int> shareWithPieces(Versions_c& versions, const Sides_s& sides, std::map<int, Agreed_s>& incoming,
                              std::vector<Conflict_s>& conflicts) {
    std::set<int> shared;
    // Handed to `versions` only after both rounds. If it were done at once, the second round would
    // read places derived by the first instead of those from the records.
    std::vector<std::pair<Versions_c::Version_t, std::map<int, objects::PartThen_s>>> known;
    for (const bool isOurs : {false, true}) {
        Dividing_s both;
        for (const int id : db().Ids(DB_PART))
            if (versions.IsOurs(id) == isOurs && versions.IsNew(id)) both.pieces.push_back(id);
        if (both.pieces.empty()) continue;
        // `version` is the side that has divided, `other` the one whose details must find their
        // piece. The first round takes their pieces, the second ours.
        const auto version = isOurs ? &Versions_c::Ours : &Versions_c::Theirs, other = isOurs ? &Versions_c::Theirs : &Versions_c::Ours;
        both.parts = [&](int part) { return versions.Place(part, version); };
        both.partsOfOther = [&](int part) { return versions.Place(part, other); };
        both.before = [&](int part) { return versions.Place(part, &Versions_c::Before); };
        both.versionOfDivider = [&](int part) { return (versions.*version)(part); };
        both.isPlacedByOther = [&](int part) {
            const auto before = both.before(part), now = both.partsOfOther(part);
            return before && now && !objects::LiesAs(*before, *now);
        };
        // True if the other side has moved at least one end and each moved end was dragged by a
        // line of that side. With the start left and the end dragged it is true; with the start
        // left and the end moved by hand it is false, and so it is if both ends were left. A part
        // with a contour doesn't count.
        both.hasGoneWithLines = [&](int part) {
            const auto before = both.before(part), now = both.partsOfOther(part);
            if (!before || !now || !now->part->contour.empty()) return false;
            const std::set<int>& dragged = isOurs ? sides.draggedThere : sides.dragged;
            const bool isStartLeft = before->start == now->start, isEndLeft = before->end == now->end;
            return !(isStartLeft && isEndLeft) && (isStartLeft || dragged.contains(now->part->start)) &&
                   (isEndLeft || dragged.contains(now->part->end));
        };
        // Has to run before the store is written: Keep saves the state that Ours and Theirs fall
        // back on.
        both.beforeChange = [&](int id) {
            versions.Keep(id);
            if (sides.came.contains(id)) incoming.try_emplace(id, versions.Theirs(id));
        };
        BarsOfPieces_c ofPieces;
        const std::set<int> bars = joinBars(both.pieces, versions, version, other, sides, both.beforeChange, ofPieces);
        both.isOfOther = [&](int id) { return bars.contains(id) || (versions.IsOurs(id) != isOurs && versions.IsNew(id)); };
        const Divided_s divided = ShareWithPieces(both, conflicts);
        // A detail follows from the place that the division worked out for its part, or, if there
        // is none, from where the other side had that part.
        const Ids_t left = objects::FollowParts(divided.details, [&](int part) {
            const auto found = divided.parts.find(part);
            return found == divided.parts.end() ? both.partsOfOther(part) : std::optional(found->second);
        });
        ofPieces.SetAgain();
        known.emplace_back(other, divided.parts);
        known.emplace_back(&Versions_c::Before, divided.partsBefore);
        for (const int id : left) conflicts.push_back(LostConflict(Conflict_s::LeftBehind, *db().Find(id)));
        shared.insert(divided.details.begin(), divided.details.end());
    }
    for (const auto& [version, parts] : known) versions.Divide(version, parts);
    return shared;
}

}  // namespace

// shareWithPieces has to come before partsOfBoth, because it gives `versions` the places of
// divided parts, and these decide which parts count as different.
void BringToTheirParts(const Sides_s& sides, std::map<int, Agreed_s>& incoming, std::vector<Conflict_s>& conflicts) {
    Versions_c versions(sides);
    moveAndShape(versions, sides, incoming, conflicts);
    const std::set<int> shared = shareWithPieces(versions, sides, incoming, conflicts);
    std::set<int> details;
    for (const int part : partsOfBoth(sides, versions)) {
        const Ids_t its = objects::DetailsOf(part);
        std::ranges::copy_if(its, std::inserter(details, details.end()), [&](int id) { return !shared.contains(id); });
    }
    Ids_t ours, theirs, both;
    for (const int id : details) {
        // A detail counts together with its points: if we have changed one of its points and they
        // have sent the detail itself, it belongs to both. One that neither side has touched is
        // put in no list.
        const std::set<int> all = objects::WithTheirPoints({id});
        const bool isOurs = std::ranges::any_of(all, [&](int one) { return versions.IsOurs(one); }),
                   isTheirs = std::ranges::any_of(all, [&](int one) { return sides.came.contains(one); });
        if (isOurs || isTheirs) (isOurs && isTheirs ? both : isOurs ? ours : theirs).push_back(id);
    }
    const auto follow = [&](const Ids_t& some, Versions_c::Version_t version) {
        return objects::FollowParts(some, [&](int part) { return versions.Place(part, version); });
    };
    for (const Ids_t& left : {follow(ours, &Versions_c::Ours), follow(theirs, &Versions_c::Theirs)})
        for (const int id : left) conflicts.push_back(LostConflict(Conflict_s::LeftBehind, *db().Find(id)));

    if (both.empty()) return;
    const std::set<int> all = objects::WithTheirPoints(both);
    const objects::Quiet_c quiet;
    using Side_t = std::map<int, Agreed_s>;
    const auto sideOf = [&](Versions_c::Version_t version) {  // before the store holds any other one
        Side_t side;
        for (const int id : all) side[id] = (versions.*version)(id);
        return side;
    };
    Side_t before = sideOf(&Versions_c::Before), here = sideOf(&Versions_c::Ours), there = sideOf(&Versions_c::Theirs);
    // Writes one side, lets the details follow from the part as that side had it, and reads the
    // result back. An object without a record on that side isn't written and stays as the store
    // has it.
    const auto brought = [&](const Side_t& side, Versions_c::Version_t version) {
        for (const auto& [id, one] : side)
            if (one.record) db().Update(*one.record);
        follow(both, version);
        Records_t records;
        for (const int id : all) records[id] = db().Find(id)->record;
        return records;
    };
    // These run from left to right, so the store holds the records of the last round, theirs, when
    // the merge begins.
    const Records_t base = brought(before, &Versions_c::Before), own = brought(here, &Versions_c::Ours),
                    others = brought(there, &Versions_c::Theirs);
    // The merge below decides about these details anew and adds its own conflicts, so the earlier
    // ones would tell of a comparison that no longer holds.
    std::set<std::string> guids;
    for (const int id : both) guids.insert(db().Find(id)->guid.Text());
    std::erase_if(conflicts, [&](const Conflict_s& one) { return one.what == Conflict_s::Replaced && guids.contains(one.guid); });
    for (const int id : all) {
        // Without all three versions there is nothing to merge field by field; such an object
        // stays as the last round left it.
        if (!before[id].record || !here[id].record || !there[id].record) continue;
        // All three have been brought to the same part, so a difference is an edit of the detail
        // and not the move of its part. Rounded texts keep tiny remainders of the calculation from
        // counting as edits.
        FieldMerge_c merge(roundedFieldsAsText(*base.at(id), nameOf), roundedFieldsAsText(*own.at(id), nameOf),
                           roundedFieldsAsText(*others.at(id), nameOf));
        merge.SetAttributes(before[id].attributes.get(), here[id].attributes.get(), there[id].attributes.get());
        const std::shared_ptr<store::Record_s> merged = others.at(id)->Clone();
        merge.Merge(*own.at(id), *merged);
        db().Update(*merged);
        // Compared with the record as it came, before it followed its part. So a detail that has
        // merely gone along with the part goes into `incoming`, too.
        if (sides.came.contains(id) && fieldsAsText(*merged, nameOf) != fieldsAsText(*there[id].record, nameOf))
            incoming.try_emplace(id, there[id]);
        if (!merge.IsDisputed()) continue;
        // Both rows start as copies of the present one, so they share its identity and differ just
        // in record and attributes.
        store::Object_s mine = *db().Find(id), other = mine;
        mine.record = own.at(id);
        mine.attributes = here[id].attributes;
        other.record = others.at(id);
        other.attributes = there[id].attributes;
        conflicts.push_back(
            ReplacedConflict(db(), mine, nameOf, other, nameOf, [&](const std::string& field) { return merge.IsDisputed(field); }));
    }
}

}  // namespace model
