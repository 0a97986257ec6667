#pragma once

// Follows every change of the model, for what is worked out from objects: solids, boxes, components.

#include <cstdint>

#include "corpa/records/object.h"

namespace model::objects {

void FollowChanges();  // from now on; once

// Another number after each change of the object itself or of the list of what shapes it (cuts, bolts, definition points).
uint64_t GeometryStamp(int id);
uint64_t GeometryRevision();  // raised when one of those numbers changes that somebody has asked for: also the solids are as they were

Ids_t ItemsOf(int shape);  // parts, and cuts, that have this one of the library

constexpr const char* TrussAttribute = "__truss";   // of a component: its webs were parts of one when they were joined, and remain so
constexpr int32_t WebsInTruss = 1, WebsAtLegs = 2;  // its values: the latter lie beside a leg of their chord

// Components whose inputs change run again when the outermost ChangeBracket closes, those first whose objects others use.
void OpenBracket();
void CloseBracket();
void Settle();  // does it now: the next step begins with a whole model, though the user sees one change
void MarkForRun(int component);
void MarkFailed(const Ids_t& components);  // those of them that have: what they lacked may be there by now
void RunAgain(int component);              // once, when all others have run: beside it may have stood what was still to follow
void DropRun(int component);               // it has just run, or is gone
bool IsToRun(int component);
void MarkNeighbours(int component);     // its parts' other connections may have room again
void MarkBeside(int component);         // which is there again: gussets keep clear of its beam
void NoteBracesBeside(int component);   // they run when all others have: gussets keep clear of the beam that it joins
void MarkWhereCut(int component);       // others on its parts, which were worked out on these as they were cut before it ran
void MarkBesideInTruss(int component);  // the members are cut along each other where they meet, though each is joined to the chord alone
bool FollowsInputs(int component);      // it runs, and not because its own values have changed
void MarkUsers(int input);              // components that it is an input of
bool SameBody(const store::Record_s&, const store::Record_s&);  // but for names, numbers and other administration

class Postponed_c {  // while it lives, brackets close without a run: the next one that closes after it does it
public:
    Postponed_c();
    ~Postponed_c();
    Postponed_c(const Postponed_c&) = delete;
    Postponed_c& operator=(const Postponed_c&) = delete;
};

// While it lives, only cuts, bars and the like follow when a step is settled. Components run afterwards: some of their parts are at their
// place already, others come there step by step.
class RunLater_c {
public:
    RunLater_c();
    ~RunLater_c();
    RunLater_c(const RunLater_c&) = delete;
    RunLater_c& operator=(const RunLater_c&) = delete;
};

class Quiet_c {  // while it lives, changes mark no component: their maker knows better
public:
    Quiet_c();
    ~Quiet_c();
    Quiet_c(const Quiet_c&) = delete;
    Quiet_c& operator=(const Quiet_c&) = delete;
};

}  // namespace model::objects
