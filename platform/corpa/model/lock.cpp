#include "corpa/model/lock.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/sysinfo.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "corpa/model/state.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/new_file.h"

namespace model {

namespace {

std::string lockFile(const std::string& database) { return database + ".locked"; }

const std::string& hostName() {
    static const std::string name = [] {
        char text[256] = {};
        gethostname(text, sizeof text - 1);
        return std::string(text);
    }();
    return name;
}

bool hasEnded(int process) {  // also when the program that has started it hasn't heard so yet
    if (process <= 0 || (kill(process, 0) != 0 && errno != EPERM)) return true;
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");  // "123 (its name) Z …"
    std::string text;
    std::getline(file, text);
    const size_t name = text.rfind(") ");
    return name != text.npos && text.substr(name + 2, 1) == "Z";
}

LockOwner_s ourselves() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return {db_get_username(), hostName(), getpid(), std::chrono::duration_cast<std::chrono::seconds>(now).count()};
}

// A new file beside the lock, whole before anybody sees it under the lock's name.
std::string writeBeside(const std::string& database, const LockOwner_s& owner) {
    const std::string path = os::MakeBeside(lockFile(database));
    const std::string text =
        owner.user + "\n" + owner.host + "\n" + std::to_string(owner.process) + "\n" + std::to_string(owner.since) + "\n";
    const int file = open(path.c_str(), O_WRONLY | O_CLOEXEC);
    if (file < 0) return {};
    const bool written = write(file, text.data(), text.size()) == static_cast<ssize_t>(text.size());
    if (close(file) == 0 && written) return path;
    unlink(path.c_str());
    return {};
}

}  // namespace

bool LockOwner_s::IsUs() const { return process == getpid() && host == hostName(); }
bool LockOwner_s::IsAlive() const { return host != hostName() || !hasEnded(process); }
bool LockOwner_s::IsFromBeforeRestart() const {
    struct sysinfo machine = {};
    return host == hostName() && sysinfo(&machine) == 0 && since < ourselves().since - machine.uptime;
}

std::string databaseOfFolder(const std::string& folder) {
    std::string path = folder;
    while (path.size() > 1 && (path.back() == '/' || path.back() == '\\')) path.pop_back();
    if (!state().path.empty() && tool_get_dir_from_filename(state().path) == path) return state().path;
    return path.empty() ? path : tool_create_full_filename(path, tools::GetFileName(path) + ".db1");
}

std::string databaseIn(const std::string& folder) {
    const std::string usual = databaseOfFolder(folder);
    const std::vector<std::string> all = tool_get_dir_files(folder, "*.db1");
    const bool isRenamed = all.size() == 1 && !tool_exist_file(usual) && !tool_exist_file(usual + ".bak");
    return isRenamed ? tool_create_full_filename(folder, tools::GetFileName(all[0])) : usual;
}

std::optional<LockOwner_s> readLock(const std::string& database) {
    if (database.empty() || !tool_exist_file(lockFile(database))) return {};
    std::vector<std::string> lines = tool_read_lines(lockFile(database));
    lines.resize(4);
    return LockOwner_s{lines[0], lines[1], std::atoi(lines[2].c_str()), std::atoll(lines[3].c_str())};
}

bool takeLock(const std::string& database) {
    const std::string ours = writeBeside(database, ourselves());
    if (ours.empty()) return false;
    // A hard link is made by one program only; file systems without links get the next best.
    bool taken = link(ours.c_str(), lockFile(database).c_str()) == 0;
    if (!taken && errno != EEXIST && !tool_exist_file(lockFile(database))) taken = rename(ours.c_str(), lockFile(database).c_str()) == 0;
    unlink(ours.c_str());
    return taken;
}

bool replaceLock(const std::string& database, const LockOwner_s* owner) {
    const std::string beside = writeBeside(database, owner ? *owner : ourselves());
    if (beside.empty()) return false;
    if (rename(beside.c_str(), lockFile(database).c_str()) == 0) return true;
    unlink(beside.c_str());
    return false;
}

void releaseLock(const std::string& database) {
    if (const auto owner = readLock(database); owner && owner->IsUs()) unlink(lockFile(database).c_str());
}

}  // namespace model
