#pragma once

// Which dialog is for which objects of a drawing, and how its set and such an object exchange values. For the sources of this folder.

#include <span>
#include <string_view>

class drObject_c;
struct drGrid_s;
struct drGridLine_s;
struct gr_grid_at_t;

struct grObjectKind_s {
    std::string_view dialog;
    bool (*isOne)(drObject_c&);
    void (*read)(void* set, const drObject_c&);
    void (*write)(const void* set, drObject_c&);                 // what is ticked. The caller stores the object
    void (*writeBelow)(const void* set, drObject_c&) = nullptr;  // of the dialog below it, for its place or a link
};

std::span<const grObjectKind_s> gr_label_kinds();    // notes, section marks, grids and their lines
std::span<const grObjectKind_s> gr_foreign_kinds();  // text files, drawings of other programs, links

bool gr_grid_set_to_record(const gr_grid_at_t&, drGrid_s&);  // what is ticked
bool gr_grid_set_to_record(const gr_grid_at_t&, drGridLine_s&);
void gr_follow_grid(drGridLine_s&, const drGrid_s&);  // each line of a grid is drawn by its own values
