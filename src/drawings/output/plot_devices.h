#pragma once

// The table of the user's plot devices. Empty at the start, loaded with a model.

void prdb_define_tables();
void prdb_create_tables();
bool prdb_clear_table();
