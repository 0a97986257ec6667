#pragma once

#include "dialogs/attributes/attribute_files.h"

bool adPartShowStoredValues(const char* kind);  // the analysis properties of new parts of the kind
void adPartRefreshLoadGroups();                 // in the open dialogs: the model's load groups have changed
void adPartFollowActiveModel();                 // in the open dialogs: another analysis model is active, or one is gone

// Attribute sets of the analysis part dialogs, which edit a copy of their record and keep design values in a file of their own
int diaAnalysisPartSyncFromRecord(const char* dialog);
int diaAnalysisPartSyncFromDialog(const char* dialog);
void diaAnalysisPartRefreshDialog(const dia_attr_dialog_t&);
