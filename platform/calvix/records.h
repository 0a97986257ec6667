#pragma once

// What the analysis library keeps in the model. Everything else (bars, members, areas, most nodes, loads on them) is computed from it.

#include <array>
#include <map>
#include <string>
#include <vector>

#include "calvix/loads.h"
#include "calvix/objects.h"
#include "calvix/sections.h"
#include "calvix/settings.h"
#include "corpa/records/object.h"

enum DbAnalysisType_e : int { DB_ANALYSIS_MODEL = 240, DB_LOAD_COMBINATION = 241, DB_ANALYSIS_SECTION = 242 };

struct db_design_method_s {  // of one material class
    int method = 0, code = 0;
    std::vector<DesignFactor_s> factors, parameters;  // parameters: only those that differ from the code's
    void Visit(model::store::FieldVisitor_i&);
};

struct db_analysis_model_s : model::store::RecordOf<db_analysis_model_s, DB_ANALYSIS_MODEL> {
    std::string name, folder;  // folder: below "Analysis" in the model's folder
    bool defaults = false;     // holds the defaults of new analysis parts; no list shows it
    Ids_t parts, loads;        // → physical parts, loads

    int creationMethod = 1;  // 1 all, 2 work area, 3 selected parts, 4 and 11 selected parts and loads
    std::string modelFilter;
    int modelMerge = 0;
    bool physicalFrozen = false, secondaryAutodetect = true;
    std::string secondaryFilter;
    int secondaryKeepAxis = 0;
    bool curvedMode = false, twinProfiles = false;
    std::string engine = "frame";
    int analysisMethod = 1;  // 1 first order, 2 P-delta, 3 non-linear
    int iterationCount = 20;
    double iterationAccuracy = 0.001;
    bool nodeConstructionByJoint = false, nodeConstructionByAutoJoint = false;
    int nodeConstructionMethod = 0, memberAxisLocation = 0, releaseMethod = 0;
    bool releaseByJoint = false, releaseByAutoJoint = false, resultsFrozen = false;
    int transferValue = 0, integerSetting = 0;
    double doubleSetting1 = 0, doubleSetting2 = 0;
    int loadModellingCode = 0;                   // 0: that of the building model
    std::array<db_design_method_s, 3> design{};  // steel, concrete, timber
    std::array<std::string, 12> job{};
    std::string decimalMark;
    Modal_s modal;
    Seismic_s seismic;
    Spectrum_s spectrum;
    std::map<std::string, OutputSetting_s> output;
    std::vector<ConnectivityRule_s> connectivityRules;
    std::vector<PriorityRule_s> priorityRules;
    std::vector<PartConnection_s> connections;
    bool exactConnectivity = false;       // only axes that meet are joined, however deep the profiles are
    double rigidLinkLimit = 0;            // axes that pass each other further apart get a rigid link between them; 0: never for this reason
    double mergeDistance = 0;             // between nodes of a bar; 0: the usual one
    std::vector<std::string> codedTexts;  // texts that design values stand for, by their number
    int currentLoadGroup = 0, currentCombination = 0;
    std::string calculated;  // of models of before: the state when the results were made, which now stands with them
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_load_combination_s : model::store::RecordOf<db_load_combination_s, DB_LOAD_COMBINATION> {
    int analysisModel = 0;  // → analysis model
    int number = 0;         // identifier that callers use
    int kind = 0;           // vamCombinationKind_e
    std::string name;
    std::vector<CombinationEntry_s> entries;
    std::string source;  // as of LoadCombination_c
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_analysis_section_s : model::store::RecordOf<db_analysis_section_s, DB_ANALYSIS_SECTION> {  // made through the open interface
    std::string name;
    std::array<double, 14> values{};
    bool flag = false;
    std::vector<vamSubSection_t> parts;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_composite_s {  // a beam with a slab that works along
    bool on = false;
    int kind = 2;
    std::string material;
    double slabThickness = 0;
    int leftMode = 1;
    double leftWidth = 0;
    int rightMode = 1;
    double rightWidth = 0, divisor = 0;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_axis_modifier_s {
    int code = 0;
    double coordinate = 0;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_end_condition_s {
    int kind = 0;  // 1 support, 0 connection
    Restraint_s connection, support;
    Vector_c x, y, z;
    int offsetType = 0;
    Vector_c offset;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_analysis_offset_s {  // of one node or edge; by its number in the part
    int i = 0, j = 0;
    int type = 0;
    Vector_c a, b;
    bool hasSupport = false;
    Restraint_s support;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_member_release_s {  // between two members of one part
    int segment = 0;          // of a bent part
    double place = 0;         // on it, from 0 to 1
    int end = 0;              // of the member there: 0 start, 1 end
    Restraint_s release;
    void Visit(model::store::FieldVisitor_i&);
};

enum AnalysisType_e { ANALYSIS_IGNORED = 1, ANALYSIS_TRUSS, ANALYSIS_DIAPHRAGM, ANALYSIS_TENSION, ANALYSIS_COMPRESSION };

struct db_analysis_part_s : ObjectOf<db_analysis_part_s, DB_ANALYSIS_PART> {
    int analysisModel = 0;  // → analysis model
    int part = 0;           // → physical part; 0: bars and areas that were inserted by hand
    int analysisType = 8;
    int analysisClass = 0;  // 1 column 2 beam 3 panel 4 slab 5 contour plate 99 secondary
    int builtUpMode = 9;
    std::string designGroup;
    db_composite_s composite;
    int loadSpanning = 1;
    Vector_c primaryAxis;
    bool selfWeight = true;
    std::map<int, double> loadGeneration;  // load group → factor
    std::string loadPartNames;
    bool loadPartNamesOn = false, fixedSupports = false;
    int memberAxis = 3;
    std::array<db_axis_modifier_s, 3> axisModifiers{};
    Vector_c axisOffset;
    int keepAxis = 0;
    std::array<double, 2> longitudinalOffset{};
    int longitudinalMode = 0;          // 1: the part's own end offsets count as well
    bool physicalFrozen = false;       // stays at frozenAxis when the physical part moves
    std::vector<Vector_c> frozenAxis;  // or corners
    bool isOnGround = false;           // an area: what lies on it goes to no bar
    db_end_condition_s start, end;
    std::vector<db_member_release_s> innerReleases;
    int curvedMode = 9, splitCount = 0;
    std::vector<double> splitDistances;
    int barStart = 0, memberStart = 0, areaStart = 0;  // numbers to begin with, 0 the next free ones
    int elementType = 0;
    std::array<double, 2> elementSizes{};
    double elementSizeAtHoles = 0;
    double rotationXY = 0;
    bool simpleArea = false;
    double holeLimit = 0;
    std::string diaphragmFilter;
    double connectivityTolerance = 0;  // 0 connected, -1 not
    std::string profile, profile2, material, text;
    double valueB = 0, valueC = 0, valueD = 0;
    Vector_c vectorA, vectorB;
    std::vector<Vector_c> points;
    std::map<int, double> designValues;
    std::vector<db_analysis_offset_s> barNodes, areaNodes, areaEdges;
    std::vector<Vector_c> ownBars;  // pairs of points, of bars inserted by hand
    Vector_c ownUp;                 // z of their sections; nothing: upright
    std::vector<std::vector<Vector_c>> ownAreas;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_analysis_node_s : ObjectOf<db_analysis_node_s, DB_ANALYSIS_NODE> {
    int analysisModel = 0;  // → analysis model
    AnalysisLabel_c nodeLabel;
    Vector_c position;
    Restraint_s support;
    bool user = false, supported = false;
    std::vector<Vector_c> frame;  // none or three points
    Ids_t merged;                 // nodes that have become one with it
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_analysis_nodelink_s : ObjectOf<db_analysis_nodelink_s, DB_ANALYSIS_NODELINK> {
    int analysisModel = 0;  // → analysis model
    int a = 0, b = 0;       // nodes
    Restraint_s releaseA, releaseB;
    bool hasReleases = false;  // by hand; else it is rigid
    Vector_c localY;
    bool user = false;
    std::vector<Vector_c> frame;
    Ids_t parts;
    void Visit(model::store::FieldVisitor_i&) override;
};
