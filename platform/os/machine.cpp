/*
 * Collects what uname, sysinfo and two text files of the system tell about the machine; a source
 * that fails leaves its fields empty or zero.
 */
#include "os/machine.h"

#include <sys/sysinfo.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

namespace {

// The value of NAME=value or NAME="value"
std::string valueIn(const char* file, const std::string& name) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(name + "=")) {
            // The "=" in the comparison keeps longer names with the same beginning out.
            std::string value = line.substr(name.size() + 1);
            std::erase(value, '"');
            return value;
        }
    return {};
}

}  // namespace

os::Machine_s os::DescribeMachine() {
    Machine_s machine;
    utsname names;
    if (uname(&names) == 0) {
        machine.system = names.sysname;
        machine.release = names.release;
        machine.architecture = names.machine;
    }
    // The kernel's name stays only where the distribution has none.
    if (const std::string distribution = valueIn("/etc/os-release", "PRETTY_NAME"); !distribution.empty()) machine.system = distribution;
    machine.graphics = valueIn("/sys/class/drm/card0/device/uevent", "DRIVER");
    struct sysinfo memory;
    // totalram counts units of mem_unit bytes; it is widened before multiplying, so that 32 bits
    // can't overflow.
    if (sysinfo(&memory) == 0) machine.memoryBytes = static_cast<uint64_t>(memory.totalram) * memory.mem_unit;
    return machine;
}
