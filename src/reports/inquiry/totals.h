#pragma once

// Inquiries about many objects at once.

#include <map>

#include "reports/inquiry/report_lines.h"

struct io_inquire_totals_t {
    Vector_c moment;          // the sum of weight times place, global
    double momentWeight = 0;  // the weight that went into it
    double weight = 0, netWeight = 0, grossWeight = 0, area = 0;
};
void io_display_center_of_gravity_dialog(const io_inquire_totals_t&);  // marks the centre with a point, which the caller commits

using io_inquire_object_counts_t = std::map<int, int>;  // by type code
io_inquire_object_counts_t io_inquire_count_model_objects();
void io_inquire_add_object_counts(io_inquire_lines_t&, const io_inquire_object_counts_t&);  // grids, planes and the like have no line
int io_count_model_objects();                                                               // the total of the model size

int io_display_inquire_phases_dialog();
void io_display_model_size_dialog();
