// A program that reads objects and writes back what it has read, as it does before it changes one of their values, changes nothing else.

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <sstream>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "fundora/text.h"
#include "openapi/model/assembly_exports.h"
#include "openapi/model/attached_exports.h"
#include "openapi/model/bolt_exports.h"
#include "openapi/model/component_exports.h"
#include "openapi/model/load_exports.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/rebar_exports.h"
#include "openapi/model/rebar_mesh_exports.h"
#include "openapi/model/weld_exports.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

// Loads a scripted model, reads each object into a fresh record and hands that record back
// unchanged to the modify call of its kind, then compares how all objects look before and after.
// The kind of an object picks a pair of select and modify functions; templates over such pairs
// make the records and put the id where the record keeps it. Looks are taken of all objects before
// the first write and again after one commit for all writes, so that a write which disturbs a
// neighbour is noticed, too.
template <class Record>
void Choose(Record& record, int id) {  // which is all that a program has to know
    if constexpr (requires { record.base; })
        record.base.head.object.id = id;
    else
        record.head.object.id = id;
}

// The record type follows from the two function pointers, so both have to take the same one.
// make_unique value-initialises the record, and modify gets exactly what select has left in it. If
// select gives 0, modify isn't called and the result is false.
template <class Record>
bool WriteBack(int id, int (*select)(Record*), int (*modify)(Record*)) {
    const auto record = std::make_unique<Record>();
    Choose(*record, id);
    return select(record.get()) && modify(record.get());
}
// For calls that take two records. The id goes into the second one if that has a head of its own,
// and otherwise into the one beside it; both calls get the pair in the same order.
template <class Beside, class Record>
bool WriteBack(int id, int (*select)(Beside*, Record*), int (*modify)(Beside*, Record*)) {
    const auto beside = std::make_unique<Beside>();
    const auto record = std::make_unique<Record>();
    if constexpr (requires { record->head; })
        Choose(*record, id);
    else
        Choose(*beside, id);
    return select(beside.get(), record.get()) && modify(beside.get(), record.get());
}

bool WriteBack(int id, int kind) {
    switch (kind) {
        case DOT_BEAM:
        case DOT_CONTOUR_PLATE: return WriteBack(id, dotExportSelectPart, dotExportModifyPart);
        case DOT_BOLT_ARRAY: return WriteBack(id, dotExportSelectBoltGroup, dotExportModifyBoltGroup);
        case DOT_WELD: return WriteBack(id, dotExportSelectWeld, dotExportModifyWeld);
        case DOT_FITTING: return WriteBack(id, dotExportSelectFittingOrCutPlane, dotExportModifyFittingOrCutPlane);
        case DOT_ASSEMBLY: return WriteBack(id, dotExportSelectAssembly, dotExportModifyAssembly);
        case DOT_CONNECTION:
        case DOT_DETAIL: return WriteBack(id, dotExportSelectComponent, dotExportModifyComponent);
        case DOT_LINE_LOAD: return WriteBack(id, dotExportSelectLoad, dotExportModifyLoad);
        case DOT_REBAR_GROUP: return WriteBack(id, dotExportSelectRebarGroup, dotExportModifyRebarGroup);
        case DOT_REBAR_MESH: return WriteBack(id, dotExportSelectRebarMesh, dotExportModifyRebarMesh);
        default: return false;
    }
}

std::string LooksOf(int id) {  // to lists and files
    std::string looks;
    for (const char* field : {"LENGTH", "WEIGHT_NET", "NUMBER"}) {
        model::Value_t value;
        if (models().GetReportValue(id, field, value) && std::holds_alternative<double>(value))
            looks += tools::FormatText("%s %.2f ", field, std::get<double>(value));
    }
    geometry::Extrema_c box;
    if (models().GetExtrema(id, 0, box))
        looks +=
            tools::FormatText("from %.0f %.0f %.0f to %.0f %.0f %.0f, ", box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z);
    if (const auto* weld = model::store::Db().Get<db_weld_s>(id))  // where its seam is looked for; null: wherever the parts meet
        looks += tools::FormatText("at %.0f %.0f %.0f, ", weld->direction.x, weld->direction.y, weld->direction.z);
    return looks + std::to_string(models().GetBoltPositions(id).size()) + " bolts";
}

TEST(WrittenBack, AsTheyWereReadObjectsStayWhatTheyAre) {
    System system;
    system.NewModel("hall", false);
    std::istringstream script(readFile(runFolder() + "/examples/hall.txt"));
    std::string line;
    while (std::getline(script, line) && line != "action SelectAll") continue;  // in a model that is there
    // The loop before has stopped with "action SelectAll" still in line, so this one runs that
    // line first and fetches the next one only after its body. Lines that only say something and
    // empty ones are left out.
    for (; !line.starts_with("say Nothing clashes"); std::getline(script, line))
        if (!line.starts_with("say") && !line.empty()) {
            EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
        }
    const Ids_t all = productmodel::Structural().ObjectIds();
    std::map<int, std::string> before;
    for (const int id : all) before[id] = LooksOf(id);

    std::map<int, int> written;
    for (const int id : all) {
        dotObjectType_t type{};
        if (dotGetDotTypeOfIdentifier(id, type) && WriteBack(id, type.type)) ++written[type.type];
    }
    models().CommitChanges();
    // Counted by kind, not by object: the switch in WriteBack knows eleven kinds, so the model has
    // to hold at least one of each, and for each at least one select and modify must have
    // succeeded.
    EXPECT_EQ(written.size(), 11u);
    EXPECT_EQ(productmodel::Structural().ObjectIds(), all);
    for (const auto& [id, looks] : before) EXPECT_EQ(LooksOf(id), looks) << "type " << models().dbGetObjectType(id) << ", object " << id;
}

}  // namespace
