#pragma once

void grShowSheetTables(const char* parent, int sheet);  // what stands on a sheet of the open layout: templates, key plans, DXF files
