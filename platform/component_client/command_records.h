#pragma once

// Further records of the commands that component applications call: what they read of the model and the catalogs, and what they make
// components from. Those that every application needs stand in records.h.

#include "component_client/records.h"

namespace component {

// Objects

struct qz_object_t : Record_s<64> {
    static constexpr Int_t id{0}, type{4}, phase{8}, lot{12}, father{16}, selectType{20}, flags{24}, modification{28}, assembly{32};
    static constexpr Double_t created{40}, modified{48};  // seconds since 1970
};

struct qz_point_t : Record_s<48> {
    static constexpr Int_t id{0}, type{4}, kind{8}, phase{40}, father{44};
    static constexpr Point_t point{16};
};

struct qz_fitting_t : Record_s<88> {
    static constexpr Int_t id{0}, type{4}, part{8}, phase{12};
    static constexpr Point_t points{16};  // origin, x point, plane point; the side of positive z goes away
};

struct qz_assembly_t : Record_s<104> {
    static constexpr Int_t id{0}, type{4}, start{32}, position{36};
    static constexpr Text_t prefix{8, 24}, name{40, 64};
};

struct qz_coordsys_t : Record_s<96> {
    static constexpr Point_t points{0};  // the origin, then one on each axis
};

struct qz_solid_edge_t : Record_s<104> {
    static constexpr Point_t a{0}, b{24}, leftNormal{48}, rightNormal{72};
    static constexpr Int_t type{96};
};

struct qz_attribute_t : Record_s<128> {                               // a user attribute
    static constexpr Int_t row{0}, owner{24}, kind{28}, access{124};  // kind 0 integer, 1 double, 2 text
    static constexpr Text_t name{4, 20}, text{32, 80};
    static constexpr Double_t number{112};
};

struct qz_project_t : Record_s<912> {
    static constexpr Text_t texts{8, 82};  // ten
};

struct ucmd_weld_attributes_t : Record_s<272> {
    static constexpr ucmd_weld_record_t::Seam_s seams[2] = {{{0}, {40}, {260}, {8}, {16}, {24}, {32}, {120}, {240}, {224}},
                                                            {{44}, {80}, {264}, {48}, {56}, {64}, {72}, {128}, {248}, {232}}};
    static constexpr Text_t reference{84, 24};
    static constexpr Int_t shop{108}, around{112}, placement{212}, preparation{216}, connectAssemblies{256};
};

struct ucmd_weld_select_t : Record_s<200> {
    struct Seam_s {
        Int_t type, finish;  // the type without the contour
        Double_t size, length, pitch, angle;
    };
    static constexpr Seam_s seams[2] = {{{8}, {48}, {16}, {24}, {32}, {40}}, {{52}, {88}, {56}, {64}, {72}, {80}}};
    static constexpr Int_t id{0}, system{4}, shop{116}, around{120};
    static constexpr Text_t reference{92, 24};
    static constexpr Point_t origin{128}, direction{152};
};

// Components

struct qz_joint_attr_t : Record_s<13320> {        // the values of a connection dialog
    static constexpr int PlaceInComponent = 608;  // AttributeBlock_c counts its positions from the beginning of the component
    static constexpr Int_t automaticDirection{316};
    static constexpr Int_t notches{2320};  // two groups of thirteen
    static constexpr Text_t ruleSet{7996, 80};
};

struct qz_macro_input_t : Record_s<812> {
    static constexpr size_t MostObjects = 100;
    static constexpr Int_t command{0}, count{8}, objects{12}, seconds{412};
};

// Catalogs

struct qz_profile_data_t : Record_s<136> {
    static constexpr Int_t type{0};
    static constexpr Double_t values{8};  // sixteen, as catalogs::ProfileData_s
};

struct qz_section_point_t : Record_s<64> {
    static constexpr Point_t point{0};
    static constexpr Int_t chamfer{24}, kind{28};
    static constexpr Double_t chamfer1{32}, chamfer2{40}, radius{48}, angle{56};
};

struct qz_new_profiles_t : Record_s<12408> {
    struct Entry_s : Record_s<1240> {
        static constexpr size_t MostDimensions = 10;
        static constexpr Text_t name{0, 61},
            typeName{1024, 24};                          // "I", "L", "Z", "U", "PL", "D", "PD", "P", "C", "T", or the type's number
        static constexpr Int_t subType{1056};            // 0: the first one of the type
        static constexpr Double_t dimensions{1072, 16};  // in the order in which the catalog lists them for the sub type
    };
    static constexpr size_t MostEntries = 10;
    static constexpr Int_t count{0};
    static constexpr Field_s<Entry_s> entries{8};
};

struct qz_screw_assembly_t : Record_s<360> {
    static constexpr Text_t name{0, 31}, standards{31, 26};  // seven: its own, the screw's, two of nuts, three of washers
    static constexpr Text_t material{224, 26}, finish{250, 26}, grade{276, 26}, shortName{302, 31}, productGrade{333, 26};
};

struct qz_screw_item_t : Record_s<176> {
    static constexpr Text_t name{0, 60}, standard{80, 26};
    static constexpr Double_t diameter{64}, length{72}, weight{120}, measures{128};  // six, as catalogs::Screw_s
    static constexpr Int_t type{108}, reserved{112};
};

struct qz_rebar_entry_t : Record_s<176> {  // grade, size and usage are its key
    static constexpr Text_t grade{0, 22}, size{22, 22};
    static constexpr Int_t usage{44};
    static constexpr Double_t nominalDiameter{48}, actualDiameter{56}, weightPerMetre{64}, area{72}, bendingRadius{80};
    static constexpr Double_t hookAngle{88, 24}, hookRadius{96, 24}, hookLength{104, 24};  // three each
};

}  // namespace component
