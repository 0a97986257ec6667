#pragma once

// The lock file <name>.db1.locked beside a model: who works in it. Its lines are the user, the host, the process and the time
// (seconds since 1970, UTC); other programs read only the first. Only for the sources of this folder.

#include <cstdint>
#include <optional>
#include <string>

namespace model {

struct LockOwner_s {
    std::string user, host;
    int process = 0;
    int64_t since = 0;

    bool IsUs() const;
    bool IsAlive() const;              // also when nobody can tell, because the host is another one
    bool IsFromBeforeRestart() const;  // of this machine: its process number may be another program's by now
};

std::string databaseOfFolder(const std::string& folder);           // <folder>/<its last component>.db1, or the database of the open model
std::string databaseIn(const std::string& folder);                 // also where the folder was renamed, as mailed ones are
std::optional<LockOwner_s> readLock(const std::string& database);  // none: not locked
bool takeLock(const std::string& database);                        // false: somebody has it, or the folder can't be written
bool replaceLock(const std::string& database, const LockOwner_s* = nullptr);  // whoever has it; with an owner: gives it back
void releaseLock(const std::string& database);                                // only when it is ours

}  // namespace model
