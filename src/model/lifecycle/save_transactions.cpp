/*
 * Collects the renames and deletions of a save and carries them out in one commit. Writers enter
 * their steps first, then Commit runs the renames in the order of entry. Files entered as new stay
 * listed until the object dies, so a save that is given up at some point leaves none of them
 * behind.
 */
#include "model/lifecycle/save_transactions.h"

#include "fundora/file.h"
#include "fundora/log.h"

cmdSaveTransactions_c::~cmdSaveTransactions_c() {
    for (const std::string& file : fresh) tool_remove_file(file);
}

void cmdSaveTransactions_c::AddRename(const std::string& from, const std::string& to) {
    if (qzAssert(!from.empty() && !to.empty(), "Invalid rename transaction")) transactions.push_back({from, to});
}

void cmdSaveTransactions_c::AddNew(const std::string& from, const std::string& to) {
    AddRename(from, to);
    fresh.push_back(from);
}

void cmdSaveTransactions_c::AddDelete(const std::string& path) {
    if (qzAssert(!path.empty(), "Invalid delete transaction")) transactions.push_back({path, {}});
}

bool cmdSaveTransactions_c::Commit() {
    std::vector<const Transaction_s*> renamed;
    for (const Transaction_s& transaction : transactions) {
        const auto& [source, target] = transaction;
        // On a first save there is no old file to set aside, so its rename to the backup is
        // skipped and the new file's rename still runs.
        if (target.empty() || !tool_exist_file(source)) continue;
        if (tool_rename_file(source, target)) {
            renamed.push_back(&transaction);
            continue;
        }
        logPrintf(2, "Could not rename %s as %s.\n   File read-only or no permission?\n", source.c_str(), target.c_str());
        qzAssert(false, "Save commit failed");
        // Backwards, because a later rename may have taken a name that an earlier one gave up: the
        // new file leaves "x" before "x.bak" can become "x" again.
        for (; !renamed.empty(); renamed.pop_back())
            qzAssert(tool_rename_file(renamed.back()->target, renamed.back()->source), "Could not undo rename");
        return false;
    }
    // Deletions wait until the renames are through, since they cannot be undone.
    for (const auto& [source, target] : transactions)
        if (target.empty()) tool_remove_file(source);
    transactions.clear();
    return true;
}
