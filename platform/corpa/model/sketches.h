#pragma once

// Cross-section sketches: items drawn by a user and constraints between them. After each change the constraints are solved; when they
// contradict each other the last item is refused and the sketch stays as it was.

#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

class coSketchItem_c;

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
    virtual void OnSketchChanged(int sketch) = 0;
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
    struct Step_s {
        std::vector<std::pair<int, std::string>> before, after;  // item and its content; empty: not there
    };
    int sketch;
    size_t position = 0;
    std::vector<Step_s> steps;
};

class PositioningPlanes_c {  // the lines by which a sketch is placed on a part
public:
    explicit PositioningPlanes_c(int sketch) : sketch(sketch) {}
    Ids_t Get() const;
    bool Create(int direction, double coordinate);  // 18 or 19
    bool Remove(int item);

private:
    int sketch;
};

class SketchService_c {
public:
    void UseDatabase(int number);
    void RememberDatabase(int number);
    void RestoreDatabase(int = 1);

    std::shared_ptr<coSketchItem_c> Find(int sketch, int id);  // null unknown
    int GetItemType(int id);                                   // SketchItem_e; 0 unknown
    std::shared_ptr<coSketchItem_c> Create(const std::string& kind);
    bool Insert(coSketchItem_c&, int sketch);
    bool Remove(coSketchItem_c&, int sketch);
    bool ItemChanged(coSketchItem_c&, int sketch);
    void AddObserver(std::shared_ptr<SketchObserver_i>);
    void RemoveObserver(const std::string& name);

    int Classify(int id);  // 18 and 19: steps of the history; else execute
    bool Execute(coSketchItem_c&, int sketch);
    SketchHistory_c& History(int sketch);
    Ids_t Copy(const Ids_t&, const Vector_c& by);
    bool Move(const Ids_t&, const Vector_c& by);
    bool Rotate(const Ids_t&, const Vector_c& centre, double radians);
    Ids_t Mirror(const Ids_t&, const Vector_c& a, const Vector_c& b);
    PositioningPlanes_c& Planes(int sketch);
};
