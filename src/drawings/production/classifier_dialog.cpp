/*
 * Runs the table in which the rows of object-level settings are edited. A callback finds the kind
 * from the dialog, makes that dialog current through a short-lived table object and carries out
 * one action on the selected row. The edits stay in the table until gratTakeClassifierTable copies
 * them to the dialog rows of the kind, and gratShowClassifierTable goes the other way. After
 * taking them, the switch in the parent dialog is brought in line with whether there are any rows.
 */
#include "drawings/production/classifier_dialog.h"

#include <algorithm>
#include <array>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "fundora/log.h"
#include "fundora/text.h"

DA_RECORD(grat_classifier_at_t);

namespace {

constexpr const char *table = "ClassifierTable", *switchField = "radioboxYesNo";

// An object of this class must be tested before use: when the dialog cannot be made current, the
// table functions would have no dialog of this kind to work on. It should not outlive the
// operation, as the current dialog is bound to its scope.
class Table_c {  // of one kind, whose dialog is the current one meanwhile
public:
    explicit Table_c(int kind) : kind(kind), dialog(GetClassifierDialogName(kind)), scope(dialog) {}
    explicit operator bool() const { return bool(scope); }

    gratRows_t Rows() const {
        gratRows_t rows;
        // Positions start at 1 and reading goes on until one fails. With two rows, positions 1 and
        // 2 are read and 3 ends the loop.
        for (grat_classifier_at_t row; diaTableGetRowAt(table, int(rows.size()) + 1, &row);) rows.push_back(row);
        return rows;
    }

    // Takes a copy, since the marks for missing files are written into the rows before they go
    // into the table. The filters are the same for all rows and listed once; the settings depend
    // on the type and are listed for each row.
    void Fill(gratRows_t rows) {
        const std::vector<std::string> filters = gratListDrawingFilterFiles(kind);
        diaTableDeleteAllRows(table);
        for (grat_classifier_at_t& row : rows) {
            mark(row.MissingFilter, row.ModelObject, filters, gratGetDrawingFilterExtension(kind));
            mark(row.MissingSettings, row.SettingsUsed, gratListObjectTypeAttributeFiles(row.DrawingObjectType, kind),
                 gratObjectTypeExtensionFromLabel(row.DrawingObjectType, kind));
            diaTableInsertRow(table, 0, 0, &row);
            if (*row.MissingFilter) logPrintf(1, "Warning: Filter file: '%s%s' is missing!\n", row.ModelObject, row.MissingFilter);
            if (*row.MissingSettings) logPrintf(1, "Warning: Attribute file: %s%s is missing!\n", row.SettingsUsed, row.MissingSettings);
        }
        SetOptions("ModelObject", filters);
        SetOptions("DrawingObjectType", Types());
    }

    int Selected(grat_classifier_at_t& row) const {  // its position; 0: none
        int key = 0, position = 1;
        return diaTableGetSelectedRows(table, &key, &position, &row) ? position : 0;
    }
    void Write(int position, const grat_classifier_at_t& row) { diaTableSetRow(table, 0, position, &row); }
    // The old selection is removed first so that just one row is selected, and the settings
    // offered then belong to that row.
    void Select(int position) {
        diaTableSelectRow(table, FNK_ALL, FNK_ALL_ROWS, 0, false);
        diaTableSelectRow(table, 0, position, 0, true);
        OfferSettings();
    }

    void OfferSettings() {  // those of the row's type
        grat_classifier_at_t row;
        if (Selected(row)) SetOptions("SettingsUsed", gratListObjectTypeAttributeFiles(row.DrawingObjectType, kind));
    }

    void TakeType() {  // another type has other files
        grat_classifier_at_t row;
        const int position = Selected(row);
        if (!position) return;
        const std::vector<std::string> files = gratListObjectTypeAttributeFiles(row.DrawingObjectType, kind);
        SetOptions("SettingsUsed", files);
        // An unknown type leaves the row as it is. Otherwise the old settings file, which belongs
        // to the former type, is replaced by the first one of the new type, or by " " if there is
        // none.
        if (files.empty()) return;
        tools::CopyUtf8(row.SettingsUsed, files.front());
        *row.MissingSettings = 0;
        Write(position, row);
    }

    // The member pointer lets one function serve both marks. The user has just chosen a name from
    // the list, so the mark no longer applies; a row without a mark is not written again.
    void ClearMissing(char (grat_classifier_at_t::*missing)[16]) {
        grat_classifier_at_t row;
        const int position = Selected(row);
        if (!position || !*(row.*missing)) return;
        *(row.*missing) = 0;
        Write(position, row);
    }

    void Add() {
        const std::vector<std::string> filters = gratListDrawingFilterFiles(kind), types = Types();
        if (filters.empty() || types.empty()) return;
        const std::vector<std::string> files = gratListObjectTypeAttributeFiles(types.front(), kind);
        if (files.empty()) return;
        const grat_classifier_at_t row = gratMakeRow(filters.front(), types.front(), files.front());
        diaTableInsertRow(table, 0, 0, &row);
        // The new row is the last one, so the number of rows is its position.
        Select(int(Rows().size()));
    }

    void Delete() {
        grat_classifier_at_t row;
        const int position = Selected(row);
        if (!position) return;
        diaTableDeleteRows(table, 0, position, 0);
        // Deleting row 3 selects row 2; deleting row 1 selects the one that moved up into its
        // place. In a table that is now empty nothing is selected and no settings are offered.
        Select(std::max(position - 1, 1));
    }

    void Move(int by) {
        grat_classifier_at_t row, other;
        const int position = Selected(row), target = position + by;
        // Nothing moves without a selection, above the first row or below the last: in a table of
        // three, moving row 3 down asks for row 4, which cannot be read. Otherwise the two rows
        // swap places and the selection goes along.
        if (!position || target < 1 || !diaTableGetRowAt(table, target, &other)) return;
        Write(target, row);
        Write(position, other);
        Select(target);
    }

private:
    static void mark(char (&missing)[16], std::string_view name, const std::vector<std::string>& files, const std::string& extension) {
        // A mark that is already there is kept. Names are compared whatever their case, as in the
        // comparison of rows.
        if (*missing || std::ranges::any_of(files, [&](const std::string& file) { return tools::EqualIgnoringCase(file, name); })) return;
        tools::CopyUtf8(missing, extension);
    }
    std::vector<std::string> Types() const {
        std::vector<std::string> types;
        gratListObjectTypesForKind(kind, types);
        return types;
    }
    void SetOptions(const char* column, const std::vector<std::string>& texts) const {
        const int parent = diaFindTableColumn(dialog, table, column);
        if (!parent) return;
        while (const int option = kit_dao_findobject(parent, "optionbutton", nullptr, 3)) kit_dao_deleteobject(option);
        for (const std::string& text : texts) {
            // Only label keys are translated. The value remains the key itself, so the rows do not
            // depend on the language of the user.
            const char* label = text.starts_with("albl_") ? diaGetLabelText(text.c_str()) : text.c_str();
            dao_createobject(parent, "optionbutton", text.c_str(), 0, {{"LABEL", label}, {"VALUESTRING", text.c_str()}});
        }
    }

    int kind;
    const char* dialog;
    diaCurrentDialogScope_c scope;
};

// The names of the actions must be the same as in the description of the dialog. The first four
// come from the table and its columns, the others from buttons.
void run(const char* dialog, std::string_view action) {
    Table_c rows(gratClassifierKindFromDialogName(dialog));
    if (!rows) return;
    if (action == "ClassifierTable") return rows.OfferSettings();
    if (action == "ModelObject") return rows.ClearMissing(&grat_classifier_at_t::MissingFilter);
    if (action == "DrawingObjectType") return rows.TakeType();
    if (action == "SettingsUsed") return rows.ClearMissing(&grat_classifier_at_t::MissingSettings);
    if (action == "AddRow") return rows.Add();
    if (action == "DeleteRow") return rows.Delete();
    if (action == "MoveUp") return rows.Move(-1);
    if (action == "MoveDown") return rows.Move(1);
    qzAssert(false, "!\"Invalid callback name in the description of the object-level settings!\"");
}

int gratClassifierDialogButtonCB(const char* dialog, const char*, const char* action) {
    // Checked before run, because the kind is also found for properties dialogs, which do not have
    // this table.
    if (dialog && action && IsClassifierDialogName(dialog)) run(dialog, action);
    return 0;
}

constexpr da_field_t columns[] = {
    DA_FIELD(grat_classifier_at_t, "ModelObject", ModelObject), DA_FIELD(grat_classifier_at_t, "DrawingObjectType", DrawingObjectType),
    DA_FIELD(grat_classifier_at_t, "SettingsUsed", SettingsUsed), DA_FIELD(grat_classifier_at_t, "MissingFilter", MissingFilter),
    DA_FIELD(grat_classifier_at_t, "MissingSettings", MissingSettings)};

}  // namespace

DA_CALLBACK(gratClassifierDialogButtonCB);
DA_CALLBACK_AS(gratClassifierDialogTableCB, gratClassifierDialogButtonCB);
DA_CALLBACK_AS(gratClassifierDialogComboBoxCB, gratClassifierDialogButtonCB);

std::span<const da_field_t> gratClassifierColumns() { return columns; }

void gratShowClassifierTable(int kind) {
    if (Table_c rows(kind); rows) rows.Fill(gratGetClassifierDialogData(kind).GetDialogRows());
}

void gratTakeClassifierTable(int kind) {
    gratRows_t rows;
    // The table is read in a function of its own, so its scope has ended before the switch makes
    // the parent dialog current.
    if (!gratReadClassifierTable(kind, rows)) return;
    gratGetClassifierDialogData(kind).SetDialogRows(std::move(rows));
    if (const gr_attr_dialog_t* row = FindAttributeDialog(GetClassifierDialogName(kind)))
        gratUpdateObjectLevelSettingsSwitch(row->pParentName);
}

// Fills only the table; the stored rows change when the table is taken. If the file cannot be
// read, the table keeps what it shows.
bool gratLoadClassifierTable(int kind, const std::string& file) {
    gratRows_t read;
    bool isFound = false;
    Table_c rows(kind);
    if (!rows || !gratReadClassifierFile(file, read, isFound)) return false;
    rows.Fill(read);
    return true;
}

bool gratReadClassifierTable(int kind, gratRows_t& rows) {
    const Table_c shown(kind);
    if (shown) rows = shown.Rows();
    return bool(shown);
}

bool gratUpdateObjectLevelSettingsSwitch(const char* dialog, gratSwitch_e how) {
    const bool isAny = !gratGetClassifierDialogDataByName(dialog).GetDialogRows().empty();
    const diaCurrentDialogScope_c scope{dialog};
    int32_t wasSensitive = 0, value = 0;
    if (!scope || !diaGetFieldAttribute(switchField, diaFieldSensitive, &wasSensitive) || !diaGetFieldValue(switchField, &value))
        return false;
    // The switch was insensitive as long as there were no rows, so that state tells the first rows
    // from later ones. With GRAT_FIRST_ROWS_TURN_IT_ON the first row turns it on; if the user then
    // turns it off, a second row finds it sensitive and leaves it off. Without rows it is off and
    // insensitive whatever was asked.
    const bool isTurnedOn = how == GRAT_ROWS_TURN_IT_ON || (how == GRAT_FIRST_ROWS_TURN_IT_ON && !wasSensitive);
    const int32_t isSensitive = isAny, isOn = isAny && (value || isTurnedOn);
    return diaSetFieldValue(switchField, &isOn) && diaSetFieldAttribute(switchField, diaFieldSensitive, &isSensitive);
}
