/*
 * Reads the definition files of dialogs: object blocks on one path, and pages, lists and common
 * tabs of components on the other. An object or component goes through fixed steps: its keyword
 * fills an InpDialogState_s, its header creates the object that becomes current, read_object reads
 * the body, and inp_build_class_dialog adds the frame. That order matters, since the later steps
 * work on the current object. Component pages also collect icons, which end in the list behind
 * inp_pages, while a reload holds the former object aside until its successor has been read.
 */
#include "components/inp/definition_files.h"

#include <algorithm>
#include <climits>
#include <optional>

#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "components/inp/fields.h"
#include "components/inp/input_definitions.h"
#include "components/inp/object_body.h"
#include "components/inp/tokens.h"
#include "dialogs/object/engine/dialog_names.h"
#include "fundora/directory.h"
#include "fundora/log.h"

namespace {

using enum InpMissing_e;

// Parts of a full component number: detail 12 of developer 3 becomes 12 + 30,000,000 + 1,000 =
// 30,001,012. They are 64 bits wide so that the sum can be checked against the range of int before
// it is narrowed.
constexpr int64_t detailOffset = 1'000, macroOffset = 1'000'000, developerFactor = 10'000'000;
constexpr size_t longestName = 81;

// Gives a keyword of objects.inp its fixed extension. A word that is not in the table must bring
// its own, from its last dot on.
struct ObjectKind_s {
    std::string_view word;
    const char* extension;
};
constexpr ObjectKind_s objectKinds[] = {
#include "components/inp/object_kinds.inc"
};

// Grows across files. A further page may move the elements, so a reference to one of them must not
// outlive the reading of another file.
std::vector<InpPage_s> pages;
std::unique_ptr<od_object_s> replaced;  // while reloading, till the new one has been read

// The position in the list is itself the flag value: usermacro gives 0, macro 1, userimport 2 and
// import 3. Reordering the words would change the flags, which are tested against OD_SYSTEM_NUMBER
// and OD_LISTED_MACRO. Any other word gives an empty result, which is not the same as 0.
std::optional<int> macroFlags(std::string_view word) {
    constexpr std::string_view words[] = {"usermacro", "macro", "userimport", "import"};
    const auto found = std::ranges::find(words, word);
    return found == std::end(words) ? std::optional<int>() : int(found - words);
}

bool rejectKeyword(const std::string& word) {
    inp_reject("Illegal key word '%s'\n", word.c_str());
    msgBell();
    return false;
}

// Leaves the number in the token, where the callers fetch it. Zero and negative numbers are
// rejected.
bool readMacroNumber(InpToken_s& token) {
    return inp_read_token(token) && (token.Integer() >= 1 || inp_reject("Illegal macro number'%s'\n", token.text.c_str()));
}

bool tellOfCutOffFile() { return inp_reject("Unexpected end of file\n"); }

// --- objects.inp

bool selectObjectDialog(const std::string& word, InpDialogState_s& state) {
    if (macroFlags(word)) return od_find_or_create_object_dialog("macro", ".m", "");  // the frame stays that of the block before
    // One state serves the whole file, so what the block before has set must be overwritten here.
    state.kind = INP_PLAIN_DIALOG;
    state.assemblyType = word == "steelassembly" ? 1 : word == "precastassembly" ? 2 : word == "insituassembly" ? 3 : 0;
    state.hasFileRow = state.assemblyType || word == "pour_object" || word == "pour_break";
    if (state.assemblyType) state.kind = INP_ASSEMBLY_DIALOG;

    const auto kind = std::ranges::find(objectKinds, word, &ObjectKind_s::word);
    if (kind == std::end(objectKinds)) {
        // The last dot parts name and extension: "a.b.c" gives "a.b" and ".c", and its earlier dot
        // turns the file row on, while "ab.c" gets none. A word without a dot, or with its only
        // dot in front, is rejected.
        const size_t dot = word.rfind('.');
        if (dot == std::string::npos || dot == 0) return rejectKeyword(word);
        state.hasFileRow = word.find('.') < dot;
        return od_find_or_create_object_dialog(word.substr(0, dot), word.substr(dot), "");
    }
    // The layout is handed over only when the drawing dialog has a name other than the keyword.
    const auto drawing = [&](const std::string& name, const char* layout) {
        return od_find_or_create_object_dialog(name, kind->extension, name == word ? "" : layout);
    };
    if (word == "singledrawing") return drawing(od_single_drawing_dialog_name(), "gratSinglePartDrawingAttributes");
    if (word == "assemblydrawing") return drawing(od_assembly_drawing_dialog_name(), "gratAssemblyDrawingAttributes");
    if (word == "castunitdrawing") return drawing(od_cast_unit_drawing_dialog_name(), "gr_cast_unit_new_draw_attrib_proto");
    return od_find_or_create_object_dialog(word, kind->extension, "");
}

// BadHeader always puts "Error in reading" into the log. GivenUp does so only when the file was
// cut off or no block had been finished.
enum class Outcome_e { Read, GivenUp, BadHeader };

// Returns Read only after the dialog has been built. The number passed in counts for other words
// than macros, whose line brings its own.
Outcome_e readObjectBlock(const std::string& word, int number, InpDialogState_s& state) {
    InpToken_s token;
    const std::optional flags = macroFlags(word);
    if (!selectObjectDialog(word, state) || !(flags ? readMacroNumber(token) : inp_read_token(token)) || !inp_expect(token, CommaAfter))
        return Outcome_e::GivenUp;
    // Must come before the next read, which overwrites the token with the name. With the bit
    // OD_SYSTEM_NUMBER macro 5 becomes 1,000,005, and a sum too large for int is held at INT_MAX.
    if (flags) number = int(std::min<int64_t>(token.Integer() + (*flags & OD_SYSTEM_NUMBER ? macroOffset : 0), INT_MAX));
    if (!inp_read_item(token, BracketAfter) || !inp_read_opening_brace()) return Outcome_e::BadHeader;

    od_make_object_current(od_create_object(number, od_cut_text(token.text, longestName), state.level));
    inp_set_usual_class_settings();
    od_current_object()->flags = flags.value_or(0);
    // The state outlives the block, so the tabs and welds of the one before must go, or they would
    // turn up in this dialog.
    state.tabs.clear();
    state.weldCount = 0;
    state.weldPicture.clear();
    // read_object needs a list for icons. This one is dropped with the block, as only component
    // pages keep theirs.
    std::vector<od_component_entry_s> icons(1);
    if (bool weldingFailed = false; !read_object(state, icons, weldingFailed)) return Outcome_e::GivenUp;
    inp_build_class_dialog(state);
    return Outcome_e::Read;
}

// While the rebar counter is below 6, the position goes back to the start of the block, so the
// first one is read six times and creates the objects 1 to 6. A second rebar block would be read
// once, as number 7. Each pass adds to blocks.
Outcome_e readObjectBlocks(int level, int& blocks) {
    constexpr int rebarKinds = 6;  // the first block of a file describes them all
    InpDialogState_s state{.level = level, .isOfObject = true};
    for (int rebars = 0;; ++blocks) {
        const InpPosition_s beginning = inp_position();
        InpToken_s kind;
        // Running out of keywords is the regular end, unless the file broke off within a word.
        if (!inp_read_keyword(kind)) return inp_file_ended_in_a_word() ? Outcome_e::BadHeader : Outcome_e::Read;
        const bool isRebar = kind.text == "rebar";
        if (const Outcome_e outcome = readObjectBlock(kind.text, isRebar ? ++rebars : 1, state); outcome != Outcome_e::Read) return outcome;
        if (isRebar && rebars < rebarKinds) inp_return_to(beginning);
    }
}

// --- Component files

std::unique_ptr<od_object_s> takeObject(od_class_s& dialog, int number) {
    // Without an object of this number the result is null and the dialog stays unchanged.
    const auto found = std::ranges::find(dialog.objects, number, [](const auto& object) { return object->number; });
    if (found == dialog.objects.end()) return nullptr;
    // Both pointers are cleared first, as they might lead to the object that is about to leave the
    // dialog.
    dialog.current = nullptr;
    *od_current_attribute() = nullptr;
    std::unique_ptr<od_object_s> object = std::move(*found);
    // The move has left a null entry, so that test must come before the number is read. Further
    // objects of the same number are destroyed.
    std::erase_if(dialog.objects, [number](const auto& other) { return !other || other->number == number; });
    return object;
}

// What a file with a fault has left would be worth less than the component that the user had.
void keepReplaced(std::unique_ptr<od_object_s> old) {
    // Null means that nothing was set aside: no reload, no object of that number, or a header that
    // failed before creating one.
    if (!old) return;
    od_class_s& dialog = *old->objectDialog;
    // The result is dropped, which destroys the partly read successor. It has the same number and
    // would be found before the old one.
    takeObject(dialog, old->number);
    dialog.current = dialog.objects.emplace_back(std::move(old)).get();
}

// One that stands in its own dialog is named after its file.
od_object_s& createComponent(const InpComponentFile_s& file, const char* sharedDialog, int number, std::string name) {
    od_class_s* dialog = nullptr;
    if (sharedDialog) {
        // The first letter makes the extension: "joint" gives ".j" and "macro" gives ".m", the
        // same as for macros in objects.inp.
        dialog = od_find_or_create_object_dialog(sharedDialog, std::string(".") + sharedDialog[0], "");
    } else {
        name = toolStripExtension(tools::GetFileName(file.name));
        // Replaces the number from the file, which is why callers check the range only for shared
        // dialogs.
        number = 1;
        dialog = od_find_or_create_object_dialog(name, ".p_", "");
    }
    if (inp_is_reloading()) replaced = takeObject(*dialog, number);  // it would be found first
    od_object_s& object = *od_create_object(number, od_cut_text(name, longestName), 0);
    // A value above 0 is what makes add_dialog_buttons offer Get and Modify.
    object.iconMenuNumber = 1;
    return object;
}

// True when the flag of the record is set, or when its name can be read and is empty. Such a
// plug-in gets no Create button.
bool isStartedByItself(const std::string& plugin) {
    std::string dialog;
    return GetPluginRecordFlag(plugin) || (GetPluginRecordName(plugin, dialog) && dialog.empty());
}

// Developer id 215 already gives 2,150,000,000, which is above the INT_MAX of 2,147,483,647.
bool fitsComponentNumber(int64_t number) { return number >= INT_MIN && number <= INT_MAX; }

// Notes faults in isSound and reads on, so that one pass can report several; only a failed read or
// a number out of range ends it at once. The object is thus created even under a faulty header,
// and during a reload readComponent then puts the former one back.
bool inp_read_component_header(const InpComponentFile_s& file, InpDialogState_s& state) {
    InpToken_s token;
    // The developer id may be left out of the header, and then the group of the file stands in for
    // it.
    int number = -1, developer = file.group;
    bool isSound = true;  // a fault does not stop the header
    if (!inp_read_token(token)) return false;
    const std::string numberText = token.text;
    if (!inp_scan_integer(token.text, number) || number == -1) isSound = inp_reject("Illegal joint number: '%s'\n", token.text.c_str());
    if (token.delimiter != ',') isSound = inp_reject("Missing comma , : '%s %c'\n", token.text.c_str(), token.delimiter);
    if (!inp_read_token(token)) return false;
    const std::string name = token.text;
    if (token.delimiter == ',') {
        if (!inp_read_token(token)) return false;
        if (!inp_scan_integer(token.text, developer)) isSound = inp_reject("Illegal developer id: '%s'\n", token.text.c_str());
    }
    // The &= evaluates its right side whatever isSound holds, so bracket and brace are read after
    // a fault as well; && would skip them.
    isSound &= inp_expect(token, BracketAfter);
    isSound &= inp_read_opening_brace();

    const bool hasOwnDialog = file.isCustom || file.isPlugin;
    const int64_t full = number + developerFactor * developer + (state.componentKind == INP_DETAIL ? detailOffset : 0);
    if (!hasOwnDialog && !fitsComponentNumber(full)) return inp_reject("Illegal joint number: '%s'\n", numberText.c_str());
    createComponent(file, hasOwnDialog ? nullptr : "joint", int(full), name);
    inp_set_usual_class_settings(state.componentKind);
    state.kind = INP_JOINT_DIALOG;
    state.hasModeMenu = true;
    return isSound;
}

// Unlike the component header, this one stops at the first fault, before any object has been
// created or set aside.
bool inp_read_macro_header(const InpComponentFile_s& file, const std::string& word, InpDialogState_s& state) {
    InpToken_s number, name;
    if (!readMacroNumber(number)) return false;
    if (number.delimiter != ',') return inp_reject("Missing comma , : '%s %c'\n", number.text.c_str(), number.delimiter);
    if (!inp_read_item(name, BracketAfter) || !inp_read_opening_brace()) return false;

    const bool isPlugin = word == "plugin", hasOwnDialog = isPlugin || file.isCustom;
    // "plugin" is not one of the macro words, so it falls back to OD_PLUGIN_DIALOG.
    const int flags = macroFlags(word).value_or(OD_PLUGIN_DIALOG);
    const int64_t full = number.Integer() + developerFactor * file.group + (flags & OD_SYSTEM_NUMBER ? macroOffset : 0);
    if (!hasOwnDialog && !fitsComponentNumber(full)) return inp_reject("Illegal macro number'%s'\n", number.text.c_str());
    od_object_s& object = createComponent(file, hasOwnDialog ? nullptr : "macro", int(full), name.text);
    inp_set_usual_class_settings();
    const std::string& plugin = object.objectDialog->name;
    const bool isLoaded = isPlugin && IsPluginName(plugin);
    constexpr int loadedPlugin = 16;
    // A custom "macro" loses its flags, so readComponent gives its icons the kind 1.
    object.flags = isLoaded ? flags | loadedPlugin : file.isCustom && word == "macro" ? 0 : flags;
    state.kind = (isPlugin ? isLoaded : file.isCustom) ? INP_POSITIONED_DIALOG : INP_PLAIN_DIALOG;
    state.hasModeMenu = hasOwnDialog;
    // Only a permission: add_dialog_buttons shows Create just for an object without input steps
    // that is no listed macro.
    state.hasCreate = isPlugin ? !isStartedByItself(plugin) : !file.isCustom;
    return true;
}

// The class can turn a known word into a seam: "joint" with coJointUserSeam gives INP_SEAM. A
// detail class changes nothing, and an unknown word stays INP_NO_KIND, so that readComponent can
// reject it.
InpComponentKind_e componentKind(const std::string& word, const InpComponentFile_s& file) {
    const InpComponentKind_e kind = word == "joint" || word == "userjoint"     ? INP_CONNECTION
                                    : word == "detail" || word == "userdetail" ? INP_DETAIL
                                    : word == "seam"                           ? INP_SEAM
                                    : word == "seam_detail"                    ? INP_SEAM_DETAIL
                                                                               : INP_NO_KIND;
    const InpComponentKind_e custom = inp_custom_component_kind(file.className);
    return kind != INP_NO_KIND && (custom == INP_SEAM || custom == INP_SEAM_DETAIL) ? custom : kind;
}

bool readComponent(const InpComponentFile_s& file, const std::string& word, InpPage_s& page, bool& weldingFailed) {
    InpDialogState_s state{.hasFileRow = true, .hasHelp = true, .allowsMultiple = file.allowsMultiple};
    state.componentKind = componentKind(word, file);
    const bool isMacro = macroFlags(word) || word == "plugin";
    if (!isMacro && state.componentKind == INP_NO_KIND) return rejectKeyword(word);
    // The page already holds its logo and perhaps icons of earlier components, whose numbers must
    // not be overwritten below.
    const size_t firstIcon = page.icons.size();
    replaced = nullptr;
    const bool isRead = (isMacro ? inp_read_macro_header(file, word, state) : inp_read_component_header(file, state)) &&
                        read_object(state, page.icons, weldingFailed);
    // Empties the shared pointer whether or not the reading went well. After a success the former
    // object is destroyed on return.
    std::unique_ptr<od_object_s> old = std::move(replaced);
    if (!isRead) {
        keepReplaced(std::move(old));
        return false;
    }
    inp_build_class_dialog(state);
    const od_object_s& object = *od_current_object();
    for (od_component_entry_s& icon : std::span(page.icons).subspan(firstIcon)) {
        icon.number = object.number;
        icon.secondaries = object.repeatCount;
        icon.kind = !isMacro ? 0 : object.flags & OD_SYSTEM_NUMBER ? 2 : 1;
    }
    return true;
}

// page(name [, logo])
bool read_page_header(InpPage_s& page) {
    InpToken_s name, logo;
    if (!inp_read_token(name)) return false;
    // An empty result means that there is no text for this key. The name itself is then used, cut
    // at 31 instead of 29.
    const std::string text = name.text.empty() ? "" : msgGetTextOrDefault("j_d", name.text, "");
    page.name = text.empty() ? od_cut_text(name.text, 31) : od_cut_text(text, 29);
    if (!(name.delimiter == ',' ? inp_read_item(logo, Bracket) : inp_expect(name, Bracket))) return false;
    page.icons.emplace_back().bitmap = logo.text.empty() ? "page_logo" : inp_without_bmp_ending(od_cut_text(logo.text, 31));
    return true;
}

// A component counts only when it was read to its end, as a fault leaves the loop before the
// increment. One is enough for true, but the page joins the list only at its closing brace, and
// never for a plug-in.
bool inp_read_page_block(const InpComponentFile_s& file, int number) {
    InpPage_s page;
    page.number = number;
    if (!read_page_header(page) || !inp_read_opening_brace()) return false;
    int components = 0;
    bool weldingFailed = false;
    for (InpToken_s token; inp_read_keyword(token); ++components) {
        if (token.delimiter == '}') {
            if (!file.isPlugin && components) pages.push_back(std::move(page));
            break;
        }
        if (!readComponent(file, token.text, page, weldingFailed)) break;
    }
    if (!components && weldingFailed) inp_reject("Error in welding definitions\n");
    return components > 0;
}

bool readTopLevelTab() {
    if (od_class_s* dialog = *od_current_object_dialog()) dialog->current = nullptr;  // it belongs to no component
    InpDialogState_s state;
    int partLines = 0;
    return read_tab_page_block(state, partLines);
}

// pageCounter rises for each page that is tried, even one that fails, and hands the numbering on
// to the caller. Lists all get INP_LIST_PAGE and leave it alone.
bool readComponentBlocks(const InpComponentFile_s& file, int& pageCounter) {
    int blocks = 0;
    for (InpToken_s token; inp_read_keyword(token); ++blocks) {
        const char* word = token.text.c_str();
        bool isRead = false;
        if (token.text == "page")
            isRead = inp_read_page_block(file, ++pageCounter) || inp_reject("Error in reading page block '%s'\n", word);
        else if (token.text == "list")
            isRead = inp_read_page_block(file, INP_LIST_PAGE);
        else if (token.text == "tab_page")
            isRead = readTopLevelTab() || inp_reject("Error in reading common tab page '%s'\n", word);
        else
            return inp_reject("Illegal position_typeword '%s'\n", word);
        // Comes before the test of isRead, so that a file cut off in a block fails even when
        // earlier blocks were read.
        if (!inp_file_is_open()) return tellOfCutOffFile();
        if (!isRead) break;
    }
    return inp_file_ended_in_a_word() ? tellOfCutOffFile() : blocks > 0;
}

}  // namespace

bool appl_read_object_parameters(const std::string& plainPath, int level) {
    const std::string path = appl_get_preferred_file_name(plainPath);
    const InpFile_c file(path);
    if (!file) {
        // At the other levels a missing file leaves only a line in the log.
        if (level == 5) {
            msgBell();
            logPrintf(1, "Error opening QZ_INP/%s\n", tools::GetFileName(path).c_str());
        }
        logPrintf(1, "%s %s\n", path.c_str(), "does not exist");
        return false;
    }
    const InpTextLengthScope_c longTexts(79);
    int blocks = 0;
    const Outcome_e outcome = readObjectBlocks(level, blocks);
    const bool isRead = outcome == Outcome_e::Read, isCutOff = !isRead && !inp_file_is_open();
    if (isCutOff) tellOfCutOffFile();
    if (!isRead && (isCutOff || !blocks || outcome == Outcome_e::BadHeader)) {
        msgBell();
        logPrintf(1, "Error in reading %s\n", path.c_str());
    }
    logPrintf(1, "%s %s\n", path.c_str(), isCutOff ? "is cut off" : "loaded");
    return isRead;
}

bool applReadInputParameters(const InpComponentFile_s& description, int& pageCounter) {
    // The first file that opens decides the result: a fault in the preferred one does not lead to
    // the second.
    for (const std::string& path : {appl_get_preferred_file_name(description.name), description.path})
        if (const InpFile_c file(path); file) return readComponentBlocks(description, pageCounter);
    msgBell();
    logPrintf(1, "Error opening input file: %s\n", description.path.c_str());
    return false;
}

const std::vector<InpPage_s>& inp_pages() { return pages; }

// With an empty suffix the name comes back unchanged.
std::string appl_get_preferred_file_name(const std::string& name) {
    const std::string extension = tools::GetFileNameExtension(name);
    return name.substr(0, name.size() - extension.size()) + optOptions_c::Get().GetString("QZ_PREFERED_INP_FILE_SUFFIX") + extension;
}
