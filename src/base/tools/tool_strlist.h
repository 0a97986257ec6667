#pragma once

// Lists of heap texts in records that cross an interface. New code uses std::vector<std::string>.

struct tool_strlist_t {
    int count = 0;
    char** items = nullptr;
};

int tool_strlist_add(tool_strlist_t*, const char* text);  // a copy; 1 when added
int tool_strlist_free(tool_strlist_t*);
int tool_strlist_append(tool_strlist_t* to, const tool_strlist_t* from);
int tool_strlist_contains(const tool_strlist_t*, const char* text);
int tool_strlist_index(const tool_strlist_t*, const char* text);       // -1 when absent
void tool_strlist_qsort(tool_strlist_t*);                              // by bytes
void tool_list_qsort(tool_strlist_t*);                                 // in natural order
int tool_strlist_remove_contained(tool_strlist_t*, const char* text);  // the items that occur somewhere in the text
int tool_strlist_remove_contained_all(tool_strlist_t*, const tool_strlist_t* texts);
bool tool_strlist_from_tokens(const char* text, const char* delimiters, tool_strlist_t*);  // in place of what it held
int tool_strlist_add_token(const char* token, void* list);                                 // for tool_foreach_token

struct tool_idstrlist_t {  // (ids[i], strings[i])
    int count = 0;
    int* ids = nullptr;
    char** strings = nullptr;
};

int tool_idstrlist_add(tool_idstrlist_t*, int id, const char* text);
int tool_idstrlist_free(tool_idstrlist_t*);
int tool_idstrlist_append(tool_idstrlist_t* to, const tool_idstrlist_t* from);
int tool_idstrlist_contains(const tool_idstrlist_t*, int id, const char* text, int mode);  // mode 1: this id, 2: this text, else both
// 1 id descending, 2 text ascending, 3 text descending, 4 and 5 id descending and equal ids by text ascending or descending, else id
// ascending. Texts in natural order.
int tool_idstrlist_sort(tool_idstrlist_t*, int mode);
