#pragma once

// Why a view does not show objects: its filter, the object representation, or the user has hidden them, which lasts until it is drawn anew
// as a whole. The session log gets the three counts after each such drawing of a 3-D view and whenever objects are hidden or shown again.

#include <span>
#include <utility>

bool drVisibilityStatusIsEnabled();

using drObjectPiece_t = std::pair<int, int>;                                        // object, piece
bool drVisibilityStatusObjectsHidden(int world, std::span<const drObjectPiece_t>);  // true. What is hidden twice counts twice
bool drVisibilityStatusObjectShown(int world, int id, int sub);                     // or gone. True
bool drVisibilityStatusIsHidden(int world, int id, int piece = 0);                  // by the user; 0: as a whole
void drVisibilityStatusSetShadow(int world, int id, bool on);                       // see glShowAsShadow
bool drVisibilityStatusIsShadow(int world, int id);
void drVisibilityStatusForget(int id);  // no view hides it any longer
void drVisibilityStatusAskFor(int id);  // nor does its filter leave it out

// With a filter a view goes on leaving out what it refuses, when objects change. firstNew: the first identifier that was free when the view
// was drawn as a whole; 0: it has no filter. What is new since then is seen where it is made, and so is what somebody has asked for.
void drVisibilityStatusSetFiltered(int world, int firstNew);
void drVisibilityStatusBrought(int first, int end);  // by an import: new objects up to `end` for which the filters hold, too
bool drVisibilityStatusIsFiltered(int world);
bool drVisibilityStatusIsNew(int world, int id);
bool drVisibilityStatusWasAskedFor(int world, int id);

void drVisibilityStatusClear(int world);  // it is drawn anew, with all that was hidden
void drVisibilityStatusClearAll();
void drVisibilityStatusSetFilteredCount(int world, int count);
void drVisibilityStatusAddHiddenByRepresentationCount(int world, int count);
void drVisibilityStatusSetTemporarilyHiddenCount(int world, int count);
bool drVisibilityStatusLog(int world);  // false: nothing was counted
