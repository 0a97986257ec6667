/*
 * Steps in when the dialog kit reads or writes its registry values, and hides toolbars of an old
 * layout. The read override answers some queries itself, from the list of user toolbars, the
 * caller's standard value or fixed toolbar states, and leaves the others to the kit by returning
 * 0. The write filter uses the same key test as the read override, so that places which are not
 * read back are not stored either.
 */
#include "shell/settings/appl_registry.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/tools/tool_scan.h"
#include "drawings/editor/drawing_toolbars.h"
#include "fundora/misc.h"
#include "fundora/registry.h"
#include "plana/drawings.h"
#include "shell/windows/toolbars.h"

namespace {

enum Type_e { Integer = 1, Text = 4 };
constexpr int isShown = 2;  // states and places of toolbars, as the dialog kit keeps them
constexpr int atTheTop = 42;

bool contains(std::string_view key, std::initializer_list<const char*> pieces) {
    return std::ranges::any_of(pieces, [&](const char* piece) { return key.find(piece) != std::string_view::npos; });
}

// The places of these windows are never kept.
bool isPlacedAnew(std::string_view key) { return contains(key, {"Workareas\\View_0", "Workareas\\Zoom ", "dia_login"}); }

// Hands out the caller's standard value as the answer. A text is passed on as the pointer itself,
// null included, whereas an integer without a standard leaves *out as it was; the result is 1 in
// both cases.
int answerStandard(int type, void* out, const void* standard) {
    if (type == Text) *static_cast<const char**>(out) = static_cast<const char*>(standard);
    if (type == Integer && standard) *static_cast<int*>(out) = *static_cast<const int*>(standard);
    return 1;
}

// The drawing editor has a branch of its own, ending in \Drawing\Toolbars instead of \Toolbars, so
// the list of user toolbars depends on the current editor mode.
std::string applGetToolbarRegistryKey() {
    const bool isDrawing = drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_DRAWING;
    return std::string("Software\\Vorsk\\Girdex\\21.0") + (isDrawing ? "\\Drawing" : "") + "\\Toolbars";
}

// A toolbar counts as the user's unless it begins with daz_ or is exactly one of the names here:
// ZoomToolbar is not the user's, ZoomToolbar2 would be.
bool applIsUserToolbarKey(std::string_view name) {
    const auto isOneOf = {"ZoomToolbar", "ECToolbar", "CCToolbar", "qz_sketching_toolbar", "qz_profile_editor_toolbar"};
    return !name.starts_with("daz_") && std::ranges::find(isOneOf, name) == isOneOf.end();
}

std::string listUserToolbars() {
    const std::string key = applGetToolbarRegistryKey();
    std::string list;
    for (int i = 0;; ++i) {
        // The index runs over all subkeys, skipped ones too, and an empty name marks their end.
        // Subkeys ZoomToolbar, Mine and Yours give "Mine,Yours".
        const std::string name = tools::reg_enum_keys(1, key, i);
        if (name.empty()) return list;
        if (applIsUserToolbarKey(name)) list += (list.empty() ? "" : ",") + name;
    }
}

void applHideToolbars() {
    const auto hide = [](std::initializer_list<const char*> toolbars) {
        for (const char* toolbar : toolbars) kit_dam_settoolbarvisible(toolbar, 0);
    };
    // One user toolbar is enough for this short list; the return then keeps the long list and the
    // drawing toolbars below from being hidden.
    if (!listUserToolbars().empty())
        return hide({"qz_model1_toolbar", "qz_model2_toolbar_concrete", "qz_model2_toolbar_steel", "qz_model2_toolbar_detailing",
                     "qz_model2_toolbar_points", "gr_drawing1_toolbar", "gr_drawing2_toolbar"});
    hide({"qz_main_toolbar",
          "qz_edit_toolbar",
          "qz_view_toolbar",
          "qz_window_toolbar",
          "qz_loadm_toolbar",
          "qz_analysis_toolbar",
          "qz_analysis_model_toolbar",
          "qz_tools_toolbar",
          "qz_interrupt_toolbar",
          "qz_snap_override_toolbar",
          "qz_numbering_toolbar",
          "qz_drawings_toolbar",
          "qz_catalogs_toolbar",
          "qz_tools2_toolbar",
          "qz_inquire_toolbar",
          "qz_component_setup_toolbar",
          "qz_cnc_plate_nesting_toolbar",
          "qz_detailing_toolbar",
          "qz_point_toolbar",
          "qz_library_connection_toolbar",
          "qz_sketching_toolbar",
          "qz_profile_editor_toolbar",
          "qz_model3_toolbar_loads_and_analysis",
          "qz_model3_toolbar_edit_geometry"});
    grdrHideDrawingToolbars();
}

}  // namespace

int applRegistryReadOverride(const char* path, const char* name, int type, void* out, const void* standard) {
    // Both become string views, so neither path nor name may be null.
    const std::string_view key = path, value = name;
    int isAnswered = 0;
    if (type == Text && value == "Toolbars" && contains(key, {"main_frame"})) {
        // The caller gets a pointer into this string, which therefore has to outlive the call; the
        // next such query overwrites it.
        static std::string toolbars;
        toolbars = listUserToolbars();
        // Without user toolbars the query stays unanswered here.
        if (!toolbars.empty()) {
            *static_cast<const char**>(out) = toolbars.c_str();
            isAnswered = 1;
        }
    }
    if (isPlacedAnew(key)) isAnswered = answerStandard(type, out, standard);
    // Comes after the standard answer and overwrites it where both apply. ATTACH gives 42, VISIBLE
    // and DOCKED give 2, whatever is stored.
    if (type == Integer && contains(key, {"qz_sketching_toolbar", "qz_profile_editor_toolbar", "CCToolbar"}))
        if (value == "VISIBLE" || value == "DOCKED" || value == "ATTACH") {
            *static_cast<int*>(out) = value == "ATTACH" ? atTheTop : isShown;
            isAnswered = 1;
        }
    // A dialog gets the caller's standard for these two, not the state in which it was last left.
    if (contains(key, {"Dialogs"}) && (value == "maximized" || value == "minimized")) isAnswered = answerStandard(type, out, standard);
    return isAnswered;
}

int applRegistryWriteFilter(const char* key) { return isPlacedAnew(key); }

int applResetOldToolbars() {
    int isOldLayout = 0;
    const int isRead = kit_das_getregistryvalue("Common", "ToolbarsV14Visible", 1, &isOldLayout, nullptr) == FNK_ERROR_OK;
    // Toolbars are touched only if the stored value is not 0 and the version text contains 14.
    // Otherwise the result merely tells whether the value could be read.
    if (!isOldLayout || !tool_match_wildcard("*14*", unx_get_version_text().c_str(), 0)) return isRead;
    applHideToolbars();
    ConvertToolbarsToV14Layout();
    return 1;
}
