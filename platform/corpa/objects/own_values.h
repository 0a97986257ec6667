#pragma once

// What a user changes on the parts, bolts and welds of a component stays when that builds them anew: a hole, a grade, an offset, how bolts
// are arranged. A value that the component itself gives otherwise by now is the component's again, and so is where an object lies, but for
// the way that the user has moved it (own_places.h).

#include <set>
#include <string>

#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model::objects {

void NoteOwnValues(const store::Record_s& before, const store::Record_s& now);  // of a user's change
void KeepOwnValues(const store::Record_s& before);                              // on the object that has taken its place
void KeepJoining(store::Record_s& made);  // whether a weld or bolt that is about to take a place joins assemblies: before it does so
// Of plates that the user has made thicker or thinner: "1 10 15 " is the second part of the component, which had made it 10 mm thick. It is
// to make them so, as what rests against them has to end at their faces.
std::string OwnThicknesses(int component);
bool TakeLostValues();           // whether some could not be kept since it was last asked
void ForgetLoss(int component);  // which it has told: the user has changed something there again
void ForgetOwnValues(int id);
bool HasOwnValues(int component);  // on what it has made, or has deleted of it

constexpr const char* ownValueNote = "__made_";               // and the field's name: what the component had given it
constexpr const char* ownPlaceNote = "__made_moved";          // how far: own_places.h
std::set<std::string> OwnFields(const store::Attributes_t*);  // that a user has changed: "size", "seams.0.size", "distX"

}  // namespace model::objects
