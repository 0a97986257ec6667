#pragma once

#include "geometry/plain.h"

int wrld_invalidate_view_record_cache();              // of the view record that the drawers read; 1
int wrld_set_work_plane(const geoTransformation_t&);  // 1
int wrld_reload_load_limits();                        // from which size on loads are shown: asks the model again. 1
void wrld_close_model_state();                        // what views, dialogs and catalogs keep of the open model
