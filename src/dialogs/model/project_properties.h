#pragma once

// The project as its dialog and its files ".prf" hold it.

#include "corpa/records/service_records.h"

bool diaLoadProjectAttributes(const char* set);
int diaSaveProjectAttributes(const char* set);
void diaGetProjectProperties(db_project_c_tag&);  // for models that have none yet
