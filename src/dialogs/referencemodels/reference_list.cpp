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
#include "dialogs/controls/column_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/engine/queries.h"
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
constexpr int attributeColumns = 50, selectionType = 88, shown = 1, hidden = 3;

struct dia_reference_visibility_table_t {
    int32_t IdColumn;
    char NameColumn[256];
    int32_t VisibilityColumn;
    char ModifiedDateColumn[26];
    char colUA[attributeColumns][64];
};
using Row_t = dia_reference_visibility_table_t;

std::string attributeColumn(int i) { return "colUA" + std::to_string(i + 1); }

const da_field_t* boundFields() {
    static std::array<std::string, attributeColumns> names;
    static std::vector<da_field_t> fields = {DA_FIELD(Row_t, "IdColumn", IdColumn), DA_FIELD(Row_t, "NameColumn", NameColumn),
                                             DA_FIELD(Row_t, "VisibilityColumn", VisibilityColumn),
                                             DA_FIELD(Row_t, "ModifiedDateColumn", ModifiedDateColumn)};
    constexpr int size = sizeof Row_t::colUA[0];
    for (int i = 0; i < attributeColumns; ++i)
        fields.push_back({(names[i] = attributeColumn(i)).c_str(), int(offsetof(Row_t, colUA)) + i * size, size});
    fields.push_back({});
    return fields.data();
}
DA_RECORD(dia_reference_visibility_table_t);
DA_DIALOG(diaShowReferenceObjectListDialog, boundFields());

struct Attribute_s {
    std::string name, label;
    int kind = diaValueText;  // diaValueKind_e, or a quantity
};

// --- Order: a click on a title makes it the first key; the two before it follow

enum Key_e { NoKey, IdKey, NameKey, VisibilityKey, DateKey, FirstAttributeKey };
std::array<int, 3> keys{IdKey, NoKey, NoKey};
bool descending = false;
std::vector<Attribute_s> attributes;
std::map<int, int64_t> fileTimes;  // by reference model

int order(auto a, auto b) { return (a > b) - (a < b); }

int compareBy(int key, const Row_t& a, const Row_t& b) {
    switch (key) {
        case NoKey: return 0;
        case IdKey: return order(a.IdColumn, b.IdColumn);
        case NameKey: return std::strcmp(a.NameColumn, b.NameColumn);
        case VisibilityKey: return order(a.VisibilityColumn, b.VisibilityColumn);
        case DateKey: return order(fileTimes[a.IdColumn], fileTimes[b.IdColumn]);
    }
    const size_t i = key - FirstAttributeKey;
    const int kind = i < attributes.size() ? attributes[i].kind : diaValueYesNo;
    if (kind == diaValueYesNo) return 0;
    if (kind == diaValueText) return tool_strcmp_natural(a.colUA[i], b.colUA[i]);
    return order(DString_c(a.colUA[i]).ToDouble(), DString_c(b.colUA[i]).ToDouble());
}

int compareRows(const void* a, const void* b, int, int) {
    if (!a || !b) return bool(a) - bool(b);
    for (const int key : keys)
        if (const int result = compareBy(key, *static_cast<const Row_t*>(a), *static_cast<const Row_t*>(b))) return descending ? -result : result;
    return 0;
}

int keyOf(const std::string& column) {
    constexpr const char* names[]{"IdColumn", "NameColumn", "VisibilityColumn", "ModifiedDateColumn"};
    for (int i = 0; i < 4; ++i)
        if (column == names[i]) return i + 1;
    for (int i = 0; i < attributeColumns; ++i)
        if (column == attributeColumn(i)) return FirstAttributeKey + i;
    return NoKey;
}

// --- Rows

bool isWholeModel(int id) {
    const Ids_t all = models().GetReferenceModels();
    return std::ranges::find(all, id) != all.end();
}

bool readRow(int id, Row_t& row) {
    rmReferenceObjectAggregate_c object;
    if (!object.Select(id)) return false;
    row = {};
    row.IdColumn = id, row.VisibilityColumn = object.GetDisplayState();
    tools::CopyUtf8(row.NameColumn, object.GetFileName());
    const std::string path = tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), object.GetFileName());
    fileTimes[id] = tool_get_file_modification_time(path);
    optOptions_c& options = optOptions_c::Get();
    if (fileTimes[id])
        tools::CopyUtf8(row.ModifiedDateColumn, tools::get_date_time_string(fileTimes[id], options.GetBool("QZ_IMPERIAL_DATE"),
                                                                            options.GetBool("QZ_IMPERIAL_TIME")));
    for (size_t i = 0; i < attributes.size(); ++i) {
        int whole = 0;
        double number = 0;
        std::string text;
        if (attributes[i].kind == diaValueText)
            object.GetProperty(attributes[i].name, text);
        else if (attributes[i].kind <= 0)
            text = object.GetProperty(attributes[i].name, whole) ? std::to_string(whole) : "";
        else
            text = object.GetProperty(attributes[i].name, number) ? tools::ShortestNumber(number) : "";
        tools::CopyUtf8(row.colUA[i], text);
    }
    return true;
}

struct FormatRequest_s {
    const char *value, *column;
    int callbackType;
    const void* result = nullptr;
};

int sendData(const char* command, void* data) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && data && manager->SendCommandData(dialogName, command, data) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}
int send(const char* dialog, const char* command) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog && manager->SendCommand(dialogName, command) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

int onModelObject(int kind, int id) {  // 0 removed, 1 drawn, 2 both
    return sendData(kind ? "insertReferenceObject" : "deleteReferenceObject", &id), 1;
}
void onSelection(int type, int id, int sub, int event) {
    if (type == selectionType && !sub && (event == 1 || event == 2))
        sendData(event == 1 ? "selectReferenceObject" : "unselectReferenceObject", &id);
}

class diaReferenceObjectList_ci : public diaCommonDialog_ci {
public:
    diaReferenceObjectList_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        table = std::make_unique<diaCommonTableControl_ci>(tableName, m_FrameObject);
        keys = {IdKey, NoKey, NoKey}, descending = false;
        const char *names[]{"shown", "hidden"}, *labels[]{diaGetLabelText("albl_Shown"), diaGetLabelText("albl_Hidden")};
        const int values[]{shown, hidden};
        diaSetColumnOptionInts(dialogName, tableName, "VisibilityColumn", names, labels, values, 2);
        ReadAttributes();
        for (const int id : models().GetReferenceModels()) Show(id);
        table->Sort(compareRows);
        PlotBufferAddListener(DB_FOREIGN_OBJECT, onModelObject);
        selt_add_change_listener(onSelection);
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
            return ReadCurrent(row) && SetVisibility(row.VisibilityColumn);
        }
        if (command == "showReferenceModel") return SetVisibility(shown);
        if (command == "hideReferenceModel") return SetVisibility(hidden);
        if (command == "deleteReferenceModel") return Delete();
        if (command == "reloadAllReferences") return cmdRefreshAllReferenceModels(), models().CommitChanges(), ShowAll();
        Row_t row;
        if (command == "showReferenceObjectDialog") return ReadCurrent(row) && dia_show_reference_object_dialog_for(row.IdColumn);
        return false;
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (!data) return false;
        if (command == "sortReferenceObjectList") return SortBy(*static_cast<int*>(data)), true;
        if (command == "formatReferenceUserAttribute") {
            auto& request = *static_cast<FormatRequest_s*>(data);
            const size_t i = keyOf(request.column) - FirstAttributeKey;
            diaTextFieldFormatter_c formatter(request.value, i < attributes.size() ? attributes[i].kind : 0);
            request.result = *request.value ? formatter.Format(request.callbackType) : "";
            return true;
        }
        const int id = *static_cast<int*>(data);
        if (command == "selectReferenceObject" || command == "unselectReferenceObject") {
            if (followsSelection) table->SelectRow(id, command == "selectReferenceObject");
        } else if (command == "insertReferenceObject") {
            if (isWholeModel(id)) Show(id), table->Sort(compareRows);
        } else if (command == "deleteReferenceObject") {
            table->DeleteRows(id, FNK_BY_KEY);
        }
        return true;
    }

private:
    void ReadAttributes() {
        attributes.clear();
        for (const od_attribute_info_s& info : od_describe_dialog_attributes("reference") | std::views::take(attributeColumns)) {
            const bool isText = info.valueType == OD_STRING || info.valueType == OD_STRING_OPTION;
            attributes.push_back({info.name, msgGetTextOrDefault("j_d", info.label, info.label.empty() ? info.name : info.label),
                                  isText ? diaValueText : info.unitCode});
        }
        for (int i = 0; i < attributeColumns; ++i) {
            const std::string column = attributeColumn(i);
            const bool isUsed = i < std::ssize(attributes);
            kit_dao_setattributes(table->GetColumnObject(dialogName, column.c_str()), "VISIBLE", isUsed ? "TRUE" : "FALSE");
            if (!isUsed) continue;
            const std::string unit(tools::Trimmed(untGetUnitLabel(attributes[i].kind)));
            table->SetColumnLabel(column.c_str(), (attributes[i].label + (unit.empty() ? "" : " [" + unit + "]")).c_str());
        }
    }

    void Show(int id) {
        Row_t row;
        if (!readRow(id, row)) return;
        if (!table->InsertRow(id, 0, &row)) table->SetRowAllColumns(id, &row);
        if (followsSelection && selt_is_object_selected(id, 0, 0)) table->SelectRow(id, true);
    }
    bool ShowAll() {
        for (const int id : models().GetReferenceModels()) Show(id);
        return table->Sort(compareRows);
    }
    bool ReadCurrent(Row_t& row) const {
        int position = 0;
        return table->GetCurrentRow(&position) && diaTableGetRowAt(tableName, position, &row);
    }
    std::vector<int> Chosen(bool withCurrent) const {
        std::vector<int> ids, positions;
        diaTableGetSelection(tableName, ids, positions);
        if (Row_t row; withCurrent && ReadCurrent(row) && std::ranges::find(ids, row.IdColumn) == ids.end()) ids.push_back(row.IdColumn);
        return ids;
    }

    void SortBy(int columnObject) {
        DString_c column;
        const int key = diaGetObjectName(column, columnObject) ? keyOf(column.String()) : NoKey;
        if (key == NoKey) return;
        descending = key == keys[0] && !descending;
        if (key != keys[0]) keys = {key, keys[0], keys[1]};
        table->Sort(compareRows);
    }

    bool SelectInModel() {
        constexpr int adding = 12;
        if (!std::exchange(followsSelection, false)) return true;
        const std::vector<int> chosen = Chosen(false);
        Row_t row;
        for (int position = 1; diaTableGetRowAt(tableName, position, &row); ++position) {
            const bool wanted = std::ranges::find(chosen, row.IdColumn) != chosen.end();
            if (wanted == bool(selt_is_object_selected(row.IdColumn, 0, 0))) continue;
            wanted ? selt_select_object(adding, row.IdColumn, 0, selectionType) : selt_unselect_object(row.IdColumn, 0);
        }
        sel_notify_listeners();
        diaSetSelectedCountStatus(0);
        return followsSelection = true;
    }

    bool SetVisibility(int state) {
        bool wasAny = false;
        for (const int id : Chosen(true)) {
            rmReferenceObjectAggregate_c object;
            if (!object.Select(id)) continue;
            wasAny = true;
            if (object.GetDisplayState() != state && object.SetDisplayState(state)) object.Modify();
            diaRedrawReferenceModel(id);
            Show(id);
        }
        if (wasAny) models().CommitChanges();
        return wasAny;
    }

    bool Delete() {
        drSelection_t rows;
        for (const int id : Chosen(false)) rows.push_back({id, 0, selectionType});
        if (!rows.empty() && DeleteObjects(std::move(rows), false).count) models().CommitChanges();
        return true;
    }

    std::unique_ptr<diaCommonTableControl_ci> table;
    bool followsSelection = true;
};

int diaReferenceObjectListActivateCB(const char* dialog) { return send(dialog, "showReferenceObjectDialog"); }
int diaReferenceObjectListSelectCB(const char* dialog) { return send(dialog, "selectReferenceObject"); }
int diaReferenceObjectListVisibilityCB(const char* dialog) { return send(dialog, "changeReferenceObjectVisibility"); }
int diaReferenceObjectListSortCB(const char*, const char*, int, int* column) { return sendData("sortReferenceObjectList", column); }
int diaReferenceModelButtonCB(const char* dialog, const char* button) {
    for (const char* known : {"deleteReferenceModel", "showReferenceModel", "hideReferenceModel", "reloadAllReferences"})
        if (button && std::string_view(button) == known) return send(dialog, known);
    return FNK_ERROR_REFUSED;
}
const void* diaFormatReferenceAttributeFCB(const char*, const char* column, int callbackType, const char* value) {
    FormatRequest_s request{value, column, callbackType};
    if (value && column) sendData("formatReferenceUserAttribute", &request);
    return request.result;
}

}  // namespace

DIA_FACTORY(diaReferenceObjectList_ci);
DA_CALLBACK(diaReferenceObjectListActivateCB);
DA_CALLBACK(diaReferenceObjectListSelectCB);
DA_CALLBACK(diaReferenceObjectListVisibilityCB);
DA_CALLBACK(diaReferenceObjectListSortCB);
DA_CALLBACK(diaReferenceModelButtonCB);
DA_CALLBACK(diaFormatReferenceAttributeFCB);
