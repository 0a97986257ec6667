#pragma once

// The records of the reinforcement commands. Points are in the coordinate system that is current at the call.

#include "component_client/record.h"

namespace component {

// Blocks that several records hold, each made from the offset at which it begins

template <class T>
struct ListField_s {
    Int_t count;
    Field_s<T> items;
    int capacity;
};

struct ucmdRebarCommon_t {
    Text_t name, catalogName, prefix, size, grade;
    Int_t start, group;  // negative: not given
    constexpr ucmdRebarCommon_t(size_t at)
        : name{at, 41},
          catalogName{at + 41, 41},
          prefix{at + 82, 21},
          size{at + 108, 21},
          grade{at + 129, 162},
          start{at + 104},
          group{at + 292} {}
};

struct ucmdRebarHook_t {
    Int_t shape;  // 0 none, 1 to 3 the standard ones of 90, 135 and 180 degrees, 4 custom
    Double_t angle, radius, length;
    constexpr ucmdRebarHook_t(size_t at) : shape{at}, angle{at + 8}, radius{at + 16}, length{at + 24} {}
};

struct ucmdRebarOffsets_t {
    ListField_s<double> onPlane;
    Double_t fromPlane, start, end;
    Int_t startType, endType;  // 1 a cover, 2 the length of the leg
    constexpr ucmdRebarOffsets_t(size_t at)
        : onPlane{{at}, {at + 8}, 99}, fromPlane{at + 800}, start{at + 816}, end{at + 832}, startType{at + 808}, endType{at + 824} {}
};

struct ucmdRebarPolygons_t {  // all have equally many points
    static constexpr int MostPoints = 100;
    Int_t count, pointCount;
    Point_t points;
    int capacity;
    constexpr ListField_s<Vector_c> operator[](size_t i) const { return {pointCount, points[i * MostPoints], MostPoints}; }
};

// Records

template <size_t N>
struct RebarRecord_s : Record_s<N> {
    static constexpr Int_t id{0}, father{4};
};

struct ucmdSingleRebar_t : RebarRecord_s<4416> {
    static constexpr ucmdRebarCommon_t common{8};
    static constexpr ucmdRebarHook_t startHook{304}, endHook{336};
    static constexpr ListField_s<Vector_c> polygon{{368}, {376}, 100};
    static constexpr ListField_s<double> radii{{2776}, {2784}, 99};
    static constexpr ucmdRebarOffsets_t offsets{3576};
};

struct ucmdRebarGroup_t : RebarRecord_s<30096> {
    static constexpr Int_t barCount{8}, mode{308}, curved{428}, spiral{25244};  // mode: leave out 2 the first bar, 3 the last, 4 both
    static constexpr Int_t spacingType{25240};  // 0 by the number of spacings, 1 list, 2 bar count, 3 target
    static constexpr ucmdRebarCommon_t common{12};
    static constexpr Point_t start{312}, end{336};
    static constexpr ucmdRebarHook_t startHook{360}, endHook{392};
    static constexpr ucmdRebarPolygons_t polygons{{424}, {432}, {440}, 10};
    static constexpr ListField_s<double> radii{{24440}, {24448}, 99}, spacings{{25248}, {25256}, 500};
    static constexpr ucmdRebarOffsets_t offsets{29256};
};

struct ucmdRebarMesh_t : RebarRecord_s<12528> {
    static constexpr ucmdRebarCommon_t common{8};
    static constexpr ListField_s<Vector_c> polygon{{304}, {312}, 100};
    static constexpr ListField_s<double> radii{{2712}, {2720}, 99};
    static constexpr Int_t spacingTypes[2] = {{3512}, {7520}};  // longitudinal, cross
    static constexpr ListField_s<double> spacings[2] = {{{3516}, {3520}, 500}, {{7524}, {7528}, 500}};
    static constexpr Point_t start{11528}, end{11552};
    static constexpr Double_t longitudinalLeft{11576}, crossLeft{11584}, longitudinalRight{11592}, crossRight{11600};
    static constexpr Int_t type{11608}, crossBarLocation{12520}, cutByFatherCuts{12524};  // type 0 polygon, 1 rectangle, 2 bent
    static constexpr ucmdRebarOffsets_t offsets{11616};
    static constexpr ucmdRebarHook_t startHook{12456}, endHook{12488};
};

struct ucmdStrandGroup_t : RebarRecord_s<51176> {
    static constexpr int MostUnbondings = 50;
    static constexpr ucmdRebarCommon_t common{8};
    static constexpr Double_t tension{304};
    static constexpr ucmdRebarPolygons_t polygons{{312}, {316}, {320}, 20};  // sections with a point for each strand
    static constexpr ListField_s<double> radii{{48320}, {48328}, 99};
    static constexpr Point_t start{49120}, end{49144};
    static constexpr Int_t unbondingCount{51168}, unbondedStrand{49168, 40};
    static constexpr Double_t fromStart{49176, 40}, middleToStart{49184, 40}, middleToEnd{49192, 40}, fromEnd{49200, 40};
};

struct ucmdRebarGeometry_t : Record_s<32016> {  // the axis of one bar, as if it had sharp corners
    static constexpr Double_t diameter{0};
    static constexpr ListField_s<Vector_c> points{{8}, {16}, 1000};
    static constexpr ListField_s<double> radii{{24016}, {24024}, 999};
};

}  // namespace component
