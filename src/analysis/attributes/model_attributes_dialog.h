#pragma once

// What the dialogs of a new analysis model and of the active one have in common. Both use the description "diaAnalysisModelAttributes".

#include <memory>

#include "analysis/attributes/model_attributes.h"
#include "calvix/settings.h"
#include "dialogs/framework/common_dialog.h"

namespace analysis {
class AnalysisModel_i;
}

constexpr char analysisNewDialog[] = "diaAnalysisModelAttributesNew", analysisEditDialog[] = "diaAnalysisModelAttributesEdit";

class diaAnalysisModelAttributesBase_ci : public diaCommonDialog_ci {
public:
    diaAnalysisModelAttributesBase_ci(const DString_c& name, const DString_c& definition);
    ~diaAnalysisModelAttributesBase_ci() override;

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommand(const DString_c& command) override;
    bool Ok() override;

protected:
    // The record and the tables, from a model and into it. Applying is false when the name was refused: then nothing has changed.
    void ReadFromModel(analysis::AnalysisModel_i&);
    bool ApplyToModel(analysis::AnalysisModel_i&);
    bool ConfirmModelName(int own, const std::string& wanted);    // another model of that name goes, if the user agrees
    void ShowModel(analysis::AnalysisModel_i&, bool onlyImport);  // fills menus, tables and fields

    // Engine, filters, more settings
    void FillEngineMenu(bool onlyImport);
    void OnAnalysisEngineChanged();
    bool SetEngineByFileExtension(const std::string& extension, bool onlyImport);
    void FillFilterMenus(analysis::AnalysisModel_i&);
    bool ShowDampingDialog();

    // Design codes and their factors. Material classes: 1 steel, 2 concrete, 5 timber
    void RefreshDesignCodes(analysis::AnalysisModel_i&);
    void FillDesignTable(int material, const DesignFactors_t&);
    bool ChangeDesignCodeFactors(int material, int code);
    void ApplyDesignFactors(analysis::AnalysisModel_i&);
    int& DesignCode(int material);

    // Masses, seismic fields and the response spectrum
    void FillMassTables(analysis::AnalysisModel_i&);
    void UpdateSeismicFields();
    void CreateSpectrumTable();
    void ShowSpectrumColumnLabel(int kind);
    void ApplySpectrumTable();  // its rows into the arrays

    // The tables in the files of saved sets
    bool SaveTablesToFile(const char* set);
    bool LoadTablesFromFile(const char* set);

    dia_analysis_model_attributes_t record{};
    dia_damping_dialog_t damping;
    analysisSpectrum_s spectrum;
    std::unique_ptr<diaSpectrumTableControl_ci> spectrumTable;
    bool isShown = false, isDampingTyped = false;  // and not applied yet
};

// Rows of the tables of masses
struct analysisMass_s {
    int group = 0;
    std::string name;
    double factor = 1;
    int direction = 1;
};
std::vector<analysisMass_s> analysisReadMasses(bool modal);
void analysisSetMasses(bool modal, const std::vector<analysisMass_s>&);  // groups that the model doesn't have are left out
void analysisRefreshMasses();                                            // in the open dialogs: the model's load groups have changed
bool analysisAddSelectedMasses(bool modal);
bool analysisRemoveSelectedMasses(bool modal);
bool analysisCopyMasses(bool toModal);

double analysisSpectrumUnit();  // how many of the units shown make one of the model: 1, or feet

struct dia_designcode_table_t {
    char name[128], value[64], unit[32];
};
const char* analysisDesignTable(int material);
bool analysisSetDesignFactor(const char* table, int factor, const std::string& value);  // in the current dialog. False: it has no row
