#pragma once

// What the open dialog will tell of the model that is open now.

struct diaModelInfo_t;

void diaFillModelDescription(diaModelInfo_t&);  // from its project and the program's settings; not its name, type, date and template
bool diaWriteModelDescriptionFile();            // VorskGirdexModel.xml in its folder
