#include "openapi/drawings/core_calls.h"

#include <algorithm>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "commands/acmd_selector.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/user_commands.h"
#include "fundora/property.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/object_handler.h"
#include "shell/lifecycle/undo_redo.h"

namespace {

constexpr bool handled = false, refused = true;

// --- Picks -------------------------------------------------------------------------------------------------

bool pick(const std::vector<Vector_c>& points, const Ids_t& objects = {}) {
    if (!objects.empty()) dotGrPickerBeginPick(objects);
    dotGrPickerSetWorld(dotGrSheetWorld);
    dotGrPickerEndPick(points);
    RunSynchronizationCallback();
    return handled;
}

Ids_t firstPart() {
    for (const int id : dotGrLibrary().GetObjectIds(GR_O_DRAWING_PART))
        if (dotGrLibrary().GetModelObjectKind(id) == GR_K_PART) return {id};
    return {};
}

bool sendEvent(dotGrCoreCallRecord& record, int (*handler)(const fnk_event_t*, const char*)) {
    if (record.pointCount > int(std::size(record.y))) return refused;
    const std::string workarea = dotRead(record.workarea), world = dotRead(record.world);
    std::vector<double> x(record.x, record.x + std::max(record.pointCount, 0)), y(record.y, record.y + std::max(record.pointCount, 0));
    if (!dotAreNumbers(x) || !dotAreNumbers(y)) return refused;
    const fnk_event_t event{record.event, workarea.c_str(), world.c_str(), 0, int(x.size()), record.delta, record.button, 0,
                            x.data(),     y.data()};
    handler(&event, "");
    return handled;
}

// --- View --------------------------------------------------------------------------------------------------

bool zoom(double factor) {
    const char* const window = dau_getactiveworkareaname();
    double area[4];
    int width = 0, height = 0;
    if (!window || !(factor > 1e-6 && factor < 1e6) || kit_daw_getworkareacoordinates(window, area) != FNK_ERROR_OK) return refused;
    kit_daw_getworkareasize(window, &width, &height);
    area[2] = area[0] + width / factor, area[3] = area[1] + height / factor;
    return width && height && kit_daw_setworkareacoordinates(window, area) == FNK_ERROR_OK ? handled : refused;
}

bool setSnapGrid(const dotGrCoreCallRecord& record) {
    if (!dotAreNumbers(record.snapGrid)) return refused;
    const std::string prefix = dotGrLibrary().GetEditorMode() == drawings::EDITOR_DRAWING ? "QZ_DRAWING_SNAP_" : "QZ_SNAP_";
    const char* const names[] = {"GRID_SPACING_X", "GRID_SPACING_Y", "GRID_SPACING_Z", "GRID_DELTA_DX", "GRID_DELTA_DY", "GRID_DELTA_DZ"};
    for (size_t i = 0; i < std::size(names); ++i)
        if (const std::string name = prefix + names[i]; optOptions_c::Get().GetOptionType(name))
            optOptions_c::Get().SetDouble(name, record.snapGrid[i]);
    optOptions_c::Get().SetBool(prefix + "ACTIVATE_GRID", record.isSnapGridOn != 0);
    return handled;
}

// --- Options -----------------------------------------------------------------------------------------------

void define(const std::string& name, int type) {
    sysPropertyHandler_c& properties = *sysPropertyHandler_c::CreateInstance();
    if (!properties.IsKnown(name)) properties.Register({.name = name, .type = type});
}

bool setOption(const dotGrCoreCallRecord& record) {
    enum Type_e { TEXT = 1, INTEGER = 2, DOUBLE = 3, BOOLEAN = 4 };
    const std::string name = dotRead(record.optionName);
    if (name.empty() || (record.optionType != TEXT && !(std::abs(record.value) < 2147483647.0))) return refused;
    switch (record.optionType) {
        case TEXT: sysSetProperty(name, dotRead(record.optionText)); break;
        case INTEGER:
            define(name, 2);
            sysSetPropertyInt(name, int(record.value));
            optOptions_c::Get().SetInt(name, int(record.value));
            break;
        case DOUBLE:
            define(name, 3);
            sysSetPropertyDouble(name, record.value);
            optOptions_c::Get().SetDouble(name, record.value);
            break;
        case BOOLEAN:
            define(name, 1);
            sysSetPropertyBool(name, record.value == 1);
            optOptions_c::Get().SetBool(name, record.value == 1);
            break;
    }
    return handled;
}

bool call(dotGrCoreCallRecord& record) {
    const Vector_c first{100, 200, 0}, second{100, 300, 0};
    switch (record.call) {
        case DOT_GR_PICK_POINT: return pick({first});
        case DOT_GR_UNDO: cmdPerformUndo(); return handled;
        case DOT_GR_REDO: cmdRedo(); return handled;
        case DOT_GR_MOUSE_EVENT: return sendEvent(record, acmd_selector_filter);
        case DOT_GR_CURSOR_EVENT: return sendEvent(record, acmd_selector_cursor);
        case DOT_GR_PICK_TWO_POINTS: return pick({first, second});
        case DOT_GR_PICK_PART: return pick({first}, firstPart());
        case DOT_GR_IS_IDLE: return !acmd_gr_query_flag();
        case DOT_GR_INTERRUPT: acmd_interrupt(); return handled;
        case DOT_GR_ZOOM: return zoom(record.value);
        case DOT_GR_SNAP_GRID: return setSnapGrid(record);
        case DOT_GR_SET_OPTION: return setOption(record);
        default: return refused;
    }
}

}  // namespace

uint32_t dotGrExportCoreInternalCallsHandler(dotGrCoreCallRecord* record) {
    return !dotServe([](dotGrCoreCallRecord& r) { return call(r) == handled; }, record);
}
