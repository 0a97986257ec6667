#pragma once

// The last step of a save: files that were written beside the old ones take their places, all or none.

#include <string>
#include <vector>

class cmdSaveTransactions_c {
public:
    virtual ~cmdSaveTransactions_c();                                // removes new files that have not taken their places
    void AddRename(const std::string& from, const std::string& to);  // replaces a file of that name
    void AddNew(const std::string& fresh, const std::string& file);  // the same, for one that was written beside its place
    void AddDelete(const std::string& path);

    // The renames in their order, then the deletions. A file that is not there is passed over. When a rename fails, those before it are
    // undone, and the answer is false.
    bool Commit();

private:
    struct Transaction_s {
        std::string source, target;  // no target: the source is deleted
    };
    std::vector<Transaction_s> transactions;
    std::vector<std::string> fresh;
};
