#pragma once

// What the commands share. For the library's own sources.

#include <functional>

#include "plana/records.h"
#include "plana/selection.h"
#include "plana/state.h"

namespace drawings {

struct Feature_s;

drSelection_t selection();  // of the user

template <class R>
void takeStored(R& record, int kind) {  // the attributes of the dialog; where it stands is the caller's
    if (state().current) callbacks().FillStoredAttributes(record.type, kind, "", record);
}

struct Motion_s {
    std::function<Vector_c(const Vector_c&)> to;  // in the coordinates of the object's view
    bool whole = false;                           // also what is measured or pointed at, not only the texts and lines about it
};
bool transform(model::store::Record_s&, const Motion_s&);  // false: it stays where it is
bool moveObject(int id, const Motion_s&);                  // with what hangs on it
void postChange(int id);                                   // it will be drawn anew

std::vector<Vector_c> pointsOfSet(int set);         // in order; of running dimensions zero first
void takeLinkedAlong(int set);                      // those that are linked with it come to its line
void keepLinkedInLine(const std::set<int>& moved);  // sets whose points have moved, as far out as the farthest of them wants it
bool addPoint(int set, const Feature_s&);           // to a straight chain, which is the user's work from now on

// An angle runs counter-clockwise from its first leg to the second one: as the sheet shows it or, where the program has found the legs, in
// the model. True: in a reflected view these differ, and it runs as the sheet shows it.
bool countsAsSeen(const drDimension_s&);
void swapLegs(drDimension_s&);                           // of an angle; others stay as they are
void keepAngles(int view);                               // after the view has been reflected, or back
void keepMiddle(drView_s& now, const drView_s& before);  // on the sheet: the same

bool circleThrough(const Vector_c& a, const Vector_c& b, const Vector_c& c, Vector_c& centre);  // false: they lie in a line

}  // namespace drawings
