/*
 * Keeps a list of live interface objects, the last of which is the current one; exports served
 * through dotAdServe refuse calls while the list is empty. Also finds analysis models by name and
 * copies restraints between records and the model.
 */
#include "openapi/analysis/analysis_proxy.h"

#include "base/plugins/dotnet_calls.h"

namespace {

// Made at first use, so an interface constructed during static initialisation finds the list
// ready.
std::vector<dotAdDotNetInterface_ci*>& interfaces() {
    static std::vector<dotAdDotNetInterface_ci*> all;
    return all;
}

}  // namespace

dotAdDotNetInterface_ci::dotAdDotNetInterface_ci() { interfaces().push_back(this); }
dotAdDotNetInterface_ci::~dotAdDotNetInterface_ci() { std::erase(interfaces(), this); }
dotPluginInterface_c* GetCurrentAnalysisInterface() { return interfaces().empty() ? nullptr : interfaces().back(); }

bool StartDotNetAnalysisProxy(const char* assembly, const char* method) {
    if (!assembly || !method) return false;
    // Made once, however often this is called, and before the .NET method runs, so that method can
    // already use the exports.
    static const auto* const first = new dotAdDotNetInterface_ci;  // for the life of the process
    return first && CallDotNetStaticMethod(assembly, method);
}

int DotAnalysisExportGetDotType(dotAdHead_t* record) { return record && GetCurrentAnalysisInterface(); }

analysis::AnalysisModel_i* dotAdGetAnalysisModel(const std::string& name) {
    analysis::ModelSet_i* const models = analysis::Analysis_i::Get()->GetModelSet();
    if (!models) return nullptr;
    // The part defaults are fetched by their own call, so this name must be tested before
    // FindByName.
    if (name == dotAdPartDefaults) return models->GetPartDefaults(1);
    const int id = models->FindByName(name);
    return id ? models->Get(id) : nullptr;
}

Restraint_s dotAdRead(const dotAdRestraint_t& from) {
    Restraint_s restraint;
    std::ranges::copy(from.codes, restraint.code.begin());
    std::ranges::copy(from.springs, restraint.spring.begin());
    return restraint;
}
void dotAdWrite(dotAdRestraint_t& to, const Restraint_s& from) {
    std::ranges::copy(from.code, to.codes);
    std::ranges::copy(from.spring, to.springs);
}
