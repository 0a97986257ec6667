#pragma once

// Passwords are kept as salted one-way hashes: texts of 60 characters that begin with '$'.

#include <string>

namespace tools {

std::string HashPassword(const std::string& password);                 // empty when it can't be done
bool IsPassword(const std::string& typed, const std::string& stored);  // earlier versions stored the password itself
inline bool IsPasswordHash(const std::string& stored) { return stored.starts_with('$'); }

}  // namespace tools
