#pragma once

#include <string>

struct qzCentroid_s {     // of a section, from the middle of its extents
    double y = 0, z = 0;  // along its height and its width
};
bool qz_section_centroid(const std::string& profile, qzCentroid_s&);  // false: the catalogs don't know the profile

// Names of profiles that are made from their sizes: height h, width b, flange t, web s. A side that is 0 is as long as the other one.
// "D9", and the session log tells why, when there is no such section.
std::string qz_name_i_profile(double h, double b, double t, double s);
std::string qz_name_l_profile(double h, double b, double t);
std::string qz_name_t_profile(double h, double b, double t, double s);
std::string qz_name_u_profile(double h, double b, double t);
std::string qz_name_box_profile(double h, double b, double t);
std::string qz_name_plate_profile(double h, double b);
std::string qz_name_tube_profile(double d, double t);  // a bar when t is 0
char qz_parametric_profile_separator();                // between their sizes
