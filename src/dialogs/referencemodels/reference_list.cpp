// The list of reference models: what is selected in it is selected in the model, and the other way round.

#include <algorithm>
#include <array>
#include <map>
#include <ranges>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/types.h"
#include "dialogs/controls/column_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/referencemodels/reference_columns.h"
#include "dialogs/referencemodels/reference_dialog.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "model/operations/delete_objects.h"
#include "model/operations/reference_models.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *dialogName = "diaShowReferenceObjectListDialog", *tableName = "tableReferenceObjects";
// The numbers of the model's display state; the column's options and the show and hide commands
// use the same ones.
constexpr int shown = 1, hidden = 3;

using Row_t = dia_reference_visibility_table_t;
// Stays when the window closes, but the constructor of the list resets it, so each opening starts
// sorted by id.
diaReferenceColumns_c columns;
DA_DIALOG(diaShowReferenceObjectListDialog, diaReferenceColumnFields());

// Keeps an object that is drawn but isn't among the models from getting a row.
bool isWholeModel(int id) {
    const Ids_t all = models().GetReferenceModels();
    return std::ranges::find(all, id) != all.end();
}

// Goes to the dialog by pointer and brings the answer back in result, which stays null if the
// dialog doesn't handle it.
struct FormatRequest_s {
    const char *value, *column;
    int callbackType;
    const void* result = nullptr;
};

// Events find the dialog by its name, so the listeners need no pointer to a window that may be
// closed.
int sendData(const char* command, void* data) { return diaSendData(dialogName, command, data); }

int onModelObject(int kind, int id) {  // 0 removed, 1 drawn, 2 both
    // Kinds 1 and 2 both insert. Show overwrites a row that exists, so a change needs no removal
    // first.
    sendData(kind ? "insertReferenceObject" : "deleteReferenceObject", &id);
    return 1;
}

void onAttribute(int id, const std::string&) {
    if (models().dbGetObjectType(id) == DB_FOREIGN_OBJECT) sendData("insertReferenceObject", &id);  // its row shows them
}

void onSelection(int type, int id, int sub, int event) {
    // Entries with a sub id are passed over, because a row stands for a whole object.
    if (type == SEL_REFERENCE && !sub && (event == 1 || event == 2))
        sendData(event == 1 ? "selectReferenceObject" : "unselectReferenceObject", &id);
}

class diaReferenceObjectList_ci : public diaCommonDialog_ci {
public:
    diaReferenceObjectList_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        table = std::make_unique<diaCommonTableControl_ci>(tableName, m_FrameObject);
        columns = {};
        const char *names[]{"shown", "hidden"}, *labels[]{diaGetLabelText("albl_Shown"), diaGetLabelText("albl_Hidden")};
        const int values[]{shown, hidden};
        diaSetColumnOptionInts(dialogName, tableName, "VisibilityColumn", names, labels, values, 2);
        // Has to come before the rows, as ReadRow fills the attribute columns from what it finds.
        // One sort after the loop then does for all rows, and the listeners are added once the
        // table is filled.
        columns.ShowTitles(*table, dialogName);
        for (const int id : models().GetReferenceModels()) Show(id);
        columns.Sort(tableName);
        PlotBufferAddListener(DB_FOREIGN_OBJECT, onModelObject);
        selt_add_change_listener(onSelection);
        // The static makes this happen once in a run of the program. The destructor doesn't take
        // this observer away, so without it each new opening would add another.
        [[maybe_unused]] static const bool isListening = (models().AddAttributeObserver(onAttribute), true);
    }
    ~diaReferenceObjectList_ci() override {
        PlotBufferRemoveListener(DB_FOREIGN_OBJECT, onModelObject);
        selt_remove_change_listener(onSelection);
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK" || command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
        if (command == "selectReferenceObject") return SelectInModel();
        if (command == "changeReferenceObjectVisibility") {
            Row_t row;
            // The wanted state is read from the current row, but SetVisibility gives it to all
            // selected rows as well.
            return ReadCurrent(row) && SetVisibility(row.VisibilityColumn);
        }
        if (command == "showReferenceModel") return SetVisibility(shown);
        if (command == "hideReferenceModel") return SetVisibility(hidden);
        if (command == "deleteReferenceModel") return Delete();
        if (command == "reloadAllReferences") {
            cmdRefreshAllReferenceModels();
            models().CommitChanges();
            return ShowAll();
        }
        Row_t row;
        // The last command known here, so any other is answered as not handled, and so is this one
        // without a current row.
        if (command != "showReferenceObjectDialog" || !ReadCurrent(row)) return false;
        // A row that is already selected leaves the rest of the selection alone, so several models
        // can be modified together. Otherwise this model replaces the selection.
        if (!selt_is_object_selected(row.IdColumn, 0, 0)) {  // what its dialog modifies
            selt_unselect_all();
            selt_select_object(SELT_ADD, row.IdColumn, 0, SEL_REFERENCE);
            sel_notify_listeners();
        }
        return dia_show_reference_object_dialog_for(row.IdColumn);
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (!data) return false;
        if (command == "sortReferenceObjectList") {
            columns.SortBy(*static_cast<int*>(data), tableName);
            return true;
        }
        if (command == "formatReferenceUserAttribute") {
            auto& request = *static_cast<FormatRequest_s*>(data);
            diaTextFieldFormatter_c formatter(request.value, columns.GetKind(request.column));
            request.result = *request.value ? formatter.Format(request.callbackType) : "";
            return true;
        }
        // The two commands above carry other data, so they have to be dealt with before the
        // pointer is read as an object's id.
        const int id = *static_cast<int*>(data);
        if (command == "selectReferenceObject" || command == "unselectReferenceObject") {
            // Switched off while SelectInModel runs, as its changes to the model's selection come
            // back here as events and would alter the rows it works from.
            if (followsSelection) table->SelectRow(id, command == "selectReferenceObject");
        } else if (command == "insertReferenceObject") {
            if (isWholeModel(id)) {
                Show(id);
                columns.Sort(tableName);
            }
        } else if (command == "deleteReferenceObject") {
            table->DeleteRows(id, FNK_BY_KEY);
        }
        return true;
    }

private:
    void Show(int id) {
        Row_t row;
        if (!columns.ReadRow(id, row)) return;
        // When the insertion fails, as for a model that has its row already, the row is
        // overwritten instead.
        if (!table->InsertRow(id, 0, &row)) table->SetRowAllColumns(id, &row);
        // A row takes over the selection of its model, except while SelectInModel passes the
        // table's selection the other way.
        if (followsSelection && selt_is_object_selected(id, 0, 0)) table->SelectRow(id, true);
    }
    bool ShowAll() {
        for (const int id : models().GetReferenceModels()) Show(id);
        return columns.Sort(tableName);
    }
    bool ReadCurrent(Row_t& row) const {
        int position = 0;
        return table->GetCurrentRow(&position) && diaTableGetRowAt(tableName, position, &row);
    }
    // With rows 7 and 9 selected and 12 current, withCurrent gives 7, 9 and 12; with 9 current it
    // gives just 7 and 9. Delete asks without it, so a row that is merely current isn't deleted.
    std::vector<int> Chosen(bool withCurrent) const {
        std::vector<int> ids, positions;
        diaTableGetSelection(tableName, ids, positions);
        if (Row_t row; withCurrent && ReadCurrent(row) && std::ranges::find(ids, row.IdColumn) == ids.end()) ids.push_back(row.IdColumn);
        return ids;
    }

    bool SelectInModel() {
        // Closes the way back from the model and at the same time learns whether it was closed
        // already. A nested call, set off by the changes below, thus ends at once.
        if (!std::exchange(followsSelection, false)) return true;
        const std::vector<int> chosen = Chosen(false);
        Row_t row;
        // Positions count from 1, and the first one without a row ends the loop. Selected objects
        // that have no row here are not touched.
        for (int position = 1; diaTableGetRowAt(tableName, position, &row); ++position) {
            const bool wanted = std::ranges::find(chosen, row.IdColumn) != chosen.end();
            // Only differences are passed on, so a model whose state fits already isn't selected
            // or unselected again.
            if (wanted == bool(selt_is_object_selected(row.IdColumn, 0, 0))) continue;
            wanted ? selt_select_object(SELT_ADD, row.IdColumn, 0, SEL_REFERENCE) : selt_unselect_object(row.IdColumn, 0);
        }
        // Called once for all changes and before followsSelection is set back, so that events sent
        // from here are still ignored.
        sel_notify_listeners();
        diaSetSelectedCountStatus(0);
        // An assignment, not a comparison: it opens the way back and answers true.
        return followsSelection = true;
    }

    bool SetVisibility(int state) {
        bool wasAny = false;
        for (const int id : Chosen(true)) {
            rmReferenceObjectAggregate_c object;
            if (!object.Select(id)) continue;
            wasAny = true;
            // A model already in this state isn't written again, but it is still redrawn and its
            // row refreshed. The answer is false only if no chosen row led to an object that can
            // be read.
            if (object.GetDisplayState() != state && object.SetDisplayState(state)) object.Modify();
            diaRedrawReferenceModel(id);
            Show(id);
        }
        if (wasAny) models().CommitChanges();
        return wasAny;
    }

    bool Delete() {
        drSelection_t rows;
        for (const int id : Chosen(false)) rows.push_back({id, 0, SEL_REFERENCE});
        // The rows aren't taken out here: onModelObject sends deleteReferenceObject for what is
        // removed. Without a deleted object there is nothing to commit.
        if (!rows.empty() && DeleteObjects(std::move(rows), false).count) models().CommitChanges();
        return true;
    }

    std::unique_ptr<diaCommonTableControl_ci> table;
    bool followsSelection = true;
};

// The pointer is passed on as it came; OnCommandData turns down a null one and reads the column's
// object through it.
int diaReferenceObjectListSortCB(const char*, const char*, int, int* column) { return sendData("sortReferenceObjectList", column); }

int diaReferenceModelButtonCB(const char* dialog, const char* button) {
    // Only these four names are sent on as commands. Another name, or a null button, is refused.
    for (const char* known : {"deleteReferenceModel", "showReferenceModel", "hideReferenceModel", "reloadAllReferences"})
        if (button && std::string_view(button) == known) return diaSend(dialog, known);
    return FNK_ERROR_REFUSED;
}

const void* diaFormatReferenceAttributeFCB(const char*, const char* column, int callbackType, const char* value) {
    FormatRequest_s request{value, column, callbackType};
    // The request lies on the stack and its result is read right after this call, so the dialog
    // has to answer before sendData returns.
    if (value && column) sendData("formatReferenceUserAttribute", &request);
    return request.result;
}

}  // namespace

DIA_FACTORY(diaReferenceObjectList_ci);
// These three differ only in the command they send, which OnCommand tells apart by name, so one
// template serves for them.
DA_CALLBACK_AS(diaReferenceObjectListActivateCB, diaSends<"showReferenceObjectDialog">);
DA_CALLBACK_AS(diaReferenceObjectListSelectCB, diaSends<"selectReferenceObject">);
DA_CALLBACK_AS(diaReferenceObjectListVisibilityCB, diaSends<"changeReferenceObjectVisibility">);
DA_CALLBACK(diaReferenceObjectListSortCB);
DA_CALLBACK(diaReferenceModelButtonCB);
DA_CALLBACK(diaFormatReferenceAttributeFCB);
