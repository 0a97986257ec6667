// The dialogs that bring CAD drawings into the model.

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_fields.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/object/engine/field_rules.h"
#include "exchange/api/next_file.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "misc/interaction/small_dialogs.h"
#include "shell/windows/view_commands.h"
#include "view/dwg/dwg_reader.h"

namespace {

// --- DWG and DXF

constexpr const char* drawingDialog = "dia_import_dwg";

struct dia_import_dwg_t {
    char fileName[1024] = "import.dwg";
    double scale = 1, x = 0, y = 0, z = 0;
    int32_t useOld = 0, createParts = 0;
    char beamProfile[1024] = "", plateProfile[1024] = "";  // usual ones when it is first shown
} drawing;
[[maybe_unused]] const bool isForgotten = diaForgetWithModel([] { drawing = {}; });

DA_RECORD(dia_import_dwg_t);
constexpr da_field_t drawingFields[] = {DA_FIELD(dia_import_dwg_t, "file_name", fileName),
                                        DA_FIELD(dia_import_dwg_t, "dwg_scale", scale),
                                        DA_FIELD(dia_import_dwg_t, "offset_x", x),
                                        DA_FIELD(dia_import_dwg_t, "offset_y", y),
                                        DA_FIELD(dia_import_dwg_t, "offset_z", z),
                                        DA_FIELD(dia_import_dwg_t, "use_old", useOld),
                                        DA_FIELD(dia_import_dwg_t, "create_parts", createParts),
                                        DA_FIELD(dia_import_dwg_t, "beam_profile", beamProfile),
                                        DA_FIELD(dia_import_dwg_t, "plate_profile", plateProfile),
                                        {}};
DA_DIALOG(dia_import_dwg, drawingFields);

std::string filterOf(const char* patterns) {  // "*.dwg;*.dxf"
    std::string filter = std::string(diaGetLabelText("albl_Import_files")) + " (" + patterns + ")|" + patterns;
    diaCompleteFilter(true, filter);
    return filter;
}

int dia_browse_import_file_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaGetFieldValues();
    diaFileSelection box;
    const std::string folder = tool_get_dir_from_filename(drawing.fileName);
    box.title = diaGetLabelText("albl_Import");
    box.folder = folder.empty() ? "." : folder;
    box.filter = filterOf("*.dwg;*.dxf");
    box.Show([](const char* path) {
        if (path && std::strlen(path) < sizeof drawing.fileName) {
            std::strcpy(drawing.fileName, path);
            diaSetFieldValues();
        }
        return 0;
    });
    return 0;
}

// All lines become parts with the position of the beam properties, which suits beams below their line, but seldom posts.
std::string tellPostsBesideLines(const Ids_t& parts) {
    const auto isBeside = [](int id) {
        const auto* const part = model::store::Db().Get<db_part_s>(id);
        const std::vector<Vector_c> line = models().GetReferenceLine(id);
        if (!part || !part->contour.empty() || line.size() != 2 || !(part->place.plane || part->place.depth)) return false;
        return std::abs(geometry::Normalised(geometry::DirectionToGlobal(line[1] - line[0])).z) > 0.999;
    };
    const auto count = std::ranges::count_if(parts, isBeside);
    std::string text = count ? msgGetText("info", "posts_beside_lines") : "";
    size_t position = 0;
    if (count) msgPutArgument(text, position, std::to_string(count));
    return text;
}

int dia_import_file_cb(const char* dialog) {
    constexpr size_t longestProfile = 61;
    const diaCurrentDialogScope_c scope{dialog};
    diaGetFieldValues();
    if (drawing.scale == 0) {
        drawing.scale = 1;
        diaSetFieldValues();
    }
    const auto profile = [](const char* text) { return std::string(text).substr(0, longestProfile); };
    qzNextFile_c parts(false);
    const bool isRead = dwgReadFile(drawing.fileName, {drawing.scale,
                                                       {drawing.x, drawing.y, drawing.z},
                                                       drawing.useOld,
                                                       drawing.createParts != 0,
                                                       profile(drawing.beamProfile),
                                                       profile(drawing.plateProfile)});
    const std::string ofEarlier = parts.Compare(), ofParts = ofEarlier + tellPostsBesideLines(parts.GetNewParts());
    models().CommitChanges();
    if (isRead || !ofParts.empty()) msgShowInfoRaw(msgGetText("info", "drawing_imported") + (' ' + ofParts));
    return 0;
}

// --- A list of DGN files, each with its place

constexpr const char *listDialog = "import_dgn_dialog", *listField = "dgn_file_list";

struct dia_import_dgn_t {
    double x = 0, y = 0, z = 0;
    char layers[128] = "";
    std::string file{};
};
std::vector<dia_import_dgn_t> files;
size_t current = 0;

void showCurrent() {
    const dia_import_dgn_t shown = current < files.size() ? files[current] : dia_import_dgn_t();
    diaFieldSetDouble("origin_x", shown.x);
    diaFieldSetDouble("origin_y", shown.y);
    diaFieldSetDouble("origin_z", shown.z);
    diaFieldSetString("Layer_text_box", shown.layers);
}

void showList() {  // from its first file
    kit_dad_listclearitems(listField);
    std::vector<const char*> names;
    for (const dia_import_dgn_t& entry : files) names.push_back(entry.file.c_str());
    if (!names.empty()) kit_dad_listinsertitems(listField, names.data(), nullptr, int(names.size()), 0);
    if (!names.empty()) kit_dad_listselectpos(listField, 1, 1);
    current = 0;
    showCurrent();
}

size_t selectedFile() {  // files.size() when none is
    std::vector<int> positions;
    const bool isSelected = kit_dad_listgetselectedpos(listField, &positions) == FNK_ERROR_OK && !positions.empty();
    return isSelected && positions[0] > 0 ? std::min<size_t>(positions[0] - 1, files.size()) : files.size();
}

int dia_import_dgn_insert_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaFileSelection box;
    box.title = msgGetTextOrDefault("dialog", "dia_select_dgn", "dia_select_dgn");
    box.folder = ".";
    box.filter = filterOf("*.dgn");
    box.Show([](const char* path) {
        if (path && *path) {
            files.emplace_back().file = path;
            showList();
        }
        return 0;
    });
    return 0;
}

int dia_import_dgn_list_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (const size_t selected = selectedFile(); selected < files.size()) {
        current = selected;
        showCurrent();
    }
    return 0;
}

int dia_import_dgn_attrib_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (current >= files.size()) return 0;
    dia_import_dgn_t& entry = files[current];
    diaGetFieldValue("origin_x", &entry.x);
    diaGetFieldValue("origin_y", &entry.y);
    diaGetFieldValue("origin_z", &entry.z);
    std::string layers;
    diaFieldGetString("Layer_text_box", layers);
    std::strcpy(entry.layers, layers.substr(0, sizeof entry.layers - 1).c_str());
    return 0;
}

int dia_import_dgn_delete_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (const size_t selected = selectedFile(); selected < files.size()) {
        files.erase(files.begin() + selected);
        showList();
    }
    return 0;
}

int dia_import_dgn_ok_cb() {
    applRedrawAllViewsCmd();
    diaDeleteKitDialog(listDialog);
    return 0;
}

}  // namespace

DA_CALLBACK(dia_browse_import_file_cb);
DA_CALLBACK(dia_import_file_cb);
DA_CALLBACK(dia_import_dgn_insert_cb);
DA_CALLBACK(dia_import_dgn_list_cb);
DA_CALLBACK(dia_import_dgn_attrib_cb);
DA_CALLBACK(dia_import_dgn_delete_cb);
DA_CALLBACK(dia_import_dgn_ok_cb);

int dia_import_dwg_open() {
    const bool isImperial = conversion::getenv_imperial();
    if (!*drawing.beamProfile) tools::CopyUtf8(drawing.beamProfile, isImperial ? "PL50.8*50.8" : "PL50*50");
    if (!*drawing.plateProfile) tools::CopyUtf8(drawing.plateProfile, isImperial ? "PL6.35" : "PL5");
    if (diaShowKitDialog(drawingDialog, drawingDialog, &drawing))
        od_apply_enable_rules(drawingDialog, "create_parts", "beam_profile;plate_profile");
    return 0;
}
