/*
 * Writes the profile catalog to the model's folder or to the common one, and lets the open model
 * take up changed profiles. The two actions for dialogs only turn their differing kind numbers
 * into a place; one shared function saves. Taking up new profiles saves first and touches the
 * model only if that worked.
 */
#include "catalogs/profiles/catalog_files.h"

#include <filesystem>
#include <set>
#include <string>

#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "catalogs/own_files.h"
#include "corpa/model/saved_entries.h"
#include "fundora/directory.h"
#include "indexa/files.h"
#include "indexa/profile_manager.h"
#include "model/lifecycle/session_files.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

namespace {

enum Place_e { ModelFolder, CatalogFolder, Nowhere };

// Nowhere would yield the common folder here, so save() turns it away before it asks for a path.
std::filesystem::path pathAt(Place_e place) {
    return std::filesystem::path(place == ModelFolder ? sysSystemDirectories_c::GetModelDirectory()
                                                      : optOptions_c::Get().GetString("QZ_PROFDB")) /
           "profdb.bin";
}

bool save(catalogs::ProfileManager_i* catalog, Place_e place, bool onlyAccepted = false) {
    // With QZ_PROFDB empty the path is a bare "profdb.bin" without a parent; refusing it keeps the
    // file out of the working directory.
    if (!catalog || place == Nowhere || !pathAt(place).has_parent_path()) return false;
    if (place == ModelFolder) {
        const std::string file = pathAt(ModelFolder);
        const bool isAutosave = models().IsAutosaveOn();
        if (isAutosave) cmdSessionFileRestoreAddItem(file.c_str());  // the saved model may never see these profiles
        const bool isSaved = onlyAccepted ? catalogs::SaveAcceptedProfiles(file) : catalog->SaveToFile(file);
        // Without autosave the item is renewed after the writing, and only if that succeeded.
        if (isSaved && !isAutosave) cmdSessionFileRestoreRenewItem(file.c_str());
        if (isSaved) catalogNoteOwnFiles();
        return isSaved;
    }
    // With an error code, exists() doesn't throw; a folder that can't be read counts as having no
    // file.
    std::error_code error;
    const bool hasOwnFile = std::filesystem::exists(pathAt(ModelFolder), error);  // which is found first
    // The common catalog goes first: if it fails, the model's own one stays untouched.
    return catalogs::SaveProfilesForAllModels(pathAt(CatalogFolder), hasOwnFile) && (!hasOwnFile || save(catalog, ModelFolder));
}

}  // namespace

bool diaCatalogFileActionForKind2(catalogs::ProfileManager_i* catalog, int kind) {
    constexpr bool onlyAccepted = true;
    return save(catalog, kind == 1 ? ModelFolder : kind == 2 ? CatalogFolder : Nowhere, onlyAccepted);
}

bool diaCatalogFileActionForKind4(catalogs::ProfileManager_i* catalog, int kind) {
    return save(catalog, kind == 4 ? ModelFolder : kind == 1 ? CatalogFolder : Nowhere);
}

bool diaUseNewProfiles() {
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    std::set<std::string> changed;
    // Collected before the save, as the list is of unsaved changes. The set keeps each profile
    // once, however many of its sizes differ.
    for (const catalogs::OtherSize_s& size : catalogs::SizesChangedUnsaved()) changed.insert(size.profile);
    if (!save(catalog, ModelFolder)) return false;
    catalog->NotifySaved();
    models().DropSolids();  // parts may have a profile that has changed
    model::FollowProfiles(changed);
    model::BuildFailed();
    models().CommitChanges();
    glRefreshWindowsOfCurrentWorld();
    io_redraw_all_views_default(0);
    return true;
}

bool diaSaveProfilesToModelFolder() {
    const bool isSaved = diaUseNewProfiles();
    if (!isSaved) msgShowMessageDialog("info", "profile_catalog_could_not_be_saved");
    return isSaved;
}
