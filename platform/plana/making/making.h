#pragma once

// How a drawing is made: views of an object, what they show, dimensions, marks, places on the sheet. For the library's own sources.

#include <string>
#include <vector>

#include "plana/making/room.h"
#include "plana/records.h"

namespace drawings {

// Objects that a drawing of this kind shows: the part, or the members of the assembly with their bolts, welds and bars. The main one first.
std::vector<int> objectsOf(int kind, int object);
drCoordinateSystem_s mainSystem(int object, const drViews_s&);
drCoordinateSystem_s systemOfView(const drCoordinateSystem_s& front, int viewType);  // GrViewType_e

drPart_s partIn(const drView_s&, int object, bool neighbour = false);  // with the settings of its view
void takeSettings(drView_s&, const drDrawing_s&);                      // where the view has none of its own
void takeSettings(drPart_s&, const drView_s&);

// Into the current drawing. Answer the new views.
std::vector<int> makeObjectViews(const drDrawing_s&, int object, const std::vector<int>& objects);
int addView(drView_s&, const std::vector<int>& objects);   // with its parts; answers its identifier
void shorten(drView_s&, const std::vector<int>& objects);  // leaves out lengths in which nothing happens
void fitBox(drView_s&, const std::vector<int>& objects);

void dimensionView(int viewId, const drDrawing_s&);
void addGrids(int viewId, const drDrawing_s&);
void markView(int viewId);
// Tied to a part of the drawing, at the nearest free place. 0: it has nothing to say.
int addMark(const drView_s&, int partId, const drMarkSet_s&, int kind, std::vector<Rect_s>& taken);
std::optional<Vector_c> markedPoint(int object, const drView_s&);  // where its leader line ends
int markKindOf(int modelKind);                                     // drMark_s::kind; -1: it gets no marks
const drMarkSet_s& markSetFor(const drView_s&, const drPart_s&);

// Places on the sheet
void arrangeViews(const drDrawing_s&, bool resize);     // all that may move; `resize`: the size of the sheet and the scale, too
std::vector<Rect_s> takenIn(int view, int except = 0);  // by marks, texts and dimensions, on paper of the view
bool placeFreely(int id, std::vector<Rect_s>& taken);   // moves a mark or text to the nearest free place; false: it stays

void placeLine(const drDimensionSet_s&);  // after its points have moved
int straightSet(int view, std::vector<Vector_c> points, const Vector_c& direction, double distance, const drDimension_s& pattern);
drDimension_s patternOf(const drDimensionSettings_s&);

}  // namespace drawings
