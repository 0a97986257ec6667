#pragma once

int asc_create_ascii_output();  // the selected parts, into model.asc
int asc_read_ascii_output();    // import.asc
