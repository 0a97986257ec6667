/*
 * Owns the open dialog objects by name, creates them through registered factories and delivers
 * commands to them. Send holds its own reference to the receiver while a command runs, and Remove
 * looks at the number of references to see whether that is so. Removing takes an object out of the
 * map before closing it, so calls that come back meanwhile no longer find it. An observer of
 * frames closes helper dialogs once the dialog they served is gone. The free functions work on a
 * single manager, which must be created first.
 */
#include "dialogs/framework/dialog_manager.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "dialogs/framework/common_dialog.h"
#include "fenestra/observer.h"

namespace {

constexpr int notThere = 1, hidden = 4;  // states of the kit's dialogs and frames

diaDialogManager_c* manager = nullptr;  // no static destructor: when that runs, the kit may be gone

// Dialogs that ask for something on behalf of another: without that one nobody would take it.
using Helper_t = std::pair<std::string_view, const char*>;
// The asker stands first, its helper second. AddElementsToCollection stands on both sides: it goes
// with ElementCatalogDialog, and when its own frame is reported hidden, StoreElementCollection
// follows.
constexpr Helper_t helpers[] = {{"diaDrawingExportLayers", "diaLayerManagerRule"},
                                {"diaDrawingExportLayers", "diaSelectLayer"},
                                {"diaDrawingExportLayers", "diaModifyLayers"},
                                {"diaNCFileSettingsDialog", "dia_nc_text"},
                                {"diaNCFileSettingsDialog", "dia_nc_symbol"},
                                {"diaNCFileSettingsDialog", "dia_nc_user_defined"},
                                {"diaAutoConnection", "ElementCatalogBrowserDialog"},
                                {"diaModifyMaterialDialog", "diaMaterialPropertyDefinitions"},
                                {"diaModifyProfileDialog", "diaProfilePropertyDefinitions"},
                                {"diaModifyProfileDialog", "diaProfileConflictHandling"},
                                {"diaModifyProfileDialog", "diaProfileManagerRules"},
                                {"ElementCatalogDialog", "AddElementsKeyword"},
                                {"ElementCatalogDialog", "EditElementKeywords"},
                                {"ElementCatalogDialog", "AddElementsToCollection"},
                                {"AddElementsToCollection", "StoreElementCollection"},
                                {"lotting", "lotting_confirm"},
                                {"gdraw_dial", "gadrawing_1"},
                                {"mdraw_dial", "multidrawing_1"},
                                {"symbol_dial", "gr_symbol_file"},
                                {"Sequencer attributes", "close_sequencer_clear_dialog"},
                                {"Sequencer attributes", "close_sequencer_override_dialog"},
                                {"snapshot_dialog", "snapshot_option_dialog"}};

void closeHelpersOf(const std::string& asker) {
    // This runs later than the event that posted it, so the manager may have been destroyed
    // meanwhile.
    if (!manager || kit_dad_getdialogstate(asker.c_str()) != notThere) return;  // hidden, or open again
    for (const auto& [owner, helper] : helpers) {
        if (owner != asker || kit_dad_getdialogstate(helper) == notThere) continue;
        manager->SendCommand(helper, "COMMAND_CANCEL");
        // CloseDialog answers false when the helper has no object here; then the kit's dialog is
        // deleted directly.
        if (!manager->CloseDialog(helper)) kit_dad_deletedialog(helper);
    }
}

class Closings_c : fenestra::Observer_i {  // of all dialogs, also those without an object here
public:
    Closings_c() { fenestra::Attach(this); }
    ~Closings_c() override { fenestra::Detach(this); }
    Closings_c(const Closings_c&) = delete;
    Closings_c& operator=(const Closings_c&) = delete;

private:
    void OnFrame(fenestra::FrameEvent_e event, const char* frame) override {
        // Frames that own no helper are filtered out before anything is posted. The name is copied
        // into the closure, since the kit's text need not live until the posted call runs.
        if (event == fenestra::FrameEvent_e::Hidden && std::ranges::count(helpers, std::string_view(frame), &Helper_t::first))
            fenestra::drive::Post([asker = std::string(frame)] { closeHelpersOf(asker); });
    }
};
// Empty until the manager is created, so nothing is attached to the kit during static
// initialization.
std::optional<Closings_c> closings;

}  // namespace

// A second registration under the same name replaces the first.
void diaDialogManager_c::RegisterFactory(const std::string& name, diaDialogFactory_t factory) { factories[name] = std::move(factory); }

bool diaDialogManager_c::CreateDialog(const DString_c& dialog, const DString_c& definition) {
    if (IsDialogOpen(dialog)) return false;
    auto factory = factories.find(dialog.String());
    // The dialog's own name wins over its definition: "grid_2" made from "grid" gets the factory
    // of "grid" only if none is registered for "grid_2".
    if (factory == factories.end()) factory = factories.find(definition.String());
    if (factory == factories.end() || !factory->second) return false;
    std::shared_ptr<diaCommonDialog_ci> created(factory->second(dialog.String(), definition));
    if (created && diaIsOfTool(dialog.String())) created->NoteShown(0);  // with the ticks that it has set since
    // The object enters the map only after its constructor has run, so commands sent to this name
    // during construction find nothing. Should the name have been taken meanwhile, the earlier
    // object stays, the new one is destroyed and the answer is false.
    return created && openDialogs.try_emplace(dialog.String(), std::move(created)).second;
}

bool diaDialogManager_c::ShowDialog(const DString_c& dialog, const DString_c& definition) {
    const diaCurrentDialogScope_c scope;
    // Closing a model deletes some dialogs of the kit directly. Their objects could never be seen again.
    if (const diaCommonDialog_ci* open = FindDialog(dialog); open && open->m_Displayed && kit_dad_getdialogstate(dialog) == notThere)
        Remove(dialog.String());

    if (!IsDialogOpen(dialog)) {
        if (!CreateDialog(dialog, definition)) return false;
    } else if (daf_getframevisibility(dialog) == hidden) {
        // An object whose frame is merely hidden is kept and shown again, not created anew.
        daf_showframe(dialog);
    }
    // The answer is dropped; the call is made because it turns this dialog into the kit's current
    // one.
    IsDialogDisplayed(dialog);
    RaiseDialog(dialog);
    return true;
}

bool diaDialogManager_c::CloseDialog(const DString_c& dialog) {
    const std::string name = dialog.String();  // may be the dialog's own member
    const bool wasOpen = Remove(name);
    // Sent after the removal, and even if nothing was open under the name; without an open
    // diaModifyProfileDialog it has no effect.
    if (name == "diaProfilePropertyDefinitions") SendCommand("diaModifyProfileDialog", "UPDATE_PROFILE_ITEM");
    return wasOpen;
}

void diaDialogManager_c::CloseAllDialogs() {
    while (!openDialogs.empty()) Remove(openDialogs.begin()->first);  // one may close others
}

bool diaDialogManager_c::Remove(const std::string& name) {
    // From here on a nested Remove of the same name returns false and Send does not find the
    // dialog. The extracted node keeps the object alive until this function returns, unless a
    // running Send holds it longer.
    const auto entry = openDialogs.extract(name);
    if (!entry) return false;
    diaCommonDialog_ci& dialog = *entry.mapped();
    if (dialog.m_KeepKitDialog) return true;
    // A command that closes its own dialog gives a count of 2: this node and the receiver in Send.
    // The destructor then runs only after the command, so the kit's dialog is closed now and the
    // destructor is told to leave it alone.
    if (const bool isAtWork = entry.mapped().use_count() > 1) {
        dialog.Close();
        dialog.m_KeepKitDialog = isAtWork;  // by the time it ends, the name may belong to a successor
    } else {
        // The kit's dialog itself is deleted by the destructor when the node goes at the end of
        // this function.
        dialog.CloseCompanions();  // the destructor of the base class no longer knows the object dialog
    }
    return true;
}

diaCommonDialog_ci* diaDialogManager_c::FindDialog(const DString_c& dialog) const {
    const auto found = openDialogs.find(dialog.String());
    return found != openDialogs.end() ? found->second.get() : nullptr;
}

bool diaDialogManager_c::IsDialogDisplayed(const DString_c& dialog) { return IsDialogOpen(dialog) && FindDialog(dialog)->IsDisplayed(); }

bool diaDialogManager_c::RaiseDialog(const DString_c& dialog) { return IsDialogOpen(dialog) && FindDialog(dialog)->Raise(); }

bool diaDialogManager_c::SetDialogTitle(const DString_c& dialog, const DString_c& title) {
    return IsDialogOpen(dialog) && diaSetFrameTitle(dialog, title);
}

bool diaDialogManager_c::Send(const DString_c& dialog, const std::function<bool(diaCommonDialog_ci&)>& deliver) {
    const auto found = openDialogs.find(dialog.String());
    if (found == openDialogs.end()) return false;
    const diaCurrentDialogScope_c scope;
    // This copy keeps the object alive if the command removes its own dialog from the map, and it
    // is what raises the count that Remove checks.
    const std::shared_ptr<diaCommonDialog_ci> receiver = found->second;
    // IsDisplayed also makes the dialog current, so it must come before the delivery. If the kit
    // no longer has the dialog, nothing is delivered and the answer is false.
    return receiver->IsDisplayed() && deliver(*receiver);
}

bool diaDialogManager_c::SendCommand(const DString_c& dialog, const DString_c& command) {
    // Capturing by reference is enough here and in the senders below, because Send calls the
    // function before it returns.
    return Send(dialog, [&](diaCommonDialog_ci& receiver) { return receiver.OnCommand(command); });
}

bool diaDialogManager_c::SendCommandData(const DString_c& dialog, const DString_c& command, void* data) {
    return Send(dialog, [&](diaCommonDialog_ci& receiver) { return receiver.OnCommandData(command, data); });
}

bool diaDialogManager_c::SendCommandValue(const DString_c& dialog, const DString_c& command, const DString_c& value) {
    return Send(dialog, [&](diaCommonDialog_ci& receiver) { return receiver.OnCommandValue(command, value); });
}

bool diaDialogManager_c::SendTableInput(const DString_c& dialog, const DString_c& table, const DString_c& command, const DString_c& typed) {
    return Send(dialog, [&](diaCommonDialog_ci& receiver) { return receiver.OnTableInput(table, command, typed); });
}

bool diaCreateDialogManager() {
    // Creating a manager twice closes all dialogs of the first one before it is replaced.
    diaDestroyDialogManager();
    manager = new diaDialogManager_c;
    closings.emplace();
    return true;
}

bool diaDestroyDialogManager() {
    if (!manager) return false;
    // The observer goes first, so that the closings below post no more work for helpers.
    closings.reset();
    // The manager is still reachable here, so commands that closing dialogs send to others can
    // arrive.
    manager->CloseAllDialogs();
    // The pointer is null before the destructor starts, so diaGetDialogManager no longer gives out
    // the dying manager.
    delete std::exchange(manager, nullptr);
    return true;
}

diaDialogManager_c* diaGetDialogManager() { return manager; }

bool diaShowDialogByName(const char* dialog) { return manager && manager->ShowDialogByName(dialog); }

bool diaCloseDialogByName(const char* dialog) { return manager && manager->CloseDialog(dialog); }

int diaSendCommandToDialog(const char* dialog, const char* command, const char* value) {
    if (!manager || !dialog) return 0;
    const DString_c name = dialog, order = command;  // the texts may be the kit's, which a command can change
    // A value such as "40" is offered to OnCommandValue first, and only if that answers false does
    // OnCommand get the command alone. A null or empty value goes straight to OnCommand.
    return (value && *value && manager->SendCommandValue(name, order, value)) || manager->SendCommand(name, order);
}
