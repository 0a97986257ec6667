// Gives files to one reader, as Clang's fuzzer makes them up: fuzz_readers READER FOLDER [-option…]. An empty FOLDER is first filled with
// sound files. A FILE in its place is read alone. Without arguments it lists the readers. See tools/fuzz/run.

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>
#include <zip.h>

#include <csignal>
#include <functional>
#include <random>

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "ambra/attributes.h"
#include "ambra/options.h"
#include "analysis/dialogs/model_rules.h"
#include "analysis/loads/load_group_file.h"
#include "base/attributes/attribute_format.h"
#include "base/options/appl_settings_file.h"
#include "base/options/opt_options.h"
#include "bendra/rebar_shapes.h"
#include "calvix/analysis.h"
#include "calvix/model.h"
#include "catalogs/components/catalog_files.h"
#include "catalogs/components/descriptions.h"
#include "catalogs/components/folder_tree.h"
#include "catalogs/components/package_exchange.h"
#include "catalogs/materials/material_common.h"
#include "catalogs/materials/material_files.h"
#include "catalogs/profiles/profile_import.h"
#include "catalogs/profiles/standard_values.h"
#include "clashcheck/engine_settings.h"
#include "clashcheck/exchange_files.h"
#include "components/autoconnection/rule_files.h"
#include "components/autoconnection/rule_lists.h"
#include "components/commands/joint_defaults_file.h"
#include "components/inp/definition_files.h"
#include "components/rpc/dispatch.h"
#include "comra/comra.h"
#include "corpa/history/history.h"
#include "corpa/model/exchange.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/store/body.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/parts/item_shapes.h"
#include "dialogs/parts/part_values.h"
#include "dialogs/surfacing/surfacing_patterns.h"
#include "drawings/output/line_type_mapping.h"
#include "drawings/output/plot_devices.h"
#include "drawings/production/classifier.h"
#include "drawings/production/wizard_script.h"
#include "exchange/exchange_run.h"
#include "expression/expression.h"
#include "fabrication/nc/nc_settings.h"
#include "fenestra/ail.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/services.h"
#include "files_as_text.h"
#include "fundora/property.h"
#include "groups/object_group_files.h"
#include "groups/representation/representation_files.h"
#include "indexa/bolts.h"
#include "indexa/loading.h"
#include "indexa/state.h"
#include "intakor/content.h"
#include "intakor/reference_file.h"
#include "lineara/symbols.h"
#include "misc/maintenance/ascii_model.h"
#include "misc/name_conversion.h"
#include "os/environment.h"
#include "os/registry.h"
#include "pixela/raster.h"
#include "plana/classes/values.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/hatches.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"
#include "plana/records/list_entry.h"
#include "plana/resources.h"
#include "reports/content/drawing_templates.h"
#include "reports/content/report_run.h"
#include "ruvo/definitions.h"
#include "scriva/macro.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/open_model.h"
#include "shell/startup/appl_script.h"
#include "shell/views/user_setup.h"
#include "support/ifc_house.h"
#include "support/shape_files.h"
#include "view/containers/vector_fonts.h"
#include "view/dwg/dwg_reader.h"
#include "voluma/query_interface.h"

// ---- Where the readers go, for the fuzzer: GCC tells each edge, the fuzzer wants counters.

extern "C" {
int LLVMFuzzerRunDriver(int* argc, char*** argv, int (*test)(const uint8_t*, size_t));
size_t LLVMFuzzerMutate(uint8_t* bytes, size_t size, size_t most);
void __sanitizer_cov_8bit_counters_init(uint8_t* begin, uint8_t* end);
// The GNU linker puts this symbol at the start of the program's image. Only its address means
// anything; nothing is read from it.
extern const char __executable_start;

// One counter for each value of a 16-bit hash. The size and the shift by 48 below belong together:
// 64 - 48 = 16 bits, which is 65536 places. main hands the array to the fuzzer before the first
// input.
[[gnu::visibility("default")]] alignas(4096) uint8_t edges[1 << 16];
// GCC's coverage option puts a call to this into the instrumented code, and the return address
// tells where the call came from. Taking the offset from the start of the image keeps the place of
// the program's own code the same when it is loaded elsewhere. The multiplication spreads near
// addresses over the array; two places may still share a counter, and a counter wraps from 255 to
// 0. If this function were instrumented, it would call itself without end.
[[gnu::visibility("default"), gnu::no_sanitize_coverage]] void __sanitizer_cov_trace_pc() {  // not counted itself
    const auto place = static_cast<const char*>(__builtin_return_address(0)) - &__executable_start;
    ++edges[uint64_t(place) * 0x9E3779B97F4A7C15u >> 48];
}
// Instrumented code calls these for comparisons of float and double. The empty bodies satisfy the
// linker, and the fuzzer learns nothing from such comparisons.
[[gnu::visibility("default")]] void __sanitizer_cov_trace_cmpf(float, float) {}
[[gnu::visibility("default")]] void __sanitizer_cov_trace_cmpd(double, double) {}
}

namespace {

namespace fs = std::filesystem;
using Seeds_t = std::vector<std::string>;

// One row of the table in readers(). main picks a row by name, writes the result of seeds into an
// empty folder, and give then calls read for each input. Both functions run only after main has
// opened a model, so they may use path() and models().
struct Reader_s {
    const char* name;
    std::string file;  // as whose name the bytes lie in the model's folder
    // The bytes are also what the file at path holds when read is called, so a reader may use
    // either one. Some use neither and let the program find the file by its name in the model's
    // folder.
    std::function<void(const std::string& path, std::string_view bytes)> read;
    std::function<Seeds_t()> seeds;
    // When set, give checks the records that are in the model and the library after each input and
    // then clears the model store. Readers that keep a model of their own between inputs leave it
    // false, since their model would be gone after the first one.
    bool fillsModel = false;
};

// Takes files below the folder whose whole path ends in the given text, so a complete file name
// works as well as an extension. Files of 20000 bytes or more are left out, which keeps the seeds
// small. The result is empty if nothing matches.
Seeds_t shipped(const std::string& folder, const std::string& ending) {
    Seeds_t seeds;
    for (const auto& entry : fs::recursive_directory_iterator(runFolder() + "/" + folder))
        if (entry.is_regular_file() && entry.path().string().ends_with(ending) && entry.file_size() < 20000)
            seeds.push_back(readFile(entry.path()));
    return seeds;
}

// The function has to write to exactly the path it is given, since that file is read back as the
// only seed.
Seeds_t written(const std::function<void(const std::string& path)>& write) {
    write(path("seed"));
    return {readFile(path("seed"))};
}

// The common model of many seeds and readers: the beams of makeBeams, two plates, a cut and bolts.
// Callers take parts[0] and parts[1] from it without looking at the count, so it has to keep
// making at least two parts. Readers that need it for all inputs call it once from a static
// initializer.
void makeFrame() {
    makeBeams();
    db_part_s plate = part("PL10"), hole = part("PL50");
    const int id = models().CreatePlate(plate, {{0, 0, 0}, {400, 0, 0}, {400, 300, 0}, {0, 300, 0}});
    // The cutter covers y from 100 to 400 while the plate ends at 300, so the cut is a notch that
    // is open at that edge, 100 wide and 200 deep.
    const int cutter = models().CreatePlate(hole, {{100, 100, 0}, {200, 100, 0}, {200, 400, 0}, {100, 400, 0}});
    models().CutPartWithPart(id, cutter);
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 2;
    bolts.distX = "0";
    bolts.distY = "0";
    bolts.standard = "4014-8.8";
    // The bolts lie on y = 50, in the strip of the plate below the notch, which begins at y = 100.
    models().CreateBolts(bolts, {id}, {100, 50, 0}, {300, 50, 0});
    models().CommitChanges();
}

// ---- Models

void readStore(const std::string& path, std::string_view bytes) {  // as text or as it is
    // The parameter named path hides the function, hence the leading colons here and in other
    // readers.
    const std::string file = ::path("read.db1");
    if (bytes.starts_with("SQLite"))
        fs::copy_file(path, file, fs::copy_options::overwrite_existing);
    else
        filesFromText(bytes, ::path(""));
    model::store::Store_c store;
    // The file goes first through a store of its own and is saved again if it could be read. Then
    // it is loaded into the store of the open model, where give checks its records.
    if (store.Load(file)) store.Save(::path("saved.db1"));
    model::store::Db().Load(file);
}

Seeds_t stores() {
    makeFrame();
    model::store::Db().Save(path("seed"));
    // The heading has to carry the name that readStore opens, or the rows would end up in another
    // file.
    return {fileAsText(path("seed"), "read.db1")};
}

// Writes a record and reads the result into a fresh record of the same type. A failure aborts,
// which the fuzzer reports as a crash together with the input. give passes null for unknown,
// because it has only the record from the store; readRecord passes what ReadBody set apart.
void checkRecord(const model::store::Record_s& record, const model::store::Unknown_t* unknown) {
    std::string written;
    model::store::Unknown_t unknownAgain;
    WriteBody(record, written, unknown);
    std::shared_ptr<model::store::Record_s> again = model::store::MakeRecord(record.type);
    if (!again) again = std::make_shared<model::store::RawRecord_s>();  // of a type that is not known
    if (!ReadBody(written, *again, unknownAgain)) std::abort();         // a saved model that can't be opened
}

void readRecord(const std::string&, std::string_view bytes) {  // "type body"
    const std::string text(bytes);
    const auto record = model::store::MakeRecord(std::atoi(text.c_str()));
    model::store::Unknown_t unknown;
    // For "12 abc" the type is 12 and the body starts at the blank. Text without a blank gives an
    // empty body, because the position is limited to the size of the text. A type without a
    // record, or a body that is refused, ends the input without a complaint.
    if (!record || !model::store::ReadBody(std::string_view(text).substr(std::min(text.find(' '), text.size())), *record, unknown)) return;
    checkRecord(*record, &unknown);
}

Seeds_t records() {
    makeFrame();
    Seeds_t seeds;
    for (const int database : {model::store::DB_MODEL, model::store::DB_LIBRARY, model::store::DB_DRAWINGS})
        for (const int id : model::store::Db(database).Ids()) {
            const model::store::Object_s& object = *model::store::Db(database).Find(id);
            // Each object of the three databases becomes a seed of its own, with its type in front
            // as readRecord expects it.
            WriteBody(*object.record, seeds.emplace_back(std::to_string(object.type) + ' '));
        }
    return seeds;
}

// Packages are archives with a sum over each file in them: the fuzzer gives the files.
void readPackage(const std::string& path, std::string_view bytes) {
    // The folder is removed before each input, so that members of the last package do not slip
    // into this one.
    const fs::path folder = ::path("package");
    fs::remove_all(folder);
    filesFromText(bytes, folder);
    // If the bytes held no heading, no folder was made. The file then stays as give wrote it and
    // is imported directly, which is how the second seed of packages(), a real archive, is used.
    if (fs::exists(folder)) {
        fs::remove(path);
        zip_t* const zip = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (!entry.is_regular_file()) continue;
            // The member is named by its path relative to the folder, which brings back the names
            // that stood in the headings.
            const zip_int64_t place = zip_file_add(zip, entry.path().lexically_relative(folder).c_str(),
                                                   zip_source_file(zip, entry.path().c_str(), 0, -1), ZIP_FL_OVERWRITE);
            // Members are stored without compression, which saves time on each input.
            if (place >= 0) zip_set_file_compression(zip, place, ZIP_CM_STORE, 0);
        }
        // libzip reads the source files only here, so the folder has to exist until now. When
        // closing fails the archive still belongs to the caller and has to be discarded.
        if (zip_close(zip)) zip_discard(zip);
    }
    bool areProfilesChanged = false;
    dccImportUserConnections(path, fs::path(path).parent_path(), areProfilesChanged, false, true);
}

Seeds_t packages() {
    makeFrame();
    models().DefineCustomPart("Post", "", {productmodel::Structural().ObjectIds(DB_PART)[0]}, {{0, 0, 0}}, true);
    models().CommitChanges();
    // The program exports its own custom part, and the archive is then taken apart member by
    // member into text.
    dccExportUserConnectionList({"Post"}, path("seed.uel"), path(""), true, dccHostData_s{});
    std::string text;
    zip_t* const zip = zip_open(path("seed.uel").c_str(), ZIP_RDONLY, nullptr);
    for (zip_int64_t i = 0; i < zip_get_num_entries(zip, 0); ++i) {
        // Room for one mebibyte; of a larger member only the beginning would get into the seed.
        std::string bytes(1 << 20, '\0');
        zip_file_t* const file = zip_fopen_index(zip, i, 0);
        // zip_fread returns -1 on failure, which becomes an empty member here instead of a huge
        // size.
        bytes.resize(std::max<zip_int64_t>(zip_fread(file, bytes.data(), bytes.size()), 0));
        zip_fclose(file);
        // fileAsText works on files, so each member makes a detour over the disk. That way a
        // member that is a database is turned into rows.
        writeFile(path("member"), bytes);
        text += fileAsText(path("member"), zip_get_name(zip, i, 0));
    }
    zip_discard(zip);
    return {text, readFile(path("seed.uel"))};
}

// Of a shared model: the model as it was, and what another user has changed in it.
void readModelPacket(const std::string&, std::string_view bytes) {
    const std::string folder = path("packet");
    fs::remove_all(folder);
    filesFromText(bytes, folder);
    const auto handler = models().CreateSharingHandler();
    // The backup is the state that the changes refer to; without it there is nothing to read them
    // into, and the input ends here.
    if (!handler->RestoreBackup(folder)) return;
    handler->PrepareReadIn();
    // The commit is told whether the reading succeeded, so it is reached for a refused packet too.
    handler->CommitReadIn(handler->ReadIn(1, folder).success);
}

Seeds_t modelPackets() {
    const auto handler = models().CreateSharingHandler();
    db_part_s beam = part("HEA300");
    const int first = models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0}), second = models().CreateBeam(beam, {0, 900, 0}, {3000, 900, 0});
    models().CommitChanges();
    handler->Start("");
    // The backup has to be made before the changes below, since it is the "before" that
    // readModelPacket restores.
    handler->CreateBackup(path("before"));
    models().ReadObjectRecord(first, DB_PART, beam);
    // From here on the model departs from the backup in several ways: one beam gets another name,
    // one is deleted, and a new one is added and made into a custom part. The packet therefore has
    // different kinds of change in it.
    beam.name = "CHANGED";
    model::store::Db().Update(beam);
    models().DeleteObject(second);
    const int post = models().CreateBeam(beam, {0, 500, 0}, {0, 500, 2000});
    models().DefineCustomPart("Post", "", {post}, {{0, 0, 0}}, true);
    models().CommitChanges();
    handler->WriteOut(1, path("after"));
    // The backup and both files of the packet go into one text, because readModelPacket gives the
    // same folder to RestoreBackup and to ReadIn.
    return {fileAsText(path("before/model.db1"), "model.db1") + fileAsText(path("after/model.db"), "model.db") +
            fileAsText(path("after/library.db"), "library.db")};
}

// A whole folder, as it comes by mail: opened, looked at and used.
void readModel(const std::string&, std::string_view bytes) {
    // A folder apart from the model that main opened, kept for the whole run and emptied for each
    // input.
    static const TemporaryFolder mail;
    const fs::path folder = mail / "mailed";
    fs::remove_all(folder);
    filesFromText(bytes, folder);
    // The database must bear the name of its folder: "mailed/mailed.db1". modelFolders() writes
    // this name into its heading.
    if (!fs::exists(folder / "mailed.db1")) return;
    cmdOpenModelFromCommandLine(folder.c_str());
    if (!models().IsModelOpen()) return;
    // Script lines work the program as a user would: they open a view and dialogs, select
    // everything, and start numbering, inquiry, clash check and drawings.
    for (const char* deed : {"view3d", "action SelectAll", "action NumberModified", "parts", "model", "action InquireObject",
                             "close qz_inquire", "action ClashCheckManager", "action CreateAssemblyDrawings", "action Undo"})
        vgRunScriptLine(deed, nullptr);
    // Asks for the hull and the frame of each object, also of those that the commands above did
    // not touch. The results are dropped; the computing is what counts.
    for (const int id : model::store::Db().Ids()) {
        geoTransformation_t system;
        model::objects::HullOf(id);
        model::objects::FrameOf(id, system);
    }
    // What the commands opened is taken down again, because the next input runs in the same
    // process and has to start from the same state.
    cmdCloseModel(0);
    while (const char* dialog = dad_getcurrentdialog()) dad_deletedialog(std::string(dialog).c_str());
    fenestra::drive::UnusedAnswers();
}

Seeds_t modelFolders() {
    makeFrame();
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    db_weld_s weld;
    // The weld joins the first two parts of the frame, so the seed also has a record that refers
    // to others.
    weld.main = parts[0];
    weld.secondary = parts[1];
    model::store::Db().Insert(weld);
    models().CommitChanges();
    model::store::Db().Save(path("seed"));
    // Further files of the folder, each with its own heading: options, a list of session items
    // with the stored file "1", and a report template. They can be appended directly, since the
    // text of the database ends with a line break.
    const std::string rest =
        "== options.ini\nset QZ_SHADOW_SOFTNESS=5\nQZ_SHOW_NOTIFICATION_REPORT=TRUE\n"
        "== .session/items.json\n[{\"path\": \"notes.txt\", \"copy\": \"1\"}]\n== .session/1\nabc\n"
        "== notification_report.rpt\n{\"template\": 1, \"rows\": [{\"content\": \"PART\", \"lines\": [\"{NAME}\"]}]}\n";
    return {fileAsText(path("seed"), "mailed.db1") + rest};
}

void readHistory(const std::string&, std::string_view bytes) {
    filesFromText(bytes, path(""));
    auto& history = *libhistory::HistoryManager_c::GetInstance();
    // The manager is a single instance that outlives an input, so it is pointed at the folder
    // again each time.
    history.SetFolder(path(""));
    libhistory::HistoryData_c data("one");
    history.Load(data);
    // Each entry is fetched for the sake of the reading alone; the value is not used.
    for (int i = 0; i < data.GetItemCount(); ++i) data[i];
    data.GetModifyIndex();
    data.GetOwner();
    // Writing to the file that was just read shows whether the history also copes with adding to a
    // damaged one.
    history.Append({{"one", {libhistory::UPDATED, 5, "user", "", ""}}});
}

Seeds_t histories() {
    auto& history = *libhistory::HistoryManager_c::GetInstance();
    history.SetFolder(path(""));
    // Two entries for the same object, an insertion and an update, the second with texts in the
    // fields that the first leaves empty.
    history.Append({{"one", {libhistory::INSERTED, 1, "eva", "", ""}}, {"one", {libhistory::UPDATED, 2, "udo", "comment", "A"}}});
    return {fileAsText(path("history/history.sqlite"), "history/history.sqlite")};
}

// Neither argument is used: ReadDump takes no path, so the input has to lie in the model's folder
// under the name that stands for this reader in the table.
void readDump(const std::string&, std::string_view) { models().ReadDump(); }

Seeds_t dumps() {
    db_part_s beam = part("HEA300");
    models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    models().CommitChanges();
    models().WriteDump("seed.dmp");
    return {readFile(path("seed.dmp"))};
}

void readEnvironment(const std::string&, std::string_view bytes) {  // attribute definitions and options that lie beside the model
    // Files of the last input would otherwise be read along with this one if their headings are
    // missing here.
    fs::remove_all(path("environment"));
    filesFromText(bytes, path("environment"));
    environment::InitializeAttributes(path("environment"), "attributes.db", true);
    environment::Options(environment::Model)->Load(path("environment"), "options.db", false);
}

Seeds_t environments() {
    environment::envAttributes_c attributes;
    environment::ObjectIntAttribute_c crew;
    crew.name = "crew";
    crew.label = "Crew";
    attributes.Insert(crew);
    attributes.StartSharing();
    attributes.Save(path(""), "seed.attributes", false, false, false);
    Seeds_t seeds{fileAsText(path("seed.attributes"), "attributes.db")};
    // Added only if the model has such a file. The cut after 4000 characters may fall inside a
    // row, which does no harm, since rows that SQLite refuses are passed over when the text is
    // read.
    if (fs::exists(path("options_model.db"))) seeds.push_back(fileAsText(path("options_model.db"), "options.db").substr(0, 4000));
    return seeds;
}

void readCombinations(const std::string& path, std::string_view) {
    // Made once, with the first input, and kept. The load groups bear the names "Dead" and "Wind"
    // because the seed in readers() refers to them by these names.
    static analysis::AnalysisModel_i* const frame = [] {
        auto& library = *analysis::Analysis_i::Get();
        auto made = library.NewModel();
        made->SetName("Frame");
        for (const char* name : {"Dead", "Wind"}) {
            db_loadgroup_s group;
            group.name = name;
            model::store::Db().Insert(group);
        }
        return library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(made)));
    }();
    // A file may be refused, but one that was accepted has to survive being saved and loaded
    // again. If it does not, the abort makes the fuzzer keep the input.
    if (frame->LoadCombinations(path) && (!frame->SaveCombinations(::path("saved.lco")) || !frame->LoadCombinations(::path("saved.lco"))))
        std::abort();
}

// ---- Drawings

void readPicture(const std::string&, std::string_view bytes) {
    std::istringstream stream{std::string(bytes)};
    std::ostringstream copy;
    // The serializer takes an input or an output stream; the casts choose between the two
    // constructors. Both streams live in memory, so nothing is written to disk.
    grprBinarySerializer_c file(static_cast<std::istream&>(stream)), again(static_cast<std::ostream&>(copy));
    // A header with version 0 ends the input. Otherwise trees are read until none comes back, and
    // each is written again at once.
    if (file.DeserializeHeader().version)
        while (const auto tree = file.Deserialize()) again.Serialize(*tree);
}

int makeDrawing() {
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    all.BeginCreationScope();
    // The view is inserted and the drawing stored while the tables are open; then tables and scope
    // are closed in reverse order, and the commit comes last.
    all.OpenTables();
    grclaView_c view;
    view.Fields().origin = {100, 100, 0};
    view.Fields().scale = 10;
    view.Fields().box = geometry::Extrema_c{{0, 0, -100}, {1000, 500, 100}};
    view.Insert();
    const int drawing = all.StoreDrawing("G   [1]", 0, drawings::KIND_GENERAL, 0, {"Plan", "", "", ""}, 1);
    all.CloseTables();
    all.EndCreationScope();
    models().CommitChanges();
    return drawing;
}

Seeds_t pictures() {
    grprGraphicalPrimitiveGroup_ci group(1, 2, 3, grprDrawState{});
    // Builds a closed outline: a line from (0, 0) to (4, 0) and an arc back to the start. It is
    // called twice below, since the area takes over each outline it is given. Inside this function
    // its name hides path().
    const auto path = [] {
        auto p = std::make_unique<grprPathPrimitive_ci>();
        p->Add(new grprLineSegmentPrimitive_ci({0, 0, 0}, {4, 0, 0}));
        p->Add(new grprArcSegmentPrimitive_ci({4, 0, 0}, {0, 0, 0}, 0.25));
        return p;
    };
    auto area = std::make_unique<grprAreaPrimitive_ci>(path());
    area->AddInner(path());
    group.Add(std::move(area));
    group.Add(new grprCirclePrimitive_ci({5, 5, 0}, 2));
    group.Add(new grprTextPrimitive_ci("text", "romsim", {1, 2, 0}, 0.5, 2.5, 0));
    group.Add(new grprSymbolPrimitive_ci("bramix", 37, {3, 3, 0}, 4, 5, 6, 7));
    group.Add(new grprBitmapPrimitive_ci({1, 1, 0}, 20, 10, "logo.png"));
    group.Add(std::make_unique<grprView_ci>(12, Vector_c{100, 50, 0}, geoFrame4{}, 0.1));
    std::ostringstream stream;
    grprBinarySerializer_c file(static_cast<std::ostream&>(stream));
    // The header goes first, since readPicture looks at its version before it reads a tree.
    file.SerializeHeader({});
    file.Serialize(group);
    return {stream.str()};
}

void readDrawing(const std::string&, std::string_view bytes) {
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    // Made with the first input only. Later inputs exchange the file of this one drawing, whose
    // record in the model stays.
    static const int drawing = makeDrawing();
    filesFromText(bytes, path("read"));
    // A text without this name gives no drawing to open. drawingFiles() uses the same name in its
    // heading.
    if (!fs::exists(path("read/drawing.dg"))) return;
    fs::remove_all(path("drawings"));
    fs::create_directories(path("drawings"));
    // The input takes the place of the drawing's own file, under the name that its record gives.
    // The program then opens it as if it had written it itself.
    fs::rename(path("read/drawing.dg"), path("drawings/" + model::store::Db().Get<db_drawing_c_tag>(drawing)->file));
    if (all.OpenDrawing(drawing, 0)) all.CloseDrawing("save");  // with its picture
}

Seeds_t drawingFiles() {
    const auto* const entry = model::store::Db().Get<db_drawing_c_tag>(makeDrawing());
    return {fileAsText(path("drawings/" + entry->file), "drawing.dg")};
}

void readTemplate(const std::string&, std::string_view) {  // a table of a sheet
    // The comma runs makeFrame and yields true, so the static variable makes the frame exactly
    // once, at the first input. Other readers use the same form.
    [[maybe_unused]] static const bool isModelled = (makeFrame(), true);
    grprPresentationModelHelper_ci graphics;
    graphics.OpenSegment(0, 0, 0, 0);
    double width = 0, height = 0;
    // Each step needs the one before: the template is measured only if it could be created, and
    // drawn only if it could be measured.
    if (CreateDrawingTemplate("in", -1) && MeasureDrawingTemplate("in", width, height, 1, 0))
        DrawDrawingTemplate("in", "", 0, 0, 1, 0, true);
    // All inputs use the name "in", so the template is dropped here and the next one is read
    // afresh.
    DeleteDrawingTemplate("in");
}

void readWizard(const std::string&, std::string_view script) {
    [[maybe_unused]] static const bool isModelled = (makeFrame(), true);
    selt_select_all_parts();
    WizardLog_c log({});
    WizardPass_s pass;
    // The script is gone through once with the pass as it is constructed. Only if that is accepted
    // does it run again with isCheck off.
    if (!DrawingWizardDispatch(script, log, pass)) return;
    pass.isCheck = false;
    DrawingWizardDispatch(script, log, pass);
}

// ---- Settings, definitions and rules

void readMacro(const std::string& path, std::string_view bytes) {
    [[maybe_unused]] static const bool isReady = [] {  // nothing that reaches beyond the program
        // This script sets the listed names to nil, so that a macro made up by the fuzzer cannot
        // start programs or touch files through them. It is handed over once, before the first
        // macro runs.
        writeFile(::path("safe.lua"), "os, io, start, run, wait, dofile, loadfile = nil");
        return MacroInitialize("", "", "", ::path("safe.lua"));
    }();
    MacroRun(path);
    // A macro may wait for events, so these are processed until it has ended. At turn 50 it is
    // told to stop, which happens once; the loop then goes on until it really has.
    for (int turns = 0; MacroIsRunning(); ++turns) {
        if (turns == 50) MacroStop();
        das_processevents(0);
    }
}

void readSettings(const std::string& path, std::string_view bytes) {
    constexpr int ofModel = 1;  // that pass copies no files
    applReadSettingsFile(path, ofModel);
}

void readRegistry(const std::string&, std::string_view bytes) {
    // main sets this variable for the reader "registry" before the program starts. The file lies
    // in a temporary folder, so the settings of the user who runs this are not touched.
    const fs::path file = std::getenv("QZT_REGISTRY_FILE");
    fs::remove_all(file.parent_path());  // with the copies of damaged ones
    writeFile(file, std::string(bytes));
    // Each value is asked for as a number and as text, whatever it was stored as, and each key
    // gets one more value. The flush at the end makes the program write out what it has read.
    for (const std::string& key : os::RegKeys(1, "")) {
        for (const std::string& name : os::RegNames(1, key)) {
            os::RegGetInt(1, key, name);
            os::RegGetString(1, key, name);
        }
        os::RegSetInt(1, key, "name", 5);
    }
    os::RegFlush();
}

// The cache of a reference file, whose sum is made right.
void readCache(const std::string&, std::string_view bytes) {
    std::string whole(bytes);
    // The sum covers the fuzzer's bytes and is appended as the last 8. With a wrong sum an input
    // would be turned away before its content is looked at, and random changes practically never
    // hit the right one.
    const uint64_t sum = XXH3_64bits(whole.data(), whole.size());
    whole.append(reinterpret_cast<const char*>(&sum), sizeof sum);
    // Content that could be read is also written again, so that odd values reach the writer as
    // well.
    if (Intakor::Content_s content; Intakor::FromCache(whole, content)) Intakor::ToCache(content);
}

Seeds_t caches() {
    Intakor::Content_s content;
    const Intakor::ImportOptions_s options;
    const Intakor::Progress_t progress;
    Intakor::Import_s import{options, progress, ""};
    Intakor::ImportIfc(ifcHouse, content, import);
    const std::string whole = Intakor::ToCache(content);
    // The last 8 bytes are the sum, which readCache appends itself; left in, it would become part
    // of the content.
    return {whole.substr(0, whole.size() - 8)};
}

// Lists and tables of one line for each entry, and a few small ones more.
void readLists(const std::string& path, std::string_view bytes) {
    // Some of the functions below look for a file by a fixed name. Each of these names becomes a
    // link to the one input file. give overwrites that file in place, so the links made at the
    // first input show the bytes of each later one. Making them again would throw, since they
    // exist.
    [[maybe_unused]] static const bool hasNames = [&] {
        for (const char* name : {"attributes/in.adrules", "attributes/linetypes.txt", "attributes/flats.inp", "in.cnv", "screws.txt"}) {
            fs::create_directories(fs::path(::path(name)).parent_path());
            fs::create_symlink(path, ::path(name));
        }
        return true;
    }();
    adPriorityRules_t priorities;
    adConnectivityRules_t connections;
    // The name without folder and ending stands for attributes/in.adrules, one of the links above.
    adReadModelRulesFile("in", priorities, connections);
    expLineTypeCollection_c::GetInstance()->Reload();
    clashEngineFiles_s files;
    clashReadEngineSettings(path, files);
    // No font comes back for a file that does not fit; otherwise a short text is drawn so that the
    // strokes get used.
    if (const auto font = glVectorFont_c::LoadStrokes(path)) font->Segments("A1");
    model::catalogs::welds::crosssection::LoadFromFile(path);
    std::vector<model::ComponentAttribute_s> attributes;
    models().ReadAttributesFile(path, attributes);
    // Swallows the messages of the import, which would otherwise need someone to receive them.
    struct : common::MessageFeedback_i {
        void Message(const std::string&) override {}
    } feedback;
    int count = 0;
    catalogs::BoltCatalog_i::Get()->ImportScrewsFromList("screws.txt", count, feedback);
}

Seeds_t lists() {
    // The seeds have the forms of different lists. Each input goes through all functions of
    // readLists, so a function also meets the forms that are meant for the others.
    Seeds_t seeds{"type 1\ngroup Beams\npriority 3\nmergedistance 5.0\n\ntype 2\ngroup1 A\ngroup2 B\nstatus 1\n",
                  "8, Dots, two dots, 1, -2, 1, -2\n",
                  "1.5 0 0 0 1 2 3 -1\n2 1 5 5 -1\n",
                  "IPE300 = PRI300\nHEA*\tHE*A\n",
                  "<clashcheck><inputdata filename=\"a\"/></clashcheck>\n",
                  "name\tstandard\ttype\tdiameter\tlength\tweight\np16\t4014\t1\t16\t50\t0.1\t5\t6\n"};
    return seeds;
}

void readAttributes(const std::string& path, std::string_view) {  // and uses them, as a command does
    const dia_attr_dialog_t& dialog = *diaFindAttributeDialogEntry("part_attrib");
    db_part_s beam;
    // The file fills the record of the dialog, and the new beam is then made from it, so reading
    // has to come first. The name passed is "in", the stem of attributes/in.prt.
    if (diaReadDialogAttributeFile(dialog.record, dialog.Record(), fs::path(path).stem().c_str(), dialog.extension) &&
        dia_new_part_from_object_name("beam", beam))
        models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
}

void readRules(const std::string& path, std::string_view) {
    for (const int kind : {autoJointConnections, autoJointDefaults}) {
        // Starts as null and is freed whether or not the reading succeeded, since a file that
        // breaks off may have left part of a list.
        autoJointRoot_t* list = nullptr;
        if (autoJointReadFile(path, kind, list)) autoJointWriteFile(path + ".copy", list);
        autoJointFree(list);
    }
}

void readExpression(const std::string&, std::string_view bytes) {
    // Only text that parses is evaluated, and without an object, so names in it have nothing to
    // take a value from.
    if (const auto parsed = expression::Expression_c::Parse(bytes)) {
        std::string unknown;
        parsed->Evaluate(nullptr, &unknown);
    }
}

// What is small has one reader for all: each gets the same file.
void readSmallFiles(const std::string& path, std::string_view bytes) {
    // The same arrangement as in readLists: links under the expected names, made once, all leading
    // to the current input.
    [[maybe_unused]] static const bool hasNames = [&] {  // that some ask for
        for (const char* name : {"joints.def", "attributes/in.copt", "attributes/in.ncfs"}) {
            fs::create_directories(fs::path(::path(name)).parent_path());
            fs::create_symlink(path, ::path(name));
        }
        return true;
    }();
    const std::string text(bytes);
    std::istringstream stream(text);
    expLineTypeMapper_c().Load(path);
    diaReadModelEntries(path);
    dccFolderTree_c folders;
    // A tree that was accepted has to be accepted again in the form in which it writes itself;
    // otherwise the input counts as a crash.
    if (folders.Parse(text) && !dccFolderTree_c().Parse(folders.Text())) std::abort();
    dccDescriptions_c().Parse(text);
    drawings::readHatches(text, path);
    diaReadStandardValueSets(stream);
    diaSurfacingPattern_s pattern{"Tiles", {{"tile_length", "a", "albl_Tile_length", "albl_Length", 200}}};
    diaLoadSurfacingPattern(path, pattern);
    JointDefaults_s joints;
    joint_default_load(joints);
    gratRows_t rows;
    bool isFound = false;
    gratReadClassifierFile("in", rows, isFound);
    ncFileSettings_t entry;
    NcReadFileSettings("in", entry);
    ClashCheckResultReader results(path);
    // Runs until the reader has no further message. The body is empty because reading is all that
    // is wanted.
    for (ClashCheckMessage message; results.Next(message);) {
    }
}

Seeds_t smallFiles() {
    Seeds_t seeds = {"IPE\nh b\nmm mm\n80 46\n100 55\n",
                     "TITLE_CLASSIFIER {\nversion 1.00\nCount= 1\nSECTION_CLASSIFIER_GROUP {\nalbl_Part\nall\nstandard\n}\n}\n"};
    // Some entries are whole file names and some are extensions; shipped() compares the end of the
    // path, so both work.
    for (const char* ending : {"LineTypeMapping.xml", "VorskGirdexModel.xml", "TreeView.txt", ".htc", "joints.def", ".ncfs"})
        std::ranges::move(shipped("environments", ending), std::back_inserter(seeds));
    return seeds;
}

void readPacket(const std::string& path, std::string_view) {  // of another user's attribute definitions
    environment::envAttributes_c attributes;
    common::SharingItem_s item;
    // ReadIn wants folder and file name apart, so the path of the input is split. The folder is
    // given a second time for the place that follows.
    const std::string folder = fs::path(path).parent_path();
    attributes.ReadIn(item, folder, fs::path(path).filename().string(), folder, "changes.xml", {});
}

Seeds_t packets() {
    environment::envAttributes_c attributes;
    common::SharingItem_s item;
    attributes.StartSharing();
    environment::ObjectIntAttribute_c crew;
    crew.name = "crew";
    crew.label = "Crew";
    attributes.Insert(crew);
    // WriteOut also takes folder and name separately. The file still has to be the "seed" that
    // written() reads back.
    return written([&](const std::string& to) { attributes.WriteOut(item, path(""), fs::path(to).filename().string()); });
}

void readBarShapes(const std::string& path, std::string_view) {
    // Bars of three, one and two entries in the first list. The other lists follow from it: with n
    // entries there, the second and the fourth have n - 1 and the third n - 2, so 3 goes with 2, 1
    // and 2, and 1 goes with none at all.
    static const bendra::BarShape_s bars[] = {
        {{100, 500, 100}, {90, 90}, {0}, {20, 20}, 12, 0.9}, {{300}, {}, {}, {}, 12, 0.9}, {{100, 200}, {45}, {}, {30}, 12, 0.9}};
    // Emptied and set up again for each input, so that a shape is not answered by the rules of an
    // earlier file.
    ClearRebarShapeEvaluatorContainer();
    InitializeRebarShapeEvaluatorContainer();
    if (!AddRebarShapeEvaluator(path)) return;
    for (const bendra::BarShape_s& bar : bars) {
        bendra::ShapeCode(bar);
        bendra::Evaluate(bar, "DIM_A");
    }
}

// ---- Calls of component applications: two bytes tell the command, the others fill its arguments

void readCalls(const std::string&, std::string_view bytes) {
    [[maybe_unused]] static const bool isModelled = (makeFrame(), true);
    constexpr size_t mostOfArgument = 512;
    const auto commands = RpcCommandTable();
    // Commands may change the model. Marking the journal here and rolling back at the end gives
    // each input the same frame, and the part identifiers in the seeds stay valid.
    const int before = model::store::Db().Journal().Mark();
    while (bytes.size() > 1) {
        // The first byte is the high one: 1 and 4 make 260, and in a table of 100 commands that is
        // number 60. The remainder turns any two bytes into a valid place, so no input is wasted
        // on an unknown number.
        const RpcCommand_s& command = commands[(uint8_t(bytes[0]) << 8 | uint8_t(bytes[1])) % commands.size()];
        bytes.remove_prefix(2);
        // Doubles are used so that each argument begins at an address fit for numbers of 8 bytes.
        // When the outer vector grows it moves the inner ones, and their contents stay where they
        // are, so the spans taken earlier remain valid.
        std::vector<std::vector<double>> memory;
        std::vector<std::span<std::byte>> arguments;
        for (std::string_view code; !(code = rpc::ArgumentCode(command.arguments, arguments.size())).empty();) {
            // The least of what the argument holds, what is left of the input, and 512. For an
            // argument of 2000 bytes with 600 left, 512 are copied into 250 doubles, the rest
            // stays zero, and 88 bytes remain for the next argument.
            const size_t size = rpc::ItemOfCode(code).size, given = std::min({size, bytes.size(), mostOfArgument});
            std::vector<double>& one = memory.emplace_back((size + sizeof(double) - 1) / sizeof(double));
            std::copy_n(bytes.data(), given, reinterpret_cast<char*>(one.data()));
            bytes.remove_prefix(given);
            arguments.emplace_back(reinterpret_cast<std::byte*>(one.data()), size);
        }
        // Called even if the input ran out; the missing arguments are then zero. The memory is
        // released after each command.
        command.function(arguments);
    }
    model::store::Db().Journal().RollbackTo(before);
}

Seeds_t calls() {  // each with the identifier of a part
    makeFrame();
    const int part = productmodel::Structural().ObjectIds(DB_PART)[0];
    Seeds_t seeds;
    for (size_t i = 0; i < RpcCommandTable().size(); ++i) {
        // The number of the command as two bytes, the high one first, just as readCalls puts them
        // together.
        std::string& seed = seeds.emplace_back(std::string{char(i >> 8), char(i)});
        // 40 copies of the identifier fill the arguments, so that wherever a command expects an
        // object in its first integers, it finds an existing part.
        for (int k = 0; k < 40; ++k) seed.append(reinterpret_cast<const char*>(&part), sizeof part);
    }
    return seeds;
}

// ---- Other programs: what they answer, and what they ask

// An analysis engine is a program that leaves its results in a folder. This one only copies them there.
analysis::AnalysisModel_i* frameToCalculate() {
    const fs::path engines = path("engine/analysis/engines");
    fs::create_directories(engines);
    // The path of the results is the file that the table names for this reader, so the "engine"
    // copies the fuzzer's input to where the program expects an answer.
    writeFile(engines / "copy.json", R"({"name": "copy", "program": "/bin/cp", "arguments": [")" + path("results.json") + "\"]}");
    // A real engine, used only by results() to get a sound file to start from.
    writeFile(engines / "frame.json", R"({"name": "frame", "program": ")" + runFolder() + "/bin/girdex-frame\"}");
    optOptions_c::Get().SetString("QZDATADIR", path("engine").c_str());
    makeBeams();
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    auto made = library.NewModel();
    made->SetName("Frame");
    // The set takes over the model. The pointer is fetched back through its identifier and stays
    // in use for the whole run.
    analysis::AnalysisModel_i* const frame = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(made)));
    frame->AddObjects(productmodel::Structural().ObjectIds(DB_PART), true);
    for (const int part : frame->GetParts()) {
        // The stored record is copied, changed and handed back with Update. Both ends of each part
        // get kind 1.
        db_analysis_part_s supported = *model::store::Db().Get<db_analysis_part_s>(frame->FindPart(part));
        supported.start.kind = supported.end.kind = 1;
        model::store::Db().Update(supported);
    }
    return frame;
}

// Made at the first call, which comes from results() or from readResults, depending on whether the
// folder needs seeds. Since the model has to last, this reader does not set fillsModel.
analysis::AnalysisModel_i& frame() {
    static analysis::AnalysisModel_i* const made = frameToCalculate();
    return *made;
}

void readResults(const std::string&, std::string_view) {
    bool isDone = false;
    frame().SetEngine("copy");
    // A refused run leaves no results to ask for, so the input ends here.
    if (!frame().Run(0, isDone) || !isDone) return;
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    int count = 0;
    // Everything that can be asked about the results is asked once: each case, a graph for each
    // part, and the fetch at the end.
    for (const int loadCase : frame().GetResultCases()) frame().GetResults(loadCase, nodes, members);
    for (const int part : frame().GetParts()) frame().ShowMemberGraph(0, part, 4, count);
    frame().FetchResults({}, false, count);
}

Seeds_t results() {
    bool isDone = false;
    frame().SetEngine("frame");
    // Without a working engine there is no seed, so the problem is printed to stderr and the run
    // ends at once.
    if (!frame().Run(0, isDone) || !isDone) {
        std::fprintf(stderr, "%s\n", frame().GetRunProblem().c_str());
        std::abort();
    }
    const std::string folder = frame().GetFolder() + "/run";  // the program has read the answer, and thrown it away
    // The engine is run a second time by hand on the folder of the run, and its answer stays there
    // to be read. The quotes keep blanks in the folder names together.
    if (std::system(('\'' + runFolder() + "/bin/girdex-frame' '" + folder + "' >/dev/null").c_str()) != 0) std::abort();
    return {readFile(folder + "/results.json")};
}

// Lines of JSON call the program. Each input comes from a new caller, who has an object of each class: @0, @1 and @2.
void readRequests(const std::string&, std::string_view bytes) {
    [[maybe_unused]] static const bool isModelled = (makeFrame(), true);
    const int caller = socket(AF_UNIX, SOCK_STREAM, 0);
    // Cleared to zero, and the path below is copied one byte short of the field, so it always ends
    // in a zero.
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    (os::KnownFolder(os::Folder_e::Runtime) + '/' + std::to_string(getpid()) + ".sock").copy(address.sun_path, sizeof address.sun_path - 1);
    if (connect(caller, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) std::abort();
    // The program that answers is this same process, so nothing happens until cmr_com_idle gives
    // it a turn.
    const auto ask = [&](const std::string& lines) {
        if (write(caller, lines.data(), lines.size()) != std::ssize(lines)) std::abort();
        // One turn for each 4096 bytes begun, and at least one: 10000 bytes get three, at 0, 4096
        // and 8192.
        for (size_t i = 0; i <= lines.size(); i += 4096) cmr_com_idle();  // takes some each time
        std::string answers(1 << 16, '\0');
        // With MSG_DONTWAIT recv returns -1 when there is no answer, which is taken as an empty
        // one. Waiting would hang, because nobody else could send it.
        return answers.substr(0, std::max<ssize_t>(recv(caller, answers.data(), answers.size(), MSG_DONTWAIT), 0));
    };
    std::vector<std::string> objects;
    for (const char* type : {"XCrossSectionVG210", "XAnalysisCallbackVG210", "TestingApiVG210"}) {
        const std::string answer = ask(R"({"id": 1, "method": "create", "params": {"class": ")" + std::string(type) + "\"}}\n");
        const size_t result = answer.find("\"result\":");
        if (result == answer.npos) std::abort();
        // The text searched for is 9 characters long, so the number begins right behind it. The
        // order of the classes decides which object @0, @1 and @2 mean, and requests() has to list
        // them in the same order.
        objects.push_back(std::to_string(std::atoi(answer.c_str() + result + 9)));
    }
    std::string lines;
    // "@1" is replaced by the identifier of the second object. An @ with another character behind
    // it, or at the very end, stays as it is. The identifiers differ from caller to caller, so the
    // seeds cannot hold them.
    for (size_t i = 0; i < bytes.size(); ++i)
        if (bytes[i] == '@' && i + 1 < bytes.size() && bytes[i + 1] >= '0' && bytes[i + 1] <= '2')
            lines += objects[bytes[++i] - '0'];
        else
            lines += bytes[i];
    for (const char* elsewhere : {"OpenModel", "SaveModel", "ExitProgram", "RunMacro"})  // leave the model, or the program
        if (lines.find(elsewhere) != lines.npos) lines.clear();
    // Marked after the objects exist and before the lines are sent; the rollback undoes what the
    // lines did to the model.
    const int before = model::store::Db().Journal().Mark();
    ask(lines + '\n');
    close(caller);
    // One more turn after closing lets the program notice that the caller has gone, before the
    // model is rolled back.
    cmr_com_idle();
    model::store::Db().Journal().RollbackTo(before);
}

Seeds_t requests() {  // each method once
    Seeds_t seeds{"{\"id\": 1, \"method\": \"describe\"}\n{\"id\": \"a\", \"method\": \"destroy\", \"params\": {\"object\": @0}}\n"};
    // The frame has to exist before the part is looked up; the comma keeps this order within the
    // one expression.
    const std::string part = std::to_string((makeFrame(), productmodel::Structural().ObjectIds(DB_PART)[0]));
    int object = 0;
    for (const char* type : {"XCrossSectionVG210", "XAnalysisCallbackVG210", "TestingApiVG210"}) {
        for (const cmrMethod_s& method : static_cast<const cmrClass_s*>(cmr_com_getclassobject(type))->interfaces[0].methods) {
            std::string arguments;
            for (size_t i = 0; i < method.parameters.size(); ++i) {
                const cmrParameter_s& parameter = method.parameters[i];
                // Out parameters are not sent, nor is a parameter that stands right before one
                // with an arrayCount.
                if (parameter.out || (i + 1 < method.parameters.size() && method.parameters[i + 1].arrayCount)) continue;
                const bool isText = parameter.type == 3;
                // Type 3 gets a text, other types get the identifier of a part, and arrays hold
                // that identifier alone. For a part 17, a text followed by a number becomes
                // "IPE300", 17.
                arguments += (arguments.empty() ? "" : ", ") + (parameter.arrayCount ? '[' + part + ']' : isText ? "\"IPE300\"" : part);
            }
            seeds.push_back(R"({"id": 1, "method": "call", "params": {"object": @)" + std::to_string(object) + R"(, "method": ")" +
                            method.name + R"(", "arguments": [)" + arguments + "]}}\n");
        }
        // Counts along with the classes, so that the methods of each are called on its own object.
        ++object;
    }
    return seeds;
}

// ---- Pictures and shapes

void readImage(const std::string& path, std::string_view) {
    ras_image_s* const image = ras_open(path.c_str(), 0);
    ras_image_s* const small = image ? ras_create(16, 16, 24, 0) : nullptr;
    // Scaling to 16 by 16 makes the pixels be used as well, and not only the sizes at the head of
    // the file.
    if (small) ras_scale(small, image, 0, 0, ras_getwidth(image), ras_getheight(image));
    ras_destroy(small);
    ras_destroy(image);
}

Seeds_t images() {
    ras_image_s* const image = ras_create(9, 5, 32, 0);
    // Nine pixels, one in each column, with the row running from 0 to 4 and starting again. The
    // colours differ by 20 each, so neighbours are not alike.
    for (int i = 0; i < 9; ++i) ras_setpixel(image, i, i % 5, 0x80ff0000u + 20 * i);
    // A bitmap in the form of C source, which needs no writer. The other seeds come from the
    // program itself.
    Seeds_t seeds{"#define a_width 8\n#define a_height 2\nstatic char a_bits[] = { 0x0f, 0xf0 };\n"};
    // The same picture in four formats. They share one file name, so each is read back before the
    // next one overwrites it.
    for (const int format : {1, 2, 3, 25}) {
        ras_write(image, path("seed").c_str(), format);
        seeds.push_back(readFile(path("seed")));
    }
    ras_destroy(image);
    return seeds;
}

Seeds_t shapes() {
    dia_shape_to_profile("Default");
    return written([](const std::string& to) { diaExportShape("Default", to); });
}

// ---- Catalogs

Seeds_t plotDevices() {
    prdb_load_db();
    PlotDeviceEntry row{"A3", "PDF", "3", 1, 420, 297, "pdf", {1, 2, 3, 4}, 5, 5};
    prdb_set_paper(row, "3", PRDB_COLOURS);
    prdb_insert(row);
    // Saved into the model's folder as plotdev.bin, the name under which the input of this reader
    // lies later.
    prdb_save_to_folder(PRDB_MODEL_FOLDER);
    return {readFile(path("plotdev.bin"))};
}

void readProfiles(const std::string& path, std::string_view) {
    catalogs::ProfileContent_s content;
    // Profiles that could be read are also put into text, so that odd values reach the writer.
    if (catalogs::ReadProfiles(path, content)) catalogs::ProfilesText(content);
}

void readExportedProfiles(const std::string& path, std::string_view) {
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    catalog->StoreCatalogState();
    dpmProfileImport_c import(catalog, {}, diaImportReplace);
    if (import.AddFile(path)) import.Import(import.GetSelections());
    catalog->ReleaseCatalogState();
}

// ---- Files of other programs

Reader_s importer(const char* name, int macro, const char* type, std::function<Seeds_t()> seeds) {
    // The two import macros name the same parameters differently: "stype" and "filename" for this
    // one, "type" and "file" for the other. The remaining parameters are passed to both.
    const bool isOfModels = macro == 1000005;
    // Captures by value, because the reader is kept in the table long after this call has
    // returned.
    const auto read = [=](const std::string& path, std::string_view) {
        run(macro, {{isOfModels ? "stype" : "type", type},
                    {isOfModels ? "filename" : "file", fs::path(path).filename()},
                    {"version", "4"},
                    {"import_static_elem", "1"},
                    {"import_other_elem", "1"},
                    {"sdnf_version_number", "1"}});
    };
    // All importers read the same file name and create objects, hence the final true: give checks
    // what they made and clears it.
    return {name, "in.txt", read, std::move(seeds), true};
}

// Seeds for an importer come from the exporter for the same kind of file, applied to the frame.
// The work is put off into a function because main builds the table before a model is open.
std::function<Seeds_t()> exported(int macro, Parameters_t parameters) {
    return [=] {
        makeFrame();
        return Seeds_t{exportAll(macro, macro == 1000004 ? "filename" : "file", parameters)};
    };
}

std::function<Seeds_t()> text(std::string seed) {
    return [=] { return Seeds_t{seed}; };
}

// DXF comes in pairs of lines, a code and its value. The drawing holds a block with a line,
// inserted with a shift, a scale and a rotation, and besides it a face, a closed polyline with a
// bulge, an arc and a text.
constexpr const char* dxfDrawing =
    "0\nSECTION\n2\nHEADER\n9\n$"
    "INSUNITS\n70\n4\n0\nENDSEC\n0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nB\n10\n0\n20\n0\n0\nLINE\n8\n0\n10\n0\n"
    "20\n0\n11\n5\n21\n5\n0\nENDBLK\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nB\n10\n1\n20\n2\n41\n2\n50\n30\n0\n3DFACE"
    "\n10\n0\n20\n0\n"
    "30\n0\n11\n1\n21\n0\n31\n0\n12\n1\n22\n1\n32\n0\n13\n0\n23\n1\n33\n0\n0\nLWPOLYLINE\n90\n2\n70\n1\n10\n0\n20\n0\n42\n1\n10\n"
    "4\n20\n0\n0\nARC\n"
    "10\n0\n20\n0\n40\n3\n50\n0\n51\n90\n0\nTEXT\n10\n0\n20\n0\n40\n2\n1\nabc\n0\nENDSEC\n0\nEOF\n";

void readCad(const std::string& path, std::string_view) {
    // Read once to make parts and once without, since the two go different ways after the file is
    // parsed.
    for (const bool createParts : {true, false})
        dwgReadFile(path, {.createParts = createParts, .lineProfile = "PL10", .faceProfile = "PL10"});
}

// The table of all readers. It is built before the program under test is started, so its rows must
// not need a model; whatever does belongs inside the functions. A file name in it is often the one
// the program looks for by itself, so changing it can leave a reader without input.
std::vector<Reader_s> readers() {
    const auto reference = [](const std::string& path, std::string_view) {  // of a user who cancels what takes long
        // The limit is set anew for each input. The callback returns false after three seconds,
        // which stops the import as a user would, so slow files do not hold up the fuzzer.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(3);
        Intakor::ReferenceFile::Open(path, {.cache = false}, [=](int, int) { return std::chrono::steady_clock::now() < end; });
    };
    const auto catalog = [](const char* name, const char* file, bool (*load)(const std::string&)) {
        // The shipped catalog is cut to its first 20000 bytes, which keeps the seed small even if
        // it ends inside an entry. Both functions hold copies of the arguments, since they are
        // called later.
        return Reader_s{name, "catalog", [=](const std::string& path, std::string_view) { load(path); },
                        [=] { return Seeds_t{readFile(runFolder() + "/catalogs/" + file).substr(0, 20000)}; }};
    };
    return {
        {"model", "in", readModel, modelFolders},
        {"store", "in.db1", readStore, stores, true},
        {"records", "in", readRecord, records},
        {"package", "in.uel", readPackage, packages},
        {"modelpacket", "in", readModelPacket, modelPackets, true},
        {"history", "in", readHistory, histories},
        {"dump", "model.dmp", readDump, dumps, true},
        {"environment", "in", readEnvironment, environments},
        {"combinations", "in.lco", readCombinations,
         text("{\"combinations\": [{\"id\": 7, \"kind\": 2, \"name\": \"ULS\", \"groups\": [{\"group\": \"Dead\", \"id\": 5, "
              "\"factors\": [1.35, 1, 0.5]}, {\"group\": \"Wind\", \"factors\": [1.5, 1, 1]}]}]}")},
        {"drawing", "in", readDrawing, drawingFiles},
        {"template", "in.tpl", readTemplate, [] { return shipped("templates", ".tpl"); }},
        {"wizard", "in.dproc", readWizard,
         text("/* Columns */\nset_drawing_type(single)\nset_filter(\"standard\")\nset_drawing_attributes(\"standard\", \"Sheet 2\")\n"
              "set_cloning_option(Texts : Ignore)\nset_classifier(Part, \"all\", standard)\ncreate_drawings(all)\n")},
        {"macro", "in.lua", readMacro,
         text("action('NewModelDialog') for i = 1, 3 do set('column_attrib', 'top', i * 5) end push(\"column_attrib\", \"apply\")\n"
              "if value('column_attrib', 'top') == '15' then log(setting('QZ_NAME') .. param(1)) exit(select('#', 1, 2)) end\n")},
        {"settings", "in.ini", readSettings, [] { return shipped("environments", ".ini"); }},
        {"registry", "in", readRegistry, text("[Values/Grid]\nHeight=i:5\nName=s:text\nTwo lines=e:a\\nb\n")},
        {"cache", "in", readCache, caches},
        {"lists", "in.lst", readLists, lists},
        {"picture", "in.dpm", readPicture, pictures},
        {"layers", "in.ldb",
         [](const std::string& path, std::string_view) { drawings::Drawings_i::Get()->CreateLayerStore()->LoadFile(path); },
         [] { return written([](const std::string& to) { drawings::Drawings_i::Get()->CreateLayerStore()->SaveFile(to); }); }},
        {"layout", "attributes/in.lay",
         [](const std::string&, std::string_view) {
             drawings::Drawings_i* const drawings = drawings::Drawings_i::Get();
             // The layout is opened by the name "in", which stands for the input at
             // attributes/in.lay, and it is closed only if it could be made current.
             if (drawings->SetCurrentLayout(drawings->OpenLayout("in"))) drawings->CloseCurrentLayout();
         },
         [] { return shipped("environments", ".lay"); }},
        {"symbols", "in.sym", [](const std::string& path, std::string_view) { lineara::SymbolLibrary_c().Load(path); },
         [] { return shipped("symbols", ".sym"); }},
        {"attributes", "attributes/in.prt", readAttributes,
         [] {
             const dia_attr_dialog_t& dialog = *diaFindAttributeDialogEntry("part_attrib");
             // The current values of the dialog are written under the name "seed" and read back
             // from the folder of attributes.
             diaWriteDialogAttributeFile(dialog.record, dialog.Record(), "seed", dialog.extension);
             return Seeds_t{readFile(path("attributes/seed.prt"))};
         },
         true},
        {"components", "in.inp",
         [](const std::string& path, std::string_view) {
             int pages = 0;
             applReadInputParameters({path, path, 0}, pages);
         },
         [] { return shipped("environments", ".inp"); }},
        {"objects", "objects.inp", [](const std::string& path, std::string_view) { appl_read_object_parameters(path, 1); },
         text("rebar(0, Bars) { tab_page(\"Site\") { attribute(crew, Crew, string, %s, no, none, 0, 0) { value(north, 0) } } }")},
        {"rules", "rules.zxt", readRules, [] { return shipped("environments", ".zxt"); }},
        {"filter", "in.SObjGrp",
         [](const std::string& path, std::string_view) {
             ObjectGroupRules_t rules;
             // Rules that could be read are written over the input itself, which give replaces
             // before the next call anyway.
             if (LoadObjectGroupFile(path, rules)) WriteObjectGroupFile(path, rules);
         },
         [] { return shipped("environments", "ObjGrp"); }},
        {"representation", "in.rep",
         [](const std::string& path, std::string_view) {
             diaRepresentationRows_t rows;
             diaLoadRepresentationRows(path, rows);
         },
         [] { return shipped("environments", ".rep"); }},
        {"componentcatalog", "ComponentCatalog.txt",
         [](const std::string& path, std::string_view) {
             std::vector<std::string> collections;
             dccElements_t elements;
             dccComponentsDataFile_c::ReadCatalog(path, collections, elements);
         },
         [] { return shipped("environments", "ComponentCatalog.txt"); }},
        {"small", "in", readSmallFiles, smallFiles},
        {"packet", "in.json", readPacket, packets},
        {"barshapes", "in.xml", readBarShapes, [] { return shipped("environments", "RebarShapeRules.xml"); }},
        {"options", "options.ini",
         [](const std::string& path, std::string_view) { optOptions_c::Get().ReadOptionsFile(path, optModelFile); },
         [] { return shipped("environments", ".ini"); }},
        {"properties", "in.ini",
         [](const std::string& path, std::string_view) { sysPropertyHandler_c::CreateInstance()->LoadFile(sysSystem, path); },
         [] { return shipped("environments", ".ini"); }},
        {"usersetup", "qz_user.default", [](const std::string&, std::string_view) { applReadViewSetup(nullptr); },
         [] {
             applWriteViewSetup();
             Seeds_t seeds;
             // The program chooses the rest of the name, so the files are found by their
             // beginning. Each is removed after reading, so that only the fuzzer's file is there
             // later.
             for (const auto& entry : fs::directory_iterator(path("")))
                 if (entry.path().filename().string().starts_with("qz_user.")) {
                     seeds.push_back(readFile(entry.path()));
                     fs::remove(entry);
                 }
             return seeds;
         }},
        {"loadgroups", "in.lgr", [](const std::string& path, std::string_view) { diaLoadMImportLoadGroups(path); },
         [] { return shipped("environments", ".lgr"); }, true},
        {"calls", "in", readCalls, calls},
        {"results", "results.json", readResults, results},
        {"requests", "in", readRequests, requests},
        {"image", "in.png", readImage, images},
        {"shape", "in.vgc",
         [](const std::string& path, std::string_view) {
             std::string name;
             diaImportShape(path, true, name);
         },
         shapes, true},
        {"plotdevices", "plotdev.bin",
         [](const std::string&, std::string_view) {
             // Devices of the last input would stay in the table, so it is emptied before loading.
             prdb_clear_table();
             prdb_load_db();
             prdb_device_names();
         },
         plotDevices},
        {"exportedmaterials", "in.lis",
         [](const std::string& path, std::string_view) {
             std::make_shared<diaMaterialImport_c>(diaMaterials())->ImportFileUnattended(path);
         },
         text("MATERIAL DATABASE EXPORT VERSION = 1\n\nPropertyName=COLOUR\n{\nLabelString=Colour\nCategory=1\nMaterialType=1\n"
              "QuantityType=2\nOrderNumber=3\n}\nMATERIAL_NAME=\"S999\"; MATERIAL_TYPE=1;\n{\nPLATE_DENSITY 7850.0\nCOLOUR \"red\"\n}\n")},
        {"ascii", "import.asc", [](const std::string&, std::string_view) { asc_read_ascii_output(); },
         text("1 HEA200 1\n190 200 6.5 10 0 0\nB BEAM\nS235JR S235JR\n0.0\n0 0 0\n3000 0 0\n0 0 1000\n"), true},
        {"expression", "in", readExpression,
         text("=if (HEIGHT > 2*3.5 && match(\"IPE300\", \"IPE*\")) then round(sin(-x), 0.1) else 1e3 endif")},
        {"dialog", "in.ail",
         [](const std::string&, std::string_view bytes) {
             std::vector<fenestra::ail::Object_s> objects;
             std::string error;
             fenestra::ail::Parse(bytes, objects, error);
         },
         text("define f name enable=$(name)_on { row { checkbutton $enable; text $name \"x\" TYPE double } }\n"
              "dialog d \"albl_List\" { use f dx; container c { pushbutton ok \"OK\" CLASS CANCEL } }  # end\n")},
        {"report", "in.rpt",
         [](const std::string&, std::string_view) {
             // A report needs objects to list, so the frame is made before the first template is
             // run.
             [[maybe_unused]] static const bool isModelled = (makeFrame(), true);
             qzRunReportTemplate("in", "./report.txt", false);
         },
         [] { return shipped("templates", ".rpt"); }},
        {"definitions", "in.lst", [](const std::string& path, std::string_view) { CtDefinitions().Load(path.c_str()); },
         [] { return shipped("", ".lst"); }},
        {"profiles", "profdb.bin", readProfiles, [] { return Seeds_t{readFile(runFolder() + "/catalogs/profdb.bin").substr(0, 20000)}; }},
        {"exportedprofiles", "in.lis", readExportedProfiles,
         [] {
             // text() returns a function, and the brackets at the end call it right away to get
             // the seeds.
             return text(
                 "PROFILE DATABASE EXPORT VERSION = 3\n\nPROFILE_NAME = \"WB 1\";\n{\n    TYPE = 1; SUB_TYPE = 1002; COORDINATE = 0.000;\n"
                 "    {\n        \"HEIGHT\"  5.0E+002\n    }\n}\n\nCROSS_SECTION_NAME = \"T\";\n{\n    POINT_NUMBER = 1;\n    {\n"
                 "        POINT_X = 0.00; POINT_Y = 0.00;\n    }\n};\n\nPROPERTY_NAME = \"COLOUR\";\n{\n    PROFILE_TYPE = -1;\n"
                 "    SYMBOL = \"c\";\n    QUANTITY_TYPE = -1;\n    ORDER_NUMBER = 5;\n};\n")();
         }},
        {"sections", "in.clb",
         [](const std::string& path, std::string_view) {
             // A runtime_error is how this reader refuses a file, so it is no finding. An
             // exception of another kind is let through and ends the run as a crash.
             try {
                 model::catalogs::CreateClbReader()->Read(path);
             } catch (const std::runtime_error&) {
             }
         },
         [] { return shipped("", ".clb"); }},
        catalog("materials", "matdb.bin", catalogs::LoadMaterials),
        catalog("bolts", "screwdb.db", catalogs::LoadScrews),
        catalog("boltassemblies", "assdb.db", catalogs::LoadAssemblies),
        catalog("rebars", "rebar_database.inp", catalogs::LoadRebars),
        catalog("meshes", "mesh_database.inp", catalogs::LoadMeshes),
        {"ifc", "in.ifc", reference, text(ifcHouse)},
        {"dxf", "in.dxf", reference, text(dxfDrawing)},
        {"cad", "in.dxf", readCad, text(dxfDrawing), true},
        {"step", "in.stp", reference, text(stepBlock())},
        {"iges", "in.igs", reference, text(igesLine())},
        importer("sdnf", 1000008, "0", exported(1000007, {{"type", "4"}, {"sdnf_version_number", "1"}, {"include_cuts", "1"}})),
        importer("parttext", 1000008, "1", exported(1000007, {{"type", "3"}})),
        importer("hli", 1000008, "2", exported(1000007, {{"type", "1"}, {"units", "1"}})),
        importer("columndata", 1000008, "3",
                 text("METERS IN USE\nCOLUMN DATA\n1 1 x VC-HEA200 x 0 y x 0 x E 1 N 2 U 0 x E 1 N 2 U 3\n-\nBEAM DATA\n"
                      "2 1 x VG-L100*100*10 x 0 y x 0 x E 1 N 2 U 3 x W 4 S 0 U 3\n-\n")),
        importer("xml", 1000008, "5", exported(1000007, {{"type", "7"}})),
        importer("dstv", 1000005, "0", exported(1000004, {{"type", "0"}, {"version", "4"}, {"element_reference", "1"}})),
        importer(
            "sacs", 1000005, "1",
            text("OPTIONS      MN\nSECT\nSECT GIRDER    WF                                   30.  2.0   60.  1.2\nGRUP\n"
                 "GRUP GIR GIRDER                         35.5                                2.0\nJOINT\nJOINT 101     0.0    0.0    0.0\n"
                 "JOINT 0A1    10.0    0.0    0.0    0.0    0.0   50.0\nMEMBER\nMEMBER  101 A1  GIR\n"
                 "MEMBER OFFSETS                     10.0  0.0   0.0   10.0  0.0   0.0\nEND\n")),
        importer("initialize", 1000005, "2",
                 text("* Release 1\nSTART INITIALIZE\n  1  2    1 1\n\n\n\nM\nSTART JOINT\n        0.0        0.0        0.0\n"
                      "        0.0        0.0        3.0\nSTART MEMBER\n  2  1 1 1 3        0.3\nSTART PROPERTY\n" +
                      std::string(108, ' ') + "200 HEA\nSTART MATERIAL\n" + std::string(36, ' ') + "    355.0\n")),
        importer("monorail", 1000005, "3",
                 text("ELEMENTE;\n1 a S235JR b 1 2 3 1 0 0 M x 0 0\n2 a S235JR b 2 3 1 1 0 0 V x 20 10\nKNOTEN;\nK1 0 0 0\nK2 0 0 3000\n"
                      "K3 4000 0 3000\nQUERSCHNITTE;\n1 UPN200 U200 x y\nENDE;\n")),
        importer("staad", 1000005, "4", exported(1000004, {{"type", "2"}, {"proftable", "2"}})),
        importer(
            "stan3d", 1000005, "5",
            text("TITLE\nNODE\n 1,0,0,0,\n2,0,0,3,\n\n3,5,0,3,\nSECT\nC1,x,3,7,0,0,0,0,,,,,,,,,,,\"HEA200\"\nMEMBER\n1,1,2,,,,,,,C1,,0,0,\n"
                 "3,2,3,,,,,,,C1,,5,0,0,1000,\nTRUSS\n5,1,3,C1,\nSTOP\n")),
        importer("bus", 1000005, "6",
                 text("BLD/2,1,2\nBLX/600*2\nBLY/500\nBLZ/350,300\nBNX/X1,X2,X3\nBLR/X3,3,3,1,2,5\nSSG/3,400,200,8,13\nSSC/1,5,318.5,6\n"
                      "SBW/7,2,,,2,10,100\nCSG/4,200,300,300,8,12,150\nBMS/,2,3,1\nPG1/2,3,1,2,3\nC/3\nPG2/2,X1,1,9\nPC1/1,1,1,1,1\n"
                      "FSA/X1,1,2,1,,30\nPW2/1,X1,1,7\nPCG/2,2,1,1,X1,4,0,0\n")),
        importer(
            "analysis", 1000005, "ifc",
            text(
                "ISO-10303-21;\nHEADER; FILE_DESCRIPTION((''),'2;1'); FILE_NAME('','',(''),(''),'','',''); FILE_SCHEMA(('IFC4')); ENDSEC;\n"
                "DATA;\n#1=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);\n#5=IFCCARTESIANPOINT((0.,0.,0.)); "
                "#6=IFCCARTESIANPOINT((0.,0.,3000.));\n"
                "#8=IFCVERTEXPOINT(#5); #9=IFCVERTEXPOINT(#6); "
                "#11=IFCEDGE(#8,#9);\n#13=IFCTOPOLOGYREPRESENTATION($,'Reference','Edge',(#11));\n"
                "#15=IFCPRODUCTDEFINITIONSHAPE($,$,(#13)); #17=IFCDIRECTION((0.,1.,0.));\n"
                "#20=IFCSTRUCTURALCURVEMEMBER('0a',$,'C1',$,$,$,#15,.RIGID_JOINED_MEMBER.,#17);\nENDSEC;\nEND-ISO-10303-21;\n")),
    };
}

// The fuzzer calls give with bytes and a size only, so what main has chosen is kept here. The
// pointer leads into the table in main, which lives until the process ends.
const Reader_s* reader = nullptr;
std::string input;

// What bytes that change one by one rarely come to: other numbers of the file in the place of one, so that records refer to each other in
// circles; numbers at the edge of their type; a piece again and again; brackets in brackets.
std::string changed(std::string text, std::minstd_rand& random) {
    // An empty text has a size of 0, and a remainder by 0 is undefined, so that case gives 0.
    const auto below = [&](size_t count) { return count ? random() % count : 0; };
    // Finds the first run of digits at or after a place. In "a12b" place 0 gives (1, 2). Place 3
    // has no digits behind it and gives (4, 0), the end of the text, so a replacement there is
    // appended.
    const auto numberBehind = [&](size_t at) {
        constexpr std::string_view digits = "0123456789";
        const size_t begin = std::min(text.find_first_of(digits, at), text.size());
        return std::pair(begin, std::min(text.find_first_not_of(digits, begin), text.size()) - begin);
    };
    constexpr const char* edges[] = {"0", "-1", "1e308", "1e-300", "2147483647", "-2147483648", "100000000", "1000000", "65536", "nan"};
    const auto [at, length] = numberBehind(below(text.size()));
    // Cases 3 and 4 both go to the default, so exchanging numbers is twice as likely as each of
    // the others.
    switch (below(5)) {
        case 0: return text.replace(at, length, edges[below(std::size(edges))]);
        case 1: {
            const size_t begin = below(text.size());
            // A piece of at most 60 bytes is put in 1 to 200 times in front of itself, so the text
            // grows by up to 12000 bytes before the caller cuts it.
            const std::string piece = text.substr(begin, 1 + below(60));
            for (size_t times = 1 + below(200); times > 0; --times) text.insert(begin, piece);
            return text;
        }
        case 2: {
            const size_t begin = below(text.size()), depth = 1 + below(5000);
            const char* const brackets = std::array{"[]", "{}", "()"}[below(3)];
            // As many closing brackets as opening ones, up to 5000 of each, so a parser that calls
            // itself for each level gets deep before it meets an error.
            return text.insert(begin, std::string(depth, brackets[0]) + std::string(depth, brackets[1]));
        }
        default: {
            // In "id 7 ref 12" the 12 may become 7, and the record then refers to itself. Copying
            // a number of the same file hits an existing identifier far more often than changing
            // digits would.
            const auto [other, otherLength] = numberBehind(below(text.size()));
            return text.replace(at, length, text.substr(other, otherLength));
        }
    }
}

// Called by the fuzzer for each input: writes the file, lets the chosen reader have it, and tidies
// the model up if the reader fills it. A fault shows as a crash or an abort, not in the result.
int give(const uint8_t* bytes, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(bytes), size);
    // The stream is a temporary that closes at the end of the statement, so the bytes are on disk
    // before the reader opens the file.
    std::ofstream(input, std::ios::binary) << text;
    reader->read(input, text);
    if (reader->fillsModel) {  // what was made of the file can be saved and shown
        for (const int database : {model::store::DB_MODEL, model::store::DB_LIBRARY}) {
            const model::store::Store_c& store = model::store::Db(database);
            // Each record that the input left behind must be one that can be saved and read again.
            // There are no unknown parts to pass, hence the null.
            for (const int id : store.Ids()) checkRecord(*store.Find(id)->record, nullptr);
        }
        Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        // Five parts at most, since computing the mass of many would slow down each input.
        parts.resize(std::min<size_t>(parts.size(), 5));
        for (const int id : parts) models().GetMass(id);
        // What was computed for the parts is dropped along with them, so that parts of the next
        // input, which may have the same identifiers, do not meet old solids.
        solids::GetQueryInterface()->DropSolids();
        model::store::Db().Clear();
    }
    // Zero tells the fuzzer that the input may be kept if it reached something new.
    return 0;
}

}  // namespace

// The fuzzer calls this instead of its own mutator. About half of the calls are passed on to that
// one, the rest go to changed(). All chance comes from the given seed, so a run can be repeated.
extern "C" [[gnu::visibility("default")]] size_t LLVMFuzzerCustomMutator(uint8_t* bytes, size_t size, size_t most, unsigned seed) {
    std::minstd_rand random(seed);
    if (random() % 2) return LLVMFuzzerMutate(bytes, size, most);
    // The buffer holds no more than most bytes, and changed() may make the text much longer, so it
    // is cut before it is copied back.
    const std::string text = changed({reinterpret_cast<const char*>(bytes), size}, random).substr(0, most);
    std::ranges::copy(text, bytes);
    return text.size();
}

int main(int argc, char** argv) {
    // Has to outlive the whole run, since reader points into it.
    const std::vector<Reader_s> all = readers();
    for (const Reader_s& each : all)
        if (argc < 2)
            std::puts(each.name);
        else if (each.name == std::string_view(argv[1]))
            reader = &each;
    // The bare list ends with 0; an unknown reader or a missing folder ends with 2.
    if (!reader || argc < 3) return argc < 2 ? 0 : 2;

    const TemporaryFolder settings;
    // Set before System is made, so that the program finds the variable when it starts.
    setenv("QZT_REGISTRY_FILE", reader->name == std::string_view("registry") ? (settings / "of the user/settings").c_str() : "", 1);
    testing::InitGoogleTest();
    System system;
    system.NewModel();
    // path() refers to the model's folder, so this comes after NewModel. Some names have a folder
    // in them, which is made in the next line.
    input = path(reader->file);
    fs::create_directories(fs::path(input).parent_path());
    const fs::path folder = argv[2];  // or a file, which is then read once
    // create_directories returns true only if it made the folder. Seeds are thus written into a
    // new or an empty folder, and inputs collected by earlier runs are left alone.
    if (!fs::is_regular_file(folder) && (fs::create_directories(folder) || fs::is_empty(folder))) {
        int number = 0;
        for (const std::string& seed : reader->seeds()) writeFile(folder / ("seed" + std::to_string(++number)), seed);
    }
    if (!std::freopen("/dev/null", "w", stdout)) return 1;                                      // what the readers log is no matter
    for (const int fault : {SIGSEGV, SIGILL, SIGFPE, SIGABRT, SIGBUS}) signal(fault, SIG_DFL);  // the fuzzer's own handlers keep the input
    // The counters have to be known to the fuzzer before the driver starts, or it would see no
    // difference between inputs.
    __sanitizer_cov_8bit_counters_init(edges, std::end(edges));
    --argc;
    // The fuzzer must not see the name of the reader. "fuzz_readers store folder -runs=1" becomes
    // "fuzz_readers folder -runs=1", and the count goes from 4 to 3.
    argv[1] = argv[0];
    ++argv;
    const int result = LLVMFuzzerRunDriver(&argc, &argv, give);
    std::fflush(nullptr);
    // _exit runs no destructors and flushes nothing, hence the fflush before it. The program is
    // not shut down after all it has been fed.
    _exit(result);
}
