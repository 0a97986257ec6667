/*
 * Records merges of parts in a text attribute on the end point where the whole grew, and finds
 * them again. Writer and reader share one format: the point's own GUID, then those of the parts
 * taken in, parted by spaces. Reading goes from such a note to the parts that use the point now,
 * and remaining users of a merged part can then be redirected to one of them.
 */
#include "corpa/objects/taken_in.h"

#include <sstream>
#include <string>

#include "corpa/objects/access.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"

namespace model::objects {

namespace {

std::string noteOn(int point) {
    const store::Object_s& row = *find(point);
    const store::Value_t* const value = row.Attribute(takenInAttribute);
    const std::string* const text = value ? std::get_if<std::string>(value) : nullptr;
    return text && text->starts_with(row.guid.Text()) ? text->substr(row.guid.Text().size()) : std::string();
}

}  // namespace

void NoteTakenIn(int whole, bool isBehind, int part) {
    const auto &one = *read<db_part_s>(whole), &other = *read<db_part_s>(part);
    const int point = isBehind ? one.end : one.start;
    // What the part had itself taken in, noted at either end, is carried on, so a chain of merges
    // leads to the last whole. A note is empty or begins with a space, so joining needs none.
    const std::string taken = noteOn(point) + ' ' + find(part)->guid.Text() + noteOn(other.start) + noteOn(other.end);
    db().SetAttribute(point, takenInAttribute, store::Value_t(find(point)->guid.Text() + taken));
}

std::map<store::Guid_s, int> Wholes() {
    std::map<store::Guid_s, int> wholes;
    for (const int point : db().Ids(DB_POINT)) {
        if (!find(point)->attributes) continue;
        std::istringstream guids(noteOn(point));
        for (std::string guid; guids >> guid;)
            for (const int part : db().Referrers(point, DB_PART)) wholes.emplace(store::Guid_s::Parse(guid), part);
    }
    return wholes;
}

void HandOverTo(int whole, int part) {
    for (const int user : db().Referrers(part)) {
        const int type = typeOf(user);
        if (type != DB_ASSEMBLY && type != DB_PART && type != DB_ANALYSIS_PART) Redirect(user, part, whole);
    }
}

}  // namespace model::objects
