#pragma once

// The automatic connection: its settings, which last as long as the process, their dialog, and the run.

#include <cstdint>

struct dia_autoconnection_t {                    // arrays: by framing condition
    int32_t type[6] = {-1, -1, -1, -1, -1, -1};  // -1 by the rule set, -2 no connection, else a component
    int32_t parameters[6] = {1, 1, 1, 1, 1, 1};  // 1 automatic defaults, 0 none
    char ruleSet[81] = {}, defaultsGroup[81] = {};
    int32_t offered[6] = {144, 141, 144, 141, 33, 42};  // the third entry in the menu of the type
};
dia_autoconnection_t& diaAutoConnectionSettings();

int diaAutoConnectionCB();                  // connects the selected parts; how many components it has made
void diaACConnectionPicked(int component);  // the catalog's answer
void diaLoadRulesOfModel();                 // after a model was opened or created
void diaRefreshAutoConnectionMenus();       // the rule sets and groups have changed
