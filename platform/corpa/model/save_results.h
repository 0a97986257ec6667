#pragma once

// What a save asks the application while it runs, and what it reports afterwards.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace db {

class ModelSaveCallbacks_i {
public:
    virtual ~ModelSaveCallbacks_i() = default;
    virtual void WriteViewSetup() = 0;
    virtual bool AskConflictReview() = 0;
    virtual void DeleteUnneededDrawingFiles() = 0;
    virtual void ReopenModel(const char* path, bool flag) = 0;
    virtual bool RetryLockedModel(const char* owner, int64_t since, bool withoutAsking) = 0;
};

enum SaveResult_e {
    SAVE_DONE = 0,  // nothing went wrong
    SAVE_WRITE_ERROR = 1,
    SAVE_LOCK_LOST = 2,  // another user's name stands in the lock file
    SAVE_LOCKED = 3,
    SAVE_MODEL_LOCKED = 4,  // ModelLocked_s
    SAVE_USER_MODE = 5,     // UserModeError_s
    SAVE_DB_ERROR = 6,      // DbWriteError_s
    SAVE_SEE_LOG = 7
};

struct ModelSaveResult_s {
    explicit ModelSaveResult_s(int kind = 0) : kind(kind) {}
    virtual ~ModelSaveResult_s() = default;
    int kind;  // SaveResult_e
};
struct ModelLocked_s : ModelSaveResult_s {
    explicit ModelLocked_s(bool singleUser) : ModelSaveResult_s(SAVE_MODEL_LOCKED), singleUser(singleUser) {}
    bool singleUser;  // false: the folder is read-only
};
struct UserModeError_s : ModelSaveResult_s {
    UserModeError_s(int server, std::string path) : ModelSaveResult_s(SAVE_USER_MODE), server(server), path(std::move(path)) {}
    int server;  // 0: opened by a single user
    std::string path;
};
struct DbWriteError_s : ModelSaveResult_s {
    explicit DbWriteError_s(unsigned flags) : ModelSaveResult_s(SAVE_DB_ERROR), flags(flags) {}
    unsigned flags;  // 0x10 locked, 0x1 write, 0x2 damaged, 0x4 inconsistent
};

}  // namespace db

namespace model {

struct ModelSaveResults_s {
    std::vector<std::shared_ptr<db::ModelSaveResult_s>> list;
    bool ClearsExitFlag() const { return false; }  // these two can be true only with a server
    bool HasConflicts() const { return false; }
};

}  // namespace model
