/*
 * Works out how far a part of changing size moves off its line at the end and warns when the given
 * offsets do not make up for it. The size lost between start and end is projected on the two
 * offset directions, and half of it is compared with the difference between the end offsets. Parts
 * whose profile can't be read, or has the same size throughout, are left without a message.
 */
#include "dialogs/parts/tapered_parts.h"

#include <cmath>

#include "base/messages/error_listener.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/profile_data.h"

void diaTellOfTaper(const db_part_s& part) {
    const db_place_s& place = part.place;
    const gdGeometryResult_s profile = gdGeometryDataProvider_c(0, 0).GetData(part.profile);
    constexpr int differsAtEnd = 3, lengthQuantity = 10;
    if (profile.error || profile.geometry.data.words[differsAtEnd] != 1) return;
    // Positive when the part gets smaller towards its end, negative when it grows.
    const auto lost = [&](int size) { return profile.geometry.data.values[size][0] - profile.geometry.data.values[size][1]; };
    // The rotation counts quarter turns, with the offset in degrees added. At 90 degrees c is
    // about 0 and s is 1, so the two sizes change places.
    const double angle = (place.rotation * 90 + place.rotationOffset) * M_PI / 180, c = std::abs(std::cos(angle)),
                 s = std::abs(std::sin(angle));
    const auto check = [&](int side, double narrower, int axis, const char* text) {
        // With side 1 and 100 lost, the end has to shift by -50. If both offsets are 0, the given
        // shift is 0 and the message names 0 - 50 = -50 as the end offset.
        const double needed = side == 1 ? -narrower / 2 : side == 2 ? narrower / 2 : 0, given = place.d2[axis] - place.d1[axis];
        constexpr double visible = 0.5;
        if (std::abs(needed) > visible && std::abs(needed - given) > visible)
            msgShowWarning(text, untFormatUnitValue(lengthQuantity, place.d1[axis] + needed, 0));
    };
    check(place.plane, lost(0) * c + lost(1) * s, 1, "end_leaves_line_aside");
    check(place.depth, lost(0) * s + lost(1) * c, 2, "end_leaves_line");
}
