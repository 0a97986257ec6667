#pragma once

// Which objects the user has hidden in a view.

bool drVisibilityStatusActive();
void drVisibilityStatusDrop(int view, int id, int sub);  // the object is gone
