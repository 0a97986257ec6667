/*
 * Keeps the values of the plot dialog in one record for the session and, if the user's option
 * allows it, in the registry for the next one. Saving and loading go through the same table of
 * names, so the two can't drift apart. The folder is treated apart from the numbers, because it
 * may belong to another model.
 */
#include "drawings/output/plot_settings.h"

#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "drawings/output/plot_file_names.h"
#include "fundora/text.h"

namespace {

constexpr const char *section = "GUI", *prefix = "PlotDialog.";

// Record is const when saving and mutable when loading, where `use` writes through the reference.
// A new int32_t field needs a line here to be remembered; plotscale is a double and is stored as
// text instead.
template <class Record, class Use>
void eachNumber(Record& record, Use use) {
    use("PlotOrientation", record.orientation_om);
    use("Copies", record.copies_om);
    use("PlotScaleType", record.scale_radio);
    use("PlotArea", record.plot_area);
    use("PlotToFile", record.plot_to_file);
    use("AddRevisionMarkToFilename", record.add_revision_info_to_filename);
    use("PrintOnMultipleSheets", record.print_on_multiple_sheets);
}

}  // namespace

plotdip_dialog_t& plotdip_record() {
    static plotdip_dialog_t record;
    return record;
}

bool plotdip_remember_values() { return optOptions_c::Get().GetBool("QZ_REMEMBER_LAST_PLOT_DIALOG_VALUES"); }

void plotdip_save_dialog_values(const plotdip_dialog_t& record) {
    if (!plotdip_remember_values()) return;
    diaSetRegistryString(section, prefix, "PlotDirectory", record.file_name);
    // Goes with the folder saved above: loading uses this note to tell whether the folder comes
    // from another model.
    plotfile_note_model(section, prefix);
    diaSetRegistryString(section, prefix, "PlotScale", tool_ftoa_trimmed(1, 6, record.plotscale));
    eachNumber(record, [](const char* name, int32_t value) { diaSetRegistryInt(section, prefix, name, value); });
}

// The folder of the option is set first, and a remembered one replaces it unless it is of another
// model. If neither applies, file_name stays as it was.
void plotdip_load_remembered_values(plotdip_dialog_t& record) {
    if (const std::string folder = optOptions_c::Get().GetString("QZ_DRAWING_PLOT_FILE_DIRECTORY"); !folder.empty())
        tools::CopyUtf8(record.file_name, folder);
    if (!plotdip_remember_values()) return;
    const std::string folder = diaGetRegistryText(section, prefix, "PlotDirectory");
    if (!folder.empty() && !plotfile_is_of_other_model(section, prefix, folder)) tools::CopyUtf8(record.file_name, folder);
    eachNumber(record, [](const char* name, int32_t& value) { diaGetRegistryInt(section, prefix, name, &value); });
    if (const std::string scale = diaGetRegistryText(section, prefix, "PlotScale"); !scale.empty())
        record.plotscale = tool_atof(scale.c_str());
    // Written as a negation so that NaN is caught as well. 0, negative values and 0.005 become 1,
    // while 0.01 is kept.
    if (!(record.plotscale >= 0.01)) record.plotscale = 1;
}

int plotdip_remembered_device() {
    // Starts as "none", for when no device is stored.
    int place = -1;
    diaGetRegistryInt(section, prefix, "SelectedPlotterIndex", &place);
    return place;
}
void plotdip_remember_device(int place) {
    if (plotdip_remember_values()) diaSetRegistryInt(section, prefix, "SelectedPlotterIndex", place);
}
