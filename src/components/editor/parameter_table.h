#pragma once

// The table of variables: parameters and distances of a component, parameters of the model. A row stands for one object; the key of the row
// is the object's place in the order in which it was listed.

#include <cstdint>
#include <string>
#include <vector>

#include "corpa/model/definitions.h"
#include "dialogs/controls/table_control.h"

struct dia_parameter_table_t {
    char name[128]{}, label[128]{}, equation[1024]{}, value[1024]{}, type[128]{};
    int32_t valueType = 0, visible = 0;
};

enum diaParameterCategory_e { AllParameters = 0, ElementParameters = 1, ModelParameters = 2, SketchParameters = 4 };

class diaParameterTableControl_ci : public diaCommonTableControl_ci {
public:
    diaParameterTableControl_ci(const DString_c& name, int parentObject);
    ~diaParameterTableControl_ci() override;

    virtual bool LoadCategory(const std::vector<int>& categories);  // the first counts
    virtual bool ApplySelectedRow();                                // what the user typed goes into the model
    virtual bool FillRows(const std::vector<model::ParameterRecord_s>&);

    bool RefreshRowOf(int id);  // not while the table itself is writing
    int RowOf(int id) const;    // 0 none
    int IdOfRow(int row) const;
    Ids_t GetSelectedIds() const;
    bool HasDuplicateName(const std::string& name) const;  // in another row than the selected one
    bool SortBy(const std::string& column);
    bool HighlightSelectedParameter();  // selects its object in the model
    bool SelectRowOfModelSelection();
    bool ShowVariableProperties();
    bool DeleteValueTypeOptions();  // those that only components have

    void SetBusy(bool on) { isBusy = on; }
    bool IsBusy() const { return isBusy; }
    int Component() const { return component; }  // whose variables are listed; 0 the model

protected:
    std::vector<int> ids;
    int component = 0;
    int writing = 0;
    bool isBusy = false;
};

// The rules of value types
std::string parameterShown(int valueType, const std::string& stored);
std::string parameterStored(int valueType, const std::string& typed);
model::store::Value_t parameterValue(int valueType, const std::string& stored);
std::string parameterNameFor(int valueType, std::string name);  // some types are known by a word in the name: P3_screwdin
