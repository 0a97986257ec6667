/*
 * Finds objects by selection filter, GUID, position mark or texts from a dump. The first three
 * ways put what they find into the selection, while the searches by text only return identifiers.
 * For these, qztParseDumpDiff cuts phrases out of the lines, and findObjects looks for them in
 * what qztDescribeObject writes about each object. Phrases and descriptions must therefore keep
 * the format of the dumps, or nothing matches.
 */
#include "testing/object_search.h"

#include <cstdlib>
#include <memory>
#include <set>
#include <span>

#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "corpa/objects/co_component.h"
#include "corpa/records/crud.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "groups/selection_filter.h"
#include "shell/startup/appl_startup.h"
#include "testing/record_texts.h"
#include "testing/session_logs.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// Adds to what is selected. The 0 stands where qztSelectAllComponentHandles gives the number of a
// handle.
void selectObject(int id) { selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id)); }

// Of all parts: `holderOf` tells whose position counts, the part's own or that of its assembly.
template <class Holder_t>
int findByPosition(const std::string& position, const char* what, Holder_t holderOf) {
    int count = 0;
    if (position.empty()) return 0;
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) {
        const int holder = holderOf(part);
        model::Position_s mark;
        // A part without an assembly has no holder and is passed over. The mark must be equal as a
        // whole, not just contain the text.
        if (!holder || !models().GetPosition(holder, mark) || mark.text != position) continue;
        selectObject(holder);
        // Counts parts, not holders: three parts of one assembly with this position count 3,
        // though one assembly is selected.
        ++count;
    }
    logPrintf(1, "Found %d object(s) with %s %s\n", count, what, position.c_str());
    return count;
}

// Whose description holds one of the phrases; for each phrase in turn, each object once.
std::vector<int> findObjects(std::span<const std::string> phrases) {
    // One list for each phrase, so the answer can follow the order of the phrases although each
    // object is described only once.
    std::vector<std::vector<int>> found(phrases.size());
    if (phrases.empty()) return {};
    std::vector<std::string> wanted;
    for (const std::string& phrase : phrases) wanted.push_back(tools::AsciiLower(phrase));
    for (const int id : productmodel::Structural().ObjectIds()) {
        const std::string description = tools::AsciiLower(qztDescribeObject(id));
        for (size_t i = 0; i < wanted.size(); ++i)
            if (description.find(wanted[i]) != description.npos) found[i].push_back(id);
    }
    std::vector<int> ids;
    std::set<int> seen;
    // An identifier is taken the first time it is seen: the lists 7, 9 and 9, 4 give 7, 9, 4.
    for (const auto& list : found)
        for (const int id : list)
            if (seen.insert(id).second) ids.push_back(id);
    return ids;
}

}  // namespace

// The name "standard" is reserved for the reset; any other name is taken as a filter file.
int qztApplySelectionFilter(const char* filter) {
    if (!filter || !*filter) return 0;
    return std::string_view(filter) == "standard" ? ResetSelectionFilterToStandard() : ApplySelectionFilterFile(filter);
}

// The filter must be in force before the picks are filtered, and a missing one ends the call
// before the selection is touched. The result is that of the filter, so it is not 0 even when no
// object passes.
int qztSelectAllObjects(const char* filter) {
    qztFlushLogsWhenAsked();
    const int isFiltered = qztApplySelectionFilter(filter);
    if (!isFiltered) return dotRefuse("there is no selection filter " + dotQuoted(filter ? filter : ""));  // the selection stays
    drSelection_t rows;
    for (const int id : productmodel::Structural().ObjectIds())
        if (const int type = sel_get_object_select_type(id)) rows.push_back({id, 0, type});
    sel_apply_select_filter_to_picks(rows);
    selt_unselect_all();
    selt_add_list(rows, true);
    // Afterwards the standard filter is in force, whichever was set before the call.
    qztApplySelectionFilter("standard");
    qztFlushLogsWhenAsked();
    return isFiltered;
}

int qztSelectObjectByGuid(const std::string& guid) {
    // An empty GUID is never looked up and counts as not found.
    const int id = guid.empty() ? 0 : models().GetObjectByGuid(guid);
    if (!id) {
        logPrintf(1, "Could not find object by GUID (GUID=%s)\n", guid.c_str());
        return 0;
    }
    logPrintf(1, "Selecting guid=%s (id=%d, type=%d)\n", guid.c_str(), id, models().dbGetObjectType(id));
    selectObject(id);
    return 1;
}

// The part itself is the holder, so here the count is also the number of selected objects.
int qztFindObjectsByPartPosition(const std::string& position) {
    return findByPosition(position, "pos", [](int part) { return part; });
}

int qztFindObjectsByAssemblyPosition(const std::string& position) {
    return findByPosition(position, "ass pos", [](int part) { return models().GetAssemblyOf(part); });
}

// Only connections and macro components that stand by themselves count; those made by another
// component are passed over. The handles are added to the selection.
int qztSelectAllComponentHandles() {
    for (const int id : productmodel::Structural().ObjectIds()) {
        bool isInComponent = false;
        const int type = models().GetObjectType(id, &isInComponent);
        if (isInComponent || (type != DB_JOINT && type != DB_MACRO)) continue;
        const std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
        const auto* component = dynamic_cast<const coJoint_c*>(object.get());
        const size_t handles = component ? component->GetHandles().size() : 0;
        // Handles are numbered from 1, so a component with three gets 1, 2 and 3, and one without
        // any adds nothing.
        for (size_t i = 1; i <= handles; ++i) selt_select_object(SELT_ADD, id, static_cast<int>(i), sel_get_object_select_type(id));
    }
    return 0;
}

std::string qztGetObjectTypeName(int type) { return qztTypeCodeName(type); }

// ---- By the texts of a dump

std::vector<std::string> qztParseDumpDiff(const std::string& lines) {
    std::vector<std::string> phrases;
    std::string_view rest = lines;
    // The last line has no line break after it, so end becomes npos and the loop stops after that
    // line. Then the whole remainder is removed, since npos + 1 would wrap round to 0.
    for (size_t end = 0; end != rest.npos; rest.remove_prefix(end == rest.npos ? rest.size() : end + 1)) {
        end = rest.find('\n');
        std::string_view line = rest.substr(0, end);
        if (line.ends_with('\r')) line.remove_suffix(1);
        // What follows the mark of the bolts is no part of the phrase. Without the mark the line
        // stays whole.
        line = line.substr(0, line.find(" # BOLT"));
        // In a comparison "< " marks lines of the old side, which are passed over.
        if (line.starts_with("< ") || line.starts_with('#')) continue;
        // The phrase runs from the first of these words to the end of the line, so an identifier
        // in front is dropped: "> 12 Origin: 5" gives "Origin: 5". A line with neither gives
        // nothing.
        for (const char* beginning : {"FVE:", "Origin:"})
            if (const size_t at = line.find(beginning); at != line.npos) {
                phrases.emplace_back(line.substr(at));
                break;
            }
    }
    return phrases;
}

// Joins several formats of a record, so that a phrase from any of these kinds of dump can be
// found. The line break after each keeps a phrase without one from matching across two records.
std::string qztDescribeObject(int id) {
    std::string text;
    for (const std::string& record :
         {qztFormatSolidRecord(id), qztFormatPositionRecord(id), qztFormatPositionRecordV2(id, qztWithPourTypes),
          qztFormatSolidRecordV3(id, true, true, 3), qztFormatSolidRecordV3(id, true, true, 4)})
        if (!record.empty()) text += record + '\n';
    return text;
}

std::vector<int> qztFindObjectsByPhrase(const std::string& phrase) {
    if (phrase.empty() || std::atoi(phrase.c_str())) return {};  // a number is an identifier, not a phrase
    return findObjects({&phrase, 1});
}

std::vector<int> qztCollectObjectIds(const std::string& lines) { return findObjects(qztParseDumpDiff(lines)); }
