// What commands do: collections, keywords, folders, the clipboard, pictures and the deletion of custom components.

#include <algorithm>
#include <map>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_log.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/catalog_dialog.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/components/popup_menu.h"
#include "catalogs/components/user_connections.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "corpa/model/component_names.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "indexa/profile_manager.h"
#include "os/text.h"

using Tree_t = diaComponentCatalogTreeControl_ci;

// Runs the commands that come without a value. The answer is that of the handler found in the
// table; an unknown command gives false, as does a handler that did nothing.
bool diaElementCatalog_ci::OnCommand(const DString_c& command) {
    using Catalog_t = diaElementCatalog_ci;
    // Built at the first call and shared by all catalogs. The lambdas therefore capture nothing,
    // which also lets them convert to plain function pointers, and get the catalog as their
    // parameter.
    static const std::map<std::string, bool (*)(Catalog_t&)> commands{
        {"COMMAND_OK", [](Catalog_t& c) { return c.AcceptPick(); }},
        {"COMMAND_CANCEL", [](Catalog_t& c) { return c.Cancel(); }},
        {"COMMAND_SET_COLLECTION", [](Catalog_t& c) { return c.ShowCurrentCollection(); }},
        {"COMMAND_SEARCH", [](Catalog_t& c) { return c.Search(); }},
        {"COMMAND_OPEN_ELEMENT_DIALOG", [](Catalog_t& c) { return c.OpenSelected(); }},
        {"COMMAND_OPEN_EDIT_KEYWORD_DIALOG", [](Catalog_t& c) { return c.OpenKeywords(); }},
        {"COMMAND_OPEN_ADD_KEYWORD_DIALOG",
         [](Catalog_t& c) { return c.OpenForSelected("AddElementsKeyword", "COMMAND_ADD_NEW_KEYWORD"); }},
        {"COMMAND_STORE_SEARCH_RESULT",
         [](Catalog_t& c) {
             // Only opens the dialog. The name typed there comes back as
             // COMMAND_STORE_NEW_COLLECTION in OnCommandValue, where the open model is asked for
             // again, since it may be closed meanwhile.
             return models().IsModelOpen() && c.OpenSmallDialog("StoreElementCollection", "COMMAND_STORE_NEW_COLLECTION");
         }},
        {"COMMAND_DELETE_SELECTED_COLLECTION", [](Catalog_t& c) { return c.DeleteCollection(); }},
        {"COMMAND_ADD_ELEMENTS_TO_FAVORITES", [](Catalog_t& c) { return c.AddToFavorites(); }},
        {"COMMAND_REMOVE_ELEMENTS_FROM_ACTIVE_COLLECTION", [](Catalog_t& c) { return c.RemoveFromCollection(); }},
        {"COMMAND_UPDATE_EC_TABLE_VIEW", [](Catalog_t& c) { return models().IsModelOpen() && c.Reload(); }},
        {"COMMAND_VIEW_OR_CLOSE_DESCRIPTION", [](Catalog_t& c) { return c.ToggleDescription(); }},
        {"COMMAND_SAVE_COMPONENTS_DESCRIPTION", [](Catalog_t& c) { return c.SaveDescription(); }},
        {"COMMAND_OPEN_ZOVEVURAZORU_DIALOG", [](Catalog_t& c) { return c.OpenDefaults(); }},
        {"COMMAND_DELETE_SELECTED_CUSTOM_ELEMENTS", [](Catalog_t& c) { return c.DeleteCustomComponents(); }},
        {"COMMAND_EDIT_SELECTED_CUSTOM_ELEMENT", [](Catalog_t& c) { return c.EditSelected(); }},
        {"COMMAND_CHANGE_AUTODEFAULT_ELEMENT", [](Catalog_t& c) { return c.ChangeDefaults(); }},
        {"COMMAND_GET_DESCRIPTION_FIELD_STATUS", [](Catalog_t& c) { return c.isDescriptionOpen; }},
        {"COMMAND_CHANGE_COMPONENTS_DESCRIPTION", [](Catalog_t& c) { return c.ShowDescription(); }},
        {"COMMAND_CHANGE_COMPONENTS_THUMBNAIL", [](Catalog_t& c) { return c.ChoosePicture(); }},
        {"COMMAND_OPEN_ADD_COMPONENT_TO_COLLECTION_DIALOG",
         [](Catalog_t& c) {
             // The small dialog gets the names of all collections in one text. Its answer carries
             // the chosen one and is applied to the components kept in askedFor.
             return c.OpenForSelected("AddElementsToCollection", "COMMAND_ADD_COMPONENT_TO_COLLECTION", "COMMAND_SET_COLLECTIONS",
                                      dcc::JoinNames(c.AllCollections()));
         }},
        {"COMMAND_SELECT_FOLDER_TREE_POPUP_MENU", [](Catalog_t& c) { return c.tree->ShowPopupMenu(); }},
        {"COMMAND_CC_TREE_ROW_SELECTED", [](Catalog_t& c) { return c.ShowTreeSelection(); }},
        {"COMMAND_CC_TREE_EDIT_NODE_NAME", [](Catalog_t& c) { return c.tree->RenameFolder(); }},
        {"COMMAND_COPY_CC_TREE_NODE",
         [](Catalog_t& c) {
             // PasteNode prefers components on the clipboard to a folder of the tree, so old
             // components must go or the copied folder would never be pasted.
             c.clipboard.clear();
             return c.tree->CopyFolder();
         }},
        {"COMMAND_CUT_CC_TREE_NODE",
         [](Catalog_t& c) {
             c.clipboard.clear();
             return c.tree->CutFolder();
         }},
        {"COMMAND_CREATE_NEW_CC_TREE_NODE", [](Catalog_t& c) { return c.ChangeFolders(&Tree_t::CreateFolder); }},
        {"COMMAND_CREATE_NEW_CC_TREE_SUB_NODE", [](Catalog_t& c) { return c.ChangeFolders(&Tree_t::CreateSubFolder); }},
        {"COMMAND_DELETE_CC_TREE_NODE", [](Catalog_t& c) { return c.ChangeFolders(&Tree_t::DeleteFolder); }},
        {"COMMAND_PASTE_CC_TREE_NODE", [](Catalog_t& c) { return c.PasteNode(); }},
        {"COMMAND_RENAME_CC_TREE_NODE", [](Catalog_t& c) { return c.tree->BeginRename(); }},
        {"COMMAND_VIEW_FOLDERS", [](Catalog_t& c) { return c.EnterFolderMode(); }},
        {"COMMAND_CLOSE_FOLDERS_VIEW", [](Catalog_t& c) { return c.EnterSearchMode(); }},
        {"COMMAND_COPY_SELECTED_COMPONENTS", [](Catalog_t& c) { return c.CopyComponents(false); }},
        {"COMMAND_CUT_SELECTED_COMPONENTS", [](Catalog_t& c) { return c.CopyComponents(true); }},
        {"COMMAND_REMOVE_SELECTED_COMPONENTS", [](Catalog_t& c) { return c.RemoveComponents(); }},
        {"COMMAND_PASTE_COMPONENTS", [](Catalog_t& c) { return c.PasteComponents(); }},
        {"COMMAND_FILTER_SKETCHES", [](Catalog_t& c) { return c.ShowSketches(); }},
        {"CLEAR_MODEL_FOLDER",
         [](Catalog_t& c) {
             c.manager.ResetModelPaths();
             return true;
         }},
        {"SELECT_POPUP_MENU",
         [](Catalog_t& c) {
             // The tree's answer is dropped; the result tells about the menu of the components
             // alone.
             c.tree->ShowPopupMenu();
             return c.ShowPopupMenu();
         }},
    };
    const auto found = commands.find(command.String());
    return found != commands.end() && found->second(*this);
}

// Runs the commands that carry a text, among them the answers of the small dialogs. An answer
// nobody asked for finds an empty list in askedFor, and both SetKeywords and ChangeCollection
// refuse that.
bool diaElementCatalog_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "COMMAND_EXECUTE_ELEMENT") return StartSelected();
    if (command == "COMMAND_SORT_TABLE_ELEMENTS") return Sort(value.String());
    if (command == "COMMAND_CHANGE_ELEMENT_VIEW") return ChangeView(value.String());
    // Applies to the components selected when the dialog was opened, whatever is selected now. The
    // same command name goes out with the present keywords in OpenKeywords and comes back here
    // with the edited ones.
    if (command == "COMMAND_SET_KEYWORDS") return SetKeywords(askedFor[command.String()], value.String(), true);
    if (command == "COMMAND_ADD_NEW_KEYWORD") return SetKeywords(askedFor[command.String()], value.String(), false);
    if (command == "COMMAND_STORE_NEW_COLLECTION") return models().IsModelOpen() && StoreCollection(value.String());
    // Works without an open model, unlike the command above, as no shown components are stored
    // with it.
    if (command == "COMMAND_STORE_NEW_EMPTY_COLLECTION") return StoreEmptyCollection(value.String());
    if (command == "COMMAND_CREATE_ELEMENTS_EXPORT_AND_IMPORT_INSTANCE") return ExchangeComponents(value.String());
    if (command == "COMMAND_SET_CB_FUNCTION") {
        callbackCommand = value.String();
        return true;
    }
    if (command == "COMMAND_SET_COMPONENTS_THUMBNAIL") {
        // Only kept here. ChoosePicture takes it once its file box has returned.
        pictureFile = value.String();
        return true;
    }
    if (command == "SET_PARENT") {
        parentDialog = value.String();
        return true;
    }
    if (command == "SET_PARENT_FIELD") {
        parentField = value.String();
        return true;
    }
    if (command == "COMMAND_ADD_COMPONENT_TO_COLLECTION") return ChangeCollection(askedFor[command.String()], value.String(), false);
    if (command == "COMMAND_REMOVE_CUSTOM_PROFILE") return RemoveProfile(value.String());
    return false;
}

// The command alone tells what data points to, so a caller must pass exactly the type cast to
// below. With null the two thumbnail commands fall through to false; the menu command does not
// look at data.
bool diaElementCatalog_ci::OnCommandData(const DString_c& command, void* data) {
    if (command == "COMMAND_SELECT_ELEMENTS_POPUP_MENU") return ShowPopupMenu();
    if (command == "COMMAND_GET_SELECTED_COMPONENTS_THUMBNAIL" && data) {
        auto& thumbnails = *static_cast<std::vector<std::string>*>(data);
        // MergeNames leaves out pictures already listed, so several components with the same
        // picture give one entry. The result is also true if the caller's list was not empty
        // before.
        for (const dccElement_s& element : SelectedRecords())
            if (!element.thumbnail.empty()) dcc::MergeNames(thumbnails, {element.thumbnail});
        return !thumbnails.empty();
    }
    if (command == "COMMAND_GET_GIVEN_COMPONENTS_THUMBNAILS" && data) {
        auto& thumbnails = *static_cast<catalogThumbnails_t*>(data);  // the wanted names, without pictures as yet
        // Merged once before the loop, not for each name. A name that is not found keeps its empty
        // picture, and a picture already filled in stays.
        const dccElements_t merged = MergedElements();
        for (auto& [name, thumbnail] : thumbnails)
            if (const int found = dcc::FindByName(merged, name); found >= 0 && thumbnail.empty())
                thumbnail = merged[size_t(found)].thumbnail;
        return true;
    }
    return false;
}

// --- The model's catalog file may be read-only

bool diaElementCatalog_ci::MayChange(const char* titleKey, const char* messageKey) {
    // Comes before the question about the file, so that the manager has its paths when asked. Its
    // result is not looked at here; the answer depends on IsModelCatalogWritable alone.
    manager.InitializePaths();
    if (manager.IsModelCatalogWritable()) return true;
    logPrintf(1, "%s\n", dccLabel(messageKey).c_str());
    catalogShowPathWarning(manager.GetModelCatalogFile(), titleKey, messageKey);
    return false;
}

bool diaElementCatalog_ci::MayChangeCollections() {
    return MayChange("albl_Element_catalog", "albl_Component_catalog_could_not_be_updated_file_is_read_only");
}

// --- Collections and keywords

bool diaElementCatalog_ci::ChangeCollection(const dccElements_t& changed, const std::string& collection, bool isRemoving) {
    // The order of the conditions matters: an empty list ends it before MayChangeCollections, so
    // nobody is warned of a read-only file when there is nothing to change.
    return !changed.empty() && MayChangeCollections() && manager.ChangeCollection(changed, collection, collections, elements, isRemoving);
}

bool diaElementCatalog_ci::AddToFavorites() {
    const dccElements_t selected = SelectedElements();
    // The collection bears the label in the user's language. The tree follows only after the
    // manager has accepted the change, so a refused one leaves both as they were.
    if (!ChangeCollection(selected, dccLabel("albl_Favorites"), false)) return false;
    tree->AddToFavorites(selected);
    return ShowCurrentCollection();
}

bool diaElementCatalog_ci::RemoveFromCollection() {
    const std::string collection = CurrentCollection();
    // These two groups are built in and not collections to take components from, so the command
    // counts as done without a change.
    if (collection == dccLabel("albl_All_") || collection == dccLabel("albl_Custom")) return true;
    return ChangeCollection(SelectedElements(), collection, true) && ShowCurrentCollection();
}

bool diaElementCatalog_ci::AddCollection(const std::string& name) {
    if (!MayChangeCollections()) return false;
    if (manager.AddCollection(name, collections)) return true;
    // The manager gives no reason for its refusal, so it is found out here: a name that could
    // stand in the file must be taken already, any other has signs the file cannot hold.
    catalogTell(
        dccLabel("albl_Store_Search_result") + " - " + name,
        dccLabel(dccIsFileText(name) ? "albl_A_Search_results_already_has_this_name___" : "albl_Collection_name_has_signs_of_files"));
    return false;
}

bool diaElementCatalog_ci::StoreCollection(const std::string& name) {
    // Both are read before anything changes, as Fill at the end shows another group. The search
    // text goes along only if the search result is what is being stored; for any other group it is
    // empty.
    const std::string shown = CurrentCollection();
    const std::string search = shown == dccLabel("albl_Search_result") ? diaGetRegistryText("GUI", m_Name, "txtFldSearch") : "";
    // The name has to be accepted first. With a refused one nothing is stored and the shown group
    // stays.
    if (!AddCollection(name)) return false;
    manager.StoreGroupAsCollection(shown, name, search, elements);
    RefreshCollectionMenu();
    return Fill(name);
}

bool diaElementCatalog_ci::StoreEmptyCollection(const std::string& name) {
    // Without an open model the menu is left alone and adding the name is enough for success.
    return AddCollection(name) && (!models().IsModelOpen() || RefreshCollectionMenu());
}

bool diaElementCatalog_ci::DeleteCollection() {
    const std::string collection = CurrentCollection();
    if (collection.empty() || !MayChangeCollections() || !manager.RemoveCollection(collection, collections, elements)) return false;
    // The remembered choice is emptied before the menu is refreshed, so that the deleted name is
    // not taken up again.
    diaSetRegistryString("GUI", m_Name, "optMnuCollections", "");
    RefreshCollectionMenu();
    return Fill(dccAllCollections);
}

// Each failure but one is told to the user: a read-only file by MayChange, a refusal of the
// manager below. An empty list is refused silently.
bool diaElementCatalog_ci::SetKeywords(const dccElements_t& changed, const std::string& keywords, bool isReplacing) {
    if (changed.empty() || !MayChange("albl_Edit_keywords", "albl_Keywords_could_not_be_edited_file_is_read_only")) return false;
    if (manager.SetKeywords(changed, keywords, elements, isReplacing)) return true;
    catalogShowWarning("albl_Edit_keywords", "albl_Keywords_could_not_be_stored");
    return false;
}

bool diaElementCatalog_ci::OpenSmallDialog(const char* dialog, const char* answerCommand, const char* dataCommand,
                                           const std::string& data) {
    diaDialogManager_c* const dialogs = diaGetDialogManager();
    if (!dialogs) return false;
    // The dialog is shown first, as the commands after it are sent to it by name. They tell it
    // which dialog to answer and with which command, and only then come the data, if there are
    // any.
    dialogs->ShowDialogByName(dialog);
    dialogs->SendCommandValue(dialog, "COMMAND_SET_CALLBACK_INSTANCE", m_Name);
    dialogs->SendCommandValue(dialog, "COMMAND_SET_CALLBACK_COMMAND", answerCommand);
    if (dataCommand) dialogs->SendCommandValue(dialog, dataCommand, data);
    return true;
}

bool diaElementCatalog_ci::OpenForSelected(const char* dialog, const char* answerCommand, const char* dataCommand,
                                           const std::string& data) {
    const dccElements_t selected = SelectedElements();
    if (selected.empty()) {
        catalogShowWarning("albl_Element_catalog", "albl_Select_components_of_the_catalog");
        return false;
    }
    diaCloseDialogByName(dialog);  // it was for others
    // Kept by answer command, so the dialogs for keywords and for collections can be open side by
    // side, each with its own components. If A and B are selected on opening and C afterwards, the
    // answer still goes to A and B.
    askedFor[answerCommand] = selected;
    return OpenSmallDialog(dialog, answerCommand, dataCommand, data);
}

bool diaElementCatalog_ci::OpenKeywords() {
    std::vector<std::string> keywords;
    // Collects the keywords of all selected components, each once. One component with door and
    // another with door and steel door give the text door "steel door" to edit.
    for (const dccElement_s& element : SelectedRecords()) dcc::MergeNames(keywords, element.keywords);
    return OpenForSelected("EditElementKeywords", "COMMAND_SET_KEYWORDS", "COMMAND_SET_KEYWORDS", dcc::JoinNames(keywords));
}

// --- Folders and the clipboard

bool diaElementCatalog_ci::ChangeFolders(bool (Tree_t::*change)()) {
    // Dropped even if the change then fails; from here on a paste refers to folders until
    // components are copied again.
    clipboard.clear();
    // Unary * binds tighter than .*, so this calls the given method on the object that tree points
    // to. The selection is shown anew only after a successful change.
    return (*tree.*change)() && ShowTreeSelection();
}

bool diaElementCatalog_ci::CopyComponents(bool isCutting) {
    // The earlier content is replaced even when nothing is selected. Cutting removes nothing yet:
    // the tree only remembers where the components came from, and PasteComponents takes them out
    // there.
    clipboard = SelectedElements();
    isClipboardCut = isCutting;
    return !clipboard.empty() && (!isCutting || tree->RememberCutSource());
}

bool diaElementCatalog_ci::PasteNode() {
    // With no components on the clipboard the empty list makes the tree paste on its own, without
    // components from here.
    return clipboard.empty() ? tree->PasteToSelectedFolder({}) && ShowTreeSelection() : PasteComponents();
}

bool diaElementCatalog_ci::PasteComponents() {
    if (clipboard.empty()) return false;
    std::string target;
    tree->GetSelectedRowText(target);
    // A fixed folder stands for a collection whose name is the text of its row, so the components
    // go into that collection. In other folders the tree keeps them itself, and target is not
    // used.
    if (!(tree->IsSelectedFolderFixed() ? ChangeCollection(clipboard, target, false) : tree->PasteToSelectedFolder(clipboard)))
        return false;
    if (isClipboardCut) {
        // The source is emptied only after the paste has succeeded, so a refused paste loses
        // nothing and can be tried elsewhere. A returned name is that of a collection, which has
        // to lose the components too.
        const std::string source = tree->RemoveCutElements(clipboard);
        if (!source.empty()) ChangeCollection(clipboard, source, true);
        // What was cut can be pasted once; what was copied stays for further pastes.
        clipboard.clear();
    }
    return ShowTreeSelection();
}

bool diaElementCatalog_ci::RemoveComponents() {
    // Outside the folders, or in a fixed one, the components belong to a collection rather than to
    // a folder of the tree.
    if (!IsFolderMode() || tree->IsSelectedFolderFixed()) return RemoveFromCollection();
    return tree->RemoveElementsFromFolder(SelectedElements()) && ShowFolder();
}

// --- Custom components

bool diaElementCatalog_ci::DeleteCustomComponents() {
    // Left after the filter are entries with saved settings, whatever their number, and those of
    // the model: custom components, sketches and profiles. Components of the program and plug-ins
    // themselves are dropped, so selecting them along with others does no harm.
    dccElements_t chosen = SelectedElements();
    std::erase_if(chosen,
                  [](const dccElement_s& element) { return !element.IsPublished() && (element.number >= 0 || element.IsPlugin()); });
    if (chosen.empty() || !MayChange("albl_Delete_component", "albl_Component_could_not_be_deleted_file_is_read_only") ||
        !catalogConfirmDelete(chosen))
        return false;
    das_sendmessage("INTERRUPT");  // choosing it has begun to place it
    // Those that are part of others go after them.
    std::ranges::stable_sort(chosen, {}, [](const dccElement_s& element) -> size_t {
        // Sketches come after what counts 0, such as profiles and components contained in no
        // other.
        if (element.number == dccSketch) return 1;
        // The count is the sort key, smallest first. With a part in two selected components that
        // are in no other, the components count 0 and the part 2, so it is deleted when they are
        // gone. Equal counts keep the order of the selection.
        return element.IsCustomComponent() ? model::componentsContaining(models().FindDefinition(element.name)).size() : 0;
    });
    bool isAnyDeleted = false;
    for (const dccElement_s& element : chosen) {
        // Only the entry with the saved settings goes. It bears the name of its component, so it
        // must not reach the deletion by name below, which would take the component itself.
        if (element.IsPublished()) {
            isAnyDeleted |= manager.RemoveEntry(element);
            continue;
        }
        // Profiles are not deleted this way but by the profile manager in the next condition,
        // which does nothing for other elements.
        bool isDeleted = element.number != dccProfile && dia_delete_user_joint(element.name.c_str());
        if (catalogs::ProfileManager_i* const profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
            element.number == dccProfile && profiles && profiles->DeleteProfile(element.name) && diaSaveProfilesToModelFolder()) {
            // Reached only when the profile is deleted and the profiles are saved to the model
            // folder. The cached catalog still holds the old state, so it is released before
            // others hear of the loss.
            diaProfileCatalogCacheRelease();
            catalogTellOfLostProfile(element.name);
            isDeleted = true;
        }
        // An element leaves the catalog only when the thing itself is gone; otherwise the catalog
        // would no longer show what the model still has. A failure does not stop the loop.
        if (isDeleted) manager.RemoveElement(element.name);
        isAnyDeleted |= isDeleted;
    }
    return isAnyDeleted && ShowCurrentCollection();
}

bool diaElementCatalog_ci::RemoveProfile(const std::string& name) {
    // Takes only the element out of the catalog and does not delete the profile itself. Unlike in
    // MayChange, failing paths end it here.
    return manager.InitializePaths() && MayChange("albl_Delete_component", "albl_Component_could_not_be_deleted_file_is_read_only") &&
           manager.RemoveElement(name) && ShowCurrentCollection();
}

bool diaElementCatalog_ci::ExchangeComponents(const std::string& mode) {
    // Only names of the model's own things are passed on. The list may stay empty, and the
    // exchange is called all the same.
    std::vector<std::string> names;
    for (const dccElement_s& element : SelectedElements())
        if (element.number < 0 && !element.IsPlugin()) names.push_back(element.name);
    catalogExchangeComponents(mode, names);
    return true;
}

// --- Pictures

namespace {

// A plain function as the file box wants it, without a catalog at hand. ChoosePicture therefore
// reads the choice from pictureFile afterwards.
int pictureChosen(const char* file) {
    catalogSetComponentsThumbnail(file);
    return 0;
}

std::vector<std::string> pictureFolders() { return applSplitAtSeparator(optOptions_c::Get().GetString("FNK_BMPPATH"), ';'); }

std::string pictureReference(const std::string& file) {  // by its name alone where the program looks for pictures
    // Both folders get a final slash, like separators and small letters before they are compared,
    // and must match as a whole. With c:/pics among the picture folders, C:\Pics\door.bmp becomes
    // door.bmp, while C:\Pics\old\door.bmp keeps its path.
    const std::string folder = os::ToLower(NormalizePathSeparators(PathDirectoryOf(file) + '/'));
    const bool isOurs = std::ranges::any_of(
        pictureFolders(), [&](const std::string& ours) { return os::ToLower(NormalizePathSeparators(ours + '/')) == folder; });
    return isOurs ? StdPathFilenameOrEmpty(file) : file;
}

}  // namespace

bool diaElementCatalog_ci::ChoosePicture() {
    diaFileSelection box;
    box.SetTitleKey("albl_Components_thumbnail");
    box.filter = "*.bmp|*.bmp||";
    // The box starts in the first picture folder that exists; once it is set, the others are
    // passed over.
    for (const std::string& folder : pictureFolders())
        if (box.folder.IsEmpty() && tool_exist_directory(folder)) box.SetFolder(folder);
    // Taking the file out empties pictureFile, so a later box that ends without a choice cannot
    // reuse it: SetPicture refuses the empty name.
    return box.Show(pictureChosen) == FNK_ERROR_OK && SetPicture(std::exchange(pictureFile, {})) && ShowCurrentCollection();
}

bool diaElementCatalog_ci::SetPicture(const std::string& file) {
    const dccElements_t selected = SelectedElements();
    // The ending is compared in small letters, so DOOR.BMP is accepted. Of several selected
    // components only the first gets the picture.
    if (selected.empty() || !os::ToLower(file).ends_with("bmp")) return false;
    return MayChange("albl_Change_picture", "albl_Picture_could_not_be_changed_file_is_read_only") &&
           manager.SetThumbnail(selected[0], pictureReference(file), elements);
}

// --- The menu of the selected components

bool diaElementCatalog_ci::ShowPopupMenu() {
    // The menu is built anew for the selection of this moment, as its entries depend on what is
    // selected.
    const dccElements_t selected = SelectedElements();
    // Only elements with a kind in place of a number count: two custom components are several, two
    // components of the program are not.
    const bool isSeveral = std::ranges::count_if(selected, [](const dccElement_s& element) { return element.number < 0; }) > 1;
    // all_of is true for an empty list, hence the first condition.
    const bool arePublished = !selected.empty() && std::ranges::all_of(selected, &dccElement_s::IsPublished);
    dccPopupMenuControl_c(m_Name).Build(dccPopupName(selected, pictures != nullptr), isSeveral, IsFolderMode(), arePublished);
    // The catalog shows either a table or pictures. Without a table the code below relies on
    // pictures being there.
    if (table) return table->SetPopupMenu(dccComponentsPopup);
    const std::string& area = pictures->GetSelectorObjectName();
    // The area may still have the menu of an earlier selection, which has to go before the new one
    // is attached.
    if (dam_existpopupmenu(area.c_str())) dam_detachpopupmenu(area.c_str());
    return dam_attachpopupmenu(area.c_str(), dccComponentsPopup) == FNK_ERROR_OK;
}
