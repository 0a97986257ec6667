#pragma once

// Who sends a folder may have laid links into it that lead elsewhere. What is read, written or deleted on behalf of such a folder lies in
// it when all links are followed; the folder itself may be reached through links.

#include <string>
#include <vector>

namespace os {

bool LiesInside(const std::string& folder, const std::string& path);  // also for a file that doesn't exist yet

struct Stranger_s {
    std::string name;    // below the folder
    std::string target;  // of a link; "" for pipes, sockets and devices
};
std::vector<Stranger_s> FindStrangers(const std::string& folder);  // what a folder holds and doesn't lie inside it, or is no file

// The folder of the open model, "" for none. No program in it is found or started (os/process.h). A link in it that leads out, laid there
// since it was looked through, is like a missing file to whoever reads, and can't be written through (os/path.h).
void DistrustFolder(std::string folder);
bool IsDistrusted(const std::string& path);  // it lies in that folder
bool LeadsOut(const std::string& path);      // it has a name in that folder, and lies elsewhere

}  // namespace os
