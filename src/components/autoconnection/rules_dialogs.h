#pragma once

// The dialogs in which a rule gets its name and its conditions: one for automatic connections, one for automatic defaults.

int diaShowAutoJointRules(int kind, int row);  // of the kind's setup dialog; 1 shown
void diaCloseAutoJointRules(int kind);

// They show their values again, when they are open: the units may have changed.
void diaRefreshAutoConnectionRules();
void diaRefreshAutoDefaultRules();
