#pragma once

// Modify and Get in the properties of views: the selected views of the open drawing.

#include <string_view>

class grclaView_c;
struct gr_attr_dialog_t;
struct gr_view_at_t;

int gr_view_modify_selected(const gr_attr_dialog_t&);                // what is ticked, in one step to undo. How many have changed
bool gr_view_modify_view(grclaView_c&, const gr_view_at_t& edited);  // true: something differed, and the view is stored
int gr_view_fill_dialog(const char* dialog, int view);               // 1 done. With 0 from the first selected view

// Into a set as something has it go the values of the edited one whose check box is on; sets inside it have their own.
void gr_merge_enabled(std::string_view layout, const void* edited, void* merged);
// The other way round, before a set that was read from one of several is given to all: values in which the others differ lose their check
// box. False: one differs that has none.
bool gr_untick_where_different(std::string_view layout, void* set, const void* other);
// Values in which the set differs from another one get the check box that they have in a third. True: there are such values.
bool gr_tick_where_different(std::string_view layout, void* set, const void* other, const void* ticked);
// Values in which the set is as it was before become those of another one: all, or only where another value with the same check box
// differs.
enum gr_unchanged_e { gr_all_unchanged, gr_only_beside_changed };
void gr_take_unchanged(std::string_view layout, void* set, const void* before, const void* its, gr_unchanged_e = gr_all_unchanged);
// Once values in the set have changed, others lose the check box that was already on before, unless the user has ticked more. True: there
// are such.
bool gr_untick_given_before(std::string_view layout, void* set, const void* before);
template <class Set>
void gr_merge_enabled(const Set& edited, Set& merged) {
    gr_merge_enabled(Set::layout_name, &edited, &merged);
}
