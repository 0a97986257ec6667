// The dialog itself: its two views and two modes, and what it shows.

#include "catalogs/components/catalog_dialog.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "base/tools/dstring.h"
#include "catalogs/components/catalog_messages.h"
#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/autoconnection/setup_dialogs.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/log.h"

namespace {

// Several of these serve both as field names and as keys of stored settings, so renaming one also
// loses what was stored under it.
constexpr char registry[] = "GUI", collectionMenu[] = "optMnuCollections", searchField[] = "txtFldSearch",
               folderMode[] = "butViewFoldersMode", descriptionToggle[] = "butViewOrCloseDescription",
               descriptionField[] = "txtDescription", pictureArea[] = "contThumbnailView";

// No dialog is named here, so the fields are those of the current dialog.
void setVisible(std::initializer_list<const char*> fields, bool isVisible) {
    for (const char* field : fields) diaFieldSetAttribute1(field, isVisible);
}

// Built-in groups are worked out from the element itself, all others from the groups it carries.
// The search result is one of the latter: its group is put on the elements before they are shown.
// The name is captured by copy, so the returned test doesn't depend on the argument's lifetime.
std::function<bool(const dccElement_s&)> membersOf(const std::string& group) {
    if (group == dccLabel("albl_All_")) return [](const dccElement_s&) { return true; };
    if (group == dccLabel("albl_Sketched_profiles")) return &dccElement_s::IsSketched;
    if (group == dccLabel("albl_Plugins")) return &dccElement_s::IsPlugin;
    if (group == dccLabel("albl_Custom")) return &dccElement_s::IsCustomComponent;
    return [group](const dccElement_s& element) { return element.HasGroup(group); };
}

}  // namespace

DIA_FACTORY(diaElementCatalog_ci);

// The name alone decides whether this is the picker or the docked bar. Settings are stored under
// the dialog's name, so each of the two remembers its own view, mode and collection.
diaElementCatalog_ci::diaElementCatalog_ci(const DString_c& name, const DString_c&)
    : diaCommonDialogbar_ci(name, catalogDialogName), isPicker(name == catalogPickerName) {
    isPicker ? Display(nullptr) : DisplayBar(nullptr);
    int isOpen = 0, asPictures = 0;
    diaGetRegistryInt(registry, m_Name, descriptionToggle, &isOpen);
    diaGetRegistryInt(registry, m_Name, pictureArea, &asPictures);
    // The picker keeps the description closed whatever is stored.
    isDescriptionOpen = isOpen && !isPicker;
    diaFieldSetInt(descriptionToggle, isDescriptionOpen);
    setVisible({descriptionField, "butSaveDescription"}, isDescriptionOpen);
    setVisible({"butRemoveSearchResult", "butStoreSearchResult"}, false);
    setVisible({"butOK", "butCancel"}, isPicker);
    if (isPicker) {
        m_Title = dccLabel("albl_Select_component");
        UpdateFrameTitle();
        setVisible({descriptionToggle}, false);
    }
    // The order matters: Fill uses the tree, and it writes into the table or the pictures that
    // ShowView creates.
    const int dialog = diaFindDialogObject(m_Name);
    tree = std::make_unique<diaComponentCatalogTreeControl_ci>("CCTreeControl", dialog, m_Name);
    ShowView(asPictures);
    Fill(dccAllCollections);
}

diaElementCatalog_ci::~diaElementCatalog_ci() = default;

// --- The two views

bool diaElementCatalog_ci::ChangeView(const std::string& current) {
    // The command names the view wanted. A newly made view is empty and has to be filled again; if
    // the view is already there, nothing is reloaded. An unknown name changes nothing.
    const bool asPictures = current == "ec_table_view_current";
    if (!asPictures && current != "ec_thumbnails_view_current") return false;
    const bool isChanged = asPictures != (pictures != nullptr);
    ShowView(asPictures);
    return !isChanged || ShowCurrentCollection();
}

// Exactly one of table and pictures exists afterwards, which ShowItems relies on. Asking for the
// view that is already there keeps its control and contents.
bool diaElementCatalog_ci::ShowView(bool asPictures) {
    setVisible({"contTable"}, !asPictures);
    setVisible({pictureArea}, asPictures);
    diaFieldSetInt("butSelectDetail", !asPictures);
    diaFieldSetInt("butSelectThumbnails", asPictures);
    diaSetRegistryInt(registry, m_Name, pictureArea, asPictures);
    if (!asPictures) {
        pictures.reset();
        if (!table) table = std::make_unique<diaElementCatalogTableControl_ci>(diaFindDialogObject(m_Name));
    } else if (!pictures) {
        table.reset();
        const std::string font = optOptions_c::Get().GetString("QZ_THUMBNAIL_FONT");
        // Sizes from 16 to 128 are taken as they are; 10 or 200 gives 96.
        const int size = optOptions_c::Get().GetInt("QZ_COMPONENT_CATALOG_THUMBNAIL_SIZE");
        pictures = std::make_unique<diaElementCatalogBitmapControl_ci>(m_Name.String(), size < 16 || size > 128 ? 96 : size,
                                                                       font.empty() ? "MS Sans Serif" : font);
    }
    return true;
}

void diaElementCatalog_ci::ShowElements(const dccElements_t& shown) { ShowItems({shown.begin(), shown.end()}); }

void diaElementCatalog_ci::ShowItems(dccViewItems_t shown) { pictures ? pictures->Fill(std::move(shown)) : table->Fill(std::move(shown)); }

// The scope makes this dialog current, since the call may come while another one is. The elements
// hold just enough to be found again; SelectedRecords gives the full ones.
dccElements_t diaElementCatalog_ci::SelectedElements() const {
    const diaCurrentDialogScope_c scope{m_Name};
    dccElements_t selected;
    if (pictures) pictures->GetSelectedElements(selected);
    if (table) table->GetSelectedElements(selected);
    return selected;
}

// --- The two modes: a menu of collections with a search, and folders

bool diaElementCatalog_ci::IsFolderMode() const {
    // The mode is kept in the registry alone, not in a member. Where nothing is stored, it is the
    // search mode.
    int isOn = 0;
    return diaGetRegistryInt(registry, m_Name, folderMode, &isOn) && isOn;
}

// Changes only the fields; callers store the mode themselves. The two buttons for search results
// are hidden for folders, while in search mode UpdateSearchButtons decides about them.
void diaElementCatalog_ci::ShowMode(bool folders) {
    diaFieldSetInt(folderMode, folders);
    diaFieldSetInt("butViewSearchMode", !folders);
    setVisible({"CCTreeControl"}, folders);
    setVisible({collectionMenu, searchField, "butSearchButton"}, !folders);
    if (folders) setVisible({"butRemoveSearchResult", "butStoreSearchResult"}, false);
}

// The old mode must be read before the new one is stored, and stored before the tree's selection
// is shown, because Fill asks for it.
bool diaElementCatalog_ci::EnterFolderMode() {
    const bool isThere = IsFolderMode();
    ShowMode(true);
    if (isThere) return true;
    diaSetRegistryInt(registry, m_Name, folderMode, 1);
    return models().IsModelOpen() && ShowTreeSelection();
}

bool diaElementCatalog_ci::EnterSearchMode() {
    // Stored first, because CurrentCollection reads the mode to choose between the menu and the
    // tree.
    diaSetRegistryInt(registry, m_Name, folderMode, 0);
    ShowMode(false);
    tree->SaveFolderPath();
    return ShowCurrentCollection();
}

std::string diaElementCatalog_ci::CurrentCollection() const {
    if (!IsFolderMode()) return diaFieldText(collectionMenu);
    std::string row;
    tree->GetSelectedRowText(row);
    return row;
}

// Only collections of the model can be removed here. Storing is offered for a name not yet listed
// and for the search result, which counts as unstored even when it is listed.
void diaElementCatalog_ci::UpdateSearchButtons(const std::string& collection) {
    if (isPicker || IsFolderMode()) return;
    const bool isStored = dccElementManager_c::HasCollection(collection, AllCollections()) && collection != dccLabel("albl_Search_result");
    std::vector<std::string> ofModel;  // others are there for all models
    manager.ReadModelCollections(ofModel);
    setVisible({"butRemoveSearchResult"}, dccElementManager_c::HasCollection(collection, ofModel));
    setVisible({"butStoreSearchResult"}, !isStored);
}

// --- Contents

std::vector<std::string> diaElementCatalog_ci::AllCollections() const {
    // The model's collections are read anew at each call, so the list follows the open model; the
    // member keeps only what LoadCatalog gave.
    std::vector<std::string> all = collections, ofModel;
    manager.ReadModelCollections(ofModel);
    dcc::MergeNames(all, ofModel);
    return all;
}

// Works on a copy, so marks and search groups put on the result never reach the loaded elements.
// The model's part is read again each time, and marking and sorting come after the merge so that
// they cover both parts.
dccElements_t diaElementCatalog_ci::MergedElements() {
    dccElements_t merged = elements, ofModel;
    std::vector<std::string> ignored;
    manager.ReadModelCatalog(ignored, ofModel);
    std::erase_if(ofModel, [](const dccElement_s& element) {  // gone by undo: the file keeps its keywords and groups for redo
        return element.IsCustomComponent() && !models().FindDefinition(element.name);
    });
    dcc::Merge(merged, std::move(ofModel), false);
    manager.MarkBasicComponents(merged);
    manager.SortElements(merged);
    return merged;
}

// Looks up each sparse element among the merged ones and copies the full record, in the order
// asked for. What isn't found is logged and left out, so the result can be shorter than the
// request.
dccElements_t diaElementCatalog_ci::Resolve(const dccElements_t& requested) {
    if (requested.empty()) return {};
    const dccElements_t merged = MergedElements();
    const dccElementIndex_c index(merged);
    dccElements_t found;
    for (const dccElement_s& element : requested) {
        if (const dccElement_s* const full = index.Find(element))
            found.push_back(*full);
        else
            logPrintf(2, "Unable to get component data for %s\n", element.name.c_str());
    }
    return found;
}

// Given dccAllCollections, it loads catalogs, descriptions and folders anew and then chooses what
// to show; given another name, it shows that collection from what is loaded. Without an open model
// it returns false, and a full load then empties the view.
bool diaElementCatalog_ci::Fill(const std::string& collection) {
    const bool isAll = collection == dccAllCollections, isModelOpen = models().IsModelOpen();
    if (!isModelOpen) {
        if (isAll) {
            ShowElements({});
            ShowMode(IsFolderMode());
        }
        return false;
    }
    manager.InitializePaths();
    std::string group = collection;
    if (isAll) {
        elements.clear();
        collections.clear();
        manager.LoadCatalog(collection, collections, elements);
        descriptions.Read();
        tree->LoadFolders();
        RefreshCollectionMenu();
        ShowMode(IsFolderMode());
        // The collection shown last is taken up again if it still exists, otherwise the basic
        // group is tried.
        const std::string stored = diaGetRegistryText(registry, m_Name, collectionMenu);
        group = dccElementManager_c::HasCollection(stored, AllCollections()) ? stored : dccLabel("albl_Basics_Search_result");
    }
    // ShowTreeSelection calls Fill again for a fixed folder, but with the name of its row. That
    // second call passes this line and shows the collection, so the two don't call each other
    // endlessly.
    if (IsFolderMode() && (isAll || !tree->IsSelectedFolderFixed())) return ShowTreeSelection();

    dccElements_t merged = MergedElements();
    // The search is run anew on this copy and must come before ShowGroup, which finds the hits by
    // the group they were given.
    if (group == dccLabel("albl_Search_result")) RunStoredSearch(merged);
    bool hasElements = ShowGroup(group, merged);
    // Only a full load falls back. If the stored collection is empty and the favorites hold three
    // components, those are shown, and since group changes too, the menu names them. An empty
    // collection that the user chose stays on show.
    for (const char* next : {"albl_Favorites", "albl_All_"})
        if (isAll && !hasElements) hasElements = ShowGroup(group = dccLabel(next), merged);
    // In folder mode the menu and its stored collection stay untouched, ready for the return to
    // the search mode.
    if (!IsFolderMode()) {
        SetCollectionMenu(group);
        diaSetRegistryString(registry, m_Name, collectionMenu, group.c_str());
        UpdateSearchButtons(group);
    }
    return true;
}

// Keeps the order of the merged elements. An empty group is shown as well, which clears the view
// of what was there before.
bool diaElementCatalog_ci::ShowGroup(const std::string& group, const dccElements_t& merged) {
    const auto isMember = membersOf(group);
    dccViewItems_t shown;
    for (const dccElement_s& element : merged)
        if (isMember(element)) shown.emplace_back(element);
    const bool isAny = !shown.empty();
    ShowItems(std::move(shown));
    return isAny;
}

// Folders give only references, so components that no longer exist drop out in Resolve. Sorting
// follows it because Resolve keeps the folder's order.
bool diaElementCatalog_ci::ShowFolder() {
    dccElements_t filed;
    tree->GetSelectedFolderElements(filed);
    dccElements_t resolved = Resolve(filed);
    manager.SortElements(resolved);
    ShowElements(resolved);
    EmptyDescription();
    return true;
}

// A fixed folder stands for a collection, found by the text of its row, and can't be edited; other
// folders show the elements filed in them.
bool diaElementCatalog_ci::ShowTreeSelection() {
    const bool isFixed = tree->IsSelectedFolderFixed();
    tree->SetEditable(!isFixed);
    if (!isFixed) return ShowFolder();
    std::string collection;
    return tree->GetSelectedRowText(collection) && Fill(collection);
}

bool diaElementCatalog_ci::ShowCurrentCollection() {
    EmptyDescription();
    return Fill(CurrentCollection());
}

bool diaElementCatalog_ci::SetCollectionMenu(const std::string& collection) { return diaSetFieldValue(collectionMenu, collection.c_str()); }

bool diaElementCatalog_ci::RefreshCollectionMenu() {
    const std::vector<std::string> names = AllCollections();
    // Labels are cut to the set length but to no fewer than 12 characters: 5 gives 12, 40 gives
    // 40. The values keep the full names, so two labels cut alike still differ.
    const int length = std::max(optOptions_c::Get().GetInt("QZ_COMPONENT_CATALOG_COLLECTION_NAME_LENGTH"), 12);
    std::vector<std::string> cut;
    for (const std::string& name : names) cut.push_back(DStringLeftChars(name, length).String());
    std::vector<const char*> labels, values;
    // Pointers are taken only once all cut names are stored; growing the vector would move the
    // strings and leave earlier pointers dangling.
    for (size_t i = 0; i < names.size(); ++i) {
        labels.push_back(cut[i].c_str());
        values.push_back(names[i].c_str());
    }
    tree->AddSearchResultFolders(names);
    tree->Refill();
    return !names.empty() && diaSetOptionMenuStrings(collectionMenu, labels.data(), values.data(), int(names.size()));
}

bool diaElementCatalog_ci::RunStoredSearch(dccElements_t& merged) {
    // The words come from the registry, so a search can be repeated after the dialog was closed;
    // they are then put back into the field.
    const std::string words = diaGetRegistryText(registry, m_Name, searchField);
    if (words.empty()) {  // which finds all
        for (dccElement_s& element : merged) element.AddGroup(dccLabel("albl_Search_result"));
        return false;
    }
    diaSetFieldValue(searchField, words.c_str());
    return dccElementManager_c::SearchText(words, merged);
}

// Storing the words is what hands them over: Fill sees the name of the search result and has
// RunStoredSearch read them.
bool diaElementCatalog_ci::Search() {
    diaSetRegistryString(registry, m_Name, searchField, diaFieldText(searchField).c_str());
    EmptyDescription();
    return Fill(dccLabel("albl_Search_result"));
}

// The column arrives as the number of its object, written as text. A first click sets the column's
// mode, a second one the mode after it, and a third returns to the first. With pictures there are
// no columns, so nothing is done.
bool diaElementCatalog_ci::Sort(const std::string& columnObject) {
    struct Column_s {
        const char* name;
        int mode;
    };
    if (!table || !DString_c(columnObject).IsInteger()) return false;
    DString_c name;
    diaGetObjectName(name, std::atoi(columnObject.c_str()));
    for (const auto& [column, mode] : {Column_s{"colElementName", dccSortName},
                                       {"colElementNumber", dccSortNumber},
                                       {"colElementBitmap", dccSortKind},
                                       {"colElementsKeywords", dccSortKeywords}})
        if (name == column) manager.SetSortMode(manager.GetSortMode() == mode ? mode + 1 : mode);
    return Fill(CurrentCollection());
}

bool diaElementCatalog_ci::ShowSketches() {
    // Folder mode has to be left first, or the current collection would be read from the tree
    // instead of the menu set below.
    if (IsFolderMode()) {
        diaSetRegistryInt(registry, m_Name, folderMode, 0);
        ShowMode(false);
    }
    SetCollectionMenu(dccLabel("albl_Sketched_profiles"));
    return ShowCurrentCollection();
}

// The folder path is saved before Fill loads the folders again. As this is also called from
// outside, the dialog is made current first.
bool diaElementCatalog_ci::Reload() {
    const diaCurrentDialogScope_c scope{m_Name};
    tree->SaveFolderPath();
    return Fill(dccAllCollections);
}

// --- Descriptions

bool diaElementCatalog_ci::ToggleDescription() {
    isDescriptionOpen = !isDescriptionOpen;
    setVisible({descriptionField, "butSaveDescription"}, isDescriptionOpen);
    diaFieldSetInt(descriptionToggle, isDescriptionOpen);
    diaSetRegistryInt(registry, m_Name, descriptionToggle, isDescriptionOpen);
    if (isDescriptionOpen) ShowDescription();
    return true;
}

void diaElementCatalog_ci::EmptyDescription() { diaSetFieldValue(descriptionField, ""); }

// A description is shown for a single selected component; with none or several the field is
// emptied. False also means that the one selected has no text.
bool diaElementCatalog_ci::ShowDescription() {
    const dccElements_t selected = SelectedElements();
    if (selected.size() != 1) {
        EmptyDescription();
        return false;
    }
    const std::string text = descriptions.Get(selected[0].number, selected[0].name);
    return diaSetFieldValue(descriptionField, text.c_str()) && !text.empty();
}

bool diaElementCatalog_ci::SaveDescription() {
    const dccElements_t selected = SelectedElements();
    if (selected.size() != 1) return false;
    const auto& [number, name] = std::pair(selected[0].number, selected[0].name);
    // The buffer has the size of the field and is then cut at the terminating zero. With the zeros
    // left in, the comparison with the stored text would always find a difference.
    std::string text(dad_getfieldsize(descriptionField), '\0');  // longer than diaFieldText reads
    if (text.empty() || !diaGetFieldValue(descriptionField, text.data())) return false;
    text.resize(std::strlen(text.c_str()));
    // Unchanged text isn't saved. Emptied text is saved only for a component without a number, one
    // whose number is negative.
    if (text == descriptions.Get(number, name) || (text.empty() && number >= 0)) return false;
    if (!catalogAskYesNo(dccLabel("albl_Save_description") + " - " + name, dccLabel("albl_Save_changes_to_description_"))) return false;
    if (descriptions.Set(number, name, text)) return true;
    catalogShowWarning("albl_Save_description", "albl_Description_could_not_be_saved");
    return false;
}

// --- Closing

bool diaElementCatalog_ci::AcceptPick() {
    // The pick has two forms. A numbered component 144 gives 144 and "144"; a custom one gives its
    // id plus autoJointCustom and its name; a plugin gives its number and the plugin's name. A
    // name that is none of these keeps number 0. Unless exactly one is selected, the dialog closes
    // without an answer.
    const dccElements_t selected = SelectedElements();
    int number = 0;
    std::string answer;
    if (selected.size() == 1) {
        const dccElement_s& picked = selected[0];
        answer = picked.name;
        if (picked.number >= 0) {
            number = picked.number;
            answer = std::to_string(number);
        } else if (const int custom = models().GetCustomComponentId(picked.name)) {
            number = custom + autoJointCustom;
        } else if (const std::string plugin = dccPluginOf(picked.name); !plugin.empty()) {
            number = PluginNumberByName(plugin);
            answer = plugin;
        }
    }
    // Copied before closing, since this object and its members may be gone afterwards; below that
    // call only locals are used.
    const std::string command = callbackCommand, dialog = parentDialog, field = parentField;
    const bool isClosed = diaCloseDialogByName(m_Name);
    if (answer.empty()) return isClosed;
    // The two named commands take the number. Otherwise the text goes into the field of the
    // waiting dialog, provided that the dialog can be made current and a field was named.
    if (command == "ACConnectionBrowserCB")
        diaACConnectionPicked(number);
    else if (command == "RETURN_SELECTED_ELEMENT_FOR_AC")
        diaAutoConnectionSetPickedComponent(number);
    else if (const diaCurrentDialogScope_c scope{dialog.c_str()}; scope && !field.empty())
        diaSetFieldValue(field.c_str(), answer.c_str());
    return isClosed;
}

bool diaElementCatalog_ci::Cancel() {
    // Must come before closing, while the tree still exists. Only the docked dialog is registered
    // as a bar, so the picker skips the next step.
    tree->SaveFolderPath();
    if (!isPicker) diaForgetDialogBar(m_Name);
    return diaCloseDialogByName(m_Name);
}
