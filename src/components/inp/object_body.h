#pragma once

// The statements of an object block, which describe the current dialog object.

#include <vector>

#include "components/inp/dialog_frame.h"
#include "dialogs/object/connections/component_toolbars.h"

// From behind the opening brace. Tabs and welds go into the state, icons to those of the page. False also when the file ends in it.
bool read_object(InpDialogState_s&, std::vector<od_component_entry_s>& icons, bool& weldingFailed);

// From behind "tab_page(". With a name alone it defines a common tab, which tab pages of that name take their fields from.
bool read_tab_page_block(InpDialogState_s&, int& partLines);

std::string inp_without_bmp_ending(const std::string& picture);
