#pragma once

// The catalog of components: "ElementCatalogDialog", docked beside the views, or "ElementCatalogBrowserDialog", in which one is picked for
// another dialog. It shows a collection or a folder, as a table or as pictures. All that a user does arrives as commands
// (catalog_callbacks.cpp).

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "catalogs/components/catalog_controls.h"
#include "catalogs/components/descriptions.h"
#include "catalogs/components/element_manager.h"
#include "catalogs/components/folder_tree_control.h"
#include "dialogs/framework/common_dialog.h"

constexpr char catalogDialogName[] = "ElementCatalogDialog", catalogPickerName[] = "ElementCatalogBrowserDialog";

class diaElementCatalog_ci : public diaCommonDialogbar_ci {
public:
    diaElementCatalog_ci(const DString_c& name, const DString_c& definition);
    ~diaElementCatalog_ci() override;

    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommandData(const DString_c& command, void* data) override;

    bool Reload();  // after components or catalog files have changed
    dccElements_t SelectedElements() const;
    dccElementManager_c& Manager() { return manager; }

private:
    // Contents
    dccElements_t MergedElements();  // all that there is, as this model has it
    dccElements_t Resolve(const dccElements_t&);
    dccElements_t SelectedRecords() { return Resolve(SelectedElements()); }
    std::vector<std::string> AllCollections() const;
    bool IsFolderMode() const;
    std::string CurrentCollection() const;
    bool Fill(const std::string& collection);
    bool ShowGroup(const std::string& group, const dccElements_t& merged);  // false: it is empty
    void ShowElements(const dccElements_t&);
    void ShowItems(dccViewItems_t);
    bool ShowFolder();
    bool ShowTreeSelection();
    bool ShowCurrentCollection();
    bool SetCollectionMenu(const std::string& collection);
    bool RefreshCollectionMenu();
    bool RunStoredSearch(dccElements_t&);
    bool Search();
    bool Sort(const std::string& column);
    bool ShowSketches();

    // Its parts
    bool ChangeView(const std::string& current);
    bool ShowView(bool asPictures);
    bool EnterFolderMode();
    bool EnterSearchMode();
    void ShowMode(bool folders);
    void UpdateSearchButtons(const std::string& collection);
    bool ToggleDescription();
    void EmptyDescription();
    bool ShowDescription();
    bool SaveDescription();
    bool AcceptPick();
    bool Cancel();

    // Changes: dialog_commands.cpp
    bool MayChange(const char* titleKey, const char* messageKey);
    bool MayChangeCollections();
    bool AddCollection(const std::string& name);  // tells why not
    bool ChangeCollection(const dccElements_t&, const std::string& collection, bool isRemoving);
    bool AddToFavorites();
    bool RemoveFromCollection();
    bool StoreCollection(const std::string& name);
    bool StoreEmptyCollection(const std::string& name);
    bool DeleteCollection();
    bool SetKeywords(const dccElements_t&, const std::string& keywords, bool isReplacing);
    bool OpenSmallDialog(const char* dialog, const char* answerCommand, const char* dataCommand = nullptr, const std::string& data = {});
    bool OpenForSelected(const char* dialog, const char* answerCommand, const char* dataCommand = nullptr, const std::string& data = {});
    bool OpenKeywords();
    bool CopyComponents(bool isCutting);
    bool PasteComponents();
    bool PasteNode();
    bool RemoveComponents();
    bool DeleteCustomComponents();
    bool RemoveProfile(const std::string& name);
    bool ExchangeComponents(const std::string& mode);
    bool ShowPopupMenu();
    bool ChoosePicture();
    bool SetPicture(const std::string& file);
    bool ChangeFolders(bool (diaComponentCatalogTreeControl_ci::*change)());

    // What is done with a component: component_starting.cpp
    bool StartSelected();
    bool OpenSelected();
    bool EditSelected();
    bool OpenDefaults();
    bool ChangeDefaults();

    const bool isPicker;
    dccElementManager_c manager;
    dccElements_t elements;                // of the program and the shared catalogs
    std::vector<std::string> collections;  // built-in groups first
    dccDescriptions_c descriptions;
    bool isDescriptionOpen = false;
    std::unique_ptr<diaElementCatalogTableControl_ci> table;  // one of the two
    std::unique_ptr<diaElementCatalogBitmapControl_ci> pictures;
    std::unique_ptr<diaComponentCatalogTreeControl_ci> tree;
    std::map<std::string, dccElements_t> askedFor;  // what a small dialog was opened for, by the command with which it answers
    dccElements_t clipboard;
    bool isClipboardCut = false;
    std::string pictureFile, callbackCommand, parentDialog, parentField;  // the last three: who waits for the pick
};
