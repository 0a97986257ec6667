#pragma once

// Names of profiles, materials and bolts as other programs spell them, from files with two names a line. Conversions tell the session log.

#include <string>
#include <unordered_map>
#include <vector>

struct qz_conversion_table_t {  // in the order of the file
    struct Pair_s {
        std::string program, foreign;
    };
    std::vector<Pair_s> pairs{};
    std::unordered_map<std::string, std::string> converted{}, convertedBack{};  // names that came up already
    std::string (*inCatalog)(const std::string&) = nullptr;                     // how ours spells a name that no pair has
};

// The format's settings are attributes of the object `source`; -1: none. Formats: 1 hli … 8 dstv, 11 sdnf … 22 stan_3d, others pml.
// Kinds: profile, material, field_bolt, shop_bolt, part_name. Answers how many pairs there are.
int qz_read_conversion_file(int source, int format, qz_conversion_table_t&, const std::string& kind);
std::string qz_conversion_file_name(int source, int format, const std::string& kind);
std::string qz_expand_path_variables(const std::string& name);  // "%QZ_FIRM%\x" and ".\x", which is a file of the open model

// 1: the name has changed. To the other program every pair is applied, one after the other; a program name in double quotes stands for a
// piece of a name. Back it is the first pair with exactly this name, else with this one in other letters, else what the catalog has for
// another spelling of it.
int qz_convert_name(std::string& name, qz_conversion_table_t&);
int qz_convert_name_back(std::string& name, qz_conversion_table_t&);
