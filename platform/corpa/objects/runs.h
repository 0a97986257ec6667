#pragma once

// A component that runs again builds its objects anew. So that bolts, drawings, numbers and attributes keep holding on to them, a new
// object takes the identifier of the old one in its place: the first part that of the first part, and so on.

#include "corpa/records/object.h"

namespace model::objects {

int RunningComponent();  // 0 none
void BeginRun(int component);
void EndRun(int component);
bool IsRunning(int component);  // also around the current one
int PhaseOfNew();               // the current one. What a component makes belongs to its phase, unless it has made another one current
void SetPhase(int object, int phase);
// What it has welded or bolted to an assembly in the workshop leaves with that one. To be called before DropRest, which gives back what
// the user had chosen.
void KeepInPhaseOfAssemblies(int component);

int TakeOver(int type);    // identifier of an object that was set aside, to be filled by the next insertion; 0 none
bool GiveBack(int id);     // deleted by the run that has made it anew: the next one of its type takes it over. False: it was none of those
bool IsTakenOver(int id);  // true once: the row waits for its new content
int AssemblyBefore(int part);                              // where a part was that is being built anew; 0 of others
std::shared_ptr<const store::Record_s> BeforeRun(int id);  // what is being built anew, as it was; null for others

void SetAside(int component);  // empties its objects and keeps them apart
bool IsAside(int id);
// After a run that made more or fewer objects than the one before: who should have taken whose place, for each type that it went wrong
// with. 0 stands for a new one. The run is to be taken back and repeated with this order.
std::vector<Ids_t> BetterOrder(int component);
void PutInOrder(int component, const std::vector<Ids_t>&);
void DropRest(int component);   // after a run that succeeded: those without a successor go
void ForgetRun(int component);  // after one that failed: the journal has put all back

}  // namespace model::objects
