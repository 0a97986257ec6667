/*
 * Packs definitions and sketches of the library into a zip archive with the files that go along,
 * and takes them from such an archive into the library. `Writer_c` only collects ids and paths
 * until `Write()` copies the rows into a store of its own and zips that. `Reader_c` needs `Open()`
 * first: it unpacks into a temporary folder and loads the store from there, and the other calls
 * work on that store and those files. Package and library have different ids, so the two are
 * matched by name. `GetExportList` finds what else the chosen names need.
 */
#include "corpa/model/package.h"

#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/transfer.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/sketch.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "indexa/catalogs.h"
#include "indexa/files.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"
#include "os/environment.h"

namespace model {

namespace {

// Written into each package, and the highest version that the reader accepts.
constexpr int packageVersion = 1;
constexpr const char* contentsFile = "package.json";
constexpr const char* definitionsFile = "definitions.db1";
constexpr zip_int64_t mostMembers = 10'000;
// 2 GiB for all members together, counted as they are unpacked and not taken from the sizes that
// the archive states.
constexpr zip_uint64_t mostBytes = 2ull << 30;

store::Store_c& library() { return db(store::DB_LIBRARY); }

// Goes through all sketches and takes the first with this name; 0 if there is none.
int sketchId(const std::string& name) {
    for (const int id : library().Ids(DB_SKETCH))
        if (library().Get<db_sketch_s>(id)->name == name) return id;
    return 0;
}

// The definition may be of either kind, so whoever needs a certain one must compare the type, as
// `Take` does.
int idInLibrary(const std::string& name, bool isSketch) { return isSketch ? sketchId(name) : Model_i::Get()->FindDefinition(name); }

// `path` stays empty if the folder could not be made, and users must test for that before they
// build file names from it.
class Folder_c {  // a new one for this user, removed with everything in it
public:
    Folder_c() {
        std::string name = tool_create_full_filename(os::KnownFolder(os::Folder_e::Temporary), "package.XXXXXX");
        // mkdtemp writes the real name over the six X in place, so it needs the string's own
        // buffer.
        if (mkdtemp(name.data())) path = name;
    }
    ~Folder_c() {
        std::error_code ignored;
        if (!path.empty()) std::filesystem::remove_all(path, ignored);
    }
    // A copy would remove the folder while the other one still uses it.
    Folder_c(const Folder_c&) = delete;
    Folder_c& operator=(const Folder_c&) = delete;
    std::string path;
};

class Writer_c : public PackageWriter_i {
public:
    explicit Writer_c(std::string path) : path(std::move(path)) {}

private:
    bool Add(int id) {
        // Id 0 means that the name was not found. A second call with the same name adds nothing
        // but still returns true.
        if (id && std::ranges::find(definitions, id) == definitions.end()) definitions.push_back(id);
        return id;
    }
    bool AddComponent(const std::string& name) override { return Add(Model_i::Get()->FindDefinition(name, DB_JOINT)); }
    bool AddCustomPart(const std::string& name) override { return Add(Model_i::Get()->FindDefinition(name, DB_MACRO)); }
    bool AddSketch(const std::string& name) override { return Add(sketchId(name)); }
    void AddProfileFile(const std::string& file) override { files.emplace_back("profiles/", file); }
    void AddCompanionFile(const std::string& file) override { files.emplace_back("", file); }
    void SetThumbnails(const std::vector<std::string>& paths) override {
        // Unlike the other calls, which add, this one replaces what an earlier call has set.
        std::erase_if(files, [](const auto& file) { return file.first == "thumbnails/"; });
        for (const std::string& file : paths) files.emplace_back("thumbnails/", file);
    }

    bool Write() override {
        // Must outlive the archive below: libzip reads a file source only in `zip_close`, so the
        // database has to be there until then.
        const Folder_c folder;
        const std::string database = tool_create_full_filename(folder.path, definitionsFile);
        store::Store_c file, stored(file, store::DB_LIBRARY);
        // The target is a new store, so no definition has a counterpart in it: the lookup answers
        // 0 for every id.
        Transfer_s t{library(), stored, {}, [](int) { return 0; }, false, {}, {}, {}, {}};
        if (folder.path.empty() || !transfer(t, withMembers(library(), definitions)) || !file.Save(database)) return false;

        nlohmann::json contents{{"version", packageVersion}, {"components", nlohmann::json::array()}};
        for (const int id : definitions) {
            const store::Object_s* row = library().Find(id);
            contents["components"].push_back(
                {{"name", TextField_c::Of(*row->record, "name")}, {"kind", row->type}, {"time", row->modified}});
        }
        // A name that isn't valid UTF-8 would make `dump` throw; its bad bytes are replaced
        // instead. The reader takes only the version from this text, and names from the database.
        // The string must live until the archive is closed, as the zip source points into it
        // without a copy.
        const std::string text = contents.dump(1, ' ', false, nlohmann::json::error_handler_t::replace);

        int error = 0;
        zip_t* zip = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
        if (!zip) return false;
        // A source belongs to the archive once it was added. If that fails it is still ours and
        // must be freed; freeing null does nothing.
        const auto add = [&](const std::string& name, zip_source_t* source) {
            if (source && zip_file_add(zip, name.c_str(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8) >= 0) return true;
            zip_source_free(source);
            return false;
        };
        bool fine = add(contentsFile, zip_source_buffer(zip, text.data(), text.size(), 0)) &&
                    add(definitionsFile, zip_source_file(zip, database.c_str(), 0, -1));
        // A file that doesn't exist is left out and the package is written all the same. After a
        // failure no further source is made, since `fine` is tested first.
        for (const auto& [inside, name] : files)
            if (tool_exist_file(name)) fine = fine && add(inside + tools::GetFileName(name), zip_source_file(zip, name.c_str(), 0, -1));
        // Only a successful `zip_close` frees the archive; after a failed one it must still be
        // discarded.
        if (fine && zip_close(zip) == 0) return true;  // it writes beside the old file and renames
        zip_discard(zip);
        return false;
    }

    std::string path;
    Ids_t definitions;
    std::vector<std::pair<std::string, std::string>> files;  // folder in the package, path
};

// Holds what the library had when this was made and doesn't follow later changes. Without such a
// row the time is 0.
class LibraryComponent_c : public cieLibraryComponent_i {
public:
    explicit LibraryComponent_c(int id) {
        const store::Object_s* row = library().Find(id);
        exists = row;
        time = row ? row->modified : 0;
    }

private:
    bool Exists() const override { return exists; }
    int64_t GetTime() const override { return time; }
    bool exists = false;
    int64_t time = 0;
};

// Is its own `PackageContents_i`, so the contents, and the paths it gives out, last only as long
// as the reader.
class Reader_c : public PackageReader_i, PackageContents_i {
public:
    Reader_c(std::string path, cieLogWriter_i& log) : path(std::move(path)), log(log) {}

private:
    // Members lose their folders, so that none can leave ours.
    bool Unpack(cieProgressFeedback_i* feedback) {
        int error = 0;
        // Opened for reading only, so there is nothing to write back and discarding is enough. If
        // opening fails, the pointer is null, the count becomes 0 and the next test ends it.
        const std::unique_ptr<zip_t, void (*)(zip_t*)> zip(zip_open(path.c_str(), ZIP_RDONLY, &error), zip_discard);
        const zip_int64_t count = zip ? zip_get_num_entries(zip.get(), 0) : 0;
        if (folder.path.empty() || count < 1 || count > mostMembers) return false;
        zip_uint64_t bytes = 0;
        std::vector<char> buffer(1 << 16);
        for (zip_int64_t i = 0; i < count; ++i) {
            if (feedback && (feedback->SetProgress(static_cast<int>(i * 100 / count)) || feedback->IsCancelled())) return false;
            const char* member = zip_get_name(zip.get(), static_cast<zip_uint64_t>(i), 0);
            // "profiles/a.lis" becomes "a.lis" in one flat folder. The entry of a directory ends
            // with a slash, has no name left and is skipped.
            const std::string name = member ? tools::GetFileName(member) : "";
            if (name.empty() || name == "." || name == "..") continue;
            const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> in(zip_fopen_index(zip.get(), static_cast<zip_uint64_t>(i), 0),
                                                                       zip_fclose);
            ToolFilePtr out = tool_open(tool_create_full_filename(folder.path, name), "wb");
            if (!in || !out) return false;
            zip_int64_t read = 0;
            while ((read = zip_fread(in.get(), buffer.data(), buffer.size())) > 0) {
                // Counted over all members and before the block is written, so the folder never
                // gets more than the limit: 32768 full blocks of 65536 bytes just fit, and one
                // more byte fails.
                bytes += static_cast<zip_uint64_t>(read);
                if (bytes > mostBytes || !tool_fwrite({buffer.data(), static_cast<size_t>(read)}, out.get())) return false;
            }
            // A negative count is a read error, which ends the loop above just as the end of the
            // member does, so the two are told apart here.
            if (read < 0 || !tool_close(out)) return false;
            files.push_back(tool_create_full_filename(folder.path, name));
        }
        return true;
    }

    // True for a version that isn't accepted too, but then no definitions are loaded. The caller
    // must ask `IsVersionAccepted()` to tell a package of another version from one that can't be
    // read.
    bool Open(cieProgressFeedback_i* feedback) override {
        if (!Unpack(feedback)) return false;
        const nlohmann::json contents = tools::TryReadJson(tool_create_full_filename(folder.path, contentsFile));
        if (!contents.is_object() || !contents.contains("version") || !contents["version"].is_number_integer()) return false;
        version = contents["version"];
        return !IsVersionAccepted() || file.Load(tool_create_full_filename(folder.path, definitionsFile));
    }
    bool IsVersionAccepted() override { return version >= 1 && version <= packageVersion; }
    PackageContents_i& GetContents() override { return *this; }

    // Only definitions that stand on their own, without a father. Sketches come from
    // `ListSketches`.
    Ids_t GetIds() const override {
        Ids_t ids;
        for (const int type : {DB_JOINT, DB_MACRO})
            for (const int id : stored.Ids(type))
                if (!stored.Find(id)->father) ids.push_back(id);
        return ids;
    }
    // Also the test for what counts as a component: an id that is unknown, has a father or is of
    // another type gives an empty one, and `Import`, `DepthOf` and `Take` rely on `IsValid()` to
    // pass over it.
    PackageComponent_c GetComponent(int id) const override {
        const store::Object_s* row = stored.Find(id);
        if (!row || row->father || (row->type != DB_JOINT && row->type != DB_MACRO && row->type != DB_SKETCH)) return {};
        PackageComponent_c component;
        component.id = id;
        component.name = TextField_c::Of(*row->record, "name");
        component.time = row->modified;
        component.isSketch = row->type == DB_SKETCH;
        return component;
    }

    // Each component succeeds or fails for itself. After a failure the next one follows, and a
    // cancel keeps those already taken. Only the given ids are imported: a definition that they
    // use isn't added to them.
    int Import(std::span<const int> ids, cieProgressFeedback_i* feedback, std::vector<PackageComponent_c>& imported) override {
        imported.clear();
        // What a definition uses must be there before it: those without nested ones first.
        Ids_t order(ids.begin(), ids.end());
        std::map<int, int> depths;
        // If A uses B and B uses C, the depths are 2, 1 and 0, and the order is C, B, A. Those of
        // equal depth keep the caller's order.
        std::ranges::stable_sort(order, {}, [&](int id) { return DepthOf(id, depths); });
        for (size_t i = 0; i < order.size(); ++i) {
            if (feedback && (feedback->SetProgress(static_cast<int>(i * 100 / order.size())) || feedback->IsCancelled())) break;
            const PackageComponent_c component = GetComponent(order[i]);
            if (!component.IsValid()) continue;
            log.Import(component.name);
            if (!Take(component)) {
                log.Failed(component.name);
                continue;
            }
            log.Succeeded(component.name);
            imported.push_back(component);
        }
        return static_cast<int>(imported.size());
    }

    // One more than the deepest definition used by this one or its members, 0 if it uses none. In
    // a circle of A and B, asked for A, B finds A's provisional 0 and gets 1, then A gets 2.
    // `found` stays valid while the recursion inserts, which holds for a `std::map` but not for a
    // hash map that grows.
    int DepthOf(int id, std::map<int, int>& known) const {
        const auto [found, isNew] = known.try_emplace(id, 0);  // which also ends a circle of definitions that use each other
        if (!isNew) return found->second;
        int deepest = 0;
        for (const int member : withMembers(stored, {id}))
            for (const int other : referencesIn(stored, member))
                if (other != id && GetComponent(other).IsValid()) deepest = std::max(deepest, 1 + DepthOf(other, known));
        return found->second = deepest;
    }

    bool Take(const PackageComponent_c& component) {
        const int present = idInLibrary(component.name, component.isSketch);
        // The library has this name for a definition of the other kind, which must not be replaced
        // by this one.
        if (present && library().Find(present)->type != stored.Find(component.id)->type) return false;
        // Covers the erasing and the transfer together; a failed transfer returns without reaching
        // `Keep()`.
        store::SavePoint_c whole(db().Journal());
        // Only what is below the present definition is erased. Its own row stays, and the one from
        // the package gets its GUID further down.
        const Ids_t old = present ? withMembers(library(), library().Children(present)) : Ids_t();
        for (auto id = old.rbegin(); id != old.rend(); ++id) library().Erase(*id);

        // New GUIDs: this model may be the one that the package came from, and may have copies of it under other names.
        const Ids_t rows = withMembers(stored, {component.id});
        store::HeaderChange_s header;
        for (const int id : rows) {
            header.guid = id == component.id && present ? library().Find(present)->guid : store::Guid_s::Make();
            stored.SetHeader(id, header);
        }
        // A present definition of version 4 becomes 5, a new one starts at 1; the version that the
        // package had is not used. This changes the loaded store, not the package.
        stored.SetAttribute(component.id, "__version", store::Value_t(present ? Model_i::Get()->GetVersion(present) + 1 : 1));
        store::HeaderChange_s time;
        // Set after the other changes to this row, so that the time from the package goes into the
        // library whatever those did to it.
        time.modified = component.time;
        stored.SetHeader(component.id, time);

        // From an id in the package to the id of the same name in the library, or 0. As `Import`
        // takes the used ones first, those that were asked for and succeeded are found here.
        const auto sameName = [&](int id) {  // a definition that it uses
            const PackageComponent_c used = GetComponent(id);
            return used.IsValid() ? idInLibrary(used.name, used.isSketch) : 0;
        };
        Transfer_s t{stored, library(), {}, sameName, false, {}, {}, {}, {}};
        if (!transfer(t, rows)) return false;
        whole.Keep();
        return true;
    }

    std::string GetCatalogTextPath() override {
        const auto found = std::ranges::find_if(files, [](const std::string& name) { return name.ends_with("_ec_uel.txt"); });
        return found == files.end() ? std::string() : *found;
    }
    std::vector<PackageComponent_c> ListSketches() override {
        std::vector<PackageComponent_c> sketches;
        for (const int id : stored.Ids(DB_SKETCH)) sketches.push_back(GetComponent(id));
        return sketches;
    }
    std::vector<std::string> ListProfileTexts() override {
        std::vector<std::string> texts;
        std::ranges::copy_if(files, std::back_inserter(texts), [](const std::string& name) { return name.ends_with(".lis"); });
        return texts;
    }
    // Takes the sketches into the library through `Import` and returns the names of those that got
    // there, which may be fewer than the ids.
    std::vector<std::string> ExportSketches(std::span<const int> ids, cieProgressFeedback_i* feedback) override {
        std::vector<PackageComponent_c> imported;
        Import(ids, feedback, imported);
        std::vector<std::string> names;
        for (const PackageComponent_c& sketch : imported) names.push_back(sketch.name);
        return names;
    }

    std::string path;
    cieLogWriter_i& log;
    Folder_c folder;
    std::vector<std::string> files;
    int version = 0;
    // `stored` works on `file`, so it must be declared after it, to be made later and destroyed
    // earlier.
    store::Store_c file, stored{file, store::DB_LIBRARY};
};

}  // namespace

// By name, since `id` belongs to the package's store and would mean something else in the library.
std::unique_ptr<cieLibraryComponent_i> PackageComponent_c::GetLibraryComponent() const {
    return std::make_unique<LibraryComponent_c>(idInLibrary(name, isSketch));
}

void PackageComponent_c::UpdateInstances(const std::function<void(int)>& update) const {
    if (isSketch) return;
    for (const int instance : Model_i::Get()->GetInstances(name, 0)) update(instance);
}

// The given names and, after them, everything they need, directly or through others. If A uses B
// and a part in B has a profile of sketch S, the list grows from A to A, B and then A, B, S. Given
// names stay in it even if nothing is found for them.
std::vector<std::string> ModelPackages_i::GetExportList(std::span<const std::string> names) {
    std::vector<std::string> list;
    const auto add = [&](const std::string& name) {
        if (std::ranges::find(list, name) == list.end()) list.push_back(name);
    };
    auto* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // Names that a part's profile may come from: multi cross section profiles, if there is a
    // manager, and the sketches of the library.
    std::vector<std::string> own = profiles ? profiles->GetMultiCSProfileNames() : std::vector<std::string>();
    for (const int sketch : library().Ids(DB_SKETCH)) own.push_back(library().Get<db_sketch_s>(sketch)->name);
    for (const std::string& name : names) add(name);
    // The list grows inside this loop, so it goes by index: `add` may move the strings, and
    // iterators or references into it would dangle. As `add` drops duplicates, definitions that
    // use each other don't keep it running.
    for (size_t i = 0; i < list.size(); ++i) {
        const auto profile = profiles ? profiles->GetMultiCSProfileItem(list[i]) : nullptr;
        auto* const sections = dynamic_cast<pdbMultiCSProfileItem_i*>(profile.get());
        for (const int number : sections ? sections->GetCrossSectionNumbers() : std::vector<int>())
            if (std::string sketch; sections->GetCrossSectionName(number, sketch)) add(sketch);
        const int definition = Model_i::Get()->FindDefinition(list[i]);
        for (const int id : definition ? withMembers(library(), {definition}) : Ids_t()) {
            const store::Object_s* row = library().Find(id);
            if (const auto* component = dynamic_cast<const db_component_fields_s*>(row->record.get()); component && component->definition)
                if (const store::Object_s* used = library().Find(component->definition)) add(TextField_c::Of(*used->record, "name"));
            const auto* part = recordOf<db_part_s>(row);
            if (!part) continue;
            // A part has only the text of its profile, so each of these names is tried against it;
            // more than one may match.
            for (const std::string& prefix : own)
                if (IsProfileOfSketch(part->profile, prefix)) add(prefix);
        }
    }
    return list;
}

// Nothing is written at `path` before `Write()`.
std::unique_ptr<PackageWriter_i> ModelPackages_i::CreatePackageWriter(const std::string& path, const std::string&) {
    return std::make_unique<Writer_c>(path);
}

// The reader keeps a reference to `log`, which must outlive it. The archive isn't touched before
// `Open()`.
std::unique_ptr<PackageReader_i> ModelPackages_i::CreatePackageReader(const std::string& path, const std::string&, cieLogWriter_i& log) {
    return std::make_unique<Reader_c>(path, log);
}

}  // namespace model
