/*
 * Answers who uses a model and what they may do: numbers of users, locks, privileges and the
 * connection to a server for several users. User names and privileges are held per model and read
 * when first needed, while the server data is one static object for the whole process. Names added
 * in memory reach the store through storeUsers. Most server methods hand their question to the
 * current client, and a ".server" file beside the database marks a folder as one for several
 * users.
 */
#include "corpa/model/users.h"

#include <algorithm>
#include <array>
#include <map>
#include <sstream>
#include <utility>

#include "corpa/model/callbacks.h"
#include "corpa/model/drawing_server.h"
#include "corpa/model/lock.h"
#include "corpa/model/open_elsewhere.h"
#include "corpa/model/privileges.h"
#include "corpa/model/state.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/modify.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace model {

namespace {

// ---- Numbers of users: the places of their names in one list, which is only ever extended. New ones reach the store with the next save,
// so that a question alone does not make the model a changed one.

constexpr const char* userBlock = "users";

struct Users_s {
    std::vector<std::string> names;
    bool read = false;
};
// The block is read once per model, one name a line. Callers get the list itself, so what they
// append counts at once for everybody who asks later.
std::vector<std::string>& userNames() {
    Users_s& users = perModel<Users_s>();
    if (!std::exchange(users.read, true)) {
        std::istringstream text(db().Extra(userBlock));
        for (std::string name; std::getline(text, name);) users.names.push_back(name);
    }
    return users.names;
}

// ---- Privileges: lines "operation user level", '*' for everyone

constexpr int granted = 4;

using Levels_t = std::map<std::pair<std::string, std::string>, int>;  // of an operation and a user

struct Privileges_s {
    bool loaded = false, byPassword = false;
    Levels_t office, model;  // everybody can write the model's own file: it only takes away
};
// LoadPrivileges fetches the same object through perModel and not through this function, which
// would otherwise call it again without end.
Privileges_s& privileges() {
    Privileges_s& all = perModel<Privileges_s>();
    if (!all.loaded) ModelUsers_i().LoadPrivileges();
    return all;
}

// A line for the user wins over one for '*', even if it grants less. Without either, the operation
// is granted in full.
int levelIn(const Levels_t& levels, const std::string& operation) {
    for (const std::string& user : {db_get_username(), std::string("*")})
        if (const auto found = levels.find({operation, user}); found != levels.end()) return found->second;
    return granted;
}

Levels_t levelsOf(const std::string& folder) {
    Levels_t levels;
    const std::string path = tools::LocateFile(folder, "privileges.inp");
    if (path.empty()) return levels;
    for (const std::string& line : tool_read_lines(path, 7)) {
        std::istringstream words(line);
        std::string operation, user;
        if (int level = 0; words >> operation >> user >> level) levels.emplace(std::pair(operation, user), level);  // the first line counts
    }
    return levels;
}

struct Server_s {
    // There is always a client to call, so the methods below use it without a check;
    // SetServerClient keeps this up when it is given none.
    std::unique_ptr<ServerClient_i> client = std::make_unique<ServerClient_i>();
    std::string name;
    bool connected = false, multiUser = false;
};
Server_s& server() {
    static Server_s data;
    return data;
}

// Empty if the folder has no database; IsMultiUserFolder relies on that.
std::string serverFile(const std::string& folder) {
    const std::string database = databaseOfFolder(folder);
    return database.empty() ? database : toolStripExtension(database) + ".server";
}

}  // namespace

void storeUsers() {
    std::string text;
    // userNames reads the block first if nobody has asked yet, so saving doesn't lose the names
    // stored earlier. Their order must stay, for a user's number is the place in it.
    for (const std::string& name : userNames()) text += name + "\n";
    db().SetExtra(userBlock, std::move(text));
}

int ModelUsers_i::CheckLock(const std::string& folder) {
    const auto owner = readLock(databaseOfFolder(folder));
    if (!owner) return 0;
    // The same user gives 2 whether or not the lock is still alive; for other users a dead lock
    // counts as none.
    if (owner->user == db_get_username()) return 2;
    return owner->IsAlive() ? 1 : 0;
}
// Unlike CheckLock, this also counts a living lock of the same user, as long as it isn't our own.
bool IsOpenElsewhere(const std::string& folder) {
    const auto owner = readLock(databaseOfFolder(folder));
    return owner && !owner->IsUs() && owner->IsAlive() && !owner->IsFromBeforeRestart();
}
void ModelUsers_i::ReleaseLock(const std::string& folder) { releaseLock(databaseOfFolder(folder)); }

std::string ModelUsers_i::GetCurrentUser() { return db_get_username(); }

int ModelUsers_i::GetUserId(const std::string& name) {
    const std::string user = name.empty() ? db_get_username() : name;
    std::vector<std::string>& names = userNames();
    const auto found = std::ranges::find(names, user);
    // Numbers start at 1, which leaves 0 for no user. With "a" and "b" in the list, "b" gets 2,
    // and "c" is appended and gets 3.
    const int id = static_cast<int>(found - names.begin()) + 1;
    if (found == names.end()) names.push_back(user);
    return id;
}
std::string ModelUsers_i::GetUserName(int id) {
    const std::vector<std::string>& names = userNames();
    return id >= 1 && id <= static_cast<int>(names.size()) ? names[static_cast<size_t>(id - 1)] : std::string();
}
int ModelUsers_i::GetOwnerId(int object) {
    const store::Object_s* row = db().Find(object);
    // An empty owner must be caught here, since GetUserId takes an empty name for the current
    // user.
    return row && !row->owner.Text().empty() ? GetUserId(row->owner.Text()) : 0;
}

int ModelUsers_i::GetPrivilege(int, const std::string& operation) {
    const Privileges_s& all = privileges();
    // The lower level counts: 2 from the office and 4 from the model give 2, so the model's file
    // can't raise what the office allows. With byPassword set, neither is asked.
    return all.byPassword ? granted : std::min(levelIn(all.office, operation), levelIn(all.model, operation));
}
bool IsUserRestricted() {
    const Privileges_s& all = privileges();
    return std::ranges::any_of(std::array{&all.office, &all.model}, [](const Levels_t* levels) {
        // The lines only supply the operations to ask about. levelIn decides what holds for the
        // current user, so a low level on somebody else's line doesn't restrict this one.
        return std::ranges::any_of(*levels, [&](const auto& line) { return levelIn(*levels, line.first.first) < granted; });
    });
}
void ModelUsers_i::SetPrivileges(bool on) { privileges().byPassword = on; }
void ModelUsers_i::LoadPrivileges() {
    Privileges_s& all = perModel<Privileges_s>();
    all.loaded = true;
    const std::string own = sysSystemDirectories_c::GetModelDirectory();
    std::vector<std::string> places = sysSystemDirectories_c::GetSystemDirectories("attributes");
    // With a model open, the first place is taken as the model's and the office search starts at
    // the second; without one, all places belong to the office.
    all.model = own.empty() ? Levels_t() : levelsOf(places.front());
    // The loop runs only while office is empty, so without this a refresh would keep the old
    // levels. The first folder that yields any levels ends the search; folders are not merged.
    all.office.clear();
    for (size_t i = own.empty() ? 0 : 1; i < places.size() && all.office.empty(); ++i) all.office = levelsOf(places[i]);
}
void ModelUsers_i::RefreshPrivileges() { LoadPrivileges(); }

bool ModelUsers_i::LockObject(int id) { return db().SetAttribute(id, "OBJECT_LOCKED", 1); }
bool ModelUsers_i::UnlockObject(int id) {
    const ChangeBracket bracket;
    if (!db().SetAttribute(id, "OBJECT_LOCKED", std::nullopt)) return false;
    // Comes after the attribute is gone, so that what was held back finds the object unlocked, and
    // within the same bracket as the unlocking.
    objects::RunHeldBy(id);
    return true;
}
bool ModelUsers_i::IsObjectLocked(int id, bool& locked) {
    const store::Object_s* row = db().Find(id);
    // False means there is no such object, and locked is then left as it was. Only the integer 1
    // counts as locked.
    if (!row) return false;
    const store::Value_t* value = row->Attribute("OBJECT_LOCKED");
    locked = value && *value == store::Value_t(1);
    return true;
}

void ModelUsers_i::SetServerClient(std::unique_ptr<ServerClient_i> client) {
    // Name, connection and mode go back to their defaults together with the client, so a new
    // client has to be named and connected again.
    server() = {};
    if (client) server().client = std::move(client);
}
bool ModelUsers_i::IsMultiUser() { return server().multiUser; }
// Can't be switched on without a connection, and DisconnectServer switches it off again.
void ModelUsers_i::SetMultiUser(bool on) { server().multiUser = on && server().connected; }
std::string ModelUsers_i::GetServerName() { return server().name; }
void ModelUsers_i::SetServerName(const std::string& name) { server().name = name; }
bool ModelUsers_i::ConnectServer() { return server().connected = server().client->Connect(server().name); }
void ModelUsers_i::DisconnectServer() {
    if (server().connected) server().client->Disconnect();
    server().connected = server().multiUser = false;
}
bool ModelUsers_i::IsMultiUserFolder(const std::string& folder) {
    const std::string file = serverFile(folder);
    return !file.empty() && tool_exist_file(file);
}
bool ModelUsers_i::BelongsToServer(const std::string& folder) { return server().connected && server().client->OwnsModel(folder); }
bool ModelUsers_i::GetModelServer(const std::string& folder, std::string& name, std::string& id) {
    // The client's answer comes first. Otherwise the file is read: the name in its first line, the
    // identifier in the second, which may be missing.
    if (server().client->GetModelServer(folder, name, id)) return true;
    if (!IsMultiUserFolder(folder)) return false;
    const std::vector<std::string> lines = tool_read_lines(serverFile(folder));
    if (lines.empty()) return false;
    name = lines[0];
    id = lines.size() > 1 ? lines[1] : std::string();
    return true;
}
bool ModelUsers_i::AcceptOtherServer(const std::string& folder) { return server().client->AcceptOtherServer(folder); }
void ModelUsers_i::RefreshModelServer(const std::string& folder) { server().client->Refresh(folder); }
bool ModelUsers_i::MakeMultiUser(const std::string& folder) {
    if (!server().connected || !server().client->MakeMultiUser(folder)) return false;
    // Written only after the client has agreed, for this file alone makes IsMultiUserFolder true.
    // It holds just the name, so GetModelServer reads an empty identifier from it.
    return tools::SaveFile(serverFile(folder), server().name + "\n");
}
bool ModelUsers_i::RevertToSingleUser(const std::string& folder) { return tool_remove_file(serverFile(folder)); }
double ModelUsers_i::GetServerVersion() { return server().client->GetVersion(); }
std::string ModelUsers_i::GetServerVersionText() { return server().client->GetVersionText(); }
int ModelUsers_i::GetServerRetryCount() { return server().client->GetRetryCount(); }
// Steps through the clients, with client as both the last answer and the next one. An empty
// afterUser starts anew. If a user has models M1 and M2, passing that user with the M1 entry gives
// M2, and passing the M2 entry gives the client behind it. If the entry is no longer in the list,
// the walk ends with false.
bool ModelUsers_i::GetNextClient(const std::string& afterUser, ServerClient_s& client) {
    const std::vector<ServerClient_s> clients = server().client->GetClients();
    auto next = clients.begin();
    if (!afterUser.empty()) {
        next = std::ranges::find_if(clients, [&](const ServerClient_s& each) {  // a user may have several models open
            return each.user == afterUser && (client.user != afterUser || each.model == client.model);
        });
        if (next != clients.end()) ++next;
    }
    if (next == clients.end()) return false;
    client = *next;
    return true;
}
bool ModelUsers_i::DisconnectClient(const std::string& user, const std::string& name) {
    return server().client->DisconnectClient(user, name);
}
bool ModelUsers_i::GetDrawingLock(const std::string& name, const std::string& drawing, int mode, int key, DrawingLock_s& lock) {
    return server().client->GetDrawingLock(name, drawing, mode, key, lock);
}
bool ReportDrawing(const std::string& drawing, DrawingReport_e report, int key) {
    auto* const drawings = server().multiUser ? dynamic_cast<DrawingServer_i*>(server().client.get()) : nullptr;
    // Without several users, or with a client that doesn't handle drawings, there is nobody to
    // report to, and that counts as success.
    return !drawings || drawings->ReportDrawing(db_get_full_modelname(), drawing, report, key);
}

}  // namespace model
