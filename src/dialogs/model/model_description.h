#pragma once

// What the open dialog will tell of the model that is open now.

struct diaModelInfo_t;

void diaFillModelDescription(diaModelInfo_t&);  // from its project and the program's settings; not its name, type, date and template
// VorskGirdexModel.xml in its folder. A template stays one where it is; its copy in a new folder is a model.
bool diaWriteModelDescriptionFile(bool isNewFolder = false);
