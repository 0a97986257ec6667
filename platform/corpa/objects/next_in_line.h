#pragma once

// A chord, rafter or column is spliced. Where that splice has moved past a member, the next one in the line carries it.

namespace model::objects {

bool AreInLine(int bar, int other);
bool GoOverToNext(int component);  // from a main part that doesn't reach there any more. It runs next
void TakeOverBeside(int splice);   // which has been made again: one of its parts may reach what the other one has left

}  // namespace model::objects
