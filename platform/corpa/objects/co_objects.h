/*
 * Declares thin wrapper classes over database records; what they share comes from
 * coRecordObject_c. Callers set fields through Record(), or hand over picked points and ids
 * through SetInput, where the index says which input is meant. Accept lets a coVisitor_c tell the
 * classes apart without casts. Several constructors put a kind or type into the record at once,
 * because one record type can serve more than one sort of object. A few classes also keep state
 * outside the record, such as the switch of the grid and the depth direction of the pour break.
 */
#pragma once

// Classes whose record tells nearly everything: `object->Record().name` reads and sets each field.

#include <functional>
#include <string>
#include <vector>

#include "corpa/objects/co_object.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/schedule.h"
#include "corpa/records/sketch.h"

class coPoint_c : public coRecordObject_c<db_point_s> {
public:
    bool Accept(coVisitor_c&) override;
    // Declaring one SetInput hides the inherited overloads of that name, so the using line below
    // brings them back. Without it a call through this type would find only the overload for
    // points.
    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;
};

class coPlane_c : public coRecordObject_c<db_plane_s> {  // a plane of a grid or a construction plane
public:
    explicit coPlane_c(int kind = 0) { Record().kind = kind; }
    bool Accept(coVisitor_c&) override;
    // Read from the record each time, so it follows a later change of kind. A plane made with the
    // default kind 0 answers false.
    bool IsGridPlane() const { return Record().kind == 3; }
    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;
};

class grdGrid_c : public coRecordObject_c<db_grid_s> {
public:
    bool Accept(coVisitor_c&) override;
    std::vector<GridLine_s> GetLines() const;
    void SetCoordinateUpdate(bool on) { updatesCoordinates = on; }  // off: Modify leaves the grid's coordinates as they are
    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;

protected:
    bool ModifyRecord() override;

private:
    // Kept in the object and not in the record, so it is not reached through Record(). Updating is
    // on until SetCoordinateUpdate(false) is called.
    bool updatesCoordinates = true;
};

class coConstructionLine_c : public coRecordObject_c<db_construction_s> {
public:
    bool Accept(coVisitor_c&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;
};

// Uses the same record type as coConstructionLine_c, so the C++ type of the record does not tell a
// circle from a line.
class coConstructionCircle_c : public coRecordObject_c<db_construction_s> {  // centre, a point on it, a point of its plane
public:
    coConstructionCircle_c();
    bool Accept(coVisitor_c&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;
};

class coFitting_c : public coRecordObject_c<db_cut_s> {  // also plane cuts
public:
    // Without an argument the record becomes a DB_FITTING; another sort of cut has to pass its own
    // type here or set it in the record.
    explicit coFitting_c(int type = DB_FITTING) { Record().type = type; }
    bool Accept(coVisitor_c&) override;
};

class coAssembly_c : public coRecordObject_c<db_assembly_s> {
public:
    bool Accept(coVisitor_c&) override;
};

class coSurface_c : public coRecordObject_c<db_surface_s> {
public:
    explicit coSurface_c(int kind = 0) { Record().kind = kind; }
    bool Accept(coVisitor_c&) override;
    // Both overloads are declared here, so neither hides the other and the argument type picks the
    // right one.
    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;
};

class coChamfer_c : public coRecordObject_c<db_chamfer_s> {
public:
    void TurnToLevelFace();  // a new one: x counts there, in whichever direction its edge was picked
    bool Accept(coVisitor_c&) override;
    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;
};

class coDistance_c : public coRecordObject_c<db_distance_s> {
public:
    explicit coDistance_c(int kind = 0) { Record().kind = kind; }
    bool Accept(coVisitor_c&) override;
    int SetInput(int index, const Ids_t&) override;
    using coCommonObject_c::SetInput;
};

class coEquation_c : public coRecordObject_c<db_equation_s> {
public:
    bool Accept(coVisitor_c&) override;
};

class coParameter_c : public coRecordObject_c<db_parameter_s> {
public:
    bool Accept(coVisitor_c&) override;
};

class coLoad_c : public coRecordObject_c<db_load_s> {
public:
    explicit coLoad_c(int type = DB_POINT_LOAD);
    bool Accept(coVisitor_c&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;
};

class coLoadGroup_c : public coRecordObject_c<db_loadgroup_s> {
public:
    bool Accept(coVisitor_c&) override;
    // Returns a copy, which stays as it is when the record changes later.
    std::string GetName() const { return Record().name; }
    void ForEach(const std::function<void(int id, const std::string& name)>&) const;  // all load groups of the model
};

class coSketch_c : public coRecordObject_c<db_sketch_s> {
public:
    bool Accept(coVisitor_c&) override;
};

class coSketchItem_c : public coRecordObject_c<db_sketch_item_s> {
public:
    // The default is kind 1, not 0 as for planes, surfaces and distances.
    explicit coSketchItem_c(int kind = 1) { Record().kind = kind; }
    bool Accept(coVisitor_c&) override;
    // The number comes back by reference, so 0 stays a possible value; the result alone says
    // whether there is one.
    bool GetValue(double&) const;       // of a dimension; false for other items
    bool SetValue(double, int& error);  // refused: 1 length 2 radius 3 angle not above 0 4 other; the old value stays
};

// Inherits the sketch record and adds a search by name. Its own Accept lets a visitor tell it from
// a plain coSketch_c.
class coUserSection_c : public coSketch_c {  // "co_cross_section_sketch": the finished sketches, found by name
public:
    bool Accept(coVisitor_c&) override;
    int Find(const std::string& name) const;  // 0 none
    bool Remove(const std::string& name);
};

class coTask_c : public coRecordObject_c<db_task_s> {
public:
    bool Accept(coVisitor_c&) override;
};

// Declares no Accept, unlike its neighbours, so a visitor gets whatever the base class does.
class coDependency_c : public coRecordObject_c<db_dependency_s> {};

class coWorkType_c : public coRecordObject_c<db_worktype_s> {
public:
    bool Accept(coVisitor_c&) override;
};

class coHierarchicObject_c : public coRecordObject_c<db_hierarchic_s> {
public:
    explicit coHierarchicObject_c(int type = DB_HIERARCHIC_OBJECT) { Record().type = type; }
    bool Accept(coVisitor_c&) override;
};

class coPourBreak_c : public coRecordObject_c<db_pour_break_s> {
public:
    // Two points fix a line but not a plane, hence this second direction. The vector is stored as
    // given and not normalised, so the caller must pass one of length 1.
    void SetDepthDirection(const Vector_c& unit) { depth = unit; }  // of the plane through two points; upright without it
    bool Accept(coVisitor_c&) override;
    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;

private:
    int part = 0;
    Vector_c depth{0, 0, 1};
};

class coPourObject_c : public coRecordObject_c<db_pour_s> {
public:
    bool Accept(coVisitor_c&) override;
};
