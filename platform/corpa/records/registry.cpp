/*
 * Makes the record structs known to the store through one call of RegisterRecords, whose type list
 * names each of them. The call sits in the initializer of a static local, so it runs when control
 * first gets there and is skipped later.
 */
#include "corpa/records/registry.h"

#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/records/schedule.h"
#include "corpa/records/service_records.h"
#include "corpa/records/sketch.h"

void RegisterModelRecords() {
    // Threads that arrive during the first call wait until the initializer is done. Were it to
    // throw, the variable would stay uninitialized and the next call would try again.
    static const bool registered = [] {
        model::store::RegisterRecords<db_point_s, db_part_s, db_cut_s, db_chamfer_s, db_surface_s, db_bolt_s, db_weld_s, db_joint_c_tag,
                                      db_macro_c_tag, db_common_s, db_distance_s, db_parameter_s, db_equation_s, db_assembly_s, db_grid_s,
                                      db_plane_s, db_construction_s, db_rebar_s, db_splice_s, db_loadgroup_s, db_load_s, db_worktype_s,
                                      db_task_s, db_dependency_s, db_hierarchic_s, db_pour_break_s, db_pour_s, db_reference_s, db_sketch_s,
                                      db_sketch_item_s, db_shape_s, db_project_c_tag, db_revision_c_tag, db_lot_c_tag, db_phase_c_tag,
                                      db_numbering_s, db_text_s, db_plan_s, db_deleted_s, applView_t, db_applwindow_s>();
        return true;
    }();
    (void)registered;
}
