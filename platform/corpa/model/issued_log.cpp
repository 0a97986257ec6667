#include "corpa/model/issued_log.h"

#include <sstream>

#include "corpa/model/state.h"
#include "corpa/store/journal.h"
#include "fundora/file.h"
#include "fundora/misc.h"

namespace model {

namespace {

constexpr const char* lastEntry = "last_issued_entry";  // of the log, that this state of the model knows

std::string logOf(const std::string& path) { return path + ".issued"; }

// Each entry begins with the model, which may be another one in the folder of a former one, and its own name.
std::string headOf(const std::string& entry) { return "= " + db().ModelGuid().Text() + ' ' + entry; }

void noteLast(const std::string& entry) {  // the user can't undo what has been issued
    const store::UnloggedScope_c apart(db().Journal());
    db().SetMeta(lastEntry, entry);
}

}  // namespace

void logIssued(const std::string& lines) {
    const std::string& path = state().path;
    if (lines.empty() || path.empty()) return;
    const std::string entry = store::Guid_s::Make().Text();
    ToolFilePtr log = tool_open(logOf(path), "a");
    const bool isWritten = log && tool_fwrite(headOf(entry) + '\n' + lines, log.get());
    if (tool_close(log) && isWritten)
        noteLast(entry);
    else
        printError("Warning: could not write %s\n", logOf(path).c_str());
}

std::string issuedLaterThan(const std::string& path) {
    const std::string known = headOf(metaText(lastEntry)), ofThisModel = headOf({});
    std::istringstream log(tools::LoadFile(logOf(path)).value_or(""));
    std::string later, last;
    bool isOfThisModel = false;
    for (std::string line; std::getline(log, line);) {
        if (!line.starts_with("= ")) {
            if (isOfThisModel) later += line + '\n';
            continue;
        }
        isOfThisModel = line.starts_with(ofThisModel);
        if (isOfThisModel) last = line.substr(ofThisModel.size());
        if (line == known) later.clear();
    }
    if (!later.empty()) noteLast(last);
    return later;
}

}  // namespace model
