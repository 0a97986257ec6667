#pragma once

// One line for each start, exit and opened model, in the file that an administrator names in QZ_USAGE_DATA_FILE; many workstations may
// share it. Date, time, user, version, its date, build, event; commas in the event make further columns.
void applWriteUsageLine(const char* event);
