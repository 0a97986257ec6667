// What no caller should say: lists of two billion entries, negative places, texts without an end, no record, no model. Calls refuse it or
// take what fits, and the model stays as it is. Under a sanitizer this also finds a step over the end of a record.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <memory>
#include <random>
#include <thread>

#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "openapi/catalogs/catalog_items.h"
#include "openapi/catalogs/catalog_lists.h"
#include "openapi/catalogs/shape_exports.h"
#include "openapi/drawings/file_exports.h"
#include "openapi/interaction/manipulation_exports.h"
#include "openapi/interaction/manipulation_tools.h"
#include "openapi/interaction/picking.h"
#include "openapi/interaction/view_exports.h"
#include "openapi/model/assembly_exports.h"
#include "openapi/model/attached_exports.h"
#include "openapi/model/attribute_definitions.h"
#include "openapi/model/bolt_exports.h"
#include "openapi/model/component_exports.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/enumeration.h"
#include "openapi/model/grid_exports.h"
#include "openapi/model/hierarchy_exports.h"
#include "openapi/model/list_handlers.h"
#include "openapi/model/load_exports.h"
#include "openapi/model/object_services.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/phase_exports.h"
#include "openapi/model/pour_exports.h"
#include "openapi/model/properties_by_name.h"
#include "openapi/model/rebar_exports.h"
#include "openapi/model/rebar_mesh_exports.h"
#include "openapi/model/reference_exports.h"
#include "openapi/model/solid_records.h"
#include "openapi/model/task_exports.h"
#include "openapi/model/weld_exports.h"
#include "openapi/plugins/design_exports.h"
#include "openapi/plugins/dialog_bridge.h"
#include "openapi/plugins/plugin_exports.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

// Runs the exported calls of the program interface with records that hold nonsense, and checks
// that they don't crash, don't change the model when they refuse, and say why in the log. A table
// pairs the name of each listed export with functions that build its records and run it, so the
// tests can walk through exports of quite different signatures in one loop. The records come
// either filled with one repeated byte or mixed at random from a fixed seed. Two measures decide
// what is right: the revision of the model store before and after a call, and the log text taken
// from the system. Other tests check exact reasons, the working folder, copied models and cut
// texts.
VG_EXPORT int dotExportGetAdvancedOption(dotAdvancedOptionRecord_s*);
// The record types written here matter beyond the linking: Call_s takes them from the signature,
// and with them the number of bytes it allocates for each record.
VG_EXPORT int dotExportGetDotType(dotTypeRecord_s*);
VG_EXPORT int dotExportGetIdentifierByGUID(dotIdentifierByGuidRecord_s*);
VG_EXPORT int dotExportGetIntersectionPoints(dotIntersectionPointsRecord_s*);
VG_EXPORT int dotExportGetIntersectionSolid(dotIntersectionSolidRecord_s*);
VG_EXPORT int dotExportGetPartMark(dotPartMarkRecord_s*);
VG_EXPORT int dotExportGetSetModstamp(dotModstampRecord_s*);
VG_EXPORT int dotExportGetSolid(dotSolidRecord_s*);
VG_EXPORT int dotExportSetTransformationPlane(dotTransformationPlaneRecord_s*);
VG_EXPORT int dotExportGetTransformationPlane(dotTransformationPlaneRecord_s*);
VG_EXPORT int dotExportProgressBarOperation(dotProgressBarRecord_s*);
VG_EXPORT int dotExportSaveOperation(dotSaveOperationRecord_s*);
VG_EXPORT int dotExportDeleteObject(dotIdentifier_t*);

namespace {

// Each of these consists of four equal bytes, so filling a record with the lowest byte gives the
// same number at every offset. Read as a signed int, the second is 2,021,161,080. Neither contains
// a zero byte, so a text field filled with it has no end.
constexpr uint32_t lessThanNothing = 0xFFFFFFFF, twoBillions = 0x78787878;  // -1, no number; "xxxx", a very large number

// One record on the heap, exactly as large as its type. A call that reads past the end of an
// unterminated text at the end of the record leaves the allocation, which a sanitizer can see.
template <class Record>
struct Filled_s {
    // The memory comes from malloc and no constructor runs, so free is the deleter and no
    // destructor runs either. This suits plain records only.
    Filled_s(uint32_t word, int id) : record(static_cast<Record*>(std::malloc(sizeof(Record))), std::free) {
        const auto bytes = reinterpret_cast<unsigned char*>(record.get());
        // The cast keeps only the lowest byte of the word: 0x78787878 becomes 0x78, an 'x' in each
        // place. A word of unequal bytes would not be repeated as a whole.
        std::fill_n(bytes, sizeof(Record), static_cast<unsigned char>(word));
        // The identifier overwrites the first bytes of the record, whatever field lies there. An
        // id of 0 means that these bytes keep the filling. The size check keeps memcpy inside
        // records smaller than an int.
        if (id && sizeof(Record) >= sizeof(id)) std::memcpy(bytes, &id, sizeof(id));
    }
    std::unique_ptr<Record, void (*)(void*)> record;
};

// Records of wrong programs: identifiers of things that are there, that are none, and of another kind; no numbers; texts without an end.
class Mistakes_c {
public:
    // Zero stands three times in the list, so it is drawn more often than the others. With three
    // ids added there are eleven words, and a zero comes up in 3 of 11 draws. Ids of existing
    // objects are needed so that some calls get beyond the search for the object.
    Mistakes_c(uint32_t seed, std::vector<int> ids) : random(seed), words{0, 0, 0, 1, lessThanNothing, twoBillions, 999'999, noNumber} {
        words.insert(words.end(), ids.begin(), ids.end());
    }
    // Fills the record in steps of four bytes, without regard to where fields begin. So a double
    // may get its two halves from different words, and a text may be made of numbers.
    template <class Record>
    std::unique_ptr<Record, void (*)(void*)> Make() {
        // Starts from zeros, so that the last one to three bytes of a record whose size isn't a
        // multiple of four are defined too.
        Filled_s<Record> filled(0, 0);
        const uint32_t usual = Word();  // most of a record says the same
        for (size_t at = 0; at + sizeof(uint32_t) <= sizeof(Record); at += sizeof(uint32_t)) {
            // Three of four places take the usual word; the fourth draws anew and may draw the
            // same word again. A record is thus mostly uniform, with a few fields that contradict
            // the rest.
            const uint32_t word = random() % 4 ? usual : Word();
            std::memcpy(reinterpret_cast<char*>(filled.record.get()) + at, &word, sizeof word);
        }
        // The move must be written out, because a member of a local object isn't moved by itself
        // on return, and a unique_ptr can't be copied.
        return std::move(filled.record);
    }
    // The count must not be 0. This uses the same generator as Make, so each choice depends on all
    // draws before it, and a single step can't be repeated without the steps that led to it.
    size_t Choose(size_t count) { return random() % count; }

private:
    // In the upper half of a little-endian double this gives a NaN, whatever the lower half holds.
    // As an integer it is just a large positive number.
    static constexpr uint32_t noNumber = 0x7FF80000;  // as the upper half of a double
    uint32_t Word() { return words[random() % words.size()]; }
    // The standard fixes the sequence of this generator for a given seed. The order in which the
    // records of one call are made isn't fixed, however, so for calls with several records the
    // contents may differ between compilers.
    std::mt19937 random;
    std::vector<uint32_t> words;
};

// Hides the signature of an export behind three functions of the same shape. The constructor
// deduces the record types from the function pointer, so an export fits if it returns int and
// takes only pointers. The temporary records live until the call has returned and are freed right
// after it.
struct Call_s {
    template <class... Records>
    Call_s(const char* name, int (*call)(Records*...))
        : name(name),
          withMistakes([call](Mistakes_c& mistakes) { return call(mistakes.Make<Records>().get()...); }),
          with([call](uint32_t word, int id) { return call(Filled_s<Records>(word, id).record.get()...); }),
          withNothing([call] { return call(static_cast<Records*>(nullptr)...); }) {}
    // Serves as more than a label: isOrder judges the kind of call by it, and the tests look for
    // it in the log.
    const char* name;
    std::function<int(Mistakes_c&)> withMistakes;
    // Every record of the call gets the same word and the same id, also where a call takes several
    // records.
    std::function<int(uint32_t word, int id)> with;
    std::function<int()> withNothing;
};
// The name is turned into text and the same name passed as function, so that the two can't drift
// apart.
#define CALL(name) \
    { #name, name }

// An export must be entered here to be tried by the loops and the random test. The order has a
// meaning only for the random test, which picks by index: a new entry changes what a given seed
// does.
const Call_s calls[] = {
    CALL(dotExportSelectAssembly),
    CALL(dotExportModifyAssembly),
    CALL(dotExportCreateBooleanPart),
    CALL(dotExportModifyBooleanPart),
    CALL(dotExportSelectBooleanPart),
    CALL(dotExportCreateFittingOrCutPlane),
    CALL(dotExportModifyFittingOrCutPlane),
    CALL(dotExportSelectFittingOrCutPlane),
    CALL(dotExportCreateEdgeChamfer),
    CALL(dotExportModifyEdgeChamfer),
    CALL(dotExportSelectEdgeChamfer),
    CALL(dotExportCreateSurfaceTreatment),
    CALL(dotExportModifySurfaceTreatment),
    CALL(dotExportSelectSurfaceTreatment),
    CALL(dotcatExportEnumerateUserProperties),
    CALL(dotcatExportSelectUserPropertyItem),
    CALL(dotcatExportInsertUserPropertyItem),
    CALL(dotcatExportModifyUserPropertyItem),
    CALL(dotcatExportSelectUserPropertyItemObjectTypes),
    CALL(dotcatExportUserPropertyItemObjectTypeOperation),
    CALL(dotExportCreateBoltGroup),
    CALL(dotExportModifyBoltGroup),
    CALL(dotExportSelectBoltGroup),
    CALL(dotcatExportEnumerateComponents),
    CALL(dotcatExportEnumerateBolts),
    CALL(dotcatExportBoltAssemblyToFile),
    CALL(dotcatExportEnumeratePrinters),
    CALL(dotcatExportInitializeImportProfilesFromFolder),
    CALL(dotcatExportFinalizeImportProfilesFromFolder),
    CALL(dotcatExportEnumerateProfiles),
    CALL(dotcatExportSelectProfileItem),
    CALL(dotcatExportGetParametricProfilePrefixFromSubtype),
    CALL(dotcatExportEnumerateMaterials),
    CALL(dotcatExportSelectMaterialItem),
    CALL(dotcatExportInsertMaterialItem),
    CALL(dotcatExportModifyMaterialItem),
    CALL(dotcatExportDeleteMaterialItem),
    CALL(dotcatExportMaterialExists),
    CALL(dotExportAddComponentAttributeToStack),
    CALL(dotExportAddComponentInputToStack),
    CALL(dotExportLoadComponentAttributes),
    CALL(dotExportCreateComponent),
    CALL(dotExportModifyComponent),
    CALL(dotExportSelectComponent),
    CALL(dotExportGetComponentAttribute),
    CALL(dotExportGetComponentInput),
    CALL(dotExportDisplayComponentHelp),
    CALL(dotExportDisplayZoveVurazorUettings),
    CALL(dotExportGetJointStructure),
    CALL(dotExportGetJointPrimaryFramingCondition),
    CALL(dotExportExcelQueryAnalysisResult),
    CALL(dotdiaAddAttribute),
    CALL(dotdiaGetSettings),
    CALL(dotExportEnumerateObjects),
    CALL(dotExportCreateGrid),
    CALL(dotExportModifyGrid),
    CALL(dotExportSelectGrid),
    CALL(dotExportCreateGridPlane),
    CALL(dotExportModifyGridPlane),
    CALL(dotExportSelectGridPlane),
    CALL(dotExportCreateControlPlane),
    CALL(dotExportModifyControlPlane),
    CALL(dotExportSelectControlPlane),
    CALL(dotExportHierarchicDefinition),
    CALL(dotExportHierarchicObject),
    CALL(dotExportHierarchicObjectChildrenOperation),
    CALL(dotExportIntListHandler),
    CALL(dotExportDoubleListHandler),
    CALL(dotExportPointListHandler),
    CALL(dotImportIntListHandler),
    CALL(dotImportDoubleListHandler),
    CALL(dotImportPointListHandler),
    CALL(dotImportStringListHandler),
    CALL(dotExportCreateLoad),
    CALL(dotExportModifyLoad),
    CALL(dotExportSelectLoad),
    CALL(dotExportModifyLoadGroup),
    CALL(dotExportSelectLoadGroup),
    CALL(dotExportGetCommandName),
    CALL(dotExportGetEndCommandName),
    CALL(dotExportGetPickerCommand),
    CALL(dotExportGetDMPlugin),
    CALL(dotExportGetPickedObjects),
    CALL(dotExportGetNumericInputValues),
    CALL(dotExportGetHandleCursorData),
    CALL(dotExportGetHandleTolerationData),
    CALL(dotExportGetTolerationData),
    CALL(dotExportGetToleratedPickedPoint),
    CALL(dotExportSetToleratedPickedPoint),
    CALL(dotExportRegisterToleration),
    CALL(dotExportCreateDMHandle),
    CALL(dotExportCreateDMHandleBitmap),
    CALL(dotExportGetDMHandleLocation),
    CALL(dotExportSetDMHandleLocation),
    CALL(dotExportDMDrawTemporaryLines),
    CALL(dotExportDMDrawTemporaryPolyLine),
    CALL(dotExportDMDrawTemporaryPolygonSurface),
    CALL(dotExportDMDrawTemporaryText),
    CALL(dotExportGetSnapStep),
    CALL(dotExportSnapByZoomLevel),
    CALL(dotExportManipulateObject),
    CALL(dotExportShadowArea),
    CALL(dotExportShadowAreaComplement),
    CALL(dotExportGetNumberingUpToDate),
    CALL(dotExportCreatePart),
    CALL(dotExportModifyPart),
    CALL(dotExportSelectPart),
    CALL(dotExportGetPartLine),
    CALL(dotExportGetObjectPhase),
    CALL(dotExportSetObjectPhase),
    CALL(dotExportGetPhaseNumbers),
    CALL(dotExportSetGetPhaseProperty),
    CALL(dotExportGetSetComponentOptions),
    CALL(dotExportUIObjectSelect),
    CALL(dotExportGetPluginIntAttributes),
    CALL(dotExportGetPluginDoubleAttributes),
    CALL(dotExportGetPluginStringAttributes),
    CALL(dotExportGetInput),
    CALL(dotExportSetInput),
    CALL(dotExportGetConnectionCode),
    CALL(dotExportSetConnectionCode),
    CALL(dotExportCreatePourBreak),
    CALL(dotExportModifyPourBreak),
    CALL(dotExportSelectPourBreak),
    CALL(dotExportSelectPourObject),
    CALL(dotExportGetProperties),
    CALL(dotExportSetProperty),
    CALL(dotExportCreateSingleRebar),
    CALL(dotExportModifySingleRebar),
    CALL(dotExportSelectSingleRebar),
    CALL(dotExportSelectSingleRebarApliedAttributes),
    CALL(dotExportCreateRebarGroup),
    CALL(dotExportModifyRebarGroup),
    CALL(dotExportSelectRebarGroup),
    CALL(dotExportCreateRebarStrand),
    CALL(dotExportModifyRebarStrand),
    CALL(dotExportSelectRebarStrand),
    CALL(dotExportCreateRebarSplice),
    CALL(dotExportModifyRebarSplice),
    CALL(dotExportSelectRebarSplice),
    CALL(dotExportCreateRebarMesh),
    CALL(dotExportModifyRebarMesh),
    CALL(dotExportSelectRebarMesh),
    CALL(dotExportSelectRebarGeometries),
    CALL(dotExportCreateReferenceModel),
    CALL(dotExportModifyReferenceModel),
    CALL(dotExportSelectReferenceModel),
    CALL(dotExportRefreshReferenceModel),
    CALL(dotExportSelectReferenceModelObject),
    CALL(dotExportCreateReferenceModelObjectAttributeEnumerator),
    CALL(dotExportCreateReferenceModelObjectAttribute),
    CALL(dotcatEnumerateShapes),
    CALL(dotcatSelectShape),
    CALL(dotcatImportShape),
    CALL(dotcatExportRebarToFile),
    CALL(dotcatExportMeshToFile),
    CALL(dotExportCreateTask),
    CALL(dotExportModifyTask),
    CALL(dotExportSelectTask),
    CALL(dotExportCreateTaskDependency),
    CALL(dotExportModifyTaskDependency),
    CALL(dotExportSelectTaskDependency),
    CALL(dotExportModifyTaskWorktype),
    CALL(dotExportSelectTaskWorktype),
    CALL(dotExportTaskObjectAttach),
    CALL(dotExportGetViews),
    CALL(dotExportSelectView),
    CALL(dotExportInsertView),
    CALL(dotExportModifyView),
    CALL(dotExportGetViewCamera),
    CALL(dotExportSetViewCamera),
    CALL(dotExportCreateClipPlane),
    CALL(dotExportModifyClipPlane),
    CALL(dotExportGetClipPlanes),
    CALL(dotExportSetTemporaryState),
    CALL(dotExportSetTemporaryStates),
    CALL(dotExportClearTemporaryState),
    CALL(dotExportDrawTemporaryPolyLine),
    CALL(dotExportDrawTemporaryPolygonSurface),
    CALL(dotExportDrawTemporaryText),
    CALL(dotExportDrawTemporaryPolyLineWithId),
    CALL(dotExportRemoveTemporaryGraphicsObjects),
    CALL(dotExportCreateWeld),
    CALL(dotExportModifyWeld),
    CALL(dotExportSelectWeld),
    CALL(dotExportGetWeldGeometry),
    CALL(dotExportGetAdvancedOption),
    CALL(dotExportGetDotType),
    CALL(dotExportGetIdentifierByGUID),
    CALL(dotExportGetIntersectionPoints),
    CALL(dotExportGetIntersectionSolid),
    CALL(dotExportGetPartMark),
    CALL(dotExportGetSetModstamp),
    CALL(dotExportGetSolid),
    CALL(dotExportSetTransformationPlane),
    CALL(dotExportGetTransformationPlane),
    CALL(dotExportProgressBarOperation),
    CALL(dotExportSaveOperation),
    CALL(dotExportDeleteObject),
};

}  // namespace

namespace {

// Makes a beam from the origin to the given end, by default 6000 long along x. Tests spoil one
// argument at a time, so that the refusal has one cause.
int createBeam(const char* profile = "HEA300", const Vector_c& end = {6000, 0, 0}) {  // 0 refused
    dotContour_t line{};
    dotPart_t beam{};
    beam.head.type = DOT_BEAM;
    dotWrite(beam.profile, profile);
    dotWrite(beam.material, "S235JR");
    line.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, end}, line.points);
    return dotExportCreatePart(&line, &beam) ? beam.head.object.id : 0;
}

// Equal values before and after a call are taken as proof that it changed nothing in the model
// store.
uint64_t revision() { return model::store::Db(model::store::DB_MODEL).Revision(); }

// Finds the words anywhere in the name, with upper and lower case told apart.
// "dotExportTaskObjectAttach" is an order by "Attach", while "dotExportSetObjectPhase" isn't one,
// since only "SetProperty" is listed and not "Set" alone.
bool isOrder(std::string_view call) {  // others only ask, and are told a few times
    return std::ranges::any_of(std::array{"Create", "Modify", "Insert", "Delete", "SetProperty", "Attach"},
                               [call](const char* word) { return call.find(word) != call.npos; });
}

}  // namespace

// Works in three rounds: without a valid object, with objects that exist, and without an open
// model. Apart from the null pointers, results aren't compared, since surviving the call is what
// counts.
TEST(NetCalls, SurviveWhatNoCallerShouldSay) {
    System system;
    system.NewModel();
    // An ASSERT, because without a part the second round would have less to work on.
    ASSERT_TRUE(createBeam());
    for (const Call_s& call : calls) {
        SCOPED_TRACE(call.name);
        const uint64_t before = revision();
        EXPECT_EQ(call.withNothing(), 0);
        // With id 0 the first field holds nonsense as well, so no call may find an object to
        // change; hence the revision must stay the same.
        for (const uint32_t word : {lessThanNothing, twoBillions}) call.with(word, 0);
        EXPECT_EQ(revision(), before);
    }
    // The revision isn't compared here, as a call with a valid id may rightly change or delete the
    // object. The ids are asked for again for every call and type, because earlier calls may have
    // altered what is there.
    for (const Call_s& call : calls)  // of an object that is there
        for (const int type : {DB_PART, DB_RASTER, DB_ASSEMBLY})
            for (const int id : model::store::Db().Ids(type))
                for (const uint32_t word : {lessThanNothing, twoBillions}) call.with(word, id);
    system.CloseModel();
    // Now there is no model, and the calls have to notice this before they reach for its data.
    for (const Call_s& call : calls) call.with(twoBillions, 0);
}

// The steps build on each other: the first beam serves as the valid object throughout, and some
// records are used again with one field changed.
TEST(NetCalls, TellWhyTheyAreRefused) {
    System system;
    system.NewModel();
    const int beam = createBeam();
    // Takes what has been logged so far, so that the first check deals with the messages of its
    // own call.
    system.TakeLog();
    // Takes the log and looks for the reason as part of it, so a reason may stop in mid-sentence,
    // as "(object 999999" does. It belongs directly after the call it checks.
    const auto expectTold = [&](const std::string& reason) {
        const std::string log = system.TakeLog();
        EXPECT_NE(log.find(reason), log.npos) << "wanted: " << reason << "\nlog: " << log;
    };
    EXPECT_FALSE(createBeam("HEA301"));
    expectTold("dotExportCreatePart: the catalog has no such profile for a part of this kind: \"HEA301\"");
    // Start and end are both the origin, so the length is 0 while the profile is a valid one.
    EXPECT_FALSE(createBeam("HEA300", {0, 0, 0}));
    expectTold("dotExportCreatePart: it has no length");
    EXPECT_FALSE(createBeam(" ", {0, 6000, 0}));
    expectTold("dotExportCreatePart: the catalog has no such profile for a part of this kind: \" \"");
    EXPECT_TRUE(createBeam("", {0, 6000, 0}));
    expectTold("dotExportCreatePart: no profile is given, so it gets that of the dialog, \"HEA300\"");
    dotIdentifier_t missing{999'999, 0, ""};
    EXPECT_FALSE(dotExportDeleteObject(&missing));
    expectTold("dotExportDeleteObject: there is no such object (object 999999");
    // make_unique sets the record to zeros, so the second part of the weld has the id 0 and only
    // the main part exists.
    auto weld = std::make_unique<dotWeld_t>();
    weld->head.type = DOT_WELD;
    weld->main.object.id = beam;
    EXPECT_FALSE(dotExportCreateWeld(weld.get()));
    expectTold("dotExportCreateWeld: it welds two parts, and one of these is none");

    // Always sends the value as text, also for attributes of other types, so that the call has to
    // convert it or refuse.
    const auto setText = [beam](const char* name, const char* text) {
        dotPropertyEntry_t entry{};
        dotWrite(entry.name, name);
        entry.type = DOT_TEXT;
        entry.id = beam;
        dotWrite(entry.text, text);
        return dotExportSetProperty(&entry);
    };
    EXPECT_FALSE(setText("PLANNED_ERECTION", "tomorrow"));
    expectTold("dotExportSetProperty: it is an attribute for numbers or dates, and can't hold \"tomorrow\"");
    int date = 0;
    // The attribute is read only if setting it succeeded. The text is day, month, year, and the
    // value comes back as an int in seconds.
    EXPECT_TRUE(setText("PLANNED_ERECTION", "24.12.2026") && models().GetAttribute(beam, "PLANNED_ERECTION", date));
    // The division drops the time of day. From 1970 to the start of 2026 there are 56 * 365 + 14
    // leap days = 20,454 days, and 24 December is 357 days later: 20,811.
    EXPECT_EQ(date / 86400, 20811) << "days since 1970";
    EXPECT_TRUE(setText("comment", "primer only"));
    dotPropertyEntry_t number{};
    dotWrite(number.name, "comment");
    number.type = DOT_INTEGER;
    number.id = beam;
    number.integer = 5;
    EXPECT_FALSE(dotExportSetProperty(&number));
    expectTold("dotExportSetProperty: it is an attribute for texts (2)");
    std::string comment;
    // The refused number must not have replaced or cleared the text set before.
    EXPECT_TRUE(models().GetAttribute(beam, "comment", comment) && comment == "primer only") << comment;
    // An unknown name isn't an error: the call succeeds and only leaves a remark in the log, so a
    // misspelling shows up there alone.
    EXPECT_TRUE(setText("commment", "kept for my own program"));
    expectTold("no attribute \"commment\" is defined");

    auto joint = std::make_unique<dotComponentRecord_s>();
    joint->head.type = DOT_CONNECTION;
    joint->number = 1010;
    joint->main = beam;
    EXPECT_FALSE(dotExportCreateComponent(joint.get()));
    expectTold("dotExportCreateComponent: there is no connection of this number");

    joint->number = 101;
    joint->secondaryCount = 1;
    joint->secondaries[0] = beam;
    EXPECT_FALSE(dotExportCreateComponent(joint.get()));
    expectTold("dotExportCreateComponent: a part isn't connected to itself");
    // The first beam runs from 0 to 6000 and the new one from 0 to 12,000 on the same axis. The
    // call still returns success, because the component is stored; a caller learns only from the
    // log that it wasn't built.
    joint->number = 33;  // a splice, of beams that lie in each other
    joint->secondaries[0] = createBeam("IPE300", {12'000, 0, 0});
    EXPECT_TRUE(dotExportCreateComponent(joint.get()));
    expectTold("dotExportCreateComponent: it is in the model, but could not be built");

    auto query = std::make_unique<dotPropertyQuery_t>();
    dotWrite(query->names[0], "WEIGHTS");
    query->type = DOT_DOUBLE;
    query->count = 1;
    query->id = beam;
    // The first pair is written with its type, from which the type of the list is deduced; the
    // second can then be plain braces. The same unknown name is asked for twice, and the mode
    // decides whether attributes or report values are searched, as the two reasons show.
    for (const auto& [mode, reason] : {std::pair(0, "it has no attribute \"WEIGHTS\""), {1, "reports know no value \"WEIGHTS\""}}) {
        query->mode = mode;
        EXPECT_FALSE(dotExportGetProperties(query.get()));
        expectTold(reason);
    }
    dotGrLink_t link{};
    link.head.dotType = 77;
    dotGrExportLinkHandler(&link);
    expectTold("dotGrExportLinkHandler: a link is a hyperlink");

    auto open = std::make_unique<dotSaveOperationRecord_s>();
    open->operation = 1;
    dotWrite(open->folder, "/no/such/model");
    EXPECT_FALSE(dotExportSaveOperation(open.get()));
    expectTold("dotExportSaveOperation: there is no model in this folder (operation 1, folder \"/no/such/model\")");
    // A failed opening must not close the model at hand first: the beam still has a type other
    // than 0.
    EXPECT_TRUE(models().dbGetObjectType(beam)) << "the open model stays open";

    EXPECT_FALSE(vgRunScriptLine(nullptr, nullptr));
    expectTold("vgRunScriptLine: there is no line");
    EXPECT_FALSE(vgRunScriptLine("action NoSuchAction", nullptr));
    expectTold("there is no action \"NoSuchAction\"");

    // Starts at -1, so that the 0 expected below can only come from the call in the thread. The
    // join ends the thread before the value is read.
    int made = -1;
    std::thread([&made] { made = createBeam(); }).join();
    EXPECT_EQ(made, 0);
    expectTold("dotExportCreatePart: refused, for it came from another thread");

    system.CloseModel();
    EXPECT_FALSE(createBeam());
    expectTold("dotExportCreatePart: no model is open");
}

// The working folder belongs to the whole process, and so to the program that makes the call.
// Opening a model must leave it as it was.
TEST(NetCalls, LeaveTheirProgramItsWorkingFolder) {
    System system;
    system.NewModel();
    // The model has to be on disk before it can be opened again from its folder.
    ASSERT_TRUE(system.SaveModel());
    auto open = std::make_unique<dotSaveOperationRecord_s>();
    open->operation = 1;
    dotWrite(open->folder, db_get_jobname().folder);
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path("/");
    // These checks are EXPECT and not ASSERT, so that a failure doesn't leave the test before the
    // old folder is restored for the tests that follow.
    EXPECT_TRUE(dotExportSaveOperation(open.get()));
    EXPECT_EQ(std::filesystem::current_path(), "/");
    std::filesystem::current_path(before);
}

// The files in the copy were saved under the old name, so the name of the open model has to follow
// the folder it was opened from.
TEST(NetCalls, OpenACopyOfATemplateUnderItsNewName) {
    System system;
    system.NewModel("Template");
    const int beam = createBeam();
    ASSERT_TRUE(system.SaveModel());
    // Both paths are taken before the opening, which changes what db_get_jobname returns. The copy
    // lies beside the template, under the same parent folder.
    const std::filesystem::path folder = db_get_jobname().folder, copy = folder.parent_path() / "Order 17";
    std::filesystem::copy(folder, copy, std::filesystem::copy_options::recursive);
    auto open = std::make_unique<dotSaveOperationRecord_s>();
    open->operation = 1;
    dotWrite(open->folder, copy.string());
    EXPECT_TRUE(dotExportSaveOperation(open.get()));
    // The copied model keeps its object numbers, so the beam is found under the id it had in the
    // template.
    EXPECT_TRUE(models().dbGetObjectType(beam));
    EXPECT_EQ(db_get_jobname().folder, copy);
}

TEST(NetCalls, GiveNoHalfLetterBack) {  // at which the marshaller of a .NET program fails
    System system;
    system.NewModel();
    dotPropertyEntry_t entry{};
    entry.id = createBeam();
    entry.type = DOT_TEXT;
    dotWrite(entry.name, "comment");
    // C3 BC is one letter of two bytes in UTF-8, so whole letters always give an even length.
    for (size_t i = 0; i < std::size(entry.text); ++i) entry.text[i] = i % 2 ? '\xBC' : '\xC3';
    // In a field of even size the end mark replaces the second half of the last letter. With 8
    // bytes the text would be 7 long and end in a lone C3.
    entry.text[std::size(entry.text) - 1] = 0;
    EXPECT_TRUE(dotExportSetProperty(&entry));
    // The text is read from the same record after the call, so the call must have cut the half
    // letter there: in the example, from 7 bytes to 6.
    EXPECT_EQ(std::string_view(entry.text).size() % 2, 0u);
}

// A fixed seed makes 500 random calls on one model. Accepted calls may change it, and later ones
// work on the result.
TEST(NetCalls, HarmNothingWhenTheyAreWrong) {
    System system;
    system.NewModel();
    // The list needs a raster in the new model, since front() of an empty list is undefined. The
    // braces evaluate from left to right, so the beams are made first.
    Mistakes_c mistakes(2026, {createBeam(), createBeam("IPE300", {0, 3000, 0}), model::store::Db().Ids(DB_RASTER).front()});
    system.TakeLog();
    for (int i = 0; i < 500; ++i) {
        const Call_s& call = calls[mistakes.Choose(std::size(calls))];
        SCOPED_TRACE(call.name);
        const uint64_t before = revision();
        // The call stands on the left so that it is made for questions too; with the sides swapped
        // they would be skipped. Only refused orders go on to the checks.
        if (call.withMistakes(mistakes) || !isOrder(call.name)) continue;
        EXPECT_EQ(revision(), before) << "refused, and yet something has changed";
        const std::string log = system.TakeLog();
        // The colon belongs to the search: without it, a message of dotExportCreateDMHandleBitmap
        // would also pass for one of dotExportCreateDMHandle.
        EXPECT_NE(log.find(std::string(call.name) + ": "), log.npos) << log;
    }
    EXPECT_TRUE(createBeam("IPE300", {0, 0, 4000})) << "work goes on";
    EXPECT_TRUE(system.SaveModel());
    // Saving and reading back shows that the accepted nonsense hasn't left a model that can't be
    // stored or opened.
    EXPECT_TRUE(system.OpenModel());
}
