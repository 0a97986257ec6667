/*
 * Offers the system's classes to other programs and withdraws them at the end. start() sets up
 * COM, registers the classes and then, in the program itself, carries out the registration switch.
 * stop() goes back in the opposite order, ending with COM. RegistrationSwitches() is for the start
 * of the program and ComServerExit() for its end.
 */
#include "model/com_server/com_server.h"

#include <string>
#include <string_view>
#include <vector>

#include "base/process/appl_path.h"
#include "comra/comra.h"
#include "fenestra/drive.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/com_server/analysis_callback.h"
#include "model/com_server/cross_section.h"
#include "model/operations/common_objects.h"
#include "os/environment.h"
#include "testing/testing_class.h"

namespace {

constexpr char module[] = "com", library[] = "com_api";
// Also the answer when the system runs as a library inside a client, where there is no program to
// register.
constexpr int hasRegistered = 2;

// Filled by start() and needed by stop() to revoke each class object.
std::vector<int> cookies;  // of the classes that others may use

int start(std::string_view argument) {
    cmr_com_init([] { fenestra::drive::Post([] {}); });  // which ends the pause between idle calls
    std::vector<cmrClass_s> classes{comMakeCrossSectionClass(), qztMakeTestingClass(), comMakeAnalysisCallbackClass()};
    // Copied first, because the classes themselves are moved away at registration while their
    // names are still needed.
    std::vector<std::string> names;
    for (const cmrClass_s& one : classes) names.emplace_back(one.name);
    if (cmr_register(module, std::move(classes)))
        for (const std::string& name : names) cookies.push_back(cmr_com_registerclassobject(cmr_com_getclassobject(name)));
    cmr_com_register(library, names);

    // A client that has loaded the system as a library is no program that others could start in its place.
    if (PathDirectoryOf(os::ExecutablePath()) != PathDirectoryOf(os::ModulePath(reinterpret_cast<const void*>(&start))))
        return hasRegistered;
    // "-regserver" and "/RegServer" both become "REGSERVER". The argument needs a character
    // besides dashes and slashes, else substr() throws.
    const std::string wanted = tools::AsciiUpper(argument.substr(argument.find_first_not_of("-/")));
    if (wanted == "REGSERVER") return cmr_com_registerserver(library) ? hasRegistered : 0;
    if (wanted == "UNREGSERVER") {
        cmr_com_unregisterserver(library);
        return hasRegistered;
    }
    return 0;
}

void stop() {
    // The list is emptied before the loop, so a second stop() revokes nothing twice.
    for (const int cookie : std::exchange(cookies, {})) cmr_com_revokeclassobject(cookie);
    cmr_com_unregister(library);
    cmr_unregister(module);
    cmr_com_uninit();
}

}  // namespace

int RegistrationSwitches(int argc, const char* const* argv) {
    // The switch counts when it stands alone; argv must begin with the first argument, not with
    // the program.
    const std::string only = argc == 1 ? tools::AsciiUpper(argv[0]) : "";
    if (only == "UNREGSERVER") {
        const int result = start("-unregserver");
        stop();
        logPrintf(1, "Unregister server, result = %d\n", result);
        return result;
    }
    int result = 0;
    if (start("-regserver") != hasRegistered) logPrintf(1, "Register server, result = %d\n", result = -1);
    return only == "REGSERVER" ? hasRegistered : result;
}

void ComServerExit() {
    commonObjectSelect(nullptr);
    stop();
}
