#pragma once

// One analysis model: which parts and loads belong to it, how it is made, what it calculates. Belongs to the library; valid until the set
// of models changes. Operations answer whether it was done unless something else is said.

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "calvix/loads.h"
#include "calvix/objects.h"
#include "calvix/part.h"
#include "calvix/results.h"
#include "calvix/sections.h"
#include "calvix/settings.h"

namespace analysis {

struct SentMember_s {  // as other programs have got it, and where the part ended then
    int part;          // 0: it was deleted here since
    std::string guid;  // the part's
    std::array<Vector_c, 2> member, line;
    std::vector<std::array<Vector_c, 2>> pieces;  // of a bent one, straight
};
struct ImportedChanges_s {  // what a file has otherwise than the steelwork of an analysis model
    struct Moved_s {
        int part;
        std::array<Vector_c, 2> by, member;  // its ends, and where the file has them
    };
    struct Renamed_s {  // its profile or grade, as each has written it
        int part;
        std::string here, sent;          // sent: what the other program knew; empty: that isn't known
        std::vector<std::string> there;  // several, where its pieces differ
    };
    std::vector<Renamed_s> profiles, materials;
    size_t takenIn = 0;               // parts that stood beside the analysis model
    size_t changed = 0, deleted = 0;  // of the members without steel, which are as in the file now
    size_t held = 0;                  // supports and hinges that are as in the file now
    size_t leftDeleted = 0;  // parts that were deleted here since they were sent: they stay so, unless the engineer has changed them
    Ids_t heldOtherwise;     // parts with such that stay as they are here
    bool hasLoads = false;   // which stay in the file
    std::vector<Moved_s> moved;
    Ids_t missing, staying;  // the latter have been moved here since, too, in another way
    std::vector<ImportedMember_s> added;
    std::vector<std::array<Restraint_s, 2>> releases;  // of these
};

class AnalysisModel_i {
public:
    virtual ~AnalysisModel_i();

    // Life
    int GetId();
    std::string GetName();
    bool SetName(const std::string&);  // false: empty or taken
    std::string GetFolder();           // of results, input of the engine and log
    const Ids_t& GetParts();           // physical parts
    const Ids_t& GetLoads();
    bool HasPart(int);
    bool HasLoad(int);
    bool AddSelected(int update);  // what the user has selected
    bool CompleteAdd(int update);  // true when the model has changed
    bool RemoveSelected();
    bool CompleteRemove();
    bool AddObjects(const Ids_t&, bool update);
    bool RemoveObjects(const Ids_t&, bool update);
    bool UpdateParts(const Ids_t&);
    bool RecreateParts(const Ids_t&);  // their properties from the defaults again
    void Reset();                      // forgets what was computed
    bool CompleteCreation();
    bool Refresh();
    bool Update();   // computes what has changed
    bool Rebuild();  // computes everything
    bool Commit();   // writes the record; the undo step stays the caller's
    bool PrepareDrawing(int);
    std::vector<MemberDrawing_s> GetMemberDrawing();
    int GetWarningCount();
    std::vector<std::string> GetWarnings();                // of the model as it is, and of the last run
    void AddStatus(int code, const std::string& warning);  // 801 a warning, 802 an error
    bool TracksStatus();                                   // its engine calculates here, so it is known whether results still fit the model
    bool HasResults();
    bool AreResultsUpToDate();
    std::vector<LostLoad_s> GetLostLoads();  // that the parts carry only in part, or not at all: results lack them
    bool LacksLoads();                       // there are such, or combinations don't count all that they should
    Ids_t GetLaterParts();                   // that touch its own, but were drawn once these were chosen
    // 1 empty 2 up to date 3 out of date 4 not calculated 5 calculated 6 modified 7 not defined 8 defined 9 does not exist 10 not included
    bool CheckStatus(int& code);
    void RecheckStatus();
    bool UpdateStatus(int, int&);
    bool GetCalculationStatus(int&);
    bool GetCombinationStatus(int&);
    bool GetAttributeStatus(int&);
    bool GetPartsStatus(int&);
    bool GetLoadsStatus(int&);
    bool GetLoadGroupsStatus(int&);
    std::vector<StatusEntry_s> PartsStatus();
    std::vector<StatusEntry_s> LoadsStatus();
    std::vector<StatusEntry_s> LoadGroupsStatus();

    // Settings. A value that is refused leaves the old one.
#define ANALYSIS_SETTING(type, Name) \
    type Get##Name();                \
    bool Set##Name(const type&);
    ANALYSIS_SETTING(int, CreationMethod)
    ANALYSIS_SETTING(std::string, ModelFilter)
    ANALYSIS_SETTING(int, ModelMerge)
    ANALYSIS_SETTING(bool, PhysicalFrozen)
    ANALYSIS_SETTING(bool, SecondaryAutodetect)
    ANALYSIS_SETTING(std::string, SecondaryFilter)
    ANALYSIS_SETTING(int, SecondaryKeepAxis)
    ANALYSIS_SETTING(bool, CurvedMode)
    ANALYSIS_SETTING(bool, TwinProfiles)
    ANALYSIS_SETTING(std::string, Engine)
    ANALYSIS_SETTING(int, AnalysisMethod)
    ANALYSIS_SETTING(int, IterationCount)
    ANALYSIS_SETTING(double, IterationAccuracy)
    ANALYSIS_SETTING(bool, NodeConstructionByJoint)
    ANALYSIS_SETTING(bool, NodeConstructionByAutoJoint)
    ANALYSIS_SETTING(int, NodeConstructionMethod)
    ANALYSIS_SETTING(int, MemberAxisLocation)
    ANALYSIS_SETTING(int, ReleaseMethod)
    ANALYSIS_SETTING(bool, ReleaseByJoint)
    ANALYSIS_SETTING(bool, ReleaseByAutoJoint)
    ANALYSIS_SETTING(bool, ResultsFrozen)
    ANALYSIS_SETTING(int, TransferValue)
    ANALYSIS_SETTING(int, IntegerSetting)
    ANALYSIS_SETTING(double, DoubleSetting1)
    ANALYSIS_SETTING(double, DoubleSetting2)
    ANALYSIS_SETTING(bool, ExactConnectivity)  // only axes that meet are joined
    ANALYSIS_SETTING(double, RigidLinkLimit)   // axes further apart are joined by a rigid link; 0: never for this reason
    ANALYSIS_SETTING(double, MergeDistance)    // between nodes of a bar; 0: the usual one
#undef ANALYSIS_SETTING
    int GetDesignMethod(int material);  // 0 steel, 1 concrete, 2 timber
    bool SetDesignMethod(int material, int);
    int GetDesignCode(int cls);  // 1 steel, 2 concrete, 5 timber
    bool SetDesignCode(int cls, int code);
    std::string GetDesignCodeName(int cls);
    DesignFactors_t GetDesignFactors(int cls);
    bool SetDesignFactors(int cls, const DesignFactors_t&);
    DesignFactors_t GetChangedParameters(int cls);  // of its design code
    bool ChangeParameter(int cls, const DesignFactor_s&);
    // JobName, Client, JobNumber, JobComment, PartNumber, ReferenceNumber, EngineerName, EngineerDate, CheckerName, CheckerDate,
    // ApproverName, ApproverDate
    bool GetJob(std::array<std::string, 12>&);
    bool SetJob(const std::array<std::string, 12>&);
    bool GetModal(Modal_s&);
    bool SetModal(const Modal_s&);
    bool GetSeismic(Seismic_s&);
    bool SetSeismic(const Seismic_s&);
    bool GetSpectrum(Spectrum_s&);  // leaves alone what the model does not have
    bool SetSpectrum(const Spectrum_s&);
    bool GetOutput(const std::string& name, bool&, std::string&);  // "JointCoordinates" … "StoryDrift"; others false
    bool SetOutput(const std::string& name, bool, const std::string&);
    std::vector<ConnectivityRule_s> GetConnectivityRules();
    bool SetConnectivityRules(const std::vector<ConnectivityRule_s>&);
    std::vector<PriorityRule_s> GetPriorityRules();
    bool SetPriorityRules(const std::vector<PriorityRule_s>&);
    // What the rules say of physical parts; of several that match the last one counts
    std::vector<PriorityRule_s> GetMatchingPriorities(int part);
    std::vector<std::pair<std::string, std::string>> GetMatchingFilters(int part, int other);
    bool IsConnectionDisabled(int part, int other);
    void GetConnectionProperties(int part, int other, double& distance, int& linkage1, int& linkage2);
    // The parts that a part is joined to, or would be, had the user not changed it
    std::vector<FoundConnection_s> GetConnections(int part);
    bool SetConnection(const PartConnection_s&);  // one that says nothing is forgotten. Whether something has changed
    bool ReapplySecondaryFilter();
    int GetLoadModellingCode();  // 1 EC 2 BS 4 AISC 5 CM66 6 BAEL91 7 UBC 8 IBC 9 ACI
    bool SetLoadModellingCode(int);

    // Analysis parts
    int FindPart(int physicalPart);  // 0 none
    Ids_t GetAnalysisParts();
    bool InsertPart(coAnalysisPart_c&);
    bool ModifyPart(coAnalysisPart_c&);
    bool DeletePart(coAnalysisPart_c&);
    bool CreateDefaultsFor(int physicalPart);

    // Bars, members, areas, nodes, links, in the order of their labels. Only those that were inserted by hand can be changed or deleted.
    Ids_t GetBars(int part = 0);
    Ids_t GetAreas(int part = 0);
    Ids_t GetMembers(int bar = 0);
    Ids_t GetNodes();
    Ids_t GetFeetThatHoldTheTwist();  // nodes: free about z, but nothing else keeps their columns from spinning
    Ids_t GetNodeLinks();
    Ids_t GetDiaphragms();
    bool GetBar(int id, AnalysisBar_c&);
    bool GetMember(int id, AnalysisMember_c&);
    bool GetArea(int id, AnalysisArea_c&);
    int InsertBar(const AnalysisBar_c&);
    int InsertArea(const AnalysisArea_c&);
    bool DeleteInserted(int barOrArea);          // false for those that follow a part of the building
    bool ModifyMember(const AnalysisMember_c&);  // releases and design values; the section, which is that of the whole part
    bool InsertBarNode(int bar, const AnalysisPosition_t&);
    bool InsertAreaNode(int area, int hole, const AnalysisPosition_t&);  // hole -1: the outline
    bool InsertInnerNode(int area, const AnalysisPosition_t&);
    bool InsertEdgeNode(int area, int hole, int edge, const AnalysisPosition_t&);
    bool SetEdge(int area, int hole, int edge, const AnalysisEdge_c&);
    std::string GetBarMaterial(int part, int bar);
    std::string GetAreaMaterial(int part, int area);
    std::string GetMemberMaterial(int part, int member);
    bool GetBarTexts(int bar, std::string&, std::string&);
    std::string GetBarText(int part, int bar);
    std::string GetMemberText(int part, int member);
    // Also what is computed, and in no record yet: changing it stores it, and it gets another identifier then.
    bool SelectNode(int id, coAnalysisNode_c&);
    bool SelectNodeLink(int id, coAnalysisNodeLink_c&);
    int InsertNode(coAnalysisNode_c&);
    bool ModifyNode(coAnalysisNode_c&);
    bool CreateNode(const Vector_c&);  // false where a user has made one already
    int CreateNodeLink(int a, int b);
    int CreateNodeLink(const Vector_c& a, const Vector_c& b);  // with the nodes that it needs
    // Takes along the ends of bars and the corners of areas; one that was made by hand takes the place of another one there.
    bool MoveNodes(const std::vector<std::pair<int, Vector_c>>& nodesAndWays);
    Ids_t GetMergedNodes(int node);
    bool SetMergedNodes(int node, const Ids_t&);  // whether something has changed. Only nodes that were made by hand
    bool ModifyNodeLink(coAnalysisNodeLink_c&);
    bool GetNodePosition(int node, Vector_c&);
    int GetNodeNumber(int node);  // as views and results have it; 0 none
    Ids_t GetNodeParts(int node);
    Ids_t GetNodeBars(int node);
    int GetMemberPart(int member);
    std::vector<Vector_c> GetMemberPoints(int member);
    Ids_t GetPartMembers(int part);
    Ids_t GetPartNodes(int part);
    bool GetMemberNodes(int member, int& a, int& b);
    int GetMemberIdOfNumber(int number);
    bool CanMoveBarEnd(int bar, int node, const Vector_c&);  // with its axis kept, if that is wanted
    bool SetBarKeepAxis(int bar, bool);

    // Offsets of nodes and edges; `part` is the physical part. The type counts the directions that are the user's, as above: 0 none, 7 all.
    // Set answers whether something changed.
    int GetBarNodeOffsetType(int part, int i);
    bool SetBarNodeOffsetType(int part, int i, int type);
    bool GetBarNodeOffset(int part, int i, Vector_c&);
    bool SetBarNodeOffset(int part, int i, const Vector_c&);
    int GetAreaNodeOffsetType(int part, int i);
    bool SetAreaNodeOffsetType(int part, int i, int type);
    bool GetAreaNodeOffset(int part, int i, Vector_c&);
    bool SetAreaNodeOffset(int part, int i, const Vector_c&);
    int GetAreaEdgeOffsetType(int part, int i, int j);
    bool SetAreaEdgeOffsetType(int part, int i, int j, int type);
    bool SetAreaEdgeOffset(int part, int i, int j, const Vector_c&);
    bool GetAreaEdgeOffsets(int part, int i, int j, bool& equal, Vector_c& a, Vector_c& b);
    bool GetEdgeSupport(int part, int i, int j, Restraint_s&);
    bool SetEdgeSupport(int part, int i, int j, const Restraint_s&);
    bool GetDiaphragm(int id, Diaphragm_s&);
    std::vector<std::string> GetPartConnections(int part);
    bool GetTwin(int part, int& other, int& kind, double&, double&);
    bool SelectObjects(const Ids_t&);

    // Sections and materials
    bool GetMaterial(const std::string& name, Material_s&);
    std::string GetMaterialName(int);
    int GetMaterialId(const std::string& name);  // 0 for an empty name
    bool GetCrossSection(const std::string& name, CrossSection_s&);
    std::string GetCrossSectionName(int);
    Ids_t GetCrossSections();
    int InsertCrossSection(const vamCrossSection_c&, int);
    bool DeleteCrossSection(int);
    bool GetSubSection(int section, int i, vamSubSection_t&);
    int GetSubSectionCount(int section);
    Ids_t GetSectionMaterials(const std::string& name);

    // Load groups and combinations
    bool BeginLoadGroups();
    int NextLoadGroup(vamLoadGroup_c&);  // 0 at the end
    void EndLoadGroups();
    bool GetLoadGroup(int id, LoadGroup_s&);
    int GetCurrentLoadGroup();
    bool SetCurrentLoadGroup(int);
    bool BeginCombinations();
    int NextCombination(LoadCombination_c&);  // 0 at the end
    void EndCombinations();
    bool GetCombination(int id, LoadCombination_c&);
    bool InsertCombination(const LoadCombination_c&, int id);  // false: the identifier is taken
    bool ReplaceCombination(const LoadCombination_c&);         // of the same identifier
    bool DeleteCombination(int id);
    bool HasEqualCombination(const LoadCombination_c&);
    static constexpr int allCombinations = -1;
    int GetCurrentCombination();  // the one that the user looks at; 0: none, or allCombinations
    bool SetCurrentCombination(int);
    int GetCombinationCount();
    bool MayRunWithoutCombinations();
    std::vector<UncombinedGroup_s> GetUncombinedGroups();  // that no combination counts, where there are combinations
    // Made or changed by hand, with some permanent loads and without others: "Generate" doesn't touch them when a load group is added
    std::vector<LoadCombination_c> GetIncompleteCombinations();
    std::vector<LoadCombination_c> GetCombinationsWithoutResults();  // that the last run could not calculate, though it did others
    std::string GetCaseOfFall();          // 'load group "Snow"', under which the frame buckled in the last run; empty: it stood
    std::string GetCaseOfProposedFall();  // the same, with the profiles that Optimise has proposed
    // Kinds whose generated ones would be others today, as load groups, their types, what excludes each other or factors have changed
    std::vector<int> GetOutdatedCombinationKinds();
    // Of those that a program of before has stored, without a word on who made them: what would not be generated today
    std::vector<LoadCombination_c> GetUnexplainedCombinations();
    // In place of those of this kind that were generated before; what was made or changed by hand stays. False when there would be more
    // than 5,000: then nothing has changed.
    bool GenerateCombinations(const vamCombinationGenerationParameters_t&, std::span<const vamCombinationFactor_t>, int lastId);
    bool SaveCombinations(const std::string& path);
    bool LoadCombinations(const std::string& path);

    // Loads spread over the objects that they meet. Types 1 self-weight 2 node 3 temperature 4 bar 5 member 6 area 7 surface
    Ids_t GetDecomposedLoads(int type);
    bool GetNodeLoad(int id, NodeLoad_s&);
    bool GetBarLoad(int id, BarLoad_s&);
    bool GetAreaLoad(int id, AreaLoad_s&);
    bool GetTemperatureLoad(int id, TemperatureLoad_s&);
    bool GetSelfWeightLoad(int id, SelfWeightLoad_s&);
    Ids_t GetLoadItems(int load);

    // Design values. Coded texts are numbered once in the model.
    bool ValueToText(int value, std::string&);
    double TextToValue(const std::string&);
    bool HoldsList(int parameter);
    std::vector<double> GetPartList(int part, int parameter);
    double ListToValue(std::span<const double>);
    bool StorePartValue(int part, int parameter, double);
    // Of an analysis part, or of its bars, members and areas, which share them
    bool GetDesignValues(int id, std::map<int, double>&);
    bool StoreObjectValue(int id, int parameter, double);
    bool GetPartDesignParameter(int part, int group, int index, std::vector<std::pair<int, double>>&, std::string& name);

    // Files that other programs read and write: 2 CIS/2, 3 IFC. Import answers how many members it has found.
    bool Export(int format, const std::string& path);
    int Import(int format, const std::string& path, const Ids_t& parts);  // none: all
    bool HasImportChanged();                                              // the last one: members, not their profiles and grades
    std::vector<SentMember_s> GetSentMembers();                           // of its parts, also of those that are gone
    const ImportedChanges_s& GetImportedChanges();                        // of the last one, for the steelwork to follow
    void FinishImport(const Ids_t& made, const Ids_t& moved);             // of the new members, in their order; of the others
    void TakeImportedProfiles(const Ids_t& parts);                        // these have got those of its file
    std::string GetTransferProblem();                                     // why the last of these has failed; empty: it has not
    std::string GetTransferNote();                                        // what the last exported file tells less exactly; a line for each

    // Calculation and results
    bool Run(int runFlag, bool& success);  // 0 automatic
    std::string GetRunProblem();           // why the last run has no results; empty: it has, or it was cancelled
    // sls: no part may bend by more than a share of its span in combinations of serviceability. byGroups: parts of a design group that are
    // alike stay so
    bool Optimise(const Ids_t&, int sls, bool byGroups = false);
    int GetOptimisationStatus(int&);
    bool MayOptimiseSLS(int);                       // there are such combinations
    static constexpr int spansPerDeflection = 300;  // what sticks out counts twice
    std::vector<int> GetResultCases();              // load groups, and combinations with their numbers negative
    std::vector<int> GetCountingCases();  // of them, those that extremes are of: combinations; load groups only where there are none
    std::vector<int> GetCasesOfForces();  // of these, those of the ultimate limit state, where there are such
    bool GetResults(int loadCase, std::vector<NodeResult_s>&, std::vector<MemberResult_s>&);
    // All of them at the cost of one look at the file, until the function answers false, as this does then
    using OfCase_t = std::function<bool(int loadCase, const std::vector<NodeResult_s>&, const std::vector<MemberResult_s>&)>;
    bool ForEachResultCase(const OfCase_t&);
    bool ViewResults(int&);
    bool ViewResultsForSelected();
    void ShowResults(bool);
    bool HideResults(int&);
    // Of a load case, 0: the current one. Kinds: 1 2 bending y z 3 torsion 4 stress 5 6 shear z y 7 axial
    bool ShowMemberGraph(int loadCase, int part, int kind, int& points);
    MemberGraph_s GetLastGraph();
    bool FetchResults(const Ids_t&, bool selectedOnly, int& count);  // end forces into user attributes of the parts
    bool GetResultValue(int kind, int part, double&);                // 23 utility ratio, 24 reinforcement area

protected:
    AnalysisModel_i();
    friend class Analysis_i;
    friend class ModelSet_i;
    struct Data_s;
    Ids_t GetWanted();  // what its way of creation asks for
    void TakeWanted();
    bool HoldsWhatIsWanted();  // else the next Refresh() will change it
    std::unique_ptr<Data_s> data;
};

}  // namespace analysis
