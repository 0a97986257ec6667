/*
 * Brings foreign model files into the model as reference objects and tells the user what came of
 * it. The command asks for a file, keeps its path in chosenFile and starts the picking of a point;
 * insertChosen goes on when that point arrives. From there it takes the same way as callers of the
 * interface: InsertReferenceModels inserts and reads the files one after another behind a
 * savepoint, then commits them together, or rolls them all back after a cancel. The position
 * picker starts the same pick command, but leaves the point to the lasting listener.
 */
#include "dialogs/referencemodels/insertion.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <functional>
#include <numbers>
#include <optional>
#include <set>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/tools/progress.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/referencemodels/insertion_point.h"
#include "dialogs/referencemodels/reference_dialog.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "intakor/reference_file.h"
#include "model/copy_move/placement_checks.h"

namespace {
constexpr char reading[] = "albl_Reading_the_reference_model";
}

int diaLoadReferenceModel(int id, std::string* fault) {
    Progress_c progress(reading);
    // The callback hands on the answer of Reach, which is how a cancel gets from the progress
    // display to the reader.
    const bool isRead = model::LoadReference(
        id, [&](int done, int total) { return progress.Reach(done, total); }, fault);
    // A cancel outranks the result of the reader. The reason is emptied then, because callers tell
    // a cancel from a failure by its absence.
    if (!progress.IsCancelled()) return isRead;
    if (fault) fault->clear();
    msgShowCancelled();
    return 0;
}

namespace {

// Shared by all picker objects: it outlives the one that set it, and stays empty until
// SetCoordinateSystem is first called.
std::optional<rmDefines::CoordinateSystem> chosenSystem;

int startPicking(std::function<void(double, double, double)> taker) {  // null: who listens always
    // The taker must be in place before the command starts, as the command delivers the point.
    // Passing null also clears a taker left over from a pick that never gave a point.
    rmTakeNextInsertPoint(std::move(taker));
    return kit_das_startcommand("ail_get_referencemodel_insert_point", "");
}

class rmuiPositionPicker_ci : public rmuiPositionPicker_c {
public:
    int StartPicking() override { return startPicking(nullptr); }
    void SetCoordinateSystem(const rmDefines::CoordinateSystem& system) override { chosenSystem = system; }
    Vector_c ConvertPickedPoint(double x, double y, double z) override {
        // Points of kind 1 are turned from the current system into global ones; with another kind,
        // or before a system is chosen, the point comes back as it was. InsertReferenceModels
        // tests for the same kind.
        return chosenSystem && chosenSystem->kind == 1 ? geometry::ToGlobal({x, y, z}) : Vector_c{x, y, z};
    }
};

// Its identifier; 0 and the reason when there can't be one.
int insertOne(const std::string& file, const Vector_c& point, double scale, double rotation, std::string& fault) {
    rmReferenceObjectAggregate_c object(REFERENCE_MODEL);
    if (!object.SetPoints({point})) return 0;
    object.SetFileName(models().CreateReferenceService()->NormaliseFile(diaExpandReferenceFile(file)));
    // A scale of 0 or below can't be used and becomes 1.
    object.SetScale(scale > 0 ? scale : 1);
    if (!object.Insert()) return 0;
    const int id = object.GetId();
    // Turns the object about the vertical axis through its insertion point, so the point itself
    // stays put. It needs the identifier, thus it comes after Insert, and before the file is read.
    if (rotation != 0) models().RotateMove({id}, point, point + Vector_c{0, 0, 1}, rotation);
    if (diaLoadReferenceModel(id, &fault)) return id;
    object.Delete();  // an empty one would only puzzle its user
    return 0;
}

std::vector<std::string> incompleteObjectsOf(int model) {
    std::vector<std::string> names;
    std::set<std::string> known;  // solids of a drawing have the name of their kind
    const auto file = models().GetContent(model);
    // A model without content gives no names, because a null file ends the loop at once. Objects
    // count from GetFirst: with a first of 5 and a count of 3, numbers 5, 6 and 7 are looked at. A
    // name is listed once per model, at its first appearance.
    for (int i = 0; file && i < file->GetCount(); ++i)
        if (const Intakor::Object_s& object = file->GetObject(file->GetFirst() + i);
            object.isIncomplete && known.insert(object.name).second)
            names.push_back('"' + object.name + '"');
    return names;
}

// Models without shapes are passed over. When none has shapes the result stays as constructed,
// which is why isFarAway and tellPlace both ask IsEmpty first.
geometry::Extrema_c boxOf(const Ids_t& inserted) {
    geometry::Extrema_c all;
    for (const int id : inserted)
        if (const geometry::Extrema_c box = model::GetReferenceBox(id); !box.IsEmpty()) all.Add(box);
    return all;
}

bool isFarAway(const geometry::Extrema_c& box) {  // surveys may lie kilometres from their origin: no view can show them beside the model
    constexpr double far = 1e7;
    if (box.IsEmpty()) return false;
    // Clamping 0 into the box gives its point nearest to the origin in plan; height doesn't count.
    // A box with x from 1.2e7 to 1.3e7 and y from -5 to 5 gives (1.2e7, 0), which is far. One that
    // spans the origin gives 0 and is near, however large it is.
    return geometry::Length(Vector_c{std::clamp(0.0, box.min.x, box.max.x), std::clamp(0.0, box.min.y, box.max.y), 0}) > far;
}

void tellPlace(const geometry::Extrema_c& all) {
    constexpr int length = 10;
    if (all.IsEmpty()) return;
    const auto textOf = [](const Vector_c& p) {
        std::string text;
        for (const double value : {p.x, p.y, p.z}) text += (text.empty() ? "" : ", ") + untFormatUnitValue(length, value, 1);
        return text;
    };
    constexpr double tiny = 500;  // a plan drawn in metres whose file tells no unit
    const Vector_c size = all.max - all.min;
    // Far away is tested first, so a small model at a great distance gets that hint. Tiny means
    // that even the longest side is below the limit: a 30 m plan read as 30 units qualifies.
    // Otherwise no hint is added.
    const char* const hint = isFarAway(all)                              ? "reference_models_are_far_away"
                             : std::max({size.x, size.y, size.z}) < tiny ? "reference_models_are_tiny"
                                                                         : nullptr;
    msgShowInfoRaw(
        tools::FormatText(msgGetText("info", "reference_models_placed").c_str(), textOf(all.min).c_str(), textOf(all.max).c_str()) +
        (hint ? " " + msgGetText("info", hint) : ""));
}

class rmuiInsertReferenceModel_ci : public rmuiInsertReferenceModel_c {
public:
    std::vector<int> InsertReferenceModels(const std::string& author, const std::string& code, const std::array<int, 6>& date,
                                           const std::vector<std::string>& files, double x, double y, double z,
                                           const rmDefines::CoordinateSystem& system, const std::string& revisionPhase,
                                           const std::string& revisionVersion, double scale, const std::string& title,
                                           const std::string& group, const std::string& description, double rotation) override {
        constexpr int global = 1;
        // With global coordinates the point must not be moved by the current system a second time,
        // so a default transformation is in force while the scope lives. Other kinds keep the
        // current one.
        const geometry::SystemScope scope{system.kind == global ? geoTransformation_t() : geometry::Current()};
        // The array runs from year to second, while the function wants day, month and year first.
        const int64_t moment = tools::DateAndTimeToSeconds(date[2], date[1], date[0], date[3], date[4], date[5]);
        std::vector<int> inserted;
        std::vector<std::string> empty;
        std::string faults;
        // Everything inserted below lies behind this savepoint, so that a cancel at the third file
        // also takes back the first two.
        int before = models().CreateSavepoint();
        std::optional<Progress_c> progress(reading);  // cancelling one of the files cancels all
        for (const std::string& file : files) {
            std::string fault;
            const int id = insertOne(file, {x, y, z}, scale, rotation, fault);
            // This comes before the test of the identifier: a cancelled file also gives 0, but
            // must not be listed as a fault.
            if (progress->IsCancelled()) break;
            if (!id) {
                // One line for each file that failed, with its reason; the others are still tried.
                faults += (faults.empty() ? "" : "\n") + file + ": " + fault;
                continue;
            }
            models().CreateReferenceService()->WriteAttributes(id,
                                                               {{"Author", author},
                                                                {"Code", code},
                                                                {"RevisionPhase", revisionPhase},
                                                                {"RevisionVersion", revisionVersion},
                                                                {"Title", title},
                                                                {"Group", group},
                                                                {"ref_description", description}},
                                                               {{"DateAndTime", static_cast<int>(moment)}}, {});
            inserted.push_back(id);
            // Read without a fault, yet nothing to see. It stays inserted and is named in a
            // message later.
            if (model::GetReferenceBox(id).IsEmpty()) empty.push_back(tools::GetFileName(file));
        }
        // The answer is kept before the reset, since the progress is gone afterwards. It ends here
        // so that it doesn't outlast the loop into the dialogs below.
        const bool isCancelled = progress->IsCancelled();
        progress.reset();
        // The order matters: rolling back needs the savepoint, which is then deleted in either
        // case.
        if (isCancelled) models().RollbackToSavepoint(before);
        models().DeleteSavepoint(before);
        if (isCancelled) return {};
        if (!faults.empty()) msgShowMessage1Dialog("dialog_err", "reference_models_not_read", faults, msgWarning);
        if (inserted.empty()) return {};
        std::vector<std::string> incomplete;
        for (const int id : inserted)
            for (const std::string& name : incompleteObjectsOf(id)) incomplete.push_back(name);
        // One message at most: unreadable objects go before missing shapes, which they may well
        // explain.
        if (!incomplete.empty())
            msgShowMessage1Dialog("dialog_err", "reference_objects_not_read", msgShortList(incomplete), msgWarning);
        else if (!empty.empty())
            msgShowMessage1Dialog("dialog_err", "reference_models_without_shapes", msgShortList(empty), msgWarning);
        const geometry::Extrema_c place = boxOf(inserted);
        // The view isn't enlarged for a place far off, as the model beside it would shrink to
        // nothing.
        if (!isFarAway(place)) cmdAskExpandForObjects(inserted, cmdGetPlacementFlags(inserted));
        models().CommitChanges();  // with the enlarged view: one step to undo
        tellPlace(place);
        return inserted;
    }
};

// Carries the path from the file box to insertChosen, which runs only once the point is picked,
// after diaInsertReferenceModel has returned.
std::string chosenFile;

int takeFile(const char* path) {
    // A null path becomes an empty one, which diaInsertReferenceModel takes as no choice.
    chosenFile = path ? path : "";
    return 0;
}

void insertChosen(double x, double y, double z) {
    const std::time_t now = std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
    std::tm local{};
    localtime_r(&now, &local);
    // tm counts years from 1900 and months from 0: 125 and 0 become 2025 and 1.
    const std::array<int, 6> date{local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec};
    // The title is the file name without folder and extension: "plans/house.ifc" gives "house".
    const std::string title = std::filesystem::path(chosenFile).stem().string();
    rmuiInsertReferenceModel_ci().InsertReferenceModels("", "", date, {chosenFile}, x, y, z, {}, "", "", 1, title, "", "", 0);
}

}  // namespace

std::unique_ptr<rmuiPositionPicker_c> rmuiCreatePositionPicker() { return std::make_unique<rmuiPositionPicker_ci>(); }
std::unique_ptr<rmuiInsertReferenceModel_c> rmuiCreateInsertion() { return std::make_unique<rmuiInsertReferenceModel_ci>(); }

std::string diaReferenceFileFilter() {
    // The first row repeats the patterns of the rows below it, apart from the last. A new kind of
    // file has to be added in both places.
    constexpr std::pair<const char*, const char*> kinds[]{
        {"albl_Reference_files", "*.dxf;*.dwg;*.dgn;*.prp;*.3dd;*.ifc;*.xml;*.stp;*.step;*.igs;*.iges;*.ifcZIP;*.ifcXML;*.skp"},
        {"albl_Autocad_drawings", "*.dxf"},
        {"albl_Autocad_drawings", "*.dwg"},
        {"albl_Microstation_drawings", "*.dgn;*.prp"},
        {"albl_Cadmatic_models", "*.3dd"},
        {"lbl_adIFC", "*.ifc;*.ifcZIP;*.ifcXML"},
        {"albl_Web_models", "*.xml"},
        {"albl_Step_models", "*.stp;*.step"},
        {"albl_Iges_models", "*.igs;*.iges"},
        {"albl_SketchUp_models", "*.skp"},
        {"albl_All_files", "*.*"}};
    std::string filter;
    // The patterns appear twice, once for the user to read and once for the box to filter by, as
    // in "Web models (*.xml)|*.xml|". The last bar added after the loop makes the closing "||".
    for (const auto& [label, patterns] : kinds) filter += std::string(diaGetLabelText(label)) + " (" + patterns + ")|" + patterns + "|";
    return filter + "|";
}

int diaInsertReferenceModel() {
    diaFileSelection box;
    box.SetTitleKey("albl_Import");
    box.SetFolder(DString_c(sysSystemDirectories_c::GetModelDirectory()));
    box.filter = diaReferenceFileFilter();
    box.extension = "ifc";
    // Emptied first, or a path from an earlier call would pass for an answer when the box gives
    // none.
    chosenFile.clear();
    if (const int refused = box.Show(takeFile); refused || chosenFile.empty()) return refused;
    return startPicking(insertChosen);
}

static int acmd_insert_reference_model() { return diaInsertReferenceModel(); }
DA_CALLBACK(acmd_insert_reference_model);
