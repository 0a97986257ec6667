#pragma once

// Standard joint types from the list dstv.lis. Its blocks begin with a header that names the columns:
//
//     *IH  ST    PR      HP   BP  DP   type, standard and profile, then values
//     IH1  DSTV  IPE300  300  150 15
//     *IH                              the same name again: values for all types of the block
//     DIN  =     4014-8.8
//     *IH  -     NV      NH            and again: types that say more than those whose names they begin with
//     IH1A -     2       2
//
// A type whose name ends with "*" is a pattern for several.

#include <array>
#include <string>
#include <string_view>
#include <vector>

constexpr size_t DSTV_NAME = 3;                  // the column with the type's own name
using dstvType_t = std::array<std::string, 39>;  // as od_dstv_attr_to_dial_attr takes them

std::vector<std::string> dstvReadProfiles(std::string_view list, const std::string& standards);  // for which there are types; sorted
std::vector<dstvType_t> dstvReadTypes(std::string_view list, const std::string& profile);        // what can't be read is told in the log
bool dstvMatches(const std::string& filter, std::string_view text);                              // "DSTV", "D*"
bool dstvIsBefore(const std::string& a, const std::string& b);              // letters first, then numbers: IPE80, IPE100
const std::string& dstvValue(const dstvType_t&, std::string_view keyword);  // "MH+"
