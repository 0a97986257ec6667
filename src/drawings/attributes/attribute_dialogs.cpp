/*
 * Carries an attribute dialog through its life: filling, applying, saving, loading, refreshing and
 * closing, with each dialog found by name in the table of rows. Filling copies the stored set of a
 * row into its working set, to which the fields are bound, and applying copies the working set
 * back. Code that needs what the user typed first calls diaGetFieldValues, and code that changes
 * the working set calls diaSetFieldValues afterwards. The hooks of a row run between these steps.
 * Filling, loading and saving share a map of the texts that belong to the drawing shown, which
 * keeps them out of saved settings.
 */
#include "drawings/attributes/attribute_dialogs.h"

#include <array>
#include <cstring>
#include <iterator>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "dialogs/attributes/attribute_files.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/custom_presentations.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/attributes/line_type_menus.h"
#include "drawings/attributes/view_table.h"
#include "drawings/editor/command_groups.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/panels/user_attributes_panel.h"
#include "drawings/production/filter_dialogs.h"
#include "drawings/production/standard_settings.h"
#include "drawings/properties/attribute_checks.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/open_drawing_attributes.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/tool_sets.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

const char* source = "gr_attr_hdl";

bool isChildOf(const gr_attr_dialog_t& row, std::string_view parent) { return parent == row.pParentName; }

// The answer of a hook is dropped, so a hook can't stop the step that calls it.
void call(int (*hook)(gr_attr_dialog_t*), gr_attr_dialog_t* row) {
    if (hook) hook(row);
}

// The field is looked for in the current dialog, so callers make theirs current first. A row
// without menus has a null field and gets "NoName".
std::string nameIn(const char* field) {
    char name[256] = "";
    return field && diaGetFieldValue(field, name) ? name : "NoName";
}

// Overwrites edits that were not applied. Some rows use one block of memory for both sets; there
// is nothing to copy then, and memcpy must not be given overlapping blocks.
void takeStoredSet(const gr_attr_dialog_t& row) {
    if (row.pCurrentAttributes != row.pStoredAttributes) std::memcpy(row.pCurrentAttributes, row.pStoredAttributes, row.AttributesSize);
}

void showFiles(const gr_attr_dialog_t& row) {
    if (row.pLoadMenuField) RefillAttributeFileOptionMenu(row.pLoadMenuField, row.pFileExtension);
}

// The 0 lets gr_ok_attr_cb go on to gr_cancel_attr_cb, which does nothing for a name that is not
// in the table.
int refuseUnknown(const char* callback) {
    mainReportAssert((std::string("!\"Can't find related dialog info in ") + callback + '"').c_str(), source, __LINE__);
    return 0;
}

// Null comes back after the report too, so callers still have to test for it.
const char* findChild(const char* parent, const char* definition) {
    const char* child = FindChildAttributeDialog(parent, definition);
    if (!child) {
        mainReportAssert("!\"Could not find dialog\"", source, __LINE__);
        msgBell();
    }
    return child;
}

// What a dialog shows depends on how drawings get their views: by the list of views, or by the switches of old releases.
void ApplyDrawingCreationSettingsLayout(const char* dialog, const char* definition) {
    // Either the option or creation mode 1 is enough for the switches. One of the two containers
    // is managed and the other not, so they don't show together.
    const bool hasSwitches =
        optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS") || drawings::Drawings_i::Get()->GetCreationMode() == 1;
    const std::string_view name = definition;
    if (name == "gr_dv_attrib" || IsDialogWithPanels(dialog)) {
        (hasSwitches ? diaSetDialogUnmanaged : diaSetDialogManaged)(definition, "contCreateViewsTable");
        (hasSwitches ? diaSetDialogManaged : diaSetDialogUnmanaged)(definition, "contCreateViews");
    }
    if (std::string_view(dialog) == "view_dial") gr_prepare_view_dialog_buttons(definition);
}

// Drawings and views remember the setting that they have their properties from.
void noteStyle(const gr_attr_dialog_t& row, const std::string& setting) {
    // The layout name tells which type the untyped set really has, and the casts below depend on
    // it. Sets of other layouts stay as they are.
    const std::string_view layout = gr_get_dialog_layout_name(row.pDialogName);
    if (layout == gr_wdr_at_t::layout_name) grSetText(static_cast<gr_wdr_at_t*>(row.pCurrentAttributes)->StyleName, setting);
    if (layout == gr_gdr_at_t::layout_name) grSetText(static_cast<gr_gdr_at_t*>(row.pCurrentAttributes)->StyleName, setting);
    if (layout == gr_view_at_t::layout_name) grSetText(static_cast<gr_view_at_t*>(row.pCurrentAttributes)->StyleName, setting);
}

// Name, titles and number of the sheet are those of one drawing
// ----------------------------------------------------------------------------------------------------------------

template <class Use>
void withDrawingSet(const gr_attr_dialog_t& row, void* set, const Use& use) {
    // The set may be a copy outside the table, but must have the layout of the row. For other
    // layouts nothing is called, so callers prepare a result that holds without it. The operation
    // is compiled for both records, which is why fields that only one of them has need "if
    // constexpr".
    const std::string_view layout = gr_get_dialog_layout_name(row.pDialogName);
    if (layout == gr_wdr_at_t::layout_name) use(*static_cast<gr_wdr_at_t*>(set));
    if (layout == gr_gdr_at_t::layout_name) use(*static_cast<gr_gdr_at_t*>(set));
}

// The texts are the description and then titles 1 to 3. setToSave pairs them by index with an
// array of its own, so both must keep this order.
struct OwnTexts_s {
    std::array<std::string, 4> texts;
    int sheet = 1;
};
// gr_note_drawing_in_dialog writes an entry; filling the dialog anew or reading a setting into it
// removes the entry. Without one, setToSave saves the set as it stands.
std::map<std::string, OwnTexts_s, std::less<>> drawingsShown;  // by dialog: what the drawing that fills it has for itself

// Only reads, although withDrawingSet wants a set that can be written. A dialog of another layout
// gives four empty texts and sheet 1.
OwnTexts_s textsIn(const gr_attr_dialog_t& row, const void* set) {
    OwnTexts_s own;
    withDrawingSet(row, const_cast<void*>(set), [&own](const auto& s) {
        own.texts = {s.description, s.title_1, s.title_2, s.title_3};
        if constexpr (requires { s.sheet_number; }) own.sheet = s.sheet_number;
    });
    return own;
}

// A loaded setting gives drawings that are there its look. They get its name and titles when the user ticks these.
void untickTexts(const gr_attr_dialog_t& row) {
    if (optOptions_c::Get().GetBool("QZ_RESTORE_ENABLES")) return;  // it says itself what it gives
    withDrawingSet(row, row.pCurrentAttributes, [](auto& set) {
        set.description_en = set.title_en = set.title2_en = set.title3_en = 0;
        if constexpr (requires { set.sheet_en; }) set.sheet_en = 0;
    });
}

// What nobody has written takes no name or title away from drawings that are there. Who empties a field ticks it.
void untickEmptyTexts(const gr_attr_dialog_t& row) {
    withDrawingSet(row, row.pCurrentAttributes, [](auto& set) {
        // Ticks are only taken away here: a text that isn't empty keeps whatever its tick was.
        if (!*set.description) set.description_en = 0;
        if (!*set.title_1) set.title_en = 0;
        if (!*set.title_2) set.title2_en = 0;
        if (!*set.title_3) set.title3_en = 0;
    });
}

// A setting that is saved from the properties of a drawing doesn't call others after it. What the file said before stays.
std::vector<char> setToSave(const gr_attr_dialog_t& row, const std::string& file, const std::string& setting) {
    const char* begin = static_cast<const char*>(row.pCurrentAttributes);
    // Works on a copy, so that the texts left out of the file stay in the fields of the dialog.
    std::vector<char> set(begin, begin + row.AttributesSize);
    const auto found = drawingsShown.find(std::string_view(row.pDialogName));
    if (found == drawingsShown.end()) return set;
    OwnTexts_s before;
    if (!FindAttributeFileInFolders(file).empty()) {
        // Starting from the current set gives the fields that the file doesn't name a value. The
        // texts are emptied first; otherwise one that the file lacks would look as if the file had
        // said it.
        std::vector<char> old = set;
        withDrawingSet(row, old.data(), [](auto& s) { *s.description = *s.title_1 = *s.title_2 = *s.title_3 = 0; });
        if (LoadAttributeFileInto(row.pDialogName, old.data(), setting.c_str())) before = textsIn(row, old.data());
    }
    // A text is emptied if it is still that of the drawing and the file didn't hold the same
    // before. With "PLAN" from the drawing, an untouched "PLAN" is saved empty, "PLAN" that was
    // already in the file stays, and a typed "SECTION" is saved. Sheet 7 of the drawing is saved
    // as 1, but as 8 if the user changed it to 8.
    withDrawingSet(row, set.data(), [&](auto& s) {
        char(*texts[])[81] = {&s.description, &s.title_1, &s.title_2, &s.title_3};
        for (size_t i = 0; i < std::size(texts); ++i)
            if (found->second.texts[i] == *texts[i] && before.texts[i] != *texts[i]) **texts[i] = 0;
        if constexpr (requires { s.sheet_number; })
            if (found->second.sheet == s.sheet_number) s.sheet_number = 1;
    });
    return set;
}

// Callbacks of the dialogs
// ------------------------------------------------------------------------------------------------------------------

int gr_cancel_attr_cb(const char* dialog) {
    // Nothing needs undoing: the next gr_fill_attr_dialog copies the stored set over what was
    // edited.
    if (FindAttributeDialog(dialog)) gr_close_attr_dialog(dialog);
    return 0;
}

// Refused values leave the dialog open for correction.
int gr_ok_attr_cb(const char* dialog) { return gr_apply_attr_cb(dialog) ? int(FNK_ERROR_REFUSED) : gr_cancel_attr_cb(dialog); }

int gr_save_attr_cb(const char* dialog) {
    gr_save_attr(dialog, false);
    return 0;
}

int gr_saveas_attr_cb(const char* dialog) {
    if (gr_save_attr(dialog, true) && std::string_view(dialog) == "view_dial") gr_refresh_views_tables();
    return 0;
}

int gr_load_attr_cb(const char* dialog) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return 0;
    // Must stand before nameIn, which reads the menu of the current dialog.
    const diaCurrentDialogScope_c scope{dialog};
    const std::string setting = nameIn(row->pLoadMenuField);
    const int isLoaded = LoadAttributeFileIntoDialog(dialog, setting.c_str());
    if (!isLoaded) gr_tell_unread_setting(setting);
    return isLoaded;
}

int gr_display_attr_dialog_cb(const char* dialog, const char*, const char* definition) {
    const char* child = findChild(dialog, definition);
    return child ? gr_fill_attr_dialog(child) : 0;
}

// Answers 1 even for an unknown name, which opens nothing.
int grDisplayAttrDialog(const char* dialog) {
    gr_show_attr_dialog_cb(dialog);
    return 1;
}

}  // namespace

DA_CALLBACK(gr_apply_attr_cb);
DA_CALLBACK(gr_ok_attr_cb);
DA_CALLBACK(gr_cancel_attr_cb);
DA_CALLBACK(gr_save_attr_cb);
DA_CALLBACK(gr_saveas_attr_cb);
DA_CALLBACK(gr_load_attr_cb);
DA_CALLBACK(gr_display_attr_dialog_cb);
DA_CALLBACK(grDisplayAttrDialog);

// Reports an unknown name, which gr_fill_attr_dialog would pass over in silence.
int gr_show_attr_dialog_cb(const char* dialog) {
    if (!FindAttributeDialog(dialog)) {
        mainReportAssert("IsValidDialogName", source, __LINE__);
        return 0;
    }
    return gr_fill_attr_dialog(dialog);
}

int gr_fill_attr_dialog(const char* dialog) {
    // A dialog that is only raised keeps its working set, and with it edits that were not applied
    // yet.
    if (diaIsDialogDisplayed(dialog)) {
        if (std::string_view(dialog) != "view_dial" || gr_view_dialog_has_right_buttons()) {
            diaRaiseKitDialog(dialog);
            return 0;
        }
        gr_close_attr_dialog(dialog);  // the properties of a view are another thing than those of a row of the list of views
    }
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return 0;

    // For a dialog below another, the stored set lies inside the working set of the upper one.
    // That has to be up to date before takeStoredSet copies from it.
    TakeFieldsAbove(*row);
    takeStoredSet(*row);
    // The dialog shows applied values again, not those of a drawing. Whoever puts a drawing into
    // it notes that afterwards.
    drawingsShown.erase(row->pDialogName);
    const bool isOfPanels = IsDialogWithPanels(dialog) || IsDialogWithPanels(row->pParentName);
    SetDrawingDialogEnables(dialog, isOfPanels ? 0 : diaGetDialogEnableState());  // there Modify takes what was edited
    // Has to follow the setting of the enables, which could otherwise tick the empty texts again.
    untickEmptyTexts(*row);
    // The working set is already filled here, even if there is no description to show it with.
    if (!diaFindKitObject(0, row->pDefinitionName)) {
        logPrintf(2, "No description of the dialog %s\n", row->pDefinitionName);
        return 0;
    }
    // Changes the description, so it must come before the dialog is made from it.
    ApplyDrawingCreationSettingsLayout(dialog, row->pDefinitionName);
    IsDialogWithPanels(dialog) ? grBuildUserAttributesPanel(*row) : grForgetUserAttributes(*row);
    if (!diaShowKitDialog(dialog, row->pDefinitionName, row->pCurrentAttributes)) return 0;
    // Later steps such as diaSetFieldValues work on the current dialog. This is no scope, so
    // nothing switches back at the end.
    diaSetCurrentDialog(dialog);
    grOfferCustomPresentations(dialog);
    FillLineTypeOptionMenus(diaFindDialogObject(dialog));
    // The hook and the refilling of the menus come before diaSetFieldValues, so that values
    // changed by the hook are shown and the menus have their entries by then.
    call(row->pDisplayCB, row);
    if (const char* title = msgLookupTranslation("dialog", dialog)) diaSetFrameTitle(dialog, title);
    showFiles(*row);
    diaSetFieldValues();
    grDescribeCustomPresentations(dialog);
    TranslateArrowTypeFields(diaFindDialogObject(dialog));
    grShowSettingsBeside(*row);
    gr_update_command_groups_for_selection(dialog);
    grNoteSetOfTool(*row);
    return 0;
}

// Answers 1 before the hook is called or anything is stored if a check fails. The working set
// already holds the refused values then, while the stored one still has those applied last.
int gr_apply_attr_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaGetFieldValues();
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return refuseUnknown("gr_apply_attr_cb");
    // The panels are checked only when the attributes themselves passed, so the user sees one
    // message at a time.
    const char* message = gr_check_dialog_attributes(*row, false);
    if (message || (message = CheckDialogPanels(dialog, false))) {
        msgShowMessageDialog("dialog_err", message);
        return 1;
    }
    // Runs after the checks and before the copy, so what the hook changes in the working set is
    // stored without being checked again.
    call(row->pApplyCB, row);
    ApplyDialogPanels(dialog);
    grApplyUserAttributes(*row);
    grApplySettingsBeside(*row);
    // For a dialog below another, the copy that follows goes into the working set of the upper
    // one. The upper fields are taken first, because reading them later would put their old values
    // over the new ones.
    TakeFieldsAbove(*row);
    if (row->pCurrentAttributes != row->pStoredAttributes)
        std::memcpy(row->pStoredAttributes, row->pCurrentAttributes, row->AttributesSize);
    ShowAppliedAbove(*row);
    grNoteAppliedSetOfTool(*row);
    return 0;
}

int gr_save_attr(const char* dialog, bool isSaveAs) {
    const diaCurrentDialogScope_c scope{dialog};
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return refuseUnknown("gr_save_attr");
    // Save takes the name chosen in the load menu, Save as the one typed in its own field. Without
    // a name nothing is read or written.
    const std::string name = nameIn(isSaveAs ? row->pSaveAsField : row->pLoadMenuField);
    if (!diaIsSetNamed(name)) return 0;
    const std::string file = SanitizeAttributeFileName(row->pFileExtension, name);
    // Cuts the extension off again, so the setting has its name as cleaned for the file:
    // "plan.ext" with ".ext" leaves 8 - 4 = 4 characters, "plan".
    const std::string setting = file.substr(0, file.size() - std::strlen(row->pFileExtension));

    diaGetFieldValues();
    // The hook and noteStyle change the working set, so they come after the fields are read and
    // before setToSave copies it. The file thus names its own setting.
    call(row->pSaveCB, row);
    grMoveSettingsBeside(*row);
    noteStyle(*row, setting);
    const bool isSaved = gr_save_setting(*row, setToSave(*row, file, setting).data(), file);
    if (isSaved) {
        grSaveSettingsBeside(*row, file);
        grSaveUserAttributes(*row, setting);
    }
    // Shows what the hook and the steps after it changed, whether or not the file was written.
    diaSetFieldValues();
    // The menu is filled again first, so that a new name is in it when it is chosen.
    FillAttributeFileOptionMenu(row->pLoadMenuField, row->pFileExtension);
    diaSetFieldValue(row->pLoadMenuField, setting.c_str());
    if (!isSaved) gr_tell_unsaved_attributes();
    return isSaved;
}

void gr_offer_attribute_files(std::initializer_list<const char*> menus, const char* extension) {
    const grNames_t files = ListAttributeFilesToVector(extension);
    // Labels and values are paired by index, and the empty value stands for "As in the drawing".
    // The pointers lead into the list of files, which must not change while they are used.
    std::vector<const char*> labels{diaGetLabelText("albl_As_in_the_drawing")}, values{""};
    for (const std::string& file : files)
        if (file != " ") {
            labels.push_back(file.c_str());
            values.push_back(file.c_str());
        }
    for (const char* menu : menus) diaSetOptionMenuStrings(menu, labels.data(), values.data(), int(labels.size()));
    diaSetFieldValues();
}

void gr_tell_unread_setting(const std::string& setting) {
    // A name of blanks alone counts as none: it asks for a choice, while "old" is told to be gone.
    const bool isNamed = setting.find_first_not_of(' ') != setting.npos;
    if (setting != "standard") msgShowInfo("info", isNamed ? "setting_is_gone" : "choose_values_to_load");
}
void gr_tell_unsaved_attributes() { msgShowMessageDialog("dialog_err", "attribute_file_not_saved"); }

// Expects the drawing in the working set and the applied values still in the stored one, so it
// must be called before applying. If both have the title "A", the noted one is emptied, and
// setToSave then keeps "A" in the file; a differing "PLAN" stays noted as the drawing's own.
void gr_note_drawing_in_dialog(const gr_attr_dialog_t& row) {
    OwnTexts_s own = textsIn(row, row.pCurrentAttributes);
    const OwnTexts_s applied = textsIn(row, row.pStoredAttributes);
    for (size_t i = 0; i < own.texts.size(); ++i)
        if (own.texts[i] == applied.texts[i]) own.texts[i].clear();  // as all new ones have it
    drawingsShown[row.pDialogName] = own;
}

int LoadAttributeFileIntoDialog(const char* dialog, const char* name) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row || !name) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    const std::string file = SanitizeAttributeFileName(row->pFileExtension, name);
    if (std::string_view(name) != "standard" && FindAttributeFileInFolders(file).empty()) {  // what is shown stays
        if (!tools::Trimmed(name).empty()) msgShowMessage1Dialog("dialog_err", "no_such_settings", name, msgWarning);
        return 0;
    }
    // What the setting "standard" of a model leaves out is as delivered, not what the dialog happens to show.
    if (std::string_view(name) == "standard") gr_begin_dialog_set(*row, row->pCurrentAttributes);
    // A failed read doesn't end the function: "standard" has begun the working set anew even
    // without a file, and the fields, hooks and dialogs below have to follow.
    const bool isRead = LoadAttributeFileInto(dialog, row->pCurrentAttributes, name);
    if (isRead) {
        noteStyle(*row, name);
        // Comes after the reading, since the file can bring ticks of its own.
        untickTexts(*row);
        drawingsShown.erase(row->pDialogName);
    }
    if (std::string_view(dialog) == "view_dial")  // views keep their extents until the user asks for others
        static_cast<gr_view_at_t*>(row->pCurrentAttributes)->size_mode_en = 0;
    // Called before the fields are set, so they show what the hook changes; pRefreshCB comes after
    // them.
    call(row->pLoadCB, row);
    diaSetFieldValues();
    grForgetSetOfTool(*row);
    grLoadSettingsBeside(*row, file);
    if (isRead) grLoadUserAttributes(*row, name);
    if (row->pRefreshCB) row->pRefreshCB(dialog);
    grDescribeCustomPresentations(dialog);
    // The dialogs below take their values from the working set, which has to be complete by now.
    RefreshOpenChildDialogs(dialog);
    // Hooks and other dialogs have run since; the name of the setting must go into the menu of
    // this dialog.
    diaSetCurrentDialog(dialog);
    diaSetFieldValue(row->pLoadMenuField, name);
    return isRead;
}

// The record must have the layout and size that the dialog's own set has. The dialog, its sets and
// its fields are not touched here.
int LoadDialogAttributeFile(const char* dialog, const char* name, void* record) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    return row && LoadAttributeFileInto(dialog, record, name);
}

// Goes from the top down: each dialog takes its values from the one above before those below take
// theirs. Edits there that were not applied are lost. Closed dialogs are skipped, as they are
// filled when they open.
void RefreshOpenChildDialogs(const char* dialog) {
    for (gr_attr_dialog_t& row : AttributeDialogs()) {
        if (!isChildOf(row, dialog) || !diaIsDialogDisplayed(row.pDialogName)) continue;
        takeStoredSet(row);
        const diaCurrentDialogScope_c scope{row.pDialogName};
        diaSetFieldValues();
        showFiles(row);
        if (row.pRefreshCB) row.pRefreshCB(row.pDialogName);
        RefreshOpenChildDialogs(row.pDialogName);
    }
}

// Closes the displayed dialogs below first, at any depth, and the dialog itself last.
int gr_close_attr_dialog(const char* dialog) {
    for (const gr_attr_dialog_t& row : AttributeDialogs())
        if (isChildOf(row, dialog) && diaIsDialogDisplayed(row.pDialogName)) gr_close_attr_dialog(row.pDialogName);
    CloseDialogWithPanels(dialog);
    return diaDeleteKitDialog(dialog);
}

// Starts only from dialogs at the top; gr_close_attr_dialog takes those below along.
void gr_close_all_attr_dialogs() {
    for (const gr_attr_dialog_t& row : AttributeDialogs())
        if (!*row.pParentName && diaIsDialogDisplayed(row.pDialogName)) gr_close_attr_dialog(row.pDialogName);
    CloseDrawingObjectGroupDialogs();
}

int SetDrawingIdFieldEnabled() {
    const int isOpen = drawings::Drawings_i::Get()->GetOpenDrawingType() != 0;
    return diaSetFieldAttribute("diaIsDrawingId", diaFieldSensitive, &isOpen);
}

int ShowOpenDrawingProperties() {
    // The index is the type of the open drawing. Type 0 means that none is open, and types 5 and 6
    // share a dialog. A new type needs an entry here, or the function answers 0 for it.
    constexpr const char* dialogs[] = {nullptr, "gdraw_dial", "wdraw_dial", "adraw_dial", "mdraw_dial", "cudraw_dial", "cudraw_dial"};
    const int type = drawings::Drawings_i::Get()->GetOpenDrawingType();
    if (type <= 0 || type >= int(std::size(dialogs))) return 0;
    const diaEnterModifies_c enterModifies;
    // Filling comes first, because it copies the applied values into the working set and would
    // overwrite the properties of the drawing.
    gr_fill_attr_dialog(dialogs[type]);
    return GetDrawingPropertiesIntoDialog(dialogs[type]);
}
