#include "fundora/password.h"

#include <crypt.h>

namespace {

std::string hashed(const std::string& password, const std::string& setting) {  // a hash is a setting, too
    crypt_data data{};
    const char* hash = crypt_r(password.c_str(), setting.c_str(), &data);
    return hash && *hash != '*' ? hash : "";
}

}  // namespace

std::string tools::HashPassword(const std::string& password) {
    char setting[CRYPT_GENSALT_OUTPUT_SIZE];
    return crypt_gensalt_rn("$2b$", 0, nullptr, 0, setting, sizeof setting) ? hashed(password, setting) : "";
}

bool tools::IsPassword(const std::string& typed, const std::string& stored) {
    return (IsPasswordHash(stored) ? hashed(typed, stored) : typed) == stored;
}
