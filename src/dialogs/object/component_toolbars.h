#pragma once

#include <span>
#include <string>

namespace model {
struct CommonObjectEntry_s;
}

struct od_component_entry_s {  // an "icon" line of a component's definition
    int place = 0;             // among the lines of its page
    int column = 0, row = 0;   // negative: it has no button
    int number = 0;            // of the component
    int secondaries = 0;
    int kind = 0;  // 0 connection or detail, 1 macro, 2 macro that is started with "S" in front of its number
    std::string bitmap, tip;
};

// A toolbar of components. The first entry holds only its logo. False: it was not taken.
bool od_register_page(int number, const std::string& name, std::span<od_component_entry_s> entries, bool isNumbered);
void od_set_component_toolbar_count(int count);

int od_create_common_object_toolbar(const char* toolbar, const char* title, std::span<const model::CommonObjectEntry_s> entries);  // 1 made
int od_show_user_component_toolbar(int isVisible);  // the page of the user's own toolbars that was shown last
int od_set_arrow_actions(const char* toolbar);      // its arrow buttons turn the pages
