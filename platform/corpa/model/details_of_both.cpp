#include "corpa/model/details_of_both.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/rows.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/part_details.h"
#include "fundora/text.h"

namespace model {

namespace {

using Record_t = std::shared_ptr<const store::Record_s>;
using Records_t = std::map<int, Record_t>;

std::string nameOf(int id) { return std::to_string(id); }

// Two ways to one place differ in the last digits.
std::vector<std::string> roundedFields(const store::Record_s& record) {
    std::vector<std::string> lines = fieldsAsText(record, nameOf);
    for (std::string& line : lines) {
        const size_t value = line.find(" = ") + 3;
        if (line[value] == '"') continue;
        std::istringstream words(line.substr(value));
        line.resize(value);
        for (std::string word; words >> word; line += word + ' ')
            if (const auto number = tools::ReadNumber(word)) word = tools::ShortestNumber(std::round(*number * 100) / 100 + 0.0);
    }
    return lines;
}

class Versions_c {
public:
    explicit Versions_c(const Sides_s& sides) : sides(sides) {}

    bool IsOurs(int id) const { return sides.theirs.contains(id) || (!sides.came.contains(id) && isChangedHere(id)); }

    Agreed_s Before(int id) const {
        if (const Agreed_s* const agreed = IsOurs(id) ? agreedOn(id) : nullptr) return *agreed;
        return IsOurs(id) ? Agreed_s() : Ours(id);
    }
    Agreed_s Ours(int id) const {
        const auto found = sides.ours.find(id);
        return found == sides.ours.end() ? now(id) : found->second;
    }
    Agreed_s Theirs(int id) const {
        const auto found = sides.theirs.find(id);
        return found != sides.theirs.end() ? found->second : IsOurs(id) ? Before(id) : now(id);
    }

    using Version_t = Agreed_s (Versions_c::*)(int) const;
    std::optional<objects::PartThen_s> Place(int id, Version_t version) const {
        const auto part = std::dynamic_pointer_cast<const db_part_s>((this->*version)(id).record);
        const auto placeOf = [&](int point) -> std::optional<Vector_c> {
            const auto record = std::dynamic_pointer_cast<const db_point_s>((this->*version)(point).record);
            return record ? std::optional(record->p) : point ? std::nullopt : std::optional(Vector_c());
        };
        const auto start = part ? placeOf(part->start) : std::nullopt, end = part ? placeOf(part->end) : std::nullopt;
        return start && end ? std::optional(objects::PartThen_s{part, *start, *end}) : std::nullopt;
    }

private:
    static bool isChangedHere(int id) { return changedHereAfter(id, stampOfBaseline()); }
    static Agreed_s now(int id) {
        const store::Object_s* const row = db().Find(id);
        return row ? Agreed_s{row->record, row->attributes} : Agreed_s();
    }
    const Sides_s& sides;
};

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
        if (!both || both->part->start != now.start || both->part->end != now.end) continue;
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
            if (const auto came = sides.theirs.find(one); came != sides.theirs.end()) incoming.try_emplace(one, came->second);
        }
        const std::string guid = db().Find(id)->guid.Text();
        std::erase_if(conflicts, [&](Conflict_s& one) {
            if (one.guid != guid || one.what != Conflict_s::Replaced) return false;
            std::erase_if(one.fields, [](const Conflict_s::Field_s& field) {
                const std::string name = fieldOf(field.name);
                return name == "start" || name == "end" || name == "up" || name == "contour" || name == "deformingLine";
            });
            return one.fields.empty();
        });
    }
}

}  // namespace

void BringToTheirParts(const Sides_s& sides, std::map<int, Agreed_s>& incoming, std::vector<Conflict_s>& conflicts) {
    const Versions_c versions(sides);
    moveAndShape(versions, sides, incoming, conflicts);
    std::set<int> details;
    for (const int part : partsOfBoth(sides, versions)) {
        const Ids_t its = objects::DetailsOf(part);
        details.insert(its.begin(), its.end());
    }
    Ids_t ours, theirs, both;
    for (const int id : details) {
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
    const auto brought = [&](const Side_t& side, Versions_c::Version_t version) {
        for (const auto& [id, one] : side)
            if (one.record) db().Update(*one.record);
        follow(both, version);
        Records_t records;
        for (const int id : all) records[id] = db().Find(id)->record;
        return records;
    };
    const Records_t base = brought(before, &Versions_c::Before), own = brought(here, &Versions_c::Ours),
                    others = brought(there, &Versions_c::Theirs);
    std::set<std::string> guids;
    for (const int id : both) guids.insert(db().Find(id)->guid.Text());
    std::erase_if(conflicts, [&](const Conflict_s& one) { return one.what == Conflict_s::Replaced && guids.contains(one.guid); });
    for (const int id : all) {
        if (!before[id].record || !here[id].record || !there[id].record) continue;
        FieldMerge_c merge(roundedFields(*base.at(id)), roundedFields(*own.at(id)), roundedFields(*others.at(id)));
        merge.SetAttributes(before[id].attributes.get(), here[id].attributes.get(), there[id].attributes.get());
        const std::shared_ptr<store::Record_s> merged = others.at(id)->Clone();
        merge.Merge(*own.at(id), *merged);
        db().Update(*merged);
        if (sides.came.contains(id) && fieldsAsText(*merged, nameOf) != fieldsAsText(*there[id].record, nameOf))
            incoming.try_emplace(id, there[id]);
        if (!merge.IsDisputed()) continue;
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
