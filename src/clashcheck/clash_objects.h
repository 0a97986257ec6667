#pragma once

// What a clash check tests: the objects that the user has selected, with the members of selected components and assemblies.

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "clashcheck/exchange_files.h"
#include "plana/selection.h"

enum clashGroup_e { clashSelected = 0, clashPour = 2 };  // in the engine's rules; a reference model's objects have its identifier

struct clashObjects_s {
    std::map<int, int> engine;  // parts, surface treatments and pours, with their group
    drSelection_t references;   // whole reference models, and pieces of them
    std::vector<int> ours;      // parts, surface treatments, bolts and bars: the program tests these against each other

    bool IsEmpty() const { return engine.empty() && references.empty() && ours.empty(); }
    bool NeedsEngine() const;  // for pours and reference models
};
clashObjects_s expClashCheckCollect();  // a press of Cancel ends it early

// The surface of an object, in metres. False when it has no body.
bool expClashCheckBuildGeometry(GeometryObjectLib::CGeometryContainer&, int id);

// Reference models go to the engine under identifiers of their own: -1, -2 and so on.
using clashReferenceIds_t = std::map<int, std::pair<int, int>>;     // the model object and the piece that such an identifier stands for
std::string expClashCheckUnreadReferences(const drSelection_t&);    // the files of those that can't be tested
std::string expClashCheckOutdatedReferences(const drSelection_t&);  // and of those that are tested as they were before
std::string expClashCheckReferencesOfLines(const drSelection_t&);   // the files of those without a single face
std::string expClashCheckIncompletePieces(const drSelection_t&);    // whose files are faulty
void expClashCheckWriteReferences(ClashCheckInputWriter&, const drSelection_t&, clashReferenceIds_t&, bool betweenReferences,
                                  bool insideReferences);

void expClashCheckWriteInput(ClashCheckInputWriter&, const clashObjects_s&, clashReferenceIds_t&, bool betweenReferences,
                             bool insideReferences);
