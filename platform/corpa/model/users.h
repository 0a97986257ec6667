#pragma once

// Who works in the model: the lock file beside the database, users, privileges, locked objects. A model server is an outside program;
// all questions to one go through ServerClient_i, and without a client every model is a single-user model.

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "fundora/common.h"

class cdbProcessControl_i : public common::ProcessControl_i {};  // told about waits for a server

namespace model {

// Somebody else holds the lock since this time (seconds since 1970, UTC); true: try again.
using LockRetry_t = std::function<bool(const std::string& owner, int64_t since, bool withoutAsking)>;

struct ServerClient_s {
    std::string user, model, editingDrawings, editedDrawings;
    int64_t login = 0, lastAccess = 0, lastSave = 0, lock = 0;  // seconds since 1970, UTC
};
struct DrawingLock_s {
    int kind = 1;  // 1 it is being edited, 2 has been edited, 3 has been saved
    std::string user;
    int64_t since = 0;
};

class ServerClient_i {  // the connection to a model server; every default is the answer without one
public:
    virtual ~ServerClient_i() = default;
    virtual bool Connect(const std::string& /*server*/) { return false; }
    virtual void Disconnect() {}
    virtual bool OwnsModel(const std::string& /*folder*/) { return false; }
    virtual bool GetModelServer(const std::string& /*folder*/, std::string& /*server*/, std::string& /*id*/) { return false; }
    virtual bool AcceptOtherServer(const std::string& /*folder*/) { return false; }
    virtual void Refresh(const std::string& /*folder*/) {}
    virtual bool MakeMultiUser(const std::string& /*folder*/) { return false; }
    virtual double GetVersion() { return 0; }
    virtual std::string GetVersionText() { return {}; }
    virtual int GetRetryCount() { return 0; }
    virtual std::vector<ServerClient_s> GetClients() { return {}; }  // in the order in which they are shown
    virtual bool DisconnectClient(const std::string& /*user*/, const std::string& /*model*/) { return false; }
    virtual bool GetDrawingLock(const std::string& /*model*/, const std::string& /*drawing*/, int /*mode*/, int /*key*/, DrawingLock_s&) {
        return false;
    }
};

class ModelUsers_i {
public:
    int CheckLock(const std::string& folder);     // 1 another user, 2 the same user, also a left-over of theirs, 0 free
    void ReleaseLock(const std::string& folder);  // only when it is ours

    std::string GetCurrentUser();
    int GetUserId(const std::string& name = {});  // from 1, given on first use and kept in the model; empty: the current user
    std::string GetUserName(int id);
    int GetOwnerId(int object);  // 0 unknown

    int GetPrivilege(int category, const std::string& operation);  // 4 granted; others only from the file "privileges.inp"
    void SetPrivileges(bool granted);                              // the model's password was entered
    void LoadPrivileges();
    void RefreshPrivileges();
    std::vector<std::pair<std::string, int>> GetAttributePrivileges(int /*object*/, const std::string& /*attribute*/) { return {}; }

    bool LockObject(int id);  // a locked object refuses changes
    bool UnlockObject(int id);
    bool IsObjectLocked(int id, bool& locked);  // false: unknown object

    void SetServerClient(std::unique_ptr<ServerClient_i>);  // null: none
    bool IsMultiUser();
    void SetMultiUser(bool);  // refused without a connection
    std::string GetServerName();
    void SetServerName(const std::string&);
    bool ConnectServer();
    void DisconnectServer();
    bool IsMultiUserFolder(const std::string& folder);  // a file <name>.server stands in it
    bool BelongsToServer(const std::string& folder);
    bool GetModelServer(const std::string& folder, std::string& server, std::string& id);
    bool AcceptOtherServer(const std::string& folder);
    void RefreshModelServer(const std::string& folder);
    bool MakeMultiUser(const std::string& folder);
    bool RevertToSingleUser(const std::string& folder);  // removes the file <name>.server
    double GetServerVersion();
    std::string GetServerVersionText();
    int GetServerRetryCount();
    bool GetNextClient(const std::string& afterUser, ServerClient_s&);  // empty: the first one
    bool DisconnectClient(const std::string& user, const std::string& model);
    bool GetDrawingLock(const std::string& model, const std::string& drawing, int mode, int key, DrawingLock_s&);
};

}  // namespace model
