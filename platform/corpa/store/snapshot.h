#pragma once

// All databases of a file as they stand at one moment. Rows never change, so this only shares them: it is taken in a small part of the time
// of a save, on the user-interface thread, and may then be saved and destroyed on any other while the store goes on.

#include <map>
#include <unordered_map>

#include "corpa/store/body.h"
#include "corpa/store/store.h"

namespace model::store {

struct Shared_s;

class Snapshot_c {
public:
    explicit Snapshot_c(const Store_c&);

    bool Has(int db, int32_t id) const;
    void SetExtra(const std::string& name, std::string bytes) {  // in the snapshot alone; empty removes
        if (bytes.empty())
            extra.erase(name);
        else
            extra.insert_or_assign(name, std::move(bytes));
    }
    void Replace(int db, std::shared_ptr<const Record_s>);                                                          // the same
    SaveResult_s Save(const std::filesystem::path& path, const std::function<bool()>& beforeReplacing = {}) const;  // as Store_c::Save

    struct Database_s {
        std::vector<std::shared_ptr<const Object_s>> objects;  // ascending
        std::unordered_map<int32_t, Unknown_t> unknown;
    };

private:
    const std::shared_ptr<const Object_s>* Find(int db, int32_t id) const;  // null: none

    std::map<int, Database_s> databases;  // by their numbers in the file
    std::map<std::string, Value_t, std::less<>> meta;
    std::map<std::string, std::string, std::less<>> extra;
    uint64_t changes;

    friend struct WrittenRows_s;
    struct Origin_s {
        uint64_t content = 0;  // of which databases; 0: the rows were changed in the snapshot
        Guid_s guid;
        std::map<int, uint64_t> revisions;
    } origin;
    std::map<int, std::vector<int32_t>> latest;  // by database: whom its last changes were about, one for each revision

    using Changed_t = std::map<int, std::vector<int32_t>>;
    std::optional<Changed_t> ChangedSince(const Origin_s&) const;  // rows; none: nobody knows
};

}  // namespace model::store
