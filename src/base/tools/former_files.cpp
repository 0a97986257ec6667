/*
 * Sets files aside in a folder for former ones without overwriting different content. Moving and
 * keeping share one way: toolFormerFolder names the target, it is made when missing, and freePath
 * picks a name in it. Keeping writes bytes that the caller holds; moving first reads the file and
 * fails when it can't.
 */
#include "base/tools/former_files.h"

#include <filesystem>

#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

// The empty part adds a trailing separator that parent_path takes off again, so "a/b" and "a/b/"
// compare equal.
std::filesystem::path pathOf(const std::string& folder) { return (std::filesystem::path(folder) / "").lexically_normal().parent_path(); }
std::filesystem::path modelFolder() { return pathOf(sysSystemDirectories_c::GetModelDirectory()); }

// "P_1.nc1", then "P_1 (2).nc1"; the one that has this content already
std::string freePath(const std::string& folder, const std::string& file, const std::string& bytes) {
    const std::filesystem::path name = file;
    std::string path = tool_create_full_filename(folder, file);
    // A file that cannot be read counts as different, and the search goes on.
    for (int number = 2; tool_exist_file(path) && tools::LoadFile(path) != bytes; ++number)
        path = tool_create_full_filename(folder, name.stem().string() + " (" + std::to_string(number) + ")" + name.extension().string());
    return path;
}

}  // namespace

bool toolIsInModel(const std::string& folder) {
    // Whole names are compared, so "Model_old" beside "Model" starts with ".."; the model folder
    // itself gives "." and is inside.
    const std::filesystem::path inModel = pathOf(folder).lexically_relative(modelFolder());
    return !inModel.empty() && *inModel.begin() != "..";
}

std::string toolFormerFolder(const std::string& folder) {
    const std::filesystem::path path = pathOf(folder);
    return path == modelFolder() ? (path / "Files_old").string() : path.string() + "_old";
}

bool toolKeepFormer(const std::string& folder, const std::string& file, const std::string& bytes) {
    const std::string former = toolFormerFolder(folder);
    return (tool_exist_directory(former) || tool_mkdir(former)) && tools::SaveFile(freePath(former, file, bytes), bytes);
}

bool toolMoveToFormer(const std::string& folder, const std::string& file) {
    const std::string path = tool_create_full_filename(folder, file), former = toolFormerFolder(folder);
    const std::optional<std::string> bytes = tools::LoadFile(path);
    return bytes && (tool_exist_directory(former) || tool_mkdir(former)) && tool_rename_file(path, freePath(former, file, *bytes));
}
