#pragma once

#include <span>

int io_highlight_objects(std::span<const int> ids, bool on, int colour);  // 1 what the command is about, 2 a main part, 6 secondary parts
int io_highlight_object(int id, bool on);                                 // 0 for an unknown one
int io_redraw_highlighted();                                              // takes all highlights away; the selection stays marked
int io_display_joint(int component);                                      // its symbol
int io_show_joint_content(int component);                                 // what it has made
int io_highlight_bolt_parts(int bolts, bool on);
