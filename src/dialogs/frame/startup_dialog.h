#pragma once

// What greets the user after the login: the ways to a model, and to the help.

int diaShowStartupDialog();  // unless the user has switched it off; Shift switches it on again. 0
