/*
 * Finds the application that owns a component number, connects to it and passes inquiries and runs
 * on to it. The remote calls take no target, so they come only after a successful connection.
 * jntmConnectApplication records a reason when it fails, while jntmInquireObjectInfo takes the
 * number from the stored object, may swap in the fallback application and just answers 0.
 */
#include "components/master/applications.h"

#include <algorithm>
#include <cstdlib>

#include "base/messages/message.h"
#include "base/model_library.h"
#include "component_client/channel.h"
#include "components/inp/applications.h"
#include "components/rpc/client_calls.h"
#include "components/rpc/rpclib.h"
#include "corpa/objects/left_behind.h"
#include "corpa/records/component.h"
#include "misc/objects/component_status.h"
#include "os/environment.h"

using namespace component;

namespace {

bool connect(const std::string& name) { return rpc_Connect(name, appl_start_application) == 0; }

// Serves connections and macros alike, as both records carry their number in joint_no. The name
// stays untouched when the record can't be read.
template <class Record_t>
bool findApplicationOf(int id, std::string& name) {
    Record_t record;
    return models().ReadObjectRecord(id, record.type, record) && jntmGetApplicationName(record.joint_no, name);
}

}  // namespace

bool jntmGetApplicationName(int component, std::string& name) {
    InpApplication_s record;
    // The name is assigned in either case, so nothing that the caller had in it survives a failed
    // search.
    name = appl_find_application(component, record) ? WithoutEnding(record.group) : "";
    return !name.empty();
}

bool jntmConnectApplication(int component) {
    std::string name;
    if (jntmGetApplicationName(component, name) && connect(name)) return true;
    // The name tells the two failures apart: it is empty when no application was found, and filled
    // when one was found but not reached.
    std::string reason = msgGetText("info", name.empty() ? "application_unknown" : "starting_application_failed");
    size_t position = 0;
    msgPutArgument(reason, position, name);
    jointStatusSetReason(reason);
    model::objects::NoteMissingMaker();
    return false;
}

const std::string& jntmGetApplicationFallback() {
    // Read once; a later change of the variable has no effect. Only an unset variable leads to
    // "kovra2".
    static const std::string name = std::getenv("QZ_APPLICATION_FALLBACK") ? os::GetEnv("QZ_APPLICATION_FALLBACK") : "kovra2";
    return name;
}

const std::vector<std::string>& jntmGetApplicationsNeedingFallback() {
    static const auto names = [] {
        std::vector<std::string> pieces;
        const std::string list = os::GetEnv("QZ_NEED_APPLICATION_FALLBACK");
        // "a,b" gives "a" at 0 and "b" at 2, then begin is 4 and the loop ends. Behind the last
        // comma find returns npos, and substr stops at the end of the text. An empty piece does no
        // harm, as the names compared with it are not empty.
        for (size_t begin = 0; !list.empty() && begin <= list.size(); begin += pieces.back().size() + 1)
            pieces.push_back(list.substr(begin, list.find(',', begin) - begin));
        return pieces;
    }();
    return names;
}

int jntmInquireObjectInfo(int id, int type) {
    if (models().IsCustomComponent(id)) return 0;  // no program has computed it
    std::string name;
    if (!(type == DB_JOINT && findApplicationOf<db_joint_c_tag>(id, name)) &&
        !(type == DB_MACRO && findApplicationOf<db_macro_c_tag>(id, name)))
        return 0;
    // The swap has to precede the connection, which decides who gets the inquiry.
    if (std::ranges::count(jntmGetApplicationsNeedingFallback(), name)) name = jntmGetApplicationFallback();
    if (!connect(name)) return 0;
    mcmd_inquire_object_info(id, type);
    return 1;
}

int jntmDetailInOtherApplication(Vector_c a, Vector_c b, Vector_c c, qz_joint_t& joint, qz_number_pair_t number,
                                 qz_joint_parameters_t parameters, qz_screw_parameters_t screw, qz_weld_parameters_t welds, int detail) {
    return jntmConnectApplication(detail) ? scmd_detail_in_other_application(a, b, c, joint, number, parameters, screw, welds) : 0;
}

int jntmJointInOtherApplication(Vector_c a, Vector_c b, Vector_c c, qz_joint_t& joint, qz_number_pair_t number,
                                qz_joint_parameters_t parameters, qz_screw_groups_t& screws, qz_weld_parameters_t welds, int runMode,
                                int connection) {
    return jntmConnectApplication(connection) ? scmd_joint_in_other_application(a, b, c, joint, number, parameters, screws, welds, runMode)
                                              : 0;
}
