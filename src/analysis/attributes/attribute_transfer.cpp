// The attributes dialog and the analysis model: which value of the one is which of the other.

#include <array>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/dialogs/model_rules.h"
#include "base/kit/dialog_kit_helpers.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "fundora/text.h"

namespace {

using Record_t = dia_analysis_model_attributes_t;

// Stands in the filter of the record for "no filter, detect them"; the model keeps this as a flag
// of its own and gets an empty filter.
constexpr char autodetect[] = "___AUTODETECT";

// Visits the 33 seismic values in the order of the model.
template <class Record, class Visit>
void visitSeismic(Record& r, Visit visit) {
    // The place in this list is the index in Seismic_s::values, both for reading and for applying.
    // A member inserted or moved here shifts those behind it. The comma fold guarantees the order
    // from left to right.
    const auto all = [&](auto&... members) { (visit(members), ...); };
    all(r.SeismicType, r.SeismicInclAccLoad, r.SeismicZone, r.SeismicImportanceFactor, r.SeismicRwX, r.SeismicRwY, r.SeismicCTValue,
        r.SeismicNAFactor, r.SeismicNVFactor, r.SeismicPerfFactor, r.SeismicSoilInteraction, r.SeismicSoilProfileType, r.SeismicSoilFactor,
        r.SeismicPeriodX, r.SeismicPeriodY, r.SeismicRF, r.SeismicSS, r.SeismicST, r.SeismicDM, r.SeismicDT, r.SeismicSDS, r.SeismicSD1,
        r.SeismicS1, r.SeismicSiteClass, r.SeismicNormalCoValue, r.SeismicTCValue, r.SeismicZIP, r.SeismicLatitude, r.SeismicLongitude,
        r.SeismicTL, r.SeismicK, r.SeismicFA, r.SeismicFV);
}

// The 17 numbers of the response spectrum
template <class Record, class Visit>
void visitSpectrum(Record& r, Visit visit) {
    // The index in Spectrum_s::values again. ReadFromModel sets defaults by number, such as 4 for
    // XdirectionEnable and 13 for MissingMassEnable, so these numbers must change along with the
    // order.
    const auto all = [&](auto&... members) { (visit(members), ...); };
    all(r.ModeCount, r.Combination, r.Spectrum, r.Interpolation, r.XdirectionEnable, r.Xdirection, r.YdirectionEnable, r.Ydirection,
        r.ZdirectionEnable, r.Zdirection, r.Damping, r.Factor, r.Scale, r.MissingMassEnable, r.MissingMass, r.ASCEf1, r.ASCEf2);
}

// Joins the name by which the model knows an output to its switch in the record. Reading and
// applying both run through the same list, so one new line serves both.
struct Output_s {
    const char* name;
    int Record_t::*member;
};
constexpr Output_s outputs[] = {{"JointCoordinates", &Record_t::OutputJointCoordinates},
                                {"MemberInformation", &Record_t::OutputMemberInformation},
                                {"ElementInformation", &Record_t::OutputElementInformation},
                                {"MemberProperties", &Record_t::OutputMemberProperties},
                                {"MaterialProperties", &Record_t::OutputMaterialProperties},
                                {"SupportInformation", &Record_t::OutputSupportInformation},
                                {"JointDisplacements", &Record_t::OutputJointDisplacements},
                                {"MemberForces", &Record_t::OutputMemberForces},
                                {"AnalysisResults", &Record_t::OutputAnalysisResults},
                                {"MemberSectionForces", &Record_t::OutputMemberSectionForces},
                                {"MemberStresses", &Record_t::OutputMemberStresses},
                                {"ElementJointStresses", &Record_t::OutputElementJointStresses},
                                {"ElementForces", &Record_t::OutputElementForces},
                                {"ModeShapes", &Record_t::OutputModeShapes},
                                {"SupportReactions", &Record_t::OutputSupportReactions},
                                {"EntireSteelTable", &Record_t::OutputEntireSteelTable},
                                {"StoryDrift", &Record_t::OutputStoryDrift}};

template <class Visit>
void visitJob(Record_t& r, Visit visit) {  // in the order of the model
    // The texts are arrays of different lengths; as spans they keep their size, and one visitor
    // can serve them all. Their number must fit the arrays of 12 strings in the callers.
    const auto all = [&](auto&... texts) { (visit(std::span<char>(texts)), ...); };
    all(r.JobName, r.Client, r.JobNumber, r.JobComment, r.PartNumber, r.ReferenceNumber, r.EngineerName, r.EngineerDate, r.CheckerName,
        r.CheckerDate, r.ApproverName, r.ApproverDate);
}

// Codes of the dialog and of the model. Values of the model that the dialog doesn't have show the last row.
struct Code_s {
    int shown, stored;
};
// The last pair is also the fallback in both directions, so its place matters. In nodeMethods a
// stored 7 shows 1, because {1, 1} stands at the end. New pairs belong before the last one.
constexpr Code_s axisLocations[] = {{1, 0}, {2, 1}, {4, 3}, {3, 2}}, releaseMethods[] = {{1, 0}, {2, 1}, {3, 2}},
                 nodeMethods[] = {{2, 2}, {3, 3}, {1, 1}}, steelMethods[] = {{2, 1}, {3, 2}, {1, 0}}, concreteMethods[] = {{2, 1}, {1, 0}},
                 analysisMethods[] = {{2, 2}, {3, 3}, {1, 1}};
// The list must not be empty, as the fallback takes its last row.
int shownOf(std::span<const Code_s> codes, int stored) {
    for (const Code_s& code : codes)
        if (code.stored == stored) return code.shown;
    return codes.back().shown;
}
// The way back: with steelMethods a shown 3 gives 2, and an unknown 9 gives 0 from the last pair.
int storedOf(std::span<const Code_s> codes, int shown) {
    for (const Code_s& code : codes)
        if (code.shown == shown) return code.stored;
    return codes.back().stored;
}

}  // namespace

// Fills the record, the spectrum and the damping from the model. It doesn't touch the fields of
// the dialog; where the model reports no seismic, modal or job values, the record keeps what it
// had.
void diaAnalysisModelAttributesBase_ci::ReadFromModel(analysis::AnalysisModel_i& model) {
    Record_t& r = record;
    tools::CopyUtf8(r.ModelName, model.GetName());
    r.CreationMethod = model.GetCreationMethod();
    r.AnalysisMethod = model.GetAnalysisMethod();
    r.MaxNumberOfIterations = model.GetIterationCount();
    r.AccuracyOfIteration = model.GetIterationAccuracy();
    r.UseModelMerge = model.GetModelMerge();
    r.PhysicalFreezed = model.GetPhysicalFrozen();
    const std::string secondary = model.GetSecondaryFilter();
    // A filter that is set wins over the flag; the marker appears just for an empty one.
    tools::CopyUtf8(r.SecondaryFilter, secondary.empty() && model.GetSecondaryAutodetect() ? autodetect : secondary);
    r.SecKeepAxis = model.GetSecondaryKeepAxis();
    r.CurvedMode = model.GetCurvedMode();
    r.TwinProfiles = model.GetTwinProfiles();
    r.CompatibilityMode = 0;
    tools::CopyUtf8(r.AnalysisEngine, model.GetEngine());

    r.MemberAxisLocation = shownOf(axisLocations, model.GetMemberAxisLocation());
    r.NodeConstructionMethod = shownOf(nodeMethods, model.GetNodeConstructionMethod());
    r.NodeConstructionByJoint = model.GetNodeConstructionByJoint();
    r.NodeConstructionByAutoJoint = model.GetNodeConstructionByAutoJoint();
    r.MemberEndReleaseMethod = shownOf(releaseMethods, model.GetReleaseMethod());
    r.MemberEndReleaseByJoint = model.GetReleaseByJoint();
    r.MemberEndReleaseByAutoJoint = model.GetReleaseByAutoJoint();
    r.SteelDesignMethod = shownOf(steelMethods, model.GetDesignMethod(0));
    r.ConcreteDesignMethod = shownOf(concreteMethods, model.GetDesignMethod(1));
    // Timber shares the codes of steel, here and in ApplyToModel.
    r.TimberDesignMethod = shownOf(steelMethods, model.GetDesignMethod(2));
    for (const int material : {1, 2, 5}) DesignCode(material) = model.GetDesignCode(material);

    if (Seismic_s seismic; model.GetSeismic(seismic)) {
        size_t i = 0;
        // The model has all values in one array, while the members differ in type, so each is
        // converted to its own. The index moves on with every visit.
        visitSeismic(r, [&]<class T>(T& member) { member = static_cast<T>(seismic.values[i++]); });
        // A 0 from the model is shown as 1.
        if (!r.SeismicSiteClass) r.SeismicSiteClass = 1;
        r.SeismicInclSelfWeightMass = seismic.selfWeightMass;
    }
    if (Modal_s modal; model.GetModal(modal)) {
        r.ModalAnalysisModel = modal.model;
        r.ModalAnalysisCount = modal.count;
        r.ModalAnalysisMaxFrequency = modal.maxFrequency;
        // One number holds three switches: 4 for X, 2 for Y, 1 for Z. A 5 gives X 1, Y 0 and Z 1.
        // ApplyToModel puts them together again.
        r.ModalInclSelfWeightMassX = modal.selfWeightMass / 4;
        r.ModalInclSelfWeightMassY = modal.selfWeightMass % 4 / 2;
        r.ModalInclSelfWeightMassZ = modal.selfWeightMass % 2;
    }
    for (const Output_s& output : outputs) {
        bool isOn = false;
        std::string text;
        // An output that the model doesn't know keeps its value in the record.
        if (model.GetOutput(output.name, isOn, text)) r.*output.member = isOn;
    }
    std::array<std::string, 12> job;
    size_t text = 0;
    if (model.GetJob(job)) visitJob(r, [&](std::span<char> member) { tools::CopyUtf8(member, job[text++]); });

    Spectrum_s found;
    // Set before the call, so that they hold wherever GetSpectrum writes nothing; its result isn't
    // asked for, and the values are taken over in any case.
    found.values[4] = found.values[6] = found.values[8] = found.values[13] = 1;  // three directions and the missing mass count
    model.GetSpectrum(found);
    size_t i = 0;
    visitSpectrum(r, [&]<class T>(T& member) { member = static_cast<T>(found.values[i++]); });
    spectrum = {found.modalRatios, found.periods, found.spectrum, {found.points.begin(), found.points.end()},
                found.ratiosX,     found.ratiosY, found.ratiosZ};
    // The dialog has the spectrum in its own unit, the model without it: with a unit of 10, a 2 of
    // the model becomes 20 here and is sent as 2 again.
    for (double& value : spectrum.values) value *= analysisSpectrumUnit();
    damping = {found.dampingKind, found.dampingA, found.dampingB};
}

// Sends the record, the masses and the spectrum to the model. False comes only from the name,
// before anything else has been sent; later steps don't stop it.
bool diaAnalysisModelAttributesBase_ci::ApplyToModel(analysis::AnalysisModel_i& model) {
    Record_t& r = record;
    const std::string name(tools::Trimmed(r.ModelName));
    // A name that differs merely in upper and lower case needs no confirmation, but is still set
    // below.
    if (!tools::EqualIgnoringCase(model.GetName(), name) && !ConfirmModelName(model.GetId(), name)) return false;
    if (!model.SetName(name)) return false;

    const bool isDetected = std::string_view(r.SecondaryFilter) == autodetect;
    if (adRulesStored()) {
        model.SetPriorityRules(adPrioritiesForLibrary(adGetStoredPriorityRules()));
        model.SetConnectivityRules(adRulesForLibrary(adGetStoredConnectivityRules()));
        // Cleared so that the next call doesn't send the same rules again.
        adSetRulesStored(false);
    }
    const int method = r.CreationMethod;
    model.SetModelFilter(r.ModelFilter);
    // Creation methods other than these become 4.
    model.SetCreationMethod(method == 1 || method == 2 || method == 3 || method == 11 ? method : 4);
    model.SetModelMerge(r.UseModelMerge);
    model.SetPhysicalFrozen(r.PhysicalFreezed);
    model.SetSecondaryAutodetect(isDetected);
    // The marker itself must not reach the model as a filter; the flag above says it instead.
    model.SetSecondaryFilter(isDetected ? "" : r.SecondaryFilter);
    model.SetSecondaryKeepAxis(r.SecKeepAxis);
    model.SetCurvedMode(r.CurvedMode);
    model.SetTwinProfiles(r.TwinProfiles);
    // An unchanged engine isn't announced. EngineChanged comes after SetEngine, so it finds the
    // new name in the model.
    if (model.GetEngine() != r.AnalysisEngine) {
        model.SetEngine(r.AnalysisEngine);
        analysis::Analysis_i::Get()->EngineChanged(model);
    }
    // The wish is reset as it is read, so it works for one call and doesn't set the default again
    // at the next.
    if (std::exchange(r.SetAsDefaultEngine, 0)) diaSetRegistryString("Options", "", "DefaultAnalysisEngine", r.AnalysisEngine);

    model.SetMemberAxisLocation(storedOf(axisLocations, r.MemberAxisLocation));
    model.SetNodeConstructionByJoint(r.NodeConstructionByJoint);
    model.SetNodeConstructionByAutoJoint(r.NodeConstructionByAutoJoint);
    model.SetNodeConstructionMethod(storedOf(nodeMethods, r.NodeConstructionMethod));
    model.SetReleaseByJoint(r.MemberEndReleaseByJoint);
    model.SetReleaseByAutoJoint(r.MemberEndReleaseByAutoJoint);
    model.SetReleaseMethod(storedOf(releaseMethods, r.MemberEndReleaseMethod));
    // These pairs have equal numbers, so the lookup just turns an unknown method into 1.
    model.SetAnalysisMethod(storedOf(analysisMethods, r.AnalysisMethod));
    model.SetIterationCount(r.MaxNumberOfIterations);
    model.SetIterationAccuracy(r.AccuracyOfIteration);
    model.SetDesignMethod(0, storedOf(steelMethods, r.SteelDesignMethod));
    model.SetDesignMethod(1, storedOf(concreteMethods, r.ConcreteDesignMethod));
    model.SetDesignMethod(2, storedOf(steelMethods, r.TimberDesignMethod));
    for (const int material : {1, 2, 5}) model.SetDesignCode(material, DesignCode(material));
    // Comes after the engine and the design codes have been set in the model.
    ApplyDesignFactors(model);

    Seismic_s seismic;
    size_t i = 0;
    // Same visitor as in reading, so value and index match without a second list.
    visitSeismic(r, [&](const auto& member) { seismic.values[i++] = member; });
    seismic.selfWeightMass = r.SeismicInclSelfWeightMass;
    for (const analysisMass_s& mass : analysisReadMasses(false)) {
        // Groups and factors are parallel lists: the same index means the same mass, so both must
        // grow together.
        seismic.groups.push_back(mass.group);
        seismic.factors.push_back(mass.factor);
    }
    model.SetSeismic(seismic);

    Modal_s modal{r.ModalAnalysisModel, r.ModalAnalysisCount, r.ModalAnalysisMaxFrequency, 0, {}, {}, {}};
    // X and Z without Y give 4 + 0 + 1 = 5. The switches must be 0 or 1, otherwise they run into
    // each other.
    modal.selfWeightMass = r.ModalInclSelfWeightMassX * 4 + r.ModalInclSelfWeightMassY * 2 + r.ModalInclSelfWeightMassZ;
    for (const analysisMass_s& mass : analysisReadMasses(true)) {
        modal.groups.push_back(mass.group);
        modal.factors.push_back(mass.factor);
        // The third parallel list; seismic masses are sent without a direction.
        modal.directions.push_back(mass.direction);
    }
    model.SetModal(modal);
    for (const Output_s& output : outputs) model.SetOutput(output.name, r.*output.member, "");
    std::array<std::string, 12> job;
    size_t text = 0;
    // Taken as a C string, so the text ends at its first zero and not at the end of the array.
    visitJob(r, [&](std::span<char> member) { job[text++] = member.data(); });
    model.SetJob(job);

    // Without the table the spectrum of the model stays as it is; everything above has been
    // applied by then, so this is a success.
    if (!spectrumTable) return true;
    // Must run before the lists are copied from the spectrum below.
    ApplySpectrumTable();
    Spectrum_s sent;
    // The index still stands behind the last seismic value and has to start anew.
    i = 0;
    visitSpectrum(r, [&](const auto& member) { sent.values[i++] = member; });
    sent.periods = spectrum.periods;
    sent.spectrum = spectrum.values;
    sent.modalRatios = spectrum.modalRatios;
    sent.points = {spectrum.points.begin(), spectrum.points.end()};
    sent.ratiosX = spectrum.ratiosX;
    sent.ratiosY = spectrum.ratiosY;
    sent.ratiosZ = spectrum.ratiosZ;
    // Divides the copy, so the spectrum of the dialog keeps its unit and can be applied again.
    for (double& value : sent.spectrum) value /= analysisSpectrumUnit();
    sent.dampingKind = damping.checkbuttonModalRatioEnable;
    sent.dampingA = damping.text_10418;
    sent.dampingB = damping.text_10419;
    model.SetSpectrum(sent);
    return true;
}
