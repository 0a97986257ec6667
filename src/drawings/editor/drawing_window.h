#pragma once

int gr_close_drawing(const char* action);  // "save", "no", "do_not_save"; "cancel" keeps it open and answers 0
