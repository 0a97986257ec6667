#pragma once

// To which place of an object its mark points. For the sources of this folder.

#include <optional>
#include <vector>

#include "plana/making/features.h"
#include "plana/making/room.h"
#include "plana/records.h"

namespace drawings {

// pieces.cpp
bool isInFrame(const Vector_c& p, const drView_s&);
std::optional<Vector_c> middleOfPiece(int part, const drView_s&);                           // none: all of it is
Vector_c middleOfLongestLeg(int part, const drView_s&, const std::vector<Vector_c>& line);  // as it is seen
std::optional<Vector_c> cornerOfFooting(int object, const drView_s&, const Vector_c& middle);
std::optional<Vector_c> besideWhatIsSeen(int part, const drView_s&, const Vector_c& at);  // none: it is there

// marked_point.cpp
std::vector<Vector_c> holesThere(int bolts, const drView_s&);  // in the parts that the view of an object shows

// points_on_bars.cpp
Vector_c onBars(int bars, const drView_s&, const Vector_c& near);  // on the nearest long edge of those that are drawn
Vector_c nearBorder(const std::vector<Feature_s>& features, bool hasCorners, double along, const Vector_c& middle, double inside);
Vector_c placeOfBars(int bars, const drView_s&, Vector_c low, Vector_c high);

// leader_lines.cpp
Along_e placeAlong(const drMark_s&);

}  // namespace drawings
