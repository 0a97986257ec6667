/*
 * Ties object types to class names and handle factories through one constant table. An object is
 * classified in two steps: SubKind reduces its record to a small number, and ClassOf looks for
 * that number together with the type. ClassNamed takes the other way in, from a name to its row.
 * Either way the caller gets a pointer into the table, whose make function creates the handle. The
 * sub kinds in the rows and the numbers that SubKind answers must agree, otherwise an object falls
 * to the general row of its type or to no class.
 */
#include "corpa/objects/classes.h"

#include <algorithm>
#include <iterator>

#include "corpa/objects/access.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/assembly.h"

namespace model::objects {

namespace {

// The constructor arguments are template parameters, so each combination becomes a plain function
// without parameters whose address fits Class_s::make and can stand in a constexpr table. They
// must therefore be compile-time constants. For example make<coPart_c, DB_PART, 2> calls new
// coPart_c(DB_PART, 2).
template <class C, auto... Arguments>
coCommonObject_c* make() {
    // Each call makes a new handle and the table keeps no pointer to it, so it is the caller's
    // from here on.
    return new C(Arguments...);
}

// The first row with the type and the sub kind names the class of an object; names that stand alone are only asked for.
constexpr Class_s classes[] = {
    {"co_point", DB_POINT, -1, make<coPoint_c>},
    {"co_part", DB_PART, 0, make<coPart_c>},
    {"co_polygon_plate", DB_PART, 1, make<coPart_c, DB_PART, 2>},
    {"co_polybeam", DB_PART, 2, make<coPart_c, DB_PART, 4>},
    {"co_brep_part", DB_PART, 5, make<coPart_c, DB_PART, 5>},
    {"co_partcut", DB_ANTIMATERIAL, 0, make<coPart_c, DB_ANTIMATERIAL, 0>},
    {"co_polygon_cut", DB_ANTIMATERIAL, 1, make<coPart_c, DB_ANTIMATERIAL, 2>},
    {"co_polybeam_cut", DB_ANTIMATERIAL, 2, make<coPart_c, DB_ANTIMATERIAL, 4>},
    {"co_brep_cut", DB_ANTIMATERIAL, 5, make<coPart_c, DB_ANTIMATERIAL, 5>},
    {"co_partadd", DB_ADDMATERIAL, 0, make<coPart_c, DB_ADDMATERIAL, 0>},
    {"co_polygon_add", DB_ADDMATERIAL, 1, make<coPart_c, DB_ADDMATERIAL, 2>},
    {"co_polybeam_add", DB_ADDMATERIAL, 2, make<coPart_c, DB_ADDMATERIAL, 4>},
    {"co_brep_add", DB_ADDMATERIAL, 5, make<coPart_c, DB_ADDMATERIAL, 5>},
    {"co_partcut", DB_WELD_CUT, -1, make<coPart_c, DB_WELD_CUT, 0>},
    {"qz_joint", DB_JOINT, -1, make<coJoint_c>},
    {"co_macro", DB_MACRO, -1, make<coCustomObject_c>},
    {"co_grid", DB_RASTER, -1, make<grdGrid_c>},
    {"co_fitting", DB_FITTING, -1, make<coFitting_c>},
    {"co_linecut", DB_CUT, -1, make<coFitting_c, DB_CUT>},
    {"co_bolt", DB_SCREW, -1, make<coBolt_c>},
    {"co_weld", DB_WELDING, -1, make<coWeld_c>},
    {"co_assembly", DB_ASSEMBLY, -1, make<coAssembly_c>},
    {"co_construction_line", DB_LINE, -1, make<coConstructionLine_c>},
    {"co_construction_circle", DB_CIRCLE, -1, make<coConstructionCircle_c>},
    {"co_grid_plane", DB_PLANE, 3, make<coPlane_c, 3>},
    {"co_user_plane", DB_PLANE, -1, make<coPlane_c>},
    {"co_plane", DB_PLANE, -1, make<coPlane_c>},
    {"co_component", DB_COMPONENT, -1, make<coUserComponent_c>},
    {"CoRebar.Single", DB_REBAR, REBAR_SINGLE, make<coRebar_c>},
    {"CoRebar.Group", DB_REBAR, REBAR_GROUP, make<coRebarGroup_c>},
    {"CoRebar.Strand", DB_REBAR, REBAR_STRAND, make<coRebarStrand_c>},
    {"CoRebar.Curve", DB_REBAR, REBAR_CURVE, make<coRebarGroup_c, REBAR_CURVE>},
    {"CoRebar.Circle", DB_REBAR, REBAR_CIRCLE, make<coRebarGroup_c, REBAR_CIRCLE>},
    {"CoRebar.Mesh.Rectangle", DB_REBAR, REBAR_MESH_RECTANGLE, make<coRebarMesh_c, REBAR_MESH_RECTANGLE>},
    {"CoRebar.Mesh.Polygon", DB_REBAR, REBAR_MESH_POLYGON, make<coRebarMesh_c>},
    {"CoRebar.Mesh.Bent", DB_REBAR, REBAR_MESH_BENT, make<coRebarMesh_c, REBAR_MESH_BENT>},
    {"CoRebar.Mesh", DB_REBAR, -1, make<coRebarMesh_c>},
    {"CoRebar", DB_REBAR, -1, make<coRebar_c>},
    {"CoRebarSplice", DB_REBAR_SPLICE, -1, make<coRebarSplice_c>},
    {"reference_object", DB_FOREIGN_OBJECT, REFERENCE_MODEL, make<rmReferenceObjectAggregate_c>},
    {"reference_object_part", DB_FOREIGN_OBJECT, -1, make<rmReferenceObjectAggregate_c, REFERENCE_CONTENT>},
    {"loadm_pointload", DB_POINT_LOAD, -1, make<coLoad_c, DB_POINT_LOAD>},
    {"loadm_lineload", DB_LINE_LOAD, -1, make<coLoad_c, DB_LINE_LOAD>},
    {"loadm_arealoadp", DB_AREA_LOAD, -1, make<coLoad_c, DB_AREA_LOAD>},
    {"loadm_areaload", DB_AREA_LOAD, -1, make<coLoad_c, DB_AREA_LOAD>},
    {"loadm_uniformload", DB_UNIFORM_LOAD, -1, make<coLoad_c, DB_UNIFORM_LOAD>},
    {"loadm_temperature", DB_TEMPERATURE_LOAD, -1, make<coLoad_c, DB_TEMPERATURE_LOAD>},
    {"loadm_temperatureload", DB_TEMPERATURE_LOAD, -1, make<coLoad_c, DB_TEMPERATURE_LOAD>},
    {"loadm_loadgroup", DB_LOADGROUP, -1, make<coLoadGroup_c>},
    {"co_distance", DB_DISTANCE, -1, make<coDistance_c>},
    {"co_inquire_distance", DB_DISTANCE, 1, make<coDistance_c, 1>},
    {"co_equation", DB_EQUATION, -1, make<coEquation_c>},
    {"co_parameter", DB_PARAMETER, -1, make<coParameter_c>},
    {"co_sketch", DB_SKETCH, -1, make<coSketch_c>},
    {"co_cross_section_sketch", DB_SKETCH, -1, make<coUserSection_c>},
    {"co_sketch_line", DB_SKETCH_ITEM, 1, make<coSketchItem_c, 1>},
    {"co_sketch_parallel_constraint", DB_SKETCH_ITEM, 3, make<coSketchItem_c, 3>},
    {"co_sketch_perpendicular_constraint", DB_SKETCH_ITEM, 4, make<coSketchItem_c, 4>},
    {"co_sketch_dimension_constraint", DB_SKETCH_ITEM, 5, make<coSketchItem_c, 5>},
    {"co_sketch_dimension_horizontal_constraint", DB_SKETCH_ITEM, 6, make<coSketchItem_c, 6>},
    {"co_sketch_dimension_vertical_constraint", DB_SKETCH_ITEM, 7, make<coSketchItem_c, 7>},
    {"co_sketch_coincident_constraint", DB_SKETCH_ITEM, 10, make<coSketchItem_c, 10>},
    {"co_sketch_fixed_constraint", DB_SKETCH_ITEM, 11, make<coSketchItem_c, 11>},
    {"co_sketch_horizontal_constraint", DB_SKETCH_ITEM, 12, make<coSketchItem_c, 12>},
    {"co_sketch_vertical_constraint", DB_SKETCH_ITEM, 13, make<coSketchItem_c, 13>},
    {"co_sketch_arc", DB_SKETCH_ITEM, 14, make<coSketchItem_c, 14>},
    {"co_sketch_circle", DB_SKETCH_ITEM, 15, make<coSketchItem_c, 15>},
    {"co_sketch_radial_dimension_constraint", DB_SKETCH_ITEM, 16, make<coSketchItem_c, 16>},
    {"co_sketch_angle_dimension_constraint", DB_SKETCH_ITEM, 17, make<coSketchItem_c, 17>},
    {"co_sketch_position_line", DB_SKETCH_ITEM, 18, make<coSketchItem_c, 18>},
    {"co_sketch_position_line", DB_SKETCH_ITEM, 19, make<coSketchItem_c, 19>},
    {"co_sketch_chamfer_constraint", DB_SKETCH_ITEM, 20, make<coSketchItem_c, 20>},
    {"co_sketch_item", DB_SKETCH_ITEM, -1, make<coSketchItem_c, 1>},
    {"co_sketch_line", DB_SKETCH_LINE, -1, make<coSketchItem_c, 1>},
    {"co_surface", DB_SURFACING, -1, make<coSurface_c>},
    {"co_face_surface", DB_SURFACING, 0, make<coSurface_c>},
    {"co_part_surface", DB_SURFACING, 1, make<coSurface_c, 1>},
    {"co_polygon_surface", DB_SURFACING, 2, make<coSurface_c, 2>},
    {"co_chamfer", DB_CHAMFER, -1, make<coChamfer_c>},
    {"co_task", DB_TASK, -1, make<coTask_c>},
    {"co_task_dependency", DB_DEPENDENCY, -1, make<coDependency_c>},
    {"co_task_worktype", DB_WORKTYPE, -1, make<coWorkType_c>},
    {"co_hierarchic_definition", DB_HIERARCHIC_DEFINITION, -1, make<coHierarchicObject_c, DB_HIERARCHIC_DEFINITION>},
    {"co_hierarchic_object", DB_HIERARCHIC_OBJECT, -1, make<coHierarchicObject_c>},
    {"co_pour_break", DB_POUR_BREAK, -1, make<coPourBreak_c>},
    {"co_pour_object", DB_POUR_OBJECT, -1, make<coPourObject_c>},
};

}  // namespace

// An exact sub kind wins wherever it stands, the general row with -1 only if the whole table has
// no exact one. DB_SURFACING with 1 passes co_surface, which is remembered, and ends at
// co_part_surface; DB_SKETCH_ITEM with 2 finds no row of its own and gets co_sketch_item. DB_PART
// has no general row, so a sub kind other than 0, 1, 2 or 5 gives null there.
const Class_s* ClassOf(int type, int sub) {
    const Class_s* any = nullptr;
    for (const Class_s& one : classes) {
        if (one.type != type) continue;
        if (one.sub == sub) return &one;
        // The first general row is kept, so the order of such rows matters: CoRebar.Mesh stands
        // before CoRebar and takes the rebars of other kinds, and loadm_arealoadp comes before
        // loadm_areaload. Swapping them would change the class name of existing objects.
        if (one.sub == -1 && !any) any = &one;
    }
    return any;
}

// Compares the text itself, exactly and with upper and lower case distinct. Where a name stands in
// two rows the first one answers: co_partcut gives the DB_ANTIMATERIAL row and not the one for
// DB_WELD_CUT, co_sketch_position_line gives sub kind 18 and not 19.
const Class_s* ClassNamed(std::string_view name) {
    const auto found = std::ranges::find(classes, name, &Class_s::name);
    // The end of the array is no row and must not be read, so it becomes null. A pointer that is
    // found stays valid, since the table is static.
    return found == std::end(classes) ? nullptr : found;
}

// An id without a row gives 0, the same answer as for a plain object of sub kind 0, so the result
// doesn't tell whether the object exists.
int SubKind(int id) {
    const store::Object_s* row = find(id);
    return row ? SubKind(*row->record) : 0;
}

int SubKind(const store::Record_s& of) {
    // Casting a pointer gives null when the record is of another type, so the tests below can
    // follow each other; a failed cast of the reference would throw.
    const store::Record_s* record = &of;
    if (const auto* part = dynamic_cast<const db_part_s*>(record)) {
        // Only the last decimal digit of a part's kind decides, higher digits are ignored: 14
        // counts as 4 and gives sub kind 2.
        const int units = part->kind % 10;
        // Translates the digit into the numbers of the table: 2 becomes 1, 3 and 4 become 2, 5
        // stays 5, and the rest becomes 0. The rows go the other way when they make a handle: the
        // one with sub kind 1 passes 2 to coPart_c, the one with 2 passes 4. Change both together.
        return units == 2 ? 1 : units == 3 || units == 4 ? 2 : units == 5 ? 5 : 0;
    }
    // From here on the record's own kind is passed on as it is, so a new kind needs a row only if
    // its class differs from the general one of its type.
    if (const auto* plane = dynamic_cast<const db_plane_s*>(record)) return plane->kind;
    if (const auto* rebar = dynamic_cast<const db_rebar_s*>(record)) return rebar->kind;
    if (const auto* assembly = dynamic_cast<const db_assembly_s*>(record)) return assembly->kind;
    if (const auto* reference = dynamic_cast<const db_reference_s*>(record)) return reference->kind;
    if (const auto* distance = dynamic_cast<const db_distance_s*>(record)) return distance->kind;
    if (const auto* surface = dynamic_cast<const db_surface_s*>(record)) return surface->kind;
    if (const auto* item = dynamic_cast<const db_sketch_item_s*>(record)) return item->kind;
    // Components and points have just a general row in the table, so their kind doesn't influence
    // which class ClassOf finds; it matters to those who ask for the sub kind itself.
    if (const auto* component = dynamic_cast<const db_component_fields_s*>(record)) return component->kind;
    if (const auto* point = dynamic_cast<const db_point_s*>(record)) return point->kind;
    // Records of other types have no sub kind; 0 leads ClassOf to their general row.
    return 0;
}

}  // namespace model::objects
