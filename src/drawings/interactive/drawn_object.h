#pragma once

// What the interactive objects of most kinds share: they show their object as it stands, in the place of the stored one.

#include "drawings/interactive/handle_point.h"
#include "plana/classes.h"
#include "plana/preview.h"

class gruiObject_ci : public virtual gruiObject_c, public virtual gruiUpdateable_c {
public:
    bool Draw() override { return preview.Show(*GetDrawingObject(), LeaderLines()); }
    bool Erase() override {
        preview.Hide();
        return true;
    }
    bool Restore() override { return Erase(); }
    bool Modify() override { return GetDrawingObject()->Modify(); }

protected:
    explicit gruiObject_ci(bool isCopy = false) : preview(isCopy) {}
    virtual std::vector<drLeaderLine_s> LeaderLines() const { return {}; }

private:
    drPreview_c preview;
};

template <class T>
class gruiObjectOf_ci : public gruiObject_ci {
public:
    explicit gruiObjectOf_ci(std::unique_ptr<T> object, bool isCopy = false) : gruiObject_ci(isCopy), object(std::move(object)) {}
    drObject_c* GetDrawingObject() override { return object.get(); }

protected:
    const std::unique_ptr<T> object;
};
