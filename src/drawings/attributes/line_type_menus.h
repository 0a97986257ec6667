#pragma once

// The menus of line types in a displayed dialog, which are those whose names end in "linetype" or "line_type", however written: those that
// are built in, and those of the environment's line-type file.

void FillLineTypeOptionMenus(int dialogObject);   // and those of arrows, where the environment has its own
void TranslateArrowTypeFields(int dialogObject);  // once their values are shown
