#pragma once

// The layers of exported drawings, and the rules that tell which objects go to which. Rules form a tree: those inside another one refine
// it. The drawing library stores them; files ".ldb" carry them from model to model.

#include <memory>
#include <string>
#include <vector>

#include "plana/resources.h"

enum lmgObjectType_e {
    LMG_OTHER = 1,
    LMG_TEXT = 2,
    LMG_LEVEL_TEXT = 3,
    LMG_SYMBOL_TEXT = 4,
    LMG_REVISION_TEXT = 5,
    LMG_DIMENSION = 6,
    LMG_MODEL_OBJECT = 7,
    LMG_PART = 8,
    LMG_BOLT = 9,
    LMG_REBAR = 10,
    LMG_MARK = 12,
    LMG_PART_MARK = 13,  // and so on, by the kind of the mark
    LMG_SHEET = 19,
    LMG_CUT = 20,
    LMG_GRID = 21,
    LMG_WELD = 22,
    LMG_GRAPHIC = 23,
    LMG_LINKED = 30,
    LMG_REFERENCE_MODEL = 34,
    LMG_DETAIL_SYMBOL = 35,
};

struct lmgRule_s {
    lmgLayerRule_t rule;
    std::vector<lmgRule_s> refinements;
};
using lmgRuleTree_t = std::vector<lmgRule_s>;

// The rules in the order in which an object tries them: those without refinements first, then the others from the last to the first.
std::vector<lmgLayerRule_t> lmgInOrderOfUse(const lmgRuleTree_t&);

class lmgLayerManager_c {
public:
    static lmgLayerManager_c& Instance();

    // Reading makes the standard layers and rules when there are none. Writing replaces all rules; their identifiers are new then.
    bool GetRuleTree(lmgRuleTree_t&);
    bool SetRuleTree(const lmgRuleTree_t&);
    std::vector<lmgLayer_t> GetLayers();
    std::vector<lmgLayer_t> GetRuleLayers();  // in the order of the rules, one for each
    bool FindRuleByLayerName(const std::string& shownName, lmgLayerRule_t&);
    bool GetLayer(int id, lmgLayer_t& layer) { return store->Get(id, layer); }
    bool InsertLayer(lmgLayer_t& layer) { return store->Insert(layer); }  // false: its name is taken
    bool CreateLayer(lmgLayer_t&);                                        // with a name that is free
    bool UpdateLayer(const lmgLayer_t& layer) { return store->Update(layer); }
    bool DeleteLayer(int id) { return store->DeleteLayer(id); }

    bool SaveLayerFile(const std::string& path) { return store->SaveFile(path); }
    bool LoadLayerFile(const std::string& path) { return store->LoadFile(path); }
    bool BeginLayerChanges() { return store->BeginEdit(); }
    bool RevertLayerChanges() { return store->CancelEdit(); }
    bool EndLayerChanges() { return store->EndEdit(); }

private:
    lmgLayerManager_c();
    std::vector<lmgLayerRule_t> StoredRules();
    void CreateDefaults();
    bool WriteRules(const lmgRuleTree_t&, int parent);

    std::unique_ptr<lmgLayerStore_c> store;
};

// Layers and rules as a file holds them; those of the model stay. Without a file: the standard ones.
struct lmgLayerSet_s {
    std::vector<lmgLayer_t> layers;
    lmgRuleTree_t rules;
};
lmgLayerSet_s lmgReadLayerSet(const std::string& path);
bool lmgWriteLayerSet(const lmgLayerSet_s&, const std::string& path);

std::string lmgLayerNameShown(const lmgLayer_t&);  // those of the standard layers are translated
