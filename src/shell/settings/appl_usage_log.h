#pragma once

void applWriteUsageLine(const char* event);  // into QZ_USAGE_DATA_FILE, when an administrator has named one
