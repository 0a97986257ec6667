/*
 * Holds settings in memory as trees of keys, one tree for each file, and writes the user's tree
 * back to disk. Set and delete calls become a Change_s, which is applied to the tree at once and
 * queued. Reads of stored values go through store() and Root(), which may first load the file
 * again when it has changed. Each load builds the tree anew from the file and replays the queue on
 * top. Save() does this under a file lock, writes the result and only then empties the queue.
 */
#include "os/registry.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <variant>

#include "os/environment.h"
#include "os/font.h"
#include "os/new_file.h"
#include "os/path.h"
#include "os/report.h"
#include "os/text.h"

namespace {

using Value_t = std::variant<int, std::string>;

// Keys are held by pointer, so a Key_s* survives when the vector of its siblings grows. It ends
// when the tree is loaded anew.
struct Key_s {
    std::string name;
    std::vector<std::pair<std::string, Value_t>> values;  // these and the keys below in the order of creation
    std::vector<std::unique_ptr<Key_s>> keys;
};

// Names its target by text, not by pointer, because it is replayed on trees that are built later.
struct Change_s {  // without a value: deleted; without a name, too: the whole key
    std::string key;
    std::optional<std::string> name;
    std::optional<Value_t> value;
};

// The keys ---------------------------------------------------------------------------------------------------------------------------

std::vector<std::string_view> partsOf(std::string_view key) {
    // Empty parts vanish: "\A//B\" gives "A" and "B". The views point into the caller's text,
    // which has to outlive them.
    std::vector<std::string_view> parts;
    while (!key.empty()) {
        const size_t end = std::min(key.find_first_of("\\/"), key.size());
        if (end > 0) parts.push_back(key.substr(0, end));
        // The last part has no separator behind it, so the step is capped at what is left.
        key.remove_prefix(std::min(end + 1, key.size()));
    }
    return parts;
}

auto findKeyIn(const Key_s& parent, std::string_view name) {
    return std::ranges::find_if(parent.keys, [&](const auto& key) { return os::CompareNoCase(key->name, name) == 0; });
}

// A path without parts gives the root itself, which is how RegKeys() lists the topmost keys.
Key_s* findKey(Key_s& root, std::string_view path) {
    Key_s* key = &root;
    for (const std::string_view part : partsOf(path)) {
        const auto found = findKeyIn(*key, part);
        if (found == key->keys.end()) return nullptr;
        key = found->get();
    }
    return key;
}

// Creates only what is missing: with "A\B" there, "a\b\c" adds "c" alone and "A\B" keeps its
// spelling.
Key_s& makeKey(Key_s& root, std::string_view path) {
    Key_s* key = &root;
    for (const std::string_view part : partsOf(path)) {
        const auto found = findKeyIn(*key, part);
        if (found == key->keys.end()) {
            key->keys.push_back(std::make_unique<Key_s>());
            key->keys.back()->name = part;
            key = key->keys.back().get();
        } else {
            key = found->get();
        }
    }
    return *key;
}

auto findValue(Key_s& key, std::string_view name) {
    return std::ranges::find_if(key.values, [&](const auto& value) { return os::CompareNoCase(value.first, name) == 0; });
}

// Deleting something that is already gone does nothing. That matters in a replay, since another
// program may have removed it from the file in the meantime.
void apply(Key_s& root, const Change_s& change) {
    if (change.value) {
        Key_s& key = makeKey(root, change.key);
        if (const auto known = findValue(key, *change.name); known != key.values.end())
            known->second = *change.value;
        else
            key.values.emplace_back(*change.name, *change.value);
    } else if (Key_s* key = findKey(root, change.key); key && change.name) {
        if (const auto known = findValue(*key, *change.name); known != key->values.end()) key->values.erase(known);
    } else if (key) {
        // There is a last part because RegDelete() refuses keys without any.
        const auto parts = partsOf(change.key);
        const std::string_view last = parts.back();
        // The parent's path is the text before the last part: in "A\B\C" that part starts at 4, so
        // "A\B\" is looked up, and its trailing separator adds no part. The subtraction works
        // because the part is a view into change.key. The parent exists, as the key was just found
        // below it.
        Key_s* parent = findKey(root, std::string_view(change.key).substr(0, last.data() - change.key.data()));
        parent->keys.erase(findKeyIn(*parent, last));
    }
}

// The file ---------------------------------------------------------------------------------------------------------------------------

// "Name=i:12", "Name=s:text", "Name=e:text" with \n, \r and \\ for texts of several lines
constexpr std::string_view marks[] = {"=i:", "=s:", "=e:"};

// The first mark ends the name, so a text may contain marks itself: "a=s:x=i:3" is the name "a"
// with the text "x=i:3". A mark that is absent gives npos, the largest size_t, which min() passes
// over.
size_t findMark(std::string_view line) {
    size_t first = std::string_view::npos;
    for (const auto mark : marks) first = std::min(first, line.find(mark));
    return first;
}

// A mark within a name would split its line too early when read back, and a line end would cut it
// in two. Keys are held to the same rule, since a header with a mark would be read as a value.
bool isStorable(std::string_view name) {
    return findMark(name) == std::string_view::npos && std::ranges::none_of(name, [](unsigned char c) { return c < ' '; });
}

// The whole text has to be the number: "-3" is taken, while "", "12px", " 5" and anything beyond
// the range of int give nullopt.
std::optional<int> toInt(std::string_view text) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc{} && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

std::string escaped(std::string_view text) {
    std::string out;
    for (const char c : text) out += c == '\n' ? "\\n" : c == '\r' ? "\\r" : c == '\\' ? "\\\\" : std::string(1, c);
    return out;
}

std::string unescaped(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        // A backslash at the very end stays as it is; before a character other than n or r it is
        // dropped and that character kept, which also turns "\\" back into one backslash.
        if (text[i] != '\\' || i + 1 == text.size())
            out += text[i];
        else if (const char c = text[++i]; true)
            out += c == 'n' ? '\n' : c == 'r' ? '\r' : c;
    }
    return out;
}

void write(const Key_s& key, const std::string& path, std::string& out) {
    // A key with keys below it but no values needs no header, since their paths imply it: "A"
    // holding only "B" is written as [A\B]. A key with neither still gets one, or it would be
    // lost.
    if (!path.empty() && (!key.values.empty() || key.keys.empty())) out += "\n[" + path + "]\n";
    for (const auto& [name, value] : key.values) {
        out += name;
        if (const int* number = std::get_if<int>(&value))
            out += "=i:" + std::to_string(*number);
        else if (const auto& text = std::get<std::string>(value); text.find_first_of("\r\n") == std::string::npos)
            out += "=s:" + text;
        else
            out += "=e:" + escaped(text);
        out += '\n';
    }
    // Keys below come after the values, because a header applies to all lines up to the next one.
    for (const auto& below : key.keys) write(*below, path.empty() ? below->name : path + "\\" + below->name, out);
}

// Fills the keys with every sound line; answers how many others there were.
int read(std::string_view text, Key_s& root) {
    int damaged = 0;
    // Stays null until the first header; values before it count as damaged.
    Key_s* key = nullptr;
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        // Accepts files with CR LF line ends. A text that ends in '\r' loses nothing here, as
        // write() puts it in the escaped form.
        if (line.ends_with('\r')) line.remove_suffix(1);
        const size_t mark = findMark(line);
        // A line that starts with ';' but has a mark is a value, because a name may begin with
        // ';'.
        if (line.empty() || (line.front() == ';' && mark == std::string_view::npos)) continue;

        // Without a mark this is the whole line, so headers are checked for control characters,
        // too.
        const std::string_view name = line.substr(0, std::min(mark, line.size()));
        if (!os::IsUtf8(line) || !isStorable(name)) {
            ++damaged;
        } else if (mark != std::string_view::npos) {
            // Each mark is three characters long, and the one behind its '=' tells the type.
            const std::string_view content = line.substr(mark + 3);
            const auto number = toInt(content);
            if (!key || (line[mark + 1] == 'i' && !number))
                ++damaged;
            else if (const auto known = findValue(*key, name); known == key->values.end())
                key->values.emplace_back(name, line[mark + 1] == 'i'   ? Value_t(*number)
                                               : line[mark + 1] == 's' ? Value_t(std::string(content))
                                                                       : Value_t(unescaped(content)));
        } else if (line.size() > 2 && line.front() == '[' && line.back() == ']') {
            // A header that comes again continues the same key.
            key = &makeKey(root, line.substr(1, line.size() - 2));
        } else {
            ++damaged;
        }
    }
    return damaged;
}

// Beside the target, flushed, renamed: the old file stays whole when anything fails.
bool replaceFile(const std::string& path, const std::string& content) {
    os::NewFile_c fresh(path);
    std::ofstream file(fresh.Path(), std::ios::binary | std::ios::trunc);
    file << content;
    // Closing writes out what is still buffered, so it has to come before the test of the stream:
    // a full disk may show only here, and then the old file must not be replaced.
    file.close();
    return file && fresh.Replace();
}

std::optional<std::string> readWhole(const std::string& path) {  // a missing file is empty
    std::ifstream file(path, std::ios::binary);
    // A file that exists but cannot be opened must not pass for an empty one: Save() would then
    // replace its content with this program's changes alone.
    if (!file) return access(path.c_str(), F_OK) == 0 ? std::nullopt : std::optional<std::string>("");
    std::string content(std::istreambuf_iterator<char>(file), {});
    return file.bad() ? std::nullopt : std::optional(std::move(content));
}

// The store --------------------------------------------------------------------------------------------------------------------------

class Store_c {
public:
    explicit Store_c(std::string file, bool writable) : file(std::move(file)), writable(writable) { Load(); }

    // May load the tree anew, which ends every Key_s pointer taken from it before.
    Key_s& Root() {
        Refresh();
        return root;
    }

    void Change(Change_s change) {
        Refresh();
        // Applied before the move, which would leave nothing to apply.
        apply(root, change);
        changes.push_back(std::move(change));
    }

    bool Save() {
        // Damaged lines are reason enough to write, even without changes: the new file no longer
        // has them.
        if (file.empty() || (changes.empty() && !damaged)) return true;
        // Taken before the load and meant to cover the writing as well; otherwise a program that
        // saved in between would lose its changes. If the file held a=1, another program stored
        // a=5 and this one set b=2, the result has a=5 and b=2.
        os::FileLock_c lock;
        if (!lock.Lock(file + ".lock", 2000)) return Failed("it is locked or its folder cannot be written");
        if (!Load()) return Failed("what stands there now cannot be read");  // other programs' changes, with ours on top
        std::string content = "; Settings of windows, tool bars and the like. Written by the program.\n";
        write(root, {}, content);
        if (!replaceFile(file, content)) return Failed("it cannot be written");
        // Reached only after the file was replaced, so a failed save keeps the whole queue for the
        // next try.
        changes.clear();
        damaged = reported = false;
        // Remembers the file just written, so that Refresh() does not take it for another
        // program's.
        state = StateOfFile();
        return true;
    }

private:
    // Tells one version of the file from another. Saving puts a new file in place, so the node can
    // differ even where the times are equal. All zeros stand for no file.
    struct State_s {
        ino_t node = 0;
        time_t seconds = 0;
        long nanoseconds = 0;
        friend bool operator==(const State_s&, const State_s&) = default;
    };

    State_s StateOfFile() const {
        struct stat found;
        if (stat(file.c_str(), &found) != 0) return {};
        return {found.st_ino, found.st_mtim.tv_sec, found.st_mtim.tv_nsec};
    }

    // Other programs change the file, too: look once a second.
    void Refresh() {
        const auto now = std::chrono::steady_clock::now();
        // Up to a second may pass before another program's change is seen; Save() does not wait
        // for this and loads in any case.
        if (now - looked < std::chrono::seconds(1)) return;
        looked = now;
        if (StateOfFile() != state) Load();
    }

    bool Load() {
        looked = std::chrono::steady_clock::now();
        // Noted before reading: if the file changes meanwhile, the next look finds a difference
        // and loads again. Noted afterwards, that change would go unseen.
        state = StateOfFile();
        const auto content = readWhole(file);
        root = {};
        // An unreadable file leaves an empty tree here, on which the queue is still applied. The
        // flag keeps later loads of the same damaged file from making more copies and warnings.
        if (const int lines = read(content.value_or(""), root); lines > 0 && !damaged) SetAside(lines);
        // In the order they were made, since a later change may undo an earlier one.
        for (const Change_s& change : changes) apply(root, change);
        return content.has_value();
    }

    // The next save drops what cannot be read, so a copy stays for whoever wants to look.
    void SetAside(int count) {
        // Stays set until a save succeeds, and makes Save() write even when nothing is queued.
        damaged = true;
        std::string lines = std::to_string(count) + (count == 1 ? " damaged line" : " damaged lines");
        // Nothing is written beside the machine's file; its damage is only reported.
        if (writable) {
            const std::string copy = os::KeepDamagedFile(file);
            lines += copy.empty() ? "; no copy could be made" : "; the whole file is kept as " + copy;
        }
        os::Report("Warning: the settings file " + file + " has " + lines);
    }

    bool Failed(const char* reason) {
        if (!reported) os::Report("Error: the settings file " + file + " was not saved: " + reason);
        reported = true;  // once, not with every new try
        return false;
    }

    const std::string file;
    const bool writable;
    Key_s root;
    std::vector<Change_s> changes;  // of this program, not saved yet
    State_s state;
    std::chrono::steady_clock::time_point looked;
    bool damaged = false;  // the file holds lines that cannot be read; they are set aside already
    bool reported = false;
};

// The stores are never destroyed: the user's is saved at the exit. Tests name a file of their own, or none to keep nothing.
Store_c* store(int root) {
    static const std::string usual = os::KnownFolder(os::Folder_e::Settings) + "/registry.ini";
    static std::string userFile;
    static Store_c* user = nullptr;
    static auto* const machine = new Store_c(os::KnownFolder(os::Folder_e::Common) + "/registry.ini", false);
    if (root != 1) return root == 2 ? machine : nullptr;

    // Asked on every call, so a test can switch files while it runs. Deleting the old store drops
    // its queue, so RegFlush() has to come before the variable changes.
    const char* const forTests = std::getenv("QZT_REGISTRY_FILE");
    const std::string_view wanted = forTests ? std::string_view(forTests) : usual;
    // Registered after the static strings above were built, so the handler runs before they are
    // destroyed; it needs them to find the store.
    if (!user) std::atexit([] { os::RegFlush(); });
    if (!user || userFile != wanted) {
        userFile = wanted;
        delete user;
        // Made absolute, so that a later change of the current folder does not lead to another
        // file.
        user = new Store_c(userFile.empty() ? "" : std::filesystem::absolute(userFile).string(), true);
    }
    return user;
}

// Cuts the name at " (", so the example asks for "Arial"; a name without it is used whole.
std::optional<std::string> fontFileOf(std::string_view name) {  // "Arial (TrueType)"
    const std::string file = os::FontFile(name.substr(0, name.find(" (")));
    return file.empty() ? std::nullopt : std::optional(file);
}

// Compares part by part, so "a/b\" and "A\B" are the same key.
bool sameKey(std::string_view a, std::string_view b) {
    return std::ranges::equal(partsOf(a), partsOf(b), [](auto x, auto y) { return os::CompareNoCase(x, y) == 0; });
}

// Answers with a copy, as the next call may rebuild the tree. The machine's list of fonts is not
// looked up in the file but answered from the installed fonts.
std::optional<Value_t> get(int root, std::string_view key, std::string_view name) {
    if (root == 2 && sameKey(key, R"(SOFTWARE\Microsoft\Windows NT\CurrentVersion\Fonts)")) return fontFileOf(name);
    Store_c* const keys = store(root);
    Key_s* const found = keys ? findKey(keys->Root(), key) : nullptr;
    if (!found) return std::nullopt;
    const auto value = findValue(*found, name);
    return value == found->values.end() ? std::nullopt : std::optional(value->second);
}

bool set(int root, std::string_view key, std::string_view name, Value_t value) {
    if (root != 1 || partsOf(key).empty() || !isStorable(key) || !isStorable(name)) return false;
    // An equal value is not queued, so setting it again causes no writing. The type counts: the
    // number 5 and the text "5" differ, and the later one replaces the other.
    if (get(root, key, name) != value) store(root)->Change({std::string(key), std::string(name), std::move(value)});
    return true;
}

}  // namespace

std::optional<int> os::RegGetInt(int root, std::string_view key, std::string_view name) {
    const auto value = get(root, key, name);
    if (!value) return std::nullopt;
    const std::string* text = std::get_if<std::string>(&*value);
    // A text is converted by toInt(), so "12" gives 12 and "12px" gives nullopt.
    return text ? toInt(*text) : std::get<int>(*value);
}

std::optional<std::string> os::RegGetString(int root, std::string_view key, std::string_view name) {
    const auto value = get(root, key, name);
    if (!value) return std::nullopt;
    const int* number = std::get_if<int>(&*value);
    return number ? std::to_string(*number) : std::get<std::string>(*value);
}

bool os::RegSetInt(int root, std::string_view key, std::string_view name, int value) { return set(root, key, name, value); }

bool os::RegSetString(int root, std::string_view key, std::string_view name, std::string_view value) {
    return set(root, key, name, ReadAsUtf8(value, AnsiCodePage()));  // the file holds nothing else
}

bool os::RegDelete(int root, std::string_view key, std::string_view name) {
    if (root != 1 || partsOf(key).empty()) return false;
    // This pointer serves only for the check: Change() may load the tree anew, so it looks the key
    // up again by its text.
    Key_s* const found = findKey(store(root)->Root(), key);
    if (!found || (!name.empty() && findValue(*found, name) == found->values.end())) return false;
    // An empty name becomes nullopt, which apply() takes as the whole key.
    store(root)->Change({std::string(key), name.empty() ? std::nullopt : std::optional<std::string>(name), std::nullopt});
    return true;
}

// Copies the names of the keys directly below; an unknown root or key gives an empty list.
std::vector<std::string> os::RegKeys(int root, std::string_view key) {
    std::vector<std::string> names;
    Store_c* const keys = store(root);
    if (Key_s* found = keys ? findKey(keys->Root(), key) : nullptr)
        for (const auto& below : found->keys) names.push_back(below->name);
    return names;
}

std::vector<std::string> os::RegNames(int root, std::string_view key) {
    std::vector<std::string> names;
    Store_c* const keys = store(root);
    if (Key_s* found = keys ? findKey(keys->Root(), key) : nullptr)
        for (const auto& value : found->values) names.push_back(value.first);
    return names;
}

bool os::RegFlush() { return store(1)->Save(); }
