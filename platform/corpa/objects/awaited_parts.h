#pragma once

// A frame may be moved part by part: a column, then one of its beams, then the other one. A connection that joins several parts is built of
// those that are there, and remembers how the others stood to it. Where one comes to stand so again, it is joined again.

#include <string>

#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model::objects {

class FormerPlaces_c {  // as its parts stood before they were moved
public:
    explicit FormerPlaces_c(int component);
    void Remember() const;  // something has parted

private:
    const int component;
    std::string places;
};

void GatherParts(int component);              // before it runs: those of its parts that are there, if any is
void ForgetPlaces(int component);             // after it has been built, if it joins all of them
bool IsBackInPlace(int component, int part);  // after the connection had lost some of its parts
bool HasComeBack(int component);              // as a whole, to a part that had stayed
void MarkAwaiting(int part);                  // connections to which it may have come back
bool HasLostParts(const store::Object_s& component);

}  // namespace model::objects
