/*
 * Keeps one name in static memory; a pointer that was handed out holds until the next set.
 */
#include "dialogs/object/current_user_joint.h"

#include <string>
#include <string_view>

static std::string current;

const char* dia_get_current_user_joint_name() { return current.c_str(); }
int dia_set_current_user_joint_name(const char* name) {
    if (name) current = std::string_view(name).substr(0, 81);
    return 1;
}
