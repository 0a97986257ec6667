#pragma once

// What the others know of something that all users of a shared model have in common: states by name, in a file beside the model. What has
// another state now has to reach them.

#include <map>
#include <string>

using shrStates_t = std::map<std::string, std::string>;

class shrKnownList_c {
public:
    shrKnownList_c(const std::string& modelFolder, const char* file);
    bool Exists() const;  // not in a model that was shared by an earlier release
    shrStates_t Read() const;
    bool Keep(const shrStates_t&) const;

    // For a packet: it counts once the others have that, also when a crash comes between.
    bool Prepare(const shrStates_t&) const;
    void Commit(bool isSent) const;

private:
    std::string path, next;
};
