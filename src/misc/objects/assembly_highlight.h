#pragma once

// Shows in the model views what an assembly or a cast unit consists of: its main object and each kind of member in a colour of its own.

#include <optional>

#include "corpa/records/object.h"

int asmHighlightAssembly(int object);                 // the one that it is or belongs to; 1
bool asmHighlightAssembliesOf(const Ids_t& objects);  // in place of what was highlighted, unless they have none; true
bool asmHighlightAssemblyMembers(int assembly);       // with those of its sub-assemblies; whether there were any
int asmHighlightMemberList(const Ids_t& members);     // the first is the main object; how many were highlighted
std::optional<int> asmHighlightColourOf(int member);  // not for the main object; none: such members aren't highlighted

Ids_t asmAssembliesOf(const Ids_t& objects);  // each once, as they come up; an assembly stands for itself
