#pragma once

// Commands on assemblies. They ask before welds or bolts are deleted, commit their changes and highlight the result.
// Object -1 stands for the selection. Answers are 1 when done, 0 when not.

#include "corpa/records/object.h"

int cmdAddToAssembly(int object, int target);   // how many were added
int cmdMakeIntoAssembly(const Ids_t& objects);  // some parts of one assembly: a sub-assembly. None: the selected ones
int cmdRemoveFromAssembly(int object);
int cmdExplodeAssembly(int object);
int cmdExplodeSubassembly(int object);  // these two take the first of the selection
int cmdChangeMainObject(int object);

bool ConfirmIncompatibleParts(int kind);  // a model::AssemblyKind_e; others: false, without a question

struct asmAddition_s {
    int count = 0;
    bool hasMultiAssemblyComponent = false;  // its assemblies came in as sub-assemblies
};
asmAddition_s asmAddObjects(int target, const Ids_t& objects);  // asks when parts don't fit the target; doesn't commit
