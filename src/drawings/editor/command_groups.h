#pragma once

// Which commands can be used at the moment: it follows from how many objects of each kind are selected.

enum grCounterChange_e {  // of the many kinds of changes those that others report
    GR_WINDOW_SHOWN = 32,
    GR_WINDOW_DELETED = 33,
    GR_EDITOR_OPENED = 36,
    GR_EDITOR_CLOSED = 37,
};
int gr_set_counter(int kind, int value);  // 1
int gr_get_counter(int counter);

void gr_update_command_dependence(int pickType, int id, int sub, int isSelected);  // one change of the selection
void gr_update_command_groups_for_selection(const char* dialog);                   // that has just been filled
void gr_count_drawing_views();                                                     // of the open drawing, when they have changed
void gr_dimension_links_have_changed();                                            // those between selected dimension lines
void gr_init_command_groups();                                                     // decides it for all commands
void gr_counters_reset();
void gr_counters_check_reset();  // nothing is selected any more

int gr_group_enabled(const char* group);  // 1 also for a name that no group has
int gr_group_value(const char* group);
