/*
 * Carries out what .NET code asks of the running program: opening and saving models, options,
 * project data, the work plane, questions about objects, reports and NC files. Interfaces register
 * themselves on a stack when they are constructed, and the exports ask the latest one;
 * StartModelBridge makes the first before any .NET code runs. The methods mostly read a fixed-size
 * record, call the program's own services and write the answer into the same record, returning 0
 * when it failed. Before another model is opened or created, or the program is left, unsaved
 * changes are put aside without a question.
 */
#include "openapi/model/core_interface.h"

#include <memory>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "base/process/guest_folder.h"
#include "components/commands/object_queries.h"
#include "corpa/records/crud.h"
#include "dialogs/options/appl_property.h"
#include "exchange/xml/xml_transfer.h"
#include "fabrication/mis/mis_run.h"
#include "fabrication/nc/nc_run.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "groups/object_colors.h"
#include "indexa/profile_manager.h"
#include "model/components/component_commands.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/warnings.h"
#include "model/operations/delete_objects.h"
#include "model/operations/splice_laps.h"
#include "openapi/model/enumeration.h"
#include "openapi/model/load_exports.h"
#include "openapi/model/model_bridge.h"
#include "os/path.h"
#include "plana/drawings.h"
#include "reports/content/report_creation.h"
#include "scriva/macro.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/new_model.h"
#include "shell/lifecycle/open_model.h"
#include "shell/lifecycle/open_questions.h"
#include "view/drawers/object_colours.h"
#include "view/libio/autosave.h"
#include "view/selection/filters/filter_classes.h"

namespace {

constexpr int project = 7;  // as the owner of attributes
// Bytes of a text option that one call carries; GetAdvancedOption cuts longer texts into pieces of
// this size.
constexpr size_t chunkSize = 80;

// A static inside the function exists from its first use, so an interface constructed during
// start-up finds it ready. The pointers are not owned.
std::vector<dotPluginInterface_ci*>& interfaces() {
    static std::vector<dotPluginInterface_ci*> stack;
    return stack;
}

// An empty folder stays an empty path, so that no database path is built from nothing.
std::string databaseOf(const std::string& folder) { return folder.empty() ? "" : cmdDatabasePathOfFolder(folder); }

// Compares the paths as text: the database has to be spelled as db_get_full_modelname gives it, or
// an open model counts as another one.
bool isOpen(const std::string& database) { return models().IsModelOpen() && db_get_full_modelname() == database; }

// Nobody is asked here whether the open model should be saved: what is unsaved waits in its autosaved version.
void keepUnsavedChanges() {
    // The open drawing is saved itself; only the model goes into an autosaved version.
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    if (drawings.HasUnsavedChanges()) drawings.SaveDrawing(drawings.GetActiveDrawingId(), 1);
    if (cmdModelHasUnsavedChanges()) io_autosave_now();
}

// Answers true only with the wanted model open. The tests of folder, database and other programs
// come before anything is saved, so a wrong folder costs the caller nothing. "autosaved" asks for
// the autosaved version instead of the saved one.
bool openModel(const std::string& typed, bool autosaved) {
    if (typed.empty()) return dotRefuse("it takes the folder of a model");
    const std::string folder = cmdModelFolderPath(typed), database = databaseOf(folder);
    cmdTakeNameOfFolder(folder);                                                           // it may be a copy of a template
    if (!tool_exist_file(database)) return dotRefuse("there is no model in this folder");  // the open one stays open
    // Left out for the model that is open already: the program that holds it is this one.
    if (!isOpen(database) && !cmdMayTakeOver(folder)) return dotRefuse("another program has this model open");
    // Must come before the search for an autosaved version: when the open model is opened again,
    // its changes have just gone into that version, and the search has to find it.
    keepUnsavedChanges();
    std::string copy;
    const bool hasCopy = cmdCheckAutosaveFile(database.c_str(), copy);
    if (hasCopy && !autosaved) {  // the next save deletes it
        const int answer = cmdAskVersionNow(database, copy);
        // 1 takes the autosaved version, 2 the saved one. Any other answer opens neither.
        if (answer != 1 && answer != 2) return dotRefuse(cmdAutosavedVersionWaits);
        autosaved = answer == 1;
    }
    // A success of the command is not enough: the database must also be the one that is open now.
    if (!autosaved) return cmdOpenModel_ci::cmdOpenModelMain(folder, database) && isOpen(database);
    // When the autosaved version was asked for and there is none, this is false and the saved one
    // is not opened in its place. The dialog's yes is given by the program, as the caller has
    // already decided.
    return hasCopy && cmdAskLoadAutosave(database.c_str(), copy) &&
           cmdOpenModel_ci::cmdAutosaveDialog("dia_load_autosave_confirm", "load_autosave_yes") && models().IsModelOpen();
}

// The pointers lead into the record, so it must outlive them. Reading and writing both go through
// this order and therefore agree.
std::vector<std::string*> textsOf(db_project_c_tag& record) {  // in the order of the programming interface
    std::vector<std::string*> texts{&record.description};
    for (std::string& text : record.text) texts.push_back(&text);
    // Index 0 is the description, so this exchanges text[0] and text[2]; the others keep their
    // places.
    std::swap(texts[1], texts[3]);
    return texts;
}

// Tells whether the two matrices may become the work plane: finite numbers, axes of length 1 at
// right angles, and each matrix undoing the other.
bool isRigid(const geoMatrix4x3_t& toLocal, const geoMatrix4x3_t& toGlobal) {
    // Tested first because comparisons with NaN are false: such a matrix would pass the limits
    // below.
    if (!dotAreNumbers({&toLocal.r[0][0], 9}) || !dotAreNumbers({&toLocal.t.x, 3}) || !dotAreNumbers({&toGlobal.r[0][0], 9}) ||
        !dotAreNumbers({&toGlobal.t.x, 3}))
        return false;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            // "product" shows that the matrices are inverse, "square" that the axes of toLocal are
            // unit vectors at right angles. Both are needed: a scale of 2 one way and 0.5 the
            // other gives a product of 1, but a square of 4.
            double product = 0, square = 0;
            for (int k = 0; k < 3; ++k) {
                product += toLocal.r[i][k] * toGlobal.r[k][j];
                square += toLocal.r[i][k] * toLocal.r[j][k];
            }
            if (std::abs(product - (i == j)) > 1e-6 || std::abs(square - (i == j)) > 1e-6) return false;
        }
    // The origin of the plane, taken back into the plane, must come out as zero. The limit is
    // wider than for the axes, since coordinates far from the origin lose digits.
    const Vector_c origin = geometry::TransformPoint(toLocal, toGlobal.t);
    return std::abs(origin.x) + std::abs(origin.y) + std::abs(origin.z) < 0.1;
}

}  // namespace

// --- Which interface is current ----------------------------------------------------------------------------

dotPluginInterface_ci::dotPluginInterface_ci() { interfaces().push_back(this); }
// Erases the interface wherever it stands, so they may be destroyed in any order. If it was the
// latest, the one before it becomes current again.
dotPluginInterface_ci::~dotPluginInterface_ci() { std::erase(interfaces(), this); }

// With an empty stack the assertion is reported and null returned; back() is not reached then.
dotPluginInterface_ci* GetCurrentPluginInterface() {
    return qzAssert(!interfaces().empty(), "nIndex >= 0 && nIndex < m_Count") ? interfaces().back() : nullptr;
}

// The interface is made before the .NET method is called, because that method may already use the
// exports. A second start calls its method but adds no further interface.
bool StartModelBridge(const char* assembly, const char* method) {
    if (!assembly || !method) return false;
    static const auto* const first = new dotPluginInterface_ci;  // for the life of the process
    return first && CallDotNetStaticMethod(assembly, method);
}

// --- The program -------------------------------------------------------------------------------------------

int dotPluginInterface_ci::GetEnvironmentString(const char& option, char& out) {
    // The reference is to the first character of the name, so its address is the whole text. An
    // option with an empty text is answered with 0 like a missing one, though "out" is written.
    const std::string value = optOptions_c::Get().GetString(&option);
    dotCopyText(out, 256, value);
    return !value.empty();
}

int dotPluginInterface_ci::GetCurrentProgramVersion(char& out) {
    dotCopyText(out, 256, unx_get_version_text());
    return 1;
}
int dotPluginInterface_ci::GetCurrentUser(char& out) {
    dotCopyText(out, 256, models().GetCurrentUser());
    return 1;
}

// The type chooses which field is filled; an unknown one is answered with 0. For text, "chunk" is
// the wanted piece on the way in, from 0, and on the way out whether more follow. A text of 200
// bytes takes three calls: bytes 0 to 79 and 80 to 159 with 1, then the last 40 with 0.
int dotPluginInterface_ci::GetAdvancedOption(dotAdvancedOptionRecord_s& record) {
    optOptions_c& options = optOptions_c::Get();
    const std::string name = dotRead(record.name);
    switch (record.type) {
        case 0: record.boolean = options.GetBool(name); return 1;
        case 1: record.integer = options.GetInt(name); return 1;
        case 3: record.number = options.GetDouble(name); return 1;
        case 2: {
            const std::string text = options.GetString(name);
            // A negative piece counts as the first, and one beyond the end starts at the end, so
            // it comes back empty instead of throwing.
            const size_t from = std::min(chunkSize * size_t(std::max(record.chunk, 0)), text.size());
            const size_t size = std::min(text.size() - from, chunkSize);
            // string::copy writes no ending zero, so what a longer piece left behind has to go
            // first.
            std::ranges::fill(record.text, '\0');
            text.copy(record.text, size, from);  // .NET code joins the pieces: a character may lie in two of them
            record.chunk = from + size < text.size();
            return 1;
        }
        default: return 0;
    }
}

// Text comes in pieces that are held between calls: 1 starts, a negative number ends, and -1 is a
// text in one piece. Three pieces come as 1, 2, -3. As there is one holder for all options, the
// pieces of two texts must not be mixed.
int dotPluginInterface_ci::SetAdvancedOption(dotAdvancedOptionRecord_s& record) {
    static std::string held;
    optOptions_c& options = optOptions_c::Get();
    const std::string name = dotRead(record.name);
    bool isSet = !name.empty();
    if (record.type == 2) {
        if (record.chunk == 1 || record.chunk == -1) held.clear();
        held += dotRead(record.text);
        // More is to come: 1 says only that the piece was taken. Whether the option accepts the
        // text shows with the last one.
        if (record.chunk >= 0) return 1;
        // The exchange empties the holder, so nothing of this text is left for the next.
        isSet = isSet && options.SetString(name, std::exchange(held, {}));
    } else if (isSet) {
        switch (record.type) {
            case 0: isSet = options.SetBool(name, record.boolean); break;
            case 1: isSet = options.SetInt(name, record.integer); break;
            case 3: isSet = options.SetDouble(name, record.number); break;
            case 4: options.ResetToDefault(name); break;
            default: return 0;
        }
    }
    // Reached only by a value that was accepted; for options of this level the user's settings are
    // written at once.
    if (isSet && options.IsLevel4Option(name)) applSaveUserSettings();
    return isSet;
}

int dotPluginInterface_ci::DisplayPrompt(const char& text) {
    msgClearPrompt();
    msgShowPrompt("prompt", &text);
    return 1;
}

int dotPluginInterface_ci::ProgressBarOperation(dotProgressBarRecord_s& record) {
    // Kept from the call that opens the dialog, because later calls only use their position. It is
    // at least 1, so the division below cannot be by zero.
    static int maximum = 100;
    switch (record.operation) {
        case 1:
            maximum = std::max(record.maximum, 1);
            // Only one dialog at a time: while one is displayed the call answers 0.
            return !cncl_is_displayed() && cncl_display_cancel_dialog(0, dotRead(record.message), dotRead(record.title),
                                                                      dotRead(record.button), dotRead(record.progress), 1);
        case 2: return cncl_delete_cancel_dialog();
        case 3:
            cncl_set_progress_text(1, dotRead(record.progress));
            // The position becomes a percentage, held between 0 and 100: 50 of 250 gives 20. The
            // factor is a double, so the division keeps its fraction until the end.
            cncl_set_progress_pos(1, int(100.0 * std::clamp(record.position, 0, maximum) / maximum));
            return 1;
        case 4: record.isCancelled = cncl_cancel_pressed(); return 1;
        default: return 0;
    }
}

int dotPluginInterface_ci::RunMacroWithCallback(const char* name, dotMacroCallback_t finished) {
    const std::vector<std::string> folders = applSplitAtSeparator(optOptions_c::Get().GetString("QZ_MACRO_DIRECTORY"), ';');
    // The test for null must stand first, as a string_view cannot be made from it. Names with ".."
    // are refused so that the path cannot climb out of the macro folders.
    if (!name || folders.size() > 2 || std::string_view(name).find("..") != std::string_view::npos)
        return dotRefuse("a macro is asked for by its name in one of the folders for macros");
    // The folders are tried in the order of the option, and the first that has the file wins. The
    // callback is copied into the lambda, which thus needs nothing of this call.
    for (const std::string& folder : folders)
        if (const std::string path = applJoinPath(applJoinPath(folder, "modeling"), name); tool_exist_file(path))
            return MacroRun(path, [finished](int code) { return finished ? finished(code) : 0; });
    return dotRefuse("there is no macro " + dotQuoted(name) + " for modeling");
}

// --- The open model ----------------------------------------------------------------------------------------

int dotPluginInterface_ci::CommitChanges(const char* comment) {
    if (!models().IsModelOpen()) return dotRefuse("no model is open");
    // An empty comment is treated as none.
    const int isDone = models().CommitChanges(comment && *comment ? comment : nullptr);
    // Only after a commit that succeeded, so that a guest's autosave holds what was committed.
    if (isDone && applIsGuest()) io_autosave_by_guest();
    return isDone;
}

int dotPluginInterface_ci::GetCurrentModelDirectory(char& out) {
    const std::string folder = db_get_jobname().folder;
    dotCopyText(out, 1024, folder);
    return !folder.empty();
}

// With a mode the folder's model is opened first; otherwise the open one is described. "autosave"
// changes its meaning: on the way in it asks for the autosaved version, on the way out, without a
// mode, it tells whether there is one.
int dotPluginInterface_ci::GetSetModelInfo(dotModelInfoRecord_s& record) {
    if (record.mode && !openModel(dotRead(record.folder), record.autosave)) return 0;
    const JobName_s job = db_get_jobname();
    dotWrite(record.folder, job.folder);
    // The name is given with the database's ending. An empty name stays empty, and one of more
    // than 250 characters is left as it is.
    dotWrite(record.name, job.name.empty() || job.name.size() > 250 ? job.name : PathEnsureExtension(job.name, "db1"));
    // After opening, only folder and name are written; the other fields stay as the caller gave
    // them.
    if (record.mode) return 1;
    const bool isModelOpen = models().IsModelOpen();
    // Without an open model nothing is asked of it, and fixed values are given: no autosave, north
    // at 90, version 0, not shared.
    record.autosave = isModelOpen && !db_get_auto_save_full_dbname(databaseOf(job.folder)).empty();
    record.north = isModelOpen ? optOptions_c::Get().GetDouble("QZ_ORIENTATION_PROJECT_NORTH") : 90;
    record.version = isModelOpen ? models().GetDatabaseVersion() : 0;
    record.isShared = isModelOpen && models().IsShared();
    return 1;
}

int dotPluginInterface_ci::GetProjectInfo(dotProjectInfoRecord_s& record) {
    db_project_c_tag info;
    if (!models().IsModelOpen() || !models().GetProject(info)) return 0;
    const std::vector<std::string*> texts = textsOf(info);
    // The first text has its own field, so the array of the record starts with index 1 of the
    // list.
    dotWrite(record.first, *texts[0]);
    for (size_t i = 0; i < std::size(record.texts); ++i) dotWrite(record.texts[i], *texts[i + 1]);
    dotWrite(record.guid, models().GetModelGuid());
    std::string text;
    // A missing attribute leaves the field of the record as it came.
    if (models().GetAttribute(project, "SynchLocal", text)) dotWrite(record.synchronisationFolder, text);
    if (models().GetAttribute(project, "SynchLoginServer", text)) dotWrite(record.synchronisationServer, text);
    return 1;
}

int dotPluginInterface_ci::ModifyProjectInfo(dotProjectInfoRecord_s& record) {
    // Starts from the stored project, so whatever the record does not carry is written back
    // unchanged.
    db_project_c_tag info;
    if (!models().IsModelOpen() || !models().GetProject(info)) return 0;
    const std::vector<std::string*> texts = textsOf(info);
    dotReadInto(*texts[0], record.first);
    for (size_t i = 0; i < std::size(record.texts); ++i) dotReadInto(*texts[i + 1], record.texts[i]);
    const std::unique_ptr<productmodel::DbStructCrud_i> writer(productmodel::CrudObject_c::CreateDbStructCrud());
    // When this fails, the method ends before the attributes are touched.
    if (!writer->Update(info)) return 0;
    // Read before the record is applied, for the same reason as the project above. The commit at
    // the end covers both.
    std::string folder, server;
    models().GetAttribute(project, "SynchLocal", folder);
    models().GetAttribute(project, "SynchLoginServer", server);
    dotReadInto(folder, record.synchronisationFolder);
    dotReadInto(server, record.synchronisationServer);
    models().SetAttribute(project, "SynchLocal", folder);
    models().SetAttribute(project, "SynchLoginServer", server);
    models().CommitChanges();
    return 1;
}

// Without folder and name it is about the open model, and with none open about what models()
// reports itself, with 0 as the first number. One of the two alone is answered with 0. The name is
// only tested for being there: the path comes from the folder.
int dotPluginInterface_ci::GetDataBaseVersionInfoFromModel(dotDatabaseVersionRecord_s& record) {
    std::string folder = dotRead(record.folder), name = dotRead(record.name);
    if (folder.empty() && name.empty()) {
        folder = db_get_jobname().folder;
        name = db_get_jobname().name;
    }
    if (folder.empty() && name.empty()) {
        record.first = 0;
        record.second = models().GetDatabaseVersion();
        return 1;
    }
    int first = 0, second = 0;
    if (folder.empty() || name.empty() || !models().ReadDatabaseVersion(databaseOf(folder), first, second)) return 0;
    record.first = first;
    record.second = second;
    return 1;
}

int dotPluginInterface_ci::CreateEmptyModel(dotNewModelRecord_s& record) {
    keepUnsavedChanges();
    return cmdNewModel_ci::cmdNewModelDialog(dotRead(record.name), dotRead(record.folder), 1, "", record.isShared ? 2 : 1);
}

// 0 saves, 1 opens, 2 saves in the name of the system, 3 leaves the program; others are answered
// with 0. Opening does not choose the autosaved version by itself: if there is one, openModel
// asks.
int dotPluginInterface_ci::SaveOperation(dotSaveOperationRecord_s& record) {
    const auto save = [](const cmdSaving_s& how) {
        if (!models().IsModelOpen()) return dotRefuse("no model is open");
        return cmdSaveModel(how) ? 1 : dotRefuse("the model was not saved, for the reason told above");
    };
    switch (record.operation) {
        case 0: return save({});
        case 1: return openModel(dotRead(record.folder), false);
        case 2: return save({.isBySystem = true});
        case 3:
            keepUnsavedChanges();
            cmdExitSequence();
            return 1;
        default: return 0;
    }
}

int dotPluginInterface_ci::SaveAsWebModel(dotWebModelRecord_s& record) {
    const std::string file = os::NativePath(dotRead(record.file));
    // The default transformation is current during the export, so the caller's work plane does not
    // enter the coordinates in the file.
    const geometry::SystemScope global{geoTransformation_t()};
    if (!models().IsModelOpen() || file.empty()) return 0;
    if (!qz_xml_export_model(file, tools::GetFileName(file), dotRead(record.text), record.word != 0)) return 0;
    return record.result = 1;
}

int dotPluginInterface_ci::GetModificationStamp(dotModificationStampRecord_s& record) {
    // A pair of numbers is given only for models without runtime ids; GetModificationStampGuid
    // serves both kinds.
    if (!qzAssert(!models().HasRuntimeIds(), "!\"GetModificationStamp() is used for RuntimeId model\"")) return 0;
    int first = 0, second = 0;
    models().GetModificationStamps(first, second);
    record = {first, second};
    return 1;
}

int dotPluginInterface_ci::GetModificationStampGuid(char& out) {
    int first = 0, second = 0;
    models().GetModificationStamps(first, second);
    // Models without runtime ids have their two numbers packed into the form of a GUID, so callers
    // can compare stamps of either kind as text.
    const std::string guid = models().HasRuntimeIds() ? models().GetModificationStampGuid() : EncodeStaticPairGuid(first, second);
    // Without a stamp the caller still gets a well-formed text, that of the pair 0 and 0, but the
    // answer is 0.
    dotCopyText(out, 39, guid.empty() ? EncodeStaticPairGuid(0, 0) : guid);
    return !guid.empty();
}

int dotPluginInterface_ci::GetWriteOutStampGuid(char& out) {
    const std::string guid = models().GetWriteOutStampGuid();
    dotCopyText(out, 39, guid);
    return !guid.empty();
}

int dotPluginInterface_ci::GetSetModstamp(dotModstampRecord_s& record) {
    const std::string key = dotRead(record.key);
    // Mode 0 stores, mode 1 reads. When reading, an empty value counts as missing.
    if (record.mode == 0) return models().SetStamp(key, dotRead(record.value));
    if (record.mode != 1) return 0;
    const std::string value = models().GetStamp(key);
    dotWrite(record.value, value);
    return !value.empty();
}

// --- Work plane --------------------------------------------------------------------------------------------

int dotPluginInterface_ci::GetTransformationPlane(dotTransformationPlaneRecord_s& record) {
    // Making a plane from three points changes the current system. The scope puts the caller's
    // back at the end, so the new plane is handed out only in the record.
    const geometry::SystemScope kept(geometry::Current());
    double numbers[9];
    // In mode 2 the nine numbers of toLocal's rotation are three points, one after the other. They
    // are copied out first because the same field receives the answer.
    std::memcpy(numbers, record.toLocal.r, sizeof numbers);
    const Vector_c points[3] = {
        {numbers[0], numbers[1], numbers[2]}, {numbers[3], numbers[4], numbers[5]}, {numbers[6], numbers[7], numbers[8]}};
    record.result = record.mode == 1 ||
                    (record.mode == 2 && dotAreNumbers(numbers) && geo_set_transformation_by_three_points(points[0], points[1], points[2]));
    // On failure the matrices stay as the caller gave them.
    if (record.result) {
        record.toLocal = geometry::Current().toLocal;
        record.toGlobal = geometry::Current().toGlobal;
    }
    return record.result;
}

int dotPluginInterface_ci::SetTransformationPlane(dotTransformationPlaneRecord_s& record) {
    record.result = isRigid(record.toLocal, record.toGlobal);
    // toGlobal goes first. Both are of the same type, so an exchange would compile and turn every
    // transformation round.
    if (record.result) geo_change_transformation({record.toGlobal, record.toLocal});
    return record.result;
}

// --- Objects -----------------------------------------------------------------------------------------------

int dotPluginInterface_ci::GetDotType(dotTypeRecord_s& record) { return dotGetDotType(record.object, record.type); }

// Works both ways: an id below 1 is looked up by its GUID, any other gets its GUID written. With
// "second" it is about an object inside the first one.
int dotPluginInterface_ci::GetIdentifierByGUID(dotIdentifierByGuidRecord_s& record) {
    if (record.id < 1) {
        record.id = models().GetObjectByGuid(dotRead(record.guid));
        record.second = 0;
        return record.id > 0;
    }
    if (record.second > 0) {
        // An inner object that is not yet known is created here, so this question may add one.
        const int inner = models().GetSubObject(record.id, record.second);
        record.id = inner ? inner : models().CreateSubObject(record.id, record.second);
    }
    const std::string guid = models().GetGuidText(record.id);
    if (!guid.empty()) dotWrite(record.guid, guid);
    return record.id > 0;
}

int dotPluginInterface_ci::GetFatherComponent(int id, int32_t& out) {
    int kind = 0;
    const int father = id < 11 ? 0 : models().GetFather(id, &kind);
    // Ids below 11 are not taken as objects. A father that is the object itself counts as none, so
    // code that climbs from father to father comes to an end. "out" is written only on success.
    if (father < 11 || father == id || (kind != DB_JOINT && kind != DB_MACRO)) return 0;
    out = father;
    return 1;
}

int dotPluginInterface_ci::DeleteObject(dotIdentifier_t& object) {
    const int id = object.id;
    switch (models().dbGetObjectType(id)) {
        case 0: return dotRefuse("there is no such object");
        case DB_ASSEMBLY: {
            // The members are listed first and their laps undone while all of them still exist;
            // only then are they deleted.
            const Ids_t members = models().GetAssemblyService()->GetAssemblyObjectsAll(id);
            std::ranges::for_each(members, mopUnlapBars);
            return models().DeleteObjects(members);
        }
        case DB_LOADGROUP: return dotDeleteLoadGroup(id);
        default: return mopDeleteObject(id);
    }
}

int dotPluginInterface_ci::EnumerateObjects(dotEnumerateObjectsRecord_s& record) { return dotEnumerateObjects(record); }

int dotPluginInterface_ci::ObjectMatchesToFilter(dotIdentifier_t& object, const char& name) {
    // The object is tested before the filter is loaded, so an id without an object costs no file
    // access.
    selSelectFilter_c filter;
    return models().dbGetObjectType(object.id) && filter.LoadByName(&name) &&
           filter.PassesFilter(object.id, optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER"));
}

int dotPluginInterface_ci::CompareTwoObjects(dotIdentifier_t& a, dotIdentifier_t& b) { return ucmdComparePartsOrAssemblies(a.id, b.id); }

int dotPluginInterface_ci::GetPartMark(dotPartMarkRecord_s& record) {
    model::Position_s position;
    models().GetPosition(record.id, position);
    // The answer is 1 even for an object without a mark; the caller sees that by the text.
    dotWrite(record.mark, position.text);
    return 1;
}

int dotPluginInterface_ci::GetCoordinateSystem(int32_t& id, Vector_c& threePoints) {
    // The points go into a local array first, so on failure the caller's three vectors stay
    // untouched.
    Vector_c p[3];
    if (!models().GetCoordinateSystem(id, p)) return 0;
    std::memcpy(&threePoints, p, sizeof p);
    return 1;
}

int dotPluginInterface_ci::GetColorRepresentationForObject(int32_t& id, double& fourComponents) {
    // The object is handed over by pointer and freed when the method ends.
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
    if (!object) return 0;
    drObjectColour_t look = drGetObjectColour(id, object->GetColour());
    // Three zeros mean that no colour of its own is set, so it is taken from the palette by its
    // number. Black given directly also takes this way.
    if (!look.red && !look.green && !look.blue) diaGetPaletteColor(look.colour, look.red, look.green, look.blue);
    // Scaled to fractions: a red of 51 becomes 0.2, a transparency of 3 becomes 0.3.
    const double components[4] = {look.red / 255.0, look.green / 255.0, look.blue / 255.0, look.transparency / 10.0};
    std::memcpy(&fourComponents, components, sizeof components);
    return 1;
}

int dotPluginInterface_ci::GetMaterialProperties(const char& material, double& elasticity, double& poisson) {
    catalogs::MaterialCatalog_i& catalog = *catalogs::MaterialCatalog_i::Get();
    // When the first property is missing the second is not read, and "poisson" keeps its value.
    return catalog.GetProperty(&material, "MODULUS_OF_ELASTICITY", elasticity) && catalog.GetProperty(&material, "POISSONS_RATIO", poisson);
}

int dotPluginInterface_ci::GetProfileData(int id, dotProfileDataRecord_s& record) {
    const auto* part = model::store::Db().Get<db_part_s>(id);
    catalogs::ProfileManager_i* profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    catalogs::ProfileData_s data;
    if (!part || !profiles || !profiles->GetProfileData(part->profile, data)) return 0;
    record.type = data.type;
    // The count comes from the record, so data.v must hold at least as many values.
    std::copy_n(data.v, std::size(record.values), record.values);
    // Only the first two words are filled below; the rest are to read as 0.
    std::ranges::fill(record.words, 0);
    profiles->GetProfileTypeAndSubType(part->profile, 1, record.words[0], record.words[1]);
    dotWrite(record.profile, profiles->ConvertProfileName(part->profile));
    dotWrite(record.shown, profiles->ProfileToCurrent(part->profile));
    return 1;
}

// Hands out the points in portions, all loops of all polygons in one row. "next" is the first
// wanted on the way in and the first not yet given on the way out. If a record took 100 of 250
// points, "next" would go 100, 200, 250 with status 3, 3, 1. The section is computed anew each
// time, so the object must not change in between.
int dotPluginInterface_ci::GetIntersectionPoints(dotIntersectionPointsRecord_s& record) {
    if (!dotAreNumbers({&record.plane[0].x, 9})) return 0;
    std::vector<Vector_c> points;
    const solids::Section_s section = models().IntersectPlane(record.id, record.plane);
    for (const solids::SectionPolygon_s& polygon : section.polygons)
        for (const solids::SectionLoop_s& loop : polygon.loops) points.insert(points.end(), loop.points.begin(), loop.points.end());
    // A "next" beyond the end is brought back to it: no points, status 1 and the answer 0.
    const size_t from = std::min<size_t>(std::max(record.next, 0), points.size());
    const int count = dotWritePoints(std::span(points).subspan(from), record.points);
    record.next = int(from) + count;
    record.status = size_t(record.next) < points.size() ? 3 : 1;
    return count > 0;
}

// --- What comes of the model -------------------------------------------------------------------------------

int dotPluginInterface_ci::StartCustomComponentCreation(int32_t& number) {
    std::string name;
    // The answer tells only that the number was known; what the user then does is not reported.
    if (!models().GetCustomComponentName(number, name)) return dotRefuse("there is no such custom component");
    jointCreateUserJoint(name.c_str(), -1);  // the user is asked for its parts now
    return 1;
}

int dotPluginInterface_ci::CreateReport(dotReportRecord_s& record) {
    return models().IsModelOpen() &&
           qzCreateReport(dotRead(record.reportTemplate), dotRead(record.file), record.isOfSelected ? "selected" : "all",
                          dotRead(record.titles[0]), dotRead(record.titles[1]), dotRead(record.titles[2]), true);
}

int dotPluginInterface_ci::DisplayReport(const char& file) {
    const std::string path = qzGetReportPath(&file);
    // A missing file is answered with 0 before the dialog is asked to show it.
    return tool_exist_file(path) && qzShowReportInListDialog(path.c_str());
}

int dotPluginInterface_ci::CreateNC(dotNCRecord_s& record) {
    constexpr int files = -1;  // else a list of materials
    if (!models().IsModelOpen()) return 0;
    // Both functions take whether everything is meant, the opposite of the record's field. For a
    // list, only MIS_DONE counts as success.
    if (record.listType != files) return MisRunListFromApi(record.listType, dotRead(record.file), !record.isOfSelected) == MIS_DONE;
    return NcCreateFilesFromApi(dotRead(record.settings), !record.isOfSelected, dotRead(record.folder));
}
