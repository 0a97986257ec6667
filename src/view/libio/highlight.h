#pragma once

// Pointing the user at objects of the model without selecting them. It lasts until the next command begins. Unknown objects are passed
// over. Answers are 1 when done.

#include <span>

enum ioHighlightColour_e { IO_SUBJECT = 1, IO_MAIN_PART = 2, IO_SECONDARY_PART = 6 };

int io_get_highlight_type(int id);         // its selection type
int io_highlight_object(int id, bool on);  // these two: 0 for an unknown one
int io_highlight_object_part(int id, int sub, bool on);
int io_highlight_object_list(std::span<const int> ids, bool on);
int io_highlight_object_list_in_colour(std::span<const int> ids, bool on, int colour);
int io_highlight_objects(std::span<const int> ids, bool on, int colour);  // they keep the colour when they are drawn anew
int io_redraw_highlighted();                                              // takes all highlights away; the selection stays marked

int io_highlight_component_objects(int component, bool keep);  // what it has made, at any depth. keep: what is highlighted already
int io_highlight_bolt_parts(int bolts, bool on);

// Each in place of what it showed last time.
int io_highlight_part_welds(int part);  // with their main parts
void io_show_part_weldings(int part);   // with all the parts that they join

// In all model views, also in those that don't show such objects.
int io_display_joint(int component);       // its symbol
int io_show_joint_content(int component);  // what it has made
int io_display_objects(std::span<const int> ids);
