#pragma once

struct db_object_s;

// Shows the report of an object and highlights what belongs to it. sub: the piece that was picked, or 0. Always 1.
int io_display_inquire_object_dialog(const db_object_s*, int sub);
