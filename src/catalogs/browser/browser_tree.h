#pragma once

// The rows of the model browser, in the field "model_tree". What belongs to an object is filled in when its row is opened first. A property
// with a formula shows it behind the label; the user writes it there, or in a row of its own below "Formulas", which lists them all.

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "catalogs/browser/row_names.h"
#include "corpa/objects/co_object.h"
#include "dialogs/controls/tree_control.h"

enum diaBrowserFill_e { diaBrowseComponent = 1, diaBrowseModel = 2, diaBrowseSketch = 3 };

class diaModelBrowserTreeControl_ci : public diaCommonTreeControl_ci {
public:
    diaModelBrowserTreeControl_ci(const DString_c& field, int parentObject, diaBrowserFill_e);

    virtual bool Fill(diaBrowserFill_e);
    bool Refill();       // what was open stays open
    void FollowModel();  // refills it when objects came or went
    bool OpenRow(int row);
    virtual bool SelectInModel();   // the object of the selected row
    bool SelectFromModel();         // the row of the first selected object
    bool ShowObject(int object);    // selects its row
    virtual bool ApplyEditedRow();  // "Label = formula"; no formula takes the old one away. False: refused, and all is as before
    bool DeleteSelected();          // an item of the sketch

    std::string ValueOfSelected() const;      // of its property
    std::string NameOfSelected() const;       // as it is shown
    std::string ReferenceToSelected() const;  // by which formulas ask for its property
    bool BeginFormula();                      // the user writes it behind the label of the selected row
    bool DeleteFormula();
    bool AddEquationRow();  // below "Formulas": the user writes "Label = formula"
    bool InsertEquation();  // what the selected row of these says, once more: it was refused before
    void ChooseMenu();      // for the selected row

protected:
    struct Row_s {
        int parent = 0, object = 0, sub = 0;  // sub: a corner
        std::string property{}, label{};      // of property rows
        bool isObject = false, isFilled = true, isFixed = false;
        bool isEquation = false;  // a row of its own for a formula; without a property while it sets none
    };

    void Empty();
    int Add(int parent, const std::string& label, int object, const std::string& text = {});
    int AddObject(int parent, int object, const std::string& text = {});  // without a text its name or kind. 0: nothing that has a row
    virtual void AddChildren(int row, const coCommonObject_c&);
    const Row_s* Find(int row) const;
    virtual bool HasMenus() const { return true; }
    virtual int OwnerOf(int object) const;  // below whose row it stands; itself or 0: at the top
    virtual Ids_t Shown() const;            // differs when the rows must
    virtual std::string TextOf(const Row_s&) const;

private:
    int AddProperty(int parent, const std::string& property, const std::string& label, int object, int sub = 0);
    void AddEntries(int row, const coCommonObject_c&, const std::vector<PropertyEntry_s>&);
    void FillObject(int row, const coCommonObject_c&);
    void AddAttributes(int row, coCommonObject_c&);
    void AddProfile(int row, const coCommonObject_c&);
    void AddCorners(int row, coCommonObject_c&);
    void AddInputs(int row);
    void AddEquations(int row, const coCommonObject_c&, size_t firstProperty);
    void AddEquation(int group, const Row_s& property);
    std::optional<Row_s> PropertyNamed(const std::string& label, int object) const;
    bool ApplyEquation(int row);
    void ShowFormula(const Row_s& property);  // in all rows that tell it
    bool WriteInto(int row);                  // the user
    int EquationRowOf(const Row_s& property) const;
    bool IsGroupOfEquations(int row) const;
    static bool IsSame(const Row_s& one, const Row_s& other) {
        return one.object == other.object && one.sub == other.sub && one.property == other.property;
    }
    void Remove(int row);
    const Row_s* Selected(int* row = nullptr) const;
    void FinishEdit();
    std::string FormulaOf(const Row_s&) const;
    std::string ValueOf(const Row_s&) const;  // of its property, where that is a text
    void RenameRows();
    bool SetFormula(const Row_s&, const std::string& formula, std::string& fault);
    bool TakesFormulas(const Row_s&) const;
    bool TakesFormulas(int object) const;
    bool IsInput(int object) const;
    int RowOf(int object);
    std::string PathOf(int row) const;  // by which it is found again

    diaBrowserFill_e fill;
    int component = 0;  // that is edited
    Ids_t inputs;       // of it
    Ids_t filledWith;   // Shown() at that time
    diaRowNames_c names;
    std::vector<Row_s> rows;
    std::unordered_map<int, int> rowOfObject;
    std::unordered_map<int, int> equationsOf;  // object: its row "Formulas"
    int editedRow = 0;                         // that shows "Label = " to write behind
    bool isSelecting = false;                  // one side follows the other
};
