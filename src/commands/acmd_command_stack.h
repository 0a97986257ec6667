#pragma once

// The commands that run: one may start another while it waits for a pick, such as a zoom. The innermost is the top one.
// The dialog kit starts and ends them by acmd_create_context and acmd_delete_context.

#include <span>
#include <string>
#include <vector>

#include "commands/acmd_context.h"
#include "dialogs/frame/numeric_snap.h"

struct acmd_input_state_t {           // what a command waits for, as its description says
    std::vector<std::string> events;  // "CLICK1": a pick in a 3-D view
    std::vector<int> cursorTypes, cursorEvents;
    std::string parameter;  // "SCROLL_PAN_ONLY", "PICK_REFERENCE_POINT", "PICK_FREE_POSITION", "CURSOR_BY_COMMAND" or object types
    std::string subcommandParameter;
};

struct acmd_stack_frame_t {
    std::string command;
    acmd_context_t* context;
    dia_snap_numeric_values_t numericSnap;  // of the command below
    acmd_input_state_t state;
};

int acmd_get_context_depth();
const acmd_stack_frame_t* acmd_stack_get_top();  // null when no command runs
const char* acmd_stack_get_command_name();       // "" when none runs
const char* acmd_stack_get_input_parameter();    // null when none runs
bool acmd_stack_set_input_state(acmd_input_state_t);

void acmd_stack_push(const char* command, acmd_context_t&);
void acmd_stack_pop();

void acmd_note_started_action();  // of a menu or tool button: "Repeat last command" takes up its callback, as it does commands

// The picks of the top command, to which later ones snap. Indexes from 0; negative ones count from the end.
bool acmd_stack_add_pick(const Vector_c& point, int id);
int acmd_stack_pick_count();
bool acmd_stack_get_pick(int index, Vector_c& point);
int acmd_stack_get_pick_id(int index);           // -1: no such pick
bool acmd_stack_get_last_pick(Vector_c& point);  // without one, the last of an earlier command
bool acmd_stack_clear_last_pick_id();
bool acmd_stack_remove_last_pick();
void acmd_set_last_pick_point(const Vector_c& point);
void acmd_forget_last_pick_point();

void acmd_stack_add_polygon_point(const Vector_c& point);

// The rubber band of the top command, and the cursors of all.
std::span<const Vector_c> acmd_stack_get_cursor_points();
void acmd_stack_clear_cursor_state();
void acmd_stack_erase_cursors();
