#include "base/tools/tool_strlist.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "base/tools/tool_dstring.h"
#include "base/tools/tool_memory.h"
#include "base/tools/tool_scan.h"

namespace {

// Arrays have room for 10 items, later for 10 more each time the count gets to 9, 19, 29 …
template <class Item>
bool makeRoom(Item*& items, int count) {
    if (items && count != 0 && count % 10 != 9) return true;
    const size_t size = items ? static_cast<size_t>(count) + 11 : 10;
    const auto grown = static_cast<Item*>(tool_realloc(items, size * sizeof(Item)));
    if (grown) items = grown;
    return grown != nullptr;
}

void sortTexts(tool_strlist_t* list, int (*compare)(const char*, const char*)) {
    if (list) std::stable_sort(list->items, list->items + list->count, [&](const char* a, const char* b) { return compare(a, b) < 0; });
}

}  // namespace

int tool_strlist_add(tool_strlist_t* list, const char* text) {
    if (!list || !text) return 0;
    char* const copy = makeRoom(list->items, list->count) ? tool_strdup(text) : nullptr;
    if (!copy) return list->count = 0;
    list->items[list->count++] = copy;
    return 1;
}

int tool_strlist_free(tool_strlist_t* list) {
    if (!list) return 0;
    for (int i = 0; i < list->count; ++i) tool_free_string(&list->items[i]);
    tool_free(list->items);
    *list = {};
    return 1;
}

int tool_strlist_append(tool_strlist_t* to, const tool_strlist_t* from) {
    if (!to || !from) return 0;
    const int count = from->count;  // a list may be added to itself
    for (int i = 0; i < count; ++i)
        if (!tool_strlist_add(to, from->items[i])) return 0;
    return 1;
}

int tool_strlist_contains(const tool_strlist_t* list, const char* text) { return text && tool_strlist_index(list, text) >= 0; }

int tool_strlist_index(const tool_strlist_t* list, const char* text) {
    for (int i = 0; list && i < list->count; ++i)
        if (tool_strcmp(list->items[i], text) == 0) return i;
    return -1;
}

void tool_strlist_qsort(tool_strlist_t* list) { sortTexts(list, tool_strcmp); }
void tool_list_qsort(tool_strlist_t* list) { sortTexts(list, tool_strcmp_natural); }

int tool_strlist_remove_contained(tool_strlist_t* list, const char* text) {
    if (!list) return 0;
    char** const end = list->items + list->count;
    char** const kept = std::stable_partition(list->items, end, [&](const char* item) { return !tool_strstr(text, item); });
    std::for_each(kept, end, [](char*& item) { tool_free_string(&item); });
    list->count = static_cast<int>(kept - list->items);
    return 1;
}

int tool_strlist_remove_contained_all(tool_strlist_t* list, const tool_strlist_t* texts) {
    if (!list || !texts) return 0;
    const std::vector<std::string> copies(texts->items, texts->items + texts->count);  // the lists may be the same
    for (const std::string& text : copies) tool_strlist_remove_contained(list, text.c_str());
    return 1;
}

bool tool_strlist_from_tokens(const char* text, const char* delimiters, tool_strlist_t* list) {
    tool_strlist_t tokens;
    const bool ran = list && tool_foreach_token(text, delimiters, tool_strlist_add_token, &tokens);
    tool_strlist_free(list);
    if (list) *list = tokens;
    return ran;
}

int tool_strlist_add_token(const char* token, void* list) { return tool_strlist_add(static_cast<tool_strlist_t*>(list), token); }

// With identifiers ----------------------------------------------------------------------------------------------------------------------

int tool_idstrlist_add(tool_idstrlist_t* list, int id, const char* text) {
    if (!list || !text) return 0;
    char* const copy = makeRoom(list->ids, list->count) && makeRoom(list->strings, list->count) ? tool_strdup(text) : nullptr;
    if (!copy) return list->count = 0;
    list->ids[list->count] = id;
    list->strings[list->count++] = copy;
    return 1;
}

int tool_idstrlist_free(tool_idstrlist_t* list) {
    if (!list) return 0;
    for (int i = 0; i < list->count; ++i) tool_free_string(&list->strings[i]);
    tool_free(list->ids);
    tool_free(list->strings);
    *list = {};
    return 1;
}

int tool_idstrlist_append(tool_idstrlist_t* to, const tool_idstrlist_t* from) {
    if (!to || !from) return 0;
    const int count = from->count;
    for (int i = 0; i < count; ++i)
        if (!tool_idstrlist_add(to, from->ids[i], from->strings[i])) return 0;
    return 1;
}

int tool_idstrlist_contains(const tool_idstrlist_t* list, int id, const char* text, int mode) {
    for (int i = 0; list && text && i < list->count; ++i) {
        const bool isId = mode == 2 || list->ids[i] == id, isText = mode == 1 || tool_strcmp(list->strings[i], text) == 0;
        if (isId && isText) return 1;
    }
    return 0;
}

int tool_idstrlist_sort(tool_idstrlist_t* list, int mode) {
    if (!list) return 0;
    std::vector<std::pair<int, char*>> entries;
    for (int i = 0; i < list->count; ++i) entries.emplace_back(list->ids[i], list->strings[i]);
    std::ranges::stable_sort(entries, [mode](const auto& a, const auto& b) {
        if (mode != 2 && mode != 3 && a.first != b.first)
            return mode == 1 || mode == 4 || mode == 5 ? a.first > b.first : a.first < b.first;
        if (mode < 2 || mode > 5) return false;
        const int order = tool_strcmp_natural(a.second, b.second);
        return mode == 2 || mode == 4 ? order < 0 : order > 0;
    });
    for (int i = 0; i < list->count; ++i) std::tie(list->ids[i], list->strings[i]) = entries[static_cast<size_t>(i)];
    return 1;
}
