/*
 * Reads, fills and changes lists and option menus of the current dialog, each item being a name
 * with a number. The dialog itself holds the items and nothing is kept here between calls, so a
 * deletion reads them back with itemsOf(), works on that copy and hands the whole list over again
 * with show(). The number 0 means that there is no item, so no real item of a list may have it.
 */
#include "drawings/layout/list_fields.h"

#include <algorithm>
#include <string_view>
#include <tuple>

#include "base/kit/fenestra_interface.h"

namespace {

std::vector<grListItem_s> itemsOf(const char* field) {
    std::vector<int> values;
    std::vector<std::string> texts;
    kit_dad_listgetitems(field, &values);
    if (!values.empty()) kit_dad_listitemstostrings(field, values.data(), int(values.size()), &texts);
    std::vector<grListItem_s> items;
    // Stops at the shorter of the two, so an item without a text is left out; for an empty list no
    // texts are asked for.
    for (size_t i = 0; i < std::min(values.size(), texts.size()); ++i) items.push_back({values[i], texts[i]});
    return items;
}

void show(const char* field, bool isMenu, const std::vector<grListItem_s>& items) {
    std::vector<const char*> names;
    std::vector<int> values;
    for (const grListItem_s& item : items) {
        // The names are only pointers into items, which therefore has to outlive the call to the
        // kit.
        names.push_back(item.name.c_str());
        values.push_back(item.value);
    }
    if (isMenu)
        kit_dad_setoptionmenulistint(field, nullptr, names.data(), values.data(), int(items.size()));
    else if (items.empty())
        kit_dad_listclearitems(field);
    else
        kit_dad_listsetitems(field, names.data(), values.data(), int(items.size()));
}

}  // namespace

void gr_styl_sort_list_items(std::vector<grListItem_s>& items) {
    std::ranges::stable_sort(items, {},
                             [](const grListItem_s& item) { return std::tuple(item.name != "standard", std::string_view(item.name)); });
}

void gr_styl_fill_list(const char* field, grStyleFill_e how, std::vector<grListItem_s> items) {
    // The blank is added before sorting, so it stands behind "standard" and before names that
    // begin with a letter.
    if (how == GR_MENU_WITH_BLANK || (how == GR_MENU && items.empty())) items.push_back({0, " "});
    gr_styl_sort_list_items(items);
    show(field, how != GR_LIST, items);
}

int gr_styl_list_find_text(const char* field, const std::string& name) {
    const std::vector<grListItem_s> items = itemsOf(field);
    // Searched from the end: of equal names the last one gives the number.
    const auto found = std::ranges::find(items.rbegin(), items.rend(), name, &grListItem_s::name);
    return found == items.rend() ? 0 : found->value;
}

void gr_styl_list_insert_sorted(const char* field, const std::string& name, int value) {
    const std::vector<grListItem_s> items = itemsOf(field);
    // The number decides, not the name: an item that is already there stays as it is, even when
    // the name differs.
    if (std::ranges::count(items, value, &grListItem_s::value)) return;
    const auto next = std::ranges::find_if(items, [&](const grListItem_s& item) { return name <= item.name; });
    const char* const text = name.c_str();
    kit_dad_listinsertitems(field, &text, &value, 1, next == items.end() ? 0 : int(next - items.begin()) + 1);
}

int grListSelected(const char* field) {
    std::vector<int> values;
    dad_listgetselecteditems(field, &values);
    return values.empty() ? 0 : values.front();
}

std::string grListSelectedText(const char* field) {
    const int value = grListSelected(field);
    std::vector<std::string> texts;
    if (value) kit_dad_listitemstostrings(field, &value, 1, &texts);
    return texts.empty() ? std::string() : texts.front();
}

void grListSelect(const char* field, int value) {
    std::vector<int> selected;
    dad_listgetselecteditems(field, &selected);
    if (!selected.empty()) kit_dad_listdeselectitems(field, selected.data(), int(selected.size()));
    if (value) kit_dad_listselectitems(field, &value, 1);
}

void grListDelete(const char* field, int value) {
    std::vector<grListItem_s> items = itemsOf(field);
    std::erase_if(items, [value](const grListItem_s& item) { return item.value == value; });
    show(field, false, items);
}
