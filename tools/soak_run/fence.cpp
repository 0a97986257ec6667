/*
 * Confines the calling process by Landlock. fenceIn first names the rights that are denied
 * everywhere, then has allow add the exceptions one by one, and applies the whole at the end; it
 * cannot be lifted afterwards. Reading is not among those rights and stays possible.
 */
#include "fence.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cstdint>
#include <filesystem>

namespace {

constexpr uint64_t truncating = 1 << 14;  // since version 3; older headers lack its name
constexpr uint64_t changing = LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR | LANDLOCK_ACCESS_FS_REMOVE_FILE |
                              LANDLOCK_ACCESS_FS_MAKE_CHAR | LANDLOCK_ACCESS_FS_MAKE_DIR | LANDLOCK_ACCESS_FS_MAKE_REG |
                              LANDLOCK_ACCESS_FS_MAKE_SOCK | LANDLOCK_ACCESS_FS_MAKE_FIFO | LANDLOCK_ACCESS_FS_MAKE_BLOCK |
                              LANDLOCK_ACCESS_FS_MAKE_SYM | LANDLOCK_ACCESS_FS_REFER;

bool allow(long rules, const char* path, uint64_t access) {
    // O_PATH gives a mere handle, without opening the file to read or write. If the path is
    // missing, the descriptor is -1, the rule is refused and the result is false.
    const landlock_path_beneath_attr rule{access, open(path, O_PATH | O_CLOEXEC)};
    const bool isAdded = syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &rule, 0) == 0;
    close(rule.parent_fd);
    return isAdded;
}

}  // namespace

bool fenceIn(const std::string& folder) {
    const long version = syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
    // The right to move files between folders came with version 2. Without Landlock the call gives
    // -1 and ends here too.
    if (version < 2) return false;
    // A kernel refuses a ruleset with rights it doesn't know, so truncating is only added from
    // version 3.
    const uint64_t inside = changing | (version > 2 ? truncating : 0);
    landlock_ruleset_attr forbidden{};
    forbidden.handled_access_fs = inside | LANDLOCK_ACCESS_FS_EXECUTE;
    const long rules = syscall(SYS_landlock_create_ruleset, &forbidden, sizeof forbidden, 0);
    // Connections are built by an application of their own.
    const std::string applications =
        std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../run/environments/common/applications";
    // The order counts: an unprivileged process must set no_new_privs before it may restrict
    // itself. When an earlier step fails, the restriction is not applied.
    const bool isFenced = rules >= 0 && allow(rules, folder.c_str(), inside) &&
                          allow(rules, applications.c_str(), LANDLOCK_ACCESS_FS_EXECUTE) &&
                          allow(rules, "/lib64/ld-linux-x86-64.so.2", LANDLOCK_ACCESS_FS_EXECUTE) &&
                          allow(rules, "/dev/null", LANDLOCK_ACCESS_FS_WRITE_FILE) && prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
                          syscall(SYS_landlock_restrict_self, rules, 0) == 0;
    close(static_cast<int>(rules));
    return isFenced;
}
