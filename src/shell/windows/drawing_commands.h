#pragma once

int acmd_close_drawing_editor(const char* unused);  // 0
