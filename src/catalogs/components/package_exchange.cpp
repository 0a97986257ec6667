/*
 * Brings packages of components into the model, writes them out of it, and runs the boxes that ask
 * for their files. An import opens the package, asks its questions, then takes sketches, profiles
 * and components in that order, because the later may be made of the earlier; catalog entries,
 * updates of instances and reports follow. An export gathers the names with what they consist of,
 * adds companion files and pictures, and writes last. A cancel dialog goes with a run, and its
 * last answer outlives it for the boxes.
 */
#include "catalogs/components/package_exchange.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <stdexcept>
#include <vector>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/code_page.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/component_import.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/element_manager.h"
#include "catalogs/components/host_interface.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/model/package.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/object/component_dialog_file.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/bolts.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "os/environment.h"
#include "os/new_file.h"
#include "pixela/raster.h"

namespace {

constexpr char importTitle[] = "albl_Import_elements", exportTitle[] = "albl_Export_elements";

std::string line(std::initializer_list<std::string> pieces) {
    std::string text;
    for (const std::string& piece : pieces) text += piece;
    return text + '\n';
}
// The text is an argument and not the format, so a percent sign in a component's name is printed
// as it is.
void logText(const std::string& text) { logPrintf(1, "%s", text.c_str()); }

// One writer serves the package reader and the functions here. While isTrying is set, whatever
// goes through WriteLine is dropped; Refused goes round it and is still seen. Whoever sets the
// flag has to clear it again.
class LogWriter_c : public cieLogWriter_i {
public:
    void Import(const std::string& name) override { WriteLine(line({dccLabel("albl_Import"), " : ", name})); }
    void Delete(const std::string& name) override { WriteLine(line({"Delete ", name})); }
    void Succeeded(const std::string& name) override { WriteLine(line({name, " ", dccLabel("albl_Import_succeeded")})); }
    void Failed(const std::string& name) override { WriteLine(line({name, " ", dccLabel("albl_Import_failed"), "."})); }
    void WriteLine(const std::string& text) override {
        if (!isTrying) logText(text);
    }
    void Refused(const std::string& name, const std::string& reason) {
        logText(line({name, " ", dccLabel("albl_Import_failed"), ": ", reason}));
    }
    bool isTrying = false;  // what is imported now may be taken back
};

class CancelDialog_c {  // while it lives
public:
    // Clears the answer of the run before, for silent runs too, or an old cancel would be taken
    // for a new one.
    explicit CancelDialog_c(bool isSilent) : isShown(!isSilent) {
        wasCancelled = false;
        if (isShown) cncl_display_cancel_dialog(1000);
    }
    ~CancelDialog_c() {
        if (isShown) cncl_delete_cancel_dialog();
    }
    CancelDialog_c(const CancelDialog_c&) = delete;
    CancelDialog_c& operator=(const CancelDialog_c&) = delete;
    // Also moves the bar, and is called for that alone in places. A silent run gets false whatever
    // is pressed. Each answer replaces the one before in wasCancelled.
    bool IsCancelled(int percent) const {
        if (isShown) cncl_set_progress_pos(1, percent);
        return wasCancelled = isShown && cncl_cancel_pressed();
    }
    // Static because it is read when the dialog is gone: exportTo asks it after the export has
    // returned.
    static inline bool wasCancelled = false;  // the last one

private:
    bool isShown;
};

// Maps the percents in whole numbers: in a step from 30 to 55, 50 percent gives 30 + 50 * 25 / 100
// = 42.
class Step_c : public cieProgressFeedback_i {  // of the whole: its percents go from one to another
public:
    Step_c(const CancelDialog_c& progress, int first, int last, bool mayStop)
        : whole(progress), first(first), last(last), mayStop(mayStop) {}
    // The dialog is asked before mayStop is looked at; the other way round the bar would stand
    // still in steps that can't be stopped.
    bool SetProgress(int percent) override { return whole.IsCancelled(first + percent * (last - first) / 100) && mayStop; }
    bool IsCancelled() override { return SetProgress(0); }

private:
    const CancelDialog_c& whole;
    int first, last;
    bool mayStop;
};

// --- Before an import replaces something

std::string timeText(int64_t seconds) {
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL");
    return tools::get_date_time_string(seconds, isImperial, isImperial);
}

// A time of 0 is an unknown one. It is tested first, as it would otherwise count as older than a
// known date. With imported 0 and present 500 the text says that the date can't be determined and
// then gives the library's date alone.
std::string comparison(int64_t imported, int64_t present) {
    const char* const key = !imported || !present ? "albl_Modification_date_of_the_component_cannot_be_determined"
                            : imported < present  ? "albl_Existing_component_is_newer_than_imported"
                            : imported > present  ? "albl_Existing_component_is_older_than_imported"
                                                  : "albl_Existing_component_is_same_as_imported";
    std::string text = dccLabel(key) + '\n';
    if (imported || present) text += '\n';
    if (imported) text += line({dccLabel("albl_Imported_component_last_modified"), " ", timeText(imported)});
    if (present) text += line({dccLabel("albl_Library_component_last_modified"), " ", timeText(present)});
    return text;
}

// Remembers the answer across the components of one import. The two answers for all end the
// asking; an answer for one component is replaced at the next question. After a cancel MayImport
// is false as well, so the caller has to look at IsCancelled to tell the two apart.
class diaCheckOverwriteOperation_c {
public:
    // Keeping goes before silence: a silent import with keepsExisting leaves present components
    // alone, one without it replaces them. -1 is for nobody asked yet.
    diaCheckOverwriteOperation_c(bool keepsExisting, bool isSilent)
        : answer(keepsExisting ? catalogKeepAll
                 : isSilent    ? catalogReplaceAll
                               : -1) {}

    bool IsCancelled() const { return answer == catalogCancel; }
    bool MayImport(const model::PackageComponent_c& component) {
        const auto present = component.GetLibraryComponent();
        if (!present->Exists()) return true;
        if (answer != catalogReplaceAll && answer != catalogKeepAll)
            answer = catalogConfirmCustomComponentReplace(component.GetName(), comparison(component.GetTime(), present->GetTime()));
        if (answer == catalogReplace || answer == catalogReplaceAll) return true;
        logText(line({component.GetName(), " ", dccLabel("albl_Import_cancelled"), "."}));
        return false;
    }

private:
    int answer;
};

// --- Import

// It lies beside the text. Here it gets the component's name: others may have a picture of the same name. "" there is none.
std::string takePicture(const std::string& name, const std::string& catalogText, const std::string& modelFolder) {
    // For a component "Clip" with the thumbnail "shot.png" the copy is attributes/Clip.png in the
    // model folder.
    const auto element = dccComponentsDataFile_c::ReadElementByName(catalogText, name);
    const std::string file = element ? StdPathFilenameOrEmpty(element->thumbnail) : "";
    const std::string from = applJoinPath(PathDirectoryOf(catalogText), file), folder = applJoinPath(modelFolder, "attributes");
    // The order counts: the file name comes out of the package, and is checked before the path
    // made of it is looked up.
    if (file.empty() || !cpIsValidFileName(file.c_str()) || !tool_exist_file(from)) return "";
    const std::string to = applJoinPath(folder, name + std::filesystem::path(file).extension().string());
    return os::CopyFile(from, to) ? to : "";
}

void tellFile(const dccImportData_t& tell, const char* key, const std::string& file) {
    if (const std::string text = tools::LoadFile(file).value_or(""); tell && !text.empty()) tell(key, text);
}

std::string sketchedProfileIn(const std::string& file) {  // "" none
    // Needs profiles() to be there, which findProfilesAlong has checked. The first profile with
    // sketches stands for the whole file.
    try {
        std::ifstream stream(file);
        for (const diaExportedProfile_t& profile : diaReadProfileFile(stream, *profiles()).profiles)
            if (profile.hasSketches) return profile.name;
    } catch (const std::runtime_error&) {  // the import tells
    }
    return "";
}

// Profiles that came along with components, as their parts have them: by the file of each.
std::map<std::string, std::string> findProfilesAlong(model::PackageReader_i& package) {
    std::map<std::string, std::string> names;
    // In a package without components the profiles are what it was made for: none counts as having
    // come along, and they may replace others.
    if (package.GetContents().GetIds().empty() || !profiles()) return names;
    for (const std::string& file : package.ListProfileTexts())
        if (const std::string name = sketchedProfileIn(file); !name.empty()) names[file] = name;
    return names;
}

// True: the catalog has changed. `foreign` gets those that it has under the same names with other sizes.
bool importProfiles(const std::vector<std::string>& files, bool isReplacing, std::vector<std::string>& foreign) {
    catalogs::ProfileManager_i* const catalog = profiles();
    if (files.empty() || !catalog) return false;
    dpmProfileImport_c import(catalog, {}, diaImportReplace);
    for (const std::string& file : files) import.AddFile(file);
    std::vector<ImportSelection> wanted = import.GetSelections();
    // What the catalog has already is left out of the selection. GetForeign is asked afterwards
    // even if nothing is left to import, so `foreign` can grow while the answer is false.
    if (!isReplacing) {
        std::erase_if(wanted, [](const ImportSelection& profile) { return profile.exists; });
        for (const std::string& name : import.GetDifferingDefinitions()) import.KeepDefinition(name);
    }
    if (!wanted.empty()) import.Import(wanted);  // which tells what it refuses
    const std::vector<std::string> kept = import.GetForeign();
    foreign.insert(foreign.end(), kept.begin(), kept.end());
    return !wanted.empty() && diaSaveProfilesToModelFolder();
}

// Those of the wanted ones that leave parts their sizes. `foreign` gets profiles whose names tell other sizes in this model.
std::vector<model::PackageComponent_c> importSketches(model::PackageReader_i& package, Ids_t& wanted, LogWriter_c& log,
                                                      std::vector<std::string>& foreign) {
    std::vector<model::PackageComponent_c> imported;
    // Sketches that aren't wanted are gone through as well: where the model keeps its own, names
    // may tell other sizes than in the package, and the components that use them have to be found.
    for (const model::PackageComponent_c& sketch : package.ListSketches()) {
        const std::string& name = sketch.GetName();
        // Takes the id out of `wanted` whether or not the import works, so that refuseUsers and
        // the import of components get no sketches.
        const bool isWanted = std::erase(wanted, sketch.GetId()) != 0;
        std::string error;
        log.isTrying = true;
        const bool isImported = isWanted && edobImportSketch(package, sketch.GetId(), name, false, error);
        if (!isImported && !edobAreNamesLikeInPackage(package, sketch.GetId(), name)) foreign.push_back(name);
        log.isTrying = false;
        if (isImported) {
            log.Succeeded(name);
            imported.push_back(sketch);
        }
        if (isWanted && !isImported) log.Refused(name, error);
    }
    return imported;
}

// Only a model can tell what components consist of: they are in it for a moment.
void refuseUsers(const std::vector<std::string>& foreign, model::PackageReader_i& package, Ids_t& wanted, LogWriter_c& log) {
    if (foreign.empty()) return;
    // The save point has to live until the loop below is through: GetExportList needs the trial
    // components in the model.
    const model::store::SavePoint_c trial(model::store::Db().Journal());
    std::vector<model::PackageComponent_c> taken;
    log.isTrying = true;
    package.Import(wanted, nullptr, taken);
    log.isTrying = false;
    for (const model::PackageComponent_c& component : taken) {
        const std::vector<std::string> used = models().GetExportList({&component.GetName(), 1});
        // What a component consists of counts, not just its name: if Clip uses Plate and `foreign`
        // has Plate, Clip is refused and Plate is named as the reason.
        const auto profile = std::ranges::find_first_of(used, foreign);
        if (profile == used.end()) continue;
        // The caller has counted `wanted` before, so the import as a whole still ends as
        // incomplete.
        std::erase(wanted, component.GetId());
        log.Refused(component.GetName(), "it has parts of " + *profile + ", the names of which have other dimensions in this model");
    }
}

// Profiles of a sketch that parts have: their own, or the sketch itself in a variable one. Parts of these components don't count: they
// follow their definitions.
std::set<std::string> findProfilesInUse(const std::string& sketch, const std::set<int>& components) {
    // Variable profiles that don't contain the sketch are struck out. Without a profile catalog
    // the list is empty, and parts are matched by the sketch alone.
    std::vector<std::string> variable = profiles() ? profiles()->GetMultiCSProfileNames() : std::vector<std::string>();
    std::erase_if(variable, [&](const auto& profile) { return !std::ranges::count(models().GetExportList({&profile, 1}), sketch); });
    const auto& store = model::store::Db(model::store::DB_MODEL);
    std::set<std::string> used;
    for (const int id : store.Ids(DB_PART)) {
        const auto* part = store.Get<db_part_s>(id);
        // Climbs from the part itself up the fathers until one is in `components` or there is
        // none. Take part 12 in 7, and 7 in nothing: with {7} it stops at 7 and the part is passed
        // over, with {} it ends at 0 and the part counts.
        int father = id;
        while (father && !components.contains(father)) father = store.Find(father) ? store.Find(father)->father : 0;
        if (!part || father) continue;
        if (model::IsProfileOfSketch(part->profile, sketch)) used.insert(part->profile);
        if (std::ranges::any_of(variable, [&](const auto& profile) { return model::IsProfileOfSketch(part->profile, profile); }))
            used.insert(sketch);
    }
    return used;
}

bool wouldReshapeParts(model::PackageReader_i& package, const model::PackageComponent_c& sketch, const std::set<int>& components,
                       LogWriter_c& log) {
    // Components, and sketches new to the library, have no parts here to reshape. For the others
    // the shapes are compared under the names that parts use. Parts inside `components` are left
    // out, so that set must be complete before the first call.
    if (!sketch.isSketch || !sketch.GetLibraryComponent()->Exists()) return false;
    log.isTrying = true;
    const bool isLike = edobAreShapesLikeInPackage(package, sketch.GetId(), findProfilesInUse(sketch.GetName(), components));
    log.isTrying = false;
    return !isLike;
}

// What the members of a definition need and the catalogs of this model don't have. Packages bring sketched profiles, and nothing else.
void collectMissing(const std::string& component, std::set<std::string>& missing) {
    const auto& library = model::store::Db(model::store::DB_LIBRARY);
    const model::store::Object_s* definition = library.Find(models().FindDefinition(component));
    const auto* fields = definition ? dynamic_cast<const db_component_fields_s*>(definition->record.get()) : nullptr;
    if (!fields) return;
    const std::vector<std::string> standards = catalogs::BoltCatalog_i::Get()->GetStandards(2);
    const model::store::DbGuard current(model::store::DB_LIBRARY);  // where IsItem looks
    for (const int id : library.Children(definition->id)) {
        const bool isInput = id == fields->main || std::ranges::count(fields->secondaries, id);  // the model has its own
        if (const auto* part = library.Get<db_part_s>(id); part && !isInput) {
            if (!part->profile.empty() && !models().IsItem(id) && profiles() && !profiles()->IsValidProfileName(part->profile))
                missing.insert(std::string(dccLabel("albl_Profile")) + ": " + part->profile);
            if (std::string name; !part->material.empty() && materials() && !materials()->FindMaterialName(part->material, name))
                missing.insert(std::string(dccLabel("albl_Material")) + ": " + part->material);
        }
        // Inputs are left out for parts alone; a bolt is checked whether or not it is one.
        if (const auto* bolt = library.Get<db_bolt_s>(id); bolt && !std::ranges::count(standards, bolt->standard))
            missing.insert(std::string(dccLabel("albl_Bolt_standard")) + ": " + bolt->standard);
    }
}

void tellNames(const char* key, const std::set<std::string>& names, bool isSilent) {
    if (names.empty()) return;
    // This break and the one before each name leave an empty line under the heading: heading,
    // nothing, A, B. The log gets the message in silent runs too.
    std::string message = dccLabel(key) + std::string("\n");
    for (const std::string& name : names) message += '\n' + name;
    logText(line({message}));
    if (!isSilent) catalogTell(dccLabel(importTitle), message);
}

void tellMissing(const std::vector<model::PackageComponent_c>& components, bool isSilent) {
    // One set for the whole import: a material that five components lack is told once.
    std::set<std::string> missing;
    for (const model::PackageComponent_c& component : components) collectMissing(component.GetName(), missing);
    tellNames("albl_Catalogs_lack_what_components_need", missing, isSilent);
}

std::string shapeIn(const std::string& profileText) {  // each model counts the versions of its sketches for itself
    std::string shape;
    // Texts that differ just in "SKETCH_VERSION" 3 and "SKETCH_VERSION" 7 have the same shape.
    // Blanks before that key don't matter, but in the other lines they count.
    for (const std::string& line : tool_read_lines(profileText))
        if (!tools::Trimmed(line).starts_with("\"SKETCH_VERSION\"")) shape += line + '\n';
    return shape;
}

// The model has kept its own profiles: which of them give the components another shape than they had.
void tellDiffering(const std::vector<model::PackageComponent_c>& components, const std::map<std::string, std::string>& along,
                   bool isSilent) {
    std::vector<std::string> names;
    for (const model::PackageComponent_c& component : components) names.push_back(component.GetName());
    const std::vector<std::string> used = models().GetExportList(names);
    std::set<std::string> differing;
    for (const auto& [file, profile] : along) {
        const std::string own = file + ".own";  // in the folder of the package, which goes with it
        // The model's own profile has to be written before shapeIn reads it, so the order of these
        // conditions matters. If it can't be written, the profile isn't reported.
        if (std::ranges::count(used, profile) && dpmProfileExport_c(profiles()).ExportProfileToTextFile(own, profile) &&
            shapeIn(own) != shapeIn(file))
            differing.insert(profile);
    }
    tellNames("albl_Model_keeps_its_own_profiles", differing, isSilent);
}

}  // namespace

// True when what was asked for came in and no name was refused; components kept by choice don't
// count against it. False stands for a cancel and for a failure alike. areProfilesChanged is added
// to and not cleared, so the caller starts it at false. Changes aren't committed here:
// importChosen does that after the call.
bool dccImportUserConnections(const std::string& path, const std::string& modelFolder, bool& areProfilesChanged, bool keepsExisting,
                              bool isSilent, const dccImportData_t& tell) {
    if (path.empty() || modelFolder.empty()) return false;
    const auto warn = [isSilent](const char* key) {
        if (!isSilent) catalogShowWarning(importTitle, key);
        return false;
    };
    dccElementManager_c manager;
    manager.InitializePaths();
    // Checked before the package is opened: the entries of the catalog come near the end, when
    // definitions have changed already.
    if (!manager.IsModelCatalogWritable()) {
        constexpr char key[] = "albl_Component_could_not_be_imported_file_is_read_only";
        logText(line({dccLabel(key)}));
        if (!isSilent) catalogShowPathWarning(manager.GetModelCatalogFile(), importTitle, key);
        return false;
    }
    const CancelDialog_c progress(isSilent);
    LogWriter_c log;
    const auto package = models().CreatePackageReader(path, modelFolder, log);
    if (Step_c opening(progress, 0, 20, true); !package->Open(&opening)) {
        // Asks the dialog once more to tell a cancel, which ends without a word, from a package
        // that can't be opened.
        if (opening.IsCancelled()) return false;
        logText(line({dccLabel("albl_Import_failed"), " ", path}));
        return warn("albl_All_components_were_not_imported_check_details");
    }
    if (!package->IsVersionAccepted()) {
        logText(line({dccLabel(importTitle), " ", path}));
        return warn("albl_Import_failed_Export_Version_not_recognized");
    }

    // All questions come first, so that a cancelled import changes nothing.
    std::vector<model::PackageComponent_c> offered = package->ListSketches();
    const bool hasComponents = !package->GetContents().GetIds().empty();
    std::set<int> instances;  // of the components that come
    // Has to be through before the next loop: sketches stand first in `offered`, and
    // wouldReshapeParts needs the instances of all the components that come.
    for (const int id : package->GetContents().GetIds()) {
        offered.push_back(package->GetContents().GetComponent(id));
        for (const int instance : models().GetInstances(offered.back().GetName(), 0)) instances.insert(instance);
    }
    diaCheckOverwriteOperation_c check(keepsExisting, isSilent);
    Ids_t wanted;
    std::set<std::string> kept;
    // Names that can't be used for files. `asked` doesn't contain them, so the result has to look
    // at both.
    size_t refused = 0;
    for (const model::PackageComponent_c& component : offered) {
        if (!component.IsValid()) continue;
        if (component.GetName().empty() || !cpIsValidFileName(component.GetName().c_str()) || !dccIsFileText(component.GetName())) {
            log.Failed(component.GetName());  // files are named after components
            ++refused;
        } else if (isSilent && hasComponents && wouldReshapeParts(*package, component, instances, log)) {
            // Stays out of `wanted`, so it doesn't make the import incomplete; it is told at the
            // end.
            kept.insert(component.GetName());  // it only came along, and nobody is asked
        } else if (check.MayImport(component)) {
            wanted.push_back(component.GetId());
        }
        if (check.IsCancelled()) return false;
    }
    // The last cancel that is heeded. From here on the model is changed, and the steps go on
    // whatever the dialog answers.
    if (progress.IsCancelled(30)) return false;

    // Taken before ids leave `wanted` in importSketches and refuseUsers. If 5 are asked for and
    // one of them is refused, 4 come in: the log says 4 / 5 and the answer is false.
    const size_t asked = wanted.size();
    std::vector<std::string> foreign;
    std::vector<model::PackageComponent_c> components, imported = importSketches(*package, wanted, log, foreign);
    // Profiles may consist of these sketches, and components of these profiles. Who refused all components keeps the profiles of the model.
    // Nor does a profile that only came along replace one: nobody has been asked about it.
    const std::map<std::string, std::string> along = findProfilesAlong(*package);
    // First the profiles that came along, which are just added, then the others, which may replace
    // what is there.
    for (const bool isAlong : {true, false}) {
        std::vector<std::string> files = package->ListProfileTexts();
        std::erase_if(files, [&](const std::string& file) { return along.contains(file) != isAlong; });
        // With |= the call runs in both passes; || would skip the second after a change in the
        // first. If three components are offered and the user keeps all his own, `asked` is 0 and
        // the profiles replace nothing; a package of profiles alone has nothing offered and may
        // replace.
        areProfilesChanged |= importProfiles(files, !isAlong && !keepsExisting && (offered.empty() || asked), foreign);
    }
    // Needs what the sketches and both passes of profiles have put in `foreign`, and has to strike
    // out the refused components before the real import below.
    refuseUsers(foreign, *package, wanted, log);
    Step_c importing(progress, 30, 55, false);  // some without the others would be worse than waiting
    package->Import(wanted, &importing, components);
    imported.insert(imported.end(), components.begin(), components.end());
    const std::string catalogText = package->GetCatalogTextPath();
    for (const model::PackageComponent_c& component : imported)
        if (tell) tell("ComponentName", component.GetName());
    for (size_t i = 0; i < imported.size(); ++i) {
        const std::string& name = imported[i].GetName();
        manager.ImportElement(name, catalogText, takePicture(name, catalogText, modelFolder));
        // Sketches take no dialog file. For a component the file is taken before the dialog is
        // defined, and both come before its instances are updated.
        if (!imported[i].isSketch) {
            componentTakeDialogFile(name, applJoinPath(PathDirectoryOf(catalogText), name + ".inp"));
            componentDefineDialog(models().FindDefinition(name));
        }
        logText(line({"Updating instances of Component ", name}));
        imported[i].UpdateInstances([](int instance) { models().UpdateInstance(instance); });
        // With 4 imported the bar goes 55, 66, 77, 88: in whole numbers 1 * 45 / 4 is 11.
        progress.IsCancelled(int(55 + i * 45 / imported.size()));  // only shows it: the definitions have changed already
    }
    if (!catalogText.empty()) {
        tellFile(tell, "CatalogXmlData", PathRemoveExtension(catalogText) + ".xml");
        tellFile(tell, "CatalogTxtData", catalogText);
    }
    logText(line({dccLabel("albl_Number_of_objects_"), " ", dccLabel("albl_User_component"), " ", std::to_string(imported.size()), " / ",
                  std::to_string(asked + refused)}));
    // Comes after the profiles and components are in, so that what the package brought isn't told
    // as missing.
    tellMissing(imported, isSilent);
    tellDiffering(imported, along, isSilent);
    tellNames("albl_Model_keeps_its_own_profiles", kept, isSilent);
    if (imported.size() == asked && !refused) return true;
    // An import that keeps what is there ends without the warning, though the answer is false.
    return keepsExisting ? false : warn("albl_All_components_were_not_imported_check_details");
}

bool dccImportUserConnectionsAndCatalogData(const std::string& path, const std::string& modelFolder, bool& areProfilesChanged,
                                            bool keepsExisting, bool isSilent) {
    std::string xml, text;
    // Holds the values back until the import is through; other keys are passed over. The host then
    // gets one of the two: the text is handed over just when there is no xml. An import that
    // stopped early has told neither, so no callback is run, while one that came in partly still
    // hands over its data.
    const auto keep = [&](std::string_view key, const std::string& value) {
        if (key == "CatalogXmlData") xml = value;
        if (key == "CatalogTxtData") text = value;
    };
    const bool isImported = dccImportUserConnections(path, modelFolder, areProfilesChanged, keepsExisting, isSilent, keep);
    if (!xml.empty())
        dccCallImportXmlCallback(xml);
    else if (!text.empty())
        dccCallImportTextCallback(text);
    return isImported;
}

// Nobody is asked: isReplacing decides about components that are there already. No callback is
// given for what the package keeps for the host.
bool catalogImportComponentFile(const std::string& path, const std::string& modelFolder, bool isReplacing, bool& hasProfiles) {
    return dccImportUserConnections(path, modelFolder, hasProfiles, !isReplacing, true);
}

// --- Export

namespace {

// A catalog that came with a model may name any file: what is no picture would be sent along unseen.
bool isPicture(const std::string& file) {
    // Opened for the answer alone; the pointer gives the image back through ras_destroy, and skips
    // that if nothing was opened.
    const std::unique_ptr<ras_image_s, int (*)(ras_image_s*)> image(ras_open(file.c_str(), 0), ras_destroy);
    return image != nullptr;
}

std::vector<std::string> shownPictures(const std::vector<std::string>& components) {  // by the open catalog
    // Names go in with empty paths, which the catalog is to fill; entries without an existing file
    // are dropped below.
    catalogThumbnails_t thumbnails;
    for (const std::string& name : components) thumbnails.emplace_back(name, "");
    catalogGetComponentsThumbnails(thumbnails);
    std::vector<std::string> pictures;
    for (const auto& [name, picture] : thumbnails)
        if (tool_exist_file(picture)) dcc::MergeNames(pictures, {picture});
    return pictures;
}

}  // namespace

bool dccExportUserConnectionList(const std::vector<std::string>& names, const std::string& path, const std::string& modelFolder,
                                 bool isSilent) {
    // The host is asked about the components together with what they consist of, as the package is
    // made from that longer list.
    const std::vector<std::string> all = models().GetExportList(names);
    return dccExportUserConnectionList(names, path, modelFolder, isSilent,
                                       {dccGetCatalogXmlDataFromHost(all), dccGetCatalogThumbnailsFromHost(all)});
}

// True means that the package was written, even if some names aren't in it; those are told. False
// covers empty arguments, a cancel and a package with nothing in it as well as a failed write.
bool dccExportUserConnectionList(const std::vector<std::string>& names, const std::string& path, const std::string& modelFolder,
                                 bool isSilent, const dccHostData_s& data) {
    if (names.empty() || path.empty() || modelFolder.empty()) return false;
    const CancelDialog_c progress(isSilent);
    const std::vector<std::string> all = models().GetExportList(names);
    const auto package = models().CreatePackageWriter(path, modelFolder);
    // The process id keeps programs that run side by side out of each other's folder. It is
    // removed after Write, so that the profile files are there while the package is made.
    const std::filesystem::path profileFolder =
        std::filesystem::path(os::KnownFolder(os::Folder_e::Temporary)) / ("export" + std::to_string(getpid()));
    std::error_code ignored;
    std::filesystem::create_directories(profileFolder, ignored);
    std::string missing;
    bool isAnyAdded = false;
    // With 4 names the bar goes 0, 25, 50, 75. A cancel just ends the loop and doesn't return, so
    // the folder is still removed below.
    for (size_t i = 0; i < all.size() && !progress.IsCancelled(int(i * 100 / all.size())); ++i) {
        const std::string& name = all[i];
        catalogs::ProfileManager_i* const catalog = profiles();
        // The first kind that takes the name ends the attempts. What none of them takes can still
        // be a variable profile, which is written to a text file first; otherwise the name ends up
        // in `missing`.
        bool isAdded = package->AddComponent(name) || package->AddCustomPart(name) || package->AddSketch(name);
        if (!isAdded && catalog && catalog->IsMultiCSProfile(name)) {
            const std::string file = profileFolder / dpmProfileExport_c::GetExportFileName(name);
            isAdded = dpmProfileExport_c(catalog).ExportProfileToTextFile(file, name);
            if (isAdded) package->AddProfileFile(file);
        }
        isAnyAdded |= isAdded;
        if (!isAdded) missing += '\n' + name;
    }
    bool isWritten = false;
    if (isAnyAdded && !progress.IsCancelled(100)) {
        // For a/Clip.uel these are a/Clip_ec_uel.txt and a/Clip_ec_uel.xml; the import finds the
        // xml from the text's name in the same way.
        const std::string catalogText = PathRemoveExtension(path) + "_ec_uel.txt", xml = PathRemoveExtension(catalogText) + ".xml";
        // If the elements can't be exported, an empty text takes their place, so that the package
        // still has a catalog text.
        if (dccElementManager_c().ExportElements(all, catalogText) || tools::SaveFile(catalogText, ""))
            package->AddCompanionFile(catalogText);
        if (!data.xml.empty() && tools::SaveFile(xml, data.xml)) package->AddCompanionFile(xml);
        for (const std::string& name : all) package->AddCompanionFile(componentDialogFilePath(name));  // where there is one
        // Pictures from the host go first, and the catalog is asked if there are none. Both lists
        // go through the check that follows.
        std::vector<std::string> thumbnails = data.thumbnails.empty() ? shownPictures(all) : data.thumbnails;
        std::erase_if(thumbnails, [](const std::string& file) { return !isPicture(file); });
        package->SetThumbnails(thumbnails);
        isWritten = package->Write();
    }
    std::filesystem::remove_all(profileFolder, ignored);
    if (isWritten && !missing.empty()) {
        const std::string message = dccLabel("albl_Not_in_the_package") + missing;
        logText(line({message}));
        if (!isSilent) catalogTell(dccLabel(exportTitle), message);
    }
    return isWritten;
}

// --- The boxes that ask for files

namespace {

// A box calls back with a path and nothing else, so the names wait here: catalogExchangeComponents
// sets them before it shows one.
std::vector<std::string> chosenComponents;
std::string importFolder;  // where the last package came from

std::string packageName(const std::string& name) { return name.ends_with(".uel") ? name : name + ".uel"; }

// One question for the whole list, asked if at least one of the files exists; a no stops the
// export of the others too.
bool mayReplace(const std::vector<std::string>& files) {
    return std::ranges::none_of(files, tool_exist_file) ||
           catalogAskYesNo(dccLabel("albl_Confirm_file_replace"), dccLabel("albl_File_to_be_exported_already_exists"));
}

bool exportTo(const std::vector<std::string>& names, const std::string& file) {  // false: the user has cancelled it
    const bool isWritten = dccExportUserConnectionList(names, file, sysSystemDirectories_c::GetModelDirectory(), false);
    // A cancel needs no message, an error gets one. After an error the answer is still true, so
    // that exportSeparately goes on with the next file.
    if (!isWritten && CancelDialog_c::wasCancelled) return false;
    if (!isWritten) catalogShowPathWarning(file, exportTitle, "albl_Components_could_not_be_exported");
    return true;
}

int exportChosen(const char* path) {
    if (const std::string file = packageName(path); mayReplace({file})) exportTo(chosenComponents, file);
    return 0;
}

int importChosen(const char* path) {
    importFolder = PathDirectoryOf(path);
    bool areProfilesChanged = false;
    dccImportUserConnectionsAndCatalogData(path, sysSystemDirectories_c::GetModelDirectory(), areProfilesChanged, false, false);
    if (areProfilesChanged) diaProfileCatalogCacheRelease();
    // The import leaves the commit to its caller. The catalog is refreshed after it.
    models().CommitChanges();
    catalogRefreshComponentCatalog();
    return 0;
}

void exportSeparately() {
    char folder[1024] = {};
    const std::string start = sysSystemDirectories_c::GetModelDirectory();
    if (kit_dad_directorybrowser(diaGetLabelText("albl_Select_directory_to_export_components"), start.c_str(), folder, sizeof folder) != 1)
        return;
    std::vector<std::string> files;
    // Keeps the order of chosenComponents: the loop at the end takes both by one index.
    for (const std::string& name : chosenComponents) files.push_back(applJoinPath(folder, packageName(cpMakeFileName(name.c_str()))));
    if (!mayReplace(files)) return;
    // Stops at the first cancel: if the second of three is cancelled, the first file stays and the
    // third isn't begun.
    for (size_t i = 0; i < files.size() && exportTo({chosenComponents[i]}, files[i]);) ++i;
}

}  // namespace

void catalogExchangeComponents(const std::string& mode, const std::vector<std::string>& names) {
    const bool isImport = mode == "uclImport";
    chosenComponents = names;
    if (!isImport && names.empty()) return catalogShowWarning(exportTitle, "albl_Select_custom_components_to_export");
    if (mode == "uclExportIntoSeparateFiles") return exportSeparately();
    // With names given, an unknown mode ends here without a box.
    if (!isImport && mode != "uclExport") return;
    diaFileSelection box;
    box.SetTitleKey(isImport ? importTitle : exportTitle);
    // An import starts where the last package came from, or in the model folder if there was none
    // yet; an export starts in the model folder.
    box.SetFolder(isImport && !importFolder.empty() ? importFolder : sysSystemDirectories_c::GetModelDirectory());
    box.filter = "*.uel|*.uel|*.*|*.*||";
    box.Show(isImport ? importChosen : exportChosen);
}
