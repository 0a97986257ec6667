/*
 * Fills the record of a new custom connection from the header the user has set, and converts its
 * up direction between a vector and the dialog's form of an axis with two angles. Both conversions
 * use one table of axes, so they undo each other for directions near an axis. The functions touch
 * neither the model nor the dialogs.
 */
#include "dialogs/object/connections/connection_record.h"

#include <cmath>
#include <numbers>

#include "dialogs/object/engine/value_types.h"
#include "geometry/vector_math.h"

namespace {

constexpr double degree = std::numbers::pi / 180;

struct Axes_s {
    Vector_c axis, lean1, lean2;  // where each angle turns it
};
// In the order of Code_e, which begins at 1: code n is entry n - 1. Automatic follows the last
// axis and has no entry, so a new axis must go into both lists at the same place.
const Axes_s axesOfCodes[] = {{{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                              {{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};

}  // namespace

void joint_set_unset_values(db_component_fields_s& record) {
    // An empty block stays empty instead of being filled with unset entries.
    if (record.attributes.Empty()) return;
    for (const std::string_view name : AttributeBlock_c::Names()) record.attributes.Set(name, AttributeBlock_c::UnsetInteger);
}

int joint_init_custom_header(db_joint_c_tag* record, const jointCustomHeader_s& header, std::span<const int> positionCodes) {
    if (!record) return 0;
    record->name = od_cut_text(header.name, 81);
    record->code = od_cut_text(header.code, 21);
    record->description = od_cut_text(header.description, 255);
    record->detailType = header.detailType;
    record->positionIndex = header.positionIndex;
    record->positionType = header.positionType;
    if (header.flag) record->classFlags |= 0x40;

    AttributeBlock_c& values = record->attributes;
    values.Set("detail_type", int(header.detailType == 0));  // the menus of instances begin with the detail at an end
    values.Set("ALLOW_MULTIPLE", header.allowsMultiple);
    values.Set("exact_positions", header.exactPositions);
    values.Set("vertical_offset", header.verticalOffset);
    values.Set("horizontal_offset", header.horizontalOffset);
    // Without a valid index the two position attributes are not set at all, rather than set to the
    // middle.
    if (int vertical, horizontal; header.positionIndex >= 0 && header.positionIndex < std::ssize(positionCodes)) {
        joint_position_code_to_hv(positionCodes[header.positionIndex], &vertical, &horizontal);
        values.Set("vertical_position", vertical);
        values.Set("horizontal_position", horizontal);
    }
    return 1;
}

int joint_position_code_to_hv(int code, int* vertical, int* horizontal) {
    constexpr std::pair<int, int> positions[] = {{1, 1},  {1, 0},  {1, -1},  {0, 1}, {0, 0}, {0, -1},
                                                 {-1, 1}, {-1, 0}, {-1, -1}, {2, 1}, {2, 2}, {2, -1}};
    // Codes run from 0 to 11. Others count as 4, vertical 0 and horizontal 0. If either pointer is
    // null, nothing is written.
    if (vertical && horizontal) std::tie(*vertical, *horizontal) = positions[code >= 0 && code < std::ssize(positions) ? code : 4];
    return 1;
}

std::optional<Vector_c> joint_up_vector(const jointUpDirection_s& up) {
    if (up.code == up.Automatic) return Vector_c{};
    if (up.code < 1 || up.code > std::ssize(axesOfCodes)) return {};
    const auto& [axis, lean1, lean2] = axesOfCodes[up.code - 1];
    // Each angle adds its tangent along its own lean: PlusZ with 45 and 0 degrees gives (1, 0, 1),
    // which becomes about (707, 0, 707). The tangent repeats after 180 degrees, so 135 gives the
    // same direction as -45.
    return geometry::Normalised(axis + lean1 * std::tan(up.angle1 * degree) + lean2 * std::tan(up.angle2 * degree)) * 1000;
}

// Takes the axis along which the vector reaches furthest. A zero vector reaches along none of them
// and stays Automatic, which matches joint_up_vector.
jointUpDirection_s joint_up_direction(const Vector_c& up) {
    jointUpDirection_s nearest{jointUpDirection_s::Automatic};
    double most = 0;
    for (int code = 1; const auto& [axis, lean1, lean2] : axesOfCodes) {
        // The small margin keeps the earlier axis on a tie: (707, 0, 707) is PlusZ leaning 45
        // degrees, not PlusX.
        if (const double along = geometry::Dot(up, axis); along > most + 1e-9) {
            // Adding 0.0 turns a negative zero into a plain one, so that no "-0" reaches the
            // dialog.
            const auto angle = [&](const Vector_c& lean) { return std::atan2(geometry::Dot(up, lean), along) / degree + 0.0; };
            nearest = {code, angle(lean1), angle(lean2)};
            most = along;
        }
        ++code;
    }
    return nearest;
}
