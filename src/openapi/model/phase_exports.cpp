/*
 * Reads and changes phases, the phase of an object, the properties of a phase and the default
 * options of components. Getting and setting a phase share one record whose operation picks the
 * work: getPhase serves 0 and 2, setPhase 1, 3, 4 and 5, and others give the result 0. Callers
 * name a phase by its number, while renaming, deleting and storing attributes take its id, which
 * idOf finds. The options have nothing to do with phases and are served by dotServe.
 */
#include "openapi/model/phase_exports.h"

#include <memory>

#include "base/options/opt_options.h"
#include "corpa/model/lists.h"
#include "corpa/model/phase_of.h"
#include "corpa/records/crud.h"
#include "dialogs/model/phase_manager.h"
#include "geometry/current_system.h"
#include "openapi/model/properties_by_name.h"

namespace {

constexpr const char* comment = "comment";

int idOf(int number) {  // 0: there is no such phase
    for (const model::Phase_s& phase : models().CreatePhaseHandler()->All())
        if (phase.number == number) return phase.id;
    return 0;
}

int writePhase(int number, dotObjectPhase_s& record) {
    if (!models().HasPhase(number)) return 0;
    model::Value_t text;
    models().GetPhaseAttribute(number, comment, text);
    record.number = number;
    record.isCurrent = number == models().GetCurrentPhase();
    dotWrite(record.name, models().GetPhaseName(number));
    // A value of another type than text gives an empty comment, since std::get would throw on it.
    dotWrite(record.comment, std::holds_alternative<std::string>(text) ? std::get<std::string>(text) : "");
    return 1;
}

int getPhase(dotObjectPhase_s& record) {
    // Texts and result are cleared first, so a failed request doesn't hand back what the caller
    // had left in them.
    dotWrite(record.name, "");
    dotWrite(record.comment, "");
    record.result = 0;
    if (record.operation == 0) record.result = writePhase(models().GetPhaseOfObject(record.object), record);
    if (record.operation == 2) record.result = writePhase(record.number, record);
    return record.result;
}

bool writeTo(int id, int number) {
    // A clone is changed and given to Update, so the stored record isn't altered behind its back.
    // The id must exist in the store, as the result of Find is used at once.
    const std::shared_ptr<model::store::Record_s> copy = model::store::Db().Find(id)->record->Clone();
    auto* object = dynamic_cast<db_object_s*>(copy.get());
    if (!object) return false;
    object->phase = number;
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return crud->Update(*copy);
}

bool moveObject(int id, int number) {
    const geometry::SystemScope global{geoTransformation_t()};
    const model::store::Store_c& all = model::store::Db();
    const model::store::Object_s* row = all.Find(id);
    if (id < 11 || !row || !models().HasPhase(number) || !models().KindHasPhase(row->type)) return false;
    // An object led by another isn't moved on its own; the call succeeds only if it is in the
    // wanted phase already.
    if (model::LeaderIn(all, *row) != id) return models().GetPhaseOfObject(id) == number;  // it goes with its assembly
    Ids_t followers = models().GetRebars(id);
    // Only bars in the same phase as their part go along. If a part moves from phase 1 to 2, its
    // bars in phase 1 follow and those in phase 3 stay. The old phase is captured here, before
    // anything is written.
    std::erase_if(followers, [before = models().GetPhaseOfObject(id)](int bars) { return models().GetPhaseOfObject(bars) != before; });
    if (models().GetMainPart(models().GetAssemblyOf(id)) == id)  // so that views show the others in their new phase, too
        for (const int member : models().GetRelated(id, model::MEMBERS_OF_ASSEMBLY))
            if (member != id && model::LeaderIn(all, *all.Find(member)) == id) followers.push_back(member);
    if (!writeTo(id, number)) return false;
    for (const int follower : followers) writeTo(follower, number);
    return true;
}

bool writeTexts(const dotObjectPhase_s& record, int id) {
    const auto phases = models().CreatePhaseHandler();
    if (!phases->Rename(id, dotRead(record.name)) || !phases->SetAttribute(id, comment, 0, dotRead(record.comment))) return false;
    // The flag can make a phase the current one but not end that: 0 leaves the current phase
    // alone.
    return !record.isCurrent || phases->SetCurrent(record.number);
}

bool createPhase(const dotObjectPhase_s& record) {
    if (record.number < 1 || models().HasPhase(record.number)) return false;
    const auto phases = models().CreatePhaseHandler();
    const int id = phases->Add();
    int reason = 0;
    if (!id) return false;
    // Add chooses the number itself, so the wanted one is set afterwards. If that fails, the new
    // phase is deleted again and no stray one remains.
    if (phases->ChangeNumber(id, record.number, reason) != record.number) {
        phases->Delete(id);
        return false;
    }
    return writeTexts(record, id);
}

int setPhase(dotObjectPhase_s& record) {
    const int id = idOf(record.number);
    switch (record.operation) {
        case 1: record.result = moveObject(record.object, record.number); break;
        case 3: record.result = createPhase(record); break;
        case 4:
            // The current phase can't be deleted. Nothing has changed at this point, so the list
            // needs no update either.
            if (record.number == models().GetCurrentPhase()) return record.result = 0;
            record.result = id && models().CreatePhaseHandler()->Delete(id);
            break;
        case 5: record.result = id && writeTexts(record, id); break;
        default: return record.result = 0;
    }
    // The list is updated after failures too, since part of the work may be done: a new phase
    // stays even if writing its texts fails.
    diaUpdatePhaseManagerList();
    return record.result;
}

int getNumbers(dotPhaseNumbers_s& record) {
    const std::vector<int> numbers = models().GetPhaseNumbers();
    // The count is that of all phases and can exceed the array, which tells the caller that some
    // numbers were left out.
    record.count = int32_t(numbers.size());
    std::copy_n(numbers.begin(), std::min(numbers.size(), std::size(record.numbers)), record.numbers);
    return record.result = 1;
}

int getOrSetProperty(dotPhaseProperty_s& record) {
    const std::string name = dotRead(record.name);
    const int id = idOf(record.number);
    if (!id || name.empty() || record.type < 0 || record.type > 2) return 0;
    if (record.isWriting == 1) {
        const auto value = dotAttributeValue(name, record.type, record.integer, record.real, dotRead(record.text));
        return value && model::store::Db().SetAttribute(id, name, value);
    }
    model::Value_t value;
    // The index of the stored alternative must equal the requested type: 0 integer, 1 real, 2
    // text. Nothing is converted, so asking for a real where an integer is stored fails.
    if (record.isWriting != 0 || !models().GetPhaseAttribute(record.number, name, value) || int(value.index()) != record.type) return 0;
    if (record.type == 0) record.integer = std::get<int32_t>(value);
    if (record.type == 1) record.real = std::get<double>(value);
    if (record.type == 2) dotWrite(record.text, std::get<std::string>(value));
    return 1;
}

int getOrSetOptions(dotComponentOptions_s& record) {
    optOptions_c& options = optOptions_c::Get();
    // The spans view the record's own buffers, so one table serves both directions.
    const std::pair<const char*, std::span<char>> texts[] = {{"QZ_PLATE_NAME", record.plateName},
                                                             {"QZ_FOLDED_PLATE_NAME", record.foldedPlateName},
                                                             {"QZ_BOLT_STANDARD", record.boltStandard},
                                                             {"QZ_BOLT_SIZE", record.boltSize},
                                                             {"QZ_PART_MATERIAL", record.material},
                                                             {"QZ_STARTNO_PART_WELD_PRIM", record.weldedMainNumber},
                                                             {"QZ_STARTNO_PART_WELD_SEC", record.weldedNumber},
                                                             {"QZ_STARTNO_PART_LOOSE", record.looseNumber},
                                                             {"QZ_STARTNO_ASSEMBLY_LOOSE", record.looseAssemblyNumber}};
    constexpr const char *factor = "QZ_BOLT_EDGE_DISTANCE_FACTOR", *reference = "QZ_BOLT_EDGE_DISTANCE_REFERENCE";
    if (record.isWriting == 0) {
        for (const auto& [name, text] : texts) dotWrite(text, options.GetString(name));
        record.edgeDistanceFactor = options.GetDouble(factor);
        record.edgeDistanceReference = options.GetInt(reference);
        return 1;
    }
    if (record.isWriting != 1 || !dotAreNumbers({&record.edgeDistanceFactor, 1})) return 0;
    bool areStored = true;
    // A full buffer may lack its final zero, so the length is limited to its size. With &= the
    // remaining options are still stored after one has failed.
    for (const auto& [name, text] : texts)
        areStored &= options.SetString(name, std::string(text.data(), strnlen(text.data(), text.size())));
    // areStored stands last so that a failed text doesn't keep the two edge distance options from
    // being set.
    return options.SetDouble(factor, record.edgeDistanceFactor) && options.SetInt(reference, record.edgeDistanceReference) && areStored;
}

}  // namespace

int dotExportGetObjectPhase(dotObjectPhase_s* phase) { return dotServeModel(getPhase, phase); }
int dotExportSetObjectPhase(dotObjectPhase_s* phase) { return dotServeModel(setPhase, phase); }
int dotExportGetPhaseNumbers(dotPhaseNumbers_s* numbers) { return dotServeModel(getNumbers, numbers); }
int dotExportSetGetPhaseProperty(dotPhaseProperty_s* property) { return dotServeModel(getOrSetProperty, property); }
int dotExportGetSetComponentOptions(dotComponentOptions_s* options) { return dotServe(getOrSetOptions, options); }
