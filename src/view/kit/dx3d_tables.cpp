/*
 * Passes the kit's table calls on to the dbf_ functions and, with the memory check, keeps a record
 * of each open table, index and cursor. Creating adds a record with the owner and the calling
 * place; dropping or closing must find that record before the library is called. Row operations go
 * straight through without a lookup. Destroying the service reports and closes whatever still has
 * a record.
 */
#include "view/kit/dx3d_tables.h"

#include <map>
#include <string>

#include "tables/tabra.h"
#include "view/kit/dx3d_runtime.h"

namespace {

constexpr const char* here = "dx3d_library_tabra";

class CDxTabraDb final : public IDxTabraDb {
public:
    explicit CDxTabraDb(bool checks) : checksMemory(checks) {}

    ~CDxTabraDb() override {
        // Cursors go first, then indexes, then tables. The other way round, dropping a table would
        // take its indexes along, and their recorded handles would then be dropped a second time.
        // Without the memory check the maps are empty and nothing is closed here.
        closeAll("cursor", cursors, dbf_closecursor);
        closeAll("index", indexes, dbf_dropindex);
        closeAll("table", tables, dbf_droptable);
    }

    int alignfield(int type, int size, int offset) override { return dbf_alignfield(type, size, offset); }

    void* createtable(const void* parameters, const void* fields, const char* file, int line) override {
        const auto* list = static_cast<const FieldDef_s*>(fields);
        // The list ends at type 100, and at most 256 entries are looked at. A type above 6 is
        // reported and no table is made.
        for (int i = 0; i < 256 && list[i].type != 100; ++i)
            if (list[i].type > 6) {
                dx3dRuntime().printf("*Error: tabra has changed or invalid field type\n");
                dx3dRuntime().breakpoint(here, 264);
                return nullptr;
            }
        return noted(tables, dbf_createtable(*static_cast<const TableDef_s*>(parameters), list), nullptr, file, line);
    }
    int cleartable(void* table) override { return dbf_cleartable(static_cast<Table_t*>(table)); }
    // The record goes before the table does, so a second drop of the same handle gives -1 and does
    // not reach the library.
    int droptable(void* table) override { return forget(tables, table) ? dbf_droptable(static_cast<Table_t*>(table)) : -1; }

    void* createindex(void* table, const void* description, const int* columns, const char* file, int line) override {
        Index_t* index = dbf_createindex(static_cast<Table_t*>(table), *static_cast<const IndexDef_s*>(description), columns);
        return noted(indexes, index, table, file, line);
    }
    int dropindex(void* index) override { return forget(indexes, index) ? dbf_dropindex(static_cast<Index_t*>(index)) : -1; }

    int insert(void* table, const void* row) override { return dbf_insert(static_cast<Table_t*>(table), row); }
    int select(void* index, void* row) override { return dbf_select(static_cast<Index_t*>(index), row); }
    int update(void* index, const void* row) override { return dbf_update(static_cast<Index_t*>(index), row); }
    int delete_(void* index, const void* row) override { return dbf_delete(static_cast<Index_t*>(index), row); }

    void* opencursor_all(void* table, const char* file, int line) override {
        return noted(cursors, dbf_opencursor_all(static_cast<Table_t*>(table)), table, file, line);
    }
    void* opencursor(void* index, const void* from, const void* to, const char* file, int line) override {
        return noted(cursors, dbf_opencursor(static_cast<Index_t*>(index), from, to), index, file, line);
    }
    int fetch(void* cursor, void* row) override { return dbf_fetch(static_cast<Cursor_t*>(cursor), row); }
    int updatecurrent(void* cursor, const void* row) override { return dbf_updatecurrent(static_cast<Cursor_t*>(cursor), row); }
    int deletecurrent(void* cursor) override { return dbf_deletecurrent(static_cast<Cursor_t*>(cursor)); }
    int closecursor(void* cursor) override {
        // Unlike an unknown table or index, which quietly gives -1, an unknown cursor is also
        // reported by breakpoint.
        if (forget(cursors, cursor)) return dbf_closecursor(static_cast<Cursor_t*>(cursor));
        dx3dRuntime().breakpoint(here, 495);
        return -932;
    }

private:
    struct Made_s {
        void* owner;  // the table or index that takes it along when it is dropped
        std::string file;
        int line;
    };
    using Open_t = std::map<void*, Made_s>;

    void* noted(Open_t& open, void* made, void* owner, const char* file, int line) {
        // A failed creation is null and is passed back without a record, as is any handle while
        // the check is off.
        if (made && checksMemory) open[made] = {owner, std::string(std::string_view(file ? file : "").substr(0, 255)), line};
        return made;
    }

    bool forget(Open_t& open, void* handle) {  // false for one that is not known
        // Without the check there are no records to compare with, so any handle is accepted.
        if (!checksMemory) return true;
        if (!open.erase(handle)) return false;
        // Whatever the handle owned goes too: forgetting a table forgets its indexes, the cursors
        // on those indexes and the cursors on the table itself.
        for (Open_t* others : {&indexes, &cursors})
            for (const auto& [other, made] : Open_t(*others))
                if (made.owner == handle) forget(*others, other);
        return true;
    }

    template <class Handle>
    static void closeAll(const char* what, const Open_t& open, int (*close)(Handle*)) {
        // The maps hold plain void pointers; Handle is deduced from the closing function and
        // restores the type.
        for (const auto& [handle, made] : open) {
            dx3dRuntime().printf("**Error: tabra %s not closed; created at %s(%d)\r\n", what, made.file.c_str(), made.line);
            close(static_cast<Handle*>(handle));
        }
    }

    const bool checksMemory;
    Open_t tables, indexes, cursors;
};

}  // namespace

IDxTabraDb* dx3dCreateTabraService(bool checksMemory) { return new CDxTabraDb(checksMemory); }

void dx3dStopTabraService(IDxTabraDb* service) { delete service; }
