// Editing a parametric profile from its start to its end: which one it is, its name, and the question about saving.

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/catalog_library.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/edited_preview.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/cross_section_names.h"
#include "catalogs/sketch/sketch_editor.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "indexa/name_dimensions.h"
#include "indexa/profile_manager.h"
#include "model/components/component_editor.h"
#include "model/components/editor_surroundings.h"
#include "os/text.h"

struct dia_profile_definition_save_t {
    char name[17]{};  // eight letters of two bytes at most
};
struct dia_profile_editor_start_t {
    char sketch[256]{};
};

namespace {

constexpr char editorDialog[] = "diaProfileEditor", saveDialog[] = "diaProfileDefinitionSaveDialog",
               startDialog[] = "diaProfileEditorStartFromMenuDialog", unnamed[] = "UNNAMED";

// How far closing has come. diaProfileCloseCrossSectionEdit asks about saving in Undecided and
// GoingOn, brings up the save dialog in Naming, and leaves in Saved and Discarding. Discarding is
// also set after a save under a name given while closing, so it says that no question is left, not
// that changes get lost.
enum Close_e { Undecided, Saved, Naming, Discarding, GoingOn };

struct Dimension_s {           // in the names of the profile
    std::string name, number;  // a variable of the user's keeps its number under another name; others go by their names
};
// The one editing that can run at a time. The item may be set while isOpen is still false:
// beginFromSketch builds it here, because diaProfileEditorAddSection works on this item.
struct Editing_s {
    std::unique_ptr<pdbProfileItem_c> item;
    std::unique_ptr<EditedPreview_c> preview;
    std::vector<Dimension_s> dimensions;  // of the profile that is stored
    bool isOpen = false;
    Close_e close = Undecided;
};
Editing_s editing;

void showName() {
    const std::string title = std::string(diaGetLabelText("albl_ProfileEditor")) + "  \"" + editing.item->GetName() + '"';
    if (diaDialogManager_c* const manager = diaGetDialogManager()) manager->SetDialogTitle(editorDialog, title);
}

// Pairs each symbol in the name with an identity that outlasts renaming. With symbols h and b, and
// b being user variable 3, the result is {h, h} and {b, 3}; if the user calls b w, its number is
// still 3 and keepsSizes sees the same dimension. The item must be a pdbMultiCSProfileItem_i, as
// the cast is used without a check.
std::vector<Dimension_s> dimensionsNow() {
    std::vector<Dimension_s> dimensions;
    for (const std::string& name : catalogs::NameSymbols(*editing.item)) dimensions.push_back({name, name});
    for (const Variable_s& own : diaProfileEditorGetCurrent()->GetUserParameters())
        for (Dimension_s& one : dimensions)
            if (one.name == own.name) one.number = std::to_string(own.number);
    return dimensions;
}

// --- Beginning and end

void leave() {
    if (!editing.isOpen) return;
    // Cleared before the dialogs are closed, so that a close or another leave that comes back from
    // them finds nothing open and returns at once. The item goes after the dialogs for the same
    // reason: until then they can still ask for it.
    editing.isOpen = false;
    editing.close = Undecided;
    models().UnregisterDialogCloser(editorDialog);
    editing.preview.reset();
    editorUpdateOtherActions();
    diaCloseDialogByName(saveDialog);
    diaCloseDialogByName(editorDialog);
    editing.item.reset();
    if (profiles()) profiles()->ReleaseCatalogState();  // back to what was saved last
    diaProfileCatalogCacheRelease();
}

// Takes the item over. The caller must have called StoreCatalogState first, because a dialog that
// can't be shown ends in leave, which calls ReleaseCatalogState.
bool begin(std::unique_ptr<pdbProfileItem_c> item) {  // the catalog has it, and knows the state before
    editing.item = std::move(item);
    editing.isOpen = true;
    editing.close = Undecided;
    // dimensionsNow reads editing.item, so the item has to be in place by now. A profile still
    // called UNNAMED starts with no stored dimensions to compare with.
    editing.dimensions = editing.item->GetName() == unnamed ? std::vector<Dimension_s>() : dimensionsNow();
    editing.preview = std::make_unique<EditedPreview_c>(editing.item->GetName());
    editorUpdateOtherActions();
    models().RegisterDialogCloser(editorDialog, leave);
    // Switched on for the showing of this one dialog and off again right after it, whether it
    // could be shown or not.
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowDialogByName(editorDialog);
    diaSetMinMaxButtons(0);
    if (isShown) {
        showName();
        return true;
    }
    leave();
    return false;
}

bool mayBegin() { return profiles() && !editing.isOpen && !edobIsCrossSectionEditorActive() && !jointIsCustomComponentEditorOpen(); }

bool beginFromSketch(const std::string& sketch) {
    if (!mayBegin() || sketch.empty()) return false;
    if (int fault = 0; edobNameContainsParametricSeparator(sketch, fault)) {
        diaShowProfileNameMessage(fault);
        return false;
    }
    // Stored before the new profile is added, so that ReleaseCatalogState can take UNNAMED out
    // again.
    profiles()->StoreCatalogState();
    editing.item = profiles()->CreateMultiCSProfileItem();
    editing.item->SetName(unnamed);
    // The same sketch is added twice: the new profile starts with two cross sections of one shape.
    // AddProfile comes last, when the item has both.
    const bool isMade = diaProfileEditorAddSection(sketch) && diaProfileEditorAddSection(sketch) && profiles()->AddProfile(*editing.item);
    if (isMade && begin(std::move(editing.item))) return true;
    editing.item.reset();
    // Needed just when begin was not reached. A begin that fails has gone through leave, which
    // released the state already; a second release would have no store to match it.
    if (!isMade) profiles()->ReleaseCatalogState();
    return false;
}

// --- Saving

// Names have their values by the order of the shown variables. False: parts would get other sizes, and the user is told.
bool keepsSizes() {
    const auto numbers = [](const std::vector<Dimension_s>& dimensions) {
        std::vector<std::string> all;
        for (const Dimension_s& one : dimensions) all.push_back(one.number);
        return all;
    };
    // Compares the numbers, not the names, so a variable that was merely renamed is no change. The
    // place that comes back is an index into the stored dimensions, which is why the message takes
    // the name from editing.dimensions.
    const auto change = catalogFindSizeChange(editing.item->GetName(), numbers(editing.dimensions), numbers(dimensionsNow()));
    if (change)
        msgShowMessage2Dialog("dialog_err", "profile_dimension_in_use", editing.dimensions[change->place].name, change->user, msgWarning);
    return !change;
}

bool writeCatalog() {
    // The sizes are checked before the catalog is touched, and the files are written from the
    // updated catalog. The first step that fails ends it, and editing.dimensions then still
    // describes the profile as it was saved last.
    if (!keepsSizes() || !profiles()->UpdateProfile(*editing.item) || !diaSaveProfilesToModelFolder()) return false;
    // From here on the next save is compared with what has just been written.
    editing.dimensions = dimensionsNow();
    diaProfileCatalogCacheRelease();
    catalogRefreshComponentCatalog();
    catalogTellOfLostProfile(editing.item->GetName());  // when its name takes fewer dimensions now
    return true;
}

// True for an UNNAMED profile means that the save dialog is shown, not that something is written;
// its OK does that. With isClosing the state becomes Naming, and the save dialog then ends the
// editing itself. GoingOn lets the next close ask again.
bool save(bool isClosing) {
    if (!editing.isOpen) return false;
    if (editing.item->GetName() == unnamed) {
        if (!diaShowDialogByName(saveDialog)) return false;
        editing.close = isClosing ? Naming : GoingOn;
        return true;
    }
    if (!writeCatalog()) return false;
    editing.close = isClosing ? Saved : GoingOn;
    return true;
}

bool saveAs() {
    if (!editing.isOpen) return false;
    // Also drops a close that was waiting for a name: the editor stays open after this saving.
    editing.close = GoingOn;
    return diaShowDialogByName(saveDialog);
}

void askSave() {
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle((std::string(diaGetLabelText("albl_Close_profile_editor")) + " - " + editing.item->GetName()).c_str());
    question.SetMessage("albl_Would_you_like_to_save_the_profile_definition");
    question.SetButton1("albl__Yes", 0);
    question.SetButton2("albl__No", 1);
    question.SetButton3("albl__Cancel", 2);
    const int answer = question.Ask();
    // Set before save, which puts Saved or Naming in its place. Cancel, and a Yes whose saving
    // fails, leave Undecided, and the editor stays open.
    editing.close = answer == 1 ? Discarding : Undecided;
    if (answer == 0) save(true);
}

bool rename(const std::string& name) {  // and save. The profile that it was stays as it was saved last
    catalogs::ProfileManager_i& catalog = *profiles();
    const std::string before = editing.item->GetName();
    // The catalog's present version is fetched under the old name before the release throws it
    // away; it is what a failed renaming puts back.
    const auto changed = catalog.GetMultiCSProfileItem(before);
    catalog.ReleaseCatalogState();
    // Stored again at once, so that the leave at the end has a state to release. This one holds
    // the old profile as it was saved last.
    catalog.StoreCatalogState();
    editing.item->SetName(name);
    const std::vector<Dimension_s> dimensions = std::exchange(editing.dimensions, {});  // nothing has the new name yet
    if (catalog.AddProfile(*editing.item) && writeCatalog()) return true;
    // Undoes a renaming that got into the catalog but not through writeCatalog. Ok has made sure
    // that the name was free, so no other profile is deleted here.
    if (catalog.IsMultiCSProfile(name)) catalog.DeleteProfile(name);
    editing.item->SetName(before);
    editing.dimensions = dimensions;
    // AddProfile covers a profile that the release took out altogether, such as UNNAMED, which
    // beginFromSketch adds after storing the state.
    if (changed && !catalog.UpdateProfile(*changed)) catalog.AddProfile(*changed);
    return false;
}

class diaProfileDefinitionDialogSave_ci : public diaCommonDialog_ci {
public:
    diaProfileDefinitionDialogSave_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // copy returns the number of characters copied, which is the place of the closing zero:
        // BEAM gives 4, a name of 20 letters is cut to 16. UNNAMED is not offered, so the field
        // starts empty.
        if (editing.item && editing.item->GetName() != unnamed)
            record.name[editing.item->GetName().copy(record.name, sizeof record.name - 1)] = 0;
        Display(&record);
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") return Ok();
        if (command == "COMMAND_CANCEL") {
            // The user gives up the name and with it the close that asked for it; the next close
            // asks about saving again.
            if (editing.close == Naming) editing.close = Undecided;
            return true;
        }
        return command == "COMMAND_CLOSE" && CloseSaveDialog();
    }

    bool Ok() override {  // closes it itself, since the editor may go with it
        if (!editing.isOpen || !profiles() || !diaFieldGetValues()) return false;
        // Put into capitals before the comparison, so beam typed for BEAM is a plain save. That
        // path skips the name checks, which would find the name taken by the profile itself.
        const std::string name = os::ToUpper(record.name), before = editing.item->GetName();
        if (name == before) return writeCatalog() && CloseSaveDialog();
        int fault = edobNameFine;
        if (edobIsValidNewCrossSectionName(name, fault) && !profiles()->IsNameFree(name)) fault = edobNameOfDefinition;
        if (fault != edobNameFine) {
            diaShowProfileNameMessage(fault);
            return false;
        }
        if (!rename(name)) return false;
        editing.preview->Renew(name);
        showName();
        return CloseSaveDialog();
    }

private:
    bool CloseSaveDialog() {
        // Kept in a local, since the state is overwritten next and no member is read once the
        // dialog is closed. Discarding has to be set before diaProfileCloseCrossSectionEdit, which
        // otherwise would ask about saving again.
        const bool isEnding = editing.close == Naming;
        editing.close = isEnding ? Discarding : Undecided;  // it is saved: nothing is lost
        diaCloseDialogByName(m_Name);
        return isEnding ? diaProfileCloseCrossSectionEdit() != 0 : true;
    }

    dia_profile_definition_save_t record;
};

// --- The start

class diaProfileEditorStartFromMenuDialog_ci : public diaCommonDialog_ci {
public:
    diaProfileEditorStartFromMenuDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(&record);
        if (!profiles()) return;
        // Lists just the profiles made from sketches. Without a catalog the list stays empty.
        for (const auto& [sketch, isParametric] : profiles()->ListProfiles(1))
            if (profiles()->IsSketchedProfile(sketch)) sketches.AddEntry(sketch, sketch);
        sketches.UpdateList();
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") return Ok();
        return command == "COMMAND_CANCEL";
    }
    bool Ok() override {
        if (!diaFieldGetValues()) return false;
        if (!*record.sketch) {
            msgShowInfoLabel("albl_Sketch_a_cross_section_first");
            return false;
        }
        return beginFromSketch(record.sketch);
    }

private:
    dia_profile_editor_start_t record;
    diaCommonStringOptionMenuControl_ci sketches{"CrossSectionNamesOM"};
};

constexpr da_field_t saveFields[] = {DA_FIELD(dia_profile_definition_save_t, "csname", name), {}};
constexpr da_field_t startFields[] = {DA_FIELD(dia_profile_editor_start_t, "CrossSectionNamesOM", sketch), {}};

int saveFromButton() { return save(false) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int saveAsFromButton() { return saveAs() ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int closeFromButton() {  // the kit closes the dialog otherwise
    diaProfileCloseCrossSectionEdit();
    // Still open after Cancel, after a failed save or while a name is awaited; the refusal then
    // keeps the kit from closing the dialog.
    return editing.isOpen ? FNK_ERROR_REFUSED : FNK_ERROR_OK;
}

}  // namespace

DA_RECORD(dia_profile_definition_save_t);
DA_RECORD(dia_profile_editor_start_t);
DA_DIALOG(diaProfileDefinitionSaveDialog, saveFields);
DA_DIALOG(diaProfileEditorStartFromMenuDialog, startFields);
DIA_FACTORY(diaProfileDefinitionDialogSave_ci);
DIA_FACTORY(diaProfileEditorStartFromMenuDialog_ci);
DA_CALLBACK_AS(diaProfileEditorSaveBCB, saveFromButton);
DA_CALLBACK_AS(diaProfileEditorSaveAsBCB, saveAsFromButton);
DA_CALLBACK_AS(diaProfileEditorCloseBCB, closeFromButton);

bool diaProfileIsCrossSectionEditOpen() { return editing.isOpen; }
int diaProfileCrossSectionView() { return editing.preview ? EditedPreview_c::View() : 0; }
int diaShowProfileEditorStartDialog() { return diaShowDialogByName(startDialog); }
// Null without an item or for another kind of profile. It doesn't look at isOpen, as
// beginFromSketch needs it before the editing is open.
pdbMultiCSProfileItem_i* diaProfileEditorGetCurrent() { return dynamic_cast<pdbMultiCSProfileItem_i*>(editing.item.get()); }

// Returns 1 whenever an editing was open, even if the user cancelled;
// diaProfileIsCrossSectionEditOpen tells whether it has ended. The state is read anew after the
// question: Yes for a named profile gives Saved and leaves, Yes for UNNAMED gives Naming and shows
// the save dialog.
int diaProfileCloseCrossSectionEdit() {
    if (!editing.isOpen) return 0;
    if (editing.close == Undecided || editing.close == GoingOn) askSave();
    if (editing.close == Naming) diaShowDialogByName(saveDialog);  // in front: it is the next step
    if (editing.close == Saved || editing.close == Discarding) leave();
    return 1;
}

bool diaProfileEditorOpen(const std::string& profile) {
    if (!mayBegin()) return false;
    auto item = profiles()->GetMultiCSProfileItem(profile);
    // The item is fetched first, so an unknown name stores no state that nobody would release.
    return item && profiles()->StoreCatalogState() && begin(std::move(item));
}

// Takes the edits into the catalog without writing files. Undecided makes the next close ask about
// them.
bool diaProfileEditorStore() {
    if (!editing.isOpen || !profiles() || !profiles()->UpdateProfile(*editing.item)) return false;
    editing.close = Undecided;
    editing.preview->Renew(editing.item->GetName());
    return true;
}

bool diaProfileEditorAddSection(const std::string& sketch) {
    int id = 0, version = 0;
    pdbMultiCSProfileItem_i* const item = diaProfileEditorGetCurrent();
    return item && profiles() && profiles()->FindSketch(sketch, id, version) && item->AddCrossSection(id, version);
}

void diaProfileEditorHighlight(double place) {
    if (editing.preview) editing.preview->Highlight(place);
}
