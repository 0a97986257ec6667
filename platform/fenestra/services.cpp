/*
 * Provides texts by key, registry values, the clipboard text, registered callbacks and a few kept
 * values. The state lives in three places: the registry settings, the hooks and the kept values.
 * Most setters only store what they get and leave its use to other code. Registry access needs
 * das_initregistry with a root first; until then reading falls back to the given standard and
 * storing is refused.
 */
#include "fenestra/services.h"

#include <string>

#include "fenestra/inside/descriptions.h"
#include "fenestra/inside/hooks.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/tree.h"
#include "os/path.h"
#include "os/registry.h"

using namespace fenestra;

namespace {

enum { Integer = 1, Text = 4 };  // types of registry values

struct Registry_s {
    std::string root, branch;
    int (*read)(const char*, const char*, int, void*, const void*) = nullptr;
    int (*write)(const char*) = nullptr;

    // With root A, branch B and section C the key ends in A\B\C. An empty branch gives A\C,
    // without a doubled backslash.
    std::string Key(const char* section) const {
        return "Software\\Vorsk\\" + root + (branch.empty() ? "" : '\\' + branch) + '\\' + section;
    }
};
Registry_s registry;

struct Kept_s {  // told by callers, asked by a presenter
    int tolerance = 6;
    int exposeCursor = 0, waitCursor = 0, inPan = 0, formatBehaviour = 0, zoomParent = 0, tooltips = 0;
    std::string language = "enu";
    int charset = 0;
    std::string clipboard;
};
// Made at the first use, so that it is ready even for calls during static initialization.
Kept_s& Kept() {
    static Kept_s kept;
    return kept;
}

// Both arguments must have the same type. The constant answer lets a setter return this call
// directly.
template <class Value>
fnk_error Keep(Value& place, Value value) {
    place = value;
    return FNK_ERROR_OK;
}

}  // namespace

namespace fenestra {

Hooks_s& Hooks() {
    static Hooks_s hooks;
    return hooks;
}

bool MayShowToolbar(const std::string& toolbar) {
    // Only FNK_ERROR_REFUSED prevents showing; without a callback, or with another answer, the
    // toolbar may appear.
    return !Hooks().toolbarDisplayed || Hooks().toolbarDisplayed(toolbar.c_str()) != FNK_ERROR_REFUSED;
}

int Tolerance() { return Kept().tolerance; }

}  // namespace fenestra

// --- Texts ---------------------------------------------------------------------------------------

const char* das_getstring(const char* key) {
    if (!key || !*key) return key;
    // A key found in both classes takes its text from "string", since that one is searched first.
    for (const char* cls : {"string", "string_utf8"})
        if (const Object_s* text = SearchRoot(cls, key)) return KeepText(text->Text("LABEL"));
    return key;
}

fnk_error das_readail(const char* path, int (*check)(int object, const char* name)) {
    return path && ReadDescription(path, check) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

fnk_error das_setcurrentlanguage(const char* code, int charset) {
    // Refused before anything is stored, so language and charset stay a pair.
    if (!code || !*code) return FNK_ERROR_REFUSED;
    Kept().language = code;
    return Keep(Kept().charset, charset);
}

const char* das_getcurrentlanguage() { return Kept().language.c_str(); }

// --- Registry ------------------------------------------------------------------------------------

fnk_error das_initregistry(const char* root, int (*read)(const char*, const char*, int, void*, const void*), int (*write)(const char*)) {
    if (!root) return FNK_ERROR_REFUSED;
    // The branch becomes empty again, too: one that was set earlier must be set anew after this
    // call.
    registry = {root, {}, read, write};
    return FNK_ERROR_OK;
}

// Asks the registered callback, then the system's registry, and falls back to the standard at
// last. The answer is still FNK_ERROR_REFUSED when the standard was used, so a caller can tell a
// stored value from a default. Without a standard the output isn't touched here.
fnk_error das_getregistryvalue(const char* section, const char* name, int type, void* out, const void* standard) {
    if (!section || !name || !out || (type != Integer && type != Text)) return FNK_ERROR_REFUSED;
    if (!registry.root.empty()) {
        const std::string key = registry.Key(section);
        if (registry.read && registry.read(key.c_str(), name, type, out, standard) == 1) return FNK_ERROR_OK;
        if (type == Integer) {
            if (const auto value = os::RegGetInt(1, key, name)) {
                *static_cast<int32_t*>(out) = *value;
                return FNK_ERROR_OK;
            }
        } else if (auto value = os::RegGetString(1, key, name)) {
            // One buffer for the texts read here: the pointer handed out holds until the next text
            // is found, so callers copy what they want to keep.
            static std::string text;
            text = std::move(*value);
            *static_cast<const char**>(out) = text.c_str();
            return FNK_ERROR_OK;
        }
    }
    if (standard && type == Integer) *static_cast<int32_t*>(out) = *static_cast<const int32_t*>(standard);
    // The standard's own pointer is passed on, so it must live as long as the caller uses the
    // result.
    if (standard && type == Text) *static_cast<const char**>(out) = static_cast<const char*>(standard);
    return FNK_ERROR_REFUSED;
}

fnk_error das_setregistryvalue(const char* section, const char* name, int type, const void* value) {
    if (!section || !name || !value || registry.root.empty()) return FNK_ERROR_REFUSED;
    const std::string key = registry.Key(section);
    // The caller gets OK as if the value had been stored. This comes before the type is looked at.
    if (registry.write && registry.write(key.c_str()) == 1) return FNK_ERROR_OK;  // not to be stored
    // Other types end as false and are refused.
    const bool isStored = type == Integer ? os::RegSetInt(1, key, name, *static_cast<const int32_t*>(value))
                          : type == Text  ? os::RegSetString(1, key, name, static_cast<const char*>(value))
                                          : false;
    return isStored ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

const char* das_setregistrybranch(const char* branch) {
    static std::string previous;
    // The new branch is copied before `previous` changes. The pointer from the last call may
    // therefore be passed straight back to restore that branch. It holds only until the next call.
    // Null counts as the empty branch.
    previous = std::exchange(registry.branch, branch ? branch : "");
    return previous.c_str();
}

// The text is kept in this process; the notice about CLIPBOARD lets a listener pass it on. It is
// stored before the notice, so das_getclipboardtext already answers the new one.
fnk_error das_setclipboardtext(const char* text) {
    if (!text) return FNK_ERROR_REFUSED;
    Kept().clipboard = text;
    if (const Object_s* globals = SearchRoot("globals", "globals")) NotifyObject(Change_e::Changed, globals->id, "CLIPBOARD");
    return FNK_ERROR_OK;
}

const char* das_getclipboardtext() { return Kept().clipboard.c_str(); }

// --- Registered callbacks and kept values --------------------------------------------------------

fnk_error das_seteventcallback(int (*callback)(fnk_event_t*)) { return Keep(Hooks().event, callback); }
fnk_error das_setscrollhandler(int (*handler)(const char*, int)) { return Keep(Hooks().scroll, handler); }
fnk_error das_setframedeletedcallback(int (*callback)(const char*)) { return Keep(Hooks().frameDeleted, callback); }
fnk_error das_settoolbardisplayedcallback(int (*callback)(const char*)) { return Keep(Hooks().toolbarDisplayed, callback); }
fnk_error das_settoolbardeletedcallback(int (*callback)(const char*)) { return Keep(Hooks().toolbarDeleted, callback); }
fnk_error das_setpickcallback(int (*callback)(const char*, const double[3], int, int)) { return Keep(Hooks().pick, callback); }
fnk_error das_setpopupmenucallback(int (*callback)(fnk_popup_event_t*)) { return Keep(Hooks().popup, callback); }
fnk_error das_setmenuentrycallback(int (*callback)(const char*, const char*)) { return Keep(Hooks().menuEntry, callback); }

fnk_error das_sethelpcallback(int (*callback)(const char*, const char*, const char*, const char*, const char*, const char*)) {
    return Keep(Hooks().help, callback);
}

// Only looks whether the file can be found; its contents aren't read here.
fnk_error dah_loadtooltips(const char* file) { return file && os::FindPath(file) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
fnk_error dah_showtooltips(int shown) { return Keep(Kept().tooltips, shown); }

// A negative distance is refused and leaves the old one, which is 6 at the start; 0 is allowed.
fnk_error das_settolerance(int pixels) { return pixels < 0 ? FNK_ERROR_REFUSED : Keep(Kept().tolerance, pixels); }
fnk_error das_setexposecursor(int kind) { return Keep(Kept().exposeCursor, kind); }

fnk_error das_setwaitcursor(int shown) {
    // Told only on a change: two calls with 1 in a row send one notice.
    if (Kept().waitCursor != shown) NotifyCursor(shown);
    return Keep(Kept().waitCursor, shown);
}

fnk_error dau_setinpan(int panning) { return Keep(Kept().inPan, panning); }
int dau_getinpan() { return Kept().inPan; }
fnk_error dau_setformatcbbehaviour(int behaviour) { return Keep(Kept().formatBehaviour, behaviour); }
fnk_error dau_mdizoomparent(int zoomed) { return Keep(Kept().zoomParent, zoomed); }
