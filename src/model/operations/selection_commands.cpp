#include "model/operations/selection_commands.h"

#include "view/selection/selection_table.h"

int e3SelectAll() { return selt_select_all_selectable(); }
