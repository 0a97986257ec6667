#pragma once

// After a change in which solids failed or lost a cut, the status line says which (the session log has all). The first time, and only when
// QZ_ENABLE_SOLID_ERROR_DIALOG wants it, a dialog lists them too: then the answer is 1.
int diaShowSolidErrorNotice(int count);

void diaWatchForPartsCutAway();  // from now on the status line names parts of which a change leaves nothing
