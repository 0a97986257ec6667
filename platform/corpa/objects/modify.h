#pragma once

// Changing, copying, moving and deleting stored objects. Locked objects refuse. No operation commits.

#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model {

// What depends on the changed objects is updated once, when the outermost bracket closes.
class ChangeBracket {
public:
    ChangeBracket();
    ~ChangeBracket();
    ChangeBracket(const ChangeBracket&) = delete;
    ChangeBracket& operator=(const ChangeBracket&) = delete;
};
using ObjectSet = ChangeBracket;

enum MirrorMode_e { MIRROR_MOVE = 1, MIRROR_COPY = 2 };

class ObjectChanges_i {
public:
    bool DeleteObject(int id);         // with everything that has no meaning without it
    bool DeleteObjects(const Ids_t&);  // false when one of them could not be deleted

    // Copies: identifiers in input order, 0 for one that could not be copied; several copies follow each other. References inside
    // the set follow the copies; those to objects outside stay where the copy is still connected there.
    Ids_t CopyObjects(const Ids_t&, const Vector_c& by, int copies = 1);
    bool MoveObjects(const Ids_t&, const Vector_c& by);
    Ids_t RotateCopy(const Ids_t&, const Vector_c& a, const Vector_c& b, double radians, double dz = 0, int copies = 1);
    bool RotateMove(const Ids_t&, const Vector_c& a, const Vector_c& b, double radians, double dz = 0);
    Ids_t Mirror(const Ids_t&, int mode, double x, double y, double radians);  // at the vertical plane through (x, y) in this direction
    Ids_t CopyByPlanes(const Ids_t&, const Vector_c p[6]);  // from the system of the first three points to that of the others
    bool MoveByPlanes(const Ids_t&, const Vector_c p[6]);
    Ids_t CopyBetween(int source, int target, const Ids_t&, bool copy);  // from the place at one object to the same place at another

    bool CanMoveSubObject(int selectType);
    bool MoveSubObject(int id, int sub, int selectType, const Vector_c& by);
    void FollowPlane(int) {}          // magnetic planes and lines always drag what lies on them
    void RecordMoving(const Ids_t&);  // these move by themselves in the next movement and are not dragged
    void UpdateDependant(int id);

    int CheckCombine(int a, int b);      // 0 possible; 1 another profile, 2 a gap, 3 beside each other: ask; 4 impossible
    int Combine(int a, int b);           // the part that stays; 0 refused
    int Split(int id, const Vector_c&);  // the second piece
    int SplitByPolygon(int id, const std::vector<Vector_c>&);

    bool SetDeformingAxis(int part, const Vector_c& a, const Vector_c& b);  // equal points remove it
    bool SetDeformingFather(int part, int father);                          // 0 removes it
    bool AttachToPart(int part, int other);                                 // `other` becomes added material of `part`
    bool DetachFromPart(int id);
    bool ExplodePart(int part);  // all added material becomes parts again

    bool db_touch_object_Interface(int id, int = 1);  // marks it changed and updates dependants
    bool db_update_Interface(store::Record_s&);
};

}  // namespace model
