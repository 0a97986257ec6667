/*
 * Keeps the rows that pair each drawing dialog with the layout of its record, and reads, writes
 * and changes records through them. The shared attribute code works with the tables registered
 * last, so the functions here register theirs again before they use it instead of relying on an
 * earlier call. Asking for a layout name searches the rows directly and needs no registration.
 */
#include "drawings/attributes/drawing_resources.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <set>
#include <vector>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_resources.h"
#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/properties/attribute_defaults.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"

namespace {

std::vector<gr_resource_map_entry_t> nameMap = {
#include "drawings/attributes/drawing_name_map.inc"
};

auto findRow(std::string_view dialog) { return std::ranges::find(nameMap, dialog, &gr_resource_map_entry_t::dialog); }

// Equal texts share one entry, and entries of a set stay where they are when others are added, so
// the view that is answered remains good. Names are cut to 63 characters.
std::string_view kept(std::string_view name) {  // for good, as the map only refers to its texts
    static std::set<std::string, std::less<>> names;
    constexpr size_t longest = 63;
    return *names.emplace(name.substr(0, longest)).first;
}

}  // namespace

void grRegisterDrawingResources() {
    SetAttributeResourceTable(grDrawingRecordLayouts());
    SetAttributeResourceMap(nameMap);
    grRegisterDrawingSettingUpgrade();
}

std::string_view gr_get_dialog_layout_name(std::string_view dialog) {
    const auto row = findRow(dialog);
    return row == nameMap.end() ? std::string_view() : row->resource;
}

void gr_set_dialog_layout_name(std::string_view dialog, std::string_view layout) {
    if (const auto row = findRow(dialog); row != nameMap.end()) {
        if (row->resource != layout) row->resource = kept(layout);
    } else {
        nameMap.push_back({kept(dialog), kept(layout)});
        grRegisterDrawingResources();  // the rows may have moved
    }
}

bool SetDrawingDialogEnables(const char* dialog, int value) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return false;
    grRegisterDrawingResources();
    return SetAttributeEnableFields(dialog, row->pCurrentAttributes, value);
}

bool gr_read_attribute_file_with_layouts(const char* dialog, void* set, const std::string& path) {
    if (!set || path.empty()) return false;
    grRegisterDrawingResources();
    return ReadAttributeFileAtPath(path, set, dialog);
}

bool gr_write_attribute_file_with_layouts(const char* dialog, const void* set, const std::string& file) {
    grRegisterDrawingResources();
    return set && WriteAttributeFile(file, set, dialog, nullptr);
}

// Loaded and saved again, a setting is the same file. It has its own name in it, and its check boxes are on: they only tell what Modify
// takes, and reading switches them on.
bool gr_save_setting(const gr_attr_dialog_t& row, const void* set, const std::string& file) {
    const char* begin = static_cast<const char*>(set);
    // The caller's set stays as it is: check boxes and file names are changed in this copy only.
    std::vector<char> written(begin, begin + row.AttributesSize);
    grRegisterDrawingResources();
    // With this option on, the check boxes are saved as they stand.
    if (!optOptions_c::Get().GetBool("QZ_RESTORE_ENABLES")) SetAttributeEnableFields(row.pDialogName, written.data(), 1);
    // The ending is cut off by its length alone, so the file has to be given with it:
    // "standard.dim" and the extension ".dim" leave "standard".
    const std::string name = file.substr(0, file.size() - std::strlen(row.pFileExtension));
    if (const gr_resource_t* layout = FindAttributeResource(gr_get_dialog_layout_name(row.pDialogName)))
        for (const gr_resource_field_t& field : layout->fields)
            if (std::ranges::count(std::array{"in_file", "out_file", "aInFile", "aOutFile"}, field.name)) {
                // Zeros first, so that nothing of a longer older name gets into the file and the
                // text is ended. A field of 32 bytes takes at most 31 characters.
                std::fill_n(written.data() + field.offset, field.size, '\0');
                name.copy(written.data() + field.offset, size_t(field.size) - 1);
            }
    return gr_write_attribute_file_with_layouts(row.pDialogName, written.data(), file);
}

bool gr_set_int_field_by_name(std::string_view layout, std::string_view field, int value, void* record) {
    grRegisterDrawingResources();
    return SetAttributeIntField(layout, field, value, record);
}

// A dimension set goes back to its defaults as a whole. In a view set only aDimensioningPlugins is
// emptied, by a zero in its first element. Sets of other dialogs are left as the caller gave them.
int gr_reset_before_load(std::string_view dialog, void* set) {
    if (dialog == "dim_dial") gr_set_defaults(dialog, set);
    if (dialog == "view_dial") *static_cast<gr_view_at_t*>(set)->ViewDimensioning.aDimensioningPlugins = 0;
    return 1;
}

bool gr_load_dim_attributes(const std::string& name, bool byDialog, gr_dim_at_t& set) {
    // This way leads through grLoadResource and its reset to the defaults. The other one reads the
    // file straight over the set.
    if (byDialog) return LoadAttributeFileInto("dim_dial", &set, name.c_str());
    grRegisterDrawingResources();
    return ReadAttributeFileFromFolders(SanitizeAttributeFileName(".dim", name), &set, "dim_dial");
}
