/*
 * Runs a connection by the route that fits its component: plugins, custom or external components,
 * and the standard joints of another application. The standard route checks the connection, fills
 * the records, takes hints from the component's dialog and then connects. That connection should
 * stay right before jcmd_run_standard_joint, which names no application and so depends on the
 * current target.
 */
#include "components/master/joint_master.h"

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "components/commands/component_creation.h"
#include "components/master/applications.h"
#include "components/master/component_numbers.h"
#include "components/master/joint_input.h"
#include "components/master/parameter_defaults.h"
#include "components/master/repeated_runs.h"
#include "components/master/run_common.h"
#include "components/rpc/client_calls.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_dialog_scope.h"
#include "fundora/log.h"

using namespace component;

namespace {

constexpr jntmComponent_t jntmPrecastOnlyJoints[] = {{3, 75},  {3, 76},  {3, 77},  {3, 78},   {3, 80},
                                                     {15, 10}, {15, 12}, {15, 14}, {15, 111}, {15, 1028}};

// Changes the connection itself, so it has to run before the records are filled from it. Only
// diameters that are still unset are replaced, from "diameter" and "diameter2" up to "diameter10";
// the option "Default" leaves them all alone.
void setDefaultBoltSize(AttributeBlock_c& values) {
    const std::string size = optOptions_c::Get().GetString("QZ_BOLT_SIZE");
    for (int group = 1; group <= 10 && size != "Default"; ++group) {
        const std::string name = "diameter" + (group > 1 ? std::to_string(group) : "");
        if (values.Get(name) == AttributeBlock_c::Value_t(UnsetDouble)) values.Set(name, tool_atof(size.c_str()));
    }
}

// Zero for what is not a detail. Otherwise a point object that comes first among the secondaries
// wins over the first point stored in the connection.
Vector_c detailPoint(const db_joint_c_tag& connection) {
    if (models().GetBaseNumber(connection.joint_no) <= FirstDetail) return {};
    if (db_point_s point; !connection.secondaries.empty() && models().ReadObjectRecord(connection.secondaries[0], DB_POINT, point))
        return point.p;
    return qzAssert(!connection.points.empty(), "e3point.id > 0") ? connection.points[0] : Vector_c{};
}

// Layouts 9 and 30 are passed on as they are. Of the others, 3 to 6, 8 and 10 to 14 give 0, and
// the rest, such as 1 and 7, give 1.
int runMode(int boltLayout) {
    constexpr int nBolts = 9, twoBolts = 30;
    if (boltLayout == nBolts || boltLayout == twoBolts) return boltLayout;
    const bool hasTwoGroups = (boltLayout >= 3 && boltLayout <= 6) || boltLayout == 8 || (boltLayout >= 10 && boltLayout <= 14);
    return hasTwoGroups ? 0 : 1;
}

}  // namespace

int jts_run_standard_joint(db_joint_c_tag& connection) {
    // The -2 keeps this refusal apart from the 0 of the other failures below.
    if (!jntmCheckPrecastOnlyJoint(connection.main, connection.joint_no, jntmPrecastOnlyJoints)) return -2;
    if (connection.secondaries.size() > qz_joint_t::MostSecondaries) {  // without some of them it would look finished
        logPrintf(1, "Component %d joins more than %d secondaries, and was not built\n", connection.id, int(qz_joint_t::MostSecondaries));
        return 0;
    }
    setDefaultBoltSize(connection.attributes);

    qz_joint_t joint;
    qz_joint_parameters_t parameters;
    qz_screw_groups_t screws;
    qz_weld_parameters_t welds;
    qz_initialize_joint_parameters(parameters);
    for (qz_screw_parameters_t& screw : screws) qz_initialize_screw_parameters(screw);
    qz_initialize_weld_parameters(welds);
    jntmFillJointInput(connection, joint, parameters, screws, welds);

    // Declared before the dialog scope, and therefore destroyed after it.
    const jointCurrentScope_c restoring;  // the user places the one next that was current
    const diaObjectDialogScope_c dialog{"joint"};
    const bool isDescribed = dialog && od_select_current_class(connection.joint_no, od_current_object_dialog());
    // Stays null when the dialog or its class isn't found; then the origin type remains as it was
    // filled, and layout 1 leads to mode 1.
    const od_object_s* const described = isDescribed ? od_current_object() : nullptr;
    // A negative origin type in the dialog stands for the last joint input value.
    if (described) joint.Set(joint.originType, described->originType < 0 ? ucmdLastJointInputValue() : described->originType);
    const int mode = runMode(described ? described->screwType : 1);

    Vector_c up = connection.up, point = detailPoint(connection);  // what comes back is not used
    // jntmConnectApplication has already recorded the reason when this fails.
    if (!jntmConnectApplication(connection.joint_no)) return 0;
    return jcmd_run_standard_joint(joint, connection.joint_no, mode, parameters, screws, welds, up, point);
}

int jts_run_custom_joint(db_joint_c_tag& connection) { return jntmRunCustom(connection.id, DB_JOINT, connection.name); }

int jts_execute_joint(db_joint_c_tag& connection) {
    const jntmRunScope_c restored;
    // Asked first, so a component that is a plugin takes this route even if one of the next tests
    // would hold too.
    if (models().IsPluginComponent(connection)) return jntmRunPlugin(connection.id, connection);
    if (models().IsCustomComponent(connection) || models().IsExternalComponent(connection)) return jts_run_custom_joint(connection);
    // The lambda holds the connection by reference, so it may be called only while this function
    // runs.
    return jntmRunAsPrecedent(connection, [&] { return jts_run_standard_joint(connection); });
}
