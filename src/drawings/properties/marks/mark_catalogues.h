#pragma once

// The elements that the dialogs of marks offer, and how they are named. Element types are those of dialogs (mark_contents.h).

#include <span>
#include <string>
#include <vector>

class DString_c;

enum grMarkElement_e {
    MARK_TEXT = 1,
    MARK_LINE_FEED,
    MARK_SYMBOL,
    MARK_FRAME_START = 5,
    MARK_FRAME_END,
    MARK_USER_ATTRIBUTE = 16,
    MARK_NAME = 25,
    MARK_BACK_SPACE = 46,
    MARK_BLOCK_PREFIX = 53,
    MARK_BLOCK_SEPARATOR,
    MARK_SINGLE_CONTENT,
    MARK_GROUP_DISTANCES,
    MARK_PULLOUT = 60,
    MARK_NOT_ADDABLE = 78,
    MARK_TEMPLATE = 89,
    MARK_SPACE
};

// Which marks a dialog is for, told by its description. 0: it edits no content.
enum grMarkDialog_e {
    MARK_OF_BOLTS = 4,
    MARK_OF_PARTS = 5,
    MARK_OF_CONNECTIONS = 6,
    MARKS_OF_NEIGHBOUR_REBARS = 12,
    MARKS_OF_REBARS = 17,
    MARK_OF_REBAR = 18,
    MERGED_MARK = 25,
    MARK_NOTE = 29,
    GROUPING_OF_ASSEMBLIES = 30,
    GROUPING_OF_CAST_UNITS = 32,
    MARK_OF_DIMENSION = 33,
    MARK_OF_VIEW = 34
};
int gr_mark_kind_of_set(const char* definition);
bool gr_mark_single_content_kind(int kind);
bool gr_mark_merged_content_kind(int kind);   // they also say how merged marks are put together
bool gr_mark_grouping_kind(int kind);         // of dimensions
int gr_mark_view_family(const char* dialog);  // 1 detail marks, 2 their views, 3 section marks, 4 their views, 5 views; 0 others

struct grMarkOffer_s {
    int type = 0;
    const char *label = "", *property = "";
};
using grMarkCatalogue_t = std::vector<grMarkOffer_s>;
const grMarkCatalogue_t* gr_mark_catalogue_of(int kind, const char* dialog, int table, bool isMesh);  // null: it offers nothing
const grMarkCatalogue_t& gr_mark_merge_catalogue();

bool gr_mark_property_label(DString_c* to, int type, const char* dialog);  // appends it. False: the type has none
std::string gr_mark_element_label(int type, const std::string& name, const std::string& text, const char* dialog);  // in lists
std::string GetMarkElementPropertyName(int type);
const char* gr_mark_element_property(int type);  // as contents name it; "": the type alone says what it is
