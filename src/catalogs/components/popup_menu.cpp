#include "catalogs/components/popup_menu.h"

#include <map>
#include <string_view>

#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/profiles/profile_preview.h"

namespace {

struct Entry_s {
    const char *label, *name, *callback;
};

// Groups of entries by the letters of the menus below.
const std::map<char, std::vector<Entry_s>> groups{
    {'p', {{"lbl_Properties___", "SubOptProperties", "diaDisplayElementPropertiesDialogCB"}}},
    {'k', {{"lbl_Edit_keywords___", "SubOptEditKeywords", "diaDisplayEditElementKeywordsDialogCB"}}},
    {'K', {{"lbl_Add_keyword___", "SubOptAddKeyword", "diaDisplayAddElementKeywordDialogCB"}}},
    {'f',
     {{"lbl_Add_to_favorites", "SubOptAddToFavorites", "diaAddElementsToFavoritesCB"},
      {"lbl_Add_to_Search_result___", "SubOptAddToCollection", "diaDisplayAddElementToCollectionDialogCB"},
      {"lbl_Remove_from_Search_result", "SubOptRemoveFromCollection", "diaRemoveElementsFromActiveCollectionCB"}}},
    {'x', {{"lbl_Export___", "SubOptExport", "diaDisplayElementsExportDialogCB"}}},
    {'X', {{"lbl_Export_into_separate_files", "SubOptExportSeparately", "diaDisplayElementsExportIntoSeparateFilesDialogCB"}}},
    {'i', {{"lbl_Import___", "SubOptImport", "diaDisplayElementsImportDialogCB"}}},
    {'c', {{"albl_Cut2", "SubOptCut", "diaCutComponentsCB"}, {"albl_Copy", "SubOptCopy", "diaCopyComponentsCB"}}},
    {'v', {{"albl_Paste", "SubOptPaste", "diaPasteComponentsToFolderCB"}}},
    {'r', {{"albl_Remove", "SubOptRemove", "diaRemoveComponentsCB"}}},
    {'t', {{"lbl_Change_picture___", "SubOptChangePicture", "diaChangeComponentsThumbnailCB"}}},
    {'a', {{"lbl_ZoveVurazoru___", "SubOptZoveVurazoru", "diaOpenZoveVurazoruDialogFromECCB"}}},
    {'e',
     {{"lbl_Edit_custom_element", "SubOptEditCustomComponent", "diaEditSelectedCustomElementCB"},
      {"lbl_Edit_custom_component_dialog_box", "SubOptEditCustomComponentDialogBox", "cmdEditCustomComponentDialogBoxCB"}}},
    {'d', {{"lbl_Delete_custom_component", "SubOptDeleteCustomComponent", "diaDeleteSelectedCustomElementsCB"}}},
    {'D', {{"albl_Delete", "SubOptDeleteSketch", "diaDeleteSelectedCustomElementsCB"}}}};

struct Menu_s {
    std::string_view search, folders;  // a dash is a separator; '!' before an entry: not while a cross section is edited
};
const std::map<std::string, Menu_s> menus{
    {"no_elements_operations_popup", {"i-v", "i-v"}},
    {"multi_elements_operations_popup", {"K-f-xXi-d", "K-xXi-c-d-r"}},
    {"multi_plugin_operations_popup", {"K-f", "K-c-r"}},
    {"multi_sketch_operations_popup", {"K-f-xXi-D", "K-xXi-D-c-r"}},
    {"multi_system_elements_operations_popup", {"K-f-i", "K-i-c-r"}},
    {"single_elements_operations_popup", {"p-k-f-xXi-ed", "p-k-xXi-c-ed-r"}},
    {"single_elements_thumbnail_operations_popup", {"p-k-f-t-xXi-ed", "p-k-t-xXi-c-ed-r"}},
    {"single_plugin_operations_popup", {"p-k-f", "p-k-c-r"}},
    {"single_plugin_thumbnail_operations_popup", {"p-k-f-t", "p-k-t-c-r"}},
    {"single_system_elements_operations_popup", {"p-k-f-a-i", "p-k-a-i-c-r"}},
    {"single_system_elements_thumbnail_operations_popup", {"p-k-f-t-a-i", "p-k-t-a-i-c-r"}},
    {"single_sketch_operations_popup", {"!p-k-f-xXi-D", "!p-k-xXi-D-r"}},
    {"single_sketch_thumbnail_operations_popup", {"!p-k-f-xXi-t-D", "!p-k-xXi-t-D-c-r"}},
    {"single_multisectional_profile_operations_popup", {"p-k-f-xXi-D", "p-k-xXi-D-r"}},
    {"single_multisectional_profile_thumbnail_operations_popup", {"p-k-f-xXi-t-D", "p-k-xXi-t-D-c-r"}}};

}  // namespace

std::string dccPopupName(const dccElements_t& selected, bool asPictures) {
    if (selected.empty()) return "no_elements_operations_popup";
    const dccElement_s* kind = &selected.back();  // unless there is one of the user's, or a plug-in
    for (const dccElement_s& element : selected)
        if (element.number < 0 && !element.IsSketched()) {
            kind = &element;
            break;
        }
    const bool isSingle = selected.size() == 1;
    const std::string name = kind->IsPlugin()                         ? "plugin_"
                             : isSingle && kind->number == dccProfile ? "multisectional_profile_"
                             : kind->IsSketched()                     ? "sketch_"
                             : kind->number >= 0                      ? "system_elements_"
                                                                      : "elements_";
    return (isSingle ? "single_" : "multi_") + name + (isSingle && asPictures ? "thumbnail_" : "") + "operations_popup";
}

void dccPopupMenuControl_c::Build(const std::string& popupName, bool separateFiles, bool foldersView, bool arePublished) {
    Clear();
    const auto menu = menus.find(popupName);
    if (menu == menus.end()) return;
    std::string letters(foldersView ? menu->second.folders : menu->second.search);
    if (letters.starts_with('!')) letters.erase(0, diaProfileIsCrossSectionEditOpen() ? 3 : 1);
    if (arePublished) {  // the entry goes, not the component
        std::erase(letters, 'd');
        letters += "-D";
    }
    SetCallbackParameter(owner);
    for (const char letter : letters) {
        if (letter == '-') AddSeparator();
        if (letter == '-' || (letter == 'X' && !separateFiles)) continue;
        for (const Entry_s& entry : groups.at(letter)) {
            SetItemName(entry.name);
            SetItemLabelKey(entry.label);
            AddItem(catalogPopupCallback(entry.callback), entry.callback);
        }
    }
}
