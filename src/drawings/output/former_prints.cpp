/*
 * Keeps track of which drawing a PDF or DXF file shows, by the title inside it, and puts prints
 * that no longer hold into a folder of former ones. Around the writing of a file,
 * plotFormerPrint_c holds the bytes it had and keeps them if the new ones differ. Then
 * plotWritten_s::Add looks for prints of the same drawing under earlier names, sheets and formats,
 * and Text at the end goes through the whole folder and tells the user. Files are moved only
 * inside the model; elsewhere they are just listed.
 */
#include "drawings/output/former_prints.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <iterator>

#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/short_list.h"
#include "base/tools/former_files.h"
#include "dialogs/questions/replacing.h"
#include "drawings/output/drawing_writer.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/plot_sheets.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/text.h"
#include "plana/drawings.h"
#include "plana/marks.h"
#include "plana/records/list_entry.h"

namespace {

// Two prints of an unchanged drawing differ in this date, so it is cut out before they are
// compared. Bytes without such an entry come back as they were.
std::string withoutDate(std::string pdf) {
    constexpr std::string_view date = "/CreationDate (";
    const size_t at = pdf.rfind(date), end = at == pdf.npos ? at : pdf.find(')', at);
    return end == pdf.npos ? pdf : pdf.erase(at, end - at);
}

constexpr std::string_view comment = "999\n";  // at the head of a DXF file

std::string keyIn(const std::string& title) { return title.starts_with(plotTitleStart) ? title.substr(plotTitleStart.size()) : ""; }

// The key of the drawing that a file of this program shows; empty: it is of another one
std::string drawingIn(const std::string& path) {
    constexpr int64_t most = 1 << 16;  // a folder may have thousands of prints
    const ToolFilePtr file = tool_open(path, "r");
    const auto read = [&file](int64_t from) {
        std::string bytes(most, '\0');
        // A file that cannot be opened or positioned gives no bytes, and so an empty key in the
        // end.
        const bool isThere = file && tool_fseek(file.get(), from);
        bytes.resize(isThere ? tool_fread(bytes.data(), bytes.size(), file.get()) : 0);
        return bytes;
    };
    const std::string dxf = read(0);
    // The title is the line after the comment code, as plotTellDrawing writes it.
    if (dxf.starts_with(comment)) return keyIn(dxf.substr(comment.size(), dxf.find('\n', comment.size()) - comment.size()));
    // The title of a PDF is looked for in the last 65536 bytes; a smaller file is read from its
    // start.
    const std::string pdf = read(std::max<int64_t>(tool_get_file_size(path) - most, 0));
    constexpr std::string_view title = "/Title ", asUtf16 = "<FEFF";  // in hexadecimal digits; plain where the key has no backslash
    const size_t at = pdf.rfind(title), begin = at + title.size(), end = at == pdf.npos ? at : pdf.find_first_of(")>", begin);
    if (end == pdf.npos) return {};
    if (pdf[begin] == '(') return keyIn(pdf.substr(begin + 1, end - begin - 1));
    std::u16string text;
    // Four digits make one UTF-16 unit: <FEFF00410042> gives "AB". An incomplete group at the end
    // is ignored.
    for (size_t i = begin + asUtf16.size(); i + 4 <= end; i += 4) {
        uint16_t unit = 0;
        std::from_chars(&pdf[i], &pdf[i] + 4, unit, 16);
        text += char16_t(unit);
    }
    return keyIn(os::FromUtf16(text));
}

// False when no drawing has the key any more, or when it has lost its object.
bool isValid(const std::string& nameKey) {
    const int drawing = drawings::Drawings_i::Get()->FindDrawing(nameKey);
    return drawing && drawings::HasItsObject(drawing);
}

template <class IsVoid_t>
void moveFiles(plotWritten_s& written, const std::vector<std::string>& files, const IsVoid_t& isVoid) {
    const bool isInModel = toolIsInModel(written.folder);
    for (const std::string& file : files) {
        // Outside the model only files written by this program are opened. An empty key, as of a
        // file from elsewhere, means that the file is left alone.
        const std::string path = tool_create_full_filename(written.folder, file),
                          shown = isInModel || diaIsWrittenHere(path) ? drawingIn(path) : "";
        if (shown.empty() || !isVoid(shown, file)) continue;
        if (!isInModel)
            written.leftThere.insert(file);
        else if (toolMoveToFormer(written.folder, file))
            written.former.push_back(file);
    }
}

template <class IsVoid_t>
void moveDrawings(plotWritten_s& written, const IsVoid_t& isVoid) {
    // DWG files are not looked through, since they do not tell which drawing they show.
    for (const char* kind : {"*.pdf", "*.dxf"}) moveFiles(written, tool_get_files_from_dir(written.folder, kind), isVoid);
}

std::string stemOf(const std::string& file) { return file.substr(0, file.size() - tools::GetFileNameExtension(file).size()); }

// For "A1.pdf" these are "A1.dxf" and "A1.dwg", as far as they exist.
std::vector<std::string> twinsOf(const std::string& folder, const std::string& file) {  // in other formats
    std::vector<std::string> twins;
    for (const char* other : {".pdf", ".dxf", ".dwg"})
        if (const std::string twin = stemOf(file) + other; twin != file && tool_exist_file(tool_create_full_filename(folder, twin)))
            twins.push_back(twin);
    return twins;
}

bool isOlderThan(int drawing, const std::string& folder, const std::string& file) {  // from before it was changed
    db_drawing_c_tag entry;
    if (!drawings::Drawings_i::Get()->ReadDrawingEntry(drawing, entry)) return false;
    std::error_code isNew, isMissing;
    const auto changed = std::filesystem::last_write_time(db_get_project_directory_name() + "/drawings/" + entry.file, isNew),
               written = std::filesystem::last_write_time(tool_create_full_filename(folder, file), isMissing);
    // If either time cannot be read, the print counts as up to date and stays.
    return !isNew && !isMissing && written < changed;
}

std::vector<std::string> olderTwins(const std::string& folder, const std::set<std::string>& files, int drawing) {  // of these names
    std::vector<std::string> older;
    for (const std::string& file : files)
        for (const std::string& twin : twinsOf(folder, file))
            if (isOlderThan(drawing, folder, twin)) older.push_back(twin);
    return older;
}

// An assembly that was printed before its part had a drawing has the name that is now the part's. Its print stays beside that.
bool makesWay(const std::string& path, const std::string& nameKey) {
    const std::string shown = drawingIn(path);
    // Only a print of another drawing that still holds moves aside. Otherwise the caller keeps the
    // bytes.
    if (shown.empty() || shown == nameKey || !isValid(shown)) return false;
    const std::string name = plotfile_name_of_kind(drawings::Drawings_i::Get()->FindDrawing(shown), shown, tools::GetFileName(path)),
                      beside = tool_create_full_filename(tool_get_dir_from_filename(path), name);
    // An existing file is not overwritten: then the print stays where it is and the answer is
    // false.
    return !name.empty() && !tool_exist_file(beside) && tool_rename_file(path, beside);
}

std::string textOfFormer(const plotWritten_s& written) {
    // With nothing moved, the text names the files left outside the model, so one of the two lists
    // should have entries.
    if (written.former.empty()) {
        std::string text = msgGetText("dstv", "dstv_left_there");
        size_t position = 0;
        msgPutArgument(text, position, msgShortList({written.leftThere.begin(), written.leftThere.end()}));
        return text;
    }
    std::string text = msgGetText("dstv", "dstv_put_aside");
    size_t position = 0;
    msgPutArgument(text, position, tools::GetFileName(toolFormerFolder(written.folder)));
    msgPutArgument(text, position, msgShortList(written.former));
    return text;
}

}  // namespace

// To be made before the new print is written, as it reads the bytes that will be overwritten.
plotFormerPrint_c::plotFormerPrint_c(const std::string& path, const std::string& nameKey) : path(path) {
    std::error_code isNoName;                                      // such as one that is too long
    const bool isThere = std::filesystem::exists(path, isNoName);  // not one whose name has other capitals: that is of another drawing
    // makesWay stands last because it renames the file: it may run only for an existing file in
    // the model. After a renaming there is nothing left to keep.
    if (isThere && toolIsInModel(tool_get_dir_from_filename(path)) && !makesWay(path, nameKey)) before = tools::LoadFile(path);
}

// To be called when the new print is complete. If that cannot be read it counts as empty, so the
// former one is kept.
void plotFormerPrint_c::KeepIfOther() const {
    if (before && withoutDate(*before) != withoutDate(tools::LoadFile(path).value_or("")))
        toolKeepFormer(tool_get_dir_from_filename(path), tools::GetFileName(path), *before);
}

bool plotIsOfAnother(const std::string& path, const std::string& nameKey) {
    std::error_code isNoName;
    if (!std::filesystem::exists(path, isNoName) || !toolIsInModel(tool_get_dir_from_filename(path))) return false;
    const std::string shown = drawingIn(path), file = tools::GetFileName(path);
    // Both drawings must lead to this very name. A name that the user typed is no clash, even if
    // the file shows another drawing.
    return !shown.empty() && shown != nameKey && isValid(shown) && plotfile_is_called_so(shown, file) &&
           plotfile_is_called_so(nameKey, file);
}

// Puts a DXF comment with the key at the head, where drawingIn finds it. It has to come before
// KeepIfOther: the former file has this head, and without it in the new one equal drawings would
// seem different.
void plotTellDrawing(const std::string& dxf, const std::string& nameKey) {
    if (!toolIsInModel(tool_get_dir_from_filename(dxf))) return;
    if (const std::optional<std::string> bytes = tools::LoadFile(dxf))
        tools::SaveFile(dxf, std::string(comment) + std::string(plotTitleStart) + nameKey + '\n' + *bytes);
}

void plotWritten_s::Add(int drawing, const std::string& nameKey, const std::string& path, int sheets) {
    folder = std::filesystem::absolute(path).parent_path().lexically_normal();
    // Collects the files of consecutive sheets and stops at the first gap: if sheets 0, 1 and 3
    // exist, it returns two names.
    const auto sheetsFrom = [this](int sheet, const std::string& whole) {
        constexpr int several = 2;
        std::vector<std::string> found;
        for (;; ++sheet) {
            std::string file = plot_sheet_file_name(whole, sheet, several);
            if (!tool_exist_file(tool_create_full_filename(folder, file))) return found;
            found.push_back(std::move(file));
        }
    };
    const std::string own = tools::GetFileName(path);
    // Text needs the format too: a new PDF says nothing about an old DXF.
    drawings.emplace(nameKey, tools::GetFileNameExtension(own));
    std::vector<std::string> files, valid;
    std::set<std::string> names{own}, ofEarlierRevisions;
    bool hasTypedName = true;  // such as "surveyor.dxf": it takes the place of none that still holds
    const std::vector<std::vector<std::string>> revisions = plotfile_former_names(drawing, nameKey);
    for (const std::vector<std::string>& revision : revisions)
        for (const std::string& name : revision) {
            const std::string whole = name + tools::GetFileNameExtension(path);
            names.insert(whole);
            // Compares addresses, so neither the first nor the last revision counts, and with two
            // or fewer the set stays empty.
            if (&revision != &revisions.front() && &revision != &revisions.back()) ofEarlierRevisions.insert(whole);
            const bool isOwn = whole == own;
            if (isOwn) hasTypedName = false;
            if (!isOwn) files.push_back(whole);
            // If the drawing now has three sheets, 0 to 2 are new, and leftovers are looked for
            // from 3 on. Under other names they are looked for from 0.
            std::vector<std::string> several = sheetsFrom(isOwn && sheets > 1 ? sheets : 0, whole);
            if (isOwn && sheets < 2) {  // what was printed on several sheets before may be as valid. A single one is a revision.
                if (several.size() > 1) valid = std::move(several);
            } else {
                files.insert(files.end(), several.begin(), several.end());
            }
        }
    std::erase_if(files, [&](const std::string& file) {
        // After an export to a typed name, prints under the usual names stay while they are newer
        // than the drawing, except those of the revisions between.
        const bool isHeld = hasTypedName && !ofEarlierRevisions.contains(file) && !isOlderThan(drawing, folder, file);
        return isHeld || plotfile_is_taken(tool_create_full_filename(folder, file)) || std::ranges::count(valid, file);
    });
    // Names alone are not enough: a file found by its name is moved only if its title has this
    // key.
    const auto isOfIt = [&](const std::string& shown, const std::string&) { return shown == nameKey; };
    // The list may have entries from earlier calls, and the loop below must look only at those
    // moved by this one.
    const size_t known = former.size();
    moveFiles(*this, files, isOfIt);
    std::vector<std::string> twins = olderTwins(folder, names, drawing);
    for (size_t i = known; i < former.size(); ++i)
        if (ofEarlierRevisions.contains(former[i])) std::ranges::copy(twinsOf(folder, former[i]), std::back_inserter(twins));
    std::erase_if(twins, [&](const std::string& file) {
        // The name without a revision, from the last entry; a drawing without entries uses the
        // name just written.
        const std::string plain = revisions.empty() ? stemOf(own) : revisions.back().front();
        const std::vector<std::string> several = sheetsFrom(0, plain + tools::GetFileNameExtension(file));
        const bool isOneOfSeveral = several.size() > 1 && std::ranges::count(several, file);  // which only looks like a revision
        return isOneOfSeveral || plotfile_is_taken(tool_create_full_filename(folder, file));
    });
    // A file listed twice does no harm here: once moved it can no longer be read, so its key is
    // empty.
    moveFiles(*this, twins, isOfIt);
    for (const std::string& file : twins)
        if (file.ends_with(".dwg") && toolIsInModel(folder) && toolMoveToFormer(folder, file))
            former.push_back(file);  // it names no drawing
}

std::string plotWritten_s::Text() {
    // Moves files as well as making the text, so it comes after the calls of Add. It takes prints
    // whose drawing no longer holds, and those under a makeshift name whose drawing was just
    // written in the same format.
    moveDrawings(*this, [this](const std::string& shown, const std::string& file) {
        const bool isAnew = drawings.contains({shown, tools::GetFileNameExtension(file)});
        return !isValid(shown) ||
               (isAnew && plotfile_is_beside_another(shown, file) && !plotfile_is_taken(tool_create_full_filename(folder, file)));
    });
    return former.empty() && leftThere.empty() ? folder : folder + ". " + textOfFormer(*this);
}

// Gathers the keys into a single warning. Drawings whose entry cannot be read are left out.
void plotWarnOfSameRevision(const std::vector<int>& drawings) {
    std::vector<std::string> names;
    for (const int drawing : drawings)
        if (db_drawing_c_tag entry; drawings::IsIssuedOtherwise(drawing) && drawings::Drawings_i::Get()->ReadDrawingEntry(drawing, entry))
            names.push_back(entry.key);
    if (!names.empty()) msgShowWarning("issued_under_same_revision", msgShortList(names));
}

std::string plotPutAside(const std::string& folder, const std::set<std::string>& nameKeys) {
    plotWritten_s prints{folder, {}, {}};
    moveDrawings(prints, [&nameKeys](const std::string& shown, const std::string&) { return nameKeys.contains(shown); });
    // Outside the model nothing is moved, and the result is empty even if such prints were found.
    return prints.former.empty() ? std::string() : textOfFormer(prints);
}
