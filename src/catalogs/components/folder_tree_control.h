#pragma once

// The folders of the component catalog as the user sees them, in the field "CCTreeControl". Each change is written at once. Operations work
// on the selected row; they answer false without one, and when the user or the tree has refused.

#include <string>
#include <vector>

#include "catalogs/components/folder_tree.h"
#include "dialogs/controls/tree_control.h"

class diaComponentCatalogTreeControl_ci : public diaCommonTreeControl_ci {
public:
    diaComponentCatalogTreeControl_ci(const DString_c& field, int parentObject, const DString_c& ownerDialog);

    bool LoadFolders() { return folders.Load() && SaveFolders(); }  // so that the model has them, also when another one shares the file
    bool SaveFolders() const { return folders.Save(); }
    bool Refill();  // with the row selected that SaveFolderPath has stored
    bool SaveFolderPath();

    bool GetSelectedRowText(std::string& text) const { return GetSelectedRowString(text); }
    bool IsSelectedFolderFixed();
    bool ShowPopupMenu();

    bool CreateFolder();
    bool CreateSubFolder();
    bool CutFolder() { return folders.Cut(SelectedId()); }
    bool CopyFolder() { return folders.Copy(SelectedId()); }
    bool RenameFolder();  // as the row was edited
    bool BeginRename();
    bool DeleteFolder();
    bool PasteToSelectedFolder(const dccElements_t&);  // none: the folder that was cut or copied

    bool GetSelectedFolderElements(dccElements_t&);
    bool RemoveElementsFromFolder(const dccElements_t&);
    bool RememberCutSource();  // for the next one
    // Out of the folder where they were cut; when that stands for a collection, its name is told instead.
    std::string RemoveCutElements(const dccElements_t&);
    bool AddToFavorites(const dccElements_t&);

    void AddSearchResultFolders(const std::vector<std::string>& names) { folders.SetCollections(names); }  // in place of earlier ones
    void RemoveSearchResultFolders() { folders.SetCollections({}); }

private:
    int SelectedId() const;
    dccFolder_s* Selected() { return folders.Find(SelectedId()); }
    void FillRows(const std::vector<dccFolder_s>&, int parent);
    bool ShowAgain(int selected);
    bool Created(int folder);
    bool AddElements(dccFolder_s&, const dccElements_t&);

    DString_c owner;
    dccFolderTree_c folders;
    int cutSource = 0;
};
