#pragma once

// The settings of model views (rows of the view table), and how their changes reach what is shown. Answers are 1 when done, 0 when not.

#include "corpa/records/service_records.h"

int wrld_get_view_record(int world, applView_t& record);
int wrld_modify_view(const applView_t& record);                 // applies a changed record to the open view
int wrld_rotate_view(int world, double aboutZ, double aboutX);  // degrees
int wrld_cycle_projection(int world);                           // plane, rotated, and back
