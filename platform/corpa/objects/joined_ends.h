#pragma once

// A component cuts the parts that it joins where they end. A part that is moved on, to another column perhaps, ends elsewhere: it is no
// longer the component's to cut.

#include <array>
#include <map>
#include <optional>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/store.h"
#include "geometry/plain.h"

namespace model::objects {

class JoinedEnds_c {  // as they are before the component runs
public:
    explicit JoinedEnds_c(int component);

    const char* LossOf() const;  // why the run can't stand: it has cut a member in two, of which one piece would be lost. Null: it hasn't
    bool HaveParted(bool isBuilt);  // after the run; where it has built nothing, what there was before counts
    void LetGo() const;             // of the parts that HaveParted has found: nothing of the component shapes them any longer
    bool JoinsOthers() const;       // one connection may join several parts: it can go on without those
    void LeaveOthers() const;       // so it does
    void AreJoined() const;         // all of them, also those that it had let go

private:
    struct End_s {
        int part = 0;
        size_t which = 0;   // 0 start, 1 end
        Vector_c by{};      // how it has moved; where the others have moved, too, as seen from them
        double cutOff = 0;  // how much the component took off there
        bool isMoved = false;
        bool isFree = false;  // the component had let go of it, at whichever end
        Vector_c ofMain{};    // how the main part has moved as a whole, which `by` leaves out
    };
    bool HasParted(const End_s&, bool isBuilt) const;
    Ids_t Others() const;  // of the secondary parts
    bool HasLeftJoint(const End_s&, const std::array<Vector_c, 2>& now, size_t which, double cutOff) const;

    const int component;
    const bool isNew;         // it has made nothing yet
    const bool haveAllMoved;  // since its last run, though perhaps not together
    Ids_t cutBefore;
    std::vector<End_s> ends;
    std::map<int, double> cutOffs;  // where all have moved: how much it took off each, though that may not have left
    std::vector<End_s> parted;
};

void ForgetTakenBack();                                                   // when a change is done
bool HasLetGo(int component);                                             // of a part that was moved away
std::optional<double> CutOffWhenLetGo(const store::Object_s& component);  // how much it took off its end. None: it hasn't
void LetGoOf(int component, int part, double cutOff);                     // nothing of it shapes the part any longer

}  // namespace model::objects
