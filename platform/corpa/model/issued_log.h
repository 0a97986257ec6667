#pragma once

// What has been issued is written beside the model at once: prints and NC files stay where they are, though the user leaves without saving
// or goes back to an earlier save. Only for the sources of this folder.

#include <string>

namespace model {

// Lines of what has come to be issued, each behind a '+', and of what no longer counts as such, behind a '-'.
void logIssued(const std::string& lines);

// What was logged after the state of the open model, whose file this is.
std::string issuedLaterThan(const std::string& path);

}  // namespace model
