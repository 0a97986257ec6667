/*
 * Chooses by unit kind how a field is formatted, which callback it gets, and whether a button
 * beside it offers a choice. The functions keep no state: they pick a handler and a parameter
 * string and pass them to od_set_format_callback or od_set_field_callback. These are not told an
 * attribute, so a call has to follow the definition of the one it is meant for. Related controls
 * are tied by name alone: the field "grade" goes with the check box "grade_en" and the button
 * "grade_btn".
 */
#include "dialogs/object/engine/unit_kinds.h"

#include "dialogs/controls/file_fields.h"
#include "dialogs/controls/value_formats.h"
#include "dialogs/object/connections/catalog_fields.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/field_callbacks.h"

namespace {

// The quantity is a template argument of the formatter, so a number known only at run time has to
// be compared with each one listed. A quantity that isn't in the list gives null; a new one must
// be added there to get a formatter.
template <int... quantities>
da_handler_t commonFormatter(int quantity) {
    da_handler_t found = nullptr;
    ((quantity == quantities ? void(found = da_bind<diaFormatQuantity<quantities>>) : void()), ...);
    return found;
}

// Fixes the last argument of the helper, because a bound handler has no place for it.
const void* formatTemperature(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyTemperatureFormatter(dialog, field, type, value, typeName, 300);
}

const void* formatPerTemperature(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyPerTemperatureFormatter(dialog, field, type, value, typeName, 310);
}

da_handler_t formatterOf(int valueType, int unitKind) {
    switch (unitKind) {
        // The only case here where the storage of the value decides: doubles get 400, other kinds
        // -2.
        case OD_UNIT_NUMBER: return commonFormatter<-2, 400>(od_storage_kind(valueType) == OD_KIND_DOUBLE ? 400 : -2);
        case OD_UNIT_FACTOR: return da_bind<diaFormatQuantity<400>>;
        case OD_UNIT_TEXT:
        case OD_UNIT_MATERIAL:
        case OD_UNIT_FILE_IN:
        case OD_UNIT_FILE_OUT:
        case OD_UNIT_REBAR_STIRRUP:
        case OD_UNIT_COMPONENT_NAME:
        case OD_UNIT_REBAR_MESH:
        case OD_UNIT_COMPONENT_STANDARD_FILE:
        case OD_UNIT_REBAR_GRADE: return da_bind<diaFormatQuantity<-1>>;
        case OD_UNIT_DISTANCE:
        case OD_UNIT_REBAR_RADIUS: return da_bind<diaFormatLength<10>>;
        case OD_UNIT_PROFILE: return da_findcallback("dia_format_param_prof_callback");
        case OD_UNIT_TEXT_LIST_DISTANCE: return da_bind<diaFormatList<10>>;
        case OD_UNIT_DEFORMATION: return da_bind<diaFormatLength<12>>;
        case OD_UNIT_DIMENSION: return da_bind<diaFormatLength<14>>;
        case OD_UNIT_RADIUSOFINERTIA: return da_bind<diaFormatLength<16>>;
        case OD_UNIT_TEMPERATURE: return da_bind<formatTemperature>;
        case OD_UNIT_THERMDILATCOEFF: return da_bind<formatPerTemperature>;
        case OD_UNIT_DATE: return da_bind<diaFormatDate<401>>;
        case OD_UNIT_DATE_TIME_SEC: return da_bind<diaFormatDate<403>>;
        case OD_UNIT_DATE_TIME_MIN: return da_bind<diaFormatDate<402>>;
        default:
            // Kinds without a case of their own go by their unit code. A code outside this list
            // leaves the attribute without a formatter.
            return commonFormatter<1, 2, 5, 20, 23, 31, 32, 40, 41, 60, 100, 102, 110, 112, 120, 122, 124, 131, 200, 205, 210>(
                od_unit_code(unitKind, valueType));
    }
}

int checkFile(const char* dialog, const char* field) {
    diaCheckFileFieldExists(dialog, field);
    return 0;
}

int browseFile(const char* dialog, const char* button, const char* checkBox) {
    diaBrowseForField(dialog, button, checkBox);
    return 0;
}

// Each entry names a field and its check box. For "mesh" the text begins
// "SET_MESH_CATALOG_TYPE_FIELD = meshCatalogType; SET_MESH_CATALOG_TYPE_FIELD_ENABLE =
// meshCatalogType_en; ". The dialog's fields must therefore be named with exactly these suffixes.
std::string meshParameter(const std::string& field) {
    constexpr std::pair<const char*, const char*> fields[] = {
        {"SET_MESH_CATALOG_TYPE_FIELD", "CatalogType"},
        {"SET_MESH_GRADE_FIELD", "Grade"},
        {"SET_LONGITUDINAL_DIAMETER_FIELD", "LongitudinalDiameter"},
        {"SET_CROSS_DIAMETER_FIELD", "CrossDiameter"},
        {"SET_LONGITUDINAL_PITCHING_FIELD", "LongitudinalPitch"},
        {"SET_CROSS_PITCHING_FIELD", "CrossPitch"},
        {"SET_LONGITUDINAL_LEFT_OVERHANG_FIELD", "LongitudinalLeft"},
        {"SET_CROSS_LEFT_OVERHANG_FIELD", "CrossLeft"},
        {"SET_LONGITUDINAL_RIGHT_OVERHANG_FIELD", "LongitudinalRight"},
        {"SET_CROSS_RIGHT_OVERHANG_FIELD", "CrossRight"},
        {"SET_CROSS_MESH_SIZE_FIELD", "CrossSize"},
        {"SET_LONGITUDINAL_MESH_SIZE_FIELD", "LongitudinalSize"},
        {"SET_SPACING_TYPE_FIELD", "SpacingType"},
    };
    std::string text;
    for (const auto& [key, suffix] : fields) text += key + (" = " + field) + suffix + "; " + key + "_ENABLE = " + field + suffix + "_en; ";
    return text;
}

}  // namespace

// Gives 0 and sets nothing when no formatter is found. Profiles have a formatter of their own,
// looked up by name, and get an empty parameter.
int od_set_attribute_formatter_by_unit_kind(int valueType, int unitKind) {
    const da_handler_t formatter = formatterOf(valueType, unitKind);
    return formatter && od_set_format_callback(formatter, unitKind == OD_UNIT_PROFILE ? "" : "QZ_MACRO");
}

bool od_unit_kind_has_list(int kind) {
    // The range relies on the order of the enumeration: a kind inserted between these two counts
    // as one with a list.
    return kind == OD_UNIT_BOLT_STANDARD || kind == OD_UNIT_BOLT_SIZE ||
           (kind >= OD_UNIT_STUD_STANDARD && kind <= OD_UNIT_HOLE_DIRECTION) || kind == OD_UNIT_BOLT_TYPE;
}

// A kind with a list can still give 0: OD_UNIT_BOLT_SIZE passes the test but has no case in
// od_attach_select_callback.
int od_attach_list_callback_by_unit_kind(int unitKind, const std::string& field) {
    return od_unit_kind_has_list(unitKind) && !field.empty() ? od_attach_select_callback(unitKind, field) : 0;
}

// Callbacks for profiles, materials, grades and input files are given the name of the field's
// check box; those for bolts, studs and holes get no parameter.
int od_attach_select_callback(int unitKind, const std::string& field) {
    const std::string checkBox = field + "_en";
    switch (unitKind) {
        case OD_UNIT_PROFILE: return od_set_field_callback(da_bind<diaSelectProfileForFieldCB>, checkBox.c_str());
        case OD_UNIT_MATERIAL:
        case OD_UNIT_REBAR_GRADE: return od_set_field_callback(da_bind<diaSelectMaterialForFieldCB>, checkBox.c_str());
        case OD_UNIT_FILE_IN: return od_set_field_callback(da_bind<checkFile>, checkBox.c_str());
        case OD_UNIT_BOLT_STANDARD: return od_set_field_callback(da_bind<dia_od_fill_bolt_size_menu>, nullptr);
        case OD_UNIT_STUD_STANDARD: return od_set_field_callback(da_bind<dia_od_fill_stud_size_menu>, nullptr);
        case OD_UNIT_STUD_SIZE: return od_set_field_callback(da_bind<dia_od_fill_stud_length_menu>, nullptr);
        case OD_UNIT_HOLE_TYPE: return od_set_field_callback(da_bind<dia_od_fill_slot_direction_menu>, nullptr);
        case OD_UNIT_BOLT_TYPE: return od_set_field_callback(da_bind<dia_od_fill_site_workshop_menu>, nullptr);
        default: return 0;
    }
}

// Each kind listed here needs a case in od_attach_select_button_callback too, or its button is
// created without a callback and od_add_browse_button_by_unit_kind gives 0.
bool od_unit_kind_has_browse_button(int kind) {
    for (const int withButton :
         {OD_UNIT_PROFILE, OD_UNIT_MATERIAL, OD_UNIT_FILE_IN, OD_UNIT_FILE_OUT, OD_UNIT_REBAR_MAIN, OD_UNIT_REBAR_STIRRUP,
          OD_UNIT_COMPONENT_NAME, OD_UNIT_REBAR_MESH, OD_UNIT_COMPONENT_STANDARD_FILE, OD_UNIT_REBAR_SIZE})
        if (kind == withButton) return true;
    return false;
}

int od_add_browse_button_by_unit_kind(int unitKind, const std::string& field, int x, int y) {
    if (!od_unit_kind_has_browse_button(unitKind) || field.empty()) return 0;
    // Has to come before the button is created, while the field is still the attribute defined
    // last. The result is ignored because some kinds with a button, such as OD_UNIT_FILE_OUT, have
    // no callback for the field itself.
    od_attach_select_callback(unitKind, field);
    // The button stands 4 units further in y than the position given: y 100 puts it at 104.
    const od_field_s button{OD_PUSHBUTTON, unitKind, 1, field + "_btn", "...", 0, false, "", x, y + 4, 24, 18};
    return od_create_attribute(button) && od_attach_select_button_callback(unitKind, button.name);
}

// Finds the field from the button's name: "grade_btn" gives "grade", and pair becomes "TextField =
// grade; CheckButton = grade_en". A name without "_btn" is taken as the field itself.
int od_attach_select_button_callback(int unitKind, const std::string& button) {
    const std::string field = button.ends_with("_btn") ? button.substr(0, button.size() - 4) : button;
    const std::string pair = "TextField = " + field + "; CheckButton = " + field + "_en";
    const auto attach = [](da_handler_t function, const std::string& parameter) {
        return od_set_field_callback(function, parameter.c_str());
    };
    // The form of the parameter depends on the handler: some take the pair, browseFile only the
    // check box, others only the field. Changing a handler means checking its parameter as well.
    switch (unitKind) {
        case OD_UNIT_PROFILE: return attach(da_findcallback("dia_crosssect_attr_select_prof_cb"), pair);
        case OD_UNIT_MATERIAL: return attach(da_findcallback("dia_crosssect_attr_select_mat_cb"), pair);
        case OD_UNIT_FILE_IN:
        case OD_UNIT_FILE_OUT: return attach(da_bind<browseFile>, field + "_en");
        case OD_UNIT_REBAR_MAIN: return attach(da_bind<dia_select_rebar_cb>, pair + "; RebarType = Main");
        case OD_UNIT_REBAR_STIRRUP: return attach(da_bind<dia_select_rebar_cb>, pair + "; RebarType = Stirrup");
        case OD_UNIT_REBAR_SIZE: return attach(da_bind<dia_select_rebar_cb>, pair + "; RebarType = Unknown");
        case OD_UNIT_COMPONENT_NAME: return attach(da_bind<dia_select_component_cb>, field);
        case OD_UNIT_REBAR_MESH: return attach(da_findcallback("diaSelectMeshCatalogTypeCB"), meshParameter(field));
        case OD_UNIT_COMPONENT_STANDARD_FILE: return attach(da_bind<dia_select_attribute_file_cb>, field);
        default: return 0;
    }
}
