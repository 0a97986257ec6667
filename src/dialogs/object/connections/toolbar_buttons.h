#pragma once

// Toolbars, actions and buttons that start components. A toolbar of 0 means: only the actions, which menus and the catalog use too.

#include <span>
#include <string>

#include "fenestra/objects.h"

struct od_component_entry_s {  // an "icon" line of a component's definition
    int place = 0;             // among the lines of its page
    int column = 0, row = 0;   // negative: it has no button
    int number = 0;            // of the component
    int secondaries = 0;
    int kind = 0;  // 0 connection or detail, 1 macro, 2 macro that is started with "S" in front of its number
    std::string bitmap, tip;
    std::string command{}, parameter{};  // only of common objects
};

std::string od_component_label(const od_component_entry_s&);  // "Joint 101", the name of its action
std::string od_component_command(const od_component_entry_s&);
std::string od_component_parameter(const od_component_entry_s&);
std::string od_page_group_name(const std::string& text, int number);  // number 0: none
std::string od_large_bitmap_name(const std::string& bitmap);
std::string od_joint_toolbar_title(int page);

struct od_button_s {
    enum Kind_e { Command, Callback, Function };
    std::string name, action{}, actionGroup{}, functionGroup{};  // without an action the button does it by itself
    Kind_e kind = Command;
    da_value target;
    std::string parameter, bitmap, tip;
};
int od_create_action_button(int toolbar, const od_button_s&);  // the tool button, or 0. An action that exists is used as it is

// The toolbar, hidden; 0 when none was made.
int od_create_toolbar(const char* frame, const char* name, const char* title, const char* side, int row);
int od_create_joint_toolbar(const char* frame, const char* name,
                            const char* title);  // with the standard buttons; their actions in any case

// The entries are sorted.
void od_add_standard_joint_buttons(int toolbar);
int od_add_component_buttons(int page, int toolbar, std::span<od_component_entry_s>);  // the first is the page's logo. How many others
bool od_add_common_object_buttons(int toolbar, std::span<od_component_entry_s>);
