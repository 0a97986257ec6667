#pragma once

// Commands on assemblies. They complete their changes. Object -1 stands for the selection.

#include "corpa/records/object.h"

void cmdAddToAssembly(int object, int target);
void cmdMakeIntoAssembly(const Ids_t& objects);  // a sub-assembly; none: the selected ones
void cmdRemoveFromAssembly(int object);
void cmdExplodeAssembly(int object);
void cmdExplodeSubassembly(int object);
void cmdChangeMainObject(int object);
void cmdInquireAssembly(int object);
