#pragma once

#include <span>

namespace model {
struct CommonObjectEntry_s;
}

int od_create_common_object_toolbar(const char* toolbar, const char* title, std::span<const model::CommonObjectEntry_s> entries);  // 1 made
int od_show_user_component_toolbar(int isVisible);  // the page of the user's own toolbars that was shown last
int od_set_arrow_actions(const char* toolbar);      // its arrow buttons turn the pages
