/*
 * Passes profiles, materials, bolt assemblies and reinforcing bars between the users of a shared
 * model, through the Environment folder of a packet. A catalog entry is known by a key such as
 * "profile OWN" and a hash of its content; entries.txt in the model folder keeps the hashes that
 * the others are taken to know, and what differs from it goes out. For writing out,
 * shrWriteChangedCatalogs exports those entries and prepares a new list, which shrCommitCatalogs
 * settles once the outcome of sending is known. For reading in, shrCatalogReadIn_c first sets this
 * user's unsent changes aside, then imports, and its Keep puts them back, saves the catalogs and
 * updates the list.
 */
#include "sharing/sharing_catalogs.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <set>
#include <utility>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "catalogs/materials/material_files.h"
#include "catalogs/materials/material_saving.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "corpa/model/packets.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fundora/common.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "indexa/bolts.h"
#include "indexa/files.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"
#include "sharing/sharing_log.h"

namespace {

struct MessageFeedback : common::MessageFeedback_i {
    // The text goes in as an argument and not as the format, since a percent sign in it would
    // otherwise be read as a conversion.
    void Message(const std::string& text) override { logger::LogPrintToFileInModelFolder(shrLogFile, "%s\n", text.c_str()); }
};

std::string rebarFile() { return applJoinPath(db_get_project_directory_name(), "rebar_database.inp"); }

// Writers and readers both build their paths here, so the layout holds on both sides: folders
// Profiles, Materials and Rebars, and the file bolts.bass. The folders from ownFolder have the
// same layout, which lets PrepareProfiles and ReadOthers read them like a packet.
std::string environmentOf(const std::string& packet, const char* item = "") {
    return applJoinPath(applJoinPath(packet, "Environment"), item);
}

// --- Into the model

bool saveProfiles() {
    catalogs::ProfileManager_i* catalog = profiles();
    const bool isSaved = qzAssert(catalog, "pProfileManager") && diaCatalogFileActionForKind4(catalog, 4);
    if (!isSaved) logger::LogPrintToFileInModelFolder(shrLogFile, "Profile database save failed.\n");
    return isSaved;
}

bool saveMaterials() {
    mdbMaterialManager_i* catalog = materials();
    if (!qzAssert(catalog, "pMaterialManager")) return false;
    const std::string path = diaMaterialCatalogPath();
    // 0 is success. 1 and 2 have their own lines in the log; another value still counts as a
    // failure, but reaches only diaReportMaterialSaveError.
    const int result = catalog->SaveDatabase(path);
    if (result == 2) logger::LogPrintToFileInModelFolder(shrLogFile, "Material database save failed.\n");
    if (result == 1)
        logger::LogPrintToFileInModelFolder(shrLogFile, "Temporary material database rename failed.\nFile \"%s\" read only?\n",
                                            path.c_str());
    diaReportMaterialSaveError(result);
    return result == 0;
}

bool saveRebars() {
    try {
        model::catalogs::WriteRebarDatabaseToFile(rebarFile());
        return true;
    } catch (const std::exception& failure) {
        logPrintf(1, "ERROR: CopyRebarsDefinitionsToModelFolder failed: %s\n", failure.what());
        return qzAssert(false, "CopyRebarsDefinitionsToModelFolder failed");
    }
}

bool saveBolts() {  // beside the model: the firm's catalog is not the model's to change
    constexpr int intoModel = 2;
    catalogs::BoltCatalog_i& bolts = *catalogs::BoltCatalog_i::Get();
    MessageFeedback feedback;
    return bolts.SaveDatabase("QZ_PROFDB", "assdb.db", catalogs::AssemblyTable, intoModel, feedback) &&
           bolts.SaveDatabase("QZ_PROFDB", "screwdb.db", catalogs::ScrewTable, intoModel, feedback);
}

// --- Into a packet

enum Written_e { Done, Unknown, NotWritable };

// The catalog is asked for each name first, and only assemblies that it has are exported, together
// in one file. A name that it lacks is passed over and is not a failure.
int writeBolts(const std::string& packet, const model::CatalogNames_s& names) {
    std::vector<std::string> known;
    for (const std::string& name : names.boltAssemblies)
        if (catalogs::Assembly_s row; catalogs::BoltCatalog_i::Get()->GetAssembly(row, name, false) == 1) known.push_back(name);
    // With nothing to write there must be no file either: ReadOthers takes the presence of
    // bolts.bass as a sign that bolts have come, and Keep would then save the bolt catalog for
    // nothing.
    if (known.empty()) return Done;
    tool_mkdir(environmentOf(packet));
    try {
        catalogs::BoltCatalog_i::Get()->ExportAssemblies(known, environmentOf(packet, "bolts.bass"), true);
        return Done;
    } catch (const model::catalogs::bad_file& file) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "Failed to write to %s\n", file.what());
        return NotWritable;
    }
}

// The text is first turned into the catalog's own name for the material, then that name is
// checked. Use the name only after a true result.
bool findInCatalog(const std::string& text, std::string& material) {  // those of the other units are known to everybody
    return materials()->FindMaterialName(text, material) && materials()->MaterialExists(material);
}

int writeMaterials(const std::string& packet, const model::CatalogNames_s& names) {
    const std::string folder = environmentOf(packet, "Materials");
    tool_mkdir(folder);
    mdbMaterialManager_i* catalog = materials();
    if (!catalog) return Unknown;
    for (const std::string& text : names.materials) {
        std::string name;
        if (!findInCatalog(text, name)) continue;  // the catalog never had it
        const std::string file = applJoinPath(folder, dpmProfileExport_c::GetExportFileName(name));
        // Two texts may lead to the same catalog name, so a file that already stands is not
        // written again. The first one that fails ends the writing, and the files before it stay
        // in the folder.
        if (!tool_exist_file(file) && !diaMaterialExport_c(catalog).ExportItem(file, name)) return NotWritable;
    }
    return Done;
}

int writeProfiles(const std::string& packet, const model::CatalogNames_s& names) {
    const std::string folder = environmentOf(packet, "Profiles");
    tool_mkdir(folder);
    catalogs::ProfileManager_i* catalog = profiles();
    if (!catalog) return Unknown;
    // A set, because several profile texts can come down to one own profile, which is then
    // exported once. Texts for which OwnProfileOf gives nothing are left out.
    std::set<std::string> kept;
    for (const std::string& text : names.profiles)
        if (const std::string name = model::catalogs::OwnProfileOf(text); !name.empty()) kept.insert(name);
    const dpmProfileExport_c exporter(catalog);
    const auto isWritten = [&](const std::string& name) {
        return exporter.ExportProfile(applJoinPath(folder, dpmProfileExport_c::GetExportFileName(name)), name);
    };
    return std::ranges::all_of(kept, isWritten) ? Done : NotWritable;
}

int writeRebars(const std::string& packet, const model::CatalogNames_s& names) {
    const std::string folder = environmentOf(packet, "Rebars");
    tool_mkdir(folder);
    if (!tool_exist_directory(folder)) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "WriteRebarsDefinitions failed: cannot create directory\n");
        return NotWritable;
    }
    // The try stands inside the loop, so that a bar that is not found costs only itself and the
    // next one is still written. Its handler has to stay ahead of the general one, which ends the
    // writing.
    for (const auto& [size, grade] : names.bars) try {
            model::catalogs::WriteRebarDefinitionToFolder(size, grade, folder);
        } catch (const model::catalogs::not_found&) {  // a bar of a size that no catalog has is no reason to stop sharing
        } catch (const std::exception& failure) {
            logger::LogPrintToFileInModelFolder(shrLogFile, "WriteRebarsDefinitions failed: %s\n", failure.what());
            return NotWritable;
        }
    return Done;
}

// The writers run in this order and the first result other than Done is returned at once, so after
// a failure the folder may hold some kinds and lack the rest.
int writeAll(const std::string& packet, const model::CatalogNames_s& names) {
    for (const auto write : {writeBolts, writeMaterials, writeProfiles, writeRebars})
        if (const int result = write(packet, names); result != Done) return result;
    return Done;
}

// --- Entries of the catalogs, as the others know them

using Entries_t = std::map<std::string, shrCatalogEntry_s>;

// A 64-bit FNV-1a hash, as decimal digits. The values are kept in entries.txt and compared in
// later sessions, so with another way of hashing the entries listed there would look changed and
// be sent again.
std::string stateOf(const std::string& content) {
    uint64_t sum = 14695981039346656037u;
    // Without the cast, a byte from 0x80 up would be widened with its sign where char is signed:
    // 0xE4 is then -28, and the xor would flip the upper 56 bits as well. The same content must
    // give the same state everywhere.
    for (const char c : content) sum = (sum ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return std::to_string(sum);
}

// Turns names into entries with their present state. Each entry also carries a set of names with
// just itself in it, so that it can be handed alone to writeAll or to this function again.
Entries_t entriesOf(const model::CatalogNames_s& used) {
    Entries_t entries;
    const auto add = [&](const std::string& kind, const std::string& name, const std::string& content, model::CatalogNames_s names) {
        // A name without content gets no entry and so counts as absent. The kind must stay free of
        // spaces, because nameOf cuts the key at the first one; the name may have them: size 12
        // and grade B500 make "bar 12 B500".
        if (!content.empty()) entries[kind + ' ' + name] = {name, stateOf(content), std::move(names)};
    };
    for (const std::string& text : used.profiles)
        if (const std::string name = model::catalogs::OwnProfileOf(text); !name.empty() && !entries.contains("profile " + name))
            add("profile", name, model::catalogs::ContentOfProfile(name), {{name}, {}, {}, {}});
    for (const std::string& text : used.materials)
        if (std::string name; findInCatalog(text, name) && !entries.contains("material " + name))
            add("material", name, diaMaterialExport_c(materials()).TextOf({name}), {{}, {name}, {}, {}});
    for (const std::string& name : used.boltAssemblies) add("bolts", name, model::catalogs::ContentOfBolts(name), {{}, {}, {name}, {}});
    for (const auto& [size, grade] : used.bars)
        add("bar", size + ' ' + grade, model::catalogs::ContentOfRebar(size, grade), {{}, {}, {}, {{size, grade}}});
    return entries;
}
Entries_t entriesInUse() { return entriesOf(model::CatalogNamesInUse()); }
// The content of the listed entries is fetched and hashed anew at each call, so keep the result
// when it is needed more than once.
Entries_t allEntries() {
    model::CatalogNames_s names;
    for (const int kind : {0, 1, 2})
        for (const auto& [name, isParametric] : profiles()->ListProfiles(kind)) names.profiles.insert(name);
    for (const auto& material : materials()->GetMaterialItems()) names.materials.insert(material->GetName());
    for (const std::string& name : catalogs::BoltCatalog_i::Get()->GetStandards(2)) names.boltAssemblies.insert(name);
    // There may be no rebar catalog; the other kinds are then listed without bars.
    if (catalogs::RebarCatalog_i* bars = catalogs::GetRebarCatalog())
        for (const catalogs::Rebar_s& bar : bars->All()) names.bars.emplace(bar.size, bar.grade);
    return entriesOf(names);
}

// A new object at each call, so what Prepare leaves for a later Commit cannot rest in the members
// of the object.
shrKnownList_c knownList() { return {db_get_project_directory_name(), "entries.txt"}; }

// Also of entries that nobody uses: whoever begins to has not changed them. Without a list the others know all but what this user's
// changes name.
shrStates_t knownStates() {
    if (knownList().Exists()) return knownList().Read();
    shrStates_t known;
    for (const auto& [key, entry] : allEntries()) known[key] = entry.state;
    // What is struck here counts as changed: with A and B in the catalogs and B named by this
    // user's changes, the list holds A alone, and B goes out.
    for (const auto& [key, entry] : entriesOf(model::CatalogNamesOfChanges())) known.erase(key);
    return known;
}

// Keeps the entries that the list lacks or has with another state. It goes through the entries and
// not through the list, so one that has left the catalogs is not reported.
Entries_t changedEntries(Entries_t entries, const shrStates_t& known) {
    std::erase_if(entries, [&known](const auto& entry) {
        const auto found = known.find(entry.first);
        return found != known.end() && found->second == entry.second.state;
    });
    return entries;
}

}  // namespace

bool shrHaveCatalogsChanged() { return !changedEntries(allEntries(), knownStates()).empty(); }

void shrRememberCatalogs() {
    shrStates_t states;
    // An entry left out here is missing from the list, and so counts as changed at the next
    // comparison. The test is by name without the kind, so entries of two kinds with one name are
    // left out together.
    for (const auto& [key, entry] : allEntries())
        if (!catalogs::LaterEntries().contains(entry.name)) states[key] = entry.state;
    knownList().Keep(states);
}

// Second half of what shrWriteChangedCatalogs begins with Prepare: call it after the attempt to
// send, with its outcome.
void shrCommitCatalogs(bool isSent) { knownList().Commit(isSent); }

// Strikes what the packet holds from the list of known entries, so that it counts as changed again
// and goes into the next packet.
void shrTakeBackCatalogs(const std::string& packetFolder) {
    std::string bars;
    const std::string ofBars = environmentOf(packetFolder, "Rebars");
    for (const std::string& file : tool_get_files_from_dir(ofBars)) bars += tools::LoadFile(applJoinPath(ofBars, file)).value_or("");
    const std::string bolts = tools::LoadFile(environmentOf(packetFolder, "bolts.bass")).value_or("");
    const auto isFileOf = [&](const char* kind, const std::string& name) {
        return tool_exist_file(applJoinPath(environmentOf(packetFolder, kind), dpmProfileExport_c::GetExportFileName(name)));
    };
    const auto isInPacket = [&](const shrCatalogEntry_s& entry) {
        const model::CatalogNames_s& names = entry.names;
        if (!names.profiles.empty()) return isFileOf("Profiles", entry.name);
        if (!names.materials.empty()) return isFileOf("Materials", entry.name);
        // Bolts and bars are looked for as text within the files, bars by their grade alone. The
        // match is therefore wide: a packet with 12 B500 also strikes 16 B500, which is then sent
        // once more.
        if (!names.boltAssemblies.empty()) return bolts.find(entry.name) != std::string::npos;
        return std::ranges::any_of(names.bars, [&](const auto& bar) { return bars.find(bar.second) != std::string::npos; });
    };
    shrStates_t known = knownStates();
    for (const auto& [key, entry] : allEntries())
        if (isInPacket(entry)) known.erase(key);
    knownList().Keep(known);
}

// Stops at the first catalog that cannot be saved, unlike shrCatalogReadIn_c::Keep, which goes on
// to the others.
bool shrSaveCatalogsIntoModel() { return saveProfiles() && saveMaterials() && saveRebars() && saveBolts(); }

int shrWriteChangedCatalogs(const std::string& packetFolder) {
    if (model::StateOfModel().before.empty()) return Unknown;
    shrStates_t known = knownStates();
    model::CatalogNames_s names;
    for (auto& [key, entry] : changedEntries(allEntries(), known)) {
        known[key] = entry.state;
        // merge moves the names out of the entry, which is possible because the loop runs over a
        // map of its own that is dropped afterwards.
        names.profiles.merge(entry.names.profiles);
        names.materials.merge(entry.names.materials);
        names.boltAssemblies.merge(entry.names.boltAssemblies);
        names.bars.merge(entry.names.bars);
    }
    const int result = writeAll(packetFolder, names);
    // Until here the new states are only in a local copy, so a failed export leaves the stored
    // list as it was. If the list cannot be prepared, the whole step counts as not writable.
    return result == Done && !knownList().Prepare(known) ? NotWritable : result;
}

// --- Out of a packet

namespace {

// The key is hashed into the folder's name because it may hold characters that a path does not
// allow. One folder for each entry lets TakeBackOwn bring back a single one and leave the others
// alone.
std::string ownFolder(const std::string& entry = {}) {
    const std::string all = applJoinPath(db_get_project_directory_name(), "ModelSharing/Own");
    return entry.empty() ? all : applJoinPath(all, stateOf(entry));
}

// ---- What users read of an entry

std::string nameOf(const std::string& key) {  // "Profile OWN"
    const std::string kind = key.substr(0, key.find(' '));
    const char* const label = kind == "profile"    ? "albl_Profile"
                              : kind == "material" ? "albl_Material"
                              : kind == "bolts"    ? "albl_Bolt_standard"
                                                   : "albl_Reinforcement";
    // The rest of the key still begins with its space, which parts label and name: from "profile
    // OWN" the first 7 characters go, and " OWN" follows the label.
    return diaGetLabelText(label) + key.substr(kind.size());
}

// Between the profile as the model was saved with it, and as it is now: a line for each size.
enum Order_e { oursFirst, theirsFirst };
std::string changesOf(const shrCatalogEntry_s& entry, Order_e order) {
    std::string lines;
    const std::string saved = applJoinPath(db_get_project_directory_name(), "profdb.bin");
    for (const catalogs::OtherSize_s& size : catalogs::SizesThatDiffer(saved, entry.names.profiles)) {
        // "there" is the size in the saved file, "here" the one in the open catalog. Saved with
        // 200 and now at 220, oursFirst gives 200 -> 220, what the read-in has done; theirsFirst
        // gives 220 -> 200, what taking back the own profile will do.
        const auto [from, to] = order == oursFirst ? std::pair(size.there, size.here) : std::pair(size.here, size.there);
        const auto lengthText = [](double mm) { return conversion::auto_create_value_text(1, mm, 2, 0); };
        if (!size.symbol.empty()) lines += "\n    " + size.symbol + ": " + lengthText(from) + " -> " + lengthText(to);
    }
    return lines;
}

// Names the parts that use the entry's profile, by position or else by part name, each mark once.
// Entries of other kinds have no profile names, so no part fits and the text is empty.
std::string partsWith(const shrCatalogEntry_s& entry) {
    std::set<std::string> marks;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        model::Position_s position;
        if (models().ReadObjectRecord(id, DB_PART, part) && entry.names.profiles.contains(model::catalogs::OwnProfileOf(part.profile)))
            marks.insert(models().GetPosition(id, position) ? position.text : part.name);
    }
    marks.erase("");
    if (marks.empty()) return {};
    return "\n    " + std::string(diaGetLabelText("albl_Parts")) + ": " + msgShortList({marks.begin(), marks.end()});
}

}  // namespace

std::vector<std::string> shrTakeMissingEntries(const std::string& folder, const catalogs::EntryNames_s& used) {
    const auto [takenProfiles, takenMaterials, takenBolts] = catalogs::TakeMissingEntries(folder, used);
    if (!takenProfiles.empty()) saveProfiles();
    if (!takenMaterials.empty()) saveMaterials();
    if (!takenBolts.empty()) saveBolts();
    std::vector<std::string> taken;
    // The prefixes must be spelled like the kinds in entriesOf, with the space at the end, for
    // nameOf to find the label.
    for (const auto& [kind, names] : {std::pair("profile ", &takenProfiles), {"material ", &takenMaterials}, {"bolts ", &takenBolts}})
        for (const std::string& name : *names) taken.push_back(nameOf(kind + name));
    if (!taken.empty()) models().DropSolids();  // parts here may have had these names already
    return taken;
}

shrCatalogReadIn_c::shrCatalogReadIn_c(const std::string& packetFolder) : folder(packetFolder) {
    if (!qzAssert(profiles() && materials(), "pProfileManager && pMaterialManager")) return;
    if (!profiles()->MayImport()) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "The profile catalog is being edited.\n");
        return;
    }
    if (!profiles()->StoreCatalogState()) return;
    isOpen = materials()->BeginMaterialEditing();
    if (!isOpen) {
        // Either both catalogs are held or neither: the profile state stored just before must not
        // stay behind when the materials cannot be edited.
        profiles()->ReleaseCatalogState();
        return;
    }
    // These must be taken before the first import: Keep compares with "before" to find what has
    // come.
    before = allEntries();
    known = knownStates();
    // Own changes are told by comparison with the stored list; without one, nothing is set aside.
    if (knownList().Exists()) own = changedEntries(before, known);
    // Written to files now, because an import may replace these entries in the catalogs and
    // TakeBackOwn reads them from here.
    for (const auto& [key, entry] : own) writeAll(ownFolder(key), entry.names);
}

shrCatalogReadIn_c::~shrCatalogReadIn_c() {
    // Done even if the catalogs were never opened. The folder of an entry has the same name each
    // time, and writeMaterials skips files that exist, so leftovers would stand in for newer
    // content at the next read-in.
    tool_rmdir(ownFolder(), true);
    // Keep clears isOpen, so what follows is only for a read-in that was not kept.
    if (!isOpen) return;
    profiles()->ReleaseCatalogState();
    materials()->RestoreMaterialEditing();
}

std::function<bool()> shrCatalogReadIn_c::PrepareProfiles() { return PrepareProfiles(folder); }
bool shrCatalogReadIn_c::ReadOthers() { return ReadOthers(folder); }

// Loads the files now and leaves the import itself to the returned function. An empty function
// means that the catalogs are not open or the folder could not be read; test for it, since calling
// it would throw.
std::function<bool()> shrCatalogReadIn_c::PrepareProfiles(const std::string& from) const {
    if (!isOpen) return {};
    const auto importer = std::make_shared<dpmProfileImport_c>(profiles());
    if (!importer->ImportDirectory(environmentOf(from, "Profiles"))) return {};
    importer->SetMode(diaImportReplace);
    importer->FollowOthers();
    // The importer is shared with the function because it has to outlive this method, and
    // std::function needs something that can be copied.
    return [importer] { return importer->Import(importer->GetSelections()); };
}

bool shrCatalogReadIn_c::ReadOthers(const std::string& from) {
    const std::string ofMaterials = environmentOf(from, "Materials"), ofBolts = environmentOf(from, "bolts.bass");
    // A packet without material files is no failure; the import is tried only if there are some.
    if (!tool_get_files_from_dir(ofMaterials, "*.lis").empty() &&
        !std::make_shared<diaMaterialImport_c>(materials())->ImportFolder(ofMaterials))
        return false;
    try {
        if (tool_exist_file(ofBolts)) {
            catalogs::BoltCatalog_i::Get()->ImportAssemblies(ofBolts);
            // Set after the import, so that one that throws does not set it.
            areBoltsChanged = true;
        }
    } catch (const model::catalogs::bad_file& file) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "Loading bolt assemblies from %s failed: IO error.\n", file.what());
        return false;
    } catch (const model::catalogs::file_format_error&) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "Loading bolt assemblies from %s failed: file format is invalid.\n",
                                            ofBolts.c_str());
        return false;
    }
    try {
        bool isAnyChanged = false;
        model::catalogs::AppendRebarDefinitionsFromFolder(environmentOf(from, "Rebars"), isAnyChanged);
        // Added to the flag and not assigned, because TakeBackOwn calls this again for own
        // entries, and a call that brings no bars must not hide that an earlier one did.
        areBarsChanged |= isAnyChanged;
    } catch (const std::exception& failure) {
        logPrintf(2, "ERROR: LoadRebars failed: %s\n", failure.what());
        return qzAssert(false, "LoadRebars failed");
    }
    return true;
}

// What this user has changed, and others don't know yet, holds.
void shrCatalogReadIn_c::TakeBackOwn() {
    for (const auto& [key, entry] : own) {
        const Entries_t now = entriesOf(entry.names);
        // The import has left this entry as the user had it, so there is nothing to take back.
        if (const auto found = now.find(key); found != now.end() && found->second.state == entry.state) continue;
        // Put together before the import below, which removes the very differences that it tells
        // of.
        const std::string changes = nameOf(key) + changesOf(entry, theirsFirst);
        const std::function<bool()> takeProfiles = PrepareProfiles(ownFolder(key));
        // Reported as kept only if the profiles and then the other kinds were read without
        // failure.
        if (takeProfiles && takeProfiles() && ReadOthers(ownFolder(key))) kept.push_back(changes);
    }
}

bool shrCatalogReadIn_c::Keep() {
    if (!isOpen) return false;
    // Must come while isOpen still holds, as PrepareProfiles gives nothing without it, and before
    // the comparison below: an own entry that is back has its state from "before", so the loop
    // passes over it, "known" keeps the older state, and the entry still goes out with the next
    // packet.
    TakeBackOwn();
    isOpen = false;
    for (const catalogs::OtherSize_s& size : catalogs::SizesChangedUnsaved()) resized.insert(size.profile);
    profiles()->KeepCatalogChanges();
    materials()->EndMaterialEditing();
    const Entries_t now = allEntries(), used = entriesInUse();
    for (const auto& [key, entry] : now) {
        const auto old = before.find(key);
        if (old != before.end() && old->second.state == entry.state) continue;
        known[key] = entry.state;  // it has come
        // The list takes in whatever has come, but users are told only of entries that the model
        // uses.
        if (!used.contains(key)) continue;
        const std::string changes = changesOf(entry, oursFirst);  // also of one that was as in all models
        // An entry that was not here before is reported only if its sizes differ from the saved
        // profiles; one that was here is reported in either case.
        if (old != before.end() || !changes.empty()) changed.push_back(nameOf(key) + changes + partsWith(entry));
    }
    bool isSaved = saveProfiles();
    // With &= the next save runs even after one has failed, so a single bad file does not keep the
    // other catalogs from being saved.
    isSaved &= saveMaterials();
    if (areBoltsChanged) isSaved &= saveBolts();
    if (areBarsChanged) isSaved &= saveRebars();
    // The list comes first in the condition, so that it is stored even when a catalog could not be
    // saved.
    return knownList().Keep(known) && isSaved;
}
