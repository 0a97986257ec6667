/*
 * Opens, checks and replaces attribute files. A write clears the cached lists, opens the stream,
 * puts the first line, the content and the last line into it, closes it and only then moves the
 * file into place; DropAttributeFile ends a failed one instead. A read by name loads the whole
 * file once to see whether it is cut off, before the stream is handed out. Two things are
 * remembered between calls: the path opened last by name, and the path-like texts noted from
 * models.
 */
#include "base/attributes/attribute_files.h"

#include <algorithm>
#include <cstring>
#include <set>

#include "base/attributes/attribute_format.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "os/inside.h"
#include "plana/drawings.h"

namespace {

std::string lastOpened;          // by its path
std::set<std::string> ofModels;  // also of those that were open before: dialogs keep their values

bool isWriting(const char* mode) { return std::strchr(mode, 'w'); }
constexpr std::string_view firstLine = "settings_begin", lastLine = "settings_end";

bool isCutOff(std::string_view text) {
    const size_t end = text.find(std::string("\n") + std::string(lastLine));
    if (text.starts_with(firstLine)) return end == text.npos;  // some dialogs add their rows behind it
    // Without any match npos + 1 wraps to 0, here and in the next line, so blank texts and texts
    // of one line need no case of their own.
    text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
    // A last line such as name "abc has one quote and counts as cut off; name "abc" has two and is
    // whole.
    return std::ranges::count(text.substr(text.rfind('\n') + 1), '"') == 1;  // files of earlier versions may only break off within a text
}

std::string pathOf(const std::string& file, const char* mode) {
    return drawings::Drawings_i::Get()->FindAttributeFile(file, "attributes", mode);
}

}  // namespace

// An ending that was typed along is taken off first, so it isn't doubled. The name is cut to leave
// room for the ending within 256 bytes, and separators become underscores: "a/b" turns into "a_b".
std::string SanitizeAttributeFileName(std::string_view extension, std::string_view name) {
    if (name.size() > extension.size() && name.ends_with(extension)) name.remove_suffix(extension.size());
    const bool isBlank = name.find_first_not_of(' ') == name.npos;  // the first entry of many menus
    std::string file = isBlank ? "e3" : tools::CutUtf8(name, 256 - extension.size());
    std::ranges::replace_if(
        file, [](char c) { return std::strchr("/\\?*:><|", c); }, '_');
    return file.append(extension);
}

std::string FindAttributeFileInFolders(const std::string& file) {
    if (file.find_first_of("/\\") != file.npos) return {};
    return tools::CachedFileSystem_c::GetFileFullPath(sysSystemDirectories_c::GetSystemDirectories("attributes"), file);
}

bool IsLastAttributeFileOfModel() { return os::IsDistrusted(lastOpened); }

// Names pile up while the message is displayed, so a second damaged file joins the first in one
// dialog. Once it has been closed, the next call starts a new list.
void TellIfCutOff(const std::string& path, std::string_view text) {
    constexpr char dialog[] = "Damaged settings";
    constexpr int displayed = 3;
    static std::set<std::string> files;            // that it names
    const bool isOfUser = os::IsDistrusted(path);  // empty ones that ship leave all as it is
    if (text.empty() ? !isOfUser : !isCutOff(text)) return;
    if (kit_dad_getdialogstate(dialog) != displayed) files.clear();
    files.insert(tools::GetFileName(path));
    std::string names;
    for (const std::string& file : files) names += (names.empty() ? "" : ", ") + file;
    logPrintf(1, "Warning: %s is cut off\n", path.c_str());
    msgShowMessageDialogWithArgument(dialog, "dialog_err", "settings_cut_off", names, msgWarning);
}

void NoteTextOfModel(const std::string& text) {
    if (text.find_first_of("/\\") != text.npos) ofModels.insert(text);
}

bool IsTextOfModel(const std::string& text) {
    // A noted text matches if it contains the asked one, since a field may hold just a piece of
    // it. An empty text would be found in each of them, so it is ruled out first.
    return !text.empty() && std::ranges::any_of(ofModels, [&](const std::string& known) { return known.find(text) != known.npos; });
}

std::string GetLastAttributeFileName() { return drawings::Drawings_i::Get()->GetLastAttributeFileName(); }

ToolFile_c* OpenAttributeFile(const std::string& file, const char* mode) {
    // A new file would be missing from the cached lists.
    if (isWriting(mode)) ClearAttributeFileCache();
    ToolFile_c* stream = OpenAttributeFileByName(file, mode);
    if (stream && isWriting(mode)) tool_fwrite(std::string(firstLine) + '\n', stream);
    return stream;
}

ToolFile_c* OpenAttributeFileByName(const std::string& file, const char* mode) {
    const std::string path = lastOpened = pathOf(file, mode);
    if (const auto text = isWriting(mode) ? std::nullopt : tools::LoadFile(path); text && !text->empty()) TellIfCutOff(path, *text);
    return path.empty() ? nullptr : gr_fopen(path, mode, optOptions_c::Get().GetBool("QZ_USE_FILE_COMPRESSION"));
}

bool CloseAttributeFile(ToolFile_c* stream, const std::string& file, const char* mode) {
    if (stream && isWriting(mode)) tool_fwrite(std::string(lastLine) + '\n', stream);
    // The stream is closed before the mode is looked at, so one for reading is closed too, though
    // the answer is then false. If closing fails, the move isn't reached and the old file stays.
    if (!stream || !gr_fclose(&stream) || !isWriting(mode)) return false;
    const std::string path = pathOf(file, mode);
    return !path.empty() && gr_fmove(path);
}

void DropAttributeFile(ToolFile_c* stream, const std::string& file) {
    gr_fclose(&stream);
    gr_fdrop(pathOf(file, "w"));
}

bool CloseAttributeFileByName(ToolFile_c* stream, const std::string& file, const char* mode) {
    return CloseAttributeFile(stream, file, mode);
}

bool ReadAttributeFileFromFolders(const std::string& file, void* record, const char* dialog) {
    const std::string path = FindAttributeFileInFolders(file);
    return !path.empty() && ReadAttributeFile(path, dialog, record);
}

bool ReadAttributeFileAtPath(const std::string& path, void* record, const char* dialog) { return ReadAttributeFile(path, dialog, record); }

bool WriteAttributeFile(const std::string& file, const void* record, const char* dialog, const char* prefix) {
    ToolFile_c* stream = OpenAttributeFile(file, "w");
    // A stream that could not be opened needs no test here: WriteAttributeResource answers false
    // to null.
    if (WriteAttributeResource(stream, dialog, record, prefix)) return CloseAttributeFile(stream, file, "w");
    DropAttributeFile(stream, file);
    return false;
}
