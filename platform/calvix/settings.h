#pragma once

// Groups of settings of an analysis model.

#include <array>
#include <string>
#include <vector>

#include "corpa/store/fields.h"

struct DesignFactor_s {
    int id = 0;
    std::string text, optionKey;
    int kind = 0;
    double value = 0;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const DesignFactor_s&, const DesignFactor_s&) = default;
};
using DesignFactors_t = std::vector<DesignFactor_s>;

struct Modal_s {
    int model = 0, count = 0;
    double maxFrequency = 0;
    int selfWeightMass = 0;  // X 4, Y 2, Z 1
    std::vector<int> groups;
    std::vector<double> factors;
    std::vector<int> directions;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const Modal_s&, const Modal_s&) = default;
};

struct Seismic_s {
    std::array<double, 33> values{};  // 0 type … 32 FV
    bool selfWeightMass = false;
    std::vector<int> groups;
    std::vector<double> factors;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const Seismic_s&, const Seismic_s&) = default;
};

struct Spectrum_s {
    // ModeCount, Combination, Spectrum, Interpolation, three times direction enable and factor, Damping, Factor, Scale, MissingMassEnable,
    // MissingMass, ASCEf1, ASCEf2
    std::array<double, 17> values{};
    std::vector<double> periods, spectrum, modalRatios, points, ratiosX, ratiosY, ratiosZ;
    double dampingB = 0, dampingA = 0;
    int dampingKind = 1;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const Spectrum_s&, const Spectrum_s&) = default;
};

struct OutputSetting_s {
    bool on = false;
    std::string text;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const OutputSetting_s&, const OutputSetting_s&) = default;
};

// How two parts are joined. Whatever is not named here, as the -1 of old rule files, is left to the library.
enum ConnectionStatus_e { CONNECTION_AUTOMATIC, CONNECTION_NEVER, CONNECTION_ALWAYS };
enum ConnectionLinkage_e {
    LINKAGE_AUTOMATIC,
    LINKAGE_MERGE,  // they share a node
    LINKAGE_RIGID,  // each keeps its axis, a rigid link goes from one to the other
    LINKAGE_PIN_1,  // the same with a hinge at the first part
    LINKAGE_PIN_2,
    LINKAGE_BOTH_PINS
};

struct ConnectivityRule_s {  // for parts that pass two selection filters
    std::string group1, group2;
    int status = CONNECTION_AUTOMATIC;
    double distance = 0;  // how much further apart than usual they may be
    int linkage1 = LINKAGE_AUTOMATIC, linkage2 = LINKAGE_AUTOMATIC;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const ConnectivityRule_s&, const ConnectivityRule_s&) = default;
};

struct PriorityRule_s {  // for the parts that pass a selection filter. -1: as usual
    std::string group;
    int priority = -1;  // where two ends meet, the axis of the part with the greater one stays
    int keepAxis = -1;
    double mergeDistance = 0;  // between its nodes
    int exactConnectivity = -1;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const PriorityRule_s&, const PriorityRule_s&) = default;
};

struct PartConnection_s {  // how two parts are joined, as a user wants it
    int a = 0, b = 0;      // physical parts, the first and the second one
    int status = CONNECTION_AUTOMATIC, linkageA = LINKAGE_AUTOMATIC, linkageB = LINKAGE_AUTOMATIC;
    bool added = false;  // by themselves they don't meet
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const PartConnection_s&, const PartConnection_s&) = default;
};

struct FoundConnection_s {  // with another part, as it is now
    int other = 0;
    bool isJoined = false, isLinked = false;
    PartConnection_s wanted;  // by the user; the first part is the one that was asked for
};

struct GeometryDefaults_s {  // of new analysis models
    bool exactConnectivity = false;
    double rigidLinkLimit = 0, mergeDistance = 0;
    std::vector<PriorityRule_s> priorities;
    std::vector<ConnectivityRule_s> rules;
};
