#pragma once

int glExportSolidDump(const char* parameter);  // solids as texts: …_all, others the selected ones. 0
