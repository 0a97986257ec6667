/*
 * Fills the three primary axis fields of a load dialog from a picked part and draws that direction
 * in the model. The callback starts a command with the dialog's name and the wanted way as its
 * parameter, and diaSetPrimaryAxisFromPick takes such a parameter apart. showDirection reads the
 * axis back from the fields, so they must be written before it runs. Fields are reached through
 * the current dialog, so both entry points open a diaCurrentDialogScope_c first.
 */
#include "analysis/dialogs/load_panel.h"

#include <array>
#include <cmath>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/load.h"
#include "dialogs/controls/field_helpers.h"
#include "geometry/vector_math.h"
#include "view/dgl/temporary_graphics.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char* axes[] = {"PrimaryAxisX", "PrimaryAxisY", "PrimaryAxisZ"};

int integer(const char* field) {
    int32_t value = 0;
    diaGetFieldValue(field, &value);
    return value;
}

// A part stands for itself and an analysis part for its physical part. Other objects give 0, which
// callers take as no part.
int partOf(int object) {
    const int type = models().dbGetObjectType(object);
    return type == DB_PART ? object : type == DB_ANALYSIS_PART ? analysis::Analysis_i::Get()->GetPhysicalPartOf(object) : 0;
}

// Only the first two axis points count, so a part with bends gives the direction of its first leg.
std::optional<Vector_c> directionOf(int part, bool perpendicular) {
    const std::vector<Vector_c> points = models().GetAxisPoints(part);
    if (points.size() < 2) return std::nullopt;
    Vector_c way = points[1] - points[0];
    // A quarter turn in the xy plane: (3000, 0, 0) becomes (0, 3000, 0). A part along z has
    // nothing left after this and ends in nullopt below.
    if (perpendicular) way = {-way.y, way.x, 0};
    if (geometry::Length(way) <= 0.001) return std::nullopt;
    way = geometry::Normalised(way);
    // Rounding noise, and the -0 that the turn can leave, would otherwise show up in the dialog
    // fields.
    for (double* value : {&way.x, &way.y, &way.z})
        if (std::abs(*value) < 1e-6) *value = 0;
    return way;
}

std::optional<Vector_c> placeOf(int object) {  // the middle of its points
    std::vector<Vector_c> points;
    db_load_s load;
    const int type = models().dbGetObjectType(object);
    if (type == DB_POINT_LOAD || type == DB_LINE_LOAD || type == DB_AREA_LOAD || type == DB_UNIFORM_LOAD) {
        if (models().ReadObjectRecord(object, type, load)) points = load.points;
    } else if (const int part = partOf(object)) {
        points = models().GetAxisPoints(part);
    }
    if (points.empty()) return std::nullopt;
    Vector_c sum;
    for (const Vector_c& point : points) sum += point;
    return sum / static_cast<double>(points.size());
}

void showDirection() {  // a line through each selected load and part, in all views
    static std::vector<int> lines;
    // The old lines go before the axis is checked, so an axis of zero length just clears the
    // display.
    for (const int line : std::exchange(lines, {})) dglRemoveTemporaryGraphic(line, 1);
    Vector_c way;
    diaGetFieldValue(axes[0], &way.x);
    diaGetFieldValue(axes[1], &way.y);
    diaGetFieldValue(axes[2], &way.z);
    if (geometry::Length(way) <= 0.01) return;
    // Half the length on either side of the load's middle, so the line is 2000 long however long
    // the typed axis is.
    const Vector_c half = geometry::Normalised(way) * 1000;
    for (const int object : selt_get_selected_ids())
        if (const std::optional<Vector_c> place = placeOf(object))
            lines.push_back(dglDrawTemporaryPolylineNewId(std::array{*place - half, *place + half}, {.colour = {1, 0, 0}, .width = 2}, -1));
    if (lines.empty()) msgShowInfo("info", "select_loads_or_parts_first");
}

int diaLoadMLoadPanelCB(const char* dialog, const char* field) {
    const std::string name = field ? field : "";
    const diaCurrentDialogScope_c scope{dialog};
    if (name == "LoadSpanning" || name == "AutoPrimaryAxisWeight") {
        diaRefreshLoadSpanning();
        diaEnableOnCB(dialog, field, (name + "Enable").c_str());
    }
    if (name == "GetParallelDirection") kit_das_startcommand("ailSetLoadPanelDirection", (std::string(dialog) + ";parallel").c_str());
    if (name == "GetPerpendicularDirection")
        kit_das_startcommand("ailSetLoadPanelDirection", (std::string(dialog) + ";perpendicular").c_str());
    if (name == "ShowPrimaryDirection") showDirection();
    return 0;
}

}  // namespace

DA_CALLBACK(diaLoadMLoadPanelCB);
DA_CALLBACK_AS(diaLoadMLoadPanelActivCB, diaLoadMLoadPanelCB);

// The weight can be typed only when the load spans both ways (2) and the weight is not automatic.
// With LoadSpanning 1 both fields are off.
int diaRefreshLoadSpanning() {
    const bool isDouble = integer("LoadSpanning") == 2;
    diaSetFieldAttributeFlag("AutoPrimaryAxisWeight", diaFieldSensitive, isDouble);
    diaSetFieldAttributeFlag("PrimaryAxisWeight", diaFieldSensitive, isDouble && !integer("AutoPrimaryAxisWeight"));
    return 1;
}

int diaSetPrimaryAxisFromPick(const char* parameter, int object) {
    const std::string text = parameter ? parameter : "";
    const size_t end = text.find(';');
    if (end == text.npos) return 0;
    const diaCurrentDialogScope_c scope{text.substr(0, end).c_str()};
    const int part = partOf(object);
    // Any ending other than ";perpendicular" counts as parallel.
    const std::optional<Vector_c> way = part ? directionOf(part, text.ends_with(";perpendicular")) : std::nullopt;
    // A wrong pick rings the bell and leaves the axis fields as they were.
    if (!scope || !way) {
        msgBell();
        return 0;
    }
    diaFieldSetDouble(axes[0], way->x);
    diaFieldSetDouble(axes[1], way->y);
    diaFieldSetDouble(axes[2], way->z);
    diaEnableOnCB(nullptr, axes[0], "PrimaryAxisEnable");
    showDirection();
    return 1;
}
