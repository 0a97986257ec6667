// The dialog "diaExportDrawings": where an export to CAD files starts.

#include <cstdint>
#include <string>
#include <string_view>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/output/export_drawings.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/production/drawing_commands.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "plana/drawings.h"

struct dia_export_drawings_t {
    char textFileName[256] = "";
    int32_t optMnuFileType = 0, chkButRevisionMark = 0;
    char optMnuLayerFile[80] = "standard";
    int32_t chkUseAdvancedLineTypeConversio = 0;
    char txtLineTypeMappingFile[256] = "LineTypeMapping.xml";
    int32_t chkButIncludeEmptyLayers = 0, chkButObjectColorByLayer = 1;
    double textScaleFactor = 1, txtLineTypeScale = 1;
    int32_t chkUseGrouping = 0, chkUseLineCliping = 1, chkSplitSoftLines = 1, chkUsePaperSpace = 0;
};

namespace {

using Record_t = dia_export_drawings_t;
constexpr const char *dialogName = "diaExportDrawings", *layerFiles = "optMnuLayerFile", *section = "GUI", *prefix = "DrawingExportDialog.";

template <class Record, class Use>
void eachValue(Record& r, Use use) {  // as the registry names them
    use("Filename", r.textFileName);
    use("FileType", r.optMnuFileType);
    use("AddRevisionToFilename", r.chkButRevisionMark);
    use("LayerRuleFilename", r.optMnuLayerFile);
    use("UseLineTypeMapping", r.chkUseAdvancedLineTypeConversio);
    use("LineTypeMappingFilename", r.txtLineTypeMappingFile);
    use("IncludeEmptyLayers", r.chkButIncludeEmptyLayers);
    use("ObjectPropertiesByLayer", r.chkButObjectColorByLayer);
    use("DrawingScale", r.textScaleFactor);
    use("LineTypeScale", r.txtLineTypeScale);
    use("UseGrouping", r.chkUseGrouping);
    use("UseLineClip", r.chkUseLineCliping);
    use("SoftlineTypeMode", r.chkSplitSoftLines);
    use("UsePaperSpace", r.chkUsePaperSpace);
}

struct Recall_s {
    void operator()(const char* name, int32_t& value) const { diaGetRegistryInt(section, prefix, name, &value); }
    void operator()(const char* name, double& value) const {
        if (const auto number = tools::ReadNumber(diaGetRegistryText(section, prefix, name))) value = *number;
    }
    template <size_t N>
    void operator()(const char* name, char (&value)[N]) const {
        if (const std::string text = diaGetRegistryText(section, prefix, name); !text.empty()) tools::CopyUtf8(value, text);
    }
};
struct Remember_s {
    void operator()(const char* name, int32_t value) const { diaSetRegistryInt(section, prefix, name, value); }
    void operator()(const char* name, double value) const { diaSetRegistryString(section, prefix, name, tool_ftoa_trimmed(1, 6, value)); }
    void operator()(const char* name, const char* value) const { diaSetRegistryString(section, prefix, name, value); }
};

enum FileType_e { DXF, DWG };
bool isOfList = false;  // the dialog was asked for there

class diaExportDrawings_ci : public diaCommonDialog_ci {
public:
    diaExportDrawings_ci(const DString_c& name, const DString_c& definition);
    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;

private:
    bool Export();
    bool SelectFile();
    bool SelectMapping();
    bool SetFile(const std::string& path);

    Record_t record;
};

diaExportDrawings_ci::diaExportDrawings_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
    eachValue(record, Recall_s());
    // A name without a folder is one in the model's
    const std::string file = tool_create_full_filename(diaGetRegistryText(section, prefix, "Model"), record.textFileName);
    if (plotfile_is_of_other_model(section, prefix, file)) *record.textFileName = 0;
    Display(&record);
    FillAttributeFileOptionMenu(layerFiles, ".ldb");
    diaFieldSetString(layerFiles, record.optMnuLayerFile);
    if (!optOptions_c::Get().GetBool("QZ_EXPORT_TO_MODELSPACE_AND_PAPERSPACE")) diaFieldSetAttribute0("chkUsePaperSpace", false);
}

bool diaExportDrawings_ci::OnCommand(const DString_c& command) {
    if (command == "EXPORT") return Export();
    if (command != "REFRESH") return diaCommonDialog_ci::OnCommand(command);
    const diaCurrentDialogScope_c scope{dialogName};  // the dialog of the layers asks, which has a menu of this name, too
    std::string chosen;
    diaFieldGetString(layerFiles, chosen);
    FillAttributeFileOptionMenu(layerFiles, ".ldb");
    diaFieldSetString(layerFiles, chosen.c_str());
    return false;
}

bool diaExportDrawings_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "DISPLAY_FILE_SELECTION_DIALOG") return value == "drwMappingFileName" ? SelectMapping() : SelectFile();
    if (command == "GET_FILE_NAME") return SetFile(value.String());
    if (command == "GET_LINE_TYPE_MAPPING_FILE_NAME") return diaFieldSetString("txtLineTypeMappingFile", value);
    if (command == "CMD_OPEN_LAYER_DIALOG") {
        std::string chosen;
        diaFieldGetString(layerFiles, chosen);
        return diaShowDrawingExportLayers() &&
               diaGetDialogManager()->SendCommandValue("diaDrawingExportLayers", "LOAD_LAYER_FILE", chosen.c_str());
    }
    return diaCommonDialog_ci::OnCommandValue(command, value);
}

int fileChosen(const char* path) { return diaGetDialogManager()->SendCommandValue(dialogName, "GET_FILE_NAME", path) ? 0 : 8; }

int mappingChosen(const char* path) {
    return diaGetDialogManager()->SendCommandValue(dialogName, "GET_LINE_TYPE_MAPPING_FILE_NAME", path) ? 0 : 8;
}

bool diaExportDrawings_ci::SelectFile() {
    int32_t type = DXF;
    if (!diaFieldGetValue("optMnuFileType", &type)) return false;
    diaFileSelection selection;
    selection.SetTitleKey("albl_Export_single_drawing");
    selection.SetFolder(db_get_project_directory_name());
    selection.filter = type == DWG ? "*.dwg|*.dwg|*.dxf|*.dxf|*.*|*.*||" : "*.dxf|*.dxf|*.dwg|*.dwg|*.*|*.*||";
    return selection.Show(fileChosen) == 0;
}

bool diaExportDrawings_ci::SelectMapping() {
    std::string now;
    diaFieldGetString("txtLineTypeMappingFile", now);
    const std::string folder = tool_get_dir_from_filename(now);
    diaFileSelection selection;
    selection.SetTitleKey("albl_Line_type_mapping");
    selection.SetFolder(folder.empty() ? db_get_project_directory_name() : folder);
    selection.filter = "*.xml|*.xml||";
    return selection.Show(mappingChosen) == 0;
}

bool diaExportDrawings_ci::SetFile(const std::string& path) {
    const std::string extension = tools::AsciiLower(tools::GetFileNameExtension(path));
    if (extension == ".dwg") diaFieldSetInt("optMnuFileType", DWG);
    if (extension == ".dxf") diaFieldSetInt("optMnuFileType", DXF);
    return diaFieldSetString("textFileName", path);
}

bool diaExportDrawings_ci::Export() {
    if (!diaFieldGetValues()) return false;
    const expDrawingSettings_t settings{.AddRevisionToFilename = record.chkButRevisionMark == 1,
                                        .UseLineTypeMapping = record.chkUseAdvancedLineTypeConversio == 1,
                                        .ObjectPropertiesByLayer = record.chkButObjectColorByLayer == 1,
                                        .IncludeEmptyLayers = record.chkButIncludeEmptyLayers == 1,
                                        .UseGrouping = record.chkUseGrouping == 1,
                                        .UseLineClip = record.chkUseLineCliping == 1,
                                        .SoftlineTypeMode = record.chkSplitSoftLines == 1,
                                        .IsOfList = isOfList,
                                        .UsePaperSpace = record.chkUsePaperSpace == 1,
                                        .FileType = record.optMnuFileType,
                                        .DrawingScale = record.textScaleFactor,
                                        .LineTypeScale = record.txtLineTypeScale,
                                        .Filename = record.textFileName,
                                        .LayerRuleFilename = record.optMnuLayerFile,
                                        .LineTypeMappingFilename = record.txtLineTypeMappingFile};
    if (std::vector<std::string> errors; !expCheckSettings(settings, errors)) {
        msgShowMessageListDialog("dialog_err", errors);
        return false;
    }
    const bool isDone = expExportDrawings(settings);
    eachValue(std::as_const(record), Remember_s());
    plotfile_note_model(section, prefix);
    return isDone;
}

int diaBrowseBCB(const char*, const char* field) {
    const char* const request = std::string_view(field ? field : "") == "drwMappingFileName" ? "drwMappingFileName" : "drwFileName";
    return diaGetDialogManager()->SendCommandValue(dialogName, "DISPLAY_FILE_SELECTION_DIALOG", request) ? 0 : 8;
}

int diaDisplayLayerDialogBCB(const char*, const char* field) {
    return diaGetDialogManager()->SendCommandValue(dialogName, "CMD_OPEN_LAYER_DIALOG", field) ? 0 : 8;
}

int diaExportBCB() { return diaGetDialogManager()->SendCommand(dialogName, "EXPORT") ? 0 : 8; }

#define EXPORT_FIELD(member) DA_FIELD(Record_t, #member, member)
constexpr da_field_t fields[] = {EXPORT_FIELD(textFileName),
                                 EXPORT_FIELD(optMnuFileType),
                                 EXPORT_FIELD(chkButRevisionMark),
                                 EXPORT_FIELD(optMnuLayerFile),
                                 EXPORT_FIELD(chkUseAdvancedLineTypeConversio),
                                 EXPORT_FIELD(txtLineTypeMappingFile),
                                 EXPORT_FIELD(chkButIncludeEmptyLayers),
                                 EXPORT_FIELD(chkButObjectColorByLayer),
                                 EXPORT_FIELD(textScaleFactor),
                                 EXPORT_FIELD(txtLineTypeScale),
                                 EXPORT_FIELD(chkUseGrouping),
                                 EXPORT_FIELD(chkUseLineCliping),
                                 EXPORT_FIELD(chkSplitSoftLines),
                                 EXPORT_FIELD(chkUsePaperSpace),
                                 {}};

}  // namespace

DA_RECORD(dia_export_drawings_t);
DA_DIALOG(diaExportDrawings, fields);
DIA_FACTORY(diaExportDrawings_ci);
DA_CALLBACK(diaBrowseBCB);
DA_CALLBACK(diaDisplayLayerDialogBCB);
DA_CALLBACK(diaExportBCB);

int diaShowExportDrawingsDialog(const char* parameter) {
    isOfList = std::string_view(parameter ? parameter : "") == "listed";
    if (!drawings::Drawings_i::Get()->GetActiveDrawingId()) gr_show_drawing_list_dialog();  // where they are selected
    return diaGetDialogManager()->ShowDialogByName(dialogName);
}
