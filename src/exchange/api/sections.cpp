/*
 * Finds the centroid of a catalog section from its outline, and makes names of parametric profiles
 * from their sizes. The naming functions first fill in a missing side, then check that the walls
 * fit into the section, and leave the rest to nameOf. That one checks the least sizes, formats the
 * name and puts in the separator that the user's option asks for.
 */
#include "exchange/api/sections.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "base/model_library.h"
#include "exchange/api/parameters.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace {

// Sums triangles from the origin to each edge. The sense in which a loop is drawn doesn't matter:
// a hole of 10 by 10 with sign -1 takes 100 from the area, clockwise or not.
void addLoop(const std::vector<Vector_c>& loop, double sign, double& area, Vector_c& moment) {
    double own = 0;
    Vector_c ownMoment;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
        const double twice = a.x * b.y - b.x * a.y;
        own += twice / 2;
        ownMoment += (a + b) * (twice / 6);
    }
    const double direction = own < 0 ? -sign : sign;
    area += own * direction;
    moment += ownMoment * direction;
}

constexpr char none[] = "D9";  // a thin bar, where a part needs some profile

// The formats hold '|' where the separator goes, since that is known only at run time. Sizes must
// exceed the limit: a plate 1 thick becomes D9, a tube wall of 0.6 is accepted.
template <class... Sizes>
std::string nameOf(bool isSound, const char* format, Sizes... sizes) {
    const double least = std::string_view(format).starts_with("PD") ? 0.5 : 1;  // tubes may be thin
    if (isSound && ((sizes > least) && ...)) {
        std::string name = tools::FormatText(format, sizes...);
        std::ranges::replace(name, '|', qz_parametric_profile_separator());
        return name;
    }
    std::printf("Warning: Illegal profile values:");
    (std::printf(" %f", double(sizes)), ...);
    std::puts("\n         Profile will be converted to D9");
    return none;
}

// When both are missing they stay near 0, and nameOf refuses them.
void completeSides(double& height, double& width) {  // one that is missing is as long as the other
    if (std::abs(width) < 0.1) width = height;
    if (std::abs(height) < 0.1) height = width;
}

}  // namespace

bool qz_section_centroid(const std::string& profile, qzCentroid_s& centroid) {
    const model::ProfileOutline_s outline = models().GetProfileOutline(profile);
    double area = 0;
    Vector_c moment;
    addLoop(outline.outer, 1, area, moment);
    for (const auto& hole : outline.holes) addLoop(hole, -1, area, moment);
    // This also catches an empty outline, for which minmax below would be undefined.
    if (!(area > 0)) return false;
    // The outline has the height of the section along x and its width along y.
    const auto [bottom, top] = std::ranges::minmax(outline.outer, {}, &Vector_c::x);
    const auto [left, right] = std::ranges::minmax(outline.outer, {}, &Vector_c::y);
    centroid = {moment.x / area - (bottom.x + top.x) / 2, moment.y / area - (left.y + right.y) / 2};
    return true;
}

char qz_parametric_profile_separator() {
    const std::string text = qz_get_option_string("QZ_PARAMETRIC_PROFILE_SEPARATOR");
    // Base 0 takes decimal, 0x for hexadecimal and a leading 0 for octal, so "\42" and "unicode
    // 0x2A" both give '*'. A code without digits gives 0, which the last line turns into '*'.
    const auto character = [](const std::string& code) { return code.empty() ? '*' : char(std::strtol(code.c_str(), nullptr, 0)); };
    char separator = text.empty() ? '*' : text[0];
    if (tools::EqualIgnoringCase(text, "none")) separator = ' ';
    if (text.size() > 8 && tools::AsciiLower(text).starts_with("unicode")) separator = character(text.substr(8));
    if (text.starts_with('\\')) separator = character(text.substr(1));
    return separator ? separator : '*';
}

std::string qz_name_i_profile(double h, double b, double t, double s) {
    completeSides(h, b);
    // Two flanges must leave room for a web. With h 200, b 0, t 10, s 6 and '*' the name is
    // HI200.0-6.0-10.0*200.0.
    return nameOf(2 * t < h && s < b, "HI%.1f-%.1f-%.1f|%.1f", h, s, t, b);
}
std::string qz_name_l_profile(double h, double b, double t) {
    completeSides(h, b);
    return nameOf(t < h && t < b, "BLL%.1f|%.1f|%.1f", h, b, t);
}
std::string qz_name_t_profile(double h, double b, double t, double s) {
    completeSides(h, b);
    return nameOf(t < h && s < b, "T%.1f-%.1f-%.1f|%.1f", h, s, t, b);
}
std::string qz_name_u_profile(double h, double b, double t) {
    completeSides(h, b);
    return nameOf(2 * t < h && t < b, "BLU%.1f|%.1f|%.1f", h, b, t);
}
std::string qz_name_box_profile(double h, double b, double t) {
    completeSides(h, b);
    return nameOf(2 * t < h && 2 * t < b, "P%.1f|%.1f|%.1f", h, b, t);
}
std::string qz_name_plate_profile(double h, double b) {
    completeSides(h, b);
    return nameOf(true, "PL%.1f|%.1f", b, h);  // the catalog names the thickness first
}
std::string qz_name_tube_profile(double d, double t) {
    // A wall below 0.1 counts as none, so a solid bar is named.
    return std::abs(t) < 0.1 ? nameOf(true, "D%.1f", d) : nameOf(2 * t < d, "PD%.1f|%.1f", d, t);
}
