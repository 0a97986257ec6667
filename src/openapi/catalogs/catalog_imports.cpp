/*
 * Takes profile files of a folder into the profile catalog for .NET callers, either in two steps
 * with a decision for each profile, or at once. In the two-step way `stage` reads the folder and
 * hands out what it found in pieces, and `takeIn` collects the answered pieces and imports them
 * with the last. Both share `importer` and `staged`, so the first step has to come before the
 * second, and one import at a time can be under way. The one-step functions use an importer of
 * their own and leave that state alone.
 */
#include <filesystem>

#include "base/catalog_library.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_import.h"
#include "fundora/find_files.h"
#include "indexa/files.h"
#include "indexa/profile_manager.h"
#include "openapi/catalogs/catalog_items.h"

namespace {

std::unique_ptr<dpmProfileImport_c> importer;  // between the two steps
// In the first step what the files hold, in the second what the caller has sent back so far; its
// size is then the start expected of the next piece.
std::vector<ImportSelection> staged;

void readFolder(const std::string& folder) {
    staged.clear();
    importer = std::make_unique<dpmProfileImport_c>(profiles(), std::function<void()>(), diaImportReplace);
    try {
        // If this throws, `staged` stays empty, so `stage` tells a total of 0 and returns 0.
        importer->ImportDirectory(folder);  // a file that can't be read is told, and the others count
        staged = importer->GetSelections();
    } catch (const std::exception&) {
        logPrintf(1, "Unable to finalize profile data import from %s\n", folder.c_str());
    }
}

int stage(dotcatProfileImport_t& record) {
    if (!profiles()) return 0;
    // Only start 0 reads the folder; later starts page through what is already staged.
    if (record.start == 0) readFolder(dotRead(record.folder));
    record.total = uint32_t(staged.size());
    record.isDone = 0;
    if (record.start < record.total) {
        // With 250 selections, starts 0, 100 and 200 give 100, 100 and 50 entries, and isDone is
        // set with the third, as 200 + 50 is the total.
        const size_t count = std::min<size_t>(record.total - record.start, std::size(record.entries));
        for (size_t i = 0; i < count; ++i) {
            const ImportSelection& item = staged[record.start + i];
            dotWrite(record.entries[i].kind, item.kindName);
            dotWrite(record.entries[i].name, item.name);
            record.entries[i].exists = item.exists;
            record.entries[i].decision = item.decision;
        }
        record.isDone = record.start + count == record.total;
    }
    return record.total && record.start <= record.total;
}

int takeIn(dotcatProfileImport_t& record) {
    if (record.start == 0) staged.clear();
    // Pieces must come in order and without repeats: after 100 entries only start 100 is taken.
    if (!importer || record.start != staged.size() || record.start >= record.total) return 0;
    const size_t count = std::min<size_t>(record.total - record.start, std::size(record.entries));
    for (const auto& entry : std::span(record.entries).first(count))
        staged.push_back({dotRead(entry.kind), dotRead(entry.name), entry.exists != 0, entry.decision});
    record.start += uint32_t(count);
    record.isDone = record.start == record.total;
    if (!record.isDone) return 1;
    // Moved out first, so that `importer` is empty afterwards however the import ends; another one
    // has to begin with the first step again.
    const std::unique_ptr<dpmProfileImport_c> current = std::move(importer);
    try {
        return current->Import(staged) && diaUseNewProfiles();
    } catch (const std::exception&) {
        logText(1, "Unable to finalize profile data import\n");
        return 0;
    }
}

int readLibraryProfiles(const char& folder) {
    if (!profiles()) return 0;
    const bool areRead = dpmProfileImport_c(profiles()).ImportLisDirectory(&folder);
    return diaUseNewProfiles() && areRead;  // some may have been, all the same
}

int readParametricProfiles(const char& folder) {
    const std::vector<std::string> files = tools::FindFilesInDirectory(&folder, std::regex(R"(.*\.clb)"));
    if (files.empty()) return dotcatExportImportCustomComponentsFromFolder(&folder);
    if (!profiles()) return 0;
    dpmProfileImport_c import(profiles(), {}, diaImportReplace);
    bool areRead = true;
    // `&=` doesn't stop at a failure: the other files are still added and imported, and the result
    // tells that one failed.
    for (const std::string& file : files) areRead &= import.AddFile(std::filesystem::path(&folder) / file);
    areRead &= import.Import(import.GetSelections());  // it refuses what would give parts other sizes
    return diaUseNewProfiles() && areRead;
}

}  // namespace

int dotcatExportInitializeImportProfilesFromFolder(dotcatProfileImport_t* record) { return dotServeModel(stage, record); }
int dotcatExportFinalizeImportProfilesFromFolder(dotcatProfileImport_t* record) { return dotServeModel(takeIn, record); }
int dotcatExportImportLibraryProfilesFromFolder(const char* folder) { return dotServeModel(readLibraryProfiles, folder); }
int dotcatExportImportParametricProfilesFromFolder(const char* folder) { return dotServeModel(readParametricProfiles, folder); }
