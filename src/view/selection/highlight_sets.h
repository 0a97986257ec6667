#pragma once

// Objects that are highlighted without being selected: groups that a command shows in a colour, single ones, and those that a command has
// picked. An object looks normal again when neither a set nor the selection holds it. Emptying a set answers how many it held.

void sel_highlight_group_object(int id, int sub, int type, int colour);
void sel_unhighlight_group_object(int id, int sub, int type);
int sel_unhighlight_group();

void sel_highlight_single_object(int id, int sub, int type);
void sel_unhighlight_single_object(int id, int sub, int type);
int sel_unhighlight_singles();

void sel_highlight_picker_object(int id, int sub, int type);  // without handles
void sel_unhighlight_picker_object(int id, int sub, int type);
int sel_unhighlight_picker_set();
bool sel_register_picker_highlight();  // picks light up; true

bool sel_is_highlighted(int id, int sub);               // selected, single or in the group
void sel_restore_highlight(int id);                     // after it was drawn anew: if anything holds it
void sel_release_highlight(int id, int sub, int type);  // one holder has let go
void sel_forget_highlights();                           // without drawing
