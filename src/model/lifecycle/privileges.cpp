// The model's password for privileges: the model keeps its hash, and who knows it may do everything in the model.

#include <string>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "fundora/password.h"

namespace {

constexpr char attribute[] = "PrivilegeModelPwd";

std::string typed(const char* field) {
    char text[64] = {};
    kit_dad_getfieldvalue(field, text);
    return text;
}

int cmdSetPrivilegeModelPasswordPCB(const char* dialog) {
    const int project = models().GetModelObject();
    if (!project) return 0;
    const std::string password = typed("password");
    if (password != typed("confirmation")) return 1;
    models().RemoveAttribute(project, attribute);
    if (password.empty()) return 1;
    const std::string hash = tools::HashPassword(password);
    if (!hash.empty() && models().SetAttribute(project, attribute, hash)) kit_dad_deletedialog(dialog);
    return 1;
}

int cmdSetPrivilegeUserPasswordPCB(const char* dialog, const char*, const char* argument) {
    const int project = models().GetModelObject();
    if (!project) return 0;
    std::string stored;
    const bool isOtherEvent = argument && *argument;
    if (isOtherEvent || !models().GetAttribute(project, attribute, stored) || !tools::IsPassword(typed("password"), stored)) return 1;
    models().SetPrivileges(true);
    models().RefreshPrivileges();
    kit_dad_deletedialog(dialog);
    return 1;
}

}  // namespace

DA_CALLBACK(cmdSetPrivilegeModelPasswordPCB);
DA_CALLBACK(cmdSetPrivilegeUserPasswordPCB);
