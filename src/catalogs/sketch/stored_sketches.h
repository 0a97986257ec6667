#pragma once

// Sketches that are stored as profiles of the open model.

#include <string>
#include <vector>

class coSketch_c;

bool edobSaveSketchToCatalog();  // the edited one, under its name. Asks before it replaces another; false: nothing was stored
std::vector<std::string> edobGetDimensionsInNames(const std::string& profile);  // "ANG120*10": of the stored one, in this order
void edobNoteStoredDimensions(const std::string& profile);  // of the edited sketch, which is as it is stored; "": it isn't
bool edobCheckSketchPolygon(const coSketch_c&);
void edobShowIllegalCrossSectionMessage(const char* message);
bool edobConfirmReplaceCrossSection(const std::string& name);
bool edobDeleteCrossSectionSketch(const std::string& name);  // also when there is none; false: the model refuses
