#pragma once

// Tells the macro library which macros to list: those for modelling (kind 1) or for drawings, of the site and of the user.
void diaInitMacroFolders(int kind);
