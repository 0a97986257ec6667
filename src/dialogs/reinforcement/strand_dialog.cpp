#include <algorithm>
#include <optional>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "dialogs/reinforcement/rebar_dialog.h"
#include "dialogs/reinforcement/rebar_values.h"

namespace {

constexpr const char* tableName = "diaUnbondingTable";
constexpr int mostPatterns = 10;

dia_rebar_strand_pattern_t& shown = diaGetStrandPatternDialogRecord();

class diaRebarStrand_ci : public diaRebarCommon_ci {
public:
    diaRebarStrand_ci(const DString_c& name, const DString_c& definition) : diaRebarCommon_ci(name, definition) {
        shown = diaGetStrandPatternAttributes();
        rows = diaGetStrandUnbonding();
        Open(&shown, "albl_Strand_pattern_properties", ".rbs");
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "REBAR_STRAND_PATTERN_N_CHANGED") return LimitPatternCount();
        if (command == "SYMMETRICITY_CHANGED") {
            if (!diaGetFieldValues()) return false;
            FollowValues();
            return Enable();
        }
        if (command == "ADD") {
            rows.emplace_back();
            ShowTable();
            return Enable();
        }
        if (command == "DELETE") return DeleteRow();
        if (command == "DELETE_ALL") {
            rows.clear();
            ShowTable();
            return Enable();
        }
        if (command == "EDIT_UNBONDING_TABLE_ROW") return TakeEditedRow();
        return diaRebarCommon_ci::OnCommand(command);
    }

private:
    bool IsOfKind(const coRebar_c& rebar) const override { return rebar.GetKind() == REBAR_STRAND; }
    bool Read(const coRebar_c& rebar) override {
        return IsOfKind(rebar) && diaReadStrands(dynamic_cast<const coRebarStrand_c&>(rebar), shown, rows);
    }
    bool Write(coRebar_c& rebar) const override {
        return diaWriteStrands(shown, rows, dynamic_cast<coRebarStrand_c&>(rebar), m_OthersKeepTheirs);
    }
    void Keep() const override {
        diaGetStrandPatternAttributes() = shown;
        diaGetStrandUnbonding() = rows;
    }
    bool IsRebarInDatabase() const override { return diaIsRebarInCatalog(shown.Grade, shown.Size); }
    bool GivesOtherBars(const coRebar_c& rebar) const override {
        return (shown.GradeEnable && rebar.GetGrade() != shown.Grade) || (shown.SizeEnable && rebar.GetSize() != shown.Size);
    }
    bool WouldBeInDatabase(const coRebar_c& rebar) const override {
        return diaIsRebarInCatalog(shown.GradeEnable ? shown.Grade : rebar.GetGrade(), shown.SizeEnable ? shown.Size : rebar.GetSize());
    }
    bool HasUserAttributesOn() const override { return shown.more_enable; }
    void SetEnables(int value) override { diaSetRebarEnables(shown, value); }

    void FollowValues() override {  // with symmetry the end follows the start
        LimitPatternCount();
        for (const char* column : {"ColMiddleToEnd", "ColFromEnd"})
            diaCommonTableControl_ci(tableName, m_FrameObject).SetColumnEditable(column, !shown.UBSymmetricity);
        ShowTable();
    }

    void ShowTable() {
        if (shown.UBSymmetricity)
            for (dia_unbonding_table_t& row : rows) {
                row.ColFromEnd = row.ColFromStart;
                row.ColMiddleToEnd = row.ColMiddleToStart;
            }
        const int selected = SelectedRow();
        diaTableDeleteAllRows(tableName);
        for (size_t i = 0; i < rows.size(); ++i) diaTableInsertRowAt(tableName, int(i) + 1, &rows[i]);
        if (selected) diaTableSelectRow(tableName, std::min(selected, int(rows.size())), FNK_BY_KEY, 0, true);
    }

    int SelectedRow(dia_unbonding_table_t* values = nullptr) const {  // 0: none
        int row = 0, position = 1;
        dia_unbonding_table_t unused;
        const bool isSelected = diaTableGetSelectedRows(tableName, &row, &position, values ? values : &unused);
        return isSelected && row <= int(rows.size()) ? row : 0;
    }

    bool DeleteRow() {
        const int row = SelectedRow();
        if (row < 1) return false;
        rows.erase(rows.begin() + row - 1);
        ShowTable();
        return Enable();
    }

    bool TakeEditedRow() {
        dia_unbonding_table_t edited;
        const int row = SelectedRow(&edited);
        if (row < 1) return false;
        rows[row - 1] = edited;
        if (shown.UBSymmetricity) ShowTable();
        return Enable();
    }

    bool Enable() const { return Tick("ChkButUnbondingTableEnable"); }

    static bool LimitPatternCount() {
        int count = 0;
        if (!diaGetFieldValue("txtFldNPattern", &count)) return false;
        return (count >= 1 && count <= mostPatterns) || diaFieldSetInt("txtFldNPattern", mostPatterns);
    }

    diaUnbonding_t rows;  // as they are edited
};

int diaStrandPatternNumberChangedCB(const char* dialog, const char* field, const char* toggle) {
    return diaSend(dialog, "REBAR_STRAND_PATTERN_N_CHANGED") ? 1 : diaEnableOnCB(dialog, field, toggle);
}

}  // namespace

DIA_FACTORY(diaRebarStrand_ci);
DA_CALLBACK(diaStrandPatternNumberChangedCB);
DA_CALLBACK_AS(diaUnbondingSymmetricityCB, diaSends<"SYMMETRICITY_CHANGED">);
DA_CALLBACK_AS(diaUnbondingTableCB, diaSends<"EDIT_UNBONDING_TABLE_ROW">);
DA_CALLBACK_AS(diaUnbondingTableECB, diaSends<"EDIT_UNBONDING_TABLE_ROW">);
DA_CALLBACK_AS(diaUnbondingTableAddBCB, diaSends<"ADD">);
DA_CALLBACK_AS(diaUnbondingTableDeleteBCB, diaSends<"DELETE">);
DA_CALLBACK_AS(diaUnbondingTableDeleteAllBCB, diaSends<"DELETE_ALL">);
