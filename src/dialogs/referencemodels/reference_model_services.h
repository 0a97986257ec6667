/*
 * Abstract interfaces through which the panel reaches the rest of the program, with functions that
 * make them. Calls go out through the handlers, and news comes back through functions given to the
 * callbacks object or through rmuiTellRepresentation. Models are named by plain integers
 * throughout, so the panel needs no model types; the geometry header is there for one returned
 * vector. The state numbers differ between the two directions and must be translated when passed
 * on.
 */
#pragma once

// What the reference-model panel, a library of its own, asks of the system. Reference models go by their database identifiers.

#include <array>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "geometry/plain.h"

struct rmuiVisibilityEntry_s {
    int id;
    std::string name;
    int state;
};
class rmuiReferenceModelsVisibilityHandler_c {
public:
    virtual ~rmuiReferenceModelsVisibilityHandler_c() = default;
    // Both functions are taken by value, so an implementation may keep them beyond the call.
    // Calling an empty std::function throws, so one that may be empty has to be tested first.
    virtual void SetVisibility(int id, const int& state, std::function<void()> before,
                               std::function<void()> after) = 0;  // 1 shown, 0 hidden
    virtual void SetNamedVisibilities(const std::vector<rmuiVisibilityEntry_s>&) = 0;
    virtual std::vector<std::pair<int, int>> GetVisibilities() = 0;  // (id, state)
};

class rmuiReferenceModelCommandHandler_c {
public:
    virtual ~rmuiReferenceModelCommandHandler_c() = default;
    virtual int RefreshAllReferenceModels() = 0;
    virtual bool RefreshReferenceModels(const std::vector<int>& ids) = 0;
    virtual int DeleteObjects(const std::vector<int>& ids, bool validate) = 0;  // how many
    virtual void SelectReferenceModels(const std::vector<int>& ids) = 0;
    virtual void ShowBusyIndicator() = 0;
    virtual void HideBusyIndicator() = 0;
};

class rmuiReferenceModelsCallbacks_c {
public:
    virtual ~rmuiReferenceModelsCallbacks_c() = default;
    // Neighbouring parameters share signatures: modelChanged and modelLoaded, propertiesRequested
    // and applicationState, unitSettingsChanged and attributesChanged. Swapping two of them still
    // compiles, so the order needs checking by eye at each call.
    virtual void RegisterCallbacks(std::function<void()> modelChanged, std::function<void()> modelLoaded,
                                   std::function<void(int id, int code)> representationChanged,
                                   std::function<void(std::vector<int> ids)> selectionChanged,
                                   std::function<void(int id)> propertiesRequested, std::function<void(int code)> applicationState,
                                   std::function<void()> unitSettingsChanged, std::function<void()> attributesChanged) = 0;
    virtual void SetInsertionPointCallback(std::function<void(double x, double y, double z)>) = 0;
    virtual void UnregisterCallbacks() = 0;
};

namespace rmDefines {
// A default one has kind 0 and so means the current work plane; global has to be asked for with 1.
struct CoordinateSystem {
    int kind = 0;  // 1 global, others the current work plane
};
}  // namespace rmDefines

class rmuiPositionPicker_c {
public:
    virtual ~rmuiPositionPicker_c() = default;
    virtual int StartPicking() = 0;
    virtual void SetCoordinateSystem(const rmDefines::CoordinateSystem&) = 0;
    virtual Vector_c ConvertPickedPoint(double x, double y, double z) = 0;
};

class rmuiInsertReferenceModel_c {
public:
    virtual ~rmuiInsertReferenceModel_c() = default;
    // The strings stand in runs of one type, and scale is parted from rotation by three of them. A
    // swapped pair such as title and group goes unnoticed by the compiler.
    virtual std::vector<int> InsertReferenceModels(const std::string& author, const std::string& code, const std::array<int, 6>& date,
                                                   const std::vector<std::string>& files, double x, double y, double z,
                                                   const rmDefines::CoordinateSystem&, const std::string& revisionPhase,
                                                   const std::string& revisionVersion, double scale, const std::string& title,
                                                   const std::string& group, const std::string& description, double rotation) = 0;
};

class rmuiReferenceModelsComparisonHandler_c {
public:
    virtual ~rmuiReferenceModelsComparisonHandler_c() = default;
    virtual void CompareFileVersions(const std::vector<std::string>& files, const std::vector<int>& ids, std::array<char, 4> options) = 0;
    virtual void StopComparison() = 0;
    virtual void CompareWithFile(int id, const std::string& file) = 0;
};

// The type starts at -1, so a row whose type was not set can be told from one of type 0.
struct rmuiAttributeRow_s {
    std::string definitionValue, name, label, value;
    int fieldKind = 0, valueType = -1;
    std::vector<std::pair<int, std::string>> options;
};
class rmuiReferenceModelAttributeAndStringHandler_c {
public:
    virtual ~rmuiReferenceModelAttributeAndStringHandler_c() = default;
    virtual std::vector<std::string> TranslateLabels(const std::vector<std::string>& keys) = 0;
    virtual std::vector<std::pair<int, std::vector<rmuiAttributeRow_s>>> GetReferenceModelAttributes() = 0;
};

// The members have no initial values. Write rmuiUnitSettings_s{} to get zeros, which as unit codes
// mean others; a plain local variable holds garbage.
struct rmuiUnitSettings_s {  // unit codes, 0 for others: mm cm m in ft ft-in; degrees, radians
    int lengthUnit, lengthDecimals, angleUnit, angleDecimals, factorDecimals;
};
class rmuiConfigurationAndApplicationStateInfoProvider_c {
public:
    virtual ~rmuiConfigurationAndApplicationStateInfoProvider_c() = default;
    virtual rmuiUnitSettings_s GetUnitSettings() = 0;
};

// The panel hears that somebody else has shown, dimmed or hidden reference models.
enum rmuiRepresentation_e { rmuiShown = 1, rmuiHidden = 2, rmuiDimmed = 3 };
// Hidden is 2 here but 0 in SetVisibility, while shown is 1 in both. The enum turns into an int
// silently, so rmuiHidden handed over as a visibility state would compile and be wrong. The set
// names each model once.
void rmuiTellRepresentation(const std::set<int>& ids, rmuiRepresentation_e);

// Their makers, called by the application object
std::unique_ptr<rmuiReferenceModelsVisibilityHandler_c> rmuiCreateVisibilityHandler();
std::unique_ptr<rmuiReferenceModelCommandHandler_c> rmuiCreateCommandHandler();
// A plain pointer to one shared object, where the other makers hand over ownership in a
// unique_ptr. The caller must not delete it.
rmuiReferenceModelsCallbacks_c* rmuiGetCallbacks();  // the only one
std::unique_ptr<rmuiPositionPicker_c> rmuiCreatePositionPicker();
std::unique_ptr<rmuiInsertReferenceModel_c> rmuiCreateInsertion();
std::unique_ptr<rmuiReferenceModelsComparisonHandler_c> rmuiCreateComparisonHandler();
std::unique_ptr<rmuiReferenceModelAttributeAndStringHandler_c> rmuiCreateAttributeHandler();
std::unique_ptr<rmuiConfigurationAndApplicationStateInfoProvider_c> rmuiCreateUnitSettingsProvider();
