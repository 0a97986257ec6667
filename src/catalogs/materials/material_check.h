#pragma once

// A field of the current dialog that names a material, or an alias of one: it gets the name that the catalog has, and its toggle is
// switched on. 0 then; 8, with a message, when the catalog has no such material.
int diaCheckMaterialField(const char* dialog, const char* field, const char* toggle);
