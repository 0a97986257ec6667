// Verbs that fill in dialogs and press their buttons.

#include "base/messages/own_work.h"
#include "fenestra/objects.h"
#include "shell/script/verbs.h"

namespace {

applProblem_t push(applScriptLine_s& line) {
    std::string callback;
    if (const int frame = dao_findobject(1, "frame", line.words[1].c_str(), 3))
        dao_getattributes(dao_findobject(frame, "pushbutton", line.words[2].c_str(), 3), {{"CALLBACK", &callback}});
    msgOwnWork_c work(callback);
    return applRunKitOperation(line);
}

}  // namespace

const applScriptVerbs_t applDialogVerbs{
    {"set", "DIALOG FIELD VALUE", "a text, a number, an item of a list, or 1 and 0 for a check box", applRunKitOperation},
    {"push", "DIALOG BUTTON", "a button", push},
    {"tab", "DIALOG TAB", "brings a tab to the front", applRunKitOperation},
    {"select", "DIALOG LIST [ROW…]", "rows of a list or table, from 1", applRunKitOperation},
    {"activate", "DIALOG LIST ROW", "a double click on a row", applRunKitOperation},
    {"cell", "DIALOG TABLE ROW COLUMN TEXT", "edits a cell", applRunKitOperation},
    {"header", "DIALOG TABLE COLUMN", "a click on the head of a column", applRunKitOperation},
    {"tree", "DIALOG TREE HOW PATH [TEXT]", "select, open, shut, check, uncheck or edit the row A/B/C", applRunKitOperation},
    {"close", "FRAME", "the close box of a dialog or window", applRunKitOperation},
};
