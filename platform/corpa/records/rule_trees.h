#pragma once

// The rule trees of the automatic connection (kind 1) and of the automatic defaults (kind 2). The application owns them; the model library
// reads them in place.

#include <string>
#include <vector>

struct autoJointRule_t {
    int fileSelection = 0;
    int property = 0;   // code of the kind's vocabulary; 10000: always true
    int valueType = 0;  // 0 integer 1 distributed load 2 text 3 length 4 angle 5 force 6 strength 7 moment
    double lower = -2147483648.0, upper = -2147483648.0;  // this value: without a bound
    std::string text;                                     // "DEF": the range from lower to upper; else the value itself
    autoJointRule_t* next = nullptr;
};

struct autoJointParameter_t {
    int row = 0;
    std::string file;
    autoJointParameter_t* next = nullptr;
};

struct autoJointNode_t {
    int row = 0, kind = 1;
    std::string name;
    autoJointRule_t* rules = nullptr;
    autoJointNode_t *next = nullptr, *previous = nullptr, *children = nullptr;
    int component = 0;
    autoJointParameter_t* parameters = nullptr;
    std::string missing;  // with component 0: the name of a component that this model lacks, kept for the file
};

struct autoJointBranch_t {  // a framing condition
    int row = 0;
    int framing = 0;  // 1 beam to beam web, 2 to beam flange, 3 to column web, 4 to column flange, 5 beam splice, 6 column splice
    int primary = 0, secondary = 0;  // 1 beam 2 column
    int component = 0;               // when there are no nodes
    int face = 0;                    // of the primary part: 1 web 2 flange 0 none
    autoJointNode_t* nodes = nullptr;
    std::string missing;  // as in a node
};

struct autoJointJoint_t {
    int component = 0, row = 0;
    std::string name, bitmap;
    autoJointParameter_t* parameters = nullptr;
    autoJointNode_t* nodes = nullptr;
    std::string missing;  // as in a node
};

struct autoJointGroup_t {
    int number = 0, row = 0;
    std::string name;
    std::vector<autoJointJoint_t> joints;
};

struct autoJointRoot_t {
    int row = 0, kind = 1;
    std::string name;
    std::vector<autoJointBranch_t> branches;  // kind 1: six
    std::vector<autoJointGroup_t> groups;     // kind 2
    autoJointRoot_t *previous = nullptr, *next = nullptr;
};
