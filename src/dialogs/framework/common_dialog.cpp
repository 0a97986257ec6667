/*
 * Turns the commands of a kit dialog's buttons into virtual calls on the object that stands for
 * it. The display functions go through DisplayBy, which looks up the frame and starts the
 * bookkeeping of touched fields with NoteShown. Reading goes through GetAndNote, which fills the
 * fields first and notes them afterwards. Changing goes through Modify, which wraps the derived
 * CanModify and ends with the commit in AfterModify. The operations at the end answer false until
 * a derived class overrides them.
 */
#include "dialogs/framework/common_dialog.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "view/selection/selection_table.h"

int dia_enable_toggle_state = 1;

diaCommonDialog_ci::diaCommonDialog_ci(const DString_c& name, const DString_c& definition) : m_Name(name), m_DefinitionName(definition) {}

diaCommonDialog_ci::~diaCommonDialog_ci() {
    // By now the derived part is gone, so Close reaches the GetObjectDialogName of this class,
    // which answers false. An object dialog must therefore be closed earlier, as the manager's
    // Remove does.
    if (!m_KeepKitDialog) Close();
}

diaCommonDialogbar_ci::~diaCommonDialogbar_ci() {
    // This runs before the base destructor, so the bar is hidden before Close deletes the kit's
    // dialog.
    if (m_BarShown) diaHideDialogBar(m_Name);
    diaFlush();
}

// --- Showing and closing

template <class Show>
bool diaCommonDialog_ci::DisplayBy(bool minMaxButtons, Show show) {
    // The call names no dialog, so the setting holds just around show() and goes back to 0 even
    // when show() answers false.
    if (minMaxButtons) diaSetMinMaxButtons(1);
    if (show()) {
        m_FrameObject = kit_dao_findobject(1, "frame", m_Name, 3);
        if (m_FrameObject) m_Displayed = true;
        if (m_Displayed) NoteShown(0);
    }
    if (minMaxButtons) diaSetMinMaxButtons(0);
    // If a first call succeeds and show() fails in a second one, the answer is still true.
    return m_Displayed;
}

bool diaCommonDialog_ci::Display(void* record, bool minMaxButtons) {
    return DisplayBy(minMaxButtons, [&] { return diaShowKitDialog(m_Name, m_DefinitionName, record); });
}

bool diaCommonDialogbar_ci::DisplayBar(void* record) {
    return DisplayBy(false, [&] { return diaShowDialogBar(m_Name, m_DefinitionName, record); });
}

bool diaCommonDialog_ci::DisplayDirect(bool minMaxButtons) {
    return DisplayBy(minMaxButtons, [&] { return kit_dad_displaydialog_direct(m_Name, m_DefinitionName, nullptr) == FNK_ERROR_OK; });
}

bool diaCommonDialog_ci::DisplayWithArguments(std::initializer_list<void*> records, bool minMaxButtons) {
    return DisplayBy(minMaxButtons, [&] { return diaShowKitDialog(m_Name, m_DefinitionName, records); });
}

bool diaCommonDialog_ci::Close() {
    // A dialog that was never displayed is not deleted in the kit, but its companions are closed
    // all the same. The answer tells only of the kit's dialog.
    const bool isDeleted = m_Displayed && diaDeleteKitDialog(m_Name);
    CloseCompanions();
    return isDeleted;
}

void diaCommonDialog_ci::CloseCompanions() {
    DString_c objectDialog;
    if (!GetObjectDialogName(objectDialog) || !objectDialog.HasText()) return;
    dia_close_object_dialog(objectDialog);
    if (const diaObjectDialogScope_c scope{objectDialog}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());  // else cancelled
}

bool diaCommonDialog_ci::IsDisplayed() const { return diaSetCurrentDialog(m_Name); }
bool diaCommonDialog_ci::Raise() const { return diaRaiseKitDialog(m_Name) == FNK_ERROR_OK; }
bool diaCommonDialog_ci::UpdateFrameTitle() const { return diaSetFrameTitle(m_Name, m_Title); }
bool diaCommonDialog_ci::GetFrameSize(int* width, int* height) const { return kit_daf_getframesize(m_Name, width, height) == FNK_ERROR_OK; }

bool diaCommonDialog_ci::SetFrameSize(int width, int height) const {
    diaFlush();
    return kit_daf_setframesize(m_Name, width, height) == FNK_ERROR_OK;
}

bool diaCommonDialog_ci::SetTextLabelBitmap(const char* textLabel, const char* bitmap) const {
    return diaSetTextLabelBitmap(m_Name, textLabel, bitmap);
}

// --- Commands

bool diaCommonDialog_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_OK") return Ok();
    if (command == "COMMAND_APPLY") {
        if (!Apply()) return false;
        // Reached only after Apply has accepted, so a refused Apply leaves the notes on the fields
        // as they were.
        diaNoteAppliedFields(m_Name.String());
        return true;
    }
    if (command == "COMMAND_MODIFY") return Modify();
    if (command == "COMMAND_GET") return Get();
    if (command == "COMMAND_CANCEL") return Close();
    if (command == "COMMAND_TOGGLE_ENABLES") return ToggleEnables();
    // The name is asked for only once the command matches; without a name the command ends as not
    // handled.
    if (DString_c objectDialog; command == "COMMAND_USER_ATTRIBUTES" && GetObjectDialogName(objectDialog)) {
        od_load_dialog_values(m_Name, objectDialog);
        return true;
    }
    return false;
}

bool diaCommonDialog_ci::OnCommandData(const DString_c& command, void* data) {
    // The data is read as an int only after the command has matched and the pointer is not null,
    // since other commands may carry something else.
    return command == "COMMAND_GET" && data && GetAndNote(*static_cast<const int*>(data));
}

void diaCommonDialog_ci::NoteShown(int id) {  // its fields are ticked anew: the next "on/off" changes that
    dia_enable_toggle_state = diaGetDialogEnableState();
    const diaCurrentDialogScope_c scope{m_Name};
    if (!scope) return;
    // Holds the name and a copy of the identifier instead of this, so it may outlive the object;
    // the manager then simply finds no such dialog. Reading again ends in NoteShown, which
    // overwrites the toggle state, hence the saving and restoring around it.
    const auto readAgain = [dialog = m_Name.String(), id]() mutable {
        const int toggled = dia_enable_toggle_state;
        diaGetDialogManager()->SendCommandData(dialog.c_str(), "COMMAND_GET", &id);
        dia_enable_toggle_state = toggled;
    };
    // Identifier 0 comes from DisplayBy, where no object has been read yet, so there is nothing to
    // read again.
    id ? diaNoteShownObject(id, readAgain) : diaNoteShownObject(diaNextObject);
}

bool diaCommonDialog_ci::GetAndNote(int id) {
    if (!GetFromObject(&id)) return false;
    NoteShown(id);
    return true;
}

bool diaCommonDialog_ci::Modify() {
    bool isDone = false;
    {
        // Lives exactly as long as CanModify runs. It must end before diaGetFieldValues below,
        // which would otherwise not bring the ticks back into the record.
        const diaWithoutUntouched_c untouched(ObjectsToModify());
        m_OthersKeepTheirs = bool(untouched);
        isDone = CanModify();
    }
    if (isDone) diaNoteTakenFields(m_Name.String());
    // Clears the flag even when CanModify has refused, while its old value still decides about the
    // steps inside.
    if (std::exchange(m_OthersKeepTheirs, false)) {
        diaGetFieldValues();  // the record, too, has its ticks again
        if (isDone) diaTellOfUntouched();
    }
    // AfterModify stands on the left so that it runs even when isDone is false. If the second of
    // three objects refuses, the change to the first is still committed and the answer is false.
    return AfterModify() == 1 && isDone;  // one of several objects may have changed before another refused
}

int diaCommonDialog_ci::AfterModify() {
    return std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Commit();
}

bool diaCommonDialog_ci::Get() {
    // Stops at the first object accepted, so later ones do not overwrite the fields; an empty
    // selection gives false.
    return std::ranges::any_of(selt_get_selected_ids(), [this](int id) { return GetAndNote(id); });
}

Ids_t diaCommonDialog_ci::ObjectsToModify() const { return models().MapSelection(selt_get_selected_ids()); }

bool diaCommonDialog_ci::ToggleEnables() {
    // 1 becomes 0, and any other value, such as 0 or 2, becomes 1. The new state stays even if
    // SetAllEnables answers false.
    dia_enable_toggle_state = dia_enable_toggle_state != 1;
    return SetAllEnables(&dia_enable_toggle_state);
}

// --- Left to the dialogs that need them

bool diaCommonDialog_ci::OnTableInput(const DString_c&, const DString_c&, const DString_c&) { return false; }
bool diaCommonDialog_ci::OnCommandValue(const DString_c&, const DString_c&) { return false; }
bool diaCommonDialog_ci::CanModify() { return false; }
bool diaCommonDialog_ci::Apply() { return false; }
bool diaCommonDialog_ci::Ok() { return false; }
bool diaCommonDialog_ci::GetFromObject(const int*) { return false; }
bool diaCommonDialog_ci::GetObjectDialogName(DString_c&) { return false; }
bool diaCommonDialog_ci::SetAllEnables(const int*) { return false; }
