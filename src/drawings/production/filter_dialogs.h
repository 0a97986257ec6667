#pragma once

int gratShowSelectionFilterDialog();    // 0
void CloseDrawingObjectGroupDialogs();  // those of all filters
