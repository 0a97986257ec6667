/*
 * Keeps a map of names and states as a text file, one pair a line. Prepare writes a second file
 * beside it, and Commit then makes that the list or drops it; until then Read sees the first one
 * alone.
 */
#include "sharing/known_list.h"

#include <filesystem>
#include <sstream>

#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

bool save(const std::string& path, const shrStates_t& states) {
    std::string lines;
    for (const auto& [name, state] : states) lines += state + " " + name + "\n";
    tool_mkdir(PathDirectoryOf(path));
    return tools::SaveFile(path, lines);
}

}  // namespace

shrKnownList_c::shrKnownList_c(const std::string& modelFolder, const char* file)
    : path(applJoinPath(applJoinPath(modelFolder, "ModelSharing"), file)), next(path + ".next") {}

bool shrKnownList_c::Exists() const { return tool_exist_file(path); }

shrStates_t shrKnownList_c::Read() const {
    shrStates_t known;
    std::istringstream lines(tools::LoadFile(path).value_or(""));
    // ignore drops the one blank behind the state; the rest of the line is the name, which may
    // thus hold blanks, whereas a state may not.
    for (std::string state, name; lines >> state && std::getline(lines.ignore(), name);) known[name] = state;
    return known;
}

bool shrKnownList_c::Keep(const shrStates_t& states) const { return save(path, states); }
bool shrKnownList_c::Prepare(const shrStates_t& states) const { return save(next, states); }

void shrKnownList_c::Commit(bool isSent) const {
    std::error_code ignored;  // it may have been committed before
    if (isSent)
        std::filesystem::rename(next, path, ignored);
    else
        std::filesystem::remove(next, ignored);
}
