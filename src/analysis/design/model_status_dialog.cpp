/*
 * Shows the state of the active analysis model in four tables: a general one, and one each for
 * parts, loads and load groups. Showing the dialog fills them from the model's status queries, and
 * the detail tables get rows only where the state is other than up to date. The refresh command
 * empties the tables, lets the model check itself again and fills them anew. All four tables share
 * one row type, of which each uses its own columns.
 */
#include "analysis/design/model_status_dialog.h"

#include <string>
#include <string_view>

#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/model.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"

namespace {

constexpr char dialogName[] = "diaAnalysisModelStatus", general[] = "TableGeneralStatusInfo", partTable[] = "TablePartsStatus",
               loadTable[] = "TableLoadsStatus", groupTable[] = "TableLoadGroupStatus";
// The first is the answer for failure of the functions that return int; the second is the status
// number that textOf shows as "up to date".
constexpr int refused = 8, upToDate = 2;

struct dia_analysis_model_status_table_item_t {  // each table uses its own columns
    // The 15 bytes of a state column just hold "Status unknown" with its terminator. The 40 of an
    // info column hold the longest text of textOf, "Loadgroup direction has been modified", with
    // 37 characters. A longer text there needs wider columns here.
    char colStatusItemName[30], colItemStatus[15], colItemInfo[40];
    int PartID;
    char PartStatus[15], PartInfo[40];
    int colLoadID;
    char colLoadState[15], colLoadInfo[40];
    int colLoadGroupID;
    char colLoadGroupState[15], colLoadGroupInfo[40];
    char name[80];  // of the part, or of the load group: numbers tell nobody which one it is
};
using Row_t = dia_analysis_model_status_table_item_t;

DA_RECORD(dia_analysis_model_status_table_item_t);
#define COLUMN(member) DA_FIELD(Row_t, #member, member)
// The three IDName columns at the end share the member name. That is enough, because a row is
// inserted into one table only. The empty entry closes the list.
constexpr da_field_t columns[] = {COLUMN(colStatusItemName),
                                  COLUMN(colItemStatus),
                                  COLUMN(colItemInfo),
                                  COLUMN(PartID),
                                  COLUMN(PartStatus),
                                  COLUMN(PartInfo),
                                  COLUMN(colLoadID),
                                  COLUMN(colLoadState),
                                  COLUMN(colLoadInfo),
                                  COLUMN(colLoadGroupID),
                                  COLUMN(colLoadGroupState),
                                  COLUMN(colLoadGroupInfo),
                                  DA_FIELD(Row_t, "PartIDName", name),
                                  DA_FIELD(Row_t, "colLoadIDName", name),
                                  DA_FIELD(Row_t, "colLoadGroupIDName", name),
                                  {}};
#undef COLUMN
DA_DIALOG(diaAnalysisModelStatus, columns);

// The status or reason number is the index, so entries must keep their places. Numbers 0, 11 and
// 25 have no text and give "Status unknown", as does a number outside 0 to 26; number 1 gives an
// empty text.
const char* textOf(int status) {
    constexpr const char* texts[] = {nullptr,
                                     "",
                                     "up to date",
                                     "out of date",
                                     "not calculated",
                                     "Calculated",
                                     "modified",
                                     "not defined",
                                     "defined",
                                     "not exist",
                                     "not included",
                                     nullptr,
                                     "Part not exist",
                                     "Load not exist",
                                     "Loadgroup not exist",
                                     "Loadcombinations not exist",
                                     "Part has been modified",
                                     "Load has been modified",
                                     "Loadgroup has been modified",
                                     "LoadgroupID has been modified",
                                     "Loadgroup name has been modified",
                                     "Loadgroup type has been modified",
                                     "Loadgroup direction has been modified",
                                     "Material has been modified",
                                     "Profilename has been modified",
                                     nullptr,
                                     "Loads not exists"};
    return status >= 0 && status < std::ssize(texts) && texts[status] ? texts[status] : "Status unknown";
}

// The id is tried as a part, then as a load, and else taken as a load group. A load answers with
// the name of its group, a part with its name and profile. Empty when nothing fits.
std::string nameOf(analysis::AnalysisModel_i& model, int id) {
    if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part)) return part.name + ' ' + models().ProfileToCurrent(part.profile);
    const auto* const load = model::store::Db().Get<db_load_s>(id);
    LoadGroup_s group;
    return model.GetLoadGroup(load ? load->loadGroup : id, group) ? group.name : std::string();
}

// The member pointers choose the columns of the shared row, so one function serves parts, loads
// and load groups. A and B are deduced from the columns, which keeps their array sizes known to
// CopyUtf8.
template <size_t A, size_t B>
void fillTable(analysis::AnalysisModel_i& model, const char* table, const std::vector<StatusEntry_s>& entries, int Row_t::*id,
               char (Row_t::*status)[A], char (Row_t::*info)[B]) {
    int position = 0;
    for (const StatusEntry_s& entry : entries) {
        Row_t row{};
        row.*id = entry.id;
        tools::CopyUtf8(row.name, nameOf(model, entry.id));
        tools::CopyUtf8(row.*status, textOf(entry.status));
        // Reason 0 leaves the column empty; passed to textOf it would read "Status unknown".
        tools::CopyUtf8(row.*info, entry.reason ? textOf(entry.reason) : "");
        diaTableInsertRowAt(table, ++position, &row);
    }
}

// Only adds rows, so tables that already have some must be emptied first, as refresh does. False
// without a current model.
bool fill() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return false;
    int calculation = 0, combinations = 0, attributes = 0, parts = 0, loads = 0, groups = 0;
    // The queries stop at the first that fails. The general table then gets no rows, and states
    // not reached stay 0, which differs from upToDate, so their detail tables are filled all the
    // same.
    if (model->GetCalculationStatus(calculation) && model->GetCombinationStatus(combinations) && model->GetAttributeStatus(attributes) &&
        model->GetPartsStatus(parts) && model->GetLoadsStatus(loads) && model->GetLoadGroupsStatus(groups)) {
        const std::pair<const char*, int> items[] = {{"Calculation", calculation},
                                                     {"Loadcombinations", combinations},
                                                     {"ModelAttributes", attributes},
                                                     {"Parts", parts},
                                                     {"Loads", loads},
                                                     {"Loadgroups", groups}};
        int position = 0;
        for (const auto& [item, status] : items) {
            Row_t row{};
            tools::CopyUtf8(row.colStatusItemName, item);
            tools::CopyUtf8(row.colItemStatus, textOf(status));
            diaTableInsertRowAt(general, ++position, &row);
        }
    }
    // With parts at 2 and loads at 3, for example, the table of parts stays empty and the loads
    // are listed.
    if (parts != upToDate) fillTable(*model, partTable, model->PartsStatus(), &Row_t::PartID, &Row_t::PartStatus, &Row_t::PartInfo);
    if (loads != upToDate) fillTable(*model, loadTable, model->LoadsStatus(), &Row_t::colLoadID, &Row_t::colLoadState, &Row_t::colLoadInfo);
    if (groups != upToDate)
        fillTable(*model, groupTable, model->LoadGroupsStatus(), &Row_t::colLoadGroupID, &Row_t::colLoadGroupState,
                  &Row_t::colLoadGroupInfo);
    return true;
}

bool refresh() {
    if (!diaIsDialogDisplayed(std::string(dialogName))) return false;
    const diaCurrentDialogScope_c scope{dialogName};
    // Done before the model is looked up, so that rows of an earlier model do not stay when there
    // is none now.
    for (const char* table : {general, partTable, loadTable, groupTable}) diaTableDeleteAllRows(table);
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    int status = 0;
    if (!model) return false;
    // The model rechecks itself before UpdateStatus, and the tables are filled from the outcome
    // only if that succeeds.
    model->RecheckStatus();
    return model->UpdateStatus(1, status) && fill();
}

}  // namespace

DA_CALLBACK(diaAnalysisModelStatusCB);

// A dialog that is already displayed is refused and not filled a second time; the refresh command
// does that.
int vamStatusDialogShow() {
    if (diaIsDialogDisplayed(std::string(dialogName)) || !diaShowKitDialog(dialogName, dialogName, nullptr)) return refused;
    const diaCurrentDialogScope_c scope{dialogName};
    return scope && fill() ? 0 : refused;
}

void vamStatusDialogClose() {
    if (diaIsDialogDisplayed(std::string(dialogName))) diaDeleteKitDialog(dialogName);
}

int diaAnalysisModelStatusCB(const char*, const char*, int reason, const char* command) {
    constexpr int cancelled = 3;
    // A null command is read as an empty one, since a string_view must not be made from a null
    // pointer.
    if (std::string_view(command ? command : "") == "refresh") return refresh() ? 0 : refused;
    // Cancelling is the one other event that is answered with 0.
    return reason == cancelled ? 0 : refused;
}
