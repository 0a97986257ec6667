/*
 * Reads and changes design parameters of codes, parts, bars, areas and members, and also handles a
 * model's design codes, methods and rigid diaphragms. select and modify branch on an owner kind in
 * the head and exist in two forms, for one value and for lists. For an object, the value read is
 * its own if it has one, else the one changed in the model for the material class, else the
 * default of the code. Lists are kept for parts only and have a path of their own.
 */
#include "openapi/analysis/design_exports.h"

#include "openapi/analysis/object_enumerator.h"

namespace {

using Model_t = analysis::AnalysisModel_i;
using Record_t = dotAdDesignParameterRecord;

// These numbers arrive in records, so changing them would break callers. There is no 5, and select
// and modify answer 0 for it. A head with ownerKind 0 changes the code.
enum Owner_e { OF_CODE_TO_MODIFY, OF_CODE, OF_PART, OF_BAR, OF_AREA, OF_MEMBER = 6 };

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

// The code is found through materialClass, so the caller must set that even when asking about a
// single object.
bool describe(Model_t& model, const Record_t& r, Parameter_s& parameter) {
    return library().GetParameterDescription(model.GetEngine(), model.GetDesignCodeName(r.materialClass), r.head.object.id, parameter);
}

void writeDescription(Model_t& model, Record_t& r, bool withValue) {
    Parameter_s parameter;
    // Without a description the record stays as it was, value included.
    if (!describe(model, r, parameter)) return;
    dotWrite(r.text, parameter.nameKey);
    r.valueKind = parameter.kind;
    r.flags = parameter.flags;
    if (!withValue) return;
    // The default goes in first and a value changed in the model replaces it: a default of 1.0
    // changed to 0.9 is told as 0.9.
    r.value = parameter.defaultValue;
    for (const DesignFactor_s& changed : model.GetChangedParameters(r.materialClass))
        if (changed.id == parameter.id) r.value = changed.value;
}

int selectOfObject(Model_t& model, int object, Record_t& r) {
    std::map<int, double> values;
    if (!object || !model.GetDesignValues(object, values)) return 0;
    // Must come before the object's own value, which it would otherwise overwrite. If the model
    // says 0.9 and the object 0.7, the answer is 0.7; an object without its own value gets 0.9 and
    // still answers 1.
    writeDescription(model, r, true);
    if (const auto own = values.find(r.head.object.id); own != values.end()) r.value = own->second;
    return 1;
}

int selectOfPart(Model_t& model, Record_t& r, bool isMulti) {
    const int part = r.head.owner2.id, parameter = r.head.object.id;
    if (!r.head.owner.id || !model.FindPart(part)) return 0;
    // Parameters without a list are read from the object that FindPart gives for the part, and not
    // through the multi export.
    if (!model.HoldsList(parameter)) return isMulti ? 0 : selectOfObject(model, model.FindPart(part), r);
    const std::vector<double> list = model.GetPartList(part, parameter);
    // Keeps a longer list from being told as one value, and front() below from meeting an empty
    // list.
    if (!isMulti && list.size() != 1) return 0;
    writeDescription(model, r, false);
    if (isMulti)
        r.count = std::min<int>(dotAdWriteList(list, r.values), dotAdListSize);
    else
        r.value = list.front();
    return 1;
}

// Bars and areas are named by owner, members and parts by owner2. The multi form answers for parts
// alone.
template <bool isMulti>
int select(Model_t& model, Record_t& r) {
    if (isMulti && r.head.owner2Kind != OF_PART) return 0;
    switch (r.head.owner2Kind) {
        case OF_CODE: writeDescription(model, r, true); return 1;
        case OF_PART: return selectOfPart(model, r, isMulti);
        case OF_BAR: return selectOfObject(model, r.head.owner.id, r);
        case OF_AREA: return selectOfObject(model, r.head.owner.id, r);
        case OF_MEMBER: return selectOfObject(model, r.head.owner2.id, r);
        default: return 0;
    }
}

int modifyOfCode(Model_t& model, const Record_t& r) {
    Parameter_s parameter;
    // The description fills the parameter first, its id included. Text, kind, flags and value are
    // then all taken from the record, so the caller has to supply all four, not just the value.
    if (!describe(model, r, parameter) || !std::isfinite(r.value)) return 0;
    parameter.nameKey = dotRead(r.text);
    parameter.kind = r.valueKind;
    parameter.flags = r.flags;
    parameter.defaultValue = r.value;
    return library().SetCodeParameter(model.GetId(), r.materialClass, parameter) && model.Commit();
}

int modifyOfPart(Model_t& model, const Record_t& r, bool isMulti) {
    const int part = r.head.owner2.id, parameter = r.head.object.id;
    if (!part || !model.FindPart(part)) return 0;
    if (!model.HoldsList(parameter)) return !isMulti && model.StorePartValue(part, parameter, r.value);
    const std::span<const double> list =
        isMulti ? std::span<const double>(r.values, std::clamp<int>(r.count, 0, dotAdListSize)) : std::span<const double>(&r.value, 1);
    // A list can't change its length, and a count below 0 or above 99 is refused. A stored list of
    // 120 entries is read with a count of 99, so writing it back fails here and the remaining 21
    // are not lost.
    if ((isMulti && r.count != std::ssize(list)) || model.GetPartList(part, parameter).size() != list.size()) return 0;
    const double stored = model.ListToValue(list);
    // Commit comes first, so if it fails the part is not given the new value.
    return model.Commit() && model.StorePartValue(part, parameter, stored);
}

// Branches on ownerKind, where select uses owner2Kind, so a caller who reads and writes with one
// record must mind both.
template <bool isMulti>
int modify(Model_t& model, Record_t& r) {
    if (isMulti && r.head.ownerKind != OF_PART) return 0;
    const int parameter = r.head.object.id;
    switch (r.head.ownerKind) {
        case OF_CODE_TO_MODIFY: return modifyOfCode(model, r);
        case OF_PART: return modifyOfPart(model, r, isMulti);
        case OF_BAR: {
            // Members come in as bars too: with an owner2Kind of OF_MEMBER the object is owner2,
            // otherwise owner.
            const int object = r.head.owner2Kind == OF_MEMBER ? r.head.owner2.id : r.head.owner.id;
            std::map<int, double> known;
            return object && model.GetDesignValues(object, known) && model.StoreObjectValue(object, parameter, r.value);
        }
        case OF_AREA: {
            std::map<int, double> known;
            // An area must already have a value for the parameter; bars and members are not asked
            // for that.
            return r.head.owner.id && model.GetDesignValues(r.head.owner.id, known) && known.contains(parameter) &&
                   model.StoreObjectValue(r.head.owner.id, parameter, r.value);
        }
        default: return 0;
    }
}

// --- Design codes of the model

constexpr int classes[] = {1, 2, 5};

// This record has a model name but no head, so it can't go through dotAdServeModel and the model
// is looked up here.
int selectProperties(dotAdDesignPropertiesRecord& r) {
    Model_t* const model = dotAdGetAnalysisModel(r.modelName);
    if (!model) return 0;
    // The order must match classes: timber is third and has class 5. Design methods are numbered
    // by the index itself, so timber's is 2.
    dotAdModelDesignCode_t* const codes[] = {&r.steel, &r.concrete, &r.timber};
    for (int i = 0; i < 3; ++i) {
        r.methods[i] = model->GetDesignMethod(i);
        dotWrite(codes[i]->name, model->GetDesignCodeName(classes[i]));
        codes[i]->code = {model->GetDesignCode(classes[i]), 0, {}};
        codes[i]->materialClass = classes[i];
    }
    return 1;
}

int modifyProperties(dotAdDesignPropertiesRecord& r) {
    Model_t* const model = dotAdGetAnalysisModel(r.modelName);
    if (!model) return 0;
    const dotAdModelDesignCode_t* const codes[] = {&r.steel, &r.concrete, &r.timber};
    for (int i = 0; i < 3; ++i) {
        // Methods and codes are set for all three materials, so the record should hold the current
        // values of those that are to stay. Of each code only the id is read, not its name or
        // class.
        model->SetDesignMethod(i, r.methods[i]);
        model->SetDesignCode(classes[i], codes[i]->code.id);
    }
    model->Commit();
    return 1;
}

int selectDiaphragm(Model_t& model, dotAdRigidDiaphragmRecord& r) {
    Diaphragm_s found;
    if (!model.GetDiaphragm(r.head.object.id, found)) return 0;
    r.low = found.a;
    r.high = found.b;
    r.master = {found.master, 0, {}};
    // Both counts are capped at the entries written, so 150 nodes give a count of 99.
    r.nodeCount = std::min<int>(dotAdWriteList(found.nodes, r.nodes), dotAdListSize);
    r.partCount = std::min<int>(dotAdWriteList(found.parts, r.parts), dotAdListSize);
    return 1;
}

}  // namespace

std::vector<dotAdFound_t> dotAdListDesignParameters(Model_t& model, const dotAdEnumeratorRecord& r) {
    std::vector<dotAdFound_t> found;
    if (r.subKind == OF_CODE) {
        for (const int id : library().GetDesignParameters(model.GetEngine(), model.GetDesignCodeName(r.materialClass), 0, r.materialClass))
            found.push_back({id, DOT_AD_DESIGN_PARAMETER});
        return found;
    }
    std::map<int, double> values;
    // A member is named by the second number, a part, bar or area by the first. Other kinds give 0
    // and so an empty list.
    const int object = r.subKind == OF_MEMBER ? r.second : r.subKind >= OF_PART && r.subKind <= OF_AREA ? r.first : 0;
    // Lists are kept under the physical part, not the analysis object, so its id is needed. It
    // stays 0 for other kinds, whose parameters are then all listed as single.
    const int part = r.subKind == OF_PART ? library().GetPhysicalPartOf(object) : 0;
    if (!object || !model.GetDesignValues(object, values)) return found;
    for (const auto& [id, value] : values) {
        // A list with one entry counts as a single parameter, which fits selectOfPart: it tells
        // such a list as one value.
        const bool isList = part && model.HoldsList(id) && model.GetPartList(part, id).size() > 1;
        found.push_back({id, isList ? DOT_AD_DESIGN_PARAMETER_LIST : DOT_AD_DESIGN_PARAMETER});
    }
    return found;
}

int DotAnalysisExportSelectAnalysisDesignParameter(Record_t* record) { return dotAdServeModel(select<false>, record); }
int DotAnalysisExportModifyAnalysisDesignParameter(Record_t* record) { return dotAdServeModel(modify<false>, record); }
int DotAnalysisExportSelectAnalysisDesignParameterMulti(Record_t* record) { return dotAdServeModel(select<true>, record); }
int DotAnalysisExportModifyAnalysisDesignParameterMulti(Record_t* record) { return dotAdServeModel(modify<true>, record); }

int DotAnalysisExportSelectAnalysisModelDesignProperties(dotAdDesignPropertiesRecord* record) {
    return dotAdServe(selectProperties, record);
}

int DotAnalysisExportModifyAnalysisModelDesignProperties(dotAdDesignPropertiesRecord* record) {
    return dotAdServe(modifyProperties, record);
}

int DotAnalysisExportSelectAnalysisRigidDiaphragm(dotAdRigidDiaphragmRecord* record) { return dotAdServeModel(selectDiaphragm, record); }
