#pragma once

// The records that the system and its component applications exchange. Both sides include this, so each offset is written once.
// Coordinates are in the system that is current at the call.

#include "component_client/record.h"

namespace component {

// What a component is run with

struct qz_joint_t : Record_s<1048> {  // joint call record
    static constexpr size_t MostSecondaries = 10, Positions = 23;
    static constexpr Int_t id{0}, main{4}, secondaries{8}, count{48}, group{52}, number{60}, originType{1020};
    static constexpr Text_t name{68, 82}, ruleGroup{150, 32}, boltStandard{182, 80}, material{262, 20}, positions{282, 20};
    static constexpr Text_t description{742, 256}, code{998, 22};
    static constexpr Point_t up{1024};
};

// In the next three, what the connection does not set is UnsetInteger, UnsetDouble or empty. The master lists all their places.
struct qz_joint_parameters_t : Record_s<3656> {
    static constexpr Double_t tpl{392}, bpl{488}, hpl{584};          // eleven each: thickness, width and height of plates
    static constexpr Text_t material{2324, 22}, partName{2654, 22};  // fifteen each
};

struct qz_screw_parameters_t : Record_s<1968> {  // of one bolt group: nw bolts across the width, nb along the height
    static constexpr size_t MostDistances = 99;
    static constexpr Int_t nw{0}, nb{4}, assemblyType{20}, structure{24}, threadIn{28}, longHoles{32}, holeType{36}, holeDirection{40};
    static constexpr Double_t diameter{48}, longHoleX{56}, longHoleY{64}, tolerance{72}, extraLength{80};
    static constexpr Double_t lwd{136}, lbd{944};  // the distances between the bolts
    static constexpr Text_t standard{1882, 20};
};
using qz_screw_groups_t = std::array<qz_screw_parameters_t, 10>;

struct qz_weld_parameters_t : Record_s<1928> {  // ten of each field
    static constexpr size_t Welds = 10;
    static constexpr Int_t number{0}, count{4};
    static constexpr Int_t type{8}, type2{48}, contour{88}, contour2{128}, finish{168}, finish2{208}, shop{248}, around{328};
    static constexpr Int_t stitch{368}, placement{408}, preparation{448}, increments{1848}, increments2{1888};
    static constexpr Double_t size{488}, size2{568}, angle{648}, angle2{728}, rootFace{808}, rootFace2{888}, pitch{968}, pitch2{1048};
    static constexpr Double_t length{1128}, length2{1208}, throat{1528}, throat2{1608}, rootOpening{1688}, rootOpening2{1768};
    static constexpr Text_t text{1288, 24};
};

struct qz_macro_t : Record_s<448> {  // macro call record
    static constexpr Int_t id{0}, main{4}, group{8}, kind{12}, number{16}, positionIndex{20}, detailType{24};
    static constexpr Point_t origin{32}, xPoint{56}, planePoint{80};  // of its frame
};

struct qz_number_pair_t {  // component number = application * 10,000,000 + base
    int32_t application = 0, base = 0;
};

// What an application creates objects from

struct ucmd_part_record_t : Record_s<8560> {                    // parts, bolt groups and surface treatments
    ucmd_part_record_t() { Set(boltStructure, UnsetInteger); }  // 0 are bolts alone, without washers and nuts

    static constexpr size_t MostCorners = 100;
    static constexpr Int_t type{4}, id{8}, assemblyType{128}, cutByFatherCuts{136}, analysisType{1576}, kind{8556};
    static constexpr Double_t cover{144}, cambering{192}, shortening{200}, warping{208};  // six covers, two angles
    static constexpr Text_t name{8500, 22}, profile{8438, 62}, material{8406, 32}, finish{8344, 62}, group{8212, 22};
    static constexpr Text_t partPrefix{8528, 22}, assemblyPrefix{8184, 22};
    static constexpr Int_t partStart{8524}, assemblyStart{8180}, start{8340}, end{8336};
    static constexpr Int_t loadGroups[3] = {{1460}, {1472}, {1488}};  // these come back

    static constexpr Int_t plane{8280}, rotation{8264}, depth{8248};
    static constexpr Double_t planeOffset{8272}, rotationOffset{8256}, depthOffset{8240};
    static constexpr Double_t dx1{8328}, dy1{8320}, dz1{8312}, dx2{8304}, dy2{8296}, dz2{8288};

    static constexpr Int_t cornerCount{8108}, chamfer{1608, 64}, edge{1612, 64};
    static constexpr Point_t corner{1584, 64};
    static constexpr Double_t chamferX{1616, 64}, chamferY{1624, 64}, chamferDz1{1632, 64}, chamferDz2{1640, 64};

    // A bolt group, in the codes of db_bolt_s. Its corners are the places of the bolts in the group's own system.
    static constexpr Text_t boltStandard = material;
    static constexpr Int_t slotDirection{7984}, slotType{7988}, boltAssemblyType{8016}, boltStructure{8020}, threadIn{8024}, slots{8104};
    static constexpr Double_t cutLength{8032}, extraLength{8040}, holeSize{8048}, boltSize{8056}, perfLength{8080}, slotY{8088},
        slotX{8096};
};

inline double UsualHole(double bolt, bool inInches) {  // for a group whose holeSize is unset
    constexpr double inch = 25.4;
    if (inInches) return bolt + inch / (bolt > 0.95 * inch ? 8 : 16);
    return bolt + (bolt > 26 ? 3 : bolt < 9 ? 1 : 2);
}

struct ucmd_connection_t : Record_s<416> {  // the parts that a weld or a bolt group joins; the main one first
    static constexpr size_t MostParts = 100;
    static constexpr Int_t count{12}, parts{16};
};

struct ucmd_weld_record_t : Record_s<6808> {
    struct Seam_s {
        Int_t type, finish, increments;  // type: the contour times 100 is added
        Double_t size, length, pitch, angle, rootFace, rootOpening, throat;
    };
    static constexpr Seam_s seams[2] = {{{6756}, {6752}, {6764}, {6736}, {6728}, {6720}, {6744}, {6560}, {136}, {144}},
                                        {{6716}, {6712}, {6768}, {6696}, {6688}, {6680}, {6704}, {6792}, {6776}, {6784}}};
    static constexpr Int_t shape{104}, invisible{128}, connectAssemblies{132}, polygonCount{6552}, number{6556}, around{6644}, shop{6648};
    static constexpr Int_t castUnit{6760}, placement{6800}, preparation{6804};
    static constexpr Point_t polygon{2552}, direction{6592};
    static constexpr Text_t reference{6652, 28};
};

// What it reads

struct qz_part_t : Record_s<448> {
    static constexpr Int_t id{0}, type{4}, system{8}, partStart{56}, assemblyStart{60}, kind{64}, group{236}, start{240}, end{244};
    static constexpr Text_t partPrefix{12, 22}, assemblyPrefix{34, 22}, name{68, 22}, profile{90, 62}, material{152, 22}, finish{174, 62};
    static constexpr Point_t startOffset{248}, endOffset{272};
    static constexpr Int_t plane{296}, rotation{312}, depth{328}, profileType{344}, profileWords{432};
    static constexpr Double_t planeOffset{304}, rotationOffset{320}, depthOffset{336}, profileValues{352};
};

struct qz_screw_t : Record_s<2640> {
    static constexpr Int_t id{0}, system{4}, start{32}, end{36}, plane{88}, rotation{104}, depth{120};
    static constexpr Text_t standard{8, 24};
    static constexpr Point_t startOffset{40}, endOffset{64}, positions{240};
    static constexpr Double_t planeOffset{96}, rotationOffset{112}, depthOffset{128};
    static constexpr Int_t slots{136}, slotType{140}, slotDirection{144}, threadIn{224}, structure{228}, assemblyType{232}, count{236};
    static constexpr Double_t slotX{152}, slotY{160}, perfLength{168}, size{192}, holeSize{200}, extraLength{208}, cutLength{216};
};

struct qz_object_value_t : Record_s<104> {  // one report property
    static constexpr Int_t found{0}, integer{96};
    static constexpr Text_t text{4, 81};
    static constexpr Double_t number{88};
};

// Lists have no gaps on any machine, so they are plain. The count is the sender's: go through Items.
template <class T, int Most>
struct List_s {
    int32_t count = 0;
    std::array<T, Most> items{};

    std::span<T> Items() { return {items.data(), size_t(std::clamp(count, 0, Most))}; }
    std::span<const T> Items() const { return {items.data(), size_t(std::clamp(count, 0, Most))}; }
    bool Add(const T& item) {  // false: full
        if (count < 0 || count >= Most) return false;
        items[count++] = item;
        return true;
    }
};
using qz_list_t = List_s<int32_t, 10000>;
using qz_points_t = List_s<Vector_c, 1000>;
static_assert(sizeof(qz_list_t) == 40004 && sizeof(qz_points_t) == 24008);

}  // namespace component
