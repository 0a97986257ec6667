#pragma once

// What the user has selected in the model, for commands that work on it.

#include <initializer_list>

#include "corpa/records/object.h"

Ids_t mopGetSelectedObjects(std::initializer_list<int> types = {});  // in their order; of these selection types, none: all of the model

// Each once, for lists and files of parts: a component stands for what it has made, an assembly for its members, a drawn part for its own.
Ids_t mopGetSelectedContent();
Ids_t mopGetSelectedShown();          // the same, also of what an editor works on
Ids_t mopGetSelectedAssembliesToo();  // the same, but assemblies stay as they are

// The same, for what lists, draws or sends out whole assemblies. Round a frame, the connections of its ties are selected too: their plates
// don't stand for ties whose main part isn't. Only where nothing else is selected do they.
Ids_t mopGetSelectedForAssemblies();

// Each once, with what a component has made in its place, for whatever asks about parts, bolts or welds. Assemblies stay as they are.
// The selection filter lets components pass, but not for the sake of parts that it refuses.
Ids_t mopOpenComponents(const Ids_t& objects);

// For what concerns a few parts or assemblies: components count only where nothing else is selected.
Ids_t mopGetSelectedForNumbers(bool assemblies);

Ids_t mopGetSelectedForFrame();  // for structural analysis: of components and assemblies the parts, but for plates, which only connect
