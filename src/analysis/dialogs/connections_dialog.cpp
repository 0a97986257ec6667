// The parts that one part is joined to in the active analysis model, and how.

#include <algorithm>

#include "analysis/dialogs/column_options.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/objects/co_part.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// The name of the table is also the command by which OnCommand recognises an action in it.
constexpr char dialog_[] = "analysis_part_connections_dialog", table[] = "Connections";

// A row of the table, kept under the id of the other part. Status and linkage hold codes of the
// dialog's own, not the values of the model: rowOf translates from the model, connectionOf back to
// it.
struct dia_analysis_connectivity_table_t {
    char OtherPart[80];
    int ConnectionType;  // 1 added by the user
    int ConnectionStatus, Linkage, OtherPartLinkage;
};
using Row_t = dia_analysis_connectivity_table_t;
DA_RECORD(dia_analysis_connectivity_table_t);
constexpr da_field_t fields[] = {DA_FIELD(Row_t, "OtherPart", OtherPart),
                                 DA_FIELD(Row_t, "ConnectionType", ConnectionType),
                                 DA_FIELD(Row_t, "ConnectionStatus", ConnectionStatus),
                                 DA_FIELD(Row_t, "Linkage", Linkage),
                                 DA_FIELD(Row_t, "OtherPartLinkage", OtherPartLinkage),
                                 {}};
DA_DIALOG(analysis_part_connections_dialog, fields);

// The position of a label is its code, so these arrays and the two enums below must change
// together: status 3 is NEVER and shows the fourth label.
constexpr const char *statusLabels[] =
    {"albl__", "albl_ad_automatic_no", "albl_ad_automatic_yes", "albl_ad_disabled_always", "albl_ad_enabled_always", "albl_Automatic"},
                     *linkageLabels[] = {"albl__",
                                         "albl_ad_link_auto_merged",
                                         "albl_ad_link_auto_rigid_link",
                                         "albl_ad_link_manual_merge",
                                         "albl_ad_link_manual_rigid_link",
                                         "albl_ad_link_rigidlink_master_pin",
                                         "albl_ad_link_rigidlink_slave_pin",
                                         "albl_ad_link_rigidlink_both_pin",
                                         "albl_Automatic"};
enum Status_e { NO_STATUS, JOINED_NOT, JOINED, NEVER, ALWAYS, AUTOMATIC };
// Codes 1 and 2 tell what the model has found, 3 to 7 are the user's choices, and 8 gives the
// decision back to the model.
enum Linkage_e {
    NO_LINKAGE,
    MERGED,
    LINKED,
    FIRST_WANTED,
    AUTOMATIC_LINKAGE = 8
};  // those wanted by the user stand in the library's order

// A code outside the array is shown as its number. Negative ones must be caught before the cast,
// which would turn them into huge indexes.
std::string labelOf(std::span<const char* const> labels, int code) {
    return code >= 0 && code < std::ssize(labels) ? diaGetLabelText(labels[static_cast<size_t>(code)]) : std::to_string(code);
}

// The labels are a template argument, as the callback's parameters don't carry them. Each instance
// has its own static string, so the returned text holds until the next call with the same labels.
template <const auto& labels>
const void* formatCode(const char*, const char*, int kind, const int32_t* code) {
    static std::string shown;
    return kind == 1 && code ? (shown = labelOf(labels, *code)).c_str() : nullptr;
}

// Shared by the dialog and the free functions here. While it is 0, connections gives an empty list
// and Write does nothing.
int current = 0;  // part

// As it would be shown without the choices of this dialog, and as it is
Row_t rowOf(const FoundConnection_s& connection) {
    // A choice of the user comes first and is shifted to the table's codes: LINKAGE_MERGE becomes
    // 3, the value after it 4. Without one, isLinked is tested before isJoined, so that a
    // connection with both set is shown as linked, not as merged.
    const auto linkage = [&](int wanted) {
        return wanted >= LINKAGE_MERGE && wanted <= LINKAGE_BOTH_PINS ? FIRST_WANTED + wanted - LINKAGE_MERGE
               : connection.isLinked                                  ? LINKED
               : connection.isJoined                                  ? MERGED
                                                                      : NO_LINKAGE;
    };
    Row_t row{};
    coPart_c part;
    // A part that can't be selected still gets a text, by its id alone, such as ID57.
    tools::CopyUtf8(row.OtherPart, (part.Select(connection.other) ? part.GetText() + ' ' : "") + "ID" + std::to_string(connection.other));
    row.ConnectionType = connection.wanted.added;
    // Never and always hide what was found; the joined state shows only where the user has fixed
    // nothing.
    row.ConnectionStatus = connection.wanted.status == CONNECTION_NEVER    ? NEVER
                           : connection.wanted.status == CONNECTION_ALWAYS ? ALWAYS
                           : connection.isJoined                           ? JOINED
                                                                           : JOINED_NOT;
    row.Linkage = linkage(connection.wanted.linkageA);
    row.OtherPartLinkage = linkage(connection.wanted.linkageB);
    return row;
}

// The reverse of rowOf. Codes that only tell what the model has found go back as automatic, so
// writing an untouched row doesn't turn a finding into a choice of the user.
PartConnection_s connectionOf(int other, const Row_t& row) {
    const auto linkage = [](int shown) {
        // Code 5 gives LINKAGE_MERGE + 2, while 0, 1, 2 and 8 all give automatic.
        return shown >= FIRST_WANTED && shown < AUTOMATIC_LINKAGE ? shown - FIRST_WANTED + LINKAGE_MERGE : LINKAGE_AUTOMATIC;
    };
    PartConnection_s wanted;
    wanted.a = current;
    wanted.b = other;
    wanted.added = row.ConnectionType == 1;
    wanted.linkageA = linkage(row.Linkage);
    wanted.linkageB = linkage(row.OtherPartLinkage);
    // A row that the user added has status 0 until one is chosen. It has to be written as always,
    // or the wish to join the parts would be lost as automatic.
    wanted.status = row.ConnectionStatus == NEVER                                                           ? CONNECTION_NEVER
                    : row.ConnectionStatus == ALWAYS || (wanted.added && row.ConnectionStatus == NO_STATUS) ? CONNECTION_ALWAYS
                                                                                                            : CONNECTION_AUTOMATIC;
    return wanted;
}

std::vector<FoundConnection_s> connections() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model && current ? model->GetConnections(current) : std::vector<FoundConnection_s>();
}

// The keys of the rows, which are the ids of the other parts.
Ids_t rows() {
    Ids_t ids;
    kit_dad_listgetitems(table, &ids);
    return ids;
}

// A listener is a plain function without access to the dialog object, so it passes the change on
// as a command, and OnCommand then updates the buttons.
void selectionChanged() { diaSendCommandToDialog(dialog_, "SelectionChanged", nullptr); }

// Get fills the table from the model; adding, removing and choosing options change only the table.
// Not until OK or Apply does Write compare the table with the model and store the choices.
class diaAnalysisPartConnectivity_ci : public diaCommonDialog_ci {
public:
    diaAnalysisPartConnectivity_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // The variable outlives the dialog, so the part of an earlier one is cleared before this
        // one is shown.
        current = 0;
        DisplayDirect();
        sel_add_listener(selectionChanged);
    }
    // Must match the registration in the constructor, or the listener would go on sending commands
    // to a dialog that is gone.
    ~diaAnalysisPartConnectivity_ci() override { sel_remove_listener(selectionChanged); }
    bool OnCommand(const DString_c& command) override;
    bool GetFromObject(const int* id) override {
        const int type = id ? models().GetObjectType(*id) : 0;
        if (type != DB_PART && type != DB_ANALYSIS_PART) return false;  // Get goes on to the next selected object
        // For an analysis part the physical part behind it is taken, so both kinds of selection
        // lead to the same table.
        current = type == DB_PART ? *id : analysis::Analysis_i::Get()->GetPhysicalPartOf(*id);
        // The rows are built anew from the model, so changes that weren't applied are dropped
        // here.
        diaTableDeleteAllRows(table);
        for (const FoundConnection_s& connection : connections()) {
            const Row_t row = rowOf(connection);
            diaTableInsertRowAt(table, connection.other, &row);
        }
        coPart_c part;
        diaSetFrameTitle(m_Name, (std::string(diaGetLabelText("albl_Connections_in_the_analysis_model")) + " - " +
                                  (part.Select(current) ? part.GetText() + ' ' : "") + std::to_string(current))
                                     .c_str());
        UpdateButtons();
        return true;
    }

private:
    void UpdateButtons() {
        const Ids_t selected = analysisCollectSelectedParts(), known = rows();
        // Add can be used when at least one selected part is neither the current one nor already
        // in the table, the same test by which AddParts skips parts.
        diaSetFieldAttributeFlag("Add", diaFieldSensitive, current && std::ranges::any_of(selected, [&](int id) {
                                                               return id != current && !std::ranges::count(known, id);
                                                           }));
        diaSetFieldAttributeFlag("Remove", diaFieldSensitive, !diaListGetSelectedItemVector(table).empty());
    }
    void AddParts();
    void Remove();
    void OnTable();
    void SetOptions(int other);
    void Write();
};

bool diaAnalysisPartConnectivity_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_OK" || command == "COMMAND_APPLY") {
        Write();
        // Reads the connections again, so that the table shows what the model has made of the
        // choices.
        if (command == "COMMAND_APPLY") GetFromObject(&current);
    } else if (command == table) {
        OnTable();
    } else if (command == "Add") {
        AddParts();
    } else if (command == "Remove") {
        Remove();
    } else if (command == "SelectionChanged") {
        UpdateButtons();
    } else {
        return diaCommonDialog_ci::OnCommand(command);
    }
    return true;
}

void diaAnalysisPartConnectivity_ci::AddParts() {
    const Ids_t known = rows();
    for (const int id : analysisCollectSelectedParts()) {
        if (id == current || std::ranges::count(known, id)) continue;
        FoundConnection_s added;
        added.other = id;
        // rowOf serves here for the text of the part. The type is then set to added by the user,
        // and the codes to 0, nothing chosen yet.
        Row_t row = rowOf(added);
        row.ConnectionType = 1;
        row.ConnectionStatus = row.Linkage = row.OtherPartLinkage = 0;
        diaTableInsertRowAt(table, id, &row);
    }
    UpdateButtons();
}

// What the user has added goes; what the model has made by itself is switched off.
void diaAnalysisPartConnectivity_ci::Remove() {
    for (const int id : diaListGetSelectedItemVector(table)) {
        Row_t row;
        if (!diaTableGetRowSelector(table, id, &row)) continue;
        // Matters only for a row that stays. One found by the model must stay in the table,
        // because Write clears only missing rows that the user had added; if it were deleted,
        // nothing would be written and the parts would remain joined.
        row.ConnectionStatus = NEVER;
        row.ConnectionType ? diaTableDeleteRow(table, id) : diaTableSetRow(table, id, FNK_BY_KEY, &row);
    }
    UpdateButtons();
}

void diaAnalysisPartConnectivity_ci::OnTable() {
    const std::vector<int> selected = diaListGetSelectedItemVector(table);
    selt_unselect_all();
    for (const int id : selected) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    UpdateButtons();
    // The options belong to the whole column but depend on what the model has found for one row,
    // so they are set only when exactly one is selected.
    if (selected.size() == 1) SetOptions(selected.front());
}

// What can be chosen for a row: as it is by itself, and the user's choices
void diaAnalysisPartConnectivity_ci::SetOptions(int other) {
    Row_t row;
    const std::vector<FoundConnection_s> all = connections();
    const auto found = std::ranges::find(all, other, &FoundConnection_s::other);
    if (!diaTableGetRowSelector(table, other, &row)) return;
    // What the model holds now, as opposed to the row, which may have unsaved choices. A row just
    // added isn't in the model yet and stands for itself.
    const Row_t known = found == all.end() ? row : rowOf(*found);
    const auto fill = [&](const char* column, const char* name, std::span<const char* const> labels, int automatic, int last, int shown) {
        std::vector<std::pair<int, std::string>> options;
        const auto offer = [&](int code) { options.emplace_back(code, labelOf(labels, code)); };
        // Codes 1 and 2 are the model's own finding, and choosing them already means automatic, so
        // the separate automatic entry is offered only without them. Status 2 offers 2, 3, 4;
        // status 4 offers 3, 4, 5; status 0 offers 0, 3, 4, 5.
        if (automatic >= 0 && automatic <= 2) offer(automatic);
        for (int code = 3; code < last; ++code) offer(code);
        if (automatic != 1 && automatic != 2) offer(last);
        // The value in the row has to be among the options. If it isn't, it becomes the only one,
        // so that the row keeps its value.
        if (std::ranges::none_of(options, [&](const auto& option) { return option.first == shown; })) {
            logPrintf(1, "Analysis_part_connections_dialog: %s optionmenu is invalid\n", name);
            options = {{shown, diaGetLabelText("albl__")}};
        }
        adSetColumnOptions(m_Name, table, column, options);
    };
    fill("ConnectionStatus", "Status", statusLabels, known.ConnectionStatus, AUTOMATIC, row.ConnectionStatus);
    fill("Linkage", "Linkage", linkageLabels, known.Linkage, AUTOMATIC_LINKAGE, row.Linkage);
    fill("OtherPartLinkage", "OtherPartLinkage", linkageLabels, known.OtherPartLinkage, AUTOMATIC_LINKAGE, row.OtherPartLinkage);
    // Puts back the values that were read before the options were replaced.
    diaTableSetRow(table, other, FNK_BY_KEY, &row);
}

void diaAnalysisPartConnectivity_ci::Write() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || !current) return;
    const Ids_t shown = rows();
    bool isChanged = false;
    // Added connections whose rows were removed appear only in the model, so they are looked for
    // there and overwritten by an entry in which just the two parts are set.
    for (const FoundConnection_s& known : connections())
        if (known.wanted.added && !std::ranges::count(shown, known.other)) {
            PartConnection_s none;
            none.a = current;
            none.b = known.other;
            isChanged |= model->SetConnection(none);
        }
    // The compound assignment calls SetConnection for every row; a short-circuiting "or" would
    // stop writing after the first change.
    for (const int id : shown)
        if (Row_t row; diaTableGetRowSelector(table, id, &row)) isChanged |= model->SetConnection(connectionOf(id, row));
    // The model is committed and updated only if at least one call reported a change, so OK on an
    // untouched table can end here.
    if (!isChanged) return;
    model->Commit();
    model->Update();
    models().CommitChanges();
}

int onCommand(const char* dialog, const char*, const char* command) {
    diaSendCommandToDialog(dialog, command, nullptr);
    return 1;
}

}  // namespace

DIA_FACTORY(diaAnalysisPartConnectivity_ci);
// Both callbacks share one function: the command text, not the name of the callback, decides what
// OnCommand does.
DA_CALLBACK_AS(diaAnalysisPartConnectivityCB, onCommand);
DA_CALLBACK_AS(diaAnalysisPartConnectivitySCB, onCommand);
DA_CALLBACK_AS(diaAnalysisPartConnectivityStatusFormatCb, formatCode<statusLabels>);
DA_CALLBACK_AS(diaAnalysisPartConnectivityLinkageFormatCb, formatCode<linkageLabels>);
