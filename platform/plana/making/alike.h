#pragma once

// Things that are alike by what the settings compare: they are dimensioned in a line of their own, whose end says what they are. For the
// library's own sources.

#include <map>
#include <set>
#include <string>
#include <vector>

#include "plana/records.h"

namespace drawings {

enum AlikeKind_e { ALIKE_NONE, ALIKE_PARTS, ALIKE_BOLTS, ALIKE_COMPONENTS, ALIKE_CUTS };

struct Alike_s {
    int kind = ALIKE_NONE;
    std::string what;  // the values that all of them have
    int item = 0;      // the object itself, or the component that made it
    bool IsWith(const Alike_s& other) const { return kind == other.kind && what == other.what; }
};
// Of parts or bolts those that have enough others like them
std::map<int, Alike_s> findAlike(const drPartDimensioning_s&, const std::vector<int>& objects, int world);
bool areCutsAlike(const drPartDimensioning_s&, int count);  // by what can be compared they always are

struct AlikeSet_s {  // what a set of dimensions measures, as the set keeps it
    int kind = ALIKE_NONE, count = 0;
    std::vector<int> items;  // model objects; of cuts their part
    std::string content;     // what was compared
    bool IsOfSame(const AlikeSet_s& other) const { return kind == other.kind && count == other.count && items == other.items; }
};
AlikeSet_s readAlike(int set);  // kind ALIKE_NONE: the set is of all sorts
void writeAlike(int set, const AlikeSet_s&);
void markAlike(int set, AlikeSet_s, const drPartDimensioning_s&);  // and gives it the switches of the settings
std::string groupingMark(const drDimensionSet_s&);                 // "3 x P/2"; also of a set that a user has given it
std::set<int> toldByGroupingMarks();                               // model objects; in the current drawing

class LeftOut_c {  // what a dimension tells nothing of: the parts that pass the filter in its properties, and bolts of these alone
public:
    explicit LeftOut_c(const drDimension_s&);
    bool operator()(int object) const;

private:
    std::string rules;
    bool isOn = false;
};

}  // namespace drawings
