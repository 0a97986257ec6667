/*
 * Makes a folder refuse new files by taking away its write permission and, for root, the
 * capability that would override it.
 */
#include "support/locked_folder.h"

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cstdint>
#include <utility>

namespace {

void mindPermissions(bool isMinding) {  // root does it only without this capability
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct data[2] = {};
    syscall(SYS_capget, &header, data);
    // The permitted set stays as it is, which lets the destructor raise the effective set again.
    // The capability's number is below 32, so data[0] holds it.
    const uint32_t all = data[0].permitted, override = 1u << CAP_DAC_OVERRIDE;
    data[0].effective = isMinding ? all & ~override : all;
    syscall(SYS_capset, &header, data);
}

}  // namespace

LockedFolder::LockedFolder(std::filesystem::path path) : folder(std::move(path)) {
    std::filesystem::permissions(folder, std::filesystem::perms(0555));
    mindPermissions(true);
}

LockedFolder::~LockedFolder() {
    mindPermissions(false);
    std::filesystem::permissions(folder, std::filesystem::perms(0755));
}
