/*
 * Pairs parts that are the same in this model and in a copy, though one side has them from a file,
 * and tells whose state of them counts. The constructor first makes the GUIDs agree, then looks
 * the parts up by GUID and enters each pair with its points, assembly and cuts in `all`, by the
 * numbers here. The questions asked later go by that map and compare what a side got with the form
 * in which it was brought. A SameParts_c must be alive while the constructor runs if its pairs are
 * to count.
 */
#include "corpa/model/got_by_file.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

#include "corpa/model/dump.h"
#include "corpa/model/other_models.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/body.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// Only the text before the first dot matters: "contour.3" is a place because "contour" is one.
bool isPlace(const std::string& field) {
    static constexpr std::string_view places[]{"up", "place", "contour", "radius", "curvePlane", "segments"};
    return std::ranges::count(places, std::string_view(field).substr(0, field.find('.'))) > 0;
}

// Of two rows of one part; none: one has taken it from the other, as a whole model.
std::optional<bool> isDrawnHere(const store::Object_s& here, const store::Object_s& there) {
    const bool isBroughtHere = IsBrought(here), isBroughtThere = IsBrought(there);
    // If just one side has brought the row, the other has drawn it.
    if (isBroughtHere != isBroughtThere) return isBroughtThere;
    // If both have brought it, the one created earlier counts as drawn. With equal times, or with
    // neither brought, nobody can tell.
    return isBroughtHere && here.created != there.created ? std::optional(here.created < there.created) : std::nullopt;
}

bool hasPoints(const store::Store_c& database, const db_part_s& part) {
    return database.Get<db_point_s>(part.start) && database.Get<db_point_s>(part.end);
}

const std::set<std::string>& changedIn(const std::map<int, ChangedFields_s>& fields, int id) {
    static const std::set<std::string> none;
    const auto found = fields.find(id);
    return found == fields.end() ? none : found->second.own;
}

// Changed here after the last state that the other side knew, unless the stamp is one of those
// taken from its file.
bool isNewHere(int id, const Parting_s& parting) {
    const int stamp = stampsOf(id).content;
    return stamp > parting.knownThere && !parting.takenFromIt.contains(stamp);
}

std::vector<std::string> linesOf(const store::Record_s& record, const std::function<bool(const std::string& field)>& isWanted) {
    // Every number gets an empty name, as the numbers of two stores have nothing to do with each
    // other and would make equal rows differ.
    std::vector<std::string> lines = roundedFieldsAsText(record, [](int) { return std::string(); });
    std::erase_if(lines, [&](const std::string& line) { return !isWanted(fieldOf(line.substr(0, line.find(" = ")))); });
    return lines;
}
bool areAlike(const store::Record_s& one, const store::Record_s& other, const std::function<bool(const std::string& field)>& in) {
    return linesOf(one, in) == linesOf(other, in);
}

// Set by a SameParts_c and emptied when it ends, so two of them must not overlap.
SameParts_c::Find_t sameParts;

}  // namespace

SameParts_c::SameParts_c(Find_t find) { sameParts = std::move(find); }
SameParts_c::~SameParts_c() { sameParts = nullptr; }

GotByFile_c::GotByFile_c(store::Store_c& copy) : copy(copy), broughtThere(broughtIn(copy)) {
    // Has to come before the search below, which finds a partner by its GUID alone.
    TakeGuids();
    for (const int there : copy.Ids(DB_PART))
        if (const store::Object_s* const present = db().Find(copy.Find(there)->guid); present && present->type == DB_PART)
            Add(there, *present);
}

void GotByFile_c::TakeGuids() {
    // A deletion is known by the GUID in its trace. When the other side knows the object by
    // another GUID, the trace must take that one, or it would speak of something the other has
    // never had.
    const auto renameTrace = [](store::Store_c& database, const store::Guid_s& gone, const store::Guid_s& guid) {
        for (const int id : database.Ids(DB_DELETED_TRACE)) {
            db_deleted_s trace = *database.Get<db_deleted_s>(id);
            if (store::Guid_s::Parse(trace.guid) != gone) continue;
            trace.guid = guid.Text();
            database.Update(trace);
        }
    };
    // The side that has got the part takes the GUID of the other. If a side lacks the part and the
    // one left was not brought, the trace of the deletion is renamed instead. The order of the
    // cases matters: a piece that is gone here must be noted for LeavePieces before it is treated
    // like any other brought part.
    for (const auto& [here, there, isPiece] : sameParts ? sameParts(copy) : SameParts_c::Parts_t()) {
        const store::Object_s *const present = db().Find(here), *const incoming = copy.Find(there);
        if (incoming && isPiece && !present)
            formerPieces.push_back(incoming->id);
        else if (incoming && IsBrought(*incoming))
            TakeGuid(copy, incoming->id, here);  // which may be gone here
        else if (present && IsBrought(*present))
            TakeGuid(db(), present->id, there);
        else if (!incoming && present)
            renameTrace(copy, there, here);
        else if (incoming && !present)
            renameTrace(db(), here, there);
    }
}

void GotByFile_c::Add(int there, const store::Object_s& present) {
    const store::Object_s& incoming = *copy.Find(there);
    const int here = present.id;
    const auto &ours = *db().Get<db_part_s>(here), &theirs = *copy.Get<db_part_s>(there);
    // Without both points there is no place to compare. Equal GUIDs of the start points mean that
    // both sides have the same rows, so no file lies between them.
    if (!hasPoints(db(), ours) || !hasPoints(copy, theirs) || db().Find(ours.start)->guid == copy.Find(theirs.start)->guid) return;
    const std::optional<bool> isOurs = isDrawnHere(present, incoming);
    if (!isOurs) return;
    // For the part itself the key equals `part`; CutsAsBrought and ChangedBy tell parts from their
    // points, assemblies and cuts by this.
    all[here] = {there, here, *isOurs};
    for (const auto& [own, other] : {std::pair(ours.start, theirs.start), {ours.end, theirs.end}, {ours.assembly, theirs.assembly}}) {
        const store::Object_s *const one = db().Find(own), *const its = copy.Find(other);
        const auto* const assembly = one ? recordOf<db_assembly_s>(one) : nullptr;
        // An assembly goes with its main part only. Otherwise each of its parts would claim it,
        // and the last one would decide who has drawn it.
        if (!one || !its || one->type != its->type || (assembly && assembly->mainObject != here)) continue;
        all[own] = {other, here, *isOurs};
        if (*isOurs)
            TakeGuid(copy, other, one->guid);
        else
            TakeGuid(db(), own, its->guid);
    }
    // Cuts get no new GUIDs here: only those are paired that already agree.
    for (const int type : kindsOfCuts)
        for (const int other : copy.Referrers(there, type))
            if (const store::Object_s* const own = db().Find(copy.Find(other)->guid); own && own->type == type)
                all[own->id] = {other, here, *isOurs};
}

// Cuts that a side has got with parts drawn by the other and has not changed since. With `isHere`
// true these are cuts here, on parts drawn there.
Ids_t GotByFile_c::CutsAsBrought(bool isHere) const {
    const store::Store_c& database = isHere ? db() : copy;
    const Brought_t& brought = isHere ? broughtHere() : broughtThere;
    Ids_t cuts;
    for (const auto& [here, pair] : all) {
        if (here != pair.part || pair.isDrawnHere == isHere) continue;
        const int part = isHere ? here : pair.there;
        const bool isMoved = brought.contains(database.Get<db_part_s>(part)->start) || brought.contains(database.Get<db_part_s>(part)->end);
        // A cut needs a noted brought form to count at all. If one is noted for an end of the part
        // too, the cut counts even with another body; otherwise its body must be the same as when
        // it was brought.
        for (const int type : kindsOfCuts)
            for (const int cut : database.Referrers(part, type))
                if (const auto before = brought.find(cut);
                    before != brought.end() && (isMoved || store::SameBody(*before->second, *database.Find(cut)->record)))
                    cuts.push_back(cut);
    }
    return cuts;
}

// Takes the pieces out of `ids`, and with them the points and assemblies that nothing else uses.
void GotByFile_c::LeavePieces(Ids_t& ids) const {
    Ids_t pieces = CutsAsBrought(false);
    pieces.insert(pieces.end(), formerPieces.begin(), formerPieces.end());
    std::set<int> left(pieces.begin(), pieces.end());
    for (const int piece : pieces)
        for (const int its : referencesIn(copy, piece)) {
            // All pieces are in `left` from the start, so a point shared by two of them goes too,
            // while one that also bears a remaining part stays.
            const auto isLeft = [&](int user) { return left.contains(user); };
            const bool isOnlyIts = copy.Get<db_point_s>(its) || copy.Get<db_assembly_s>(its);
            if (isOnlyIts && std::ranges::all_of(copy.Referrers(its), isLeft)) left.insert(its);
        }
    std::erase_if(ids, [&left](int id) { return left.contains(id); });
}

// A cut that the copy still has under the same GUID remains.
void GotByFile_c::DropCuts() const {
    for (const int cut : CutsAsBrought(true))
        if (!copy.Find(db().Find(cut)->guid)) objects::Erase(cut);
}

// Only rows with a noted former state are in the map; any other is taken to be still as it was
// brought.
const store::Record_s& GotByFile_c::AsBrought(const store::Object_s& got, bool isHere) const {
    const Brought_t& brought = isHere ? broughtHere() : broughtThere;
    const auto before = brought.find(got.id);
    return before == brought.end() ? *got.record : *before->second;
}

// Takes the number of a part, or of a point, assembly or cut paired with one, and judges the whole
// part. The id must be in `all`.
GotByFile_c::Place_s GotByFile_c::PlaceOf(int id, const Parting_s& parting) const {
    const int here = all.at(id).part;
    const auto& [there, part, isDrawnHere] = all.at(here);
    const auto &ours = *db().Get<db_part_s>(here), &theirs = *copy.Get<db_part_s>(there);
    const auto isTurned = [&](bool isHere) {
        return std::ranges::any_of(isHere ? changedIn(parting.fieldsHere, here) : changedIn(parting.fieldsThere, there), isPlace);
    };
    const store::Object_s& gotPart = isDrawnHere ? *copy.Find(there) : *db().Find(here);
    // For the receiver a changed field is not enough: the place must also differ from what the
    // file brought. For the maker the changed field suffices.
    bool isMovedByMaker = isTurned(isDrawnHere),
         isMovedByReceiver = isTurned(!isDrawnHere) && !areAlike(*gotPart.record, AsBrought(gotPart, !isDrawnHere), isPlace);
    const bool isTurnedByBoth = isMovedByMaker && isMovedByReceiver;
    int64_t lastHere = db().Find(here)->modified, lastThere = copy.Find(there)->modified;
    for (const auto& [own, other] : {std::pair(ours.start, theirs.start), {ours.end, theirs.end}}) {
        const store::Object_s &one = *db().Find(own), &its = *copy.Find(other), &drawn = isDrawnHere ? one : its,
                              &got = isDrawnHere ? its : one;
        // Both ends are measured against where the file had put them, not against each other. So
        // the maker's point counts as moved if it has left the place that the receiver was given.
        const Vector_c before = store::As<db_point_s>(AsBrought(got, !isDrawnHere))->p;
        const auto isElsewhere = [&before](const store::Object_s& point) {
            constexpr double tolerance = 0.01;
            return geometry::Distance(store::As<db_point_s>(*point.record)->p, before) > tolerance;
        };
        isMovedByMaker |= isElsewhere(drawn);
        // For the receiver, a point that lies elsewhere counts only if it was also changed since
        // the copy was taken.
        isMovedByReceiver |= isElsewhere(got) && (isDrawnHere ? parting.changedThere.contains(other) : isNewHere(own, parting));
        lastHere = std::max(lastHere, one.modified);
        lastThere = std::max(lastThere, its.modified);
    }
    // If the receiver alone has moved it, his place counts, in all other cases here the maker's.
    // Drawn here and moved there: true == true, so theirs. Drawn there and moved by nobody: false
    // == false, theirs again.
    if (!isMovedByReceiver || !isMovedByMaker) return {isMovedByReceiver == isDrawnHere, false, false};
    // Both have moved it: the later change of the part or one of its points wins, and `isYounger`
    // decides only when the times are equal.
    return {lastThere == lastHere ? parting.isYounger : lastThere > lastHere, true, isTurnedByBoth};
}

FieldMerge_c::Side_e GotByFile_c::ChangedBy(int id, const std::string& field, const Parting_s& parting) const {
    const auto& [there, part, isDrawnHere] = all.at(id);
    // All place fields of a part get one answer, so that a merge doesn't put together a place from
    // halves of both.
    if (id == part && isPlace(field)) {
        const Place_s place = PlaceOf(id, parting);
        return place.isTurnedByBoth ? FieldMerge_c::Both : place.isTheirs ? FieldMerge_c::Theirs : FieldMerge_c::Ours;
    }
    const std::set<std::string>&ours = changedIn(parting.fieldsHere, id), &theirs = changedIn(parting.fieldsThere, there);
    // A number given by the receiver never counts as his change.
    const bool isChangedByReceiver = field != "number" && (isDrawnHere ? theirs : ours).contains(field);
    if (!isChangedByReceiver) return isDrawnHere ? FieldMerge_c::Ours : FieldMerge_c::Theirs;
    const store::Object_s &one = *db().Find(id), &its = *copy.Find(there), &drawn = isDrawnHere ? one : its, &got = isDrawnHere ? its : one;
    // The receiver's change stands alone only if he started from what the maker has now. For an
    // attribute that means the maker has none; for a field, that the maker's value still equals
    // the brought one. Otherwise both have a say.
    const bool isAsTold = field.starts_with('@') ? !drawn.Attribute(field.substr(1))
                                                 : areAlike(*drawn.record, AsBrought(got, !isDrawnHere),
                                                            [&field](const std::string& one) { return one == field; });
    if (!isAsTold) return FieldMerge_c::Both;
    return isDrawnHere ? FieldMerge_c::Theirs : FieldMerge_c::Ours;
}

}  // namespace model
