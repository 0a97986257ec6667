/*
 * Turns files into one editable text and such a text back into files. On the way out a file
 * becomes a heading followed by its bytes or, for a SQLite database, by its application id, table
 * definitions and rows. On the way back the text is cut at the headings, and each piece is written
 * as it is or built into a new database. Cells pass through cellOf in one direction and bytesOf in
 * the other, so the letters and escapes of the two must agree. SQL that SQLite rejects is passed
 * over, so damaged text still gives a database of what could be inserted.
 */
#include "files_as_text.h"

#include <sqlite3.h>

#include <cstdlib>
#include <filesystem>
#include <memory>

#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

// A line that starts with the first opens a new file; content that starts with the second is built
// into a database instead of being copied.
constexpr std::string_view beginning = "== ", rowsWord = "rows ";

using Database_t = std::unique_ptr<sqlite3, int (*)(sqlite3*)>;
using Statement_t = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;

// Statements must be finalized before their database closes, so callers declare the database first
// and it is destroyed last.
Database_t open(const std::string& path) {
    sqlite3* database = nullptr;
    sqlite3_open(path.c_str(), &database);
    return {database, sqlite3_close};
}
// SQL that does not compile leaves a null statement, which step and insert check for. The null
// last argument means that whatever follows the first statement is ignored.
Statement_t prepare(const Database_t& database, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database.get(), sql.c_str(), static_cast<int>(sql.size()), &statement, nullptr);
    return {statement, sqlite3_finalize};
}
// False for the end of the rows, for an error and for a null statement alike; statements without
// rows are run by a single call.
bool step(const Statement_t& statement) { return statement && sqlite3_step(statement.get()) == SQLITE_ROW; }
std::string textOf(const Statement_t& statement, int column) {
    const void* bytes = sqlite3_column_blob(statement.get(), column);
    return bytes ? std::string(static_cast<const char*>(bytes), sqlite3_column_bytes(statement.get(), column)) : std::string();
}

std::string cellOf(const Statement_t& row, int column) {
    const std::string bytes = textOf(row, column);
    std::string cell;
    switch (sqlite3_column_type(row.get(), column)) {
        case SQLITE_INTEGER: return 'i' + std::to_string(sqlite3_column_int64(row.get(), column));
        case SQLITE_FLOAT: return 'r' + bytes;
        case SQLITE_NULL: return "n";
        case SQLITE_BLOB:
            cell = "b";
            for (const unsigned char byte : bytes) cell += {"0123456789abcdef"[byte / 16], "0123456789abcdef"[byte % 16]};
            return cell;
        default:
            cell = "t";
            // A tab separates cells and a line break ends the row, so both are escaped, and so is
            // the backslash that marks an escape.
            for (const char c : bytes)
                if (c == '\t' || c == '\n' || c == '\\')
                    cell += {'\\', c == '\t' ? 't' : c == '\n' ? 'n' : '\\'};
                else
                    cell += c;
            return cell;
    }
}

// The reverse of cellOf. In a b cell two digits make a byte: "b0f1" gives 0x0f, then 0x01 from the
// digit left alone. A backslash at the very end stands for itself.
std::string bytesOf(std::string_view cell) {  // behind its letter
    std::string bytes;
    for (size_t i = 1; i < cell.size(); ++i)
        if (cell[0] == 'b')
            bytes += static_cast<char>(std::strtol(std::string(cell.substr(i++, 2)).c_str(), nullptr, 16));
        else if (cell[i] == '\\' && i + 1 < cell.size())
            bytes += cell[++i] == 't' ? '\t' : cell[i] == 'n' ? '\n' : cell[i];
        else
            bytes += cell[i];
    return bytes;
}

void insert(const Database_t& database, std::string_view line) {
    std::vector<std::string_view> cells;
    // The <= lets a line that ends in a tab yield an empty last cell.
    for (size_t at = 0; at <= line.size();) {
        const size_t end = std::min(line.find('\t', at), line.size());
        cells.push_back(line.substr(at, end - at));
        at = end + 1;
    }
    // Needs a line with a tab, hence two cells or more: "meta", "tbaseline", "i7" gives
    // VALUES(?,?). A repeated key replaces the earlier row.
    std::string sql = "INSERT OR REPLACE INTO \"" + std::string(cells[0]) + "\" VALUES(?";
    for (size_t i = 2; i < cells.size(); ++i) sql += ",?";
    const Statement_t statement = prepare(database, sql + ")");
    for (size_t i = 1; statement && i < cells.size(); ++i) {
        const std::string bytes = bytesOf(cells[i]);
        const int column = static_cast<int>(i), size = static_cast<int>(bytes.size());
        // Empty cells and unknown letters stay unbound, which SQLite stores as NULL.
        switch (cells[i].empty() ? 'n' : cells[i][0]) {
            case 'i': sqlite3_bind_int64(statement.get(), column, std::atoll(bytes.c_str())); break;
            case 'r': sqlite3_bind_double(statement.get(), column, std::atof(bytes.c_str())); break;
            case 'b': sqlite3_bind_blob(statement.get(), column, bytes.c_str(), size, SQLITE_TRANSIENT); break;
            case 't': sqlite3_bind_text(statement.get(), column, bytes.c_str(), size, SQLITE_TRANSIENT); break;
            default: break;
        }
    }
    step(statement);
}

void makeDatabase(const std::string& path, std::string_view text) {
    const Database_t database = open(path);
    const std::string application = std::to_string(std::atoll(std::string(text.substr(rowsWord.size(), 12)).c_str()));
    for (const std::string& sql : {std::string("PRAGMA journal_mode=OFF"), std::string("PRAGMA synchronous=OFF"),
                                   "PRAGMA application_id=" + application, std::string("PRAGMA user_version=1"), std::string("BEGIN")})
        step(prepare(database, sql));
    // Starts at the line break that ends the "rows" line; ++at steps over the break before each
    // line.
    for (size_t at = text.find('\n'); at < text.size();) {
        const size_t end = std::min(text.find('\n', ++at), text.size());
        const std::string_view line = text.substr(at, end - at);
        if (line.starts_with("CREATE TABLE "))
            step(prepare(database, std::string(line)));  // one statement, whatever follows it
        else if (line.find('\t') != line.npos)
            insert(database, line);
        at = end;
    }
    step(prepare(database, "COMMIT"));
}

}  // namespace

std::string fileAsText(const std::string& path, const std::string& name) {
    const std::string bytes = readFile(path);
    std::string text = std::string(beginning) + name + '\n';
    if (!bytes.starts_with("SQLite format 3")) return text + bytes + (bytes.ends_with('\n') ? "" : "\n");
    const Database_t database = open(path);
    const Statement_t application = prepare(database, "PRAGMA application_id");
    text += std::string(rowsWord) + (step(application) ? textOf(application, 0) : "0") + '\n';
    for (const Statement_t tables = prepare(database, "SELECT name, sql FROM sqlite_schema WHERE type = 'table' ORDER BY name");
         step(tables);) {
        std::string sql = textOf(tables, 1);
        // A definition has to fit on one line, because makeDatabase reads line by line.
        for (char& c : sql)
            if (c == '\n') c = ' ';
        text += sql + '\n';
        for (const Statement_t rows = prepare(database, "SELECT * FROM \"" + textOf(tables, 0) + '"'); step(rows);) {
            if (textOf(rows, 0) == "checksum") continue;
            text += textOf(tables, 0);
            for (int i = 0; i < sqlite3_column_count(rows.get()); ++i) text += '\t' + cellOf(rows, i);
            text += '\n';
        }
    }
    return text;
}

void filesFromText(std::string_view text, const std::string& folder) {
    while (text.starts_with(beginning)) {
        // The search for the next heading starts at this heading's own line break, so an empty
        // file is found too: in "== a\n== b\nx" both line and end are 4 and the content is empty.
        const size_t line = std::min(text.find('\n'), text.size()), end = std::min(text.find("\n== ", line), text.size());
        const fs::path name = fs::path(text.substr(beginning.size(), line - beginning.size())).relative_path().lexically_normal();
        const std::string_view content = text.substr(std::min(line + 1, end), end - std::min(line + 1, end));
        const std::string path = fs::path(folder) / name;
        text.remove_prefix(std::min(end + 1, text.size()));
        // After normalizing, ".." can only stand at the front, so looking at the first part is
        // enough.
        if (!name.has_filename() || *name.begin() == ".." || path.find('\0') != path.npos || path.size() > 250) continue;
        std::error_code error;
        fs::create_directories(fs::path(path).parent_path(), error);
        if (error || fs::is_directory(path)) continue;
        if (!content.starts_with(rowsWord))
            writeFile(path, std::string(content));
        else if (fs::remove(path, error); !error)
            makeDatabase(path, content);
    }
}
