#pragma once

// A chord, rafter or column is spliced. Where that splice has moved past a member, the next one in the line carries it.

struct db_joint_c_tag;

namespace model::objects {

bool AreInLine(int bar, int other);
// From a main part that doesn't reach there any more, or from a chord whose splice its carrier has passed. It runs next
bool GoOverToNext(int component);
void TakeOverBeside(int splice);  // which has been made again: one of its parts may reach what the other one has left

// Two beams may meet on the head of a column, which is bolted to both. Its plate keeps clear of that of a third one, at its side. Those
// that rise from the head of a tube share that, too.
void NoteHead(int connection);               // before it is built
void RunHeadsBeside(const db_joint_c_tag&);  // which were built before the beams of that connection came or went

}  // namespace model::objects
