#pragma once

// The toolbars of components are pages, of which one is shown at a time. Answers are 1 when the kit has done it.

#include <span>
#include <string>

#include "dialogs/object/connections/toolbar_buttons.h"

namespace model {
struct CommonObjectEntry_s;
}

// A page of a definition file. The first entry holds only its logo. One that is not numbered gets no toolbar. False: it has no components.
bool od_register_page(int number, const std::string& name, std::span<od_component_entry_s> entries, bool isNumbered);
int od_create_component_toolbar_page(int page, std::span<od_component_entry_s> entries, bool create, bool fill);  // the toolbar, or 0
void od_set_component_toolbar_count(int count);

int od_get_current_component_toolbar();   // from 1; remembered between sessions
int od_show_current_component_toolbar();  // or else the first
int od_hide_current_component_toolbar();
int od_switch_component_toolbar(int from, int to);  // which takes its place
int od_step_component_toolbar_cb(int delta);        // round. 0

// --- Pages that the user has put together

bool od_is_component_toolbar_title(const std::string& title);
bool od_is_component_toolbar_page(const std::string& toolbar, const std::string& title);
int od_show_user_component_toolbar(int isVisible);  // the one that was shown last
int od_set_arrow_actions(const char* toolbar);      // its arrow buttons turn the pages

int od_create_common_object_toolbar(const char* toolbar, const char* title, std::span<const model::CommonObjectEntry_s> entries);

bool od_bitmap_exists(const std::string& name);    // in the current resource library or the program's own
bool od_bitmap_loadable(const std::string& name);  // whatever its ending
