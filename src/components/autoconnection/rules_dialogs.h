#pragma once

// The dialogs of automatic connections and defaults show their rules again, when they are open: the units may have changed.
void diaRefreshAutoConnectionRules();
void diaRefreshAutoDefaultRules();
