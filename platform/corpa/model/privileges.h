#pragma once

// The model's password for privileges: who knows it may do what a file "privileges.inp" keeps from him, until the model is closed.

namespace model {

inline constexpr char privilegePassword[] = "PrivilegeModelPwd";  // the attribute of the project that keeps its hash

bool IsUserRestricted();  // by a line of such a file, also when he has given the password: he can't set another one

}  // namespace model
