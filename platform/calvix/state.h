#pragma once

// What the library was given, and the analysis models that callers hold. For its own sources.

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>

#include "calvix/analysis.h"
#include "calvix/frame.h"
#include "calvix/result_store.h"
#include "calvix/spread.h"
#include "corpa/store/store.h"

namespace analysis {

struct AnalysisModel_i::Data_s {
    // The model's record as it is now: unsaved changes, else what stands in the store, also after an undo.
    const db_analysis_model_s& Read();
    db_analysis_model_s& Write() {
        Read();
        frameRevision = loadsRevision = ~uint64_t(0);
        changed = true;
        return record;
    }

    db_analysis_model_s record;
    bool changed = false;
    uint64_t revision = 0;
    bool modified = false;
    std::vector<std::string> runWarnings;  // of the last run
    size_t cursor = 0;                     // of load groups or combinations
    Ids_t walked;

    const Frame_s& Frame();  // computed when something has changed
    int PartOf(int id);      // the analysis part of a bar, member or area; 0 none
    Frame_s frame;
    struct OfPart_s {
        Ids_t members, nodes;
    };
    const OfPart_s& OfPart(int part);
    std::unordered_map<int, OfPart_s> ofParts;  // of this frame; empty until somebody asks
    std::map<int, int> numbers;                 // of its objects; those given before stay, also on paper when the model is opened again
    uint64_t frameRevision = ~uint64_t(0);
    std::map<std::pair<int, int>, double> partValues;  // by the results: utilisation and reinforcement of parts
    uint64_t partValuesRevision = ~uint64_t(0);
    MemberGraph_s graph;

    // Results lie beside the model's file: neither undo nor closing without saving takes them back. So they tell themselves to which
    // state of the model they belong.
    std::string Folder();
    ResultStore_c Results();
    const std::string& ResultsBelongTo();  // empty: there are none
    void ForgetResults() {
        resultsBelongTo.reset();
        partValuesRevision = ~uint64_t(0);
    }
    std::optional<std::string> resultsBelongTo;
    bool isTrial = false;                  // runs of an optimisation leave the model's results alone
    bool isOfService = false;              // such a one looks at deflections, too
    bool isOfFirstOrder = false;           // such a one leaves out the second order
    std::map<int, double> trialUtilities;  // of parts, by the last of them
    std::string caseOfTrialFall;           // as GetCaseOfFall tells it, by the last of them
    void WeighTrial();                     // the frame and its loads stay as they are, but for the weight of its parts
    std::string problem;                   // of the last run
    std::string transferProblem, transferNote;
    bool hasImportChanged = false;
    ImportedChanges_s importedChanges;
    std::vector<Load_s> loads;
    uint64_t loadsRevision = ~uint64_t(0);
    const std::vector<Load_s>& Loads();
    const Ids_t& LaterLoads();  // that act on its parts, and were drawn when its loads had been chosen
    Ids_t laterLoads;
    uint64_t laterLoadsRevision = ~uint64_t(0);
    Ids_t laterParts;
    uint64_t laterPartsRevision = ~uint64_t(0);
    bool IsLater(int id);  // was the object drawn after these were chosen?
    Ids_t PartsUnder(const Load_s&);
    const std::map<int, std::set<int>>& LoadsOfParts();  // as they act
    std::map<int, std::set<int>> loadsOfParts;
    uint64_t loadsOfPartsRevision = ~uint64_t(0);
    int WeightGroup();  // the load group of the parts' weight: one of dead loads. 0 none

    // What the user looks at. It is no change of the model, and goes into the record with the next one.
    std::optional<int> shownLoadGroup, shownCombination;

    const std::map<int, int>& Combinations();  // number → record
    bool StoreCombination(const LoadCombination_c&, int number);
    bool EraseCombination(int number);
    std::map<int, int> combinations;
    uint64_t combinationsRevision = ~uint64_t(0);
};

struct State_s {
    model::Model_i* model = nullptr;
    model::ModelCoCreator_i* creator = nullptr;
    productmodel::StructuralPM_i* structural = nullptr;
    catalogs::ProfileCatalogs_i* profiles = nullptr;
    common::Option_i* options = nullptr;
    AnalysisCB_i* application = nullptr;
    ModelCallbacks_s callbacks;
    std::function<bool(int, bool)> partDefaults;
    int language = 0;

    bool open = false;                                       // a building model
    std::map<int, std::unique_ptr<AnalysisModel_i>> models;  // those that were asked for, by identifier
};
State_s& state();

inline model::store::Store_c& db() { return model::store::Db(model::store::DB_MODEL); }

// Another one after each change of anything that an analysis model is made from: the key for what is computed
uint64_t sourcesRevision();

template <class Function, class... A>
auto call(const Function& function, A&&... a) {  // a callback that may be missing
    using Result_t = decltype(function(std::forward<A>(a)...));
    if constexpr (std::is_void_v<Result_t>) {
        if (function) function(std::forward<A>(a)...);
    } else {
        return function ? function(std::forward<A>(a)...) : Result_t{};
    }
}

}  // namespace analysis
