#pragma once

// A user may divide a plate or beam that a component has made. The component knows nothing of pieces: before it runs again they become
// whole, and what the user has set on them stays on the whole.

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model::objects {

// What the next run must know of a component's object: which one of its type it is, where its identifier doesn't tell, and of which part it
// is a piece.
constexpr const char* runAttribute = "__InRun";
void MarkPieces(int one, int other);              // the second one was part of the first
void FollowFrame(const store::Record_s& before);  // of a component that has another frame, while its objects lie where they were
geoTransformation_t FrameOf(int component);
geoTransformation_t TakeFormerFrame(int component);  // in which its objects were made; true once
void ForgetFrames();                                 // of a model that is gone
void JoinPieces(int component);

Ids_t ChildrenInOrder(int component);  // as it makes them
Ids_t InOrder(const Ids_t& objects);   // those with a place stand there, the others stay behind each other
void KeepOrder(const Ids_t& line);     // of objects of one type, for the next run
void SetPlaceInRun(int id, int place);
int WholeOf(int piece);  // the same for all pieces of a part; 0: it is none
void SetFather(int id, int father);

}  // namespace model::objects
