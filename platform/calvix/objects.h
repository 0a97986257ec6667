#pragma once

// What an analysis model is made of: bars and their members, areas, nodes, links. Millimetres, newtons, springs in N/mm and Nmm/rad.

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

struct AnalysisLabel_c {
    std::string text;
    int number = -999999;  // as made: none

    AnalysisLabel_c() = default;
    AnalysisLabel_c(std::string text, int number = -999999) : text(std::move(text)), number(number) {}
    AnalysisLabel_c(const AnalysisLabel_c&) = default;
    AnalysisLabel_c& operator=(const AnalysisLabel_c&) = default;
    virtual ~AnalysisLabel_c() = default;
    std::optional<std::string> Text() const;                // text and number; the text alone when it is not empty; else none
    virtual bool operator==(const AnalysisLabel_c&) const;  // only when both have a text and the texts agree
    virtual bool operator!=(const AnalysisLabel_c& other) const { return !(*this == other); }
    void Visit(model::store::FieldVisitor_i&);
};

struct Restraint_s {            // ux uy uz rx ry rz
    std::array<int, 6> code{};  // 0 fixed, 1 free, 2 spring, 3 partial release (spring: the part that is kept)
    std::array<double, 6> spring{};
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const Restraint_s&, const Restraint_s&) = default;
};

struct AnalysisMemberEnd_t {
    Vector_c point;
    Restraint_s release;
    std::string section;
};

struct AnalysisMemberExtra_t {
    bool flag = false;
    std::array<double, 11> v{};  // rotation, buckling lengths …
    std::string text;
};

struct AnalysisMember_c {  // the piece of a bar between two nodes
    int id = 0;
    AnalysisLabel_c label;
    AnalysisMemberEnd_t start, end;
    std::array<double, 4> v{};
    AnalysisMemberExtra_t extra;
    std::map<int, double> design;

    virtual ~AnalysisMember_c() = default;
    virtual bool operator==(const AnalysisMember_c& other) const { return label == other.label; }
    virtual bool operator!=(const AnalysisMember_c& other) const { return !(*this == other); }
};

struct AnalysisPosition_t {
    int node = 0, value = 0;
    friend bool operator==(const AnalysisPosition_t&, const AnalysisPosition_t&) = default;
};

struct AnalysisBar_c {
    int type = 8, value1 = 0;
    double value = 0;
    Vector_c direction;
    bool flag = false;
    Vector_c a, b, c;  // ends of the axis, its z direction
    double d = 0, e = 0;
    std::string text;
    int id = 0;
    AnalysisLabel_c label;
    std::vector<AnalysisPosition_t> positions;
    std::vector<AnalysisMember_c> members;
    bool operator==(const AnalysisBar_c& other) const { return id == other.id; }
};

struct AnalysisEdge_c {
    std::vector<AnalysisPosition_t> nodes;
    Restraint_s support;
    double angle = 0;
};
using AnalysisEdge_t = AnalysisEdge_c;

struct AnalysisAreaContour_t {
    std::vector<AnalysisPosition_t> positions;
    std::vector<AnalysisEdge_c> edges;  // one for each position
};

struct AnalysisArea_c {
    int id = 0;
    AnalysisLabel_c label;
    int kind = 6;
    double thickness = 0;
    AnalysisAreaContour_t outline;
    std::vector<AnalysisAreaContour_t> holes;
    std::vector<AnalysisPosition_t> inner;
    Ids_t slaves;
    int master = 0;
};
using AnalysisArea_t = AnalysisArea_c;

struct MemberDrawing_s {  // a member as views show it
    int number = 0, kind = 0;
    int nodes[2] = {};
    Vector_c points[2];
    std::array<int, 6> release[2]{};  // -1, 0, 1, 2
    std::array<int, 6> support[2]{};  // -1, 1 to 4
    double radius = 0;                // 0 straight
    Vector_c normal;                  // of the arc
};

struct Diaphragm_s {
    Vector_c a, b;
    int master = 0;
    Ids_t nodes, parts;
};
