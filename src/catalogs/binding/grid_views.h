#pragma once

#include "corpa/model/views.h"

int dia_create_grid_views(int direction, int grid, const model::GridViewRequest_s&);  // 'x', 'y' or 'z'; 1 when all were made
