#pragma once

// Parts that one has drawn and the other has got by a file: each has made them since the copy was taken. What the file had no place for is
// as it was drawn. Only for the sources of this folder.

#include <map>
#include <string>

#include "corpa/model/brought_parts.h"
#include "corpa/model/events.h"
#include "corpa/model/merge_fields.h"
#include "corpa/store/store.h"

namespace model {

class GotByFile_c {
public:
    // These parts, their points and assemblies get the GUIDs of those that were drawn.
    explicit GotByFile_c(store::Store_c& copy);
    GotByFile_c(const GotByFile_c&) = delete;
    GotByFile_c& operator=(const GotByFile_c&) = delete;

    // The file told as plates and cuts what the connections of the one who has drawn the parts have made.
    void LeavePieces(Ids_t& ids) const;  // of the copy
    void DropCuts() const;               // here

    // By the numbers here of parts, their points, assemblies and cuts
    bool Contains(int id) const { return all.contains(id); }
    bool IsDrawnHere(int id) const { return all.at(id).isDrawnHere; }

    // Where a part lies is one thing, whatever files make of its points and its place in the section.
    struct Place_s {
        bool isTheirs, isDisputed, isTurnedByBoth;
    };
    Place_s PlaceOf(int id, const Parting_s&) const;
    FieldMerge_c::Side_e ChangedBy(int id, const std::string& field, const Parting_s&) const;

private:
    struct Pair_s {
        int there;
        int part;  // here
        bool isDrawnHere;
    };
    void TakeGuids();
    void Add(int there, const store::Object_s& present);
    Ids_t CutsAsBrought(bool isHere) const;
    const store::Record_s& AsBrought(const store::Object_s& got, bool isHere) const;

    store::Store_c& copy;
    const Brought_t broughtThere;
    std::map<int, Pair_s> all;
    Ids_t formerPieces;  // there, of connections here that have others by now
};

}  // namespace model
