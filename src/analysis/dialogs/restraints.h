#pragma once

// Supports and end releases in dialogs. For each of six directions there is a field of its type (ux_type1) and one of its spring
// (ux_spring1), for the start of a part or link; those of the end have a 2. Dialogs show 1 for a direction that is held and 0 for a free
// one, the library the other way round; 2 is a spring, 3 a partial release. Springs are N/m and Nm/rad there, N/mm and Nmm/rad here.

#include <array>
#include <string>

#include "calvix/objects.h"

inline constexpr std::array adDirections{"ux", "uy", "uz", "rx", "ry", "rz"};

struct adRestraintFields_s {  // where the record of a dialog holds them
    std::array<int*, 6> types;
    std::array<double*, 6> springs;
    std::array<const int*, 6> enables;
};
void adReadRestraint(const Restraint_s&, const adRestraintFields_s&);
bool adWriteRestraint(const adRestraintFields_s&, bool onlyEnabled, Restraint_s&);  // whether any direction was to be written

// Fields of the current dialog; the end is "1" or "2"
void adUpdateRestraintFields(const std::string& end, bool isSupport,
                             bool isOn = true);  // greys them, and shows which combination they make
bool adTakeRestraintCombination(const std::string& end, int combination,
                                bool& isSupport);  // into the types, and ticks them; false: no change
void adShowSupportAxes(const std::string& end, const Vector_c& x, const Vector_c& y);
void adSupportAxesFromPlane(const std::string& end);    // the work plane's
void adUpdateRotatedOption(const std::string& end);     // from the axes
void adSupportRotationChanged(const std::string& end);  // by that option

// Fields that a record has for each direction, for the lists of its members: ROW(int, ux_type1) …
#define AD_DIRECTIONS(ROW, TYPE, SUFFIX) \
    ROW(TYPE, ux_##SUFFIX)               \
    ROW(TYPE, uy_##SUFFIX) ROW(TYPE, uz_##SUFFIX) ROW(TYPE, rx_##SUFFIX) ROW(TYPE, ry_##SUFFIX) ROW(TYPE, rz_##SUFFIX)
#define AD_DIRECTION_MEMBERS(record, SUFFIX) \
    { &record.ux_##SUFFIX, &record.uy_##SUFFIX, &record.uz_##SUFFIX, &record.rx_##SUFFIX, &record.ry_##SUFFIX, &record.rz_##SUFFIX }
#define AD_RESTRAINT_FIELDS(record, end)                                                    \
    adRestraintFields_s {                                                                   \
        AD_DIRECTION_MEMBERS(record, type##end), AD_DIRECTION_MEMBERS(record, spring##end), \
            AD_DIRECTION_MEMBERS(record, type##end##_enable)                                \
    }
