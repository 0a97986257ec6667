#pragma once

// Many files at once. Each is whole or as it was, as with tools::SaveFile, but the disk is waited for once, not for each.

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tools {

struct NewFile_s {
    std::string name, bytes;
};
std::vector<size_t> SaveFiles(std::string_view folder, std::span<const NewFile_s>);  // answers which can't be written

}  // namespace tools
