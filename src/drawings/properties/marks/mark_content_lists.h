#pragma once

// What a mark says, as its dialog shows it: a list of the elements that it can say and a list of those that it does. A mark may say
// different things of different objects; then the dialog shows one of up to seven contents at a time and keeps the others here.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/marks/mark_contents.h"

// Where the fields of a mark's dialog are: in a window of its own, or in a panel of the properties of views, which puts a place before
// their names: "vpm.gr_mark_elements". While one of these lives, its fields are the current ones.
class grMarkFields_c {
public:
    explicit grMarkFields_c(const char* dialog, const char* field = nullptr);  // as a callback tells them, or "vpm_dial"
    ~grMarkFields_c();
    grMarkFields_c(const grMarkFields_c&) = delete;
    grMarkFields_c& operator=(const grMarkFields_c&) = delete;
    explicit operator bool() const { return isShown; }
    const gr_attr_dialog_t& Row() const { return row; }  // its working set is what the fields show
    const char* Window() const { return window.c_str(); }

private:
    gr_attr_dialog_t row{};
    std::string window, placeBefore;
    bool isShown = false;
    std::optional<diaCurrentDialogScope_c> scope;
};
const char* gr_mark_field(const char* name);  // as it is called where the current fields are

struct gr_mark_content_t {  // a row of both lists. The kit takes it as it is in memory
    char text[256];         // as the list shows it; of texts and symbols what they are
    int32_t type;           // grMarkElement_e and others
    char value[80];         // property, attribute or template
    int32_t pair_id, frame_type;
    char font_name[80];
    int32_t colour;
    double height;
    int32_t font_changed;
    char merge[12][80];  // drMarkElement_s::Merge_s, in order
    int32_t pullout[36];
    int32_t unit, precision, format;
};
gr_mark_content_t gr_mark_row(const drMarkElement_s&, const char* dialog);
drMarkElement_s gr_mark_element(const gr_mark_content_t&);
void gr_mark_refresh_element_text(gr_mark_content_t&, const char* dialog);

// Lists, of the current dialog
bool gr_mark_content_fill_list(const char* dialog, const char* list, const std::string& content);  // false: it can't be read
std::optional<std::string> gr_mark_content_list_to_text(const char* list);  // nothing: too long to be kept, or no list
std::vector<gr_mark_content_t> gr_mark_read_list_rows(const char* list);
void gr_mark_insert_row(const char* dialog, const char* list, int position, const gr_mark_content_t&);  // 0: at the end
int gr_mark_new_row_id(const char* dialog);

// The dialog
void gr_mark_show_content(const char* dialog);  // of its set, with what it can say
struct grMarkLists_s {
    const char *elements, *content;
};
bool gr_mark_shows_merged_tab(int kind);
grMarkLists_s gr_mark_lists(int kind);
int gr_mark_current_table(const char* dialog);
bool gr_mark_is_content_dialog(const char* dialog);
void gr_mark_change_table(const char* dialog);                    // shows the content that its menu names
void gr_mark_content_to_set(const gr_attr_dialog_t&);             // what the dialog shows and keeps, into its working set
gr_mark_font_at_t gr_mark_default_font(const gr_attr_dialog_t&);  // as its fields say
gr_mark_frame_at_t gr_mark_default_frame(const gr_attr_dialog_t&);
gr_mark_unit_at_t gr_mark_default_unit(const gr_attr_dialog_t&);
bool gr_mark_any_mesh_selected();
bool gr_mark_is_content_list(std::string_view field);
void gr_mark_set_content_popup(const char* dialog, const char* list);  // the menu that fits its selected row
int gr_mark_finish_prompt(const char* promptDialog);                   // which asks what an element shall say. 0: the element has got it
