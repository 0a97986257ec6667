#pragma once

#include "corpa/records/service_records.h"

// The model calls this for each changed row of the view table, whoever changed it; it keeps what is shown in step with the rows.
// Mode 0 undo, 1 redo, 2 an ordinary change. Event 1 inserted (only `now`), 2 changed, 3 deleted (only `old`). 0.
int applViewTableTrigger(const applView_t* old, const applView_t* now, int mode, int event);
