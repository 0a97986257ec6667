#pragma once

bool dglClearExtremaBoxes();  // those around what was pointed at, in the current view. True
