#pragma once

// Whether a model may be opened now: its server, the version of its server's database, its lock.

#include <functional>
#include <string>

enum cmdOpenCheck_e { cmdRefused = 0, cmdGoAhead = 1, cmdWrongServer = 6, cmdVersionConflict = 7, cmdNotClosedProperly = 8 };

int cmdCheckModelServer(const std::string& database);  // cmdGoAhead or cmdWrongServer
bool cmdCheckMultiUserVersion(const std::string& database);
int cmdCheckModelLock(const std::string& database, bool& force);  // asks when another user has it; force: open it all the same
void cmdNoticeModelNotClosedProperly();                           // or the same user has it open elsewhere

// False: everything is as it was, also when the server doesn't do what it is then asked for.
bool cmdConnectModelServer(const std::string& server, const std::function<bool()>& request = {});
int cmdSwitchToSingleUser();  // 1
