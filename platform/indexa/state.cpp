/*
 * Holds the one State_s that the catalog code shares, including the options, callbacks and sketch
 * source registered from outside. The helpers look these up at each call and fall back to a
 * default while none is set. Replacing the options or the sketch source also raises the revision.
 */
#include "indexa/state.h"

#include "fundora/common.h"
#include "fundora/log.h"
#include "indexa/callbacks.h"

namespace catalogs {

State_s& TheState() {
    static State_s state;
    return state;
}

namespace options {
bool SetInstance(common::Option_i* instance) {
    TheState().options = instance;
    ++TheState().revision;
    return instance != nullptr;
}
}  // namespace options

// An option with empty text counts as not set and gives the default too.
std::string OptionText(const char* name, const char* otherwise) {
    common::Option_i* options = TheState().options;
    const std::string text = options ? options->GetString(name) : "";
    return text.empty() ? otherwise : text;
}

int OptionNumber(const char* name, int otherwise) {
    common::Option_i* options = TheState().options;
    return options && options->IsIntegerDefined(name) ? options->GetInt(name) : otherwise;
}

std::string LabelText(const std::string& key) {
    ProfileCatalogsCB_i* callbacks = TheState().callbacks;
    return callbacks && !key.empty() ? callbacks->GetLabelText(key) : key;
}

bool ProfileCatalogsCB_i::RegisterProfileCatalogsCB(ProfileCatalogsCB_i* callbacks) {
    // Null is refused and keeps the earlier registration, whereas SetInstance and SetSketchSource
    // store a null.
    if (!callbacks) return false;
    TheState().callbacks = callbacks;
    return true;
}

void SetSketchSource(SketchSource_i* source) {
    TheState().sketches = source;
    ++TheState().revision;
}

ProfileCatalogs_i* ProfileCatalogs_i::Get() {
    static ProfileCatalogs_i catalogs;
    return &catalogs;
}

ProfileManager_i* ProfileCatalogs_i::GetProfileManager() {
    static ProfileManager_i manager;
    // Null until the catalog is loaded, so callers must test for that first.
    return TheState().loaded ? &manager : nullptr;
}

bool ProfileCatalogs_i::IsReady() { return TheState().loaded; }
bool ProfileCatalogs_i::IsFormula(const std::string& text) { return text.starts_with('='); }

}  // namespace catalogs
