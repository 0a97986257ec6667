#pragma once

struct db_macro_c_tag;

int jts_execute_macro(db_macro_c_tag& component);  // the same for components without connection values
