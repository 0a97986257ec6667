#pragma once

// The commands of the drawing editor that menus and toolbars start are bound here by their names; this one others call, too.

int acmd_close_drawing_editor(const char* unused);  // 0
