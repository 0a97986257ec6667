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

struct ConnectivityRule_s {  // which parts are joined, and how
    std::string group1, group2;
    int status = 0;
    double distance = 0;
    int linkage1 = 0, linkage2 = 0;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const ConnectivityRule_s&, const ConnectivityRule_s&) = default;
};
