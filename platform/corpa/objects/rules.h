#pragma once

// What belongs together. Records that come in get what a new object needs; records that go take along what has no meaning without
// them. Everything is global, and only EraseUnlessHeld asks whether an object is locked.

#include <functional>
#include <memory>

#include "corpa/records/component.h"
#include "corpa/records/object.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"

namespace model::objects {

void UseRules();  // these are the rules of the record interface
void Install();   // the library's objects take over: rules of the record interface, what follows changes, bodies. Further calls do nothing

// New objects: phase, label and father of the moment. The identifier, 0 refused.
int Insert(store::Record_s&);
int InsertPoint(const Vector_c&, int kind);
// Parts also get an assembly, and where they have none, their definition points.
int InsertPart(db_part_s&, const Vector_c& a, const Vector_c& b);

// A beam lies in the model as it does under its dead load, which takes its camber out. Those that were cambered before this was so stay
// bent: whatever stands at them was fitted to them as they are.
constexpr const char* LiesStraight = "__lies_straight";
bool IsBentByCamber(const db_part_s&);

// The record with references to one object pointing at another; the second stores it.
std::shared_ptr<store::Record_s> Redirected(const store::Record_s&, int from, int to);
void Redirect(int user, int from, int to);  // memberships follow
void HandOver(int from, int to);            // all that hangs on the one
// A part becomes added material or a cut of another one, or a part again. Its identifier changes, its GUID and what hangs on it stay.
int ChangeMaterialKind(int id, int type, int part);

// Copies, also of what another model has.
// Before references leave the lists of a record: what it holds about each of them beside the list.
void EraseBesideReferences(store::Record_s&, const std::function<bool(int)>& isGone);
store::Attributes_t AttributesOfCopy(const store::Object_s& original);
void IsPieceOf(int made, int original);  // a new object that was part of another one: its attributes, phase, component and cast unit
void FreeSecondaries(int assembly);      // without their main part they stand for themselves, with what is still joined to them

void PlaceComponent(db_component_fields_s&);       // sets the frame from its inputs
Vector_c OwnOffset(const db_component_fields_s&);  // what the user has set for one detail or seam, on the section of its part
// Attribute of a definition: how far its up direction had turned it about x from where it would stand by itself, in radians.
constexpr const char* definitionTurn = "__turn";

// A changed part, bolt group or weld: memberships that depend on it follow.
bool Update(const store::Record_s&);
bool PlacePoint(int point, const Vector_c& at);  // false: there is no such point

bool Erase(int id);            // with all that hangs on it; false unknown
bool EraseUnlessHeld(int id);  // false also when something of it is locked, or shapes what is

// Assemblies
int NewAssembly(int part, int kind, const db_series_s&);  // around a part that has none
void JoinAssembly(int object, int assembly);              // out of its own; one that is left empty goes
Ids_t MembersOf(int assembly);                            // without sub-assemblies
Ids_t JoinedBy(const store::Record_s& connector);         // the parts that a weld or bolt holds in one assembly
bool Joins(int connector);                                // does it hold any?
void FollowHost(int object);                              // a bar or treatment, into that of its part; others stay
void LeaveAssembly(int part);                             // into a new one of its own
void ConnectAssemblies(int main, const Ids_t& others);    // what a shop weld or bolt does
void JoinNew(const Ids_t& connectors, const std::function<bool(int part)>& isNew);  // what was there takes in what is new
void Resettle(const store::Record_s& old);  // a part, weld or bolt that its component has built anew, or no longer has
void DropEmptyAssembly(int assembly);
bool ArePiecesOfOne(int part, int other);  // in two numbered assemblies, of which one has come loose from the other, or both from a third

}  // namespace model::objects
