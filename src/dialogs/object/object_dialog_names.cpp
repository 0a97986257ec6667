/*
 * Finds the dialog that belongs to a model object, and marks in a component's dialog which
 * attributes the object holds. Most types have a fixed name in a table; the others depend on the
 * object's record, on the handle or on a selection of the component's dialog.
 * dia_mark_component_attributes builds on that name to select the class whose fields it marks.
 */
#include "dialogs/object/object_dialog_names.h"

#include <algorithm>

#include "base/model_library.h"
#include "corpa/records/rebar.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/parts/part_reading.h"
#include "fundora/log.h"

namespace {

// Looked up before the switch, so a type listed here never reaches a case there, and its sub is
// ignored. An empty name means a known type without a dialog; it is returned without the log entry
// that unknown types get.
constexpr std::pair<int, const char*> fixedNames[] = {{DB_POINT, "point_information"},
                                                      {DB_RASTER, "dia_grid_dialog"},
                                                      {DB_FITTING, "fitting_dialog"},
                                                      {DB_SCREW, "screw_attrib"},
                                                      {DB_CUT, "cut_dialog"},
                                                      {DB_WELDING, "welding_attrib"},
                                                      {DB_LINE, "dia_construction_line"},
                                                      {DB_PLANE, "diaPlaneDialogEdit"},
                                                      {DB_CIRCLE, "dia_construction_circle"},
                                                      {DB_FOREIGN_OBJECT, "reference_object_dialog"},
                                                      {DB_POINT_LOAD, "diaLoadMPointLoad"},
                                                      {DB_LINE_LOAD, "diaLoadMLineLoad"},
                                                      {DB_AREA_LOAD, "diaLoadMAreaLoad"},
                                                      {DB_UNIFORM_LOAD, "diaLoadMDistributedLoad"},
                                                      {DB_DISTANCE, "diaDistanceDialogEdit"},
                                                      {DB_SKETCH, "diaSketchDistanceDialogEdit"},
                                                      {DB_SKETCH_ITEM, "diaSketchDistanceDialogEdit"},
                                                      {DB_PARAMETER, "diaParameterTable"},
                                                      {DB_REBAR_SPLICE, "rebar_splice"},
                                                      {DB_CHAMFER, "chamfer"},
                                                      {DB_VIEW, "dia_view_dialog"},
                                                      {DB_REFERENCE_MODEL, ""},
                                                      {DB_REFERENCE_MODEL_OBJECT, ""},
                                                      {DB_EXTERNAL_OBJECT, ""},
                                                      {900011, ""}};

// Handles up to the corner count are the corners themselves: with 4 corners, sub 4 gives the
// chamfer dialog and sub 5 gives "dia_move". Callers handle sub 0 before.
std::string dialogOfHandle(int id, int sub) { return sub > models().GetCornerCount(id) ? "dia_move" : "dia_chamfer_dialog"; }

}  // namespace

std::string diaGetObjectDialogName(int id, int sub) {
    const int type = models().dbGetObjectType(id);
    if (const auto fixed = std::ranges::find(fixedNames, type, &std::pair<int, const char*>::first); fixed != std::end(fixedNames))
        return fixed->second;
    // The cases for components change the current selection to learn the dialog name. The returned
    // string is built before this scope ends, so it still names the dialog selected in between.
    const jointCurrentScope_c restoring;
    switch (type) {
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT: {
            const std::optional<db_part_s> part = dia_read_part(id);
            // A handle decides before the part does, so a part that can't be read gives an empty
            // name only when sub is 0.
            return sub ? dialogOfHandle(id, sub) : part ? dia_part_dialog_of(*part).dialog : "";
        }
        case DB_SURFACING: return sub ? dialogOfHandle(id, sub) : "surfacing_dialog";
        case DB_JOINT: return od_select_component_object(id) ? od_current_kit_dialog() : "";
        case DB_MACRO: return od_select_macro_object(id) ? od_current_kit_dialog() : "";
        case DB_COMPONENT: {
            // The record must be read first, since it supplies the name by which the dialog is
            // selected.
            db_common_s object;
            return models().ReadObjectRecord(id, type, object) && od_select_object_dialog(object.name) ? od_current_kit_dialog() : "";
        }
        case DB_REBAR: {
            db_rebar_s bars;
            // Bars of kind 0 count as single, and so does a record that can't be read.
            return models().ReadObjectRecord(id, type, bars) && bars.kind != 0 ? "rebar_group" : "single_rebar";
        }
        default: logPrintf(1, "unknown object type (diaGetObjectDialogName) %d \n", type); return "";
    }
}

// False means that the object is neither a joint nor a macro. True doesn't promise marks: it is
// also returned when the class of its dialog can't be selected.
bool dia_mark_component_attributes(int id, int sub) {
    const int type = models().dbGetObjectType(id);
    if (type != DB_JOINT && type != DB_MACRO) return false;
    const jointCurrentScope_c restoring;
    // The scope inside diaGetObjectDialogName has ended by now, so the class has to be selected
    // again by name.
    if (!od_select_class_of_kit_dialog(diaGetObjectDialogName(id, sub).c_str())) return true;
    const std::vector<model::ComponentAttribute_s> held = models().GetComponentAttributes(id);
    // Names from the definition are needed to switch fields off. If the definition has A and B and
    // the object holds B and C, then A gets 0, and B and C get 1. B is visited twice with the same
    // result.
    std::vector<std::string> names;  // all that it can have: the parameters of its definition too
    for (const model::ParameterRecord_s& parameter : models().GetParameterRecords(id)) names.push_back(parameter.name);
    for (const model::ComponentAttribute_s& attribute : held) names.push_back(attribute.name);
    // Names without a field in the dialog are skipped, and fields that neither list names keep
    // their in_use.
    for (const std::string& name : names)
        if (od_attribute_s* field = od_find_attribute(name))
            field->dialog.in_use = std::ranges::count(held, name, &model::ComponentAttribute_s::name) > 0;
    return true;
}
