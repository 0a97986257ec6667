/*
 * Reads attribute files into the records of drawing dialogs and brings old ones up to date on the
 * way. Loading registers the drawing tables, resets the record and then reads the file from the
 * folders. Two functions handed to the shared reader do the upgrading: one runs an outside
 * converter on an old drawing setting and answers where the new file is, the other completes
 * values in the record.
 */
#include "drawings/attributes/drawing_settings.h"

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_format.h"
#include "base/attributes/attribute_lists.h"
#include "base/attributes/attribute_resources.h"
#include "base/options/opt_options.h"
#include "base/process/appl_resources.h"
#include "base/tools/code_page.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/views/view_creation.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/process.h"

namespace {

// A file without "aDrawingViews" counts as old. Otherwise the rows decide, looked at without their
// quotation marks.
bool needsViewConversion(const std::string& path) {
    std::optional<std::string> rows = ReadAttributeText(path, "aDrawingViews");
    if (!rows) return true;
    std::erase(*rows, '"');
    return DrawingViewsNeedConversion(*rows);
}

// Empty means that there is nothing to convert: the layout is another one, the option asks for the
// old settings, or the view rows are up to date. After a conversion the file is searched again by
// its bare name, because the converter writes into the model's attributes and not over the given
// path.
std::string convertOldDrawingSetting(const std::string& path, const char* dialog) {
    if (gr_get_dialog_layout_name(dialog) != "gr_wdr_at_t") return {};
    if (optOptions_c::Get().GetBool("QZ_USE_OLD_DRAWING_CREATION_SETTINGS") || !needsViewConversion(path)) return {};
    RunAttributeConverter(path);
    return FindAttributeFileInFolders(tools::GetFileName(path));
}

void completeRecord(const char* dialog, void* record) {
    // Zero becomes 1 and other values are kept, so a mark without the sign has to be stored as
    // something other than zero.
    if (std::string_view(dialog) == "level_dial")  // from before level marks could go without their plus sign
        if (int& plus = static_cast<gr_text_at_t*>(record)->text_positive_prefix; !plus) plus = 1;
    const std::string_view resource = gr_get_dialog_layout_name(dialog);
    // A view record is updated directly. A drawing record has its view rows in the nested field
    // "dv", which is reached by its offset.
    if (resource == "gr_dv_at_t" && std::string_view(dialog) != "gdv_dial") UpdateViewRowsFromOldSettings(dialog, record);
    if (const gr_resource_t* drawing = resource == "gr_wdr_at_t" ? FindAttributeResource(resource) : nullptr)
        for (const gr_resource_field_t& field : drawing->fields)
            if (field.name == "dv") UpdateViewRowsFromOldSettings(dialog, static_cast<char*>(record) + field.offset);
}

}  // namespace

bool grLoadResource(const char* dialog, void* record, const char* file) {
    if (!dialog || !record || !file) return mainReportAssert("grLoadResource: nullptr Pointer found.", "gr_sto_attr", __LINE__);
    grRegisterDrawingResources();
    // This has to come before the reading, or it would wipe out values from the file.
    gr_reset_before_load(dialog, record);
    return ReadAttributeFileFromFolders(file, record, dialog);
}

bool LoadAttributeFileInto(const char* dialog, void* record, const char* name) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    return grLoadResource(dialog, record, SanitizeAttributeFileName(row ? row->pFileExtension : "", name ? name : "").c_str());
}

bool RunAttributeConverter(const std::string& path) {
    std::string folders;
    // Joined with semicolons into one argument: "a" and "b" become "a;b".
    for (const std::string& folder : sysSystemDirectories_c::GetSystemDirectories("attributes"))
        folders += (folders.empty() ? "" : ";") + folder;
    const std::string program = tool_create_full_filename(applGetApplicationFolder(), "applications/Vorsk/Drawings/Mutara.exe");
    const std::string target = tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), "attributes");

    if ((program + target + path + folders).find('"') == std::string::npos)  // it would end one argument and begin another
        tools::LaunchAppAndWait('"' + program + "\"  -target \"" + target + "\" -conversionmode \"FileBasedConversion\" -source \"" + path +
                                "\" -paths \"" + folders + "\" -locale \"" + cpThreadLocaleName() + "\" ");
    // Another process has written files, so texts read earlier may no longer be what is on the
    // disk.
    ClearAttributeFileCache();
    return true;
}

void grRegisterDrawingSettingUpgrade() { SetAttributeFileUpgrade({convertOldDrawingSetting, completeRecord}); }
