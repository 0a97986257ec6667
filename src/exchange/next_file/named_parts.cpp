// Files that name the parts which stand here.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/modify.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/import_list.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/selected_parts.h"

namespace next_file {

using model::store::Db;

namespace {

// With their cuts and fittings. Which have gone
Ids_t moveEnds(const std::vector<qzMovedPart_s>& moving) {
    // Members whose two ends shift alike, less than 1 apart, are gathered here by that shift, so
    // that one call moves them together. The vector used for a group is that of the last member
    // added to it.
    std::map<Cell_t, std::pair<Vector_c, Ids_t>> whole;  // together they stay connected
    Ids_t moved;
    for (const auto& [part, by] : moving) {
        if (geometry::Distance(by[0], by[1]) < 1) {
            auto& [way, parts] = whole[rounded({by[0]}, 1).front()];
            way = by[0];
            parts.push_back(part);
            continue;
        }
        // The part stays out of the result, and so CompareNamed counts it among those that stay.
        if (Db().Get<db_part_s>(part)->contour.size() > 1) continue;  // its corners aren't told
        // An end with no shift counts as done without a call. The &= doesn't stop early: the
        // second end is tried even after the first has failed.
        bool hasMoved = true;
        for (const int end : {0, 1})
            hasMoved &= by[size_t(end)] == Vector_c() || models().MoveSubObject(part, end + 1, SEL_PART, by[size_t(end)]);
        if (hasMoved) moved.push_back(part);
    }
    // A group is reported as moved as a whole or not at all.
    for (const auto& [cell, group] : whole)
        if (models().MoveObjects(group.second, group.first)) moved.insert(moved.end(), group.second.begin(), group.second.end());
    return moved;
}

}  // namespace

std::string Comparer_c::CompareNamed(const std::string& source, const std::vector<qzMovedPart_s>& elsewhere, const Ids_t& leftOut,
                                     Ids_t staying) {
    const geometry::SystemScope global{geoTransformation_t()};
    FindNewParts();
    // Stands ahead of the deletions and moves below; its Get() is read at the end, for the lines
    // shown with the moved parts.
    const model::ChangesSoFar_c changes;
    ReadMarks();
    // A copy: the new contents are added to it below, and it is written back only if new parts are
    // left.
    GuidsByContent_t guids = lastFiles[source];
    std::unordered_map<int, FromFile_s> told;
    Ids_t equal;
    for (const int part : parts) {
        const Shape_s shape = shapeOf(part, UntoldOf(part));
        told[part].content = shape.Content();
        if (FindEqual(shape)) equal.push_back(part);
    }
    // Equal and deleted parts are both found before any goes, so that the comparisons still see
    // every part of the file.
    const Ids_t deleted = FindDeleted(source, told);
    std::vector<std::string> namesOfDeleted;
    // Names and places have to be read while these parts still exist.
    std::ranges::transform(deleted, std::back_inserter(namesOfDeleted), qzNameAndPlace);
    for (const Ids_t& gone : {equal, deleted})
        for (const int part : gone) models().DeleteObject(part);
    // Takes out the equal parts just deleted, and whatever else went with them, since the loops
    // below read each id from the store.
    std::erase_if(parts, [](int id) { return !Db().Find(id); });
    JoinSeries("");
    for (const int part : parts) {
        // Guid, file and content come first, parted by blanks, and keysOfMark reads them back in
        // this order with a stream. A blank within one of them would shift all that follows.
        std::string mark = models().GetGuidText(part) + ' ' + source + ' ' + told[part].content;
        for (const std::string& word : wordsOf(part)) mark += ' ' + word;
        models().SetAttribute(part, markName, mark);
        // Of two parts with the same content, the later one's guid is kept.
        guids[told[part].content] = models().GetGuidText(part);
    }
    if (!parts.empty()) WriteLastFile(source, std::move(guids));

    if (!elsewhere.empty()) {
        Ids_t all = parts;
        for (const qzMovedPart_s& one : elsewhere) all.push_back(one.part);
        // Takes the new parts and those about to move together, and has to come before moveEnds
        // shifts them.
        model::objects::NoteContactsOfFile(all);
        const model::objects::Postponed_c untilAllAreThere;
        movedParts = moveEnds(elsewhere);
    }
    for (const qzMovedPart_s& one : elsewhere)
        if (!std::ranges::count(movedParts, one.part)) staying.push_back(one.part);
    // The bracket opens and closes within this statement, so its end comes before FindInOthers
    // looks at the model.
    if (!movedParts.empty()) const model::ChangeBracket connectionsFollowAtItsEnd;
    // Comes after the moves, as it goes by where the parts stand now.
    const Ids_t inOthers = FindInOthers(leftOut);
    const std::string inside = sentence("parts_imported_inside", inOthers.size(), jointNamesOf(inOthers));
    qzLeaveToUser(
        {{sentence("parts_imported_over", leftOut.size()), leftOut},
         {inside, inOthers},
         {sentence("parts_imported_elsewhere", staying.size(), jointNamesOf(staying)), staying}},
        {{sentence("parts_imported_anew", movedParts.size(), jointNamesOf(movedParts)), movedParts, qzLinesOfChanges(changes.Get())}});
    return (parts.empty() ? "" : msgGetText("info", "parts_imported") + ' ' + std::to_string(parts.size()) + ". ") +
           sentence("parts_imported_twice", equal.size()) +
           sentence("parts_imported_deleted", deleted.size(), msgShortList(namesOfDeleted)) +
           sentence("parts_imported_anew", movedParts.size(), jointNamesOf(movedParts)) +
           sentence("parts_imported_elsewhere", staying.size(), jointNamesOf(staying)) + sentence("parts_imported_over", leftOut.size()) +
           inside;
}

}  // namespace next_file
