#include "openapi/analysis/property_exports.h"

#include "fundora/conversion.h"

namespace {

using Model_t = analysis::AnalysisModel_i;

template <auto change, class Record>
int modify(Record* record, const char* call = __builtin_FUNCTION()) {  // what the model refuses stays as it was
    const auto store = [](Model_t& model, Record& r) {
        change(model, r);
        model.Commit();
        return 1;
    };
    return dotAdServeModel({store, call}, record);
}

template <auto read, class Record>
int select(Record* record, const char* call = __builtin_FUNCTION()) {
    const auto tell = [](Model_t& model, Record& r) {
        read(model, r);
        return 1;
    };
    return dotAdServeModel({tell, call}, record);
}

int listSize(size_t count) { return int(std::min(count, dotAdListSize)); }

// --- Job

constexpr size_t jobOrder[12] = {0, 1, 2, 4, 5, 3, 6, 7, 8, 9, 10, 11};  // of the record's texts in the model

void setJob(Model_t& model, dotAdJobPropertiesRecord& r) {
    std::array<std::string, 12> job;
    for (size_t i = 0; i < 12; ++i) job[jobOrder[i]] = dotRead(r.texts[i]);
    model.SetJob(job);
    dotWrite(r.decimalMark, conversion::get_use_imperial_units_input() ? "/" : ".");
}

void getJob(Model_t& model, dotAdJobPropertiesRecord& r) {
    std::array<std::string, 12> job;
    model.GetJob(job);
    for (size_t i = 0; i < 12; ++i) dotWrite(r.texts[i], job[jobOrder[i]]);
}

// --- Modal analysis

void setModal(Model_t& model, dotAdModalPropertiesRecord& r) {
    Modal_s modal;
    model.GetModal(modal);
    modal.model = r.model;
    modal.count = r.count;
    modal.maxFrequency = r.maxFrequency;
    modal.selfWeightMass = r.selfWeightMass;
    dotAdReadList(modal.groups, r.groups, r.groupCount);
    dotAdReadList(modal.factors, r.factors, r.factorCount);
    dotAdReadList(modal.directions, r.directions, r.directionCount);
    model.SetModal(modal);
}

void getModal(Model_t& model, dotAdModalPropertiesRecord& r) {
    Modal_s modal;
    model.GetModal(modal);
    r.model = modal.model;
    r.count = modal.count;
    r.maxFrequency = modal.maxFrequency;
    r.selfWeightMass = modal.selfWeightMass;
    r.groupCount = listSize(dotAdWriteList(modal.groups, r.groups));
    r.factorCount = listSize(dotAdWriteList(modal.factors, r.factors));
    r.directionCount = listSize(dotAdWriteList(modal.directions, r.directions));
}

// --- Output

constexpr const char* outputs[18] = {
    "JointCoordinates",   "MemberInformation",    "ElementInformation", "MemberProperties",          "MaterialProperties",
    "SupportInformation", "JointDisplacements",   "MemberForces",       "AnalysisResults",           "MemberSectionForces",
    "MemberStresses",     "ElementJointStresses", "ElementForces",      "ElementJointStressesSolid", "ModeShapes",
    "SupportReactions",   "EntireSteelTable",     "StoryDrift"};

void setOutput(Model_t& model, dotAdOutputPropertiesRecord& r) {
    for (size_t i = 0; i < std::size(outputs); ++i) model.SetOutput(outputs[i], r.flags[i], "");
}

void getOutput(Model_t& model, dotAdOutputPropertiesRecord& r) {
    for (size_t i = 0; i < std::size(outputs); ++i) {
        bool isOn = false;
        std::string text;
        model.GetOutput(outputs[i], isOn, text);
        r.flags[i] = isOn;
    }
}

// --- Earthquakes

void setSeismic(Model_t& model, dotAdSeismicPropertiesRecord& r) {
    Seismic_s seismic;
    model.GetSeismic(seismic);
    const auto values = dotPart(r.values, std::min(r.valueCount, int(seismic.values.size())));
    std::ranges::copy(values, seismic.values.begin());
    seismic.selfWeightMass = r.selfWeightMass;
    dotAdReadList(seismic.groups, r.groups, r.groupCount);
    dotAdReadList(seismic.factors, r.factors, r.factorCount);
    model.SetSeismic(seismic);
}

void getSeismic(Model_t& model, dotAdSeismicPropertiesRecord& r) {
    Seismic_s seismic;
    model.GetSeismic(seismic);
    r.valueCount = dotAdWriteList(seismic.values, r.values);
    r.selfWeightMass = seismic.selfWeightMass;
    r.groupCount = listSize(dotAdWriteList(seismic.groups, r.groups));
    r.factorCount = listSize(dotAdWriteList(seismic.factors, r.factors));
}

// --- Response spectrum

template <class Visit>
void visitSpectrum(dotAdSpectrumPropertiesRecord& r, Visit visit) {  // in the order of the model
    const auto all = [&](auto&... members) { (visit(members), ...); };
    all(r.modeCount, r.combination, r.spectrum, r.interpolation, r.xEnabled, r.x, r.yEnabled, r.y, r.zEnabled, r.z, r.damping, r.factor,
        r.scale, r.missingMassEnabled, r.missingMass, r.f1, r.f2);
}

template <class Visit>
void visitLists(dotAdSpectrumPropertiesRecord& r, Spectrum_s& s, Visit visit) {
    visit(r.periods, s.periods);
    visit(r.values, s.spectrum);
    visit(r.modalRatios, s.modalRatios);
    visit(r.ratiosX, s.ratiosX);
    visit(r.ratiosY, s.ratiosY);
    visit(r.ratiosZ, s.ratiosZ);
}

void setSpectrum(Model_t& model, dotAdSpectrumPropertiesRecord& r) {
    Spectrum_s spectrum;
    model.GetSpectrum(spectrum);
    size_t i = 0;
    visitSpectrum(r, [&](auto& member) { spectrum.values[i++] = member; });
    visitLists(r, spectrum, [](auto& given, auto& list) { dotAdReadList(list, given.values, given.count); });
    dotAdReadList(spectrum.points, r.points, r.pointCount);
    spectrum.dampingA = r.dampingA;
    spectrum.dampingB = r.dampingB;
    spectrum.dampingKind = r.dampingKind;
    model.SetSpectrum(spectrum);
}

void getSpectrum(Model_t& model, dotAdSpectrumPropertiesRecord& r) {
    Spectrum_s spectrum;
    model.GetSpectrum(spectrum);
    size_t i = 0;
    visitSpectrum(r, [&]<class T>(T& member) { member = static_cast<T>(spectrum.values[i++]); });
    visitLists(r, spectrum, [](auto& out, auto& list) { out.count = listSize(dotAdWriteList(list, out.values)); });
    r.pointCount = listSize(dotAdWriteList(spectrum.points, r.points));
    r.dampingA = spectrum.dampingA;
    r.dampingB = spectrum.dampingB;
    r.dampingKind = spectrum.dampingKind;
}

}  // namespace

int DotAnalysisExportSelectAnalysisModelJobProperties(dotAdJobPropertiesRecord* record) { return select<getJob>(record); }
int DotAnalysisExportModifyAnalysisModelJobProperties(dotAdJobPropertiesRecord* record) { return modify<setJob>(record); }
int DotAnalysisExportSelectAnalysisModelModalAnalysisProperties(dotAdModalPropertiesRecord* record) { return select<getModal>(record); }
int DotAnalysisExportModifyAnalysisModelModalAnalysisProperties(dotAdModalPropertiesRecord* record) { return modify<setModal>(record); }
int DotAnalysisExportSelectAnalysisModelOutputProperties(dotAdOutputPropertiesRecord* record) { return select<getOutput>(record); }
int DotAnalysisExportModifyAnalysisModelOutputProperties(dotAdOutputPropertiesRecord* record) { return modify<setOutput>(record); }
int DotAnalysisExportSelectAnalysisModelSeismicProperties(dotAdSeismicPropertiesRecord* record) { return select<getSeismic>(record); }
int DotAnalysisExportModifyAnalysisModelSeismicProperties(dotAdSeismicPropertiesRecord* record) { return modify<setSeismic>(record); }
int DotAnalysisExportSelectAnalysisModelSpectrumProperties(dotAdSpectrumPropertiesRecord* record) { return select<getSpectrum>(record); }
int DotAnalysisExportModifyAnalysisModelSpectrumProperties(dotAdSpectrumPropertiesRecord* record) { return modify<setSpectrum>(record); }
