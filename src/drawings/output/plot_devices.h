#pragma once

// The table of the user's plot devices. Empty at the start, loaded with a model.

void prdb_define_tables();
void prdb_create_tables();
bool prdb_clear_table();
int prdb_load_db();  // the table of the open model, from QZ_DRIVER; 0: there is none
