#pragma once

// The roads between the analysis library, the model library and the system.

#include "calvix/analysis.h"
#include "corpa/model/analysis_callbacks.h"

class ModelAnalysisCB_c final : public model::ModelAnalysisCB_i {  // what the model library asks of the analysis library
    static analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

public:
    int AnalysisOp01(int id) override { return library().AnalysisOp01(id); }
    bool AnalysisOp02(int kind, int part, double& value) override { return library().AnalysisOp02(kind, part, value); }
    std::string AnalysisOp03(int part) override { return library().AnalysisOp03(part); }
    Ids_t AnalysisOp04(int physicalPart) override { return library().AnalysisOp04(physicalPart); }
    int AnalysisOp05(int analysisPart) override { return library().AnalysisOp05(analysisPart); }
    bool AnalysisOp06(int fromPart, int toPart) override { return library().AnalysisOp06(fromPart, toPart); }
    bool AnalysisOp07(int kept, int gone) override { return library().AnalysisOp07(kept, gone); }
    Ids_t AnalysisOp08(int part) override { return library().AnalysisOp08(part); }
    Ids_t AnalysisOp09(int load) override { return library().AnalysisOp09(load); }
    std::vector<Vector_c> AnalysisOp10(int object) override { return library().AnalysisOp10(object); }
    bool AnalysisOp11() override { return library().AnalysisOp11(); }
    bool AnalysisOp12(int part, int model) override { return library().AnalysisOp12(part, model); }
    std::string AnalysisOp13(int model) override { return library().AnalysisOp13(model); }
    int AnalysisOp14() override { return library().AnalysisOp14(); }
    bool AnalysisOp15(int code) override { return library().AnalysisOp15(code); }
    bool AnalysisOp16(int object, const std::string& property, std::string& text) override {
        return library().AnalysisOp16(object, property, text);
    }
    void AnalysisOp17(std::span<const int> ids) override { library().AnalysisOp17(ids); }
};
