#pragma once

// The records of the drawing dialogs, as far as their attribute files have to know them.

#include <span>
#include <string>

#include "base/attributes/attribute_resources.h"

std::span<const gr_resource_t> grDrawingRecordLayouts();
int PrepareDialogRecordForLoad(const char* dialog, void* record);  // what a file may leave out is reset

// Old settings have a switch for each view where today's have rows that name view attribute files.
bool DrawingViewsNeedConversion(const std::string& rows);              // no row but that of the 3-D view names one
void UpdateViewRowsFromOldSettings(const char* dialog, void* record);  // a gr_dv_at_t
