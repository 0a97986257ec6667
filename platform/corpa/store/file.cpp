// The model file: an SQLite database that can be looked into with the sqlite3 command line.
//
// It is always written as a whole, beside the old one, and then takes its place. So whatever happens, the file holds the old content or
// the new one. `row_checksum` in the table meta covers all content: a file that was altered outside the program is refused. Whoever has
// edited a file on purpose removes that entry: DELETE FROM meta WHERE key LIKE '%checksum'.

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>
#include <xxhash.h>

#include <algorithm>
#include <cstring>
#include <ctime>
#include <fstream>
#include <mutex>

#include "corpa/store/body.h"
#include "corpa/store/circles.h"
#include "corpa/store/lazy_forms.h"
#include "corpa/store/new_row.h"
#include "corpa/store/recall.h"
#include "corpa/store/shared.h"
#include "corpa/store/snapshot.h"
#include "fundora/cancel.h"
#include "os/inside.h"
#include "os/new_file.h"
#include "tables/sqlite_file.h"

namespace model::store {

namespace {

namespace fs = std::filesystem;

// SQLite keeps this number at byte 68 of the file. checkHead compares it there, before SQLite
// opens anything, and turns a file with another number away as Foreign.
constexpr uint32_t applicationId = 0x51445A31;
// Stands in the file as user_version, at byte 60. checkHead refuses a higher number as Newer and
// lets an equal or lower one through, so raise it when files come to hold what the present reader
// would misread.
constexpr uint32_t formatVersion = 1;

// The columns `value` have no type on purpose: SQLite then converts nothing, and the whole number
// 5, the number 5.0 and the text "5" come back as what they were. Checksum_c counts the type too,
// so a conversion would make an untouched file look altered. WITHOUT ROWID stores the rows in the
// order of their key, which is the order in which Loader_c reads them.
constexpr const char* schema = R"(
CREATE TABLE meta(key TEXT PRIMARY KEY, value) WITHOUT ROWID;
CREATE TABLE object(db INTEGER, id INTEGER, type INTEGER, guid BLOB, father INTEGER, flags INTEGER, modification INTEGER,
                    created INTEGER, modified INTEGER, owner TEXT, body TEXT, PRIMARY KEY(db, id)) WITHOUT ROWID;
CREATE TABLE attribute(db INTEGER, id INTEGER, name TEXT, value, PRIMARY KEY(db, id, name)) WITHOUT ROWID;
CREATE TABLE extra(name TEXT PRIMARY KEY, data BLOB) WITHOUT ROWID;)";

// While loading, `problem` is one of the values of LoadResult_s and goes to the caller. Save
// passes on the text alone, so what it throws itself carries 0.
struct Error_s {  // thrown and caught in this file only
    unsigned problem;
    std::string text;
};

using Held_t = Attributes_t::Held_t;  // a value whose text stands elsewhere

// A text in the result points into `value`, which must therefore outlive it. Save binds such views
// without a copy.
Held_t heldIn(const Value_t& value) {
    return std::visit([](const auto& held) { return Held_t(held); }, value);
}

// The way back from heldIn: the text is copied, so the result may outlive the statement or the
// string that it was read from.
Value_t copyOf(const Held_t& value) {
    if (const auto* text = std::get_if<std::string_view>(&value)) return std::string(*text);
    if (const auto* whole = std::get_if<int32_t>(&value)) return *whole;
    return std::get<double>(value);
}

// ---- SQLite

class Database_c : public tables::SqliteFile_c {
public:
    // With NOMUTEX SQLite does no locking of its own: one connection must not be used by two
    // threads at a time.
    Database_c(const fs::path& path, int flags) : SqliteFile_c(path, flags | SQLITE_OPEN_NOMUTEX) {
        if (!IsOpen()) throw Error_s{Result() == SQLITE_CORRUPT ? LoadResult_s::Damaged : LoadResult_s::Unreadable, Problem()};
    }

    // Takes several statements separated by semicolons. The first one that fails ends the run, and
    // those before it have taken effect.
    void Run(const std::string& sql) {
        if (sqlite3_exec(handle, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) Fail();
    }
    [[noreturn]] void Fail() {
        // The low byte is the primary code, in case an extended one is reported: 266, a failed
        // read, gives 10, SQLITE_IOERR. That is none of the codes below and so counts as
        // Unreadable: it says something about the disk, not about the content.
        const int code = sqlite3_errcode(handle) & 0xff;
        // ERROR: a table or column is missing. INTERRUPT: it gives more than it can hold.
        const bool damaged = code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_ERROR || code == SQLITE_INTERRUPT;
        throw Error_s{damaged ? LoadResult_s::Damaged : LoadResult_s::Unreadable,
                      code == SQLITE_INTERRUPT ? "the file leads back into itself" : sqlite3_errmsg(handle)};
    }
};

class Statement_c {
public:
    // SQLite looks up tables and columns here already. So the schema must exist before a statement
    // is made, and a file that lacks a table fails at this point, with SQLITE_ERROR.
    Statement_c(Database_c& database, const char* sql) : database(database) {
        if (sqlite3_prepare_v2(database.handle, sql, -1, &handle, nullptr) != SQLITE_OK) database.Fail();
    }
    ~Statement_c() { sqlite3_finalize(handle); }
    // A copy would finalize the same handle a second time.
    Statement_c(const Statement_c&) = delete;
    Statement_c& operator=(const Statement_c&) = delete;

    // Texts and blobs must stay where they are until Run.
    void Bind(int column, int64_t value) { Check(sqlite3_bind_int64(handle, column, value)); }
    // SQLite takes a null pointer for NULL, so an empty view without data is bound as "".
    // SQLITE_STATIC means that the bytes are not copied. Columns count from 1 when bound, but from
    // 0 when read.
    void Bind(int column, std::string_view text) {
        Check(sqlite3_bind_text64(handle, column, text.data() ? text.data() : "", text.size(), SQLITE_STATIC, SQLITE_UTF8));
    }
    void BindBlob(int column, std::string_view bytes) {
        Check(sqlite3_bind_blob64(handle, column, bytes.data() ? bytes.data() : "", bytes.size(), SQLITE_STATIC));
    }
    // Each type is bound as its own, so that Value finds the same type again. A NaN is the
    // exception: SQLite stores it as NULL.
    void Bind(int column, const Held_t& value) {
        if (const int32_t* whole = std::get_if<int32_t>(&value))
            Bind(column, int64_t(*whole));
        else if (const double* number = std::get_if<double>(&value))
            Check(sqlite3_bind_double(handle, column, *number));
        else
            Bind(column, std::get<std::string_view>(value));
    }
    // For statements that answer no rows; a row would count as a failure. The bound values survive
    // the reset, so RowWriter_c binds the file number just once for all of its inserts.
    void Run() {
        if (sqlite3_step(handle) != SQLITE_DONE) database.Fail();
        Reset();
    }
    void Reset() { sqlite3_reset(handle); }

    // Once it has answered false it must not be called again without need: SQLite would start the
    // statement over from its first row. ReadObjects keeps `moreAttributes` for that reason.
    bool Next() {
        const int code = sqlite3_step(handle);
        if (code != SQLITE_ROW && code != SQLITE_DONE) database.Fail();
        return code == SQLITE_ROW;
    }
    int64_t Integer(int column) const { return sqlite3_column_int64(handle, column); }
    // Read as a blob, the bytes come as they are stored, zeros among them included. The pointer is
    // fetched before the size, the order that SQLite asks for, and it is null for an empty blob.
    // The view ends with the next step or reset of the statement.
    std::string_view Text(int column) const {  // also of a blob
        const char* bytes = static_cast<const char*>(sqlite3_column_blob(handle, column));
        const auto size = static_cast<size_t>(sqlite3_column_bytes(handle, column));
        database.Count(size);
        return {bytes ? bytes : "", size};
    }
    Held_t Value(int column) const {  // a text is valid until Next
        switch (sqlite3_column_type(handle, column)) {
            case SQLITE_INTEGER:
                // A whole number beyond 32 bits has no place in Held_t and becomes a double:
                // 3000000000 cut to int32_t would be -1294967296, which differs, so 3000000000.0
                // is answered.
                if (const int64_t whole = Integer(column); whole == static_cast<int32_t>(whole)) return static_cast<int32_t>(whole);
                return sqlite3_column_double(handle, column);
            case SQLITE_FLOAT: return sqlite3_column_double(handle, column);
            case SQLITE_NULL: return std::numeric_limits<double>::quiet_NaN();  // SQLite has no other way to keep it
            default: return Text(column);
        }
    }

private:
    void Check(int code) {  // what is too large for SQLite would stand as NULL in the file
        if (code != SQLITE_OK) database.Fail();
    }

    Database_c& database;
    sqlite3_stmt* handle = nullptr;
};

// Moves the bar at every 4096th call only. `all` may be an estimate: `done` is capped by it, and 0
// is taken as 1 to avoid a division by zero. With 4096 of 8192 rows and 60 for ofTheBar the bar
// stands at 30.
void tellProgress(size_t done, size_t all, int ofTheBar = 100) {
    constexpr size_t often = 4096;
    if (done % often) return;
    cncl_set_progress_pos(1, static_cast<int>(ofTheBar * std::min(done, all) / std::max<size_t>(all, 1)));
    cncl_cancel_pressed();  // whoever shows it asks again when the file is done
}

// ---- Checksum of the content. Each row has its own, and the order of rows doesn't matter: so some can be replaced. Earlier programs went
// through all of it in the order in which it stands in the file, under the key "checksum".

constexpr const char *checksumKey = "row_checksum", *earlierKey = "checksum";

// Within one checksum the order counts. Put, ChecksumOfFound and ReadObjects must therefore add
// the same things in the same order: file number, id, type, father, flags, modification, created,
// modified, guid, owner, body, then name and value of the attributes sorted by name. Whoever adds
// a column has to change all three.
class Checksum_c {
public:
    // Both steps can be undone, as the multiplier is odd. So two different words never lead from
    // one state to the same next one. Files with a checksum depend on these constants and on the
    // first state: with others they would be refused as altered.
    void Add(uint64_t word) {
        state = (state ^ word) * 0x9E3779B97F4A7C15u;
        state ^= state >> 32;
    }
    // Goes in words of 8 bytes; memcpy because the text need not be aligned.
    void Add(std::string_view text) {
        const char* at = text.data();
        size_t left = text.size();
        for (uint64_t word; left >= 8; at += 8, left -= 8) {
            std::memcpy(&word, at, 8);
            Add(word);
        }
        // The rest is filled up with zeros, so the length goes in as well: without it "a" and "a"
        // followed by a zero byte would be the same. "abc" gives the rest 0x636261 on a
        // little-endian machine, and with the length 3 at both ends the word 0x0300000000636262.
        // An empty text adds a word, too, which keeps neighbouring texts apart.
        uint64_t rest = 0;
        if (left) std::memcpy(&rest, at, left);
        Add(rest ^ uint64_t(text.size()) << 56 ^ text.size());
    }
    void Add(const Held_t& value) {
        // The index tells the whole number 1 from the number 1.0. It also ties the checksum to the
        // order of the types in Held_t: swapping them would invalidate the files that exist.
        Add(value.index());
        if (const int32_t* whole = std::get_if<int32_t>(&value))
            Add(static_cast<uint64_t>(*whole));
        else if (const double* number = std::get_if<double>(&value))
            Add(*number == *number ? std::bit_cast<uint64_t>(*number) : 0);
        else
            Add(std::get<std::string_view>(value));
    }
    uint64_t Number() const { return state; }
    std::string Text() const {
        // 16 hexadecimal digits with leading zeros, and the closing zero. Read compares this text
        // as it is.
        char text[17];
        std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(state));
        return text;
    }

private:
    uint64_t state = 0x51445A31;
};

// A view into `guid`, which must stay until the statement has run.
std::string_view bytesOf(const Guid_s& guid) { return {reinterpret_cast<const char*>(guid.bytes.data()), guid.bytes.size()}; }

// ---- Saving

class RowWriter_c {
public:
    // The statements among the members are prepared before this body runs, so the tables must
    // exist by then. The file number stays bound to both inserts for as long as the writer lives.
    RowWriter_c(Database_c& database, int fileNumber) : database(database), fileNumber(fileNumber) {
        insertObject.Bind(1, fileNumber);
        insertAttribute.Bind(1, fileNumber);
    }

    uint64_t Put(const Object_s& object, const Unknown_t* unknown) {  // answers its checksum
        // The lock covers no more than taking the pointer to the record and copying the
        // attributes. The shared pointer keeps that record alive while its body is written without
        // the lock. `object.record` must not be null.
        std::unique_lock lock(lazyForms);
        const std::shared_ptr<const Record_s> record = object.record;
        if (object.attributes) attributes = *object.attributes;
        lock.unlock();

        // `body` and `attributes` are members so that their memory can serve one row after the
        // other.
        body.clear();
        WriteBody(*record, body, unknown);
        // The order of the checksum, not quite that of the table: there the guid stands fourth,
        // after db, id and type. So numbers[2], the father, goes to column 5, and numbers[6], the
        // time of modification, to column 9.
        const int64_t numbers[] = {object.id,           object.type,    object.father,  object.flags,
                                   object.modification, object.created, object.modified};
        insertObject.Bind(2, numbers[0]);
        insertObject.Bind(3, numbers[1]);
        insertObject.BindBlob(4, bytesOf(object.guid));
        for (int i = 2; i < 7; ++i) insertObject.Bind(i + 3, numbers[i]);
        insertObject.Bind(10, std::string_view(object.owner.Text()));
        insertObject.Bind(11, std::string_view(body));
        insertObject.Run();
        Checksum_c checksum;
        checksum.Add(static_cast<uint64_t>(fileNumber));
        for (const int64_t number : numbers) checksum.Add(static_cast<uint64_t>(number));
        checksum.Add(bytesOf(object.guid));
        checksum.Add(std::string_view(object.owner.Text()));
        checksum.Add(std::string_view(body));
        if (!object.attributes) return checksum.Number();

        insertAttribute.Bind(2, object.id);
        // Each must go through the names in ascending byte order. Loading and Remove read them
        // with ORDER BY name, and another order here would give another checksum.
        attributes.Each([&](const std::string& name, const Held_t& value) {
            insertAttribute.Bind(3, std::string_view(name));
            insertAttribute.Bind(4, value);
            insertAttribute.Run();
            checksum.Add(std::string_view(name));
            checksum.Add(value);
        });
        return checksum.Number();
    }

    // In a file that is taken over it has to run before Put for the same id, or the insert would
    // meet a key that is already there. The checksum is computed from the row in the file, so none
    // needs to be kept per row in memory.
    uint64_t Remove(int32_t id) {  // answers the checksum that it had; 0: there was none
        for (Statement_c* one : {&findObject, &findAttributes, &removeObject, &removeAttributes}) {
            one->Bind(1, fileNumber);
            one->Bind(2, id);
        }
        const uint64_t checksum = ChecksumOfFound(id);
        // A statement that still stands on a row can't be bound again, and findObject has been
        // stepped just once. So both are reset, also when nothing was found, and before rows are
        // deleted from the tables that they read.
        findObject.Reset();
        findAttributes.Reset();
        if (!checksum) return 0;
        removeObject.Run();
        removeAttributes.Run();
        return checksum;
    }

private:
    // Expects both find statements to be bound already and leaves them where they stopped; Remove
    // resets them.
    uint64_t ChecksumOfFound(int32_t id) {
        if (!findObject.Next()) return 0;
        Checksum_c checksum;
        checksum.Add(static_cast<uint64_t>(fileNumber));
        checksum.Add(static_cast<uint64_t>(id));
        // Columns 0 to 5 are the numbers after the id, 6 to 8 guid, owner and body. The SELECT of
        // findObject lists them in this order for the sake of the checksum, not in that of the
        // table.
        for (int i = 0; i < 6; ++i) checksum.Add(static_cast<uint64_t>(findObject.Integer(i)));
        for (int i = 6; i < 9; ++i) checksum.Add(findObject.Text(i));
        while (findAttributes.Next()) {
            checksum.Add(findAttributes.Text(0));
            checksum.Add(findAttributes.Value(1));
        }
        return checksum.Number();
    }

    Database_c& database;
    const int64_t fileNumber;
    Statement_c insertObject{database, "INSERT INTO object VALUES(?,?,?,?,?,?,?,?,?,?,?)"};
    Statement_c insertAttribute{database, "INSERT INTO attribute VALUES(?,?,?,?)"};
    Statement_c findObject{database,
                           "SELECT type,father,flags,modification,created,modified,guid,owner,body FROM object WHERE db=? AND id=?"};
    Statement_c findAttributes{database, "SELECT name,value FROM attribute WHERE db=? AND id=? ORDER BY name"};
    Statement_c removeObject{database, "DELETE FROM object WHERE db=? AND id=?"};
    Statement_c removeAttributes{database, "DELETE FROM attribute WHERE db=? AND id=?"};
    std::string body;
    Attributes_t attributes;
};

// What ReadBody set aside for this object when the file was loaded. Put hands it to WriteBody. The
// pointer leads into `rows`.
const Unknown_t* unknownOf(const Snapshot_c::Database_s& rows, int32_t id) {
    const auto found = rows.unknown.find(id);
    return found == rows.unknown.end() ? nullptr : &found->second;
}

uint64_t digestOf(const fs::path& path) {  // of its bytes; 0: it can't be read
    const std::unique_ptr<XXH3_state_t, XXH_errorcode (*)(XXH3_state_t*)> state(XXH3_createState(), XXH3_freeState);
    XXH3_64bits_reset(state.get());
    std::ifstream file(path, std::ios::binary);
    std::vector<char> block(1 << 20);
    // The last block is mostly a short one: read then reports failure, but gcount still tells how
    // much came. 2.5 MiB take two full blocks, one of half a MiB, and a last call that brings
    // nothing.
    while (file.read(block.data(), static_cast<std::streamsize>(block.size())) || file.gcount())
        XXH3_64bits_update(state.get(), block.data(), static_cast<size_t>(file.gcount()));
    // Only a file read to its end has eof set. One that couldn't be opened, or failed halfway, has
    // not and gives 0.
    return file.eof() ? XXH3_64bits_digest(state.get()) : 0;
}

// SQLite runs with synchronous=OFF while it writes, so this is where the content is forced to the
// disk. It has to happen before the renaming: else a power cut could leave the model's name on a
// file whose content never arrived.
void syncFile(const fs::path& path) {
    const int file = open(path.c_str(), O_RDWR | O_CLOEXEC);
    const bool synced = file >= 0 && fsync(file) == 0;
    // Kept at once, since close may overwrite errno.
    const int error = errno;
    if (file >= 0) close(file);
    if (!synced) throw Error_s{0, std::string("cannot write ") + path.string() + ": " + std::strerror(error)};
}

void syncFolder(const fs::path& path) {  // some file systems can't, and then the new name is as safe as it gets
    // The new name is an entry in the folder, which is synced apart from the file itself.
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}

// The old file stays under the name of the backup. That name always holds a whole file, too.
void keepBackup(const fs::path& path) {
    // The old content first gets a passing name and is then renamed over the backup, so there is
    // no moment without a whole backup. A link is enough: Save never writes into the old file but
    // puts another one in its place.
    const fs::path backup = path.string() + ".bak", fresh = os::NameBeside(backup);
    std::error_code error;
    fs::create_hard_link(path, fresh, error);
    if (error) fs::copy_file(path, fresh, error);  // a file system without links
    if (!error) fs::rename(fresh, backup, error);
    fs::remove(fresh, error);  // renaming leaves it when both are names of one file; a missing backup is no reason to refuse a save
}

// A cheap test whether a file is still the one that was written, before its bytes are read for the
// digest. Renaming changes none of these, so what was noted under the passing name holds under the
// final one.
struct FileState_s {
    ino_t number = 0;
    off_t size = 0;
    int64_t seconds = 0, nanoseconds = 0;
    friend bool operator==(const FileState_s&, const FileState_s&) = default;
};
FileState_s stateOfFile(const fs::path& path) {
    struct stat now {};
    // A file that is gone gives all zeros and so doesn't match what was noted of an existing one.
    if (stat(path.c_str(), &now) != 0) return {};
    return {now.st_ino, now.st_size, now.st_mtim.tv_sec, now.st_mtim.tv_nsec};
}

}  // namespace

// In a large model, writing the rows is nearly all of the work of a save. So the next one takes over its file, when it is byte by byte as
// it was written, and puts in it what has changed. Only a file that this process has written as a whole: in others no checksum covers what
// SQLite keeps beside the rows, and a damaged or foreign one would lose what is put in it.
struct WrittenRows_s {
    Snapshot_c::Origin_s origin;
    FileState_s file;
    // Unsigned, modulo 2^64: a row can be taken out by subtraction and another one added, in any
    // order.
    uint64_t checksum = 0;  // of the rows: the sum of theirs
    uint64_t digest = 0;    // of the file

    // Whoever has saved notes them anew: after a failed save all rows are written.
    static std::optional<WrittenRows_s> Take(const fs::path& path, const Snapshot_c::Origin_s& wanted) {
        const std::scoped_lock lock(mutex);
        // The note is taken out of the map, so it serves one attempt at most. Revisions are not
        // compared here: that the content and the guid are the same only shows that ChangedSince
        // can compare them.
        const auto found = all.extract(path);
        if (!found || !wanted.content || found.mapped().file != stateOfFile(path)) return std::nullopt;
        const Snapshot_c::Origin_s& origin = found.mapped().origin;
        return origin.content == wanted.content && origin.guid == wanted.guid ? std::optional(found.mapped()) : std::nullopt;
    }
    static void Note(const fs::path& path, const WrittenRows_s& written) {
        const std::scoped_lock lock(mutex);
        constexpr size_t mostFiles = 20;
        // Forgetting costs nothing but time: the next save of those files writes all rows.
        if (all.size() >= mostFiles) all.clear();
        all[path] = written;
    }

private:
    static inline std::mutex mutex;  // an autosave is written by a worker
    static inline std::map<fs::path, WrittenRows_s> all;
};

// Copies pointers to the objects, not the objects. So taking a snapshot is cheap, and Save needs
// nothing from the stores afterwards.
Snapshot_c::Snapshot_c(const Store_c& any) {
    const Shared_s& shared = Shared_s::Of(any);
    origin.content = shared.number;
    origin.guid = shared.guid;
    for (const Store_c* store : shared.stores) {
        const Rows_s& rows = Shared_s::RowsOf(*store);
        // Noted for empty stores as well, before they are skipped. Otherwise ChangedSince would
        // miss a database whose last object was removed, or find another number of them and give
        // up.
        origin.revisions[shared.FileNumber(*store)] = rows.revision;
        latest[shared.FileNumber(*store)] = rows.latest;
        if (store->Count() == 0) continue;
        Database_s& database = databases[shared.FileNumber(*store)];
        database.unknown = rows.unknown;
        database.objects.reserve(store->Count());
        // Find searches `objects` by halves, so EachRow must deliver the ids in ascending order.
        // Rows without an object are there for those that refer to a missing id and are not saved.
        rows.EachRow([&](int32_t, const Rows_s::Row_s& row) {
            if (row.object) database.objects.push_back(row.object);
        });
    }
    extra = shared.extra;
    meta = shared.meta;
    // From here on entries are set anew on each snapshot and replace those that came with the
    // loaded file.
    meta["guid"] = shared.guid.Text();
    meta["next_id"] = shared.nextId;
    meta["version_major"] = static_cast<int32_t>(formatVersion);
    meta["version_minor"] = 0;
    meta["saved_by"] = shared.user.Text();
    // A double, because the only whole numbers that a value can hold have 32 bits, and the seconds
    // outgrow these in 2038.
    meta["saved_at"] = static_cast<double>(std::time(nullptr));
    // Save answers this count when it succeeds: it tells which state is in the file, even if the
    // model has changed meanwhile.
    changes = shared.changes;
}

const std::shared_ptr<const Object_s>* Snapshot_c::Find(int db, int32_t id) const {
    const auto database = databases.find(db);
    if (database == databases.end()) return nullptr;
    // Stops at the first id that isn't smaller, hence the comparison below: with 11, 14 and 20 a
    // search for 15 stops at 20 and answers nullptr. The pointer leads into the vector of the
    // snapshot.
    const auto row = std::ranges::lower_bound(database->second.objects, id, {}, &Object_s::id);
    return row != database->second.objects.end() && (*row)->id == id ? &*row : nullptr;
}

bool Snapshot_c::Has(int db, int32_t id) const { return Find(db, id); }

void Snapshot_c::Replace(int db, std::shared_ptr<const Record_s> record) {
    const std::shared_ptr<const Object_s>* row = Find(db, record->id);
    if (!row) return;
    // The snapshot no longer shows what the store holds. Without its origin, Save takes over no
    // written rows and writes all of them.
    origin = {};
    // The object is shared with the store, so it is a copy that gets the new record. The id stays
    // the same, and with it the order that Find relies on.
    auto changed = NewRow(**row);
    changed->record = std::move(record);
    const_cast<std::shared_ptr<const Object_s>&>(*row) = std::move(changed);
}

// Per database, `latest` ends with the ids of the last changes, one per revision. From revision 40
// to 43 the last three count: 17, 12, 17 become 12 and 17. No answer means that everything has to
// be written: other databases, a revision that went back, or more changes than `latest` remembers.
// An empty list is an answer: no row has changed.
std::optional<Snapshot_c::Changed_t> Snapshot_c::ChangedSince(const Origin_s& earlier) const {
    Changed_t changed;
    if (earlier.revisions.size() != origin.revisions.size()) return std::nullopt;
    for (const auto& [number, revision] : origin.revisions) {
        const auto before = earlier.revisions.find(number);
        const std::vector<int32_t>& known = latest.at(number);
        if (before == earlier.revisions.end() || before->second > revision || revision - before->second > known.size()) return std::nullopt;
        std::vector<int32_t>& ids = changed[number];
        // Removed objects are among the ids, too. Save notices them by Find answering nullptr.
        ids.assign(known.end() - static_cast<ptrdiff_t>(revision - before->second), known.end());
        std::ranges::sort(ids);
        ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    }
    return changed;
}

SaveResult_s Snapshot_c::Save(const fs::path& target, const std::function<bool()>& beforeReplacing) const {
    std::error_code ignored;
    // Renaming over a symbolic link would replace the link. So the file it leads to is replaced,
    // and the new one is made beside that: renaming works only within one file system.
    const fs::path path = fs::is_symlink(target, ignored) ? fs::weakly_canonical(target, ignored) : target;
    const fs::path fresh = os::MakeBeside(path);
    try {
        if (os::LeadsOut(target)) throw Error_s{0, target.string() + " leads out of the folder of the model"};
        if (fresh.empty()) throw Error_s{0, "cannot write beside " + path.string() + ": " + std::strerror(errno)};
        const std::optional<WrittenRows_s> written = WrittenRows_s::Take(path, origin);
        std::optional<Changed_t> changed = written ? ChangedSince(written->origin) : std::nullopt;
        if (changed) {
            std::error_code unreadable;
            // The digest is taken of the copy, not of the old file: it is the copy that gets built
            // upon, and a fault in copying shows as well.
            fs::copy_file(path, fresh, fs::copy_options::overwrite_existing, unreadable);
            if (unreadable || digestOf(fresh) != written->digest) changed.reset();  // a disk that has lost something
            // Emptied, so that SQLite starts a new database in it and the schema can be created.
            if (!changed) fs::resize_file(fresh, 0);
        }
        // The checksums of all rows added up: starting from the sum in the file that was taken
        // over, or from 0 when all rows are written.
        uint64_t ofRows = changed ? written->checksum : 0;
        Checksum_c checksum;
        {
            // The inner block closes the database before the file is synced and its state and
            // digest are noted. Nothing may write to it after that.
            Database_c database(fresh, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
            sqlite3_db_config(database.handle, SQLITE_DBCONFIG_DEFENSIVE, 0, nullptr);  // else there is a journal all the same
            // A journal would serve to undo, but a half-written file is just thrown away: until it
            // is renamed the old one is in force. syncFile does the syncing, once at the end.
            database.Run("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; PRAGMA locking_mode=EXCLUSIVE;");
            if (changed) {
                // A negative cache size counts in KiB: 64 MiB. The tables extra and meta are small
                // next to the rows and are written anew as a whole.
                database.Run("PRAGMA cache_size=-65536; BEGIN; DELETE FROM extra; DELETE FROM meta;");  // all that leads to the rows
                for (const auto& [fileNumber, ids] : *changed) {
                    RowWriter_c writer(database, fileNumber);
                    for (const int32_t id : ids) {
                        // The old row goes before the new one comes in, because of the key. If the
                        // sum was 10 and a row of 7 becomes one of 9, it goes by 3 to 12. An
                        // object that is new had no row, and 0 is subtracted.
                        ofRows -= writer.Remove(id);
                        // No row in the snapshot means that the object was removed, and then
                        // deleting was all there is to do.
                        if (const auto* row = Find(fileNumber, id)) ofRows += writer.Put(**row, unknownOf(databases.at(fileNumber), id));
                    }
                }
            } else {
                // The tables must exist before RowWriter_c prepares its statements. BEGIN, here as
                // in the other branch, belongs to the COMMIT at the end: without it each insert
                // would be a transaction of its own.
                database.Run("PRAGMA application_id=" + std::to_string(applicationId) +
                             "; PRAGMA user_version=" + std::to_string(formatVersion) + "; BEGIN;" + schema);
                for (const auto& [fileNumber, rows] : databases) {
                    RowWriter_c writer(database, fileNumber);
                    for (size_t done = 0; const auto& row : rows.objects) {
                        tellProgress(++done, rows.objects.size());
                        ofRows += writer.Put(*row, unknownOf(rows, row->id));
                    }
                }
            }
            // The sum of the rows first, then extra by name, then meta by key: Loader_c adds them
            // in the same order.
            checksum.Add(ofRows);
            for (Statement_c insert(database, "INSERT INTO extra VALUES(?,?)"); const auto& [name, data] : extra) {
                insert.Bind(1, std::string_view(name));
                insert.BindBlob(2, data);
                insert.Run();
                checksum.Add(std::string_view(name));
                checksum.Add(std::string_view(data));
            }
            // A copy, since Save leaves the snapshot as it is. The checksum covers all entries but
            // its own, which can be set only when the others are counted.
            auto values = meta;
            for (const auto& [key, value] : values) {
                checksum.Add(std::string_view(key));
                checksum.Add(heldIn(value));
            }
            values[checksumKey] = checksum.Text();
            for (Statement_c insert(database, "INSERT INTO meta VALUES(?,?)"); const auto& [key, value] : values) {
                insert.Bind(1, std::string_view(key));
                insert.Bind(2, heldIn(value));
                insert.Run();
            }
            database.Run("COMMIT");
        }
        // The new file would otherwise come with the permissions it was made with. The mask drops
        // the kind of file from the mode: 0100640 becomes 0640.
        if (struct stat old; stat(path.c_str(), &old) == 0) chmod(fresh.c_str(), old.st_mode & 07777);
        syncFile(fresh);
        // Taken after chmod and syncing, when nothing more is written to the file.
        const WrittenRows_s now{origin, stateOfFile(fresh), ofRows, digestOf(fresh)};  // once it has its name, another one may take that
        // The last moment to call it off: until here the old file and its backup are untouched.
        if (beforeReplacing && !beforeReplacing()) throw Error_s{0, "called off"};
        // Must come before the renaming, as long as the name still leads to the old content.
        if (fs::exists(path, ignored)) keepBackup(path);
        fs::rename(fresh, path);
        syncFolder(path.has_parent_path() ? path.parent_path() : fs::path("."));
        os::RemoveLeftBeside(path);
        WrittenRows_s::Note(path, now);
        return {true, {}, changes};
    } catch (const Error_s& error) {
        fs::remove(fresh, ignored);
        return {false, error.text, 0};
    } catch (const std::exception& error) {
        fs::remove(fresh, ignored);
        return {false, error.what(), 0};
    }
}

// ---- Loading

namespace {

// SQLite takes an empty file for an empty database and any file for one that it may come to terms with: look at the head first.
void checkHead(const fs::path& path) {
    // The head of an SQLite file has 100 bytes, with numbers that start with the highest byte:
    // page size at 16, number of pages at 28, user_version at 60, application id at 68.
    unsigned char head[100] = {};
    std::ifstream file(path, std::ios::binary);
    if (!file) throw Error_s{LoadResult_s::Unreadable, path.string() + ": " + std::strerror(errno)};
    file.read(reinterpret_cast<char*>(head), sizeof head);
    const auto word = [&](int at) {
        return uint32_t(head[at]) << 24 | uint32_t(head[at + 1]) << 16 | uint32_t(head[at + 2]) << 8 | head[at + 3];
    };
    // The 16 bytes compared include the zero that closes the text. The version is looked at only
    // afterwards: in a foreign file that number means nothing.
    if (file.gcount() < 100 || std::memcmp(head, "SQLite format 3", 16) != 0 || word(68) != applicationId)
        throw Error_s{LoadResult_s::Foreign, "not a model file"};
    if (word(60) > formatVersion)
        throw Error_s{LoadResult_s::Newer, "written by a newer version (format " + std::to_string(word(60)) + ")"};
    // The page size has just two bytes, the upper half of the word. 65536 doesn't fit in there and
    // is written as 1. With pages of 4096 bytes and a count of 10, a file below 40960 bytes has
    // lost its end.
    const uint64_t pageSize = word(16) >> 16 == 1 ? 65536 : word(16) >> 16;
    if (fs::file_size(path) < pageSize * word(28)) throw Error_s{LoadResult_s::Damaged, "the file is cut off"};
}

struct Content_s {  // of a file, before it takes the place of what is open
    std::map<int, std::unique_ptr<Rows_s>> rows;
    std::map<std::string, Value_t, std::less<>> meta;
    std::map<std::string, std::string, std::less<>> extra;
};

class Loader_c {
public:
    // A file of 2000000 bytes gets 10000 + 10000 pages. ReadObjects gives this limit to the rows
    // of each database, and Read lifts it when all is loaded.
    explicit Loader_c(const fs::path& path) : database(path, SQLITE_OPEN_READONLY), mostPages(10'000 + fs::file_size(path) / 200) {}

    // The three reading steps feed one checksum, so their order is that of Save. Which key the
    // file uses must be known before, since ReadObjects and ReadMeta depend on it.
    Content_s Read() {
        try {
            Statement_c isEarlier(database, "SELECT 1 FROM meta WHERE key=?");  // also when it was saved by a later program before
            isEarlier.Bind(1, std::string_view(earlierKey));
            if (isEarlier.Next()) key = earlierKey;
            ReadObjects();
            ReadExtra();
            const std::string expected = ReadMeta();
            // Without an entry, as after editing on purpose, there is nothing to compare with:
            // then SQLite checks at least the structure of the file.
            if (expected.empty())
                QuickCheck();
            else if (expected != checksum.Text())
                throw Error_s{LoadResult_s::Damaged, "the content was altered outside the program"};
        } catch (const Error_s& error) {
            // If the check finds something, its own error takes the place of this one. Otherwise
            // the first one goes on.
            if (error.problem == LoadResult_s::Damaged) QuickCheck();  // knows more about it
            throw;
        }
        for (const auto& [number, rows] : content.rows) {
            if (const int32_t id = FindOwnAncestor(*rows))  // whoever looks for the component of an object goes up through all of them
                throw Error_s{LoadResult_s::Damaged, "object " + std::to_string(id) + " belongs to itself"};
            MendCircles(*rows);
            // ReadObjects set up both of these for the time of loading only.
            rows->waysUp.reset();
            rows->pagesLeft = Rows_s::noLimit;
        }
        return std::move(content);
    }

private:
    void QuickCheck() {
        // The 1 ends the check at the first fault. A sound file gives a single row with "ok".
        Statement_c check(database, "PRAGMA quick_check(1)");
        if (check.Next() && check.Text(0) != "ok") throw Error_s{LoadResult_s::Damaged, std::string(check.Text(0))};
    }

    size_t MostObjects() {  // of the model itself. To count them would take long
        // The highest id is found at the end of the key without going through the rows. It may lie
        // well above the number of objects, which is good enough for a progress bar. Without rows
        // max gives NULL, read as 0.
        Statement_c last(database, "SELECT max(id) FROM object WHERE db=1");
        return last.Next() ? static_cast<size_t>(std::max<int64_t>(last.Integer(0), 0)) : 0;
    }

    // Walks through two sorted lists side by side: `attributes` stands on the next attribute not
    // yet used and moves on only while it belongs to the current object. So neither table is
    // searched per object.
    void ReadObjects() {
        // There are two ways of counting. With row_checksum each row starts afresh and the results
        // are added up; with the earlier key one checksum runs on through all rows and takes the
        // file number only where a new database begins.
        const bool areSummed = key == checksumKey;
        uint64_t sum = 0;
        Statement_c objects(database,
                            "SELECT db,id,type,father,flags,modification,created,modified,guid,owner,body FROM object ORDER BY db,id");
        Statement_c attributes(database, "SELECT db,id,name,value FROM attribute ORDER BY db,id,name");
        bool moreAttributes = attributes.Next();
        int64_t fileNumber = 0;
        Rows_s* rows = nullptr;
        std::vector<Name_c> names;  // of the last object: the next one mostly has the same
        Attributes_t held;
        size_t done = 0;
        const size_t expected = MostObjects();
        while (objects.Next()) {
            // The rows are sorted by db, so another number means a database that has not come
            // before.
            if (const int64_t number = objects.Integer(0); !rows || number != fileNumber) {
                constexpr size_t mostDatabases = 16;
                if (number < 0 || number > lastId || content.rows.size() == mostDatabases)
                    throw Error_s{LoadResult_s::Damaged, "the file holds unknown databases"};
                fileNumber = number;
                rows = (content.rows[static_cast<int>(number)] = std::make_unique<Rows_s>()).get();
                rows->pagesLeft = mostPages;
                rows->waysUp = std::make_unique<std::vector<std::pair<int32_t, int32_t>>>();
                if (!areSummed) checksum.Add(static_cast<uint64_t>(number));
            }
            if (areSummed) {
                checksum = {};
                checksum.Add(static_cast<uint64_t>(fileNumber));
            }
            constexpr int untilViewsAreDrawn = 60;
            tellProgress(++done, expected, untilViewsAreDrawn);
            int64_t numbers[7];
            // Summed as read, before anything is narrowed, so that altered upper bits show in the
            // checksum.
            for (int i = 0; i < 7; ++i) checksum.Add(static_cast<uint64_t>(numbers[i] = objects.Integer(i + 1)));
            // These views last until the next step of `objects`. Stepping `attributes` in between
            // doesn't disturb them, as it is another statement.
            const std::string_view guid = objects.Text(8), owner = objects.Text(9), body = objects.Text(10);
            checksum.Add(guid);
            checksum.Add(owner);
            checksum.Add(body);
            constexpr int64_t noObject = 10;  // and all below, to whoever asks for one
            // The id is checked before it is cut to 32 bits, and the size of the guid before its
            // bytes are copied into the object.
            if (numbers[0] <= noObject || numbers[0] > lastId || numbers[1] <= 0 || guid.size() != sizeof(Guid_s))
                throw Error_s{LoadResult_s::Damaged, "object " + std::to_string(numbers[0]) + " is not readable"};

            auto object = NewRow();
            object->id = static_cast<int32_t>(numbers[0]);
            object->type = static_cast<int32_t>(numbers[1]);
            object->father = static_cast<int32_t>(numbers[2]);
            object->flags = static_cast<uint32_t>(numbers[3]);
            object->modification = static_cast<int32_t>(numbers[4]);
            object->created = numbers[5];
            object->modified = numbers[6];
            std::memcpy(object->guid.bytes.data(), guid.data(), guid.size());
            // Objects in a row often have the same owner. A Name_c is made only when the text
            // differs from the last one, and that one is then kept for the next object.
            if (object->owner != owner) object->owner = lastOwner == owner ? lastOwner : lastOwner = Name_c(owner);
            object->record = Record(*rows, *object, body);

            size_t place = 0;
            // names[i] is the name that stood at place i before. If object 11 has the attributes a
            // and b and object 12 as well, the second one makes no new names.
            for (held.Clear(); moreAttributes && attributes.Integer(0) == fileNumber && attributes.Integer(1) == object->id;
                 moreAttributes = attributes.Next()) {
                const std::string_view name = attributes.Text(2);
                if (place == names.size()) names.emplace_back(name);
                if (names[place] != name) names[place] = Name_c(name);
                const Held_t value = attributes.Value(3);
                checksum.Add(name);
                checksum.Add(value);
                held.Append(names[place++], value);
            }
            // An object without attributes keeps a null pointer, which Put checks for. `held`
            // itself is cleared and used again.
            if (place) object->attributes = std::make_shared<const Attributes_t>(held);
            // The id comes from `numbers`, because the same call moves `object` away.
            rows->Put(static_cast<int32_t>(numbers[0]), std::move(object));
            sum += checksum.Number();
        }
        // The counterpart of what Save does with its sum of the rows, before extra and meta are
        // added.
        if (areSummed) {
            checksum = {};
            checksum.Add(sum);
        }
        // An attribute whose object is missing is never passed: with objects 11 and 13 and an
        // attribute of 12, the walk stands still at 12 to the end and shows here.
        if (moreAttributes) throw Error_s{LoadResult_s::Damaged, "attributes without an object"};
    }

    std::shared_ptr<const Record_s> Record(Rows_s& rows, const Object_s& object, std::string_view body) {
        std::shared_ptr<Record_s> record = MakeRecord(object.type);
        // A type that MakeRecord doesn't know is no reason to refuse the file: its body is read
        // into a RawRecord_s.
        if (!record) record = std::make_shared<RawRecord_s>();
        Unknown_t unknown;
        if (!ReadBody(body, *record, unknown))
            throw Error_s{LoadResult_s::Damaged, "object " + std::to_string(object.id) + " is not readable"};
        // Kept by id, so that the next save can pass it to WriteBody.
        if (!unknown.empty()) rows.unknown[object.id] = std::move(unknown);
        record->state = 1;
        // Set after ReadBody, so the columns of the table decide, whatever stands in the body.
        record->type = object.type;
        record->id = object.id;
        return record;
    }

    void ReadExtra() {
        for (Statement_c select(database, "SELECT name,data FROM extra ORDER BY name"); select.Next();) {
            const std::string_view name = select.Text(0), data = select.Text(1);
            checksum.Add(name);
            checksum.Add(data);
            content.extra.emplace(name, data);
        }
    }

    std::string ReadMeta() {  // answers the checksum that was written, "" none
        std::string expected;
        for (Statement_c select(database, "SELECT key,value FROM meta ORDER BY key"); select.Next();) {
            const std::string name(select.Text(0));
            const Held_t value = select.Value(1);
            if (name == key) {
                if (const auto* text = std::get_if<std::string_view>(&value)) expected = *text;
                continue;
            }
            checksum.Add(std::string_view(name));
            checksum.Add(value);
            // A file with both entries is checked by the earlier one, and that covers row_checksum
            // like any other entry. It is still not kept in meta: the next save computes its own.
            if (name != checksumKey) content.meta.emplace(name, copyOf(value));
        }
        return expected;
    }

    Database_c database;
    const size_t mostPages;  // of a sound file each holds more than 200 bytes, but for a few
    Content_s content;
    std::string_view key = checksumKey;
    Checksum_c checksum;
    Name_c lastOwner;
};

}  // namespace

// Reads everything into `content` first. Up to the last catch nothing of the open model is
// touched, so a file that is refused leaves it as it was.
LoadResult_s Shared_s::Load(const fs::path& path) {
    LoadResult_s result;
    Content_s content;
    try {
        checkHead(path);
        content = Loader_c(path).Read();
    } catch (const Error_s& error) {
        result.problems = error.problem;
        result.error = error.text;
        return result;
    } catch (const std::exception& error) {  // out of memory, a file system that fails
        result.problems = LoadResult_s::Unreadable;
        result.error = error.what();
        return result;
    }

    // Everything was read: now it takes the place of what was open.
    Steps().Reset();
    unopened.clear();
    // Comes before the loop over the stores, which picks up the rows by file number: those of a
    // number without a store would be dropped with `content`.
    for (const auto& [number, rows] : content.rows) ByFileNumber(number);
    // One below the first id, so that a model without objects starts with firstId.
    int32_t highest = firstId - 1;
    for (Store_c* store : stores) {
        const auto found = content.rows.find(FileNumber(*store));
        auto rows = found == content.rows.end() ? std::make_unique<Rows_s>() : std::move(found->second);
        // Needs the old rows and so comes before they are replaced. A store that the file knows
        // nothing of gets empty ones.
        rows->Follow(*store->rows);
        store->rows = std::move(rows);
        store->rows->EachRow([&](int32_t id, const Rows_s::Row_s& row) {
            if (row.object) highest = std::max(highest, id);
        });
    }
    // The type of the fallback decides which type is accepted; an entry of another type counts as
    // missing. Either way it leaves content.meta, so that it doesn't turn up again among the other
    // entries.
    const auto take = [&](std::string_view key, auto fallback) {
        const auto found = content.meta.find(key);
        if (found == content.meta.end()) return fallback;
        const auto* value = std::get_if<decltype(fallback)>(&found->second);
        auto taken = value ? *value : fallback;
        content.meta.erase(found);
        return taken;
    };
    guid = Guid_s::Parse(take("guid", std::string()));
    if (!guid) guid = Guid_s::Make();
    // After editing by hand next_id may be too low. With 50 in the file and 73 as the highest id
    // in use, 74 comes next, and no id is given twice.
    nextId = std::max(take("next_id", firstId), highest + 1);
    reserved.clear();
    // Only now, since `take` still removes entries from it.
    meta = std::move(content.meta);
    extra = std::move(content.extra);
    CountChange();
    // What was just read counts as saved.
    savedChanges = changes;

    // An object may be referred to from another database, so all stores are asked. That works only
    // once each of them has its new rows.
    const auto exists = [&](int32_t id) {
        return std::ranges::any_of(stores, [&](const Store_c* store) { return store->Find(id) != nullptr; });
    };
    for (const Store_c* store : stores)
        store->rows->EachRow([&](int32_t target, const Rows_s::Row_s& row) {
            // Only a row without an object that others refer to can be a gap. Each of those others
            // gets an entry of its own in `dangling`.
            if (row.object || row.referrers.Empty() || exists(target)) return;
            row.referrers.Each([&](int32_t id) { result.dangling.push_back({store->Number(), id, target}); });
        });
    // Reported, but no reason to refuse: `ok` is still set.
    if (!result.dangling.empty()) result.problems = LoadResult_s::DanglingReferences;
    result.ok = true;
    // Last of all, so that listeners find the new content complete.
    Tell([](StoreListener_i& listener) { listener.OnReload(); });
    return result;
}

// Looks through a file without opening it as the model: no checksum is compared, and records may
// have been visited before an error ends the run. There is no index on the type, so SQLite goes
// through the whole table of objects.
bool EachInFile(const fs::path& path, int32_t type, const RecordVisitor_t& visit) {
    try {
        checkHead(path);
        Database_c database(path, SQLITE_OPEN_READONLY);
        Statement_c select(database, "SELECT body FROM object WHERE type=?");
        select.Bind(1, int64_t(type));
        while (select.Next()) {
            std::shared_ptr<Record_s> record = MakeRecord(type);
            if (!record) record = std::make_shared<RawRecord_s>();
            // A body that can't be read is passed over. The visitor gets what ReadBody fills in;
            // id and type are not set here as Loader_c does it. `unknown` is dropped, since
            // nothing is written back.
            if (Unknown_t unknown; ReadBody(select.Text(0), *record, unknown)) visit(*record);
        }
        return true;
    } catch (const Error_s& error) {
        return error.problem != LoadResult_s::Unreadable && error.problem != LoadResult_s::Newer;  // these may hold some
    } catch (const std::exception&) {
        return false;
    }
}

// A missing entry and a file that can't be read give the same empty answer.
std::optional<Value_t> PeekMeta(const fs::path& path, std::string_view key) {
    try {
        checkHead(path);
        Database_c database(path, SQLITE_OPEN_READONLY);
        Statement_c select(database, "SELECT value FROM meta WHERE key=?");
        select.Bind(1, key);
        // Copied, because the text belongs to the statement, which ends with this function.
        if (select.Next()) return copyOf(select.Value(0));
    } catch (const Error_s&) {
    } catch (const std::exception&) {
    }
    return std::nullopt;
}

}  // namespace model::store
