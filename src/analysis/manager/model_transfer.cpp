// Analysis models as files that other programs read and write.

#include <filesystem>
#include <optional>
#include <string_view>

#include "analysis/design/optimisation_results.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/imported_names.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/controls/file_selection.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/next_file.h"
#include "exchange/exchange_formats.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/components/selected_parts.h"

namespace {

// The name is what callers pass, the extension includes its dot, and the code is what the model's
// import and export take.
struct Format_s {
    const char *name, *extension;
    int code;
    const char* importTitle;
};
// Extensions must be lower case here, as formatOfFile lowers that of the file before it compares.
constexpr Format_s formats[] = {{"cis2", ".stp", 2, "albl_Import_from_CIS_2"}, {"ifc", ".ifc", 3, "albl_Import_from_IFC"}};

// Compares exactly, capitals included; null or an unknown name gives null.
const Format_s* formatOf(const char* name) {
    for (const Format_s& format : formats)
        if (name && std::string_view(format.name) == name) return &format;
    return nullptr;
}

const Format_s* formatOfFile(const std::string& path) {  // by its extension
    // "Frame.IFC" gives ".ifc" and is found. An empty path has no extension and gives null.
    const std::string extension = tools::AsciiLower(std::filesystem::path(path).extension().string());
    for (const Format_s& format : formats)
        if (extension == format.extension) return &format;
    return nullptr;
}

// Without a name that of the model, which may live in such a file itself
const Format_s* formatOf(analysis::AnalysisModel_i& model, const char* name) {
    // An unknown name is treated like a missing one. The result is still null when the model's
    // engine isn't one of the formats either.
    const Format_s* const known = formatOf(name);
    return known ? known : formatOf(model.GetEngine().c_str());
}

std::string pathOf(analysis::AnalysisModel_i& model, const char* file, const Format_s& format) {  // a file is given without its extension
    const std::filesystem::path folder = model.GetFolder();
    // Without a file name the folder lends its own: a folder "Frame" gives "Frame/Frame.ifc".
    return (file && *file ? std::string(file) : (folder / folder.filename()).string()) + format.extension;
}

void tellProblem(const char* label, const std::string& path, const std::string& problem) {
    analysisWarn((std::string(diaGetLabelText(label)) + "\n\n" + path + ":\n" + problem).c_str());
}

// The steelwork follows what the file has otherwise. The answer is what to tell of it.
std::string takeOver(analysis::AnalysisModel_i& model, qzNextFile_c& file) {
    const analysis::ImportedChanges_s& changes = model.GetImportedChanges();
    std::vector<qzMovedPart_s> moved;
    // Only the part and what it moved by are handed on; the member is left out.
    for (const auto& [part, by, member] : changes.moved) moved.push_back({part, by});
    file.TakeSeriesOfLastFile();
    // The new members are made first, because FinishImport below needs their ids.
    const Ids_t made = changes.added.empty() ? Ids_t() : fem_make_members(changes.added);
    const std::string told = file.CompareNamed(models().GetGuidText(model.GetId()), moved, changes.missing, changes.staying);
    // After the comparison, so that the moved parts are read from the file once it has dealt with
    // them.
    model.FinishImport(made, file.GetMovedParts());
    qz_tell_unknown_names(false);
    return told;
}

// The count takes the place of the first argument in the message.
std::string withCount(const char* message, size_t count) {
    std::string text = msgGetText("info", message);
    size_t position = 0;
    msgPutArgument(text, position, std::to_string(count));
    return text;
}

// An empty list of parts means no restriction to certain parts. Returns the number of members that
// the model reports, 0 for failure.
int import(analysis::AnalysisModel_i& model, const std::string& path, const Format_s& format, const Ids_t& parts) {
    vamOptimisationSetScope(parts, VAM_IMPORT);
    qzNextFile_c file;
    const int count = model.Import(format.code, path, parts);
    // The steelwork is touched only when the import brought something.
    const std::string ofSteel = count ? takeOver(model, file) : "";
    // Committed and updated after a failure too, before the user is told.
    models().CommitChanges();
    model.Update();
    if (!count) {
        tellProblem("albl_Analysis_import_failed", path, model.GetTransferProblem());
        return 0;
    }
    const size_t proposed = analysisProposeImportedProfiles(model, parts);
    const std::string grades = analysisListImportedGrades(model);
    const analysis::ImportedChanges_s& changes = model.GetImportedChanges();
    const bool isWithoutSteel = model.GetParts().empty();
    // Anything that differs from what the model had, proposed profiles and listed grades included.
    // It decides between "imported" and "known" below, unless the model has no parts at all, which
    // goes first.
    const bool hasChanged = model.HasImportChanged() || proposed || !grades.empty() || changes.leftDeleted;
    std::string text = withCount(isWithoutSteel ? "analysis_members_without_steel"
                                 : hasChanged   ? "analysis_members_imported"
                                                : "analysis_members_known",
                                 static_cast<size_t>(count));
    // Joins sentences whether or not the text so far ends in a full stop: "12 members" and "3
    // changed" become "12 members. 3 changed".
    const auto add = [&text](const std::string& sentence) { text += (text.ends_with('.') ? " " : ". ") + sentence; };
    // Counts of zero are left out, so the message tells only what happened.
    for (const auto& [message, number] : {std::pair("analysis_profiles_proposed", proposed),
                                          {"analysis_parts_taken_in", changes.takenIn},
                                          {"analysis_parts_stay_deleted", changes.leftDeleted},
                                          {"analysis_members_changed", changes.changed},
                                          {"analysis_members_deleted", changes.deleted},
                                          {"analysis_holds_changed", changes.held}})
        if (number) add(withCount(message, number));
    if (!changes.heldOtherwise.empty())
        add(tools::FormatText(msgGetText("info", "analysis_holds_otherwise").c_str(), jointNamesOf(changes.heldOtherwise).c_str()));
    if (changes.hasLoads) add(msgGetText("info", "analysis_loads_stay_in_file"));
    if (!ofSteel.empty()) add(ofSteel);
    msgShowInfoRaw(text);
    // The log gets the text only where members have no steel or the steelwork had something to
    // tell.
    if (isWithoutSteel || !ofSteel.empty()) logPrintf(1, "%s\n", text.c_str());
    // A warning of its own after the summary, since it lists the grades and names the file.
    if (!grades.empty()) tellProblem("albl_Analysis_import_simplified", path, grades);
    analysisModelsTableRefreshRow(&model, true, "albl_Status_unknown");
    return count;
}

std::string chooseFile(analysis::AnalysisModel_i& model, const Format_s& format) {
    // Static because the callback below captures nothing and can reach only such a variable.
    // Emptied on each call, so a cancelled dialog doesn't give back the choice of the last time.
    static std::string chosen;
    chosen.clear();
    diaFileSelection box;
    box.SetTitleKey(format.importTitle);
    const std::string folder = model.GetFolder();  // with the file that was exported
    // The model's folder may not exist yet; then the dialog starts in that of the building model.
    box.SetFolder(std::filesystem::is_directory(folder) ? folder : sysSystemDirectories_c::GetModelDirectory());
    const std::string pattern = std::string("*") + format.extension;
    // A label and its pattern, parted by bars and ended by two: "(*.ifc)|*.ifc||" after the label.
    box.filter = diaGetLabelText("albl_Import_files") + (" (" + pattern + ")|" + pattern + "||");
    box.Show([](const char* path) {
        chosen = path ? path : "";
        return 0;
    });
    return chosen;
}

}  // namespace

void analysisExportModel(const char* format, const char* file) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // The format must be named here; unlike the import, there is no falling back on the model's
    // engine.
    const Format_s* const known = formatOf(format);
    if (!model || !known) return;
    const std::string path = pathOf(*model, file, *known);
    model->Refresh();  // with what was modelled since
    models().CommitChanges();
    cncl_display_cancel_dialog(1000, "albl_AnalysisProgressModel", {}, {}, "albl_AnalysisProgressModel");
    const bool isDone = model->Export(known->code, path);
    // Closed before the result is looked at, so that no message appears while the progress dialog
    // is open.
    cncl_delete_cancel_dialog();
    if (!isDone) return tellProblem("albl_Analysis_export_failed", path, model->GetTransferProblem());
    // Only after a successful export; a failed one has returned above and leaves what was
    // remembered.
    qzNextFile_c::RememberSent(model->GetParts());
    msgShowInfoText("info", "analysis_model_exported", path);
    logPrintf(1, "%s\n", tools::FormatText(msgGetText("info", "analysis_model_exported").c_str(), path.c_str()).c_str());
    // A note doesn't make the export a failure: the file is written, and the warning comes after
    // the message of success.
    if (const std::string note = model->GetTransferNote(); !note.empty()) tellProblem("albl_Analysis_export_simplified", path, note);
}

int analysisImport(const char* format, const char* file, int selectedOnly) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const Format_s* const known = model ? formatOf(*model, format) : nullptr;
    const Ids_t parts = selectedOnly ? analysisCollectSelectedParts() : Ids_t();
    // Asked for the selection but nothing selected: stops here, as an empty list would import
    // without any restriction.
    if (!known || (selectedOnly && parts.empty())) return 0;
    return import(*model, pathOf(*model, file, *known), *known, parts);
}

int analysisImportChosenFile(const char* format, int selectedOnly) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const Format_s* const wanted = model ? formatOf(*model, format) : nullptr;
    // Collected before the file dialog opens, so an empty selection ends the command without
    // asking for a file.
    const Ids_t parts = selectedOnly ? analysisCollectSelectedParts() : Ids_t();
    if (!wanted || (selectedOnly && parts.empty())) return 0;
    const std::string path = chooseFile(*model, *wanted);
    const Format_s* const itsOwn = formatOfFile(path);
    // The extension of the chosen file goes before the wanted format: a ".stp" picked where IFC
    // was asked for is read with code 2. Any other extension keeps the wanted format. A cancelled
    // dialog gives an empty path and 0.
    return path.empty() ? 0 : import(*model, path, itsOwn ? *itsOwn : *wanted, parts);
}

int analysisImportFile(const std::string& path) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const Format_s* const format = formatOfFile(path);
    // The extension alone decides, without the engine as a fallback. An unknown one or no active
    // model gives 0 without a message.
    return model && format ? import(*model, path, *format, {}) : 0;
}
