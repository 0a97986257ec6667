#pragma once

void diaInitMacroFolders(int kind);  // of the macro list: 1 modelling, others drawings
