// The exports that ask the current interface, see core_interface.h: each is named after its operation. Without an interface, or with a null
// pointer where one is needed, they answer 0.

#include <type_traits>

#include "model/lifecycle/save_model.h"
#include "model/numbering/number_objects.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/enumeration.h"
#include "openapi/model/solid_records.h"
#include "scriva/macro.h"

namespace {

// Asked anew on every call, so an interface that came or went since the last one counts at once.
// The refusal is told here; callers only test for null.
dotPluginInterface_ci* interface() {
    dotPluginInterface_ci* const current = GetCurrentPluginInterface();
    if (!current) dotRefuse("the system has not been started");
    return current;
}

// The default argument is evaluated where ask is called, so "call" is the name of the export and
// nobody has to pass it. An empty record stands in for the one that dotServe hands on; pointers of
// the export itself are not tested here, so an export that needs one tests it before it asks.
template <class Operation>
int ask(Operation operation, const char* call = __builtin_FUNCTION()) {
    struct Nothing_s {
    } nothing;
    const auto serve = [&](Nothing_s&) { return interface() ? operation(*interface()) : 0; };
    return dotServe({serve, call}, &nothing);
}

// Records are deduced from the method alone: type_identity_t keeps the pointers out of deduction,
// and they must match it. Each pointer reaches the method as a reference. The name of the export
// has to come first as an argument, since nothing with a default could follow the pack.
template <class... Records>
int forward(const char* call, int (dotPluginInterface_ci::*operation)(Records&...), std::type_identity_t<Records>*... records) {
    const auto serve = [operation](Records&... given) { return interface() ? (interface()->*operation)(given...) : 0; };
    return dotServe({serve, call}, records...);
}

}  // namespace

// Record has to be exactly what the method takes by reference: const char for text that is read,
// char for a buffer that is written. __func__ is expanded inside the export, so CreateNC is served
// as "dotExportCreateNC".
#define FORWARDED(name, Record) \
    VG_EXPORT int dotExport##name(Record* record) { return forward(__func__, &dotPluginInterface_ci::name, record); }

// The char buffers carry no size. The methods assume it: 1024 for the model directory, 256 for
// version and user, 39 for the stamps as GUID. A caller must provide that much.
FORWARDED(CreateEmptyModel, dotNewModelRecord_s)
FORWARDED(CreateNC, dotNCRecord_s)
FORWARDED(CreateReport, dotReportRecord_s)
FORWARDED(DeleteObject, dotIdentifier_t)
FORWARDED(DisplayPrompt, const char)
FORWARDED(DisplayReport, const char)
FORWARDED(GetAdvancedOption, dotAdvancedOptionRecord_s)
FORWARDED(GetCurrentCommand, int32_t)
FORWARDED(GetCurrentModelDirectory, char)
FORWARDED(GetCurrentProgramVersion, char)
FORWARDED(GetCurrentUser, char)
FORWARDED(GetDataBaseVersionInfoFromModel, dotDatabaseVersionRecord_s)
FORWARDED(GetDotType, dotTypeRecord_s)
FORWARDED(GetIdentifierByGUID, dotIdentifierByGuidRecord_s)
FORWARDED(GetIntersectionPoints, dotIntersectionPointsRecord_s)
FORWARDED(GetIntersectionSolid, dotIntersectionSolidRecord_s)
FORWARDED(GetModificationStamp, dotModificationStampRecord_s)
FORWARDED(GetModificationStampGuid, char)
FORWARDED(GetPartMark, dotPartMarkRecord_s)
FORWARDED(GetProjectInfo, dotProjectInfoRecord_s)
FORWARDED(GetSetModelInfo, dotModelInfoRecord_s)
FORWARDED(GetSetModstamp, dotModstampRecord_s)
FORWARDED(GetSolid, dotSolidRecord_s)
FORWARDED(GetTransformationPlane, dotTransformationPlaneRecord_s)
FORWARDED(GetWriteOutStampGuid, char)
FORWARDED(ModifyProjectInfo, dotProjectInfoRecord_s)
FORWARDED(ProgressBarOperation, dotProgressBarRecord_s)
FORWARDED(SaveAsWebModel, dotWebModelRecord_s)
FORWARDED(SaveOperation, dotSaveOperationRecord_s)
FORWARDED(SetAdvancedOption, dotAdvancedOptionRecord_s)
FORWARDED(SetTransformationPlane, dotTransformationPlaneRecord_s)
FORWARDED(SharingOperation, dotSharingRecord_s)
FORWARDED(StartCustomComponentCreation, int32_t)

int dotExportEnumerateObjects(dotEnumerateObjectsRecord_s* record) {
    return forward(__func__, &dotPluginInterface_ci::EnumerateObjects, record);
}

// Several arguments
VG_EXPORT int dotExportCompareTwoObjects(dotIdentifier_t* a, dotIdentifier_t* b) {
    return forward(__func__, &dotPluginInterface_ci::CompareTwoObjects, a, b);
}

// The second pointer is to the first of four doubles. The method sees one reference but writes all
// four through it, so the caller needs room for them.
VG_EXPORT int dotExportGetColorRepresentationForObject(int32_t* id, double* fourComponents) {
    return forward(__func__, &dotPluginInterface_ci::GetColorRepresentationForObject, id, fourComponents);
}

// As with the colour, one reference stands for an array: three vectors are written from this
// address on.
VG_EXPORT int dotExportGetCoordinateSystem(int32_t* id, Vector_c* threePoints) {
    return forward(__func__, &dotPluginInterface_ci::GetCoordinateSystem, id, threePoints);
}

VG_EXPORT int dotExportObjectMatchesToFilter(dotIdentifier_t* object, const char* filter) {
    return forward(__func__, &dotPluginInterface_ci::ObjectMatchesToFilter, object, filter);
}

VG_EXPORT int dotExportGetEnvironmentString(const char* option, char* out) {
    return forward(__func__, &dotPluginInterface_ci::GetEnvironmentString, option, out);
}

VG_EXPORT int dotExportGetMaterialProperties(const char* material, double* elasticity, double* poisson) {
    return forward(__func__, &dotPluginInterface_ci::GetMaterialProperties, material, elasticity, poisson);
}

// An id that comes by value does not fit forward, which takes pointers only. So this goes through
// ask and tests its pointer first.
VG_EXPORT int dotExportGetFatherComponent(int id, int32_t* out) {
    return out ? ask([&](auto& its) { return its.GetFatherComponent(id, *out); }) : 0;
}

VG_EXPORT int dotExportGetProfileData(int id, dotProfileDataRecord_s* record) {
    return record ? ask([&](auto& its) { return its.GetProfileData(id, *record); }) : 0;
}

// Only the name is needed. Without a callback the end of the macro is answered with 0.
VG_EXPORT int dotExportRunMacroWithCallback(const char* name, dotMacroCallback_t finished) {
    return name ? ask([&](auto& its) { return its.RunMacroWithCallback(name, finished); }) : 0;
}

// Goes through ask because null is a valid comment here.
VG_EXPORT int dotExportCommitChanges(const char* comment) {  // null: without one
    return ask([&](auto& its) { return its.CommitChanges(comment); });
}

// Named values
VG_EXPORT int dotExportSetIntValue(const char* name, int value) {
    return ask([&](auto& its) { return its.SetIntValue(name, value); });
}

VG_EXPORT int dotExportGetIntValue(const char* name, int* out) {
    return ask([&](auto& its) { return its.GetIntValue(name, out); });
}

VG_EXPORT int dotExportSetDoubleValue(const char* name, double value) {
    return ask([&](auto& its) { return its.SetDoubleValue(name, value); });
}

VG_EXPORT int dotExportGetDoubleValue(const char* name, double* out) {
    // Set before the interface is asked, so the mark also stands when there is none.
    if (out) *out = 666;  // .NET code knows a missing value by it
    return ask([&](auto& its) { return its.GetDoubleValue(name, out); });
}

VG_EXPORT int dotExportSetStringValue(const char* name, const char* value) {
    return ask([&](auto& its) { return its.SetStringValue(name, value); });
}

VG_EXPORT int dotExportGetStringValue(const char* name, char* out) {
    return name ? ask([&](auto& its) { return its.GetStringValue(name, out); }) : 0;
}

// The change manager's answers, while it is asked: 0 refuses
VG_EXPORT int dotExportSetChangeManagementModelSaveFlag(int value) {
    // Kept by the saving code itself, so this needs no interface and answers 1 for any value.
    cmdSetStoreState(value);
    return 1;
}

VG_EXPORT int dotExportSetChangeManagementNumberingFlag(int value) {
    numSetChangeManagementNumberingFlag(value);
    return 1;
}

// Planes of their own are nothing that the system has: .NET code uses the transformation plane.
VG_EXPORT int dotExportGetPlane(void*) {
    // The argument has no name and is never read: whatever record comes, it stays as it was.
    return dotServe([] { return dotRefuse("there are no planes of their own; the transformation plane serves for them"); });
}
VG_EXPORT int dotExportSetPlane(void*) {
    return dotServe([] { return dotRefuse("there are no planes of their own; the transformation plane serves for them"); });
}

// Macros
VG_EXPORT int dotExportIsMacroRunning() { return MacroIsRunning(); }
VG_EXPORT int dotIsMacroRecording() { return MacroIsRecording(); }

// The text arrives as a reference to its first character, and its address gives the whole text
// back. What dotServe answers is dropped: the caller gets 1 in any case, also for a null name.
VG_EXPORT int dotEditMacro(const char* name) {
    dotServe([](const char& first) { return MacroEdit(&first); }, name);
    return 1;
}

VG_EXPORT int dotStartMacroRecording(const char* name) {
    dotServe([](const char& first) { return MacroStartRecording(&first); }, name);
    return 1;
}

VG_EXPORT int dotStopMacroRecording() {
    // MacroStopRecording's own outcome is not passed on; the 1 tells that the call was served.
    return dotServe([] {
        MacroStopRecording();
        return 1;
    });
}

VG_EXPORT int dotRefreshMacroList() {
    return dotServe([] {
        MacroRefreshList();
        return 1;
    });
}

// The line ending is added here, so callers leave it out. Null writes nothing but still flushes,
// which makes it a way to bring the log up to date.
VG_EXPORT int dotExportWriteToSessionLog(const char* text) {
    if (text) logText(1, std::string(text) + '\n');
    logger::Flush();
    return 1;
}
