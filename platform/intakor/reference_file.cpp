/*
 * Turns a model file on disk into a shared, read-only tree of objects and compares two such trees
 * by GUID. Open looks for a living instance under a key of path, size, time and options, then for
 * a cache file named after that key, and only then picks an importer by the first bytes of the
 * file. The content is stored before the constructor adds session identifiers to it, so the cache
 * holds positions only. One mutex guards the tables of open files and the identifier counter, and
 * is not held while a file is read.
 */
#include "intakor/reference_file.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>

#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/matrix_math.h"
#include "intakor/content.h"
#include "intakor/dxf.h"
#include "os/environment.h"
#include "os/path.h"
#include "os/process.h"

namespace Intakor {

namespace fs = std::filesystem;

// Gives the position already known for the key, or enters next as its position. Callers pass the
// size of their list, so a result equal to that size means "new, append it": with 3 colours a new
// one gets 3, a known one 0 to 2.
int Content_s::placeOf(std::string key, size_t next) { return places.try_emplace(std::move(key), static_cast<int>(next)).first->second; }

int Content_s::AddColour(const Colour_s& colour) {
    // Colours, classes and layers share the map places, so each key starts with a letter of its
    // own. A colour byte may be zero, hence the explicit length below.
    const char bytes[] = {'c', char(colour.red), char(colour.green), char(colour.blue), char(colour.alpha), char(colour.twoSided)};
    const int place = placeOf(std::string(bytes, sizeof bytes), colours.size());
    if (place == static_cast<int>(colours.size())) colours.push_back(colour);
    return place;
}

int Content_s::AddClass(const Intaka::ReferenceObjectClass& cls) {
    // The blanks keep neighbouring numbers apart: kind 1 with code 23 and kind 12 with code 3 give
    // different keys.
    const std::string key = "k" + std::to_string(cls.getKind()) + ' ' + std::to_string(cls.getCode()) + ' ' + cls.getName();
    const int place = placeOf(key, classes.size());
    if (place == static_cast<int>(classes.size())) classes.push_back(cls);
    return place;
}

int Content_s::AddLayer(const std::string& name) {
    const int place = placeOf("l" + name, layers.size());
    if (place == static_cast<int>(layers.size())) layers.push_back({name});
    return place;
}

bool Import_s::IsLeftOut(const std::string& layer) const {
    // Semicolons around both sides make only whole names match: leaving out "Walls" does not leave
    // out "Wall".
    return (";" + options.layers + ";").find(";" + layer + ";") != std::string::npos;
}

namespace {

// Part of the key in Open, so after a change cache files written under the old value are no longer
// found.
constexpr const char* importerVersion = "10";  // raised when a file would be read differently
constexpr uint64_t largest = 2ull << 30;
constexpr uint64_t mostPacked = 100;  // how many times smaller an archive makes what a program writes

std::mutex mutex;  // of what follows
// Weak, so that these tables keep no file alive; entries whose file has gone are swept out when
// Open adds a new one.
std::map<std::string, std::weak_ptr<const ReferenceFile>> open;
std::map<int, std::weak_ptr<const ReferenceFile>> byFirst;
// The constructor of ReferenceFile reads and advances this, so it has to run while the mutex is
// held.
int nextObject = 0;

std::optional<std::string> bytesOf(const std::string& path) {
    std::error_code error;
    const auto size = fs::is_regular_file(path, error) ? fs::file_size(path, error) : 0;
    std::ifstream stream(path, std::ios::binary);
    // Tested before the string is made: on failure file_size gives the largest possible number,
    // which must not become a length.
    if (error || !stream || size > largest) return std::nullopt;
    std::string bytes(size, '\0');
    if (!stream.read(bytes.data(), static_cast<std::streamsize>(size))) return std::nullopt;
    return bytes;
}

std::optional<std::string> unpacked(const std::string& path, std::string& error) {  // the archive's first file
    // Set in advance, so that each early return below leaves a reason behind.
    error = "the archive is damaged or too large";
    const std::unique_ptr<zip_t, decltype(&zip_discard)> archive(zip_open(path.c_str(), ZIP_RDONLY, nullptr), zip_discard);
    for (zip_int64_t i = 0; archive && i < zip_get_num_entries(archive.get(), 0); ++i) {
        zip_stat_t stat;
        // The size an entry claims is limited before anything is unpacked: an archive of 1 MiB may
        // hold up to 64 + 100 = 164 MiB.
        if (zip_stat_index(archive.get(), i, 0, &stat) || !(stat.valid & ZIP_STAT_SIZE) || stat.size > largest ||
            stat.size > (64 << 20) + mostPacked * fs::file_size(path))
            return std::nullopt;
        if (!stat.size) continue;  // a folder
        const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(archive.get(), i, 0), zip_fclose);
        std::string bytes;
        for (char part[65536]; file;) {
            const zip_int64_t n = zip_fread(file.get(), part, sizeof part);
            // The claimed size can be untrue, so the bytes that really come are held against it;
            // they exceed it by one part at most before this stops them.
            if (n < 0 || bytes.size() > stat.size) return std::nullopt;
            if (n == 0) return bytes.size() == stat.size ? std::optional(std::move(bytes)) : std::nullopt;
            bytes.append(part, n);
        }
    }
    return std::nullopt;
}

std::string cacheFolder() { return os::KnownFolder(os::Folder_e::Cache) + "/references"; }

// Chooses the reader by what the file contains, not by its extension. The tests run from the outer
// wrapping inwards: an archive is replaced by its entry and a DWG by its text, and the later tests
// see the replacement.
bool import(const std::string& path, Content_s& content, Import_s& import) {
    std::optional<std::string> bytes = bytesOf(path);
    if (!bytes) {
        import.error = "the file cannot be read";
        return false;
    }
    if (bytes->starts_with("PK\x03\x04") && !(bytes = unpacked(path, import.error))) return false;
    if (bytes->starts_with("AC10") && !(bytes = DxfFile_c::ReadText(path))) {
        import.error = "DWG files need a converter program: save the drawing as DXF, or set one up";
        return false;
    }
    // A view into bytes, so the importers that take the bytes over by move are called only after
    // the last test that reads it.
    const std::string_view start = std::string_view(*bytes).substr(0, 100000);
    const auto has = [&](std::string_view word) { return start.find(word) != std::string_view::npos; };
    if (has("ISO-10303-21")) {
        if (!has("IFC")) {
            content.format = FORMAT_STEP;
            return ImportShapes(path, content, import);
        }
        return ImportIfc(std::move(*bytes), content, import);
    }
    const size_t line = start.find_first_of("\r\n");
    // Position 72 is the 73rd character of a card. A card of 80 characters has its line end at 80
    // and passes; a file without a line end gives npos and does not.
    if (start.size() > 72 && start[72] == 'S' && line > 72 && line <= 82) {  // the first of its sections of cards
        content.format = FORMAT_IGES;
        return ImportShapes(path, content, import);
    }
    if (has("SECTION")) return ImportDxf(std::move(*bytes), content, import);
    import.error = "no reader for this format";
    return false;
}

// Turns running out of memory into an ordinary failure. The content may be half filled by then, so
// the caller has to drop it, as Open does.
bool importWithinMemory(const std::string& path, Content_s& content, Import_s& reading) {
    try {
        return import(path, content, reading);
    } catch (const std::bad_alloc&) {
    } catch (const std::length_error&) {
    }
    reading.error = "there is not enough memory for it";
    return false;
}

void store(Content_s& content, const std::string& path) {  // a cache that can't be written only costs time
    std::error_code ignored;
    fs::create_directories(cacheFolder(), ignored);
    tools::SaveFile(path, ToCache(content));
}

}  // namespace

// The geometry kernel reads these files in a program of its own: a damaged one can end it, or keep it busy for good.
bool ImportShapes(const std::string& path, Content_s& content, Import_s& import) {
    constexpr int patience = 10 * 60 * 1000;  // where nobody can cancel
    // Removes its file when the scope is left, so both temporary files go on each way out of the
    // function.
    struct File_s {
        std::string path;
        ~File_s() { std::remove(path.c_str()); }
    };
    const File_s result{os::TemporaryFile("shapes", "ref")}, messages{os::TemporaryFile("shapes", "txt")};
    // The program is looked for beside the module that contains this function; if it is not there,
    // only its bare name is handed to os::Start.
    const fs::path beside = fs::path(os::ModulePath(reinterpret_cast<const void*>(&ImportShapes))).parent_path() / "intakor-shapes";
    auto process =
        os::Start(fs::exists(beside) ? beside.string() : beside.filename().string(),
                  {path, content.format == FORMAT_IGES ? "iges" : "step", tools::ShortestNumber(import.options.tolerance), result.path},
                  {.output = messages.path});
    if (!process) {
        import.error = "the reader for STEP and IGES files is not installed";
        return false;
    }

    // The last line of the messages has two uses: while the program runs it holds "done total",
    // and after exit code 1 it is the reason shown to the user.
    const auto told = [&] {
        const std::vector<std::string> lines = tool_read_lines(messages.path);
        return lines.empty() ? std::string() : lines.back();
    };
    std::optional<int> code;
    // Each pass waits up to 50 ms, so the limit of 600000 ms is reached after 12000 passes. It
    // applies only without a progress callback.
    for (int waited = 0; !(code = process->Wait(50)); waited += 50) {
        // Stays at 0 of 1 while no numbers have been written. Nine digits at most always fit into
        // an int.
        int done = 0, total = 1;
        std::sscanf(told().c_str(), "%9d %9d", &done, &total);
        if (import.Goes(done, total) && (import.progress || waited < patience)) continue;
        process->Stop(0);
        if (import.error.empty()) import.error = "reading the file takes too long";
        return false;
    }
    const std::optional<std::string> bytes = *code == 0 ? bytesOf(result.path) : std::nullopt;
    // The program hands its result over in the format of the cache. Exit code 0 alone is not
    // enough: the content must also be readable.
    if (bytes && FromCache(*bytes, content)) return true;
    import.error = *code == 1 ? told() : "the file is damaged";
    return false;
}

std::shared_ptr<const ReferenceFile> ReferenceFile::Open(const std::string& typed, const ImportOptions_s& options,
                                                         const Progress_t& progress, std::string* error) {
    Import_s reading{options, progress, {}};
    std::error_code failed;
    const std::string path = fs::absolute(os::FindPath(typed).value_or(typed), failed).lexically_normal().string();
    const auto size = fs::file_size(path, failed);
    if (failed) {
        if (error) *error = "the file cannot be read";
        return nullptr;
    }
    const auto time = fs::last_write_time(path, failed).time_since_epoch().count();
    // Size and time belong to the key, so a changed file is imported anew while holders of the
    // older content keep theirs.
    const std::string key = path + "|" + std::to_string(size) + "|" + std::to_string(time) + "|" + options.layers + "|" +
                            std::to_string(options.tolerance) + "|" + importerVersion;
    {
        // Held for the lookup only, since an import can take minutes. Two threads may therefore
        // import the same file at once; each gets an instance with its own range of identifiers.
        const std::lock_guard lock(mutex);
        if (const auto found = open.find(key); found != open.end())
            if (auto file = found->second.lock()) return file;
    }
    std::string name;
    // Sixteen bytes become 32 hexadecimal digits: 0xaf gives "af".
    for (const uint8_t byte : GuidOf(key)) {
        name += "0123456789abcdef"[byte >> 4];
        name += "0123456789abcdef"[byte & 15];
    }
    const std::string cached = cacheFolder() + "/" + name + ".ref";

    auto content = std::make_unique<Content_s>();
    const std::optional<std::string> bytes = options.cache ? bytesOf(cached) : std::nullopt;
    if (bytes && FromCache(*bytes, *content)) {
        // RemoveOldCache sorts by this time, so a file that is read counts as recent.
        fs::last_write_time(cached, fs::file_time_type::clock::now(), failed);  // it was used
    } else {
        if (bytes) fs::remove(cached, failed);
        // FromCache may have filled part of the content before it failed, so the import starts
        // with an empty one.
        content = std::make_unique<Content_s>();
        if (!importWithinMemory(path, *content, reading)) {
            if (error) *error = reading.error;
            return nullptr;
        }
        // Must come before the constructor, which adds first to ids and parents and replaces
        // doubled GUIDs. Stored later, the cache would carry numbers of this session.
        if (options.cache) store(*content, cached);
    }
    const std::lock_guard lock(mutex);
    auto file = std::make_shared<ReferenceFile>(path, std::move(content));
    open[key] = file;
    byFirst[file->first] = file;
    std::erase_if(open, [](const auto& entry) { return entry.second.expired(); });
    std::erase_if(byFirst, [](const auto& entry) { return entry.second.expired(); });
    return file;
}

std::shared_ptr<const ReferenceFile> ReferenceFile::Find(int foreignObject) {
    const std::lock_guard lock(mutex);
    // The range that could hold the number is the last one starting at or before it. With files at
    // 0 (5 objects) and 5 (3 objects), 6 leads to the second, and 6 < 8 confirms it. Numbers of
    // closed files fail one of the two tests below.
    auto next = byFirst.upper_bound(foreignObject);
    if (next == byFirst.begin()) return nullptr;
    auto file = std::prev(next)->second.lock();
    return file && foreignObject < file->first + file->GetCount() ? file : nullptr;
}

void ReferenceFile::RemoveOldCache(uint64_t maxBytes) {
    std::error_code failed;
    std::vector<fs::directory_entry> files;
    for (const auto& entry : fs::directory_iterator(cacheFolder(), failed)) files.push_back(entry);
    // Newest first, so the sum passes the limit at the older files; from there on each one is
    // removed, because the sum never shrinks.
    std::ranges::sort(files, std::greater(), [&](const auto& file) { return file.last_write_time(failed); });
    uint64_t sum = 0;
    for (const auto& file : files)
        if ((sum += file.file_size(failed)) > maxBytes) fs::remove(file, failed);
}

static void countUp(Guid_t& guid) {
    // Counts the GUID up as one big number, last byte first, with a carry: an ending of 00 ff
    // becomes 01 00.
    for (size_t byte = guid.size(); byte-- > 0 && ++guid[byte] == 0;) {
    }
}

// Parents have to stand before their children in the content, because the level of a parent is
// read while its child is handled. On entry, ids and parents are positions in the list.
ReferenceFile::ReferenceFile(std::string path, std::unique_ptr<Content_s> given) : path(std::move(path)), content(std::move(given)) {
    const int count = GetCount();
    first = nextObject;
    // An empty file also takes one number; otherwise the next file would start at the same one and
    // replace it in byFirst.
    nextObject += std::max(count, 1);
    children.resize(count + 1);
    levels.resize(count);
    std::map<std::string, std::pair<Intaka::ReferenceObjectClass, int>> classes;
    std::vector<int> doubles;  // objects with the GUID of one before them
    for (int i = 0; i < count; ++i) {
        Object_s& object = content->objects[i];
        levels[i] = object.parent < 0 ? 1 : levels[object.parent] + 1;
        children[object.parent + 1].push_back(first + i);
        if (!byGuid.emplace(object.guid, first + i).second) doubles.push_back(i);
        if (object.cls >= 0) {
            // Counted by name alone: classes of one name share an entry, which keeps the class of
            // the last object seen. The map also brings the names into order.
            auto& [cls, number] = classes[content->classes[object.cls].getName()];
            cls = content->classes[object.cls];
            ++number;
        }
        // From here on the object carries identifiers instead of positions, so what uses parent as
        // an index has to stand above.
        object.id += first;
        if (object.parent >= 0) object.parent += first;
    }
    for (auto& [name, entry] : classes) classCounts.push_back(std::move(entry));
    // Only now are all GUIDs from the file in byGuid, so a replacement cannot take one that
    // belongs to a later object.
    GiveOwnGuids(doubles);
}

void ReferenceFile::GiveOwnGuids(const std::vector<int>& doubles) {  // models know objects by these: else they would have one for both
    std::map<Guid_t, Guid_t> last;                                   // that was given in place of each
    for (const int i : doubles) {
        Object_s& object = content->objects[i];
        // A reference into last, so a third double goes on where the second stopped: endings 07,
        // 07, 07 become 07, 08, 09. The same order of objects gives the same GUIDs in the next
        // session.
        Guid_t& guid = last.try_emplace(object.guid, object.guid).first->second;
        do countUp(guid);
        while (!byGuid.emplace(guid, first + i).second);
        object.guid = guid;
    }
    if (!doubles.empty()) logPrintf(2, "Warning: objects of \"%s\" with the GUID of another one: %zu\n", path.c_str(), doubles.size());
}

ReferenceFile::~ReferenceFile() = default;

const Header_s& ReferenceFile::GetHeader() const { return content->header; }
int ReferenceFile::getObjectCountByClassIndexCount() const { return static_cast<int>(classCounts.size()); }
Intaka::ReferenceObjectClass ReferenceFile::getClassOfObjectCountByClass(int i) const { return classCounts.at(i).first; }
int ReferenceFile::getCountOfObjectCountByClass(int i) const { return classCounts.at(i).second; }
std::vector<Layer_s> ReferenceFile::GetLayers() const { return content->layers; }
int ReferenceFile::GetCount() const { return static_cast<int>(content->objects.size()); }
// An identifier below first turns into a huge index, so at() throws for it as it does for one
// beyond the end.
const Object_s& ReferenceFile::GetObject(int id) const { return content->objects.at(id - first); }
const Mesh_s& ReferenceFile::GetMesh(int mesh) const { return content->meshes.at(mesh); }
const geoMatrix4x3_t& ReferenceFile::GetPlacement(int id) const { return content->placements.at(id - first); }
Colour_s ReferenceFile::GetColour(int colour) const { return colour < 0 ? Colour_s() : content->colours.at(colour); }

const geometry::Extrema_c& ReferenceFile::GetBox() const {
    static const geometry::Extrema_c none;
    return content->objects.empty() ? none : content->box;
}

int ReferenceFile::FindByGuid(std::span<const uint8_t, 16> guid) const {
    Guid_t key;
    std::ranges::copy(guid, key.begin());
    const auto found = byGuid.find(key);
    return found == byGuid.end() ? -1 : found->second;
}

// Slot 0 holds the objects at the top and slot n + 1 the children of the object at position n. The
// span is valid as long as the file lives.
std::span<const int> ReferenceFile::GetChildren(int id) const { return children.at(id < 0 ? 0 : id - first + 1); }

Intaka::ReferenceObjectClass ReferenceFile::GetClass(int id) const {
    const int cls = GetObject(id).cls;
    return cls < 0 ? Intaka::ReferenceObjectClass() : content->classes[cls];
}

const char* ReferenceFile::GetIfcEntityName(int id) const {
    // The pointer returned stays good only until the next call on the same thread, for whichever
    // file that is.
    static thread_local std::string name;
    const Object_s& object = GetObject(id);
    if (object.cls < 0 || content->classes[object.cls].getKind() != 1) return "";
    name = content->classes[object.cls].getName();
    return name.c_str();
}

Comparison_t ReferenceFile::Compare(const ReferenceFile& other, const bool given[4]) const {
    const bool isAll = !given || std::none_of(given, given + 4, [](bool one) { return one; });
    const auto wants = [&](int i) { return isAll || given[i]; };
    const auto sameMesh = [&](const Object_s& a, const Object_s& b) {
        if (a.mesh < 0 || b.mesh < 0) return a.mesh == b.mesh;
        const Mesh_s &one = GetMesh(a.mesh), &two = other.GetMesh(b.mesh);
        // Exact comparison: the same shape written around another origin counts as changed, while
        // line width and edges do not count.
        return one.origin == two.origin && one.points == two.points && one.triangles == two.triangles && one.lines == two.lines;
    };
    // Flattens row, property sets and material name into one text, so that two objects can be
    // compared with a single test. Nested sets are followed by recursion.
    const auto attributesOf = [](const ReferenceFile& file, const Object_s& object) {
        AttributeTableRow row;
        file.FillRow(object.id, row);
        std::ostringstream text;
        for (const auto& [name, value] : row.pairs) text << name << '=' << value << '\n';
        const std::function<void(const Intaka::IFC2X3PropertySet&)> add = [&](const Intaka::IFC2X3PropertySet& set) {
            for (const auto& p : set.properties) {
                text << p.name << '=' << p.single.text << '|' << p.single.integer << '|' << p.single.real << '\n';
                if (p.complex.set) add(*p.complex.set);
            }
        };
        for (const int i : file.content->rows[object.id - file.first].sets) {
            text << file.content->sets[i].name;
            add(file.content->sets[i].set);
        }
        if (row.material) text << row.material->name;
        return std::move(text).str();
    };
    Comparison_t result;
    for (const Object_s& old : other.content->objects)
        if (!byGuid.contains(old.guid)) result[old.guid] = CHANGE_DELETED;
    for (const Object_s& object : content->objects) {
        const int partner = other.FindByGuid(object.guid);
        if (partner < 0) {
            result[object.guid] = CHANGE_NEW;
            continue;
        }
        const Object_s& old = other.GetObject(partner);
        // Attribute texts are built only if the tests before them found no difference. The first
        // entity name is copied into a string because the second call may overwrite the buffer.
        const bool isSame =
            (!wants(0) || sameMesh(object, old)) && (!wants(1) || GetPlacement(object.id) == other.GetPlacement(old.id)) &&
            (!wants(2) || (object.name == old.name && std::string(GetIfcEntityName(object.id)) == other.GetIfcEntityName(old.id))) &&
            (!wants(3) || attributesOf(*this, object) == attributesOf(other, old));
        result[object.guid] = isSame ? CHANGE_NONE : CHANGE_MODIFIED;
    }
    return result;
}

}  // namespace Intakor
