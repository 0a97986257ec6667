#pragma once

int gr_add_to_master_drawing_catalog();  // the selected drawing
