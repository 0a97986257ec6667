// Components that .NET code designs. While its method runs, the current interface of the model tells and takes the values of the component.

#include "openapi/plugins/external_design.h"

#include <map>
#include <optional>

#include "base/plugins/dotnet_calls.h"
#include "calvix/analysis.h"
#include "corpa/model/definitions.h"
#include "corpa/objects/connection_rules.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/properties_by_name.h"
#include "openapi/plugins/design_exports.h"

namespace {

constexpr const char *isDesigned = "use_externaldesign", *errorName = "error";
constexpr size_t valueSize = 128, storedSize = 80;
constexpr int notSet = -2147483647 - 1;  // what .NET code takes for a value that isn't there

const db_component_fields_s* componentOf(int id) {
    const model::store::Object_s* row = id > 0 ? model::store::Db().Find(id) : nullptr;
    return row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr;
}

class DesignInterface_c : public dotPluginInterface_ci {
public:
    explicit DesignInterface_c(int object) : object(object) { Stack().push_back(this); }
    ~DesignInterface_c() override { Stack().pop_back(); }

    static DesignInterface_c* Current() { return Stack().empty() ? nullptr : Stack().back(); }
    int GetError() const { return error; }

    int GetIntValue(const char* name, int* out) override { return Get(name, out, notSet); }
    int GetDoubleValue(const char* name, double* out) override { return Get(name, out, double(notSet)); }
    int GetStringValue(const char* name, char* out) override {
        std::string text;
        if (!out || !Get(name, &text, std::string())) return 0;
        dotCopyText(*out, valueSize, text);
        return 1;
    }
    int GetCurrentCommand(int32_t& out) override { return out = 1; }

    int SetIntValue(const char* name, int value) override { return Keep(name, int32_t(value)); }
    int SetDoubleValue(const char* name, double value) override { return dotAreNumbers({&value, 1}) && Keep(name, value); }
    int SetStringValue(const char* name, const char* value) override { return value && Keep(name, tools::CutUtf8(value, storedSize - 1)); }

    void Commit() {
        if (const auto set = values.find(errorName); set != values.end() && set->second.index() == 0)
            error = std::get<int32_t>(set->second);
        std::vector<model::ComponentAttribute_s> attributes;
        for (const auto& [name, value] : values) attributes.push_back({name, "", int(value.index()), value});
        if (componentOf(object))
            models().ApplyAttributes(object, attributes);
        else
            for (const auto& [name, value] : values) KeepOnObject(name, value);
        values.clear();
    }

    int FillStructure(dotJointStructure_t& out) const {
        out = {};
        out.component = object;
        out.number = -1;
        const db_component_fields_s* joint = componentOf(object);
        if (!joint) return 1;
        out.primary = joint->main;
        out.group = joint->group;
        out.number = joint->joint_no;
        out.up = geometry::DirectionToLocal(joint->up);
        out.secondaryCount = int32_t(std::min(joint->secondaries.size(), std::size(out.secondaries)));
        std::copy_n(joint->secondaries.begin(), out.secondaryCount, out.secondaries);
        out.flags = (joint->joint_no >= firstSystemComponent ? 1 : 0) | (models().IsPluginComponent(object) ? 0x100 : 0);
        return 1;
    }

    int FillPrimary(dotPrimaryFramingCondition_t& out) const {
        const db_component_fields_s* joint = componentOf(object);
        if (!joint) return 1;
        const auto* part = model::store::Db().Get<db_part_s>(joint->main);
        const auto meeting = model::objects::FindMeeting(joint->main, joint->secondaries);
        out.part = joint->main;
        out.secondaryCount = int32_t(joint->secondaries.size());
        dotWrite(out.profile, part ? part->profile : "");
        out.framing = meeting ? meeting->framing : 0;
        return 1;
    }

    int FillSecondary(int index, dotSecondaryFramingCondition_t& out) const {
        const db_component_fields_s* joint = componentOf(object);
        if (!joint) return 1;
        if (index < 0 || index >= int(joint->secondaries.size())) return 0;
        const int id = joint->secondaries[index];
        const auto* part = model::store::Db().Get<db_part_s>(id);
        out = {};
        out.part = id;
        dotWrite(out.profile, part ? part->profile : "");
        dotWrite(out.material, part ? part->material : "");
        const auto meeting = model::objects::FindMeeting(joint->main, {id});
        if (!meeting) return 1;
        const model::objects::EndValues_s end = model::objects::EndValues(*meeting);
        out.framing = meeting->framing;
        out.end = end.end;
        out.skew = end.skew;
        out.slope = end.slope;
        out.cant = end.cant;
        out.offset = end.offset;
        out.shear = end.shear;
        out.axial = end.axial;
        out.moment = end.moment;
        return 1;
    }

private:
    static constexpr int firstSystemComponent = 1'000'000;

    static std::vector<DesignInterface_c*>& Stack() {
        static std::vector<DesignInterface_c*> stack;
        return stack;
    }

    template <class T>
    int Get(const char* name, T* out, const T& missing) const {
        if (!name || !out || !componentOf(object)) return 0;
        const std::vector<model::ComponentAttribute_s> all = models().GetComponentAttributes(object);
        const auto found = std::ranges::find(all, name, &model::ComponentAttribute_s::name);
        const T* value = found == all.end() ? nullptr : std::get_if<T>(&found->value);
        if (value)
            *out = *value;
        else if (!models().GetAttribute(object, name, *out))
            *out = missing;
        return 1;
    }

    void KeepOnObject(const std::string& name, const model::Value_t& given) const {
        const auto* const integer = std::get_if<int32_t>(&given);
        const auto* const number = std::get_if<double>(&given);
        const auto* const text = std::get_if<std::string>(&given);
        const auto value =
            dotAttributeValue(name, int(given.index()), integer ? *integer : 0, number ? *number : 0, text ? *text : std::string());
        if (value) dotSetAttribute(object, name, *value);
    }

    int Keep(const char* name, model::Value_t value) {
        if (!name || !*name) return 0;
        values.insert_or_assign(name, std::move(value));
        return 1;
    }

    const int object;
    int error = 1;
    std::map<std::string, model::Value_t> values;  // until they are committed
};

template <class Operation, class... Records>
int ask(const char* call, Operation operation, Records*... records) {
    const auto serve = [&](Records&... all) {
        DesignInterface_c* const design = DesignInterface_c::Current();
        return design ? operation(*design, all...) : dotRefuse("no component is being designed");
    };
    return dotServeModel({serve, call}, records...);
}

int getName(DesignInterface_c&, int id, char& out) {
    const db_component_fields_s* component = componentOf(id);
    std::string name = component ? component->name : "";
    if (component && name.empty() && !models().GetCustomComponentName(component->joint_no, name))
        name = std::to_string(component->joint_no);
    if (name.empty()) return 0;
    dotCopyText(out, 82, name);
    return 1;
}

int queryResult(dotAnalysisResult_t& record) {
    Result_s result{record.type,      record.object, record.loadCase, record.position,
                    record.valueType, record.point,  record.value,    dotRead(record.guid)};
    const int answer = analysis::Analysis_i::Get()->QueryResult(result);
    record.position = result.position;
    record.value = result.value;
    record.loadCase = result.loadCase;
    return answer;
}

}  // namespace

int RunComponentExternalDesign(int component, const std::string& assembly, const std::string& method, bool force) {
    if (!componentOf(component) || assembly.empty()) return 3;
    const std::vector<model::ComponentAttribute_s> all = models().GetComponentAttributes(component);
    const auto wanted = std::ranges::find(all, isDesigned, &model::ComponentAttribute_s::name);
    int ofUser = 0;
    models().GetAttribute(component, isDesigned, ofUser);
    if (!ofUser && !force && (wanted == all.end() || wanted->value != model::Value_t(1))) return 0;
    const DesignInterface_c design(component);
    const bool isDone = CallDotNetStaticMethod(assembly.c_str(), method.c_str());
    const int error = design.GetError();
    return isDone && (error == 1 || error == 2 || error == 4) ? error : 3;
}

int RunObjectExternalDesign(int object, const std::string& assembly, const std::string& method, bool force) {
    if (!models().dbGetObjectType(object) || assembly.empty()) return 0;
    int isWanted = 0;
    models().GetAttribute(object, isDesigned, isWanted);
    if (!isWanted && !force) return 1;
    const DesignInterface_c design(object);
    return CallDotNetStaticMethod(assembly.c_str(), method.c_str());
}

int dotExportGetComponentName(int id, char* name) {
    return ask(
        __func__, [id](auto& design, char& out) { return getName(design, id, out); }, name);
}

int dotExportGetJointStructure(dotJointStructure_t* joint) {
    return ask(
        __func__, [](auto& design, auto& out) { return design.FillStructure(out); }, joint);
}

int dotExportGetJointPrimaryFramingCondition(dotPrimaryFramingCondition_t* primary) {
    return ask(
        __func__, [](auto& design, auto& out) { return design.FillPrimary(out); }, primary);
}

int dotExportGetJointSecondaryFramingCondition(int index, dotSecondaryFramingCondition_t* secondary) {
    return ask(
        __func__, [index](auto& design, auto& out) { return design.FillSecondary(index, out); }, secondary);
}

int dotExportCommitExcelChanges() {
    return ask(__func__, [](auto& design) {
        design.Commit();
        return 0;
    });
}

int dotExportExcelQueryAnalysisResult(dotAnalysisResult_t* result) {
    return ask(
        __func__, [](auto&, auto& record) { return queryResult(record); }, result);
}
