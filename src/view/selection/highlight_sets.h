#pragma once

// Objects that are highlighted while a command picks.
void sel_highlight_picker_object(int id, int sub, int type);
int sel_unhighlight_picker_set();      // all of them; how many there were
bool sel_register_picker_highlight();  // picks light up; true
