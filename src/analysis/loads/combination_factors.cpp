/*
 * Answers which factor a load type gets under a design code. Two tables, keyed by code and type,
 * hold in each cell a constant or the name of an option that is read when asked for. The functions
 * for minimum, maximum and combination factors choose the column and a fallback, and lookUp finds
 * the cell. Values that are refused are logged and answered with a number, so callers see no
 * error.
 */
#include "analysis/loads/combination_factors.h"

#include <algorithm>

#include "analysis/loads/load_types.h"
#include "analysis/manager/model_manager.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

struct Value_s {
    const char* option;  // null: the code has no such factor; "" a constant
    double constant = 0;
};
// In partialFactors the columns are ultimate maximum, ultimate minimum, service maximum and
// service minimum; in combinationFactors they are the index that the caller gives.
struct Row_s {
    int code, type;
    Value_s values[4];
};
constexpr Row_s partialFactors[] = {
#include "analysis/loads/partial_factors.inc"
};
constexpr Row_s combinationFactors[] = {
#include "analysis/loads/combination_factors.inc"
};

enum Code_e { EC = 1, BS = 2, AISC = 4, CM66 = 5, BAEL91 = 6, UBC = 7, IBC = 8, ACI = 9 };

double option(const char* name) { return optOptions_c::Get().GetDouble(name); }

double refuse(const char* what, int value, double answer) {
    logPrintf(1, "Illegal %s value: %d\n", what, value);
    return answer;
}

bool isOfAllCodes(int type) { return type == LOAD_TYPE_DEAD_ALONE || type == LOAD_TYPE_EARTHQUAKE; }  // some have no factors for them

double lookUp(std::span<const Row_s> table, int code, int type, int column, double otherwise) {
    const auto isWanted = [&](const Row_s& row) { return row.code == code && row.type == type; };
    const auto row = std::ranges::find_if(table, isWanted);
    // A type is refused only if partialFactors lacks it too. One that merely has no combination
    // factors gets the fallback without a log entry.
    if (row == table.end() && !isOfAllCodes(type) && std::ranges::none_of(partialFactors, isWanted))
        return refuse("LoadType", type, otherwise);
    if (row == table.end() || !row->values[column].option) return otherwise;
    const Value_s& value = row->values[column];
    return *value.option ? option(value.option) : value.constant;
}

// The numbers of the codes have a gap at 3, so the range alone is not enough.
bool isKnown(int code) { return code >= EC && code <= ACI && code != 3; }

}  // namespace

int loadmCurrentCode() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model ? model->GetLoadModellingCode() : 0;
}

double loadmGetMinFactor(int type, int combination, int code) {
    if (!code) return 0;
    // An unknown code counts as EC here, while loadmGetMaxFactor answers 1 for it.
    if (!isKnown(code)) code = EC;
    const double otherwise = code == EC || code == BS ? 0 : 1;
    if (combination == COMBINE_ULTIMATE || combination == COMBINE_SERVICE)
        return lookUp(partialFactors, code, type, combination == COMBINE_ULTIMATE ? 1 : 3, otherwise);
    // UBC, IBC and ACI answer 1 for other combination types without logging them.
    return code >= UBC ? 1 : refuse("CombinationType", combination, otherwise);
}

double loadmGetMaxFactor(int type, int combination, int code) {
    if (!code) return 0;
    if (!isKnown(code)) return 1;
    const double otherwise = code == BS ? 0 : 1;
    if (combination != COMBINE_ULTIMATE && combination != COMBINE_SERVICE) return refuse("CombinationType", combination, otherwise);
    return lookUp(partialFactors, code, type, combination == COMBINE_ULTIMATE ? 0 : 2, otherwise);
}

double loadmGetBsMiddleFactor(int type, int combination, int code) {
    if (code != BS || combination != COMBINE_ULTIMATE) return 0;
    switch (type) {
        case 2002: return option("QZ_LC_BS_MIDDLEULSFACTORDEADLOAD");
        case 2003: return option("QZ_LC_BS_MIDDLEULSFACTORIMPOSEDLOAD");
        case 2006: return option("QZ_LC_BS_MIDDLEULSFACTORVERTICALCRANE");
        case 2007: return option("QZ_LC_BS_MIDDLEULSHORIZONTALCRANE");
        case 2004:
        case 2005: return 0;  // wind and temperature have none
        default: return isOfAllCodes(type) ? 0 : refuse("LoadType", type, 0);
    }
}

double loadmGetCombinationFactor(int type, int index, int code) {
    if (!code) return 0;
    if (index == -1 || code == BS || code == AISC || !isKnown(code)) return 1;
    // How many indexes a code has: index 2 is valid for EC, but for IBC, with two, it is logged
    // and gives 0.
    const int count = code == CM66 ? 4 : code == EC || code == BAEL91 ? 3 : 2;
    if (index < 0 || index >= count) return refuse("CombinationFactorType", index, 0);
    return lookUp(combinationFactors, code, type, index, 0);
}

int loadmGetEcFormula(vamCombinationGenerationParameters_t& parameters, int code) {
    if (code != EC) return 1;
    parameters.formula = optOptions_c::Get().GetInt("QZ_LC_EC_FORMULA");
    parameters.reliability = loadmGetEcReliabilityFactor(code);
    return 1;
}

double loadmGetEcReliabilityFactor(int code) { return code == EC ? option("QZ_LC_EC_RELIABILITYCLASSFACTOR") : 1; }

bool lcGetDesignCodeDefaults(const std::string& code, std::vector<double>& factors) {
    const int wanted = tools::ReadInteger(code).value_or(0);
    factors.clear();
    // Each row adds four values in the order of its columns. A cell without a factor adds 1, so
    // that the positions of the others hold.
    for (const Row_s& row : partialFactors)
        if (row.code == wanted)
            for (const Value_s& value : row.values)
                factors.push_back(!value.option ? 1 : *value.option ? option(value.option) : value.constant);
    return !factors.empty();
}
