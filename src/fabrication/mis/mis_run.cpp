/*
 * Carries a material list from the choice of parts to the saved file. MisRunList picks the parts,
 * checks their numbering, has MisWriteList build the text in memory and then has MisSaveList put
 * it at the path that MisListPath works out. MisWriteList can also be called by itself for the
 * text, and it tells the user how the writing went. The list type picks both the writer and the
 * row of names and message keys.
 */
#include "fabrication/mis/mis_run.h"

#include <cstdio>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/refusals.h"
#include "corpa/records/crud.h"
#include "dialogs/questions/replacing.h"
#include "fabrication/mis/mis_writers.h"
#include "fabrication/nc/nc_run.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"

namespace {

struct Format_s {
    const char *extension, *written, *missing, *name;
};
// The MIS_ type is used as the index, so the order of the rows must follow those constants. An
// empty extension means that the file name stays as given.
constexpr Format_s formats[] = {{"", "dstv_written", "dstv_not_written", "dstv list"},
                                {".kss", "Fabtrol/KISS_written", "Fabtrol/KISS_not_written", "Fabtrol/KISS list"},
                                {".eje", "EJE_written", "EJE_not_written", "EJE list"},
                                {"", "SDS2_written", "SDS2_not_written", "EPC list"},
                                {"", "Steel2000_written", "Steel2000_not_written", "Steel 2000 list"}};
// A type outside the table counts as Steel2000, the same fallback as in write(), so text and
// messages agree.
const Format_s& formatOf(int type) { return formats[type >= MIS_DSTV && type < MIS_STEEL2000 ? type : MIS_STEEL2000]; }

bool write(int type, MisList_c& list, std::string& text) {
    switch (type) {
        case MIS_DSTV: return MisWriteDstvList(list, text);
        case MIS_KISS: return MisWriteKissList(list, text);
        case MIS_EJE: return MisWriteEjeList(list, text);
        case MIS_EPC: return MisWriteEpcList(list, text) > 0;
        default: return MisWriteSteel2000List(list, text);
    }
}

Ids_t withTheirAssemblies(const Ids_t& parts) {  // which the list holds whole
    Ids_t all;
    for (const int part : parts)
        if (models().dbGetObjectType(part) == DB_PART) {
            all.push_back(part);
            all.push_back(models().GetAssemblyOf(part));
        }
    // Zeros are dropped so that the numbering check isn't asked about an assembly id of 0.
    std::erase(all, 0);
    return all;
}

}  // namespace

int MisWriteList(const nc_mis_list_settings_t& settings, const Ids_t& parts, std::string& text) {
    const int type = settings.MIS_type;
    MisList_c list(settings, parts, type == MIS_DSTV);
    // An empty list never reaches the writer. LeftOut is asked after this line, because a writer
    // may still leave groups out while it works.
    const bool isWritten = list.Assemblies() > 0 && write(type, list, text);
    const Format_s& format = formatOf(type);
    if (isWritten || type != MIS_EPC || !list.Assemblies())  // the EPC list says itself what it lacks
        msgShowByMode("dstv",
                      !isWritten           ? format.missing
                      : list.hasLooseBolts ? "mis_loose_bolts"
                                           : format.written,
                      isWritten ? msgPrompt : msgPromptAndBell);
    std::printf("%s,  %d parts\n", format.name, list.Assemblies());
    if (list.LeftOut())
        msgShowMessageDialogWithArgument("mis_left_out", "dstv", "mis_parts_left_out", std::to_string(list.LeftOut()), msgWarning);
    return isWritten ? list.Assemblies() : 0;
}

misRunResult_e MisRunList(const nc_mis_list_settings_t& settings, bool onlySelected) {
    const Ids_t parts = onlySelected ? mopGetSelectedContent() : productmodel::Structural().ObjectIds(DB_PART);
    // Stops before any text is made, so with outdated numbering an earlier file stays as it is.
    if (!models().AreNumbered(withTheirAssemblies(parts))) return MIS_NOT_NUMBERED;
    std::string name = settings.list_file, text;
    // For the KISS type "list" becomes "list.kss", while "list.kss" stays. An empty extension is
    // found at position 0 of any name, so nothing is added.
    if (const std::string extension = formatOf(settings.MIS_type).extension; name.find(extension) == name.npos) name += extension;
    // The text is built first. When it comes back with 0 assemblies, the && stops before a path is
    // worked out or an earlier file is touched.
    return MisWriteList(settings, parts, text) && MisSaveList(MisListPath(name), text) ? MIS_DONE : MIS_NOT_WRITTEN;
}

int MisRunListFromApi(int type, const std::string& file, int all) {
    // Other values are turned away with 0, the number of MIS_NOT_WRITTEN, before anything runs.
    if (all != 0 && all != 1) return 0;
    nc_mis_list_settings_t settings{.MIS_type = type, .kiss_type = 1};
    tools::CopyUtf8(settings.list_file, file);
    const misRunResult_e result = MisRunList(settings, !all);
    if (result == MIS_NOT_NUMBERED) dotRefuse(diaGetLabelText("albl_Numbering_not_up_to_date_2"));
    if (result == MIS_NOT_WRITTEN) dotSuspect("no assembly for it is there, or a file of another job stays in its place");
    return result;
}

std::string MisListPath(const std::string& name) {
    const std::string model = sysSystemDirectories_c::GetModelDirectory();
    // A name that brings its own folder is joined to the model directory and passes by the NC
    // settings and the option.
    if (name.find_first_of("\\/") != name.npos) return tool_create_full_filename(model, name);
    std::string folder = NcCurrentRun().misListFolder;
    if (folder == ".") folder = optOptions_c::Get().GetString("QZ_MIS_FILE_DIRECTORY");  // the NC settings name none
    return tool_create_full_filename(tool_create_full_filename(model, folder.empty() ? "." : folder), name);
}

bool MisSaveList(const std::string& path, const std::string& text) {
    const std::string folder = path.substr(0, path.find_last_of("\\/"));
    // Asked before the folder is made, so a refusal doesn't leave a new empty folder behind.
    if (!diaReplacing_c().MayWrite(path)) {
        msgClearPrompt();
        return false;
    }
    if (!tool_exist_directory(folder)) tool_mkdir(folder);
    if (tools::SaveFile(path, text)) return true;
    dotRefuse(path + " can't be written");
    msgClearPrompt();
    msgShowMessageDialogWithArgument("mis_not_saved", "dstv", "mis_list_not_saved", path, msgError);
    return false;
}
