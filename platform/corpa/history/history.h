#pragma once

// Who changed an object, and when. Written once for each save, from all changes since the save before, one entry for each object.
// Without collecting, only the object's creation and its last change are known.

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace libhistory {

enum Action_e { INSERTED = 1, UPDATED = 2, DELETED = 3, SAVED = 4, NUMBERED = 5 };
enum Flags_e : unsigned { COLLECT = 1, CLEAR_FIRST = 2, SERVER_MODEL = 16 };

struct HistoryEntryItem_s {
    int action = 0;                   // Action_e
    int64_t time = 0;                 // seconds since 1970, UTC
    std::string user, first, second;  // notes: comment, revision code
};

class HistoryData_c {  // the history of one object
public:
    explicit HistoryData_c(const std::string& guid = {}, int = 0) { SetGuid(guid); }
    void SetGuid(const std::string&);
    const std::string& GetGuid() const { return guid; }
    int GetItemCount() const { return static_cast<int>(items.size()); }
    const HistoryEntryItem_s& operator[](int i) const { return items.at(static_cast<size_t>(i)); }
    std::optional<int> GetModifyIndex() const;  // the last change
    std::string GetOwner() const;               // who made the object
    int state = 0;                              // 0 no GUID yet, 2 no entries, 5 complete

private:
    friend class HistoryManager_c;
    std::string guid;
    std::vector<HistoryEntryItem_s> items;
};

class HistoryManager_c {
public:
    static std::shared_ptr<HistoryManager_c> GetInstance();

    void SetModel(const std::string& folder, const unsigned* flags);  // Flags_e
    void SetFolder(const std::string&);
    bool Load(HistoryData_c&);  // false: nothing is known
    bool Clear();

    // For the model library, after a save.
    struct Entry_s {
        std::string guid;
        HistoryEntryItem_s item;
    };
    bool Append(const std::vector<Entry_s>&);
    bool IsCollecting() const { return flags & COLLECT; }
    std::function<std::optional<HistoryEntryItem_s>(int id)> unsavedChange;  // of an object since the last save
    std::function<std::string(int64_t moment)> userOfChangeAt;               // where no history is collected

private:
    std::string folder;
    unsigned flags = 0;
};

}  // namespace libhistory
