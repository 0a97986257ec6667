#pragma once

// What is asked after objects were created, copied or moved: do they stand where similar ones stood already, and does the current view show
// them?

#include <span>

#include "corpa/records/service_records.h"

enum cmdPlacing_e { CMD_COPYING = 0, CMD_MOVING = 1, CMD_CREATING = 2 };
enum cmdDuplicates_e { CMD_KEEP_DUPLICATES = 1, CMD_DELETE_DUPLICATES = 2, CMD_CANCEL_PLACING = 3 };

// How many duplicates there were. With `answer` the user decides what becomes of them, and it is done; ask before the undo step is closed.
int cmdCheckDuplicates(std::span<const int> objects, int placing, int* answer);

// The new component. 0 when the user doesn't want it: its parts stand where the same ones stood already, as after a wrong pick.
int cmdKeepUnlessDouble(int component);

int cmdGetPlacementFlags(std::span<const int> objects);            // 1 something lies outside the work area, 2 outside the view depth
void cmdCheckPlacement(std::span<const int> objects, int& flags);  // adds to them
bool cmdIsInViewDepth(int object, const applView_t&);
void cmdAskExpandForObjects(std::span<const int> objects, int flags);  // and enlarges the view
void cmdAskToShowAll(std::span<const int> objects);                    // that others have placed: only the work area may have to grow
void cmdExpandWorkAreaAndViewDepth(std::span<const int> objects, int flags);

void cmdCheckCopiedObjects(int placing, std::span<const int> objects);  // both questions
