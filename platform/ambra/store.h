#pragma once

// What the option stores and the attribute store have in common: entries by name in memory, one SQLite file for each store, and
// their part in model sharing.

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace common {
struct SharingItem_s;
}

namespace environment {

class Database_c;

enum ObjectOperation_e { Inserted = 1, Changed = 2, Deleted = 3 };

class SharedStore_c {
public:
    virtual ~SharedStore_c() = default;
    SharedStore_c(const SharedStore_c&) = delete;
    SharedStore_c& operator=(const SharedStore_c&) = delete;

    // The whole store. The file is the temporary one of the model's all-or-nothing save; an existing one is replaced.
    // The flags are told by the system and only noted in the file.
    bool Save(std::string_view folder, std::string_view file, bool unsavedChanges, bool systemSave, bool perUser) const;

    bool StartSharing();                         // gives the store a baseline and begins to note what changes
    bool ExcludeFromSharing();                   // forgets both
    bool Collect(common::SharingItem_s&) const;  // what a write-out would do; false when the store is not shared, as in those that follow
    bool WriteOut(common::SharingItem_s&, std::string_view folder, std::string_view file);
    bool CommitWriteOut(common::SharingItem_s&, bool success);  // success: the new baseline holds. Else all is written again next time
    // Applies a packet and writes an XML list of what it changed. An entry that changed here too keeps its value and goes into the next
    // packet. The function hears of each change after it was made; its answer is not used.
    bool ReadIn(common::SharingItem_s&, std::string_view packetFolder, std::string_view file, std::string_view changeFolder,
                std::string_view changeFile, const std::function<bool(const std::string& name, ObjectOperation_e)>&);

    // It is in the store already: a save was cut off between the store's file and the model's, or the model alone was restored.
    bool HasTaken(common::SharingItem_s&, std::string_view packetFolder, std::string_view file) const;

    // The store holds this packet, and it is lost to the others: its entries go into the next one, which follows what was before it.
    bool TakeBack(std::string_view packetFolder, std::string_view file);

protected:
    explicit SharedStore_c(std::string sharingName) : sharingName(std::move(sharingName)) {}

    void NoteChange(std::string_view name);                         // for the next packet
    bool LoadFile(std::string_view folder, std::string_view file);  // false, and the store as it was, when the file is missing or damaged

    // One entry as a text of its own; nothing for a missing one.
    virtual std::optional<std::string> GetEntry(const std::string& name) const = 0;
    virtual bool SetEntry(const std::string& name, const std::optional<std::string>& entry) = 0;
    virtual void WriteRows(Database_c&) const = 0;
    virtual std::function<void()> ReadRows(Database_c&) = 0;  // answers what puts the rows in place, once the whole file was good

private:
    void GoOnTo(const std::string& next);

    std::string sharingName, baseline, nextBaseline;
    std::vector<std::string> passed;  // the last baselines before this one
    std::set<std::string, std::less<>> changed, inPacket;  // names since the baseline; of those, the ones in the packet being sent
};

}  // namespace environment
