#pragma once

// The project as its dialog and its files ".prf" hold it.

#include "corpa/records/service_records.h"

struct gr_resource_t;

struct dia_project_dialog_t {
    char text[11][82] = {"1", "VORSK OY", " ", " ", " ", " ",
                         " ", " ",        " ", " ", " "};  // number, name, builder, object, address, designer …
    char description[80] = " ";
    double number[3] = {4, 0, 0};
    int32_t more_enable = 0;  // Modify also writes the user-defined attributes
};
gr_resource_t diaProjectDialogLayout();

void diaConvertProjectRecord(const dia_project_dialog_t&, db_project_c_tag&);  // which keeps its identity
void diaGetProjectProperties(db_project_c_tag&);                               // for models that have none yet
int diaCopyProjectDialogRecord(dia_project_dialog_t&);                         // all but more_enable; 1
void diaModifyProjectProperties();                                             // the model gets the dialog's record

bool diaLoadProjectAttributes(const char* set);  // whether there was such a file
int diaSaveProjectAttributes(const char* set);   // 1 when saved, and without a name
