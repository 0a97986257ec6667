/*
 * Converts the six freedoms of a part's end between the model's codes and spring units and those
 * of the dialog, and keeps the dialog fields of an end in step. Field names are put together from
 * a direction and the end's suffix, so the same functions serve each end. The combination menu and
 * the rotated option are worked out from the detailed fields, and a choice in either of them is
 * carried back into those fields.
 */
#include "analysis/dialogs/restraints.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/value_formats.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace {

constexpr int partial = 3;                        // its spring is the share that is kept
constexpr int spring = 112, turningSpring = 210;  // kinds of units

// 0 and 1 change places between model and dialog, 2 and 3 stay, and others become 0. Applied twice
// it gives 0 to 3 back, so it serves reading and writing.
int swapped(int code) { return code == 0 || code == 1 ? 1 - code : code == 2 || code == partial ? code : 0; }
// How many dialog units make one of the model's: 5 in one of the first three directions shows as
// 5000, and 2000 in a turning one as 2. A partial share isn't scaled.
double unitOf(size_t direction, int code) { return code == partial ? 1 : direction < 3 ? 1000 : 0.001; }

int32_t integer(const std::string& field) {
    int32_t value = 0;
    diaGetFieldValue(field.c_str(), &value);
    return value;
}
void setInteger(const std::string& field, int32_t value) { diaSetFieldValue(field.c_str(), &value); }
std::string typeField(const char* direction, const std::string& end) { return direction + ("_type" + end); }

// Type 1 sets the direction's bit, so 0b000111 means that the first three are 1 and the rest 0.
// The same bits can stand for different entries: all six set gives 0 for a support and 2 for a
// connection.
int combinationOf(const std::string& end, bool isSupport) {  // 4: none of the ready-made ones
    int held = 0;                                            // a bit for each direction
    for (size_t i = 0; i < 6; ++i) {
        const int type = integer(typeField(adDirections[i], end));
        if (type > 1) return 4;
        held |= type << i;
    }
    if (held == 0b111111) return isSupport ? 0 : 2;
    if (held == 0b000111) return isSupport ? 1 : 4;
    if (held == 0b001111 && !isSupport) return 3;
    return held == 0 && isSupport ? 5 : 4;
}

std::string axisField(const std::string& end, char axis, char part) { return "support" + end + "_local" + axis + '_' + part; }

// The matching type field has the same name with "type" in place of "spring". It is asked first,
// because a partial share is formatted as another quantity than a real spring.
const void* diaPartAnalysisTabSpringValueFormatCB(const char* dialog, const char* field, int type, const void* value,
                                                  const char* typeName) {
    std::string kind = field ? field : "";
    const size_t place = kind.find("spring");
    if (place == kind.npos) return nullptr;
    if (integer(kind.replace(place, 6, "type")) == partial) return diaFormatQuantity<400>(dialog, field, type, value, typeName);
    return kind.starts_with('r') ? diaFormatQuantity<turningSpring>(dialog, field, type, value, typeName)
                                 : diaFormatQuantity<spring>(dialog, field, type, value, typeName);
}

}  // namespace

DA_CALLBACK(diaPartAnalysisTabSpringValueFormatCB);

void adReadRestraint(const Restraint_s& restraint, const adRestraintFields_s& fields) {
    for (size_t i = 0; i < 6; ++i) {
        *fields.types[i] = swapped(restraint.code[i]);
        *fields.springs[i] = restraint.spring[i] * unitOf(i, restraint.code[i]);
    }
}
bool adWriteRestraint(const adRestraintFields_s& fields, bool onlyEnabled, Restraint_s& restraint) {
    bool isAny = false;
    for (size_t i = 0; i < 6; ++i) {
        if (onlyEnabled && !*fields.enables[i]) continue;
        restraint.code[i] = swapped(*fields.types[i]);
        // Needs the code set just before, as a partial share has another divisor than a spring.
        restraint.spring[i] = *fields.springs[i] / unitOf(i, restraint.code[i]);
        isAny = true;
    }
    return isAny;
}

void adUpdateRestraintFields(const std::string& end, bool isSupport, bool isOn) {
    for (const char* direction : adDirections) {
        diaSetFieldAttributeFlag(typeField(direction, end), diaFieldSensitive, isOn);
        const int type = integer(typeField(direction, end));
        diaSetFieldAttributeFlag(direction + ("_spring" + end), diaFieldSensitive, isOn && type >= 2);
        const std::string unit = type == partial ? "" : untGetUnitLabel(*direction == 'r' ? turningSpring : spring);
        diaFieldSetLabelText(direction + ("_spring_unit" + end), unit.c_str());
    }
    diaSetFieldAttributeFlag("restraint_combination" + end, diaFieldSensitive, isOn);
    setInteger("restraint_combination" + end, combinationOf(end, isSupport));
}

// The reverse of combinationOf: 3 is 0b001111, so the first four directions get type 1 and the
// last two 0. Numbers outside 0 to 5 are taken as 2. With 4 the fields and isSupport stay as they
// were.
bool adTakeRestraintCombination(const std::string& end, int combination, bool& isSupport) {
    constexpr int unchanged = 4, held[] = {0b111111, 0b000111, 0b111111, 0b001111, 0, 0};
    if (combination == unchanged) return false;
    const int wanted = combination >= 0 && combination <= 5 ? combination : 2;
    for (size_t i = 0; i < 6; ++i) {
        setInteger(typeField(adDirections[i], end), held[wanted] >> i & 1);
        diaEnableOnCB(nullptr, nullptr, (typeField(adDirections[i], end) + "_enable").c_str());
    }
    isSupport = wanted == 0 || wanted == 1 || wanted == 5;
    return true;
}

void adShowSupportAxes(const std::string& end, const Vector_c& x, const Vector_c& y) {
    for (const auto& [axis, v] : {std::pair('x', x), {'y', y}})
        for (const auto& [part, value] : {std::pair('x', v.x), {'y', v.y}, {'z', v.z}})
            diaSetFieldValue(axisField(end, axis, part).c_str(), &value);
}
void adSupportAxesFromPlane(const std::string& end) {
    adShowSupportAxes(end, geometry::DirectionToGlobal({1, 0, 0}), geometry::DirectionToGlobal({0, 1, 0}));
    diaEnableOnCB(nullptr, nullptr, ("support" + end + "_rotation_enable").c_str());
    adUpdateRotatedOption(end);
}
void adUpdateRotatedOption(const std::string& end) {
    const auto axis = [&](char name) {
        Vector_c v;
        for (const auto& [part, value] : {std::pair('x', &v.x), {'y', &v.y}, {'z', &v.z}})
            diaGetFieldValue(axisField(end, name, part).c_str(), value);
        return v;
    };
    // A squared distance, so axes up to 0.01 off the global ones pass as not rotated: (1, 0.005,
    // 0) differs by 0.000025.
    const auto is = [](const Vector_c& a, const Vector_c& b) { return geometry::Dot(a - b, a - b) <= 0.0001; };
    const bool isRotated = !is(axis('x'), {1, 0, 0}) || !is(axis('y'), {0, 1, 0});
    setInteger("optionmenu_rotated" + end, isRotated);
    diaSetFieldAttributeFlag("container_rotations" + end, diaFieldVisible, isRotated);
}
// Here the option leads and the axes follow: turned off, they go back to the global ones; turned
// on, the fields keep their values.
void adSupportRotationChanged(const std::string& end) {
    const bool isRotated = integer("optionmenu_rotated" + end) != 0;
    if (!isRotated) adShowSupportAxes(end, {1, 0, 0}, {0, 1, 0});
    diaSetFieldAttributeFlag("container_rotations" + end, diaFieldVisible, isRotated);
}
