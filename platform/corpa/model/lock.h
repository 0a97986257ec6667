#pragma once

// The lock file <name>.db1.locked beside a model: who works in it. Its lines are the user, the host, the process and the time
// (seconds since 1970, UTC); other programs read only the first. The same four lines follow for each program from which the lock was taken
// over and that still has the model open: it gets the lock back when the one before it closes the model. Behind the first time stands the
// number of the lock file on its disk (inode): a lock that was copied with the model's folder holds for nobody. Only for the sources of
// this folder.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace model {

struct LockOwner_s {
    std::string user, host;
    int process = 0;
    int64_t since = 0;

    bool IsUs() const;
    bool IsAlive() const;              // also when nobody can tell, because the host is another one
    bool IsFromBeforeRestart() const;  // of this machine: its process number may be another program's by now
};
using LockOwners_t = std::vector<LockOwner_s>;

std::string databaseOfFolder(const std::string& folder);           // <folder>/<its last component>.db1, or the database of the open model
std::string databaseIn(const std::string& folder);                 // also where the folder was renamed, as mailed ones are
LockOwners_t readLocks(const std::string& database);               // the owner first; empty: not locked
std::optional<LockOwner_s> readLock(const std::string& database);  // the owner, or who follows one that has ended
bool takeLock(const std::string& database);                        // false: somebody has it, or the folder can't be written
bool takeOverLock(const std::string& database);                    // whoever has it
bool writeLocks(const std::string& database, const LockOwners_t&);
void releaseLock(const std::string& database);  // our part of it

// Where files keep their number, and all see the same one. Network drives may give other ones to each computer.
bool hasLastingNumbers(const std::string& file);

}  // namespace model
