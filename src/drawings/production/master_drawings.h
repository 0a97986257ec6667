#pragma once

int gr_add_to_master_drawing_catalog();  // the selected drawing
int gr_open_master_drawing_catalog();
