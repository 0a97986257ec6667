#pragma once

// A point that the user can pull. It tells its owner, which changes.

#include "drawings/interactive/interactive_object.h"

class gruiHandleRestrictor_c {  // keeps a handle where it may be
public:
    virtual ~gruiHandleRestrictor_c() = default;
    virtual Vector_c& Restrict(Vector_c& point, const gruiHandlePoint_c&) const = 0;  // answers the point
};

class gruiHandlePoint_ci : public gruiHandlePoint_c {
public:
    // Null when the owner follows no handles. Style 1: the sign for radii.
    static std::unique_ptr<gruiHandlePoint_ci> Create(gruiDrawable_c* owner, int identifier, int tag, int world,
                                                      std::unique_ptr<gruiHandleRestrictor_c> = nullptr, int style = 0);

    bool Draw() override;
    bool Erase() override;
    bool Restore() override { return true; }
    int GetIdentifier() const override { return identifier; }
    int GetTag() const override { return tag; }
    int GetWorld() const override { return world; }
    Vector_c GetPoint() const override { return point; }

    bool MoveTo(const Vector_c&);               // answers what its owner does
    bool MoveBy(const Vector_c& displacement);  // on paper

private:
    gruiHandlePoint_ci() = default;

    gruiUpdateable_c* owner = nullptr;
    int identifier = 0, tag = 0, world = 0, style = 0;
    std::unique_ptr<gruiHandleRestrictor_c> restrictor;
    Vector_c point;
};
