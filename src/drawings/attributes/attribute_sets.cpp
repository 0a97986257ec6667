/*
 * Gives the attribute sets in the table their starting values and copies sets to and from records
 * of callers. The values come in layers: defaults first, then the standard files, from the
 * system's up to the most specific folder. Only rows with sets of their own are filled this way;
 * the others have their stored set inside the working set of the dialog above. The copying
 * operations are made by macros from a list, and all go through copyOut or copyIn.
 */
#include "drawings/attributes/attribute_sets.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <ranges>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/production/standard_settings.h"
#include "drawings/properties/attribute_defaults.h"
#include "fundora/directory.h"
#include "fundora/misc.h"

namespace {

// What others apply lies in the working set of the dialog above them.
bool hasOwnSets(const gr_attr_dialog_t& row) { return !*row.pParentName || row.pCurrentAttributes == row.pStoredAttributes; }

// Compares the texts of the names, not their addresses.
bool isOneOf(const gr_attr_dialog_t& row, std::initializer_list<std::string_view> dialogs) {
    return std::ranges::count(dialogs, row.pDialogName);
}

// Paths by name, those of the system first: what the file of a model, project or firm leaves out is as they say.
using Files_t = std::unordered_map<std::string, std::vector<std::string>>;

// The folders are walked in reverse, so the one listed first is read last and wins. The dot in
// "standard." keeps out names that merely begin with that word.
Files_t findStandardFiles() {  // each folder is listed once
    Files_t files;
    for (const std::string& folder : sysSystemDirectories_c::GetSystemDirectories("attributes") | std::views::reverse)
        for (const std::string& file : tool_get_files_from_dir(folder))
            if (file.starts_with("standard.")) files[file].push_back(tool_create_full_filename(folder, file));
    return files;
}

// Each file is laid over the one before: if the system says a = 1 and b = 2 and the model only b =
// 5, the set gets a = 1 and b = 5. Without a file it stays as it was.
void readStandardFiles(const gr_attr_dialog_t& row, void* set, const Files_t& files) {
    if (const auto found = files.find(std::string("standard") + row.pFileExtension); found != files.end())
        for (const std::string& path : found->second) gr_read_attribute_file_with_layouts(row.pDialogName, set, path);
}

void loadStandardAttributeSet(gr_attr_dialog_t& row, const Files_t& files) {
    if (!*row.pFileExtension) return;
    readStandardFiles(row, row.pStoredAttributes, files);
    if (isOneOf(row, {"wdraw_dial", "adraw_dial", "gdraw_dial", "cudraw_dial", "view_dial"})) LoadStandardObjectLevelSettings(row);
    if (isOneOf(row, {"wdraw_dial", "adraw_dial", "gdraw_dial", "cudraw_dial", "view_dial"})) LoadStandardDrawingObjectGroups(row);
}

void showStoredSet(const gr_attr_dialog_t& row) {
    if (row.pCurrentAttributes != row.pStoredAttributes) std::memcpy(row.pCurrentAttributes, row.pStoredAttributes, row.AttributesSize);
}

// Copies as many bytes as the row says, so the record must be at least that large. On 0 it is
// untouched.
int copyOut(const char* dialog, void* gr_attr_dialog_t::*set, void* to) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row || !to) return 0;
    std::memcpy(to, row->*set, row->AttributesSize);
    return 1;
}

// Uses memmove because the source may be the stored set itself, which gr_get_dim_attrib hands out.
// The working set isn't changed.
int copyIn(const char* dialog, const void* from) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row || !from) return 0;
    std::memmove(row->pStoredAttributes, from, row->AttributesSize);
    return 1;
}

}  // namespace

void InitDrawingAttributeSets() {
    SetupDialogsWithPanels();
    // Defaults must precede the files, which only replace the fields they name.
    ResetDrawingAttributeSetsToDefaults();
    const Files_t files = findStandardFiles();
    for (gr_attr_dialog_t& row : AttributeDialogs())
        if (hasOwnSets(row)) loadStandardAttributeSet(row, files);
    // These names must be in the table, as the rows are used unchecked. For a dialog below
    // another, the upper working set has to be filled first.
    for (const char* dialog : {"wdraw_dial", "adraw_dial", "cudraw_dial"}) showStoredSet(*FindAttributeDialog(dialog));
    for (const char* dialog : {"wdcd_dial", "adcd_dial", "cudcd_dial"}) showStoredSet(*FindAttributeDialog(dialog));  // asked for unshown
}

void ResetDrawingAttributeSetsToDefaults() {  // sets below others are filled when their dialog is shown
    for (const gr_attr_dialog_t& row : AttributeDialogs())
        if (hasOwnSets(row)) gr_set_defaults(row.pDialogName, row.pStoredAttributes);
}

// Writes only into the given set. For a row below another, it builds the whole set of the parent
// in a buffer and cuts out its part.
void gr_begin_dialog_set(const gr_attr_dialog_t& row, void* set) {
    const gr_attr_dialog_t* parent = hasOwnSets(row) ? nullptr : FindAttributeDialog(row.pParentName);
    if (!parent) {
        gr_set_defaults(row.pDialogName, set);
        if (*row.pFileExtension) readStandardFiles(row, set, findStandardFiles());
        return;
    }
    const std::unique_ptr<char[]> whole(new char[parent->AttributesSize]);
    gr_begin_dialog_set(*parent, whole.get());
    // The part has the same place in the buffer as in the parent's working set: if it starts 200
    // bytes in there, it is copied from byte 200. The stored set must lie wholly inside that
    // working set.
    const auto offset = static_cast<char*>(row.pStoredAttributes) - static_cast<char*>(parent->pCurrentAttributes);
    std::memcpy(set, whole.get() + offset, row.AttributesSize);
}

// The record type must be that of the dialog: the copy goes through void pointers and the size in
// the row, so the compiler can't notice a wrong pair.
#define GR_COPY(operation, dialog, record) \
    int operation(record* to) { return copyOut(#dialog, &gr_attr_dialog_t::pStoredAttributes, to); }
#define GR_COPY_WORKING(operation, dialog, record) \
    int operation(record* to) { return copyOut(#dialog, &gr_attr_dialog_t::pCurrentAttributes, to); }
#define GR_STORE(operation, dialog, record) \
    int operation(const record* from) { return copyIn(#dialog, from); }
#include "drawings/attributes/set_operations.inc"

// Hands out the stored set itself, so writing through the pointer changes what is applied.
gr_dim_at_t* gr_get_dim_attrib() {
    const gr_attr_dialog_t* row = FindAttributeDialog("dim_dial");
    return row ? static_cast<gr_dim_at_t*>(row->pStoredAttributes) : nullptr;
}
