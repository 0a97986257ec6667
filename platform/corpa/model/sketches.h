#pragma once

// Cross-section sketches: items drawn by a user and constraints between them. After each change the constraints are solved; when they
// contradict each other the last item is refused and the sketch stays as it was.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

class coSketchItem_c;
struct db_sketch_item_s;

enum SketchItem_e {
    SKETCH_LINE = 1,
    SKETCH_PARALLEL = 3,
    SKETCH_PERPENDICULAR = 4,
    SKETCH_DISTANCE = 5,
    SKETCH_HORIZONTAL_DISTANCE = 6,
    SKETCH_VERTICAL_DISTANCE = 7,
    SKETCH_COINCIDENT = 10,
    SKETCH_FIXED = 11,
    SKETCH_HORIZONTAL = 12,
    SKETCH_VERTICAL = 13,
    SKETCH_ARC = 14,
    SKETCH_CIRCLE = 15,
    SKETCH_RADIUS = 16,
    SKETCH_ANGLE = 17,
    SKETCH_POSITION_X = 18,
    SKETCH_POSITION_Y = 19,
    SKETCH_CHAMFER = 20
};

class SketchObserver_i {
public:
    virtual ~SketchObserver_i() = default;
    virtual std::string GetName() const = 0;
    virtual void OnItemAdded(coSketchItem_c&) {}
    virtual void OnItemChanged(coSketchItem_c&) {}  // also when a constraint has moved it
    virtual void OnItemRemoved(coSketchItem_c&) {}  // it is gone already
};

class SketchHistory_c {  // steps back and forth inside one sketch, while it is edited
public:
    explicit SketchHistory_c(int sketch) : sketch(sketch) {}
    bool Undo();
    bool Redo();
    bool CanUndo() const { return position > 0; }
    bool CanRedo() const { return position < steps.size(); }
    void Clear();

private:
    friend class SketchService_c;
    using Item_t = std::shared_ptr<const db_sketch_item_s>;
    struct Change_s {
        Item_t before, after;  // null: not there
    };
    void Apply(const std::vector<Change_s>&, bool forth);

    int sketch;
    size_t position = 0;
    std::vector<std::vector<Change_s>> steps;
};

class PositioningPlanes_c {  // the lines by which a sketch is placed on a part
public:
    explicit PositioningPlanes_c(int sketch) : sketch(sketch) {}
    Ids_t Get() const;
    bool Create(int direction, double coordinate);  // 18 or 19

private:
    int sketch;
};

class SketchService_c {
public:
    void UseDatabase(int number);  // 1 the sketches in work, 2 those stored in the model

    std::shared_ptr<coSketchItem_c> Find(int sketch, int id);         // null unknown
    int GetItemType(int id);                                          // SketchItem_e; 0 unknown
    std::shared_ptr<coSketchItem_c> Create(const std::string& kind);  // "line", "horizontal distance": the enumerators' words. Null unknown
    bool Insert(coSketchItem_c&, int sketch);  // these three: false, and nothing changed, when the constraints would contradict each other
    bool Remove(coSketchItem_c&, int sketch);  // with the constraints about it
    bool ItemChanged(coSketchItem_c&, int sketch);
    void AddObserver(std::shared_ptr<SketchObserver_i>);  // replaces one of the same name
    void RemoveObserver(const std::string& name);

    int Classify(int id) { return GetItemType(id); }  // 18 and 19: steps of the history; else execute
    bool Execute(coSketchItem_c&, int sketch);        // inserts or changes it
    SketchHistory_c& History(int sketch);
    Ids_t Copy(const Ids_t&, const Vector_c& by);
    bool Move(const Ids_t&, const Vector_c& by);
    bool Rotate(const Ids_t&, const Vector_c& centre, double radians);
    Ids_t Mirror(const Ids_t&, const Vector_c& a, const Vector_c& b);  // copies
    PositioningPlanes_c& Planes(int sketch);

private:
    using Items_t = std::map<int, db_sketch_item_s>;
    bool Settle(int sketch, const Items_t& before, Items_t after, int held);
    template <class Image>
    Ids_t CopyOf(const Ids_t&, Image);
    template <class Image>
    bool Change(const Ids_t&, Image);
};
