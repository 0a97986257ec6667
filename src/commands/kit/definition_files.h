#pragma once

// Description files that are read for other libraries, and where the kits' own messages go meanwhile.

bool kit_read_ail_file(const char* path);                       // false: the user has been told, and the log tells why
int kit_string_definition_check(int object, const char* name);  // for das_readail: texts that exist stay

using kitDisplayHandler_t = int (*)(const char* text);
int kit_set_display_handler(kitDisplayHandler_t);  // 1
kitDisplayHandler_t kit_get_display_handler();
