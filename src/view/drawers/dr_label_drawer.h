#pragma once

// The text of a part's label. The drawing library walks the items of the view's label (ComposeLabel) and has each one added here.

#include <string>

#include "geometry/plain.h"
#include "plana/callbacks.h"

class drLabelDrawer_ci : public lblDrawer_c {
public:
    // Kinds: 10 material, 16 the attribute of that name, 22 assembly and 23 part position, 24 profile, 25 name, 38 class, 91 cast unit.
    bool AddLabelItem(const char* name, int object, int, int, int, int kind, int) override;
    const std::string& GetText() const { return text; }  // a blank follows each item

private:
    std::string text;
};

class drXLabelDrawer_ci : public drLabelDrawer_ci {};  // of 2-D views
class dglLabelDrawer_ci : public drLabelDrawer_ci {};  // of 3-D views

bool drDrawLabelText(const drLabelDrawer_ci&, const Vector_c& at, double radians);  // into a 2-D view; false: it is empty
