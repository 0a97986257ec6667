#pragma once

int sel_chamfer_handle_mode();  // what parts show of their chamfers: 1 the chamfers, 2 handles, 3 both (QZ_DRAW_CHAMFERS_HANDLES)
