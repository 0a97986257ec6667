#pragma once

// Lengths and sizes of parts as the material lists write them: millimetres, or inches where the option QZ_IMPERIAL is set.

#include <array>
#include <optional>
#include <string>
#include <vector>

double MisGetPartLength(int part);  // gross, or net by QZ_DSTV_NET_LENGTH; of a plate its longer side

struct misPlate_t {
    double width = 0, thickness = 0, length = 0;  // the length is never less than the width
    std::string profile;                          // of a flat bar of the shop that fits, by QZ_USE_FLAT_DESIGNATION; else empty
};
misPlate_t MisGetPlateDimensions(int part);
std::array<double, 3> MisLegsAndWall(int part);  // of an angle or a hollow section: both sides and the thickness

std::string MisFormatMillimetres(double mm);    // up to three decimals: "12.5"
std::string MisFormatSixteenths(double mm);     // whole sixteenths of an inch; metric: millimetres
std::string MisFormatLengthText(double mm);     // inches and a fraction: "14-3/4"; metric: millimetres
std::string MisFormatFeetInchText(double mm);   // inches and a fraction
std::string MisFormatDecimalInches(double mm);  // "12.500"

struct misProfileName_t {  // "PL10*200": "PL" with 10 and 200
    std::string prefix, rest;
    std::vector<std::string> numbers;
};
misProfileName_t MisSplitProfile(const std::string& profile);
std::optional<double> MisParseInches(const std::string& number);  // of a profile's name: "3-1/2". In millimetres
std::string MisCompactProfileName(std::string);                   // "L 4 x 4 x 1/4" as "L-4x-4x-1/4"
