#include "dialogs/dialog_kit_helpers.h"

#include "base/tools/tool_dstring.h"
#include "commands/kit/fenestra_interface.h"

const char* diaGetLabelText(const char* labelKey) { return kit_das_getstring(labelKey); }

const char* diaGetProductName() { return "Vorsk Girdex"; }

bool diaSetTextLabelBitmap(const char* dialog, const char* textLabel, const char* bitmap) {
    const int frame = kit_dao_findobject(1, "frame", dialog, 3);
    const int label = frame ? kit_dao_findobject(frame, "textlabel", textLabel, 3) : 0;
    return label && dao_setattributes(label, {{"BITMAP", bitmap}}) == FNK_ERROR_OK;
}

char* diaSaveCurrentDialog() { return tool_strdup(kit_dad_getcurrentdialog()); }

bool diaRestoreCurrentDialog(char** name) {
    if (!name || !*name) return false;
    const bool isCurrent = kit_dad_setcurrentdialog(*name) == FNK_ERROR_OK;
    tool_free_string(name);
    return isCurrent;
}

bool diaGetFieldValues() { return kit_dad_getfieldvalues() == FNK_ERROR_OK; }
bool diaSetFieldValues() { return kit_dad_setfieldvalues() == FNK_ERROR_OK; }

bool diaGetMainFrameSize(int* width, int* height) { return kit_daf_getframesize("main_frame", width, height) == FNK_ERROR_OK; }
