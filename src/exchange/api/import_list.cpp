/*
 * Builds the lines of the list that an import leaves behind, each with the ids of the parts it
 * stands for. qzDifferencesOf and qzLinesOfChanges put differences into words through
 * shrDescribeFields; qzLeaveToUser turns sentences, parts and such lines into one list by way of
 * add, and selects what is to be decided. Indentation alone shows what belongs under what.
 */
#include "exchange/api/import_list.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <utility>
#include <variant>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "corpa/inquire/figures.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "model/components/selected_parts.h"
#include "sharing/conflict_list.h"
#include "view/selection/selection_table.h"

namespace {

// Starts with its own comma so that it can follow a name directly. A missing record or unknown
// extent just drops its piece, and without both the text is empty.
std::string placeOf(int part) {  // ", IPE400, 1-2/A/+5500"
    const auto* const record = model::store::Db().Get<db_part_s>(part);
    geometry::Extrema_c box;
    const std::string place = models().GetExtrema(part, 3, box) ? model::inquire::PositionCode(box, true) : "";
    return (record ? ", " + record->profile : "") + (place.empty() ? "" : ", " + place);
}

void add(std::vector<qzListLine_s>& lines, const std::vector<qzToldParts_s>& told) {
    for (const auto& [sentence, parts, details, differences] : told) {
        // An entry without a sentence is left out together with its parts and details.
        if (sentence.empty()) continue;
        lines.push_back({std::string(tools::Trimmed(sentence)), parts});
        lines.insert(lines.end(), details.begin(), details.end());
        // Parts are named one by one only if the entry brings no lines of its own; its differences
        // are shown only then, too.
        for (const int part : details.empty() ? parts : Ids_t()) {
            lines.push_back({"    " + jointNamesOf({part}) + placeOf(part), {part}});
            const auto its = differences.find(part);
            for (const std::string& text : its == differences.end() ? std::vector<std::string>() : its->second)
                lines.push_back({"        " + text, {part}});
        }
    }
}

}  // namespace

// `part` gives the left side, `other` the right. The result is empty when nothing differs, but
// also when either record can't be read.
std::vector<std::string> qzDifferencesOf(int part, int other) {
    model::Conflict_s both;
    const auto compare = [&](const char* field, const std::string& ours, const std::string& theirs) {
        if (ours != theirs) both.fields.push_back({field, ours, theirs});
    };
    const auto lengthOf = [](int id) {
        model::Value_t value;
        const bool isKnown = models().GetReportValue(id, "LENGTH", value) && std::holds_alternative<double>(value);
        // Compared as whole numbers, so 5999.6 and 6000.4 both read "6000" and count as equal. An
        // unknown length is an empty text, which differs from any known one.
        return isKnown ? std::to_string(std::lround(std::get<double>(value))) : "";
    };
    const auto *const own = model::store::Db().Get<db_part_s>(part), *const its = model::store::Db().Get<db_part_s>(other);
    if (!own || !its) return {};
    compare("profile", own->profile, its->profile);
    compare("material", own->material, its->material);
    compare("length", lengthOf(part), lengthOf(other));
    return shrDescribeFields(both);
}

std::string qzNameAndPlace(int part) {
    const auto* const record = model::store::Db().Get<db_part_s>(part);
    std::string text = (record ? record->name : "") + placeOf(part);
    // placeOf joins with ", "; here "RAFTER, IPE400, 1-2/A/+5500" becomes one phrase without
    // commas.
    StdStringReplaceAll(text, ", ", " ");
    return text;
}

// The fewest first: two other profiles in a frame that has moved as a whole.
std::vector<qzListLine_s> qzLinesOfChanges(const model::News_s& news) {
    std::map<std::string, std::vector<qzListLine_s>> kinds;  // by what has changed: "Profile, Position"
    for (const model::Conflict_s& one : news.all) {
        const model::store::Object_s* const row = model::store::Db().Find(model::store::Guid_s::Parse(one.guid));
        const std::vector<std::string> changes = shrDescribeFields(one);
        // Parts that are no longer in the store, other objects and changes without a description
        // don't get a line, nor are they counted in a heading.
        if (!row || row->type != DB_PART || changes.empty()) continue;
        // The set sorts the labels and drops repeated ones, so parts with the same changes in
        // another order still fall into one group.
        std::set<std::string> labels;
        for (const std::string& change : changes) labels.insert(change.substr(0, change.find(':')));
        std::string kind;
        for (const std::string& label : labels) kind += (kind.empty() ? "" : ", ") + label;
        std::vector<qzListLine_s>& lines = kinds[kind];
        // The first line of a group is its heading. It collects the ids of all its parts, so that
        // choosing it selects the whole group; its number follows once the group is complete.
        if (lines.empty()) lines.push_back({"    " + kind + ": ", {}});
        lines[0].objects.push_back(row->id);
        lines.push_back({"        " + jointNamesOf({row->id}) + placeOf(row->id), {row->id}});
        for (const std::string& change : changes) lines.push_back({"            " + change, {row->id}});
    }
    std::vector<std::vector<qzListLine_s>> groups;
    for (auto& lines : std::views::values(kinds)) groups.push_back(std::move(lines));
    // Groups of equal size keep the alphabetical order of the map.
    std::ranges::stable_sort(groups, {}, [](const auto& lines) { return lines[0].objects.size(); });
    std::vector<qzListLine_s> all;
    for (std::vector<qzListLine_s>& lines : groups) {
        lines[0].text += std::to_string(lines[0].objects.size());
        std::ranges::move(lines, std::back_inserter(all));
    }
    // The news may count more changes than it lists: with 120 counted and 100 listed, 20 are told
    // as more. The minimum keeps the unsigned difference from wrapping round when fewer are
    // counted than listed.
    const size_t more = size_t(news.Count()) - std::min(size_t(news.Count()), news.all.size());
    if (more) all.push_back({"    " + (diaGetLabelText("albl_News_more") + (' ' + std::to_string(more))), {}});
    return all;
}

void qzLeaveToUser(const std::vector<qzToldParts_s>& toDecide, const std::vector<qzToldParts_s>& others) {
    std::vector<qzListLine_s> lines;
    add(lines, toDecide);
    // The user's selection is replaced only if there is something to decide on.
    if (!lines.empty()) {
        selt_unselect_all();
        for (const qzToldParts_s& told : toDecide)
            for (const int id : told.parts) selt_select_object_by_text(std::to_string(id).c_str(), false);
        // Once, after the whole selection is made, rather than for each part.
        sel_notify_listeners();
    }
    const auto tellsDetails = [](const qzToldParts_s& told) { return !told.sentence.empty() && !told.lines.empty(); };
    // Without anything to decide, the others are worth a list only if one of them has lines of its
    // own; mere sentences with parts leave it empty.
    if (!lines.empty() || std::ranges::any_of(others, tellsDetails)) add(lines, others);
    // Called with no lines as well, since that is what closes an earlier list.
    qzShowObjectsInListDialog("import_changes", "albl_Import_to_look_at", lines);
}
