#pragma once

#include <functional>

#include "corpa/records/object.h"

namespace model::objects {

// A part that was moved away leaves the plates and bolts of its connection behind. Where another connection is built in their place, they
// go: no end is held by two.
void EraseLeftBehindAt(int connection);

// A part that was moved away and has got a new connection elsewhere needs the old one no more.
void EraseReplacedBy(int connection);

// Between the same two parts: those that never could be made, and a mere weld where there are plates and bolts now.
void EraseOthersBetween(int connection);

// Of those that never could be made the ones whose parts are joined by now, or no longer meet and are held otherwise.
void EraseSettled(const Ids_t& connections, const std::function<bool(int, int)>& doMeet);

// A purlin that reaches over one bay only, and is held at both of its ends, needs the connections no more that held it in the next one.
void EraseOutOfReachOf(int part);

// Where all parts of a connection that can't be made have gone the same way, as with their axis of a grid, what it has left goes along. Of
// one that was moved away before it has let go: only those count that it still holds. `gone`: what had done so before it ran.
void TakeLeftBehindAlong(int connection, const Ids_t& gone);
Ids_t GoneWithParts(int connection);  // as cuts do with a whole part, but not with an end of one

// The program that computes a component is not installed here: nobody knows whether its pieces still fit, so they all stay.
void NoteMissingMaker();
bool TakeMissingMaker();  // whether one was missing since it was last asked

bool AreApart(int part, int other, double reach = 5);  // nothing of this reach could hold them together
bool AreFarApart(int part, int other, double reach);   // as they are cut: nor a gusset, not even one of this reach

}  // namespace model::objects
