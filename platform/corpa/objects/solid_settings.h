#pragma once

// Words of the process that decide which solid an object shows. Their meaning stands in voluma.

#include <string>
#include <vector>

#include "voluma/queries.h"

namespace model {

class ObjectSolidSettings_i {
public:
    unsigned GetSolidMode();
    void SetSolidMode(unsigned);  // prefer the scope solids::SolidMode
    int GetBoltDrawMode();
    void SetBoltDrawMode(int);
    int GetHoleDrawMode();
    void SetHoleDrawMode(int);

    int GetShape(int id);  // 0 as built
    void SelectShape(int shape);
    int MakeUnfolded(int id);  // a shape; 0: cannot be laid flat
    int MakeUndeformed(int id);
    void ReleaseShape(int shape);
    std::vector<std::string> GetUnfoldingLines(int id, bool swapped);  // one text with line end for each bend

    bool SetInnerContoursExcluded(bool);  // answers the previous value
    bool AreInnerContoursExcluded();
    void SetHiddenLine(const solids::HiddenLine_s&);
    solids::HiddenLine_s GetHiddenLine();

    // While a component runs, its earlier objects still hold their places. The filter hides them from component applications.
    bool SetObjectFilter(bool);  // answers the previous value
    bool IsFilterOn();
    bool IsHidden(int id);
};

}  // namespace model
