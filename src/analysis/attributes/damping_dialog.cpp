/*
 * Runs the damping dialog as a command target: the parent dialog fills it with SET_ commands, the
 * controls' callbacks send it further commands by name, and Apply sends everything back to the
 * parent. The number of modes and the dialog record have to arrive before the modal ratios,
 * because the checkbox and the two end ratios decide whether that table shows typed or
 * interpolated values. The dialog's own record follows the fields only when diaFieldGetValues is
 * called, so the steps that depend on the checkbox read the fields first. The free functions at
 * the end convert, interpolate and pass on a picked point, and the spectrum table shares the text
 * format of the ratio cells.
 */
#include "analysis/attributes/damping_dialog.h"

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/tool_scan.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"

namespace {

constexpr char dialogName[] = "diaAnalysisModelDampingDialog", modalTable[] = "ModalTable", compositeTable[] = "CompositeTable";
// Rows offered when the ratios are typed. The number of modes plays no part in that case.
constexpr int mostTyped = 100;

// The ratio is kept as text so that a blank cell can be told from a typed zero; Apply skips the
// blank ones.
struct dia_modal_ratio_table_t {
    int mode;
    char ratio[31];
};

DA_RECORD(dia_damping_dialog_t);
DA_RECORD(dia_modal_ratio_table_t);
DA_RECORD(dia_composite_ratio_table_t);
DA_RECORD(dia_spectrum_table_t);
// Ties each field or column name of the dialog definition to a member of the records. The names
// have to match the definition, and the empty entry ends the list.
constexpr da_field_t fields[] = {DA_FIELD(dia_damping_dialog_t, "checkbuttonModalRatioEnable", checkbuttonModalRatioEnable),
                                 DA_FIELD(dia_damping_dialog_t, "text_10418", text_10418),
                                 DA_FIELD(dia_damping_dialog_t, "text_10419", text_10419),
                                 DA_FIELD(dia_modal_ratio_table_t, "ColumnModeNumber", mode),
                                 DA_FIELD(dia_modal_ratio_table_t, "ColumnRatio", ratio),
                                 DA_FIELD(dia_composite_ratio_table_t, "PointIdColumn", point),
                                 DA_FIELD(dia_composite_ratio_table_t, "column_141", x),
                                 DA_FIELD(dia_composite_ratio_table_t, "column_143", y),
                                 DA_FIELD(dia_composite_ratio_table_t, "column_144", z),
                                 {}};
DA_DIALOG(diaAnalysisModelDampingDialog, fields);

// Reads a table from the top until a row can't be fetched. Row positions count from 1, so the next
// one to read is the number of rows collected so far plus 1.
template <class Row>
std::vector<Row> rowsOf(const char* table) {
    std::vector<Row> rows;
    for (Row row; diaTableGetRowAt(table, static_cast<int>(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

class diaDampingDialog_ci : public diaCommonDialog_ci {
public:
    diaDampingDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // If the dialog can't be shown, both table pointers stay null. OnCommandData and OnCommand
        // test for that and refuse their commands.
        if (!Display(&record)) return;
        modal = std::make_unique<diaCommonTableControl_ci>(modalTable, m_FrameObject);
        composite = std::make_unique<diaCommonTableControl_ci>(compositeTable, m_FrameObject);
    }

    // The parent's name has to be set before Apply or MODAL_RATIO_DISABLE, which both send their
    // commands to it.
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "SET_PARENT_DIALOG_NAME") return false;
        parent = value;
        return true;
    }
    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommand(const DString_c& command) override;
    bool Apply() override;
    bool Ok() override { return Apply(); }

private:
    bool IsBetween() const { return record.checkbuttonModalRatioEnable != 0; }
    // Rebuilds the modal table with count rows. Rows beyond the given ratios get a blank cell, so
    // 3 ratios with a count of 100 leave rows 4 to 100 free for typing. The unrounded ratios are
    // kept in shown for Apply.
    bool ShowRatios(const std::vector<double>& ratios, int count) {
        modal->Clear();
        shown = ratios;
        for (int i = 0; i < count; ++i) {
            dia_modal_ratio_table_t row{i + 1, ""};
            if (i < std::ssize(ratios)) tools::CopyUtf8(row.ratio, diaCellText(ratios[i]));
            modal->InsertRow(i + 1, 0, &row);
        }
        return true;
    }
    // Takes the two end ratios from the fields as they are now. The table gets one row for each
    // mode, or none if there are fewer than 2 modes.
    bool ShowInterpolated() {
        diaFieldGetValues();
        const std::vector<double> ratios = diaInterpolateDamping(modes, record.text_10418, record.text_10419);
        return ShowRatios(ratios, static_cast<int>(ratios.size()));
    }
    bool AddPoint(const dia_composite_ratio_table_t& row) {  // a point comes once
        const auto rows = rowsOf<dia_composite_ratio_table_t>(compositeTable);
        return !std::ranges::count(rows, row.point, &dia_composite_ratio_table_t::point) && composite->InsertRow(0, 0, &row);
    }

    dia_damping_dialog_t record;
    DString_c parent;
    // Stays 0 until SET_DAMPING_MODE_COUNT arrives, and interpolation gives an empty table until
    // then.
    int modes = 0;
    std::vector<double> shown;  // ratios, which the table rounds
    std::unique_ptr<diaCommonTableControl_ci> modal, composite;
};

// The type behind data depends on the command alone and is cast without a check, so a sender has
// to pass exactly the type that belongs to the command.
bool diaDampingDialog_ci::OnCommandData(const DString_c& command, void* data) {
    if (!data || !modal || !composite) return false;
    if (command == "SET_DAMPING_MODE_COUNT") {
        modes = *static_cast<int*>(data);
        return true;
    }
    if (command == "SET_DAMPING_DIALOG_DATA") {
        // The record goes to the fields at once, since later commands read the fields back into it
        // and would otherwise overwrite it with old values.
        record = *static_cast<dia_damping_dialog_t*>(data);
        return diaFieldSetValues();
    }
    if (command == "SET_MODAL_DAMPING_TABLE") {
        // The checkbox may have changed since the record was last read. If it is on, the ratios
        // that were sent are ignored and the interpolated ones are shown.
        diaFieldGetValues();
        return IsBetween() ? ShowInterpolated() : ShowRatios(*static_cast<std::vector<double>*>(data), mostTyped);
    }
    // A newly picked point starts with a ratio of 0 in all three directions.
    if (command == "COMPOSITE_POINT_SAVE") return AddPoint({*static_cast<int*>(data)});
    if (command != "SET_COMPOSITE_DAMPING_TABLE") return false;
    bool isAdded = false;
    for (const dia_composite_ratio_table_t& row : *static_cast<std::vector<dia_composite_ratio_table_t>*>(data)) isAdded = AddPoint(row);
    return isAdded;
}

bool diaDampingDialog_ci::OnCommand(const DString_c& command) {
    if (!modal || !composite) return false;
    // This only starts the selection of a point. The row is added later, when COMPOSITE_POINT_SAVE
    // brings the point's number.
    if (command == "COMPOSITE_ADD") return kit_das_startcommand("ailSelectPointWithId", "") == FNK_ERROR_OK;
    if (command == "COMPOSITE_DELETE") return composite->DeleteSelectedRows();
    if (command == "SET_MODAL_TABLE_EDITABILITY") return modal->SetColumnEditable("ColumnRatio", !IsBetween());
    if (command == "COMMAND_MODAL_RATIO_VALUE_CHANGED") {
        diaFieldGetValues();
        // While the ratios are typed, a change of the end ratios must not rebuild the table,
        // because that would replace what the user has entered.
        return !IsBetween() || ShowInterpolated();
    }
    // Interpolated ratios are locked, as the next change of an end ratio would overwrite any edit.
    if (command == "MODAL_RATIO_ENABLE") return ShowInterpolated() && modal->SetColumnEditable("ColumnRatio", false);
    if (command == "MODAL_RATIO_DISABLE") {
        // Brings the cleared checkbox into the record before the parent is asked for the ratios to
        // show in the unlocked table.
        diaFieldGetValues();
        modal->SetColumnEditable("ColumnRatio", true);
        return diaGetDialogManager()->SendCommand(parent, "LOAD_MODAL_DAMPING_TABLE_VALUES");
    }
    return diaCommonDialog_ci::OnCommand(command);
}

// Collects fields and tables, then sends them to the parent one command at a time. If the fields
// can't be read, nothing is sent.
bool diaDampingDialog_ci::Apply() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !diaFieldGetValues()) return false;
    std::vector<double> ratios, x, y, z;
    std::vector<int> points;
    // Interpolated ratios aren't sent: the list stays empty, and the record carries the checkbox
    // and both end ratios instead.
    if (!IsBetween())
        for (const dia_modal_ratio_table_t& row : rowsOf<dia_modal_ratio_table_t>(modalTable)) {
            const size_t mode = static_cast<size_t>(row.mode - 1);
            if (!*row.ratio) continue;
            // The list grows only as far as the last filled row. With modes 1 and 3 filled it has
            // three entries, the second being 0; blank rows after mode 3 add nothing.
            ratios.resize(std::max(ratios.size(), mode + 1));  // 0 for those that were left out
            // A cell that still shows the rounded text of its old ratio keeps the exact one. A
            // stored 0.01234 appears as "0.012" and goes back as 0.01234, while an edited "0.015"
            // is read from the text.
            ratios[mode] = mode < shown.size() && row.ratio == diaCellText(shown[mode]) ? shown[mode] : diaCellNumber(row.ratio);
        }
    for (const dia_composite_ratio_table_t& row : rowsOf<dia_composite_ratio_table_t>(compositeTable)) {
        // The four lists run in parallel: entry i of x, y and z belongs to entry i of points.
        points.push_back(row.point);
        x.push_back(row.x);
        y.push_back(row.y);
        z.push_back(row.z);
    }
    manager->SendCommandData(parent, "SET_DAMPING_DATA", &record);
    manager->SendCommandData(parent, "SET_MODAL_DAMPING_TABLE_RATIO", &ratios);
    manager->SendCommandData(parent, "SET_COMPOSITE_DAMPING_TABLE_POINT", &points);
    manager->SendCommandData(parent, "SET_COMPOSITE_DAMPING_TABLE_RATIO_X", &x);
    manager->SendCommandData(parent, "SET_COMPOSITE_DAMPING_TABLE_RATIO_Y", &y);
    manager->SendCommandData(parent, "SET_COMPOSITE_DAMPING_TABLE_RATIO_Z", &z);
    return true;
}

// Passes a callback's command to the dialog of that name. It gives false for a null name, a
// missing manager or a command that the dialog turned down.
bool send(const char* dialog, const char* command) {
    return dialog && diaGetDialogManager() && diaGetDialogManager()->SendCommand(dialog, command);
}

int diaCompositeDampingAddCB(const char* dialog) { return send(dialog, "COMPOSITE_ADD") ? 0 : FNK_ERROR_REFUSED; }
int diaCompositeDampingDeleteCB(const char* dialog) { return send(dialog, "COMPOSITE_DELETE") ? 0 : FNK_ERROR_REFUSED; }

int diaModalRatioEnableCB(const char* dialog) {
    send(dialog, diaIsCheckBoxOn("checkbuttonModalRatioEnable") ? "MODAL_RATIO_ENABLE" : "MODAL_RATIO_DISABLE");
    return 0;
}

int diaModalRatioValueChangedCB(const char* dialog) {
    send(dialog, "COMMAND_MODAL_RATIO_VALUE_CHANGED");
    return 0;
}

// A null row sorts before a real one, and two null rows are equal. Otherwise the texts of the
// first column are compared in natural order.
int compareSpectrum(const void* a, const void* b, int, int) {
    if (!a || !b) return bool(a) - bool(b);
    return tool_strcmp_natural(static_cast<const dia_spectrum_table_t*>(a)->first, static_cast<const dia_spectrum_table_t*>(b)->first);
}

}  // namespace

DIA_FACTORY(diaDampingDialog_ci);
DA_CALLBACK(diaCompositeDampingAddCB);
DA_CALLBACK(diaCompositeDampingDeleteCB);
DA_CALLBACK(diaModalRatioEnableCB);
DA_CALLBACK(diaModalRatioValueChangedCB);

std::string diaCellText(double value) { return tools::FormatText("%.3f", value); }

// Text that can't be read as a number counts as 0. "0,05" becomes "0.05" before it is read.
double diaCellNumber(std::string typed) {
    std::ranges::replace(typed, ',', '.');
    return tools::ReadNumber(typed).value_or(0);
}

std::vector<double> diaInterpolateDamping(int modes, double first, double last) {
    std::vector<double> ratios;
    // From the third mode on, the ratio lies on a straight line from first at mode 1 to last at
    // the highest mode. With 4 modes, 0.02 and 0.05 it gives 0.02, 0.02, 0.04 and 0.05; mode 2
    // would be 0.03 on the line but takes the first ratio. With just 2 modes, last isn't used.
    for (int k = 1; modes >= 2 && k <= modes; ++k) ratios.push_back(k < 3 ? first : ((modes - k) * first + (k - 1) * last) / (modes - 1));
    return ratios;
}

// The dialog is addressed by its fixed name, so the caller needs no pointer to it. The address of
// point is valid only during the call.
int diaSendCompositePointSave(int point) {
    if (diaGetDialogManager()) diaGetDialogManager()->SendCommandData(dialogName, "COMPOSITE_POINT_SAVE", &point);
    return 0;
}

bool diaSpectrumTableControl_ci::AddRow() {
    const dia_spectrum_table_t row{};
    return InsertRow(0, 0, &row);
}

bool diaSpectrumTableControl_ci::SetTexts(size_t index, const std::string& first, const std::string& second) {
    dia_spectrum_table_t row;
    // The index counts from 0 and table rows from 1. Reading the row first shows whether it
    // exists; both its texts are then replaced.
    if (!diaTableGetRowAt(m_Name, static_cast<int>(index) + 1, &row)) return false;
    tools::CopyUtf8(row.first, first);
    tools::CopyUtf8(row.second, second);
    return SetRow(0, static_cast<int>(index) + 1, &row);
}

bool diaSpectrumTableControl_ci::SortByFirst() { return Sort(compareSpectrum); }
