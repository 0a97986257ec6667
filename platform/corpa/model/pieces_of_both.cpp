/*
 * Joins two changes of one part: here it was divided, elsewhere it was changed as a whole.
 * ShareWithPieces groups the divisions under the part they began with; takeValues then merges the
 * other one's fields into it and its pieces, and place puts them where the changes lead. For that,
 * placesOfBoth repeats the divisions on the other one's part; where it can't, placesBesideFirst
 * lets the pieces follow the first. The answer carries the other one's part and the agreed one,
 * both divided the same way, and the details that sit on parts.
 */
#include "corpa/model/pieces_of_both.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "corpa/model/dump.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/rows.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/divisions.h"

namespace model {

namespace {

using objects::Division_s, objects::PartThen_s;
using Parts_t = std::map<int, PartThen_s>;

std::string nameOf(int id) { return std::to_string(id); }

// What says where a part is and how long, and what each part has for itself
bool isOwn(const std::string& field) {
    static const std::set<std::string> own{"start",    "end",      "up",         "contour",       "place.d1",      "place.d2",
                                           "warping1", "warping2", "shortening", "cambering",     "assembly",      "number",
                                           "twin",     "kind",     "part",       "deformingLine", "deformingAxis", "lot"};
    return own.contains(field);
}

// What stands before the first " = " of a line decides whether it is left out, so the same text
// within a value doesn't matter.
std::vector<std::string> commonFields(const store::Record_s& part) {
    std::vector<std::string> lines = fieldsAsText(part, nameOf);
    std::erase_if(lines, [](const std::string& line) { return isOwn(fieldOf(line.substr(0, line.find(" = ")))); });
    return lines;
}

void takeValues(int to, const Agreed_s& before, const Agreed_s& from, const Dividing_s& both) {  // that differ in the one from the other
    // A copy of the row, since its attributes are still read after db().Update.
    const store::Object_s now = *db().Find(to);
    if (!before.record || !from.record) return;
    // Three sides: what both began with, what the other one made of it, and what stands here now.
    // The fields of isOwn are missing from all three, so a piece's place or number doesn't count
    // as a difference.
    FieldMerge_c merge(commonFields(*before.record), commonFields(*from.record), commonFields(*now.record));
    merge.SetAttributes(before.attributes.get(), from.attributes.get(), now.attributes.get());
    if (!merge.KeepsOurs()) return;
    both.beforeChange(to);
    const std::shared_ptr<store::Record_s> merged = now.record->Clone();
    merge.Merge(*from.record, *merged);
    db().Update(*merged);
    store::Attributes_t attributes = now.attributes ? *now.attributes : store::Attributes_t();
    merge.Merge(from.attributes.get(), attributes);
    db().SetAttributes(to, std::move(attributes));
}

void place(int id, const PartThen_s& there, const Dividing_s& both) {
    both.beforeChange(id);
    db_part_s part = *db().Get<db_part_s>(id);
    const db_part_s& from = *there.part;
    part.kind = from.kind;
    part.contour = from.contour;
    part.up = from.up;
    part.place.d1 = from.place.d1;
    part.place.d2 = from.place.d2;
    part.warping1 = from.warping1;
    part.warping2 = from.warping2;
    part.shortening = from.shortening;
    part.cambering = from.cambering;
    db().Update(part);
    // The ends are rows of their own, so beforeChange has to hear of them separately. A point that
    // is missing or lies there already is left alone.
    for (const auto& [point, at] : {std::pair(part.start, there.start), {part.end, there.end}})
        if (const auto* stored = db().Get<db_point_s>(point); stored && !(stored->p == at)) {
            both.beforeChange(point);
            db_point_s moved = *stored;
            moved.p = at;
            db().Update(moved);
        }
}

// The other one has moved the whole, or made it longer. None: both have done more than can be joined.
std::optional<Parts_t> placesOfBoth(int original, const std::vector<Division_s>& divisions, const Dividing_s& both) {
    // The caller has made sure that partsOfOther knows the original and that there is at least one
    // division.
    const PartThen_s& whole = divisions.front().before;
    const auto theirs = both.partsOfOther(original), agreed = both.before ? both.before(original) : std::nullopt;
    const objects::Way_s own = agreed ? objects::WayOf(*agreed, whole) : objects::Way_s();
    // Moved here before it was divided, while the other one's change is a whole way as well: the
    // two aren't added up, and the answer is none.
    const bool haveBothMoved = agreed && !objects::LiesAs(*agreed, whole) && objects::WayOf(*agreed, *theirs).isWhole;
    if (!own.isWhole || haveBothMoved) return {};
    // `divided` repeats the divisions on the part as it was here, as a test; `wanted` does so on
    // the other one's part, moved by what had been done here before. The maps run through all
    // divisions, as a later one may divide a piece of an earlier one.
    Parts_t divided{{original, whole}}, wanted{{original, objects::Moved(*theirs, own.by)}};
    std::set<int> none;
    for (const Division_s& one : divisions)
        if (!objects::DivideAgain(one, divided, none) || !objects::DivideAgain(one, wanted, none)) return {};
    // The repeated pieces have to lie as both.parts has them. If one doesn't, the divisions alone
    // don't explain its place, and `wanted` would undo what does.
    const auto isAsDivided = [&](const auto& piece) {
        const auto now = both.parts(piece.first);
        return now && objects::LiesAs(piece.second, *now);
    };
    return std::ranges::all_of(divided, isAsDivided) ? std::optional(wanted) : std::nullopt;
}

// Or the pieces lie elsewhere since: they go the way of the first one.
Parts_t placesBesideFirst(int original, const std::vector<Division_s>& divisions, const Dividing_s& both) {
    const auto was = both.parts(original), is = objects::PartNow(original);
    const objects::Way_s way = was && is ? objects::WayOf(*was, *is) : objects::Way_s();
    // Stays empty if the first one has gone no whole way, and the pieces then remain where they
    // are. The original isn't entered, as it is the one that the others follow.
    Parts_t places;
    for (const Division_s& one : divisions)
        if (const auto piece = both.parts(one.piece); piece && way.isWhole) places[one.piece] = objects::Moved(*piece, way.by);
    return places;
}

bool isOnPart(int id) {  // and not a connection of several
    const Ids_t parts = db().Find(id) ? objects::PartsUnder(id) : Ids_t();
    return std::ranges::any_of(parts, [&](int part) { return objects::has(objects::DetailsOf(part), id); });
}

}  // namespace

void DropConflictsOfPlace(int part, std::vector<Conflict_s>& conflicts) {
    const std::string guid = db().Find(part)->guid.Text();
    // A conflict over "start" and one other field keeps the other one; it goes altogether once no
    // field is left.
    std::erase_if(conflicts, [&](Conflict_s& one) {
        if (one.guid != guid || (one.what != Conflict_s::Replaced && one.what != Conflict_s::Stayed)) return false;
        std::erase_if(one.fields, [](const Conflict_s::Field_s& field) {
            const std::string name = fieldOf(field.name);
            return name == "start" || name == "end" || name == "up" || name == "contour" || name == "deformingLine";
        });
        return one.fields.empty();
    });
}

Divided_s ShareWithPieces(const Dividing_s& both, std::vector<Conflict_s>& conflicts) {
    const objects::Quiet_c quiet;
    const objects::Postponed_c postponed;
    Divided_s result;
    std::map<int, std::vector<Division_s>> divisions;  // by the part that was whole for the other one
    std::map<int, int> wholes;
    for (const int piece : both.pieces) {
        const auto division = objects::DivisionOf(piece);
        if (!division) continue;
        // If 11 was divided off 10 and then 12 off 11, `wholes` leads 12 back over 11 to 10, and
        // both divisions stand under 10. That needs 11 ahead of 12 in both.pieces.
        const auto known = wholes.find(division->original);
        const int whole = known == wholes.end() ? division->original : known->second;
        wholes[piece] = whole;
        divisions[whole].push_back(*division);
    }
    for (const auto& [whole, all] : divisions) {
        // A whole that is itself a piece made here, or that the other one has no part for, has
        // nothing to share.
        const auto his = objects::has(both.pieces, whole) ? std::nullopt : both.partsOfOther(whole);
        if (!his) continue;
        std::set<int> details;
        for (const int id : db().Referrers(whole))
            if (both.isOfOther(id)) details.insert(id);
        const auto wasDivided = both.parts(whole);
        if (!wasDivided) continue;
        const Agreed_s before = both.versionOfDivider(whole);
        if (both.versionOfOther) takeValues(whole, before, both.versionOfOther(whole), both);
        const bool isPlaced =
            !both.hasGoneWithLines(whole) && (both.isPlacedByOther(whole) || !objects::LiesAs(*wasDivided, *objects::PartNow(whole)));
        const std::optional<Parts_t> joined = isPlaced ? placesOfBoth(whole, all, both) : std::nullopt;
        const Parts_t places = joined ? *joined : isPlaced ? placesBesideFirst(whole, all, both) : Parts_t();
        const auto divide = [&all](const PartThen_s& part, std::set<int>& withThese) {
            // The first division of a group has the whole itself as its original, since later ones
            // are what `wholes` leads back.
            Parts_t parts{{all.front().original, part}};
            for (const Division_s& one : all) objects::DivideAgain(one, parts, withThese);
            return parts;
        };
        // `details` goes in by reference and is read again at the end, so the divisions have to be
        // repeated before that loop.
        result.parts.merge(divide(*his, details));
        std::set<int> none;
        if (const auto agreed = both.before ? both.before(whole) : std::nullopt) result.partsBefore.merge(divide(*agreed, none));
        // Copied after takeValues has merged the whole, so that the pieces get the joined values
        // and not the other one's alone.
        const store::Object_s joinedWhole = *db().Find(whole);  // a profile that the other one has given it is that of the pieces, too
        for (const Division_s& one : all) takeValues(one.piece, before, {joinedWhole.record, joinedWhole.attributes}, both);
        for (const auto& [id, there] : places) place(id, there, both);
        // Joined places hold what both have done, so there is no loss of place to tell. With
        // placesBesideFirst the conflicts stay.
        if (joined) DropConflictsOfPlace(whole, conflicts);
        for (const int id : details)
            if (isOnPart(id)) result.details.push_back(id);
    }
    return result;
}

}  // namespace model
