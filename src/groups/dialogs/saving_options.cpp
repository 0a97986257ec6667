/*
 * Saves the rules of one object group dialog for several kinds of filters at once. Ticked check
 * boxes become a list of kinds, the user is asked first if several boxes are ticked for "standard"
 * or the files of another name differ, and then each kind gets its file. After a save, menus and
 * caches that depend on that kind are refreshed. Fields are read from the current dialog: the
 * button handler opens a scope for it, while SaveObjectGroupOfPanel relies on its caller.
 */
#include "groups/dialogs/saving_options.h"

#include <algorithm>

#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/questions/questions.h"
#include "dialogs/views/view_dialogs.h"
#include "fundora/file.h"
#include "groups/dialogs/object_group.h"
#include "groups/object_group_dialog.h"
#include "groups/object_group_files.h"
#include "groups/object_group_kinds.h"
#include "plana/drawings.h"
#include "view/drawers/representation_cache.h"
#include "view/selection/filters/view_filters.h"

namespace {

using Kind = diaObjectGroupProperties_ci;

constexpr const char *allDrawings = "AllDrawingsCBox", *ownDrawing = "CurrentDrawingTypeCBox";
constexpr const char* checkBoxes[] = {
    "ModelViewsCBox", "ModelSelectionCBox", "ObjectRepresentationCBox", "DrawingSelectionCBox", allDrawings, ownDrawing, "OrganizerCBox"};

bool isTicked(const diaGroupFields_s& fields, const char* checkBox) { return diaIsCheckBoxOn((fields.prefix + checkBox).c_str()); }
void tick(const diaGroupFields_s& fields, const char* checkBox, bool isOn) { diaFieldSetInt(fields.prefix + checkBox, isOn); }
int countTicked(const diaGroupFields_s& fields) {
    return int(std::ranges::count_if(checkBoxes, [&](const char* checkBox) { return isTicked(fields, checkBox); }));
}

// The drawing kinds share one box, which yields all ten of them; the box of the current type
// yields only this dialog's kind. With both ticked a kind is still added once. Comparing addresses
// works because both pointers lead into the same table.
std::vector<const Kind*> kindsToSave(const diaGroupFields_s& fields) {
    std::vector<const Kind*> kinds;
    for (const Kind& kind : diaObjectGroupKinds())
        if (isTicked(fields, kind.checkBox) || (&kind == FindDialogKindByName(fields.group) && isTicked(fields, ownDrawing)))
            kinds.push_back(&kind);
    return kinds;
}

bool confirm(const char* message) {
    return diaAskWithButtonSet("albl_Confirm_save", message, diaButtonsYesNo, nullptr, "warning") == diaAnswerYes;
}

bool ConfirmStandardForSeveralKinds(const diaGroupFields_s& fields) {
    return countTicked(fields) < 2 || confirm("albl_Modify_multiple_standard_filter_files_warning");
}

// Only files that exist are compared, each with the first. With none, all_of is true and front()
// is never reached, so the question comes only if a comparison fails.
bool ConfirmDissimilarFilterFiles(const std::vector<const Kind*>& kinds, const std::string& name) {
    std::vector<std::string> paths;
    for (const Kind* kind : kinds)
        if (std::string path = diaFindAttributeFile(kind->extension, name.c_str()); !path.empty()) paths.push_back(std::move(path));
    return std::ranges::all_of(paths, [&](const std::string& path) { return tool_compare_files(paths.front(), path); }) ||
           confirm("albl_Modify_dissimilar_filters_warning");
}

bool ConfirmSaving(const diaGroupFields_s& fields, const std::vector<const Kind*>& kinds, const std::string& name) {
    return name == "standard" ? ConfirmStandardForSeveralKinds(fields) : ConfirmDissimilarFilterFiles(kinds, name);
}

void tellUsersOf(const Kind& kind, const std::string& name) {
    const std::string_view dialog = kind.dialog;
    if (dialog == diaSelectGroupDialog) diaRefreshSelectFilterList();
    if (dialog == diaViewGroupDialog) {
        sel_forget_view_filter_file(name);
        diaFillViewFilterMenu();
    }
    if (dialog == diaPresentationGroupDialog) {
        sel_forget_presentation_filter(name);
        drResetRepresentationCache();
    }
    if (kind.IsOfDrawings() || dialog == diaDrawingSelectionGroupDialog) drawings::Drawings_i::Get()->FiltersChanged();
}

std::string nameOfFile(const std::string& typed, const char* extension) {  // as menus show it
    const std::string file = SanitizeAttributeFileName(extension, typed);
    // Only the last dot counts: "my.beams.vf" becomes "my.beams".
    return file.substr(0, file.rfind('.'));
}

bool SaveObjectGroupAs(const char* dialog, const std::string& typed, const Kind& target) {
    // The dialog's own kind is saved as its attribute set. The steps below, for another kind,
    // write a file with that kind's extension and bring its dialog up to date.
    if (&target == FindDialogKindByName(dialog)) return diaSaveDialogAttributeSet(dialog, typed.c_str());
    if (!SaveObjectGroupFile(dialog, typed, target.extension)) return false;
    const std::string name = nameOfFile(typed, target.extension);
    // Inside this block field names refer to the target's dialog. Its menu keeps its choice where
    // it can, and its rows are loaded again only if it shows the file just written. Without a
    // scope this is skipped and the save still counts.
    if (const diaCurrentDialogScope_c scope{target.dialog}) {
        FillObjectGroupFileMenu({target.dialog}, diaFieldText("get_menu"));
        if (diaFieldText("get_menu") == name) LoadObjectGroupIntoDialog(target.dialog, name, target.extension);
    }
    tellUsersOf(target, name);
    return true;
}

}  // namespace

void FillObjectGroupFileMenu(const diaGroupFields_s& fields, const std::string& chosen) {
    std::vector<const char*> extensions{GetObjectGroupExtension(fields.group)};
    if (std::string_view(fields.group) == diaSelectGroupDialog) extensions.insert(extensions.end(), {".ObjGroup", ".msf"});
    std::vector<std::string> names = ListObjectGroupFiles(extensions);
    // Keeps names.front() valid below, where a choice that is not in the list falls back to the
    // first entry.
    if (names.empty()) names.push_back("standard");
    diaSetOptionMenuTexts(fields.menu, names);
    diaFieldSetString(fields.menu, std::ranges::count(names, chosen) ? chosen : names.front());
}

// ---- Check boxes

void SetFilterSavingCheckBoxes(const diaGroupFields_s& fields) {
    const std::string name = diaFieldText(fields.menu.c_str());
    const Kind* own = FindDialogKindByName(fields.group);
    // Cleared first, because the steps for single kinds only add ticks and those of the file
    // chosen before would remain.
    for (const char* checkBox : checkBoxes) tick(fields, checkBox, false);
    if (own) tick(fields, own->IsOfDrawings() ? ownDrawing : own->checkBox, true);
    // The box for all drawings is ticked only if every drawing kind has a file of this name: with
    // nine of ten it stays off. For "standard" no file is looked up, so the count stays 0 and only
    // the dialog's own kind is ticked.
    int ofDrawings = 0;
    for (const Kind& kind : diaObjectGroupKinds())
        if (name != "standard" && !diaFindAttributeFile(kind.extension, name.c_str()).empty())
            kind.IsOfDrawings() ? void(++ofDrawings) : tick(fields, kind.checkBox, true);
    tick(fields, allDrawings, ofDrawings == CountDialogKindsByComboBox(allDrawings));
    UpdateNoTypeSelectedWarning(fields);
}

bool ShowSavingOptions(bool isOn) {
    bool isDone = diaFieldSetLabelText("ToggleAdvancedSavingOptionsButton", isOn ? "<<" : ">>");
    // With &= the right side runs even after a failure, so every field is still set and the result
    // tells whether all of them worked.
    for (const char* label : {"FilterTypeLabel", "ModelLabel", "DrawingLabel"}) isDone &= diaFieldSetAttribute1(label, isOn);
    const auto hasUse = [](std::string_view checkBox) { return checkBox != "OrganizerCBox"; };  // there is no organizer yet
    for (const char* checkBox : checkBoxes) isDone &= diaFieldSetAttribute1(checkBox, isOn && hasUse(checkBox));
    return isDone;
}

void UpdateNoTypeSelectedWarning(const diaGroupFields_s& fields) {
    const bool isAnyTicked = countTicked(fields) > 0;
    diaFieldSetAttribute1(fields.prefix + "NoFilterTypesSelectedLabel", !isAnyTicked);
    for (const std::string& button : {fields.save, fields.save + "as"}) diaFieldSetAttribute0(button, isAnyTicked);
}

// ---- Saving

int SaveObjectGroupOfOwnKind(const char* dialog, const char* typed) {
    const Kind* kind = FindDialogKindByName(dialog);
    if (!kind || !SaveObjectGroupFile(dialog, typed, kind->extension)) return 0;
    // The menu lists names without their ending, so the typed text is brought into that form
    // first; otherwise it might not be found and the first entry would be chosen.
    const std::string name = nameOfFile(typed, kind->extension);
    if (const diaCurrentDialogScope_c scope{dialog}) FillObjectGroupFileMenu({dialog}, name);
    tellUsersOf(*kind, name);
    return 1;
}

bool SaveObjectGroupOfPanel(const diaGroupFields_s& fields, const std::string& name) {
    diaObjectGroup_ci* group = diaFindObjectGroupDialog(fields.group);
    const std::vector<const Kind*> kinds = kindsToSave(fields);
    // The tests stop at the first that fails, so nobody is asked about overwriting when the name
    // is empty or the parentheses are refused.
    if (!group || name.empty() || !group->Table().CheckRuleParentheses() || !ConfirmSaving(fields, kinds, name)) return false;
    // Nothing to save counts as failure. One failed file makes the result false, but the remaining
    // kinds are still saved.
    bool areSaved = !kinds.empty();
    for (const Kind* kind : kinds) {
        if (group->OnCommandValue("SaveAttributesToFile", GetObjectGroupSavePath(name, kind->extension)))
            tellUsersOf(*kind, nameOfFile(name, kind->extension));
        else
            areSaved = false;
    }
    return areSaved;
}

int diaObjectGroupSaveBCB(const char* dialog, const char*, const char* command) {
    const diaCurrentDialogScope_c scope{dialog};
    diaObjectGroup_ci* group = diaFindObjectGroupDialog(dialog);
    if (!scope || !group) return 0;
    const std::string_view from = command ? command : "";
    const std::string name = diaFieldText(from == "save_as" ? "saveas_file" : "get_menu");
    const diaGroupFields_s fields{dialog};
    const std::vector<const Kind*> kinds = kindsToSave(fields);
    if (!diaIsSetNamed(name) || !group->Table().CheckRuleParentheses() || !ConfirmSaving(fields, kinds, name)) return 0;

    const bool wasModified = group->Table().IsModified();
    bool isOwnSaved = false;
    // The save stands left of && so that it runs for every kind; the right side only tells whether
    // it was the dialog's own. A modified table saved just for other kinds therefore stays
    // modified.
    for (const Kind* kind : kinds) isOwnSaved |= SaveObjectGroupAs(dialog, name, *kind) && kind == FindDialogKindByName(dialog);
    group->Table().SetModified(wasModified && !isOwnSaved);  // its menu names a file of its own kind
    return 0;
}

DA_CALLBACK(diaObjectGroupSaveBCB);
