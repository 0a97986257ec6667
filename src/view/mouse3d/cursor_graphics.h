#pragma once

bool glRefreshDimensionCursors();  // after the picks of the running command have changed
