#pragma once

// Who hears that the user has edited a field with a check box, which is on now: dialog and check box.

using diaFieldEnabled_t = void (*)(const char* dialog, const char* checkBox);
diaFieldEnabled_t& diaFieldEnabledListener();  // null: nobody
