/*
 * Keeps a file beside the database that names the programs using it, four lines for each: user,
 * host, process and start in seconds. New contents are written to a file of their own and then
 * linked or renamed to the lock's name, so readers need no lock to see a whole file. Taking a free
 * lock rests on the link, while takeover and release read, change and rewrite the list and
 * therefore wait for their turn on the folder.
 */
#include "corpa/model/lock.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/sysinfo.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <utility>

#include "corpa/model/state.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/new_file.h"

namespace model {

namespace {

std::string lockFile(const std::string& database) { return database + ".locked"; }

const std::string& hostName() {
    static const std::string name = [] {
        // One byte more than gethostname may fill, so the text ends with a zero even when the name
        // is cut.
        char text[256] = {};
        gethostname(text, sizeof text - 1);
        return std::string(text);
    }();
    return name;
}

bool hasEnded(int process) {  // also when the program that has started it hasn't heard so yet
    // Signal 0 only tests whether the process exists. EPERM means that it does, but belongs to
    // another user.
    if (process <= 0 || (kill(process, 0) != 0 && errno != EPERM)) return true;
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");  // "123 (its name) Z …"
    std::string text;
    std::getline(file, text);
    // The name may itself contain a bracket and a blank, so the last ") " is the one before the
    // state: "123 (a) b) Z 1" gives Z. A file that can't be read leaves no match, and the process
    // counts as running.
    const size_t name = text.rfind(") ");
    return name != text.npos && text.substr(name + 2, 1) == "Z";
}

LockOwner_s ourselves() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return {db_get_username(), hostName(), getpid(), std::chrono::duration_cast<std::chrono::seconds>(now).count()};
}

// The first owner's time may be followed by the inode number of the lock file, as in "1700000000
// 4711". A copied file gets an inode of its own, so the numbers differ. Without a number, or on a
// disk where numbers don't last, the lock counts as genuine.
bool isCopied(const std::string& file, const std::string& time) {  // from another folder, with the model
    const size_t blank = time.find(' ');
    struct stat found = {};
    return blank != time.npos && stat(file.c_str(), &found) == 0 && std::strtoull(time.c_str() + blank, nullptr, 10) != found.st_ino &&
           hasLastingNumbers(file);
}

// A new file beside the lock, whole before anybody sees it under the lock's name.
std::string writeBeside(const std::string& database, const LockOwners_t& owners) {
    const std::string path = os::MakeBeside(lockFile(database));
    const int file = open(path.c_str(), O_WRONLY | O_CLOEXEC);
    if (file < 0) return {};
    struct stat made = {};
    // The number of this new file stays right under the lock's name, because link and rename keep
    // the inode. The exchange below writes it behind the first owner only, where isCopied looks
    // for it.
    std::string text, number = hasLastingNumbers(path) && fstat(file, &made) == 0 ? " " + std::to_string(made.st_ino) : "";
    for (const LockOwner_s& owner : owners)
        text += owner.user + "\n" + owner.host + "\n" + std::to_string(owner.process) + "\n" + std::to_string(owner.since) +
                std::exchange(number, {}) + "\n";
    // A short write or a failing close, which may report a full disk late, leaves no file behind
    // and gives an empty path.
    const bool written = write(file, text.data(), text.size()) == static_cast<ssize_t>(text.size());
    if (close(file) == 0 && written) return path;
    unlink(path.c_str());
    return {};
}

// The folder is locked and not the lock file, since a rename puts another file under that name and
// waiting programs would hold different ones. Closing the descriptor ends the turn.
class Turn_c {  // programs that take over and give back at the same time do it one after the other
public:
    explicit Turn_c(const std::string& database)
        : folder(open(tool_get_dir_from_filename(database).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        if (folder >= 0) flock(folder, LOCK_EX);
    }
    ~Turn_c() {
        if (folder >= 0) close(folder);
    }
    Turn_c(const Turn_c&) = delete;
    Turn_c& operator=(const Turn_c&) = delete;

private:
    const int folder;
};

}  // namespace

bool hasLastingNumbers(const std::string& file) {
    constexpr uint32_t ext = 0xEF53, xfs = 0x58465342, btrfs = 0x9123683E, tmpfs = 0x01021994, overlay = 0x794C7630, zfs = 0x2FC12FC1;
    struct statfs disk = {};
    // The cast keeps values with the top bit set, such as that of btrfs, comparable where f_type
    // is signed.
    return statfs(file.c_str(), &disk) == 0 &&
           std::ranges::count(std::array{ext, xfs, btrfs, tmpfs, overlay, zfs}, static_cast<uint32_t>(disk.f_type)) > 0;
}

// Process numbers repeat on other machines, so the host has to match too.
bool LockOwner_s::IsUs() const { return process == getpid() && host == hostName(); }
// A process on another host can't be tested from here and counts as living.
bool LockOwner_s::IsAlive() const { return host != hostName() || !hasEnded(process); }
// Now less the uptime is the time of the start: at 10000 with 600 seconds up, an owner since 9000
// is older than 9400. Its process number may belong to another program by now.
bool LockOwner_s::IsFromBeforeRestart() const {
    struct sysinfo machine = {};
    return host == hostName() && sysinfo(&machine) == 0 && since < ourselves().since - machine.uptime;
}

std::string databaseOfFolder(const std::string& folder) {
    std::string path = folder;
    while (path.size() > 1 && (path.back() == '/' || path.back() == '\\')) path.pop_back();
    // The open model keeps its own database name, even where that differs from the folder's.
    if (!state().path.empty() && tool_get_dir_from_filename(state().path) == path) return state().path;
    return path.empty() ? path : tool_create_full_filename(path, tools::GetFileName(path) + ".db1");
}

std::string databaseIn(const std::string& folder) {
    const std::string usual = databaseOfFolder(folder);
    const std::vector<std::string> all = tool_get_dir_files(folder, "*.db1");
    // A single database under another name is taken only if neither the usual one nor its backup
    // exists.
    const bool isRenamed = all.size() == 1 && !tool_exist_file(usual) && !tool_exist_file(usual + ".bak");
    return isRenamed ? tool_create_full_filename(folder, tools::GetFileName(all[0])) : usual;
}

LockOwners_t readLocks(const std::string& database) {
    if (database.empty() || !tool_exist_file(lockFile(database))) return {};
    constexpr size_t linesOfOne = 4;
    std::vector<std::string> lines = tool_read_lines(lockFile(database));
    // Cuts an incomplete last owner and fills up to at least one: 9 lines become 8, and none
    // become 4 empty ones. So an empty lock file still counts as a lock, and lines[3] exists.
    lines.resize(std::max(lines.size() / linesOfOne, size_t(1)) * linesOfOne);
    if (isCopied(lockFile(database), lines[3])) return {};
    LockOwners_t owners;
    // atoll stops at the blank, so the inode number doesn't get into the time.
    for (size_t i = 0; i < lines.size(); i += linesOfOne)
        owners.push_back({lines[i], lines[i + 1], std::atoi(lines[i + 2].c_str()), std::atoll(lines[i + 3].c_str())});
    return owners;
}

// A living owner goes before ended ones; if all have ended, the first is given so that the caller
// can still name it.
std::optional<LockOwner_s> readLock(const std::string& database) {
    const LockOwners_t owners = readLocks(database);
    if (owners.empty()) return {};
    const auto living = std::ranges::find_if(owners, &LockOwner_s::IsAlive);
    return living == owners.end() ? owners.front() : *living;
}

bool takeLock(const std::string& database) {
    const std::string ours = writeBeside(database, {ourselves()});
    if (ours.empty()) return false;
    // A hard link is made by one program only; file systems without links get the next best.
    bool taken = link(ours.c_str(), lockFile(database).c_str()) == 0;
    // Rename would replace a lock that exists, so it is tried only when the link failed for
    // another reason than EEXIST and no lock is there.
    if (!taken && errno != EEXIST && !tool_exist_file(lockFile(database))) taken = rename(ours.c_str(), lockFile(database).c_str()) == 0;
    if (!taken && tool_exist_file(lockFile(database)) && readLocks(database).empty()) {  // one that was copied
        const Turn_c turn(database);
        // Read again within the turn, as another program may have replaced the copied lock in the
        // meantime.
        taken = readLocks(database).empty() && rename(ours.c_str(), lockFile(database).c_str()) == 0;
    }
    // After a link this removes only the second name, and the lock stays.
    unlink(ours.c_str());
    return taken;
}

bool writeLocks(const std::string& database, const LockOwners_t& owners) {
    const std::string beside = writeBeside(database, owners);
    if (beside.empty()) return false;
    if (rename(beside.c_str(), lockFile(database).c_str()) == 0) return true;
    unlink(beside.c_str());
    return false;
}

bool takeOverLock(const std::string& database) {
    const Turn_c turn(database);
    LockOwners_t owners = readLocks(database);
    // Other living owners stay listed behind us, and our own earlier entry goes so that we aren't
    // there twice.
    std::erase_if(owners, [](const LockOwner_s& owner) { return owner.IsUs() || !owner.IsAlive(); });
    owners.insert(owners.begin(), ourselves());
    return writeLocks(database, owners);
}

void releaseLock(const std::string& database) {
    if (database.empty()) return;
    const Turn_c turn(database);
    LockOwners_t owners = readLocks(database);
    // Without an entry of ours the file is left as it is, even if its owners have ended.
    if (!std::erase_if(owners, &LockOwner_s::IsUs)) return;
    std::erase_if(owners, [](const LockOwner_s& owner) { return !owner.IsAlive(); });
    if (owners.empty() || !writeLocks(database, owners)) unlink(lockFile(database).c_str());
}

}  // namespace model
