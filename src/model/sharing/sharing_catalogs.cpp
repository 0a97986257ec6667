/*
 * Carries profiles, materials, bolt assemblies and bars between a shared model and its packets. An
 * entry is compared by a hash of what its writer exports: catalogs.txt lists the hashes that the
 * others know, and once it exists, an entry in use that differs from it goes into the next packet.
 * Looking for changes leaves the fresh hashes in the variable written, from which
 * shrCommitCatalogs makes the new list, so writing comes before committing. On the way in,
 * shrCatalogReadIn_c opens the catalogs, reads the packet, and either keeps the result or rolls
 * back in its destructor.
 */
#include "model/sharing/sharing_catalogs.h"

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <set>
#include <sstream>
#include <utility>

#include "base/catalog_library.h"
#include "base/process/appl_path.h"
#include "catalogs/materials/material_files.h"
#include "catalogs/materials/material_saving.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "corpa/model/packets.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "indexa/bolts.h"
#include "indexa/files.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "model/sharing/sharing_log.h"

namespace {

struct MessageFeedback : common::MessageFeedback_i {
    void Message(const std::string& text) override { logger::LogPrintToFileInModelFolder(shrLogFile, "%s\n", text.c_str()); }
};

std::string rebarFile() { return applJoinPath(db_get_project_directory_name(), "rebar_database.inp"); }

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
    // 0 is success, 1 a failed rename of the temporary file, 2 a failed save. Another value logs
    // nothing here but still counts as a failure.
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

int writeBolts(const std::string& packet, const model::CatalogNames_s& names) {
    // Only assemblies that the catalog confirms are exported, all into one file. With none left
    // the function returns before it makes a folder, and ReadOthers takes a missing bolts.bass as
    // nothing to do.
    std::vector<std::string> known;
    for (const std::string& name : names.boltAssemblies)
        if (catalogs::Assembly_s row; catalogs::BoltCatalog_i::Get()->GetAssembly(row, name, false) == 1) known.push_back(name);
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

int writeMaterials(const std::string& packet, const model::CatalogNames_s& names) {
    const std::string folder = environmentOf(packet, "Materials");
    tool_mkdir(folder);
    mdbMaterialManager_i* catalog = materials();
    if (!catalog) return Unknown;
    for (const std::string& text : names.materials) {
        std::string name;
        if (!catalog->FindMaterialName(text, name)) continue;  // the catalog never had it
        const std::string file = applJoinPath(folder, dpmProfileExport_c::GetExportFileName(name));
        // A file that is already there counts as written, so two texts that resolve to one catalog
        // name are exported once. For this reason stateOf empties its folder first: an old file
        // would stay and its old content be hashed.
        if (!tool_exist_file(file) && !diaMaterialExport_c(catalog).ExportItem(file, name)) return NotWritable;
    }
    return Done;
}

int writeProfiles(const std::string& packet, const model::CatalogNames_s& names) {
    const std::string folder = environmentOf(packet, "Profiles");
    tool_mkdir(folder);
    catalogs::ProfileManager_i* catalog = profiles();
    if (!catalog) return Unknown;
    // Holds the catalog's own names, so two names that lead to the same profile give one file.
    std::set<std::string> kept;
    for (const std::string& name : names.profiles)
        if (const auto profile = catalog->GetProfileByName(name); profile && profile->BelongsInPacket() && !profile->GetName().empty())
            kept.insert(profile->GetName());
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
    // The try block is the loop's body: after a bar without a definition the next one follows,
    // while another failure ends the function.
    for (const auto& [size, grade] : names.bars) try {
            model::catalogs::WriteRebarDefinitionToFolder(size, grade, folder);
        } catch (const model::catalogs::not_found&) {  // a bar of a size that no catalog has is no reason to stop sharing
        } catch (const std::exception& failure) {
            logger::LogPrintToFileInModelFolder(shrLogFile, "WriteRebarsDefinitions failed: %s\n", failure.what());
            return NotWritable;
        }
    return Done;
}

// --- Entries that the model uses, as the others know them

using States_t = std::map<std::string, std::string>;  // of their content

// One catalog entry with the writer of its kind. Its names hold just this entry, so write exports
// it alone.
struct Entry_s {
    std::string name;
    int (*write)(const std::string& packet, const model::CatalogNames_s&);
    model::CatalogNames_s names{};
};

// The prefixes keep the kinds apart: a profile and a material both called X become "profile X" and
// "material X". They are part of the keys in catalogs.txt, so with other prefixes the listed
// entries would count as changed.
std::vector<Entry_s> entriesInUse() {
    const model::CatalogNames_s all = model::CatalogNamesInUse();
    std::set<std::string> ofCatalog;
    for (const std::string& name : all.profiles)
        if (const auto profile = profiles()->GetProfileByName(name); profile && profile->BelongsInPacket())
            ofCatalog.insert(profile->GetName());
    std::vector<Entry_s> entries;
    for (const std::string& name : ofCatalog) entries.push_back({"profile " + name, writeProfiles}), entries.back().names.profiles = {name};
    for (const std::string& name : all.materials)
        entries.push_back({"material " + name, writeMaterials}), entries.back().names.materials = {name};
    for (const std::string& name : all.boltAssemblies)
        entries.push_back({"bolts " + name, writeBolts}), entries.back().names.boltAssemblies = {name};
    for (const auto& bar : all.bars)
        entries.push_back({"bar " + bar.first + " " + bar.second, writeRebars}), entries.back().names.bars = {bar};
    return entries;
}

// Exports the entry alone into a scratch folder and hashes the bytes found there, so only what
// reaches the exported file can count as a change. If the writer fails, the start value is the
// state.
std::string stateOf(const Entry_s& entry) {
    namespace fs = std::filesystem;
    const std::string folder = applJoinPath(db_get_project_directory_name(), "ModelSharing/Entry");
    std::error_code error;
    fs::remove_all(folder, error);
    fs::create_directories(folder + "/Environment", error);
    // FNV-1a: xor with the byte, then multiply, wrapping at 64 bits. The cast matters where char
    // is signed: byte 0xE9 would be -23 there and, once widened, flip the upper 56 bits, too.
    uint64_t sum = 14695981039346656037u;
    if (entry.write(folder, entry.names) == Done)
        for (const auto& file : fs::recursive_directory_iterator(folder, error))
            if (file.is_regular_file(error))
                for (const char c : tools::LoadFile(file.path().string()).value_or(""))
                    sum = (sum ^ static_cast<unsigned char>(c)) * 1099511628211u;
    fs::remove_all(folder, error);
    return std::to_string(sum);
}

States_t statesInUse() {
    States_t states;
    for (const Entry_s& entry : entriesInUse()) states[entry.name] = stateOf(entry);
    return states;
}

std::string listOfStates() { return applJoinPath(db_get_project_directory_name(), "ModelSharing/catalogs.txt"); }

States_t knownStates() {  // empty in a model that was shared before there was such a list
    States_t known;
    std::istringstream lines(tools::LoadFile(listOfStates()).value_or(""));
    // A line is the hash, one space and the name. ignore drops that space and getline takes the
    // rest, so "123 bar 12 B500B" gives state 123 for "bar 12 B500B".
    for (std::string state, name; lines >> state && std::getline(lines.ignore(), name);) known[name] = state;
    return known;
}
void keepStates(const States_t& states) {
    std::string lines;
    for (const auto& [name, state] : states) lines += state + " " + name + "\n";
    tool_mkdir(PathDirectoryOf(listOfStates()));
    tools::SaveFile(listOfStates(), lines);
}

// Has the states of all entries in use, not just of changed ones, because the list is replaced as
// a whole. Each run of changedEntries refills it, also the one behind shrHaveCatalogsChanged.
States_t written;  // with the last packet

std::vector<Entry_s> changedEntries() {
    std::vector<Entry_s> entries = entriesInUse();
    written.clear();
    // The captures read the list once, before the first entry is looked at. The predicate tells
    // what to drop and records every entry in written on the way. With state 5 in the list, an
    // entry that now has 5 is dropped; one that has 6 or is not listed stays. Without a list all
    // are dropped, but written is filled, so a commit can make the first list.
    std::erase_if(entries, [known = knownStates(), hasList = tool_exist_file(listOfStates())](const Entry_s& entry) {
        const std::string& state = written[entry.name] = stateOf(entry);
        const auto found = known.find(entry.name);
        return !hasList || (found != known.end() && found->second == state);
    });
    return entries;
}

}  // namespace

bool shrHaveCatalogsChanged() { return !changedEntries().empty(); }
void shrRememberCatalogs() { keepStates(statesInUse()); }
void shrCommitCatalogs(bool isSent) {
    // The states are taken out in either case, so they serve one commit. When sending failed, the
    // list stays and the entries still count as changed. An empty map is not stored: it would wipe
    // the list.
    if (const States_t sent = std::exchange(written, {}); isSent && !sent.empty()) keepStates(sent);
}

bool shrSaveCatalogsIntoModel() { return saveProfiles() && saveMaterials() && saveRebars() && saveBolts(); }

// The numbers of Written_e are the results that the header promises, so their order must stay.
// Without an earlier state of the model there is nothing to compare with, hence Unknown.
int shrWriteChangedCatalogs(const std::string& packetFolder) {
    if (model::StateOfModel().before.empty()) return Unknown;
    model::CatalogNames_s names = model::CatalogNamesOfChanges();
    for (Entry_s& entry : changedEntries()) {
        names.profiles.merge(entry.names.profiles), names.materials.merge(entry.names.materials);
        names.boltAssemblies.merge(entry.names.boltAssemblies), names.bars.merge(entry.names.bars);
    }
    // The first writer that fails ends this with its code; files written before it stay in the
    // folder.
    for (const auto write : {writeBolts, writeMaterials, writeProfiles, writeRebars})
        if (const int result = write(packetFolder, names); result != Done) return result;
    return Done;
}

// --- Out of a packet

shrCatalogReadIn_c::shrCatalogReadIn_c(const std::string& packetFolder) : folder(packetFolder) {
    // isOpen becomes true only when both catalogs are ready. Each return before that leaves it
    // false, so PrepareProfiles answers null, Keep false, and the destructor undoes nothing.
    if (!qzAssert(profiles() && materials(), "pProfileManager && pMaterialManager")) return;
    if (!profiles()->MayImport()) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "The profile catalog is being edited.\n");
        return;
    }
    if (!profiles()->StoreCatalogState()) return;
    // Taken before anything is imported, so that Keep can tell what the packet brought.
    before = statesInUse();
    isOpen = materials()->BeginMaterialEditing();
    // The destructor skips a reader that is not open, so the stored profile state is given up
    // here.
    if (!isOpen) profiles()->ReleaseCatalogState();
}

shrCatalogReadIn_c::~shrCatalogReadIn_c() {
    // Keep clears isOpen, so this undoes only what was not kept. Bolts and bars have no part in
    // it.
    if (!isOpen) return;
    profiles()->ReleaseCatalogState();
    materials()->RestoreMaterialEditing();
}

std::function<bool()> shrCatalogReadIn_c::PrepareProfiles() {
    if (!isOpen) return {};
    // Shared, because the returned function uses the importer after this method has ended and
    // std::function needs a target that can be copied.
    const auto importer = std::make_shared<dpmProfileImport_c>(profiles());
    if (!importer->ImportDirectory(environmentOf(folder, "Profiles"))) return {};
    importer->SetMode(diaImportReplace);
    return [importer] { return importer->Import(importer->GetSelections()); };
}

bool shrCatalogReadIn_c::ReadOthers() {
    const std::string ofMaterials = environmentOf(folder, "Materials"), ofBolts = environmentOf(folder, "bolts.bass");
    if (!tool_get_files_from_dir(ofMaterials, "*.lis").empty() &&
        !std::make_shared<diaMaterialImport_c>(materials())->ImportFolder(ofMaterials))
        return false;
    try {
        // The flag is set after the import, so an exception leaves it as it was.
        if (tool_exist_file(ofBolts)) catalogs::BoltCatalog_i::Get()->ImportAssemblies(ofBolts), areBoltsChanged = true;
    } catch (const model::catalogs::bad_file& file) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "Loading bolt assemblies from %s failed: IO error.\n", file.what());
        return false;
    } catch (const model::catalogs::file_format_error&) {
        logger::LogPrintToFileInModelFolder(shrLogFile, "Loading bolt assemblies from %s failed: file format is invalid.\n",
                                            ofBolts.c_str());
        return false;
    }
    try {
        model::catalogs::AppendRebarDefinitionsFromFolder(environmentOf(folder, "Rebars"), areBarsChanged);
    } catch (const std::exception& failure) {
        logPrintf(2, "ERROR: LoadRebars failed: %s\n", failure.what());
        return qzAssert(false, "LoadRebars failed");
    }
    return true;
}

bool shrCatalogReadIn_c::Keep() {
    if (!std::exchange(isOpen, false)) return false;
    profiles()->KeepCatalogChanges();
    materials()->EndMaterialEditing();
    // With &= the later saves run even if an earlier one failed, unlike the && in
    // shrSaveCatalogsIntoModel.
    bool isSaved = saveProfiles();
    isSaved &= saveMaterials();
    if (areBoltsChanged) isSaved &= saveBolts();
    if (areBarsChanged) isSaved &= saveRebars();
    // Only entries that reading has altered are noted as known. Say the list has 5 for an entry
    // that was changed here to 7: if it is 7 before and after reading, 5 stays and the entry still
    // counts as changed; if the packet turns it into 9, the list gets 9.
    States_t known = knownStates();
    for (const auto& [name, state] : statesInUse())
        if (const auto old = before.find(name); old == before.end() || old->second != state) known[name] = state;  // it has come
    keepStates(known);
    return isSaved;
}
