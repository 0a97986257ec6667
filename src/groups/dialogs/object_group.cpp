/*
 * Runs the dialogs and embedded panels in which the rules of an object group are edited as a
 * table. Callbacks and loaders send commands by name, and the three command methods turn them into
 * work on the table, the fields or files. The table's modified flag tells whether the rules still
 * match the file named in the dialog, and SavedName gives that name only while the flag is off.
 * Applying and modifying check the parentheses first, then run the callback that was set and the
 * step of the subclass. Panels are listed by name, so diaFindObjectGroupDialog finds them as well
 * as dialogs.
 */
#include "groups/dialogs/object_group.h"

#include <map>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/views/view_dialogs.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "groups/dialogs/picked_values.h"
#include "groups/dialogs/saving_options.h"
#include "groups/object_group_files.h"
#include "groups/object_group_kinds.h"
#include "groups/selection_filter.h"
#include "plana/drawings.h"
#include "view/selection/filters/view_filters.h"
#include "view/space/view_state.h"
#include "view/table/e3_view.h"
#include "view/world/world_views.h"

DA_RECORD(dia_object_group_t);

namespace {

using Row = ObjectGroupRule_s;
using Cells = dia_object_group_table_t;

// The member's name is also the field's name in the dialog, so renaming a column member breaks its
// link to the dialog.
#define COLUMN(name) DA_FIELD(Cells, #name, name)
constexpr da_field_t fields[] = {DA_FIELD(dia_object_group_t, "get_menu", get_menu),
                                 DA_FIELD(dia_object_group_t, "saveas_file", saveas_file),
                                 COLUMN(CheckBox),
                                 COLUMN(ParenthesisOpen),
                                 COLUMN(Category),
                                 COLUMN(Property),
                                 COLUMN(Condition),
                                 COLUMN(Value),
                                 COLUMN(ParenthesisClosed),
                                 COLUMN(AndOr),
                                 {}};
#undef COLUMN

// Exists for its side effect: the initializer exports the dialogs of the listed kinds, with one
// shared field list, during static initialization. Nothing reads the value.
[[maybe_unused]] const bool areExported = [] {
    for (const diaObjectGroupProperties_ci& kind : diaObjectGroupKinds()) diaExportDialog({kind.dialog, fields});
    return true;
}();

// The close button is the opposite of the other three, so the dialog offers one set or the other.
// The constant answer lets OnCommand return the call directly.
bool showApplyButtons(bool isOn) {
    for (const char* button : {"dia_pa_ok", "dia_pa_apply", "dia_pa_cancel"}) diaFieldSetAttribute1(button, isOn);
    diaFieldSetAttribute1("dia_pa_close", !isOn);
    return true;
}

// A value that reads as a number is taken as seconds and becomes a date in the style the user has
// set; a fraction of a second is dropped.
std::string dateText(const std::string& value) {  // phrases stay
    const std::optional<double> seconds = tools::ReadNumber(value);
    return seconds ? tools::Date_c(int64_t(*seconds)).GetString(optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE")) : value;
}

std::map<std::string, diaObjectGroup_ci*>& panels() {                    // by the names that their dialogs would have
    static auto& open = *new std::map<std::string, diaObjectGroup_ci*>;  // for good: panels may end with the process
    return open;
}

bool AskSaveObjectGroup() {
    const std::string message =
        std::string(diaGetLabelText("albl_you_need_to_save_the_object_group")) + "\n\n" + diaGetLabelText("albl_want_to_save");
    // Only 1, the first button, counts as yes; whatever else comes back means not to save.
    return kit_dad_displayquestiondialog(diaGetLabelText("albl_save_object_group"), "ObjectGroupSave", "warning", message.c_str(),
                                         diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr,
                                         nullptr) == 1;
}

}  // namespace

// The table needs the frame that Show returns, so the dialog is shown while the members are still
// being initialized. The comma expression sets m_KeepKitDialog first because Show decides by it.
// Moving either into the body would be too late for the table.
diaObjectGroup_ci::diaObjectGroup_ci(const DString_c& name, const DString_c& definition, const DString_c& tableName, bool isEmbedded)
    : diaCommonDialog_ci(name, definition), table(tableName, name, (m_KeepKitDialog = isEmbedded, Show())) {
    if (isEmbedded) {
        panels()[definition.String()] = this;
        // An override of GetCategories cannot be reached from a base constructor, so the full list
        // is used; a subclass with its own list fills the menu again.
        table.FillCategoryMenu(ListCategories());
        table.UpdateRowButtons();
        // A panel stops here: the file menu and the saving options that follow belong to dialogs
        // that stand alone.
        return;
    }
    const diaObjectGroupProperties_ci* kind = FindDialogKindByName(name);
    FillObjectGroupFileMenu({name}, "standard");
    table.FillCategoryMenu(ListCategories());
    table.UpdateRowButtons();
    // A dialog of unknown kind is treated like one of drawings.
    diaFieldSetAttribute0("CurrentDrawingTypeCBox", !kind || kind->IsOfDrawings());
    ShowSavingOptions(false);
    SetFilterSavingCheckBoxes({name});
}

diaObjectGroup_ci::~diaObjectGroup_ci() {
    // Compares the pointer, not the name, as a newer panel may have taken over the entry under the
    // same name.
    std::erase_if(panels(), [this](const auto& panel) { return panel.second == this; });
    // The date dialog may still hold this dialog's name as the receiver of its value, so it closes
    // as well.
    diaCloseDialogByName("diaSelectValuesList");
}

int diaObjectGroup_ci::Show() {
    // A panel's frame already exists inside another dialog and is only looked up; otherwise
    // Display brings up the dialog with its record. In both cases it becomes the current dialog,
    // on which the field functions work.
    if (m_KeepKitDialog)
        m_FrameObject = kit_dao_findobject(1, "frame", m_Name, 3);
    else
        Display(&record);
    diaSetCurrentDialog(m_Name);
    return m_FrameObject;
}

// Panels come first, by the name they were listed under. The cast gives null for an open dialog
// that is not an object group, so callers can use this as a test, too.
diaObjectGroup_ci* diaFindObjectGroupDialog(const char* name) {
    if (const auto panel = panels().find(name ? name : ""); panel != panels().end()) return panel->second;
    const diaDialogManager_c* manager = diaGetDialogManager();
    return manager ? dynamic_cast<diaObjectGroup_ci*>(manager->FindDialog(name)) : nullptr;
}

// ---- Commands

bool diaObjectGroup_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_APPLY" || command == "COMMAND_OK") return ApplyRules();
    if (command == "COMMAND_MODIFY") return ModifyByRules();
    if (command == "COMMAND_CANCEL") return true;
    if (command == "CheckIfRulesChanged") return CheckIfRulesChanged();
    if (command == "HideOkApplyCancelButtons") return showApplyButtons(false);
    if (command == "HideCloseButton") return showApplyButtons(true);
    // The flag is flipped within the argument, so the new state is both kept and shown.
    if (command == "ToggleAdvancedSavingOptionsVisibility") return ShowSavingOptions(areSavingOptionsShown = !areSavingOptionsShown);
    if (command == "TableChanged") {
        table.SetModified(true);
    } else if (command == "RuleTableChanged") {
        // Leaves the modified flag alone, since this command follows rules that were loaded rather
        // than edited.
        table.UpdateRowButtons();
        RefreshValues();
    } else if (command == "RemoveLoad") {
        // Nothing is deleted when the entry is not found, so the command can be sent again.
        if (const int entry = table.FindColumnOption("optLoad", m_Name, "Category")) kit_dao_deleteobject(entry);
    } else if (command == "UnregisterApplyCB") {
        applyCallback = nullptr;
    } else if (command == "UnregisterModifyCB") {
        modifyCallback = nullptr;
    } else if (command == "SetFilterSavingCheckBoxes") {
        SetFilterSavingCheckBoxes({m_Name});
    } else if (command == "UpdateNoTypeSelectedWarningVisibility") {
        UpdateNoTypeSelectedWarning({m_Name});
    } else {
        return OnRowCommand(command);
    }
    return true;
}

bool diaObjectGroup_ci::OnRowCommand(const DString_c& command) {
    // Marks the table as modified only if the row command was carried out, but updates the buttons
    // in either case.
    const auto edited = [&](bool isDone) {
        if (isDone) table.SetModified(true);
        table.UpdateRowButtons();
        return isDone;
    };
    if (command == "Add") return edited(table.AddRow());
    // Adds the first row without marking the table as modified, so closing an untouched new group
    // does not ask about saving.
    if (command == "NewPresentationGroup") return table.AddRow();
    if (command == "Move row up") return edited(table.MoveRowUp());
    if (command == "Move row down") return edited(table.MoveRowDown());
    if (command == "Delete") return edited(table.DeleteRow());
    if (command == "DeleteAll") return edited(table.Clear());
    // Here the override takes effect, so a drawing dialog gets its shorter list.
    if (command == "FillCategoryOptionMenu") return table.FillCategoryMenu(GetCategories());
    if (command == "FillPropertyOptionMenu") return table.FillPropertyMenu();
    if (command == "SetConditionMenu") return table.FillConditionMenu();
    if (command == "FillValueOptionMenu") return table.FillValueMenu();
    if (command == "SetPropertyLabel") return table.TakePropertyChoice();
    if (command == "SetConditionLabel") return table.TakeConditionChoice();
    if (command == "SetPropertyEditability") return table.SetPropertyEditability();
    // The change is empty on purpose: the call serves to have the table write the same row anew.
    if (command == "RefreshSelectedRow") return table.ChangeSelectedRow([](Row&) {});
    if (command == "SetEnabled") return table.ChangeSelectedRow([](Row& row) { row.isEnabled = true; });
    if (command == "SetDeleteButtonSensitivity") {
        table.UpdateRowButtons();
        return true;
    }
    return false;
}

bool diaObjectGroup_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "SaveAttributesToFile") return value.HasText() && WriteFile(value.String());
    if (command == "ReadFileDataToDialog") return value.HasText() && ReadFile(value.String());
    if (command == "SetSaveLoadField") {
        for (const char* field : {"get_menu", "saveas_file"}) diaFieldSetString(field, value.HasText() ? value : "standard");
        SetFilterSavingCheckBoxes({m_Name});
        return true;
    }
    if (command == "SetSaveAsField") {
        diaFieldSetString("saveas_file", value);
        return true;
    }
    if (command == "SetValueField") return AddPickedObjectValues(table, value.String());
    if (command == "SetDateValue") return SetValue(dateText(value.String()));
    if (command == "UpdateValueOptionmenu") {
        RefreshValues();
        // False although the work is done; senders must not take it for a failure or put this
        // command in the middle of a chain.
        return false;
    }
    if (command == "SelectFromModel") return StartValuePick(m_Name, table, false, m_KeepKitDialog);
    if (command == "SelectFromDrawing") return StartValuePick(m_Name, table, true, m_KeepKitDialog);
    if (command == "RuleTableChanged") return OnCommand(command);
    if (command == "SetRuleTable") return ShowRules(sel_rules_from_text(value));
    return false;
}

bool diaObjectGroup_ci::OnCommandData(const DString_c& command, void* data) {
    // The pointer has no type, and each command reads it as its own: a string object to fill, a
    // callback, an int, a bool or plain text. The sender must pass exactly that type. Null is
    // refused for all commands.
    if (!data) return false;
    // The text goes into the row as it comes, without the conversion of seconds that
    // OnCommandValue makes.
    if (command == "SetDateValue") return SetValue(static_cast<const char*>(data));
    if (command == "GetSerializedRuleTable") {
        *static_cast<std::string*>(data) = sel_rules_to_text(table.ReadRows());
    } else if (command == "SetApplyCB") {
        applyCallback = *static_cast<diaObjectGroupApplyCB_t*>(data);
    } else if (command == "SetModifyCB") {
        modifyCallback = *static_cast<diaObjectGroupModifyCB_t*>(data);
    } else if (command == "SetModifyButtonSensitivity") {
        diaFieldSetAttribute0("dia_pa_modify", *static_cast<int*>(data));
    } else if (command == "SetModelEditMode") {
        table.SetModelPick(*static_cast<bool*>(data));
        // The value menu is filled again so that it follows the new setting.
        table.FillValueMenu();
    } else {
        return false;
    }
    return true;
}

// ---- What they do

std::string diaObjectGroup_ci::SavedName() {
    // Edited rules no longer belong to the file in the menu, so the name stays empty for them.
    std::string name;
    if (!table.IsModified()) diaFieldGetString("get_menu", name);
    return name;
}

bool diaObjectGroup_ci::ApplyRules() {
    if (!table.CheckRuleParentheses()) return false;
    // The rules take effect before the callback hears their name, which is empty if they have
    // unsaved changes.
    OnApply();
    if (applyCallback) applyCallback(SavedName().c_str());
    return true;
}

bool diaObjectGroup_ci::ModifyByRules() {
    if (!table.CheckRuleParentheses()) return false;
    if (modifyCallback) modifyCallback();
    // The callback may have made another dialog current, and OnModify may read fields of this one.
    diaSetCurrentDialog(m_Name);
    OnModify();
    return true;
}

bool diaObjectGroup_ci::ShowRules(std::span<const Row> rows) {
    const bool isShown = table.ReplaceRows(rows);
    table.UpdateRowButtons();
    return isShown;
}

bool diaObjectGroup_ci::ReadFile(const std::string& path) {
    ObjectGroupRules_t rows;
    const bool isRead = LoadObjectGroupFile(path, rows);
    table.SetModified(!isRead);  // else the rules of before would pass for those of this file
    // The dialog is made current even after a failed read. The rows are replaced only after a good
    // one, so a bad file leaves the former rules in the table.
    return diaSetCurrentDialog(m_Name) && isRead && ShowRules(rows);
}

bool diaObjectGroup_ci::WriteFile(const std::string& path) {
    // Rules with unmatched parentheses do not reach the file. The modified flag is cleared only
    // after the write has succeeded, so a failed one still leads to the question about saving.
    if (!table.CheckRuleParentheses() || !WriteObjectGroupFile(path, table.ReadRows())) return false;
    table.SetModified(false);
    return true;
}

bool diaObjectGroup_ci::SetValue(const std::string& value) {
    // Without a selected row nothing changes and the table is not marked. Otherwise the rule is
    // switched on together with its new value.
    if (!table.ChangeSelectedRow([&](Row& row) {
            row.value = value;
            row.isEnabled = true;
        }))
        return false;
    table.SetModified(true);
    return true;
}

bool diaObjectGroup_ci::RefreshValues() {
    // With a selected row its value menu is rebuilt. Without one, the values of the rows are
    // handed to the table to remember, as after loading a file.
    if (table.SelectedRow()) return table.FillValueMenu();
    for (const Row& row : table.ReadRows()) table.RememberValue(row.value);
    return true;
}

bool diaObjectGroup_ci::CheckIfRulesChanged() {
    // Unchanged rules raise no question. If the user wants to save, the save-as field is selected
    // and false tells the caller to keep the dialog open.
    if (!table.IsModified() || !AskSaveObjectGroup()) return true;
    diaSelectDialogField(m_Name + ":saveas_file");
    return false;
}

// ---- The kinds

diaDrawingObjectGroup_ci::diaDrawingObjectGroup_ci(const DString_c& name, const DString_c& definition, const DString_c& table,
                                                   bool isEmbedded)
    : diaObjectGroup_ci(name, definition, table, isEmbedded) {
    // Replaces the full list from the base constructor; by now the call reaches the override of
    // this class.
    Table().FillCategoryMenu(GetCategories());
}

diaProperties_t diaDrawingObjectGroup_ci::GetCategories() const {
    diaProperties_t categories = ListCategories();
    // Point loads are left out by their internal name; the other categories keep their order.
    std::erase_if(categories, [](const coParameterizationProperty_c& category) { return category.GetName() == "loadm_pointload"; });
    return categories;
}

namespace {

class diaSelectObjectGroup_ci : public diaObjectGroup_ci {
public:
    diaSelectObjectGroup_ci(const DString_c& name, const DString_c& definition) : diaObjectGroup_ci(name, definition) {
        // After applying, the toolbar shows the name of the saved filter, or none when the rules
        // were edited since.
        applyCallback = SetSelectionToolbarFilter;
    }

protected:
    bool OnApply() override {
        selSelectFilter_c filter;
        // If the filter does not accept the rows, the selection filter in force stays as it was.
        return filter.SetRows(Table().ReadRows()) && sel_set_select_filter(filter);
    }
};

class diaViewObjectGroup_ci : public diaObjectGroup_ci {
public:
    using diaObjectGroup_ci::diaObjectGroup_ci;

protected:
    bool OnModify() override {
        // Without a selected view the callback below does not run either.
        if (diaGetSelectedViews().empty()) return false;
        selViewFilter_c filter;
        filter.SetRows(Table().ReadRows());
        if (!ApplyViewFilterToSelectedViews(filter, SavedName())) return false;
        if (applyCallback) applyCallback(SavedName().c_str());  // the view properties modify the view with it, too
        return true;
    }

private:
    static bool ApplyViewFilterToSelectedViews(const selViewFilter_c& filter, const std::string& name) {
        // Views are read and written in the model's database; the scope lasts until after the
        // commit.
        const drawings::DatabaseScope database("Model");
        bool isChanged = false;
        for (const int number : diaGetSelectedViews()) {
            applView_t view;
            // Drops kept records so that the view is read afresh before it is changed and written
            // back.
            wrld_invalidate_view_record_cache();
            if (!wrld_get_view_record(number, view)) continue;
            view.view_filter = name;
            // A view that refuses the filter or the update is skipped, and the others still get
            // theirs.
            if (!sel_set_view_filter(view, filter) || !applUpdateViewRowAndRedraw(view)) continue;
            wrld_modify_view(view);
            isChanged = true;
        }
        // One commit covers the changed views together, and there is none if no view was changed.
        if (isChanged) models().CommitChanges();
        return true;
    }
};

// Adds no behaviour; the separate type is what its factory below creates. The inherited
// constructor keeps the access it has in the base, although it stands in the private part here.
class diaPresentationObjectGroup_ci : public diaObjectGroup_ci {
    using diaObjectGroup_ci::diaObjectGroup_ci;
};

// Like the presentation kind, it is a type for its factory and relies on the base for its
// commands.
class diaOrganizerObjectGroup_ci : public diaObjectGroup_ci {
    using diaObjectGroup_ci::diaObjectGroup_ci;
};

}  // namespace

DIA_FACTORY(diaSelectObjectGroup_ci);
DIA_FACTORY(diaViewObjectGroup_ci);
DIA_FACTORY(diaPresentationObjectGroup_ci);
DIA_FACTORY(diaOrganizerObjectGroup_ci);
DIA_FACTORY(diaDrawingObjectGroup_ci);
