/*
 * Hands the name of the called function to pendingCall and then answers a fixed 0 or false, except
 * that jntmGetComponentKind gives 5 and jntmGetComponentNumberInKind gives back its argument.
 * Reference arguments stay as the caller passed them.
 */
#include "components/master/applications.h"
#include "components/master/component_numbers.h"
#include "components/master/joint_input.h"
#include "components/rpc/launch.h"
#include "fundora/pending_call.h"

using namespace component;

int LaunchComponentApplication(const std::string&, const std::string&, ShellHandle_t*) {
    return pendingCall("LaunchComponentApplication"), 0;
}
// With false isSteady doesn't look at the name, and jntmRunAsPrecedent runs the application
// without noting or repeating.
bool jntmGetApplicationName(int, std::string&) { return pendingCall("jntmGetApplicationName"), false; }
// On false jts_run_standard_macro answers 0 without sending mcmd_run_macro.
bool jntmConnectApplication(int) { return pendingCall("jntmConnectApplication"), false; }
int jntmDetailInOtherApplication(Vector_c, Vector_c, Vector_c, qz_joint_t&, qz_number_pair_t, qz_joint_parameters_t, qz_screw_parameters_t,
                                 qz_weld_parameters_t, int) {
    return pendingCall("jntmDetailInOtherApplication"), 0;
}
int jntmJointInOtherApplication(Vector_c, Vector_c, Vector_c, qz_joint_t&, qz_number_pair_t, qz_joint_parameters_t, qz_screw_groups_t&,
                                qz_weld_parameters_t, int, int) {
    return pendingCall("jntmJointInOtherApplication"), 0;
}
int jntmGetJointAttributesByFile(int, const std::string&, qz_joint_parameters_t&, qz_screw_groups_t&, qz_weld_parameters_t&) {
    return pendingCall("jntmGetJointAttributesByFile"), 0;
}
int jntmGetComponentKind(int) { return pendingCall("jntmGetComponentKind"), 5; }
int jntmGetComponentNumberInKind(int number) { return pendingCall("jntmGetComponentNumberInKind"), number; }
