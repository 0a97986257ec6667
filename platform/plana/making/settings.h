#pragma once

// What the settings of drawings and views ask of single marks and sections, and of the parts of sub-assemblies.

#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/selection.h"

namespace drawings {

void takeSettings(drSectionMark_s&, const drSectionSet_s&);  // where the mark has none of its own
bool isOfSubAssembly(const drView_s&, int object);           // of what the view shows, not that itself
bool doBoltsHoldMain(int bolts);                             // the main part of an assembly

std::optional<Vector_c> markedPoint(const drMark_s&, const drView_s&);  // where its leader line ends
void tieMark(drMark_s&, const Vector_c& to);                            // there; the text stays
void tieMark(int id);
void pointToNearestWall(int mark);                                           // of several that were drawn in one go
bool isWritten(const drMark_s&, const drMarkSet_s& usual, const drView_s&);  // the user has put words of his own into it
void followSubjects(const drView_s&);            // marks that say the usual go on doing so, also of a beam that has got a camber
std::set<int> mergeMarks(const drSelection_t&);  // those in one view that say the same; answers those that stand for others now
void placeMerged(const std::set<int>&);          // their leader lines need room that a single mark didn't

void turnView(drView_s&, double aboutX, double aboutY);  // in degrees from how it was made

void forgetGroups(int viewId);                             // they are dimensioned as if for the first time
void dimensionGroupsAnew(int viewId, const drDrawing_s&);  // a new plan, at the scale that it has got on its sheet
// Their chains may need other points between its lines now, but none on those that stand as before.
void followGridInGroups(int viewId, const std::vector<int>& standing);
void leaveToGrid(int set);                                 // a chain that tells no more than the grid: it comes back when it does
std::vector<int> followBases(const drDrawing_s&);          // the large views of anchor plans; answers those that are new or others now
std::optional<std::set<int>> baseViewsOf(int anchorPlan);  // that it has made; none: it was saved before plans remembered them
void forgetMarks(int viewId);                              // and marked, even where the user has deleted a mark
void leaveToGroupingMarks(int viewId);                     // deletes the marks of what the mark of a dimension line tells

std::set<int> numbersIn(const model::store::Value_t& list);
std::string knownWelds(int viewId);  // under which a view remembers the welds that it has marked
// Of all views, marks or welds: these objects get marks as if they were new.
void forget(Note_e, const std::set<int>& objects);
void deleteMarksOf(const std::set<int>& objects, int viewId);  // they get others, if they are to have any
// What other views show and once had marked, and what the user has left there without a mark: no view tells it in their place.
std::set<int> unmarkedElsewhere(Note_e, int viewId, const std::function<bool(int object, const drView_s& other)>& isUnmarked);
void followWelds(const drView_s&);  // its marks; no weld gets its first one

}  // namespace drawings
