/*
 * Shows the folder tree in a tree control and turns what the user does there into changes of it.
 * Each row has the id of its folder as its key, so SelectedId is enough to reach the folder, and
 * operations ask for it anew instead of keeping a pointer between them. After a folder is made,
 * deleted or pasted, the rows are built again from the tree, one is selected and the tree is
 * saved. Renaming and changes to the components in a folder leave the rows standing and only save.
 */
#include "catalogs/components/folder_tree_control.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/catalog_messages.h"
#include "dialogs/controls/popup_menu_control.h"

namespace {

constexpr char popup[] = "cc_folder_tree_control_popup", pathValue[] = "FolderPath";

bool confirmDelete(const std::string& folder) {
    return catalogAskYesNo(dccLabel("albl_Confirm_Folder_Delete"), dccLabel("albl_Are_you_sure_you_want_to_remove_the_folder") + " \"" +
                                                                       folder + "\"\n" + dccLabel("albl_and_all_its_contents"));
}

bool confirmReplace() {
    return catalogAskYesNo(dccLabel("albl_Confirm_Folder_Replace"), dccLabel("albl_Are_you_sure_you_want_to_replace_the_existing_folder"));
}

}  // namespace

diaComponentCatalogTreeControl_ci::diaComponentCatalogTreeControl_ci(const DString_c& field, int parentObject, const DString_c& ownerDialog)
    : diaCommonTreeControl_ci(field, parentObject), owner(ownerDialog) {}

// --- Rows

int diaComponentCatalogTreeControl_ci::SelectedId() const {
    int parent = 0, row = 0, position = 0;
    DString_c text;
    return GetSelectedRow(&parent, &row, &position, text) && row > 0 ? row : 0;
}

void diaComponentCatalogTreeControl_ci::FillRows(const std::vector<dccFolder_s>& level, int parent) {
    for (const dccFolder_s& folder : level) {
        // A row must be there before its children, which name it as their parent; 0 is the top
        // level.
        InsertRow(parent, folder.id, 0, folder.name.c_str(), "folder_16");
        FillRows(folder.children, folder.id);
    }
}

bool diaComponentCatalogTreeControl_ci::Refill() {
    Clear();
    FillRows(folders.TopFolders(), 0);
    // A stored path that no longer leads to a folder gives 0, and the first top folder is selected
    // instead.
    const int stored = folders.FindByPath(diaGetRegistryText("GUI", owner, pathValue));
    if (folders.TopFolders().empty()) return false;
    return SelectRow(stored ? stored : folders.TopFolders()[0].id);
}

bool diaComponentCatalogTreeControl_ci::ShowAgain(int selected) {
    Clear();
    FillRows(folders.TopFolders(), 0);
    if (selected) SelectRow(selected);
    return SaveFolders();
}

bool diaComponentCatalogTreeControl_ci::SaveFolderPath() {
    const int id = SelectedId();
    // The path is stored rather than the id, because loading numbers the folders anew.
    return id && diaSetRegistryString("GUI", owner, pathValue, folders.PathOf(id).c_str());
}

bool diaComponentCatalogTreeControl_ci::IsSelectedFolderFixed() {
    const dccFolder_s* const folder = Selected();
    return folder && folder->isFixed;
}

// --- Folders

bool diaComponentCatalogTreeControl_ci::Created(int folder) {
    if (!folder) return false;
    // The new row has to be there and selected first, since BeginRename works on the selection.
    ShowAgain(folder);
    BeginRename();
    return true;
}
bool diaComponentCatalogTreeControl_ci::CreateFolder() { return Created(folders.AddBeside(SelectedId())); }
bool diaComponentCatalogTreeControl_ci::CreateSubFolder() { return Created(folders.AddBelow(SelectedId())); }

bool diaComponentCatalogTreeControl_ci::BeginRename() {
    if (!Selected() || IsSelectedFolderFixed()) return false;
    return SetEditable(true) && diaSendF2Key();
}

// Called once the row has been edited. When the tree refuses the name, such as that of a folder
// beside it, the row gets the old one back: silently if the new one was empty, otherwise with a
// message and another edit.
bool diaComponentCatalogTreeControl_ci::RenameFolder() {
    const int id = SelectedId();
    const dccFolder_s* const folder = folders.Find(id);
    DString_c typed;
    if (!folder || !GetRowText(id, typed) || typed == folder->name) return false;
    if (folders.Rename(id, typed.String())) return SaveFolders();
    SetRow(folders.ParentOf(id), id, FNK_BY_KEY, folder->name.c_str());
    if (folder->isFixed || typed.IsEmpty()) return false;
    catalogTell(dccLabel("albl_Renaming_file_or_folder"), dccLabel("albl_Cannot_rename_New_folder"));
    BeginRename();
    return false;
}

bool diaComponentCatalogTreeControl_ci::DeleteFolder() {
    const dccFolder_s* const folder = Selected();
    if (!folder || folder->isFixed || !confirmDelete(folder->name)) return false;
    return ShowAgain(folders.Remove(folder->id));
}

bool diaComponentCatalogTreeControl_ci::ShowPopupMenu() {
    diaCommonPopupMenuControl_ci menu(popup);
    menu.Clear();
    menu.SetCallbackParameter(owner);
    const auto add = [&](const char* label, const char* name, const char* callback) {
        menu.SetItemLabelKey(label);
        menu.SetItemName(name);
        menu.AddItem(catalogPopupCallback(callback), callback);
    };
    // Copy is the one thing on offer for a fixed folder; what is pasted from it is an ordinary
    // folder.
    const bool isFixed = IsSelectedFolderFixed();
    if (!isFixed) {
        add("albl_Create_new_folder", "SubOptCreateNewFolder", "diaCreateCCFolderTreeCB");
        add("albl_Create_new_sub__folder", "SubOptCreateNewSubFolder", "diaCreateCCSubFolderTreeCB");
        menu.AddSeparator();
        add("albl_Cut2", "SubOptCutFolder", "diaCutCCFolderTreeCB");
    }
    add("albl_Copy", "SubOptCopyFolder", "diaCopyCCFolderTreeCB");
    if (!isFixed) {
        add("albl_Paste", "SubOptPasteFolder", "diaPasteCCFolderTreeCB");
        menu.AddSeparator();
        add("albl_Rename", "SubOptRenameFolder", "diaRenameCCFolderTreeCB");
        add("albl_Delete", "SubOptDeleteFolder", "diaDeleteCCFolderTreeCB");
    }
    return SetPopupMenu(popup);
}

// --- Components in them

bool diaComponentCatalogTreeControl_ci::AddElements(dccFolder_s& folder, const dccElements_t& elements) {
    // An entry counts as the same only when its number and both texts agree, so a folder can hold
    // one component several times with different settings.
    for (const dccElement_s& element : elements)
        if (const auto entry = dccFolderEntry_s::Of(element); std::ranges::find(folder.entries, entry) == folder.entries.end())
            folder.entries.push_back(entry);
    return SaveFolders();
}

bool diaComponentCatalogTreeControl_ci::PasteToSelectedFolder(const dccElements_t& elements) {
    const int target = SelectedId();
    dccFolder_s* const folder = folders.Find(target);
    if (!folder || folder->isFixed) return false;
    if (!elements.empty()) return AddElements(*folder, elements);
    const std::string name = folders.PasteName(target);
    if (name.empty()) return false;
    // PasteName gives a copy beside its original a free name, so this asks only when another
    // folder would be replaced with all it holds.
    if (std::ranges::find(folder->children, name, &dccFolder_s::name) != folder->children.end() && !confirmReplace()) return false;
    if (!folders.Paste(target, name)) return false;
    // Pasting may have moved the target, so from here on its id is used and no longer the pointer.
    ShowAgain(target);
    return ExpandRow(target);
}

// Adds to what the list already holds and leaves out what is in it. The answer is also true when
// the list had elements before and the folder gives none. Folders below aren't searched.
bool diaComponentCatalogTreeControl_ci::GetSelectedFolderElements(dccElements_t& elements) {
    if (const dccFolder_s* const folder = Selected())
        for (const dccFolderEntry_s& entry : folder->entries)
            if (const dccElement_s element = entry.Element(); !dcc::ContainsSame(elements, element)) elements.push_back(element);
    return !elements.empty();
}

bool diaComponentCatalogTreeControl_ci::RemoveElementsFromFolder(const dccElements_t& elements) {
    dccFolder_s* const folder = Selected();
    if (!folder || folder->isFixed) return false;
    for (const dccElement_s& element : elements) std::erase(folder->entries, dccFolderEntry_s::Of(element));
    return SaveFolders();
}

bool diaComponentCatalogTreeControl_ci::RememberCutSource() {
    cutSource = SelectedId();
    return cutSource != 0;
}

// Must run while the folder that was pasted into is selected. If that is the source itself,
// nothing is removed: AddElements has skipped the components as already there, and removing them
// would lose them.
std::string diaComponentCatalogTreeControl_ci::RemoveCutElements(const dccElements_t& elements) {
    dccFolder_s* const source = folders.Find(cutSource);
    const bool isElsewhere = cutSource != SelectedId();
    // Cleared in any case, so that one cut takes components out once.
    cutSource = 0;
    if (!source || !isElsewhere) return "";
    if (source->isFixed) return source->name;
    for (const dccElement_s& element : elements) std::erase(source->entries, dccFolderEntry_s::Of(element));
    SaveFolders();
    return "";
}

bool diaComponentCatalogTreeControl_ci::AddToFavorites(const dccElements_t& elements) {
    // The folder is known by its label alone and isn't made here; when it has been renamed or
    // deleted, nothing is added.
    dccFolder_s* const favorites = folders.Find(folders.FindByPath(dccLabel("albl_Favorites")));
    return favorites && AddElements(*favorites, elements);
}
