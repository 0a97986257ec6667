/*
 * Runs the session in which one custom component is edited. Opening makes a fresh instance of the
 * definition beside the model, turns it into the edit context and shows its dialog, toolbar and
 * views; closing takes these down again and puts the former context and selection switches back.
 * Both share the one `editor` record, which is emptied on closing and after a failed opening.
 * Saving works on the object in the edit context: it takes over the toolbar's value, writes the
 * dialog file, stores the definition and then rebuilds the other instances.
 */
#include "model/components/component_editor.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <string>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/sketch/sketch_editor.h"
#include "components/editor/component_versions.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/views/view_lists.h"
#include "fundora/search_tree.h"
#include "geometry/vector_math.h"
#include "model/components/dialog_values.h"
#include "model/components/editor_surroundings.h"
#include "model/operations/interaction.h"
#include "model/operations/model_maintenance.h"
#include "model/operations/selected_objects.h"
#include "view/table/view_table.h"

namespace {

constexpr const char* toolbar = "qz_library_connection_toolbar";
constexpr const char* positionField = "ConnectionEditorPositionType";
constexpr const char* savedInstance = "edited_component";  // its identifier, kept beside the objects

struct Editor_s {
    bool isOpen = false;
    int contextBefore = 0;
    int instance = 0, definition = 0;
    int switchesBefore = 0;
    int keptInstance = 0;
    bool isModified = false;
    geoTransformation_t place;  // of the instance
};
Editor_s editor;
int editorSwitches = 0x7FF7FB;  // what can be selected in the editor; kept from one opening to the next

using Object_t = std::unique_ptr<coCommonObject_c>;
Object_t objectOf(int id) { return Object_t(model::GetCoCreatorInterface()->CreateFromObject(id)); }

// --- Opening

int makeInstance(const std::string& name) {
    // Definition and place go straight into the record, before it is known whether the instance
    // can be made; the caller empties the record again when no instance comes of it.
    editor.definition = models().FindDefinition(name);
    if (!editor.definition) return 0;
    editor.place = geometry::CoordinateSystem(editorPlaceBesideModel(), {1, 0, 0}, {0, 1, 0});
    return models().CreateEditInstance(editor.definition, editor.place);
}

void reopenItsDialog(const std::string& name) {
    const jointDialogScope_c scope;
    if (jointSelectDialogClass(name, 1)) od_reopen_kit_dialog(od_current_object_dialog());
}

// Gives the instance itself when it stays in its older version, else 0. From state 6 on it stays
// without a question; below that the user is asked, but not unless the instance is older than its
// definition, since && ends the matter before the question.
int oldVersionToKeep(int instance, const std::string& name) {
    const int state = models().GetVersionState(instance);
    if (state >= 6) return instance;
    if (state == 0) models().MarkVersion(instance);
    return models().IsOlderThanDefinition(instance) && !customComponentAskVersionUpdate(name) ? instance : 0;
}

void showPositionType(const coCommonObject_c& object) {
    int type = 0;
    const bool isKnown = object.GetProperty("proPositionType", type);
    // Without the property nothing is remembered, while the field shows 0. As long as no type is
    // set afterwards, storePositionType then leaves the object alone, and that 0 isn't written
    // into it.
    editorPositionTypeSet(isKnown ? std::optional(type) : std::nullopt);
    char* dialog = diaSaveCurrentDialog();
    kit_dad_setcurrentdialog(toolbar);
    kit_dad_setfieldvalue(positionField, &type);
    diaRestoreCurrentDialog(&dialog);
}

int showItsViews() {
    const bool areOpen = editorOpenViews(editor.instance);
    models().CommitChanges();
    return areOpen;
}

// --- Saving

void storePositionType(coCommonObject_c& object) {
    char* dialog = diaSaveCurrentDialog();
    int type = 0;
    // The field is read from the current dialog, so the toolbar becomes current for the reading
    // and the former one is put back afterwards, whether a value was stored or not.
    kit_dad_setcurrentdialog(toolbar);
    if (editorPositionTypeGet() && kit_dad_getfieldvalue(positionField, &type) == FNK_ERROR_OK &&
        object.SetProperty("proPositionType", type))
        object.Modify();
    diaRestoreCurrentDialog(&dialog);
}

// The other instances must be built, and the model builds nothing that looks like the edited one.
bool updateInstances(const std::string& name, int type) {
    const Ids_t instances = models().GetInstances(name, type, editor.instance);
    if (instances.empty()) return true;
    // The record is set aside and the editor looks closed during the loop. Afterwards the whole
    // record is put back, so a change made to it meanwhile is lost.
    const Editor_s before = editor;
    editor.isOpen = false;
    editor.instance = 0;
    models().SetEditedComponent(0);
    bool areUpdated = true;
    for (const int id : instances) {
        if (before.isModified) models().RefreshParameters(id);
        // &= doesn't stop at a failure: the remaining instances are still updated.
        areUpdated &= models().UpdateInstance(id);
    }
    editor = before;
    models().SetEditedComponent(editor.instance);
    return areUpdated;
}

}  // namespace

int cmdOpenCustomComponentEditor(const char* name) {
    if (name && jointIsComponentBeingEdited(name)) {  // its views may have been closed
        editorCloseViews();
        return showItsViews();
    }
    if (!name || edobIsCrossSectionEditorActive() || editor.isOpen) return 0;
    return models().HasPassword(name) ? componentPasswordAsk(name) : jointOpenCustomComponentEditor(name);
}

int jointOpenCustomComponentEditor(const char* name) {
    if (!name || editor.isOpen) return 0;
    // Tested before anything is made, so that this way out has nothing to undo.
    if (!applGetFreeModelViewNumber()) {
        diaReportTooManyViews();
        return 0;
    }
    editor = {};
    const int instance = makeInstance(name);
    const Object_t object = instance ? objectOf(instance) : nullptr;
    if (!object) {
        if (instance) models().DeleteEditInstance(instance);
        editor = {};
        models().SetEditedComponent(0);
        return 0;
    }
    diaCloseDialogByName("diaParameterTable");  // it shows the model's variables only
    editor.isOpen = true;
    editor.instance = instance;
    // Kept in the model too: should it be saved while the editor is open,
    // jointRemoveSavedEditInstance finds the copy by this number later.
    model::store::Db().SetMeta(savedInstance, instance);
    models().SetEditedComponent(instance);
    models().RegisterDialogCloser(toolbar, [] { jointCloseCustomComponentEditor(); });  // with the model
    // The user's own mask is put aside before the editor's replaces it; closing swaps them back
    // the same way.
    editor.switchesBefore = diaGetSelectionSwitchMask();
    diaSetSelectionSwitchMask(editorSwitches);
    editor.contextBefore = models().SetEditContext(instance);

    reopenItsDialog(name);
    kit_dam_settoolbarvisible(toolbar, 1);
    editorUpdateOtherActions();
    diaShowModelBrowserForView("ConnectionEditorView");
    editor.keptInstance = oldVersionToKeep(instance, name);
    showPositionType(*object);
    models().CommitChanges();  // also draws it
    const int areViewsOpen = showItsViews();
    cmdClearUndoLog();  // undo must take neither the edited copy nor its views away under the editor
    return areViewsOpen;
}

int jointEditLibraryConnection(int component) {
    const Object_t object = objectOf(component);
    std::string name;
    return object && object->GetProperty("proNAME", name) ? cmdOpenCustomComponentEditor(name.c_str()) : 0;
}

int jointEditSelectedLibraryConnection() {
    const Ids_t selected = mopGetSelectedObjects();
    return selected.empty() ? 0 : jointEditLibraryConnection(selected[0]);
}

int jointCloseCustomComponentEditor() {
    if (!editor.isOpen) return 0;
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
    // Emptied first, so whatever asks during the steps below hears that no editor is open, and a
    // second call to close returns at once. `closed` holds what the steps still need.
    const Editor_s closed = std::exchange(editor, {});
    models().UnregisterDialogCloser(toolbar);
    models().EndEditing();
    editorClosePanels();
    // The context leaves the instance before the instance is deleted, or new objects would still
    // be directed into something that is gone.
    models().SetEditContext(closed.contextBefore);
    models().DeleteEditInstance(closed.instance);
    model::store::Db().SetMeta(savedInstance, std::nullopt);
    const int result = editorCloseViews();
    models().SetEditedComponent(0);

    kit_dam_settoolbarvisible(toolbar, 0);
    editorUpdateOtherActions();
    // Must be read before the next line replaces it: the next opening starts with this mask.
    editorSwitches = diaGetSelectionSwitchMask();
    diaSetSelectionSwitchMask(closed.switchesBefore);
    models().CommitChanges();
    cmdClearUndoLog();  // nor bring it back beside the model
    return result;
}

void jointRemoveSavedEditInstance() {
    const model::store::Value_t saved = model::store::Db().Meta(savedInstance);
    const int* const instance = std::get_if<int>(&saved);
    if (!instance || !*instance) return;
    const editorApart_c apart;
    models().DeleteEditInstance(*instance);
    model::store::Db().SetMeta(savedInstance, std::nullopt);
    editorForgetViews();
}

int jointSaveCustomComponent(const char* name, int mode) {
    const int context = models().GetEditContext();
    const Object_t object = editor.isOpen && name && *name ? objectOf(context) : nullptr;
    if (!object) return 0;
    models().SetEditedName(name);
    storePositionType(*object);
    if (!models().NameComponent(context, name)) return 0;
    models().UpdateContext(context);
    if (!editorConfirmSave(*object)) return 0;

    const int type = models().dbGetObjectType(context);
    const auto* joint = dynamic_cast<const coJoint_c*>(object.get());
    const auto isPart = [](int id) { return models().dbGetObjectType(id) == DB_PART; };
    // A joint without a part among its secondaries. An empty list therefore counts as a detail
    // too, while an object that is no joint doesn't.
    const bool isDetail = type == DB_JOINT && joint && std::ranges::none_of(joint->Fields().secondaries, isPart);  // perhaps at a point
    const std::vector<model::ParameterRecord_s> variables = models().GetParameterRecords(context);
    // Comes before the writing, so that the old dialog definition is still there to be copied.
    if (mode) editorBackupInpFile(name, componentDialogText(variables, name, type, isDetail));
    if (!editorWriteInpFile(variables, name, type, isDetail) && mode != 1) return 0;

    // Asked before the definition is stored, for afterwards the name would be found in either
    // case. A known name leads to updating its instances, a new one to refreshing the catalog.
    const bool isKnown = models().FindDefinition(name) != 0;
    if (!models().StoreDefinition(context, name, editor.place)) return 0;  // with the next version
    if (isKnown)
        updateInstances(name, type);
    else
        catalogRefreshComponentCatalog();
    return 1;
}

int jointSaveAndCloseCustomComponentEditor(const char* name, int mode) {
    // After a failed save the editor stays open, so the work isn't lost.
    const int isSaved = jointSaveCustomComponent(name, mode);
    if (isSaved) jointCloseCustomComponentEditor();
    return isSaved;
}

int jointSetCustomComponentModified() { return editor.isModified = true; }

int jointIsCustomComponentEditorOpen() { return editor.isOpen; }
int jointIsComponentBeingEdited(const char* name) {
    std::string edited;
    const Object_t object = editor.isOpen && name ? objectOf(editor.instance) : nullptr;
    return object && object->GetProperty("proNAME", edited) && edited == name;
}
int jointGetEditedCustomComponentId() { return editor.instance; }
int jointGetEditedCustomComponentDefinition() { return editor.definition; }
int jointGetKeptOldVersionInstance() { return editor.keptInstance; }
