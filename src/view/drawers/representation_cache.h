#pragma once

void drEnsureRepresentationCache();   // which colour and visibility each object has
bool drForgetRepresentation(int id);  // how an object is shown is asked again; false: it wasn't known
int drResetRepresentationCache();
