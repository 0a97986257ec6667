#pragma once

// What folders hold, remembered until they change. Any thread.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace os {

struct Listing_s {
    struct Entry_s {
        std::string name;
        bool isFolder;  // also a link to one
    };
    std::vector<Entry_s> entries;                   // in byte order, without "." and ".."
    std::unordered_map<std::string, size_t> byKey;  // the first entry with this NameKey
};
std::shared_ptr<const Listing_s> ListFolder(const std::string& path);  // null when it can't be read
void ForgetFolders();

}  // namespace os
