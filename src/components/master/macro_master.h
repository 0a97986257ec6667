#pragma once

// Runs a macro, a component without connection values: through its plug-in, its custom definition, an exchange format or its application.

struct db_macro_c_tag;

int jts_execute_macro(db_macro_c_tag&);  // makes its objects; 0 or less: it could not
int jts_build_macro(db_macro_c_tag&);    // the same for the model library, which keeps what a failed import has read
int jts_run_standard_macro(db_macro_c_tag&);
int jts_run_custom_macro(db_macro_c_tag&);
