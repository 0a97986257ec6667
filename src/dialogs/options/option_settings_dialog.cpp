/*
 * Shows the program's options page by page and puts them into force on Apply. The constructor
 * reads the options into the shared records, binds the fields to these, then fills the menus and
 * the list of pages. What the user types reaches the records through diaFieldGetValues, so this
 * runs first in Apply and before a file is saved. Apply sets its write between two calls for the
 * other open dialogs: before it their texts are still in the old units, after it they are shown in
 * the new ones. Each way to a page, by command or through the list, ends in ShowSelectedCategory.
 */
#include <array>
#include <cstdio>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "analysis/dialogs/load_modelling.h"
#include "analysis/loads/load_display_limits.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/controls/value_formats.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/options/appl_property.h"
#include "dialogs/options/model_settings.h"
#include "dialogs/options/option_files.h"
#include "dialogs/options/option_records.h"
#include "dialogs/options/options_dialogs.h"
#include "dialogs/options/preference_fields.h"
#include "dialogs/options/unit_change.h"
#include "dialogs/parts/bolt_attributes.h"
#include "fundora/conversion.h"
#include "fundora/text.h"

namespace {

constexpr char dialogName[] = "dia_option_settings";

// A page and its line in the list. OnCommand compares the command through data(), which needs a
// terminating null character, so give literals here.
struct Category_s {
    const char *label, *container;
    std::string_view command;  // shows it; empty: only the list does
};
// An entry's position is the number that listOrder and ShowCategory use. Inserting a page in the
// middle shifts the numbers after it, and listOrder has to follow.
constexpr std::array categories = {
    // by their number in the list
    Category_s{"albl_General", "conGeneralOptions", "CMD_DISPLAY_GENERAL_CONTAINER"},
    Category_s{"albl_Numbering", "conNumberingOption", "CMD_DISPLAY_NUMBERING_CONTAINER"},
    Category_s{"albl_Units_and_decimals", "conUnitsAndDecimal", "CMD_DISPLAY_UNITS_AND_DECIMALS_CONTAINER"},
    Category_s{"albl_Load_modeling", "conAnalysisLoadModeling", "CMD_DISPLAY_LOAD_MODELLING_CONTAINER"},
    Category_s{"albl_Clash_check", "conClashCheck", "CMD_DISPLAY_CLASH_CHECK_CONTAINER"},
    Category_s{"albl_Components", "conComponent", "CMD_DISPLAY_COMPONENTS_CONTAINER"},
    Category_s{"albl_Orientation_marks", "conOrientationMarks", "CMD_DISPLAY_ORIENTATION_MARKS_CONTAINER"},
    Category_s{"albl_Drawing_dimensions", "conDrawingDimensions", "CMD_DISPLAY_DRAWING_DIMENSIONS_CONTAINER"},
    Category_s{"albl_Mouse_settings", "conMouseSettings", "CMD_DISPLAY_MOUSE_SETTINGS_CONTAINER"},
    Category_s{"albl_Drawing_objects", "conDrawingObjects", ""},
};
// Positions in categories: 4 puts the clash check first, 2 the units last. ShowCategory selects
// through the list, so a page that is missing here could not be selected.
constexpr int listOrder[] = {4, 5, 7, 9, 0, 3, 8, 1, 6, 2};  // by their names

class diaOptionSettings_ci : public diaCommonDialog_ci {
public:
    diaOptionSettings_ci(const DString_c& name, const DString_c& definition);
    // The material selection goes with this dialog; diaPreferenceDialogCancelBCB closes the same
    // one.
    ~diaOptionSettings_ci() override { diaCloseDialogByName("diaSelectMaterialDialog"); }

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;
    bool Apply() override;
    bool Ok() override { return Apply(); }

private:
    // Needs the frame to exist, so the constructor calls it after the display. Apply calls it
    // again because the units may have changed.
    void ShowUnits() {
        untRefreshUnitLabels(m_FrameObject, "textlabel");
        loadmSetLoadLimitUnitLabels();
    }
    bool ShowSelectedCategory();
    bool ShowCategory(int number);

    diaCommonListControl_ci list{"listCategory"};
};

diaOptionRecords_s& records() { return diaOptionRecords(); }

// Fields without a name or an option are passed over. A label that has both is greyed whatever its
// option does, the other kinds when nothing asks for the option. Nothing is enabled here, so a
// field that was grey before stays so.
void greyFieldsWithoutEffect() {
    for (const auto fields : {diaGeneralOptionFields(), diaAutosaveOptionFields(), diaUnitOptionFields(), diaLoadOptionFields()})
        for (const diaOptionField_s& field : fields)
            if (!field.field.empty() && !field.option.empty() &&
                (field.kind == diaOptionField_s::Label || !diaHasOptionEffect(field.option)))
                diaFieldSetAttribute0(field.field.data(), false);
}

// "… after every [NUMBER] commands": the field stands in the middle.
void splitLabel(const std::string& label, const char* key) {
    // The blanks belong to the mark and go with it. In "after every [NUMBER] commands" it is found
    // at 11 and is 10 long, so the parts are "after every" and "commands". A translation without
    // the mark goes whole into Part1, and Part2 keeps its text.
    constexpr std::string_view number = " [NUMBER] ";
    const std::string text = diaGetLabelText(key);
    const size_t at = text.find(number);
    diaSetTextLabelText(dialogName, (label + "Part1").c_str(), text.substr(0, at).c_str());
    if (at != text.npos) diaSetTextLabelText(dialogName, (label + "Part2").c_str(), text.substr(at + number.size()).c_str());
}

void fillDimensionSettings() {
    const dia_option_settings_t& general = records().general;
    // The pairs hold pointers into the record, not copies of the texts.
    for (const auto& [menu, chosen] : {std::pair("optmnuDimensionMarkSettings", general.DimensionMarkSettings),
                                       {"optmnuTaggedDimensionMarkSettings", general.TaggedDimensionMarkSettings},
                                       {"optmnuDimensionLineSettings", general.DimensionLineSettings}}) {
        // Copied before the menu is filled, so that the name outlasts whatever the filling does to
        // field and record.
        const std::string name = chosen;  // offered also without a file; filling the menu chooses its first entry
        FillAttributeFileFieldEx(menu, ".dim", 0, {name}, {});
        diaFieldSetString(menu, name);
    }
}

diaOptionSettings_ci::diaOptionSettings_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
    // The records must be filled before the display, which gets their addresses: the fields start
    // with what is in them.
    ReadAllOptions(records());
    DisplayWithArguments({&records().general, &records().units, &records().loads, &records().autosave});
    ShowUnits();
    // Fills both bolt menus. The standard comes from the record, but the size from the option
    // QZ_BOLT_SIZE, see diaSetBoltSizeField.
    diaSetBoltStandardField(records().general.jointbolt_standard);
    FillAttributeFileOptionMenu("get_menu", ".opt");
    fillDimensionSettings();
    for (const int number : listOrder) list.AddEntry(diaGetLabelText(categories[number].label), number);
    list.UpdateList();
    splitLabel("AutosaveModel_Label", "albl_Autosave_after_every_xx_modeling_commands");
    splitLabel("AutosaveDrawing_Label", "albl_Autosave_after_creating_every_xx_drawings");
    // Comes after the menus are filled, so that the greying has the last word on the fields.
    diaGreyOptionFields();
    ShowCategory(0);
}

// --- Commands

bool diaOptionSettings_ci::OnCommand(const DString_c& command) {
    // Sent by diaOptionListCB: the list has its new selection already, and the page has to follow.
    if (command == "CMD_DISPLAY_CONTAINER") return ShowSelectedCategory();
    // The drawing objects have an empty command, which an empty command from outside would equal;
    // HasText prevents that. The number is the entry's distance from the start of the array, 2 for
    // the units.
    for (const Category_s& category : categories)
        if (command.HasText() && command == category.command.data()) return ShowCategory(static_cast<int>(&category - categories.data()));
    return (command == "COMMAND_OK" || command == "COMMAND_APPLY" || command == "COMMAND_CANCEL") && diaCommonDialog_ci::OnCommand(command);
}

bool diaOptionSettings_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    // Stands before the test for a value, since an empty one still shows the page and just leaves
    // the tab as it is.
    if (command == "load_modeling_tab") {
        OnCommand("CMD_DISPLAY_LOAD_MODELLING_CONTAINER");
        if (value.HasText()) kit_dad_settabbeditem(value);
        return false;
    }
    if (!value.HasText()) return false;
    if (command == "CMD_SAVE_OPTIONS_TO_FILE") {
        // The file is to hold what the fields show now, even if it has not been applied.
        diaFieldGetValues();
        return SaveOptionFile(value);
    }
    return command == "CMD_READ_OPTIONS_FROM_FILE" && diaReadOptionFile(value);
}

bool diaOptionSettings_ci::OnCommandData(const DString_c& command, void* data) {
    // The caller's data must be a whole dia_combination_attributes_t. It gets the record, so
    // entries not yet fetched from the fields are not in it.
    if (command != "CMD_GET_ANALYSIS_LOAD_MODELING_DIALOG_DATA" || !data) return false;
    *static_cast<dia_combination_attributes_t*>(data) = records().loads;
    return true;
}

// --- Categories

bool diaOptionSettings_ci::ShowCategory(int number) {
    // Without this the new page would join the earlier selection, and with two selected no page is
    // shown.
    list.DeselectSelected();
    return list.SelectItems(&number, 1) && ShowSelectedCategory();
}

bool diaOptionSettings_ci::ShowSelectedCategory() {  // with none or several chosen no page is shown
    std::vector<int> chosen;
    list.GetSelected(chosen);
    // Every page is set one way or the other, which hides the former one in the same pass. With
    // {2} chosen the units are shown; {0, 2} equals no single number and hides them all.
    for (int number = 0; number < std::ssize(categories); ++number)
        diaFieldSetAttribute1(categories[number].container, chosen == std::vector{number});
    SetFrameSize(0, 0);  // as large as it needs now
    return chosen.size() == 1;
}

// --- Apply

bool diaOptionSettings_ci::Apply() {
    diaFieldGetValues();
    // With imperial input the menu shows a size as text in inches or with an M. The record gets
    // plain millimetres instead, which diaSetBoltSizeField can read as a number: 3/4" becomes
    // "19.050000". The word "Default" is no size and stays. This has to precede the write.
    if (char(&size)[20] = records().general.jointbolt_size;
        conversion::get_use_imperial_units_input() && size != std::string_view("Default"))
        std::snprintf(size, sizeof size, "%s",
                      tools::FormatText("%f", dia_screw_read_size(records().general.jointbolt_standard, size)).c_str());
    // Has to run while the old units are in force, or the others' texts would be read in the wrong
    // ones. This dialog is left out because its fields were fetched above.
    untReadBackDialogsAfterUnitChange(dialogName);
    WriteAllOptions(records(), true);
    untRefreshDialogsAfterUnitChange(nullptr);  // this one, too
    ShowUnits();
    diaApplyLoadModellingSettings();
    applSaveUserSettings();
    diaApplyModelSettingsFromOptions();
    return true;
}

// Passes a choice in the list on to the dialog's OnCommand; 0 without a manager or a dialog name.
int diaOptionListCB(const char* dialog) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog && manager->SendCommand(dialog, "CMD_DISPLAY_CONTAINER");
}

}  // namespace

void diaGreyOptionFields() {
    // The unit menus come first: whatever their callback sets, fields without effect end up grey.
    for (const char* menu : {"Optionmenu_10", "Optionmenu_8", "Optionmenu_29", "Optionmenu_20", "Optionmenu_45", "Optionmenu_33"})
        diaLengthUnitChancedCB(dialogName, menu);
    greyFieldsWithoutEffect();
}

int diaDisplayOptionSettingsDialog(const char* command) {
    if (diaShowDialogByName(dialogName) && command && *command) diaSendCommandToDialog(dialogName, command, nullptr);
    return 0;
}

DIA_FACTORY(diaOptionSettings_ci);
DA_CALLBACK(diaOptionListCB);
