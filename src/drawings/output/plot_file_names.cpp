/*
 * Makes the names of plot files from templates, or from the drawing's key where there is no
 * template. A template is chosen by the kind of drawing and expanded into a name; then the kind is
 * added if another drawing would have the same name, and last the revision. Other functions go the
 * opposite way and tell whether an existing file has the name of a drawing. During a run the paths
 * in use are kept in "taken", so plotfile_begin_run has to come before the first plotfile_take of
 * a run.
 */
#include "drawings/output/plot_file_names.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/code_page.h"
#include "dialogs/questions/replacing.h"
#include "drawings/output/former_prints.h"
#include "drawings/output/plot_settings.h"
#include "drawings/production/drawing_services.h"
#include "fundora/directory.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "plana/marks.h"
#include "plana/records/list_entry.h"

namespace {

constexpr const char* separators = "/\\";

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool has(std::string_view text, std::string_view piece) { return text.find(piece) != text.npos; }
std::string option(const char* name) { return optOptions_c::Get().GetString(name); }

std::string replaced(std::string text, std::string_view from, char to) {
    std::ranges::replace_if(
        text, [&](char c) { return from.find(c) != from.npos; }, to);
    return text;
}

// The key is held by reference, so a request must not outlive the string it was made with. isOnly
// says that a fixed text may serve as the whole name, as no second drawing could get it.
struct Request_s {
    int drawing;
    const std::string& nameKey;
    bool withRevision, isOnly;
};

// Behind ".": which character stands for "_" in the name; none drops it, a separator keeps it.
std::string nameFor(const std::string& nameKey, std::string_view format) {
    // For the key "W[P_1]" the name is "P_1"; ".-" makes it "P-1", "." makes it "P1" and "./"
    // leaves it. Dots in the name have become "_" before, so they are replaced as well.
    std::string name = plotfile_default_name(nameKey, false, false);
    if (!format.starts_with('.')) return name;
    const std::string_view by = format.substr(1);
    if (by.empty() || by[0] == '?')
        std::erase(name, '_');
    else if (!has(separators, by.substr(0, 1)))
        std::ranges::replace(name, '_', by[0]);
    return name;
}

std::string textOf(const drawings::PropertyValue_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const int* number = std::get_if<int>(&value)) return std::to_string(*number);
    return tools::ShortestNumber(std::get<double>(value));
}

// Without a revision the text is empty, which also switches off a conditional text in the
// template.
std::string revisionOf(int drawing, bool isMark) {
    const int number = models().GetLastRevision(drawing);
    return number <= 0 ? "" : isMark ? gr_drawing_revision_text(drawing, true) : std::to_string(number);
}

// Gets one piece of the template between percent signs. If the drawing cannot be read, each piece
// gives nothing, plain text included, so the whole name is empty and nameBy takes the usual one.
std::string plotfile_expand_token(std::string_view piece, const Request_s& request) {
    db_drawing_c_tag entry;
    if (!request.drawing || !plana().ReadDrawingEntry(request.drawing, entry)) return {};
    const size_t condition = piece.find('?');
    const std::string_view token = piece.substr(0, condition);
    std::string value;
    if (token.starts_with("DRAWING_TITLE") || token.starts_with("TITLE")) {
        value = entry.name;
    } else if (token.starts_with("DRAWING_NAME")) {
        // What follows the twelve characters of DRAWING_NAME is the format, such as ".-".
        value = nameFor(entry.key, token.substr(12));
    } else if (token.starts_with("NAME")) {
        value = nameFor(entry.key, token.substr(4));
    } else if (token.starts_with("DRAWING_REVISION") || token.starts_with("REV")) {
        if (request.withRevision) value = revisionOf(entry.id, has(token, "MARK"));
    } else if (token.starts_with("UDA:")) {
        if (drawings::PropertyValue_t found; plana().GetModelUserProperty(entry.id, std::string(token.substr(4)), found))
            value = textOf(found);
    } else if (token.starts_with("TPL:")) {
        plana().GetReportProperty(std::string(token.substr(4)), entry.id, value);
    } else {
        // Plain text returns before separators are replaced, so a template can name folders.
        return std::string(piece);
    }
    // For "REV?_r" the token is "REV" and the revision is replaced by "_r"; without a revision the
    // value stays empty.
    if (condition != piece.npos && !value.empty()) value = piece.substr(condition + 1);
    // A separator inside a title or property must not create a folder, so it becomes "_".
    return replaced(std::move(value), separators, '_');
}

bool hasTokens(std::string_view pattern) {
    const size_t first = pattern.find('%');
    // At least one character has to stand between the two signs: "%%" holds no token, and "%s" has
    // one sign and is left to the caller.
    return first != pattern.npos && pattern.find('%', first + 2) != pattern.npos;
}

std::string plotfile_apply_template(const std::string& pattern, const std::string& usual, const Request_s& request) {
    if (hasTokens(pattern)) {
        std::string name;
        for (const std::string& piece : applSplitAtSeparator(pattern, '%')) name += plotfile_expand_token(piece, request);
        return name;
    }
    // The first "%s" is replaced by the usual name: "x_%s.dwg" with "P_1" gives "x_P_1.dwg".
    if (const size_t place = pattern.find("%s"); place != pattern.npos) return std::string(pattern).replace(place, 2, usual);
    if (!pattern.empty() && tool_exist_directory(pattern)) return applJoinPath(pattern, usual);
    // A fixed text would give all drawings of a run the same name. Empty tells nameBy to use the
    // usual name.
    return request.isOnly ? pattern : "";
}

// Compares beginnings, so "%REV_MARK%" counts as well.
bool hasRevisionToken(const std::string& pattern) { return has(pattern, "%REV") || has(pattern, "%DRAWING_REV"); }

std::string withEnd(const std::string& name, const std::string& end) {  // before the extension
    // The extension includes its dot: "P_1.dwg" with the end "A" becomes "P_1_A.dwg".
    const size_t at = name.size() - tools::GetFileNameExtension(name).size();
    return end.empty() ? name : name.substr(0, at) + '_' + end + name.substr(at);
}

std::string plotfile_add_revision(const std::string& name, int drawing) { return withEnd(name, gr_drawing_revision_text(drawing)); }

std::string nameBy(const std::string& pattern, const Request_s& request) {
    const std::string usual = plotfile_default_name(request.nameKey, true, true);
    const std::string name = plotfile_apply_template(pattern, usual, request);
    return name.empty() ? usual : name;
}

// Behind a name that two drawings have. A whole word: a single letter would be taken for a revision.
std::string kindIn(const std::string& nameKey) {
    switch (nameKey.empty() ? ' ' : nameKey[0]) {
        case 'W': return "part";
        case 'A': return "assembly";
        case 'C': return "cast_unit";
        default: return "drawing";
    }
}

// A part and its assembly may have one mark, and so may two parts but for its capitals, which workshops' file systems ignore. Then the file
// of the assembly, or of the later drawing, names its kind, also when it is written alone: it would take the place of the other one's.
// typed: the template of all kinds; empty: each has its own.
bool isNameOfAnother(const std::string& name, const std::string& typed, const Request_s& request) {
    const std::string& nameKey = request.nameKey;
    // The order decides who yields. The loop stops after the drawing's own kind, so a part is
    // compared with parts, an assembly with parts and assemblies, and a cast unit with all three.
    constexpr std::string_view kinds = "WAC";
    if (nameKey.empty() || !has(kinds, nameKey.substr(0, 1))) return false;
    for (const char kind : kinds) {
        const bool isSameKind = nameKey.starts_with(kind);
        for (const int other : drawings::FindDrawingsAlike(kind + nameKey.substr(1))) {
            const std::string key = plana().GetDatabaseNameOfDrawing(other);
            // Within one kind the lower number keeps the plain name: of drawings 12 and 30 with
            // the same name, 30 gets the kind added. Without this both would change their names.
            if (isSameKind && (key == nameKey || other > request.drawing)) continue;
            // The other drawing is asked for the name that its own template would give it, without
            // revision, as the caller's is. Equal marks under different templates therefore do not
            // clash.
            if (tools::AsciiLower(nameBy(typed.empty() ? MakePlotFileName(other) : typed, {other, key, false, false})) ==
                tools::AsciiLower(name))
                return true;
        }
        if (isSameKind) return false;
    }
    return false;
}

std::string plotfile_name(const std::string& typed, const Request_s& request) {
    const std::string pattern = typed.empty() ? MakePlotFileName(request.drawing) : typed;
    // Names are compared without revisions, so that a drawing keeps its name of kind when one of
    // the two is revised.
    const std::string unrevised = nameBy(pattern, {request.drawing, request.nameKey, false, request.isOnly});
    std::string name = nameBy(pattern, request);
    // The kind goes in before the revision: "P_1" becomes "P_1_part" and then "P_1_part_A".
    if (isNameOfAnother(unrevised, typed, request)) name = withEnd(name, kindIn(request.nameKey));
    // A template that places the revision itself does not get it a second time at the end.
    return request.withRevision && !hasRevisionToken(pattern) ? plotfile_add_revision(name, request.drawing) : name;
}

std::string plotfile_resolve_directory(std::string folder) {
    if (folder.empty()) folder = option("QZ_DRAWING_PLOT_FILE_DIRECTORY");
    if (folder.empty()) return {};
    folder = NormalizePathSeparators(folder);
    if (folder.starts_with("./")) folder.erase(0, 2);
    // Neither a leading slash nor a colon means a folder under the model: "./plots" has become
    // "plots" and goes there.
    if (!folder.starts_with('/') && !has(folder, ":")) folder = applJoinPath(db_get_project_directory_name(), folder);
    if (!tool_exist_directory(folder)) tool_mkdir(folder);
    return folder;
}

std::map<std::string, std::string> taken;  // by this run: names in lower case, as they are

// Gives one key for all spellings of a path, so "./A.dwg" and "a.dwg" meet in "taken". If no
// absolute path can be made, the path is used as it is.
std::string wholeInLowerCase(const std::string& path) {
    std::error_code hasNoFolder;
    std::filesystem::path whole = std::filesystem::absolute(path, hasNoFolder);
    if (hasNoFolder) whole = path;
    return tools::AsciiLower(whole.lexically_normal().string());
}
diaReplacing_c replacing;

}  // namespace

std::string MakePlotFileName(int drawing) {
    const char* name = nullptr;
    switch (plana().GetDrawingKind(drawing)) {
        case drawings::KIND_SINGLE_PART: name = "QZ_DRAWING_PLOT_FILE_NAME_W"; break;
        case drawings::KIND_ASSEMBLY: name = "QZ_DRAWING_PLOT_FILE_NAME_A"; break;
        case drawings::KIND_GENERAL: name = "QZ_DRAWING_PLOT_FILE_NAME_G"; break;
        case drawings::KIND_MULTI: name = "QZ_DRAWING_PLOT_FILE_NAME_M"; break;
        case drawings::KIND_CAST_UNIT: name = "QZ_DRAWING_PLOT_FILE_NAME_C"; break;
        default: break;
    }
    const std::string pattern = name ? option(name) : "";
    // Kinds without an option or with an empty one share the general template. That may be empty
    // too, and then the usual name is used.
    return pattern.empty() ? option("QZ_DRAWING_PLOT_FILE_NAME") : pattern;
}

// Takes the text in brackets, or without brackets the first letter and what follows the last
// space: "W[P.1]" gives "P.1" and "W  12" gives "W_12". With keepsDots an option can preserve the
// dot; otherwise the first becomes "P_1".
std::string plotfile_default_name(const std::string& key, bool keepsDots, bool withKind) {
    std::string name;
    // General and multi drawings keep their letter in front, so "G[1]" gives "G1" and does not
    // meet the name of a part "1".
    if (withKind && (key.starts_with('M') || key.starts_with('G'))) name = key[0];
    const size_t open = key.find('['), close = key.find(']', std::min(open, key.size()));
    if (open != key.npos && close != key.npos)
        name += key.substr(open + 1, close - open - 1);
    else if (!key.empty())
        name += key.substr(0, 1) + '_' + key.substr(std::max<size_t>(key.rfind(' ') + 1, 1));
    name = replaced(tools::CutUtf8(name, 255), separators, '_');
    return keepsDots && optOptions_c::Get().GetBool("QZ_USE_DRAWING_NAME_AS_PLOT_FILE_NAME") ? name : replaced(std::move(name), ".", '_');
}

std::string plotdip_make_plot_file_name(int drawing, const std::string& nameKey, bool isOnly, bool withFolder) {
    const plotdip_dialog_t& dialog = plotdip_record();
    const bool withRevision = dialog.add_revision_info_to_filename;
    // When no file was asked for, the empty text leads to the folder of the option and not to the
    // one in the dialog.
    const std::string folder = plotfile_resolve_directory(dialog.plot_to_file ? dialog.file_name : "");
    std::string name = plotfile_name({}, {drawing, nameKey, withRevision, isOnly});
    // Without a folder, one that comes from the template is dropped too.
    if (!withFolder) name = tools::GetFileName(name);
    name = cpMakeFileName(name.c_str());
    return withFolder && !folder.empty() ? applJoinPath(folder, name) : name;
}

// Lists what earlier prints may be called, one list for each revision from the last down to none.
// For "P_1" of a part with revision text "A" these are "P_1_A", "P_1_part_A" and "P_1_A_W".
std::vector<std::vector<std::string>> plotfile_former_names(int drawing, const std::string& nameKey) {
    const std::string pattern = MakePlotFileName(drawing);
    // Here the revision stands somewhere inside the name, so adding ends to a plain name would not
    // find it.
    if (hasRevisionToken(pattern)) return {};
    const std::string plain = nameBy(pattern, {drawing, nameKey, false, false});
    std::vector<std::vector<std::string>> names;
    for (int number = std::max(models().GetLastRevision(drawing), 0); number >= 0; --number) {
        const std::string revision = number ? gr_revision_text(drawing, number) : "", revised = withEnd(plain, revision);
        const std::string ofKind = withEnd(withEnd(plain, kindIn(nameKey)), revision);
        const std::string ofKindOnce = withEnd(revised, nameKey.substr(0, 1));  // by earlier versions
        std::vector<std::string>& ofRevision = names.emplace_back();
        for (const std::string& name : {revised, ofKind, ofKindOnce}) ofRevision.push_back(cpMakeFileName(name.c_str()));
    }
    return names;
}

// Puts the kind into the name of an existing file: with the name "P_1", "P_1_A.dwg" becomes
// "P_1_part_A.dwg". The second round, with the revision, is for templates that contain it. Empty
// when the file has neither name.
std::string plotfile_name_of_kind(int drawing, const std::string& nameKey, const std::string& file) {
    for (const bool withRevision : {false, true}) {
        const std::string name = tools::GetFileName(nameBy(MakePlotFileName(drawing), {drawing, nameKey, withRevision, false})),
                          plain = cpMakeFileName(name.c_str()), rest = file.starts_with(plain) ? file.substr(plain.size()) : "";
        // The next character must end the name, or "P_10.dwg" would be taken for a file of "P_1".
        if (rest.starts_with('.') || rest.starts_with('_')) return plain + '_' + kindIn(nameKey) + rest;
    }
    return {};
}

bool plotfile_is_called_so(const std::string& nameKey, const std::string& file) {
    const std::string name = tools::GetFileName(plotfile_name({}, {plana().FindDrawing(nameKey), nameKey, false, false})),
                      start = cpMakeFileName(name.c_str());
    // A file that ends right after the name also counts, because an empty piece is found in any
    // text. The check of the beginning comes first and keeps substr within the file's length.
    return file.starts_with(start) && has("._", file.substr(start.size(), 1));
}

bool plotfile_is_beside_another(const std::string& nameKey, const std::string& file) {
    std::string name = file.substr(0, file.size() - tools::GetFileNameExtension(file).size());
    // plotfile_take may have put a number behind the kind, so "P_1_part2" is cut back to
    // "P_1_part" before the end is compared.
    name.resize(name.find_last_not_of("0123456789") + 1);
    return name.ends_with('_' + kindIn(nameKey)) && plotfile_is_called_so(nameKey, file);
}

std::string plotfile_make_name(int drawing, const std::string& nameKey, const std::string& folderOrTemplate, bool withRevision, bool isOnly,
                               bool withFolder) {
    // An existing folder is just the place, and the name then follows the template of the
    // drawing's kind. Anything else is taken as the template.
    const bool isFolder = !folderOrTemplate.empty() && tool_exist_directory(folderOrTemplate);
    std::string folder = isFolder ? folderOrTemplate : plotfile_resolve_directory({});
    std::string name = plotfile_name(isFolder ? "" : folderOrTemplate, {drawing, nameKey, withRevision, isOnly});
    // A folder inside the name wins over the one chosen above. It is split off first, so that
    // cpMakeFileName gets the bare name.
    if (name.find_first_of(separators) != name.npos) {
        folder = tool_get_dir_from_filename(name);
        name = tools::GetFileName(name);
    }
    name = cpMakeFileName(name.c_str());
    return withFolder && !folder.empty() ? applJoinPath(folder, name) : name;
}

// Changes the typed text into the folder that it made. An empty text, a template or an existing
// folder is accepted as it is.
bool plotfile_make_folder(std::string& typed) {
    if (typed.empty() || has(typed, "%") || tool_exist_directory(typed)) return true;
    const std::string extension = tools::AsciiLower(tools::GetFileNameExtension(typed));
    // For the path of a CAD file the folder around it is meant: "out/all.dxf" becomes "out", which
    // is then created under the model.
    if (extension == ".dxf" || extension == ".dwg") typed = tool_get_dir_from_filename(typed);
    if (typed.empty()) return true;
    if (std::filesystem::path folder = NormalizePathSeparators(typed); folder.is_relative())
        typed = applJoinPath(db_get_project_directory_name(), folder.lexically_normal().string());
    std::error_code error;
    std::filesystem::create_directories(typed, error);
    // Whether the folder exists decides, not the error of creating it.
    return tool_exist_directory(typed);
}

std::string plotfile_add_extension(const std::string& path, std::string_view extension) {
    if (extension.starts_with('.')) extension.remove_prefix(1);
    const std::string end = '.' + std::string(extension);
    // "dwg" and ".dwg" are treated alike, and "P.DWG" is left as it is. "P.1" becomes "P.1.dwg",
    // since what stands behind its dot is another text.
    return extension.empty() || tools::AsciiLower(path).ends_with(tools::AsciiLower(end)) ? path : path + end;
}

void plotfile_note_model(const char* section, const char* prefix) {
    diaSetRegistryString(section, prefix, "Model", db_get_project_directory_name().c_str());
}

bool plotfile_is_of_other_model(const char* section, const char* prefix, const std::string& remembered) {
    const std::string model = diaGetRegistryText(section, prefix, "Model");
    // The slashes make whole folder names count: with the model "/m/a", "/m/a" and "/m/a/plots"
    // belong to it and "/m/ab" does not.
    return !model.empty() && model != db_get_project_directory_name() && (remembered + '/').starts_with(model + '/');
}

void plotfile_begin_run() {
    // Without this, names of the run before would count as taken and get the kind and numbers
    // added.
    taken.clear();
    replacing = {};
}

bool plotfile_may_write(const std::string& path) { return replacing.MayWrite(path); }
bool plotfile_is_refused() { return replacing.IsRefused(); }

bool plotfile_is_taken(const std::string& path) {
    const auto found = taken.find(wholeInLowerCase(path));
    if (found == taken.end()) return false;
    std::error_code isMissing;
    // On a file system that tells capitals apart, "a.dwg" and "A.dwg" share a key but can be two
    // files; then the path is not taken. A path that does not exist yet counts as taken by its key
    // alone.
    return !std::filesystem::exists(path, isMissing) || std::filesystem::equivalent(path, found->second, isMissing);
}

std::string plotfile_take(const std::string& path, const std::string& nameKey) {
    const std::string extension = tools::GetFileNameExtension(path), start = path.substr(0, path.size() - extension.size());
    std::string free = path;
    // Tries "P.dwg", "P_part.dwg", "P_part2.dwg" and so on. try_emplace tests and claims in one
    // step, and it comes second, so a name that belongs to another drawing is not claimed.
    for (int number = 1; plotIsOfAnother(free, nameKey) || !taken.try_emplace(wholeInLowerCase(free), free).second; ++number)
        free = start + '_' + kindIn(nameKey) + (number > 1 ? std::to_string(number) : "") + extension;
    return free;
}
