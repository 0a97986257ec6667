/*
 * Sends requests to the application that is the current target and waits for the answer. The
 * functions differ in their name and arguments; call does the rest: it packs the arguments, notes
 * the switches, sends, and unpacks into the same arguments. AsValue goes out only, while
 * AsReference and AsArray also bring back what the application changed. The order of the arguments
 * is part of the agreement with the application.
 */
#include "components/rpc/client_calls.h"

#include <initializer_list>
#include <string>

#include "base/model_library.h"
#include "component_client/message.h"
#include "components/commands/coordinate_systems.h"
#include "components/commands/plate_commands.h"
#include "components/rpc/rpclib.h"

using namespace component;

namespace {

// What an application switches for a while. One that ends in between can't switch it back, and all later work would go on that way.
struct Switches_s {
    // The values are read when the object is made, so it has to exist before the application gets
    // control.
    bool areContoursExcluded = models().AreInnerContoursExcluded();
    int imaginary = models().GetImaginarySwitch(), keepStatus = models().GetKeepStatus();
    int phase = models().GetCurrentPhase();
    std::string label = models().GetObjectLabel();  // of what is created next
    int isOriented = ucmdIsPolygonOrientationEnabled(), isNotified = ucmd_get_update_part_callback_status();

    // Keep status and phase are set only where they differ; the other switches are set in any
    // case.
    void Restore() const {
        models().SetInnerContoursExcluded(areContoursExcluded);
        models().SetImaginarySwitch(imaginary);
        if (models().GetKeepStatus() != keepStatus) models().SetKeepStatus(keepStatus);
        if (models().GetCurrentPhase() != phase) models().SetCurrentPhase(phase);
        models().SetObjectLabel(label);
        isOriented ? ucmdEnablePolygonOrientation() : ucmdDisablePolygonOrientation();
        ucmd_set_update_part_callback_status(isNotified);
    }
};

int call(std::string_view name, std::initializer_list<RpcArgument_s> arguments) {
    RpcMessage_s message;
    rpc_BeginCall(message, name);
    for (const RpcArgument_s& argument : arguments) rpc_PackItem(message, argument);
    const Switches_s before;
    // After a failed call the application may have stopped between switching and switching back,
    // so the whole set is restored. Nothing is unpacked, which leaves the caller's references and
    // arrays as they were.
    if (rpc_CallSend(message) != 0) {
        before.Restore();
        return 0;
    }
    // After a good call just these two are put back. Phase, label and the others stay as the
    // application left them, so a lasting change to them is kept.
    models().SetInnerContoursExcluded(before.areContoursExcluded);  // or all lists would count tubes as solid bars
    if (models().GetKeepStatus() != before.keepStatus) models().SetKeepStatus(before.keepStatus);
    return rpc_UnpackReturn(message, name, arguments);
}

}  // namespace

// Parameters and welds are copies that go out only. Joint, screws, up and detailPoint can come
// back changed, so a caller that needs the old values has to keep them.
int jcmd_run_standard_joint(qz_joint_t& joint, int number, int runMode, qz_joint_parameters_t parameters, qz_screw_groups_t& screws,
                            qz_weld_parameters_t welds, Vector_c& up, Vector_c& detailPoint) {
    return call("jcmd_run_standard_joint", {AsReference(joint), AsValue(number), AsValue(runMode), AsValue(parameters), AsArray(screws),
                                            AsValue(welds), AsReference(up), AsReference(detailPoint)});
}

int mcmd_run_macro(qz_macro_t& macro) { return call("mcmd_run_macro", {AsReference(macro)}); }

int mcmd_inquire_object_info(int id, int type) { return call("mcmd_inquire_object_info", {AsValue(id), AsValue(type)}); }

int mcmdDeveloperAboutInfo(std::array<char, 128>& name, std::array<char, 64>& version, std::array<char, 32>& date,
                           std::array<char, 128>& copyright) {
    // The elements are chars, so sizeof gives the room for text: 128, 64, 32 and 128. Each size
    // goes right behind its array.
    int sizes[] = {sizeof name, sizeof version, sizeof date, sizeof copyright};
    return call("mcmdDeveloperAboutInfo", {AsArray(name), AsValue(sizes[0]), AsArray(version), AsValue(sizes[1]), AsArray(date),
                                           AsValue(sizes[2]), AsArray(copyright), AsValue(sizes[3])});
}

// Sends no sizes, so both sides have to agree on 50, 20, 20 and 50 bytes.
int mcmd_developer_about_info(std::array<char, 50>& name, std::array<char, 20>& version, std::array<char, 20>& date,
                              std::array<char, 50>& copyright) {
    return call("mcmd_developer_about_info", {AsArray(name), AsArray(version), AsArray(date), AsArray(copyright)});
}

// A detail takes a single screw record by value, which doesn't come back, and no run mode.
int scmd_detail_in_other_application(Vector_c a, Vector_c b, Vector_c c, qz_joint_t& joint, qz_number_pair_t number,
                                     qz_joint_parameters_t parameters, qz_screw_parameters_t screw, qz_weld_parameters_t welds) {
    return call("scmd_detail_in_other_application", {AsValue(a), AsValue(b), AsValue(c), AsReference(joint), AsValue(number),
                                                     AsValue(parameters), AsValue(screw), AsValue(welds)});
}

// Unlike for a detail, the screws go as an array of groups that the application can change, and
// the run mode comes last.
int scmd_joint_in_other_application(Vector_c a, Vector_c b, Vector_c c, qz_joint_t& joint, qz_number_pair_t number,
                                    qz_joint_parameters_t parameters, qz_screw_groups_t& screws, qz_weld_parameters_t welds, int runMode) {
    return call("scmd_joint_in_other_application", {AsValue(a), AsValue(b), AsValue(c), AsReference(joint), AsValue(number),
                                                    AsValue(parameters), AsArray(screws), AsValue(welds), AsValue(runMode)});
}
