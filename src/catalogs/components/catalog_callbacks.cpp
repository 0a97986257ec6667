/*
 * Connects the buttons, table and popup menu entries of the element catalog to text commands,
 * which the dialogs themselves carry out. Button handlers mostly answer to the dialog that called
 * them, whereas menu entries mostly address the catalog by its fixed name. The functions at the
 * end let other code show, hide and refresh the catalog or open the picker. They share no
 * variables here: the state is asked from the dialog manager, the dialog kit and the registry on
 * each call.
 */
#include "catalogs/components/catalog_callbacks.h"

#include <algorithm>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/components/catalog_commands.h"
#include "catalogs/components/catalog_dialog.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/host_interface.h"
#include "components/editor/catalog_picker.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_manager.h"
#include "model/operations/external_tools.h"
#include "model/operations/interaction.h"

namespace {

constexpr char defaultsDialog[] = "diaComponentsZoveVurazorUetup";

bool command(const char* dialog, const char* text) { return diaSend(dialog, text) == FNK_ERROR_OK; }
// A null value goes out as empty text, so callers may hand on what they got from the toolkit
// unchecked.
bool commandValue(const char* dialog, const char* text, const char* value) {
    return diaSendValue(dialog, text, value ? value : "") == FNK_ERROR_OK;
}
int code(bool isDone) { return isDone ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }

// For the dialog that calls, or for the catalog
template <diaCommandText_s text, diaCommandText_s value>
int sendValue(const char* dialog) {
    return diaSendValue(dialog, text.text, value.text);
}

// The command is a template argument, so each one yields a function of its own without parameters,
// which can be bound as a handler. It reaches the catalog whichever dialog the call came from.
template <diaCommandText_s text>
int toCatalog() {
    return diaSend(catalogDialogName, text.text);
}

template <diaCommandText_s text, diaCommandText_s value>
int valueToCatalog() {
    return diaSendValue(catalogDialogName, text.text, value.text);
}

// Reports 0 even when the dialog refuses the view.
int changeView(const char* dialog, const char*, const char* current) {
    commandValue(dialog, "COMMAND_CHANGE_ELEMENT_VIEW", current);
    return 0;
}

// Sorts for reason 1 only. Any other reason, or a null column, is refused before anything is sent.
// The column travels as text: 4 becomes "4".
int sortTable(const char* dialog, const char*, int reason, const int* column) {
    return code(reason == 1 && column && commandValue(dialog, "COMMAND_SORT_TABLE_ELEMENTS", std::to_string(*column).c_str()));
}

// The keyword is sent to the calling dialog, but the collection is set again in the catalog, and
// only after the keyword was accepted.
int addTypedKeyword(const char* dialog) {
    const diaCurrentDialogScope_c restoring;
    const bool isAdded = command(dialog, "COMMAND_ADD_NEW_KEYWORD");
    if (isAdded) diaDisplayCollectionCB(catalogDialogName);
    return code(isAdded);
}

// The name is empty unless exactly one element is selected, so with none or several the editor is
// not opened and the call counts as refused.
int editComponentDialog(const char* dialog) {
    const std::string name = catalogGetSelectedElementName(dialog);
    return code(!name.empty() && cmdEditCustomComponentDialog(0, name.c_str()));
}

// Takes the same path as other code that shows the catalog, including the reload after it was
// hidden. The result is dropped, so the button gets 0 in any case.
int toggleCatalog() {
    catalogShowElementCatalogDialog();
    return 0;
}

// Null when there is no manager, no name, no such dialog, or when the dialog found is of another
// type. Callers have to test the result.
diaElementCatalog_ci* openCatalog(const char* dialog) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog ? dynamic_cast<diaElementCatalog_ci*>(manager->FindDialog(dialog)) : nullptr;
}

}  // namespace

// --- Buttons, fields and rows

DA_CALLBACK_AS(diaViewSearchModeCB, diaSends<"COMMAND_CLOSE_FOLDERS_VIEW">);
DA_CALLBACK_AS(diaViewFoldersModeCB, diaSends<"COMMAND_VIEW_FOLDERS">);
DA_CALLBACK_AS(diaChangeElementCatalogViewCB, changeView);
DA_CALLBACK_AS(diaViewOrCloseDescriptionBCB, diaSends<"COMMAND_VIEW_OR_CLOSE_DESCRIPTION">);
DA_CALLBACK_AS(diaElementSearchBCB, diaSends<"COMMAND_SEARCH">);
DA_CALLBACK(diaDisplayCollectionCB);
DA_CALLBACK_AS(diaStoreSearchResultCB, diaSends<"COMMAND_STORE_SEARCH_RESULT">);
DA_CALLBACK_AS(diaRemoveSearchResultCB, diaSends<"COMMAND_DELETE_SELECTED_COLLECTION">);
DA_CALLBACK_AS(diaCCTreeRowSelectedCB, diaSends<"COMMAND_CC_TREE_ROW_SELECTED">);
DA_CALLBACK_AS(diaCCTreeEditNodeNameCB, diaSends<"COMMAND_CC_TREE_EDIT_NODE_NAME">);
DA_CALLBACK(diaElementCreationCB);
DA_CALLBACK(diaElementTableDoubleClickCB);
DA_CALLBACK_AS(diaElementTableSCB, sortTable);
DA_CALLBACK_AS(diaSaveDescriptionCB, toCatalog<"COMMAND_SAVE_COMPONENTS_DESCRIPTION">);
// The outer parentheses keep the comma between the template arguments from splitting the macro's
// argument in two.
DA_CALLBACK_AS(diaAddOneNewKeywordToElementCB, (sendValue<"COMMAND_ADD_NEW_KEYWORD", "ADD_NEW_KEYWORD">));
DA_CALLBACK_AS(diaDeleteSelectedKeywordCB, (sendValue<"COMMAND_DELETE_SELECTED_KEYWORD", "DELETE_SELECTED_KEYWORDS">));
DA_CALLBACK_AS(diaNewKeywordFldCB, addTypedKeyword);
DA_CALLBACK_AS(diaCreateNewCollectionBCB, diaSends<"COMMAND_CREATE_NEW_COLLECTION">);
DA_CALLBACK_AS(diaDisplayElementCatalogDialogCB, toggleCatalog);
DA_CALLBACK_AS(diaProfileDefinitionAddCB, toggleCatalog);

// Also called directly by addTypedKeyword with the catalog's name, so it must not rely on being
// started by a button.
int diaDisplayCollectionCB(const char* dialog) {
    command(dialog, "COMMAND_SET_COLLECTION");
    return 0;
}

// In the picker a double click confirms the choice like OK; in any other dialog it opens the
// element's own dialog.
int diaElementTableDoubleClickCB(const char* dialog, const char*) {
    const bool isPicker = dialog && std::string_view(dialog) == catalogPickerName;
    command(dialog, isPicker ? "COMMAND_OK" : "COMMAND_OPEN_ELEMENT_DIALOG");
    return 0;
}

// Handles one message from the element table. An interrupt ends the running interaction, other
// text starts an element, and an empty message or one from the picker starts nothing. All of these
// then go on to the description and menu steps below.
int diaElementCreationCB(const char* dialog, const char* field, const char* message) {
    if (!dialog || !field) return 0;
    const std::string name = dialog;
    if (message && std::string_view(message) == "INTERRUPT") {
        ResetInteractiveState();
        das_sendmessage("INTERRUPT");
    } else if (message && *message && name != catalogPickerName) {
        // While the defaults dialog is displayed, the element is offered as the new default first.
        // Only if that command is refused, or the dialog is not displayed, is the element
        // executed.
        const bool isTaken = diaIsDialogDisplayed(defaultsDialog) && command(dialog, "COMMAND_CHANGE_AUTODEFAULT_ELEMENT");
        if (!isTaken) commandValue(dialog, "COMMAND_EXECUTE_ELEMENT", message);
    }
    // The first command serves as a question: its result decides whether the change of description
    // is sent at all. Other dialogs than the catalog are not asked.
    if (name == catalogDialogName && command(dialog, "COMMAND_GET_DESCRIPTION_FIELD_STATUS"))
        command(dialog, "COMMAND_CHANGE_COMPONENTS_DESCRIPTION");
    diaSendData(dialog, "COMMAND_SELECT_ELEMENTS_POPUP_MENU", nullptr);
    return 0;
}

// --- Entries of popup menus

da_handler_t catalogPopupCallback(const char* name) {
    // Finds the handler for a menu entry by its name. The table comes first; a name that is not in
    // it is looked up by da_findcallback. The name must not be null, because a string_view is made
    // from it.
    struct Entry_s {
        std::string_view name;
        da_handler_t handler;
    };
// The callback's name is only turned into text, so no function of that name has to exist. With
// diaCutComponentsCB the entry holds "diaCutComponentsCB" and a handler that sends the cut command
// to the catalog.
#define TO_CATALOG(callback, command) \
    { #callback, da_bind < toCatalog < command>> }
    static constexpr Entry_s entries[] = {
        {"cmdEditCustomComponentDialogBoxCB", da_bind<editComponentDialog>},
        TO_CATALOG(diaAddElementsToFavoritesCB, "COMMAND_ADD_ELEMENTS_TO_FAVORITES"),
        TO_CATALOG(diaChangeComponentsThumbnailCB, "COMMAND_CHANGE_COMPONENTS_THUMBNAIL"),
        TO_CATALOG(diaCopyCCFolderTreeCB, "COMMAND_COPY_CC_TREE_NODE"),
        TO_CATALOG(diaCopyComponentsCB, "COMMAND_COPY_SELECTED_COMPONENTS"),
        TO_CATALOG(diaCreateCCFolderTreeCB, "COMMAND_CREATE_NEW_CC_TREE_NODE"),
        TO_CATALOG(diaCreateCCSubFolderTreeCB, "COMMAND_CREATE_NEW_CC_TREE_SUB_NODE"),
        TO_CATALOG(diaCutCCFolderTreeCB, "COMMAND_CUT_CC_TREE_NODE"),
        TO_CATALOG(diaCutComponentsCB, "COMMAND_CUT_SELECTED_COMPONENTS"),
        TO_CATALOG(diaDeleteCCFolderTreeCB, "COMMAND_DELETE_CC_TREE_NODE"),
        TO_CATALOG(diaDeleteSelectedCustomElementsCB, "COMMAND_DELETE_SELECTED_CUSTOM_ELEMENTS"),
        TO_CATALOG(diaDisplayAddElementKeywordDialogCB, "COMMAND_OPEN_ADD_KEYWORD_DIALOG"),
        TO_CATALOG(diaDisplayAddElementToCollectionDialogCB, "COMMAND_OPEN_ADD_COMPONENT_TO_COLLECTION_DIALOG"),
        TO_CATALOG(diaDisplayEditElementKeywordsDialogCB, "COMMAND_OPEN_EDIT_KEYWORD_DIALOG"),
        TO_CATALOG(diaDisplayElementPropertiesDialogCB, "COMMAND_OPEN_ELEMENT_DIALOG"),
        {"diaDisplayElementsExportDialogCB", da_bind<valueToCatalog<"COMMAND_CREATE_ELEMENTS_EXPORT_AND_IMPORT_INSTANCE", "uclExport">>},
        {"diaDisplayElementsExportIntoSeparateFilesDialogCB",
         da_bind<valueToCatalog<"COMMAND_CREATE_ELEMENTS_EXPORT_AND_IMPORT_INSTANCE", "uclExportIntoSeparateFiles">>},
        {"diaDisplayElementsImportDialogCB", da_bind<valueToCatalog<"COMMAND_CREATE_ELEMENTS_EXPORT_AND_IMPORT_INSTANCE", "uclImport">>},
        TO_CATALOG(diaEditSelectedCustomElementCB, "COMMAND_EDIT_SELECTED_CUSTOM_ELEMENT"),
        TO_CATALOG(diaOpenZoveVurazoruDialogFromECCB, "COMMAND_OPEN_ZOVEVURAZORU_DIALOG"),
        TO_CATALOG(diaPasteCCFolderTreeCB, "COMMAND_PASTE_CC_TREE_NODE"),
        TO_CATALOG(diaPasteComponentsToFolderCB, "COMMAND_PASTE_COMPONENTS"),
        TO_CATALOG(diaRemoveComponentsCB, "COMMAND_REMOVE_SELECTED_COMPONENTS"),
        TO_CATALOG(diaRemoveElementsFromActiveCollectionCB, "COMMAND_REMOVE_ELEMENTS_FROM_ACTIVE_COLLECTION"),
        TO_CATALOG(diaRenameCCFolderTreeCB, "COMMAND_RENAME_CC_TREE_NODE")};
#undef TO_CATALOG
    const auto found = std::ranges::find(entries, std::string_view(name), &Entry_s::name);
    return found == std::end(entries) ? da_findcallback(name) : found->handler;
}

// --- For others

int catalogShowElementCatalogDialog() {
    // Gives 0 only when there is no dialog manager; otherwise 1, without checking that the dialog
    // really came up.
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager) return 0;
    diaElementCatalog_ci* const catalog = openCatalog(catalogDialogName);
    // Must be read before the bar is shown below, since the reload depends on the state the
    // catalog had until then.
    const int state = kit_dad_getdialogstate(catalogDialogName);
    constexpr int notThere = 1, shown = 3;
    if (!catalog || state == notThere) {
        // Either the object or the window may be missing while the other remains, so the name is
        // closed before the dialog is created anew.
        manager->CloseDialog(catalogDialogName);
        manager->ShowDialogByName(catalogDialogName);
        return 1;
    }
    diaShowDialogBar(catalogDialogName, catalogDialogName, nullptr);
    if (state != shown) catalog->Reload();  // what was made while it was hidden
    return 1;
}

int catalogHideElementCatalogDialog() { return diaHideDialogBar(catalogDialogName); }

// The component model is updated first, so that a reload reads the new content. True also covers
// the cases where nothing had to be reloaded.
bool catalogRefreshComponentCatalog() {
    dccCallUpdateComponentCatalogModel();
    // Stays 0 if the registry has no entry, and then the catalog is not opened.
    int isWanted = 0;
    diaGetRegistryInt("GUI", catalogDialogName, "Visible", &isWanted);
    if (!isWanted) return true;
    if (diaElementCatalog_ci* const catalog = openCatalog(catalogDialogName))
        return kit_dad_getdialogstate(catalogDialogName) != 3 || catalog->Reload();
    return catalogShowElementCatalogDialog();  // the model before this one took it along
}

// The catalog has to be there before the filter command can reach it, hence the order of the two
// calls.
int catalogShowSketchesInElementCatalog() {
    return catalogShowElementCatalogDialog() && command(catalogDialogName, "COMMAND_FILTER_SKETCHES");
}

// Opens the picker and then tells it which callback to use; a null callback is sent as empty text.
// 0 means that it did not open or refused the callback.
int catalogOpenElementCatalogBrowser(const char* callback) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->ShowDialog(catalogPickerName, catalogDialogName)) return 0;
    return commandValue(catalogPickerName, "COMMAND_SET_CB_FUNCTION", callback);
}

int diaOpenComponentCatalogPicker(const char* callback) { return catalogOpenElementCatalogBrowser(callback); }

// Opens the picker without a callback and gives it a dialog and a field instead. Both names are
// checked before it opens; if it refuses one of them later, the result is false but the picker is
// not closed here.
bool catalogOpenElementCatalogBrowserForField(const char* dialog, const char* field) {
    return dialog && *dialog && field && *field && catalogOpenElementCatalogBrowser("") &&
           commandValue(catalogPickerName, "SET_PARENT", dialog) && commandValue(catalogPickerName, "SET_PARENT_FIELD", field);
}

// Empty for no catalog, no selection and several selected elements alike, so callers cannot tell
// these apart.
std::string catalogGetSelectedElementName(const char* dialog) {
    const diaElementCatalog_ci* const catalog = openCatalog(dialog);
    const dccElements_t selected = catalog ? catalog->SelectedElements() : dccElements_t();
    return selected.size() == 1 ? selected[0].name : "";
}

// The catalog gets the address of the caller's own list, not a copy, and a failed send is not
// reported.
void catalogGetComponentsThumbnails(catalogThumbnails_t& wanted) {
    diaSendData(catalogDialogName, "COMMAND_GET_GIVEN_COMPONENTS_THUMBNAILS", &wanted);
}

// Works only while the catalog is shown, which is state 3 as in catalogShowElementCatalogDialog;
// otherwise nothing is set.
bool catalogSetNewThumbnailName(const std::string& component) {
    diaElementCatalog_ci* const catalog = openCatalog(catalogDialogName);
    if (component.empty() || !catalog || kit_dad_getdialogstate(catalogDialogName) != 3) return false;
    catalog->Manager().SetNewThumbnailName(component);
    return true;
}

void catalogSetComponentsThumbnail(const char* file) { commandValue(catalogDialogName, "COMMAND_SET_COMPONENTS_THUMBNAIL", file); }

// Here and in the next two the dialog's result is turned round for the caller: 0 becomes 1, any
// other code becomes 0. The argument is not used.
int catalogEditSelectedCustomComponent(const char*) { return !toCatalog<"COMMAND_EDIT_SELECTED_CUSTOM_ELEMENT">(); }
int catalogShowExportDialog(const char*) { return !valueToCatalog<"COMMAND_CREATE_ELEMENTS_EXPORT_AND_IMPORT_INSTANCE", "uclExport">(); }
int catalogShowImportDialog(const char*) { return !valueToCatalog<"COMMAND_CREATE_ELEMENTS_EXPORT_AND_IMPORT_INSTANCE", "uclImport">(); }
