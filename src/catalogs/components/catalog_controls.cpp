/*
 * Turns catalog elements into table rows, pictures or list entries, and turns what is selected
 * there back into elements. Both views keep the items they were filled with, and a selection comes
 * back as bare places, which are looked up in those kept items: counted from 1 in the table and
 * from 0 among the pictures. Clicks on pictures are not handled here but passed to the callbacks
 * of the catalog, under the field name "contThumbnailView".
 */
#include "catalogs/components/catalog_controls.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "catalogs/components/catalog_callbacks.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"
#include "fundora/text_order.h"

namespace {

// With first = 1, place 3 means items[2]; places outside the items are skipped. The result tells
// whether there were places at all, not whether one of them matched an item.
bool selectedOf(const dccViewItems_t& items, const std::vector<int>& places, int first, dccElements_t& selected) {
    for (const int place : places)
        if (place >= first && place - first < std::ssize(items)) selected.push_back(items[size_t(place - first)].Element());
    return !places.empty();
}

// With settings "A" saved for component "B", shownName is "A" and otherName is "B"; without
// settings otherName stays empty. A negative number leaves shownNumber empty, but the row still
// carries it in number.
dia_element_table_t rowOf(const dccElementViewItem_s& item) {
    dia_element_table_t row;
    tools::CopyUtf8(row.icon, item.iconName);
    tools::CopyUtf8(row.shownName, item.ShownName());
    tools::CopyUtf8(row.keywords, item.keywords);
    row.isSwapped = !item.attributeFile.empty();
    tools::CopyUtf8(row.otherName, row.isSwapped ? item.name : "");
    if (item.number >= 0) tools::CopyUtf8(row.shownNumber, std::to_string(dccShownNumber(item.number)));
    row.number = item.number;
    return row;
}

constexpr da_field_t fields[] = {DA_FIELD(dia_element_table_t, "colElementBitmap", icon),
                                 DA_FIELD(dia_element_table_t, "colElementName", shownName),
                                 DA_FIELD(dia_element_table_t, "colElementNumber", shownNumber),
                                 DA_FIELD(dia_element_table_t, "colElementsKeywords", keywords),
                                 {}};

}  // namespace

DA_RECORD(dia_element_table_t);
DA_DIALOG(ElementCatalogDialog, fields);

dccElementViewItem_s::dccElementViewItem_s(const dccElement_s& element)
    : number(element.number),
      iconName(element.iconName),
      thumbnail(element.thumbnail),
      name(element.name),
      keywords(element.KeywordsText()),
      attributeFile(element.attributeFile) {}

// Icon, picture and keywords are not given back, so whoever needs the full record must look it up
// by this one.
dccElement_s dccElementViewItem_s::Element() const {
    dccElement_s element;
    element.number = number;
    element.name = name;
    element.attributeFile = attributeFile;
    return element;
}

// --- Table

bool diaElementCatalogTableControl_ci::Fill(dccViewItems_t added, bool append) {
    // Rows and items are emptied together, because a row's key is the place of its item.
    if (!append) {
        Clear();
        items.clear();
    }
    bool isFilled = true;
    // The row is built before the item is moved away. Pushing first makes the new size the key: 1
    // for the first item, 6 when five are there already. An item whose row fails stays in the
    // list, so later keys still fit.
    for (dccElementViewItem_s& item : added) {
        const dia_element_table_t row = rowOf(item);
        items.push_back(std::move(item));
        isFilled &= InsertRow(int(items.size()), 0, &row);
    }
    return isFilled;
}

bool diaElementCatalogTableControl_ci::GetSelectedElements(dccElements_t& selected) const {
    return selectedOf(items, diaListGetSelectedItemVector(m_Name), 1, selected);
}

// --- Pictures

diaElementCatalogBitmapControl_ci::diaElementCatalogBitmapControl_ci(const std::string& dialog, int size, const std::string& font)
    : pictures(dialog.c_str(), "bitmapselector", size, size, font.c_str(), &handler) {
    // The handler is declared before the pictures, so it exists when they get its address and is
    // destroyed after them.
    handler.dialog = dialog;
    const std::string applications = optOptions_c::Get().GetString("QZ_APPLICATIONS");
    pictures.AddResourceLibrary(applJoinPath(applications, "thumbnails_resources/thumbnails_resources.dll"));
    pictures.AddResourceLibrary(applJoinPath(applications, "bramix1/system_joints_resources.dll"));
    for (const std::string& folder : applSplitAtSeparator(optOptions_c::Get().GetString("FNK_BMPPATH"), ';'))
        pictures.AddBitmapFolder(folder);
    pictures.SetMissingBitmapName("et_element_system_default");
}

// Names and labels run parallel to the items, so a selected place is also an index into the items.
bool diaElementCatalogBitmapControl_ci::Fill(dccViewItems_t shown) {
    items = std::move(shown);
    std::vector<std::string> names, labels;
    for (const dccElementViewItem_s& item : items) {
        names.push_back(item.thumbnail);
        labels.push_back(item.ShownName());
    }
    return pictures.SetBitmaps(names, labels);
}

bool diaElementCatalogBitmapControl_ci::GetSelectedElements(dccElements_t& selected) const {
    std::vector<int> places;
    return pictures.GetSelection(places) && selectedOf(items, places, 0, selected);
}

void diaElementCatalogBitmapControl_ci::Handler_c::OnSelectionChanged() {
    diaElementCreationCB(dialog.c_str(), "contThumbnailView", "standard");
}
// The place is not passed on; the callback learns only the dialog and the field.
void diaElementCatalogBitmapControl_ci::Handler_c::OnActivated(int) { diaElementTableDoubleClickCB(dialog.c_str(), "contThumbnailView"); }

// --- Names of collections

bool diaCollectionsListControl_ci::Fill(std::vector<std::string> names) {
    // Sorting comes before numbering, and reserved names use up no id, so ids run from 1 without
    // gaps. AddAndSelect counts on that.
    Clear();
    std::ranges::stable_sort(names, tools::NaturalOrder_s());
    for (int id = 0; const std::string& name : names)
        if (!dccIsReservedGroup(name)) AddEntry(name, ++id);
    UpdateList();
    return true;
}

std::vector<std::string> diaCollectionsListControl_ci::GetSelectedNames() const {
    std::vector<std::string> names;
    GetSelectedStrings(names);
    return names;
}

// With three entries the new one gets id 4. If it can't be added, the selection stays as it is.
bool diaCollectionsListControl_ci::AddAndSelect(const std::string& name) {
    const int id = int(m_Ids.size()) + 1;
    return AddItem(name, id) && SelectItems(&id, 1);
}
