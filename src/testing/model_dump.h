#pragma once

// Dumps of the model as text files, to be compared with those of another run. They name no times and no addresses, and list objects by
// where they are. Kinds: see the table in the source; "objectpos_v4" and "solids_v4" tell most.

#include <string>

// base.tfr, for environments base.tfl, in the current folder. 0: an unknown kind, or the file can't be written
int qztWriteModelDump(const char* kind, const char* base);

std::string qztComponentNumberList(int type);  // of all components outside others: "144,11"
int qztCountNotNumberedObjects();              // parts, assemblies and bars
