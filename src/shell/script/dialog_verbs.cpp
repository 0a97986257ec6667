// Verbs that fill in dialogs and press their buttons.

#include "shell/script/verbs.h"

const applScriptVerbs_t applDialogVerbs{
    {"set", "DIALOG FIELD VALUE", "a text, a number, an item of a list, or 1 and 0 for a check box", applRunKitOperation},
    {"push", "DIALOG BUTTON", "a button", applRunKitOperation},
    {"tab", "DIALOG TAB", "brings a tab to the front", applRunKitOperation},
    {"select", "DIALOG LIST [ROW…]", "rows of a list or table: numbers from 1, or their texts", applRunKitOperation},
    {"activate", "DIALOG LIST ROW", "a double click on a row; with 0 Enter in a text field", applRunKitOperation},
    {"cell", "DIALOG TABLE ROW COLUMN TEXT", "edits a cell", applRunKitOperation},
    {"header", "DIALOG TABLE COLUMN", "a click on the head of a column", applRunKitOperation},
    {"tree", "DIALOG TREE HOW PATH [TEXT]", "select, activate, open, shut, check, uncheck or edit the row A/B/C", applRunKitOperation},
    {"close", "FRAME", "the close box of a dialog or window", applRunKitOperation},
};
