#pragma once

void gr_view_remove_style(int id);  // what the properties dialog keeps for a view that is about to be deleted
