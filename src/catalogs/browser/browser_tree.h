#pragma once

// The rows of the model browser, in the field "model_tree". What belongs to an object is filled in when its row is opened first. A property
// with a formula shows it behind the label; the user writes it there.

#include <string>
#include <unordered_map>
#include <vector>

#include "dialogs/controls/tree_control.h"

class coCommonObject_c;

enum diaBrowserFill_e { diaBrowseComponent = 1, diaBrowseModel = 2, diaBrowseSketch = 3 };

class diaModelBrowserTreeControl_ci : public diaCommonTreeControl_ci {
public:
    diaModelBrowserTreeControl_ci(const DString_c& field, int parentObject, diaBrowserFill_e);

    virtual bool Fill(diaBrowserFill_e);
    bool Refill() { return Fill(fill); }
    bool OpenRow(int row);
    virtual bool SelectInModel();   // the object of the selected row
    bool SelectFromModel();         // the row of the first selected object
    bool ShowObject(int object);    // selects its row
    virtual bool ApplyEditedRow();  // "Label = formula"; no formula takes the old one away. False: refused, and all is as before
    bool DeleteSelected();          // an item of the sketch

protected:
    struct Row_s {
        int parent = 0, object = 0;
        std::string property;  // of property rows
        bool isObject = false, isFilled = true;
    };

    void Empty();
    int Add(int parent, const std::string& label, int object, const std::string& text = {}, const std::string& property = {});
    int AddObject(int parent, const coCommonObject_c&, const std::string& text = {});  // without a text its kind
    virtual void AddChildren(int row, const coCommonObject_c&);
    const Row_s* Find(int row) const;

private:
    void FillObject(int row, const coCommonObject_c&);
    void AddProperties(int row, const coCommonObject_c&);
    void AddAttributes(int row, coCommonObject_c&);
    void AddProfile(int row, const coCommonObject_c&);
    std::string TextOf(int object, const std::string& property, const std::string& label) const;
    std::string FormulaOf(int object, const std::string& property) const;
    bool SetFormula(int object, const std::string& property, const std::string& formula, std::string& fault);
    bool TakesFormulas(int object) const;
    int RowOf(int object);

    diaBrowserFill_e fill;
    int component = 0;  // that is edited
    std::vector<Row_s> rows;
    std::unordered_map<int, int> rowOfObject;
    bool isSelecting = false;  // one side follows the other
};
