#pragma once

bool gratIsDetailBoundaryRectangle();   // of new detail marks; otherwise it is a circle
bool detail_dial_clear_label_fields();  // what names the last selected detail shall not name the next one
