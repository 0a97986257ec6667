#pragma once

// Plates and short bars that a user has welded or bolted to members himself go with the faces at which they end: a haunch with the end of
// its rafter, which the connection cuts shorter at a larger column; a console with the flange of its column; stiffeners get as long as
// there is room between flanges.

#include "corpa/store/journal.h"

namespace model::objects {

void NoteFaces(const store::Change_s&);  // of a member, before it got another section or place
void NoteEndFaces(int connection);       // of the members that it cuts, before it runs
void KeepPiecesOf(int member);           // where they are, whatever was noted of it
void ForgetFaces();
bool HasNotedFaces();
void FollowFaces();  // when all connections have run

}  // namespace model::objects
