/*
 * Shows proposed profiles for parts, from an optimisation or an import, and gives them to the
 * parts on request. A run starts with vamOptimisationSetScope, which clears what was collected;
 * results are then added one by one and shown, or a finished list is shown directly. Filling the
 * table merges results into rows by group and current profile, and remembers which parts stand
 * behind each row. Applying rows changes those parts and their twins as one operation. A listener
 * on commits keeps the status column in step with the model, also after later changes.
 */
#include "analysis/design/optimisation_results.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <utility>

#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/kept_flange.h"
#include "corpa/objects/modify.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"
#include "model/components/steel_beside.h"
#include "model/operations/whole_change.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

constexpr char dialog_[] = "diaAnalysisOptimisation", table[] = "tableAnalysisOptimisation", failed[] = "FAILED";
constexpr char grouping[] = "CheckbuttonGrouping", changesOnly[] = "CheckbuttonChangesOnly";

struct dia_analysis_optimisation_table_item_t {
    char colDesignGroup[100], colOriginalProfile[58], colNewProfile[58];
    int colNumberOfBeams;
    char colAccepted[64];
    int colLimitState;
};
using Row_t = dia_analysis_optimisation_table_item_t;
DA_RECORD(dia_analysis_optimisation_table_item_t);
#define COLUMN(member) DA_FIELD(Row_t, #member, member)
constexpr da_field_t fields[] = {COLUMN(colDesignGroup),
                                 COLUMN(colOriginalProfile),
                                 COLUMN(colNewProfile),
                                 COLUMN(colNumberOfBeams),
                                 COLUMN(colAccepted),
                                 COLUMN(colLimitState),
                                 {}};
#undef COLUMN
DA_DIALOG(diaAnalysisOptimisation, fields);

// A result as it was added, before it is matched with the parts to be shown.
struct Proposal_s {
    int part = 0;
    std::string profile;
    int value = 0;
};
// Scope and purpose stay as set until the next vamOptimisationSetScope, and the functions that
// show results rely on them.
Ids_t scope;  // empty: the parts of the active model
vamPurpose_e purpose = VAM_OPTIMISATION;
// Given to each result added from now on, and shown in the end in colLimitState.
int resultValue = 0;
std::vector<Proposal_s> collected;

// One part of the shown list. Callers give group and profile; show() fills in current and
// isInScope.
struct Proposed_s {
    int part = 0;
    std::string profile, group, current;
    int value = 0;
    bool isInScope = true;
};
std::vector<Proposed_s> results;
using RowKey_t = std::array<std::string, 3>;  // what a row shows: its group, profile and proposal
// Rebuilt by each fill. Rows are found by their texts, so the key is made from the row itself,
// with the texts as they fit its columns.
std::map<RowKey_t, Ids_t> partsOfRows;        // for which its proposal stands
// Kept while the dialog's list stands, and cleared when show() gets a new one.
Ids_t applied;                                // parts that have got theirs

// The profile in the analysis model comes first; the record of the part is read only when that
// gives nothing. Empty if neither has one.
std::string profileOf(int part) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    std::string profile;
    db_part_s record;
    if (model && model->FindPart(part)) analysis::Analysis_i::Get()->GetText(model->FindPart(part), "PROFILE", profile);
    if (profile.empty() && models().ReadObjectRecord(part, DB_PART, record)) profile = record.profile;
    return profile;
}

// By what profiles are compared: what they weigh. Nothing is larger than one that has not been found.
std::optional<double> sizeOf(const std::string& profile) {
    if (profile == failed) return 99999999.0;
    CrossSection_s section;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // The measure is the area of the cross section. Without a model or a known section there is no
    // size: comparisons then leave the proposal as it was, and apply() refuses the row.
    return model && model->GetCrossSection(profile, section) ? std::optional(section.area) : std::nullopt;
}

RowKey_t keyOf(const Row_t& row) { return {row.colDesignGroup, row.colOriginalProfile, row.colNewProfile}; }

Ids_t partsOf(const Row_t& row) {
    const auto found = partsOfRows.find(keyOf(row));
    return found == partsOfRows.end() ? Ids_t() : found->second;
}

// Both conditions are needed: the part was handled here, and its record still has that profile.
// After an undo the record differs, so the part no longer counts, though it stays in applied.
bool hasItsProfile(int part, const char* proposed) {  // unless it was undone, or changed again
    db_part_s record;
    return std::ranges::count(applied, part) > 0 && models().ReadObjectRecord(part, DB_PART, record) && record.profile == proposed;
}

// Empty for a row that proposes no change. Otherwise it counts the parts that have their new
// profile: of 5 parts, 0 give No, 3 give Partly and 5 give Yes.
std::string statusOf(const Row_t& row) {
    if (std::string_view(row.colOriginalProfile) == row.colNewProfile) return {};
    const Ids_t parts = partsOf(row);
    const auto done = std::ranges::count_if(parts, [&](int id) { return hasItsProfile(id, row.colNewProfile); });
    return diaGetLabelText(!done ? "albl_No" : done == std::ssize(parts) ? "albl_Yes" : "albl_Partly");
}

int fill() {
    const diaCurrentDialogScope_c current{dialog_};
    if (!current) return 0;
    const bool isGrouped = diaIsCheckBoxOn(grouping), onlyChanges = diaIsCheckBoxOn(changesOnly);
    // Both choices are stored, so that show() can set the check boxes the same way next time.
    diaSetRegistryInt("GUI", "ADOptimisation", "UseGrouping", isGrouped);
    diaSetRegistryInt("GUI", "ADOptimisation", "ChangesOnly", onlyChanges);
    struct Shown_s {
        std::string group, current, proposed;
        double size = 0;
        int value = 0;
        Ids_t parts{};
    };
    std::vector<Shown_s> rows;
    std::map<std::pair<std::string, std::string>, size_t> places;  // by group and profile
    for (const Proposed_s& result : results) {
        if (result.current.empty() || result.profile.empty()) continue;
        // Without grouping the part's id is added to the group text, which gives each part a row
        // of its own.
        const std::string group = isGrouped ? result.group : result.group + " Id:" + std::to_string(result.part);
        // For a group and profile seen before, try_emplace leaves the stored index alone, and the
        // result joins that row.
        const auto [place, isNew] = places.try_emplace({group, result.current}, rows.size());
        if (isNew) rows.push_back({group, result.current, result.profile});
        Shown_s& row = rows[place->second];
        // In a group, a part outside the scope still has a say in the largest profile below, but
        // is not counted and will not be changed.
        if ((!isGrouped || result.isInScope) && !std::ranges::count(row.parts, result.part)) row.parts.push_back(result.part);
        const auto size = sizeOf(result.profile), before = sizeOf(result.current);
        // With proposals of area 2400 and then 2600 in one row, the second replaces the first; in
        // the other order the 2400 is skipped. A failed result counts as 99999999 and so wins over
        // ordinary sections.
        if (!size || !before || *size <= row.size) continue;  // the largest that a part of the group needs
        row.size = *size;
        row.value = result.value;
        // In an optimisation an area that differs by 1 or less is no change: for 5380.6 against
        // 5380 the current profile is proposed again. An import keeps the profile that it was
        // given.
        row.proposed = purpose == VAM_IMPORT || std::abs(*size - *before) > 1 ? result.profile : result.current;
    }
    diaTableDeleteAllRows(table);
    partsOfRows.clear();
    for (size_t i = 0; i < rows.size(); ++i) {
        const Shown_s& shown = rows[i];
        if (onlyChanges && shown.current == shown.proposed) continue;
        Row_t row{};
        tools::CopyUtf8(row.colDesignGroup, shown.group);
        tools::CopyUtf8(row.colOriginalProfile, shown.current);
        tools::CopyUtf8(row.colNewProfile, shown.proposed);
        row.colNumberOfBeams = static_cast<int>(shown.parts.size());
        // Appends, because rows whose texts became equal when cut to the columns share one entry.
        std::ranges::copy(shown.parts, std::back_inserter(partsOfRows[keyOf(row)]));
        row.colLimitState = shown.value;
        tools::CopyUtf8(row.colAccepted, statusOf(row));
        diaTableInsertRowAt(table, static_cast<int>(i) + 1, &row);
    }
    return 1;
}

// Runs after commits whether or not the dialog is open; without it the list of rows stays empty
// and nothing happens. Rows are written only where the status text has changed.
int showStatus() {  // after each change of the model
    const diaCurrentDialogScope_c current{dialog_};
    std::vector<int> rows;
    if (current) kit_dad_listgetitems(table, &rows);
    for (const int key : rows) {
        Row_t row;
        if (!diaTableGetRowSelector(table, key, &row) || statusOf(row) == row.colAccepted) continue;
        tools::CopyUtf8(row.colAccepted, statusOf(row));
        diaTableSetRow(table, key, FNK_BY_KEY, &row);
    }
    return 0;
}

int show(std::vector<Proposed_s> all) {
    // The static makes the registration happen once, at the first call, however often results are
    // shown.
    [[maybe_unused]] static const bool isListening = (models().AddCommitListener(showStatus), true);
    results = std::move(all);
    applied.clear();
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return 0;
    for (Proposed_s& result : results) {
        result.current = profileOf(result.part);
        // A part for which the import has no profile keeps its own and appears as unchanged. In an
        // optimisation the empty profile stays, and fill() leaves the part out.
        if (purpose == VAM_IMPORT && result.profile.empty()) result.profile = result.current;
        result.isInScope = scope.empty() ? model->HasPart(result.part) : std::ranges::count(scope, result.part) > 0;
    }
    // Switched on just for this dialog and off again before the checks below, so that an early
    // return can't leave it on for others.
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowKitDialog(dialog_, dialog_, nullptr);
    diaSetMinMaxButtons(0);
    const diaCurrentDialogScope_c shown{dialog_};
    if (!isShown || !shown) return 0;
    constexpr int visibility = 1;
    const int isOurs = purpose == VAM_OPTIMISATION;
    kit_dad_setfieldattribute("proposed_note", visibility, &isOurs);  // what was checked
    int isGrouped = vamOptimisationIsByGroups(), onlyChanges = 0;
    diaGetRegistryInt("GUI", "ADOptimisation", "ChangesOnly", &onlyChanges);
    // The boxes have to be set before fill(), which reads them and writes them back to the
    // registry.
    diaSetFieldValue(grouping, &isGrouped);
    diaSetFieldValue(changesOnly, &onlyChanges);
    return fill();
}

// True only if the record was really changed, so callers can collect the parts that need an
// update. A part that can't be read, or that has the profile already, gives false.
bool setProfile(int part, const std::string& profile) {
    db_part_s record;
    if (!models().ReadObjectRecord(part, DB_PART, record) || record.profile == profile) return false;
    // KeepFlange needs the record with the old profile beside the new one.
    const db_part_s before = record;
    record.profile = profile;
    model::objects::KeepFlange(before, record);
    const std::unique_ptr<productmodel::DbStructCrud_i> writer(productmodel::CrudObject_c::CreateDbStructCrud());
    if (!writer->Update(record)) return false;
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel())  // else the analysis would keep one of its own
        if (coAnalysisPart_c own; own.Select(model->GetId(), part) && !own.GetProfile().empty()) {
            own.SetProfile("");
            own.Modify();
        }
    return true;
}

// False: the profile is not known
bool apply(Row_t& row, const Ids_t* selected, Ids_t& changed) {
    const std::string profile = row.colNewProfile;
    // Nothing to do is no failure: true lets the caller go on with its next row.
    if (!*row.colDesignGroup || profile.empty() || profile == failed || profile == row.colOriginalProfile) return true;
    if (!sizeOf(profile)) {
        msgShowInfo("info", "ad_profile_not_recognized");
        return false;
    }
    for (const int part : partsOf(row)) {
        if ((selected && !std::ranges::count(*selected, part)) || hasItsProfile(part, row.colNewProfile)) continue;
        // Noted even if setProfile finds nothing to change, so a part that already had the
        // proposed profile counts as done in the status.
        applied.push_back(part);
        // The twin gets the same profile, to keep the two alike. It is reported as changed, but is
        // not added to applied.
        const int twin = models().GetTwin(part);
        if (setProfile(part, profile)) changed.push_back(part);
        if (twin && twin != part && setProfile(twin, profile)) changed.push_back(twin);
    }
    tools::CopyUtf8(row.colAccepted, statusOf(row));
    return true;
}

// The command "all" takes every row, and those that start with "selected" take the selected rows.
// Of these, "selected_sel_parts" also limits the change to parts that are selected in the model.
int diaAnalysisOptimisationPCB(const char* dialog, const char*, const char* command) {
    const std::string_view wanted = command ? command : "";
    const diaCurrentDialogScope_c current{dialog};
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!current || !model || (wanted != "all" && !wanted.starts_with("selected"))) return 0;
    msgClearInfo();
    std::vector<int> rows, positions;
    if (wanted == "all")
        kit_dad_listgetitems(table, &rows);
    else
        diaTableGetSelection(table, rows, positions);
    const Ids_t selected = analysisCollectSelectedParts();
    Ids_t concerned, changed;
    // Collects the parts of rows that propose a change, before anything is touched, for the two
    // steps that must see the old shapes.
    for (const int key : rows)
        if (Row_t row; diaTableGetRowSelector(table, key, &row) && !statusOf(row).empty())
            std::ranges::copy(partsOf(row), std::back_inserter(concerned));
    const cmdSteelBeside_c beside(concerned, cmdSteelBeside_c::RESHAPED);
    model::objects::NoteContactsOf(concerned);
    const bool isKept = mopChangeWhole({}, [&] {
        {
            // The inner block closes this bracket before CommitChanges, so that what happens at
            // its end goes into the same commit.
            const model::ChangeBracket connectionsFollowAtItsEnd;
            for (const int key : rows) {
                Row_t row;
                if (!diaTableGetRowSelector(table, key, &row)) continue;
                // An unknown profile ends the loop, but rows applied before it remain and are
                // committed below.
                if (!apply(row, wanted == "selected_sel_parts" ? &selected : nullptr, changed)) break;
                diaTableSetRow(table, key, FNK_BY_KEY, &row);
            }
        }
        // Without a changed part there is nothing to commit.
        if (changed.empty()) return;
        if (purpose == VAM_IMPORT) model->TakeImportedProfiles(changed);
        models().CommitChanges();
    });
    // The statuses were written while the change was under way, so they are worked out again from
    // the records.
    if (!isKept) return showStatus();
    if (changed.empty()) return 0;
    beside.Tell();
    // Reached only with a kept change: the analysis model takes over the new profiles, and its row
    // in the table of models then shows the status as unknown.
    model->UpdateParts(changed);
    analysisModelsTableRefreshRow(model, true, "albl_Status_unknown");
    return 0;
}

int diaAnalysisOptimisationGroupingCB() {
    fill();
    return 0;
}

// Replaces the selection in the model by the parts behind the selected rows.
int diaAnalysisOptimisationResultsTableCb(const char* dialog) {
    const diaCurrentDialogScope_c current{dialog};
    if (!current) return 0;
    selt_unselect_all();
    for (const int key : diaListGetSelectedItemVector(table))
        if (Row_t row; diaTableGetRowSelector(table, key, &row))
            for (const int part : partsOf(row)) selt_select_object(SELT_ADD, part, 0, sel_get_object_select_type(part));
    diaSetSelectedCountStatus(0);
    return 0;
}

}  // namespace

DA_CALLBACK(diaAnalysisOptimisationPCB);
DA_CALLBACK(diaAnalysisOptimisationGroupingCB);
DA_CALLBACK(diaAnalysisOptimisationResultsTableCb);

int vamOptimisationSetScope(const Ids_t& parts, vamPurpose_e wanted) {
    scope = parts;
    purpose = wanted;
    collected.clear();
    resultValue = 0;
    return 1;
}

// The 1 stands unless the registry call writes another value, so grouping is the default.
bool vamOptimisationIsByGroups() {
    int isGrouped = 1;
    diaGetRegistryInt("GUI", "ADOptimisation", "UseGrouping", &isGrouped);
    return isGrouped != 0;
}

// Looks at the list last shown, not at results that are still being collected.
bool vamOptimisationFailed() { return std::ranges::count(results, failed, &Proposed_s::profile) > 0; }

int vamOptimisationSetResultValue(int value) {
    resultValue = value;
    return 1;
}

// The key is a physical part, or the number of a member.
int vamOptimisationAddResult(int key, const std::string& text) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || text.empty()) return 0;
    // The key is tried as a part first, so a number that fits both a part and a member means the
    // part.
    const int part = model->HasPart(key) ? key : model->GetMemberPart(model->GetMemberIdOfNumber(key));
    if (!part) return 0;
    std::string profile = text;
    // Cuts a twin suffix with a code from 13 to 16: "L100X10[TWIN14-20]" becomes "L100X10", while
    // with code 12 the text stays whole. A text that begins with the suffix is left alone, as
    // nothing would remain.
    if (const size_t place = text.find("[TWIN"); place != text.npos && place > 0) {
        int code = 0, number = 0;
        if (std::sscanf(text.c_str() + place, "[TWIN%d-%d", &code, &number) == 2 && code >= 13 && code <= 16) profile.erase(place);
    }
    collected.push_back({part, std::string(tools::Trimmed(profile)), resultValue});
    return 1;
}

// The names run parallel to the parts and become their groups. Parts without a collected result
// are passed on with an empty profile.
int vamOptimisationShowCollected(const Ids_t& parts, const std::vector<std::string>& names) {
    if (!analysisGetCurrentModel() || parts.size() != names.size()) return 0;
    std::vector<Proposed_s> all;
    std::map<int, size_t> places;
    for (size_t i = 0; i < parts.size(); ++i) {
        // For a part that is listed twice the first place stays, and its results go there.
        places.try_emplace(parts[i], i);
        all.push_back({parts[i], "", names[i], "", 0});
    }
    for (const auto& [part, profile, value] : collected) {  // the larger of two
        const auto place = places.find(part);
        if (place == places.end()) continue;
        Proposed_s& result = all[place->second];
        const auto size = sizeOf(profile), before = sizeOf(result.profile);
        // The first result is taken whatever its size. A later one must be measurable and larger,
        // and brings its value along.
        if (result.profile.empty() || (size && before && *size > *before)) {
            result.profile = profile;
            result.value = value;
        }
    }
    return show(std::move(all));
}

// For results that are complete already: the three lists must have the same length, and what was
// collected is not used. The scope and purpose set last still apply.
int vamOptimisationShowResults(const Ids_t& parts, const std::vector<std::string>& profiles, const std::vector<std::string>& names) {
    if (!analysisGetCurrentModel() || parts.size() != names.size() || parts.size() != profiles.size()) return 0;
    std::vector<Proposed_s> all;
    for (size_t i = 0; i < parts.size(); ++i) all.push_back({parts[i], profiles[i], names[i], "", 0});
    return show(std::move(all));
}
